// The steps that every export command takes around its writer, which makes bytes of records and knows neither the screen
// nor the disk. The user's old file stays until all of the new one is there.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "paths/arc_fitting.h"
#include "services/vector_records.h"
#include "services/whole_files.h"
#include "store/curve_points.h"

// Of a collected file, which stays as it is. Rapid moves have become contour starts, so that no writer cuts along them.
// Where lines of a drawing have depths, their layers can say like tool paths how deep the flat ones beside them lie.
// Marks count the layers that go out, for pens and tools; formats with layers of their own take the drawing's numbers.
// Nothing: the file is empty or unreadable, or the user stopped the search for arcs.
enum TExportedLayers { LayersCounted = 0, LayersWithDepth = 1, LayersByNumber = 2 };
std::optional<TVectorArray> RecordsToExport(std::string_view file, int layers = LayersCounted);
std::optional<TVectorArray> WithFittedArcs(const TVectorArray& records, TArcFitting how = {});     // within the tolerance of the settings

std::string AskExportFile(std::string_view extension);                       // empty: cancelled
bool WriteExportFile(std::string_view name, std::string_view bytes);         // false: the user has been told

struct TExportJob { TVectorArray records; std::string name; };
// Asks for the name, unless there is nothing to write.
std::optional<TExportJob> BeginExport(std::string_view file, std::string_view extension, int layers = LayersCounted);

void ExportFile(std::string_view file, std::string_view extension, std::string (*write)(const TVectorArray& records), int layers = LayersCounted);

// --- for the writers ---
inline TVectorRecord RecordBehind(const TVectorArray& records, size_t i) { return i + 1 < records.size() ? records[i + 1] : TVectorRecord{}; }
int OwnLayer(const TVectorRecord& mark);                                     // in a collected file
std::optional<int> ToolChosenBy(const TVectorRecord& record);                // a path's tool, or the number of a layer counted from 1
bool HasDepthData(const TVectorArray& records);                              // tool paths, or points below the surface
TVectorArray WithDepthsThroughout(const TVectorArray& records);              // a contour has them at all of its points, or at none
TArc ArcAsWritten(const TVectorRecord& arc, int decimals);                   // its radius, and its angles in degrees, rounded to so many

template <class T>
void AddBytes(std::string& bytes, const T& record) { bytes.append(BytesOf(record)); }
