#include "documents/projects.h"

#include <algorithm>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "documents/drawing_file.h"
#include "documents/incoming_drawing.h"
#include "documents/new_drawing.h"
#include "documents/save_or_discard.h"
#include "platform/character_set.h"
#include "platform/files.h"
#include "platform/lzh.h"
#include "platform/text.h"
#include "services/byte_reader.h"
#include "services/file_handles.h"
#include "services/folders.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/system.h"
#include "services/whole_files.h"
#include "store/file_changes.h"
#include "store/layer_files.h"
#include "store/text_store.h"
#include "ui/forms/file_dialog.h"
#include "ui/forms/file_note.h"
#include "ui/progress.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/status_line.h"
#include "ui/widgets/status_message.h"
#include "vectorops/profiles/project_profiles.h"

namespace {

constexpr int ProjectFileKind = 14;
constexpr int MessageNoProject = 3;
constexpr std::string_view DrawingName = "_Project.SLD", LineBreak = "\r\n";

// --- the file: a format mark, two texts that any editor shows, and the archive of the project folder ---

constexpr int16_t MarkWithoutTexts = 1, MarkWithTexts = 2;
constexpr size_t TitleSize = 78, NoteSize = 200;

std::string Padded(std::string text, size_t size)
{
    text.resize(size, ' ');
    return text;
}

std::string TitleText() { return Padded(" Merowa-Project \r\n" + VersionText(), TitleSize - LineBreak.size()) + std::string(LineBreak); }

std::string NoteText()                                     // in Windows-1252, as the drawing has it
{
    std::string text;
    for (const auto& line : ReadTextStoreHeader().note) text += line.str() + std::string(LineBreak);
    return Padded(text.substr(0, text.size() - LineBreak.size()), NoteSize);
}

std::vector<TFolderEntry> ProjectFiles() { return FindEntries(ProjectFolder() + "*.*", AttributeHidden); }

bool HasDrawingInFolder() { return !FindEntries(ProjectFolder() + "*.SLD", 0).empty(); }

// A few hundred bytes can claim gigabytes. False: the user has been told, or doesn't want it.
bool HasRoomFor(int64_t size)
{
    constexpr int64_t unusual = 500 << 20;
    const auto text = GetProgramText(5557) + ' ' + std::to_string(size >> 20) + " MB";
    if (size > FreeMemoryBytes() / 3) return InfoBox(text + std::string(LineBreak) + GetProgramText(5558)), false;
    return size < unusual || AskYesNoTwoLines(text, GetProgramText(5559));
}

// Nothing: the user has been told, or has stopped it.
std::optional<TOtherFiles> ReadProjectFile(std::string_view name)
{
    const auto bytes = ReadWholeFile(name);
    TByteReader in{bytes};
    const int mark = Read<int16_t>(in);
    if (mark == MarkWithTexts) ReadBytes(in, TitleSize + NoteSize);
    else if (mark != MarkWithoutTexts) return InfoBox(GetProgramText(MessageNoProject)), std::nullopt;
    const auto archive = ReadBytes(in, Remaining(in));
    const int64_t size = in.failed ? -1 : StatedSizeOfLzh(archive);
    if (size < 0) return TellDamagedFile(name), std::nullopt;
    if (!HasRoomFor(size)) return {};

    TOtherFiles folder;
    for (const auto& old : ProjectFiles()) folder.removed.push_back(ProjectFolder() + old.name);
    const auto take = [&](const TPackedFile& file) {
        if (!UpperCaseGerman(file.name).starts_with(UpperCaseGerman(ScratchPrefix))) folder.replaced.push_back({ProjectFolder() + file.name, file.bytes});
        return true;
    };
    int64_t done = 0;
    bool stopped = false;
    ProgressStart(int(size >> 20) + 1);
    const bool whole = UnpackLzh(archive, take, [&](int64_t more) {
        const int64_t before = std::exchange(done, done + more);
        if (done >> 20 == before >> 20) return true;
        ProgressUpdate(int(done >> 20));
        return !(stopped = EscPressed());
    });
    ClearProgressBox();
    if (!whole && !stopped) TellDamagedFile(name);
    return whole ? std::optional(std::move(folder)) : std::nullopt;
}

// The one of the usual name, or the only one.
const TFileContent* DrawingAmong(const std::vector<TFileContent>& files)
{
    std::vector<const TFileContent*> drawings;
    for (const auto& file : files) {
        const auto name = UpperCaseGerman(file.name.substr(ProjectFolder().size()));
        if (name == UpperCaseGerman(DrawingName)) return &file;
        if (name.ends_with(".SLD")) drawings.push_back(&file);
    }
    return drawings.size() == 1 ? drawings[0] : nullptr;
}

}  // namespace

bool LiesInProject(std::string_view file) { return SystemPath(ExtractFileFolder(file)) == SystemPath(ProjectFolder()); }

bool WriteProjectFile(std::string_view name)
{
    ErrorCode = 0;
    auto out = WriteNewFile(name);
    Put(out, MarkWithTexts);
    Put(out, TitleText() + NoteText());
    const auto files = ProjectFiles();
    ProgressStart(int(files.size()));
    bool packed = true;
    for (const auto& file : files) {
        const auto part = PackForLzh({file.name, ReadWholeFile(ProjectFolder() + file.name), file.changed});
        packed = packed && !part.empty() && ErrorCode == 0;
        Put(out, part);
        ProgressUpdate(int(&file - files.data()) + 1);
    }
    ClearProgressBox();
    Put(out, LzhEnd);
    if (packed && FinishFile(out)) return true;            // else an older file of this name stays
    ErrorBox(MessageShortWrite);
    return false;
}

bool LoadProjectFile(std::string_view name)
{
    ErrorCode = 0;
    auto folder = ReadProjectFile(name);
    if (!folder) return false;
    KeepProjectNumbers();
    if (const auto* found = DrawingAmong(folder->replaced)) {
        const auto drawing = *found;
        if (!OpenSldWithFiles(drawing.name, drawing.bytes, std::move(*folder))) return false;
        ShowOpenedDrawing();
        return true;
    }
    if (LiesInProject(CurrentDrawingName())) SetCurrentDrawingName("");       // that name will be another drawing's, or none
    KeepParams();
    if (!ReplaceFiles(folder->replaced, folder->removed)) return ErrorBox(MessageShortWrite), false;
    if (!HasDrawingInFolder()) return true;
    const auto folderOfDrawings = GetParam(DrawingFolderBlock);
    PutParam(DrawingFolderBlock, TText<255>(ProjectFolder()));
    OpenDrawing();
    PutParam(DrawingFolderBlock, folderOfDrawings);
    return true;
}

// --- commands ------------------------------------------------------------------------------------

namespace {

std::string FolderOfProjects() { return GetParam(ProjectFileFolderBlock).str(); }

std::string DrawingNameInProject()
{
    const auto name = CurrentDrawingName();
    return LiesInProject(name) && ExtractFilePart(name, 'E') == ".SLD" ? name : ProjectFolder() + std::string(DrawingName);
}

std::string DrawingToBeLost(std::string_view name)
{
    constexpr int willBeLost = 7663;
    const auto note = ReadFileNote(name), firstLine = note.substr(0, note.find('\n'));
    return GetProgramText(willBeLost) + std::string(LineBreak) + ShownPath(name) + (firstLine.empty() ? "" : std::string(LineBreak) + firstLine);
}

bool SaveDrawingIntoProject()
{
    constexpr int overwrite = 122;
    if (!DrawingHasContent()) return true;
    const auto name = DrawingNameInProject();              // that of the project may lie there alone, while another one is at hand
    const bool mayWrite = name == CurrentDrawingName() || !FileThere(name) ||
        AskYesNo(DrawingToBeLost(name) + std::string(LineBreak) + GetProgramText(overwrite));
    if (!mayWrite) return false;
    SetCurrentDrawingName(name);
    return SaveDrawing(false);
}

void ShowPrompt(std::string_view note, int text)
{
    ClearStatusLine();
    PrintStatusLine(0, note);
    PrintStatusLine(1, "PROJECT " + GetProgramText(text));
}

std::string AskProjectName()
{
    ShowPrompt(TextFromAnsi(ReadTextStoreHeader().note[0]), 606);
    const auto name = RunFileDialog(FolderOfProjects(), ".PRO", 0, SaveAs);
    RefreshStatusLine();
    if (name.empty() || !LiesInProject(name)) return name;
    InfoBox(TextLines({2311, 2312}));
    return {};
}

bool HasWork() { return DrawingHasContent() || !ProjectFiles().empty(); }

bool SaveProjectAs(bool withDrawing)
{
    const auto name = AskProjectName(), drawingBefore = CurrentDrawingName();
    if (name.empty()) return false;
    PutParam(ProjectFileFolderBlock, TText<255>(ExtractFileFolder(name)));
    if ((!withDrawing || SaveDrawingIntoProject()) && WriteProjectFile(name)) return true;
    SetCurrentDrawingName(drawingBefore);     // or the next "Save" would go into the project folder
    return false;
}

// Before the project folder is emptied. False: it stays. A drawing that lies elsewhere, or nowhere yet, is asked for by itself, and takes
// no place in a project that has its own.
bool OfferSaveProject()
{
    enum { Save = 1, Discard = 2, Cancel = 3 };
    constexpr int drawing = 738;
    const bool isOpen = LiesInProject(CurrentDrawingName());
    const auto save = [] { return SaveDrawing(true); };
    if (!isOpen && DrawingHasContent() && !DrawingIsInFile() && !OfferSave(drawing, save)) return false;
    while (isOpen ? HasWork() : !ProjectFiles().empty()) {               // a cancelled file window leads back
        const int answer = ShowChoiceBox("Project", GetProgramText(2455) + " PROJECT \r\n" + GetProgramText(40),
                                         {{GetProgramText(100), "SpeichUnter"}, {GetProgramText(101), "LOESCHEN"}, {GetProgramText(TextCancel), "Abbruch"}},
                                         NoResult, Cancel);
        if (answer != Save) return answer == Discard;
        if (SaveProjectAs(isOpen || !HasDrawingInFolder())) return true;
    }
    return true;
}

void OpenProjectFile(std::string_view name)
{
    PutParam(ProjectFileFolderBlock, TText<255>(ExtractFileFolder(name)));
    if (UpperCaseGerman(ExtractFilePart(name, 'E')) != ".PRO") {
        LoadDrawingFile(name);
        return;
    }
    if (LiesInProject(name)) return InfoBox(TextLines({2309, 2310}));
    LoadProjectFile(name);
}

}  // namespace

bool SaveProject()
{
    if (HasWork()) return SaveProjectAs(true);
    ShowStatusMessage(GetProgramText(MessageNothingToSave));
    return false;
}

void OpenProject()
{
    if (OfferSaveProject() && OfferSaveRelief()) {
        ShowPrompt("", 598);
        const auto name = RunFileDialog(FolderOfProjects(), "", ProjectFileKind, OpenExisting);
        RefreshStatusLine();
        if (!name.empty()) OpenProjectFile(name);
    }
    RedrawButtonBar();
}

void FollowMovedProject()
{
    const auto name = CurrentDrawingName(), folder = ExtractFileFolder(name), here = ProjectFolder() + name.substr(folder.size());
    if (!UpperCaseGerman(folder).ends_with("\\PROJECT\\") || LiesInProject(name) || !FileThere(here)) return;
    const bool isCopy = !FileThere(name) || ReadWholeFile(name) == ReadWholeFile(here);
    SetCurrentDrawingName(isCopy ? here : "");             // work went on there, or it is another project's: to save it, the user is asked for a name
}

void CloseProjectPrompt()
{
    if (!HasWork()) return;                   // nobody would be asked, and there may be a relief or a scan
    if (!OfferSaveProject() || !OfferSaveRelief()) return;
    KeepProjectNumbers();
    ResetWorkFiles(WorkEverything);
    DeleteFolderFiles(ProjectFolder());
}
