#include "vectorops/merge_choice.h"

#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_window.h"
#include "ui/world_view.h"

namespace {

struct TChoice { const char* picture; int caption; const char* suffix; std::optional<TMergeKind> kind; };

constexpr TChoice Choices[] = {               // two in a row
    {"VerschmVorher",   0,    "", {}},        // the two sets as they are
    {"VerschmAusstanz", 611,  "", MergePunchOut},
    {"VerschmSumme",    2158, "", MergeUnion},
    {"VerschmGemeins",  2159, "", MergeIntersection},
    {"VerschmDiff1",    2160, " 1", MergeSecondWithoutFirst},
    {"VerschmDiff2",    2160, " 2", MergeFirstWithoutSecond},
};

class TMergeWindow {
public:
    std::optional<TMergeKind> Choose()
    {
        OpenPopupWindowSlot([this] { Draw(); }, window);
        Draw();
        WaitMouseRelease();
        while (true) {
            TrackCursorQuiet();
            if (MouseState() == MouseRight || UiInterrupt == InterruptLeaves) return {};
            if (MouseState() != MouseLeft) continue;
            if (closeButton.Contains(CursorX, CursorY)) return {};
            for (const auto& choice : Choices)
                if (PlaceOf(choice).Contains(CursorX, CursorY)) return Press(choice);
            if (DragPopupWindow(window)) Draw();
        }
    }

private:
    static constexpr int ButtonWidth = 86, ButtonHeight = 70, PictureSize = 64;

    TScreenRegion PlaceOf(const TChoice& choice) const
    {
        const int number = int(&choice - Choices), x = number % 2 == 0 ? window.X1 + 16 : window.X2 - 102, y = window.Y1 + 32 + number / 2 * 102;
        return {true, x, y, x + ButtonWidth, y + ButtonHeight};
    }

    void DrawChoice(const TChoice& choice, bool pressed) const
    {
        const auto place = PlaceOf(choice);
        const int middle = (place.x1 + place.x2) / 2;
        DrawButton("", "", place, 0, ColorBlack, pressed ? ButtonSunken : ButtonRaised);
        DrawNamedBitmap(middle - PictureSize / 2, place.y1 + 3, PictureSize, PictureSize, choice.picture);
        if (choice.caption == 0) return;
        const auto caption = GetProgramText(choice.caption) + choice.suffix;
        SetPenColor(ColorBlack);
        DrawTextDialogFont(middle - TextWidthDialogFont(caption) / 2, place.y2 + 5, caption);
    }

    std::optional<TMergeKind> Press(const TChoice& choice) const
    {
        DrawChoice(choice, true);
        WaitMouseRelease();
        return choice.kind;
    }

    void DrawConnections() const
    {
        const int middle = (window.X1 + window.X2) / 2;
        const auto levelOf = [this](const TChoice& choice) { return PlaceOf(choice).y1 + ButtonHeight / 2; };
        SetDrawMode(CopyMode, ColorGrey);
        DrawLine(middle, levelOf(Choices[0]), middle, levelOf(Choices[std::size(Choices) - 1]));
        for (const auto& choice : Choices) DrawLine(middle, levelOf(choice), PlaceOf(choice).x1 + ButtonWidth / 2, levelOf(choice));
    }

    void Draw()
    {
        DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(2157));
        MakeCancelButton(window.X2 - 26, window.Y1 + 4, closeButton);
        DrawConnections();
        for (const auto& choice : Choices) DrawChoice(choice, false);
    }

    TPopupWindowRecord window{ScreenMaxX - 236, ScreenMaxX, 96, 426};
    TScreenRegion closeButton;
};

}  // namespace

std::optional<TMergeKind> AskMergeKind()
{
    const TModalScreen modal;
    const auto kind = TMergeWindow().Choose();
    WaitMouseRelease();
    return kind;
}
