// Texts are part of the drawing, but text/ keeps them and knows their letters. It fills this in at start-up;
// until then a drawing has none. Layer -1 means all.
#pragma once
#include <string_view>

#include "services/vector_records.h"
#include "store/layer_files.h"

struct TDrawingTexts {
    void (*draw)() = [] {};
    void (*drawLegible)() = [] {};            // without frames, and none that is too small to read
    TVectorArray (*vectors)(int layer) = [](int) { return TVectorArray{}; };
    TVectorArray (*letters)(int layer, bool outlined) = [](int, bool) { return TVectorArray{}; };        // those of outlined fonts, or of single lines
    TExtentsRecord (*extents)(int layer) = [](int) { return TExtentsRecord{}; };
    bool (*any)() = [] { return false; };
    void (*readAgain)() = [] {};              // the store's file was replaced
    void (*reset)() = [] {};                  // a new drawing
    int (*lastRecord)() = [] { return 0; };   // of the spreadsheet that fills them
    void (*returnToRecord)(int number) = [](int) {};
    bool (*remove)(int layer) = [](int) { return false; };
};
extern TDrawingTexts DrawingTexts;
