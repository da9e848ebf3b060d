// The tools that the user has typed, and the common ones that are offered beside them.
#pragma once
#include <memory>
#include <vector>

#include "services/tool_record.h"
#include "store/tool_table.h"

constexpr int OwnToolCount = ToolCount - 1;    // the last is made up for reliefs
std::unique_ptr<TToolTable> OfferedTools();    // the tool table, with common cutters while the user has none
void LoadStartToolLibrary();                  // puts these into the table, unless its layers have tools
bool IsUnset(TToolRecord tool);               // whatever it is called
bool IsAsItCame(const TToolTable& tools, int row);         // the common one, however deep it goes
std::vector<int> TypedTools(const TToolTable& tools);      // the rows that aren't common cutters, which came into the list beside them
bool IsOwnTool(const TToolTable& tools, int row);         // one of these
bool CutsOut(const TToolRecord& tool);        // parts and openings: a complete end mill
std::vector<int> TypedCutters(const TToolTable& tools);
std::vector<int> ChangedCutters(const TToolTable& tools);  // these, and common ones that got their user's feeds: he has them, and maybe the others, too
bool HasEngraversAlone(const TToolTable& tools);           // who typed these cuts nothing out

bool LayerIsUsed(int layer);                  // holds lines or texts
int FreeToolRow(const TToolTable& tools);      // of a layer that isn't used; -1: none
void PutIntoRow(TToolTable& tools, int row, TToolRecord tool);        // a common one is called after the layer, if that has a name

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
