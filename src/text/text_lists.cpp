#include "text/text_lists.h"

#include <algorithm>

#include "platform/character_set.h"
#include "platform/text.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "ui/forms/file_dialog.h"
#include "ui/forms/text_editor.h"

namespace {

std::vector<std::string> Utf8LinesOf(std::string_view file)
{
    std::vector<std::string> lines;
    const auto text = Utf8OfFile(ReadWholeFile(file));
    std::string_view rest = text;
    if (rest.ends_with('\x1A')) rest.remove_suffix(1);     // the end mark of old programs would be a sign of its own
    while (!rest.empty()) {
        const auto line = rest.substr(0, rest.find('\n'));
        lines.emplace_back(line.substr(0, line.size() - line.ends_with('\r')));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
    }
    return lines;
}

void WarnOfForeignCharacters(std::span<const std::string> utf8Lines)
{
    constexpr int foreignCharacters = 5751, questionMarks = 5752, linesHit = 5753;
    constexpr size_t mostShown = 5, longestShown = 60;
    size_t count = 0;
    std::string shown;
    for (size_t i = 0; i < utf8Lines.size(); i++)
        if (!FitsCharacterSet(utf8Lines[i]) && ++count <= mostShown)
            shown += "\r\n" + std::to_string(i + 1) + ":  " + TextFromUtf8(utf8Lines[i]).substr(0, longestShown);
    if (count > 0) InfoBox(TextLines({foreignCharacters, questionMarks, linesHit}) + ' ' + std::to_string(count) + shown);
}

}  // namespace

std::vector<std::string> ReadListLines(std::string_view file, TListUse use)
{
    auto lines = Utf8LinesOf(file);
    if (use == ListToEngrave) WarnOfForeignCharacters(lines);
    for (auto& line : lines) line = TextFromUtf8(line);
    return lines;
}

bool WriteListLines(std::string_view file, std::span<const std::string> lines)
{
    std::string text;
    for (const auto& line : lines) text += line + "\r\n";
    const auto ansi = TextToAnsi(text);
    return WriteWholeFile(file, IsUtf8File(ansi) ? TextToUtf8(text) : ansi);
}

// A cell with quotes or commas stands in quotes, and its own are doubled. Others may have been typed.
static std::string TextOfCell(std::string_view cell)
{
    if (cell.size() < 2 || cell.front() != '"' || cell.back() != '"') return std::string(cell);
    std::string text;
    for (size_t i = 1; i < cell.size() - 1; i++) {
        text += cell[i];
        if (cell[i] == '"' && (++i == cell.size() - 1 || cell[i] != '"')) return std::string(cell);
    }
    return text.find_first_of("\",;") == std::string::npos ? std::string(cell) : text;
}

std::vector<std::string> CellsOfRow(std::string_view row)
{
    auto cells = SplitAtChar(row, '\t');
    std::ranges::transform(cells, cells.begin(), [](const std::string& cell) { return TrimTrailingBlanks(cell).empty() ? "" : TextOfCell(cell); });
    while (!cells.empty() && cells.back().empty()) cells.pop_back();
    return cells;
}

int SplitCellsIntoLines(std::string_view file, char listMark)
{
    const bool wasUtf8 = IsUtf8File(ReadWholeFile(file));
    auto rows = Utf8LinesOf(file);
    while (!rows.empty() && rows.back().empty()) rows.pop_back();
    const auto hasCells = [](const std::string& row) { return row.find('\t') != row.npos; };
    const auto isTemplate = [=](const std::string& row) { return row.find(listMark) != row.npos; };
    const auto cells = std::ranges::find_if(rows, hasCells);
    const bool hasTemplate = std::any_of(rows.begin(), cells, isTemplate);
    const auto table = hasTemplate || cells == rows.end() ? cells : rows.begin();        // its first row may have a single cell
    size_t longest = 0;
    for (auto row = table; row != rows.end(); ++row) longest = std::max(longest, CellsOfRow(*row).size());
    std::string utf8;
    for (auto row = rows.begin(); row != rows.end(); ++row) {
        const bool isNote = row->starts_with('.') && !hasCells(*row), isLine = row < table || isNote;
        auto lines = isLine ? std::vector{*row} : CellsOfRow(*row);
        if (!isLine) lines.resize(longest);
        for (const auto& line : lines) utf8 += line + "\r\n";
    }
    if (ErrorCode > 0 || !WriteWholeFile(file, wasUtf8 ? utf8 : FileOfUtf8(utf8))) return 0;
    return hasTemplate ? 0 : int(longest);
}

std::string ChooseListFile(std::string_view extension, int kind)
{
    return ChooseFileInKeptFolder(ImportFolderBlock, extension, kind, OpenExisting);
}
