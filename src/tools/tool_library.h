// Tools in files of their own: the whole table, or the ten of a group.
#pragma once
#include <cstddef>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "services/tool_record.h"
#include "store/tool_table.h"
#include "ui/forms/file_dialog.h"

std::optional<std::vector<TToolRecord>> ReadToolLibrary(std::string_view name);     // nothing: the user was told, or see ErrorCode
constexpr int OwnToolCount = ToolCount - 1;    // the last is made up for reliefs
std::unique_ptr<TToolTable> OfferedTools();    // the tool table, with common cutters while the user has none
std::vector<int> TypedTools(const TToolTable& tools);      // the rows that aren't common cutters, which came into the list beside them
// Of those that are complete, and do the job by this quality (0: they don't), an own one before a common one, which its user mayn't have; then the
// better one, and the preferred one. -1: none.
int BestTool(const TToolTable& tools, int preferred, const std::function<int(int row)>& quality);
// This one, or the first of the table if it can't. Where that is wider than its room, the widest that isn't.
constexpr float AnyRoom = 1e9f;
int ToolToCutOut(const TToolTable& tools, int preferred, float room = AnyRoom);
// A drill as wide as the hole, the proposed one first; else what cuts it out.
int ToolForHole(const TToolTable& tools, int preferred, float diameter);
int ToolForDrillPoints(const TToolTable& tools, int preferred, float diameter);           // nobody has drawn it: any drill of the user's own will do
int ToolForSink(const TToolTable& tools, int preferred, float halfAngle, float diameter);
int ToolForThread(const TToolTable& tools, int preferred, float coreDiameter);
int OwnToolForReliefs(int chosen);             // ToolForReliefs, and an end mill where the user has no ball cutter
std::vector<int> CuttersInPlaceOf(const TToolTable& tools, int row);           // that cut as deep; for an own one the own ones alone
bool IsOwnTool(const TToolTable& tools, int row);         // typed by the user, and no common one
// For a cutter of the list that nobody has chosen: the user's own one. Where he has none, the first of those that lie as they came.
int OwnToolInPlaceOf(const TToolTable& tools, int row);
bool LayerIsUsed(int layer);                  // holds lines or texts
int FreeToolRow(const TToolTable& tools);      // of a layer that isn't used; -1: none
// Over a common one or into an empty row: until its depth is typed, too, it cuts as deep as the user's other cutters, or engraves.
void TypeTool(TToolTable& tools, int row, const TToolRecord& typed);
// A new drawing has the tools that were entered in the last one that was begun here, but for depths that were changed for a job. Those of an opened
// drawing stay with it.
enum TToolEntry { EnteredInList, EnteredForJob };
// After a tool was chosen from these, for a layer. What nobody has touched doesn't become the tool of other layers in use: they are asked about in
// their turn, and find it in a free row.
void StoreOfferedTools(TToolTable& tools, int chosen, int layer, TToolEntry entry = EnteredInList);
void EnterTools(const TToolTable& tools, TToolEntry entry = EnteredInList);
void BeginToolList();                         // of a new drawing
constexpr const char* EnteredToolsFile = "WERKZEUG.TMP";
void LoadStartToolLibrary();                  // puts these into the table, unless its layers have tools
void SaveToolLibrary();
void LoadToolLibrary();
void SaveToolGroup(int first);                 // from 50 to 190
void LoadToolGroup(int first);

// Libraries and parameter sets share a folder, and begin with a note that the user writes when he saves them.
constexpr size_t ToolFileNoteSize = 204;
struct TToolFileKind {
    std::string_view extension;
    int dialogKind = 0;                        // of RunFileDialog
};
std::string ChooseToolFile(const TToolFileKind& kind, TFileDialogMode mode);       // empty: cancelled
void SaveToolFile(const TToolFileKind& kind, std::string_view bytes);              // asks for its name and its note
