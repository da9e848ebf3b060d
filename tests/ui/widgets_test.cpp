#include <doctest/doctest.h>

#include "platform/clipboard.h"
#include "platform/clock.h"
#include "platform/text.h"
#include "screen.h"
#include "services/logged_files.h"
#include "ui/widgets/alignment_grid.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/calculator.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/choice_field.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/spin_box.h"
#include "ui/widgets/status_line.h"
#include "ui/widgets/tab_panel.h"

// --- windows ---

TEST_CASE("windows put back what was below them, in whatever way they are left")
{
    StartScreen();
    {
        TPopupWindowRecord outer(100, 400, 100, 300), inner(-5, 2000, 250, 280, 2);
        OpenPopupWindow(outer);
        DrawWindowBoxStd(outer.X1, outer.Y1, outer.X2, outer.Y2, "Outer");
        OpenPopupWindow(inner);
        CHECK(inner.X1 == 0);
        CHECK(inner.X2 == ScreenMaxX);
        DrawWindowBoxStd(inner.X1, inner.Y1, inner.X2, inner.Y2, "|Inner");
        CHECK_FALSE(GroundIsWhole());
    }
    CHECK(GroundIsWhole());
    Script::PressKeys("\x1B");
    ChooseAlignment("Reference point", 140);
    CHECK(GroundIsWhole());
}

TEST_CASE("a window that was drawn over shows itself again, and closes onto the new picture")
{
    StartScreen();
    TPopupWindowRecord window(100, 200, 100, 200);
    int drawn = 0;
    OpenPopupWindowSlot([&] { DrawWindowBoxStd(100, 100, 200, 200, ""); drawn++; }, window);
    SetFillRGB(0xFFFFFF);
    FillRectRGB(0, 0, ScreenMaxX, ScreenMaxY, GroundColor);
    RepaintPopupWindows();
    CHECK(drawn == 1);
    CHECK_FALSE(GroundIsWhole());
    ClosePopupWindowSlot(window);
    RepaintPopupWindows();
    CHECK(drawn == 1);
    CHECK(GroundIsWhole());
}

TEST_CASE("the seventeenth window that wants to be repainted opens without that")
{
    StartScreen();
    std::vector<std::unique_ptr<TPopupWindowRecord>> windows;
    ErrorCode = 0;
    for (int i = 0; i < 17; i++) {
        CHECK(ErrorCode == 0);
        windows.push_back(std::make_unique<TPopupWindowRecord>(10, 50, 10, 50));
        OpenPopupWindowSlot([] {}, *windows.back());
    }
    CHECK(ErrorCode == 1);
    CHECK(windows.back()->RepaintSlot == NoRepaintSlot);
    ErrorCode = 0;
    while (!windows.empty()) windows.pop_back();
}

TEST_CASE("a window is dragged by its title and stays on the screen")
{
    const struct { int toX, toY; bool onGrid; int x1, y1; } cases[] = {
        {213, 160, false, 163, 150}, {213, 165, true, 160, 160}, {5000, 700, false, 923, 667}, {0, 0, false, 0, 0},
    };
    for (const auto& c : cases) {
        CAPTURE(c.toX);
        StartScreen();
        TPopupWindowRecord window(100, 200, 100, 200, 6, c.onGrid);
        if (c.onGrid) window.X1 = 96, window.X2 = 200, window.Y1 = 96, window.Y2 = 191;
        OpenPopupWindow(window);
        DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, "Title");
        Script::Drag(150, 110, c.toX, c.toY);
        while (MouseState() == MouseNone) UpdateMouseState();
        CHECK(DragPopupWindow(window));
        CHECK(window.X1 == c.x1);
        CHECK(window.Y1 == c.y1);
        ClosePopupWindow(window);
        CHECK(GroundIsWhole());
    }
}

// --- menus and boxes ---

static TPopupMenuRecord ThreeEntries() { return {.X = 300, .Y = 200, .Title = "Menu", .Entries = {{"First"}, {"Second:90"}, {"Third"}, {""}}}; }

TEST_CASE("a menu gives the entry that was clicked, and 0 for none")
{
    const int firstRow = 200 + 24 + 4 + 10;
    const struct { int x, y; MouseButton button; int chosen; } cases[] = {
        {340, firstRow, MouseButton::Left, 1}, {340, firstRow + 21, MouseButton::Middle, 2}, {340, firstRow + 42, MouseButton::Left, 3},
        {340, firstRow, MouseButton::Right, 0},
    };
    for (const auto& c : cases) {
        CAPTURE(c.chosen);
        StartScreen();
        auto menu = ThreeEntries();
        Script::Click(c.x, c.y, c.button);
        CHECK(ShowPopupMenu(menu) == c.chosen);
        CHECK(GroundIsWhole());
    }
}

TEST_CASE("what a menu shows as unavailable can't be chosen and doesn't light up")
{
    StartScreen();
    auto menu = ThreeEntries();
    menu.Entries[1].State |= MenuUnavailable;
    menu.Entries[1].HotKey = 'S';
    const int secondRow = 200 + 24 + 4 + 31;
    uint32_t before = 0;
    Script::Call([&] { before = ScreenCanvas().PixelAt(310, secondRow); });
    Script::MoveMouse(340, secondRow);
    Script::Call([&] { CHECK(ScreenCanvas().PixelAt(310, secondRow) == before); });
    Script::Click(340, secondRow);
    Script::PressKeys("s");
    Script::Click(340, secondRow + 21);
    CHECK(ShowPopupMenu(menu) == 3);
}

TEST_CASE("Enter and Space take the entry that is lit: the marked one, or the one under the pointer")
{
    const int secondRow = 200 + 24 + 4 + 31;
    for (const char* key : {"\r", " "}) {
        CAPTURE(int(*key));
        StartScreen();
        auto menu = ThreeEntries();
        menu.Marked = 3;
        Script::MoveMouse(20, 700);
        Script::PressKeys(key);
        CHECK(ShowPopupMenu(menu) == 3);
        Script::MoveMouse(340, secondRow);
        Script::PressKeys(key);
        CHECK(ShowPopupMenu(menu) == 2);
    }
}

TEST_CASE("how a menu ends is its caller's choice")
{
    StartScreen();
    auto menu = ThreeEntries();
    menu.CloseOnArrows = true;
    Script::PressKey(Key::Down);
    CHECK(ShowPopupMenu(menu) == MenuLeftByArrow);
    Script::Click(20, 700);
    CHECK(ShowPopupMenuEx(menu, 21, MenuReportsClickOutside, 4, 300) == MenuClickedOutside);
    Script::Click(20, 700);
    CHECK(ShowPopupMenuEx(menu, 21, MenuClosesOnAnyClick, 4, 300) == MenuNone);
}

TEST_CASE("a menu at the edge is pulled onto the screen and opens there again")
{
    StartScreen();
    auto menu = ThreeEntries();
    menu.X = 1000;
    menu.Y = 760;
    Script::Click(ScreenMaxX - 50, ScreenMaxY - 10);
    CHECK(ShowPopupMenu(menu) == 3);
    CHECK(menu.X == 1000);
}

TEST_CASE("the choice box takes its buttons, F1, F2 and Esc")
{
    const struct { void (*answer)(); int result; } cases[] = {
        {[] { Script::PressKey(Key::F1); }, 7}, {[] { Script::PressKey(Key::F2); }, 8}, {[] { Script::PressKeys("\x1B"); }, 0},
        {[] { Script::Click(423, 453); }, 2},
    };
    for (const auto& c : cases) {
        CAPTURE(c.result);
        StartScreen();
        c.answer();
        CHECK(ShowChoiceBox("Title", "One\r\n\r\nTwo", {{"Yes", "OK"}, {"No"}, {"Later"}}, 7, 8) == c.result);
        CHECK(GroundIsWhole());
    }
    CHECK(ShowChoiceBox("Title", "\r\n", {{"Yes"}}) == 0);
}

TEST_CASE("keys press no button of a choice box that came up below the pointer")
{
    const struct { const char* keys; int marked, result; } cases[] = {{"joy\r", 3, 3}, {"\r\x1B", 0, 0}};
    for (const auto& c : cases) {
        CAPTURE(c.marked);
        StartScreen();
        SetMousePos(423, 453);
        Script::PressKeys(c.keys);
        CHECK(ShowChoiceBox("Title", "One\r\n\r\nTwo", {{"Yes", "OK"}, {"No"}, {"Later"}}, 7, 8, c.marked) == c.result);
    }
}

TEST_CASE("a tab panel offers the tabs with captions and its close button")
{
    StartScreen();
    TTabPanelRecord panel{.Title = "Settings", .TabCaptions = {"One", "Two", "Three"}};
    OpenTabPanel(panel);
    CHECK(panel.LastTab == 2);
    CHECK(panel.TabRowTop == 160);
    CHECK(panel.TabRegions[0].x1 == 233);
    const auto middle = [&](int tab) { return TPixel{(panel.TabRegions[tab].x1 + panel.TabRegions[tab].x2) / 2, panel.TabRegions[tab].y1 + 10}; };
    Script::Click(middle(4).x, middle(4).y);
    Script::Click(middle(2).x, middle(2).y);
    CHECK(ChoosePanelTab(panel) == 2);
    WaitMouseRelease();
    Script::PressKeys("\x1B");
    CHECK(ChoosePanelTab(panel) == NoTab);
    CloseTabPanel();
    CHECK(GroundIsWhole());
}

TEST_CASE("the button bar never offers a button that the mode doesn't show")
{
    StartScreen();
    const struct { int mode, statusLineWidth, visible; } cases[] = {{1, 772, 21}, {2, 772, 8}, {3, 697, 11}, {4, 798, 6}, {5, 672, 10}, {6, 773, 15}};
    for (const auto& c : cases) {
        CAPTURE(c.mode);
        ButtonBarMode = c.mode;
        RedrawButtonBar();
        int visible = 0;
        for (const auto& region : BarButtonRegions) visible += region.Used;
        for (const auto& region : StatusButtonRegions) visible += region.Used;
        CHECK(visible == c.visible);
        CHECK(StatusLineWidth == c.statusLineWidth);
        for (const auto& region : BarButtonRegions) CHECK((region.Used || region.x1 > ScreenMaxX));
    }
}

// --- fields ---

TEST_CASE("a field shows a text whole, from the rings of its capitals to the tails of its small letters")
{
    const auto text = std::string("ÄÖÜÅgjpq"_t), symbols = text + '\x1B';
    const auto unclipped = [](auto draw, std::string_view shown) {
        StartScreen();
        SetPenTextRGB(0);
        draw(400, 400, shown);
        return RowsWithInk({true, 396, 380, 600, 430});
    };
    const struct { TFieldPlace place; std::string text; TFieldColors colors; int rows; } cases[] = {
        {{10, 20, 20}, text, FieldIdle, unclipped(DrawTextDialogFont, text)},
        {{10, 20, 20, true}, text, FieldSelected, unclipped(DrawTextDialogFont, text)},
        {{10, 20, 20}, symbols, FieldIdle, unclipped(DrawTextXY, text)},
    };
    for (const auto& c : cases) {
        StartScreen();
        DrawFieldText(c.place, c.text, c.colors);
        CHECK(RowsWithInk({true, 80, 323, 239, 337}) == c.rows);
    }
}

TEST_CASE("a field takes keys as its kind says")
{
    const struct { int kind; const char *before, *keys, *after; int code; } cases[] = {
        {FieldNumber, "12.500", "7\r", "7", LeaveNext},            // the first digit replaces the number
        {FieldNumber, "12.500", "75\r", "75", LeaveNext},
        {FieldNumber, "12.500", "\b\b1\r", "12.51", LeaveNext},
        {FieldNumber, "0", "1,5\t", "1.5", LeaveNext},
        {FieldText, "ab", "cdef\r", "abcdef", LeaveNext},
        {FieldText, "ab", "cdefghij\r", "abcdefgh", LeaveNext},    // eight characters fit
        {FieldUpperCase, "", "\x84x\r", "\x8EX", LeaveNext},
        {FieldText, "ab", "\x1B", "ab", LeaveCancel},
        {FieldText, "ab", "\x0B" "b", "ab", LeaveLetterA + 1},
    };
    for (const auto& c : cases) {
        CAPTURE(c.keys);
        StartScreen();
        std::string text = c.before;
        for (const char key : std::string_view(c.keys)) PushKey(uint8_t(key));
        CHECK(EditTextField(10, 20, 8, c.kind, text) == c.code);
        CHECK(text == c.after);
    }
}

TEST_CASE("cursor keys move within a field, and leave it where its kind says so")
{
    StartScreen();
    std::string text = "abc";
    for (const int key : {KeyHome, KeyDelete, KeyRight}) PushExtendedKey(uint8_t(key));
    PushKey('x');
    PushExtendedKey(KeyUp);
    CHECK(EditTextField(10, 20, 8, FieldText, text) == LeaveUp);
    CHECK(text == "bxc");
    PushExtendedKey(KeyLeft);
    CHECK(EditTextField(10, 20, 8, FieldNumberLeaves, text) == LeaveLeft);
}

TEST_CASE("only the first line of a pasted text gets into a field, and no control characters")
{
    StartScreen();
    UiInterrupt = InterruptRedrawn;                           // the screen was redrawn before: no reason to leave
    SetClipboardText("a\tbc\r\nsecond line");
    std::string text = "x";
    for (const char key : std::string_view("\x16\r")) PushKey(uint8_t(key));
    CHECK(EditTextField(10, 20, 3, FieldText, text) == LeaveNext);
    CHECK(text == "xab");
    CHECK(int(UiInterrupt) == 2);
}

TEST_CASE("a pasted number comes in whole, or it would be another one")
{
    StartScreen();
    float value = 5;
    SetClipboardText("150+37.5+2.25");
    for (const char key : std::string_view("\x16\r")) PushKey(uint8_t(key));
    CHECK(EditRealField(value, 10, 20, 1000, 1, 3) == LeaveNext);
    CHECK(value == 189.75f);
}

TEST_CASE("a typed number outside the limits is asked again or clamped")
{
    StartScreen();
    float value = 5;
    for (const char key : std::string_view("20\r")) PushKey(uint8_t(key));
    CHECK(EditRealFieldClamped(value, 10, 20, 10, 1, 3) == LeaveNext);
    CHECK(value == 10);
    for (const char key : std::string_view("20\r3\r")) PushKey(uint8_t(key));
    CHECK(EditRealField(value, 10, 20, 10, 1, 3) == LeaveNext);
    CHECK(value == 3);
    for (const char key : std::string_view("4\x1B")) PushKey(uint8_t(key));
    CHECK(EditRealField(value, 10, 20, 10, 1, 3) == LeaveCancel);
    CHECK(value == 3);
    int32_t whole = 70000;
    for (const char key : std::string_view("x\r123456\r")) PushKey(uint8_t(key));
    CHECK(EditIntField(whole, 1000000, 0, 8, 10, 20) == LeaveNext);
    CHECK(whole == 123456);
}

TEST_CASE("a choice list opens above a field at the bottom of the screen")
{
    StartScreen();
    const int row = ScreenMaxY / 16 - 2;
    TChoiceListRecord list{10, row, 8, 1, {"one", "two", "three", "four"}};
    Script::Click(90, (row - 2) * 16 + 8);
    CHECK(RunChoiceList(list, true) == LeavePicked);
    CHECK(list.Selected == 3);
}

TEST_CASE("a letter field takes the letters that it offers, a yes/no field its menu")
{
    StartScreen();
    const TLetterChoice choices[] = {{'L', "left"}, {'R', "right"}, {'J', "yes"}};
    char letter = 'L';
    for (const char key : std::string_view("xro\t")) PushKey(uint8_t(key));
    CHECK(EditChoiceField(letter, choices, {10, 20, 9}) == LeaveDown);
    CHECK(letter == 'J');
    Script::Click(250, 300 + 24 + 4 + 31);     // the second entry
    CHECK(AskYesNoPopup(200, 300, "Sure?", 'J') == 'N');
    Script::PressKeys("\x1B");
    CHECK(AskYesNoPopup(200, 300, "Sure?", 'J') == 'J');
}

TEST_CASE("only a confirmed Esc stops a long operation")
{
    StartScreen();
    ErrorCode = 0;
    PushKey('x');
    CHECK_FALSE(EscPressed());
    PushExtendedKey(27);                       // its code byte isn't an Esc
    CHECK_FALSE(EscPressed());
    CHECK_FALSE(KeyWaiting());
    CHECK(ErrorCode == 0);
}

TEST_CASE("a spin box steps with the wheel and gives the old value back when cancelled")
{
    StartScreen();
    float value = 2.37f;
    Script::TurnWheel(120);
    Script::PressKey(Key::F1);
    CHECK(AskRealValue("Value", 3, value, 0, 10, 0.5f) == LeaveNext);
    CHECK(value == 3);
    Script::TurnWheel(120);
    Script::PressKeys("\x1B");
    CHECK(AskRealValue("Value", 3, value, 0, 10, 0.5f) == LeaveCancel);
    CHECK(value == 3);
    Script::PressKey(Key::F2);
    CHECK(AskRealValue("Value", 3, value, 0, 10, 0.5f) == LeaveMiddle);
    CHECK(GroundIsWhole());
    CHECK(SpinStepFor(-15) == 0.2f);
    CHECK(SpinStepFor(501) == 10);
}

TEST_CASE("among several spin fields, digits and the wheel go to the one under the pointer")
{
    for (const size_t pointed : {0u, 1u, 2u}) {
        CAPTURE(pointed);
        StartScreen();
        std::vector<TMultiSpinEntry> entries(3, {.Caption = "Value", .Value = 5, .Max = 10});
        TPopupWindowRecord window;
        LayOutMultiSpinWindow(10, 10, 5, entries, window, "Values");
        const TScreenRegion box = entries[pointed].Spin.ValueRegion;
        Script::MoveMouse(700, 600);
        Script::TurnWheel(120);                // beside the window: not for later
        Script::MoveMouse(box.x1 + 5, box.y1 + 5);
        Script::PressKeys("2\r");
        Script::TurnWheel(120);
        Script::PressKey(Key::F1);
        while (RunMultiSpinWindow(entries) == LeaveNone) continue;
        for (size_t i = 0; i < entries.size(); i++) CHECK(entries[i].Value == (i == pointed ? 3 : 5));
    }
}

TEST_CASE("a held button steps at once, waits, then runs, and stops at the limit")
{
    StartScreen();
    StopClock(1'000'000'000);
    TSpinFieldRecord spin{.Value = 0, .Min = 0, .Max = 3, .Step = 1};
    const struct { int sleep; float value; } steps[] = {{0, 1}, {390, 1}, {20, 2}, {30, 2}, {30, 3}, {60, 3}};
    for (const auto& step : steps) {
        Sleep(step.sleep);
        StepSpinValue(spin, 2);
        CAPTURE(step.sleep);
        CHECK(spin.Value == step.value);
    }
}

// --- the status line ---

TEST_CASE("coordinates are read as people type them")
{
    const struct { const char* text; int count; float x1, y1, x2; } cases[] = {
        {"10,5 20", 2, 10.5f, 20, 0}, {"3*4 7", 2, 12, 7, 0}, {"X1 Y-2", 2, 1, -2, 0}, {"5", 1, 5, 0, 0}, {"1 2 3 4 5 6 7", 6, 1, 2, 3}, {"", 0, 0, 0, 0},
        {"abc", 0, 0, 0, 0}, {"99999999999 5", 0, 0, 0, 0}, {"1..2 5", 0, 0, 0, 0},
    };
    for (const auto& c : cases) {
        CAPTURE(c.text);
        const auto input = ParseCoordinateInput(c.text);
        CHECK(input.Count == c.count);
        CHECK(float(input.Points[0].x) == c.x1);
        CHECK(float(input.Points[0].y) == c.y1);
        CHECK(float(input.Points[1].x) == c.x2);
    }
    StartScreen();
    Script::PressButton("Nein");               // a number is missing: is help wanted?
    CHECK(ParseCoordinateInput("10,5", 2).Count == 1);
    CHECK(Script::Done());
}

TEST_CASE("a point is typed, clicked or cancelled")
{
    StartScreen();
    Script::PressKeys("10,5 20\r");
    auto point = AskPoint("Point:");
    CHECK(int(point.kind) == 10);
    CHECK(float(point.x) == 10.5f);
    CHECK(float(point.y) == 20);
    Script::PressKeys("30,5\r");               // a number is missing: asked again
    Script::PressButton("Nein");
    Script::PressKeys("30 5\r");
    CHECK(float(AskPoint("Point:").y) == 5);
    Script::Click(200, 567);
    point = AskPoint("Point:");
    CHECK(int(point.kind) == 10);
    CHECK(float(point.x) == 100);
    CHECK(float(point.y) == 100);
    Script::PressKeys("\x1B");
    CHECK(int(AskPoint("Point:").kind) == 0);
}

TEST_CASE("a rectangle is spanned by two clicks, typed corners or dragging, in any direction")
{
    StartScreen();
    Script::Click(300, 467);
    Script::Click(200, 567);
    auto box = PickRectangle();
    REQUIRE(box);
    CHECK(float(box->min.x) == 100);
    CHECK(float(box->min.y) == 100);
    CHECK(float(box->max.x) == 150);
    CHECK(float(box->max.y) == 150);
    Script::Click(200, 567);
    Script::PressKeys("50\r");                 // a number is missing: asked again
    Script::PressButton("Nein");
    Script::PressKeys("50 30\r");
    box = PickRectangle();
    REQUIRE(box);
    CHECK(float(box->min.x) == 50);
    CHECK(float(box->min.y) == 30);
    Script::Click(200, 567);
    Script::Click(200, 567);
    CHECK_FALSE(PickRectangle());              // too thin
}

// --- the calculator ---

TEST_CASE("a field takes the calculator's result whole")
{
    constexpr int altR = 19;
    for (const auto& [keys, value] : {std::pair{"6*7=", 42}, {"1234*100=", 123400}}) {
        CAPTURE(keys);
        StartScreen();
        PushExtendedKey(altR);
        Script::PressKeys(keys + std::string("\r\r"));
        int number = 0;
        EditIntField(number, 1'000'000, 0, 4, 10, 10);
        CHECK(number == value);
    }
}

TEST_CASE("the calculator answers as its keys say")
{
    constexpr int altS = 31, altC = 46, altT = 20, altR = 19;
    const struct { const char* keys; std::vector<int> altKeys; const char* result; } cases[] = {
        {"2+3=", {}, "5.000000"}, {"12.5.", {}, "12.50000"}, {"7=", {}, "7.000000"}, {"5*3=\x19" "4=", {}, "0.00000000"},
        {"2+3*4=", {}, "20.00000"}, {"1/0=", {}, "10000000"}, {"3+", {}, ""}, {"0.5", {altS}, "30.00000"}, {"1.5", {altS}, "30.00000"},
        {"0", {altC}, "90.00000"}, {"1g", {altT}, "0.7853982"}, {"9", {17}, "3.000000"}, {"4", {47}, "-4.000000"}, {"12345678", {}, "12345678"},
        {"9999*9999=", {}, "99980000"}, {"5000*4000=/20=", {}, "1000000"}, {"6*7", {KeyF3}, "42.00000"},
        {"5+9", {17, KeyF3}, "8.000000"}, {"5*3", {47, KeyF3}, "-15.00000"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.keys);
        StartScreen();
        for (const char key : std::string_view(c.keys)) PushKey(uint8_t(key));
        for (const int key : c.altKeys) PushExtendedKey(uint8_t(key));
        PushExtendedKey(altR);
        CHECK(PocketCalculator() == c.result);
    }
}
