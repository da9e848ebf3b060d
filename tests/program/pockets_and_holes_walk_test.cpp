// Parts with holes and pockets are milled and put out, and then their user thinks again: he draws one more, deletes, moves or enlarges some, or the
// board has another thickness. He uses the commands that everybody has for it, accepts what is proposed, and calls a hole a hole when he is asked.
// The last program has to cut the plate as it is drawn by then.
// VOXA_THOUGHTS=2000 tries so many, VOXA_FIRST_THOUGHT names the first seed. What was spoilt is told in words.
#include <cstdio>
#include <random>

#include "program/newcomer.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/selection.h"

using namespace Newcomers;

namespace {

constexpr const char *Sunk = "Gravur", *Opening = "Loch", *Unmarked = "Nur unmarkierte";
constexpr int Countersink = 1403, TurnSelected = 62;
constexpr double ScrewHole = 1.6, HeadWidth = 4;           // from their middle
constexpr TToolRecord SinkMill{.FrText = "V 90", .FEt = 5, .Off = 3, .FrS = 0.1f, .FWi = 45, .SnR = 6, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 3};
int PocketLayer = 1;                           // or that of the part, where their cutter is chosen

enum TRole { Part, Hole, Pocket, Head };       // of a screw: its hole comes with the countersink
constexpr const char* NamesOfRoles[] = {"part", "hole", "pocket", "head"};
struct TDrawnShape : TFigure {
    TRole role;

    TDrawnShape(TRole part, bool round, double x, double y, double width, double height) : TFigure{round, x, y, width, height}, role(part) {}
    int layer() const { return role == Pocket ? PocketLayer : 0; }
    bool isCorner(double px, double py) const  // where a round cutter leaves some
    {
        return !isRound && std::hypot(std::abs(px - x) - width, std::abs(py - y) - height) < 1.4;
    }
    std::string name() const
    {
        char text[80];
        std::snprintf(text, sizeof text, "%s %s %g x %g at %g, %g", isRound ? "round" : "square", NamesOfRoles[role], 2 * width, 2 * height, x, y);
        return text;
    }
};

class TThinker {
public:
    explicit TThinker(unsigned seed) : random(seed)
    {
        PocketLayer = chance(50);
        if (PocketLayer == 0) tell("all in one layer");
        const bool isSmall = chance(50);
        drawn.push_back(isSmall ? TDrawnShape{Part, chance(20), 27, 50, 20, 22} : TDrawnShape{Part, false, 50, 50, 40, 28});
        const int holes = below(4), pockets = below(3);
        const bool areSunk = chance(30);
        for (int i = 0; i < holes + pockets && hasPlace(); i++) drawn.push_back(shapeAt(i >= holes ? Pocket : areSunk ? Head : Hole));
        const bool pocketsFirst = chance(30);
        if (pocketsFirst) millFirst(true);
        millFirst(false);
        if (!pocketsFirst) millFirst(true);
        if (chance(70)) steps.push_back(Output);
        for (int thoughts = 1 + below(3); thoughts > 0; thoughts--) think();
        goOut();
        picks.insert(picks.end(), 10, Countersink);
    }
    std::vector<TDrawnShape> drawn;
    std::vector<TStep> steps;
    std::string told;
    const char* answer = nullptr;              // to what the shapes are to be
    double thick = 3;
    std::vector<int> picks;

    double depthAt(double x, double y) const
    {
        double outside = 1e9;
        for (const auto& shape : drawn) {
            const double away = shape.beside(x, y);
            if (shape.role == Part) outside = std::min(outside, away);
            if (shape.role != Part && away < 0 && shape.isCorner(x, y)) return Any;
            if (shape.role == Head && away < 0) return std::hypot(x - shape.x, y - shape.y) < ScrewHole ? thick : Any;
            if (shape.role == Hole && away < 0) return away > -2 ? thick : Any;
            if (shape.role == Pocket && away < 0) return std::abs(away) < 0.3 ? Any : FlatMill.FEt;
        }
        return outside < 0 ? 0 : outside < 2 ? thick : outside < 3.2 ? Any : 0;
    }

private:
    std::mt19937 random;
    int places = 0, parts = 1;

    int below(int count) { return int(random() % unsigned(count)); }
    bool chance(int percent) { return below(100) < percent; }
    void tell(const std::string& words) { told += (told.empty() ? "" : "; ") + words; }
    bool hasPlace() const { return places < 4; }
    bool hasHeads() const { return std::ranges::any_of(drawn, [](const auto& shape) { return shape.role == Head; }); }
    TDrawnShape shapeAt(TRole role)
    {
        const auto& part = drawn.front();
        const double share = part.isRound ? 0.4 : 0.48, dx = part.width * share, dy = (part.isRound ? part.width : part.height) * share;
        const int place = places++;
        const double size = role == Head ? HeadWidth : role == Hole ? std::array{2.1, 3.0, 4.0, 5.0}[size_t(below(4))] : 3.5 + below(3);
        const bool isRound = role == Head || chance(role == Hole ? 70 : 40);
        return {role, isRound, part.x + (place % 2 ? dx : -dx), part.y + (place / 2 ? dy : -dy), size, isRound ? size : size * 0.9};
    }
    static std::string number(double value) { char text[20]; return std::snprintf(text, sizeof text, "%g", value), text; }
    void draw(const TDrawnShape& shape)
    {
        static std::vector<std::string> typed;             // steps hold no more than its place
        typed.reserve(1000);
        const auto at = [](double x, double y) { return number(x) + ' ' + number(y) + '\r'; };
        typed.push_back((shape.isRound ? at(shape.x, shape.y) + at(shape.x + shape.width, shape.y)
                                       : at(shape.x - shape.width, shape.y - shape.height) + at(shape.x + shape.width, shape.y + shape.height)) + '\x1B');
        steps.push_back({shape.isRound ? Circles : Rectangles, typed.back().c_str()});
    }
    void mill(int layer, const char* truth, int way)
    {
        steps.push_back(Then([this, truth] { answer = truth; return std::vector<TStep>{}; }));
        if (way > 0) steps.push_back(InLayer(layer));
        if (way == 2) steps.push_back(SelectAll);
        const char* tool = layer == PocketLayer && layer == 0 ? truth == Sunk ? "1\r" : truth == Opening ? "0\r" : nullptr : nullptr;
        steps.push_back({MillContour, tool});
        steps.push_back(Then([this] { answer = nullptr; return std::vector<TStep>{}; }));
    }
    void millFirst(bool pockets)
    {
        bool some = false;
        const int layer = pockets ? PocketLayer : 0;
        for (const auto& shape : drawn) {
            if ((shape.role == Pocket) != pockets) continue;
            if (!some) steps.push_back(InLayer(layer));
            some = true, draw(shape), tell(shape.name());
        }
        for (const auto& shape : drawn)
            if (shape.role == Head && !pockets) sink(shape);
        if (some) mill(layer, pockets ? Sunk : nullptr, below(2));
    }
    void select(const TDrawnShape& shape)
    {
        steps.push_back(AllIn(shape.layer(), shape));
        const auto isInner = [=](std::span<const TVectorRecord> element) {
            const auto [low, high] = VectorArrayExtents({element.begin(), element.end()});
            return high.x - low.x < 2 * shape.width - 0.1;
        };
        steps.push_back(Then([=] { ReturnFromSelection(PickElementsIf(ReadVectorFile(SelectionFile), isInner)); return std::vector<TStep>{}; }));
    }
    void sink(const TDrawnShape& head) { steps.insert(steps.end(), {AllIn(0, head), Holes, InLayer(0)}), picks.push_back(Countersink); }
    static TStep AllIn(int layer, const TDrawnShape& part)
    {
        return Then([=] {
            const float height = float(part.isRound ? part.width : part.height) + 0.1f, width = float(part.width) + 0.1f, x = float(part.x), y = float(part.y);
            ReturnSelectionToLayer();
            CurrentLayer = layer;
            TakeElementsInBox(LayerFileName(layer), {{KindBoxMin, x - width, y - height}, {KindBoxMax, x + width, y + height}}, 0);
            SetSelectionActive(SelectionHasRecords());
            return std::vector<TStep>{};
        });
    }
    bool thinkOfWholePart()                    // with all that lies in it
    {
        std::vector<TDrawnShape> all;
        std::ranges::copy_if(drawn, std::back_inserter(all), [](const auto& shape) { return shape.role == Part; });
        const auto part = all[size_t(below(int(all.size())))];
        const auto isIts = [&](const TDrawnShape& shape) { return part.beside(shape.x, shape.y) < 0; };
        const bool hasApart = PocketLayer > 0 && std::ranges::any_of(drawn, [&](const auto& shape) { return shape.role == Pocket && isIts(shape); });
        const int what = below(3);
        if ((what == 1 && hasApart) || (what == 2 && all.size() < 2)) return false;
        tell((what == 0 ? "THEN moved by 2, 1 the whole " : what == 1 ? "THEN turned the whole " : "THEN deleted the whole ") + part.name());
        const auto change = what == 0 ? TStep{MoveSelected, 2, "50 50\r2 1\r"} : what == 1 ? TStep{TurnSelected, 1, ""} : TStep{Delete};
        steps.insert(steps.end(), {AllIn(0, part), change});
        if (hasApart) steps.insert(steps.end(), {AllIn(PocketLayer, part), change});
        mill(0, nullptr, 1);
        if (hasApart) mill(PocketLayer, Sunk, 1);
        if (what == 2) std::erase_if(drawn, isIts);
        for (auto& shape : drawn) {
            if (what == 2 || !isIts(shape)) continue;
            const double dx = shape.x - part.x, dy = shape.y - part.y;
            if (what == 0) shape.x += 2, shape.y += 1;
            else shape.x = part.x - dy, shape.y = part.y + dx, places = 4;
            if (what == 1 && !shape.isRound) std::swap(shape.width, shape.height);
        }
        return true;
    }
    void think()
    {
        std::vector<size_t> inner;
        for (size_t i = 0; i < drawn.size(); i++)
            if (drawn[i].role != Part) inner.push_back(i);
        int layer = 0;
        bool isPart = false, isGone = false, isPocket = false;
        int toSink = -1;
        const int thought = below(13);
        if (thought >= 10 && thinkOfWholePart()) return;
        if (thought < 2 && hasPlace()) {
            drawn.push_back(shapeAt(thought == 1 ? Pocket : hasHeads() ? Head : Hole));
            const auto& shape = drawn.back();
            if (shape.role == Head) toSink = int(drawn.size()) - 1;
            layer = shape.layer(), isPocket = shape.role == Pocket;
            steps.push_back(InLayer(layer)), draw(shape), tell("THEN one more " + shape.name());
        } else if (thought < 6 && !inner.empty()) {
            const size_t which = inner[size_t(below(int(inner.size())))];
            auto& shape = drawn[which];
            layer = shape.layer(), isPocket = shape.role == Pocket;
            if (shape.role == Head) toSink = int(which);
            select(shape);
            if (thought == 3) {
                steps.push_back(Delete), tell("THEN deleted the " + shape.name());
                drawn.erase(drawn.begin() + which), isGone = true;
            } else if (thought == 4) {
                steps.push_back({MoveSelected, 2, "50 50\r2 1\r"}), tell("THEN moved by 2, 1 the " + shape.name());
                shape.x += 2, shape.y += 1;
            } else {
                steps.push_back(Delete), tell("THEN made larger by 1 the " + shape.name());
                shape.width += 0.5, shape.height += 0.5;
                draw(shape);
            }
        } else if (thought == 6) {
            auto& part = drawn.front();
            select(part);
            steps.push_back(Delete), tell("THEN made larger by 2 the " + part.name());
            part.width += 1, part.height += part.isRound ? 1 : 0;
            draw(part), isPart = true;
        } else if (thought == 7 && drawn.front().width == 20 && parts == 1) {
            drawn.push_back({Part, false, 76, 50, 16, 15}), parts++;
            steps.push_back(InLayer(0)), draw(drawn.back()), tell("THEN beside it a " + drawn.back().name()), isPart = true;
        } else if (thought == 8 && drawn.front().width == 20 && parts == 1) {
            constexpr int toTheRight = 1722;
            const double away = 2 * drawn.front().width + 6 * EndMill.FrS;
            tell("THEN copied"), parts++, isPart = true;
            const auto originals = drawn;
            for (auto shape : originals)
                if (shape.layer() == 0) shape.x += away, drawn.push_back(shape);
            picks.push_back(toTheRight);
            steps.insert(steps.end(), {InLayer(0), SelectAll, CopyMenu});
        } else if (hasHeads()) {
            return think();                    // the holes below them would need another depth, too
        } else {
            thick = thick == 3 ? 2.5 : 3;
            steps.insert(steps.end(), {InLayer(0), {LayerTool, thick == 3 ? "\r\r\r\r\r3\r" : "\r\r\r\r\r2.5\r"}});
            tell("THEN the board has " + number(thick) + " mm"), isPart = true;
        }
        if (!isGone && toSink >= 0) sink(drawn[size_t(toSink)]);
        const int way = below(4);
        constexpr const char* ways[] = {"milled at once", "milled without a selection", "all selected and milled", "put out, then milled"};
        tell(ways[way]);
        if (way == 3) steps.push_back(Output);
        mill(layer, isPart || isGone ? nullptr : isPocket ? Sunk : Opening, way == 3 ? 1 : way);
        if (chance(30)) steps.push_back(Output);
    }
    // What the output tells is done, up to twice.
    void goOut()
    {
        steps.push_back(Then([] { std::ranges::for_each(Programs(), DeleteFileIfThere); return std::vector<TStep>{}; }));
        steps.push_back(Output);
        const auto again = [this] {
            if (!Programs().empty()) return std::vector<TStep>{};
            tries++;
            std::vector<TStep> all;
            for (const auto& shape : drawn)
                if (shape.role == Head) all.insert(all.end(), {AllIn(0, shape), Holes});
            all.insert(all.end(), {InLayer(0), MillContour, InLayer(PocketLayer), MillContour, Output});
            return all;
        };
        steps.insert(steps.end(), {Then(again), Then(again)});
    }

public:
    int tries = 0;
};

bool IsSpoilt(unsigned seed, bool tellsAll)
{
    TNewcomer user;
    StoreToolRecord(0, EndMill), StoreToolRecord(1, FlatMill), StoreToolRecord(2, SinkMill);
    LetMachineTakeTools();
    TThinker job(seed);
    if (tellsAll) std::printf("thought %u: %s\n", seed, job.told.c_str()), std::fflush(stdout);
    user.answerOf = [&](std::string_view question) {
        constexpr int whatToMake = 7100, contoursAreGone = 7260;
        if (question.find(GetProgramText(contoursAreGone)) != question.npos && job.tries > 0) return Unmarked;
        return question.starts_with(GetProgramText(whatToMake)) ? job.answer : nullptr;
    };
    user.work(job.steps, job.picks);
    const auto program = ProgramOfJob();
    const auto fault = program.empty() ? "NO PROGRAM" : FaultOf(program, [&](double x, double y) { return job.depthAt(x, y); });
    const bool isSpoilt = TellFault(fault, "thought " + std::to_string(seed) + ": " + job.told, user.told, tellsAll);
    if (job.tries > 0 && (isSpoilt || tellsAll)) std::printf("  milled again %d times, as told\n", job.tries), std::fflush(stdout);
    return isSpoilt;
}

}  // namespace

TEST_CASE("a part with pockets and holes is cut as it is drawn after second thoughts") { TryJobs("VOXA_FIRST_THOUGHT", "VOXA_THOUGHTS", 12, IsSpoilt); }
