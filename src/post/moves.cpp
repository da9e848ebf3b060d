#include "post/moves.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "post/feed_moves.h"
#include "post/nc_blocks.h"
#include "post/number_words.h"
#include "post/tool_change/tool_change.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/tool_table.h"
#include "ui/drawing.h"
#include "ui/progress.h"
#include "ui/vector_painter.h"
#include "ui/world_view.h"

namespace {

constexpr int AllenBradley = 12, Wire = 38, Robot = 44, Lathe = 100, CylinderLathe = 102, Dispenser = 121, Plasma = 122;

struct TDepthAxis {
    TDialects dialects;
    std::string_view letter = " Z";
    float factor = -1;                         // records hold depths, most machines count upwards
};
constexpr auto DepthAxes = ByDialect<TDepthAxis>({
    {{11}, " Y"},
    {{25, 31, 45, 80, 81, 113}, " Z", 1},
    {{38, 93}, ""},                            // no such axis
    {{44}, " Z "},
    {{74, 102}, " X"},
    {Others},
});

constexpr TDialects WritesEveryAxis{9, 12, 31, 106};
constexpr TDialects SkipsTinyMoves{9, 12, 106};
constexpr TDialects PowerForDepth{107, 111, 117};        // laser power in place of a height
constexpr TDialects AngleAxes{39, 108};
constexpr TDialects LiftsItsHead{25, 81, 113};

bool IsLasersOwn(const TToolRecord& tool) { return tool.FrText.str().starts_with("Laser") && tool.FEt == 0 && tool.Spd == 0; }      // MakeLaserTool

// The depth gives the power. The laser's own tool has none, and in a relief it burns each slice alike: it gets all of it.
float LaserPower(const TNcBlockWriter& nc, float z)
{
    const auto path = size_t(std::max(nc.PathIndex, 0));
    return path < nc.PathTools.size() && IsLasersOwn(nc.PathTools[path]) ? z >= 0 : z;
}

std::string DepthWord(const TNcBlockWriter& nc, float z, int tool)
{
    if (PowerForDepth.Has(nc.Dialect)) return NcPowerWord(LaserPower(nc, z));
    const auto& axis = DepthAxes[nc.Dialect];
    if (axis.letter.empty()) return {};
    std::string word{nc.LatheCAxisMode ? " X" : axis.letter};
    word += FormatNcNumber(nc, axis.factor * z + (nc.Dialect == CylinderLathe ? nc.Settings.CylinderDiameter : 0));
    if (nc.Dialect == 87) word += NcRadiusRegisterWord(tool);
    return word;
}

// The robot parts its words with commas and wants no blank in front.
void AppendWord(const TNcBlockWriter& nc, std::string& words, const std::string& word)
{
    if (word.empty()) return;
    if (nc.Dialect != Robot) words += word;
    else if (words.empty()) words = word.substr(1);
    else words += "," + word;
}

void AppendDepthWord(TNcBlockWriter& nc, std::string& words, TVectorRecord& point, bool always)
{
    if (point.z != nc.CurrentPos.z) point.z = RoundToNcResolution(nc, point.z);
    if (point.z == nc.CurrentPos.z && !always) return;
    nc.CurrentPos.z = point.z;
    AppendWord(nc, words, DepthWord(nc, point.z, nc.CurrentTool));
}

// Turns the C axis by what the drawing moved in Y.
std::string LatheTurnWord(TNcBlockWriter& nc, float y)
{
    const float turn = RoundToNcResolution(nc, y - nc.CurrentPos.y);
    if (turn == 0) return {};
    nc.CurrentPos.y = RoundToNcResolution(nc, nc.CurrentPos.y + turn);
    return " H" + FormatNcNumber(nc, -nc.RotaryFactor * turn);
}

// The cylinder lathe in its incremental words.
std::string IncrementalWords(TNcBlockWriter& nc, const TVectorRecord& point)
{
    std::string words;
    const float dx = RoundToNcResolution(nc, point.x - nc.CurrentPos.x), dz = RoundToNcResolution(nc, point.z - nc.CurrentPos.z);
    if (dx != 0) words += " W" + FormatNcNumber(nc, dx);
    words += LatheTurnWord(nc, point.y);
    if (dz != 0) words += " U" + FormatNcNumber(nc, -dz);
    nc.CurrentPos.x = RoundToNcResolution(nc, nc.CurrentPos.x + dx);
    nc.CurrentPos.z = RoundToNcResolution(nc, nc.CurrentPos.z + dz);
    return words;
}

void Rapid(TNcBlockWriter& nc, const std::string& words) { WriteToolChangeAndApproach(nc, words); }

// --- the approach of each controller -------------------------------------------------------------

void ComeDown(TNcBlockWriter& nc)                        // behind a tool change the way there was higher
{
    if (nc.CurrentPos.z != -nc.ClearanceHeight) RetractToClearance(nc);
}

void PlainApproach(TNcBlockWriter& nc)
{
    RetractToClearance(nc);
    RapidToTarget(nc);
    ComeDown(nc);
}

std::string CompensationWord(const TNcBlockWriter& nc)
{
    return nc.CompensationSide == 2 ? " G41" : nc.CompensationSide == 3 ? " G42" : "";
}

void ApproachWithCompensation(TNcBlockWriter& nc)        // in the rapid itself
{
    RetractToClearance(nc);
    const std::string word = nc.Dialect != AllenBradley ? CompensationWord(nc) : nc.CompensateThisPath ? " G41" : "";
    Rapid(nc, word + LinearMoveWords(nc, nc.TargetPos));         // switches the old path's off first
    ComeDown(nc);
    nc.CompensationOn = !word.empty();
}

void ApproachThenCompensation(TNcBlockWriter& nc)
{
    PlainApproach(nc);
    const auto word = CompensationWord(nc);
    WriteNcBlock(nc, word);
    nc.CompensationOn = !word.empty();
}

void ApproachWithAngles(TNcBlockWriter& nc)
{
    RetractToClearance(nc);
    auto words = LinearMoveWords(nc, nc.TargetPos);
    Rapid(nc, words + RotaryAngleWords(nc, nc.TargetAngles));
    ComeDown(nc);
}

void LatheApproach(TNcBlockWriter& nc)                   // drawing Y is the tool's way into the work
{
    nc.CurrentPos.z = NowhereZ;                          // it always comes out first
    RetractToClearance(nc);
    const float y = nc.TargetPos.y;
    for (const float height : {-nc.TargetPos.z, nc.ClearanceHeight}) {
        nc.TargetPos.y = height;
        if (nc.CurrentPos.x != nc.TargetPos.x || nc.CurrentPos.y != nc.TargetPos.y) RapidToTarget(nc);
    }
    nc.TargetPos.y = y;
    nc.CurrentPos.z = nc.TargetPos.z = -nc.ClearanceHeight;    // else its short lines seem steep
    WriteNcFeedMove(nc, LinearMoveWords(nc, nc.TargetPos), nc.PlungeFeed);
}

void CylinderLatheApproach(TNcBlockWriter& nc)
{
    if (nc.CurrentTool == nc.WantedTool) return PlainApproach(nc);
    auto above = nc.TargetPos;
    above.z = nc.CurrentPos.z;
    Rapid(nc, LinearMoveWords(nc, above));
    RetractToClearance(nc);
}

struct TApproach {
    TDialects dialects;
    void (*write)(TNcBlockWriter& nc) = PlainApproach;
};
constexpr auto Approaches = ByDialect<TApproach>({
    {{5, 12}, ApproachWithCompensation},
    {{39, 108}, ApproachWithAngles},
    {{81}, ApproachThenCompensation},
    {{100}, LatheApproach},
    {{102}, CylinderLatheApproach},
    {Others},
});

void LowerHead(TNcBlockWriter& nc)
{
    const bool drillHead = nc.Dialect != 81 && nc.WantedTool > 1000;
    if (!drillHead && !std::exchange(nc.HeadDown, true)) WriteNcBlock(nc, "M12");
}

void StartFlow(TNcBlockWriter& nc)
{
    WriteNcBlock(nc, "S1000 M3");
    nc.Flowing = true;
}

void Plunge(TNcBlockWriter& nc, float z)
{
    if (LiftsItsHead.Has(nc.Dialect)) {
        nc.CurrentFeed = 0;
        LowerHead(nc);
    }
    if (nc.Dialect == Plasma) StartFlow(nc);             // the torch burns from here on
    nc.TargetPos.z = z;
    AddCutLength(nc, nc.TargetPos);
    nc.PlungeMove = z > nc.SurfaceZ;
    WriteNcMove(nc, nc.TargetPos, nc.TargetAngles, nc.PlungeMove ? nc.PlungeFeed : nc.FeedXY);
    CheckToolLife(nc);
    if (nc.Dialect == Dispenser) StartFlow(nc);          // glue flows when the needle is down
}

}  // namespace

std::string LinearMoveWords(TNcBlockWriter& nc, TVectorRecord& point)
{
    auto& at = nc.CurrentPos;
    const auto near = [](float a, float b) { return std::fabs(a - b) <= 0.001f; };
    if (SkipsTinyMoves.Has(nc.Dialect) && near(point.x, at.x) && near(point.y, at.y) && near(point.z, at.z)) return {};
    const bool everyAxis = WritesEveryAxis.Has(nc.Dialect);

    std::string words;
    words.reserve(60);                                   // as much as the whole block takes
    point.x = RoundToNcResolution(nc, point.x);
    if (point.x != at.x || everyAxis) {
        at.x = point.x;
        AppendWord(nc, words, nc.LatheCAxisMode ? " Z" + FormatNcNumber(nc, at.x) : NcXWord(nc, at.x));
    }
    const bool depthFirst = nc.Dialect == 18 && nc.RotaryActive;
    if (depthFirst) AppendDepthWord(nc, words, point, everyAxis);
    point.y = RoundToNcResolution(nc, point.y);
    if (nc.LatheCAxisMode) words += LatheTurnWord(nc, point.y);
    else if (point.y != at.y || everyAxis || (nc.RotaryActive && nc.Dialect == 1)) {
        at.y = point.y;
        AppendWord(nc, words, NcYWord(nc, at.y));
    }
    if (!depthFirst) AppendDepthWord(nc, words, point, everyAxis);
    return words;
}

std::string RotaryAngleWords(TNcBlockWriter& nc, const TVectorRecord& angles)
{
    std::string words;
    if (!AngleAxes.Has(nc.Dialect)) return words;
    if (angles.x != nc.LastAngles.x) words += " A" + FormatNcNumber(nc, float(angles.x * DegreesPerRadian));
    if (angles.y != nc.LastAngles.y) words += " B" + FormatNcNumber(nc, float(nc.Options().FirstAngleFactor * angles.y * DegreesPerRadian));
    nc.LastAngles.x = angles.x;
    nc.LastAngles.y = angles.y;
    return words;
}

void WriteNcMove(TNcBlockWriter& nc, TVectorRecord& point, const TVectorRecord& angles, float feed)
{
    if (nc.LatheCAxisMode) return WriteNcFeedMove(nc, IncrementalWords(nc, point), feed);
    if (nc.Dialect == Lathe) point.z = nc.CurrentPos.z;
    auto words = LinearMoveWords(nc, point);
    if (AngleAxes.Has(nc.Dialect)) words += RotaryAngleWords(nc, angles);
    WriteNcFeedMove(nc, std::move(words), feed);
}

void SwitchToolOn(TNcBlockWriter& nc)
{
    if (LiftsItsHead.Has(nc.Dialect)) LowerHead(nc);
    if ((nc.Dialect == Dispenser || nc.Dialect == Plasma) && !nc.Flowing) StartFlow(nc);
}

void RapidToTarget(TNcBlockWriter& nc) { Rapid(nc, LinearMoveWords(nc, nc.TargetPos)); }

void StopFlow(TNcBlockWriter& nc)
{
    WriteNcBlock(nc, "M5");
    nc.Flowing = false;
}

void RetractToClearance(TNcBlockWriter& nc)
{
    // Whoever changes a tool by hand may drive the spindle away for it. So the way to the path names both axes, and leads
    // over the clamps.
    const bool newTool = nc.CurrentTool != nc.WantedTool && nc.Dialect != Wire;        // which never takes one
    if (newTool && !nc.LatheCAxisMode) nc.CurrentPos.x = nc.CurrentPos.y = NowhereXY;
    const bool endsHigh = newTool && ChangeEndsHigh(nc.Dialect);
    const float height = -(endsHigh ? std::max(+nc.ClearanceHeight, +nc.Settings.SafeHeight) : nc.ClearanceHeight);      // as a depth
    if (nc.CurrentPos.z != height || newTool) {
        nc.TargetPos.z = height;                         // some tool changes go there in all three axes
        if (PowerForDepth.Has(nc.Dialect)) WriteNcBlock(nc, "S0");
        else if (nc.Dialect != 123 || !newTool) {
            if (nc.Dialect == Dispenser || nc.Dialect == Plasma) StopFlow(nc);
            std::string words;
            AppendWord(nc, words, DepthWord(nc, height, nc.WantedTool));
            nc.Retracting = true;
            if (!words.empty()) Rapid(nc, words);
            nc.Retracting = false;
        }
        if (LiftsItsHead.Has(nc.Dialect) && std::exchange(nc.HeadDown, false)) WriteNcBlock(nc, "M22");
        if (nc.Dialect == Lathe) nc.CurrentPos.y = -height;
        nc.CurrentPos.z = nc.Dialect == 123 && newTool ? -nc.Settings.SafeHeight : height;
    }
    nc.TargetPos.z = nc.CurrentPos.z;
}

void ApproachAndPlunge(TNcBlockWriter& nc, float z)
{
    if (!nc.ApproachPending && !nc.DepthRestorePending) return;
    if (nc.ApproachPending) Approaches[nc.Dialect].write(nc);
    else nc.TargetPos = nc.CurrentPos;
    if (z > nc.TargetPos.z || nc.DepthRestorePending) Plunge(nc, z);
    nc.ApproachPending = nc.DepthRestorePending = false;
    nc.ApproachDepth = nc.SurfaceZ;
}

void AddCutLength(TNcBlockWriter& nc, const TVectorRecord& point)
{
    const double dx = double(point.x) - nc.CurrentPos.x, dy = double(point.y) - nc.CurrentPos.y;
    nc.CutLength += std::sqrt(dx * dx + dy * dy);
}

void CheckToolLife(TNcBlockWriter& nc)
{
    const int offset = nc.Settings.SisterToolOffset;
    if (nc.ApproachPending || nc.CutLength < nc.ToolLifeLength || offset <= 0 || nc.PathIndex < 0) return;
    nc.CutLength = 0;                                    // some controllers get no tool call, which would do that
    nc.ApproachPending = true;                           // the next move brings the tool change
    nc.TargetPos = nc.CurrentPos;
    nc.ApproachDepth = nc.CurrentPos.z;
    const int sister = SisterStation(nc.WantedTool, offset, nc.PathTools[nc.PathIndex], nc.PathTools, nc.SisterTools);
    nc.SisterTools[nc.WantedTool] = sister;
    nc.WantedTool = sister;

    CellLabelPlain(1, 1, GetProgramText(3213) + IntToText(nc.WantedTool, 4), 261, 12);
    nc.WaitAtEnd = true;
    SetDrawMode(CopyMode, 14);
    DrawPointMarker(6, nc.TargetPos.x, nc.TargetPos.y);
    SetDrawMode(CopyMode, 13);
    WorldMoveTo(nc.TargetPos.x, nc.TargetPos.y);
}

float ApplyDialect5ZOffset(const TNcBlockWriter& nc, float z)
{
    return nc.Dialect == 5 && z > 0 ? std::max(z - nc.Dialect5ZOffset, 0.0f) : z;        // above the work nothing changes
}
