#include "tools/tool_table.h"

#include "shell/services/not_built.h"

TToolRecord ReadToolRecord(int) { NotBuilt("ReadToolRecord"); return {}; }
void StoreToolRecord(int, const TToolRecord&) { NotBuilt("StoreToolRecord"); }
void DefaultToolTable() { NotBuilt("DefaultToolTable"); }
void ResetLayerTools() { NotBuilt("ResetLayerTools"); }
TToolRecord InitToolRecord(int) { NotBuilt("InitToolRecord"); return {}; }
TToolRecord MakeLaserTool(int, float) { NotBuilt("MakeLaserTool"); return {}; }
void UpgradeToolRecord(TToolRecord&) { NotBuilt("UpgradeToolRecord"); }
int CheckTool(const TToolRecord&, int) { NotBuilt("CheckTool"); return 0; }
bool ToolComplete(const TToolRecord&) { NotBuilt("ToolComplete"); return false; }
bool ValidateTool(const TToolRecord&, int) { NotBuilt("ValidateTool"); return false; }
bool IsEmptyTool(const TToolRecord&) { NotBuilt("IsEmptyTool"); return false; }
bool IsImplausibleTool(const TToolRecord&) { NotBuilt("IsImplausibleTool"); return false; }
bool AnyToolDefined(int) { NotBuilt("AnyToolDefined"); return false; }
bool CurrentToolUsable() { NotBuilt("CurrentToolUsable"); return false; }
float CurrentToolWidth() { NotBuilt("CurrentToolWidth"); return 0; }
void EnsureRasterCutTool(int) { NotBuilt("EnsureRasterCutTool"); }
void EnsureReliefStartTool(int) { NotBuilt("EnsureReliefStartTool"); }
TColor ToolColorRGB(int) { NotBuilt("ToolColorRGB"); return 0; }
void ApplyPathHeaderRecord(const TVectorRecord&, TToolRecord&) { NotBuilt("ApplyPathHeaderRecord"); }
TToolRecord ToolFromHeaderRecords(std::span<const TVectorRecord>) { NotBuilt("ToolFromHeaderRecords"); return {}; }
TToolRecord ReadToolFromPathFile(std::string_view) { NotBuilt("ReadToolFromPathFile"); return {}; }
void WriteToolToPathHeader(std::span<TVectorRecord, 8>, const TToolRecord&) { NotBuilt("WriteToolToPathHeader"); }
bool WriteToolToPathFile(std::string_view, int, const TToolRecord&) { NotBuilt("WriteToolToPathFile"); return false; }
