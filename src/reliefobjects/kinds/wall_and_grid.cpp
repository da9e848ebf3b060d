// The wall and the grid: a profile runs along a pattern of lines, inside closed contours.
#include "relief/scan_lines.h"
#include "reliefobjects/kernels/band_sweep.h"
#include "reliefobjects/kernels/wall_and_grid_patterns.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "store/extents.h"

namespace {

constexpr int TextTooFine = 4950;

struct TLinePatternObject : TReliefObject {
    TLinePatternObject(TObjectKind objectKind, std::string_view builtin, float height)
        : TReliefObject(objectKind), builtinProfile(builtin), profile(builtin), baseHeight(height) {}

    std::string_view builtinProfile;
    std::string profile;
    float baseHeight;
    int roundEnds = 0;

    bool Follows(const TPlaneMap& map) const override { return map.onlyMoves(); }       // it begins at a corner of its box

    virtual TObjectRow PatternRow() = 0;
    virtual std::optional<TVectorArray> Pattern(const TExtentsRecord& box) const = 0;

    void ProfileValue(TPropertyValues& line)
    {
        line.File(profile, "leer");
        if (profile == "Standard.LG1") profile = builtinProfile;       // that file holds whichever built-in one was needed last
    }

    bool Begin() override
    {
        profile.clear();                      // the dialog supplies one that the user can shape
        return true;
    }

    TObjectRows Rows() override
    {
        return {
            PatternRow(),
            ObjectRow::Profile(profile, ProfileLine),
            ObjectRow::RoundEnds(roundEnds),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        const auto table = Profile(profile);
        if (!table) return false;
        const auto lines = Pattern(VectorArrayExtents(contours));
        if (!lines) return Refuse(GetProgramText(TextTooFine));
        return SweepPolylines(grid, {.profile = *table, .baseHeight = baseHeight, .roundEnds = roundEnds == 1}, *lines)
            && ScanRowsOfOutline(grid, contours, OutsideOutline, EmptyCell);
    }
};

// Upside down it looks the same.
float TurnedPattern(float degrees, const TPlaneMap& map) { return map.onlyMoves() ? degrees : std::remainder(map.turned(degrees), 180.0f); }

struct TWallObject : TLinePatternObject {
    TWallObject() : TLinePatternObject(ObjectWall, "#Rad004.000", 0) {}

    TBrickWall wall;

    void Values(TPropertyValues& line) override
    {
        ProfileValue(line);
        for (float* value : {&wall.brickLength, &wall.rowHeight, &wall.angle, &baseHeight}) line.Number(*value);
        line.Byte(roundEnds);
        line.Byte(combineMode, {.missing = CombineAdd});
    }

    bool Begin() override
    {
        combineMode = CombineSubtract;        // joints lie deeper than the bricks
        return TLinePatternObject::Begin();
    }

    TObjectRow PatternRow() override
    {
        return ObjectRow::Action(2326, "1_VTRMAUER32", [this] {
            EditSettings(wall, 137, {
                {905, &TBrickWall::brickLength, Row::Number(LeastPatternSpacing, 9999)},
                {906, &TBrickWall::rowHeight,   Row::Number(LeastPatternSpacing, 9999)},
                {706, &TBrickWall::angle,       Row::Number(-360, 360)},
            }, {.Picture = {"RelMauerBild", 124, 64}});
        });
    }

    std::optional<TVectorArray> Pattern(const TExtentsRecord& box) const override { return BrickWallPattern(box, wall); }
    void Moved(const TPlaneMap& map) override { wall.angle = TurnedPattern(wall.angle, map); }
    TObjectSummary Summary() override { return {ListNumbers({wall.brickLength, wall.rowHeight})}; }
};

struct TGridObject : TLinePatternObject {
    TGridObject() : TLinePatternObject(ObjectGrid, "#Rad003.000", 2) {}

    TWovenGrid weave;

    void Values(TPropertyValues& line) override
    {
        ProfileValue(line);
        for (float* value : {&weave.spacing, &weave.angle, &weave.weaveHeight, &weave.crossingWidth}) line.Number(*value);
        line.Byte(weave.rounded);
        line.Number(baseHeight);
        line.Byte(roundEnds);
        line.Byte(combineMode, {.outside = CombineAdd, .missing = CombineAdd});
    }

    TObjectRow PatternRow() override
    {
        return ObjectRow::Action(711, "1_VTRGITTER32", [this] {
            EditSettings(weave, 711, {
                {705, &TWovenGrid::spacing,       Row::Number(LeastPatternSpacing, 9999)},
                {706, &TWovenGrid::angle,         Row::Number(-360, 360)},
                {707, &TWovenGrid::weaveHeight,   Row::Number(0, 9999)},
                {708, &TWovenGrid::crossingWidth, Row::Number(0, 9999)},
                {709, &TWovenGrid::rounded,       Row::YesNo()},
            }, {.Picture = {"RelGitterEing", 124, 64}});
        });
    }

    std::optional<TVectorArray> Pattern(const TExtentsRecord& box) const override { return WovenGridPattern(box, weave); }
    void Moved(const TPlaneMap& map) override { weave.angle = TurnedPattern(weave.angle, map); }
    TObjectSummary Summary() override { return {FileBaseName(profile) + ListNumbers({weave.spacing})}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewWallObject() { return std::make_unique<TWallObject>(); }
std::unique_ptr<TReliefObject> NewGridObject() { return std::make_unique<TGridObject>(); }
