#include "machining/selection_offset_commands.h"

#include <cmath>

#include "machining/contour_milling.h"
#include "machining/hatch_clearing_command.h"
#include "machining/laser_hatching.h"
#include "machining/mill_path.h"
#include "machining/stroke_outlines.h"
#include "paths/contour_transform.h"
#include "paths/contours.h"
#include "services/current_command.h"
#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/work_file_names.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/milling_params.h"
#include "ui/progress.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/spin_box.h"
#include "vectorops/selection_offset.h"

namespace {

constexpr int TextRun = 1731, DistanceRow = 6;
constexpr size_t FewestOfLine = 2, FewestOfArea = 4;        // records
constexpr float DistanceStep = 0.1f;

TVectorArray SelectedContours()
{
    auto records = SelectedInOrder();
    PenUpPointsToStarts(records);
    return JoinContours(SplitContours(records));
}

// Some contours get no line: those with depths, and what is too short. They aren't replaced.
struct TContoursForLines { TVectorArray taken, others; };
TContoursForLines ContoursForLines(size_t fewestRecords)
{
    TContoursForLines sorted;
    for (const auto& contour : SplitContours(SelectedContours())) {
        const bool isFlat = std::ranges::none_of(contour, [](const auto& r) { return r.kind == KindLine; });
        const bool isMark = contour.size() == 2 && SamePoint(contour[0], contour[1]);
        auto& target = isFlat && !isMark && contour.size() >= fewestRecords ? sorted.taken : sorted.others;
        Append(target, contour);
    }
    return sorted;
}

void StoreInLayer(const TVectorArray& lines, bool keepsSelection, const TVectorArray& others = {})
{
    const int asks = keepsSelection ? EditAsksPaths : EditAsksPaths | EditClearsMarkers;        // in a tool path, the new lines would be milled with it
    if (lines.empty()) {
        ReturnSelectionToLayer();
    } else if (!ConfirmVectorFileEdit(SelectionFile, asks)) {
        return RedrawInMode(ModeDrawing);
    } else if (auto moving = keepsSelection ? ReadVectors(SelectionFile) : others) {
        moving->insert(moving->end(), lines.begin(), lines.end());
        TakeUndoSnapshot();
        ReturnSelectionAs(*moving);
    }
    UpdateCurrentLayerCount();
    RedrawInMode(ModeDrawing);
}

std::optional<float> AskDistanceOfTool()
{
    float distance = CurrentToolWidth();
    if (!AskOffsetDistance(distance)) return {};
    return distance;
}

// --- menus that stay until their last entry is chosen --------------------------------------------

std::string Millimetres(float value) { return RealToText(3, 3, value) + " mm"; }

struct TSwitchFace { int text; const char* icon; };
TOperation Switch(uint8_t& on, const TSwitchFace& whenOn, const TSwitchFace& whenOff)
{
    const auto& face = on ? whenOn : whenOff;
    return {face.text, face.icon, [&on] { on = !on; }};
}

TOperation CornerSwitch(uint8_t& round) { return Switch(round, {1727, "FrKorrRund"}, {1728, "FrKorrScharf"}); }

// The entries are asked for again after every choice. False: the menu was closed.
bool RunUntilAccepted(int title, const std::function<std::vector<TOperation>()>& entries, const std::function<bool()>& mayRun)
{
    auto menu = MenuAtCursor(title);
    for (bool accepted = false; !accepted;) {
        auto operations = entries();
        operations.push_back({TextRun, "OK", [&] { accepted = mayRun(); }, EntryBlue});
        if (RunOperationMenu(menu, operations) < 1) return false;
    }
    return true;
}

bool AskOffsetSettings(int title, TContourMillingParams& params, const std::function<std::vector<TOperation>()>& switches)
{
    constexpr float smallest = 0.0005f;
    constexpr int messageTooSmall = 2788;
    float distance = std::abs(params.OffsetDistance);
    const auto entries = [&] {
        auto operations = switches();
        operations.insert(operations.begin(), {Millimetres(distance), "AKTNAVIG", [&] { AskOffsetDistance(distance); }});
        operations.push_back(Switch(params.OffsetKeepOriginal, {1729, "FrKOrgErh"}, {1730, "FrKOrgClr"}));
        return operations;
    };
    const auto largeEnough = [&] {
        if (distance < smallest) InfoBox(GetProgramText(messageTooSmall));
        return distance >= smallest;
    };
    if (!RunUntilAccepted(title, entries, largeEnough)) return false;
    params.OffsetDistance = distance;
    PutParam(MillingBlock, params);
    return true;
}

}  // namespace

void RunMillPathMenu()
{
    const auto as = [](int command, void (*run)()) {
        return [=] {
            const THelpAbout help(command);
            run();
        };
    };
    RunOperationMenu(1050, {
        {3736, "Fraesweg", as(798, PathAsDrawnCommand)},
        {1050, "Fraesweg", as(700, MillPathCommand)},
        {138,  "SCHRAUSS", as(50, HatchClearingCommand)},
        {2393, "LaserIco", as(710, LaserHatchCommand)},
    });
}

void RunToolRadiusCorrectionMenu()
{
    constexpr float narrowest = 0.001f, widest = 100;
    auto settings = GetParam(GeneralBlock);
    float width = std::max(std::abs(settings.OutlineWidth), narrowest);
    const auto askWidth = [&] { AskRealValue(GetProgramText(3334), DistanceRow, width, narrowest, widest, DistanceStep); };
    const auto entries = [&] {
        return std::vector<TOperation>{{GetProgramText(13) + ' ' + Millimetres(width), "AKTNAVIG", askWidth}, CornerSwitch(settings.OutlineRound)};
    };
    const auto isWide = [&] {
        constexpr float thinnestCutter = 0.05f;
        constexpr int messageTwice = 6909;
        return width >= thinnestCutter || AskGoOn({messageTwice});
    };
    if (!RunUntilAccepted(1435, entries, isWide)) return;
    settings.OutlineWidth = width;
    PutParam(GeneralBlock, settings);
    StoreInLayer((settings.OutlineRound ? StrokeOutline : SharpStrokeOutline)(SelectedContours(), width), false);
}

void RepeatOffsetContours()
{
    constexpr int questionKeep = 44;
    const auto distance = AskDistanceOfTool();
    if (!distance) return;
    TVectorArray kept;
    for (auto pass = SelectedContours();;) {
        pass = TransformContours(pass, TransformShown | TransformFilters, -*distance);
        if (pass.empty() || !AskYesNoText(questionKeep)) break;
        DrawVectors(pass, CurrentLayerColor());
        Append(kept, pass);
    }
    StoreInLayer(kept, true);
}

void OffsetInSteps()
{
    constexpr float step = 0.01f, roundingError = 0.001f;
    const auto distance = AskDistanceOfTool();
    if (!distance) return;
    const int passes = int(std::ceil(*distance / step - roundingError));
    auto lines = SelectedContours();
    ProgressStart(passes);
    for (int pass = 0; pass < passes && !lines.empty(); pass++) {
        lines = EscPressed() ? TVectorArray{} : TransformContours(lines, 0, -step);
        ProgressUpdate(pass);
    }
    ClearProgressBox();
    StoreInLayer(lines, true);
}

void OutlineVectors(int flags)
{
    const auto [contours, others] = ContoursForLines(FewestOfArea);
    if (const auto distance = AskDistanceOfTool()) StoreInLayer(OutlineSelectionBy(contours, flags, *distance), flags & OutlineKeepsContours, others);
}

void OutlineVectorsSecondKind()
{
    const auto [contours, others] = ContoursForLines(FewestOfArea);
    if (const auto distance = AskDistanceOfTool()) StoreInLayer(OutlineSelectionOuter(contours, *distance), false, others);
}

void RunToolRadiusCorrection2DMenu()
{
    const auto [contours, others] = ContoursForLines(FewestOfArea);
    if (!ArrayContoursClosed(SelectedContours())) return InfoBox(GetProgramText(MessageNotClosed));
    auto params = GetParam(MillingBlock);
    const auto switches = [&] {
        return std::vector{Switch(params.OffsetOutside, {1725, "FrKorr2D"}, {1726, "FrKorrInnen"}), CornerSwitch(params.OffsetRoundCorners)};
    };
    if (!AskOffsetSettings(1724, params, switches)) return;
    const float outwards = params.OffsetOutside ? params.OffsetDistance : -params.OffsetDistance;
    StoreInLayer(OffsetSelectionForRadiusCorrection(contours, params.OffsetRoundCorners, outwards), params.OffsetKeepOriginal, others);
}

void RunOffsetLeftRightMenu()
{
    const auto [contours, others] = ContoursForLines(FewestOfLine);
    if (contours.empty()) return InfoBox(GetProgramText(MessageUnsuitable));
    if (ArrayContoursClosed(contours) && !AskGoOn({2789, 2790})) return;
    auto params = GetParam(MillingBlock);
    const auto switches = [&] { return std::vector{Switch(params.OffsetOutside, {655, "_VERSERTZRECHTS"}, {653, "_VERSETZLINKS"})}; };
    if (!AskOffsetSettings(2791, params, switches)) return;
    const float leftwards = params.OffsetOutside ? -params.OffsetDistance : params.OffsetDistance;
    StoreInLayer(TransformContours(contours, TransformShown | TransformFilters, leftwards), params.OffsetKeepOriginal, others);
}
