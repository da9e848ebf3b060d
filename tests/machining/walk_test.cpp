// Walks of two or three ordinary steps through a drawing with groups, properties, a text, depths of its own and several tools, made from
// a seed. The program for the machine is compared with that of another walk that has to come to the same, so nobody has to say what a
// right program holds: steps that change nothing are left out, what has gone elsewhere is looked at from where it was drawn, and in every
// other walk one part goes alone. A walk that fails is told in words.
// VOXA_WALKS=20000 runs so many, VOXA_FIRST_WALK names the first seed. Steps that are known to go wrong say so in their row and are left
// out, unless VOXA_KNOWN=1 asks for them.
#include "machining/walker.h"
#include "paths/hole_properties.h"

enum TEffect { ChangesNothing, GoesElsewhere, ChangesCuts };

struct TStepKind {
    const char* words;                        // %1: the parts, %2 and %3: the values, %4: the entry
    TEffect effect;
    void (TWalker::*run)(const TStep& step);
    int traits = 0;
    const char* known = nullptr;              // the fault because of which it is left out until that is mended,
    int knownAfter = 0;                       // or only behind steps with such traits
};

namespace {

enum TTraits {
    OnePart = 1, ClickedPart = 2 | OnePart, WholeLayer = 4,       // what it is done to
    NeedsClosed = 8, NeedsPaths = 16, ComesFirst = 32,
    TurnsContours = 64, GoesByStart = 128,    // the second comes out otherwise after the first
    NeedsDrawn = 32768,                       // a contour as it was drawn, no path and without a lead-in
    MakesPaths = 256, MakesPasses = 512, LeavesOpen = 1024, LeavesCopies = 2048, Deletes = 4096, Reorders = 8192, LeavesTexts = 16384,
};

constexpr TStepKind Kinds[] = {
    {"%1 selected, and let go again", ChangesNothing, &TWalker::selectAndReturn},
    {"one shape of %1 clicked, and let go again", ChangesNothing, &TWalker::clickAndReturn, ClickedPart},
    {"%1 selected, \"Group\", \"Ungroup\"", ChangesNothing, &TWalker::groupAndUngroup},
    {"%1 selected, \"Group\"", ChangesNothing, &TWalker::group, ClickedPart},
    {"%1 selected, \"Cut\", \"Paste\"", ChangesNothing, &TWalker::cutAndPaste},
    {"%1 selected, \"Copy to clipboard\", \"Deselect\", \"Paste\", \"Delete\"", ChangesNothing, &TWalker::deleteCopy},
    {"%1 selected, \"Copy to clipboard\"; the others in a new drawing; \"Paste\"", ChangesNothing, &TWalker::copyElsewhere, ComesFirst},
    {"%1 selected, \"Cut\"; the others in a new drawing; \"Paste\"", ChangesNothing, &TWalker::cutElsewhere, ComesFirst},
    {"%1 selected, \"Save selection\", \"Delete\", \"Insert file\"", ChangesNothing, &TWalker::saveAndInsert},
    {"%1 selected, \"Move to layer\" 9, and back", ChangesNothing, &TWalker::layerAndBack},
    {"%1 selected, \"Delete\", \"Undo\"", ChangesNothing, &TWalker::deleteAndUndo},
    {"%1 selected, \"Move\", \"Undo\"", ChangesNothing, &TWalker::moveAndUndo},
    {"%1 selected, \"Reverse direction\"", ChangesNothing, &TWalker::reverse, TurnsContours},
    {"%1 selected, \"Split at crossings\"", ChangesNothing, &TWalker::splitAtCrossings, NeedsClosed},
    {"drawing saved and opened", ChangesNothing, &TWalker::saveAndOpen},
    {"\"Set start point\" of %1", ChangesNothing, &TWalker::startElsewhere, ClickedPart | NeedsClosed | TurnsContours},
    {"\"Insert point\" on %1", ChangesNothing, &TWalker::insertPoint, ClickedPart | NeedsClosed},
    {"\"Split at point\" and \"Join ends\" at corner %4 of %1", ChangesNothing, &TWalker::splitAndJoin, ClickedPart | NeedsClosed | NeedsDrawn},
    {"\"Delete line\" and \"Close gap\" at a side of %1", ChangesNothing, &TWalker::closeGap, ClickedPart | NeedsClosed | NeedsDrawn},
    {"\"Round corner\" and \"Sharpen corner\" at corner %4 of %1", ChangesNothing, &TWalker::roundAndSharpen, ClickedPart | NeedsClosed | NeedsDrawn},
    {"\"Move point\" and back at corner %4 of %1", ChangesNothing, &TWalker::movePointAndBack, ClickedPart | NeedsClosed | NeedsDrawn},
    {"\"Layer tool\" of %1 deeper by 1, and as before", ChangesNothing, &TWalker::deeperToolAndBack, WholeLayer | NeedsDrawn},
    {"%1 selected, \"Depth passes\" of 1", ChangesNothing, &TWalker::selectionInPasses, MakesPasses},
    {"\"Order\" in the layer of %1, entry %4", ChangesNothing, &TWalker::order, WholeLayer | Reorders},
    {"\"Order\" in the layer of %1, from inside to outside", ChangesNothing, &TWalker::orderInsideOut, WholeLayer},
    {"\"Join paths\" in the layer of %1", ChangesNothing, &TWalker::join, WholeLayer | NeedsClosed | TurnsContours},
    {"\"Repair contours\" in the layer of %1", ChangesNothing, &TWalker::repair, WholeLayer | NeedsClosed | TurnsContours},
    {"\"Optimise paths\" in the layer of %1", ChangesNothing, &TWalker::optimise, WholeLayer | NeedsClosed},
    {"\"Depth passes\" of 1 in the layer of %1", ChangesNothing, &TWalker::passes, WholeLayer | MakesPasses},
    {"\"Path list\" of the layer of %1, first path, \"Edit\"", ChangesNothing, &TWalker::editPath, WholeLayer | NeedsPaths},
    {"\"Path list\" of the layer of %1, first path, \"Depth passes\", \"Remove passes\"", ChangesNothing, &TWalker::passesAndBack, WholeLayer | NeedsPaths},

    {"%1 selected, \"Move\" by %2, %3", GoesElsewhere, &TWalker::moveAway},
    {"%1 selected, \"Copy\" by %2, %3", GoesElsewhere, &TWalker::copy, LeavesCopies},
    {"%1 selected, \"Rotate\" by 30 degrees about a far point", GoesElsewhere, &TWalker::turn},
    {"%1 selected, \"Mirror\" at the upright line x = %2", GoesElsewhere, &TWalker::mirror, TurnsContours},
    {"\"Change layout\", moved by %2, -%3", GoesElsewhere, &TWalker::moveLayout},
    {"\"Change layout\", turned by 90 degrees", GoesElsewhere, &TWalker::turnLayout, LeavesTexts},
    {"\"Change layout\", mirrored", GoesElsewhere, &TWalker::mirrorLayout, TurnsContours | LeavesTexts},

    {"%1 selected, \"Machining type\", entry %4", ChangesCuts, &TWalker::setProperty, NeedsClosed | TurnsContours},
    {"%1 selected, \"Delete\"", ChangesCuts, &TWalker::remove, Deletes},
    {"each shape of %1 clicked, \"Delete\"", ChangesCuts, &TWalker::removeByClicks, ClickedPart | Deletes},
    {"\"Holding tabs\" on all contours in the layer of %1", ChangesCuts, &TWalker::tabs, WholeLayer | GoesByStart},
    {"\"Holding tabs\", clicked on %1", ChangesCuts, &TWalker::tabAtPoint, ClickedPart | NeedsClosed | GoesByStart},
    {"\"Lead-in, lead-out\" %4, clicked on %1", ChangesCuts, &TWalker::leadIn, ClickedPart | NeedsClosed | GoesByStart | LeavesOpen},
    {"%1 selected, \"Mill contour\", side %4", ChangesCuts, &TWalker::mill, NeedsClosed | MakesPaths | TurnsContours},
    {"\"Mill layer\" of %1, side %4, and then deleted", ChangesCuts, &TWalker::millLayer,
     WholeLayer | NeedsClosed | NeedsDrawn | MakesPaths | TurnsContours | LeavesTexts},
    {"%1 selected, \"Pocket, hole\", entry %4, and then deleted", ChangesCuts, &TWalker::cutOutPath,
     OnePart | NeedsClosed | MakesPaths | MakesPasses | TurnsContours},
};

struct TWalk {
    std::mt19937 random;
    std::vector<TPart> parts;
    std::vector<TStep> steps;

    int below(int count) { return int(random() % unsigned(count)); }
    bool chance(int percent) { return below(100) < percent; }
    float between(int low, int high) { return float(low + (high - low) * below(101) / 100.0); }

    // --- the drawing ---
    static TVectorArray Grouped(TVectorArray shapes)
    {
        JoinToGroup(shapes);
        return shapes;
    }
    TPart part()
    {
        const float w = between(7, 14), h = between(5, 12);
        const auto box = Rectangle(-w, -h, w, h), hole = Rectangle(-2, -2.5, 3, 2.5);
        switch (below(9)) {
        case 0: return {.words = "a circle", .records = AroundCentre(36, [=](double) { return w; })};
        case 1: return {.words = "a star", .records = Star(random, 7, 8, 14)};
        case 2: return {.words = "a line of three points", .records = {{KindContour, -w, -h}, {KindPoint, 0, h}, {KindPoint, w, 0}}, .closed = false};
        case 3: return {.words = "a line engraved 0.4 deep",
                        .records = {{KindContour, -w, 0}, {KindLine, -w, 0, 0.4f}, {KindLine, 0, h, 0.4f}, {KindLine, w, 0, 0.4f}}, .closed = false};
        case 4: return {.words = "a frame with a hole, grouped", .records = Grouped(box + hole), .holed = true};
        case 5: return {.words = "a frame with a hole", .records = hole + box, .holed = true};
        case 6: return {.words = "a hole", .records = {{KindContour, 0, 0}, {KindPoint, 0, 0}}, .closed = false,
                        .object = "BOHRUN", .values = Number(2 + below(4))};
        default: return {.words = "a rectangle", .records = box};
        }
    }
    void mark(TPart& part)
    {
        constexpr struct { const char* words; int mark; } marks[] = {{"\"Cut out inside\"", MarkInside}, {"\"Cut out outside\"", MarkOutside},
                                                                     {"\"as path\"", MarkAsPath}, {"\"Pocket\"", NoMark}};
        if (!part.closed || chance(40)) return;
        const auto& chosen = marks[below(4)];
        if (chosen.mark == NoMark) part.object = "TASCHE", part.cleared = true;
        for (auto& r : part.records)
            if (r.kind == KindContour) r.z = float(chosen.mark);
        part.words += std::string(", ") + chosen.words;
    }

    // --- the steps ---
    bool fits(const TStep& step, int before) const
    {
        const auto [words, effect, run, traits, known, knownAfter] = *step.kind;
        const auto made = [&](const TStep& other) { return other.kind->traits & MakesPaths && std::ranges::count(other.parts, step.parts[0]) > 0; };
        if (known && (knownAfter == 0 || before & knownAfter) && !std::getenv("VOXA_KNOWN")) return false;
        if ((traits & ClickedPart) == ClickedPart && before & LeavesCopies) return false;
        if ((traits & ComesFirst && !steps.empty()) || (traits & GoesByStart && before & TurnsContours)) return false;
        if (traits & NeedsDrawn && before & (LeavesOpen | MakesPaths)) return false;
        if (traits & NeedsPaths && std::ranges::none_of(steps, made)) return false;
        return !(traits & NeedsClosed) || std::ranges::all_of(step.parts, [&](size_t part) { return parts[part].closed; });
    }
    TStep step(const std::vector<size_t>& layer, int before)
    {
        TStep next{.a = 200 + 200 * double(steps.size()), .b = 200.0 * below(3), .entry = 1 + below(4)};
        do {
            next.kind = &Kinds[below(int(std::size(Kinds)))];
            next.parts = layer;
            const bool one = next.kind->traits & OnePart || (!(next.kind->traits & WholeLayer) && chance(60));
            if (one) next.parts = {layer[size_t(below(int(layer.size())))]};
        } while (!fits(next, before));
        return next;
    }
    explicit TWalk(unsigned seed) : random(seed)
    {
        for (int i = 0; i < 4; i++) {
            parts.push_back(part());
            mark(parts.back());
            parts.back().layer = i < 2 ? 0 : TWalker::OtherLayer;
        }
        std::vector<std::vector<size_t>> layers{{0, 1}, {2, 3}};
        size_t place = 0;
        int before = 0;
        for (int count = 2 + below(2); count > 0 && !layers.empty(); count--) {
            if (steps.empty() || place >= layers.size() || chance(30)) place = size_t(below(int(layers.size())));      // most steps follow each other
            steps.push_back(step(layers[place], before));
            const auto& last = steps.back();
            before |= last.kind->traits;
            if (last.kind->traits & (Deletes | MakesPaths))
                for (const size_t part : last.parts) std::erase(layers[place], part);
            if (last.kind->traits & MakesPaths) layers.push_back(last.parts);
            std::erase_if(layers, [](const auto& left) { return left.empty(); });
        }
        if (!(before & LeavesTexts)) parts.push_back({.words = "AB", .layer = TWalker::OtherLayer, .closed = false});
    }
    std::string told() const
    {
        std::string text;
        for (size_t i = 0; i < parts.size(); i++)
            text += "\n  part " + std::to_string(i) + ": " + parts[i].words + " in layer " + std::to_string(parts[i].layer);
        for (const auto& step : steps) {
            std::string words = step.kind->words, chosen;
            for (const size_t part : step.parts) chosen += (chosen.empty() ? "part " : " and ") + std::to_string(part);
            const auto fill = [&](const char* mark, const std::string& value) {
                if (const auto place = words.find(mark); place != std::string::npos) words.replace(place, 2, value);
            };
            fill("%1", chosen), fill("%2", Number(step.a)), fill("%3", Number(step.b)), fill("%4", std::to_string(step.entry));
            text += "\n  - " + words;
        }
        return text;
    }
    // The same steps with one part, as if there were no others.
    TWalk alone(size_t part) const
    {
        auto walk = *this;
        for (auto& other : walk.parts) other.drawn = &other == &walk.parts[part];
        std::erase_if(walk.steps, [&](const TStep& step) { return std::ranges::count(step.parts, part) == 0; });
        for (auto& step : walk.steps) step.parts = {part};
        return walk;
    }
};

TCuts CutsAfter(TWalker& user, const TWalk& walk, TEffect least = ChangesNothing)
{
    user.beginAnew();
    user.draw(walk.parts);
    for (const auto& step : walk.steps)
        if (step.kind->effect >= least) (user.*step.kind->run)(step);
    return user.cuts();
}

std::string Difference(const TGroove& wanted, const TGroove& found, bool holeFirst)
{
    constexpr double tolerance = 0.02;
    const auto endsInHole = [](const TGroove& groove) { return std::abs(groove.end().x) < 5 && std::abs(groove.end().y) < 3.75; };
    const auto deep = [](const TGroove& groove, TPoint p) { return Number(groove.depthAt(p)) + " deep"; };
    if (const auto p = wanted.whereDeeper(found, tolerance)) return Pair(p->x, p->y) + " is cut " + deep(found, *p) + ", not " + Number(p->z);
    if (const auto p = found.whereDeeper(wanted, tolerance)) return Pair(p->x, p->y) + " is cut " + Number(p->z) + " deep, not " + deep(wanted, *p);
    if (holeFirst && !endsInHole(wanted) && endsInHole(found)) return "comes loose before its hole is cut";
    if (found.bite > wanted.bite + tolerance) return "the tool goes down by " + Number(found.bite) + " at once, not " + Number(wanted.bite);
    return {};
}

// Every copy is cut as the part itself was.
std::string Difference(const TCuts& wanted, const TCuts& found, const TWalk& walk)
{
    const bool sameOrder = std::ranges::none_of(walk.steps, [](const TStep& step) { return step.kind->traits & Reorders; });
    if (found.undecided || !found.strays.empty()) return found.strays;
    size_t count = 0;
    for (const auto& [key, groove] : wanted.grooves) {
        const auto [part, first, tool] = key;
        for (size_t copy = 0; first == 0 && copy < found.copies[part]; copy++, count++) {
            const auto other = found.grooves.find({part, copy, tool});
            const auto difference = other == found.grooves.end() ? "isn't cut" : Difference(groove, other->second, sameOrder && walk.parts[part].holed);
            if (difference.empty()) continue;
            return "part " + std::to_string(part) + (copy > 0 ? " (a copy)" : "") + ", tool " + std::to_string(tool) + ": " + difference;
        }
    }
    return found.grooves.size() > count ? "something else is cut" : "";
}

unsigned FromEnvironment(const char* name, unsigned otherwise) { return std::getenv(name) ? unsigned(std::atol(std::getenv(name))) : otherwise; }

}  // namespace

TEST_CASE_FIXTURE(TWalker, "a few steps leave what is cut as it has to be")
{
    const unsigned first = FromEnvironment("VOXA_FIRST_WALK", 0), count = FromEnvironment("VOXA_WALKS", 48);
    int told = 0;
    for (unsigned seed = first; seed < first + count; seed++) {
        const TWalk walk(seed);
        const size_t part = seed / 2 % walk.parts.size();
        const bool alone = seed % 2 == 1;
        INFO("seed " << seed << walk.told() << (alone ? "\n  and part " + std::to_string(part) + " as if it were alone" : ""));
        boxes.clear();
        auto wanted = alone ? CutsAfter(*this, walk.alone(part)) : CutsAfter(*this, walk, ChangesCuts), found = CutsAfter(*this, walk);
        if (alone)
            for (auto* cuts : {&wanted, &found}) std::erase_if(cuts->grooves, [&](const auto& groove) { return std::get<0>(groove.first) != part; });
        std::string said;
        for (const auto& box : boxes) said += "  > " + box + '\n';
        INFO(said);
        const auto difference = Difference(wanted, found, walk);
        if (wasTold() || (alone && wasAsked())) told += !difference.empty();
        else CHECK(difference == "");
    }
    MESSAGE(std::to_string(count), " walks, ", std::to_string(told), " came to something else, and the user was told");
}
