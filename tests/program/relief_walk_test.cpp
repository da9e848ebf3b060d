// Random walks through the relief editor and back to the drawing, from a seed. These hold at every step:
// - one undo takes back one command where it is seen, and redo brings exactly that back;
// - looking, machining, leaving and coming back, saving and opening change neither relief nor objects nor drawing;
// - a relief that its objects have made comes out the same when they are computed again, and moved when they were moved;
// - paths that can be put out lie on the relief that is shown.
// VOXA_RELIEF_WALKS=1000 runs so many, VOXA_FIRST_WALK names the first seed.
#include <cstdlib>
#include <random>

#include "documents/drawing_file.h"
#include "program/user.h"
#include "relief/heights_and_boxes.h"
#include "relief/relief_results.h"
#include "relief/relief_settings.h"
#include "relief/reliefs.h"
#include "reliefmachining/machining_settings.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_layer.h"
#include "reliefobjects/object_model.h"
#include "services/file_handles.h"
#include "services/vector_arrays.h"
#include "store/layer_choice.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "store/vectors.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"

namespace {

constexpr float Width = 60, Height = 45;

std::string Bytes(std::string_view file) { return FileThere(file) ? ReadWholeFile(file) : ""; }

TVectorArray BoxAt(float x, float y, float width, float height) { return Rectangle(x, y, x + width, y + height); }

struct TState {
    std::string relief, paths, selected, properties;
    std::array<std::string, LayerCount> layers;
    std::array<float, 4> plate;
    bool pathsFit;

    bool operator==(const TState&) const = default;
    TState withoutRelief() const              // what the drawing shows
    {
        auto state = *this;
        state.relief = state.paths = "", state.pathsFit = false;
        return state;
    }
    TState withoutOtherLayers() const         // what the editor shows
    {
        auto state = *this;
        for (int layer = 0; layer < LayerCount; layer++)
            if (layer != ReliefObjectLayer) state.layers[size_t(layer)] = "";
        return state;
    }
    std::string differences(const TState& other) const
    {
        std::string text;
        const auto add = [&](const std::string& name, const auto& a, const auto& b) { if (!(a == b)) text += " " + name; };
        add("relief", relief, other.relief);
        add("paths", paths, other.paths);
        add("selected", selected, other.selected);
        add("properties", properties, other.properties);
        add("plate", plate, other.plate);
        add("whether paths fit", pathsFit, other.pathsFit);
        for (size_t i = 0; i < layers.size(); i++) add("layer" + std::to_string(i), layers[i], other.layers[i]);
        return text;
    }
};

bool HasPaths() { return FileByteSize(PLayerFileName(0)) > 0; }

TState StateNow()
{
    TState state{.relief = Bytes(ReliefFileName), .paths = {}, .selected = {}, .properties = Bytes("EIGENSCH.TMP"), .layers = {}, .plate = {},
                 .pathsFit = HasPaths() && FitsRelief(PathsOfRelief)};
    for (int layer = 0; layer < 16; layer++) state.paths += Bytes(PLayerFileName(layer)) + '|';
    for (int layer = 0; layer < LayerCount; layer++) state.layers[size_t(layer)] = Text(WholeLayer(layer));
    state.selected = (SelectionParked ? Bytes("VekArZw.TMP") : "") + (SelectionActive ? Bytes("VekAR1.TMP") : "");
    state.plate = {PlateExtents.min.x, PlateExtents.min.y, PlateExtents.max.x, PlateExtents.max.y};
    return state;
}

// --- what is milled: the tool is finer than a cell, so its tip runs on the surface, and gets everywhere ---

TReliefGrid ReliefNow() { return LoadReliefGridAsWork(ReliefFileName); }

std::string At(float x, float y) { return " at x " + std::to_string(x) + " y " + std::to_string(y); }

// Between four cells a relief that is twisted there may be taken for flat.
float TwistAt(const TReliefGrid& relief, float x, float y)
{
    const int column = std::min(int((x - relief.header.OriginX) / relief.header.SpacingX), relief.columns() - 2);
    const int row = std::min(int((y - relief.header.OriginY) / relief.header.SpacingY), relief.rows() - 2);
    return float(std::abs(relief.at(row, column) - relief.at(row, column + 1) - relief.at(row + 1, column) + relief.at(row + 1, column + 1))) *
        relief.header.ZFactor;
}

std::string MilledWrongly(bool everywhere)
{
    const auto relief = ReliefNow();
    const auto paths = ReadVectorFile(PLayerFileName(0));
    const auto box = ReliefHeaderBox(relief.header, false);
    const float top = HeightOfRaw(relief.header, relief.header.RawMax);
    auto visited = AllocReliefGrid(relief.header, 0);
    for (size_t i = 1; i < paths.size(); i++) {
        const auto &from = paths[i - 1], &to = paths[i];
        if (to.kind != KindLine || from.kind != KindLine) continue;        // a start is above the work
        const int steps = int(std::hypot(to.x - from.x, to.y - from.y) / 0.2f) + 1;
        for (int step = 0; step <= steps; step++) {
            const float share = float(step) / float(steps), x = std::lerp(from.x, to.x, share), y = std::lerp(from.y, to.y, share);
            if (x < box.min.x || y < box.min.y || x > box.max.x || y > box.max.y) continue;
            const float z = -std::lerp(from.z, to.z, share), surface = GridHeightAt(relief, x, y) - top;
            if (std::abs(z - surface) > 0.01f + 2 * relief.header.ZFactor + TwistAt(relief, x, y) / 12)
                return "the tool is at " + std::to_string(z) + ", the relief at " + std::to_string(surface) + At(x, y);
            visited.at(GridRowOfY(relief.header, y), GridColumnOfX(relief.header, x)) = 1;
        }
    }
    for (int row = 1; everywhere && row < relief.rows() - 1; row++)
        for (int column = 1; column < relief.columns() - 1; column++)
            if (!visited.at(row, column)) return "the tool doesn't come to column " + std::to_string(column) + ", row " + std::to_string(row);
    return {};
}

// A moved relief has the old heights where they have gone to. Edges may fall into the next cell.
std::string MovedWrongly(const TReliefGrid& was, const TReliefGrid& now, const TPlaneMap& map)
{
    const float tolerance = 0.02f + 2 * was.header.ZFactor, ground = HeightOfRaw(was.header, was.header.RawMin) + tolerance;
    int wrong = 0, all = 0;
    std::string first;
    for (int row = 1; row < was.rows() - 1; row++)
        for (int column = 1; column < was.columns() - 1; column++) {
            TVectorRecord place{KindPoint, float(XOfColumn(was.header, column)), float(YOfRow(was.header, row))};
            map.apply(place);
            const double atColumn = (place.x - now.header.OriginX) / now.header.SpacingX, atRow = (place.y - now.header.OriginY) / now.header.SpacingY;
            if (!(atColumn > 0.5 && atRow > 0.5 && atColumn < now.columns() - 1.5 && atRow < now.rows() - 1.5)) continue;
            float lowest = 1e9f, highest = -1e9f;
            for (int i = 0; i < 9; i++) {
                const float height = HeightOfRaw(was.header, was.at(row - 1 + i / 3, column - 1 + i % 3));
                lowest = std::min(lowest, height), highest = std::max(highest, height);
            }
            const float height = HeightOfRaw(now.header, now.at(int(std::lround(atRow)), int(std::lround(atColumn))));
            all += highest > ground || height > ground;
            if (height >= lowest - tolerance && height <= highest + tolerance) continue;
            if (wrong++ == 0)
                first = std::to_string(height) + At(place.x, place.y) + ", was between " + std::to_string(lowest) + " and " + std::to_string(highest);
        }
    return wrong * 10 > all ? std::to_string(wrong) + " of " + std::to_string(all) + " cells: " + first : "";
}

enum TChanges { ChangesAnything, ChangesPaths, ChangesNothing };
struct TWalker;
struct TAction {
    const char* name;
    int command;
    void (*answer)(TWalker& user);
    TChanges changes = ChangesAnything;
};
struct TDrawingStep {                         // with all objects selected
    const char* name;
    void (*run)(TWalker& user);
    TPointTransform change = {MovePoints};    // of the relief, too
};

struct TWalker : TProgramUser {
    using TNext = std::function<void()>;

    std::mt19937 random;
    unsigned seed = 0;
    int walksLeft = 0, stepsLeft = 0, changes = 0, failures = 0;
    std::string way;
    TState before, after;
    std::vector<TState> history;              // before each change since the editor was entered
    TChanges mayChange = ChangesAnything;
    bool millsAll = false;                    // no free contour bounds the paths

    int below(int count) { return int(random() % unsigned(count)); }
    template <class T, size_t N> const T& oneOf(const T (&values)[N]) { return values[below(int(N))]; }

    // --- answers ---
    void pickEntry(int entry) const { ChooseEntry(entry); }
    void accept() const { Script::PressKey(Key::F1); }
    void type(std::string_view keys) const
    {
        waitForButtons();
        Script::PressKeys(keys);
        waitForButtons();
    }
    void clickAt(float x, float y) const { Script::Click(WorldToScreenX(x), WorldToScreenY(y)); }
    void clickObject()
    {
        const auto layer = ReadObjectLayer();
        if (layer.objects.empty()) return;
        const auto element = layer.element(size_t(below(int(layer.objects.size()))));
        clickAt((element[0].x + element[1].x) / 2, (element[0].y + element[1].y) / 2);
    }
    void acceptObject(int kind) const         // the last row of its dialog
    {
        const auto object = NewReliefObject(kind);
        object->contours = {Start(5, 5), P(15, 5), P(15, 15), P(5, 5)};
        const auto rows = object->Rows();
        const bool withBox = object->HasBox() || std::ranges::any_of(rows, [](const auto& row) { return row.profile != nullptr; });
        Script::Click(ScreenMaxX - 60, WorkTop + (withBox ? 160 : 32) + 17 + 21 * (int(rows.size()) + object->HasPreview() + 1));
    }
    void editObject()
    {
        const auto layer = ReadObjectLayer();
        clickObject();
        if (!layer.objects.empty()) acceptObject(KindOfPropertyLine(layer.lines.begin()->second));
    }

    void drawContour(bool open)
    {
        auto contour = BoxAt(float(3 + below(30)), float(3 + below(20)), float(4 + below(20)), float(4 + below(20)));
        if (open) contour = {contour[0], contour[2]};
        TakeUndoSnapshot();
        AppendVectorFile("VekArZw.TMP", contour);
        history.push_back(before);
        before = StateNow();
    }

    // --- the walk ---
    void then(TNext step) const
    {
        waitForButtons();
        Script::Call(std::move(step));
    }
    void fail(const std::string& what)
    {
        failures++;
        MESSAGE("seed ", seed, ":", way, ": ", what);
        stepsLeft = 0;
    }
    void failIf(const std::string& what)
    {
        if (!what.empty()) fail(what);
    }
    void expect(const TState& wanted, const char* when)
    {
        const auto now = StateNow();
        if (!(now == wanted)) fail(std::string(when) + ":" + now.differences(wanted));
    }
    void beginWalk();
    void next();
    void enter();
    void work();
    void leave();
    void settle(TNext next, int tries = 0);
    void check();
    void recalculate(TNext next);
    void undoSeveral();
    void changeObjectsInDrawing();
    void saveAndOpen();
    void runWalks(int count, unsigned first);
};

constexpr TAction InEditor[] = {
    {"new relief", 1715, [](TWalker& user) { user.accept(); }},
    {"mirror", 1738, [](TWalker& user) { user.pickEntry(1 + user.below(5)); }},
    {"filter", 1741, [](TWalker& user) { user.pickEntry(1 + user.below(4)); user.accept(); }},
    {"level curves", 1778, [](TWalker& user) { user.accept(); }},
    {"recalculate", RecalculateObjects, [](TWalker&) {}},
    {"delete", 1732, [](TWalker& user) { user.clickObject(); Script::PressKey(Key::F2); }},
    {"dissolve", 1732, [](TWalker& user) { user.clickObject(); Script::PressKey(Key::F1); }},
    {"copy as vectors", 1772, [](TWalker& user) { user.clickObject(); }},
    {"edit object", 1730, [](TWalker& user) { user.editObject(); }},
    {"object", 0, nullptr},
    {"object", 0, nullptr},
    {"object", 0, nullptr},
    {"machine", FinishRelief, [](TWalker& user) { user.accept(); }, ChangesPaths},
    {"machine", FinishRelief, [](TWalker& user) { user.accept(); }, ChangesPaths},
    {"paths to layer", 3123, [](TWalker& user) { user.accept(); }},
    {"look", 1747, [](TWalker&) {}, ChangesNothing},
    {"levels", 1748, [](TWalker&) {}, ChangesNothing},
    {"paths in 3D", 1202, [](TWalker&) {}, ChangesNothing},
    {"heights", 1710, [](TWalker& user) { user.clickAt(20, 20); }, ChangesNothing},
    {"measure", 1776, [](TWalker& user) { user.clickAt(20, 20); user.clickAt(30, 30); }, ChangesNothing},
    {"info", 1750, [](TWalker&) {}, ChangesNothing},
    {"size", 1740, [](TWalker& user) { user.pickEntry(1 + user.below(5)); user.type("50\r"); user.accept(); }},
    {"height", 1789, [](TWalker& user) { user.pickEntry(1 + user.below(2)); user.type("90\r"); }},
    {"limits", 1762, [](TWalker& user) { user.pickEntry(1 + user.below(4)); user.clickAt(10, 10); user.clickAt(45, 35); user.accept(); }},
    {"level", 1779, [](TWalker&) {}},
    {"raise", 1786, [](TWalker& user) { user.accept(); }},
    {"open relief", 1751, [](TWalker& user) { user.type("HANG.HRL\r"); }},
    {"move object", 1737, [](TWalker& user) { user.clickObject(); user.type("\x1B"); }},
    {"new contours", 1775, [](TWalker& user) { user.clickObject(); user.accept(); }},
    {"order", 1733, [](TWalker& user) { user.clickObject(); user.accept(); }},
    {"position", 1739, [](TWalker& user) { user.pickEntry(1 + user.below(3)); Script::PressKeys("\x1B"); }},
};

void Move(TWalker& user, int command, std::string_view keys)
{
    user.choose(command);
    user.pickEntry(2);
    user.type(keys);
}

constexpr TDrawingStep InDrawing[] = {
    {"move", [](TWalker& user) { Move(user, 67, "0 0\r5 -3\r"); }, {MovePoints, 5, -3}},
    {"mirror", [](TWalker& user) { user.choose(MirrorAtLine); user.type("30 0\r30 9\rJ"); }, {MirrorPointsX, Width}},
    {"turn", [](TWalker& user) { user.choose(TurnSelected); user.pickEntry(3); user.type("30 22\r180\r"); }, {TurnPoints, float(Pi), 0, 30, 22}},
    {"copy and delete the copy", [](TWalker& user) { Move(user, 68, "0 0\r8 2\r"); user.choose(DeleteSelected); }},
    {"copy far away", [](TWalker& user) { Move(user, 68, "0 0\r" + std::to_string(300 + 100 * user.below(90)) + " 0\r"); }},
    {"cut and paste", [](TWalker& user) { user.choose(CutToClipboard); user.choose(PasteClipboardHere); }},
    {"group", [](TWalker& user) { user.choose(CommandElementMenu); user.pickEntry(12); user.type("\x1B"); }},
    {"let go", [](TWalker&) {}},
};

void TWalker::beginWalk()
{
    random.seed(seed);
    way.clear();
    FreeUndoStores();
    for (int layer = 0; layer < LayerCount; layer++) CreateEmptyFile(LayerFileName(layer));
    for (const char* file : {"EIGENSCH.TMP", "VekArZw.TMP"}) CreateEmptyFile(file);
    DeletePLayersFrom(0);
    ClearSelection();
    for (int i = 0; i < 3; i++) AppendVectorFile(LayerFileName(i % 2), BoxAt(float(4 + 18 * i), 5, 14, float(15 + below(20))));
    CurrentLayer = 0;
    CountAllLayers();
    PlateExtents = {{KindBoxMin, 0, 0}, {KindBoxMax, Width, Height}};
    PutParam(NewReliefBlock, TNewReliefSettings{.Spacing = 1});
    auto relief = GridOf(61, 46, [&](int column, int row) { return 5 * column + (row > 20 ? 100 : 0); });
    SaveWorkGrid(relief, ReliefFileName);
    history.clear();
    stepsLeft = 5 + below(26);
    next();
}

void TWalker::next()
{
    if (stepsLeft-- > 0) {
        Script::MoveMouse(600, 500);
        return ActiveModule == ModuleMain ? enter() : work();
    }
    if (ActiveModule != ModuleMain) return leave();
    if (--walksLeft <= 0) return Script::Call([] { CloseProc(); });
    seed++;
    beginWalk();
}

// Whatever is selected becomes free, but objects go back to their layer.
void TWalker::enter()
{
    way += " edit";
    Script::Call([this, layer = oneOf({0, 0, 1, ReliefObjectLayer}), selects = below(4)] {
        ReturnSelectionToLayer();
        CurrentLayer = layer;
        if (selects && VectorRecordCount(CurrentLayerFile()) > 0) SelectWholeCurrentLayer();
        before = StateNow();
    });
    choose(ReliefEditor);
    then([this] {
        if (ActiveModule != ModuleReliefEditor) {
            fail("the editor doesn't open");
            return CloseProc();
        }
        before.selected = StateNow().selected;
        expect(before, "coming back");
        next();
    });
}

void TWalker::work()
{
    before = StateNow();
    switch (below(20)) {
    case 0: case 1: return leave();
    case 2: case 3: return changeObjectsInDrawing();
    case 4: return saveAndOpen();
    case 5: return undoSeveral();
    }
    const auto& action = oneOf(InEditor);
    way += std::string(" ") + action.name;
    mayChange = action.changes;
    if (action.command == RecalculateObjects && FitsRelief(ReliefOfObjects)) mayChange = ChangesNothing;
    if (action.command == 0) {
        constexpr TObjectKind usual[] = {ObjectBorderPlane, ObjectBallSurface, ObjectLine, ObjectContourGradient};
        const auto kinds = ReliefObjectKinds();
        const auto& kind = below(3) ? *FindReliefObjectKind(oneOf(usual)) : kinds[size_t(below(int(kinds.size())))];
        if (kind.command == 0 || kind.takes == OwnVectors) return next();
        way += std::to_string(kind.command);
        if (VectorRecordCount("VekArZw.TMP") == 0) drawContour((kind.takes & OpenPaths) && (!(kind.takes & ClosedContours) || below(2)));
        choose(kind.command);
        acceptObject(kind.kind);
    } else {
        if (action.command == FinishRelief) {
            const float cell = ReadCurrentReliefHeader().SpacingX;
            const auto spacing = int16_t(std::clamp(cell * 2500, 1.0f, 2000.0f));      // half a cell
            const TReliefMachiningRecord finishing{.ToolIndex = ToolCount - 1, .Strategy = 'b', .SpacingPercent = spacing, .HatchAngle = 45};
            PutParam(ReliefMachiningBlock, TReliefMachiningParams{{{finishing, {}, finishing}}});        // as after roughing: in one pass
            millsAll = VectorRecordCount("VekArZw.TMP") == 0;
        }
        choose(action.command);
        action.answer(*this);
    }
    then([this] { settle([this] { check(); }); });
}

// The drawing stays whole, and takes back what was changed last on the relief.
void TWalker::leave()
{
    way += " leave";
    const auto last = StateNow();
    choose(CommandLeaveModule);
    then([this, last] { expect(last, "leaving"); });
    if (!history.empty() && below(2) && history.back().withoutRelief() != last.withoutRelief()) {
        choose(CommandUndo);
        then([this, was = history.back()] { expect(was, "undo in the drawing"); });
        choose(CommandRedo);
        then([this, last] { expect(last, "redo in the drawing"); });
    }
    if (below(2)) Script::PressKeys("\x1B");
    history.clear();
    then([this] { next(); });
}

void TWalker::settle(TNext next, int tries)
{
    if (CurrentCommand == 0 || CurrentCommand == CommandSelect) return next();
    if (tries > 40) {                         // nothing after it would mean anything
        fail("command " + std::to_string(CurrentCommand) + " goes on");
        return CloseProc();
    }
    Script::PressKeys(tries % 4 == 3 ? "\r" : "\x1B");      // some ask whether to give up
    then([=, this] { settle(next, tries + 1); });
}

void TWalker::check()
{
    after = StateNow();
    if (after.pathsFit) failIf(MilledWrongly(millsAll));
    auto same = before;
    same.pathsFit = after.pathsFit;           // paths that come out the same are no change, though they are good again
    if (after == same) {
        if (after != before) history.clear();
        return next();
    }
    changes++;
    way += '!';
    if (mayChange == ChangesNothing) fail("this changes" + after.differences(before));
    if (mayChange == ChangesPaths) {
        auto others = after;
        others.paths = before.paths, others.pathsFit = before.pathsFit;
        if (others != before) fail("machining changes" + others.differences(before));
    }
    if (before.withoutOtherLayers() == after.withoutOtherLayers()) {
        history.clear();                      // it is undone in the drawing
        return next();
    }
    history.push_back(before);
    choose(CommandUndo);
    then([this] { expect(before, "undo"); });
    choose(CommandRedo);
    then([this] { expect(after, "redo"); next(); });
}

void TWalker::undoSeveral()
{
    constexpr int kept = 15;
    const int count = std::min({int(history.size()), 1 + below(6), kept});
    if (count == 0) return next();
    way += " [undo " + std::to_string(count) + "]";
    auto states = std::vector(history.end() - count, history.end());
    states.push_back(before);
    for (int i = count; i > 0; i--) {
        choose(CommandUndo);
        then([this, i, was = states[size_t(i - 1)]] { expect(was, ("undo down to " + std::to_string(i)).c_str()); });
    }
    for (int i = 1; i <= count; i++) {
        choose(CommandRedo);
        then([this, was = states[size_t(i)]] { expect(was, "redo of several"); });
    }
    then([this] { next(); });
}

// --- objects, and what they make ---

void TWalker::recalculate(TNext next)
{
    choose(RecalculateObjects);
    then([=, this] { settle(next); });
}

bool HasObject(std::initializer_list<TObjectKind> kinds)
{
    const auto layer = ReadObjectLayer();
    return std::ranges::any_of(layer.objects, [&](const auto& object) {
        const auto line = layer.lines.find(object.number);
        return line != layer.lines.end() && std::ranges::find(kinds, KindOfPropertyLine(line->second)) != kinds.end();
    });
}
bool MadeByChance() { return HasObject({ObjectSand, ObjectHammerEffect}); }      // grains and blows fall anew each time
// Textures begin at a corner of their box. After a turn that is another one.
bool HasTexture() { return HasObject({ObjectGrid, ObjectWall, ObjectPatternInContour, ObjectChain}); }

// They are changed in the drawing as if they were any other contours.
void TWalker::changeObjectsInDrawing()
{
    if (ReadObjectLayer().objects.empty()) return next();
    const auto& step = oneOf(InDrawing);
    way += std::string(" [") + step.name + "]";
    history.clear();
    recalculate([this, &step] {
        choose(CommandLeaveModule);
        then([this, &step, was = ReliefNow()] {
            ReturnSelectionToLayer();
            CurrentLayer = ReliefObjectLayer;
            SelectWholeCurrentLayer();
            step.run(*this);
            type("\x1B");                     // a box names those that can't follow
            choose(ReliefEditor);
            then([this, &step, was] {
                recalculate([this, &step, was] {
                    const auto map = MapOf(step.change);
                    if (!MadeByChance() && (map.onlyMoves() || !HasTexture())) failIf(MovedWrongly(was, ReliefNow(), map));
                    next();
                });
            });
        });
    });
}

void TWalker::saveAndOpen()
{
    way += " [save and open]";
    history.clear();
    recalculate([this] {
        DeleteFileIfThere("WALK.HRL");
        CopyFileBytes(ReliefFileName, "WALK.HRL");
        choose(CommandLeaveModule);
        then([this, was = ReliefNow()] {
            ReturnSelectionToLayer();
            const auto saved = StateNow();
            const auto lines = PropertiesOfElements(WholeLayer(ReliefObjectLayer));
            if (!WriteSldFile("WALK.SLD", SldWholeDrawing) || !LoadDrawingFile("WALK.SLD")) fail("the drawing can't be saved and opened");
            auto opened = StateNow();
            opened.relief = saved.relief, opened.paths = saved.paths, opened.pathsFit = saved.pathsFit;      // a drawing has none
            opened.properties = saved.properties;          // without those of deleted objects
            if (opened != saved || lines != PropertiesOfElements(WholeLayer(ReliefObjectLayer))) fail("opened:" + opened.differences(saved));
            choose(ReliefEditor);
            choose(OpenRelief);
            type("WALK.HRL\r");
            then([this, was] {
                if (ReliefNow().cells != was.cells) fail("the opened relief is another one");
                recalculate([this, was] {
                    if (!MadeByChance()) failIf(MovedWrongly(was, ReliefNow(), {}));
                    next();
                });
            });
        });
    });
}

void TWalker::runWalks(int count, unsigned first)
{
    walksLeft = count;
    seed = first;
    Script::Call([this] {
        AutomarkOn = true;
        LayerWindowProc = [](int, TLayerFlags&) { CurrentLayer = 5; return true; };
        StoreToolRecord(ToolCount - 1, {.FrText = "fine ball", .FEt = 1, .FrK = 0.02f, .SnR = 0.02f, .WSt = 1});
        auto settings = GetParam(GeneralBlock);
        settings.RampAngle = 90;              // the tool is on the surface from the start
        PutParam(GeneralBlock, settings);
        auto slope = GridOf(61, 46, [](int column, int row) { return 8 * column + 3 * row; });
        SaveWorkGrid(slope, "HANG.HRL");
        beginWalk();
    });
    RunSession();
    AutomarkOn = false;
    CHECK(failures == 0);
    MESSAGE(count, " walks, ", changes, " changes");
}

int NumberFrom(const char* variable, int otherwise)
{
    const char* text = std::getenv(variable);
    return text ? std::atoi(text) : otherwise;
}

}  // namespace

TEST_CASE_FIXTURE(TWalker, "one undo takes back one command in the relief editor, and nothing else changes anything")
{
    runWalks(NumberFrom("VOXA_RELIEF_WALKS", 5), unsigned(NumberFrom("VOXA_FIRST_WALK", 1)));
}
