// A sign layout as boxes, one for each text, and these as lines of the text store: box k takes line k. Texts that are
// there stay, missing lines are made empty, and surplus ones go.
#pragma once
#include <optional>
#include <span>

#include "store/text_store.h"
#include "text/signs/sign_settings.h"

struct TLayoutBox {
    float left, bottom, width, height;
    char alignment = 0;                       // L, Z, R; 0: it holds no text
    float gap = 0;                            // to the next line
};
std::vector<TLayoutBox> LayoutBoxes(const TSignLayout& layout);       // of its kind: header, column after column, footer
bool BoxesHoldTexts(std::span<const TLayoutBox> boxes);               // none is too small for it, and they aren't too many

// Lines get the layer; without one they keep theirs.
void PlaceTextsInBoxes(TTextStore& store, std::span<const TLayoutBox> boxes, std::string_view font, std::optional<int> layer);
bool WriteLayoutToTextStore(const TSignLayout& layout);               // one sign, as one step to undo

// Narrows or widens the letters so that they fit the width. With linesPerSign above 0 each sign for itself.
void FitLineWidths(TTextStore& store, TWidthFit mode, float width, size_t linesPerSign);
