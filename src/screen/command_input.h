// Waits for the user's next command, wherever it comes from: menus, buttons, keys, clicks in the drawing.
// Modules wait here too, in RunModuleLoop; ActiveModule says which keys and clicks apply.
#pragma once
#include "services/current_command.h"

void WaitForCommand();                                // leaves it in CurrentCommand; 0 when UiInterrupt ended the wait
void CheckPointerLeftView();                          // after a command: does the mouse button repeat it?
extern bool PressChooses;                             // it has ended a question beside the work area, and still chooses what lies there
void ReleaseMarkButton();
void ForgetHint();                                    // before a repaint

// A module in which texts are typed sets this. It runs on every turn of the wait and takes the keys: nobody else sees them.
extern void (*TypingProc)();

// The squares around the selection that scale and move it. Whoever draws them sets these; until then there are none.
struct TSelectionHandles {
    void (*place)() = nullptr;                        // draws them around the selection as it is now
    void (*remove)() = nullptr;
    bool (*drag)() = nullptr;                         // after a click: true when it was on one of them
};
extern TSelectionHandles SelectionHandles;
