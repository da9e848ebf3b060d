// What the judge of the output (output_judge.h) looks for. Each of these adds a line for what it finds, and marks it in the drawing.
#pragma once
#include <algorithm>
#include <string>
#include <vector>

#include "documents/known_paths.h"
#include "documents/output_judge.h"
#include "documents/tool_cuts.h"
#include "paths/contour_areas.h"
#include "services/vector_records.h"

struct TJudgedJob {
    const TVectorArray& paths;
    const TVectorArray &cutBefore, &relief;   // by programs for other tools; and a relief that lies there
    const TKnownContours& drawn;              // closed shapes and texts of the layers that go out
    const std::vector<TMadePath> made = MadePathsIn(paths);
};

class TTracks {                               // what the tools cut, in this job and before it
public:
    struct TTrack { TCut cut; float radius, tip; };        // the radius at its depth, and at its tip
    explicit TTracks(const TJudgedJob& job);
    template <class TTest>
    bool anyBeside(TPlanePoint place, TTest isMeant) const // isMeant(track, distance), for those that may have cut there
    {
        constexpr double more = 1.2;
        return std::ranges::any_of(map.near(place, more * widest), [&](int i) {
            const auto& [from, to] = tracks[size_t(i)].cut;
            return isMeant(tracks[size_t(i)], DistanceToLine(place, {from.x, from.y}, {to.x, to.y}));
        });
    }

private:
    std::vector<TTrack> tracks;
    double widest = 0;
    TContourMap map;
};

void AppendContour(TVectorArray& records, const TPolygon& polygon);    // to be marked
bool IsPocket(const TMadePath& path);          // or another area that is cleared
std::string DepthInPart(float depth, float through);
bool IsToldOf(const TJobFindings& found, int layer);      // what matters to a cutter alone

// judged_tools.cpp
void FindOtherTools(const TJudgedJob& job, TJobFindings& found);           // than the machine holds

// judged_parts.cpp
void FindWrongDepthsInParts(const TJudgedJob& job, TJobFindings& found);
void FindLoosePartsMilled(const TJudgedJob& job, TJobFindings& found);       // that were cut out before

// judged_losses.cpp
void FindShapesMilledAway(const TJudgedJob& job, TJobFindings& found);
void FindBothSidesCut(const TJudgedJob& job, TJobFindings& found);
void FindShapesAcrossEdges(const TJudgedJob& job, TJobFindings& found);
void FindWorkBesideParts(const TJudgedJob& job, TJobFindings& found);

// judged_cuts.cpp
void FindDeepBites(const TJudgedJob& job, TJobFindings& found);
void FindThreadsWithoutHole(const TJudgedJob& job, TJobFindings& found);
void FindHolesThatOverlap(const TJudgedJob& job, TJobFindings& found);
void FindPathsInAir(const TJudgedJob& job, TJobFindings& found);

// judged_gaps.cpp
void FindNarrowPlaces(const TJudgedJob& job, TJobFindings& found);
void FindPartsLeftTogether(const TJudgedJob& job, TJobFindings& found);

// judged_tabs.cpp
void FindTabsWithoutHold(const TJudgedJob& job, TJobFindings& found);
