// The program's one window: a canvas that shows itself, and a list of what the user did.
// Works without a display too. Nothing here waits but WaitInput().
#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>

#include "platform/canvas.h"

void StartWindow(int& argc, char** argv, std::string_view title);    // maximised; call once, before anything else that shows
void EndWindow();

TCanvas& ScreenCanvas();                    // as large as the window's inside; a new size makes a new, empty one
void Present();                            // shows what was drawn now; for the line that says "please wait"

enum class Key : uint8_t {
    None, Character, Control, Shift, Home, Up, PageUp, Left, Right, End, Down, PageDown, Delete, Insert,
    F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
};
enum class MouseButton : uint8_t { None, Left = 1, Right = 2, Middle = 16 };

struct InputEvent {
    enum class Kind : uint8_t { KeyDown, KeyUp, MouseMove, MouseDown, MouseUp, Wheel } kind = Kind::MouseMove;
    Key key = Key::None;
    char character = 0;                    // in the program's own set; Enter, Esc, Tab, Backspace and Ctrl+letter as control codes
    bool repeated = false;                 // sent by a key that is held down
    bool shift = false, control = false, alt = false;
    MouseButton button = MouseButton::None;
    uint8_t buttons = 0;                   // those held after the event, MouseButton values added up
    int x = 0, y = 0;
    int wheel = 0;                         // 120 a notch, forwards is positive
};

// Takes in what happened and shows what was drawn, at most every 16 ms. Never waits.
void PumpWindow();
std::optional<InputEvent> NextInput();     // the oldest event that wasn't taken yet
void SendInput(const InputEvent& event);   // as if the user had done it
void DropInput();                          // what waits, and what whoever takes the events still keeps
extern void (*InputDroppedProc)();
// Shows what was drawn and sleeps until something happens or the time is over; true when something did.
bool WaitInput(int milliseconds);

bool DrivenByScript();                     // a test plays the user: time says nothing about what the program does
void SetCaption(std::string_view text);
void SetWindowIcon(const TCanvas& icon);
void SetSystemWords(std::string_view language);        // of message boxes and file dialogs: "de", "en"
void OnClose(std::function<void()> close);             // the user closes the window
void OnResize(std::function<void()> resized);          // the canvas is new and wants to be drawn
void MovePointer(int x, int y);                        // to a point of the canvas

enum class TPointer : uint8_t { Arrow, Hidden, Busy, Cross, Relief, Help };
void SetPointer(TPointer pointer);

void Beep();
