#include "edit/overlay.h"

#include "store/redraw.h"
#include "ui/soft_cursor.h"

static constinit TOverlay* Shown = nullptr;

TOverlay::TOverlay()
{
    Shown = this;
    ViewContents.overlay = [] {
        if (!Shown) return;
        for (const auto& draw : Shown->drawn) draw();
    };
}

TOverlay::~TOverlay()
{
    Shown = nullptr;
    if (!drawn.empty()) RedrawInMode(2);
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
    RedrawInMode(2);
}
