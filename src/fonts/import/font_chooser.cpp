#include "fonts/import/font_chooser.h"

#include <algorithm>
#include <map>

#include "platform/font.h"
#include "platform/form.h"
#include "platform/outline_picture.h"
#include "platform/text.h"
#include "services/program_texts.h"

namespace {

constexpr int FormWidth = 464, FormHeight = 377;
constexpr int HeadHeight = 20, RowHeight = 24, RowsShown = 10, BarWidth = 12;
constexpr TRect ListBox{8, 8, FormWidth - 8, 8 + HeadHeight + RowsShown * RowHeight};
constexpr int FamilyX = 6, StyleX = 178, PreviewX = 214;
constexpr uint32_t Chosen = 0x005FB8;

const char* StyleOf(const TInstalledFont& font) { return font.bold ? font.italic ? "BI" : "B" : font.italic ? "NI" : "N"; }

std::string PathNumbers(std::initializer_list<float> numbers)
{
    std::string text;
    for (const float number : numbers) text += ' ' + std::to_string(number);
    return text;
}

// The sample's outlines as one path.
std::string SamplePath(const TOutlineFont& font)
{
    constexpr float capitalHeight = 11, baseLine = 17;          // pixels in the row
    constexpr std::u32string_view sample = U"ABCÄabcö123ü";
    float top = 1, x = 0;
    for (const auto& piece : font.Outline('E')) top = std::max(top, piece.y);
    const float scale = capitalHeight / top;
    std::string path;
    for (size_t i = 0; i < sample.size(); i++) {
        const auto place = [&](float px, float py) { return std::pair((x + px) * scale, baseLine - py * scale); };
        for (const auto& piece : font.Outline(sample[i])) {
            const auto [x1, y1] = place(piece.x1, piece.y1);
            const auto [x2, y2] = place(piece.x2, piece.y2);
            const auto [toX, toY] = place(piece.x, piece.y);
            switch (piece.kind) {
            case TOutlinePiece::Move: path += " M" + PathNumbers({toX, toY}); break;
            case TOutlinePiece::Line: path += " L" + PathNumbers({toX, toY}); break;
            case TOutlinePiece::Quadratic: path += " Q" + PathNumbers({x1, y1, toX, toY}); break;
            case TOutlinePiece::Cubic: path += " C" + PathNumbers({x1, y1, x2, y2, toX, toY}); break;
            }
        }
        x += font.Advance(sample[i], i + 1 < sample.size() ? sample[i + 1] : 0);
    }
    return path;
}

class TFontForm {
public:
    TFontForm();
    std::optional<TInstalledFont> Run();

private:
    int Count() const { return int(fonts.size()); }
    void Paint(TCanvas& canvas);
    void PaintRow(TCanvas& canvas, int font, int y);
    void TakeMouse(const InputEvent& event);
    bool TakeKey(const InputEvent& event);
    void TakePrefix();
    void Choose(int font);
    void ScrollTo(int row);
    const TCanvas& Preview(int font);

    std::vector<TInstalledFont> fonts = InstalledFonts();
    std::map<int, TCanvas> previews;
    int selected = -1, top = 0;
    TForm form{FormWidth, FormHeight, "  Import Windows Font"};
    int list, chosenLabel, edit, okButton;
};

TFontForm::TFontForm()
{
    constexpr int y = ListBox.bottom + 12;
    list = form.PaintBox(ListBox, [this](TCanvas& canvas) { Paint(canvas); }, [this](const InputEvent& event) { TakeMouse(event); });
    form.Label({8, y, 80, y + 20}, GetProgramText(5767));
    chosenLabel = form.Label({84, y, FormWidth - 8, y + 20}, ">");
    edit = form.Edit({8, y + 32, 200, y + 58}, {}, [this] { TakePrefix(); });
    okButton = form.Button({FormWidth - 190, y + 32, FormWidth - 104, y + 58}, "OK", [this] { form.Close(1); }, true);
    form.Button({FormWidth - 94, y + 32, FormWidth - 8, y + 58}, "Esc", [this] { form.Close(0); });
    form.Enable(okButton, false);
    form.Focus(edit);
    form.OnKey([this](const InputEvent& event) { return TakeKey(event); });
}

std::optional<TInstalledFont> TFontForm::Run()
{
    if (fonts.empty()) {
        ErrorBoxText(GetProgramText(5771));
        return {};
    }
    if (form.Run() != 1 || selected < 0) return {};
    return fonts[selected];
}

const TCanvas& TFontForm::Preview(int font)
{
    const auto found = previews.find(font);
    if (found != previews.end()) return found->second;
    const int width = ListBox.Width() - PreviewX - BarWidth - 4, height = RowHeight - 2;
    const TOutlineFont outlines(fonts[font].file, fonts[font].face);
    const TOutlineShape shape{.path = SamplePath(outlines), .fill = 0xFF000000};
    return previews[font] = CanvasOf(DrawOutlines({&shape, 1}, width, height, width, height));
}

void TFontForm::Paint(TCanvas& canvas)
{
    const TFont& letters = FontOf(TFontFace::SansBold, 14);
    canvas.Fill({0, 0, canvas.Width(), HeadHeight}, 0xE4E4E4);
    canvas.Text(letters, FamilyX, 2, GetProgramText(5768), 0);
    canvas.Text(letters, StyleX, 2, GetProgramText(5769), 0);
    canvas.Text(letters, PreviewX + 20, 2, GetProgramText(5770), 0);
    for (int row = 0; row < RowsShown && top + row < Count(); row++) PaintRow(canvas, top + row, HeadHeight + row * RowHeight);
    if (Count() <= RowsShown) return;
    const int height = canvas.Height() - HeadHeight, size = std::max(height * RowsShown / Count(), 16);
    const int y = HeadHeight + (height - size) * top / (Count() - RowsShown);
    canvas.Fill({canvas.Width() - BarWidth, HeadHeight, canvas.Width(), canvas.Height()}, 0xF0F0F0);
    canvas.Fill({canvas.Width() - BarWidth + 2, y, canvas.Width() - 2, y + size}, 0xA8A8A8);
}

void TFontForm::PaintRow(TCanvas& canvas, int font, int y)
{
    const TFont& letters = FontOf(TFontFace::Sans, 14);
    const bool current = font == selected;
    const uint32_t color = current ? 0xFFFFFF : 0;
    if (current) canvas.Fill({0, y, PreviewX - 4, y + RowHeight}, Chosen);
    std::string family = TextFromUtf8(fonts[font].family);
    while (letters.TextWidth(family) > StyleX - FamilyX - 6) family.pop_back();
    canvas.Text(letters, FamilyX, y + 4, family, color);
    canvas.Text(letters, StyleX, y + 4, StyleOf(fonts[font]), color);
    const TCanvas& sample = Preview(font);
    canvas.Copy(sample, {0, 0, sample.Width(), sample.Height()}, PreviewX, y + 1);
}

void TFontForm::TakeMouse(const InputEvent& event)
{
    using Kind = InputEvent::Kind;
    const bool onBar = event.x >= ListBox.Width() - BarWidth;
    if (event.kind == Kind::Wheel) ScrollTo(top - event.wheel / 40);
    else if ((event.buttons & uint8_t(MouseButton::Left)) != 0 && onBar)
        ScrollTo((event.y - HeadHeight) * Count() / (ListBox.Height() - HeadHeight) - RowsShown / 2);
    else if (event.kind == Kind::MouseDown && event.y >= HeadHeight && !onBar) Choose(top + (event.y - HeadHeight) / RowHeight);
}

bool TFontForm::TakeKey(const InputEvent& event)
{
    const int step = event.key == Key::Up ? -1 : event.key == Key::Down ? 1
                   : event.key == Key::PageUp ? -RowsShown : event.key == Key::PageDown ? RowsShown : 0;
    if (step == 0 || event.kind != InputEvent::Kind::KeyDown) return false;
    Choose(std::clamp(selected + step, 0, Count() - 1));
    return true;
}

// The first family that begins with what was typed.
void TFontForm::TakePrefix()
{
    const std::string wanted = UpperCaseGerman(form.Text(edit));
    const auto begins = [&](const TInstalledFont& font) { return UpperCaseGerman(TextFromUtf8(font.family)).starts_with(wanted); };
    const auto found = std::find_if(fonts.begin(), fonts.end(), begins);
    if (!wanted.empty() && found != fonts.end()) Choose(int(found - fonts.begin()));
}

void TFontForm::Choose(int font)
{
    if (font < 0 || font >= Count()) return;
    selected = font;
    form.SetText(chosenLabel, TextFromUtf8(fonts[font].family) + "  " + StyleOf(fonts[font]));
    form.Enable(okButton, true);
    ScrollTo(std::clamp(top, font - RowsShown + 1, font));
    form.Repaint(list);
}

void TFontForm::ScrollTo(int row)
{
    top = std::clamp(row, 0, std::max(Count() - RowsShown, 0));
    form.Repaint(list);
}

}  // namespace

std::optional<TInstalledFont> ChooseInstalledFont() { return TFontForm().Run(); }
