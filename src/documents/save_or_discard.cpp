#include "documents/save_or_discard.h"

#include <algorithm>
#include <array>
#include <string>

#include "documents/drawing_file.h"
#include "documents/new_drawing.h"
#include "platform/dialogs.h"
#include "relief/open_and_save.h"
#include "relief/relief_results.h"
#include "screen/menus.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/system.h"
#include "services/work_file_names.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "store/view_marks.h"
#include "ui/main_window.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "vectorops/plate_dialog.h"

namespace {

constexpr int ReliefHeaderSize = 64;                  // an empty relief is no larger

bool HasRelief() { return FileByteSize(ReliefFileName) > ReliefHeaderSize; }

bool HasGuideLines()
{
    const auto lines = GetParam(GuideLinesBlock);
    return lines.x[0] > NoGuideLine || lines.y[0] > NoGuideLine;
}

// Kinds of work data that the user may keep, as ResetWorkFiles knows them.
struct TWorkKind {
    int flags, text;
    bool (*present)();
};
constexpr TWorkKind WorkKinds[] = {
    {WorkLayers | WorkObjectProperties | WorkSelection | WorkUndo, 2415, [] { return AnyLayerFileUsed(DrawingLayers); }},
    {WorkTexts, 2416, TextStorePresent},
    {WorkGuideLines, 2417, HasGuideLines},
    {WorkFrame, 2418, [] { return FileByteSize(WorkFrameFile) > 0; }},
    {WorkCrossingMarks, 2419, [] { return GetParam(CrossingMarksBlock).count != 0; }},
    {WorkPathLayers3D, 2420, [] { return AnyLayerFileUsed(PathLayers3D); }},
    {WorkReliefPathLayers, 2421, [] { return AnyLayerFileUsed(ReliefPathLayers); }},
    {WorkProjectExport, 2422, [] { return FileByteSize("LG_LDP.TMP") > 0; }},
    {WorkRelief, 2423, HasRelief},
    {WorkScanPicture, 2424, [] { return FileByteSize("Scan0.TMP") > 0; }},
    {WorkTools, 2649, [] { return AnyToolDefined(49); }},
};

bool ChooseWorkKinds(int& chosen)                     // false: cancelled
{
    std::vector<TParamDialogItem> items;
    std::vector<int> flags;
    for (const auto& kind : WorkKinds) {
        if (!kind.present()) continue;
        items.push_back({.Caption = GetProgramText(kind.text), .Kind = 'B', .Value = 1, .Width = 5, .Decimals = 0});
        flags.push_back(kind.flags);
    }
    if (!items.empty() && !RunPlainParamDialog(GetProgramText(1457), items)) return false;
    chosen = 0;
    for (size_t i = 0; i < items.size(); i++)
        if (items[i].Value == 1) chosen |= flags[i];
    return true;
}

void Discard(int flags, int options)
{
    CurrentLayer = 0;
    ResetWorkFiles(flags);
    WLayerFilesUsed = AnyLayerFileUsed(PathLayers3D);
    PLayerFilesUsed = AnyLayerFileUsed(ReliefPathLayers);
    UpdateLayerButtons();
    if (options & QueryOpensPlate) RunPlateDialog();
}

// What there is to lose: "Zeichnung, Texte + Relief".
std::string SubjectText(bool layers, bool texts, bool relief)
{
    std::string subject;
    for (const auto& [present, text] : {std::pair{relief, 697}, {texts, 2885}, {layers, 738}}) {
        if (!present) continue;
        const char* joint = subject.empty() ? "" : subject.find('+') == subject.npos ? " + " : ", ";
        subject = GetProgramText(text) + joint + subject;
    }
    return subject;
}

// No answer is none: only a pressed "no" may cost the work.
TQueryAnswer Ask(const std::string& subject, int options)
{
    const auto question = subject + "\r\n" + GetProgramText(40);
    if (options & QueryShortForm) {
        switch (ShowMessageBox(ProductName(), question, TBoxIcon::Warning, TBoxButtons::YesNoCancel)) {
        case TBoxAnswer::Yes: return QuerySaved;
        case TBoxAnswer::No: return QueryDiscarded;
        default: return QueryCancelled;
        }
    }
    const int button = ShowChoiceBox(ProductName(), question,
                                     {{GetProgramText(100), "SpeichUnter"}, {GetProgramText(101), "LOESCHEN"}, {GetProgramText(TextCancel), "Abbruch"}},
                                     NoResult, 3);
    return button == 1 ? QuerySaved : button == 2 ? QueryDiscarded : QueryCancelled;
}

// False: a file window was cancelled, or a file couldn't be written.
bool SaveWork(TDiscard what)
{
    if (DrawingHasContent() && !DrawingIsInFile() && !SaveDrawing(true)) return false;
    if (what != DiscardAtExit || !HasRelief() || FitsRelief(ReliefInFile)) return true;
    PrintStatusLine(1, GetProgramText(1042), 261, 12);
    return SaveReliefAs();
}

}  // namespace

TQueryAnswer QuerySaveOrDiscard(TDiscard what, int options)
{
    ReturnSelectionToLayer();
    ShowAllUsedLayers();
    const bool layers = CheckDrawingContent().layers, texts = TextStorePresent(), relief = what == DiscardAtExit && HasRelief();
    const auto unsaved = [&] {
        const bool inFile = DrawingIsInFile();
        return SubjectText(layers && !inFile, texts && !inFile, relief && !FitsRelief(ReliefInFile));
    };
    auto subject = unsaved();
    if ((!layers && !texts && !relief) || (what == DiscardAtExit && subject.empty())) {        // it is there again at the next start
        RestoreButtonBar();
        if (what != DiscardAtExit) {
            BeginNewJob();
            SetCurrentDrawingName("");        // of one that was opened and emptied
        }
        if (options & QueryOpensPlate) RunPlateDialog();
        return QueryDiscarded;
    }
    WaitMouseRelease();
    auto answer = QueryDiscarded;
    for (; !subject.empty(); subject = unsaved()) {       // a cancelled file window leads back
        answer = Ask(subject, options);
        if (answer == QueryCancelled) return answer;
        if (answer == QueryDiscarded || SaveWork(what)) break;
    }
    int flags = what == DiscardAtExit ? WorkEverything : WorkEverything & ~(WorkRelief | WorkScanPicture);
    if (what == DiscardByChoice && !ChooseWorkKinds(flags)) return QueryCancelled;
    Discard(flags, options);
    RestoreButtonBar();
    return answer;
}

bool OfferSave(int subject, bool (*save)())
{
    for (;;) {
        const auto answer = Ask(GetProgramText(subject), QueryShortForm);
        if (answer != QuerySaved) return answer == QueryDiscarded;
        if (save()) return true;
    }
}

bool OfferSaveRelief() { return !HasRelief() || FitsRelief(ReliefInFile) || OfferSave(5566, SaveReliefAs); }

// --- the text store ----------------------------------------------------------------------------------

namespace {

void ClearTexts(int question, void (*clear)())
{
    if (!AskYesNoTwoLines(GetProgramText(question), GetProgramText(1019))) return;
    TakeUndoSnapshot(UndoTexts);
    clear();
    RedrawToExtents(CurrentLayerFile(), PlateExtents, ModeDrawing);
}

}  // namespace

void ClearTextStoreQuery() { ClearTexts(3307, ResetTextStore); }
void BlankTextLinesQuery() { ClearTexts(3308, BlankAllTextLines); }
