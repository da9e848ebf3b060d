#include <algorithm>
#include <array>

#include "documents/drawing_export.h"
#include "documents/drawing_file.h"
#include "documents/projects.h"
#include "documents/save_or_discard.h"
#include "documents/vector_import.h"
#include "relief/open_and_save.h"
#include "relief/relief_file.h"
#include "services/current_command.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "ui/forms/file_dialog.h"
#include "ui/forms/file_note.h"
#include "ui/main_caption.h"
#include "ui/main_window.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/status_line.h"
#include "ui/widgets/status_message.h"

namespace {

constexpr int AnyFileKind = 0, DrawingFileKind = 4;

std::string FolderOfBlock(int block) { return GetParamPart<TText<255>>(block).str(); }
void KeepFolder(int block, std::string_view file) { PutParamPart(block, TText<255>(ExtractFileFolder(file))); }

void KeepDrawingFolder(std::string_view file)              // a project's is emptied, and another drawing mustn't lie there
{
    if (!LiesInProject(file)) KeepFolder(DrawingFolderBlock, file);
}

void ShowPrompt(int text)
{
    ClearStatusLine();
    PrintStatusLine(1, GetProgramText(text));
}

void ShowWholeDrawing()
{
    CountAllLayers();
    UpdateMainCaption();
    ZoomToDataSetInMode(ModeDrawing);
}

// --- recent drawings, the newest first ---

using TRecentDrawings = std::array<TText<255>, 10>;

void AddRecentDrawing(std::string_view name)
{
    auto recent = GetParam(RecentBlock);
    const auto last = std::find_if(recent.begin(), recent.end() - 1, [=](const TText<255>& entry) { return entry.empty() || entry == name; });
    std::rotate(recent.begin(), last, last + 1);
    recent.front() = name;
    PutParam(RecentBlock, recent);
}

std::string RecentEntryText(std::string_view name)
{
    constexpr size_t longest = 49;
    constexpr char plainColon = '\x88';                     // else the menu takes a name with a colon apart
    if (name.size() < longest) return plainColon + std::string(name);
    if (name[1] == ':') name.remove_prefix(2);
    name.remove_prefix(name.size() - std::min(name.size(), longest));
    return name.find(':') == name.npos ? std::string(name) : plainColon + std::string(name.substr(1));
}

// --- the file note: the user's text in the program's own set, Windows-1252 in files ---

void StoreNote()                                           // the header in memory may be older than the file's
{
    auto header = ReadTextStoreHeader();
    std::copy_n(CurrentTextStoreHeader.note, std::size(header.note), header.note);
    WriteTextStoreHeader(header);
}

bool IsSldName(std::string_view name) { return UpperCaseGerman(ExtractFilePart(name, 'E')) == ".SLD"; }

}  // namespace

std::string DrawingOfLastProgram;

std::string CurrentDrawingName() { return GetParam(DrawingNameBlock).str(); }

void SetCurrentDrawingName(std::string_view name)
{
    const auto before = CurrentDrawingName();
    if (FileBaseName(before).empty() && DrawingOfLastProgram == before) DrawingOfLastProgram = name;
    PutParam(DrawingNameBlock, TText<255>(name));
    UpdateMainCaption();
}

void EditFileNote()
{
    std::string note;
    for (const auto& line : CurrentTextStoreHeader.note) note += TextFromAnsi(line) + '\n';
    if (!RunNoteEditor(note)) return;
    for (auto& line : CurrentTextStoreHeader.note) {
        const auto end = std::min(note.find('\n'), note.size());
        line = TextToAnsi(note.substr(0, end));
        note.erase(0, end + 1);
    }
    StoreNote();
}

// --- opening ---

bool LoadDrawingFile(std::string_view name)
{
    if (!(IsSldName(name) ? ReadSldFile(name, false) : ImportVectorFileToLayers(name, true))) return false;
    AddRecentDrawing(name);
    ShowOpenedDrawing();
    return true;
}

void ShowOpenedDrawing()
{
    LoadTextDefaults();
    SaveParamFile();
    NoteDrawingInFile();
    ShowWholeDrawing();
}

void OpenDrawing(bool merge)
{
    ShowPrompt(598);
    const auto name = RunFileDialog(FolderOfBlock(DrawingFolderBlock), "", DrawingFileKind, OpenExisting);
    RefreshStatusLine();
    if (name.empty()) return;
    KeepDrawingFolder(name);
    if (!merge) {
        LoadDrawingFile(name);
        return;
    }
    if (!(IsSldName(name) ? ReadSldFile(name, true) : ImportVectorFileToLayers(name, false))) return;
    AddRecentDrawing(name);
    DeleteFileIfThere("LG_LDP.TMP");                       // an export that no longer fits the drawing
    ShowWholeDrawing();
}

void OpenDrawingCommand()
{
    if (!OfferSaveDrawing()) return;
    OpenDrawing();
    EnableSearchMarks();
    RedrawButtonBar();
}

void RecentDrawingsMenu()
{
    const auto recent = GetParam(RecentBlock);
    auto menu = MenuAtCursor(3115);
    for (const auto& entry : recent) {
        if (entry.empty()) break;
        auto text = RecentEntryText(entry);
        std::ranges::replace(text, '\\', '/');
        menu.Entries.push_back({text, "OEFFNEN"});
    }
    if (menu.Entries.empty()) return OpenDrawingCommand();
    const int chosen = ShowPopupMenu(menu);
    if (chosen <= 0) return;
    const std::string_view name = recent[chosen - 1];
    if (!FileThere(name)) return InfoBox(GetProgramText(49));
    if (!OfferSaveDrawing() || !LoadDrawingFile(name)) return;
    EnableSearchMarks();
}

// --- saving ---

static bool HasContent()
{
    ShowAllUsedLayers();
    const auto content = CheckDrawingContent();
    return content.layers || content.texts;
}

bool DrawingHasContent()
{
    ReturnSelectionToLayer();
    return HasContent();
}

bool OfferSaveDrawing()
{
    const bool safe = !DrawingHasContent() || DrawingIsInFile() || OfferSave(605, [] { return SaveDrawing(true); });
    return safe && OfferSaveRelief();
}

namespace {

std::string AskDrawingName()
{
    ShowPrompt(606);
    const auto current = CurrentDrawingName();
    auto proposed = FileBaseName(current).empty() ? FolderOfBlock(DrawingFolderBlock) : ReplaceExtension(current, ".SLD");
    if (LiesInProject(current)) proposed = FolderOfBlock(DrawingFolderBlock) + FileBaseName(current) + ".SLD";      // a file of its own again
    const auto name = RunFileDialog(proposed, ".SLD", AnyFileKind, SaveAs);
    if (!name.empty()) KeepDrawingFolder(name);
    return name;
}

bool WriteDrawing(std::string_view name, bool chosen)
{
    StoreNote();
    if (!WriteSldFile(name)) return false;
    SetCurrentDrawingName(name);
    if (chosen) AddRecentDrawing(name);
    SaveParamFile();
    NoteDrawingInFile();
    return true;
}

}  // namespace

bool SaveDrawing(bool saveAs)
{
    const bool ownsSelection = ActiveModule == ModuleMain;               // what is selected in a module is saved, and stays in its hands
    if (!(ownsSelection ? DrawingHasContent() : HasContent())) {
        if (ReliefFileHasData(ReliefFileName)) return SaveReliefAs(), false;               // only a drawing counts as saved
        ShowStatusMessage(GetProgramText(MessageNothingToSave));
        return false;
    }
    auto name = CurrentDrawingName();
    const bool ask = saveAs || ExtractFileFolder(name).empty() || !IsSldName(name);
    if (ask) name = AskDrawingName();
    else ShowPrompt(739);
    const bool saved = !name.empty() && WriteDrawing(name, ask);
    if (saved && !ask) Delay(200);                         // the user sees that something happened
    RefreshStatusLine();
    WaitMouseRelease();
    RedrawButtonBar();
    return saved;
}

void ExportVectorFileAsSld(std::string_view vectorFile, TSldContents contents)
{
    if (RecordCount(vectorFile) < 2) return;
    const auto name = RunFileDialog(FolderOfBlock(OutputFolderBlock), ".SLD", AnyFileKind, SaveAs);
    if (name.empty()) return;
    KeepFolder(OutputFolderBlock, name);
    EditFileNote();
    if (MarkOwnLayers(vectorFile)) WriteSldFile(name, contents, vectorFile);
}
