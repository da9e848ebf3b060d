// What a new relief is made of, and how reliefs are shown, also behind the drawing. Lengths are millimetres.
#pragma once
#include <cstddef>
#include <cstdint>

enum TReliefDisplayKind : uint8_t { ShownByHeight = 1, ShownGrey = 2, ShownInColors = 3 };

#pragma pack(push, 1)
struct TNewReliefSettings {                   // the members' values are the factory settings
    float Depth = 50;                         // of a new relief
    float HeightLimit = 10;                   // of the objects' dialogs
    uint8_t ObjectLimitsSet = 1, reserved9 = 1;
    uint8_t DisplayKind = ShownInColors, reserved11 = 3;
    uint8_t WithoutDialog = 0;                // a new relief is made from these values at once
    uint8_t reserved13[3] = {0, 0x80, 0x3F};
    float Spacing = 0.5f;
    uint8_t reserved20[6] = {};
    uint8_t ViewKind = 0;                     // of the relief's 3-D view: a TViewKind
    uint8_t reserved27[99] = {};
    uint8_t AutoRecompute = 1;
};
#pragma pack(pop)
static_assert(sizeof(TNewReliefSettings) == 127 && offsetof(TNewReliefSettings, Spacing) == 16);
