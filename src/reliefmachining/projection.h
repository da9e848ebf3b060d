// The projection switch, and drawings engraved along the surface of the relief.
// With the switch on, a relief is machined where it stands below z = 0; with it off, its top is the top of the work.
#pragma once
#include <optional>

#include "reliefmachining/strategies/draping.h"
#include "services/tool_record.h"

void SetProjectionFlag(bool on);
void ProjectionSettingsDialog();              // 1758
bool CheckProjectionBox(const TExtents3D& relief);        // one above z = 0 needs the switch off: false when the user keeps it on

// Every line follows the surface, as far below it as its own z says; flat points by the depth of their path's tool, or
// else by the given one. Records that are no lines stay. Nothing: stopped by the user.
std::optional<TVectorArray> ProjectVectorsOntoRelief(const TVectorArray& records, const TReliefSurface& surface, float depth);

// Onto the current relief, as relief path layer 0 and the only one. Tool paths bring their own tools and need none.
// The path then knows the contours, if it follows some that are drawn.
bool ProjectPathsOntoRelief(const TVectorArray& drawing, const std::optional<TToolRecord>& tool, const TVectorArray& contours = {});
void ProjectionMenu();                        // 8795

bool ReliefPathsPresent(int kind);            // 1: relief machining has left some
void EnableProjectionWithNotice();
