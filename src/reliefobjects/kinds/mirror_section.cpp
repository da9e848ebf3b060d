// The mirror section: across its contours a profile rises from both edges to a peak, however far apart they are.
#include <cmath>
#include <utility>

#include "relief/dialog/point_markers.h"
#include "reliefobjects/kernels/band_sections.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/raw_curves.h"
#include "ui/drawing.h"

namespace {

struct TMirrorSectionObject : TReliefObject {
    TMirrorSectionObject() : TReliefObject(ObjectMirrorSection) {}

    float height = 1, flat = 0;               // of the profile
    int transition = TransitionRadius;
    TBandSections sections;

    void Values(TPropertyValues& line) override
    {
        line.Number(height);
        line.Number(flat);
        line.Number(sections.alongX.asymmetry);
        line.Number(sections.alongY.asymmetry);
        line.Number(sections.alongX.tilt);
        line.Number(sections.alongY.tilt);
        line.Number(sections.baseHeight);
        line.Byte(transition);
        line.Byte(sections.direction);
        line.Byte(combineMode, AnyByteOr4);
    }

    bool Begin() override
    {
        if (!AllTurnsSameDirection(contours)) InfoBox(TextLines({1505, 2129}));
        return true;
    }

    TObjectRows Rows() override
    {
        constexpr TValueRange asymmetry{-0.99f, 0.99f, 0.1f}, tilt{0, 2, 0.1f};
        const std::vector<TRowChoice> directions{{SectionsBothWays, "UNI"}, {SectionsAlongRows, "HOR"}, {SectionsAlongColumns, "VER"}};
        return {
            ObjectRow::AnyHeight(1954, "RelSpiegRad", height),
            ObjectRow::Number(703, "RelSpiegFla", flat, {0, 100, 0.1f}),
            ObjectRow::Transition(transition),
            ObjectRow::LiveNumber(GetProgramText(1980) + " X", "PPosEingabe", sections.alongX.asymmetry, asymmetry),
            ObjectRow::LiveNumber(GetProgramText(1980) + " Y", "PPosEingabe", sections.alongY.asymmetry, asymmetry),
            ObjectRow::Number(GetProgramText(712) + " X", "RelSpiegSkal", sections.alongX.tilt, tilt),
            ObjectRow::Number(GetProgramText(712) + " Y", "RelSpiegSkal", sections.alongY.tilt, tilt),
            ObjectRow::Cycle(704, "RelSpiegSchn", sections.direction, directions),
            ObjectRow::BaseHeight(sections.baseHeight),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Check() override
    {
        constexpr int mustBeAboveZero = 6937;
        if (height <= 0) InfoBox(GetProgramText(mustBeAboveZero));
        return height > 0;
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        auto how = sections;
        how.baseHeight = std::max(how.baseHeight, 0.0f);   // the mean of both ways is a root
        return FillBandCrossSections(grid, contours, BuildShapeProfileTable(transition, height, flat), how);
    }

    // Sections lie level or upright, so they follow a turn by quarters.
    bool Follows(const TPlaneMap& map) const override { return TurnsByRightAngles(map); }

    void Moved(const TPlaneMap& map) override
    {
        const auto flip = [](TSectionShape& shape) { shape = {-shape.asymmetry, 2 - shape.tilt}; };
        const bool upright = std::abs(map.yx) > std::abs(map.xx);
        if (upright) {
            std::swap(sections.alongX, sections.alongY);
            if (sections.direction != SectionsBothWays) sections.direction = sections.direction == SectionsAlongRows ? SectionsAlongColumns : SectionsAlongRows;
        }
        if ((upright ? map.xy : map.xx) < 0) flip(sections.alongX);
        if ((upright ? map.yx : map.yy) < 0) flip(sections.alongY);
    }

    void DrawMarks() const override
    {
        const auto box = VectorArrayExtents(contours);
        const float x = std::lerp(box.min.x, box.max.x, (1 + sections.alongX.asymmetry) / 2);
        const float y = std::lerp(box.min.y, box.max.y, (1 + sections.alongY.asymmetry) / 2);
        DrawNumberedMarker({KindPoint, x, y, 0}, ColorRed, 0, height);
    }

    TObjectSummary Summary() override
    {
        const bool round = transition == TransitionStep || transition == TransitionRadius;
        return {ListNumbers({height, flat}), round ? "RelLParab" : transition == TransitionCubic ? "RelLCUBIC" : ""};
    }
};

}  // namespace

std::unique_ptr<TReliefObject> NewMirrorSectionObject() { return std::make_unique<TMirrorSectionObject>(); }
