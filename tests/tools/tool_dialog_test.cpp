#include "tools/tool_dialog.h"

#include <array>
#include <doctest/doctest.h>

#include "platform/text.h"
#include "services/parameter_store.h"
#include "store/tool_table.h"
#include "support/menus.h"
#include "tools/tool_sketch.h"
#include "tools/value_entry.h"
#include "ui/main_window.h"
#include "ui/palettes.h"
#include "ui/screen.h"

namespace {

struct TScreen {
    std::array<TToolRecord, 7> tools;
    int index = 2;

    TScreen()
    {
        StartScreen();
        SetStandardPalette();
        PutParam(ToolDisplayModeBlock, int32_t(0));
        for (size_t i = 0; i < tools.size(); i++) tools[i] = {.FEt = 1, .FrS = 1, .FWi = 10, .WSt = uint16_t(i + 1), .ToolColor = uint16_t(i)};
    }
    bool choose(std::string_view keys, int page = ToolPagePlain)
    {
        Script::PressKeys(keys);
        const bool chosen = ChooseTool("Werkzeug", tools, index, page);
        CHECK(Script::Done());
        CHECK(GroundIsWhole());
        return chosen;
    }
    static void PressOk() { Script::PressKey(Key::F1); }
};

}  // namespace

TEST_CASE_FIXTURE(TScreen, "a tool is edited field by field, and the next one follows its last field")
{
    Script::PressKeys("Stichel\r3\r0.2\r30\r\r1,5\r2\r\r\r20000\r\r7\r");
    Script::PressKeys("Kegel\r");              // of tool 3
    PressOk();
    CHECK(choose(""));
    CHECK(index == 3);
    CHECK(tools[2].FrText == "Stichel");
    CHECK(float(tools[2].SnR) == 3);
    CHECK(float(tools[2].FrS) == 0.2f);
    CHECK(float(tools[2].FWi) == 30);
    CHECK(float(tools[2].FEt) == 1.5f);
    CHECK(float(tools[2].Off) == 2);
    CHECK(float(tools[2].Spd) == 20000);
    CHECK(int(tools[2].WSt) == 7);
    CHECK(tools[3].FrText == "Kegel");
}

TEST_CASE_FIXTURE(TScreen, "an infeed that is typed is on, one that Enter only passes stays as it is")
{
    tools[2].Zu[0] = 1;
    for (size_t i = 1; i < 5; i++) tools[2].Zu[i] = 3;
    Script::PressKeys("\r\r\r\r\r\r\r\r\r\r\r\r" "1\r\r" "2\r\r" "\r\r");
    Script::PressKey(Key::F1);
    CHECK(choose("", ToolPageInfeeds));
    CHECK((tools[2].Zu[0] == 1 && tools[2].Zu[1] == 2 && tools[2].Zu[2] == 3));
    CHECK(int(tools[2].ZuFlags) == 0b11);
}

TEST_CASE_FIXTURE(TScreen, "a sketch shows the tool's name whole")
{
    constexpr int wholeLine = 15, left = 100, top = 100;
    auto tool = tools[0];
    tool.FrText = "ÄÖÜÅgjpq"_t;
    tool.SnR = 3, tool.FrS = 0.036f;
    DrawToolSketch(left, top, left + 104, top + 144, tool);
    CHECK(RowsWithInk({true, left + 3, top + 2, left + 100, top + 17}) == wholeLine);
}

TEST_CASE_FIXTURE(TScreen, "what was typed before a cancel changes nothing")
{
    const auto before = tools;
    CHECK_FALSE(choose("Stichel\r3\r\x1B"));
    CHECK(index == 2);
    CHECK(std::memcmp(&tools, &before, sizeof tools) == 0);
}

TEST_CASE_FIXTURE(TScreen, "lengths across the tool can be typed as diameters")
{
    PutParam(ToolDisplayModeBlock, int32_t(1));
    Script::PressKeys("\r10\r");
    PressOk();
    CHECK(choose(""));
    CHECK(float(tools[2].SnR) == 5);
    CHECK(float(tools[2].FrS) == 1);
}

TEST_CASE_FIXTURE(TScreen, "a slimmer shank takes the tip with it")
{
    Script::PressKeys("\r0.5\r");
    PressOk();
    CHECK(choose(""));
    CHECK(float(tools[2].FrS) == 0.5f);
}

TEST_CASE_FIXTURE(TScreen, "a field or a whole tool is copied to others, which keep their colours")
{
    constexpr int listX = 300, secondLine = 250, feedRow = 473;
    tools[3].FrText = "Quelle", tools[3].VXY = 5;

    Script::Click(listX, secondLine, MouseButton::Right);  // tool 3 stands below tool 2
    ChooseEntry(4);
    Script::PressKeys("0,5-6\r");
    Script::Click(listX, feedRow, MouseButton::Right);
    ChooseEntry(3);
    PressOk();
    CHECK(choose(""));
    for (const int i : {0, 5, 6}) CHECK(tools[size_t(i)].FrText == "Quelle");
    CHECK(tools[1].FrText.empty());
    for (size_t i = 0; i < tools.size(); i++) {
        CHECK(float(tools[i].VXY) == 5);
        CHECK(int(tools[i].ToolColor) == int(i));
    }
}

TEST_CASE_FIXTURE(TScreen, "a type of tool is taken with its values, but in the tool's own colour")
{
    const auto before = tools;
    const auto chooseType = [] { Script::Click(710, 322); };
    chooseType();
    Script::PressKeys("\x1B");
    PressOk();
    CHECK(choose(""));
    CHECK(std::memcmp(&tools, &before, sizeof tools) == 0);

    chooseType();
    Script::Click(413, 265);                   // the second one
    PressOk();
    CHECK(choose(""));
    CHECK(float(tools[2].FrS) == 1.5f);
    CHECK(float(tools[2].FEt) == 3);
    CHECK(int(tools[2].ToolColor) == 2);
    CHECK(std::memcmp(&tools[3], &before[3], sizeof tools[3]) == 0);
}

TEST_CASE("tool numbers are listed one by one or as ranges")
{
    const struct { const char* text; std::vector<int> numbers; bool valid = true; } cases[] = {
        {"1,3,7-11 15", {1, 3, 7, 8, 9, 10, 11, 15}}, {"7 - 9", {7, 8, 9}}, {"7 9", {7, 9}}, {"1-3-5", {1, 2, 3, 4, 5}}, {" 199 ", {199}}, {"", {}},
        {"5-3", {}, false}, {"200", {}, false}, {"-3", {}, false}, {"3-", {}, false}, {"3--4", {}, false}, {"99999999999", {}, false},
    };
    for (const auto& c : cases) {
        CAPTURE(std::string(c.text));
        const auto numbers = ParseToolNumbers(c.text);
        REQUIRE(numbers.has_value() == c.valid);
        if (!c.valid) continue;
        TToolNumbers expected;
        for (const int number : c.numbers) expected.set(size_t(number));
        CHECK(*numbers == expected);
    }
}

TEST_CASE_FIXTURE(TScreen, "a slider gives what is typed, and what its bar is clicked at")
{
    float value = 20;
    Script::PressKeys("7,25\r");
    EnterToolValue(5, "Drehzahl", value, 1, 50);
    CHECK(value == 7.25f);
    Script::MoveMouse(932, 173);                   // what happens while the slider opens is for the release before it
    Script::Click(932, 173);
    Script::PressKeys("\r");
    EnterToolValue(5, "Drehzahl", value, 0, 100);
    CHECK(value == doctest::Approx(52).epsilon(0.02));
    CHECK(GroundIsWhole());
}

TEST_CASE_FIXTURE(TScreen, "the wheel steps through the tools")
{
    for (const int turn : {-120, -120, -120, 120}) Script::Call([turn] { WheelDelta = turn; });
    PressOk();
    CHECK(choose(""));
    CHECK(index == 4);
}
