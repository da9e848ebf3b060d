// The parameter blocks of relief machining. Lengths are millimetres, angles degrees.
#pragma once
#include <array>
#include <cstddef>
#include <cstdint>

constexpr int NoTool = -1;

#pragma pack(push, 1)
struct TReliefMachiningRecord {               // the members' values are the factory settings
    int16_t ToolIndex = NoTool;               // without one the pass isn't run
    uint8_t FormatByte = 2;
    char Strategy = 'R';                      // see strategies/strategies.h
    char Side = 'A';                          // A from the outside inwards, I the other way
    int16_t SpacingPercent = 50;              // of the tool's FrS + FrK
    int16_t OutlineValue = 0;                 // infeed of the cut round the area, percent as well; below 10: no such cut
    int16_t Layers = 1;
    char reserved11 = 'J';
    char CutsOverEdge = 'N';                  // machining in layers, as all that say so below
    char CutsOutlines = 'J';                  // in layers
    float HatchAngle = 0;
    float CornerRadius = 5;                   // of strategy T
    char ClearsByOffsets = 'N';               // in layers
    float LayerAllowance = 0.5f;              // in layers
    uint8_t Option = 0;                       // see the functions below
    uint8_t ReducesRelief = 1;                // the pass may work on a coarser grid
};

enum TReliefPass { PassRoughing = 0, PassIntermediate = 1, PassFinishing = 2 };

struct TReliefMachiningParams {               // block 25
    std::array<TReliefMachiningRecord, 3> passes;

    uint8_t& filtersSpikes() { return passes[PassIntermediate].Option; }       // both belong to the finishing pass
    uint8_t& skipsTop() { return passes[PassFinishing].Option; }
};

#pragma pack(pop)
static_assert(sizeof(TReliefMachiningRecord) == 29 && offsetof(TReliefMachiningRecord, HatchAngle) == 14);
static_assert(sizeof(TReliefMachiningParams) == 87);
