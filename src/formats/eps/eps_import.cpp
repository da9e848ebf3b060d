#include "formats/eps/eps_import.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

#include "formats/format_text.h"
#include "formats/page_paths.h"
#include "services/byte_reader.h"
#include "services/program_texts.h"
#include "ui/help_texts.h"

namespace {

constexpr int MessageBadEps = 764;

struct TEpsReader {
    TLineReader lines;
    TPagePaths paths;
    int layer;
    std::string_view line = {};               // what is left of it
    std::vector<double> operands = {};        // since the last operator, which may stand on an earlier line
    bool clips = false;                       // the path that is being built
    bool layerUsed = false, ended = false;
    int problem = 0;
    std::map<std::string_view, std::set<TImportNotice>> ownWords = {};         // of the file, that do what only an interpreter could follow
    TImportNotices notices = {};
};

// What only an interpreter could follow. Such a word does nothing behind the operands named here.
constexpr struct TLoss { std::string_view word; TImportNotice notice; std::string_view harmless = "%"; } Losses[] = {
    {"scale", NoticeScaling, "1 1 "}, {"concat", NoticeScaling, "[1 0 0 1 0 0] "}, {"setmatrix", NoticeScaling},
    {"translate", NoticePlacement, "0 0 "}, {"rotate", NoticePlacement, "0 "},
    {"rlineto", NoticeElements}, {"rmoveto", NoticeElements}, {"rcurveto", NoticeElements}, {"arc", NoticeElements}, {"arcn", NoticeElements},
    {"rectfill", NoticeElements}, {"rectstroke", NoticeElements},
    {"show", NoticeTexts}, {"ashow", NoticeTexts}, {"widthshow", NoticeTexts}, {"awidthshow", NoticeTexts}, {"kshow", NoticeTexts},
    {"xshow", NoticeTexts}, {"yshow", NoticeTexts}, {"xyshow", NoticeTexts}, {"glyphshow", NoticeTexts},
    {"Tx", NoticeTexts}, {"Tj", NoticeTexts}, {"TJ", NoticeTexts},
    {"image", NoticeElements}, {"imagemask", NoticeElements}, {"colorimage", NoticeElements}, {"shfill", NoticeElements},
};
constexpr std::string_view WordEnds = " \t%()/[]{}";

// "[1 0 0 1 5 0] concat" holds until the state is restored; words of the file's own for that aren't known.
bool IsPlacement(const TEpsReader& in, std::string_view line)
{
    return line.starts_with('[') && (line.ends_with("] cm") || (line.ends_with("] concat") && in.paths.hasSavedState()));
}

void NotePassedWords(TEpsReader& in, std::string_view line)
{
    const bool defines = line.starts_with('/') && line.find('{') != line.npos;
    if (defines || line.starts_with('%') || IsPlacement(in, line)) return;
    for (auto rest = line; !rest.empty();) {
        while (!rest.empty() && !IsLetter(rest.front())) rest.remove_prefix(1);
        const auto before = line.substr(0, line.size() - rest.size());
        const auto word = TakeUntil(rest, WordEnds);
        if (before.ends_with('/')) continue;  // its name alone
        for (const auto& loss : Losses)
            if (word == loss.word && before != loss.harmless && !before.ends_with(' ' + std::string(loss.harmless))) in.notices.add(loss.notice, word);
        if (const auto own = in.ownWords.find(word); own != in.ownWords.end())
            for (const auto notice : own->second) in.notices.add(notice, word);
    }
}

// --- comments ------------------------------------------------------------------------------------

bool IsKnownWord(std::string_view word);

std::set<TImportNotice> LostBy(const TEpsReader& in, std::string_view word)
{
    const auto* loss = std::ranges::find(Losses, word, &TLoss::word);
    if (loss != std::end(Losses)) return {loss->notice};
    const auto own = in.ownWords.find(word);
    return own == in.ownWords.end() ? std::set<TImportNotice>() : own->second;
}

// "/sc {scale} bind def" makes a word of the file's own, and others may hold it. What a word holds may stand on the lines behind it.
void ReadDefinitions(TEpsReader& in, std::string_view line, std::string_view& name, int& depth)
{
    if (line.starts_with('%')) return;
    while (!line.empty()) {
        const char first = line.front();
        depth += (first == '{') - (first == '}');
        if (IsOneOf(first, WordEnds)) line.remove_prefix(1);
        const auto word = TakeUntil(line, WordEnds);
        if (first == '/' && depth == 0) name = word;
        if (depth > 0 && name.size() > 1 && !IsKnownWord(name)) in.ownWords[name].merge(LostBy(in, word));
    }
}

bool PassProlog(TEpsReader& in)
{
    std::string_view name;
    int depth = 0;
    while (auto line = in.lines.next()) {
        if (TakePrefix(*line, "%%EndProlog")) return true;
        ReadDefinitions(in, *line, name, depth);
    }
    return false;
}

void PassSetup(TEpsReader& in)
{
    for (auto line = in.lines.next(); line && !TakePrefix(*line, "%%EndSetup"); line = in.lines.next()) NotePassedWords(in, *line);
}

void EndLayer(TEpsReader& in)
{
    in.paths.keep();
    if (std::exchange(in.layerUsed, false)) in.paths.pen().markLayer(++in.layer);
}

void ReadComment(TEpsReader& in)
{
    if (TakePrefix(in.line, "%%BeginSetup")) PassSetup(in);
    else if (TakePrefix(in.line, "%%Trailer")) in.ended = true;
    else if (TakePrefix(in.line, "%AI5_EndLayer--")) EndLayer(in);
    in.line = {};
}

// --- operators -----------------------------------------------------------------------------------

void Build(TEpsReader& in, std::string_view name)
{
    const bool begins = name == "m" || name == "re";
    if (begins && std::exchange(in.clips, false)) in.paths.discard();      // some programs' clipping ends the path itself
    const bool isOther = in.operands.empty();              // "mark", "currentfile"
    if (!in.paths.run(name, in.operands) && !isOther) in.problem = MessageBadEps;
    in.layerUsed = in.layerUsed || begins;
}

void BuildBox(TEpsReader& in, std::string_view)            // from two corners; with one operand it is about overprinting
{
    if (in.operands.size() < 4) return;
    const auto box = std::span(in.operands).last(4);
    box[2] -= box[0];
    box[3] -= box[1];
    Build(in, "re");
}

void Paint(TEpsReader& in, std::string_view closing)
{
    Build(in, closing);
    in.paths.keep();
    in.clips = false;
}

void Fill(TEpsReader& in, std::string_view lines)
{
    in.paths.closeAll(!lines.empty());
    Paint(in, {});
}

void EndUnpainted(TEpsReader& in, std::string_view closing)        // cutting lines often have no colour
{
    if (in.clips) in.paths.discard();
    Paint(in, closing);
}

void Clip(TEpsReader& in, std::string_view) { in.clips = true; }
void Ignore(TEpsReader&, std::string_view) {}

// Programs spell their operators in many ways, but begin them alike: "L", "li", "lineto".
struct TOperator { std::string_view word, firstLetters; void (*run)(TEpsReader&, std::string_view); std::string_view name = {}; };
constexpr TOperator Operators[] = {
    {"cm", "", Build, "cm"},
    {"concat", "", Build, "cm"},
    {"q", "", Build, "q"},
    {"Q", "", Build, "Q"},
    {"re", "", Build, "re"},
    {"h", "", Build, "h"},
    {"closepath", "", Build, "h"},
    {"W", "", Clip},
    {"W*", "", Clip},
    {"n", "", EndUnpainted, "h"},
    {"N", "", EndUnpainted},
    {"s", "", Paint, "h"},
    {"rectclip", "", Ignore},
    {"colorimage", "", Ignore},
    {"M", "", Ignore},                        // some programs put q and cm behind it
    {"", "m", Build, "m"},
    {"", "lL", Build, "l"},
    {"", "cC", Build, "c"},
    {"", "vV", Build, "v"},
    {"", "yY", Build, "y"},
    {"", "R", BuildBox},
    {"", "SUBs", Paint},                      // B also outlines, and this program writes open lines with it
    {"", "Ff", Fill},
    {"", "b", Fill, "S"},
};

bool IsKnownWord(std::string_view word) { return std::ranges::find(Operators, word, &TOperator::word) != std::end(Operators); }

const TOperator* OperatorOf(std::string_view word)
{
    if (auto layerMark = word; TakePrefix(layerMark, "Lb")) return nullptr;
    const auto* found = std::ranges::find_if(Operators, [&](const TOperator& o) { return word == o.word || StartsWithOneOf(word, o.firstLetters); });
    return found == std::end(Operators) ? nullptr : found;
}

void PassRestOfLine(TEpsReader& in)
{
    in.line = {};
    in.operands.clear();
}

void ReadWord(TEpsReader& in)
{
    const auto word = TakeUntil(in.line, " \t%()+-/0123456789[]{}");
    if (word.empty()) return in.line.remove_prefix(1);
    const auto* found = OperatorOf(word);
    if (!found) return PassRestOfLine(in);
    found->run(in, found->name);
    in.operands.clear();
}

void ReadOperand(TEpsReader& in)
{
    constexpr size_t most = 50;
    const auto number = NumberOf(TakeWhile(in.line, NumberCharacters));
    if (!number) in.problem = MessageImpossible;
    else if (in.operands.size() >= most) in.problem = MessageBadEps;
    else in.operands.push_back(*number);
}

// Which would be read as operators: text of 85 characters that ends with "~>", or hexadecimal digits.
bool IsDataOfPicture(std::string_view line)
{
    constexpr size_t least = 50;
    constexpr std::string_view letters = "ABCDEFabcdef";
    const auto data = Trimmed(line);
    if (data.find_first_of(" \t") != data.npos) return false;
    if (data.size() >= least || data.ends_with("~>")) return true;
    const bool hasBoth = data.find_first_of(letters) != data.npos && data.find_first_of(Digits) != data.npos;
    return hasBoth && data.find_first_not_of(std::string(letters) + std::string(Digits)) == data.npos;
}

void ReadLine(TEpsReader& in)
{
    for (TakeWhile(in.line, " \t"); !in.line.empty() && in.problem == 0; TakeWhile(in.line, " \t")) {
        if (in.line.front() == '%') ReadComment(in);
        else if (IsPlacement(in, in.line)) in.line.remove_prefix(1);
        else if (StartsWithOneOf(in.line, "(/@[")) PassRestOfLine(in);
        else if (StartsWithOneOf(in.line, NumberCharacters)) ReadOperand(in);
        else ReadWord(in);
    }
}

// Many files have a picture for a preview behind or before it.
std::string_view PostScriptOf(std::string_view bytes)
{
    if (!bytes.starts_with("\xC5\xD0\xD3\xC6")) return bytes;
    TByteReader in{bytes.substr(4)};
    const size_t start = std::min<size_t>(Read<uint32_t>(in), bytes.size());
    return bytes.substr(start, Read<uint32_t>(in));
}

bool CheckNotPdf(std::string_view text)
{
    constexpr size_t withVersion = 8;
    if (!text.starts_with("%PDF")) return true;
    InfoBox(std::string(text.substr(0, withVersion)) + "\r\n" + TextLines({3142, 4073, 4074}));
    return false;
}

}  // namespace

TImported ReadIllustratorEps(std::string_view bytes, int curveSteps, int firstLayer)
{
    TEpsReader in{TLineReader(PostScriptOf(bytes)), TPagePaths(curveSteps), firstLayer};
    if (!PassProlog(in)) return Refused(MessageNothingThere);
    for (auto line = in.lines.next(); line && !in.ended; line = in.lines.next()) {
        if (IsDataOfPicture(*line)) continue;
        in.line = *line;
        NotePassedWords(in, *line);
        ReadLine(in);
        if (in.problem != 0) break;
    }
    if (in.problem == 0) in.paths.keep();
    const auto fault = in.problem == 0 ? "" : FaultAt(in.problem, in.lines.number());
    return {.records = in.paths.pen().finish(), .markersChooseLayers = true, .fault = fault, .warning = in.notices.text()};
}

void ImportIllustratorEps()
{
    constexpr int postScriptFiles = 9, helpTopic = 3006;
    const auto file = AskImportFile("", postScriptFiles);
    if (!file || !CheckNotPdf(file->bytes)) return;
    TImported imported;
    const bool whole = ReadWatched(file->bytes, [&] { imported = ReadIllustratorEps(file->bytes, CurveDivisions, CurrentLayer); });
    if (!whole) NoteEsc(imported);
    const bool added = AddImportToDrawing(imported);
    if (whole && (!added || !imported.fault.empty())) ShowHelpTopic(helpTopic);
}
