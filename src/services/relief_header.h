// The head of a relief file; its rows of cells follow, the one with the highest y first. Lengths are millimetres.
#pragma once
#include <cstddef>

#include "platform/text.h"

enum TReliefCellKind : uint8_t { CellsInt16 = 0, CellsFloat = 10, CellsInt16RangeUnknown = 255 };

#pragma pack(push, 1)
struct TReliefHeader {
    uint8_t Format = 2;
    uint8_t CellKind = CellsInt16;
    uint16_t Rows = 0, Columns = 0;
    int16_t RawMin = 0, RawMax = 0;
    float SpacingX = 0, SpacingY = 0;
    float ZFactor = 0;                            // of a raw height; ZOffset is added to the result
    float OriginX = 0, OriginY = 0;               // of the first cell
    float ZOffset = 0;
    float HeightMin = 0, HeightMax = 0;           // without ZOffset for int16 cells
    uint8_t reserved[13] = {};
    TText<8> ShortName;
    TText<63> Name;
};
#pragma pack(pop)
static_assert(sizeof(TReliefHeader) == 128);
static_assert(offsetof(TReliefHeader, SpacingX) == 10 && offsetof(TReliefHeader, ShortName) == 55 && offsetof(TReliefHeader, Name) == 64);

void CheckReliefHeader(TReliefHeader& header);    // repairs what came from a file; rows and columns stay as they are
