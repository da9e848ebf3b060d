#include "ui/main_window.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <deque>
#include <utility>

#include "platform/clock.h"
#include "platform/window.h"
#include "services/current_command.h"
#include "services/logged_files.h"
#include "services/program_texts.h"
#include "services/session_log.h"
#include "services/sounds.h"
#include "services/system.h"
#include "ui/drawing.h"
#include "ui/widgets/status_message.h"
#include "ui/world_view.h"

constinit uint8_t MouseButtons = 0;
constinit int MouseX = 0, MouseY = 0;
constinit int WheelDelta = 0;
constinit uint8_t LastKey = NoKey;
constinit bool ExtendedKeyFlag = false;
constinit uint8_t UiInterrupt = 0;
constinit bool TypingText = false, TypingAhead = false;
constinit uint8_t GraphicMode = ModeBeforeStart;
constinit uint8_t SoundMode = 1;
void (*RepaintProc)() = nullptr;
void (*PaintNotifyProc)() = nullptr;
void (*RedrawProc)() = nullptr;
void (*HelpKeyProc)() = nullptr;
void (*CloseProc)() = nullptr;

namespace {

constexpr size_t KeyQueueLength = 1000, HeldKeyLength = 16;        // what is typed ahead counts; what a held key adds soon doesn't
constexpr uint32_t StaleAfter = 300;           // milliseconds: clicks into a program that calculates are forgotten
constexpr int PollsThatSeeAClick = 3;          // however short it was: some loops ask twice in one turn

std::deque<uint8_t> Keys;

struct TMouseInput {
    InputEvent event;
    uint32_t arrived;
};
std::deque<TMouseInput> MouseInput;            // what no loop has asked for yet
int HeldButtons = 0;                           // MouseButton values added up
bool ShiftHeld = false, ControlHeld = false;
int PollsSincePress = 0;

// --- keys ----------------------------------------------------------------------------------------

constexpr struct { Key key; uint8_t code; } ExtendedKeys[] = {
    {Key::Home, KeyHome}, {Key::Up, KeyUp}, {Key::PageUp, KeyPageUp}, {Key::Left, KeyLeft}, {Key::Right, KeyRight},
    {Key::End, KeyEnd}, {Key::Down, KeyDown}, {Key::PageDown, KeyPageDown}, {Key::Delete, KeyDelete},
};
constexpr uint8_t AltLetters[] = {30, 48, 46, 32, 18, 33, 34, 35, 23, 36, 37, 38, 50, 49, 24, 25, 16, 19, 31, 20, 22, 47, 17, 45, 21, 44};

uint8_t Upper(uint8_t key) { return uint8_t(UpperCaseGerman({reinterpret_cast<const char*>(&key), 1})[0]); }

uint8_t AltCodeOf(uint8_t key)                 // 0: none
{
    if (key >= 'A' && key <= 'Z') return AltLetters[key - 'A'];
    if (key >= '1' && key <= '9') return uint8_t(120 + key - '1');
    return key == '0' ? 129 : 0;
}

uint8_t CodeWithControl(uint8_t code)
{
    if (code == KeyHome) return KeyCtrlHome;
    return code == KeyEnd ? uint8_t(KeyCtrlEnd) : code;
}

void TakeKey(const InputEvent& event)
{
    const bool down = event.kind == InputEvent::Kind::KeyDown;
    ShiftHeld = event.key == Key::Shift ? down : event.shift;
    ControlHeld = event.key == Key::Control ? down : event.control;
    if (!down) return;
    if (event.key != Key::Shift && event.key != Key::Control) EndStatusText();
    if (event.repeated && Keys.size() >= HeldKeyLength) return;
    if (event.key >= Key::F1 && event.key <= Key::F9 && !event.repeated) PushExtendedKey(uint8_t(KeyF1 + int(event.key) - int(Key::F1)));
    if (event.key == Key::Character) {
        if (!event.alt) PushKey(uint8_t(event.character));
        else if (const uint8_t code = AltCodeOf(Upper(uint8_t(event.character)))) PushExtendedKey(code);
    }
    for (const auto& known : ExtendedKeys)
        if (event.key == known.key) PushExtendedKey(event.control ? CodeWithControl(known.code) : known.code);
}

// --- mouse ---------------------------------------------------------------------------------------

void SetButtonsFromMouse()
{
    MouseButtons = HeldButtons & int(MouseButton::Middle) ? uint8_t(MouseMiddle) : uint8_t((HeldButtons & 3) * 2);
    if (MouseButtons == MouseRight && ShiftHeld) MouseButtons = MouseMiddle;
}

// True when the loop has to see this before the next one comes.
bool TakeMouse(const InputEvent& event)
{
    ShiftHeld = event.shift;
    ControlHeld = event.control;
    if (event.kind == InputEvent::Kind::Wheel) {
        WheelDelta = event.wheel;
        return true;
    }
    MouseX = event.x;
    MouseY = event.y;
    const bool pressed = event.buttons & ~HeldButtons, changed = event.buttons != HeldButtons;
    HeldButtons = event.buttons;
    if (pressed) PollsSincePress = 0;
    if (pressed) EndStatusText();
    return changed;
}

void TakeNextMouseInput()
{
    while (!MouseInput.empty()) {
        const InputEvent event = MouseInput.front().event;
        const bool releases = event.kind != InputEvent::Kind::Wheel && (HeldButtons & ~event.buttons);
        if (releases && PollsSincePress < PollsThatSeeAClick) return;
        MouseInput.pop_front();
        if (TakeMouse(event)) return;
    }
}

void ForgetStaleClicks()
{
    while (!MouseInput.empty() && TickCount() - MouseInput.front().arrived > StaleAfter) {
        const auto kind = MouseInput.front().event.kind;
        if (kind != InputEvent::Kind::Wheel) TakeMouse(MouseInput.front().event);
        MouseInput.pop_front();
    }
}

void TakeEvents()
{
    while (const auto event = NextInput()) {
        if (event->kind == InputEvent::Kind::KeyDown || event->kind == InputEvent::Kind::KeyUp) TakeKey(*event);
        else MouseInput.push_back({*event, TickCount()});
    }
}

void ForgetInput()
{
    Keys.clear();
    MouseInput.clear();
    HeldButtons = 0;
    ShiftHeld = ControlHeld = false;
    MouseButtons = MouseNone;
    WheelDelta = 0;
}

const bool Connected = [] { InputDroppedProc = ForgetInput; return true; }();

// --- waiting -------------------------------------------------------------------------------------

using TClock = std::chrono::steady_clock;
TClock::time_point LastPoll, LastInput;
bool DrewSincePoll = false;

// Input ends a sleep at once. What a loop does by the clock, such as hints and held buttons, comes late by it.
int LongestSleep(TClock::duration sinceInput)
{
    using namespace std::chrono_literals;
    return HeldButtons || sinceInput < 1s ? 10 : sinceInput < 10s ? 50 : 100;
}

// A loop that asks again at once, without having drawn or calculated anything, waits for the user: it may sleep.
void SleepWhileIdle()
{
    using namespace std::chrono_literals;
    const auto now = TClock::now();
    const bool drew = std::exchange(DrewSincePoll, false), calculated = now - LastPoll > 200us && !DrivenByScript();
    if (!MouseInput.empty() || !Keys.empty()) LastInput = now;
    else if (!drew && !calculated) WaitInput(LongestSleep(now - LastInput));
    PumpMessages();
    LastPoll = TClock::now();
}

// --- the window ----------------------------------------------------------------------------------

void PaintMainWindow()
{
    if (GraphicMode >= ModeBeforeStart || !RepaintProc) return;
    const TDrawOn window(ScreenCanvas());
    if (PaintNotifyProc) PaintNotifyProc();
    UiInterrupt = 0;
    RepaintProc();
    ResetViewport();
}

TCanvas DrawIcon()                              // a cutter's V
{
    constexpr int size = 256;
    constexpr TPixel cutter[] = {{40, 52}, {88, 52}, {128, 158}, {168, 52}, {216, 52}, {150, 212}, {106, 212}};
    TCanvas large(size, size, 0x005FB8), icon(64, 64);
    large.SetPen(0xFFFFFF);
    large.SetBrush(0xFFFFFF);
    large.Polygon(cutter);
    icon.Stretch(large, {0, 0, size, size}, {0, 0, 64, 64});
    return icon;
}

}  // namespace

void CreateMainWindow(int& argc, char** argv)
{
    StartWindow(argc, argv, ProductName());
    SetWindowIcon(DrawIcon());
    OnResize(PaintMainWindow);
    OnClose([] { if (CloseProc) CloseProc(); });
    PumpProc = PumpMessages;
    BeforeBoxProc = WaitMouseRelease;
    ScreenMaxX = ScreenCanvas().Width() - 1;
    ScreenMaxY = ScreenCanvas().Height() - 1;
}

void DestroyMainWindow()
{
    EndWindow();
    std::exit(0);
}

void SetWindowCaption(std::string_view text) { SetCaption(text); }

// Notches and clicks that wait happened on the point that the pointer follows: they move with it.
void SetMousePos(int x, int y)
{
    MovePointer(x, y);
    TakeEvents();
    for (auto& waiting : MouseInput) waiting.event.x = x, waiting.event.y = y;
    MouseX = x;
    MouseY = y;
}

// --- the queue -----------------------------------------------------------------------------------

void PumpMessages()
{
    DrewSincePoll = DrewSincePoll || ScreenCanvas().Changed();
    PumpWindow();
    TakeEvents();
    ForgetStaleClicks();
}

int MouseState() { return MouseButtons; }

void UpdateMouseState()
{
    PumpMessages();
    SleepWhileIdle();
    PollsSincePress++;
    TakeNextMouseInput();
    SetButtonsFromMouse();
}

int PollMouse()
{
    UpdateMouseState();
    return MouseState();
}

TPixel ReadMouse()
{
    UpdateMouseState();
    return {MouseX, MouseY};
}

bool KeyWaiting()
{
    PumpMessages();
    return !Keys.empty();
}

uint8_t ReadKeyCode()
{
    while (!KeyWaiting()) SleepWhileIdle();
    const uint8_t key = Keys.front();
    Keys.pop_front();
    return key;
}

bool EscTyped()
{
    if (!KeyWaiting() || TypingText || TypingAhead) return false;
    const int key = ReadKeyCode();
    if (key == 0) ReadKeyCode();               // an extended key is two bytes
    return key == KeyEscape;
}

void ClearKeyBuffer() { Keys.clear(); }

static bool RoomForKeys(size_t count) { return Keys.size() + count <= KeyQueueLength; }

void PushKey(uint8_t key)
{
    if (RoomForKeys(1)) Keys.push_back(key);
    else Beep();
}

void PushExtendedKey(uint8_t code)
{
    if (!RoomForKeys(2)) return Beep();
    Keys.push_back(0);
    Keys.push_back(code);
}

bool ShiftKeyUp() { return !ShiftHeld; }
bool CtrlKeyUp() { return !ControlHeld; }

void CallHelpKey()
{
    if (HelpKeyProc) HelpKeyProc();
    LastKey = NoKey;
}

namespace {

void TranslatePlainKey()
{
    switch (LastKey) {
    case '\r': case 'J': case 'O': case 'Y': MouseButtons = MouseLeft; break;
    case 27: case 'N':
        MouseButtons = MouseRight;
        ErrorCode = 1;
        break;
    case 2: LogError(0, "***MARKE*** " + DateText() + TimeText()); break;
    default: break;
    }
}

void TranslateExtendedKey(uint8_t code)
{
    for (int letter = '0'; letter <= 'Z'; letter++)
        if (AltCodeOf(uint8_t(letter)) == code) { LastKey = uint8_t(letter + 128); return; }
    LastKey = code;
    switch (code) {
    case KeyF2: MouseButtons = MouseMiddle; break;
    case KeyF5: MouseButtons = MouseF5; break;
    case KeyF7: case KeyF8:
        ZoomAtCursor(code == KeyF7);
        LastKey = NoKey;
        break;
    case KeyF9: if (CommandReady) CallHelpKey(); break;
    case 8: case KeyF1: case KeyF3: case KeyF4: case KeyF6: case KeyHome: case KeyUp: case KeyPageUp: case KeyLeft: case KeyRight:
    case KeyEnd: case KeyDown: case KeyPageDown: case KeyDelete: break;
    default: LastKey = NoKey; break;
    }
}

}  // namespace

void TranslateKey(int& x, int& y)
{
    const uint8_t key = ReadKeyCode();
    ExtendedKeyFlag = key == 0;
    LastKey = Upper(key);
    if (ExtendedKeyFlag) TranslateExtendedKey(ReadKeyCode());
    else TranslatePlainKey();
    const int inX = std::clamp(x, -5, std::max(ScreenMaxX, -5)), inY = std::clamp(y, -5, std::max(WorkBottom + 5, -5));
    if (inX != x || inY != y) SetMousePos(inX, inY);
    x = inX;
    y = inY;
}

// --- waits and sounds ----------------------------------------------------------------------------

void WaitMouseRelease()
{
    do UpdateMouseState();
    while (MouseState() != 0);
}

void WaitForInput()
{
    do UpdateMouseState();
    while (Keys.empty() && MouseState() == 0 && UiInterrupt != InterruptLeaves);
    ClearKeyBuffer();
}

void WaitForInputTimeout(int milliseconds)
{
    const uint32_t start = TickCount();
    do UpdateMouseState();
    while (Keys.empty() && MouseState() == 0 && UiInterrupt != InterruptLeaves && TickCount() - start <= uint32_t(milliseconds));
    if (!Keys.empty() && ReadKeyCode() == 0) ReadKeyCode();
}

bool WaitYesNo()
{
    ClearKeyBuffer();
    while (true) {
        UpdateMouseState();
        if (MouseState() == MouseLeft) return true;
        if (MouseState() == MouseRight || UiInterrupt == InterruptLeaves) return false;
        if (!KeyWaiting()) continue;
        const uint8_t key = Upper(ReadKeyCode());
        if (key == 0) ReadKeyCode();
        return key == '\r' || key == 'J' || key == 'O' || key == 'Y';
    }
}

void Delay(int milliseconds)
{
    Present();
    Sleep(milliseconds);
}

void SignalBeep()
{
    if (SoundMode == 1 || SoundMode == 2) SystemBeep(SoundMode == 2 ? BeepWarning : BeepDefault);
}

void AlertSound()
{
    if (SoundMode != 3 && !PlaySoundEvent(99)) SignalBeep();
}
