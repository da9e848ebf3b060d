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

// From Windows-1252 to the program's set, and back.
constexpr char ExchangedCode(char character)
{
    constexpr uint8_t pairs[][2] = {
        {176, 248}, {177, 241}, {178, 253}, {182, 227}, {196, 142}, {214, 153}, {220, 154}, {223, 225}, {228, 132}, {246, 148}, {252, 129},
    };
    for (const auto& pair : pairs)
        if (pair[0] == uint8_t(character) || pair[1] == uint8_t(character)) return char(pair[0] + pair[1] - uint8_t(character));
    return character;
}
// Older fonts and texts knew the eleven signs under both codes of their pair. This is the one that means another letter today.
constexpr bool WasSecondCode(char character)
{
    return std::string_view("\xB0\xB1\xB2\xB6\xC4\xD6\xDC\xDF\xE4\xF6\xFC").find(character) != std::string_view::npos;
}
constexpr char ForeignKey = '\x9D';                // no character: what a key gives whose letter the set lacks

char CharFromUnicode(char32_t code);               // '?' for what the set lacks
char32_t UnicodeOfChar(char character);
std::string TextFromUtf8(std::string_view utf8);
std::string TextToUtf8(std::string_view text);
std::string TextFromAnsi(std::string_view ansi);   // Windows-1252, as many files of other programs hold it
std::string TextToAnsi(std::string_view text);
bool FitsCharacterSet(std::string_view utf8);

// A text file is UTF-8 when it is valid as such and has more than ASCII, else Windows-1252. Nothing is lost either way:
// a text that Windows-1252 can't hold, or that would be mistaken in it, is written as UTF-8.
bool IsUtf8File(std::string_view bytes);
std::string Utf8OfFile(std::string_view bytes);    // without a byte order mark
std::string FileOfUtf8(std::string_view utf8);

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
