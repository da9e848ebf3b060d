// Random walks through the relief editor and back to the drawing, from a seed. One undo takes back one command, wherever the user is
// by then, and redo brings exactly that back; looking, leaving and coming back change nothing; what can be put out is what the relief
// that is shown would give now. VOXA_RELIEF_WALKS=1000 runs so many, VOXA_FIRST_WALK names the first seed.
#include <cstdlib>
#include <random>

#include "program/user.h"
#include "relief/reliefs.h"
#include "relief/relief_results.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_layer.h"
#include "reliefobjects/object_model.h"
#include "services/file_handles.h"
#include "services/vector_arrays.h"
#include "store/layer_choice.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "store/vectors.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"

namespace {

constexpr int Undo = 632, Redo = 636, EditRelief = 9945, Leave = 9998, Machine = 1787;
constexpr float Width = 60, Height = 45;

std::string Bytes(std::string_view file) { return FileThere(file) ? ReadWholeFile(file) : ""; }

struct TState {
    std::string relief, paths, selected, properties;
    std::array<std::string, LayerCount> layers;
    std::array<float, 4> plate;

    bool operator==(const TState&) const = default;
    std::string differences(const TState& other) const
    {
        std::string text;
        const auto add = [&](const std::string& name, const auto& a, const auto& b) { if (!(a == b)) text += " " + name; };
        add("relief", relief, other.relief);
        add("paths", paths, other.paths);
        add("selected", selected, other.selected);
        add("properties", properties, other.properties);
        add("plate", plate, other.plate);
        for (size_t i = 0; i < layers.size(); i++) add("layer" + std::to_string(i), layers[i], other.layers[i]);
        return text;
    }
};

TState StateNow()
{
    TState state{.relief = Bytes(ReliefFileName), .paths = {}, .selected = {}, .properties = Bytes("EIGENSCH.TMP"), .layers = {}, .plate = {}};
    for (int layer = 0; layer < 16; layer++) state.paths += Bytes(PLayerFileName(layer)) + '|';
    for (int layer = 0; layer < LayerCount; layer++) state.layers[size_t(layer)] = Text(WholeLayer(layer));
    state.selected = (SelectionParked ? Bytes("VekArZw.TMP") : "") + (SelectionActive ? Bytes("VekAR1.TMP") : "");
    state.plate = {PlateExtents.min.x, PlateExtents.min.y, PlateExtents.max.x, PlateExtents.max.y};
    return state;
}

struct TWalker;
struct TAction {
    const char* name;
    int command;
    void (*answer)(TWalker& user);
};

struct TWalker : TProgramUser {
    std::mt19937 random;
    unsigned seed = 0;
    int walksLeft = 0, stepsLeft = 0, changes = 0, failures = 0;
    std::string way;
    TState before, after, beforeChange;
    bool canBeUndone = false;                 // the last change, from the drawing

    int below(int count) { return int(random() % unsigned(count)); }
    template <class T> const T& oneOf(const std::vector<T>& values) { return values[size_t(below(int(values.size())))]; }

    // --- answers ---
    void pickEntry(int entry) const { Script::Click(660, 504 + 21 * (entry - 1)); }      // of a menu at the cursor
    void accept() const { Script::PressKey(Key::F1); }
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

    // --- the walk ---
    void then(std::function<void()> step) const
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
    void expect(const TState& wanted, const char* when)
    {
        const auto now = StateNow();
        if (!(now == wanted)) fail(std::string(when) + ":" + now.differences(wanted));
    }
    void beginWalk();
    void next();
    void leave();
    void settle(int tries);
    void check();
    void runWalks(int count, unsigned first);
};

constexpr TAction InEditor[] = {
    {"new relief", 1715, [](TWalker& user) { user.accept(); }},
    {"mirror", 1738, [](TWalker& user) { user.pickEntry(1 + user.below(5)); }},
    {"filter", 1741, [](TWalker& user) { user.pickEntry(1 + user.below(4)); user.accept(); }},
    {"level curves", 1778, [](TWalker& user) { user.accept(); }},
    {"recalculate", 1731, [](TWalker&) {}},
    {"delete", 1732, [](TWalker& user) { user.clickObject(); Script::PressKey(Key::F2); }},
    {"dissolve", 1732, [](TWalker& user) { user.clickObject(); Script::PressKey(Key::F1); }},
    {"copy as vectors", 1772, [](TWalker& user) { user.clickObject(); }},
    {"object", 0, nullptr},
    {"object", 0, nullptr},
    {"object", 0, nullptr},
    {"machine", Machine, [](TWalker& user) { user.accept(); }},
    {"paths to layer", 3123, [](TWalker& user) { user.accept(); }},
    {"look", 1747, [](TWalker&) {}},
    {"info", 1750, [](TWalker&) {}},
    {"position", 1739, [](TWalker& user) { user.pickEntry(1 + user.below(3)); Script::PressKeys("\x1B"); }},
};

void TWalker::beginWalk()
{
    random.seed(seed);
    way.clear();
    FreeUndoStores();
    for (int layer = 0; layer < LayerCount; layer++) CreateEmptyFile(LayerFileName(layer));
    DeletePLayersFrom(0);
    ClearSelection();
    const auto rectangle = [](float x1, float y1, float x2, float y2) { return TVectorArray{Start(x1, y1), P(x2, y1), P(x2, y2), P(x1, y2), P(x1, y1)}; };
    for (int i = 0; i < 3; i++) AppendVectorFile(LayerFileName(i % 2), rectangle(float(4 + 18 * i), 5, float(18 + 18 * i), float(20 + below(20))));
    CurrentLayer = 0;
    CountAllLayers();
    PlateExtents = {{KindBoxMin, 0, 0}, {KindBoxMax, Width, Height}};
    auto relief = GridOf(61, 46, [&](int column, int row) { return 5 * column + (row > 20 ? 100 : 0); });
    SaveWorkGrid(relief, ReliefFileName);
    stepsLeft = 5 + below(26);
    next();
}

void TWalker::next()
{
    if (stepsLeft-- <= 0) {
        if (ActiveModule != ModuleMain) return leave();
        if (--walksLeft <= 0) return Script::Call([] { CloseProc(); });
        seed++;
        return beginWalk();
    }
    Script::MoveMouse(600, 500);
    before = StateNow();
    if (ActiveModule == ModuleMain) {
        way += " edit";
        Script::Call([layer = oneOf<int>({0, 0, 1, ReliefObjectLayer}), selects = below(2)] {
            ReturnSelectionToLayer();
            CurrentLayer = layer;
            if (selects && VectorRecordCount(CurrentLayerFile()) > 0) SelectWholeCurrentLayer();
        });
        choose(EditRelief);
        return then([this] {
            if (ActiveModule == ModuleReliefEditor) return next();
            fail("the editor doesn't open");
            CloseProc();
        });
    }
    if (below(8) == 0) return leave();
    const auto& action = InEditor[below(int(std::size(InEditor)))];
    way += std::string(" ") + action.name;
    if (action.command == 0) {
        constexpr TObjectKind usual[] = {ObjectBorder, ObjectCambered, ObjectLine, ObjectContourCourse};
        const auto kinds = ReliefObjectKinds();
        const auto& kind = below(3) ? *FindReliefObjectKind(usual[below(int(std::size(usual)))]) : kinds[size_t(below(int(kinds.size())))];
        if (kind.command == 0 || kind.takes == OwnVectors) return next();
        way += std::to_string(kind.command);
        choose(kind.command);
        acceptObject(kind.kind);
    } else {
        choose(action.command);
        action.answer(*this);
    }
    then([this] { settle(0); });
}

// The drawing stays whole, and takes back what was changed last on the relief.
void TWalker::leave()
{
    way += " leave";
    const auto last = StateNow();
    choose(Leave);
    then([this, last] { expect(last, "leaving"); });
    if (canBeUndone && below(2)) {
        choose(Undo);
        then([this, was = beforeChange] { expect(was, "undo in the drawing"); });
        choose(Redo);
        then([this, last] { expect(last, "redo in the drawing"); });
    }
    if (below(2)) Script::PressKeys("\x1B");
    canBeUndone = false;
    then([this] { next(); });
}

void TWalker::settle(int tries)
{
    if (CurrentCommand == 0 || CurrentCommand == CommandSelect) return check();
    if (tries > 40) {                         // nothing after it would mean anything
        fail("command " + std::to_string(CurrentCommand) + " goes on");
        return CloseProc();
    }
    Script::PressKeys(tries % 4 == 3 ? "\r" : "\x1B");      // some ask whether to give up
    then([this, tries] { settle(tries + 1); });
}

void TWalker::check()
{
    after = StateNow();
    if (after == before) return next();
    changes++;
    way += '!';
    canBeUndone = true;
    beforeChange = before;
    choose(Undo);
    then([this] { expect(before, "undo"); });
    choose(Redo);
    then([this] { expect(after, "redo"); next(); });
}

void TWalker::runWalks(int count, unsigned first)
{
    walksLeft = count;
    seed = first;
    Script::Call([this] {
        AutomarkOn = true;
        LayerWindowProc = [](int, TLayerFlags&) { CurrentLayer = 5; return true; };
        StoreToolRecord(ToolCount - 1, {});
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
