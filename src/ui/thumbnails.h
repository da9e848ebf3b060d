// Small pictures of drawings, reliefs, pictures and projects. Whatever a file holds, nothing but the canvas changes;
// what can't be read leaves a note there.
#pragma once
#include <optional>
#include <span>
#include <string_view>

#include "platform/canvas.h"
#include "services/text_records.h"
#include "services/vector_records.h"

bool HasThumbnail(std::string_view file);                                          // by its extension
void DrawThumbnail(TCanvas& canvas, std::string_view file, bool withSize = false);  // with width and height in millimetres

// What other modules know about their files. Each fills in its own at start-up; until then that picture is missing.
struct TThumbnailSources {
    TVectorArray (*texts)(const TTextStoreHeader& settings, std::span<TTextLineRecord> lines) = [](const auto&, auto) { return TVectorArray{}; };
    bool (*sorProgram)(std::string_view program, std::string_view vectorFile) = [](auto, auto) { return false; };
    // About 200 x 200 cells, and the box of the solid. Nothing: there is none.
    std::optional<TExtents3D> (*stlRelief)(std::string_view stlFile, std::string_view reliefFile) = [](auto, auto) { return std::optional<TExtents3D>(); };
};
extern TThumbnailSources ThumbnailSources;
