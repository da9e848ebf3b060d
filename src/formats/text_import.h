// Texts from outside: records of a spreadsheet, and lists for engraving round things.
#pragma once
#include <span>
#include <string>

#include "store/text_store.h"
#include "text/text_tool_settings.h"

void ImportTextList();                        // 1384
// The lines of such a list as a distance scale on the unrolled cylinder, once for each side.
std::vector<TTextSlot> CylinderScaleLines(std::span<const std::string> list, const TTextToolSettings& sizes);

// True when records were taken.
bool LoadSpreadsheetText();
bool ImportSpreadsheetTextRecord();
bool ImportSpreadsheetRecords();              // as many as the current sign holds
