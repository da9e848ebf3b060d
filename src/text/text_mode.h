// The text mode: many lines are marked, and then edited, moved, aligned or turned into vectors together.
#pragma once
#include <optional>
#include <string_view>

#include "shell/services/text_records.h"

void RunTextMode(int line);                   // that one is marked at first; 0: none

// The first line whose frame holds the point; 0: none. Layer -1 means all.
int PickTextLineAtPoint(std::string_view store, int layer, TVectorRecord2D point);
struct TPickedText {
    int line = 0;                             // 0: there was none
    TVectorRecord2D point;                    // where the user clicked
};
std::optional<TPickedText> WaitForTextPick(std::string_view store);      // nothing: cancelled

bool PlaceTextBesideObject(TTextLineRecord& line);
std::optional<int> ChooseLineLayer(int layer);
std::optional<int> PickLineLayerInBar(int layer);
