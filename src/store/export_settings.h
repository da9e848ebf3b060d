// What imports and exports remember: tiles, the order of the layers, the format used last.
#pragma once
#include <cstddef>
#include <cstdint>

#include "platform/text.h"

#pragma pack(push, 1)
struct TRecentFormats { int16_t Last, Second, Third; };  // command numbers

struct TExportSettings {                                 // parameter block 21
    uint8_t reserved0[4] = {3, 'T', 'X', 'T'};
    int16_t SorDepthFactor = -1;
    char reserved6[2] = {'J', 'L'};
    float TileWidth = 300, TileHeight = 300, OverlapX = 10, OverlapY = 10;
    uint8_t StartCorner = 1;
    TText<255> LayerOrder;                               // numbers of layers that go first; the others follow
    uint8_t DxfDecimals = 4, DxfEntities = 1;
    uint8_t WithoutLayerMarkers = 0;
    uint8_t reserved284 = 1;
    TRecentFormats Imports{3006, 3008, 3026};
    TRecentFormats Exports{3107, 3106, 3193};
    uint8_t reserved297[257] = {};                       // the end of it was always 0
    uint8_t DrawingWentOut = 0;                          // 1: in the format used last, as it is drawn; else paths
    uint8_t reserved555[5] = {};
};
#pragma pack(pop)
static_assert(sizeof(TExportSettings) == 560 && offsetof(TExportSettings, Exports) == 291);
