// Follows a program of any dialect as far as safety goes: how high the tool stands, which one it is and whether it turns.
// Lists the cuts and what would do harm. Knows nothing of the writer's tables.
#pragma once
#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "post/dialect_table.h"

struct TCut {
    int tool = 0;
    double depth = 0;
    bool turning = false;
    double cameAt = 0;                        // height of the way to it
};

class TAnyController {
public:
    static constexpr TDialects Lasers{107, 111, 117}, Flat{38, 93};
    static constexpr double Unknown = -0.001;  // it may have been touched off on the work

    std::vector<TCut> cuts;
    std::string harm;
    double height = Unknown;                   // where the tool is at the end
    bool dragged = false;                      // across the work that it may have been touched off on

    TAnyController(int number, double diameter, std::string_view program) : dialect(number), cylinder(diameter)
    {
        for (size_t end; (end = program.find_first_of("\r\n")) != program.npos; program.remove_prefix(end + 1)) {
            line = program.substr(0, end);
            Follow(Code());
        }
    }

private:
    static constexpr double Top = 1000;
    int dialect;
    double cylinder;
    std::string_view line;
    std::map<char, double> at;
    double cameAt = Unknown;
    int tool = 0, fetched = 0;
    bool turning = false, rapid = true;

    void Harm(std::string_view what) { harm += std::string(what) + ": " + std::string(line) + '\n'; }

    std::string Code()                         // without comments, and in common words
    {
        std::string code{line};
        const auto cut = [&](std::string_view open, std::string_view close) {
            for (size_t from; (from = code.find(open)) != code.npos;) {
                const size_t to = code.find(close, from + open.size());
                if (open == "(" && code.find(open, from + 1) < to && !code.starts_with("IF")) Harm("a comment in a comment");
                code.erase(from, to == code.npos ? to : to + close.size() - from);
            }
        };
        const auto say = [&](std::string_view own, std::string_view common) {
            if (const size_t from = code.find(own); from != code.npos) code.replace(from, own.size(), common);
        };
        if (const size_t name = code.find("T=\""); name != code.npos) code.replace(name, 4, {'T', code[name + 3], '"'});      // begins with its number
        const size_t first = std::min(code.find_first_not_of("N:0123456789 "), code.size());
        if (code[first] == ';' || code[first] == '%' || (code[first] == '/' && code[first + 1] != '*')) return {};
        cut("/*", "*/"), cut("(", ")"), cut("[", "]"), cut("\"", "\""), cut(";", "\n");
        for (const auto own : {"GETTOOL ", "TOOL CALL ", "TT=", "G0 C"})
            if (own[1] != '0' || dialect == 80) say(own, "T");
        say("G98 P300 D", "T100"), say("M2=3", "M3"), say("SPINDLE CW", "M3");
        return code;
    }

    static bool Says(const std::string& code, std::initializer_list<std::string_view> words)
    {
        return std::ranges::any_of(words, [&](auto word) { return code.find(word) != code.npos; });
    }

    static std::vector<std::pair<char, double>> Words(const std::string& code)
    {
        std::vector<std::pair<char, double>> words;
        for (size_t i = 0; i < code.size(); i++) {
            if (!std::isupper(uint8_t(code[i])) || (i > 0 && std::isalpha(uint8_t(code[i - 1])))) continue;
            const char* number = code.data() + std::min(code.find_first_not_of(" +", i + 1), code.size());
            double value = 0;
            if (std::from_chars(number, code.data() + code.size(), value, std::chars_format::fixed).ec == std::errc{}) words.push_back({code[i], value});
        }
        return words;
    }

    bool TurnsWork() const { return dialect == 32 && cylinder > 0; }
    char HeightLetter() const { return Lasers.Has(dialect) ? 'S' : dialect == 11 ? 'Y' : dialect == 74 || dialect == 102 || TurnsWork() ? 'X' : 'Z'; }

    double Height(double value) const
    {
        if (Lasers.Has(dialect)) return value == 0 ? Top : -value / 15000;
        if (TDialects{9, 87, 106}.Has(dialect)) return value / 1000;
        if (TDialects{25, 31, 45, 81, 113}.Has(dialect)) return -value;
        return dialect == 80 ? -value * 25.4 : dialect == 102 ? value - cylinder : value;
    }

    void TakeM(double value)
    {
        if (value == 3 || value == 13 || value == 203 || (value == 23 && dialect > 101 && dialect < 104)) turning = true;
        if (value == 0 || value == 5 || value == 6 || value == 66) turning = false;
        if (value == 6 && height < Unknown) Harm("a tool change in the work");
        if (value == 6 && dialect == 61) tool = fetched;
        if (value == 6 && TDialects{61, 65, 85, 90, 116}.Has(dialect)) height = Top;      // these have a changer, and take the length later
    }

    void TakeT(int value)
    {
        if (value == 0) return;
        fetched = TDialects{32, 102, 103}.Has(dialect) ? value / 100 : value;
        if (dialect == 61) return;
        constexpr TDialects neverByHand{42, 74, 84, 102, 107, 111, 117};
        const int last = std::exchange(tool, fetched);
        if (last == 0 || last == tool || neverByHand.Has(dialect)) return;
        height = std::min(height, Unknown);    // the new one may have been touched off, and the spindle driven away for it
        at['X'] = at['Y'] = NAN;
    }

    void Follow(const std::string& code)
    {
        if (code == "SH" || Says(code, {"PTP HOME"}) || (dialect == 101 && code == "G0 Z0")) return void(height = Top);      // own words for "up"
        if (Says(code, {"BLK", "TRANS", "VEL X", "SCZ", "HOME", "DEF", "$", "G92", "G98 X", "G31", "G30 G17", "G50 W", "G50 H", "G60", "G107", "G114",
                        "G115", "G150", "G193", "G4 ", "G04"})) return;
        if (Says(code, {"G28", "G30", "G53", "G76", "G79"})) {           // the machine's own places
            if (Says(code, {"Z", "U"})) height = Top;
            return;
        }
        std::optional<double> to;
        bool sideways = false;
        std::string seen;
        for (const auto& [letter, value] : Words(code)) {
            if (std::string_view("XYZSF").find(letter) != code.npos && seen.find(letter) != code.npos) Harm("a word twice");
            seen += letter;
            if (letter == 'G' && value <= 3) rapid = value == 0;
            else if (letter == 'M') TakeM(value);
            else if (letter == 'T') TakeT(int(value));
            else if (letter == HeightLetter()) to = Height(value);
            else if (TurnsWork() && letter == 'U') to = height + value;
            else if (TurnsWork() && (letter == 'W' || letter == 'H')) sideways = true;
            else if (std::string_view("XYZABC").find(letter) != code.npos) sideways |= std::exchange(at[letter], value) != value;
        }
        bool fast = rapid;
        if (Says(code, {"L ", "LIN", "MOVEABS"})) fast = false;
        if (Says(code, {"MAX", "F5000", "F12000", "FASTABS", "MOV ", "PTP"}) || (dialect == 4 && Says(code, {"R "}))) fast = true;
        Move(to.value_or(height), sideways, fast);
    }

    void Move(double to, bool sideways, bool fast)
    {
        const double lowest = std::min(height, to);
        if (fast && (sideways || to < height) && lowest < Unknown) Harm("a rapid through the work");
        dragged |= fast && sideways && lowest == Unknown;
        const bool cutting = !fast && (Flat.Has(dialect) || to < Unknown);
        if (sideways && cutting) cuts.push_back({tool, to == height ? -to : NAN, turning, cameAt});
        else if (sideways) cameAt = lowest;
        height = to;
    }
};
