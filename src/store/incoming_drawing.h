// What a file brings, on its way into the drawing. The reader fills it in and checks it first; then all of it is
// taken or nothing, also when the disk is full or the power fails.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "shell/services/drawing_state.h"
#include "text/text_store.h"

struct TIncomingDrawing {
    std::array<TVectorArray, LayerCount> layers;
    std::vector<TTextSlot> texts;
    TTextStoreHeader textSettings;            // from here on: only when it replaces the drawing
    TVectorArray frame;
    std::string properties;                   // of relief objects and holes
};

bool ReplaceDrawing(const TIncomingDrawing& drawing);     // and empties whatever else belonged to the old one
bool AddToDrawing(const TIncomingDrawing& drawing);

// --- for the readers ---
int LayerOfFile(int layer);                   // 50 is one only when the drawing has so many
bool IsPossiblePoint(const TVectorRecord& record);        // false: no drawing can hold such numbers
void TellDamagedFile(std::string_view name);
