#include "shell/pattern_list.h"

#include <algorithm>
#include <charconv>

#include "platform/text.h"

namespace {

constexpr size_t MostPatterns = 10001;

bool IsPlainName(std::string_view name)
{
    return !name.empty() && name.front() != '.' && name.find("..") == name.npos && name.find_first_of("/\\:") == name.npos
        && std::ranges::all_of(name, [](char c) { return uint8_t(c) >= 32; });
}

int64_t SizeOf(std::string_view digits)
{
    int64_t size = -1;
    const auto end = digits.data() + digits.size();
    const auto read = std::from_chars(digits.data(), end, size);
    return read.ec == std::errc() && read.ptr == end && size >= 0 ? size : -1;
}

TPattern PatternOf(std::string_view line)
{
    const auto semicolon = line.find("; ");
    if (semicolon == line.npos) return {.name = std::string(line)};
    const auto head = line.substr(0, semicolon);
    const auto mark = head.find(" #");
    return {std::string(head.substr(0, mark)), mark == head.npos ? -1 : SizeOf(head.substr(mark + 2)), std::string(line.substr(semicolon + 2))};
}

}  // namespace

std::vector<TPattern> ReadPatternList(std::string_view text)
{
    const auto all = TextFromAnsi(text);
    std::vector<TPattern> patterns;
    for (size_t begin = 0; begin < all.size() && patterns.size() < MostPatterns;) {
        const auto end = std::min(all.find_first_of("\r\n", begin), all.size());
        auto pattern = PatternOf(std::string_view(all).substr(begin, end - begin));
        if (IsPlainName(pattern.name)) patterns.push_back(std::move(pattern));
        begin = end + 1;
    }
    return patterns;
}
