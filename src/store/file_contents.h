// What a vector file holds, and the question before an edit that would spoil tool paths or separate lines.
#pragma once
#include <string>
#include <string_view>

#include "services/vector_records.h"
#include "store/elements.h"

extern bool ProtectPathsOption, ProtectLinesOption;      // settings: ask before layers with paths or lines are edited

constexpr bool IsPathHeadKind(int kind)
{
    return kind == KindBoxMin || (kind >= KindBoxMax && kind <= KindPathIndex) || kind == KindPathEnd || (kind >= KindToolShape && kind <= KindToolNumber);
}

bool IsPathRecord(const TVectorRecord& r);
bool FileHasPathRecords(std::string_view name);
bool FileHasLines(std::string_view name);                // kind 12, whatever the settings
enum TProtectedContent { ContentPaths = 1, ContentLines = 2, ContentPathHeads = 8 };
int FileContentFlags(std::string_view name, int asked);  // the first protected content found, of those asked for
int ScanFileContent(std::string_view name);              // 1 separate lines or rapid moves, 2 tool paths
bool FileHasObjectMarkers(std::string_view name);
bool FileHasProperties(std::string_view name);            // of machining, and relief objects
bool FileHoldsOnlyPoints(std::string_view name);
bool ArrayContoursClosed(const TVectorArray& records);
struct TPathCount { int paths = 0; float maxDepth = 0; };
TPathCount CountPathsAndMaxDepth(std::string_view name);
int CountMarkedPaths(std::string_view name);

bool FileHasPenUpPoints(std::string_view name);          // shapes of a group
void ClearContourStartMarkers(TVectorArray& records);    // properties and object numbers, too
bool StripPathRecords(std::string_view name);
bool ConvertLineRecords(std::string_view name);

// Asks when the file holds what the settings protect, or contours with properties: these go from what the command then
// reads (ClearContourStartMarkers), and from the file with its result. False, or 1 from the other one: cancelled, and
// MouseButtons says so to the calling loop.
enum TEditFlags { EditAsksPaths = 1, EditAsksLines = 2, EditClearsMarkers = 4 };
bool ConfirmVectorFileEdit(std::string_view name, int flags);
int ConfirmPathLayerEdit(std::string_view name);         // 2 keep the records, 3 removed, 4 none there
bool PrepareCurrentLayerEdit(int flags);                 // also returns the selection to its layer
std::string EditSourceFileName();                        // the selection or the current layer; empty: told the user
