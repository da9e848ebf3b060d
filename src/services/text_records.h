// The records of the text store (HS01.TMP), of the texts in drawing files and of parameter block 38.
// The store is a header, then for each line its record and its frame. Lengths are millimetres,
// angles degrees, where nothing else is said. The members' values are the factory settings.
#pragma once
#include <cstddef>

#include "platform/text.h"
#include "services/vector_records.h"

// Which point of a text lies at its place: a column and a row of its box. The plate names its zero point alike.
enum TAlignment : uint8_t {
    AlignLeft = 12, AlignRight = 18, AlignCentre = 26, AlignColumn = 63,       // the last has the bits of all
    AlignBaseLine = 64, AlignMiddle = 128, AlignTop = 192, AlignRow = 192,
};

#pragma pack(push, 1)
struct TTextStoreHeader {                     // the same header opens a drawing file
    TExtentsRecord plate;
    float marginLeft = 0, marginTop = 0, marginRight = 0, marginBottom = 0;   // percent; zero or less: millimetres
    uint8_t plateDisplay = 7;                 // 1 margin frame, 2 centre lines, 4 origin mark
    int16_t lineCount = 0;
    float enlarged = 150, reduced = 75;       // percent, as all up to the next comment
    float raised = 50, lowered = 50;          // of the text height
    float widened = 150;
    float extraSlant = 10;                    // degrees
    float wordSpace = 1;                      // factor
    float unusedPercentage = 110, spread = 150;   // kept for the files, no use in the layout
    float shear = 10;                         // degrees
    int32_t layerSection = 0, guideSection = 0, toolSection = 0, frameSection = 0;   // offsets in a drawing file
    int32_t serialStart = 1;
    int32_t propertySection = 0, settingsSection = 0, sectionsEnd = 0, moreSections[15] = {};
    float objectGap = 3;
    uint8_t characterSet = 1;                 // else the texts are older, see UpdateCharacterCodes
    uint8_t version = 8;
    TText<50> note[4];
};
struct TTextLineRecord {
    float x = 0, y = 0;                       // the reference point; the centre of the arc when the radius is negative
    TText<12> font = "G1500010.HZE";
    char caseMode = 'K';                      // 'G': small letters are set as small capitals
    float height = 10;
    char widthKind = 'V';                     // 'V' the width follows, 'B' the factor follows, 'T' shrunk to fit the width
    float widthFactor = 1;                    // negative: mirrored
    float lineWidth = 1;
    float slant = 0;
    float letterSpacing = 2.5f;               // font units: tenths of the height
    uint8_t alignment = 'Z';                  // TAlignment, a column and a row: Z is the middle of the base line
    float radius = 0;                         // 0: a straight line
    float angle = 0;
    char side = 'P';                          // 'N': over the arc, or turned by half a circle
    float lineSpacing = 15;                   // tenths of the height; negative: the gap in millimetres
    TText<100> text;                          // with control codes below 32, see text_layout.h
    int16_t layer = 0;
};
struct TTextFrame {                           // the outline of a laid-out line
    struct TFrameArc { float radius = 0, start = 0, sweep = 0; } arcs[2];   // radians
    struct TCorner { float x = 0, y = 0; } corners[4];                      // in drawing order, from the line's start
    uint8_t onArc = 0;
    uint8_t reserved[2] = {};
};
#pragma pack(pop)
static_assert(sizeof(TTextStoreHeader) == 379);
static_assert(offsetof(TTextStoreHeader, lineCount) == 35 && offsetof(TTextStoreHeader, serialStart) == 93 &&
              offsetof(TTextStoreHeader, objectGap) == 169 && offsetof(TTextStoreHeader, note) == 175);
static_assert(sizeof(TTextLineRecord) == 160);
static_assert(offsetof(TTextLineRecord, alignment) == 43 && offsetof(TTextLineRecord, text) == 57);
static_assert(sizeof(TTextFrame) == 59);
