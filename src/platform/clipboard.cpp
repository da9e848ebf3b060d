#include "platform/clipboard.h"

#include "shell/services/not_built.h"

void setClipboardText(std::string_view) { NotBuilt("setClipboardText"); }
std::string clipboardText() { NotBuilt("clipboardText"); return {}; }
void setClipboardPicture(const Canvas&) { NotBuilt("setClipboardPicture"); }
Canvas clipboardPicture() { NotBuilt("clipboardPicture"); return {}; }
