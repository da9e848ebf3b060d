#include "formats/din_iso_import.h"

#include <algorithm>
#include <utility>

#include "formats/format_text.h"
#include "formats/program_pen.h"
#include "post/dialects.h"
#include "post/nc_blocks.h"
#include "post/tool_words.h"
#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "store/tool_table.h"
#include "ui/vector_painter.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/status_line.h"

namespace {

constexpr int MessageVariables = 7641;

// --- words ---------------------------------------------------------------------------------------

enum class TMotion { None, Rapid, Linear, Clockwise, CounterClockwise };

struct TBlock {                               // what one line says, in the program's units
    std::optional<TMotion> motion;
    std::optional<double> x, y, z, i, j, k, r, feed, speed, tool;
    std::string_view toolName;
    bool changesTool = false;                 // M6
    bool hasOwnFunction = false;              // of its controller: some set it up before the first move, others are moves
};

constexpr struct TWord { std::string_view name; std::optional<double> TBlock::* value; } Words[] = {
    {"X", &TBlock::x}, {"Y", &TBlock::y}, {"Z", &TBlock::z}, {"I", &TBlock::i}, {"J", &TBlock::j}, {"K", &TBlock::k}, {"R", &TBlock::r},
    {"CR", &TBlock::r}, {"F", &TBlock::feed}, {"S", &TBlock::speed}, {"T", &TBlock::tool}, {"TT", &TBlock::tool},
};
constexpr std::string_view CommentStarts = "(;[{", NumberWithComma = "0123456789+-.,";

struct TNamedValue {
    std::string_view name;                    // one letter, or a word of another language
    std::optional<double> number;             // right behind it; "S2=9000" is the speed of the second spindle
    std::string_view text;                    // in quotes
    bool isWrong = false;                     // something stands there that is no number
};

std::optional<TNamedValue> NextValue(std::string_view& line)
{
    line.remove_prefix(std::ranges::find_if(line, IsLetter) - line.begin());
    if (line.empty()) return std::nullopt;
    const auto end = std::ranges::find_if_not(line, [](char c) { return IsLetter(c) || c == '_'; });
    TNamedValue value{line.substr(0, end - line.begin())};
    line = Trimmed(line.substr(value.name.size()));
    const auto takeNumber = [&] {
        const auto digits = TakeWhile(line, NumberWithComma);
        value.number = NumberOf(digits);
        value.isWrong = value.isWrong || (!digits.empty() && !value.number);
    };
    takeNumber();
    if (!line.starts_with('=')) return value;
    line.remove_prefix(1);
    if (line.starts_with('"')) {
        line.remove_prefix(1);
        value.text = TakeUntil(line, "\"");
        line.remove_prefix(std::min<size_t>(line.size(), 1));
    } else {
        takeNumber();
    }
    return value;
}

void TakeGWord(const std::optional<double>& code, std::string_view& rest, TBlock& block)
{
    constexpr int firstOwnFunction = 100;
    constexpr TMotion motions[] = {TMotion::Rapid, TMotion::Linear, TMotion::Clockwise, TMotion::CounterClockwise};
    if (!code && rest.empty()) block.motion = TMotion::None;
    if (code == 0 || code == 1 || code == 2 || code == 3) block.motion = motions[int(*code)];
    if (code == 30 || code == 31) block.motion = TMotion::None;       // their coordinates are those of the blank
    if (code == 98) rest = {};
    block.hasOwnFunction = block.hasOwnFunction || code >= firstOwnFunction;
}

std::string_view WithoutComment(std::string_view line)
{
    while (!line.empty() && (uint8_t(line.front()) <= ' ' || uint8_t(line.front()) > '}')) line.remove_prefix(1);
    return TakeUntil(line, CommentStarts);
}

std::optional<TBlock> ReadBlock(std::string_view line)                // nothing: a word lacks its number
{
    TBlock block;
    if (line.empty() || !IsLetter(line.front())) return block;
    while (const auto value = NextValue(line)) {
        const auto* word = std::ranges::find(Words, value->name, &TWord::name);
        if (value->name == "G") TakeGWord(value->number, line, block);
        if (value->name == "M" && value->number == 6) block.changesTool = true;
        if (value->name == "BLK") return TBlock{};         // the blank's corners in another language
        if (word == std::end(Words)) continue;
        const bool isCutOff = IsOneOf(value->name.front(), "XYZIJ") && line.empty() && !value->number;
        if (value->isWrong || isCutOff) return std::nullopt;
        if (value->number) block.*word->value = value->number;
        if (word->value == &TBlock::tool) block.toolName = value->text;
    }
    return block;
}

// --- words that would have changed the paths -----------------------------------------------------

constexpr struct TPassedCodes { char letter; int first, last; TImportNotice notice; } PassedCodes[] = {
    {'G', 5, 6, NoticeAsMove},                // splines
    {'G', 10, 10, NoticeAsMove}, {'G', 16, 16, NoticeAsMove}, {'G', 28, 28, NoticeAsMove}, {'G', 53, 53, NoticeAsMove},
    {'G', 12, 13, NoticeElements},            // round pockets
    {'G', 18, 19, NoticePlane},
    {'G', 41, 42, NoticeCompensation},
    {'G', 51, 51, NoticeScaling},
    {'G', 52, 52, NoticePlacement}, {'G', 55, 59, NoticePlacement}, {'G', 68, 68, NoticePlacement}, {'G', 92, 92, NoticePlacement},
    {'G', 73, 74, NoticeCycles}, {'G', 76, 79, NoticeCycles}, {'G', 81, 89, NoticeCycles},
    {'G', 91, 91, NoticeIncremental},
    {'G', 65, 66, NoticeSubprograms}, {'M', 97, 98, NoticeSubprograms},
};

// Our own dialects that are misread: they turn the drawing, count in micrometres, have a lathe's axes or put the depth into S.
constexpr TDialects OtherAxes{46, 87, 100, 107, 111, 117};

void NoteCode(TImportNotices& notices, char letter, double code, bool millimetres)
{
    const auto name = [&] { return letter + ShortNumber(code); };
    if (letter == 'G' && millimetres && (code == 20 || code == 70)) notices.add(NoticeNotMillimetres, name());
    if (letter == 'G' && !millimetres && (code == 21 || code == 71)) notices.add(NoticeNotInches, name());
    for (const auto& codes : PassedCodes)
        if (codes.letter == letter && code >= codes.first && code <= codes.last) notices.add(codes.notice, name());
}

void NotePassedWords(TImportNotices& notices, std::string_view line, int number, bool millimetres)
{
    constexpr std::string_view small = "gijrxyz";
    if (line.starts_with('%')) return;
    bool passedOver = !line.empty() && !IsLetter(line.front()), dwells = false, moves = false;
    std::string_view unknown;
    while (const auto word = NextValue(line)) {
        const char letter = word->name.size() == 1 ? word->name.front() : ' ';
        if (!word->number) {
            if (word->name == "BLK") return;
            if (IsOneOf(letter, "XYZIJ")) notices.add(NoticeLines, number);
            if (unknown.empty() && word->text.empty()) unknown = word->name;
            continue;
        }
        if (IsOneOf(letter, small) || (passedOver && IsOneOf(letter, "XYZT"))) notices.add(NoticeLines, number);
        if (IsOneOf(letter, "ABC") && word->number != 0) notices.add(NoticeRotaryAxes, word->name);
        if (letter == 'X' && dwells) notices.add(NoticeAsMove, "G4");
        if (IsOneOf(letter, "GM")) NoteCode(notices, letter, *word->number, millimetres);
        moves = moves || IsOneOf(letter, "XYZ");
        dwells = dwells || (letter == 'G' && word->number == 4);
        passedOver = passedOver || (letter == 'G' && word->number == 98);
    }
    if (moves && !passedOver && !unknown.empty()) notices.add(NoticeAsMove, unknown);
}

// --- what I and J mean ---------------------------------------------------------------------------

class TCentreVote {                           // of the arcs that fit one way alone
public:
    void count(TPlanePoint from, TPlanePoint to, TPlanePoint words, double tolerance)
    {
        const auto fits = [&](TPlanePoint centre) {
            const double radius = Length(from - centre);
            return radius >= SamePointDistance && std::abs(radius - Length(to - centre)) < tolerance;
        };
        const bool asAbsolute = fits(words), asRelative = fits(from + words);
        if (asAbsolute != asRelative) (asAbsolute ? absolute : relative)++;
        else if (asAbsolute && !SamePlace(from, {})) undecided++, smallerAsRelative += Length(from - words) - Length(words);
    }
    bool isRelative() const                   // whole circles fit both ways; the wrong one makes them reach to the origin
    {
        return relative == absolute ? smallerAsRelative > 0 : relative > absolute;
    }
    std::string doubt() const                 // empty: there is none
    {
        constexpr int clearMajority = 1000;
        const auto [fewer, more] = std::minmax(absolute, relative);
        if (more == 0 && undecided > 0) return TextLines({6396, 6397, 6398}) + "\r\n";
        return fewer > 0 && more / fewer < clearMajority ? TextLines({2694, 2695, 2696, 2697}) + "\r\n" : "";
    }

private:
    int absolute = 0, relative = 0, undecided = 0;
    double smallerAsRelative = 0;             // the radii of the undecided ones, all together
};

// --- what only the whole program tells -----------------------------------------------------------

class TSurvey {
public:
    void take(const TBlock& block);
    bool hasZ() const { return z.has_value(); }
    bool fetchesTools() const { return changesBeforeCuts && fetchesDuringCuts; }      // T names the next one, M6 brings it
    bool countsDown() const { return highestFlight < std::min(lowestCut, 0.0); }      // nobody flies below all that he cuts
    double surface() const { return countsDown() || lowestCut < 0 ? 0 : INFINITY; }   // which is unknown where zero lies below the work

    bool usesK = false;
    double highestFeed = 0;

private:
    TMotion motion = TMotion::Linear;
    std::optional<double> z;
    double highestFlight = INFINITY, lowestCut = INFINITY;
    bool hasCut = false, changesBeforeCuts = false, fetchesDuringCuts = false;
    bool fetched = false, hasCutSinceFetch = false;
};

void TSurvey::take(const TBlock& block)
{
    motion = block.motion.value_or(motion);
    if (block.z) z = block.z;
    usesK = usesK || block.k;
    highestFeed = std::max(highestFeed, block.feed.value_or(0));
    if (block.changesTool) {                  // many programs name the fetched tool here once more
        changesBeforeCuts = changesBeforeCuts || !hasCut;
        fetchesDuringCuts = fetchesDuringCuts || hasCutSinceFetch;
    }
    if (block.tool || block.changesTool) fetched = !block.changesTool, hasCutSinceFetch = false;
    const bool sideways = block.x || block.y;
    if (motion == TMotion::None || (!sideways && !block.z)) return;
    if (motion != TMotion::Rapid) {
        hasCut = true;
        hasCutSinceFetch = hasCutSinceFetch || fetched;
        lowestCut = std::min(lowestCut, z.value_or(INFINITY));
    } else if (sideways && z) {
        highestFlight = std::isfinite(highestFlight) ? std::max(highestFlight, *z) : *z;
    }
}

// --- moves ---------------------------------------------------------------------------------------

class TMachine {
public:
    TMachine(const TDinIsoImportOptions& how, std::string_view fileName, const TSurvey& program, bool relativeCentres)
        : options(how), unit(how.Millimetres ? 1 : MillimetresPerInch), heightUnit(program.countsDown() ? -unit : unit),
          feedUnit(how.Millimetres && how.Dialect ? NcFeedUnit(*how.Dialect) : unit / 1000),
          fetchesTools(program.fetchesTools()), centresRelative(relativeCentres)
    {
        pen.tool = {.Off = 0, .SnR = 3, .VXY = 0, .EVZ = 0};
        pen.tool.FrText = "DIN/ISO " + std::string(fileName);
        pen.surface = program.surface();
        if (!program.hasZ()) z = 0;
    }
    void run(const TBlock& block, int lineNumber);

    TProgramPen pen;
    TCentreVote vote;
    TImportNotices notices;
    double highestCut = 0;

private:
    void takeTool(const TBlock& block);
    void takeValues(const TBlock& block);
    void changeTool();
    void rapidTo(TPlanePoint to);
    void lineTo(TPlanePoint to, std::optional<double> fromZ);
    void arcTo(TPlanePoint to, double fromZ);
    std::optional<TPlanePoint> centreOf(TPlanePoint to);

    const TDinIsoImportOptions& options;
    const double unit, heightUnit, feedUnit;  // the last in metres a minute
    const bool fetchesTools, centresRelative;
    int line = 0;
    TMotion motion = TMotion::Linear;
    std::optional<double> x, y, z, radius;    // millimetres; with a radius I and J don't count
    TPlanePoint centre;
    std::vector<std::string_view> toolNames;  // a tool without a number gets its place among them
    std::optional<uint16_t> fetched;          // the tool that has still to come
    bool toolWaits = false;                   // it has come, and its path begins with the next move
};

void TMachine::takeValues(const TBlock& block)
{
    motion = block.motion.value_or(motion);
    if (block.x) x = *block.x * unit;
    if (block.y) y = *block.y * unit;
    if (block.z) z = *block.z * heightUnit;
    if (block.i || block.j) {
        centre = centresRelative ? TPlanePoint{} : centre; // a distance that is left out is 0
        centre = {block.i ? *block.i * unit : centre.x, block.j ? *block.j * unit : centre.y};
        radius.reset();
    }
    if (block.r) radius = *block.r * unit;
}

void TMachine::takeTool(const TBlock& block)
{
    const auto take = [&](auto change) {
        auto changed = pen.tool;
        change(changed);
        if (!IsImplausibleTool(changed)) pen.tool = changed;
        else if (options.WithDepths && options.WithTools) notices.add(NoticeToolValue, line);
    };
    if (block.feed) take([&](TToolRecord& t) { t.VXY = float(*block.feed * feedUnit); });
    if (block.speed) take([&](TToolRecord& t) { t.Spd = float(*block.speed); });
    if (block.tool) fetched = uint16_t(RoundedWithin(*block.tool, 1, UINT16_MAX));
    if (!block.toolName.empty()) {
        const auto known = std::ranges::find(toolNames, block.toolName);
        fetched = uint16_t(known - toolNames.begin() + 1);
        if (known == toolNames.end()) toolNames.push_back(block.toolName);
        if (options.WithDepths && options.WithTools) notices.add(NoticeNamedTools, block.toolName);
    }
    if (!fetched || (fetchesTools && !block.changesTool)) return;
    take([&](TToolRecord& t) { t.WSt = *fetched; });
    fetched.reset();
    toolWaits = true;
}

void TMachine::changeTool()
{
    constexpr float importedPath = 80;
    if (!std::exchange(toolWaits, false) || !options.WithDepths || !options.WithTools) return;
    pen.tool.ToolColor = uint16_t(LayerColor(std::max(pen.tool.WSt - 1, 0) % LayerToolCount));
    pen.changeTool(importedPath);
}

void TMachine::rapidTo(TPlanePoint to)
{
    pen.fly(*z);
    if (options.WithDepths && !options.RapidsWithoutDepth) pen.draw(to, KindPenUp, -*z);
    else pen.moveTo(to);
}

void TMachine::lineTo(TPlanePoint to, std::optional<double> fromZ)
{
    const bool moves = !SamePlace(to, pen.at()), changesZ = z != fromZ;
    pen.cut(to, fromZ.value_or(INFINITY), *z);
    highestCut = std::max(highestCut, *z);
    if (!options.WithDepths && moves) pen.lineTo(to);
    if (options.WithDepths && (moves || changesZ)) pen.draw(to, KindLine, -*z);
}

std::optional<TPlanePoint> TMachine::centreOf(TPlanePoint to)
{
    constexpr double radiiAgree = 0.003;      // in the program's units, which were rounded
    const auto from = pen.at();
    if (!radius) {
        vote.count(from, to, centre, radiiAgree * unit);
        return centresRelative ? from + centre : centre;
    }
    const double half = Length(to - from) / 2;
    if (std::abs(*radius) < half - radiiAgree * unit) return std::nullopt;
    const bool toTheLeft = (motion == TMotion::CounterClockwise) == (*radius >= 0);
    const double distance = std::sqrt(std::max(*radius * *radius - half * half, 0.0));
    return (from + to) * 0.5 + Polar(half > 0 ? distance : 0, Direction(to - from) + (toTheLeft ? Pi : -Pi) / 2);
}

void TMachine::arcTo(TPlanePoint to, double fromZ)
{
    const auto around = centreOf(to);
    if (!around) return notices.add(NoticeArc, line);
    pen.cut(to, fromZ, *z);
    const auto arc = ArcAbout(*around, pen.at(), to, motion == TMotion::CounterClockwise);
    if (options.WithDepths) pen.arcTo(to, arc, KindLine, -fromZ, -*z);
    else pen.arcTo(to, arc);
}

void TMachine::run(const TBlock& block, int lineNumber)
{
    const auto zBefore = z;
    line = lineNumber;
    takeValues(block);
    takeTool(block);
    if (motion == TMotion::None) return;
    const bool cuts = motion != TMotion::Rapid && (block.x || block.y || (block.z && *z < 0));
    if (cuts) x = x.value_or(0), y = y.value_or(0);        // the machine stands at its zero
    if (!x || !y) return;
    const TPlanePoint to{*x, *y};
    if (!z) return pen.moveTo(to);            // the tool is somewhere above

    const bool straight = motion == TMotion::Rapid || motion == TMotion::Linear;
    const bool moves = block.x || block.y || (straight ? block.z.has_value() : block.i || block.j);
    if (!moves) return;                       // a feed alone must not repeat an arc as a whole circle
    changeTool();
    if (motion == TMotion::Rapid) rapidTo(to);
    else if (straight) lineTo(to, zBefore);
    else arcTo(to, zBefore.value_or(*z));
}

std::optional<double> NumberBehind(std::string_view name, std::string_view line)
{
    const auto words = ' ' + std::string(line);            // names may begin with the space before a word
    const auto at = words.find(name);
    if (at == words.npos) return std::nullopt;
    auto rest = std::string_view(words).substr(at + name.size());
    return NumberOf(TakeWhile(rest, NumberWithComma));
}

bool HasVariablePlace(std::string_view line)               // such as X#101, X[#1+5], Y=R1 or X+Q5, which only the controller can work out
{
    line = TakeUntil(line, "(;{");
    for (char before = ' '; !line.empty();) {
        const char letter = line.front();
        line.remove_prefix(1);
        if (letter == '[') return false;      // a comment, where it isn't a place itself
        if (!IsLetter(std::exchange(before, letter)) && IsOneOf(letter, "XYZIJ")) {
            auto value = Trimmed(line);
            const bool calculates = !TakeWhile(value, "=+- ").empty();
            if (!value.empty() && (IsOneOf(value.front(), "#[") || (calculates && IsLetter(value.front())))) return true;
        }
    }
    return false;
}

struct TBadLine { int number = 0, reason = 0; };

template <class TVisit>
TBadLine ForEachBlock(std::string_view text, TVisit visit)           // the one that can't be read, if there is one
{
    TLineReader lines(text);
    bool hasMotion = false;
    while (const auto line = lines.next()) {
        const auto words = WithoutComment(*line);
        auto block = ReadBlock(words);
        if (!words.empty() && IsLetter(words.front()) && HasVariablePlace(*line)) return {lines.number(), MessageVariables};
        if (!block) return {lines.number(), MessageImpossible};
        hasMotion = hasMotion || block->motion;
        if (block->hasOwnFunction && !hasMotion) block->x = block->y = block->z = std::nullopt;
        visit(*block, words, lines.number());
    }
    return {};
}

// --- the command ---------------------------------------------------------------------------------

enum TOptionBits { CentreBits = 3, DepthBit = 4, ToolBit = 8, InchBit = 16, RapidDepthBit = 32 };

std::optional<bool> MillimetresIn(std::string_view program)          // as it says itself
{
    std::optional<bool> millimetres;
    ForEachBlock(program, [&](const TBlock&, std::string_view words, int) {
        while (const auto word = NextValue(words)) {
            const double code = word->name == "G" ? word->number.value_or(0) : 0;
            if (code == 21 || code == 71) millimetres = true;
            if (code == 20 || code == 70) millimetres = false;
        }
    });
    return millimetres;
}

std::optional<TDinIsoImportOptions> AskOptions(std::string_view program)
{
    using T = TDinIsoImportOptions;
    auto settings = GetParam(GeneralBlock);
    const int bits = settings.IsoImportOptions;
    const bool millimetres = MillimetresIn(program).value_or(!(bits & InchBit));
    T options{std::min<int>((bits & CentreBits) + 1, CentresRelative), bool(bits & DepthBit), bool(bits & ToolBit), millimetres, !(bits & RapidDepthBit)};
    const bool accepted = EditSettings(options, 676, {
        {674, &T::ArcCentres, Row::Choice({336, 2671, 337})},
        {675, &T::WithDepths},
        {2034, &T::WithTools},
        {2698, &T::Millimetres},
        {4255, &T::RapidsWithoutDepth},
    });
    if (!accepted) return std::nullopt;
    settings.IsoImportOptions = uint8_t((options.ArcCentres - 1) | options.WithDepths * DepthBit | options.WithTools * ToolBit |
                                        (options.Millimetres == millimetres ? bits & InchBit : !options.Millimetres * InchBit) |
                                        !options.RapidsWithoutDepth * RapidDepthBit);
    PutParam(GeneralBlock, settings);
    return options;
}

void OfferTopAtZero(TVectorArray& records, double top)
{
    if (top <= 0.01 || !AskYesNo(GetProgramText(1673) + "\r\n" + RealToText(8, 3, top) + "mm\r\n" + GetProgramText(1674))) return;
    for (auto& r : records) {
        if (r.kind == KindLine || r.kind == KindPenUp) r.z += float(top);
        if (r.kind == KindToolDepths) r.z = std::max(r.z - float(top), 0.0f);          // the flying height
    }
}

}  // namespace

TDinIsoProgram ReadDinIsoProgram(std::string_view text, const TDinIsoImportOptions& options, std::string_view fileName)
{
    TSurvey survey;
    TImportNotices passedWords;
    const auto [badLine, reason] = ForEachBlock(text, [&](const TBlock& block, std::string_view words, int line) {
        survey.take(block);
        NotePassedWords(passedWords, words, line, options.Millimetres);
    });
    if (badLine > 0) return {Refused(reason, badLine)};
    if (options.WithDepths && survey.countsDown()) passedWords.add(NoticeTurnedOver);
    if (options.Dialect && OtherAxes.Has(*options.Dialect)) passedWords.add(NoticeOtherAxes, DialectName(ReadDinIsoSettings(), *options.Dialect));

    const auto speedName = options.Dialect ? NcSpeedName(*options.Dialect) : "";
    const auto runWith = [&](bool relativeCentres) {
        TMachine machine(options, fileName, survey, relativeCentres);
        machine.notices = passedWords;
        ForEachBlock(text, [&](TBlock block, std::string_view words, int line) {
            const bool isMove = words.find('G') != words.npos;         // there an E is another value
            if (!speedName.empty() && !block.speed && !isMove) block.speed = NumberBehind(speedName, words);
            machine.run(block, line);
        });
        return machine;
    };
    const bool automatic = options.ArcCentres == CentresAutomatic;
    auto machine = runWith(automatic ? runWith(true).vote.isRelative() : options.ArcCentres == CentresRelative);

    TDinIsoProgram program{{.records = machine.pen.finish()}, options.WithDepths ? machine.highestCut : 0, survey.usesK};
    if (options.Millimetres && !options.Dialect) program.imported.highestFeed = survey.highestFeed;
    if (program.imported.records.empty()) program.imported.problem = TextLines({1451, 1452});
    if (automatic) program.imported.warning = machine.vote.doubt();
    program.imported.warning += machine.notices.text();
    return program;
}

std::optional<int> DialectNamedIn(std::string_view program)
{
    constexpr size_t longestHead = 2000;
    constexpr std::string_view before = "Export \"";
    const auto at = program.substr(0, longestHead).find(before);
    if (at == program.npos) return std::nullopt;
    program.remove_prefix(at + before.size());
    const auto inComment = [](std::string_view name) { return NameInProgram(name, "()[];%*~"); };
    const auto name = inComment(TextFromAnsi(TakeUntil(program, "\"")));
    const auto settings = ReadDinIsoSettings();
    for (int dialect = 0; dialect < DialectCount; dialect++)
        if (name == inComment(DialectName(settings, dialect))) return dialect;
    return std::nullopt;
}

void ImportDinIsoProgram()
{
    constexpr int anyFile = 10, messageReading = 663;
    const auto file = AskImportFile("", anyFile);
    auto options = file ? AskOptions(file->bytes) : std::nullopt;
    if (!options) return;
    options->Dialect = DialectNamedIn(file->bytes);
    const auto name = SplitFileName(file->name);
    TDinIsoProgram program;
    PrintStatusLine(-1, GetProgramText(messageReading));
    if (!ReadWatched(file->bytes, [&] { program = ReadDinIsoProgram(file->bytes, *options, name.base + name.extension); })) NoteEsc(program.imported);
    RefreshStatusLine();
    if (!AcceptImport(program.imported) || (program.usesK && !AskGoOn({2323}))) return;
    OfferTopAtZero(program.imported.records, program.highestCut);
    AddImportToDrawing(program.imported);
}
