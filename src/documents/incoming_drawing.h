// What a file brings, on its way into the drawing. The reader fills it in and checks it first; then all of it is
// taken or nothing, also when the disk is full or the program is killed.
#pragma once
#include <array>
#include <functional>
#include <string>
#include <vector>

#include "services/drawing_state.h"
#include "store/file_changes.h"
#include "store/possible_points.h"
#include "store/text_store.h"
#include "tools/operation_list.h"

constexpr std::string_view IncomingReliefFile = "RELNEW.TMR";          // among the others: becomes the relief when the old one is gone
struct TOtherFiles {                          // that change with the drawing: those of its project
    std::vector<TFileContent> replaced;
    std::vector<std::string> removed;
};

struct TIncomingDrawing {
    std::array<std::string, LayerCount> layers;           // records as they lie in a layer's file
    std::vector<TTextSlot> texts;
    std::string properties;                   // of relief objects and holes
    std::vector<TStoredOperation> operations; // that made its paths
    bool startLost = false;                   // of the contour that is being read
    bool hasToolRecords = false, toolRefused = false, objectsDropped = false;

    // Only when it replaces the drawing:
    std::string name;
    TTextStoreHeader textSettings;
    std::string frame;
    TOtherFiles others;
};

// Empties whatever else belonged to the old one. What takeSettings puts into the settings or the plate changes with the files.
bool ReplaceDrawing(TIncomingDrawing drawing, const std::function<void()>& takeSettings);
void ClearAfterOldDrawing();                  // at start-up, should a crash have come in between
bool AddToDrawing(TIncomingDrawing drawing);

// --- for the readers ---
// Of tools, and of what turns or switches the machine: their numbers go there as they stand.
constexpr bool IsForMachine(int kind) { return kind == KindAngles || kind == KindTurn || (kind >= KindToolShape && kind <= KindToolZero); }
void AddRecord(TIncomingDrawing& drawing, int layer, const TVectorRecord& record);
// False: the point is none that a drawing can hold, and is left out. When it was a start, the next point becomes one.
bool AddPoint(TIncomingDrawing& drawing, int layer, const TVectorRecord& point);
void TellDamagedFile(std::string_view name);
