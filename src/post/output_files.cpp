#include "post/output_files.h"

#include <algorithm>
#include <utility>

#include "documents/drawing_file.h"
#include "post/dialects.h"
#include "services/folders.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "ui/forms/file_dialog.h"
#include "ui/widgets/parameter_dialog.h"

struct THeaderLines {                          // parameter block 56
    TText<50> first, second, third, fourth;
};
static_assert(sizeof(THeaderLines) == 204);

static std::string WorkAtHand;                 // empty: the drawing
static struct { std::string work; TNcProgram program; } LastProgram;

namespace {

struct TExtension {
    TDialects dialects;
    std::string_view text;
};
constexpr auto Extensions = ByDialect<TExtension>({
    {{0}, ""},                                 // the user's own
    {{1}, ".DNC"},
    {{2, 78}, ".PGM"},
    {{3, 6, 13, 41, 43, 56, 58, 67, 70, 71, 92, 95, 100, 104, 107, 110, 112, 126}, ".NC"},
    {{4, 11, 14, 15, 18, 23, 24, 27, 30, 33, 38, 42, 44, 46, 49, 53, 76, 85, 87, 96, 97, 116}, ".TXT"},
    {{5, 57, 65}, ".PRG"},
    {{7, 8, 10, 16, 17, 19, 50, 61, 77, 120}, ".ISO"},
    {{9, 106}, ".NCP"},
    {{12, 62, 102, 103, 119}, ""},
    {{20, 37, 39, 55, 59, 66, 88, 91, 101, 108, 109, 115, 117, 118, 121, 122}, ".DIN"},
    {{21, 25, 29, 45, 80, 81, 94, 113, 125}, ".CNC"},
    {{22}, ".HNC"},
    {{26}, ".T"},
    {{28, 32, 60, 89}, ".EIA"},
    {{31}, ".SBL"},
    {{34, 35}, ".DID"},
    {{36, 51, 72, 74, 75, 83}, ".MPF"},
    {{40}, ".ROD"},
    {{47, 54, 68, 69, 73, 93, 99, 105, 114}, ".H"},
    {{48}, ".KNC"},
    {{52}, ".DAT"},
    {{63}, ".HS1"},
    {{64}, ".SPF"},
    {{79}, ".GIO"},
    {{82}, ".S4G"},
    {{84}, ".MIN"},
    {{86, 90, 98, 111, 123}, ".TAP"},
    {{124, 127}, ".FNC"},
});

bool AllDigits(std::string_view text)
{
    return std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
}

bool CheckNumericProgramName(std::string_view name)
{
    const auto program = FileBaseName(name);
    if (!program.empty() && AllDigits(program)) return true;
    InfoBox(GetProgramText(382) + "\r\n12345678  !");
    return false;
}

void WarnAboutOProgramName(std::string_view name)        // the controller may take another one all the same
{
    const auto program = FileBaseName(name);
    if (IsONumber(program) && program.size() <= 5) return;
    InfoBox(TextLines({1505, 382}) + "\r\n\"O1234\"");
}

// The dialog starts among the program's menus and help, and they end in TXT as many NC programs do.
bool IsOwnTextFile(std::string_view name)
{
    constexpr std::string_view own[] = {"VOXA", "Q7HELP", "Q7HELPDE", "Q7HELPEN", "ICONS", "MENUREC"}, end = ".TXT";
    const auto file = UpperCaseGerman(name), folder = UpperCaseGerman(DataFolder);
    if (!file.starts_with(folder) || !file.ends_with(end)) return false;
    const auto base = std::string_view(file).substr(folder.size(), file.size() - folder.size() - end.size());
    return base.starts_with("VOXA7_") || std::ranges::find(own, base) != std::end(own);       // the menus of all languages and users
}

bool AcceptsProgramName(int dialect, std::string_view name)
{
    if (name.empty()) return false;
    if (IsOwnTextFile(name)) {
        InfoBox(TextLines({5362, 5363}));
        return false;
    }
    if (dialect == 14 || dialect == 32) return CheckNumericProgramName(name);
    if (dialect == 62) WarnAboutOProgramName(name);
    return true;
}

}  // namespace

bool IsONumber(std::string_view name)
{
    return (name.starts_with('O') || name.starts_with('o')) && AllDigits(name.substr(1));
}

std::string NcFileExtension(const TDinIsoSettings& settings, int dialect)
{
    if (dialect < 0 || dialect >= DialectCount) return {};
    if (dialect == 0) return settings.IsoExtension.empty() ? "" : "." + settings.IsoExtension.str();
    return std::string(Extensions[dialect].text);
}

std::string AskNcOutputFileName(int dialect)
{
    const auto folder = GetParam(OutputFolderBlock);
    const auto name = RunFileDialog(folder, NcFileExtension(ReadDinIsoSettings(), dialect), 10, SaveAs);
    if (!AcceptsProgramName(dialect, name)) return {};
    PutParam(OutputFolderBlock, TText<255>(ExtractFileFolder(name)));
    if (dialect == ReadDinIsoSettings().StoredDialect)       // else a laser's
        LastProgram = {WorkAtHand, {name, dialect}}, DrawingOfLastProgram = CurrentDrawingName();
    return name;
}

TWorkGoingOut::TWorkGoingOut(std::string name) { WorkAtHand = std::move(name); }
TWorkGoingOut::~TWorkGoingOut() { WorkAtHand.clear(); }

std::optional<TNcProgram> LastProgramOfWork()
{
    if (LastProgram.program.file.empty() || LastProgram.work != WorkAtHand || DrawingOfLastProgram != CurrentDrawingName()) return std::nullopt;
    return LastProgram.program;
}

void ForgetLastProgram() { LastProgram = {}; }

std::vector<std::string> EditHeaderUserLines(std::string_view dialectName)
{
    using T = THeaderLines;
    auto lines = GetParam(HeaderLinesBlock);
    const auto title = std::string(dialectName) + ": " + GetProgramText(2521);
    if (EditSettings(lines, title, {
        {"1:", &T::first, Row::Text(50)},
        {"2:", &T::second, Row::Text(50)},
        {"3:", &T::third, Row::Text(50)},
        {"4:", &T::fourth, Row::Text(50)},
    })) PutParam(HeaderLinesBlock, lines);
    return {lines.first.str(), lines.second.str(), lines.third.str(), lines.fourth.str()};
}
