#include "formats/din_iso_import.h"

#include <algorithm>
#include <cctype>
#include <utility>

#include "formats/format_text.h"
#include "formats/pen.h"
#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "store/tool_table.h"
#include "ui/vector_painter.h"
#include "ui/widgets/parameter_dialog.h"

namespace {

// --- words ---------------------------------------------------------------------------------------

enum class TMotion { None, Rapid, Linear, Clockwise, CounterClockwise };

struct TBlock {                               // what one line says, in the program's units
    std::optional<TMotion> motion;
    std::optional<double> x, y, z, i, j, k, r, feed, speed, tool, ignored;
    bool incremental = false;
};

constexpr struct TWord { char letter; std::optional<double> TBlock::* value; } Words[] = {
    {'X', &TBlock::x}, {'Y', &TBlock::y}, {'Z', &TBlock::z}, {'I', &TBlock::i}, {'J', &TBlock::j}, {'K', &TBlock::k}, {'R', &TBlock::r},
    {'F', &TBlock::feed}, {'S', &TBlock::speed}, {'T', &TBlock::tool}, {'A', &TBlock::ignored}, {'B', &TBlock::ignored}, {'C', &TBlock::ignored},
};
constexpr std::string_view WordLetters = "ABCFGIJKRSTXYZ", CommentStarts = "(;[{", NumberWithComma = "0123456789+-.,";

void ReadGWord(std::string_view& line, TBlock& block)
{
    constexpr TMotion motions[] = {TMotion::Rapid, TMotion::Linear, TMotion::Clockwise, TMotion::CounterClockwise};
    if (line.empty()) block.motion = TMotion::None;
    const double code = NumberOf(TakeWhile(line, "0123456789.")).value_or(-1);
    if (code == 0 || code == 1 || code == 2 || code == 3) block.motion = motions[int(code)];
    if (code == 30 || code == 31) block.motion = TMotion::None;       // their coordinates are those of the blank
    if (code == 91) block.incremental = true;
    if (code == 98) line = {};
}

std::optional<TBlock> ReadBlock(std::string_view line)                // nothing: a word lacks its number
{
    TBlock block;
    while (!line.empty() && (uint8_t(line.front()) <= ' ' || uint8_t(line.front()) > '}')) line.remove_prefix(1);
    if (line.empty() || !std::isalpha(uint8_t(line.front()))) return block;
    line = TakeUntil(line, CommentStarts);
    for (TakeUntil(line, WordLetters); !line.empty(); TakeUntil(line, WordLetters)) {
        const auto* word = std::ranges::find(Words, line.front(), &TWord::letter);
        line.remove_prefix(1);
        if (word == std::end(Words)) ReadGWord(line, block);
        else if (!(block.*word->value = NextNumber(line, NumberWithComma))) return std::nullopt;
    }
    return block;
}

// --- what I and J mean ---------------------------------------------------------------------------

class TCentreVote {                           // of the arcs that fit one way alone
public:
    void count(TPenPoint from, TPenPoint to, TPenPoint words, double tolerance)
    {
        const auto fits = [&](TPenPoint centre) { return std::abs(Length(from - centre) - Length(to - centre)) < tolerance; };
        if (fits(words) != fits(from + words)) (fits(words) ? absolute : relative)++;
        else if (!SamePlace(words, from + words)) undecided++;      // whole circles fit both ways
    }
    bool isRelative() const { return relative > absolute; }
    bool doubtful() const
    {
        constexpr int clearMajority = 1000;
        const auto [fewer, more] = std::minmax(absolute, relative);
        return fewer > 0 ? more / fewer < clearMajority : more == 0 && undecided > 0;
    }

private:
    int absolute = 0, relative = 0, undecided = 0;
};

// --- moves ---------------------------------------------------------------------------------------

class TMachine {
public:
    TMachine(const TDinIsoImportOptions& how, std::string_view fileName, bool flatProgram, bool relativeCentres)
        : options(how), unit(how.Millimetres ? 1 : MillimetresPerInch), centresRelative(relativeCentres)
    {
        tool.FrText = "DIN/ISO " + std::string(fileName);
        if (flatProgram) z = 0;
    }
    void run(const TBlock& block);

    TPen pen;
    TCentreVote vote;
    double highestCut = 0;

private:
    void takeValues(const TBlock& block);
    void changeTool();
    void startCut();
    void rapidTo(TPenPoint to);
    void lineTo(TPenPoint to, bool changesZ);
    void arcTo(TPenPoint to, double fromZ);
    std::optional<TPenPoint> centreOf(TPenPoint to);

    const TDinIsoImportOptions& options;
    const double unit;
    const bool centresRelative;
    TMotion motion = TMotion::Linear;
    std::optional<double> x, y, z, radius;    // millimetres; with a radius I and J don't count
    TPenPoint centre;
    TToolRecord tool{.Off = 0, .SnR = 3, .VXY = 0, .EVZ = 0};
    bool toolWaits = false, pathHasCut = false;
};

void TMachine::takeValues(const TBlock& block)
{
    constexpr double fastestInMetres = 30;
    motion = block.motion.value_or(motion);
    if (block.x) x = *block.x * unit;
    if (block.y) y = *block.y * unit;
    if (block.z) z = *block.z * unit;
    if (block.i || block.j) {
        centre = centresRelative ? TPenPoint{} : centre;   // a distance that is left out is 0
        centre = {block.i ? *block.i * unit : centre.x, block.j ? *block.j * unit : centre.y};
        radius.reset();
    }
    if (block.r) radius = *block.r * unit;
    if (block.feed) tool.VXY = tool.EVZ = float(!options.Millimetres || *block.feed > fastestInMetres ? *block.feed * unit / 1000 : *block.feed);
    if (block.speed) tool.Spd = float(*block.speed);
    if (block.tool) tool.WSt = uint16_t(RoundedWithin(*block.tool, 1, UINT16_MAX));
    toolWaits = toolWaits || block.tool;
}

void TMachine::changeTool()
{
    constexpr float importedPath = 80;
    if (!std::exchange(toolWaits, false) || !options.WithDepths || !options.WithTools) return;
    tool.ToolColor = uint16_t(LayerColor((tool.WSt - 1) % LayerToolCount));
    pen.startPath(tool, importedPath);
    pathHasCut = false;
}

void TMachine::startCut()                     // feed and speed of a tool mostly follow its T word
{
    if (pen.pathTool() && !std::exchange(pathHasCut, true)) *pen.pathTool() = tool;
}

void TMachine::rapidTo(TPenPoint to)
{
    if (options.WithDepths && !options.RapidsWithoutDepth) pen.draw(to, KindPenUp, -*z);
    else pen.moveTo(to);
}

void TMachine::lineTo(TPenPoint to, bool changesZ)
{
    startCut();
    highestCut = std::max(highestCut, *z);
    const bool moves = !SamePlace(to, pen.at());
    if (!options.WithDepths && moves) pen.lineTo(to);
    if (options.WithDepths && (moves || changesZ)) pen.draw(to, KindLine, -*z);
}

std::optional<TPenPoint> TMachine::centreOf(TPenPoint to)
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

void TMachine::arcTo(TPenPoint to, double fromZ)
{
    const auto around = centreOf(to);
    if (!around) return;
    startCut();
    const auto arc = ArcAbout(*around, pen.at(), to, motion == TMotion::CounterClockwise);
    if (options.WithDepths) pen.arcTo(to, arc, KindLine, -fromZ, -*z);
    else pen.arcTo(to, arc);
}

void TMachine::run(const TBlock& block)
{
    const auto zBefore = z;
    takeValues(block);
    if (motion == TMotion::None || !x || !y) return;
    const TPenPoint to{*x, *y};
    if (!z) return pen.moveTo(to);            // the tool is somewhere above

    const bool straight = motion == TMotion::Rapid || motion == TMotion::Linear;
    const bool moves = block.x || block.y || (straight ? block.z.has_value() : block.i || block.j);
    if (!moves) return;                       // a feed alone must not repeat an arc as a whole circle
    changeTool();
    if (motion == TMotion::Rapid) rapidTo(to);
    else if (straight) lineTo(to, z != zBefore);
    else arcTo(to, zBefore.value_or(*z));
}

template <class TVisit>
int ForEachBlock(std::string_view text, TVisit visit)      // the number of the line that can't be read, else 0
{
    TLineReader lines(text);
    while (const auto line = lines.next()) {
        const auto block = ReadBlock(*line);
        if (!block) return lines.number();
        visit(*block);
    }
    return 0;
}

// --- the command ---------------------------------------------------------------------------------

enum TOptionBits { CentreBits = 3, DepthBit = 4, ToolBit = 8, InchBit = 16, RapidDepthBit = 32 };

std::optional<TDinIsoImportOptions> AskOptions()
{
    using T = TDinIsoImportOptions;
    auto settings = GetParam<TGeneralSettings>(GeneralBlock);
    const int bits = settings.IsoImportOptions;
    T options{std::min<int>((bits & CentreBits) + 1, CentresRelative), bool(bits & DepthBit), bool(bits & ToolBit), !(bits & InchBit), !(bits & RapidDepthBit)};
    const bool accepted = EditSettings(options, 676, {
        {674, &T::ArcCentres, Row::Choice({336, 2671, 337})},
        {675, &T::WithDepths},
        {2034, &T::WithTools},
        {2698, &T::Millimetres},
        {4255, &T::RapidsWithoutDepth},
    });
    if (!accepted) return std::nullopt;
    settings.IsoImportOptions = uint8_t((options.ArcCentres - 1) | options.WithDepths * DepthBit | options.WithTools * ToolBit |
                                        !options.Millimetres * InchBit | !options.RapidsWithoutDepth * RapidDepthBit);
    PutParam(GeneralBlock, settings);
    return options;
}

void OfferTopAtZero(TVectorArray& records, double top)
{
    if (top <= 0.01 || !AskYesNo(GetProgramText(1673) + "\r\n" + RealToText(8, 3, top) + "mm\r\n" + GetProgramText(1674))) return;
    for (auto& r : records)
        if (r.kind == KindLine || r.kind == KindPenUp) r.z += float(top);
}

}  // namespace

TDinIsoProgram ReadDinIsoProgram(std::string_view text, const TDinIsoImportOptions& options, std::string_view fileName)
{
    bool hasZ = false, usesK = false, incremental = false;
    const int badLine = ForEachBlock(text, [&](const TBlock& block) {
        hasZ = hasZ || block.z;
        usesK = usesK || block.k;
        incremental = incremental || block.incremental;
    });
    if (badLine > 0) return {Refused(MessageImpossible, badLine)};

    const auto runWith = [&](bool relativeCentres) {
        TMachine machine(options, fileName, !hasZ, relativeCentres);
        ForEachBlock(text, [&](const TBlock& block) { machine.run(block); });
        return machine;
    };
    const bool automatic = options.ArcCentres == CentresAutomatic;
    auto machine = runWith(automatic ? runWith(true).vote.isRelative() : options.ArcCentres == CentresRelative);

    TDinIsoProgram program{{.records = machine.pen.finish()}, options.WithDepths ? machine.highestCut : 0, usesK};
    if (program.imported.records.empty()) program.imported.problem = TextLines({1451, 1452});
    if (automatic && machine.vote.doubtful()) program.imported.warning = TextLines({2694, 2695, 2696, 2697}) + "\r\n";
    if (incremental) program.imported.warning += TextLines({4705, 4706});
    return program;
}

void ImportDinIsoProgram()
{
    constexpr int anyFile = 10;
    const auto file = AskImportFile("", anyFile);
    const auto options = file ? AskOptions() : std::nullopt;
    if (!options) return;
    const auto name = SplitFileName(file->name);
    auto program = ReadDinIsoProgram(file->bytes, *options, name.base + name.extension);
    if (!AcceptImport(program.imported) || (program.usesK && !AskYesNo(TextLines({2323, 15})))) return;
    OfferTopAtZero(program.imported.records, program.highestCut);
    AddImportToDrawing(program.imported);
}
