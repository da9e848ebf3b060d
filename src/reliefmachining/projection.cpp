#include "reliefmachining/projection.h"

#include <algorithm>

#include "documents/vector_import.h"
#include "edit/path_collection.h"
#include "edit/path_view_3d.h"
#include "relief/open_and_save.h"
#include "relief/relief_drawing.h"
#include "relief/relief_info.h"
#include "relief/relief_results.h"
#include "relief/relief_settings.h"
#include "reliefmachining/relief_preparation.h"
#include "services/drawing_state.h"
#include "services/error_reporter.h"
#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/number_input.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/path_file_tools.h"
#include "ui/help_texts.h"
#include "ui/palettes.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/status_message.h"

namespace {

constexpr int TextProjection = 2046, PathColor = 13;
constexpr float ProjectionOperation = 33, Tolerance = 0.001f;

// An imported solid that was moved to z = 0 names the height at which it lay.
std::optional<TVectorRecord> ZCorrectionOf(const TReliefHeader& header)
{
    constexpr std::string_view mark = "STL #ZKORR";
    const std::string_view name = header.Name;
    if (!ProjectionOn() || !name.starts_with(mark)) return std::nullopt;
    const auto number = TextToReal(TrimLeadingBlanks(name.substr(mark.size(), 20)));
    if (number.error != 0) return std::nullopt;
    return TVectorRecord{KindToolZero, 0, 0, float(number.value)};
}

std::optional<TToolRecord> AskProjectionTool()
{
    using T = TToolRecord;
    auto tool = ReadToolRecord(CurrentLayer);
    if (!ValidateTool(tool, NeedsTip | NeedsFeed | NeedsStation)) return std::nullopt;
    if (!EditSettings(tool, 253, {{242, &T::Off, Row::Number(0, 9999)}, {243, &T::FEt, Row::Number(0, 9999)}, {244, &T::FrK, Row::Number(0, 9999)}}))
        return std::nullopt;
    if (tool.FrText.empty()) tool.FrText = GetProgramText(TextProjection);
    return tool;
}

void ProjectIntoLayer(const TVectorArray& drawing)
{
    constexpr int noticeChooseLayer = 3888;
    if (!ReliefFileHasData(ReliefFileName)) return ErrorBox(MessageNothingThere);
    std::optional<TToolRecord> tool;
    if (!BeginsWithToolPath(drawing) && !(tool = AskProjectionTool())) return;
    if (!ProjectPathsOntoRelief(drawing, tool, WithoutToolPaths(drawing))) return;
    ShowStatusMessage(GetProgramText(noticeChooseLayer));
    CopyLayerInto(ReliefPathLayers);
}

void RunProjectionMenu(const TVectorArray& drawing)
{
    constexpr int helpTopic = 8795;
    TPopupMenuRecord menu{.X = ScreenMaxX, .Y = TopBarHeight + 64, .Title = GetProgramText(TextProjection), .DimBackground = false};
    menu.Entries = {{GetProgramText(3887), "Oeffnen"}, {GetProgramText(477), "PProjektion"}, {GetProgramText(1671), "ProjNormZoom"},
                    {GetProgramText(1672), "ProjNZoom"}, {GetProgramText(1154), "HilfeText"}};
    for (bool showsPaths = false;;) {
        if (!showsPaths) {
            ShowPlateWithRelief();
            DrawVectors(drawing, CurrentLayerColor());
        }
        const int chosen = ShowPopupMenu(menu);
        showsPaths = chosen == 3 || chosen == 4;
        if (showsPaths) ShowPaths3D(chosen == 3 ? ViewPLayers : ViewPLayers | ViewZoomed);
        switch (chosen) {
        case 1: OpenReliefFile(); break;
        case 2: ProjectIntoLayer(drawing); break;
        case 3: case 4: break;
        case 5: ShowHelpTopic(helpTopic); break;
        default: return;
        }
        ReportAndForgetError();
    }
}

}  // namespace

void SetProjectionFlag(bool on)
{
    auto settings = GetParam(ViewBlock);
    settings.ProjectionOn = on;
    PutParam(ViewBlock, settings);
}

void ProjectionSettingsDialog()
{
    struct TSwitch { int position; } projection{ProjectionOn() ? 2 : 1};
    OpenReliefInfoWindow();
    if (EditSettings(projection, TextProjection, {{2045, &TSwitch::position, Row::Choice({337, 336})}})) SetProjectionFlag(projection.position == 2);
    CloseReliefInfoWindow();
}

bool CheckProjectionBox(const TExtents3D& relief)
{
    constexpr int firstLine = 2047, question = 2051;
    constexpr float atZero = 0.0001f;
    if (!ProjectionOn() || relief.max.z <= atZero) return true;
    std::string text;
    for (int line = firstLine; line < question; line++) text += GetProgramText(line) + "\r\n";
    if (!AskYesNo(text + "\r\n" + GetProgramText(question))) return Fail(ErrorAborted);
    SetProjectionFlag(false);
    return true;
}

std::optional<TVectorArray> ProjectVectorsOntoRelief(const TVectorArray& records, const TReliefSurface& surface, float depth)
{
    constexpr size_t recordsBetweenLooks = 1000;          // for Esc
    TVectorArray out;
    std::optional<TVectorRecord> last;
    bool begun = false;
    for (size_t i = 0; i < records.size(); i++) {
        if (i % recordsBetweenLooks == 0 && EscPressed()) return std::nullopt;
        auto record = records[i];
        if (record.kind == KindContour || record.kind == KindContour28 || StartsGroupShape(record)) {
            last = {KindContour, record.x, record.y, 0};
            begun = false;
        } else if (record.kind == KindPoint || record.kind == KindLine || record.kind == KindPenUp) {
            const bool flat = record.kind == KindPoint;
            if (flat) record = {KindLine, record.x, record.y, depth};
            if (!last) last = record;
            const bool stays = record.x == last->x && record.y == last->y;
            if (!begun) {
                if (flat || stays) last->z = record.z;
                out.insert(out.end(), {{KindContour, last->x, last->y, 0},
                                       {record.kind, last->x, last->y, surface.depthOrZero(last->x, last->y) + last->z}});
                begun = true;
            }
            if (!stays || record.z != last->z) DrapeLine(out, surface, *last, record, Tolerance);
            last = record;
        } else {
            if (record.kind == KindToolPlunge) record.x = ProjectionOperation;
            if (record.kind == KindToolDepths) depth = record.y;
            out.push_back(record);
        }
    }
    return out;
}

bool ProjectPathsOntoRelief(const TVectorArray& drawing, const std::optional<TToolRecord>& tool, const TVectorArray& contours)
{
    const auto relief = LoadReliefToMachine();
    if (relief.empty()) return false;
    StartWorkTimer();
    TVectorArray source;
    if (tool) StartPathHeader(source, 0, *tool, ProjectionOperation);
    std::ranges::copy_if(drawing, std::back_inserter(source), [&](const TVectorRecord& r) { return !tool || !IsPathHeadKind(r.kind); });
    if (tool) FinishPathHeader(source, 0);
    auto paths = ProjectVectorsOntoRelief(source, TReliefSurface(relief, ProjectionOn()), 0);
    if (!paths) return false;
    if (const auto correction = ZCorrectionOf(relief.header))
        paths->insert(std::ranges::find(*paths, KindContour, [](const auto& r) { return r.kind; }), *correction);
    UpdatePathBoxes(*paths);
    RecordSource(*paths, MadeFromRelief, contours);

    TakeUndoSnapshot(UndoReliefPaths);
    DeletePLayersFrom(0);
    if (!WriteVectorFile(PLayerFileName(0), *paths)) return false;
    float deepest = 0;
    for (const auto& r : *paths)
        if (r.kind == KindLine) deepest = std::max(deepest, +r.z);
    ForgetReliefOf(PathsOfRelief);
    StoreMachinedDepth(deepest);
    DrawVectors(*paths, PathColor);
    ShowStatusMessage("ZMax=" + RealToText(3, 3, deepest) + "    " + WorkTimeText());
    return true;
}

void ProjectionMenu()
{
    constexpr int messageNoDrawing = 1661;
    if (!ReturnSelectionToLayer()) return;
    ErrorCode = 0;
    const auto drawing = LayerWithTexts(CurrentLayer);
    if (ErrorCode == ErrorAborted) return;
    if (drawing.size() < 2) return InfoBox(TextLines({MessageNothingThere, messageNoDrawing}));
    SetProjectionFlag(false);
    EnterGraphicsSubMode();
    ApplyPaletteSetting();
    RunProjectionMenu(drawing);
    LeaveGraphicsSubMode(ModeDrawing);
}

bool ReliefPathsPresent(int kind) { return int(HasReliefOf(PathsOfRelief)) == kind; }

void EnableProjectionWithNotice()
{
    if (ProjectionOn()) return;
    InfoBox(TextLines({2045, 2331}));
    SetProjectionFlag(true);
}
