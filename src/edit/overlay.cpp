#include "edit/overlay.h"

#include "store/redraw.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"

static constinit TOverlay* Shown = nullptr;

static void RedrawWhatIsShown()
{
    if (GraphicMode == ModeRelief) RefreshView();
    else RedrawInMode(ModeDrawing);
}

TOverlay::TOverlay() : outer(Shown)
{
    Shown = this;
    ViewContents.overlay = [] {
        for (const auto* overlay = Shown; overlay; overlay = overlay->outer)
            for (const auto& draw : overlay->drawn) draw();
    };
}

TOverlay::~TOverlay()
{
    Shown = outer;
    if (!drawn.empty()) RedrawWhatIsShown();
}

void TOverlay::Add(std::function<void()> draw)
{
    HideSoftCursor();
    draw();
    drawn.push_back(std::move(draw));
}

void TOverlay::Clear()
{
    drawn.clear();
    RedrawWhatIsShown();
}
