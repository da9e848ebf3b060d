// Dashed and dotted lines. The pattern runs on from line to line and from contour to contour.
#pragma once
#include <vector>

#include "formats/pen.h"

class TDashes {
public:
    TDashes() = default;                      // solid
    TDashes(const std::vector<double>& lineType, double scale);
    void draw(TPen& pen, TPlanePoint to, uint8_t kind, double z);

private:
    void stroke(TPen& pen, TPlanePoint to, uint8_t kind, double z) const;

    std::vector<double> pattern;              // dashes, gaps as negative lengths, dots as 0
    size_t element = 0;
    double left = 0;                          // of that element
};
