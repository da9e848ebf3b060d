#include "ui/main_window.h"

#include "shell/services/not_built.h"

constinit uint8_t MouseButtons{};
constinit int MouseX{}, MouseY{};
constinit int WheelDelta{};
constinit uint8_t LastKey{};
constinit bool ExtendedKeyFlag{};
constinit uint8_t UiInterrupt{};
constinit uint8_t GraphicMode{};
constinit uint8_t SoundMode{};
constinit void (*RepaintProc)() = nullptr;
constinit void (*PaintNotifyProc)() = nullptr;
constinit void (*RedrawProc)() = nullptr;
constinit void (*HelpKeyProc)() = nullptr;
constinit void (*CloseProc)() = nullptr;

void CreateMainWindow(int&, char**) { NotBuilt("CreateMainWindow"); }
void DestroyMainWindow() { NotBuilt("DestroyMainWindow"); }
void SetWindowCaption(std::string_view) { NotBuilt("SetWindowCaption"); }
void SetMousePos(int, int) { NotBuilt("SetMousePos"); }
void PumpMessages() { NotBuilt("PumpMessages"); }
int MouseState() { NotBuilt("MouseState"); return {}; }
void UpdateMouseState() { NotBuilt("UpdateMouseState"); }
int PollMouse() { NotBuilt("PollMouse"); return {}; }
Point ReadMouse() { NotBuilt("ReadMouse"); return {}; }
bool KeyWaiting() { NotBuilt("KeyWaiting"); return {}; }
uint8_t ReadKeyCode() { NotBuilt("ReadKeyCode"); return {}; }
void ClearKeyBuffer() { NotBuilt("ClearKeyBuffer"); }
void PushKey(uint8_t) { NotBuilt("PushKey"); }
void PushExtendedKey(uint8_t) { NotBuilt("PushExtendedKey"); }
bool ShiftKeyUp() { NotBuilt("ShiftKeyUp"); return {}; }
bool CtrlKeyUp() { NotBuilt("CtrlKeyUp"); return {}; }
void TranslateKey(int&, int&) { NotBuilt("TranslateKey"); }
void CallHelpKey() { NotBuilt("CallHelpKey"); }
void WaitMouseRelease() { NotBuilt("WaitMouseRelease"); }
void WaitForInput() { NotBuilt("WaitForInput"); }
void WaitForInputTimeout(int) { NotBuilt("WaitForInputTimeout"); }
bool WaitYesNo() { NotBuilt("WaitYesNo"); return {}; }
void Delay(int) { NotBuilt("Delay"); }
void SignalBeep() { NotBuilt("SignalBeep"); }
void AlertSound() { NotBuilt("AlertSound"); }
