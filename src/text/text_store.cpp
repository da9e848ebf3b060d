#include "text/text_store.h"

#include "shell/services/not_built.h"

TTextStoreHeader CurrentTextStoreHeader;
TTextLineRecord CurrentTextLine;
TTextFrame CurrentTextFrame;
int CurrentTextLineNumber;
TTextStoreHeader ReadTextStoreHeader() { NotBuilt("ReadTextStoreHeader"); return {}; }
void LoadTextStoreHeader() { NotBuilt("LoadTextStoreHeader"); }
void WriteTextStoreHeader(TTextStoreHeader&, int) { NotBuilt("WriteTextStoreHeader"); }
void InitTextStoreHeader(TTextStoreHeader&) { NotBuilt("InitTextStoreHeader"); }
void ClearHeaderEntriesAndWrite() { NotBuilt("ClearHeaderEntriesAndWrite"); }
void ResetTextStore() { NotBuilt("ResetTextStore"); }
void ValidateSerialNumberOffset(TTextStoreHeader&) { NotBuilt("ValidateSerialNumberOffset"); }
void LogTextSettings() { NotBuilt("LogTextSettings"); }
TTextLineRecord ReadTextLine(int) { NotBuilt("ReadTextLine"); return {}; }
void WriteTextLine(int, TTextLineRecord) { NotBuilt("WriteTextLine"); }
void WriteTextLine(int, TTextLineRecord, const TTextFrame&) { NotBuilt("WriteTextLine"); }
bool TextLineHasText(const TTextLineRecord&) { NotBuilt("TextLineHasText"); return {}; }
bool TextLineImplausible(const TTextLineRecord&) { NotBuilt("TextLineImplausible"); return {}; }
bool TextLineIsInvalid(const TTextLineRecord&) { NotBuilt("TextLineIsInvalid"); return {}; }
int RepairTextLine(TTextLineRecord&) { NotBuilt("RepairTextLine"); return {}; }
TTextLineRecord DefaultTextLine() { NotBuilt("DefaultTextLine"); return {}; }
void LoadTextDefaults() { NotBuilt("LoadTextDefaults"); }
void StoreFirstLineAsTextDefaults() { NotBuilt("StoreFirstLineAsTextDefaults"); }
TTextStore ReadTextStore(std::string_view) { NotBuilt("ReadTextStore"); return {}; }
bool WriteTextStore(const TTextStore&, std::string_view) { NotBuilt("WriteTextStore"); return {}; }
bool TextStorePresent() { NotBuilt("TextStorePresent"); return {}; }
int CountTextLines(int) { NotBuilt("CountTextLines"); return {}; }
std::vector<TLayerTexts> CountTextPerLayer() { NotBuilt("CountTextPerLayer"); return {}; }
void BlankAllTextLines() { NotBuilt("BlankAllTextLines"); }
void ClearTextOfLayer(int) { NotBuilt("ClearTextOfLayer"); }
bool DeleteTextLinesOfLayer(int) { NotBuilt("DeleteTextLinesOfLayer"); return {}; }
bool CompactTextStoreFile() { NotBuilt("CompactTextStoreFile"); return {}; }
std::vector<int> ReadLineLayers() { NotBuilt("ReadLineLayers"); return {}; }
int CheckTextStoreHeader() { NotBuilt("CheckTextStoreHeader"); return {}; }
TLinePosition NextLinePosition(const TTextLineRecord&, const TTextLineRecord&) { NotBuilt("NextLinePosition"); return {}; }
bool LineFollows(const TTextLineRecord&, const TTextLineRecord&) { NotBuilt("LineFollows"); return {}; }
TTextBlock FindTextBlock(int, bool) { NotBuilt("FindTextBlock"); return {}; }
