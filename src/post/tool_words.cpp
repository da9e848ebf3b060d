#include "post/tool_words.h"

#include <cmath>
#include <utility>

#include "post/nc_blocks.h"
#include "post/number_words.h"
#include "services/program_texts.h"
#include "store/tool_table.h"

namespace {

using TSpecialWord = std::string (*)(TNcBlockWriter& nc);

std::string Talmer(TNcBlockWriter& nc)
{
    const bool noNumber = nc.Settings.DialectRecords[2].ToolChangeStyle == 2;
    return "T" + std::to_string(noNumber ? 0 : nc.CurrentTool);
}

std::string Deckel(TNcBlockWriter& nc)         // from 1000 on the second magazine
{
    return nc.CurrentTool >= 1000 ? "TT" + std::to_string(nc.CurrentTool - 1000) : "T" + std::to_string(nc.CurrentTool);
}

std::string AllenBradley(TNcBlockWriter& nc)
{
    nc.G27Pending = true;
    return "T" + std::to_string(nc.CurrentTool);
}

// Tool numbers above 1000 are drill heads.
std::string ToolOrDrillHead(TNcBlockWriter& nc)
{
    if (nc.CurrentTool <= 1000) {
        const bool headInUse = std::exchange(nc.DrillHead, 0) != 0;
        return (headInUse ? "M48\r\nG00 T" : "G00 T") + std::to_string(nc.CurrentTool);
    }
    std::string word = nc.DrillHead == 0 ? "M38" : "";
    const int head = nc.CurrentTool - 1000;
    if (std::exchange(nc.DrillHead, head) != head) word += "\r\nG98 P300 D" + std::to_string(head);
    return word;
}

// The changer's code: bits 0 and 1 its kind, bits 2 and 3 the number twice, 16 and 32 a suffix.
std::string CodedToolChanger(TNcBlockWriter& nc)
{
    const int options = nc.ToolChangerOptions;
    const int digits = (options & 3) == 1 ? 3 : 2;
    const auto number = FormatZeroPadded(nc.CurrentTool, digits);
    const bool twice = (options & 12) != 0 && !(digits == 3 && nc.CurrentTool > 255);
    const char* suffix = (options & 48) == 16 ? ".0" : (options & 48) == 32 ? ".1" : "";
    return "T" + number + (twice ? number : std::string(digits, '0')) + suffix;
}

std::string ToolByName(TNcBlockWriter& nc)
{
    auto name = TrimTrailingBlanks(nc.CurrentToolName);
    if (name.empty()) {
        name = "Werkzeug" + std::to_string(nc.CurrentTool);
        if (!std::exchange(nc.ToolNameWarned, true))
            InfoBox(GetProgramText(542, -34) + "= " + name + "\r\n" + GetProgramText(2610));
    }
    return "T=\"" + NameInProgram(name, "\";") + "\"";
}

// # stands for the number, 0# for at least two digits.
struct TToolWord {
    TDialects dialects;
    std::string_view text;
    TSpecialWord special = nullptr;
};
constexpr auto ToolCallWords = ByDialect<TToolWord>({
    {{2, 78}, "", Talmer},
    {{6}, "", Deckel},
    {{9, 106}, "GETTOOL #"},
    {{12}, "", AllenBradley},
    {{18}, "T# D#"},
    {{22, 54, 68, 99, 105, 114}, "TOOL CALL # Z"},
    {{47, 69, 70, 71, 73, 93}, "TOOL CALL # W"},
    {{23, 29, 30, 31, 35, 38, 44, 82, 104}, ""},
    {{25, 113}, "", ToolOrDrillHead},
    {{32}, "", CodedToolChanger},
    {{36, 51}, "", ToolByName},
    {{40}, "TT=#"},
    {{42, 74, 75, 87}, "T0#"},
    {{60}, "(Werkzeug: T#)"},
    {{80}, "G0 C#"},
    {{81}, "G00 T#"},
    {{98}, "G17 T#"},
    {{102, 103}, "T0#0#"},
    {Others, "T#"},
});

std::string LimitedTo54000(TNcBlockWriter& nc)           // percent of it
{
    nc.CurrentSpindleSpeed = std::min(nc.CurrentSpindleSpeed, 54000.0f);
    return " S" + FormatRoundedInteger(nc.CurrentSpindleSpeed * 100.0 / 54000);
}

std::string LimitedTo127(TNcBlockWriter& nc)
{
    if (nc.CurrentSpindleSpeed > 127) {
        if (!std::exchange(nc.SpeedLimitWarned, true)) InfoBox(TextLines({2425, 2426}));
        nc.CurrentSpindleSpeed = nc.WantedSpindleSpeed = 127;
    }
    return " S" + FormatNcNumber(nc, std::nearbyint(nc.CurrentSpindleSpeed));
}

std::string SpeedVariable(TNcBlockWriter& nc)            // the head of the program has defined them
{
    if (StoredDialectRecord(nc.Settings).FeedVariablesChoice == 1) return "S[SpdDrehz__" + std::to_string(nc.PathIndex + 1) + "]";
    return "S" + FormatRoundedInteger(nc.CurrentSpindleSpeed);
}

std::string InverterSpeed(TNcBlockWriter& nc)
{
    nc.CurrentSpindleSpeed = std::clamp(nc.CurrentSpindleSpeed, 4800.0f, 60000.0f);
    return "U" + FormatNcNumber(nc, float(std::nearbyint(nc.CurrentSpindleSpeed / 240.0) / 10));
}

// # stands for the whole number, @ for the same in the controller's number format.
struct TSpindleWord {
    TDialects dialects;
    std::string_view text;
    TSpecialWord special = nullptr;
};
constexpr auto SpindleWords = ByDialect<TSpindleWord>({
    {{4}, "", LimitedTo54000},
    {{5}, "", LimitedTo127},
    {{6, 8, 10, 19}, " S@"},
    {{9, 106}, " SPINDLE CW RPM# TIME2000"},
    {{20, 39, 55, 88}, " P2000=@"},
    {{23, 29, 30, 35, 38, 44}, ""},
    {{31}, "SEV VV99 #\r\nSEO 99\r\nWTT 99\r\nSEO 110\r\nWTT 110\r\nTIM 2500"},
    {{37}, "", SpeedVariable},
    {{48}, "", InverterSpeed},
    {{59, 66, 91, 108, 109}, " E@"},
    {{74, 75}, "S2=#"},
    {{76}, "M3 S@"},
    {{87, 98}, "S+#"},
    {{101}, " E=P713"},
    {{107, 111, 117}, "S0"},
    {{25, 26, 27, 28, 32, 33, 34, 36, 40, 41, 42, 43, 45, 46, 49, 50, 51, 52, 60, 61, 72, 80, 81, 84, 89, 90, 104, 110,
      112, 113, 118, 124, 126, 127}, "S#"},
    {Others, "S@"},
});
constexpr int SpindleOffWord = 112;            // this controller wants a word for a standing spindle too
constexpr TDialects Lasers{107, 111, 117};     // their S0 takes back the power of a program that was stopped
constexpr float FastestSpindle = 100000;

std::string FeedVariable(const TNcBlockWriter& nc)
{
    if (StoredDialectRecord(nc.Settings).FeedVariablesChoice != 1) return " F" + FormatRoundedInteger(nc.CurrentFeed * 1000.0);
    return (nc.PlungeMove ? " F[VorschubZ_" : " F[VorschubXY") + std::to_string(nc.PathIndex + 1) + "]";
}

// The feed is kept in metres per minute; # and @ as for the spindle.
struct TFeedUnit {
    double over, times;
};
constexpr TFeedUnit MetresPerMinute{1, 1}, MmPerMinute{1, 1000}, MmPerSecond{0.06, 1}, TenthsPerSecond{0.06, 10},
    MicrometresPerSecond{60, 1000000};
struct TFeedWord {
    TDialects dialects;
    std::string_view text;
    TFeedUnit unit = MmPerMinute;
    std::string (*special)(const TNcBlockWriter& nc) = nullptr;
};
constexpr auto FeedWords = ByDialect<TFeedWord>({
    {{3, 56}, " F@", MetresPerMinute},
    {{4, 26, 27, 28, 30, 32, 33, 34, 36, 49, 50, 51, 52, 60, 61, 72, 87, 89, 98, 104, 126}, " F#"},
    {{31}, " FED #"},
    {{37}, "", MmPerMinute, FeedVariable},
    {{9, 106}, " VEL #", MicrometresPerSecond},
    {{13, 80}, " F@", MmPerSecond},            // 80 writes them in inches, as all its lengths
    {{25, 41, 58, 81, 100, 107, 113}, " F#", MmPerSecond},
    {{48}, " F#", TenthsPerSecond},
    {{101}, " F=P711"},
    {{29, 35, 38, 44}, ""},
    {Others, " F@"},
});
constexpr float SlowestFeed = 0.01f;

std::string FillNumber(const TNcBlockWriter& nc, std::string_view pattern, double value)
{
    std::string word;
    for (char character : pattern) {
        if (character == '#') word += FormatRoundedInteger(value);
        else if (character == '@') word += FormatNcNumber(nc, float(value));
        else word += character;
    }
    return word;
}

std::string FillToolNumber(std::string_view pattern, int tool)
{
    std::string word;
    for (size_t i = 0; i < pattern.size(); i++) {
        if (pattern.substr(i, 2) == "0#") word += FormatZeroPadded(tool, 2), i++;
        else if (pattern[i] == '#') word += std::to_string(tool);
        else word += pattern[i];
    }
    return word;
}

void BeginToolLife(TNcBlockWriter& nc)
{
    nc.NumberToolBlock = true;
    nc.CutLength = 0;
}

}  // namespace

std::string NcToolCallWord(TNcBlockWriter& nc)
{
    BeginToolLife(nc);
    const auto& word = ToolCallWords[nc.Dialect];
    return word.special ? word.special(nc) : FillToolNumber(word.text, nc.CurrentTool);
}

std::string NcNextToolWord(TNcBlockWriter& nc)
{
    BeginToolLife(nc);
    if (nc.PathTools.empty()) return {};
    auto next = size_t(nc.PathIndex + 1);
    while (next < nc.PathTools.size() && StationInUse(nc.PathTools[next].WSt, nc.SisterTools) == nc.CurrentTool) next++;
    nc.FetchedTool = next < nc.PathTools.size() ? StationInUse(nc.PathTools[next].WSt, nc.SisterTools) : nc.FirstTool;      // for the next run
    return "T" + std::to_string(nc.FetchedTool);
}

std::string NcSpindleWord(TNcBlockWriter& nc)
{
    nc.CurrentSpindleSpeed = std::min(nc.CurrentSpindleSpeed, FastestSpindle);
    if (nc.CurrentSpindleSpeed == 0 && !Lasers.Has(nc.Dialect)) return nc.Dialect == SpindleOffWord ? "S0 M22" : "";
    const auto& word = SpindleWords[nc.Dialect];
    return word.special ? word.special(nc) : FillNumber(nc, word.text, std::nearbyint(nc.CurrentSpindleSpeed));
}

std::string NcFeedWord(const TNcBlockWriter& nc)
{
    if (!(nc.CurrentFeed > SlowestFeed)) return {};
    const auto& word = FeedWords[nc.Dialect];
    return word.special ? word.special(nc) : FillNumber(nc, word.text, nc.CurrentFeed / word.unit.over * word.unit.times);
}

std::string_view NcSpeedName(int dialect)
{
    const auto text = SpindleWords[dialect].text;
    return text.substr(0, text.find_first_of("#@"));
}

double NcFeedUnit(int dialect) { return FeedWords[dialect].unit.over / FeedWords[dialect].unit.times; }
