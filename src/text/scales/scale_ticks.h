// Graduation scales, straight and circular: their ticks and labels, worked out from the settings.
// Lengths are millimetres, angles degrees.
#pragma once
#include <cstddef>
#include <optional>

#include "store/text_store.h"

enum TScaleKind { StraightScale = 1, CircularScale = 2 };
enum TTickStyle { TickNone = 0, TickLine, TickRectangle, TickEllipse, TickPointedAtEnd, TickPointedAtFoot };
enum TScaleDivision { DivisionLinear = 0, DivisionArcSine = 1 };

#pragma pack(push, 1)
struct TScaleLevel {
    float Step = 0;                           // degrees on a circle; 0: not used
    float TickLength = 3.5f, TickWidth = 0;
    uint8_t TickStyle = TickLine;
    char Labelled = 'N';
};
struct TScaleSettings {
    float OriginX = 0, OriginY = 0;           // where a straight scale begins, the centre of a circular one
    float Length = 100, Angle = 0;
    char StraightTickSide = 'O';              // O up, U down, Z across the line
    float Radius = 50, StartAngle = 180, EndAngle = 0;    // it runs clockwise
    char CircularTickSide = 'A';              // A outwards, I inwards, Z across the circle
    TScaleLevel Levels[5] = {{10, 8, 0, TickLine, 'J'}, {5, 5}, {1}, {}, {}};     // where ticks meet, the first one wins
    float TextDistance = 10;                  // from the foot of the tick
    char TextDirection = 'N';                 // P: turned by half a circle
    char TextPlacement = 'H';                 // H horizontal, V vertical, K along the circle, Z across the tick, S along it
    int32_t NumberStart = 1, NumberStep = 1;
    int16_t FormatMark = 0;
    uint8_t ScaleKind = 0;
    int16_t Division = DivisionLinear;
    int16_t AsinCount = 0;                    // ticks on either side of the middle one
};
#pragma pack(pop)
static_assert(sizeof(TScaleSettings) == 121 && offsetof(TScaleSettings, TextDistance) == 100);

constexpr size_t MaxScaleLabels = 400;

// Label k stays with the k-th labelled tick; those beyond the count keep their texts for a longer scale.
struct TScale {
    TScaleSettings settings;
    TTextStoreHeader textSettings;
    std::vector<TTextLineRecord> labels = std::vector(MaxScaleLabels, TTextLineRecord{.alignment = 'L', .lineSpacing = 0});
    size_t labelCount = 0;
};

bool IsLabelled(const TScaleLevel& level);
TVectorArray TickShape(const TScaleLevel& level);         // upwards from the origin
// Also moves the labels to their ticks. Nothing: there would be far too many.
std::optional<TVectorArray> ScaleTicks(TScale& scale);
TTextSlot LayoutScaleLabel(const TScale& scale, size_t label);        // clear of its tick
bool AppendScaleLabels(const TScale& scale, TVectorArray& records);   // false, with ErrorCode: a font is damaged
