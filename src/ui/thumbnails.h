// Small pictures of drawings, reliefs, pictures and projects. A file that can't be shown leaves the canvas without
// a picture; whatever a file holds, nothing but the canvas changes.
#pragma once
#include <string_view>

#include "platform/canvas.h"
#include "shell/services/text_records.h"
#include "shell/services/vector_arrays.h"

bool HasThumbnail(std::string_view file);                                          // by its extension
void DrawThumbnail(Canvas& canvas, std::string_view file, bool withSize = false);  // with width and height in millimetres

// What other rooms know about their files. Each fills in its own at start-up; until then such a picture is missing.
struct TThumbnailSources {
    TVectorArray (*textLine)(const TTextStoreHeader& settings, const TTextLineRecord& line) = [](const auto&, const auto&) { return TVectorArray{}; };
    bool (*sorProgram)(std::string_view program, std::string_view vectorFile) = [](auto, auto) { return false; };
    bool (*stlRelief)(std::string_view stlFile, std::string_view reliefFile) = [](auto, auto) { return false; };   // about 186 x 186 cells
};
extern TThumbnailSources ThumbnailSources;
