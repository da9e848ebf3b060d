// The selected lines become dashes, dots, symbols or outlines.
#pragma once
#include <optional>

#include "paths/dashes.h"

constexpr int DashStyleCount = 4;

#pragma pack(push, 1)
struct TDashStyles {
    uint8_t Chosen = 1;                       // from 1
    TDashPattern Patterns[DashStyleCount];
};
#pragma pack(pop)
static_assert(sizeof(TDashStyles) == 217);

void DashStyleCommand();                      // 628
void OutlineSelectionCommand();               // 712
std::optional<TVectorArray> AskDotsAlong(const TVectorArray& records);     // at a spacing that the user gives; nothing: cancelled
