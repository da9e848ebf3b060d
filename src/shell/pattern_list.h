// What the server offers, as its list says: "Name.SLD #20480; Description", a line each. The size, in bytes, and the
// description may be missing. Names that could lead out of the folder for patterns are left out.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct TPattern {
    std::string name;
    int64_t size = -1;                    // -1: not known
    std::string description;
    bool operator==(const TPattern&) const = default;
};
std::vector<TPattern> ReadPatternList(std::string_view text);         // Windows-1252
