#include "vectorops/layout_transforms.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <string>

#include "services/current_command.h"
#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/session_log.h"
#include "store/contour_reversal.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/object_properties.h"
#include "store/passes.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "ui/main_window.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"
#include "ui/work_area.h"
#include "vectorops/copies.h"
#include "vectorops/cursor_preview.h"
#include "vectorops/plate.h"

namespace {

constexpr float SmallestLength = 0.001f;

std::string FunctionLabel;                    // of the menu entry that runs, for the log

std::string Number(float value) { return TrimLeadingBlanks(RealToText(0, 3, value)); }
void Log(const std::string& values) { LogError(CurrentCommand, FunctionLabel + " . " + values); }

bool ConfirmEdit(int flags) { return ConfirmVectorFileEdit(CurrentLayerFile(), flags); }

// The paths of other layers grow along, but their cutter doesn't: the part would get another size.
bool ConfirmScaling(TLayoutScope scope)
{
    constexpr int messagePaths = 1632, messageNoLongerFit = 6585;
    if (!ConfirmEdit(EditAsksPaths)) return false;
    if (!MayScaleTabs(scope)) return false;
    const auto hasPaths = [](const std::string& file) { return file != CurrentLayerFile() && FileHasPathRecords(file); };
    if (!ProtectPathsOption || std::ranges::none_of(FilesOfScope(scope), hasPaths)) return true;
    return AskGoOn({messagePaths, messageNoLongerFit});
}

}  // namespace

// --- mirror --------------------------------------------------------------------------------------

namespace {

struct TMirrorSettings { int Direction = 1, Reference = 2; };      // along X or Y; the drawing's middle or the plate's

void MirrorLayout(const TMirrorSettings& settings)
{
    constexpr int aboutDrawing = 1, notAllReversed = 76, othersTurned = 6181;
    const auto scope = LayoutScope();
    if (!BeginLayoutChange(scope) || !ConfirmEdit(EditAsksLines) || !TextsMayStay(scope)) return;
    const auto box = settings.Reference == aboutDrawing ? LayersBox(scope) : PlateExtents;
    if (!HasSize(box)) return;
    const TPointTransform mirror = settings.Direction == 1 ? TPointTransform{MirrorPointsX, box.min.x + box.max.x}
                                                           : TPointTransform{MirrorPointsY, 0, box.min.y + box.max.y};
    bool allReversed = true;
    ChangeLayers(scope, [&](TVectorArray& records) {
        TransformElements(mirror, records);
        allReversed = ReverseMirroredContours(records) && allReversed;
    });
    if (!allReversed) ErrorBoxText(TextLines({notAllReversed, othersTurned}));
    RedrawInMode(ModeDrawing);
}

void MirrorLayoutDialog()
{
    auto general = GetParam(GeneralBlock);
    TMirrorSettings settings{.Reference = general.MirrorAbout};
    using T = TMirrorSettings;
    if (!EditSettings(settings, GetProgramText(LayoutAllLayers ? 749 : 748) + ' ' + GetProgramText(1007), {
            {1855, &T::Direction, Row::Choice({"X", "Y"})},
            {1856, &T::Reference, Row::Choice({1857, 2666})},
        }, {.Picture = {"SpiegelnXY", 64, 47}})) return;
    general.MirrorAbout = uint8_t(settings.Reference);
    PutParam(GeneralBlock, general);
    MirrorLayout(settings);
}

// --- scale ---------------------------------------------------------------------------------------

// Asks for a number with a picture beside it.
bool AskValue(const std::string& title, int caption, float& value, std::string_view picture, float min = SmallestLength, float max = 9999.999f)
{
    struct TValue { float Value; } settings{value};
    if (!EditSettings(settings, title, {{caption, &TValue::Value, Row::Number(min, max)}}, {.Picture = {std::string(picture), 64, 47}})) return false;
    value = settings.Value;
    Log(title + " = " + Number(value));
    return true;
}

void ScaleAboutCorner(TLayoutScope scope, float factorX, float factorY, bool withTexts)
{
    const auto box = LayoutBox(scope);
    const auto corner = HasSize(box) ? box.min : TVectorRecord2D{};
    const TPointTransform scaling{ScalePoints, factorX, factorY, corner.x, corner.y};
    if (withTexts) TransformLayout(scope, scaling);
    else TransformLayers(scope, scaling);
    RedrawInMode(ModeDrawing);
    TellIfHolesKeepSizes(scope);
}

struct TScaledLengthRow { bool alongX, stretches; const char* picture; };

void ScaleLayoutToLength(const TScaledLengthRow& row)
{
    const auto scope = LayoutScope();
    if (!BeginLayoutChange(scope) || !ConfirmScaling(scope) || (row.stretches && !TextsMayStay(scope))) return;
    const auto points = PickTwoPoints(scope);
    if (!points) return;
    const float measured = std::abs(row.alongX ? points->end.x - points->start.x : points->end.y - points->start.y);
    if (!(measured >= SmallestLength)) return ErrorBox(MessageImpossible);
    float wanted = measured;
    if (!AskValue(GetProgramText(row.alongX ? 13 : 14) + ' ' + Number(measured), 104, wanted, row.picture)) return;
    if (wanted < 0.01f) return ErrorBox(MessageImpossible);
    const float factor = wanted / measured;
    if (row.stretches) ScaleAboutCorner(scope, row.alongX ? factor : 1, row.alongX ? 1 : factor, false);
    else ScaleAboutCorner(scope, factor, factor, true);
}

void ScaleToWidth() { ScaleLayoutToLength({true, false, "MassBreiteBild"}); }
void ScaleToHeight() { ScaleLayoutToLength({false, false, "MassHoeheBild"}); }
void StretchToWidth() { ScaleLayoutToLength({true, true, "VerzBreiteBild"}); }
void StretchToHeight() { ScaleLayoutToLength({false, true, "VerzHoeheBild"}); }

void StretchByPercent()
{
    float percent = 100;
    const auto scope = LayoutScope();
    if (!BeginLayoutChange(scope) || !ConfirmScaling(scope) || !TextsMayStay(scope)) return;
    if (!AskFourReals(GetProgramText(106), {{GetProgramText(107), percent}})) return;
    Log(GetProgramText(107) + " = " + Number(percent));
    if (percent == 0) return ErrorBox(MessageImpossible);
    ScaleAboutCorner(scope, std::abs(percent) / 100, 1, false);
}

}  // namespace

// Lines with depths all along grow in depth, too. Tabs and passes don't: what is cut around them stays as deep as its tool goes.
static void ScaleDepths(TVectorArray& records, float factor, bool ofRapids)
{
    const auto elements = ElementsOf(records);
    const auto inPasses = CutInPasses(records);
    for (size_t i = 0; i < elements.size(); i++) {
        const auto element = std::span(records).subspan(elements[i].first, elements[i].last - elements[i].first);
        if (inPasses[i] || HasTabs(element)) continue;
        for (auto& r : element)
            if (r.kind == KindLine || (ofRapids && r.kind == KindPenUp)) r.z *= factor;
    }
    if (BoxAtHead(records)) records[0].z *= factor, records[1].z *= factor;
}

void ScaleLayoutByPercent()
{
    float percent = 100;
    const auto scope = LayoutScope();
    if (!BeginLayoutChange(scope) || !ConfirmScaling(scope)) return;
    if (!AskFourReals(GetProgramText(105), {{GetProgramText(104), percent}})) return;
    Log(GetProgramText(104) + " = " + Number(percent));
    if (percent == 0) return ErrorBox(MessageImpossible);
    const float factor = std::abs(percent) / 100;
    const TPointTransform scaling{ScalePoints, factor, factor};
    const bool scaled = ChangeLayers(scope, [&](TVectorArray& records) {
        TransformElements(scaling, records);
        ScaleDepths(records, factor, true);
    });
    if (scaled) TransformTextsOfScope(scope, scaling);
    RedrawInMode(ModeDrawing);
    TellIfHolesKeepSizes(scope);
}

void DistortLayout()
{
    const auto scope = LayoutScope();
    if (!BeginLayoutChange(scope) || !ConfirmScaling(scope) || !TextsMayStay(scope)) return;
    auto factors = GetParam(DistortionBlock);
    float x = factors.X, y = factors.Y, z = factors.Z;
    if (!AskFourReals(GetProgramText(108), {{GetProgramText(109), x}, {GetProgramText(110), y}, {GetProgramText(111), z}})) return;
    Log(GetProgramText(109) + ' ' + Number(x) + "; " + GetProgramText(110) + ' ' + Number(y) + "; " + GetProgramText(111) + ' ' + Number(z));
    for (float* factor : {&x, &y, &z}) *factor = std::clamp(*factor, 0.001f, 1000.0f);
    PutParam(DistortionBlock, TDistortion{x, y, z});
    ChangeLayers(scope, [&](TVectorArray& records) {
        TransformElements({ScalePoints, x, y}, records);
        ScaleDepths(records, z, false);
    });
    RedrawInMode(ModeDrawing);
    TellIfHolesKeepSizes(scope);
}

// --- move and turn -------------------------------------------------------------------------------

namespace {

bool AskXY(int title, float& x, float& y)
{
    if (!AskFourReals(GetProgramText(title), {{"X:", x}, {"Y:", y}})) return false;
    Log(GetProgramText(title) + " X: " + Number(x) + "; Y: " + Number(y));
    return true;
}

void MoveByDistance()
{
    float x = 0, y = 0;
    const auto scope = LayoutScope();
    if (!AskXY(112, x, y) || !BeginLayoutChange(scope)) return;
    TransformLayout(scope, {MovePoints, x, y});
    RedrawInMode(ModeDrawing);
}

void MoveToPosition()
{
    const auto scope = LayoutScope();
    if (!ReturnSelectionToLayer()) return;
    const auto box = LayoutBox(scope);
    if (box.min.x > box.max.x) return ErrorBox(MessageNothingThere);
    float x = box.min.x, y = box.min.y;
    TRubberBand band;
    auto marks = OutlineOf(box);
    marks.push_back({KindContour, x, y, 0});
    band.Show(marks);
    const bool given = AskXY(113, x, y);
    band.Hide();
    if (!given || !BeginLayoutChange(scope)) return;
    TransformLayout(scope, {MovePoints, x - box.min.x, y - box.min.y});
    RedrawInMode(ModeDrawing);
}

std::optional<float> AskAngle(const TExtentsRecord& box, const TVectorRecord2D& centre)
{
    float degrees = 0;
    TRubberBand band;
    auto marks = OutlineOf(box);
    marks.push_back({KindContour, centre.x, centre.y, 0});
    band.Show(marks);
    if (!AskValue(GetProgramText(114), 1000, degrees, "DreheBild", -360, 360)) return {};
    return degrees * float(Degree);
}

// The smaller turn that lays the line level or upright.
std::optional<float> AngleOfPickedLine(TLayoutRotation rotation, TLayoutScope scope)
{
    const auto line = PickTwoPoints(scope);
    if (!line || SamePoint(line->start, line->end)) return {};
    const double slope = std::atan2(double(line->end.y) - line->start.y, double(line->end.x) - line->start.x);
    return float(std::remainder((rotation == RotateToVertical ? Pi / 2 : 0) - slope, Pi));
}

}  // namespace

void RotateLayout(TLayoutRotation rotation, TLayoutCentre centre, TLayoutScope scope)
{
    constexpr float smallestAngle = 0.00001f;
    if (!BeginLayoutChange(scope)) return;
    if (scope != ScopeSelection && (!ConfirmEdit(EditAsksPaths) || !TextsMayStay(scope))) return;
    const auto box = LayersBox(scope);
    const auto middle = CentreOf(centre == AboutPlate ? PlateExtents : box);
    const auto angle = rotation == RotateByAngle ? AskAngle(box, middle) : AngleOfPickedLine(rotation, scope);
    if (!angle || std::abs(*angle) < smallestAngle) return;
    TransformLayers(scope, {TurnPoints, *angle, 0, middle.x, middle.y});
    RedrawInMode(ModeDrawing);
}

// --- the menu ------------------------------------------------------------------------------------

void RunLayoutFunctionsDialog()
{
    constexpr struct { int text; const char* icon; void (*run)(); } functions[] = {
        {2400, "Spiegeln", MirrorLayoutDialog},
        {2401, "MassX", ScaleToWidth},
        {2402, "MassY", ScaleToHeight},
        {2403, "SkalierProz", ScaleLayoutByPercent},
        {2404, "VerzerrX", StretchToWidth},
        {2405, "VerzerrY", StretchToHeight},
        {2406, "VerzerrProz", StretchByPercent},
        {2407, "VerzerrXYZ", DistortLayout},
        {112, "SchiebeXY", MoveByDistance},
        {2408, "BezugsPosXY", MoveToPosition},
        {2488, "BEZUGPRAST", MoveOriginToPlateReference},
        {2409, "Reihe", [] { RunLayoutRowCopyMenu(DrawingLayers, true); }},
        {2410, "Drehen", [] { RotateLayout(RotateByAngle, AboutPlate, LayoutScope()); }},
        {2003, "DreheWagger", [] { RotateLayout(RotateToHorizontal, AboutDrawing, LayoutScope()); }},
        {2004, "DreheSenkr", [] { RotateLayout(RotateToVertical, AboutDrawing, LayoutScope()); }},
    };
    constexpr int stateOfAllLayers = 65, stateOfOneLayer = 17;
    TPopupMenuRecord menu{.X = MouseX, .Y = MouseY - 32, .Title = GetProgramText(2399), .PictureName = "LayoutFu", .PictureWidth = 80, .PictureHeight = 64,
                          .HintLines = {GetProgramText(2397), GetProgramText(2398)}};
    while (true) {
        menu.Entries = {LayoutAllLayers ? TPopupMenuEntry{GetProgramText(749), "LayerNummer"}
                                        : TPopupMenuEntry{GetProgramText(748) + " #" + std::to_string(CurrentLayer), "AktLayerNr"}};
        for (const auto& function : functions) menu.Entries.push_back({GetProgramText(function.text), function.icon});
        SetPopupStates(menu, LayoutAllLayers ? stateOfAllLayers : stateOfOneLayer);
        const int chosen = ShowPopupMenu(menu);
        if (chosen < 1) break;
        FunctionLabel = menu.Entries[chosen - 1].Text;
        LogError(CurrentCommand, FunctionLabel);
        if (chosen == 1) LayoutAllLayers = !LayoutAllLayers;
        else functions[chosen - 2].run();
    }
    FunctionLabel.clear();
}
