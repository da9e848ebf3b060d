#include "formats/dxf/dxf_texts.h"

#include <algorithm>
#include <cctype>
#include <charconv>

#include "fonts/hze_font.h"

namespace {

// From 0x80 on; lines and boxes are a dash.
constexpr std::u32string_view CodePage850 =
    U"ÇüéâäàåçêëèïîìÄÅ" U"ÉæÆôöòûùÿÖÜø£Ø×-"
    U"áíóúñÑªº¿®¬½¼¡«»" U"-----ÁÂÀ©----¢¥-"
    U"------ãÃ-------¤" U"ðÐÊËÈ-ÍÎÏ----¦Ì-"
    U"ÓßÔÒõÕµþÞÚÛÙýÝ¯´" U"-±-¾¶§÷¸°¨·¹³²- ";
static_assert(CodePage850.size() == 128);

std::string TextFromCodePage850(std::string_view bytes)
{
    std::string text(bytes);
    for (char& c : text)
        if (uint8_t(c) >= 0x80) c = CharFromUnicode(CodePage850[uint8_t(c) - 0x80]);
    return text;
}

constexpr int BetweenTwoPoints = 3;           // of the horizontal alignments

uint8_t AlignmentOf(const TDxfItem& text)
{
    constexpr uint8_t horizontal[] = {AlignLeft, AlignCentre, AlignRight, AlignLeft, AlignCentre, AlignRight};
    constexpr uint8_t vertical[] = {AlignBaseLine, AlignBaseLine, AlignMiddle, AlignTop};
    const auto across = size_t(text.whole(DxfHorizontalAlignment)), up = size_t(text.whole(DxfVerticalAlignment));
    return uint8_t((across < std::size(horizontal) ? horizontal[across] : uint8_t(AlignLeft)) |
                   (up < std::size(vertical) ? vertical[up] : uint8_t(AlignBaseLine)));
}

TPlanePoint ReferencePoint(const TDxfItem& text)
{
    const int across = text.whole(DxfHorizontalAlignment);
    const bool aligned = across != BetweenTwoPoints && (across != 0 || text.whole(DxfVerticalAlignment) != 0);
    return text.point(aligned && text.has(DxfX + 1) ? 1 : 0);
}

std::string StyleOf(const TDxfDrawing& drawing, const TDxfItem& text)
{
    const auto style = text.key(DxfStyle);
    if (std::ranges::find(drawing.styles, style) != drawing.styles.end()) return style;
    return drawing.styles.empty() ? "" : drawing.styles.front();
}

constexpr struct TSign { char code; char32_t character; } Signs[] = {
    {'d', U'°'}, {'c', U'Ø'}, {'p', U'±'}, {'%', U'%'},
    {'u', 0}, {'o', 0}, {'k', 0},             // lines below, above and through the text begin and end
};

// CAD programs write signs as %%d, and any character as %% with the three digits of its number.
std::string WithSigns(std::string_view text)
{
    constexpr std::string_view mark = "%%";
    constexpr size_t digits = 3;
    std::string decoded;
    for (;;) {
        const auto at = text.find(mark);
        decoded += text.substr(0, at);
        if (at == text.npos) return decoded;
        text.remove_prefix(at + mark.size());
        const auto* sign = std::ranges::find(Signs, text.empty() ? '\0' : char(std::tolower(uint8_t(text[0]))), &TSign::code);
        const auto* numberEnd = text.data() + std::min(digits, text.size());
        unsigned number = 0;
        if (sign != std::end(Signs)) {
            if (sign->character) decoded += CharFromUnicode(sign->character);
            text.remove_prefix(1);
        } else if (text.size() >= digits && std::from_chars(text.data(), numberEnd, number).ptr == numberEnd) {
            decoded += CharFromUnicode(number);
            text.remove_prefix(digits);
        } else {
            decoded += mark;
        }
    }
}

}  // namespace

std::string DecodeDxfText(const TDxfDrawing& drawing, std::string_view bytes)
{
    constexpr int firstWithUtf8 = 1021;
    const bool dos = drawing.codePage.find("DOS8") != std::string::npos;
    auto text = drawing.version >= firstWithUtf8 ? TextFromUtf8(bytes) : dos ? TextFromCodePage850(bytes) : TextFromAnsi(bytes);
    text = WithSigns(text);
    std::ranges::replace_if(text, [](char c) { return uint8_t(c) < ' '; }, ' ');      // in our texts those are commands
    return text;
}

TTextLineRecord DxfTextLine(const TDxfDrawing& drawing, const TDxfItem& text, const TPlaneMap& placement, double turnDegrees)
{
    const auto place = placement(ReferencePoint(text));
    const double widthFactor = text.number(DxfScaleX);
    return {
        .x = float(place.x),
        .y = float(place.y),
        .font = FontFileName(StyleOf(drawing, text)),
        .height = float(text.number(DxfSize)),
        .widthFactor = widthFactor == 0 ? 1 : float(widthFactor),
        .slant = float(std::remainder(text.number(DxfSecondAngle), 360)),
        .alignment = AlignmentOf(text),
        .angle = float(std::fmod(text.number(DxfAngle) + turnDegrees, 360)),
        .lineSpacing = 0,
        .text = DecodeDxfText(drawing, text.text(DxfText)),
    };
}
