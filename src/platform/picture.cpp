#include "platform/picture.h"

#include "shell/services/not_built.h"

Picture LoadPicture(const std::string&) { NotBuilt("loadPicture"); return {}; }
Canvas CanvasOf(const Picture&) { NotBuilt("canvasOf"); return {}; }
Canvas LoadCanvas(const std::string&) { NotBuilt("loadCanvas"); return {}; }
bool SaveCanvas(const std::string&, const Canvas&, int) { NotBuilt("saveCanvas"); return {}; }
bool SavePicture(const std::string&, const Picture&, int) { NotBuilt("savePicture"); return {}; }
