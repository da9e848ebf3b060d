// The ornament point: one motif at one place. After the dialog of a new one, each click sets another such object.
#include "edit/point_input.h"
#include "reliefobjects/kinds/motif_object.h"
#include "reliefobjects/object_kinds.h"
#include "services/program_texts.h"

namespace {

constexpr int TextFirstSpecialShape = 6010;
constexpr TValueRange SizeRange{0.01f, 100, 0.1f};

std::optional<TVectorRecord> AskPlace()
{
    TPointInput input(GetProgramText(PromptPoint));
    while (input.Waits()) {}
    return input.Given() ? std::optional(input.Point()) : std::nullopt;
}

struct TOrnamentPointObject : TMotifObject {
    TOrnamentPointObject() : TMotifObject(ObjectOrnamentPoint) {}

    float size = 10;

    void Values(TPropertyValues& line) override
    {
        line.Number(size);
        line.Byte(pattern);
        line.Byte(combineMode, {.missing = CombineAdd});
        line.File(MotifFile());
        line.Number(baseHeight);
    }

    TObjectRows Rows() override
    {
        return {
            MotifRow(),
            ProfileRow(),
            ObjectRow::Number(252, "ProjER", size, SizeRange),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Suits() const override { return ClassesOfContours(contours) == SinglePoints; }

    bool HasPreview() const override { return number > 0; }        // a new one has no place yet

    bool Store() override
    {
        if (number > 0) return TReliefObject::Store();
        bool placed = false;
        while (const auto at = AskPlace()) {
            number = 0;
            contours = {{KindContour, at->x, at->y, 0}, {KindPoint, at->x, at->y, 0}};
            if (!TReliefObject::Store()) break;
            placed = true;
        }
        return placed;
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        auto stamp = LoadStamp();
        if (!stamp) return false;
        stamp->size = size;
        std::vector<TMotifPlace> places;
        if (!contours.empty()) places.push_back({contours.front().x, contours.front().y});
        return StampMotifs(grid, *stamp, places);
    }

    TObjectSummary Summary() override
    {
        return Motif().family == SpecialMotif ? TObjectSummary{GetProgramText(TextFirstSpecialShape + pattern - 1)} : TMotifObject::Summary();
    }
};

}  // namespace

std::unique_ptr<TReliefObject> NewOrnamentPointObject() { return std::make_unique<TOrnamentPointObject>(); }
