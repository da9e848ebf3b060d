#include "platform/window.h"

#include "shell/services/not_built.h"

void StartWindow(int&, char**, std::string_view) { NotBuilt("startWindow"); }
void EndWindow() { NotBuilt("endWindow"); }
Canvas& ScreenCanvas() { static Canvas canvas; NotBuilt("screenCanvas"); return canvas; }
void Present() { NotBuilt("present"); }
void PumpWindow() { NotBuilt("pumpWindow"); }
std::optional<InputEvent> NextInput() { NotBuilt("nextInput"); return {}; }
void SendInput(const InputEvent&) { NotBuilt("sendInput"); }
void DropInput() { NotBuilt("dropInput"); }
bool WaitInput(int) { NotBuilt("waitInput"); return {}; }
bool WindowActive() { NotBuilt("windowActive"); return {}; }
void SetCaption(std::string_view) { NotBuilt("setCaption"); }
void OnClose(std::function<void()>) { NotBuilt("onClose"); }
void OnResize(std::function<void()>) { NotBuilt("onResize"); }
void MovePointer(int, int) { NotBuilt("movePointer"); }
void SetPointer(Pointer) { NotBuilt("setPointer"); }
void Beep() { NotBuilt("beep"); }
