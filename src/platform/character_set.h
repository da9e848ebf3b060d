// Where the program's own set (text.h) meets keys, files and older data: which codes mean something else, and what it can't hold.
#pragma once
#include <cstdint>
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

bool FitsCharacterSet(std::string_view utf8);

std::string ShownPath(std::string_view name);      // a file's name for people to read: with slashes, and without escapes

// A text file is UTF-8 when it is valid as such and has more than ASCII, else Windows-1252. Nothing is lost either way:
// a text that Windows-1252 can't hold, or that would be mistaken in it, is written as UTF-8.
bool IsUtf8File(std::string_view bytes);
std::string Utf8OfFile(std::string_view bytes);    // without a byte order mark
std::string FileOfUtf8(std::string_view utf8);
