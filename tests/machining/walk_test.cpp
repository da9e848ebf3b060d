// Walks of a few ordinary steps through a drawing with groups, properties, texts, depths of its own and several tools, made from a seed.
// What the program for the machine then cuts is compared with that of another walk that has to come to the same: steps that change nothing
// are left out, and what has gone elsewhere is looked at from where it was drawn. So nobody has to say what a right program holds.
// VOXA_WALKS=20000 runs so many, VOXA_FIRST_WALK names the first seed. A walk that fails is told in words. Steps that are known to go
// wrong say so in their row and are left out, unless VOXA_KNOWN=1 asks for them.
#include "documents/drawing_export.h"
#include "documents/drawing_file.h"
#include "machining/inspection.h"
#include "machining/workshop.h"
#include "paths/hole_properties.h"
#include "post/writer.h"
#include "services/general_settings.h"
#include "services/whole_files.h"
#include "shell/parameter_defaults.h"
#include "store/text_store.h"
#include "tools/element_classes.h"

namespace {

using namespace Inspection;

constexpr double Reach = 20, Tolerance = 0.02, Beside = 0.1;     // of a part around its middle; in depth; an entry ramp begins so far beside its contour
std::vector<std::string> Boxes;               // that the user was shown

std::string Number(double value)
{
    char text[40];
    std::snprintf(text, sizeof text, "%g", std::round(value * 1000) / 1000 + 0.0);
    return text;
}
std::string Pair(double a, double b) { return Number(a) + ',' + Number(b); }

// --- what is cut, and where ------------------------------------------------------------------------

struct TPlace {                               // of a part that was drawn around 0, 0
    TPoint middle, alongX{1, 0}, alongY{0, 1};
    TPoint away(TPoint p) const { return {middle.x + p.x * alongX.x + p.y * alongY.x, middle.y + p.x * alongX.y + p.y * alongY.y, p.z}; }
    TPoint home(TPoint p) const
    {
        const double x = p.x - middle.x, y = p.y - middle.y;
        return {x * alongX.x + y * alongX.y, x * alongY.x + y * alongY.y, p.z};
    }
    template <class F>
    TPlace after(F map) const                 // of all that lies there
    {
        const TPoint origin = map(middle), x = map(away({1, 0})), y = map(away({0, 1}));
        return {origin, {x.x - origin.x, x.y - origin.y}, {y.x - origin.x, y.y - origin.y}};
    }
};

class TGroove {                               // the way of one tool over one part, in the order in which it is cut
public:
    void add(const TLine& line)
    {
        for (const auto& piece : InPieces(line, Step))
            if (const auto middle = Between(piece.a, piece.b, 0.5); middle.z - depthAt(middle) > bite) bite = middle.z - depthAt(middle);
        for (const auto& piece : InPieces(line, Step)) {
            squares[Key(piece.a, 0, 0)].push_back(piece);
            pieces.push_back(piece);
        }
    }
    double depthAt(TPoint p) const
    {
        double depth = 0;
        for (int i = 0; i < 9; i++)
            if (const auto square = squares.find(Key(p, i % 3 - 1, i / 3 - 1)); square != squares.end())
                for (const auto& line : square->second) depth = std::max(depth, depthBy(line, p));
        return depth;
    }
    std::string lacks(const TGroove& other) const          // empty: it is nowhere less deep
    {
        for (const auto& piece : other.pieces)
            for (const auto& p : {piece.a, Between(piece.a, piece.b, 0.5), piece.b})
                if (const double depth = depthAt(p); depth < p.z - Tolerance) return Pair(p.x, p.y) + " is cut " + Number(depth) + " deep, not " + Number(p.z);
        return {};
    }
    double bite = 0;                          // the most it went down at once

private:
    static constexpr double Step = 1;
    static long Key(TPoint p, int right, int up) { return long(std::floor(p.x / Step) + right) * 100'000L + long(std::floor(p.y / Step) + up); }
    static double depthBy(const TLine& line, TPoint p)
    {
        const double dx = line.b.x - line.a.x, dy = line.b.y - line.a.y, square = dx * dx + dy * dy;
        const double t = square > 0 ? ((p.x - line.a.x) * dx + (p.y - line.a.y) * dy) / square : 0, slack = square > 0 ? Beside / std::sqrt(square) : 0;
        if (t < -slack || t > 1 + slack) return 0;
        const auto foot = Between(line.a, line.b, std::clamp(t, 0.0, 1.0));
        return Apart(foot, p) > Beside ? 0 : square > 0 ? foot.z : std::max(line.a.z, line.b.z);
    }
    std::unordered_map<long, std::vector<TLine>> squares;
    std::vector<TLine> pieces;
};

// --- a walk ----------------------------------------------------------------------------------------

struct TPart {
    std::string words;
    TVectorArray records;                     // around 0, 0
    int layer = 0;
    bool closed = true;
};

enum TEffect { ChangesNothing, GoesElsewhere, ChangesCuts };

struct TWalker;
struct TStep;
struct TStepKind {
    const char* words;                        // %1: the parts, %2 and %3: the values
    TEffect effect;
    void (TWalker::*run)(const TStep& step);
    const char* known = nullptr;              // the fault because of which it is left out until that is mended
};
struct TStep {
    const TStepKind* kind = nullptr;
    std::vector<size_t> parts;
    double a = 0, b = 0;
};

struct TCuts {
    std::map<std::tuple<size_t, size_t, int>, TGroove> grooves;      // by part, copy and tool
    std::string strays;
};

struct TWalker : TMachinist {
    static constexpr int OtherLayer = 3;
    std::vector<TPart> parts;
    std::vector<std::vector<TPlace>> places;  // of each part: more than one after copies
    TGeneralSettings general;

    TWalker()                                 // on a small screen, as it is painted after every step
    {
        Script::Start(700, 500);
        ScreenMaxX = 699, ScreenMaxY = 499, SidePanelX = 600;
        WorkRight = WorkLeft + 300, WorkBottom = WorkTop + 200;
    }

    // --- the user's hands ---
    void command(int number, const std::string& steps)
    {
        PutParam(GeneralBlock, general);
        MouseButtons = MouseNone;
        CursorX = CursorY = 100;
        Plan(steps);
        RunCommand(number);
        REQUIRE(Script::Done());
    }
    static void chooseAtMouse(int entry)      // where most menus open for a selection
    {
        MouseX = MouseY = 100;
        Script::Call([=] { CursorX = MouseX, CursorY = MouseY; });
        PickFromMenu(entry, 32);
    }
    void look(TPoint at) { ZoomToExtents({{KindBoxMin, float(at.x - Reach), float(at.y - Reach)}, {KindBoxMax, float(at.x + Reach), float(at.y + Reach)}}); }
    std::string at(size_t part, TPoint p) { return '@' + Pair(places[part][0].away(p).x, places[part][0].away(p).y); }
    void select(const std::vector<size_t>& chosen)
    {
        ReturnSelectionToLayer();
        CurrentLayer = parts[chosen[0]].layer;
        for (const size_t part : chosen)
            for (const auto& [middle, x, y] : places[part])
                TakeElementsInBox(CurrentLayerFile(), {{KindBoxMin, float(middle.x - Reach), float(middle.y - Reach)},
                                                       {KindBoxMax, float(middle.x + Reach), float(middle.y + Reach)}}, 0);
        UpdateCurrentLayerCount();
    }
    template <class F>
    void moved(const TStep& step, F map)
    {
        for (const size_t part : step.parts)
            for (auto& place : places[part]) place = place.after(map);
    }

    // --- steps ---
    void selectAndReturn(const TStep& step) { select(step.parts), command(410, ""); }
    void group(const TStep& step) { select(step.parts), command(45, "#12"); }
    void groupAndUngroup(const TStep& step) { group(step), command(45, "#13"); }
    void saveAndOpen(const TStep&)
    {
        REQUIRE(WriteSldFile("WALK.SLD", SldWholeDrawing));
        REQUIRE(LoadDrawingFile("WALK.SLD"));
    }
    void cutAndPaste(const TStep& step) { select(step.parts), command(414, ""), command(416, ""); }
    void deleteCopy(const TStep& step) { select(step.parts), command(415, ""), command(410, ""), command(416, ""), command(69, ""); }
    void reverse(const TStep& step) { select(step.parts), command(55, ""); }
    void moveAway(const TStep& step)
    {
        select(step.parts), chooseAtMouse(2), command(67, "0,0 " + Pair(step.a, step.b));
        moved(step, [&](TPoint p) { return TPoint{p.x + step.a, p.y + step.b}; });
    }

    // --- the drawing ---
    void draw(const std::vector<TPart>& drawing)
    {
        parts = drawing, places.clear();
        ClearSelection(), FreeUndoStores();
        std::map<int, TVectorArray> layers{{0, {}}, {OtherLayer, {}}, {Target, {}}};
        for (size_t i = 0; i < parts.size(); i++) {
            const TPlace place{{30 + 50.0 * double(i % 3), 30 + 50.0 * double(i / 3)}};
            places.push_back({place});
            auto& layer = layers[parts[i].layer];
            layer = layer + Moved(parts[i].records, 0, place.middle.x, place.middle.y);
        }
        for (const auto& [layer, records] : layers) WriteVectorFile(LayerFileName(layer), records);
        CountAllLayers();
        CurrentLayer = 0;
        ZoomToExtents(PlateExtents);          // where everything is small, and soon painted
    }

    // --- the program ---
    TCuts cuts()
    {
        WriteVectorFile("Job.TMP", {});
        WriteLayersForExport("Job.TMP", {0, OtherLayer, Target}, true);
        ErrorCode = 0;
        TCuts all;
        if (PointsOf(ReadVectorFile("Job.TMP")).empty()) return all;
        WriteDinIsoProgram("Job.TMP", "JOB.TXT", "JOB", NcStoredFile, 0);
        for (const auto& [tool, lines] : CutsOfProgram(ReadWholeFile("JOB.TXT")))
            for (const auto& line : lines) addCut(all, tool, line);
        return all;
    }
    void addCut(TCuts& all, int tool, const TLine& line) const
    {
        const auto middle = Between(line.a, line.b, 0.5);
        for (size_t part = 0; part < places.size(); part++)
            for (size_t copy = 0; copy < places[part].size(); copy++)
                if (const auto& place = places[part][copy]; Apart(place.middle, middle) < 1.4 * Reach)
                    return all.grooves[{part, copy, tool}].add({place.home(line.a), place.home(line.b)});
        all.strays = "a cut at " + Pair(middle.x, middle.y) + ", where nothing lies";
    }
};

constexpr TStepKind Kinds[] = {
    {"%1 selected, and let go again", ChangesNothing, &TWalker::selectAndReturn},
    {"%1 selected, \"Group\", \"Ungroup\"", ChangesNothing, &TWalker::groupAndUngroup, "only the first shape keeps its property"},
    {"%1 selected, \"Group\"", ChangesNothing, &TWalker::group, "groups are cut on their line"},
    {"drawing saved and opened", ChangesNothing, &TWalker::saveAndOpen},
    {"%1 selected, \"Cut\", \"Paste\"", ChangesNothing, &TWalker::cutAndPaste},
    {"%1 selected, \"Copy to clipboard\", \"Deselect\", \"Paste\", \"Delete\"", ChangesNothing, &TWalker::deleteCopy},
    {"%1 selected, \"Reverse direction\"", ChangesNothing, &TWalker::reverse},
    {"%1 selected, \"Move\" by %2, %3", GoesElsewhere, &TWalker::moveAway},
};

// --- walks from seeds ------------------------------------------------------------------------------

struct TWalk {
    std::mt19937 random;
    std::vector<TPart> parts;
    std::vector<TStep> steps;

    int below(int count) { return int(random() % unsigned(count)); }
    bool chance(int percent) { return below(100) < percent; }
    double between(double low, double high) { return low + (high - low) * below(101) / 100; }

    static TVectorArray Grouped(TVectorArray shapes)
    {
        JoinToGroup(shapes);
        return shapes;
    }
    TPart part()
    {
        const double w = between(7, 14), h = between(5, 12);
        const auto box = Rectangle(-w, -h, w, h), hole = Rectangle(-2, -2.5, 3, 2.5);
        switch (below(8)) {
        case 0: return {"a circle", AroundCentre(36, [=](double) { return w; })};
        case 1: return {"a star", Star(random, 7, 8, 14)};
        case 2: return {"a line of three points", {{KindContour, float(-w), float(-h)}, {KindPoint, 0, float(h)}, {KindPoint, float(w), 0}}, 0, false};
        case 3: return {"a line engraved 0.4 deep", {{KindContour, float(-w), 0}, {KindLine, float(-w), 0, 0.4f}, {KindLine, 0, float(h), 0.4f}, {KindLine, float(w), 0, 0.4f}}, 0, false};
        case 4: return {"a frame with a hole, grouped", Grouped(box + hole)};
        case 5: return {"a frame with a hole", hole + box};
        default: return {"a rectangle", box};
        }
    }
    void mark(TPart& part)
    {
        constexpr struct { const char* words; int mark; } marks[] = {{"\"Cut out inside\"", MarkInside}, {"\"Cut out outside\"", MarkOutside}, {"\"as path\"", MarkAsPath}};
        if (!part.closed || chance(40)) return;
        const auto& chosen = marks[below(3)];
        for (auto& r : part.records)
            if (r.kind == KindContour) r.z = float(chosen.mark);
        part.words += std::string(", ") + chosen.words;
    }
    const TStepKind& kind()
    {
        const auto& chosen = Kinds[below(int(std::size(Kinds)))];
        return chosen.known && !std::getenv("VOXA_KNOWN") ? kind() : chosen;
    }
    explicit TWalk(unsigned seed) : random(seed)
    {
        for (int i = 0; i < 4; i++) {
            parts.push_back(part());
            mark(parts.back());
            parts.back().layer = i < 2 ? 0 : TWalker::OtherLayer;
            parts.back().words += " in layer " + std::to_string(parts.back().layer);
        }
        for (int i = 0; i < 2; i++) {
            TStep step{.kind = &kind(), .a = 200.0 * i + 200, .b = 200.0 * below(3)};
            const size_t first = chance(50) ? 0 : 2;
            const int which = below(3);
            if (which != 1) step.parts.push_back(first);
            if (which != 0) step.parts.push_back(first + 1);
            steps.push_back(step);
        }
    }
    std::string told() const
    {
        std::string text;
        for (size_t i = 0; i < parts.size(); i++) text += "\n  part " + std::to_string(i) + ": " + parts[i].words;
        for (const auto& step : steps) {
            std::string words = step.kind->words, chosen;
            for (const size_t part : step.parts) chosen += (chosen.empty() ? "part " : " and ") + std::to_string(part);
            const auto fill = [&](const char* mark, const std::string& value) {
                if (const auto place = words.find(mark); place != std::string::npos) words.replace(place, 2, value);
            };
            fill("%1", chosen), fill("%2", Number(step.a)), fill("%3", Number(step.b));
            text += "\n  - " + words;
        }
        return text;
    }
};

TCuts CutsAfter(TWalker& user, const TWalk& walk, TEffect least)
{
    SetAllParamDefaults();
    ResetDinIsoSettings();
    user.general = GetParam<TGeneralSettings>(GeneralBlock);
    user.general.ArcTolerance = 0;
    PutParam(GeneralBlock, user.general);
    StoreToolRecord(0, {.FEt = 3, .FrS = 1, .SnR = 1, .WSt = 1, .STi = 1});
    StoreToolRecord(TWalker::OtherLayer, {.FEt = 1.5, .FrS = 0.5, .SnR = 0.5, .WSt = 2, .STi = 1});
    PlateExtents = {{KindBoxMin, -2000, -2000}, {KindBoxMax, 2000, 2000}};
    user.draw(walk.parts);
    for (const auto& step : walk.steps)
        if (step.kind->effect >= least) (user.*step.kind->run)(step);
    return user.cuts();
}

std::string Difference(const TCuts& wanted, const TCuts& found)
{
    if (!found.strays.empty()) return found.strays;
    for (const auto& [key, groove] : wanted.grooves) {
        const auto& [part, copy, tool] = key;
        const auto name = "part " + std::to_string(part) + ", tool " + std::to_string(tool) + ": ";
        const auto other = found.grooves.find(key);
        if (other == found.grooves.end()) return name + "isn't cut";
        if (const auto lack = other->second.lacks(groove); !lack.empty()) return name + lack;
        if (const auto lack = groove.lacks(other->second); !lack.empty()) return name + "without the steps " + lack;
        if (other->second.bite > groove.bite + Tolerance) return name + "goes down by " + Number(other->second.bite) + " at once, not " + Number(groove.bite);
    }
    if (found.grooves.size() > wanted.grooves.size()) return "something else is cut";
    return {};
}

unsigned FromEnvironment(const char* name, unsigned otherwise) { return std::getenv(name) ? unsigned(std::atol(std::getenv(name))) : otherwise; }

}  // namespace

TEST_CASE_FIXTURE(TWalker, "a few steps that change nothing leave what is cut as it is")
{
    const unsigned first = FromEnvironment("VOXA_FIRST_WALK", 0), count = FromEnvironment("VOXA_WALKS", 48);
    int told = 0;
    for (unsigned seed = first; seed < first + count; seed++) {
        const TWalk walk(seed);
        Boxes.clear();
        Script::AcceptAllBoxes(Boxes);
        const auto wanted = CutsAfter(*this, walk, ChangesCuts), found = CutsAfter(*this, walk, ChangesNothing);
        std::string said;
        for (const auto& box : Boxes) said += "\n  > " + box;
        INFO("seed " << seed << walk.told() << said);
        const auto difference = Difference(wanted, found);
        if (std::ranges::count(Boxes, "Esc") < std::ssize(Boxes)) told += difference != "";
        else CHECK(difference == "");
    }
    MESSAGE(std::to_string(count), " walks, ", std::to_string(told), " came to something else, and the user was told");
}
