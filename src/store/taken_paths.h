// Paths of modules that have gone out, or into a layer of the drawing, wait for no output any more. A file notes which.
#pragma once
#include "store/layer_files.h"

constexpr std::string_view NoteOfTaken(TLayerFamily family) { return family == PathLayers3D ? "WLayer.OUT" : "PLayer.OUT"; }
