#include "platform/window.h"

#include "shell/services/not_built.h"

void startWindow(int&, char**, std::string_view) { NotBuilt("startWindow"); }
void endWindow() { NotBuilt("endWindow"); }
Canvas& screenCanvas() { static Canvas canvas; NotBuilt("screenCanvas"); return canvas; }
void present() { NotBuilt("present"); }
void pumpWindow() { NotBuilt("pumpWindow"); }
std::optional<InputEvent> nextInput() { NotBuilt("nextInput"); return {}; }
void sendInput(const InputEvent&) { NotBuilt("sendInput"); }
void dropInput() { NotBuilt("dropInput"); }
bool waitInput(int) { NotBuilt("waitInput"); return {}; }
bool windowActive() { NotBuilt("windowActive"); return {}; }
void setCaption(std::string_view) { NotBuilt("setCaption"); }
void onClose(std::function<void()>) { NotBuilt("onClose"); }
void onResize(std::function<void()>) { NotBuilt("onResize"); }
void movePointer(int, int) { NotBuilt("movePointer"); }
void setPointer(Pointer) { NotBuilt("setPointer"); }
unsigned tickCount() { NotBuilt("tickCount"); return {}; }
void sleepMilliseconds(int) { NotBuilt("sleepMilliseconds"); }
void beep() { NotBuilt("beep"); }
