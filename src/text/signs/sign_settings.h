// What a sign layout is made of: its settings in parameter block 68 and a table of its lines or of its columns.
// Lengths are millimetres, a sign's origin is its lower left corner.
#pragma once
#include <cstddef>
#include <vector>

#include "platform/text.h"

constexpr int MaxLayoutLines = 4000, MaxLayoutColumns = 100;

enum TWidthFit : int16_t { FitEachLine = 1, FitAllAlike = 2, FitByHeight = 3 };
enum TPlateArrangement : int16_t { ArrangedInMeander = 1, ArrangedInRows = 2, ArrangedInColumns = 3 };

#pragma pack(push, 1)
struct TSignSize {
    float SignWidth = 100, SignHeight = 100;
    float SignMarginLeft = 10, SignMarginBottom = 11, SignMarginRight = 10, SignMarginTop = 9;
};
struct TPlateMatrix {                         // equal signs side by side
    float PlateWidth = 100, PlateHeight = 100;
    float PlateMarginLeft = 5, PlateMarginBottom = 5, PlateMarginRight = 5, PlateMarginTop = 5;
    float PlateGapX = 5, PlateGapY = 5;
    uint16_t PlateFrameKind = 0;              // a TSignFrameKind
    int16_t PlateFrameLayer = 8;
    int32_t SignTotal = 1;
};
struct TLineRange { int32_t First = 0, Last = 0; };
struct TSignLayoutSettings {
    TSignSize Size;
    TText<40> LayoutFont = "G1500010.HZE";
    int32_t LineCount = 4;
    float TextSharePercent = 45;              // of the free height; the rest are gaps
    char LineAlignment = 'Z';                 // L, Z centred, R
    TLineRange SignRange;                     // the texts that were edited last
    int32_t ColumnCount = 3, RowCount = 5;
    float HeaderHeight = 0, HeaderGap = 0, FooterGap = 0, FooterHeight = 0;       // a height of 0: none
    TPlateMatrix Plate;
    TLineRange PlateRange;
    int16_t NumberedEditing = 1;
    int16_t WidthFitMode = FitEachLine;
    int16_t WidthFitPerSign = 1;              // 2: over all lines
    int16_t PlateArrangement = ArrangedInMeander;
};
// What the user typed is fixed, the rest is shared out.
struct TLayoutLineEntry {
    float Factor = 1, Height = 0;
    uint8_t HeightFixed = 0;
    float Gap = 0;                            // half of it above the line, half below
    uint8_t GapFixed = 0;
};
struct TLayoutColumnEntry {
    float Width = 0;
    uint8_t WidthFixed = 0;
    float Gap = 0;                            // to the next column
    uint8_t GapFixed = 0;
    char Alignment = 'Z';
};
#pragma pack(pop)
static_assert(sizeof(TSignLayoutSettings) == 162 && sizeof(TLayoutLineEntry) == 14 && sizeof(TLayoutColumnEntry) == 11);
static_assert(offsetof(TSignLayoutSettings, LineCount) == 65 && offsetof(TSignLayoutSettings, Plate) == 106 && sizeof(TPlateMatrix) == 40);

enum TLayoutKind : int16_t { LineLayout = 0, ColumnLayout = 1 };

struct TSignLayoutTables {
    std::vector<TLayoutLineEntry> Lines = {};             // none: there is no such layout yet
    std::vector<TLayoutColumnEntry> Columns = {};
    bool LinesFresh = true, ColumnsFresh = true;          // their editor fills them anew
    float RowHeight = 0, RowGap = 0;                      // of the columns
    bool SignSizeSet = false;
    TLayoutKind Kind = LineLayout;
};
extern TSignLayoutTables SignLayoutTables;                // for as long as the program runs; StoreSignLayout changes them

// Whoever edits a layout works on a copy, and stores it when the user accepts.
struct TSignLayout : TSignLayoutSettings, TSignLayoutTables {};
TSignLayout CurrentSignLayout();
void StoreSignLayout(const TSignLayout& layout);

float InnerSignWidth(const TSignLayoutSettings& settings);
float InnerSignHeight(const TSignLayoutSettings& settings);
