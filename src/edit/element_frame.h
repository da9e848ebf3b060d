// The frame of all edits. One takes contours out of a copy of the current layer and puts others there; the layer's file is
// replaced once, when they are complete. Whatever ends an edit half-way has changed nothing.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "edit/contour_points.h"
#include "edit/kept_properties.h"
#include "edit/overlay.h"
#include "store/file_contents.h"
#include "store/selection.h"

struct TPickedContour : TContour {
    TVectorRecord place;                      // where the user clicked
    TElement element;                         // it belongs to
    size_t shape = 0;                         // of the element
    int gap = 0;                              // that the element has left in the records
};

struct TPlacing {
    int promptText;
    const TVectorRecord* reference = nullptr;              // with Shift the point stays level with it, or below it
    std::string notice = {};
};

struct TLayerEdit {
    ~TLayerEdit();                            // a command that repeats begins again, unless its first question was cancelled

    // False: there is nothing to edit, or the user wants to keep tool paths and lines as they are. With EditClearsMarkers the
    // elements that change lose their properties; Store asks before that.
    bool Begin(int confirmations = EditAsksPaths | EditAsksLines | EditClearsMarkers);

    std::optional<TVectorRecord> Ask(int promptText, TVectorRecord* newPoint = nullptr);     // AskPick
    // What is taken shows in another colour. Nothing: cancelled, nothing is there, or its passes forbid it, and the user was told.
    std::optional<TPickedContour> Pick(int promptText, int flags, TVectorRecord* newPoint = nullptr);        // TakeBySegment
    std::optional<TPickedContour> Take(const TVectorRecord& at, int flags);
    TVectorArray TakeElementsInBox(const TExtentsRecord& box);                         // that have a point there
    std::optional<TPickedContour> PickEnd(int promptText, float reach = PickReach());  // the one with the nearest end
    std::optional<TPickedContour> TakeNextEnd(const TPickedContour& picked, const TVectorRecord& at, float limit);      // also in the same group

    bool Refuses(std::span<const TVectorRecord> element, const TContour& shape);             // one that is cut in passes, and tells

    // Asks for a point that guide lines and the layer's points catch. Lines show what it would give. Nothing: cancelled.
    using TPreview = std::function<TVectorArray(const TVectorRecord& cursor)>;
    std::optional<TVectorRecord> Place(const TPlacing& how, const TPreview& preview) const;

    // Where it was. In place of a shape its successors join the group; none deletes it.
    void Put(const TPickedContour& picked, std::vector<TContour> successors);
    // In place of two: a part comes loose with the later one, so their successor is cut then.
    void PutJoined(TPickedContour picked, TPickedContour next, const TContour& joined);
    // The element that was clicked or, with a box, all that lie inside. False: nothing has changed.
    bool ChangePicked(const TVectorRecord& at, const std::optional<TExtentsRecord>& box, const std::function<bool(TElement& element)>& change);
    bool Store();                             // and shows it. False: the disk is full or a property shall stay, nothing has changed

    float Distance(const TVectorRecord& a, const TVectorRecord& b) const { return DistanceBy(ends, a.x - b.x, a.y - b.y); }
    bool StartIsNearer(const TContour& contour, const TVectorRecord& at) const;

    TMetric ends = InStraightLine;            // how it is measured which end is nearest
    bool refused = false;                     // something was near, but had to stay
    TVectorArray records;                     // of the layer, with a gap for each element that was taken
    TOverlay overlay;

private:
    void ShowTaken(const TVectorArray& taken);
    std::optional<TPickedContour> TakeNearestEnd(const TVectorRecord& at, float limit);
    float EndDistance(const TContour& contour, const TVectorRecord& at) const;
    template <class F> std::optional<TPickedContour> ContourIn(TPickedElements picked, const TVectorRecord& at, F distance);
    TKeptProperties properties;
    int gaps = 0;
    bool undoTaken = false, answered = false;
};

void BeginAgain();                            // the command repeats at once

void Mark(TOverlay& overlay, const TVectorRecord& point);
void ShowCuts(const TVectorArray& points);    // until the next redraw, as a cut itself can't be seen

// A click as it is, or typed numbers. Nothing: cancelled, or the pointer went to the menus.
// A line may get a new point there: that is where the grid catches it.
std::optional<TVectorRecord> AskPick(int promptText, TVectorRecord* newPoint = nullptr);

void SetContourStartPosition();               // 607
