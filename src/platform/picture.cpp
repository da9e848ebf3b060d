#include "platform/picture.h"

#include "shell/services/not_built.h"

Picture loadPicture(const std::string&) { NotBuilt("loadPicture"); return {}; }
Canvas canvasOf(const Picture&) { NotBuilt("canvasOf"); return {}; }
Canvas loadCanvas(const std::string&) { NotBuilt("loadCanvas"); return {}; }
bool saveCanvas(const std::string&, const Canvas&, int) { NotBuilt("saveCanvas"); return {}; }
bool savePicture(const std::string&, const Picture&, int) { NotBuilt("savePicture"); return {}; }
