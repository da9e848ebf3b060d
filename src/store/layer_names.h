// What customers' files call the layers of this drawing, also where tools have names of their own in the list.
#pragma once
#include <array>
#include <string>
#include <string_view>

#include "platform/text.h"
#include "services/drawing_state.h"

constexpr std::string_view LayerNamesFile = "LAYERS.TMP";
using TLayerNames = std::array<TText<40>, LayerCount>;
static_assert(sizeof(TLayerNames) == 2091);   // saved drawings keep them
TLayerNames ReadLayerNames();
void NoteLayerName(int layer, std::string_view name);
std::string NameOfLayer(int layer);           // empty: no file has told it
bool IsNameOfLayer(std::string_view tool);    // of some layer, which its cutter may have got; a path keeps the beginning of it
