#include "relief/relief_formats.h"

#include "shell/services/not_built.h"

TReliefGrid ReadAnyRelief(std::string_view) { NotBuilt("ReadAnyRelief"); return {}; }
bool LoadReliefAsFloat(std::string_view, std::string_view) { NotBuilt("LoadReliefAsFloat"); return {}; }
bool ImportLangRelief(std::string_view) { NotBuilt("ImportLangRelief"); return {}; }
bool WriteLangRelief(const TReliefGrid&, std::string_view) { NotBuilt("WriteLangRelief"); return {}; }
bool WriteIsoPoints(const TReliefGrid&, std::string_view) { NotBuilt("WriteIsoPoints"); return {}; }
void ImportLangReliefCommand() { NotBuilt("ImportLangReliefCommand"); }
void ExportLangReliefCommand() { NotBuilt("ExportLangReliefCommand"); }
void ImportBaublysReliefCommand() { NotBuilt("ImportBaublysReliefCommand"); }
void ExportReliefIsoPoints() { NotBuilt("ExportReliefIsoPoints"); }
