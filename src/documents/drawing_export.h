// The way out of the program: every export and machine output works on one vector file that holds the chosen layers,
// their texts as vectors and, when wanted, the tool paths of layers that have none yet.
#pragma once
#include <cstddef>
#include <cstdint>
#include <string_view>
#include <vector>

#include "platform/text.h"

#pragma pack(push, 1)
struct TExportSettings {                                 // parameter block 21
    uint8_t reserved0[4] = {};
    int16_t SorDepthFactor = 0;
    uint8_t reserved6[2] = {};
    float TileWidth = 300, TileHeight = 300, OverlapX = 10, OverlapY = 10;
    uint8_t StartCorner = 1;
    TText<255> LayerOrder;                               // numbers of layers that go first; the others follow
    uint8_t DxfDecimals = 4, DxfEntities = 1;
    uint8_t WithoutLayerMarkers = 0;
    uint8_t reserved284 = 1;
    uint8_t reserved285[6] = {};
    int16_t ExportFormat = 3107;                         // the command number of the one used last
    uint8_t reserved293[267] = {};
};
#pragma pack(pop)
static_assert(sizeof(TExportSettings) == 560 && offsetof(TExportSettings, ExportFormat) == 291);
constexpr int ExportSettingsBlock = 21;

using TOutputLayerList = std::vector<int>;               // in output order

// Serial numbers in texts count on with every call. ErrorCode 1: stopped by the user, 100: there was nothing.
bool WriteLayersForExport(std::string_view target, const TOutputLayerList& layers, bool withPaths);

void ExportLg1(std::string_view file);
bool StripLayerMarkers(std::string_view file);           // asks whether; false: the file couldn't be written
bool ConvertLinesForLg1(std::string_view file, bool withMoves, float lift);      // separate lines for machines that know points alone
bool NormalizePathHeadersForLg1(std::string_view file, bool clearDepths);
bool CopyToExportTarget(std::string_view file, std::string_view target);
