// Texts from outside: records of a spreadsheet, and lists for engraving round things.
#pragma once

void ImportTextList();                        // 1384
// True when records were taken.
bool LoadSpreadsheetText();
bool ImportSpreadsheetTextRecord();
bool ImportSpreadsheetRecords();              // as many as the current sign holds
