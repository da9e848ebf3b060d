// The program's one window as its loops see it: a queue of keys and the state of the mouse, polled.
// A key is one byte in the program's own set; an extended key is 0 followed by its code.
// A loop that waits for the user asks TrackCursor, ReadMouse, UpdateMouseState, ReadKeyCode or
// WaitForInput: these sleep while nothing happens. KeyWaiting and PumpMessages never sleep, so that
// a long calculation may ask as often as it likes.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "platform/canvas.h"

enum TMouseState : uint8_t { MouseNone = 0, MouseMiddle = 1, MouseLeft = 2, MouseRight = 4, MouseBoth = 6, MouseF5 = 8 };

enum TExtendedKey : uint8_t {              // second byte of an extended key
    KeyF1 = 59, KeyF2, KeyF3, KeyF4, KeyF5, KeyF6, KeyF7, KeyF8, KeyF9,
    KeyHome = 71, KeyUp, KeyPageUp, KeyLeft = 75, KeyRight = 77, KeyEnd = 79, KeyDown, KeyPageDown, KeyDelete = 83,
    KeyCtrlHome = 254, KeyCtrlEnd = 255,
};
constexpr uint8_t NoKey = 255;             // LastKey without a key
constexpr uint8_t KeyEscape = 27;

extern uint8_t MouseButtons;               // a TMouseState; anybody may store a click here
extern int MouseX, MouseY;                 // of the last mouse event
extern int WheelDelta;                     // whoever uses it sets it to 0
extern uint8_t LastKey;                    // taken by TranslateKey, upper case
extern bool ExtendedKeyFlag;               // LastKey came from an extended key
extern bool TypingText;                    // keys stay in the queue for ReadKeyCode, and Shift means a capital
extern bool TypingAhead;                   // they only stay there while something is drawn
enum TUiInterrupt : uint8_t {
    InterruptLeaves = 1,                   // the loop that runs ends
    InterruptRedrawn = 2,                  // the screen was redrawn: a window on it draws itself again
    InterruptNewMenus = 201,               // for RebuildMainScreen: they are in another language
};
extern uint8_t UiInterrupt;                // 0: none
// What each is made of stands in the table of store/redraw.cpp.
enum TGraphicMode : int {
    ModeLayers = 0, ModeFile = 1, ModeDrawing = 2, ModeStampPaths = 3, ModeStampTracks = 4, ModeDrawingOverRelief = 5,
    ModeRelief = 7, ModeReliefInGrey = 8, ModeFileOverRelief = 9, ModePathLayers = 10, ModeFileOnPlainPlate = 11,
    ModeDrawingOverScan = 12, ModeTrack = 13, ModeDrawingOverPicture = 14, ModePathLayersOverRelief = 15,
    ModeFileOverFullRelief = 16, ModeReliefOnPlate = 17, ModeReliefAlone = 18, ModeFileWithoutZoom = 20, ModeFileOnGrid = 21,
    ModeTrackOnGrid = 22, ModeEmpty = 23, ModeFileOnPlate = 24, ModeLayersOverRelief = 25, ModeScan = 26, ModeNothing = 127,

    ModeOfModule = 25,                     // the same number, as a GraphicMode: RedrawProc draws what there is
    ModeCleared = 97,                      // the empty work area
    ModeBeforeStart = 254, ModeAfterEnd = 255,             // nothing to repaint
};
extern uint8_t GraphicMode;                // what the work area shows: a TGraphicMode
extern uint8_t SoundMode;                  // 1 beep, 2 warning beep, 3 silent alerts

extern void (*RepaintProc)();              // redraws the whole screen
extern void (*PaintNotifyProc)();          // right before that
extern void (*RedrawProc)();               // redraws the work area after a zoom or pan
extern void (*HelpKeyProc)();              // F9
extern void (*CloseProc)();                // the window's close button

void CreateMainWindow(int& argc, char** argv);
void DestroyMainWindow();                  // ends the process
void SetWindowCaption(std::string_view text);
void SetMousePos(int x, int y);            // a point of the window

void PumpMessages();
int MouseState();                          // as it stands, without looking for news
void UpdateMouseState();
int PollMouse();                           // UpdateMouseState, then MouseState
TPixel ReadMouse();
bool KeyWaiting();
bool EscTyped();                           // for long operations: other keys are forgotten, unless a text is typed
uint8_t ReadKeyCode();                     // waits for one; after a 0 comes the code of an extended key
void ClearKeyBuffer();
void PushKey(uint8_t key);
void PushExtendedKey(uint8_t code);
bool ShiftKeyUp();
bool CtrlKeyUp();
void TranslateKey(int& x, int& y);         // acts on one key of the queue, see LastKey
void CallHelpKey();

void WaitMouseRelease();
void WaitForInput();
void WaitForInputTimeout(int milliseconds);
bool WaitYesNo();
void Delay(int milliseconds);
void SignalBeep();
void AlertSound();
