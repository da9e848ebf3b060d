#include "platform/clipboard.h"

#include "shell/services/not_built.h"

void SetClipboardText(std::string_view) { NotBuilt("setClipboardText"); }
std::string ClipboardText() { NotBuilt("clipboardText"); return {}; }
void SetClipboardPicture(const Canvas&) { NotBuilt("setClipboardPicture"); }
Canvas ClipboardPicture() { NotBuilt("clipboardPicture"); return {}; }
