#include "post/tool_change/change_words.h"

#include "post/moves.h"
#include "post/nc_blocks.h"
#include "post/number_words.h"
#include "post/tool_words.h"
#include "services/program_texts.h"

// Who begins again behind a tool change has to go to X and Y first, so that move has the number, not the way down.
static void NumberWayToPath(TNcBlockWriter& nc)
{
    if (nc.Way != WayToPath || nc.CurrentTool != nc.WantedTool) return;
    nc.Way = WayDown;
    nc.NumberNextBlock = true;
}

std::string ApproachWords(TNcBlockWriter& nc)
{
    if (!nc.Retracting) NumberWayToPath(nc);
    return nc.Approach;
}

std::string TargetXYWords(TNcBlockWriter& nc)
{
    if (nc.TargetPos.x == NowhereXY) return {};
    NumberWayToPath(nc);
    nc.CurrentPos.x = nc.TargetPos.x = RoundToNcResolution(nc, nc.TargetPos.x);
    nc.CurrentPos.y = nc.TargetPos.y = RoundToNcResolution(nc, nc.TargetPos.y);
    return NcXWord(nc, nc.TargetPos.x) + NcYWord(nc, nc.TargetPos.y);
}

std::string TargetZ(TNcBlockWriter& nc)
{
    nc.CurrentPos.z = nc.TargetPos.z = RoundToNcResolution(nc, nc.TargetPos.z);
    return FormatNcNumber(nc, -nc.TargetPos.z);
}

std::string TargetWordsAtSafeHeight(TNcBlockWriter& nc)
{
    NumberWayToPath(nc);
    auto above = nc.TargetPos;
    above.z = -nc.Settings.SafeHeight;
    return LinearMoveWords(nc, above);
}

std::string ApproachFromElsewhere(TNcBlockWriter& nc)
{
    constexpr int cylinderLathe = 102, cAxisLathe = 32;
    if (!nc.Retracting && nc.Dialect == cylinderLathe) return TargetXYWords(nc);        // its retract comes last

    nc.LastAngles = {};
    nc.CurrentPos.x = NowhereXY;
    nc.CurrentPos.y = nc.Dialect == cAxisLathe ? 0 : NowhereXY;       // its C axis stands at 0
    if (nc.Retracting) return nc.Approach;
    nc.CurrentPos.z = -nc.Settings.SafeHeight;
    auto words = LinearMoveWords(nc, nc.TargetPos);
    return words + RotaryAngleWords(nc, nc.TargetAngles);
}

std::string ToolCallOrName(TNcBlockWriter& nc)
{
    if (StoredDialectRecord(nc.Settings).ToolChangeStyle != 2) return NcToolCallWord(nc);
    return ("G00 C" + NameInProgram(TrimTrailingBlanks(nc.CurrentToolName), "")).substr(0, 45);
}

void WriteToolMeasurement(TNcBlockWriter& nc)
{
    const int kind = nc.Settings.ToolMeasurement, offset = nc.Settings.WorkOffset;
    if (kind != 1 && kind != 2) return;
    WriteNcBlock(nc, kind == 1 ? "G383" : "G188");
    WriteNcBlock(nc, "G79");
    WriteNcBlock(nc, offset == 1 ? "G59 P3" : offset == 3 ? "G54 P1" : ";G59 P3");
}
