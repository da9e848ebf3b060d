// What tool paths were made from, and whether that is still there. Where contours were moved, edited or drawn anew since, or some of them are
// gone, the old path cuts a part that nobody wants any more. Where nothing is drawn any more that is no such change, as the paths may be all that
// their user keeps, nor is it one when the drawing was moved, turned or scaled with them.
#pragma once
#include <map>
#include <optional>
#include <set>
#include <span>
#include <vector>

#include "paths/milling_params.h"
#include "services/tool_record.h"
#include "services/vector_records.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"

struct TPathSource {
    int operation = NoOperation;              // that worked on the contours: depth passes lead to the one before them
    TCamOperation made, passes;

    TPathSettings settings() const;
    bool isPlaced() const { return settings().IsPlaced == 'J'; }
    bool hasToolOfList() const;               // with its depth
    bool cutsOut() const;                     // parts, and clears nothing around them
    bool runsBesideContours() const { return made.Kind == OperationContourMilling; }      // by "Mill contour" or "Mill layer"
    TVectorArray contours() const;            // as they lay then
    std::optional<TVectorArray> contoursOf(std::span<const TVectorRecord> path) const;       // where they lie if they went with it, when that can be told
};
std::optional<TPathSource> SourceOfPath(const TVectorArray& layer, size_t start);            // nothing: imported, or from an older drawing

struct TOldPaths {
    std::set<int> changed, deleted;           // layers with contours of these kinds. Where nothing is drawn any more, none was deleted
    struct TPlace { int layer, number; };     // among the paths of that layer
    std::vector<TPlace> superfluous;          // all of them, or none: whatever they were made from is gone, or has new paths
    TVectorArray ways;                        // theirs, to be shown
    TVectorArray contours;                    // what those that they were made from have become
};
TOldPaths FindOldPaths(std::span<const int> layers);
void LetOldPathsGoOut();                      // their user was asked. What some of them have lost was deleted on purpose, and isn't found again
TVectorArray ContoursBehind(const TVectorArray& layer);    // what is drawn there, and what its tool paths were made from
// Of stamps and drawings on a relief, whose paths were put there: where they lie if they went with them.
TVectorArray ContoursOfCollected(const TVectorArray& layer, const TPathTool& path);
TVectorArray ContoursOfCollected(const TVectorArray& layer);
int ChangeOfRelief(const TVectorArray& layer);            // or of those, since their paths were put there: the text that tells it, or 0

// What a path is made from that stands at places of its own: these, and the drawn contours around them.
TVectorArray PlacesWithContours(const TVectorArray& places);
TVectorArray ContoursUnder(const TVectorArray& stones);    // drawn ones that only guide them: several lie on each

int LayerInJob(const TVectorArray& job, size_t pathStart);            // that a path of a collected job came from
std::optional<int> LayerThatMillsLoosePart(const TVectorArray& job);       // one that was cut out before, and stands on no tabs
// Of the whole current layer: the texts of parts that are cut out already, else all but what is sunk or raised as it is to be. In a part of another
// layer texts and openings take turns, as each has its own tool.
TVectorArray LeftToMill(const TVectorArray& drawn);
// What is sunk in a part that is cut out gets the same path in a copy of that part: cut out with it, a pocket would become a window.
struct TSunkInCopies {
    TVectorArray others;                      // of what is drawn
    std::map<int, TVectorArray> paths;        // by their layers
};
TSunkInCopies SunkInCopies(const TVectorArray& drawn);
TVectorArray WithRaisedOnes(const TVectorArray& some);     // of the current layer, to be raised together, as all around them is cleared
// A pocket whose contours are others by now, with what was drawn into it. In one that is as it was, new shapes may be holes as well.
struct TChangedPocket { TVectorArray contours, maybeHoles; };
TChangedPocket ChangedPocket();               // of the current layer, selected or not
TVectorArray WithoutTextsWithin(const TVectorArray& drawn, bool mayBeOpenings = true);      // nor their borders: what is left of their parts
TVectorArray PossibleOpenings(const TVectorArray& contours);               // drawn shapes that aren't surely engraved in their part
TVectorArray WithoutReliefsWithin(TVectorArray drawn);     // that rise in a part: what they were made from is no opening of it
TVectorArray WithoutBordersOfTexts(const TVectorArray& lines, int layer);  // those that a part has around its texts: they are engraved, too
TVectorArray WithoutTexts(const TVectorArray& contours);   // of the current layer
struct TElements { TVectorArray known, others; };
TElements TextsAndOthers(const TVectorArray& contours, bool areInPart = false);            // letters that are drawn lines are texts here
bool AreTexts(const TVectorArray& contours);               // and nothing else
bool AreMilled(const TVectorArray& contours); // all of them have a path
bool HoldOneMorePart(const TVectorArray& lines);           // of the form of one that is cut out
TVectorArray WithoutMilledContours(const TVectorArray& drawn);             // by other commands: no part is cut once more on its line

struct TLeftUnmilled {
    TVectorArray lines;                       // the sheets and frames that parts are cut out of, and the arcs around threaded holes
    TVectorArray outlines;                    // the outermost around what is milled: a sheet, or a tray or relief that got no path
};
TLeftUnmilled LeftUnmilled(std::span<const TVectorArray> paths, const TVectorArray& lines);

// Paths go round what all these lie in: milled behind this layer, they find a loose part.
std::optional<int> LayerThatCutsOut(const TVectorArray& contours);
float DepthToCutOutAround(const TVectorArray& contours);   // a part that is drawn around them, by its layer's tool; 0: there is none
std::optional<int> LayerCutOutWithin(int operation);       // before the part that this one cuts out was drawn around it: nobody wants that
std::optional<int> LastLayerWithin(const TVectorArray& contours);          // that mills something there: cut out before it, they would be loose
struct TMadeBefore { TContourMillingParams settings; bool isOld; };       // in the layer where the path lies; old: they or its tool have changed since
// Of the last path that was made from them; of texts some are enough, as others were written since. What was made once is asked about by its command.
std::optional<TMadeBefore> SettingsToMakeAnew(const TVectorArray& contours, int operationKind);
std::optional<TToolRecord> OwnToolOfPocket(const TVectorArray& contour);     // of the last "Mill pocket", when it was changed for that path alone

struct TInlayPart {                           // a pocket, or the piece that fits into one
    int layer = 0, operation = NoOperation;
    TContourMillingParams settings;
    bool isOfThese = false;                   // its contours are among those that were asked about,
    bool isOld = false;                       // and they or its tool have changed since
};
std::vector<TInlayPart> InlayParts(const TVectorArray& contours);          // of the drawing, as they were made; those of these contours last

// The row of the tool list that a path's tool came from; below 0: it was changed for this path alone.
int ToolRowOf(const TVectorArray& layer, size_t pathStart);
void TakeFeedsOfToolList(TVectorArray& layer);            // and the other values of the same cutter that change no way
