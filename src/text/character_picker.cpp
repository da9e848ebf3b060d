#include "text/character_picker.h"

#include <algorithm>

#include "fonts/hze_font.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/text_store.h"
#include "text/text_layout.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_window.h"
#include "ui/world_view.h"

namespace {

constexpr int Columns = 32, Rows = 7, FirstCode = 32;
constexpr int CellWidth = 20, CellHeight = 31, GridWidth = 656, GridHeight = 253;
constexpr int CodeOfCancel = 31, NoCode = 0;

class TCharacterTable {
public:
    explicit TCharacterTable(std::string_view name) : font(name) {}
    int Choose();

private:
    std::string_view font;
    TPopupWindowRecord window{WorkLeft + 1, WorkLeft + 1 + GridWidth, WorkTop + 1, WorkTop + 1 + GridHeight};
    TScreenRegion cancel;
    int shown = NoCode;                        // the code that the preview shows

    TScreenRegion Cell(int code) const
    {
        const int x = window.X1 + 8 + (code - FirstCode) % Columns * CellWidth, y = window.Y1 + 30 + (code - FirstCode) / Columns * CellHeight;
        return {GlyphDefined(code), x, y, x + CellWidth, y + CellHeight};
    }
    int CodeAt(int x, int y) const
    {
        if (cancel.Contains(x, y)) return CodeOfCancel;
        for (int code = FirstCode; code < FirstCode + Rows * Columns; code++)
            if (const auto cell = Cell(code); cell.Used && cell.Contains(x, y)) return code;
        return NoCode;
    }
    void Draw();
    void DrawCharacter(int code) const;
    void ShowCode(int code);
};

void TCharacterTable::DrawCharacter(int code) const
{
    const auto cell = Cell(code);
    const auto corner = ScreenToWorld(cell.x1, cell.y2);
    TTextLineRecord line;
    line.font = font;
    line.height = float(CellHeight) * 10 / 22 / ScaleY;
    line.x = corner.x + float(CellWidth) / 2 / ScaleX;
    line.y = corner.y + float(CellHeight) / 4 / ScaleY;
    const char character = char(code);
    line.text = std::string_view(&character, 1);
    const auto frame = LayoutTextLine(CurrentTextStoreHeader, line);
    SetDrawMode(CopyMode, 1);
    DrawTextLineVectors(CurrentTextStoreHeader, line, frame);
}

void TCharacterTable::Draw()
{
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(2128, -20));
    MakeCancelButton(window.X2 - 26, window.Y1 + 4, cancel);
    const float viewMaxX = ViewMaxX, right = ScreenToWorld(window.X2, 0).x;
    ViewMaxX = std::max(ViewMaxX, right);                  // the table may reach beyond the work area
    for (int code = FirstCode; code < FirstCode + Rows * Columns; code++) {
        const auto cell = Cell(code);
        DrawInputFieldRGB(cell.x1, cell.y1, cell.x2, cell.y2, cell.Used ? 0xFFFFFF : ColorScheme.Highlight);
        if (cell.Used) DrawCharacter(code);
    }
    ViewMaxX = viewMaxX;
}

void TCharacterTable::ShowCode(int code)
{
    if (code == shown) return;
    shown = code;
    FillRectRGB(window.X2 - 100, window.Y1 + 5, window.X2 - 28, window.Y1 + 24, 0xFFFFFF);
    SetPenColor(ColorBlack);
    if (code != NoCode) DrawTextDialogFont(window.X2 - 92, window.Y1 + 11, "#" + IntToText(code, 3) + "  '" + char(code) + "'");
}

int TCharacterTable::Choose()
{
    OpenPopupWindowSlot([this] { Draw(); }, window);
    Draw();
    WaitMouseRelease();
    for (;;) {
        const auto input = ReadFieldInput();
        const int code = CodeAt(MouseX, MouseY);
        ShowCode(code);
        if (input.Mouse == MouseRight || input.Key == 27 || UiInterrupt == 1) return NoCode;
        if (input.Mouse == MouseLeft && code != NoCode) return code;
    }
}

}  // namespace

int CharacterChooser(std::string_view font)
{
    if (ScreenMaxX < WorkLeft + 1 + GridWidth || ScreenMaxY < WorkTop + 1 + GridHeight) {
        InfoBox(TextLines({3722, 3723}));
        return NoCode;
    }
    if (!LoadHzeFont(font)) return NoCode;
    const TModalScreen modal(false);
    const int code = TCharacterTable(font).Choose();
    WaitMouseRelease();
    return code;
}
