// The texts of the drawing, one record a line, in the work file HS01.TMP. A line is deleted by
// emptying its text and compacting the store afterwards. Line numbers start at 1.
// The whole slots in the file decide how many lines there are, not the header's count.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "shell/services/text_records.h"

constexpr int MaxTextLines = 4000;

// The line being edited and its surroundings, for everybody to read and write.
extern TTextStoreHeader CurrentTextStoreHeader;
extern TTextLineRecord CurrentTextLine;
extern TTextFrame CurrentTextFrame;
extern int CurrentTextLineNumber;

// Header. A missing or short store gets factory values.
TTextStoreHeader ReadTextStoreHeader();
void LoadTextStoreHeader();                                       // into CurrentTextStoreHeader
void WriteTextStoreHeader(TTextStoreHeader& header, int count);   // raises the header's line count to count
void InitTextStoreHeader(TTextStoreHeader& header);
void ClearHeaderEntriesAndWrite();                                // the four lines of the file note
void ResetTextStore();                                            // no texts, the plate as it is now
void ValidateSerialNumberOffset(TTextStoreHeader& header);
void LogTextSettings();

// Lines. What is out of range is repaired on the way in and out.
TTextLineRecord ReadTextLine(int number);                         // a default line where there is none
void WriteTextLine(int number, TTextLineRecord line);
void WriteTextLine(int number, TTextLineRecord line, const TTextFrame& frame);
bool TextLineHasText(const TTextLineRecord& line);
bool TextLineImplausible(const TTextLineRecord& line);
bool TextLineIsInvalid(const TTextLineRecord& line);              // has text and is implausible
int RepairTextLine(TTextLineRecord& line);                        // how many fields were out of range
TTextLineRecord DefaultTextLine();
void LoadTextDefaults();
void StoreFirstLineAsTextDefaults();

// The whole store.
struct TTextSlot { TTextLineRecord line; TTextFrame frame; };
struct TTextStore {
    TTextStoreHeader header;
    std::vector<TTextSlot> lines;
};
TTextStore ReadTextStore(std::string_view file = "HS01.TMP");    // lines are repaired
bool WriteTextStore(const TTextStore& store, std::string_view file = "HS01.TMP");
bool TextStorePresent();                                          // holds a line, be it empty
int CountTextLines(int layer);                                    // with text; -1: of all layers
struct TLayerTexts { int characters = 0, lines = 0; };
std::vector<TLayerTexts> CountTextPerLayer();                     // for the layers 0 to 50
void BlankAllTextLines();
void ClearTextOfLayer(int layer);
bool DeleteTextLinesOfLayer(int layer);
bool CompactTextStoreFile();                                      // true: empty lines were dropped, line numbers changed
std::vector<int> ReadLineLayers();                                // -1 for a line without text
int CheckTextStoreHeader();                                       // at start-up: repairs the store, returns the number of repairs

// Blocks: lines that follow each other by their line spacing.
struct TLinePosition { float x, y; };
TLinePosition NextLinePosition(const TTextLineRecord& line, const TTextLineRecord& next);
bool LineFollows(const TTextLineRecord& line, const TTextLineRecord& next);
struct TTextBlock { int first, last; };
TTextBlock FindTextBlock(int number, bool whole);
