// The tool paths of the drawing and the contours that they were made from, known again wherever these lie by now.
#pragma once
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "documents/known_contours.h"
#include "documents/path_sources.h"
#include "services/tool_record.h"
#include "services/vector_records.h"

struct TMadePath : TPathSource {
    int layer = 0, number = 0;                // among the paths of its layer
    size_t first = 0, last = 0;               // records of its layer
    TToolRecord tool;
    float depth = 0;                          // depth passes may go deeper than the tool says
    bool hasTabs = false;
    TExtentsRecord box;
    TKnownContours contours, missing = {};
    std::optional<TKnownContours> moved;
    TKnownContours scaled = {};               // what all of the missing ones have become together, without their places
    TVectorArray places;                      // of holes that were set there without a contour
    TKnownContours milled;                    // of those where the path is: others were too narrow for its cutter

    TVectorArray recordsIn(const TVectorArray& itsLayer) const { return {itsLayer.begin() + first, itsLayer.begin() + last}; }
    TVectorArray waysIn(const TVectorArray& itsLayer) const;         // without its box
    const TKnownContours& contoursBeside() const { return moved ? *moved : contours; }    // where the path is
    std::span<const TKnownContour> someMissing() const;   // they tell enough
    bool lacksAll() const;
    bool goesRoundThem() const;               // it doesn't run within its contours, nor on their lines
    bool wasScaled() const;                   // with what it runs beside: it has another size than that
    bool cutsPartsOut() const;                // or clears all around them
    bool freesParts() const;                  // nothing else holds them
    TKnownContours parts() const;             // that it frees, without their openings
    bool isSeat() const { return isOfInlay() && !cutsPartsOut(); }              // in which the piece fits
    bool clearsPocket() const;                // with islands or of some size: it has a floor
    bool hasOldPasses() const;                // they stayed when its tool got another depth
    bool clearsPlate() const;                 // around what it raises
    bool mayBeOpening() const;                // by its command
    std::optional<TContourMillingParams> likeContour() const;       // as "Mill contour" makes it, whichever command did
    bool cutsAlongThem() const;               // and clears nothing: parts and openings, but no engraving
};
std::vector<TMadePath> MadePathsIn(const TVectorArray& layer);       // or in a collected job, whose paths tell their layers
using TContoursOfPath = std::function<TKnownContours(const TMadePath&)>;             // such as &TMadePath::milled
using TIsMeant = std::function<bool(const TMadePath&)>;
TKnownContours ContoursOf(std::span<const TMadePath> paths, const TContoursOfPath& which, const TIsMeant& isMeant = [](const auto&) { return true; });
TKnownContours OpeningsOf(std::span<const TMadePath> paths);
TKnownContours EdgesOf(std::span<const TMadePath> paths);            // of parts and of their openings
std::vector<const TMadePath*> CutsThatFree(std::span<const TMadePath> job);              // parts that stand on no tabs. Others go less deep
TVectorRecord MiddleOf(const TVectorArray& places);
float DepthOf(std::span<const TVectorRecord> way, const TToolRecord& tool);
constexpr float MostOfPart = 0.7f;            // of its depth: a deeper groove leaves a skin

class TMadePaths {                            // of the drawing
public:
    TMadePaths();
    std::vector<TMadePath> paths;
    TKnownContours drawn;                     // with all texts

    // What one that a path was made from has become. What was there before the path, or when it was made, is no successor. Forms that lie
    // elsewhere were moved there.
    static bool became(const TMadePath& path, const TKnownContour& then, const TKnownContour& now);
    std::vector<const TKnownContour*> successorsOf(const TMadePath& path) const;
    std::vector<const TKnownContour*> contoursNow(const TMadePath& path) const;

private:
    TKnownContours lookFor(const TKnownContours& contours, int path);
    TKnownContours missingOf(const TMadePath& path, bool isCopy);          // where it is now
    bool wasCopiedAlone(const TMadePath& path) const;

    TKnownLines drawnLines{drawn};
};

// Clearing leaves nothing in smaller openings that could jam; in these, whoever wants no floor has them cut along their edge.
bool HoldFields(const TKnownContours& contours, TToolRecord tool);

bool HasOtherToolInList(const TMadePath& path);
