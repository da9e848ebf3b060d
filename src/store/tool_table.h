// The tool table: 200 tools, those of the drawing's layers first (layer n works with tool n), behind them slots for
// tool groups and modules. A tool path carries a copy of its tool in its header.
#pragma once
#include <array>
#include <map>
#include <span>
#include <string_view>

#include "services/tool_record.h"
#include "services/vector_records.h"
#include "ui/screen_regions.h"

constexpr int ToolCount = 200, LayerToolCount = 50;
struct TToolTable : std::array<TToolRecord, ToolCount> {};
static_assert(sizeof(TToolTable) == 28000);

TToolRecord ReadToolRecord(int number);                   // the default tool for a number outside the table
void StoreToolRecord(int number, const TToolRecord& tool);
void DefaultToolTable();
void ResetLayerTools();

// --- one tool ---
TToolRecord InitToolRecord(int color);
TToolRecord MakeLaserTool(int layer, float width);
void UpgradeToolRecord(TToolRecord& tool);                // from tool libraries and drawings of older versions

enum TToolNeeds { NeedsDepth = 1, NeedsTip = 2, NeedsFeed = 4, NeedsPlungeFeed = 8, NeedsStation = 16, NeedsEverything = 31 };
int CheckTool(const TToolRecord& tool, int needs = NeedsEverything);       // which of the needs it fails
bool ValidateTool(const TToolRecord& tool, int needs = NeedsEverything);   // tells the user what is missing
bool IsOtherToolOfStation(const TToolRecord& a, const TToolRecord& b);     // the machine would take them for one
// The number that takes a worn one's place: none that another cutter of the job has, or its sister.
int SisterStation(int worn, int step, TToolRecord cutter, std::span<const TToolRecord> job, const std::map<int, int>& sisters);
int StationInUse(int station, const std::map<int, int>& sisters);          // the last of those that took its place
bool IsEmptyTool(const TToolRecord& tool);                // nobody has entered anything yet
bool IsImplausibleTool(const TToolRecord& tool);          // no tool looks like this: damaged data

void TellRefusedTools(std::span<const int> numbers);      // those of a file that were such; the table has kept its own
bool AnyToolDefined(int last);                            // of the tools 0 to last
bool CurrentToolUsable();
float CurrentToolWidth();                                 // the radius it cuts at its depth
void EnsureRasterCutTool(int number);                     // makes it a pointed tool in working order
void EnsureReliefStartTool(int number);

// --- tools of paths ---
TColor ToolColorRGB(int index);                           // as path headers hold it; ColorIndexOfRGB is the way back
void ApplyPathHeaderRecord(const TVectorRecord& record, TToolRecord& tool);
TToolRecord ToolFromHeaderRecords(std::span<const TVectorRecord> path);         // or what follows from its KindToolShape on
TToolRecord ReadToolFromPathFile(std::string_view name);  // of its first path
// From the path's KindToolShape on. The operation that made the path can't change it any more, and only tells what from: its link gets negative.
void WriteToolToPathHeader(std::span<TVectorRecord> path, const TToolRecord& tool);
