// The hammer effect: rows of elliptic blows, each a little different, inside closed contours or around them.
#include "relief/scan_lines.h"
#include "reliefobjects/kernels/profiles_and_smoothing.h"
#include "reliefobjects/kernels/random_numbers.h"
#include "reliefobjects/kernels/stamping.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/program_texts.h"
#include "store/extents.h"

namespace {

constexpr int TextTooFine = 4950;
constexpr size_t MostBlows = 500'000;
constexpr float LeastSpacing = 0.1f;

struct THammerObject : TReliefObject {
    THammerObject() : TReliefObject(ObjectHammerEffect) {}

    float dentSize = 1;
    float flatExtension = 0;                  // of the profile; the dialog leaves it as it is
    float baseHeight = 0;
    float radiusX = 10, radiusY = 10;
    float variationX = 1, variationY = 1;     // the radii differ by up to so much, either way
    int seed = 0;
    float spacingX = 9, spacingY = 9;
    int transition = TransitionCubic;
    int around = 0;

    void Values(TPropertyValues& line) override
    {
        for (float* value : {&dentSize, &flatExtension, &baseHeight, &radiusX, &radiusY, &variationX, &variationY}) line.Number(*value);
        line.Whole(seed);
        line.Number(spacingX);
        line.Number(spacingY);
        for (int* byte : {&combineMode, &transition}) {
            line.Whole(*byte);
            *byte &= 0xFF;
        }
        line.Whole(around);
    }

    TObjectRows Rows() override
    {
        constexpr TValueRange size{0, 100, 0.1f}, spacing{LeastSpacing, 100, 0.1f};
        return {
            ObjectRow::Number(3402, "_ELLIPSENRX", radiusX, size),
            ObjectRow::Number(3403, "_ELLIPSENRY", radiusY, size),
            ObjectRow::Number(3404, "_ELLIPSENVARX", variationX, size),
            ObjectRow::Number(3405, "_ELLIPSENVARY", variationY, size),
            ObjectRow::Whole(3406, "_RANDOMNR", seed, 0, 100),
            ObjectRow::Transition(transition),
            ObjectRow::Number(3407, "_FORMABSTX", spacingX, spacing),
            ObjectRow::Number(3408, "_FORMABSTY", spacingY, spacing),
            ObjectRow::Number(3409, "RelLLevel", dentSize, size),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::Surround(around),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Follows(const TPlaneMap& map) const override { return map.onlyMoves(); }       // its rows begin at the top

    TStampPlace Blow(double x, double y, TRandomNumbers& random) const
    {
        const double moreX = random.next() * variationX;
        const double moreY = random.next() * variationY;
        return {float(x + moreX), float(y), float(std::abs(radiusX - variationX + 2 * moreX)), float(std::abs(radiusY - variationY + 2 * moreY)),
                dentSize, baseHeight};
    }

    // The order decides which blow gets which random numbers: rows from the top, their spans from the right, each span from its left.
    std::optional<std::vector<TStampPlace>> Blows(const TReliefHeader& header) const
    {
        auto region = contours;
        auto box = VectorArrayExtents(region);
        if (around == 1) AppendFrameRectangle(region, box, header);
        const auto rows = GridYRangeOfRect(header, box);
        const double stepX = std::max(spacingX, LeastSpacing), stepY = std::max(spacingY, LeastSpacing);

        TRandomNumbers random(seed);
        std::vector<TStampPlace> blows;
        for (double y = ScanYOfRow(header, rows.top) + stepY / 2; y >= YOfRow(header, rows.bottom); y -= stepY) {
            const auto crossings = ScanlineCrossings(region, float(y), header.SpacingY / 20);
            for (size_t end = crossings.size(); end >= 2; end -= 2)
                for (double x = crossings[end - 2]; x < crossings[end - 1]; x += stepX) {
                    if (blows.size() == MostBlows) return {};
                    blows.push_back(Blow(x, y, random));
                }
        }
        return blows;
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        if (dentSize <= 0) return true;
        const auto blows = Blows(grid.header);
        if (!blows) return Refuse(GetProgramText(TextTooFine));
        return StampCushions(grid, *blows, BuildSectionProfile(transition, flatExtension), 0, 0)
            && ScanRowsOfOutline(grid, contours, around == 1 ? InsideOutline : OutsideOutline, EmptyCell);
    }

    TObjectSummary Summary() override { return {ListNumbers({spacingX, spacingY})}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewHammerEffectObject() { return std::make_unique<THammerObject>(); }
