// The block of the virtual milling: a relief whose top lies at 0, and what tools have taken from it.
#pragma once
#include "relief/tool_compensation.h"
#include "vectorops/profiles/profile_curves.h"

class TMilledRelief {
public:
    // Over the box, whose z is the depth; as fine as the view shows it. Resolution and samples: 0 fine to 5 coarse.
    TMilledRelief(const TExtents3D& box, int resolution, int samples);

    bool takeTool(const TToolShape& tool);    // false: it has no shape, and the one before stays
    // The z of each record is its depth. Returns the part of the surface that may look different now.
    TExtentsRecord cut(std::span<const TVectorRecord> path);

    const TReliefGrid& surface() const { return heights; }               // a work grid; no cells when there is no room for it
    float toolRadius() const { return profile.length; }

private:
    TReliefGrid depths, heights;
    TProfileTable profile;
    float deepest, sampleStep;
};
