#include "post/nc_blocks.h"

#include <algorithm>
#include <charconv>
#include <utility>

#include "services/file_handles.h"
#include "services/program_texts.h"

namespace {

constexpr size_t LongestLine = 255;
constexpr int64_t LongestSupplement = 1 << 20;

struct TNumbering {
    TDialects dialects;
    std::string_view letter = "N";
    int first = 1;
    int largest = 99999;                       // 1 follows
    int digits = 0;                            // filled up with zeros
    bool alwaysTens = false;
};
constexpr auto Numberings = ByDialect<TNumbering>({
    {.dialects = {1}, .largest = 65535},
    {.dialects = {9, 106}, .largest = 999999, .digits = 6},
    {.dialects = {22, 47, 69, 70, 71, 73, 93, 105, 114}, .letter = "", .first = 0},
    {.dialects = {30, 37, 40, 83}, .largest = 999999999},
    {.dialects = {54, 68, 99}, .letter = ""},
    {.dialects = {67}, .largest = 8999},
    {.dialects = {74, 75}, .letter = ":", .alwaysTens = true},
    {.dialects = {87}, .largest = 9999, .digits = 4},
    {.dialects = Others},
});
constexpr int Unnumbered = 48;                 // this controller knows no block numbers

struct TLineEnd {
    TDialects dialects;
    std::string_view text;
};
constexpr auto LineEnds = ByDialect<TLineEnd>({
    {{1}, " *\r\n"},
    {{24, 119}, ";\r\n"},
    {Others, "\r\n"},
});

bool TakesNumber(TNcBlockWriter& nc)
{
    switch (nc.Settings.NumberingMode) {
    case NumberAll:
    case NumberInTens: return true;
    case NumberRapids: return std::exchange(nc.NumberNextBlock, false);
    case NumberToolCalls: return std::exchange(nc.NumberToolBlock, false);
    default: return false;
    }
}

// "N12 " in place, at most 16 characters.
std::string_view BlockNumber(TNcBlockWriter& nc, char (&buffer)[16])
{
    if (nc.Dialect == Unnumbered || !TakesNumber(nc)) return {};
    const auto& numbering = Numberings[nc.Dialect];
    const int mode = nc.Settings.NumberingMode;
    const int64_t number = nc.BlockCounter * (mode == NumberInTens || numbering.alwaysTens ? 10LL : 1LL);
    if (++nc.BlockCounter > numbering.largest) nc.BlockCounter = 1;

    char digits[12];
    const auto count = std::to_chars(digits, std::end(digits), number).ptr - digits;
    char* end = std::copy(numbering.letter.begin(), numbering.letter.end(), buffer);
    const int filled = numbering.digits == 6 && mode != NumberAll ? 0 : numbering.digits;
    end = std::fill_n(end, std::max<ptrdiff_t>(filled - count, 0), '0');
    end = std::copy_n(digits, count, end);
    *end++ = ' ';
    return {buffer, size_t(end - buffer)};
}

}  // namespace

void StartNcOutput(TNcBlockWriter& nc)
{
    nc.Output = WriteNewFile(nc.OutputFileName);
    nc.BlockCounter = Numberings[nc.Dialect].first;
}

void AppendNcText(TNcBlockWriter& nc, std::string_view text)
{
    Put(nc.Output, text);
}

void WriteNcBlock(TNcBlockWriter& nc, std::string_view text)
{
    if (text.starts_with(' ')) text.remove_prefix(1);
    if (text.empty()) return;
    char buffer[16];
    const auto number = BlockNumber(nc, buffer);
    const auto lineEnd = NcLineEnd(nc);
    if (!number.empty()) Put(nc.Output, number);
    Put(nc.Output, text.substr(0, LongestLine - number.size() - lineEnd.size()));
    Put(nc.Output, lineEnd);
}

std::string_view NcLineEnd(const TNcBlockWriter& nc)
{
    return LineEnds[nc.Dialect].text;
}

std::string NameInProgram(std::string_view name, std::string_view ends)
{
    auto text = TextToAnsi(name);
    std::ranges::replace_if(text, [=](char c) { return uint8_t(c) < ' ' || c == '\x7F' || ends.find(c) != ends.npos; }, ' ');
    return text;
}

std::string PlainFileName(std::string_view name)
{
    return NameInProgram(name, "()[];%*~\"");
}

// Without the user's lines the program would do something else, so a file that can't be taken ends it.
void InsertNcTextFile(TNcBlockWriter& nc, std::string_view name)
{
    if (nc.Output.status != StatusDone || !FileThere(name)) return;
    const auto text = FileByteSize(name) <= LongestSupplement ? ReadWholeFile(name) : std::string(1, '\0');
    if (text.find('\0') != text.npos) {
        nc.Failure = std::string(name) + ' ' + GetProgramText(5352);
        nc.Output.status = StatusReadFailed;
        return;
    }
    auto rest = std::string_view(text).substr(0, text.find('\x1A'));    // old editors end a file with it, and controllers would end the program
    while (!rest.empty()) {
        const auto end = std::min(rest.find('\n'), rest.size());
        auto line = rest.substr(0, end);
        if (line.ends_with('\r')) line.remove_suffix(1);
        WriteNcBlock(nc, line);
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
}
