// What tools cut on their ways, and how deep at once.
#pragma once
#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "paths/contours.h"
#include "services/tool_record.h"
#include "services/vector_records.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "vectorops/layout_files.h"

struct TCut { TVectorRecord from, to; };      // z is the depth; a plunge stays where it is

inline TVectorRecord PlaceOn(const TCut& cut, float share)
{
    const auto& [from, to] = cut;
    return {KindLine, std::lerp(+from.x, +to.x, share), std::lerp(+from.y, +to.y, share), std::lerp(+from.z, +to.z, share)};
}

// Calls visit(tool, cut) for all that tools cut, with the tool of its path.
template <class TVisit>
void VisitCuts(const TVectorArray& paths, TVisit visit)
{
    TToolRecord tool;
    TVectorRecord at;
    bool inPath = false;
    for (const auto& r : paths) {
        if (IsToolRecord(r)) ApplyPathHeaderRecord(r, tool);
        if (r.kind == KindToolShape || r.kind == KindPathEnd) inPath = r.kind == KindToolShape;
        if (!StartsElement(r.kind) && !IsLineTo(r)) continue;
        const bool starts = StartsElement(r.kind) || StartsGroupShape(r);
        const TVectorRecord to{KindLine, r.x, r.y, starts ? 0 : r.kind == KindPoint ? tool.FEt : +r.z};
        if (r.kind == KindPoint) at.z = to.z; // straight down, or along the bottom
        if (!starts && inPath) visit(tool, TCut{at, to});
        at = to;
    }
}

inline float RadiusOf(TToolRecord tool) { return CuttingWidthAtDepth(tool); }

class TGround {                               // how deep it has been cut so far, in small squares
public:
    TGround(const TExtentsRecord& box, float square)
        : left(box.min.x), bottom(box.min.y), size(square), columns(int(WidthOf(box) / size) + 1), rows(int(HeightOf(box) / size) + 1)
    {
        depths.resize(size_t(columns) * size_t(rows));
    }
    float at(double x, double y) const { return depths[size_t(index(y - bottom, rows)) * size_t(columns) + size_t(index(x - left, columns))]; }
    void cut(const TVectorRecord& place, float radius)
    {
        for (int row = index(place.y - radius - bottom, rows); row <= index(place.y + radius - bottom, rows); row++) {
            const double dy = (row + 0.5) * size + bottom - place.y, reach = std::sqrt(std::max(0.0, double(radius) * radius - dy * dy));
            const auto line = depths.begin() + row * columns;
            for (int column = index(place.x - reach - left, columns); column <= index(place.x + reach - left, columns); column++)
                line[column] = std::max(line[column], +place.z);
        }
    }

private:
    int index(double offset, int count) const { return int(std::clamp(offset / size, 0.0, double(count - 1))); }
    double left, bottom, size;
    int columns, rows;
    std::vector<float> depths;
};

struct TBite { float depth = 0, thickness = 0; bool fallsFast = false; };      // faster than the cutter may plunge
using TToolName = std::pair<int, std::string>;             // and its number
bool IsCutter(const TToolRecord& tool);        // and no laser beam or knife
TToolName NameOf(const TToolRecord& tool);
std::map<TToolName, TBite> DeepestBites(const TVectorArray& paths, const TVectorArray& cutBefore);     // of each cutter that may break
bool IsTooDeep(const TBite& bite);
std::string TextOfTool(const TToolName& tool);

// Threads lie in their core holes, whichever comes first, and can't be cut in passes.
bool CutsThreads(const TVectorArray& job);
TVectorArray WithoutThreads(TVectorArray job);
bool NeedsPasses(const TVectorArray& job);     // a cutter goes deeper at once than it is thick
