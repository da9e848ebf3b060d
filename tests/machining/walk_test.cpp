// Walks of a few ordinary steps through a drawing with groups, properties, texts, depths of its own and several tools, made from a seed.
// What the program for the machine then cuts is compared with that of another walk that has to come to the same: steps that change nothing
// are left out, and what has gone elsewhere is looked at from where it was drawn. So nobody has to say what a right program holds.
// VOXA_WALKS=20000 runs so many, VOXA_FIRST_WALK names the first seed. A walk that fails is told in words. Steps that are known to go
// wrong say so in their row and are left out, unless VOXA_KNOWN=1 asks for them.
#include "documents/drawing_export.h"
#include "documents/drawing_file.h"
#include "documents/new_drawing.h"
#include "machining/approach_moves.h"
#include "machining/holding_tabs.h"
#include "machining/inspection.h"
#include "machining/workshop.h"
#include "paths/hole_properties.h"
#include "post/writer.h"
#include "services/general_settings.h"
#include "platform/files.h"
#include "services/whole_files.h"
#include "shell/parameter_defaults.h"
#include "store/extents.h"
#include "store/layer_choice.h"
#include "store/text_store.h"
#include "tools/element_classes.h"

namespace {

using namespace Inspection;

constexpr double Reach = 20, Tolerance = 0.02;            // of a part around its middle; in depth
constexpr double Beside = 0.1, Cleared = 1;               // an entry ramp begins so far beside its contour; the paths of a pocket lie elsewhere when it is turned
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
    explicit TGroove(double widthOfDoubt) : beside(widthOfDoubt) {}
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
    double depthBy(const TLine& line, TPoint p) const
    {
        const double dx = line.b.x - line.a.x, dy = line.b.y - line.a.y, square = dx * dx + dy * dy;
        const double t = square > 0 ? ((p.x - line.a.x) * dx + (p.y - line.a.y) * dy) / square : 0, slack = square > 0 ? beside / std::sqrt(square) : 0;
        if (t < -slack || t > 1 + slack) return 0;
        const auto foot = Between(line.a, line.b, std::clamp(t, 0.0, 1.0));
        return Apart(foot, p) > beside ? 0 : square > 0 ? foot.z : std::max(line.a.z, line.b.z);
    }
    double beside;
    std::unordered_map<long, std::vector<TLine>> squares;
    std::vector<TLine> pieces;
};

// --- a walk ----------------------------------------------------------------------------------------

struct TPart {
    std::string words;
    TVectorArray records;                     // around 0, 0
    int layer = 0;
    bool closed = true;
    bool cleared = false;                     // all of it: the ways differ with the contour's direction
    std::string object, values;               // its property line, when it has one
    bool drawn = true;
};

enum TEffect { ChangesNothing, GoesElsewhere, ChangesCuts };
enum TTraits {
    OnePart = 1, NeedsClosed = 2, WholeLayer = 64,
    TurnsContours = 4, GoesByStart = 8,       // the second comes out otherwise after the first
    MakesPaths = 16, Deletes = 32, LeavesCopies = 128, PicksOne = 256 | OnePart,
    ComesFirst = 512, LeavesOpen = 1024, MakesPasses = 2048,
};

struct TWalker;
struct TStep;
struct TStepKind {
    const char* words;                        // %1: the parts, %2 and %3: the values
    TEffect effect;
    void (TWalker::*run)(const TStep& step);
    int traits = 0;
    const char* known = nullptr;              // the fault because of which it is left out until that is mended,
    int knownAfter = 0;                       // or only behind steps with such traits
};
struct TStep {
    const TStepKind* kind = nullptr;
    std::vector<size_t> parts;
    double a = 0, b = 0;
    int entry = 0;                            // of a menu
};

struct TCuts {
    std::map<std::tuple<size_t, size_t, int>, TGroove> grooves;      // by part, copy and tool
    std::vector<size_t> copies;               // of each part
    bool refused = false;                     // with a word: there is no program
    bool meet = false;                        // two parts lie on each other: nobody can tell which is cut
    std::string strays;
};

struct TWalker : TMachinist {
    static constexpr int OtherLayer = 3, Pocket = 3;       // of two menus
    std::vector<TPart> parts;
    std::vector<std::vector<TPlace>> places;  // of each part: more than one after copies
    static constexpr int Elsewhere = 9;
    static inline int Back = 0;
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
        if (Script::Done()) return;
        Boxes.push_back("Esc before the end of command " + std::to_string(number));
        watch();
    }
    static void watch()
    {
        Script::Start(700, 500);
        Script::LeaveAllBoxes(Boxes);
    }
    static void chooseAtMouse(int entry)      // where most menus open for a selection
    {
        MouseX = MouseY = 100;
        Script::Call([=] { CursorX = MouseX, CursorY = MouseY; });
        PickFromMenu(entry, 32);
    }
    static void chooseBesideHints(int entry) { Script::Click(400, 86 + 21 * entry); }
    void look(TPoint at) { ZoomToExtents({{KindBoxMin, float(at.x - Reach), float(at.y - Reach)}, {KindBoxMax, float(at.x + Reach), float(at.y + Reach)}}); }
    std::string at(size_t part, TPoint p) { return '@' + Pair(places[part][0].away(p).x, places[part][0].away(p).y); }
    void chooseLayerOf(const TStep& step) { ReturnSelectionToLayer(), CurrentLayer = parts[step.parts[0]].layer; }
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
    void startElsewhere(const TStep& step)
    {
        const auto part = step.parts[0];
        ReturnSelectionToLayer();
        CurrentLayer = parts[part].layer;
        const auto& points = parts[part].records;
        const TPoint from{points[0].x, points[0].y}, to{points[1].x, points[1].y}, other{points[2].x, points[2].y};
        look(places[part][0].middle);
        command(607, at(part, Between(from, to, 0.5)) + " ~1,1 ~2,2 " + at(part, other));
        ZoomToExtents(PlateExtents);
    }
    void order(const TStep& step) { chooseLayerOf(step), command(645, '#' + std::to_string(step.entry) + " ~1,1 ~2,2 esc"); }
    void layerAndBack(const TStep& step)
    {
        select(step.parts);
        const int home = CurrentLayer;
        LayerWindowProc = [](int, TLayerFlags&) { return CurrentLayer = Elsewhere, true; };
        command(75, "");
        CurrentLayer = Elsewhere;
        command(43, "");
        LayerWindowProc = [](int, TLayerFlags&) { return CurrentLayer = Back, true; };
        Back = home;
        command(75, "");
        CurrentLayer = home;
    }
    void deleteAndUndo(const TStep& step) { select(step.parts), command(69, ""), command(632, ""); }
    void moveAndUndo(const TStep& step) { select(step.parts), chooseAtMouse(2), command(67, "0,0 " + Pair(step.a, step.b)), command(632, ""); }
    void passes(const TStep& step) { chooseLayerOf(step), general.RampAngle = 90, command(83, "0 1 f1"); }
    void optimise(const TStep& step) { chooseLayerOf(step), command(8800, "f1"); }

    void saveAndInsert(const TStep& step)
    {
        select(step.parts);
        const auto corner = VectorArrayExtents(ReadVectorFile("VekAR1.TMP")).min;
        for (const char* file : {"TEIL.LG1", "TEIL.H2R"}) DeleteFileIfThere(file);
        chooseAtMouse(3), command(77, "TEIL");
        if (!FileExistsPlain("TEIL.LG1") && !FileExistsPlain("TEIL.H2R")) return;
        command(69, "");
        command(799, (FileExistsPlain("TEIL.LG1") ? "TEIL.LG1 " : "TEIL.H2R ") + Pair(corner.x, corner.y));
    }
    void pasteElsewhere(const TStep& step)    // numbers of properties count for one drawing alone
    {
        select(step.parts), command(415, "");
        auto others = parts;
        for (const size_t part : step.parts) others[part].drawn = false;
        EmptyWorkFiles(WorkLayers | WorkObjectProperties | WorkSelection);
        draw(others), chooseLayerOf(step), command(416, "");
    }
    // Clicks on a contour, where it was drawn.
    void pick(const TStep& step, int number, const std::string& first, const std::string& then)
    {
        const auto& points = parts[step.parts[0]].records;
        const auto on = at(step.parts[0], Between({points[0].x, points[0].y}, {points[1].x, points[1].y}, 0.3));
        chooseLayerOf(step), look(places[step.parts[0]][0].middle);
        command(number, first + on + then);
        ZoomToExtents(PlateExtents);
    }
    void insertPoint(const TStep& step) { pick(step, 617, "", " ~1,1 ~2,2 r@1,1"); }
    void splitAtCrossings(const TStep& step) { select(step.parts), command(59, ""); }

    void moveAway(const TStep& step)
    {
        select(step.parts), chooseAtMouse(2), command(67, "0,0 " + Pair(step.a, step.b));
        moved(step, [&](TPoint p) { return TPoint{p.x + step.a, p.y + step.b}; });
    }
    void copy(const TStep& step)
    {
        select(step.parts), chooseAtMouse(2), command(68, "0,0 " + Pair(step.a, step.b));
        for (const size_t part : step.parts)
            for (const auto& place : std::vector(places[part])) places[part].push_back(place.after([&](TPoint p) { return TPoint{p.x + step.a, p.y + step.b}; }));
    }
    void turn(const TStep& step)
    {
        const TPoint centre{step.a, -step.b - 200};
        select(step.parts), chooseAtMouse(3), command(62, Pair(centre.x, centre.y) + " 30");
        moved(step, [&](TPoint p) {
            return Towards(centre, Heading(centre, p) + M_PI / 6, Apart(centre, p));
        });
    }
    void mirror(const TStep& step)
    {
        select(step.parts), chooseAtMouse(7), command(60, Pair(step.a, 0) + ' ' + Pair(step.a, 10) + " J");
        moved(step, [&](TPoint p) { return TPoint{2 * step.a - p.x, p.y}; });
    }

    void setProperty(const TStep& step)
    {
        select(step.parts), chooseBesideHints(step.entry), command(856, "");
        for (const size_t part : step.parts) parts[part].cleared = step.entry == Pocket;
    }
    void remove(const TStep& step)
    {
        select(step.parts), command(69, "");
        for (const size_t part : step.parts) places[part].clear();
    }
    void tabs(const TStep& step)
    {
        chooseLayerOf(step);
        general.TabWidth = 3, general.TabHeight = 0.5f, general.TabMode = TabsEverywhere;
        command(854, "f1");
    }
    void tabAtPoint(const TStep& step)
    {
        general.TabWidth = 2, general.TabHeight = 0.5f, general.TabMode = TabAtPoint;
        pick(step, 854, "f1 ", " esc");
    }
    void leadIn(const TStep& step)
    {
        general.ApproachKind = int16_t(step.entry), general.ApproachSide = ApproachFromLeft;
        pick(step, 853, "#13 ", " esc");
    }
    void mill(const TStep& step)
    {
        select(step.parts);
        milling = {.ToolNumber = int16_t(CurrentLayer), .TargetLayer = Target, .DeleteOriginals = 'J'};
        milling.ClearingMethod = ClearingNone, milling.MachiningSide = int16_t(step.entry % 2 + 1);
        PutParam(MillingBlock, milling);
        command(797, "f1");
        if (!SelectionActive)
            for (const size_t part : step.parts) parts[part].layer = Target;
    }
    void cutOutPath(const TStep& step)
    {
        select(step.parts);
        cutOut = {.Tool = int16_t(CurrentLayer), .Layer = Target};
        PutParam(CutOutBlock, cutOut);
        chooseBesideHints(step.entry), command(857, "f1");
        select(step.parts), command(69, "");
        for (const size_t part : step.parts) parts[part].layer = Target, parts[part].cleared = step.entry == Pocket;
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
            auto records = Moved(parts[i].records, 0, place.middle.x, place.middle.y);
            if (parts[i].drawn && !parts[i].object.empty()) REQUIRE(AssignObjectProperty(records, parts[i].object, parts[i].values));
            if (parts[i].drawn) layers[parts[i].layer] = layers[parts[i].layer] + records;
        }
        for (const auto& [layer, records] : layers) WriteVectorFile(LayerFileName(layer), records);
        CountAllLayers();
        CurrentLayer = 0;
        ZoomToExtents(PlateExtents);          // where everything is small, and soon painted
    }

    // --- the program ---
    TCuts cuts()
    {
        const size_t before = Boxes.size();
        WriteVectorFile("Job.TMP", {});
        WriteLayersForExport("Job.TMP", {0, OtherLayer, Target}, true);
        ErrorCode = 0;
        for (size_t i = before; i < Boxes.size(); i++) Boxes[i] = "output: " + Boxes[i];
        TCuts all{.refused = Boxes.size() > before};
        for (const auto& part : places) all.copies.push_back(part.size());
        if (partsMeet()) return all.meet = true, all;
        if (PointsOf(ReadVectorFile("Job.TMP")).empty()) return all;
        all.refused = false;
        WriteDinIsoProgram("Job.TMP", "JOB.TXT", "JOB", NcStoredFile, 0);
        for (const auto& [tool, lines] : CutsOfProgram(ReadWholeFile("JOB.TXT")))
            for (const auto& line : lines) addCut(all, tool, line);
        return all;
    }
    bool partsMeet() const
    {
        std::vector<TPoint> middles;
        for (const auto& part : places)
            for (const auto& place : part) {
                if (std::ranges::any_of(middles, [&](TPoint other) { return Apart(other, place.middle) < 2 * Reach; })) return true;
                middles.push_back(place.middle);
            }
        return false;
    }
    void addCut(TCuts& all, int tool, const TLine& line) const
    {
        const auto middle = Between(line.a, line.b, 0.5);
        for (size_t part = 0; part < places.size(); part++)
            for (size_t copy = 0; copy < places[part].size(); copy++)
                if (const auto& place = places[part][copy]; Apart(place.middle, middle) < 1.4 * Reach)
                    return all.grooves.try_emplace({part, copy, tool}, parts[part].cleared ? Cleared : Beside).first->second.add({place.home(line.a), place.home(line.b)});
        all.strays = "a cut at " + Pair(middle.x, middle.y) + ", where nothing lies";
    }
};

constexpr TStepKind Kinds[] = {
    {"%1 selected, and let go again", ChangesNothing, &TWalker::selectAndReturn},
    {"%1 selected, \"Group\", \"Ungroup\"", ChangesNothing, &TWalker::groupAndUngroup, 0, "only the first shape keeps its property"},
    {"%1 selected, \"Group\"", ChangesNothing, &TWalker::group, 0, "groups are cut on their line"},
    {"drawing saved and opened", ChangesNothing, &TWalker::saveAndOpen},
    {"%1 selected, \"Cut\", \"Paste\"", ChangesNothing, &TWalker::cutAndPaste},
    {"%1 selected, \"Copy to clipboard\", \"Deselect\", \"Paste\", \"Delete\"", ChangesNothing, &TWalker::deleteCopy},
    {"%1 selected, \"Reverse direction\"", ChangesNothing, &TWalker::reverse, TurnsContours},
    {"\"Set start point\" of %1", ChangesNothing, &TWalker::startElsewhere, PicksOne | NeedsClosed | TurnsContours,
     "depth passes are taken for one contour", MakesPasses},
    {"\"Order\" in the layer of %1, entry %4", ChangesNothing, &TWalker::order, WholeLayer},
    {"%1 selected, \"Move to layer\" 9, and back", ChangesNothing, &TWalker::layerAndBack},
    {"%1 selected, \"Save selection\", \"Delete\", \"Insert file\"", ChangesNothing, &TWalker::saveAndInsert, 0, "the file has no properties"},
    {"%1 selected, \"Copy to clipboard\"; the others drawn in a new drawing; \"Paste\"", ChangesNothing, &TWalker::pasteElsewhere, ComesFirst, "a hole gets the size of another"},
    {"\"Insert point\" on %1", ChangesNothing, &TWalker::insertPoint, PicksOne | NeedsClosed},
    {"%1 selected, \"Split at crossings\"", ChangesNothing, &TWalker::splitAtCrossings, NeedsClosed, "groups lose their property"},
    {"%1 selected, \"Delete\", \"Undo\"", ChangesNothing, &TWalker::deleteAndUndo},
    {"%1 selected, \"Move\", \"Undo\"", ChangesNothing, &TWalker::moveAndUndo},
    {"\"Depth passes\" of 1 in the layer of %1", ChangesNothing, &TWalker::passes, WholeLayer | MakesPasses},
    {"\"Optimise paths\" in the layer of %1", ChangesNothing, &TWalker::optimise, WholeLayer | NeedsClosed, "open contours are closed", LeavesOpen},

    {"%1 selected, \"Move\" by %2, %3", GoesElsewhere, &TWalker::moveAway},
    {"%1 selected, \"Copy\" by %2, %3", GoesElsewhere, &TWalker::copy, LeavesCopies},
    {"%1 selected, \"Rotate\" by 30 degrees about a far point", GoesElsewhere, &TWalker::turn},
    {"%1 selected, \"Mirror\" at the upright line x = %2", GoesElsewhere, &TWalker::mirror, TurnsContours},

    {"%1 selected, \"Machining type\", entry %4", ChangesCuts, &TWalker::setProperty, NeedsClosed | TurnsContours},
    {"%1 selected, \"Delete\"", ChangesCuts, &TWalker::remove, Deletes},
    {"\"Holding tabs\" on all contours in the layer of %1", ChangesCuts, &TWalker::tabs, WholeLayer | GoesByStart},
    {"\"Holding tabs\", clicked on %1", ChangesCuts, &TWalker::tabAtPoint, PicksOne | NeedsClosed | GoesByStart},
    {"\"Lead-in, lead-out\" %4, clicked on %1", ChangesCuts, &TWalker::leadIn, PicksOne | NeedsClosed | GoesByStart | LeavesOpen,
     "only the first pass gets it", MakesPasses},
    {"%1 selected, \"Mill contour\", side %4", ChangesCuts, &TWalker::mill, NeedsClosed | MakesPaths | TurnsContours},
    {"%1 selected, \"Pocket, hole\", entry %4, and then deleted", ChangesCuts, &TWalker::cutOutPath, OnePart | NeedsClosed | MakesPaths | MakesPasses | TurnsContours},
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
        switch (below(10)) {
        case 6: return {"a hole", {{KindContour, 0, 0}, {KindPoint, 0, 0}}, 0, false, false, "BOHRUN", Number(2 + below(4))};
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
        constexpr struct { const char* words; int mark; } marks[] = {{"\"Cut out inside\"", MarkInside}, {"\"Cut out outside\"", MarkOutside},
                                                                     {"\"as path\"", MarkAsPath}, {"\"Pocket\"", NoMark}};
        if (!part.closed || chance(40)) return;
        const auto& chosen = marks[below(4)];
        if (chosen.mark == NoMark) part.object = "TASCHE", part.cleared = true;
        for (auto& r : part.records)
            if (r.kind == KindContour) r.z = float(chosen.mark);
        part.words += std::string(", ") + chosen.words;
    }
    bool fits(const TStep& step, int before) const
    {
        const auto [words, effect, run, traits, known, knownAfter] = *step.kind;
        if (known && (knownAfter == 0 || (before & knownAfter)) && !std::getenv("VOXA_KNOWN")) return false;
        if ((traits & PicksOne) == PicksOne && (before & LeavesCopies)) return false;
        if ((traits & ComesFirst) && !steps.empty()) return false;
        if ((traits & GoesByStart) && (before & TurnsContours)) return false;
        return !(traits & NeedsClosed) || std::ranges::all_of(step.parts, [&](size_t part) { return parts[part].closed; });
    }
    explicit TWalk(unsigned seed) : random(seed)
    {
        for (int i = 0; i < 4; i++) {
            parts.push_back(part());
            mark(parts.back());
            parts.back().layer = i < 2 ? 0 : TWalker::OtherLayer;
            parts.back().words += " in layer " + std::to_string(parts.back().layer);
        }
        int before = 0;
        size_t place = 0;
        std::vector<std::vector<size_t>> layers{{0, 1}, {2, 3}};
        for (int i = 0, count = 2 + below(2); i < count && !layers.empty(); i++) {
            TStep step{.a = 200.0 * i + 200, .b = 200.0 * below(3), .entry = 1 + below(4)};
            if (i == 0 || chance(30) || place >= layers.size()) place = size_t(below(int(layers.size())));      // most steps follow each other
            auto& layer = layers[place];
            do {
                step.kind = &Kinds[below(int(std::size(Kinds)))];
                step.parts = layer;
                if (layer.size() > 1 && !(step.kind->traits & WholeLayer) && (chance(60) || step.kind->traits & OnePart)) step.parts = {layer[size_t(below(2))]};
            } while (!fits(step, before));
            steps.push_back(step);
            before |= step.kind->traits;
            if (!(step.kind->traits & (Deletes | MakesPaths))) continue;
            for (const size_t part : step.parts) std::erase(layer, part);
            if (step.kind->traits & MakesPaths) layers.push_back(step.parts);
            std::erase_if(layers, [](const auto& parts) { return parts.empty(); });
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
            fill("%1", chosen), fill("%2", Number(step.a)), fill("%3", Number(step.b)), fill("%4", std::to_string(step.entry));
            text += "\n  - " + words;
        }
        return text;
    }
};

void BeginAnew(TWalker& user)
{
    SetAllParamDefaults();
    ResetNcSettings();
    user.general = GetParam<TGeneralSettings>(GeneralBlock);
    user.general.ArcTolerance = 0;
    PutParam(GeneralBlock, user.general);
    StoreToolRecord(0, {.FEt = 3, .FrS = 1, .SnR = 1, .WSt = 1, .STi = 1});
    StoreToolRecord(TWalker::OtherLayer, {.FEt = 1.5, .FrS = 0.5, .SnR = 0.5, .WSt = 2, .STi = 1});
    StoreToolRecord(TWalker::Target, {.FEt = 2, .FrS = 0.75, .SnR = 0.75, .WSt = 3, .STi = 1});
    PlateExtents = {{KindBoxMin, -2000, -2000}, {KindBoxMax, 2000, 2000}};
    EmptyWorkFiles(WorkObjectProperties | WorkSelection | WorkUndo);
}

TCuts CutsAfter(TWalker& user, const TWalk& walk, TEffect least = ChangesNothing)
{
    BeginAnew(user);
    user.draw(walk.parts);
    for (const auto& step : walk.steps)
        if (step.kind->effect >= least) (user.*step.kind->run)(step);
    return user.cuts();
}

// The same steps with one part, as if there were no others.
TWalk Alone(TWalk walk, size_t part)
{
    for (auto& other : walk.parts) other.drawn = &other == &walk.parts[part];
    std::erase_if(walk.steps, [&](const TStep& step) { return std::ranges::find(step.parts, part) == step.parts.end(); });
    for (auto& step : walk.steps) step.parts = {part};
    return walk;
}

// Every copy is cut as the part itself.
std::string Difference(const TCuts& wanted, const TCuts& found)
{
    if (found.meet || found.refused) return {};
    if (!found.strays.empty()) return found.strays;
    size_t count = 0;
    for (const auto& [key, groove] : wanted.grooves) {
        const auto& [part, first, tool] = key;
        if (first > 0) continue;
        for (size_t copy = 0; copy < found.copies[part]; copy++, count++) {
            const auto name = "part " + std::to_string(part) + (copy > 0 ? ", copy " + std::to_string(copy) : "") + ", tool " + std::to_string(tool) + ": ";
            const auto other = found.grooves.find({part, copy, tool});
            if (other == found.grooves.end()) return name + "isn't cut";
            if (const auto lack = other->second.lacks(groove); !lack.empty()) return name + lack;
            if (const auto lack = groove.lacks(other->second); !lack.empty()) return name + "without the steps " + lack;
            if (other->second.bite > groove.bite + Tolerance) return name + "goes down by " + Number(other->second.bite) + " at once, not " + Number(groove.bite);
        }
    }
    return found.grooves.size() > count ? "something else is cut" : "";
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
        watch();
        const size_t part = seed / 2 % walk.parts.size();
        const bool alone = seed % 2 == 1;
        INFO("seed " << seed << walk.told() << (alone ? "\n  and the same with part " + std::to_string(part) + " alone" : ""));
        auto wanted = alone ? CutsAfter(*this, Alone(walk, part)) : CutsAfter(*this, walk, ChangesCuts), found = CutsAfter(*this, walk);
        if (alone)
            for (auto* cuts : {&wanted, &found}) std::erase_if(cuts->grooves, [&](const auto& groove) { return std::get<0>(groove.first) != part; });
        std::string said;
        for (const auto& box : Boxes) said += "  > " + box + '\n';
        INFO(said);
        const auto difference = Difference(wanted, found);
        if (!std::ranges::all_of(Boxes, [](const auto& text) { return text.starts_with("Esc"); })) { told += difference != ""; if (difference != "" && std::getenv("VOXA_TOLD")) MESSAGE(difference); }
        else CHECK(difference == "");
    }
    MESSAGE(std::to_string(count), " walks, ", std::to_string(told), " came to something else, and the user was told");
}
