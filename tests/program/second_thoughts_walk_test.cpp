// A job that was finished, and then its user has second thoughts: he moves, turns, deletes, writes another name, takes another cutter,
// comes back the next day, and puts it out again, accepting whatever is proposed. What is cut then is what is drawn then, or he was asked;
// and once everything has been milled anew there is a program. Each walk is made from a seed.
// VOXA_WALKS=2000 runs so many, VOXA_FIRST_WALK names the first seed; what went wrong is told in words.
#include <cstdio>
#include <filesystem>
#include <random>
#include <sys/wait.h>
#include <unistd.h>

#include "documents/known_contours.h"
#include "paths/milling_params.h"
#include "paths/shapes.h"
#include "program/newcomer.h"
#include "services/whole_files.h"
#include "store/drawing_texts.h"
#include "store/layer_choice.h"
#include "store/text_store.h"
#include "tools/path_file_tools.h"

using namespace Newcomers;

namespace {

enum { Undo = 632, Redo = 636, Move = 67, Turn = 62, Mirror = 60, ToLayer = 75, Cut = 414, Paste = 416,
       Group = 45, SaveSelection = 77, InsertFile = 799 };

// --- what is drawn -------------------------------------------------------------------------------

void Write(const char* text, float x, float y, float height, int16_t layer = 0, const char* font = "LatoB.HZE")
{
    auto line = DefaultTextLine();
    line.font = font, line.layer = layer;
    line.text = text, line.x = x, line.y = y, line.height = height;
    WriteTextLine(1, line);
    LoadTextStoreHeader();
}
void Draw(int layer, const TVectorArray& drawing)
{
    WriteVectorFile(LayerFileName(layer), drawing);
    CountAllLayers();
}
TVectorArray Hole(float x, float y, double radius = 4) { return Moved(AroundCentre(48, [=](double) { return radius; }), 0, x, y); }
void TakeTools(const TToolRecord& second = FlatEngraver)
{
    auto third = NarrowMill;
    third.WSt = 3;
    StoreToolRecord(0, EndMill), StoreToolRecord(1, second), StoreToolRecord(2, third);
}

enum TTrait { Anytime, ComesBack, LosesTabs, OfName, WithoutName, OfSmallPart, OfLargePart, ChangesLayer, LaysThemElsewhere,
              OfCorner };                     // which still is where it was

struct TThought {
    const char* words;
    std::vector<TStep> steps;
    TTrait trait = {};
};

struct TJob {
    const char* words;
    void (*draws)();
    std::vector<TStep> mills;                 // and does it once more when he is told
    TStep::TPlace corner;                     // of a part
    bool hasName = false, hasTabs = false;
    double openings = 0;                      // their depth, where they don't go through
};

const std::vector<TStep> MillOneLayer{InLayer(0), MillContour, MillContour};
const std::vector<TStep> MillTwoLayers{InLayer(0), MillContour, InLayer(1), MillContour};

const TJob Jobs[] = {
    {"a plate with a hole and a name", [] {
        TakeTools();
        Draw(0, Rectangle(25, 30, 75, 60) + Hole(33, 38));
        Write("Ida", 50, 45, 6);
    }, MillOneLayer, {37, 38}, true},
    {"a plate with a hole and a name, before there are any tools", [] {
        Draw(0, Rectangle(25, 30, 75, 60) + Hole(33, 38));
        Write("Ida", 50, 45, 6);
    }, MillOneLayer, {37, 38}, true},
    {"a plate with a hole, its name in another layer", [] {
        TakeTools();
        Write("Ida", 50, 45, 6, 1);
        Draw(0, Rectangle(25, 30, 75, 60) + Hole(33, 38));
    }, MillTwoLayers, {37, 38}, true},
    {"a plate and its hole in two layers", [] {
        TakeTools(EndMillBeside);
        Draw(0, Rectangle(25, 30, 75, 60));
        Draw(1, Hole(50, 45));
    }, MillTwoLayers, {25, 30}, false, false, 3},
    {"a square with a hole", [] {
        TakeTools();
        Draw(0, Rectangle(30, 30, 70, 60) + Hole(42, 45));
    }, {InLayer(0), MillContour}, {46, 45}},
    {"a plate with a pocket", [] {
        TakeTools(FlatMill);
        Draw(0, Rectangle(25, 30, 75, 60));
        Draw(1, Hole(50, 45, 9));
    }, {InLayer(1), SelectAll, {Holes, 3, ""}, InLayer(0), MillContour}, {25, 30}, false, false, 1},
    {"a small tag", [] {
        TakeTools();
        Draw(0, Rectangle(10, 10, 35, 25) + Hole(15, 15, 2.5));
    }, {InLayer(0), MillContour}, {17.5f, 15}},
    {"a plate, its name engraved as drawn", [] {
        TakeTools();
        Write("Ida", 50, 45, 6, 1, "G1500010.HZE");
        Draw(0, Rectangle(25, 30, 75, 60) + Hole(33, 38));
    }, {InLayer(0), MillContour, InLayer(1), AsDrawn}, {37, 38}, true},
    {"two tags with tabs", [] {
        TakeTools();
        PutParam(MillingBlock, TContourMillingParams{.ClearingMethod = ClearingNone});
        Draw(0, Rectangle(25, 20, 75, 40) + Rectangle(25, 55, 75, 75));
    }, {InLayer(0), MillContour, HoldingTabs}, {25, 20}, false, true},
};

const TStep Part = Element(-1, -1);           // the job tells where

const TThought Thoughts[] = {
    {"moved", {InLayer(0), SelectAll, {Move, 2, "30 30\r7 -5\r"}}},
    {"turned", {InLayer(0), SelectAll, {Turn, 1, ""}}},
    {"mirrored", {InLayer(0), SelectAll, {Mirror, 2, "J"}}},
    {"made smaller", {InLayer(0), SelectAll, {ScaleSelected, 1, "90\r"}}},
    {"made larger", {InLayer(0), SelectAll, {ScaleSelected, 1, "110\r"}}},
    {"everything moved", {{ChangeLayout, 10, "7\r-5\r\x01\x1B"}}},
    {"everything turned", {{ChangeLayout, 14, "90\r\x01\x1B"}}},
    {"everything mirrored", {{ChangeLayout, 2, "\x01\x1B"}}},
    {"one moved", {InLayer(0), Part, {Move, 2, "30 30\r3 4\r"}}, OfCorner},
    {"one deleted", {InLayer(0), Part, Delete}, OfCorner},
    {"a hole more", {InLayer(0), {Circles, "58 35\r60 35\r\x1B"}}, OfLargePart},
    {"another name", {{Texts, "\b\b\bEva\x1B"}, BackToDrawing}, OfName},
    {"another layer", {InLayer(0), SelectAll, {ToLayer, "\r"}}, ChangesLayer},
    {"copied", {InLayer(0), SelectAll, {CopyMenu, 1, ""}}, OfSmallPart},
    {"grouped", {InLayer(0), SelectAll, {Group, 12, ""}}},
    {"inserted once more", {InLayer(0), SelectAll, {SaveSelection, 3, ""}, {InsertFile, "55 55\r"}}, OfSmallPart},
    {"cut and pasted", {InLayer(0), SelectAll, Cut, Paste}, OfCorner},
    {"its paths deleted", {InLayer(16), SelectAll, Delete, InLayer(0)}, LosesTabs},
    {"distributed", {InLayer(0), Distribute}, LaysThemElsewhere},
    {"its layer milled", {InLayer(0), MillLayer}, WithoutName},
    {"undone", {Undo}, LosesTabs},
    {"undone twice and redone", {Undo, Undo, Redo}, LosesTabs},
    {"a deeper tool", {InLayer(0), {LayerTool, "\r\r\r\r\r4\r"}}},
    {"a thinner tool", {InLayer(0), {LayerTool, "\r1\r1\r"}}},
    {"another number", {InLayer(0), {LayerTool, "\r\r\r\r\r\r\r\r\r\r\r5\r"}}},
    {"depth passes", {InLayer(16), DepthPasses, InLayer(0)}},
    {"a lead-in", {InLayer(16), LeadIn, InLayer(0)}},
    {"milled again", {MillContour}},
    {"milled again with another cutter", {{MillContour, "2\r"}}},
    {"saved, and opened again", {SaveUnder, NewDrawing, Open}},
    {"put out", {Output}},
    {"put out the same way", {OutputAgain}},
    {"the next day", {}, ComesBack},
};

// --- what has to be there ------------------------------------------------------------------------

class TDrawnNow {                              // parts, their openings and the texts on them, wherever they lie by now
public:
    TDrawnNow()
    {
        ReturnSelectionToLayer();
        const auto goesOut = GetParam(OutputLayersBlock);
        for (int layer = 0; layer <= HighestLayer; layer++) {
            if (!(goesOut[layer] & IsMilled)) continue;    // the originals of what was distributed
            auto records = ReadVectorFile(LayerFileName(layer));
            PenUpPointsToStarts(records);      // of groups
            for (const auto& [first, last] : StretchesWithoutTool(records))
                for (size_t i = first; i < last; i++) {
                    if (records[i].kind == KindContour) contours.emplace_back();
                    if (!contours.empty()) contours.back().push_back(records[i]);
                }
            const auto text = DrawingTexts.vectors(layer);
            letters.insert(letters.end(), text.begin(), text.end());
        }
        for (const auto& contour : contours) all.insert(all.end(), contour.begin(), contour.end());
    }
    std::string fault(std::string_view program, const TJob& job, bool hasTabs) const
    {
        const TPlate plate(program);
        if (TPlate(program, &plate).loosePartIsCut) return "a part is milled after it was cut out";
        double through = 0;
        for (double x = -5; x < 105; x += 0.5)
            for (double y = -5; y < 105; y += 0.5) through = std::max(through, plate.at(x, y));
        int cut = 0, left = 0;
        struct TShare { int places = 0, cut = 0; } cleared, followed;
        std::string missing;
        for (double x = -5; x < 105; x += 0.5)
            for (double y = -5; y < 105; y += 0.5) {
                const double beside = DistanceTo(all, x, y), depth = plate.at(x, y);
                const auto around = std::ranges::count_if(contours, [&](const auto& contour) { return Winding(contour, x, y) != 0; });
                const auto place = [&] { return std::to_string(depth) + " deep at " + std::to_string(x) + ", " + std::to_string(y); };
                if (beside < 0.4) continue;
                const double besideText = letters.empty() ? 1e9 : DistanceTo(letters, x, y);
                const bool inLetter = besideText < 1e9 && Winding(letters, x, y) != 0;
                if (around % 2 == 1) {
                    auto& letter = inLetter && besideText > 0.2 ? cleared : followed;
                    if (inLetter || besideText < 0.15) letter.places++, letter.cut += depth > 0.1;
                    if ((inLetter || besideText < 0.5) && depth > through - 0.5) return "the text is cut " + place();
                    if (!inLetter && besideText > 0.5 && depth > 0.1) return "the part is cut " + place();
                } else if (beside < 1.9 && besideText > 3) {
                    cut++;
                    if (depth < (around > 0 && job.openings > 0 ? job.openings : through) - 0.1) left++, missing = "beside a contour it is cut " + place();
                } else if (around == 0 && std::min(beside, besideText) > 6.6 && !inLetter && depth > 0.1) return "the plate is cut " + place();
            }
        const auto isLeft = [](const TShare& share) { return 2 * share.cut < share.places; };
        if (isLeft(cleared) && isLeft(followed)) return "the text isn't engraved";
        if (left > (job.hasTabs ? cut / 4 : 0)) return missing;
        if (hasTabs && left == 0) return "no tabs";
        return plate.deepestBite > 2.01 ? "the cutter goes " + std::to_string(plate.deepestBite) + " radii deep at once" : "";
    }

private:
    std::vector<TVectorArray> contours;
    TVectorArray all, letters;
};

// --- a walk --------------------------------------------------------------------------------------

const TStep InLayerOfParts = Then([] {
    int layer = HighestLayer;
    while (layer > 0 && (layer < 16 || LinesOfLayer(layer).empty())) layer--;
    return std::vector<TStep>{InLayer(layer)};
});

struct TWalk {
    const TJob& job;
    std::string words = job.words;
    std::vector<std::vector<TStep>> days{1};   // the program is closed after each
    std::vector<TStep> mills = job.mills;      // once more when he is told
    bool hasTabs = job.hasTabs;

    void then(const std::vector<TStep>& steps) { days.back().insert(days.back().end(), steps.begin(), steps.end()); }
    void think(const TThought& thought)
    {
        words += std::string("; ") + thought.words;
        hasTabs &= thought.trait != LosesTabs;
        if (thought.trait == ComesBack) days.emplace_back();
        auto steps = thought.steps;
        for (auto& step : steps)
            if (step.element) step.element = job.corner;
        then(steps);
        if (thought.trait == LaysThemElsewhere) {
            hasTabs = false;
            for (auto& step : mills)
                if (step.command == 0 && step.layer == 0) step = InLayerOfParts;
        }
        if (thought.trait != ChangesLayer) return;
        const bool usesTwo = std::ranges::any_of(job.mills, [](const TStep& step) { return step.layer == 1; });
        mills.insert(mills.end(), {InLayer(usesTwo ? 2 : 1), MillContour});
    }
};

TWalk WalkOf(unsigned seed)
{
    std::mt19937 random(seed);
    const auto& job = Jobs[random() % std::size(Jobs)];
    TWalk walk{job};
    walk.then(job.mills), walk.then({Output});
    std::vector<const TThought*> thoughts;
    for (const size_t count = 1 + random() % 3; thoughts.size() < count;) {
        const auto& thought = Thoughts[random() % std::size(Thoughts)];
        const bool fits = thought.trait == OfName      ? job.hasName :
                          thought.trait == WithoutName ? !job.hasName :
                          thought.trait == OfSmallPart ? job.corner.y < 20 && thoughts.empty() :
                          thought.trait == OfLargePart ? job.corner.y >= 20 :
                          thought.trait == LaysThemElsewhere ? thoughts.size() + 1 == count :          // others would change the originals
                          thought.trait == OfCorner    ? job.openings == 0 && thoughts.empty() : true;
        if (!fits || std::ranges::count(thoughts, &thought) > 0) continue;
        thoughts.push_back(&thought);
        walk.think(thought);
    }
    if (random() % 2 == 0) walk.words += "; milled anew", walk.then(walk.mills);
    return walk;
}

std::string TakePrograms()
{
    std::string program;
    for (const auto& file : Programs()) program += ReadWholeFile(file), DeleteFileIfThere(file);
    return program;
}

class TDoubter : public TNewcomer {
public:
    std::string fault;

    explicit TDoubter(const TWalk& which) : walk(which) {}
    void finish(std::vector<TStep> steps)
    {
        steps.push_back(Then([this] { return putOut(); }));
        work(steps, {});
    }

private:
    const TWalk& walk;
    int tries = 4;

    std::vector<TStep> putOut()
    {
        TakePrograms(), told.clear();
        return {Output, Then([this] { return look(); })};
    }
    std::vector<TStep> look()
    {
        const auto program = TakePrograms();
        if (!program.empty()) fault = TDrawnNow().fault(program, walk.job, walk.hasTabs);
        else if (told.empty()) fault = "there is no program, and nobody said why";
        else if (--tries == 0) fault = "nothing helps against: " + told.front();
        return program.empty() && fault.empty() ? doAsTold() : std::vector<TStep>();
    }
    std::vector<TStep> doAsTold()
    {
        constexpr int inPasses = 7332, contoursDeleted = 7260, makeAnew = 6701;
        const auto names = [](std::string_view question, int text) { return question.find(GetProgramText(text)) != question.npos; };
        const bool wantsPasses = std::ranges::any_of(told, [&](const auto& question) { return names(question, inPasses); });
        const auto withoutThem = [=](auto question) { return names(question, contoursDeleted) || names(question, makeAnew) ? "Nur" : nullptr; };
        if (tries == 1) answerOf = withoutThem;
        auto steps = walk.mills;
        if (wantsPasses) steps.insert(steps.end(), {InLayer(16), DepthPasses, InLayer(0)});
        steps.push_back(Then([this] { return putOut(); }));
        return steps;
    }
};

// Each day in a process of its own; the first one begins with a new installation.
bool IsRight(const TWalk& walk, size_t day)
{
    std::fflush(stdout);                       // or the child prints it once more
    const pid_t child = fork();
    if (child == 0) {
        DataFolder = ExpandPath("");
        TDoubter user(walk);
        if (day == 0) walk.job.draws();
        if (day + 1 < walk.days.size()) user.work(walk.days[day], {});
        else user.finish(walk.days[day]);
        if (!user.fault.empty()) std::printf("  %s: %s\n", walk.words.c_str(), user.fault.c_str());
        std::fflush(stdout);
        _exit(!user.fault.empty());
    }
    int status = 0;
    return waitpid(child, &status, 0) == child && status == 0;
}

}  // namespace

TEST_CASE("what is put out after second thoughts is what is drawn then")
{
    const unsigned first = NumberOf("VOXA_FIRST_WALK", 24);
    const auto folder = std::filesystem::current_path();
    for (unsigned seed = first; seed < first + NumberOf("VOXA_WALKS", 12); seed++) {
        const auto walk = WalkOf(seed);
        INFO("walk ", seed, ": ", walk.words);
        std::filesystem::create_directory(folder / std::to_string(seed));
        std::filesystem::current_path(folder / std::to_string(seed));
        for (size_t day = 0; day < walk.days.size(); day++) CHECK(IsRight(walk, day));
        std::filesystem::current_path(folder);
    }
}
