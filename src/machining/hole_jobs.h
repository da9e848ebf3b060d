// What cut-outs, holes and hole patterns share: their window, the tool that was chosen there, and a hole of any size.
#pragma once
#include <optional>
#include <string_view>
#include <vector>

#include "paths/cut_out_settings.h"
#include "paths/end_feed.h"
#include "paths/hole_dialogs.h"

struct THoleJob {
    TCutOutParams settings;
    TToolRecord tool;                         // with a depth, and an infeed in STi
    float radius = 0;                         // that it cuts at its depth: a drill's tip is none
    int goesDownInTurns = 0;                  // as TPathSettings has it
};
struct THoleSize {                            // a line of the window that edits one of the settings
    int caption;
    float TCutOutParams::* field;
    float min = 0, max = 999.999f;
};
inline constexpr THoleSize HoleDiameterLine{1424, &TCutOutParams::HoleDiameter};

// The settings are stored, with the tool and the target layer. Nothing: cancelled, or the tool has no number and the user was told.
std::optional<THoleJob> AskHoleJob(std::string_view title, const TDialogPicture& picture, TCutOutParams settings, const std::vector<THoleSize>& sizes,
                                   std::vector<THoleValue> firstLines = {});
// The selection goes back to its layer. The path was made from it, unless its places were given by hand or by numbers.
bool StoreHolePath(const TVectorArray& points, const THoleJob& job, bool ofSelection = true);

// Drilled when the tool is as wide as the holes, or wider and the user wants it so; else milled. Nothing comes back when he stops it.
TVectorArray DrillAtPoints(const TVectorArray& points, const THoleJob& job);
