#include "ui/thumbnails.h"

#include "shell/services/not_built.h"

TThumbnailSources ThumbnailSources;

bool HasThumbnail(std::string_view) { NotBuilt("HasThumbnail"); return false; }
void DrawThumbnail(Canvas&, std::string_view, bool) { NotBuilt("DrawThumbnail"); }
