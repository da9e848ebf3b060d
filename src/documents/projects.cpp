#include "documents/projects.h"

#include <algorithm>
#include <string>
#include <vector>

#include "documents/drawing_file.h"
#include "documents/incoming_drawing.h"
#include "documents/new_drawing.h"
#include "platform/lzh.h"
#include "services/byte_reader.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/system.h"
#include "services/whole_files.h"
#include "store/file_changes.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/text_store.h"
#include "ui/forms/file_dialog.h"
#include "ui/progress.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/status_line.h"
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

std::vector<TFolderEntry> ProjectFiles() { return FindEntries(ProjectFolder() + "*.*", 0); }

bool UnpackProject(std::string_view archive, std::vector<TFileContent>& files)
{
    const int64_t room = FreeMemoryBytes() / 2;
    int64_t size = 0;
    return UnpackLzh(archive, [&](const TPackedFile& file) {
        files.push_back({ProjectFolder() + file.name, file.bytes});
        return (size += int64_t(file.bytes.size())) < room;
    });
}

}  // namespace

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
        ProgressShow(int(&file - files.data()) + 1);
    }
    ClearProgressBox();
    Put(out, LzhEnd);
    if (packed && FinishFile(out)) return true;            // else an older file of this name stays
    ErrorBox(MessageShortWrite);
    return false;
}

bool ExtractProjectFile(std::string_view name)
{
    const auto bytes = ReadWholeFile(name);
    TByteReader in{bytes};
    const int mark = Read<int16_t>(in);
    if (mark == MarkWithTexts) ReadBytes(in, TitleSize + NoteSize);
    else if (mark != MarkWithoutTexts) return InfoBox(GetProgramText(MessageNoProject)), false;

    const auto before = ProjectFiles();
    std::vector<TFileContent> files;
    if (in.failed || !UnpackProject(ReadBytes(in, Remaining(in)), files)) return TellDamagedFile(name), false;
    if (!ReplaceFiles(files)) return ErrorBox(MessageShortWrite), false;
    for (const auto& old : before) {
        const auto isNew = [&](const TFileContent& file) { return SystemPath(file.name) == SystemPath(ProjectFolder() + old.name); };
        if (std::ranges::none_of(files, isNew)) DeleteFileIfThere(ProjectFolder() + old.name);
    }
    return true;
}

// --- commands ------------------------------------------------------------------------------------

namespace {

std::string FolderOfProjects() { return GetParam<TText<255>>(ProjectFileFolderBlock).str(); }

bool LiesInProject(std::string_view name) { return SystemPath(ExtractFileFolder(name)) == SystemPath(ProjectFolder()); }

bool SaveDrawingIntoProject()
{
    if (!DrawingHasContent()) return true;
    const auto name = CurrentDrawingName();
    if (!LiesInProject(name) || ExtractFilePart(name, 'E') != ".SLD") SetCurrentDrawingName(ProjectFolder() + std::string(DrawingName));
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

// Before the project folder is emptied. False: it stays.
bool OfferSaveProject()
{
    enum { Save = 1, Discard = 2, Cancel = 3 };
    const auto name = CurrentDrawingName();
    const bool saved = SaveDrawingIntoProject();
    SetCurrentDrawingName(name);                           // should the user go on with it
    if (!saved || ProjectFiles().empty()) return saved;
    const int answer = ShowChoiceBox("Project", GetProgramText(2455) + " PROJECT \r\n" + GetProgramText(40),
                                     {{GetProgramText(100), "SpeichUnter"}, {GetProgramText(101), "LOESCHEN"}, {GetProgramText(609), "Abbruch"}}, Discard, Cancel);
    return answer == Save ? SaveProject() : answer == Discard;
}

void LoadDrawingOfProject()
{
    const auto drawings = FindEntries(ProjectFolder() + "*.SLD", 0);
    if (FileThere(ProjectFolder() + std::string(DrawingName))) LoadDrawingFile(ProjectFolder() + std::string(DrawingName));
    else if (drawings.size() == 1) LoadDrawingFile(ProjectFolder() + drawings[0].name);
    else if (!drawings.empty()) OpenDrawing();
}

void OpenProjectFile(std::string_view name)
{
    PutParam(ProjectFileFolderBlock, TText<255>(ExtractFileFolder(name)));
    if (UpperCaseGerman(ExtractFilePart(name, 'E')) != ".PRO") {
        LoadDrawingFile(name);
        return;
    }
    if (LiesInProject(name)) return InfoBox(TextLines({2309, 2310}));
    if (!ExtractProjectFile(name)) return;
    PutParam(DrawingFolderBlock, TText<255>(ProjectFolder()));
    LoadDrawingOfProject();
}

}  // namespace

bool SaveProject()
{
    if (!SaveDrawingIntoProject() || ProjectFiles().empty()) return false;
    const auto name = AskProjectName();
    if (name.empty()) return false;
    PutParam(ProjectFileFolderBlock, TText<255>(ExtractFileFolder(name)));
    return WriteProjectFile(name);
}

void OpenProject()
{
    if (OfferSaveProject()) {
        ShowPrompt("", 598);
        const auto name = RunFileDialog(FolderOfProjects(), "", ProjectFileKind, OpenExisting);
        RefreshStatusLine();
        if (!name.empty()) OpenProjectFile(name);
    }
    RedrawButtonBar();
}

void CloseProjectPrompt()
{
    if (!OfferSaveProject() || ProjectFiles().empty()) return;         // nobody was asked, and there may be a relief or a scan
    ResetWorkFiles(WorkEverything);
    DeleteFolderFiles(ProjectFolder());
}
