// The tool paths of the drawing and the contours that they were made from, known again wherever these lie by now: what path_sources and
// replaced_paths stand on.
#pragma once
#include <limits>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "documents/path_sources.h"
#include "paths/contour_areas.h"
#include "services/tool_record.h"
#include "services/vector_records.h"
#include "store/line_grid.h"

constexpr double ContourSlack = 0.05;         // between two that are the same
constexpr int NoPath = std::numeric_limits<int>::max();

struct TKnownContour {                        // the same wherever it begins, which way it runs and how many points it has
    TVectorArray places;
    double left = 1e9, bottom = 1e9, right = -1e9, top = -1e9, length = 0, x = 0, y = 0;     // x and y are the middle of its lines,
    double spread = 0;                        // and this is how far they lie around it
    TVectorRecord within;                     // a place just inside, as its points may lie on its neighbours; the middle of what isn't closed
    int madeInto = NoPath;                    // the first one
};
using TKnownContours = std::vector<TKnownContour>;        // by their left edges

TKnownContours ContoursIn(const TVectorArray& records);   // with the places that were given by numbers
bool HasSameForm(const TKnownContour& a, const TKnownContour& b);
bool LiesInPlaceOf(const TKnownContour& then, const TKnownContour& now);
bool IsCopyOf(const TKnownContour& original, const TKnownContour& copy);       // neither turned nor scaled
TKnownContour Moved(TKnownContour contour, double x, double y);
bool IsAmong(const TKnownContours& contours, const TKnownContour& wanted);

class TKnownLines {                           // of these contours, which have to stay where they are
public:
    explicit TKnownLines(const TKnownContours& contours) : known(contours) {}
    bool hold(const TKnownContour& contour);   // as it is, as part of a longer line, or in pieces

private:
    bool cover(double x, double y, double acrossX, double acrossY) const;

    const TKnownContours& known;
    std::vector<TPlaneLine> lines;
    std::unique_ptr<TLineGrid> grid;
};

struct TMadePath : TPathSource {
    int layer = 0, number = 0;                // among the paths of its layer
    size_t first = 0, last = 0;               // records of its layer
    TToolRecord tool;
    float depth = 0;                          // depth passes may go deeper than the tool says
    bool hasTabs = false;
    TExtentsRecord box;
    TKnownContours contours, missing = {};
    std::optional<TKnownContours> moved;
    TKnownContours milled;                    // of those where the path is: others were too narrow for its cutter

    const TKnownContours& contoursBeside() const { return moved ? *moved : contours; }    // where the path is
    std::span<const TKnownContour> someMissing() const;   // they tell enough
    bool lacksAll() const;
    bool goesRoundThem() const;               // it doesn't run within its contours, nor on their lines
    bool wasScaled() const;                   // with what it runs beside: it has another size than that
    bool cutsPartsOut() const;
    bool freesParts() const;                  // nothing else holds them
    TKnownContours parts() const;             // that it frees, without their openings
    bool clearsPocket() const;                // with islands or of some size: it has a floor
    bool hasOldPasses() const;                // they stayed when its tool got another depth
    bool clearsPlate() const;                 // around what it raises
    bool mayBeOpening() const;                // by its command
    bool cutsAlongThem() const;               // and clears nothing: parts and openings, but no engraving
};
std::vector<TMadePath> MadePathsIn(const TVectorArray& layer);       // or in a collected job, whose paths tell their layers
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
    bool wasCopiedAlone(const TMadePath& path) const;

    TKnownLines drawnLines{drawn};
};

bool IsConvex(const TPolygon& polygon);        // hardly longer than a string around it
bool LiesWithin(const TKnownContour& outer, const TKnownContour& contour);             // by their boxes, as a hole in its part
bool StaysWithin(const TKnownContour& outer, const TKnownContour& contour);            // they may touch
bool LiesWithinSome(const TKnownContours& others, const TKnownContour& contour);

// What is drawn in a part. Its openings are convex, more or less, and hold nothing, as it would fall out; in a narrow circle alone lies a bore. All
// others are letters and pictograms, with what stands beside them as letters and dots do, and what lies in them. Convex shapes that lie aslant in
// their part, or hardly apart, may be openings or a picture, and so may a bar with its dot, and strokes beside letters: only their user can tell.
struct TDrawnInParts { TKnownContours surely, maybe; };
TDrawnInParts DrawnInParts(const TKnownContours& contours, bool areInPart = false);        // which isn't among them
bool HoldEachOther(const TKnownContours& contours);        // some of them
bool AreLetters(const TKnownContours& contours);           // some hold others and stand beside further ones: nobody would cut those out of their plate

class TPartsWithin {                          // what outlines go round; their openings are none of them
public:
    explicit TPartsWithin(const TKnownContours& outlines);
    bool hold(const TKnownContour& contour) const;
    bool hold(const TVectorRecord& place) const;
    bool holdSomeOf(const TKnownContours& contours) const;
    bool goRound(const TVectorRecord& place) const;                  // also where it lies in an opening
    bool goRoundSomeOf(const TKnownContours& contours) const;

private:
    const TKnownContours& edges;
    TContourMap map;
};

// What was milled as a part before the one around it was drawn, as deep as that one, and doesn't lie in an opening. Nobody wants it to fall out.
TKnownContours CutOutOfPart(const TMadePath& path, const TMadePath& around, std::span<const TMadePath> all);
bool IsCutOutOfPart(const TMadePath& path, std::span<const TMadePath> all);
bool IsOpeningOfPart(const TMadePath& path, std::span<const TMadePath> all);          // as deep as it, with a path of its own

// Clearing leaves nothing in smaller openings that could jam; in these, whoever wants no floor has them cut along their edge.
bool HoldFields(const TKnownContours& contours, TToolRecord tool);

bool IsSameCutter(const TToolRecord& a, const TToolRecord& b);
