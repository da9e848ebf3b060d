// Drives the program in tests. One step runs whenever the program waits for the user, in forms and
// message boxes too, so a script needs no pauses. Waiting on after the last step ends the test run.
#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/window.h"

namespace Script {

void Start(int width = 1280, int height = 1024);           // opens the window without a display and forgets old steps
void PressKeys(std::string_view characters);               // a step each; "\r" is Enter, "\x1B" Esc
void PressKey(Key key, bool control = false, bool shift = false, bool alt = false);
void MoveMouse(int x, int y);                              // in the form on top, else in the program's window
void Click(int x, int y, MouseButton button = MouseButton::Left);
void Drag(int x1, int y1, int x2, int y2);
void TurnWheel(int delta);
void PressButton(std::string_view caption);                // of the form or box on top, once there is one
// Until the next Start: boxes that come are left with OK or No, and where nothing is planned any more, Esc ends the waiting.
void LeaveAllBoxes(std::vector<std::string>& texts);
void AcceptAllBoxes(std::vector<std::string>& texts, std::string_view file);             // the same with Enter; where a file is asked for, with that name
void Call(std::function<void()> step);                     // looks at something
void TakePicture(std::string_view file);                   // PNG of what the user sees, forms included
bool Done();                                               // no step is left

}  // namespace Script
