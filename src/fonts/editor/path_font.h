// A font of outlines becomes one of the ways that a tool takes within them. Lengths are font units.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "services/vector_records.h"

enum TGlyphPathKind : char { PathsAlongContour = 'C', PathsWithoutRemainder = 'D', PathsThroughMiddle = 'E' };

#pragma pack(push, 1)
struct TPathFontSettings {                    // parameter block 36
    float CutRadius = 0.15f;                  // at the surface
    float TipRadius = 0.1f;                   // from one clearing pass to the next
    uint8_t RoundCorners = 1;
    char PathKind = PathsWithoutRemainder;
    uint8_t ShowsTrack = 0;
    uint8_t Pacing = 0;                       // after each character: 0 on at once, 1 a second, 2 a key
};
#pragma pack(pop)
static_assert(sizeof(TPathFontSettings) == 12);

// The tool's way along a glyph's lines. Open ones are paths already and stay. Empty with ErrorCode: contours cross, or the tool fits nowhere.
TVectorArray DeriveGlyphPaths(const TVectorArray& lines, const TPathFontSettings& settings);

std::string PathFontName(std::string_view source);        // the one that is proposed
void DeriveToolPathFont();                    // 8978
