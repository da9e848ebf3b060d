// What the commands on texts remember, in parameter block 4. Lengths are millimetres.
#pragma once
#include <cstddef>
#include <cstdint>

#include "platform/text.h"
#include "text/scales/scale_ticks.h"

#pragma pack(push, 1)
struct TTextToolSettings {
    // how texts are fitted to the plate; 'E' switches the fits on
    float FixedSpacing = 15;                  // above 0: the line spacing of every line
    char Sizes = 'A';                         // E the height, V everything in proportion, A as they are
    char Spacing = 'A', Distortion = 'A';
    char Vertical = 'M';                      // M middle, O top, U bottom
    char Horizontal = 'z';                    // l, r or z; anything else: as the lines have it
    TScaleSettings Scale;                     // of the scale generator
    // fonts by height class
    float FirstLimit = 4.999f;
    TText<12> FirstFont = "G1500010.HZE";
    float SecondLimit = 10.999f;
    TText<12> SecondFont = "G1500010.HZE", ThirdFont = "G1500010.HZE";
    // texts from spreadsheets and lists
    int32_t RecordCount = 0, LastRecord = 0;
    float LargeLettering = 3.25f, SmallLettering = 2, RoundDiameter = 86.8f;
};
#pragma pack(pop)
static_assert(sizeof(TTextToolSettings) == 197);
static_assert(offsetof(TTextToolSettings, FirstLimit) == 130 && offsetof(TTextToolSettings, ThirdFont) == 164 &&
              offsetof(TTextToolSettings, RecordCount) == 177);
