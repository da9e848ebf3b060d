#include "paths/drill_cycles.h"

#include <algorithm>

namespace {

constexpr float Clearance = 0.2f, SameDepth = 0.0002f, SmallestPeck = 0.001f;

class TDrill {
public:
    TDrill(TVectorArray& output, float atX, float atY, const TToolRecord& drill) : path(output), x(atX), y(atY), tool(drill), feed(drill.EVZ) {}

    void move(int kind, float depth) { path.push_back({uint8_t(kind), x, y, std::max(depth, 0.0f)}); }
    void setFeed(float wanted)
    {
        if (wanted == feed) return;
        writeFeeds(wanted, wanted);
        feed = wanted;
        changed = true;
    }
    void restoreFeeds()                       // for whatever follows in the path
    {
        if (changed) writeFeeds(tool.EVZ, tool.VXY);
    }

private:
    void writeFeeds(float plunge, float sideways) { path.insert(path.end(), {{KindToolPlunge, 0, 0, plunge}, {KindToolDepths, sideways, tool.FEt, tool.Off}}); }

    TVectorArray& path;
    float x, y;
    const TToolRecord& tool;
    float feed;
    bool changed = false;
};

}  // namespace

void AppendDrillHole(TVectorArray& path, float x, float y, const TToolRecord& tool, const TDrillCycle& cycle)
{
    const bool slowly = cycle.kind == DrillLiftingSlowly;
    const int lift = cycle.kind == DrillLiftingFast ? KindPenUp : KindLine;
    TDrill drill(path, x, y, tool);
    drill.move(KindContour, 0);
    if (slowly) drill.move(KindLine, 0);
    float depth = cycle.startDepth;
    for (bool first = true; first || depth + SameDepth < cycle.finalDepth; first = false) {
        if (!first) {
            if (slowly) drill.setFeed(2 * tool.EVZ);
            drill.move(lift, depth - cycle.retract);
            drill.move(lift, depth - Clearance);
        }
        const bool last = cycle.peckDepth < SmallestPeck || depth + cycle.peckDepth > cycle.finalDepth;
        depth = last ? cycle.finalDepth : depth + cycle.peckDepth;
        drill.setFeed(first ? tool.EVZ * cycle.firstPlungePercent / 100 : +tool.EVZ);
        drill.move(KindLine, depth);
    }
    if (slowly) drill.setFeed(2 * tool.EVZ);
    if (cycle.kind != DrillBreakingChips) drill.move(lift, 0);
    drill.restoreFeeds();
}
