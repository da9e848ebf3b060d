// F9 shows the topic of whatever command is current, and dialogs on the way change that.
#include <set>

#include "program/user.h"
#include "services/vector_arrays.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "store/vectors.h"

namespace {

std::set<int> Asked;                           // the topics that F9 wanted

struct THelpSeeker : TProgramUser {
    THelpSeeker()
    {
        Asked.clear();
        StoreToolRecord(0, {.FEt = 1, .FrS = 0.5f, .SnR = 0.5f, .WSt = 1});
        HelpKeyProc = [] { Asked.insert(THelpAbout::Now()); };
    }
    void chooseForSquare(int command) const
    {
        waitForButtons();
        Script::Call([] {
            ClearSelection();
            WriteVectorFile("Layer0.TMP", Rectangle(10, 10, 50, 50));
            CountAllLayers();
        });
        choose(SelectAll);
        choose(command);
    }
    void pressHelpKey() const                  // while no command runs it would wait for one to explain
    {
        waitForButtons();
        Script::Call([] { if (CommandReady) SendInput({.kind = InputEvent::Kind::KeyDown, .key = Key::F9}); });
        waitForButtons();
        Script::Call(DropInput);               // a file dialog hasn't taken it
    }
    void leave() const
    {
        for (int window = 0; window < 3; window++) Script::PressKeys("\x1B"), waitForButtons();
    }
    void check(size_t atLeast) const
    {
        run();
        CHECK(Asked.size() >= atLeast);
        for (const int topic : Asked) {
            CAPTURE(topic);
            for (const std::string language : {"DE", "EN"}) {
                const auto head = "\n#" + std::to_string(10000 + topic).substr(1) + ' ';
                CHECK(ReadWholeFile(ProgramFolder + "Q7HELP" + language + ".TXT").find(head) != std::string::npos);
            }
        }
    }
};

}  // namespace

TEST_CASE_FIXTURE(THelpSeeker, "F9 finds a topic in the dialogs that offer it, and in those behind their menus")
{
    for (const int command : {20, 50, 83, 700, 701, 702, 710, 796, 797, 798, 854, 944}) chooseForSquare(command), pressHelpKey(), leave();
    for (const int menu : {51, 706, 709, 714, 801, 857, 862}) {
        chooseForSquare(menu), pressHelpKey();
        Script::PressKey(Key::Down), Script::PressKeys("\r"), pressHelpKey(), leave();
    }
    choose(CommandTextEditor), choose(FontOfText), pressHelpKey(), leave(); // the list of fonts
    check(20);
}

TEST_CASE_FIXTURE(THelpSeeker, "F9 finds a topic on the way to every output format")
{
    constexpr int formats = 25, dxf = 4, datron = 13;
    for (int entry = 1; entry <= formats; entry++) {
        Script::MoveMouse(555, 31);            // menus open where the command was chosen
        chooseForSquare(Output);
        if (entry == 1) pressHelpKey();
        Script::PressKey(Key::F1);
        if (entry == 1) pressHelpKey();
        pick(entry);
        if (entry == dxf || entry == datron) Script::PressKeys("job\r");       // their dialogs come after the file's name
        pressHelpKey(), leave();
    }
    check(9);
}

TEST_CASE_FIXTURE(THelpSeeker, "F9 explains what the text editor asks for, though the sign layout opened it")
{
    constexpr int lineLayout = 2, typeOnTheSign = 5, height = 1322;
    choose(AutomaticSign), pick(lineLayout);
    for (int dialog = 0; dialog < 2; dialog++) waitForButtons(), Script::PressKey(Key::F1);
    waitForButtons(), Script::PressKeys("\x1B");            // the list of texts
    waitForButtons(), pick(typeOnTheSign);
    choose(height), pressHelpKey(), leave();
    run();
    CHECK(Asked == std::set{height});
}
