// Drives the program in tests. One step runs whenever the program waits for the user, in forms and
// message boxes too, so a script needs no pauses. Waiting on after the last step ends the test run.
#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "platform/window.h"

namespace Script {

void start();                              // opens the window without a display and forgets old steps
void keys(std::string_view characters);    // one step each; "\r" is Enter, "\x1B" Esc
void key(Key key, bool control = false, bool shift = false, bool alt = false);
void move(int x, int y);
void click(int x, int y, MouseButton button = MouseButton::Left);      // in the form on top, else in the program's window
void drag(int x1, int y1, int x2, int y2);
void wheel(int delta);
void press(std::string_view caption);      // a button of the form or box on top
void type(std::string_view text);          // into the control that has the focus
void call(std::function<void()> step);     // looks at something
void picture(std::string_view file);       // PNG of what the user sees, forms included
bool done();                               // no step is left

}  // namespace Script
