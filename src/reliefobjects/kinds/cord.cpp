// The cord: a profile runs along its paths as the body, round strands lie across it at a slant, and only what they cover stays.
#include "paths/dashes.h"
#include "reliefobjects/kernels/band_sweep.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "store/plane_geometry.h"

namespace {

constexpr int TextTooFine = 4950, TextFlatProfile = 4951;
constexpr float LeastSize = 0.01f;

struct TStrandLayout { float radius, halfLength, spacing; double angle; };

void AddStrandAtEnd(TVectorArray& strands, const TVectorArray& dash, const TStrandLayout& layout)
{
    const auto& end = dash.back();
    const bool lastLineTells = dash.size() < 3 || PointDistance(dash.end()[-2], end) >= layout.spacing / 20;
    const auto& before = dash.end()[lastLineTells ? -2 : -3];
    const double direction = std::atan2(end.y - before.y, end.x - before.x) + Pi / 2 + layout.angle;
    const auto dx = float(layout.halfLength * std::cos(direction)), dy = float(layout.halfLength * std::sin(direction));
    strands.insert(strands.end(), {{KindContour, end.x - dx, end.y - dy}, {KindPoint, end.x + dx, end.y + dy}});
}

// Dashes and gaps of half a spacing: each dash ends in the middle of a period.
TVectorArray LayCordStrands(TVectorArray paths, const TStrandLayout& layout)
{
    DropHeights(paths);
    auto dashes = SplitIntoPolylines(ApplyDashPattern(paths, DashPatternOf({layout.spacing / 2, -layout.spacing / 2}), true));
    const bool lastIsStub = dashes.size() > 1 && SamePoint(dashes.back().back(), paths.back())
                         && PointDistance(dashes.end()[-2].back(), paths.back()) < 0.9f * layout.spacing;
    if (lastIsStub) dashes.pop_back();
    TVectorArray strands;
    for (const auto& dash : dashes) AddStrandAtEnd(strands, dash, layout);
    return strands;
}

struct TCordObject : TReliefObject {
    TCordObject() : TReliefObject(ObjectCord) {}

    std::string profile;
    float strandSize = 30;                    // percent of the cord's width
    float strandGap = -25;                    // percent of a strand's width; they never lie closer than side by side
    float strandAngle = 30;                   // degrees from straight across
    float baseHeight = 0;

    void Values(TPropertyValues& line) override
    {
        line.File(profile);
        for (float* value : {&strandSize, &strandGap, &strandAngle, &baseHeight}) line.Number(*value);
        line.Byte(combineMode);
    }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::Profile(profile, ProfileLine),
            ObjectRow::Number(2574, "QuerVerlauf", strandSize, {10, 100, 5}),
            ObjectRow::Number(2575, "QuerAbstand", strandGap, {-90, 100, 5}),
            ObjectRow::Number(2576, "QuerWinkel", strandAngle, {-80, 80, 5}),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::CombineMode(combineMode),
        };
    }

    TStrandLayout Layout(float halfWidth) const
    {
        const float radius = std::clamp(strandSize, 0.0f, 100.0f) * halfWidth / 100;
        const float gap = std::max(strandGap / 100 * 2 * radius, LeastSize);
        return {std::max(radius, LeastSize), std::max(halfWidth - radius, LeastSize), std::max(2 * radius + gap, halfWidth / 10), strandAngle * Degree};
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        const auto body = Profile(profile);
        if (!body) return false;
        if (!(body->length > 0)) return Refuse(GetProgramText(TextFlatProfile));
        const auto layout = Layout(body->length);
        const auto strands = LayCordStrands(contours, layout);
        if (strands.empty()) return Refuse(GetProgramText(TextTooFine));

        auto onTop = grid;
        const auto round = BuildShapeProfileTable(ShapeFallingArcThenLevel, layout.radius, 0);
        if (!SweepPolylines(grid, {.profile = *body, .baseHeight = baseHeight, .valley = false}, contours)) return false;
        if (!SweepPolylines(onTop, {.profile = round, .valley = false}, strands)) return false;
        std::ranges::transform(grid.cells, onTop.cells, grid.cells.begin(), [](int16_t under, int16_t strand) {
            return IsEmptyCell(under) || IsEmptyCell(strand) ? EmptyCell : CellOfRaw(under + strand);
        });
        return true;
    }

    void Moved(const TPlaneMap& map) override
    {
        if (map.mirrors()) strandAngle = -strandAngle;
    }

    TObjectSummary Summary() override { return {FileBaseName(profile)}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewCordObject() { return std::make_unique<TCordObject>(); }
