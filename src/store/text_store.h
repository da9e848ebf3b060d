// The texts of the drawing, one record a line, in the work file HS01.TMP. A line is deleted by
// emptying its text and compacting the store afterwards. Line numbers start at 1.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "services/text_records.h"
#include "services/work_file_names.h"

constexpr int MaxTextLines = 4000;

// The line being edited and its surroundings. Whoever edits reads and writes them; the file is what counts.
extern TTextStoreHeader CurrentTextStoreHeader;
extern TTextLineRecord CurrentTextLine;
extern TTextFrame CurrentTextFrame;
extern int CurrentTextLineNumber;

// The header holds the text settings. A missing or short store gets factory values.
TTextStoreHeader ReadTextStoreHeader();
void LoadTextStoreHeader();                                       // into CurrentTextStoreHeader
bool WriteTextStoreHeader(const TTextStoreHeader& header);
void InitTextStoreHeader(TTextStoreHeader& header);               // factory values and the plate as it is now
void ClearHeaderEntriesAndWrite();                                // the four lines of the file note
void ResetTextStore();                                            // no texts; the settings stay
struct TTextSettingRange { float TTextStoreHeader::* field; float least, most, otherwise; };
constexpr TTextSettingRange TextSettingRanges[] = {               // for their dialog and for every file
    {&TTextStoreHeader::enlarged, 10, 1000, 100}, {&TTextStoreHeader::reduced, 10, 1000, 100}, {&TTextStoreHeader::raised, -100, 100, 50},
    {&TTextStoreHeader::lowered, -100, 100, 50}, {&TTextStoreHeader::widened, 10, 1000, 100}, {&TTextStoreHeader::extraSlant, -45, 45, 10},
    {&TTextStoreHeader::spread, 10, 300, 100}, {&TTextStoreHeader::shear, -45, 45, 0}, {&TTextStoreHeader::wordSpace, 0, 100, 1},
};
constexpr int LargestSerialStep = 99999;
int RepairTextStoreHeader(TTextStoreHeader& header);              // how many fields were out of range
void ValidateSerialNumberOffset(TTextStoreHeader& header);

// The text settings of an opened drawing are its own. Those of before wait in a file of their own, and come back with a new drawing.
TTextStoreHeader OwnTextSettings();
void ReturnToOwnTextSettings();
void KeepAsOwn(const TTextStoreHeader& before, const TTextStoreHeader& now);              // what the user has changed meanwhile
constexpr std::string_view OwnTextSettingsFile = "HS02.TMP";
void LogTextSettings();

// Lines. What is out of range is repaired on the way in and out.
TTextLineRecord ReadTextLine(int number);                         // a default line where there is none
TTextFrame ReadTextFrame(int number);
bool WriteTextLine(int number, const TTextLineRecord& line);      // the number behind the last adds a line
bool WriteTextLine(int number, const TTextLineRecord& line, const TTextFrame& frame);
struct TTextSlot {
    TTextLineRecord line;
    TTextFrame frame;
};
bool WriteTextSlots(int first, std::span<const TTextSlot> slots);  // lines that are there
bool TextLineHasText(const TTextLineRecord& line);
void AdvanceSerialNumber(TTextLineRecord& line, int64_t step);   // "Nr. <8>007" becomes "Nr. <8>008": the number keeps its digits
void AdvanceSerialNumbers(std::span<TTextLineRecord* const> lines, int step);     // copies 7, 8, 9 of a text become 10, 11, 12
bool TextLineImplausible(const TTextLineRecord& line);
bool TextLineIsInvalid(const TTextLineRecord& line);              // has text and is implausible
int RepairTextLine(TTextLineRecord& line);                        // how many fields were out of range
void UpdateCharacterCodes(TTextLineRecord& line, const TTextStoreHeader& writtenWith);     // an older text keeps its letters
TTextLineRecord DefaultTextLine();                                // empty, at the top of the plate, on the current layer
void ResetTextDefaults();
void StraightenTextDefaults();                                    // mirrored for a stamp, or round for a seal: the next drawing is another
void LoadTextDefaults();                                          // into CurrentTextLine
void StoreFirstLineAsTextDefaults(bool withFittedSizes = false);
void NoteFittedTexts();                                           // their sizes are those of a plate or a sign, until another drawing begins

// The whole store at once, for passes over all lines.
struct TTextStore {
    TTextStoreHeader header;
    std::vector<TTextSlot> lines;
};
TTextStore ReadTextStore(std::string_view file = TextStoreFile);
bool WriteTextStore(const TTextStore& store, std::string_view file = TextStoreFile);    // counts the lines itself
std::string TextStoreBytes(const TTextStore& store);              // for whoever replaces it together with other files
bool TextStorePresent();                                          // holds a line, be it empty
int CountTextLines(int layer);                                    // with text; -1: of all layers
struct TLayerTexts { int characters = 0, lines = 0; };
std::vector<TLayerTexts> CountTextPerLayer();                     // for the layers 0 to 50
void BlankAllTextLines();
void ClearTextOfLayer(int layer);
bool DeleteTextLinesOfLayer(int layer);
bool CompactTextStoreFile();                                      // true: empty lines are gone, the rest have new numbers
std::vector<int> ReadLineLayers();                                // -1 for a line without text
int CheckTextStoreHeader();                                       // at start-up: repairs the store, returns the number of repairs

// Blocks: lines that follow each other by their line spacing.
struct TLinePosition { float x, y; };
TLinePosition NextLinePosition(const TTextLineRecord& line, const TTextLineRecord& next);
bool LineFollows(const TTextLineRecord& line, const TTextLineRecord& next);
struct TTextBlock { int first, last; };
TTextBlock FindTextBlock(int number, bool whole);                 // whole false: the line alone
extern TTextBlock TextLinesInWork;                                // their editor draws them: the view leaves them out
