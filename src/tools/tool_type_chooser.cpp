#include "tools/tool_type_chooser.h"

#include <array>

#include "services/program_texts.h"
#include "tools/tool_sketch.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_window.h"

namespace {

constexpr int TypeColumns = 5, TypeCount = 20;

struct TToolType { int name; float FEt, FrS, FWi, FrK, SnR, STi = 0; };
constexpr std::array<TToolType, TypeCount> ToolTypes{{
    {2890, 2, 1, 0, 0, 3, 1},           {2890, 3, 1.5f, 0, 0, 3, 1.5f},      {2890, 4, 2, 0, 0, 3, 2},
    {2891, 3, 0.05f, 59, 0, 1.5f, 3},   {2891, 3, 0.05f, 59, 0, 2, 3},
    {2892, 0.2f, 0.1f, 20, 0, 2},       {2892, 0.2f, 0.15f, 20, 0, 2},       {2892, 0.2f, 0.2f, 20, 0, 2},
    {2892, 0.2f, 0.1f, 25, 0, 2},       {2892, 0.2f, 0.15f, 25, 0, 2},
    {2893, 1, 0.05f, 30, 0, 2},         {2893, 1, 0.1f, 30, 0, 2},           {2893, 1, 0.2f, 30, 0, 2},
    {2893, 1, 0.4f, 30, 0, 2},          {2893, 1, 0.8f, 30, 0, 2},
    {2894, 0, 0, 25, 0.2f, 2},          {2894, 0, 0, 20, 0.5f, 2},           {2894, 0, 0, 10, 1, 2},
    {2894, 0, 0, 0, 2, 2},              {2894, 0, 0, 0, 3, 3},
}};

TToolRecord ToolOfType(int number)
{
    const auto& type = ToolTypes[number];
    const bool drills = number < TypeColumns;
    return {.FrText = GetProgramText(type.name, -15), .FEt = type.FEt, .FrS = type.FrS, .FWi = type.FWi, .FrK = type.FrK, .SnR = type.SnR,
            .VXY = 1, .EVZ = 0.8f, .Spd = 40000, .WSt = 1, .STi = type.STi, .BrZ = drills ? 1.0f : 0.0f, .Sof = drills ? 10.0f : 0.0f};
}

TScreenRegion RegionOf(const TPopupWindowRecord& window, int number)
{
    const int x = window.X1 + 8 + 92 * (number % TypeColumns), y = window.Y1 + 32 + 104 * (number / TypeColumns);
    return {true, x, y, x + 88, y + 96};
}

void Draw(const TPopupWindowRecord& window, TScreenRegion& close)
{
    HideSoftCursor();
    DrawWindowBoxGradient(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(2889));
    MakeCancelButton(window.X2 - 26, window.Y1 + 4, close);
    for (int i = 0; i < TypeCount; i++) {
        const auto box = RegionOf(window, i);
        DrawToolSketch(box.x1, box.y1, box.x2, box.y2, ToolOfType(i), SketchShape);
    }
}

}  // namespace

std::optional<TToolRecord> ChooseToolType(int x, int y)
{
    const TFreshInput fresh;
    const TModalScreen modal;
    TPopupWindowRecord window(x + 1, x + 478, y + 1, y + 450);
    TScreenRegion close;
    OpenPopupWindowSlot([&] { Draw(window, close); }, window);
    Draw(window, close);
    WaitMouseRelease();
    int chosen = -1;
    for (bool open = true; open && chosen < 0;) {
        const auto input = ReadFieldInput();
        const int code = LeavingCodeOf(input);
        open = code != LeaveCancel && !(input.Mouse == MouseLeft && close.Contains(MouseX, MouseY));
        for (int i = 0; i < TypeCount && open && input.Mouse == MouseLeft; i++)
            if (RegionOf(window, i).Contains(MouseX, MouseY)) chosen = i;
    }
    ClosePopupWindowSlot(window);
    WaitMouseRelease();
    if (chosen < 0) return {};
    return ToolOfType(chosen);
}
