// Makes the program's text files of their sources in data/:
//     pack_texts messages messages.txt Voxa.TX0
//     pack_texts menus menus.txt Voxa.TXT
//     pack_texts menus menus.txt menu_variants.txt S Voxa7__S.TXT
//     pack_texts help help.txt Q7HELP.TXT
// The first two become lines of 40 characters and CR LF. What is wrong in a source is reported with file and line.
#include <cctype>
#include <charconv>
#include <cstdio>
#include <fstream>
#include <iostream>
#include <set>
#include <sstream>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/text.h"

namespace {

std::string Source;
int LineNumber = 0, Mistakes = 0;

void Mistake(const std::string& what)
{
    std::cerr << Source << ":" << LineNumber << ": " << what << "\n";
    Mistakes++;
}

void Expect(bool holds, const std::string& what)
{
    if (!holds) Mistake(what);
}

std::vector<std::string_view> Fields(std::string_view line)
{
    std::vector<std::string_view> fields;
    for (size_t tab; (tab = line.find('\t')) != line.npos; line.remove_prefix(tab + 1)) fields.push_back(line.substr(0, tab));
    fields.push_back(line);
    return fields;
}

int Number(std::string_view text, int highest)
{
    int number = -1;
    const auto end = text.data() + text.size();
    if (std::from_chars(text.data(), end, number).ptr != end || number < 0 || number > highest) {
        Mistake("\"" + std::string(text) + "\" isn't a number up to " + std::to_string(highest));
        return 0;
    }
    return number;
}

std::string Text(std::string_view utf8, size_t longest)
{
    auto text = TextFromUtf8(utf8);
    Expect(TextToUtf8(text) == utf8, "a character is missing in the program's set");
    Expect(text.size() <= longest, std::to_string(text.size()) + " characters, " + std::to_string(longest) + " have room");
    Expect(text.empty() || text.back() != ' ', "blanks at the end");
    return text;
}

struct TPackedLine {
    std::string characters = std::string(40, ' ') + "\r\n";
    void Put(size_t column, std::string_view text) { characters.replace(column - 1, text.size(), text); }    // from 1
};

// --- messages: text n is line n ---
std::vector<TPackedLine> PackMessages(std::istream& in)
{
    std::vector<TPackedLine> texts;
    for (std::string line; std::getline(in, line);) {
        LineNumber++;
        if (line.empty() || line[0] == '#') continue;
        const auto fields = Fields(line);
        if (fields.size() != 2) {
            Mistake("a line is a number, a tab and a text");
            continue;
        }
        const auto number = size_t(Number(fields[0], 9999));
        Expect(number >= texts.size(), "numbers ascend, and each stands once");
        if (number >= texts.size()) texts.resize(number + 1);
        texts[number].Put(1, Text(fields[1], 39));
    }
    return texts;
}

// --- menus: page n begins at line n * 26 ---
constexpr size_t PageLines = 26;

struct TPage {
    int number = 0;
    size_t lines = 0, barWidth = 0;
    std::string hotKeys;

    bool IsMenuBar() const { return number == 0 || number == 15 || number == 44; }
};

char HotKey(TPage& page, std::string_view field, std::string_view text)
{
    if (field == "-") return ' ';
    const char key = field.size() == 1 ? field[0] : ' ';
    Expect(key >= 'A' && key <= 'Z' && key != 'V' && key != 'X', "the hot key is a letter, but V or X, or \"-\"");
    Expect(page.hotKeys.find(key) == page.hotKeys.npos, "this page has the hot key already");
    bool inText = false;
    for (const char c : text) inText |= std::toupper(uint8_t(c)) == key;
    Expect(inText, "the hot key isn't in the text");
    page.hotKeys += key;
    return key;
}

TPackedLine PackEntry(TPage& page, std::string_view line)
{
    TPackedLine packed;
    if (line.empty()) return packed;
    const auto fields = Fields(line);
    if (fields.size() != 4) {
        Mistake("an entry is command, hot key, tab panel and text, with tabs between");
        return packed;
    }
    const auto text = Text(fields[3], page.IsMenuBar() ? 15 : 18);
    page.barWidth += text.size() + 2;
    Expect(!page.IsMenuBar() || page.barWidth <= 110 + 2, "the menu bar is longer than 110 characters");
    Expect(fields[2] == "-" || fields[2] == "0" || fields[2] == "2", "the tab panel takes \"-\", \"0\" or \"2\"");

    const auto command = std::to_string(Number(fields[0], 9999));
    packed.Put(1, text);
    packed.Put(29, fields[2] == "-" ? " " : fields[2]);
    packed.Put(36, std::string(1, HotKey(page, fields[1], text)));
    packed.Put(41 - command.size(), command);
    return packed;
}

std::set<std::string> LeftOutOfVariant(const char* file, char letter)
{
    std::set<std::string> commands;
    std::ifstream in(file);
    Expect(bool(in), std::string(file) + " can't be read");
    for (std::string line, letters; std::getline(in, line);) {
        std::istringstream words(line);
        if (line.starts_with('#') || !(words >> letters) || letters.find(letter) == letters.npos) continue;
        for (std::string command; words >> command;) commands.insert(command);
    }
    return commands;
}

// The modules count on the places of their lines, so only the pages of the main screen get shorter.
bool MayBeShorter(int page) { return page <= 10 || page == 19; }

std::vector<TPackedLine> PackMenus(std::istream& in, const std::set<std::string>& leftOut)
{
    std::vector<TPackedLine> lines;
    TPage page;
    bool started = false, afterSeparator = false;
    for (std::string line; std::getline(in, line);) {
        LineNumber++;
        if (line.starts_with('#')) continue;
        if (line.starts_with("page ")) {
            const int number = Number(std::string_view(line).substr(5, line.find(':') - 5), 99);
            Expect(!started || number > page.number, "pages ascend, and each stands once");
            page = {.number = number};
            started = true;
            lines.resize(std::max(lines.size(), (size_t(number) + 1) * PageLines));
            continue;
        }
        if (MayBeShorter(page.number) && leftOut.contains(std::string(Fields(line)[0]))) continue;
        if (line.empty() && (afterSeparator || page.lines == 0) && !leftOut.empty() && MayBeShorter(page.number)) continue;
        afterSeparator = line.empty();
        Expect(started, "an entry before the first page");
        Expect(page.lines < PageLines, "a page has room for 26 lines");
        Expect(!page.IsMenuBar() || page.lines < 24 || line.empty(), "a menu bar has room for 24 entries");
        const auto entry = PackEntry(page, line);
        if (started && page.lines < PageLines) lines[size_t(page.number) * PageLines + page.lines++] = entry;
    }
    for (auto& line : lines)
        if (line.characters.compare(36, 4, "    ") == 0) line.Put(40, "0");      // whoever searches a command stops at a blank one
    return lines;
}

// --- help: a paragraph is one line in the source; it is divided here, as the program shows lines as they are ---
constexpr size_t HelpWidth = 70;

void PutHelpLine(std::string& out, std::string text)
{
    const bool asItIs = text.starts_with('&') || text.starts_with('%');
    const std::string mark = text.starts_with('!') || text.starts_with('|') ? text.substr(0, 1) : "";
    while (!asItIs && text.size() > HelpWidth) {
        const size_t end = text.rfind(' ', HelpWidth);
        if (end == text.npos) break;
        out += text.substr(0, end) + "\r\n";
        text = mark + text.substr(end + 1);
    }
    out += text + "\r\n";
}

std::string TopicHead(int number, const std::string& title)
{
    const auto digits = std::to_string(10000 + number).substr(1);
    return '#' + digits + ' ' + title + "\r\n";
}

std::string PackHelp(std::istream& in)
{
    std::string out, others;                       // topics that share their text with the one before
    std::vector<bool> known(10000);
    bool started = false;
    for (std::string line; std::getline(in, line);) {
        LineNumber++;
        if (line.starts_with('#') || line.starts_with("part ")) continue;
        if (!line.starts_with("topic ")) {
            if (!started && line.empty()) continue;
            Expect(started, "a text before the first topic");
            PutHelpLine(out, Text(line, 2000));
            continue;
        }
        const size_t colon = std::min(line.find(": "), line.size());
        Expect(colon < line.size(), "a topic is \"topic 38 39: Title\"");
        const auto title = Text(std::string_view(line).substr(std::min(colon + 2, line.size())), 18);
        std::string first;
        std::istringstream numbers(line.substr(6, colon - 6));
        while (out.ends_with("\r\n\r\n")) out.resize(out.size() - 2);
        out += std::exchange(others, {});
        for (std::string word; numbers >> word;) {
            const int number = Number(word, 9999);
            Expect(!known[size_t(number)], "topic " + word + " stands here already");
            known[size_t(number)] = true;
            if (first.empty()) out += TopicHead(number, title);
            else others += TopicHead(number, title) + '$' + first + "\r\n";
            if (first.empty()) first = std::to_string(10000 + number).substr(1);
        }
        started = true;
    }
    while (out.ends_with("\r\n\r\n")) out.resize(out.size() - 2);
    return out + others + "\r\n";                  // the program leaves the last line out
}

std::string Joined(const std::vector<TPackedLine>& lines)
{
    std::string all;
    for (const auto& line : lines) all += line.characters;
    return all;
}

}  // namespace

int main(int count, char** arguments)
{
    const std::string kind = count == 4 || count == 6 ? arguments[1] : "";
    if (kind != "messages" && kind != "menus" && kind != "help") {
        std::cerr << "usage: pack_texts messages|menus|help SOURCE [VARIANTS LETTER] TARGET\n";
        return 2;
    }
    Source = arguments[2];
    std::ifstream in(Source);
    if (!in) {
        std::cerr << Source << " can't be read\n";
        return 1;
    }
    const char* target = arguments[count - 1];
    const auto leftOut = count == 6 ? LeftOutOfVariant(arguments[3], arguments[4][0]) : std::set<std::string>();
    const std::string packed = kind == "help" ? PackHelp(in) : Joined(kind == "menus" ? PackMenus(in, leftOut) : PackMessages(in));
    if (Mistakes > 0) return 1;

    std::ofstream out(target, std::ios::binary);
    out << packed;
    out.close();
    if (out) return 0;
    std::cerr << target << " can't be written\n";
    std::remove(target);
    return 1;
}
