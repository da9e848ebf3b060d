#include "ui/help_texts.h"

#include <algorithm>
#include <utility>

#include "platform/character_set.h"
#include "services/current_command.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/number_input.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "ui/drawing.h"
#include "ui/forms/file_dialog.h"
#include "ui/forms/text_editor.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/web_server.h"

// --- topics --------------------------------------------------------------------------------------

namespace {

constexpr std::string_view HelpFile = "Q7HELP.TXT", GermanHelpFile = "Q7Helpde.txt";
constexpr size_t LongestLine = 100, MostLines = 800;

// "#0042 Title"
bool BeginsTopic(std::string_view line, int topic)
{
    const auto number = TextToInt(CopyString(line, 2, 4));
    return line.starts_with('#') && number.error == 0 && number.value == topic;
}

THelpTopic ReadTopicFrom(std::string_view name, int topic)
{
    TTextFile file{ProgramFolder + std::string(name)};
    if (!FileThere(file.name) || !ResetTextLogged(file)) return {};
    std::string header;
    while (!BeginsTopic(header, topic)) {
        if (EndOfText(file)) return {};
        header = ReadLnLogged(file);
    }
    THelpTopic found{TrimTrailingBlanks(CopyString(header, 7, 18)), {}};
    while (found.lines.size() < MostLines) {
        const std::string line = ReadLnLogged(file, LongestLine);
        if (EndOfText(file) || line.starts_with('#')) break;       // the last line of a help file only ends it
        found.lines.push_back(line);
    }
    return found;
}

THelpTopic ReadWithIncludes(std::string_view file, int topic)      // "$0042" stands for the lines of that topic
{
    constexpr int lastIncluded = 9998;
    THelpTopic found = ReadTopicFrom(file, topic);
    TInfoLines& whole = found.lines;
    for (const std::string& line : std::exchange(whole, {})) {
        const auto number = TextToInt(CopyString(line, 2, 4));
        if (!line.starts_with('$')) whole.push_back(line);
        else if (number.error == 0 && number.value >= 1 && number.value <= lastIncluded)
            std::ranges::copy(ReadTopicFrom(file, number.value).lines, std::back_inserter(whole));
    }
    whole.resize(std::min(whole.size(), MostLines));
    return found;
}

void EditHelpTopic(const THelpTopic& topic)
{
    const std::string name = ProgramFolder + "Q7HELP.TMP";
    auto out = WriteNewFile(name);
    PutLine(out, TextToAnsi(topic.title));
    for (const std::string& line : topic.lines) {
        const bool marked = line.starts_with('!') || line.starts_with('%') || line.starts_with('|');
        if (!line.starts_with('&')) PutLine(out, TextToAnsi(line.substr(marked)));
    }
    if (FinishFile(out, false)) EditTextFile(name);
    CurrentCommand = 0;
}

}  // namespace

THelpTopic ReadHelpTopic(int topic) { return ReadWithIncludes(HelpFile, topic); }

void ShowHelpTopic(int topic)
{
    HideSoftCursor();
    THelpTopic found = ReadHelpTopic(topic);
    if (found.lines.empty()) found = ReadWithIncludes(GermanHelpFile, topic);
    if (found.lines.empty()) found = {{}, {"Help not found!"}};
    if (GetParam(GeneralBlock).StartOptions & HelpInEditorOn) EditHelpTopic(found);
    else ShowInfoWindow('\'' + found.title + '\'', found.lines);
}

void ShowCurrentCommandHelp()
{
    ShowHelpTopic(THelpAbout::Now());
    MouseX = 0;
}

void OpenEditionHelp()
{
    const bool german = GetParam(GeneralBlock).LanguageNumber < 2;
    const std::string folder = ProgramFolder + "help\\", page = folder + (german ? "_VoxaKalmo_de.htm" : "_VoxaKalmo_en.htm");
    if (FileThere(page)) OpenInBrowser(page);
    else InfoBox(TextLines({3900, 3901, 3902}) + "\r\n" + ShownPath(folder));
}

// --- notes ---------------------------------------------------------------------------------------

namespace {

// What comes before the first empty line or "|": a sentence or two.
TInfoLines FirstPart(const TInfoLines& lines)
{
    constexpr size_t mostLines = 40;
    TInfoLines part;
    for (const std::string& line : lines) {
        if (line.empty() || line.starts_with('|') || part.size() == mostLines) break;
        if (!line.starts_with('&')) part.push_back(line);
    }
    return part;
}

}  // namespace

bool OpenHelpNote(int topic, TPopupWindowRecord& window, bool atRightEdge)
{
    constexpr int margin = 10, narrowest = 208;
    const TInfoLines lines = ReadHelpTopic(topic).lines;
    TInfoLines note = FirstPart(lines);
    if (note.empty()) return false;
    if (note.size() < lines.size()) note.push_back('|' + GetProgramText(3111));    // there is more in the help

    HideSoftCursor();
    const TInfoSize text = SizeOfInfoLines(note);
    const int width = std::min(std::max(text.width, narrowest) + 2 * margin, ScreenMaxX), height = text.height + 2 * margin;
    constexpr int fromPointer = 32, top = 64;
    const int x = atRightEdge ? ScreenMaxX - width : std::max(std::min(CursorX, SidePanelX - 1) - width, 0);   // beside the icons, not on them
    int y = atRightEdge ? top : CursorY + fromPointer;
    if (!atRightEdge && y + height > WorkBottom) y = CursorY - height - fromPointer;
    window.X1 = x, window.X2 = x + width, window.Y1 = y, window.Y2 = y + height;
    window.Rows = RowsForHeight(height);
    OpenPopupWindow(window);
    DrawInsetPanel(window.X1, window.Y1, window.X2, window.Y2);
    const int logoHeight = std::min(height - margin, 60), logoWidth = logoHeight * 97 / 60;
    DrawNamedBitmap(window.X2 - logoWidth - margin / 2, window.Y2 - logoHeight - margin / 2, logoWidth, logoHeight, "Logo", 40);      // pale, behind the text
    DrawInfoLines(DrawingTarget(), window.X1 + margin, window.Y1 + margin, note);
    return true;
}

void CloseHelpNote(TPopupWindowRecord& window) { ClosePopupWindow(window); }

// --- text files ----------------------------------------------------------------------------------

// The log is in the program's own set, the editor reads Windows-1252.
static void EditSessionLog(const std::string& log)
{
    constexpr std::string_view copy = "MENUREC.TMP";
    if (!WriteWholeFile(copy, TextToAnsi(ReadWholeFile(log)))) return;
    if (EditTextFile(copy)) WriteWholeFile(log, TextFromAnsi(ReadWholeFile(copy)));
    DeleteFileIfThere(copy);
}

void EditTextFileByKind(int kind)
{
    enum { AnyFile = 0, SorFile = 1, SerialTexts = 4, SessionLog = 5 };
    constexpr std::string_view names[] = {"", "", "LAYERINH.TXT", "ADRESSE.TXT", "SERTXT.TXT", "MENUREC.TXT", "EIGENSCH.TMP", "ReliefVEZ.TXT", "HS05.TMP"};
    if (kind < 0 || kind >= int(std::size(names))) return;
    std::string name(names[kind]);
    if (name.empty()) name = RunFileDialog(GetParam(OutputFolderBlock), kind == SorFile ? ".SOR" : ".*", 10, OpenExisting);
    if (name.empty()) return;
    PutParam(OutputFolderBlock, TText<255>(ExtractFileFolder(name)));
    if (kind == SorFile) return;
    if (kind == SerialTexts) return InfoBox(GetProgramText(5455));
    if (kind != AnyFile) EnsureFile(name);
    const bool isLog = SystemPath(ExpandPath(name)) == SystemPath(ExpandPath(names[SessionLog]));      // also when it was chosen as any file
    if (isLog) EditSessionLog(name);
    else EditTextFile(name);
}
