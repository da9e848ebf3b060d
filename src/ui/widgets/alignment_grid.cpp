#include "ui/widgets/alignment_grid.h"

#include <algorithm>
#include <iterator>

#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/widgets/fields.h"

namespace {

class TAlignmentGrid {
public:
    TAlignmentGrid(std::string_view caption, int alignment) : chosen(alignment), title(caption) {}
    bool Run();
    int chosen;

private:
    static constexpr int Width = 160, Height = 106, CellSize = 10, CellCount = 9;
    struct TPlace { int alignment, x, y; };               // pixels from the window's corner
    static constexpr TPlace Places[CellCount] = {
        {204, 20, 41}, {218, 80, 41}, {210, 140, 41},
        {140, 20, 66}, {154, 80, 66}, {146, 140, 66},
        { 76, 20, 91}, { 90, 80, 91}, { 82, 140, 91},
    };

    const TModalScreen modal;                             // ends after the window, which puts a dimmed background back
    std::string title;
    const int left = std::clamp(MouseX - Width / 2, 0, ScreenMaxX - Width), top = std::max(MouseY - Height / 2, TopBarHeight);
    TPopupWindowRecord window{left, left + Width, top, top + Height};
    TScreenRegion ok, cancel;

    void Draw();
    void DrawPlaces() const;
    int LeftButton();
    void Move(int step);
};

void TAlignmentGrid::DrawPlaces() const
{
    const auto& first = Places[0];
    const auto& last = Places[CellCount - 1];
    SetPenRGB(ColorScheme.FrameDark);
    DrawRectOutline(window.X1 + first.x, window.Y1 + first.y, window.X1 + last.x, window.Y1 + last.y);
    for (const auto& place : Places) {
        const int x = window.X1 + place.x - CellSize / 2, y = window.Y1 + place.y - CellSize / 2;
        FillRectRGB(x, y, x + CellSize, y + CellSize, ColorScheme.FrameDark);
        FillRectRGB(x + 1, y + 1, x + CellSize - 1, y + CellSize - 1, place.alignment == chosen ? AccentColor : 0xFFFFFF);
    }
}

void TAlignmentGrid::Draw()
{
    OpenOkCancelBoxAt(window.X1, window.Y1, window.X2, window.Y2, title, ok, cancel);
    DrawPlaces();
}

int TAlignmentGrid::LeftButton()
{
    if (ok.Contains(MouseX, MouseY)) return LeaveAccept;
    if (cancel.Contains(MouseX, MouseY)) return LeaveCancel;
    constexpr int reach = 13;                             // a click beside a place means it, too
    for (const auto& place : Places) {
        if (std::abs(MouseX - window.X1 - place.x) > reach || std::abs(MouseY - window.Y1 - place.y) > reach) continue;
        chosen = place.alignment;
        DrawPlaces();
    }
    if (DragPopupWindow(window)) Draw();
    WaitMouseRelease();
    return LeaveNone;
}

void TAlignmentGrid::Move(int step)                       // 1 to the right, 3 down
{
    const auto* place = std::ranges::find(Places, chosen, &TPlace::alignment);
    const int from = place == std::end(Places) ? CellCount / 2 : int(place - Places), to = from + step;
    const bool overTheSide = std::abs(step) == 1 && from / 3 != (to + 3) / 3 - 1;
    if (to < 0 || to >= CellCount || overTheSide) return;
    chosen = Places[to].alignment;
    DrawPlaces();
}

bool TAlignmentGrid::Run()
{
    const TFreshInput fresh;
    OpenPopupWindowSlot([this] { Draw(); }, window);
    Draw();
    WaitMouseRelease();
    int code = LeaveNone;
    while (code == LeaveNone) {
        const auto input = ReadFieldInput();
        if (input.Mouse == MouseLeft) code = LeftButton();
        else if (input.Extended)
            Move(input.Key == KeyLeft ? -1 : input.Key == KeyRight ? 1 : input.Key == KeyUp ? -3 : input.Key == KeyDown ? 3 : 0);
        else code = LeavingCodeOf(input);
        if (UiInterrupt) code = LeaveCancel;
    }
    WaitMouseRelease();
    return code != LeaveCancel;
}

}  // namespace

std::optional<int> ChooseAlignment(std::string_view title, int alignment)
{
    TAlignmentGrid grid(title, alignment);
    return grid.Run() ? std::optional(grid.chosen) : std::nullopt;
}
