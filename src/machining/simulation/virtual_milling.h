// Paths cut into a block of material at the speed of their tools, seen from above while it happens.
// The block lives in memory: the user's relief isn't touched.
#pragma once
#include <string_view>

struct TVirtualMilling {
    int resolution = 2, samples = 2;          // 0 to 5, as the user chose them
    bool lit = false;
    float feedFactor = 1;
    int stepTime = 30;                        // milliseconds from one picture to the next
};
// The result stays in the work area. False: stopped by the user, or there was nothing to play.
bool RunVirtualMilling(std::string_view file, const TVirtualMilling& how);
