#include "ui/forms/info_window.h"

#include <algorithm>
#include <utility>

#include "platform/font.h"
#include "platform/form.h"
#include "services/number_input.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/popup_window.h"

namespace {

constexpr uint32_t TextColor = 0x202020, HintColor = 0x5A6570;

const TFont& TextFont() { return FontOf(TFontFace::Sans, 16, 7); }

struct TInfoStyle { std::string_view text; const TFont& font; uint32_t color; };
TInfoStyle StyleOf(std::string_view line)
{
    const auto rest = line.substr(std::min<size_t>(line.size(), 1));
    if (line.starts_with('!')) return {rest, FontOf(TFontFace::SansBold, 16, 7), SwapRedBlue(AccentColor)};
    if (line.starts_with('|')) return {rest, TextFont(), HintColor};
    if (line.starts_with('%')) return {rest, FontOf(TFontFace::Mono, 16, 8), TextColor};
    return {line, TextFont(), TextColor};
}

struct TPictureLine {
    std::string name;
    int width = 256, height = 80;
    int Height() const { return (height + InfoLineHeight - 1) / InfoLineHeight * InfoLineHeight; }
};

bool IsPicture(std::string_view line) { return line.starts_with('&'); }

TPictureLine ParsePictureLine(std::string_view line)               // a size that can't be read is the usual one
{
    const auto next = [&line] {
        line.remove_prefix(std::min(line.find_first_not_of(' '), line.size()));
        const auto word = line.substr(0, line.find(' '));
        line.remove_prefix(word.size());
        return word;
    };
    line.remove_prefix(1);
    TPictureLine picture{std::string(next())};
    constexpr int largest = 2000;
    const auto width = TextToInt(next()), height = TextToInt(next());
    const auto sensible = [](const auto& read) { return read.error == 0 && read.value > 0 && read.value <= largest; };
    if (sensible(width) && sensible(height)) picture.width = width.value, picture.height = height.value;
    return picture;
}

}  // namespace

TInfoSize SizeOfInfoLines(const TInfoLines& lines)
{
    TInfoSize size;
    for (const std::string& line : lines) {
        const auto style = StyleOf(line);
        const auto picture = IsPicture(line) ? ParsePictureLine(line) : TPictureLine{{}, style.font.TextWidth(style.text), InfoLineHeight};
        size.width = std::max(size.width, picture.width);
        size.height += picture.Height();
    }
    return size;
}

void DrawInfoLines(TCanvas& canvas, int x, int y, const TInfoLines& lines)
{
    const TDrawOn here(canvas);
    for (const std::string& line : lines) {
        if (IsPicture(line)) {
            const auto picture = ParsePictureLine(line);
            DrawNamedBitmap(x, y, picture.width, picture.height, picture.name);
            y += picture.Height();
            continue;
        }
        const auto style = StyleOf(line);
        canvas.Text(style.font, x, y + 1, style.text, style.color);
        y += InfoLineHeight;
    }
}

void ShowInfoWindow(std::string_view title, const TInfoLines& lines)
{
    constexpr int marginX = 22, marginY = 18, narrowest = 380, scrollBar = 20, frame = 90;
    const TInfoSize text = SizeOfInfoLines(lines);
    const int contents = text.height + 2 * marginY, height = std::min(contents, ScreenMaxY - frame);
    const int width = std::clamp(text.width + 2 * marginX + (contents > height ? scrollBar : 0), narrowest, std::max(ScreenMaxX - 8, narrowest));

    WaitMouseRelease();
    HideSoftCursor();
    DimScreen(160);
    {
        TForm form(width, height, title);
        const int box = form.ScrolledPaintBox({0, 0, width, height}, contents,
            [&](TCanvas& canvas) { DrawInfoLines(canvas, marginX, marginY, lines); },
            [&](const InputEvent& event) { if (event.kind == InputEvent::Kind::MouseUp && event.button == MouseButton::Right) form.Close(0); });
        form.OnKey([&](const InputEvent& event) {
            const bool leaves = event.character == '\r' || event.key == Key::F9;
            if (leaves) form.Close(0);
            return leaves;
        });
        form.Focus(box);
        form.Run();
    }
    UndimScreen();
    ClearKeyBuffer();
}
