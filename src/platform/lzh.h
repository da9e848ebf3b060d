// LHA archives (.LZH), which project files carry. Names inside are plain names in the program's own set; folders
// and anything that could lead out of one are refused.
#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

struct TPackedFile {
    std::string name, bytes;
    int64_t changed = 0;                      // seconds since 1970
};

// An archive is these one behind the other, and LzhEnd.
std::string PackForLzh(const TPackedFile& file);
constexpr std::string_view LzhEnd{"\0", 1};

// The size of all files together, without unpacking any; none comes out larger than it says. -1: the archive is damaged.
int64_t StatedSizeOfLzh(std::string_view archive);

using TUnpackGoesOn = std::function<bool(int64_t moreBytes)>;
// Hands over every file, until take or goesOn says no. False then, and when the archive is damaged or holds a name that it mustn't.
bool UnpackLzh(std::string_view archive, const std::function<bool(const TPackedFile& file)>& take, const TUnpackGoesOn& goesOn = {});
