// The selected lines become dashes, dots, symbols or outlines.
#pragma once
#include <optional>

#include "paths/dashes.h"

constexpr int DashStyleCount = 4;

#pragma pack(push, 1)
struct TDashStyles {
    uint8_t Chosen = 1;                       // from 1
    TDashPattern Patterns[DashStyleCount] = {
        {.Count = 2, .Period = 1, .Lengths = {0.75f, -0.25f}},
        {.Count = 2, .Period = 2, .Lengths = {1.4f, -0.6f}},
        {.Count = 4, .Period = 1, .Lengths = {0.5f, -0.25f, 0, -0.25f}},
        {.Count = 4, .Period = 2.1f, .Lengths = {1, -0.5f, 0.1f, -0.5f}},
    };
};
#pragma pack(pop)
static_assert(sizeof(TDashStyles) == 217);

void DashStyleCommand();                      // 628
void OutlineSelectionCommand();               // 712
std::optional<TVectorArray> AskDotsAlong(const TVectorArray& records);     // at a spacing that the user gives; nothing: cancelled
