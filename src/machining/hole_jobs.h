// What cut-outs, holes and hole patterns share: their window, the tool that was chosen there, and a hole of any size.
#pragma once
#include <optional>
#include <string_view>
#include <vector>

#include "machining/machined_path.h"
#include "paths/cut_out_settings.h"
#include "paths/end_feed.h"
#include "paths/hole_dialogs.h"
#include "paths/milling_params.h"

struct THoleJob {
    TCutOutParams settings;
    TToolRecord tool;                         // with a depth
    float radius = 0;                         // that it cuts at its depth: a drill's tip is none
    int menuLine = 0;                         // as TMachinedPath has it
};
struct THoleSize {                            // a line of the window that edits one of the settings
    int caption;
    float TCutOutParams::* field;
    float min = 0, max = 999.999f;
};
inline constexpr THoleSize HoleDiameterLine{1424, &TCutOutParams::HoleDiameter};

int LastHoleTool(const TCutOutParams& settings);           // or the layer's own
int ToolToDrill(TCutOutParams& settings, float drawnDiameter);         // 0: points. Their size is that of the user's drill, until he has chosen another tool

// The settings are stored, with the tool and the target layer. Nothing: cancelled, or the tool has no number and the user was told.
std::optional<THoleJob> AskHoleJob(std::string_view title, const TDialogPicture& picture, TCutOutParams settings, int proposedTool,
                                   const std::vector<THoleSize>& sizes, std::vector<THoleValue> firstLines = {});
// The finished path, for StoreLayerPaths. The places are as TMachinedPath has them.
TLayerPaths HolePath(const TVectorArray& points, const THoleJob& job, const std::optional<TVectorArray>& places = {}, TClearingMethod clearing = ClearingNone);
bool StoreHolePath(const TVectorArray& points, const THoleJob& job, const std::optional<TVectorArray>& places = {}, TClearingMethod clearing = ClearingNone);

// Drilled when the tool is as wide as the holes, or wider and the user wants it so; else milled. Nothing comes back when he stops it.
TVectorArray DrillAtPoints(const TVectorArray& points, const THoleJob& job);
