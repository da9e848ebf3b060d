// Reads a file's bytes without trusting them: past the end come zeros, and failed stays set.
// So read a whole header, doubt it once, and only then allocate or index with what it says.
#pragma once
#include <cstring>
#include <span>
#include <string_view>
#include <type_traits>

struct TByteReader {
    std::string_view bytes;
    size_t position = 0;
    bool failed = false;
};

inline size_t Remaining(const TByteReader& in) { return in.bytes.size() - in.position; }

inline std::string_view ReadBytes(TByteReader& in, size_t count)
{
    if (count > Remaining(in)) {
        in.failed = true;
        in.position = in.bytes.size();
        return {};
    }
    const auto part = in.bytes.substr(in.position, count);
    in.position += count;
    return part;
}

template <class T>
T Read(TByteReader& in)
{
    static_assert(std::is_trivially_copyable_v<T>);
    T value{};
    const auto part = ReadBytes(in, sizeof(T));
    if (!part.empty()) std::memcpy(static_cast<void*>(&value), part.data(), sizeof(T));
    return value;
}
