// A relief object: vectors of the object layer with a line of values, from which its kind computes heights.
// A kind derives from TReliefObject and says three things: its values, the rows of its dialog, and its heights.
// Picking, preview, storing, undo and the kept grids are the frame's. kinds/line.cpp is the one to copy.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "relief/combining.h"
#include "relief/relief_grid.h"
#include "reliefobjects/relief_properties.h"
#include "services/screen_region.h"
#include "services/vector_records.h"
#include "services/work_file_names.h"
#include "store/layer_files.h"
#include "store/object_properties.h"
#include "ui/widgets/popup_menu.h"
#include "vectorops/profiles/profile_curves.h"

struct TObjectRow {                           // object_rows.h has the usual ones
    TPopupMenuEntry entry;
    std::function<void()> choose;
    std::string* profile = nullptr;           // the file that it chooses: the dialog supplies one, shows it and insists on it
    int profileType = 0;                      // a TProfileType
    bool leaves = false;

    TObjectRow onlyIf(bool available) &&;     // else it is grey
    TObjectRow then(std::function<void()> step) &&;        // whenever it was chosen
    TObjectRow leaving() &&;                  // it cancels the dialog, and acts once that is closed
};
using TObjectRows = std::vector<TObjectRow>;

struct TObjectSummary {                       // in the list of objects
    std::string text;
    std::string_view icon = {};
};

enum TDependence {
    OnItself,                                 // values, vectors and the files that its line names
    OnReliefBelow,                            // and on what the objects before it have made
    OnOtherFiles,                             // so that its grid can't be kept
};

struct TReliefObject {
    explicit TReliefObject(TObjectKind objectKind, int mode = CombineAdd) : kind(objectKind), combineMode(mode) {}
    virtual ~TReliefObject() = default;

    TObjectKind kind;
    int number = 0;                           // 0 until it is stored
    int combineMode;                          // a TCombineMode, perhaps with the inactive bit
    TVectorArray contours;                    // each begins with KindContour and a z of 0; stored again when the dialog is accepted
    TVectorArray secondPart;                  // the same for a control grid, an apex line, height curves
    size_t place = 0, poolRecords = 0;        // the frame's: its index in the layer; what a new one takes from the pool
    bool abandoned = false;                   // Check may end the dialog so
    bool goesLast = false;                    // Store may say so: once changed, it shapes the relief after all others
    std::string problem;                      // why Compute gave nothing, or what is missing from what it gave

    virtual void Values(TPropertyValues& line) = 0;        // the members' own values are those of a new object
    virtual TObjectRows Rows() = 0;           // asked anew after each choice; preview and accept follow them
    // Into a work grid of empty cells without a z offset. Below has the same shape, and is the relief so far for a kind that
    // depends on it. Nothing is asked or shown here but the progress. False: after Refuse, or after Esc with ErrorCode.
    virtual bool Compute(TReliefGrid& grid, const TReliefGrid& below) = 0;

    virtual TObjectSummary Summary() = 0;     // what tells it from others of its kind
    virtual TDependence Dependence() const { return OnItself; }
    virtual void Moved(const TPlaneMap& /*map*/) {}        // for places and directions among the values; its contours are there already
    virtual bool Follows(const TPlaneMap& /*map*/) const { return true; }      // a way that keeps sizes. False: it gives other heights there
    virtual bool Suits() const { return true; }            // its contours, where their classes don't say it all
    virtual bool AskForMissingFile() { return false; }     // after Compute gave nothing in a pass. True: it names another one now

    // --- in the dialog ---
    virtual std::string Title() const;        // that of its kind
    virtual int AcceptText() const;           // of the last row
    virtual bool Begin() { return true; }     // of a new one: takes the last settings, fits itself to its contours or makes some
    virtual bool Reopen() { return true; }    // of a stored one. False from either: no dialog
    virtual bool Check() { return true; }     // before preview and accept; false: it has told the user, the dialog goes on
    virtual bool MayCancel() { return true; }
    virtual bool Store();                     // it was accepted; whoever remembers settings does it here, and calls this one
    virtual bool HasPreview() const { return true; }
    virtual void DrawMarks() const {}         // over the view, whenever that is drawn
    virtual bool HasBox() const { return false; }          // a picture of its own above the rows, in place of a profile's
    virtual void DrawBox(const TScreenRegion& /*box*/) {}

    bool IsActive() const { return !(combineMode & CombineInactive); }
    std::string MenuText() const;             // of its command
    bool Refuse(std::string_view why);        // returns false
    std::optional<TProfileTable> Profile(std::string_view name, float xFactor = 1, float heightFactor = 1);    // none: refused
};

constexpr std::string_view PoolFile = ParkedFile;       // vectors that are no objects yet

std::string ObjectFile(std::string_view name);             // what a name of a property line stands for; empty: it isn't there
std::string FileMissingText(std::string_view name);
std::string PropertyLineOf(TReliefObject& object);         // however long
TMovedProperties MovedPropertyLine(std::string_view line, std::span<const TVectorRecord> element, const TPlaneMap& map);      // for MovedPropertiesProc
bool TurnsByRightAngles(const TPlaneMap& map);             // or mirrors so
std::string ListNumbers(std::initializer_list<float> values);      // for summaries, each between two blanks
void DropHeights(TVectorArray& contours);                  // lines with a z become plain ones
// Each path that has none yet gets heights from start to end. A point gets the greater one.
TVectorArray WithHeights(const TVectorArray& contours, float start, float end);
int ClassesOfContours(const TVectorArray& contours);       // a sum of TElementClass

// --- as it lies in its layer: one element, further contours behind pen-up records ---
TVectorArray PlainContours(std::span<const TVectorRecord> records);        // without object numbers, pen-ups and the data of tool paths
TVectorArray StoredElement(const TReliefObject& object);
void TakeStoredElement(TReliefObject& object, std::span<const TVectorRecord> element);
std::unique_ptr<TReliefObject> LoadReliefObject(std::span<const TVectorRecord> element, std::string_view line);     // none: no kind has such a line
