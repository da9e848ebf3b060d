// Paths cut into a block of material, seen in three dimensions while it happens.
#pragma once
#include <string_view>

struct TVirtualMilling {
    int resolution = 2, samples = 2;          // 0 to 5, as the user chose them
    bool lit = false;
    float feedFactor = 1;
    int stepTime = 80;                        // milliseconds
};
void RunVirtualMilling(std::string_view file, const TVirtualMilling& how);
