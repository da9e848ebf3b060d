// A scale as a file (.SKA): its settings, the text settings and its labels.
#pragma once
#include <string>

#include "text/scales/scale_ticks.h"

std::string ScaleFileBytes(const TScale& scale);
std::optional<TScale> ScaleOfFileBytes(std::string_view bytes);       // nothing: it is no scale, or a damaged one

// The one that was worked on last, kept in the settings and in a work file.
TScale ReadScaleWorkFile();
void WriteScaleWorkFile(const TScale& scale);
