// The block of the current text line while it is edited. It lies over a picture of everything else, so that a change shows
// at once and leaves nothing behind. Zooming and redrawing go on as usual. One at a time.
#pragma once
#include <vector>

#include "edit/overlay.h"
#include "platform/canvas.h"
#include "store/text_store.h"

class TBlockView {
public:
    TBlockView() = default;
    ~TBlockView();
    TBlockView(const TBlockView&) = delete;

    void Show();                              // as the store has it now
    void ShowAll();                           // and everything around it, after changes there
    int CharacterNear(const TVectorRecord2D& point) const;         // where the caret would stand
    void ShowMoved(float dx, float dy);       // somewhere else for a moment
    void PlaceCaret(int character);           // in front of that one of the current line, counted from 0; -1: nowhere
    void Blink();                             // on every turn of a loop

private:
    bool Load();                              // false: it lies among other lines now
    void RedrawAround();
    void DrawAgain();
    void Draw();
    void DrawFrame() const;
    void FlipCaret();

    TOverlay overlay;
    TCanvas behind{0, 0};
    TTextStoreHeader settings;
    std::vector<TTextSlot> lines;
    int caret = -1;
    bool caretShown = false;
    uint32_t blinked = 0;
};
