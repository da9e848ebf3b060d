// The selection is a file of its own, SelectionFile: picking moves elements there, returning them puts them back where they
// were in their layer. What a crash leaves behind goes back at the next start.
#pragma once
#include <optional>
#include <span>
#include <string_view>

#include "services/drawing_state.h"
#include "services/vector_records.h"
#include "store/element_homes.h"
#include "store/elements.h"
#include "store/file_changes.h"
#include "store/path_header.h"

// Whoever puts elements into SelectionFile says so here. They belong to the current layer now, or to the one that they came from
// when a module has parked the selection. Until they are back they exist nowhere else. False, here and where
// their places are kept: the disk has no room for the note that brings them back after a crash, and the user was told.
bool SetSelectionActive(bool active);
bool BeginSelection();                                   // the same in an empty file, unless there is one. False: told the user
void TakeOverSelectionFile();                            // undo has replaced it with its note
void ClearSelection();                                   // its elements are gone
bool ReturnSelectionToFile(std::string_view file);       // false: a full disk, the selection stays
bool ReturnSelectionToLayer();                           // what was picked among the parked elements goes back to them
TVectorArray SelectedInOrder();                          // of their layer, whatever was picked first
bool ReturnSelectionAs(const TVectorArray& successors);  // what was made of it, in its places
void SelectWholeCurrentLayer();
void DeselectPickedElements();

extern bool SelectionHandlesPending;                     // drawn anew: the input loop places the handles around it

extern const bool& SelectionParked;                      // a module runs: whoever ends it or the program restores
void ParkSelection();                                    // in VekArZw.TMP, which modules also use to hand over elements
void RestoreParkedSelection();                           // to its own layer when another one is current by now
TVectorArray WholeLayer(int layer);                      // with its elements that are selected or parked, in their places
bool ElementsAwayFromLayers();                           // some are selected or parked
void RecoverSelection();                                 // at start-up, before anything touches the work files

// Copies of what lies in a tool path belong into it, behind the last original: elsewhere they had no tool.
TPlaces PlacesOfCopies(size_t count = 1);                // of all that is selected; NoPlace outside of paths
bool KeepPlacesOfCopies(const TVectorArray& copies, const TPlaces& places);              // before they join the selection

void ClearVectorClipboard();
void ForgetCutPlaces();                                  // another drawing comes, with places and operations of its own
void CutSelection();                                     // pasted into their layer, they have their places again
void CopySelection();
void PasteVectorClipboard();

bool RequireSelection();                                 // lets the user pick when nothing is selected
bool RequireSelectionConfirmed();                        // the same, with the question about tool paths

struct TSelectionStatistics {
    int records = 0, closed = 0, open = 0;               // contours
    bool threeD = false;                                 // holds separate lines
    double length = 0;
    TExtentsRecord box{{KindBoxMin, 0, 0}, {KindBoxMax, 0, 0}};
    int elementMark = 0;                                 // of the last run of points
};
TSelectionStatistics SelectionStatistics(const TVectorArray& records);
void SelectionStatisticsBox();

enum TPickFlags { PickByVertex = 1, PickKeepsSource = 4, PickAddsInPlateColor = 8, PickWithoutUndo = 16 };
void PickVectors(std::string_view file, int flags);      // interactive, into the selection
void SelectVectorsCommand(std::string_view file, int flags);
void PickNearestElementAnyLayer(int flags);

enum TTakeFlags { TakeBySegment = 1, TakeDrawn = 2, TakeCuts = 4, TakeInPlateColor = 8 };
float PickReach();                                       // millimetres from the pointer: what lies farther off isn't picked
bool TakeElementFromFile(std::string_view file, TVectorRecord2D point, int flags);       // into the selection
bool TakeElementsInBox(std::string_view file, const TExtentsRecord& box, int flags);     // TPickFlags

// The same out of records in memory: no file changes. Nothing taken: nothing was there.
struct TPickedElements {
    TVectorArray taken, staying;
    size_t place = 0;                                    // of a single element, in what stays
    TPlaces numbers = {};                                // of the taken ones in their file, as element_homes.h counts
};
TPickedElements PickElementAt(TVectorArray records, TVectorRecord2D point, int flags);               // TakeBySegment
TPickedElements PickElementsInBox(const TVectorArray& records, const TExtentsRecord& box, int flags);        // PickByVertex
// For whoever moves elements between the current layer and the selection.
bool KeepPlacesInLayer(const TVectorArray& picked, const TPlaces& numbers);              // before they are moved there
bool ReturnFromSelection(const TPickedElements& split);  // the taken ones
enum TMetric { InStraightLine, AlongAxes };   // along the axes, a distance is |dx| + |dy|
float DistanceBy(TMetric metric, float dx, float dy);
TPickedElements PickElementNearestEnd(TVectorArray records, TVectorRecord2D point, float limit, TMetric metric = InStraightLine);

enum TFindFlags { FindSegments = 1, FindMarksResult = 2, FindStartsAsPoints = 4, FindInLayers = 8, FindInPathLayers = 16 };
struct TFoundRecord {
    TVectorRecord record;                                // kind 0: nothing found
    int32_t index = 0;
    float distance = 10000;
};
TFoundRecord FindNearestRecord(std::span<const TVectorRecord> records, TVectorRecord2D point, int flags);
TFoundRecord FindNearestRecordInFile(std::string_view file, TVectorRecord2D point, int flags);
TFoundRecord NearestRecordAnyLayer(TVectorRecord2D point, int flags);
TFoundRecord NearestSegmentInFile(std::string_view file, TVectorRecord2D point);          // the record that ends it; index 0: none

enum TPenUpMode { ShapesToContours = 0, ContoursToOneGroup = 1 };
bool ConvertPenUpMarkers(std::string_view file, int mode);
