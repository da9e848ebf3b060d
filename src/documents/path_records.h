// What the drawing's tool paths were made from: which drawn lines have a path, and which paths are older than their drawing.
// The record of a path tells it alone, also after both were moved, turned or mirrored together. Where there is none, as in older files, the way
// tells it: a line has a path that runs on it, or beside it as far away as the cutter is wide there.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "services/tool_record.h"
#include "services/vector_records.h"
#include "store/line_grid.h"

using TShape = std::span<const TVectorRecord>;

class TKnownLines {                           // contours, and the ways of cutters
public:
    void add(std::span<const TVectorRecord> shapes, std::optional<TToolRecord> cutter = {});           // of a way
    bool isEmpty() const { return lines.empty(); }
    bool comeInto(const TExtentsRecord& box) const;        // begin or end there

    struct TShare { double whole = 0, known = 0; };
    TShare shareOf(std::span<const TVectorRecord> shapes) const;     // how much of their length lies on these lines, or has a way beside it
    bool holdMostOf(std::span<const TVectorRecord> shapes) const { const auto share = shareOf(shapes); return share.known > share.whole / 2; }

private:
    bool reach(double x, double y, double acrossX, double acrossY) const;

    std::vector<TPlaneLine> lines;
    static constexpr int NoPath = 0;
    struct TCut { int path = NoPath; float widthFrom = 0, widthTo = 0, tip = 0; };       // radii: at the depths of the way there, and where a flank begins
    std::vector<TCut> cuts;                   // of each line
    int paths = 0;
    float widest = 0;
    mutable std::unique_ptr<TLineGrid> grid;  // made when it is first asked
};

constexpr int InNoLayer = -1;
struct TRecordedPath {
    int layer = 0;
    TToolRecord tool;
    TVectorArray way;                         // without its head
    bool hasRecord = false;
    bool isForeign = false;                   // nobody knows whether it was made from something drawn
    TVectorArray contours = {};               // that it was made from, where they lie now; none for reliefs and pictures
    TVectorArray tooNarrow = {};              // contours that were to get it, but had no room for the tool
    int layerOfContours = 0;
    int change = 0;                           // the text that tells it: a contour isn't drawn any more, or the relief is another
};
std::vector<TRecordedPath> PathsOfDrawing(std::span<const TVectorArray> layers);         // all of them, by their numbers
std::vector<TRecordedPath> PathsOfModule(const TVectorArray& job);         // for reliefs, photographs or stamps: they lie in no layer yet

void RecordToolsOfPaths();                    // in a drawing that was opened with its tool list, so that later changes of their values are told

TKnownLines LinesWithPath(std::span<const TRecordedPath> paths);
// Contours that had no room for the tool of their path, and that no thinner one is to follow. Some may have another path.
TKnownLines LinesTooNarrow(std::span<const TRecordedPath> paths, const TToolRecord& follower = {});
TVectorArray WithoutShapes(const TVectorArray& layer, const std::function<bool(TShape)>& staysOut);          // its tool paths stay
