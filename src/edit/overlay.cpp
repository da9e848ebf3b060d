#include "edit/overlay.h"

#include "store/redraw.h"
#include "ui/soft_cursor.h"

static constinit TOverlay* Shown = nullptr;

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
    if (!drawn.empty()) RedrawInMode(ModeDrawing);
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
    RedrawInMode(ModeDrawing);
}
