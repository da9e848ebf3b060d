#include "ui/main_window.h"

#include <doctest/doctest.h>
#include <string>

#include "platform/script.h"
#include "services/logged_files.h"

namespace {

std::string WaitingKeys(int count)
{
    std::string keys;
    for (int i = 0; i < count; i++) keys += char(ReadKeyCode());
    return keys;
}

}  // namespace

TEST_CASE("keys arrive as bytes, extended ones as two")
{
    Script::Start();
    Script::PressKeys("a\x84\r");
    Script::PressKey(Key::Home, true);
    Script::PressKey(Key::Up);
    Script::PressKey(Key::F5);
    CHECK(WaitingKeys(9) == std::string("a\x84\r\0\xFE\0\x48\0\x3F", 9));
    CHECK_FALSE(KeyWaiting());
}

TEST_CASE("a full queue takes no half of an extended key")
{
    ClearKeyBuffer();
    for (int i = 0; i < 999; i++) PushKey('x');
    PushExtendedKey(KeyUp);
    PushKey('y');
    PushKey('z');
    CHECK(WaitingKeys(1000) == std::string(999, 'x') + 'y');
    CHECK_FALSE(KeyWaiting());
}

TEST_CASE("a key that is held while nobody waits adds only a few")
{
    Script::Start();
    for (int i = 0; i < 50; i++) SendInput({.kind = InputEvent::Kind::KeyDown, .key = Key::Character, .character = '5', .repeated = i > 0});
    CHECK(WaitingKeys(16) == std::string(16, '5'));
    CHECK_FALSE(KeyWaiting());
}

TEST_CASE("a click is seen by the loop that waits, however short it is")
{
    Script::Start();
    Script::Click(300, 200);
    Script::Click(310, 210, MouseButton::Right);
    Script::Click(320, 220, MouseButton::Middle);
    const struct { int state, x, y; } clicks[] = {{MouseLeft, 300, 200}, {MouseRight, 310, 210}, {MouseMiddle, 320, 220}};
    for (const auto& click : clicks) {
        while (PollMouse() == 0) {}
        CHECK(MouseState() == click.state);
        CHECK(MouseX == click.x);
        CHECK(MouseY == click.y);
        WaitMouseRelease();
    }
}

TEST_CASE("keys that stand for clicks")
{
    Script::Start();
    const struct { const char* keys; int state, lastKey, error; } cases[] = {
        {"\r", MouseLeft, 13, 0}, {"j", MouseLeft, 'J', 0}, {"\x1B", MouseRight, 27, 1}, {"n", MouseRight, 'N', 1}, {"x", 0, 'X', 0},
    };
    for (const auto& c : cases) {
        CAPTURE(c.lastKey);
        Script::PressKeys(c.keys);
        MouseButtons = 0;
        ErrorCode = 0;
        int x = 100, y = 0;
        TranslateKey(x, y);
        CHECK(MouseState() == c.state);
        CHECK(LastKey == c.lastKey);
        CHECK(ErrorCode == c.error);
    }
}

TEST_CASE("yes is Enter, J, O, Y or a left click; an arrow key is none")
{
    Script::Start();
    const struct { void (*answer)(); bool yes; } cases[] = {
        {[] { Script::PressKeys("j"); }, true}, {[] { Script::PressKeys("\r"); }, true}, {[] { Script::PressKeys("n"); }, false},
        {[] { Script::PressKey(Key::End); }, false}, {[] { Script::Click(50, 50); }, true}, {[] { Script::Click(50, 50, MouseButton::Right); }, false},
    };
    for (const auto& c : cases) {
        c.answer();
        CHECK(WaitYesNo() == c.yes);
        WaitMouseRelease();
    }
}
