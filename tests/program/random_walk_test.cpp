// Random walks through the whole program, made from a seed: menu lines, keys and clicks, with Esc, F1, Enter, undo and visits to
// modules at any place. Nobody says what a command has to do. What is looked at are rules that always hold:
// - each element is in one place: its layer's file, or the selection with a note of its home;
// - a command that is given up leaves the drawing, its name and the settings as they were;
// - what a command did can be undone and redone exactly;
// - a visit to a module in which nothing is done changes nothing, whatever keys are pressed there;
// - what was done in a module can be undone, here or there, and "Undo" in the drawing never changes the relief alone.
// VOXA_WALKS=2000 runs so many, VOXA_FIRST_WALK names the first seed. A walk that breaks a rule is told in words.
#include <map>
#include <random>
#include <set>

#include "documents/drawing_file.h"
#include "program/user.h"
#include "screen/menus.h"
#include "services/file_handles.h"
#include "services/parameter_file.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/object_properties.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/undo.h"
#include "store/vectors.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr int MostUndos = 17;
std::string Bytes(const TVectorArray& records) { return {reinterpret_cast<const char*>(records.data()), records.size() * sizeof(TVectorRecord)}; }

struct TDrawingNow {                          // wherever its elements lie
    std::map<int, std::string> layers;
    std::string texts, properties, name;
    bool operator==(const TDrawingNow&) const = default;
};

TDrawingNow Now()
{
    TDrawingNow now;
    for (int layer = 0; layer <= HighestLayer; layer++)
        if (const auto records = WholeLayer(layer); !records.empty()) now.layers[layer] = Bytes(records);
    for (const auto& slot : ReadTextStore().lines)
        if (TextLineHasText(slot.line)) now.texts += std::string(reinterpret_cast<const char*>(&slot.line), sizeof slot.line);
    now.properties = ReadWholeFile("EIGENSCH.TMP");
    now.name = CurrentDrawingName();
    return now;
}

std::string Difference(const TDrawingNow& before, const TDrawingNow& now)
{
    std::string text;
    const auto part = [](const TDrawingNow& drawing, int layer) {
        const auto found = drawing.layers.find(layer);
        TVectorArray records(found == drawing.layers.end() ? 0 : found->second.size() / sizeof(TVectorRecord));
        if (!records.empty()) std::memcpy(records.data(), found->second.data(), found->second.size());
        return Text(records).substr(0, 300);
    };
    for (int layer = 0; layer < LayerCount; layer++)
        if (const auto was = part(before, layer), is = part(now, layer); was != is)
            text += "\n    layer " + std::to_string(layer) + ": " + was + "\n      now " + is;
    if (before.texts != now.texts) text += "\n    texts: " + std::to_string(before.texts.size()) + " bytes, now " + std::to_string(now.texts.size());
    if (before.properties != now.properties) text += "\n    properties: " + before.properties + "\n      now " + now.properties;
    if (before.name != now.name) text += "\n    name: " + before.name + ", now " + now.name;
    return text;
}

std::string SettingsNow()                     // without the time spent
{
    auto general = GetParam(GeneralBlock);
    general.WorkSeconds = general.WorkMilliseconds = 0;
    PutParam(GeneralBlock, general);
    return AllParams();
}

std::string ChangedBlocks(std::string_view before, std::string_view now)
{
    std::string blocks;
    size_t at = before.size() - size_t(ParamOffset(ParamBlockCount) - ParamOffset(0));
    for (int block = 0; block < ParamBlockCount; block++) {
        const size_t size = size_t(ParamBlockSizes[block]);
        size_t first = 0;
        while (first < size && before[at + first] == now[at + first]) first++;
        const bool onView = block == GuideLinesBlock || block == CrossingMarksBlock;      // shown as soon as somebody asks for them
        if (first < size && !onView) blocks += " " + std::to_string(block) + "+" + std::to_string(first);
        at += size;
    }
    return blocks;
}

// --- what may happen -------------------------------------------------------------------------------

std::vector<int> MenuCommands(std::initializer_list<std::pair<int, int>> pages)
{
    constexpr int others[] = {632, 636, 859, 3098, 3099, 7940, 8917, CommandExit};     // undo itself, text editors that ask on Esc, a browser, the end
    std::set<int> commands;
    for (const auto& [first, last] : pages)
        for (int page = first; page <= last; page++)
            for (const auto& line : ReadMenuPage(page))
                if (line.command > 0 && line.command < MenuPageCommand) commands.insert(line.command);
    for (const int command : others) commands.erase(command);
    return {commands.begin(), commands.end()};
}

// --- a walk ----------------------------------------------------------------------------------------

class TWalker : public TProgramUser {
public:
    void walk(unsigned first, unsigned count)
    {
        end = first + count;
        seed = first;
        Script::Call([this] { begin(); });
    }
    int broken = 0;

private:
    using TNext = std::function<void()>;

    std::mt19937 random;
    unsigned seed = 0, end = 0;
    int stepsLeft = 0;
    std::string told, settings, relief;
    TDrawingNow before, after;
    std::vector<int> commands;
    int command = 0;                          // the last one
    int escapes = 0;                          // that it took to come back from it

    int below(int count) { return int(random() % unsigned(count)); }
    bool chance(int percent) { return below(100) < percent; }
    void tell(const std::string& words) { told += "\n  - " + words; }
    void fail(const std::string& words)
    {
        broken++;
        MESSAGE("walk ", seed, ": ", words, told);
        stepsLeft = 0;
    }
    static std::string NameOf(int command) { return std::to_string(command) + " \"" + MenuTextOfCommand(command) + '"'; }

    // --- the program waits for the next command, or whatever it waits for is given up ---
    void settle(TNext then, int tries = 0)
    {
        Script::Call([=, this] {
            const int mode = CurrentCommand;
            CurrentCommand = 0;
            CommandReady = true;
            Script::Call([=, this] {
                const bool waits = !CommandReady;          // only the wait for a command has taken it
                CommandReady = false;
                CurrentCommand = mode;
                if (waits && ActiveModule == ModuleMain) {
                    escapes = tries;
                    return then();
                }
                if (tries > 300) {
                    fail("the program doesn't come back");
                    std::abort();
                }
                constexpr int dropCurve = 659;             // there Esc would lose the work, and does nothing
                if (waits) choose(ActiveModule == ModuleCurveEditor ? dropCurve : CommandLeaveModule);
                else if (tries % 10 == 9) Script::Click(600, 500, MouseButton::Right);
                else Script::PressKeys("\x1B");
                settle(then, tries + 1);
            });
        });
    }

    void begin()
    {
        static const auto factory = AllParams();
        if (seed == end) return finish();
        random.seed(seed);
        told.clear();
        stepsLeft = 6;
        PutAllParams(factory);
        CurrentLayer = 0;
        ClearSelection();
        FreeUndoStores();
        draw();
        if (commands.empty()) commands = MenuCommands({{2, 10}, {FirstPopupPage, HighestMenuPage}});
        next();
    }
    void finish()
    {
        Script::Call([] { CloseProc(); });
    }

    void draw()
    {
        const auto box = [](float x, float y, float size) {
            return Rectangle(x, y, x + size, y + size);
        };
        for (int layer = 0; layer < LayerCount; layer++)
            if (FileThere(LayerFileName(layer))) CreateEmptyFile(LayerFileName(layer));
        TVectorArray first;
        for (int i = 0; i < 4; i++)
            for (const auto& r : box(float(10 + 25 * i), 10, float(5 + 3 * i))) first.push_back(r);
        DrawingTexts.reset();
        WriteWholeFile("EIGENSCH.TMP", "");
        if (seed % 2 == 0) {                  // every other drawing has a group with a hole's property, and a text
            for (const auto& r : {Start(10, 30, -1012), P(20, 30), P(20, 40), P(10, 30), P(14, 32, -10001), P(17, 32), P(17, 35), P(14, 32)})
                first.push_back(r);
            WriteObjectProperties(12, "BOHRUN 2.5");
            auto text = DefaultTextLine();
            text.text = "Anna";
            text.x = 60, text.y = 40;
            WriteTextLine(1, text);
            LoadTextStoreHeader();
        }
        WriteVectorFile(LayerFileName(0), first);
        WriteVectorFile(LayerFileName(3), box(20, 60, 20));
        WriteVectorFile(LayerFileName(5), TVectorArray{Start(70, 50), P(90, 70), P(110, 50)});
        CountAllLayers();
    }

    // --- steps ---
    void next()
    {
        if (stepsLeft-- <= 0) {
            seed++;
            return Script::Call([this] { begin(); });
        }
        settle([this] {
            look();
            before = Now();
            settings = SettingsNow();
            switch (below(10)) {
            case 0: return pick();
            case 1: return pressKeys();
            case 2: return visitModule();
            case 3: return giveUp();
            case 4: case 5: return workInModule();
            default: return work();
            }
        });
    }

    void look()                               // the first rule
    {
        if (SelectionParked) fail("the selection is still parked");
        const auto home = ReadHome(SelectionFile);
        if (SelectionActive != home.has_value()) fail("the selection has no home");
        if (home && home->layer != CurrentLayer) fail("the selection belongs to layer " + std::to_string(home->layer) + ", not to the current one");
        for (int layer = 0; layer <= HighestLayer; layer++)
            if (LayerRecordCounts[size_t(layer)] != VectorRecordCount(LayerFileName(layer))) fail("layer " + std::to_string(layer) + " was not counted");
    }

    void clickAt(float x, float y) { Script::Click(WorldToScreenX(x), WorldToScreenY(y)); }
    void pointAtContour()
    {
        const float x = float(10 + 25 * below(4)), y = float(10 + 20 * below(2));
        tell("a click at " + std::to_string(int(x)) + ", " + std::to_string(int(y)));
        Script::Call([=, this] { clickAt(x, y); });
    }
    void pick()                               // a contour with a click, or all
    {
        choose(CommandSelect);
        pointAtContour();
        settle([this] {
            if (const auto now = Now(); now != before) fail("a click changed the drawing" + Difference(before, now));
            next();
        });
    }

    void pressKeys()                          // those that only change what is seen or selected
    {
        static constexpr struct { const char* words; int key; } keys[] = {{"+", '+'}, {"-", '-'}, {"Ctrl+A", 1}, {"Ctrl+C", 3}, {"Esc", 27}};
        for (int i = below(3); i >= 0; i--) {
            const auto& key = keys[below(int(std::size(keys)))];
            tell(key.words);
            Script::Call([code = key.key] { PushKey(uint8_t(code)); });
            waitForButtons();
        }
        settle([this] {
            if (const auto now = Now(); now != before) fail("these keys changed the drawing" + Difference(before, now));
            next();
        });
    }

    void workInModule()                       // with what is selected
    {
        static constexpr struct { int command, firstPage, lastPage; } modules[] = {
            {9945, 44, 50}, {9945, 44, 50}, {9915, 15, 15}, {9923, 23, 23}, {9929, 29, 29}, {9917, 17, 17}, {9911, 11, 11}, {9920, 20, 20}, {9920, 21, 21},
        };
        constexpr int newRelief = 1715, manyTexts = 9921;
        const auto& module = modules[below(int(std::size(modules)))];
        FreeUndoStores();
        relief = ReliefNow();
        tell(NameOf(module.command));
        choose(module.command);
        if (module.command == CommandTextEditor) Script::PressKeys("Ute");
        if (module.firstPage == 21) choose(manyTexts);
        if (module.firstPage == 44) {
            choose(newRelief);
            enter('f');
        }
        const auto offered = MenuCommands({{module.firstPage, module.lastPage}});
        for (int i = 1 + below(3); i > 0; i--) {
            command = offered[size_t(below(int(offered.size())))];
            if (beginsAnew(command)) continue;
            tell("in it " + NameOf(command));
            choose(command);
            for (const char what : ways[below(int(std::size(ways)))]) enter(what);
            for (int escape = 0; escape < 3; escape++) enter('x');
        }
        settle([this] {
            look();
            undoHere(MostUndos);
        });
    }
    static std::string ReliefNow() { return FileThere(ReliefFileName) ? ReadWholeFile(ReliefFileName) : ""; }
    bool isAsBefore() const
    {
        const auto now = Now();
        return now.layers == before.layers && now.texts == before.texts && ReliefNow() == relief;
    }
    void undoHere(int tries)
    {
        if (isAsBefore()) return next();
        choose(CommandUndo);
        settle([=, this, was = Now(), reliefWas = ReliefNow()] {
            const auto now = Now();
            const bool changed = now != was;
            if (!changed && ReliefNow() != reliefWas) fail("Undo in the drawing has changed the relief alone");
            if (tries == 0) return fail("can't be undone" + Difference(before, now) + (ReliefNow() == relief ? "" : "\n    nor can the relief")), next();
            changed ? undoHere(tries - 1) : undoOnRelief(tries - 1);
        });
    }
    void undoOnRelief(int tries)
    {
        choose(ReliefEditor);
        choose(CommandUndo);
        enter('x');                           // it may say that there is nothing
        settle([=, this] { undoHere(tries); });
    }

    void visitModule()
    {
        static constexpr int modules[] = {9911, 9917, 9929, 9923, 9944, 9945, 9948, 9915, 3200};
        static constexpr struct { const char* words; int key; } keys[] = {
            {"Ctrl+Z", 26}, {"Ctrl+Y", 25}, {"Ctrl+X", 24}, {"Ctrl+V", 22}, {"+", '+'}, {"-", '-'},
        };
        command = modules[below(int(std::size(modules)))];
        tell(NameOf(command));
        choose(command);
        for (int i = below(4); i > 0; i--) {
            const auto& key = keys[below(int(std::size(keys)))];
            tell(std::string("in it ") + key.words);
            Script::Call([code = key.key] {           // it may ask first whether the paths of another one may go
                if (ActiveModule != ModuleMain) PushKey(uint8_t(code));
            });
            waitForButtons();
        }
        settle([this] {
            if (const auto now = Now(); now != before) fail("the visit changed the drawing" + Difference(before, now));
            next();
        });
    }

    void giveUp()                             // Esc to whatever it asks
    {
        command = commands[size_t(below(int(commands.size())))];
        tell(NameOf(command) + ", given up");
        choose(command);
        settle([this] {
            const auto now = Now();
            if (escapes > 0 && now != before) fail("given up, it changed the drawing all the same" + Difference(before, now));
            if (const auto blocks = ChangedBlocks(settings, SettingsNow()); escapes > 0 && !blocks.empty()) fail("given up, it changed the settings" + blocks);
            checkUndo();
        });
    }

    static constexpr std::string_view ways[] = {"f", "ff", "fefe", "eeee", "nf", "ppx", "pppp", "pnx", "cf", "cff", "ccx", "cpp", "cex", "sfs", "ssss", "sesf"};
    void enter(char what)
    {
        const auto number = [this] { return std::to_string(5 + below(90)); };
        switch (what) {
        case 'e': tell("Enter"), Script::PressKeys("\r"); break;
        case 'f': tell("F1"), Script::PressKey(Key::F1); break;              // accepts a dialog
        case 'x': tell("Esc"), Script::PressKeys("\x1B"); break;
        case 'c': pointAtContour(); break;
        case 'n': case 'p': {
            const auto typed = what == 'n' ? number() : number() + ' ' + number();
            tell(typed + " Enter"), Script::PressKeys(typed + "\r");
            break;
        }
        default: {
            const int x = 100 + 20 * below(40), y = 120 + 20 * below(40);
            tell("a click on the screen at " + std::to_string(x) + ", " + std::to_string(y));
            Script::Click(x, y);
        }
        }
        waitForButtons();
    }

    void work()                               // as commands want it: dialogs, places, contours; or whatever comes to the user's mind
    {
        if (chance(60)) {
            tell("Ctrl+A");
            Script::Call([] { PushKey(1); });
            waitForButtons();
        }
        command = commands[size_t(below(int(commands.size())))];
        tell(NameOf(command));
        choose(command);
        for (const char what : ways[below(int(std::size(ways)))]) enter(what);
        settle([this] { checkUndo(); });
    }

    // What was done is undone and redone, in as many steps as it took.
    void checkUndo()
    {
        after = Now();
        if (after.layers == before.layers && after.texts == before.texts) return next();       // "Save as" only gives it a name
        if (beginsAnew(command)) return next();
        undo(0);
    }
    void undo(int steps)                      // a choice, or what the letters will look like, is a step of its own
    {
        choose(CommandUndo);
        settle([=, this] {
            const auto undone = Now();
            if (undone.layers == before.layers && undone.texts == before.texts) return redo(steps + 1);
            if (steps == MostUndos) return fail("can't be undone" + Difference(before, undone)), next();
            undo(steps + 1);
        });
    }
    void redo(int steps)
    {
        choose(CommandRedo);
        settle([=, this] {
            if (steps > 1) return redo(steps - 1);
            const auto redone = Now();
            if (redone.layers != after.layers || redone.texts != after.texts) fail("isn't redone as it was" + Difference(after, redone));
            next();
        });
    }
    static bool beginsAnew(int command)
    {
        constexpr int commands[] = {36, 37, 38, 39, 3011, 3012, 3192, 3194, 6006};
        return std::ranges::find(commands, command) != std::end(commands);
    }
};

unsigned NumberOf(const char* variable, unsigned otherwise)
{
    const char* text = std::getenv(variable);
    return text ? unsigned(std::atoi(text)) : otherwise;
}

}  // namespace

TEST_CASE_FIXTURE(TWalker, "random walks lose nothing between two clicks")
{
    walk(NumberOf("VOXA_FIRST_WALK", 1), NumberOf("VOXA_WALKS", 10));
    RunSession();
    CHECK(broken == 0);
}
