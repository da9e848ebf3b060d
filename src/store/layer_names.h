// What customers' files call the layers of this drawing, also where tools have names of their own in the list.
#pragma once
#include <string>
#include <string_view>

constexpr std::string_view LayerNamesFile = "LAYERS.TMP";
void NoteLayerName(int layer, std::string_view name);
std::string NameOfLayer(int layer);           // empty: no file has told it
