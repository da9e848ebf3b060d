// Holes that were set without a drawing: one, on a circle, in rows, on the plate.
#pragma once

#include "documents/known_paths.h"

float RadiusOfHoles(const TMadePath& path);

bool RunIntoEachOther(const TMadePath& a, const TMadePath& b);         // those at the same place don't
// The one before didn't fit. Around one middle there may be several circles, and an edge may have its holes in several rows.
bool AreSetAnew(const TMadePath& before, const TMadePath& now, bool hasOtherTool);
