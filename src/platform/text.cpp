#include "platform/text.h"

namespace {

// Windows-1252 from 0x80 to 0x9F; 0 is a code without a character.
constexpr char32_t UpperControls[32] = {
    0x20AC, 0,      0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0,      0x017D, 0,
    0,      0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0,      0x017E, 0x0178,
};

constexpr struct { char32_t code; uint8_t character; } Moved[] = {
    {0xB0, 248}, {0xB1, 241}, {0xB2, 253}, {0xB6, 227}, {0xC4, 142}, {0xD6, 153},
    {0xDC, 154}, {0xDF, 225}, {0xE4, 132}, {0xF6, 148}, {0xFC, 129},
};

// Characters whose place a moved one took, and the nearest that is left.
constexpr struct { char32_t code; char character; } Replaced[] = {
    {0xE1, 'a'}, {0xE3, 'a'}, {0xF1, 'n'}, {0xF8, 'o'}, {0xFD, 'y'},
    {0x201E, '"'}, {0x017D, 'Z'}, {0x2122, '?'}, {0x0161, 's'},
};

}  // namespace

char CharFromUnicode(char32_t code)
{
    for (const auto& m : Moved)
        if (m.code == code) return char(m.character);
    for (const auto& r : Replaced)
        if (r.code == code) return r.character;
    if (code < 0x80 || (code >= 0xA0 && code <= 0xFF)) return char(code);
    for (int i = 0; i < 32; i++)
        if (code != 0 && UpperControls[i] == code) return char(0x80 + i);
    return '?';
}

char32_t UnicodeOfChar(char character)
{
    const auto byte = uint8_t(character);
    for (const auto& m : Moved)
        if (m.character == byte) return m.code;
    if (byte >= 0x80 && byte < 0xA0) return UpperControls[byte - 0x80] ? UpperControls[byte - 0x80] : U'?';
    return byte;
}

namespace {

template <class TTake>
void ForEachCode(std::string_view utf8, TTake take)        // U+FFFD for what isn't UTF-8
{
    for (size_t i = 0; i < utf8.size();) {
        const auto lead = uint8_t(utf8[i++]);
        int more = lead < 0x80 ? 0 : lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : lead >= 0xC0 ? 1 : 0;
        char32_t code = more == 0 ? lead : lead & (0x3F >> more);
        if (lead >= 0x80 && more == 0) code = U'\uFFFD';
        for (; more > 0 && i < utf8.size() && (uint8_t(utf8[i]) & 0xC0) == 0x80; more--) code = code << 6 | (uint8_t(utf8[i++]) & 0x3F);
        take(more > 0 ? U'\uFFFD' : code);
    }
}

void AppendUtf8(std::string& out, char32_t code)
{
    if (code < 0x80) out += char(code);
    else if (code < 0x800) (out += char(0xC0 | code >> 6)) += char(0x80 | (code & 0x3F));
    else ((out += char(0xE0 | code >> 12)) += char(0x80 | (code >> 6 & 0x3F))) += char(0x80 | (code & 0x3F));
}

}  // namespace

std::string TextFromUtf8(std::string_view utf8)
{
    std::string out;
    ForEachCode(utf8, [&](char32_t code) { out += CharFromUnicode(code); });
    return out;
}

std::string TextToUtf8(std::string_view text)
{
    std::string out;
    for (const char character : text) AppendUtf8(out, UnicodeOfChar(character));
    return out;
}

std::string TextFromAnsi(std::string_view ansi)
{
    std::string text{ansi};
    for (char& character : text) {
        const auto byte = uint8_t(character);
        if (byte >= 0x80) character = CharFromUnicode(byte < 0xA0 ? UpperControls[byte - 0x80] : byte);
    }
    return text;
}

std::string TextToAnsi(std::string_view text)
{
    std::string ansi{text};
    for (char& character : ansi)                     // the other characters have the same code in both
        if (const auto code = UnicodeOfChar(character); code < 0x100 && code != '?') character = char(code);
    return ansi;
}

std::string AnsiFromUtf8(std::string_view utf8)
{
    std::string ansi;
    ForEachCode(utf8, [&](char32_t code) {
        const auto* upper = std::ranges::find(UpperControls, code);
        ansi += code < 0x100 ? char(code) : upper == std::end(UpperControls) ? '?' : char(0x80 + (upper - std::begin(UpperControls)));
    });
    return ansi;
}

std::string AnsiToUtf8(std::string_view ansi)
{
    std::string utf8;
    for (const char character : ansi) {
        const auto byte = uint8_t(character);
        const char32_t upper = byte >= 0x80 && byte < 0xA0 ? UpperControls[byte - 0x80] : 0;
        AppendUtf8(utf8, upper ? upper : byte);        // the five codes without a character stand for themselves
    }
    return utf8;
}
