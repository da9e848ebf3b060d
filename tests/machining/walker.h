// A user who takes ordinary steps through a drawing of a few parts, and knows where each has gone. What the program for the machine cuts
// of a part is told as if it lay where it was drawn.
#pragma once
#include "documents/drawing_export.h"
#include "documents/drawing_file.h"
#include "documents/new_drawing.h"
#include "machining/approach_moves.h"
#include "machining/holding_tabs.h"
#include "machining/inspection.h"
#include "machining/radius_correction.h"
#include "machining/workshop.h"
#include "platform/files.h"
#include "post/writer.h"
#include "services/general_settings.h"
#include "services/quiet_files.h"
#include "services/whole_files.h"
#include "shell/parameter_defaults.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/text_store.h"
#include "text/text_objects.h"
#include "tools/element_classes.h"

inline std::string Number(double value)
{
    char text[40];
    std::snprintf(text, sizeof text, "%g", std::round(value * 1000) / 1000 + 0.0);
    return text;
}
inline std::string Pair(double a, double b) { return Number(a) + ',' + Number(b); }

using namespace Inspection;

struct TPart {
    std::string words;
    TVectorArray records;                     // around 0, 0; nothing: it is a text
    int layer = 0;
    bool closed = true;
    bool holed = false;
    bool cleared = false;                     // all of it: the ways differ with the contour's direction
    std::string object, values;               // its property line, when it has one
    bool drawn = true;
};

struct TStep {
    const struct TStepKind* kind = nullptr;
    std::vector<size_t> parts;                // all of one layer
    double a = 0, b = 0;
    int entry = 0;                            // of a menu
};

struct TCuts {
    std::map<std::tuple<size_t, size_t, int>, TGroove> grooves;        // by part, copy and tool
    std::vector<size_t> copies;               // of each part
    bool undecided = false;                   // there is no program, and the user was told; or parts lie on each other
    std::string strays;
};

struct TWalker : TMachinist {
    static constexpr int OtherLayer = 3, SpareLayer = 9, Pocket = 3;         // an entry of two menus
    static constexpr double Reach = 20;       // of a part around its middle
    std::vector<TPart> parts;
    std::vector<std::vector<TPlace>> places;   // of each part: more than one after copies
    std::vector<std::string> boxes;           // that the user was shown
    TGeneralSettings general;

    TWalker()                                 // on a small screen, as it is painted after every step
    {
        watch();
        ConnectDrawingTexts();
        CopyFileBytes(ProgramFolder + "LatoB.HZE", "LatoB.HZE");
        ScreenMaxX = 699, ScreenMaxY = 719, SidePanelX = 600;
        WorkRight = WorkLeft + 300, WorkBottom = WorkTop + 200;
    }

    ~TWalker() { DrawingTexts = {}; }

    // --- the user's hands ---
    void command(int number, const std::string& steps)
    {
        PutParam(GeneralBlock, general);
        MouseButtons = MouseNone;
        CursorX = CursorY = 100;
        Plan(steps);
        RunCommand(number);
        if (Script::Done()) return;
        boxes.push_back("Esc before the end of command " + std::to_string(number));
        watch();
    }
    void watch()
    {
        Script::Start(700, 720);
        Script::LeaveAllBoxes(boxes);
    }
    bool wasAsked() const                     // and said No, so the step changes nothing: not even for those that nobody would have asked about
    {
        return std::ranges::any_of(boxes, [](const auto& text) { return text.find('?') != std::string::npos; });
    }
    bool wasTold() const
    {
        return std::ranges::any_of(boxes, [](const auto& text) { return !text.starts_with("Esc") && text.find('?') == std::string::npos; });
    }
    static void chooseAtMouse(int entry)      // where most menus open for a selection
    {
        MouseX = MouseY = 100;
        Script::Call([=] { CursorX = MouseX, CursorY = MouseY; });
        ChooseEntry(entry);
    }
    static void chooseBesideHints(int entry)
    {
        MouseX = MouseY = 100;
        ChooseEntry(entry);
    }
    std::string at(size_t part, TPoint p) const { return Pair(places[part][0].away(p).x, places[part][0].away(p).y); }
    void chooseLayerOf(const TStep& step) const { ReturnSelectionToLayer(), CurrentLayer = parts[step.parts[0]].layer; }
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
    void moved(const std::vector<size_t>& chosen, F map)
    {
        for (const size_t part : chosen)
            for (auto& place : places[part]) place = place.after(map);
    }
    template <class F>
    void movedAll(F map)
    {
        for (size_t part = 0; part < parts.size(); part++) moved({part}, map);
    }

    // --- steps ---
    void selectAndReturn(const TStep& step) { select(step.parts), command(Deselect, ""); }
    void group(const TStep& step) { select(step.parts), command(CommandElementMenu, "#12"); }
    void groupAndUngroup(const TStep& step) { group(step), command(CommandElementMenu, "#13"); }
    void saveAndOpen(const TStep&)
    {
        REQUIRE(WriteSldFile("WALK.SLD", SldWholeDrawing));
        REQUIRE(LoadDrawingFile("WALK.SLD"));
    }
    void cutAndPaste(const TStep& step) { select(step.parts), command(CutToClipboard, ""), command(PasteClipboardHere, ""); }
    void deleteCopy(const TStep& step)
    {
        select(step.parts), command(CopyToClipboard, ""), command(Deselect, "");
        command(PasteClipboardHere, ""), command(DeleteSelected, "");
    }
    void reverse(const TStep& step) { select(step.parts), command(ReverseLines, ""); }
    void startElsewhere(const TStep& step)
    {
        const auto& other = parts[step.parts[0]].records[2];
        pick(step, StartElsewhere, "", ' ' + at(step.parts[0], {other.x, other.y}));
    }
    void order(const TStep& step) { chooseLayerOf(step), command(SortPaths, '#' + std::to_string(step.entry) + " ~1,1 ~2,2 esc"); }
    void orderInsideOut(const TStep& step) { chooseLayerOf(step), command(SortPaths, "#8 esc"); }
    void toLayer(int layer)
    {
        static int chosen;
        chosen = layer;
        LayerWindowProc = [](int, TLayerFlags&) { return CurrentLayer = chosen, true; };
        command(ToOtherLayer, "");
    }
    void layerAndBack(const TStep& step)
    {
        select(step.parts), toLayer(SpareLayer);
        CurrentLayer = SpareLayer;
        command(SelectAll, ""), toLayer(parts[step.parts[0]].layer);
    }
    void deleteAndUndo(const TStep& step) { select(step.parts), command(DeleteSelected, ""), command(CommandUndo, ""); }
    void moveAndUndo(const TStep& step)
    {
        select(step.parts), chooseAtMouse(2), command(MoveSelected, "0,0 " + Pair(step.a, step.b));
        command(CommandUndo, "");
    }
    void passes(const TStep& step)
    {
        const auto before = general;
        chooseLayerOf(step), general.RampAngle = 90, command(DepthPasses, "0 1 f1");
        general = before;
    }
    void optimise(const TStep& step) { chooseLayerOf(step), command(OptimisePaths, "f1"); }

    void saveAndInsert(const TStep& step)
    {
        select(step.parts);
        const auto corner = VectorArrayExtents(ReadVectorFile("VekAR1.TMP")).min;
        for (const char* file : {"TEIL.LG1", "TEIL.H2R"}) DeleteFileIfThere(file);
        chooseAtMouse(3), command(SaveSelected, "TEIL");
        if (!FileExistsPlain("TEIL.LG1") && !FileExistsPlain("TEIL.H2R")) return;
        command(DeleteSelected, "");
        command(InsertFile, (FileExistsPlain("TEIL.LG1") ? "TEIL.LG1 " : "TEIL.H2R ") + Pair(corner.x, corner.y));
    }
    void copyElsewhere(const TStep& step) { pasteElsewhere(step, CopyToClipboard); }
    void cutElsewhere(const TStep& step) { pasteElsewhere(step, CutToClipboard); }
    void pasteElsewhere(const TStep& step, int taking)         // numbers of properties and places count for one drawing alone
    {
        select(step.parts), command(taking, "");
        auto others = parts;
        for (const size_t part : step.parts) others[part].drawn = false;
        EmptyWorkFiles(WorkLayers | WorkObjectProperties | WorkSelection);
        draw(others), chooseLayerOf(step), command(PasteClipboardHere, "");
    }
    void pick(const TStep& step, int number, const std::string& first, const std::string& then)
    {
        const auto& points = parts[step.parts[0]].records;
        const auto on = at(step.parts[0], Between({points[0].x, points[0].y}, {points[1].x, points[1].y}, 0.3));
        chooseLayerOf(step), command(number, first + on + then);
    }
    static void choosePathEntry(int entry) { ChooseEntry(entry); }
    void editPath(const TStep& step) { chooseLayerOf(step), choosePathEntry(14), command(PathList, "f1 ~1,1 ~2,2 esc"); }
    void passesAndBack(const TStep& step)
    {
        chooseLayerOf(step), choosePathEntry(8), Plan("enter 0.7 f1"), choosePathEntry(13), command(PathList, "~1,1 ~2,2 esc");
    }
    void click(size_t part, const TVectorRecord& r) const
    {
        const auto place = places[part][0].away({r.x, r.y});
        TakeElementFromFile(CurrentLayerFile(), {KindPoint, float(place.x), float(place.y)}, TakeBySegment | TakeCuts);
    }
    void clickAndReturn(const TStep& step) { chooseLayerOf(step), click(step.parts[0], parts[step.parts[0]].records[0]), command(Deselect, ""); }
    void removeByClicks(const TStep& step)
    {
        constexpr float near = 4;             // else it went with the shape before, and the click would take another part
        const size_t part = step.parts[0];
        chooseLayerOf(step);
        for (const auto& r : parts[part].records) {
            const auto place = places[part][0].away({r.x, r.y});
            const bool isThere = FindNearestRecordInFile(CurrentLayerFile(), {KindPoint, float(place.x), float(place.y)}, FindSegments).distance < near;
            if (isThere && (r.kind == KindContour || StartsGroupShape(r))) click(part, r), command(DeleteSelected, "");
        }
        places[part].clear();
    }
    void join(const TStep& step) { chooseLayerOf(step), command(ConnectPaths, "f1"); }
    void repair(const TStep& step) { chooseLayerOf(step), command(RepairContours, ""); }

    // --- edits of single contours: as it was before, in the end ---
    bool isPlainBox(const TStep& step) const  // perhaps with a hole. A property would go, and the user says no to that
    {
        chooseLayerOf(step);
        const size_t records = parts[step.parts[0]].records.size();
        return (records == 5 || records == 10) && !FileHasProperties(CurrentLayerFile());
    }
    template <class F>
    void closeUp(size_t part, F edit)         // where a pixel is less than a contour
    {
        const auto [x, y] = std::pair(float(places[part][0].middle.x), float(places[part][0].middle.y));
        ZoomToExtents({{KindBoxMin, x - 20, y - 20}, {KindBoxMax, x + 20, y + 20}});
        edit();
        ZoomToExtents(PlateExtents);
    }
    std::string corner(const TStep& step, double dx = 0, double dy = 0) const
    {
        const auto& r = parts[step.parts[0]].records[size_t(step.entry) - 1];
        return at(step.parts[0], {r.x + dx, r.y + dy});
    }
    void splitAndJoin(const TStep& step)
    {
        if (!isPlainBox(step) || step.entry == 1) return;
        closeUp(step.parts[0], [&] { command(OpenAtPoint, corner(step)), command(ConnectLines, corner(step) + ' ' + corner(step)); });
    }
    void closeGap(const TStep& step)
    {
        if (!isPlainBox(step) || parts[step.parts[0]].records.size() > 5) return;
        const auto& points = parts[step.parts[0]].records;
        const size_t side = step.entry % 2 ? 2 : 3;            // no tab lies there
        const auto &from = points[side - 1], &to = points[side];
        const auto middle = at(step.parts[0], Between({from.x, from.y}, {to.x, to.y}, 0.5));
        closeUp(step.parts[0], [&] { command(DeleteLines, middle), command(ConnectEnds, middle); });
    }
    void roundAndSharpen(const TStep& step)
    {
        if (!isPlainBox(step)) return;
        general.CornerRadius = 1, general.CornerKind = 1;
        closeUp(step.parts[0], [&] { command(RoundCorners, "f1 " + corner(step) + " esc"), command(SharpenCorners, corner(step)); });
    }
    void movePointAndBack(const TStep& step)
    {
        if (!isPlainBox(step)) return;
        const auto here = corner(step), there = corner(step, 1, 1);
        closeUp(step.parts[0], [&] { command(ShiftPoints, '@' + here + ' ' + there + " esc"), command(ShiftPoints, '@' + there + ' ' + here + " esc"); });
    }
    void selectionInPasses(const TStep& step)
    {
        const auto before = general;
        select(step.parts), general.RampAngle = 90, command(DepthPasses, "0 1 f1");
        general = before;
    }
    void deeperToolAndBack(const TStep& step)
    {
        chooseLayerOf(step);
        const float depth = ReadToolRecord(CurrentLayer).FEt;
        for (const float next : {depth + 1, depth}) command(CommandToolOfLayer, "enter enter enter enter enter " + Number(next) + " f1");
    }
    void millLayer(const TStep& step)         // and the drawing goes
    {
        chooseLayerOf(step);
        auto table = GetParam(LayerCorrectionBlock);
        auto& settings = table[size_t(CurrentLayer)];
        settings.TargetLayer = Target, settings.ClearingMethod = ClearingNone, settings.MachiningSide = int16_t(step.entry % 2 + 1);
        PutParam(LayerCorrectionBlock, table);
        command(MillLayer, "f1"), command(SelectAll, ""), command(DeleteSelected, "");
        for (const size_t part : step.parts) parts[part].layer = Target;
    }

    void insertPoint(const TStep& step) { pick(step, InsertPoints, "", " ~1,1 ~2,2 r@1,1"); }
    void splitAtCrossings(const TStep& step) { select(step.parts), command(SplitAtCrossings, ""); }

    void moveAway(const TStep& step)
    {
        select(step.parts), chooseAtMouse(2), command(MoveSelected, "0,0 " + Pair(step.a, step.b));
        moved(step.parts, [&](TPoint p) { return TPoint{p.x + step.a, p.y + step.b}; });
    }
    void copy(const TStep& step)
    {
        select(step.parts), chooseAtMouse(2), command(CopySelected, "0,0 " + Pair(step.a, step.b));
        const auto aside = [&](TPoint p) { return TPoint{p.x + step.a, p.y + step.b}; };
        for (const size_t part : step.parts)
            for (const auto& place : std::vector(places[part])) places[part].push_back(place.after(aside));
    }
    void turn(const TStep& step)
    {
        const TPoint centre{step.a, -step.b - 200};
        select(step.parts), chooseAtMouse(3), command(TurnSelected, Pair(centre.x, centre.y) + " 30");
        moved(step.parts, [&](TPoint p) { return Towards(centre, Heading(centre, p) + M_PI / 6, Apart(centre, p)); });
    }
    void mirror(const TStep& step)
    {
        select(step.parts), chooseAtMouse(7), command(MirrorAtEdge, Pair(step.a, 0) + ' ' + Pair(step.a, 10) + " J");
        moved(step.parts, [&](TPoint p) { return TPoint{2 * step.a - p.x, p.y}; });
    }

    void moveLayout(const TStep& step)
    {
        chooseBesideHints(10), command(LayoutFunctions, Number(step.a) + ' ' + Number(-step.b) + " esc");
        movedAll([&](TPoint p) { return TPoint{p.x + step.a, p.y - step.b}; });
    }
    void turnLayout(const TStep&)
    {
        chooseBesideHints(14), command(LayoutFunctions, "90 esc");
        movedAll([](TPoint p) { return TPoint{-p.y, p.x}; });
    }
    void mirrorLayout(const TStep&)
    {
        chooseBesideHints(2), command(LayoutFunctions, "enter enter esc");
        movedAll([](TPoint p) { return TPoint{-p.x, p.y}; });
    }

    void setProperty(const TStep& step)
    {
        select(step.parts), chooseBesideHints(step.entry), command(MachiningProperty, "");
        for (const size_t part : step.parts) parts[part].cleared = step.entry == Pocket;
    }
    void remove(const TStep& step)
    {
        select(step.parts), command(DeleteSelected, "");
        for (const size_t part : step.parts) places[part].clear();
    }
    void tabs(const TStep& step)
    {
        chooseLayerOf(step);
        general.TabWidth = 3, general.TabHeight = 0.5f, general.TabMode = TabsEverywhere;
        command(HoldingTabs, "f1");
    }
    void tabAtPoint(const TStep& step)
    {
        general.TabWidth = 2, general.TabHeight = 0.5f, general.TabMode = TabAtPoint;
        pick(step, HoldingTabs, "f1 ", " esc");
    }
    void leadIn(const TStep& step)
    {
        general.ApproachKind = int16_t(step.entry), general.ApproachSide = ApproachFromLeft;
        pick(step, LeadIn, "#13 ", " esc");
    }
    void mill(const TStep& step)
    {
        select(step.parts);
        milling = {.ToolNumber = int16_t(CurrentLayer), .TargetLayer = Target, .DeleteOriginals = 'J'};
        milling.ClearingMethod = ClearingNone, milling.MachiningSide = int16_t(step.entry % 2 + 1);
        PutParam(MillingBlock, milling);
        command(MillContour, "f1");
        if (!SelectionActive)
            for (const size_t part : step.parts) parts[part].layer = Target;
    }
    void cutOutPath(const TStep& step)
    {
        select(step.parts);
        cutOut = {.Tool = int16_t(CurrentLayer), .Layer = Target};
        PutParam(CutOutBlock, cutOut);
        chooseBesideHints(step.entry), command(Holes, "f1");
        select(step.parts), command(DeleteSelected, "");
        for (const size_t part : step.parts) parts[part].layer = Target, parts[part].cleared = step.entry == Pocket;
    }

    // --- the drawing ---
    void beginAnew()
    {
        SetAllParamDefaults();
        ResetNcSettings();
        general = GetParam(GeneralBlock);
        general.ArcTolerance = 0;
        PutParam(GeneralBlock, general);
        StoreToolRecord(0, {.FEt = 3, .FrS = 1, .SnR = 1, .WSt = 1, .STi = 1});
        StoreToolRecord(OtherLayer, {.FEt = 1.5, .FrS = 0.5, .SnR = 0.5, .WSt = 2, .STi = 1});
        StoreToolRecord(Target, {.FEt = 2, .FrS = 0.75, .SnR = 0.75, .WSt = 3, .STi = 1});
        PlateExtents = {{KindBoxMin, -2000, -2000}, {KindBoxMax, 2000, 2000}};
        EmptyWorkFiles(WorkLayers | WorkObjectProperties | WorkSelection | WorkUndo);
    }
    void draw(const std::vector<TPart>& drawing)
    {
        parts = drawing, places.clear();
        ResetTextStore();
        std::map<int, TVectorArray> layers{{0, {}}, {OtherLayer, {}}, {Target, {}}};
        for (size_t i = 0; i < parts.size(); i++) {
            const TPlace place{{30 + 50.0 * double(i % 3), 30 + 50.0 * double(i / 3)}};
            places.push_back({place});
            if (parts[i].drawn && parts[i].records.empty()) write(parts[i], place.middle);
            auto records = Moved(parts[i].records, 0, place.middle.x, place.middle.y);
            if (parts[i].drawn && !parts[i].object.empty()) REQUIRE(AssignObjectProperty(records, parts[i].object, parts[i].values));
            if (parts[i].drawn) layers[parts[i].layer] = layers[parts[i].layer] + records;
        }
        for (const auto& [layer, records] : layers) WriteVectorFile(LayerFileName(layer), records);
        CountAllLayers();
        CurrentLayer = 0;
        ZoomToExtents(PlateExtents);          // where everything is small, and soon painted
    }

    static void write(const TPart& part, TPoint middle)
    {
        auto line = DefaultTextLine();
        line.x = float(middle.x - 8), line.y = float(middle.y - 5), line.height = 10;
        line.font = "LatoB.HZE", line.text = part.words, line.layer = int16_t(part.layer);
        WriteTextLine(1, line);
    }

    // --- the program ---
    TCuts cuts()
    {
        TCuts all;
        for (const auto& part : places) all.copies.push_back(part.size());
        const auto told = boxes;
        WriteVectorFile("Job.TMP", {});
        WriteLayersForExport("Job.TMP", {0, OtherLayer, Target}, true, false);
        ErrorCode = 0;
        const bool nothing = PointsOf(ReadVectorFile("Job.TMP")).empty();
        all.undecided = partsMeet() || (nothing && boxes != told);
        if (nothing) return all;
        boxes = told;                         // words beside a wrong program mend nothing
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
        constexpr double besideRamp = 0.1, besideClearing = 1;     // an entry ramp begins a little beside its contour; a turned pocket is cleared on other ways
        const auto middle = Between(line.a, line.b, 0.5);
        for (size_t part = 0; part < places.size(); part++)
            for (size_t copy = 0; copy < places[part].size(); copy++) {
                const auto& place = places[part][copy];
                if (Apart(place.middle, middle) > 1.4 * Reach) continue;
                auto& groove = all.grooves.try_emplace({part, copy, tool}, parts[part].cleared ? besideClearing : besideRamp).first->second;
                return groove.add({place.home(line.a), place.home(line.b)});
            }
        all.strays = "a cut at " + Pair(middle.x, middle.y) + ", where nothing lies";
    }
};
