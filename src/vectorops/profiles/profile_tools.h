// Profiles: open curves of widths and heights that shape reliefs, as vector files in the folder PROJECT.
#pragma once
#include <cstddef>
#include <string>
#include <string_view>

#include "platform/text.h"
#include "services/vector_records.h"

enum TProfileKind : uint8_t {
    ProfileNone, ProfileSlope, ProfileCircle, ProfileCircleEnd, ProfileParabola, ProfileBezier, ProfileFromFile, ProfileCircleSegment,
};

#pragma pack(push, 1)
struct TProfileToolParams {                   // a new shape; the first one stands in shell/parameter_defaults.cpp
    TVectorRecord2D reserved[2];
    float height = 0;
    float flatStart = 0, angle = 0, flatEnd = 0;              // angle in degrees
    float width = 0;
    float parabolaX = 0, parabolaY = 0;       // control points
    float bezierX1 = 0, bezierY1 = 0, bezierX2 = 0, bezierY2 = 0;
    float segment[3] = {};                    // of a circle segment
    uint8_t inverted = 0;                     // heights from the top
    TText<255> fileName;                      // saved or chosen last
    uint8_t kind = ProfileNone;               // a TProfileKind
    uint8_t projectBox[88] = {};              // of the project file box
};
#pragma pack(pop)
static_assert(sizeof(TProfileToolParams) == 420);
static_assert(offsetof(TProfileToolParams, segment) == 62 && offsetof(TProfileToolParams, kind) == 331);

void RunPolygonDrawMenu();                    // the tool window; kind and name are in block 45 then, the profile in DrawnProfileFile
bool CopyProfileToVectorFile(std::string_view source, std::string_view target);      // the target is a .TMP file
std::string ChooseProjectProfile(std::string_view target);               // copies it there; empty: none was chosen, or it holds nothing
void ChooseImportOrExportGraphic();           // 699
