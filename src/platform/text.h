// Texts as the program keeps them: one byte a character, in the program's own set. That is
// Windows-1252 in which eleven codes have changed places with those that code page 850 gives them, so a-umlaut is 132.
// Sources and data/ are UTF-8; a literal with an umlaut is written "Höhe"_t.
#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>

#include "platform/character_set.h"

char CharFromUnicode(char32_t code);               // '?' for what the set lacks
char32_t UnicodeOfChar(char character);
std::string TextFromUtf8(std::string_view utf8);
std::string TextToUtf8(std::string_view text);
std::string TextFromAnsi(std::string_view ansi);   // Windows-1252, as many files of other programs hold it
std::string TextToAnsi(std::string_view text);

#pragma pack(push, 1)
// A length-prefixed text of at most N characters, as records in files hold it. What is too long is cut.
template <size_t N>
struct TText {
    static_assert(N <= 255);
    uint8_t length = 0;
    char characters[N] = {};

    constexpr TText() = default;
    constexpr TText(std::string_view text) : length(uint8_t(std::min(text.size(), N))) { std::copy_n(text.data(), length, characters); }
    constexpr TText(const char* text) : TText(std::string_view(text)) {}
    TText(const std::string& text) : TText(std::string_view(text)) {}

    // A length beyond the capacity comes from a damaged file.
    constexpr size_t size() const { return std::min<size_t>(length, N); }
    constexpr bool empty() const { return length == 0; }
    constexpr operator std::string_view() const { return {characters, size()}; }
    std::string str() const { return std::string(characters, size()); }
    friend constexpr bool operator==(const TText& a, std::string_view b) { return std::string_view(a) == b; }
};
#pragma pack(pop)

namespace Literals {

template <size_t N>
struct TUtf8 {
    char bytes[N];
    constexpr TUtf8(const char (&text)[N]) { std::copy_n(text, N, bytes); }
};

consteval char CharOfCode(char32_t code)
{
    if (code >= 0x80 && code < 0xA0) throw "the program's set doesn't have this character";
    if (code > 0xFF) throw "the program's set doesn't have this character";
    return ExchangedCode(char(code));
}

template <TUtf8 Text>
struct TConverted {
    static consteval auto Build()
    {
        std::array<char, sizeof(Text.bytes)> out{};
        size_t length = 0;
        for (size_t i = 0; i + 1 < sizeof(Text.bytes); i++) {
            const auto byte = uint8_t(Text.bytes[i]);
            if (byte < 0x80) out[length++] = char(byte);
            else if (byte < 0xE0) out[length++] = CharOfCode(char32_t((byte & 0x1F) << 6 | (Text.bytes[++i] & 0x3F)));
            else throw "the program's set doesn't have this character";
        }
        return std::pair{out, length};
    }
    static constexpr auto value = Build();
};

}  // namespace Literals

template <Literals::TUtf8 Text>
constexpr std::string_view operator""_t()
{
    constexpr auto& value = Literals::TConverted<Text>::value;
    return {value.first.data(), value.second};
}
