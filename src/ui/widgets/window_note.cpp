#include "ui/widgets/window_note.h"

#include "services/program_texts.h"
#include "ui/drawing.h"

void DrawWindowNote(int x, int y, std::span<const std::string> lines)
{
    constexpr TColor bar = RgbColor(211, 122, 31), ink = RgbColor(120, 60, 0);
    for (const auto& line : lines) {
        FillRectRGB(x, y, x + 2, y + 15, bar);
        SetPenTextRGB(ink);
        DrawTextDialogFont(x + 8, y + 3, line);
        y += 16;
    }
}

std::string WithNote(std::string_view title, std::initializer_list<int> texts) { return std::string(title) + "\r\n" + TextLines(texts); }
