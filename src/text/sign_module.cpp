#include "text/sign_module.h"

#include <algorithm>
#include <vector>

#include "documents/save_or_discard.h"
#include "edit/guide_lines.h"
#include "fonts/hze_font.h"
#include "formats/import_export.h"
#include "formats/text_import.h"
#include "relief/background_picture.h"
#include "relief/heights_and_boxes.h"
#include "relief/work_files.h"
#include "screen/module_screen.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/work_file_names.h"
#include "shell/main_loop.h"
#include "store/extents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/new_relief_settings.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_changes.h"
#include "store/undo.h"
#include "text/sign_editor.h"
#include "text/signs/serial_signs.h"
#include "text/text_lists.h"
#include "text/text_options.h"
#include "text/text_picking.h"
#include "text/text_tool_settings.h"
#include "tools/tool_dialog.h"
#include "ui/help_texts.h"
#include "ui/main_window.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/popup_menu.h"
#include "ui/work_area.h"
#include "ui/world_view.h"
#include "vectorops/layout_files.h"
#include "vectorops/plate_dialog.h"

void RunSignTextEditorModule()
{
    const TModuleScreen screen(ModuleTexts, TextButtons);
    if (ReadLineLayers() == std::vector{-1}) {            // an undone text has left it: the next one takes its place, with the sizes typed last
        auto line = DefaultTextLine();
        line.x = ReadTextLine(1).x;
        line.y = ReadTextLine(1).y;
        WriteTextLine(1, line);
    }
    TakeUndoSnapshot(UndoTexts);
    RunSignTextEditor(EditSign);
}

// --- new signs -----------------------------------------------------------------------------------

void CreateNewSign()
{
    constexpr int toolTitle = 540;
    if (QuerySaveOrDiscard(DiscardAllButRelief, 0) == QueryCancelled) return;
    RunPlateDialog();
    RunSignTextEditorModule();
    auto tools = GetParam(ToolTableBlock);
    int shown = CurrentLayer;
    if (!ChooseTool(GetProgramText(toolTitle), tools, shown, ToolPagePlain)) return;
    ChangeTools(tools);
    SetPathOutputMode(OutputAtOnce);
    RunOutputCommand(OutputPaths);
}

void CreateNewSerialSign()
{
    if (QuerySaveOrDiscard(DiscardAllButRelief, 0) == QueryCancelled) return;
    RunPlateDialog();
    RunSerialSignMenu();
    OpenToolLibrary(CurrentLayer, ToolPagePlain);
    RunOutputCommand(OutputPaths);
}

// --- texts on the main screen --------------------------------------------------------------------

bool PickTextLineAtCursor(int layer)
{
    constexpr int withoutTexts[] = {2, 5, 7, 11, 13, 14, 15, 16, 17, 18, 19, 22};
    if (std::ranges::binary_search(withoutTexts, MainFunction) || SelectionActive) return false;
    const int line = PickTextLineAtPoint(TextStoreFile, CtrlKeyUp() ? CurrentLayer : -1, CursorWorldPos);
    if (line == 0) {
        if (LayerRecordCounts[CurrentLayer] == 0 && !TextStorePresent()) ErrorBox(MessageNothingThere);
        return false;
    }
    CurrentTextLineNumber = line;
    RunSignTextEditorModule();
    CurrentLayer = layer;
    return true;
}

void SelectAndPickTextLine(int flags)
{
    SelectVectorsCommand(CurrentLayerFile(), flags);
    PickTextLineAtCursor(CurrentLayer);
}

// --- a text as large as the selection ------------------------------------------------------------

namespace {

// Behind all others, or in place of the last one when that is empty.
int NumberOfNewLine()
{
    const int count = ReadTextStoreHeader().lineCount;
    return count > 0 && !TextLineHasText(ReadTextLine(count)) ? count : count + 1;
}

TTextLineRecord LineInBox(const TExtentsRecord& box)
{
    auto line = DefaultTextLine();
    line.font = std::string(FontForNewText(CurrentTextLine.font));
    line.x = box.min.x;
    line.y = box.min.y;
    line.height = box.max.y - box.min.y;
    line.widthKind = 'B';
    line.lineWidth = box.max.x - box.min.x;
    line.alignment = AlignLeft | AlignBaseLine;
    line.radius = line.angle = 0;             // the last text may have been a round one
    line.side = 'P';
    return line;
}

}  // namespace

void RunGraphicText()
{
    constexpr int selectionNeeded = 82, deleteGraphic = 484;
    if (!RequireSelectionConfirmed()) return ErrorBox(selectionNeeded);
    const int number = NumberOfNewLine();
    if (!WriteTextLine(number, LineInBox(ReadExtentsRecord(SelectionFile, true)))) return;       // nothing to undo before something is typed
    CurrentTextLineNumber = number;
    {
        const TModuleScreen screen(ModuleTexts, TextButtons, SelectionStays);
        RunSignTextEditor(EditGraphicText);
    }
    const bool written = TextLineHasText(ReadTextLine(number));            // else nothing takes the graphic's place
    if (!written || !AskYesNoText(deleteGraphic)) ReturnSelectionToLayer();
    else {
        TakeUndoSnapshot(UndoTexts);
        ClearSelection();
    }
    RedrawInMode(ModeDrawing);
}

// --- the text menu -------------------------------------------------------------------------------

namespace {

void AfterTextChange()
{
    LoadTextStoreHeader();
    RedrawInMode(ModeDrawing);
}

std::string ChooseTextFile()
{
    constexpr int anyFile = 10;
    return ChooseListFile(".*", anyFile);
}

void ReplaceTextsFromFile()
{
    const auto name = ChooseTextFile();
    if (name.empty()) return;
    auto texts = ReadListLines(name, ListToEngrave);
    std::erase(texts, "");                    // they only part the texts of others' files
    if (ErrorCode > 0 || !WriteListLines("HS05.TMP", texts)) return;
    TakeUndoSnapshot(UndoTexts);
    ImportTextsFromList(TextStoreFile, false, false);
    AfterTextChange();
}

void AddTextsFromFile()
{
    const auto name = ChooseTextFile();
    if (name.empty()) return;
    const auto added = ReadListLines(name, ListToEngrave);
    ExportTextsToList(TextStoreFile, false);
    auto texts = ReadListLines("HS05.TMP");
    Append(texts, added);
    if (ErrorCode > 0 || !WriteListLines("HS05.TMP", texts)) return;
    TakeUndoSnapshot(UndoTexts);
    ImportTextsFromList(TextStoreFile, true, false);
    AfterTextChange();
}

void EditAllTexts()
{
    TakeUndoSnapshot(UndoTexts);
    EditTextStoreTexts(false);
    AfterTextChange();
}

}  // namespace

void RunTextMenu()
{
    constexpr int title = 2632;
    static constexpr struct { int text; const char* icon; void (*run)(); bool ofTable = false, numbered = false; } entries[] = {
        {3309, "TextClrAlle", ClearTextStoreQuery},
        {3310, "TextClrAlle", BlankTextLinesQuery},
        {3311, "OEFFNEN", ReplaceTextsFromFile},
        {3312, "IMPORT", AddTextsFromFile},
        {1204, "TEXEDIT", EditAllTexts},
        {3994, "_TextExcel", [] { LoadSpreadsheetText(); }, true},
        {3995, "_TextExcel", [] { ImportSpreadsheetTextRecord(); }, true, true},
        {4011, "_TextExcel", [] { ImportSpreadsheetRecords(); }, true, true},
    };
    const auto settings = GetParam(TextToolSettingsBlock);
    const auto next = "#:" + std::to_string(settings.RecordCount > 0 ? settings.LastRecord + 1 : 0);
    TPopupMenuRecord menu{.X = ScreenMaxX, .Y = MouseY - 32, .Title = GetProgramText(title)};
    for (const auto& entry : entries)
        menu.Entries.push_back({GetProgramText(entry.text) + (entry.numbered ? next : ""), entry.icon,
            entry.ofTable ? EntryChosen : EntryBlack});
    const int chosen = ShowPopupMenu(menu);
    if (chosen > 0) entries[chosen - 1].run();
}

void RunSignModule(void (*part)())
{
    const TModuleScreen screen(ModuleTexts, ViewButtons);
    part();
}

// --- the sign wizard -----------------------------------------------------------------------------

namespace {

constexpr int CommandSignWizard = 1318;
enum TWizardStep : uint8_t { StepSetUp = 0, StepText = 1, StepMilling = 2 };
constinit TWizardStep SignWizardStep = StepSetUp;         // kept for the whole run

class TSignWizard {
public:
    void Run();

private:
    static constexpr int PlateIsDone = 1, ToolIsDone = 2;
    struct TEntry { int text; const char* icon; int step; void (*run)(TSignWizard&); };
    static const TEntry Entries[9];

    int Choose() const;
    void Done(int what);
    void LoadBackground();
    static void TakePlateFromPicture();

    int done = 0;
    bool ends = false;
};

const TSignWizard::TEntry TSignWizard::Entries[9] = {
    {3894, "HGRLADEN", StepSetUp, [](TSignWizard& w) { w.LoadBackground(); }},
    {89, "GRENZEN", StepSetUp, [](TSignWizard& w) { RunPlateDialog(); SignWizardStep = StepSetUp; w.Done(PlateIsDone); }},
    {3895, "Werkzeug", StepSetUp, [](TSignWizard& w) {
        ChooseLayers(true);
        OpenToolLibrary(CurrentLayer, ToolPageDrilling);
        SignWizardStep = StepSetUp;
        w.Done(ToolIsDone);
    }},
    {3896, "HIZEIGEN", StepText, [](TSignWizard&) { SignWizardStep = StepText; RunGuideLineCommand(GuideLineMenu | GuideLineWithoutRedraw); }},
    {3897, "TEXT", StepText, [](TSignWizard& w) { RunSignTextEditorModule(); w.done = 0; SignWizardStep = StepMilling; }},
    {3898, "FRSpur", StepMilling, [](TSignWizard&) { SignWizardStep = StepMilling; RunCommand(CommandMillingTrack); }},
    {3899, "EXPORTFR", StepMilling, [](TSignWizard&) { SignWizardStep = StepMilling; SetPathOutputMode(OutputAsks); RunOutputCommand(OutputPaths); }},
    {1154, "HILFE_W", -1, [](TSignWizard&) { ShowHelpTopic(CommandSignWizard); }},
    {1687, "EndNavig", -1, [](TSignWizard& w) { w.ends = true; SignWizardStep = StepSetUp; }},
};

void TSignWizard::Done(int what)
{
    done |= what;
    if (done != (PlateIsDone | ToolIsDone)) return;
    done = 0;
    SignWizardStep = StepText;
}

void TSignWizard::TakePlateFromPicture()
{
    constexpr int question = 3892, takeIt = 44;
    const auto picture = FlatExtents(ReliefFileExtents(BackgroundReliefFile, false));
    if (WidthOf(picture) > 1 && HeightOf(picture) > 1 && AskYesNoTwoLines(GetProgramText(question), GetProgramText(takeIt))) SetPlate(picture);
}

void TSignWizard::LoadBackground()
{
    if (LoadBackgroundPicture()) {
        BackgroundSettingsDialog();
        TakePlateFromPicture();
        RedrawToExtentsInMode(PlateExtents, ModeDrawing);
        if (SignWizardStep > StepSetUp) done = PlateIsDone | ToolIsDone;
        SignWizardStep = StepSetUp;
    }
    Done(PlateIsDone);
}

int TSignWizard::Choose() const
{
    constexpr int title = 3893;
    const THelpAbout help(CommandSignWizard);             // also after a step that ran commands of its own
    TPopupMenuRecord menu{.X = WorkRight, .Y = WorkTop + 128, .Title = GetProgramText(title), .FrameKind = 3, .DimBackground = false};
    for (const auto& entry : Entries) {
        const auto look = entry.step == -1 ? EntryBesideSteps : entry.step == SignWizardStep ? EntryOfStep : EntryOfOtherStep;
        menu.Entries.push_back({GetProgramText(entry.text), entry.icon, look});
    }
    return ShowPopupMenu(menu);
}

void TSignWizard::Run()
{
    while (!ends) {
        const int chosen = Choose();
        if (chosen <= 0) return;
        Entries[chosen - 1].run(*this);
    }
}

// A relief shows as coloured heights for as long as this lives.
class TReliefInColors {
public:
    TReliefInColors() { Store(ShownByHeight); }
    ~TReliefInColors() { Store(before); }
    TReliefInColors(const TReliefInColors&) = delete;

private:
    static void Store(TReliefDisplayKind kind)
    {
        auto settings = GetParam(NewReliefBlock);
        settings.DisplayKind = kind;
        PutParam(NewReliefBlock, settings);
        RedrawInMode(ModeDrawing);
    }
    const TReliefDisplayKind before = TReliefDisplayKind(GetParam(NewReliefBlock).DisplayKind);
};

}  // namespace

void RunSignWizard()
{
    const TReliefInColors colors;
    TSignWizard().Run();
}
