#include "formats/dxf/dxf_line_types.h"

#include <algorithm>

TDashes::TDashes(const std::vector<double>& lineType, double scale)
{
    double length = 0;
    for (const double dash : lineType) {
        pattern.push_back(dash * std::abs(scale));
        length += std::abs(pattern.back());
    }
    const bool drawsSomething = std::ranges::any_of(pattern, [](double dash) { return dash >= 0; });
    if (pattern.size() < 2 || !drawsSomething || !(length > SamePointDistance)) pattern.clear();
    else left = std::abs(pattern.front());
}

void TDashes::stroke(TPen& pen, TPlanePoint to, uint8_t kind, double z) const
{
    if (pattern[element] >= 0) pen.draw(to, kind, z);
    else pen.moveTo(to);
}

void TDashes::draw(TPen& pen, TPlanePoint to, uint8_t kind, double z)
{
    if (pattern.empty()) return pen.draw(to, kind, z);
    const auto from = pen.at();
    const double length = Length(to - from);
    if (!std::isfinite(length)) return pen.draw(to, kind, z);

    double done = 0;
    while (length - done > SamePointDistance && length - done >= left && !pen.isFull()) {
        done += left;
        stroke(pen, from + (to - from) * (done / length), kind, z);
        element = (element + 1) % pattern.size();
        left = std::abs(pattern[element]);
    }
    if (done > 0 && length - done <= SamePointDistance) return;
    stroke(pen, to, kind, z);
    left = std::max(left - (length - done), 0.0);
}
