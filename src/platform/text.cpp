#include "platform/text.h"

#include <bit>

#include "platform/character_set.h"

namespace {

// Windows-1252 from 0x80 to 0x9F; 0 is a code without a character.
constexpr char32_t UpperControls[32] = {
    0x20AC, 0,      0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0,      0x017D, 0,
    0,      0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0,      0x017E, 0x0178,
};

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

// The five codes without a character stand for themselves.
char32_t UnicodeOfAnsi(char character)
{
    const auto byte = uint8_t(character);
    return byte >= 0x80 && byte < 0xA0 && UpperControls[byte - 0x80] ? UpperControls[byte - 0x80] : byte;
}

char AnsiOfUnicode(char32_t code)
{
    if (code < 0x100) return UnicodeOfAnsi(char(code)) == code ? char(code) : '?';
    const auto* upper = std::ranges::find(UpperControls, code);
    return upper == std::end(UpperControls) ? '?' : char(0x80 + (upper - std::begin(UpperControls)));
}

bool IsControlCode(char32_t code) { return code >= 0x80 && code < 0xA0; }

}  // namespace

char CharFromUnicode(char32_t code) { return ExchangedCode(AnsiOfUnicode(code)); }

char32_t UnicodeOfChar(char character)
{
    const char32_t code = UnicodeOfAnsi(ExchangedCode(character));
    return IsControlCode(code) ? U'?' : code;
}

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
    for (char& character : text)
        if (uint8_t(character) >= 0x80) character = ExchangedCode(character);
    return text;
}

std::string TextToAnsi(std::string_view text) { return TextFromAnsi(text); }

bool FitsCharacterSet(std::string_view utf8)
{
    bool fits = true;
    ForEachCode(utf8, [&](char32_t code) { fits = fits && (code == '?' || AnsiOfUnicode(code) != '?'); });
    return fits;
}

bool IsUtf8File(std::string_view bytes)
{
    int following = 0;
    bool beyondAscii = false;
    for (const char byte : bytes) {
        const int ones = std::countl_one(uint8_t(byte));
        if ((ones == 1) != (following > 0) || ones > 4) return false;
        following = ones == 1 ? following - 1 : std::max(ones - 1, 0);
        beyondAscii |= ones > 0;
    }
    return following == 0 && beyondAscii;
}

// What some programs call "Unicode text".
static std::string Utf8OfUtf16(std::string_view bytes, int highByte)
{
    std::string utf8;
    for (size_t i = 2; i + 1 < bytes.size(); i += 2) {
        const auto code = char32_t(uint8_t(bytes[i + size_t(highByte)]) << 8 | uint8_t(bytes[i + 1 - size_t(highByte)]));
        const bool begins = code >= 0xD800 && code < 0xDC00, ends = code >= 0xDC00 && code < 0xE000;       // halves of a rare character
        if (!ends) AppendUtf8(utf8, begins ? U'\uFFFD' : code);
    }
    return utf8;
}

std::string Utf8OfFile(std::string_view bytes)
{
    constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
    if (bytes.starts_with("\xFF\xFE") || bytes.starts_with("\xFE\xFF")) return Utf8OfUtf16(bytes, bytes[0] == '\xFF');
    if (IsUtf8File(bytes)) return std::string(bytes.substr(bytes.starts_with(byteOrderMark) ? byteOrderMark.size() : 0));
    std::string utf8;
    for (const char character : bytes) AppendUtf8(utf8, UnicodeOfAnsi(character));
    return utf8;
}

std::string FileOfUtf8(std::string_view utf8)
{
    std::string ansi;
    ForEachCode(utf8, [&](char32_t code) { ansi += AnsiOfUnicode(code); });
    return FitsCharacterSet(utf8) && !IsUtf8File(ansi) ? ansi : std::string(utf8);
}
