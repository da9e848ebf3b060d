// The line engraving: grooves of a profile along lines that the user draws, with a depth at each point.
// The dialog of a new one holds the settings and ends with the drawing; that of a stored one edits its points.
#include <algorithm>

#include "edit/point_input.h"
#include "reliefobjects/engraved_lines.h"
#include "reliefobjects/kernels/band_sweep.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "reliefobjects/point_tools.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/quiet_files.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"

namespace {

constexpr float GreatestDepth = 100, LeastDepthStep = 0.01f;
constexpr int TextDrawLines = 6009, ColorOfPoints = 13;

TLineInputSettings LastSettings()
{
    const auto last = GetParam(LineInputBlock);
    const bool sound = last.Depth >= 0 && last.MaxDepth >= last.MinDepth && last.MaxDepth <= GreatestDepth && last.DepthStep >= LeastDepthStep;
    return sound ? last : TLineInputSettings();
}

void EditEngravingDepthSettings(TLineInputSettings& settings)
{
    using T = TLineInputSettings;
    constexpr int levels = 256;
    const float least = settings.MinDepth, most = std::clamp(INT16_MAX * ReadCurrentReliefHeader().ZFactor, least, GreatestDepth);
    EditSettings(settings, 2102, {
        {2111, &T::MaxDepth,  Row::Number(least, most)},
        {2112, &T::Depth,     Row::Number(least, most)},
        {2113, &T::DepthStep, Row::Number(LeastDepthStep, 10)},
    });
    settings.Depth = std::min(+settings.Depth, +settings.MaxDepth);
    settings.LevelFactor = (settings.MaxDepth - least) / levels;
}

TVectorArray LinesAtPoint(const TVectorArray& records, size_t index)
{
    auto band = BandBetween(records[index - 1], records[index]);
    if (index + 1 < records.size() && records[index + 1].kind != KindContour) band.push_back(records[index + 1]);
    return band;
}

struct TLineEngravingObject : TReliefObject {
    TLineEngravingObject() : TReliefObject(ObjectLineEngraving, CombineSubtract) {}

    std::string profile;
    int roundEnds = 1;
    float baseHeight = 0;
    int inputType = InputAsSpline;

    TLineInputSettings settings;              // of the dialog: its depths
    TVectorArray points;                      // what it edits: the lines, or the control points of a spline

    void Values(TPropertyValues& line) override
    {
        line.File(profile, "leer");
        line.Byte(roundEnds);
        line.Byte(combineMode);
        line.Number(baseHeight);
        line.Byte(inputType);
    }

    bool IsNew() const { return number == 0; }
    bool IsSpline() const { return inputType == InputAsSpline && HasControlPoints(contours); }

    bool Begin() override
    {
        settings = LastSettings();
        const auto last = settings.Profile.str();
        if (FileThere(last)) profile = last;
        combineMode = settings.CombineMode & ~CombineInactive;
        inputType = std::clamp<int>(settings.InputType, InputByPositions, InputAsSpline);
        return true;
    }

    bool Reopen() override
    {
        settings = LastSettings();
        points = IsSpline() ? KeepControlPoints(contours) : contours;
        return true;
    }

    TObjectRows RowsOfNewOne()
    {
        return {
            ObjectRow::Profile(profile, ProfileLine),
            ObjectRow::Action(2102, "1_VTRPARAMETER32", [this] { EditEngravingDepthSettings(settings); }),
            ObjectRow::Cycle(816, "", inputType, {{InputByPositions, 5058, "1_POSITION32"}, {InputFreehand, 5059, "1_FREIHAND32"},
                                                  {InputAsSpline, 5060, "1_SPLINE32"}}),
            ObjectRow::CombineMode(combineMode),
        };
    }

    TEditedPoints Edited()
    {
        return {points, [this] { contours = IsSpline() ? SplineFromControlPoints(points) : points; }};
    }

    TObjectRows Rows() override
    {
        if (IsNew()) return RowsOfNewOne();
        return {
            ObjectRow::Profile(profile, ProfileLine),
            ObjectRow::RoundEnds(roundEnds),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::Action(665, "1_POSVERSCH32", [this] { MoveHeightPoints(Edited(), LinesAtPoint); }),
            ObjectRow::Action(2137, "1_PSCROLLZ32", [this] { WheelPointHeights(Edited(), {.step = settings.DepthStep, .typesAfterF1 = true}); }),
            ObjectRow::Action(2138, "1_PSCHIEBZ32", [this] { TypePointHeights(Edited()); }),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool HasPreview() const override { return !IsNew(); }
    int AcceptText() const override { return IsNew() ? TextDrawLines : TReliefObject::AcceptText(); }

    void RememberSettings()
    {
        const auto withRamp = GetParam(LineInputBlock);        // freehand strokes change that
        settings.RampStart = withRamp.RampStart;
        settings.RampEnd = withRamp.RampEnd;
        settings.Profile = profile.starts_with('#') ? profile : ObjectFile(profile);
        settings.CombineMode = uint8_t(combineMode);
        settings.RoundEnds = uint8_t(roundEnds);
        settings.InputType = uint8_t(inputType);
        PutParam(LineInputBlock, settings);
    }

    bool Check() override
    {
        if (!IsNew()) return true;
        RememberSettings();
        InputEngravedLines(settings, contours);
        return !contours.empty();
    }

    bool Store() override
    {
        RememberSettings();
        goesLast = true;
        return TReliefObject::Store();
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        const auto table = Profile(profile);
        if (!table) return false;
        const TBandSweep sweep{.profile = *table, .baseHeight = baseHeight, .roundEnds = roundEnds == 1, .subtract = true};
        return SweepPolylines(grid, sweep, IsSpline() ? DropControlPoints(contours) : contours);
    }

    void DrawMarks() const override
    {
        SetDrawMode(CopyMode, ColorOfPoints);
        for (const auto& point : points) DrawSquareMarker(4, point.x, point.y);
    }

    TObjectSummary Summary() override { return {FileBaseName(profile)}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewLineEngravingObject() { return std::make_unique<TLineEngravingObject>(); }
