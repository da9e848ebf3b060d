#include "text/text_blocks.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "edit/guide_lines.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/text_store.h"
#include "store/undo.h"
#include "text/text_layout.h"
#include "text/text_options.h"
#include "text/text_picking.h"
#include "ui/main_window.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

constinit bool TextBlockMode = false;

// --- changes -------------------------------------------------------------------------------------

void CopyTextProperty(TTextLineRecord& to, const TTextLineRecord& from, TLineProperty property)
{
    switch (property) {
    case PropertyPosition: break;
    case PropertySide: to.side = from.side; break;
    case PropertyCase: to.caseMode = from.caseMode; break;
    case PropertyFont: to.font = from.font; break;
    case PropertyAlignment: to.alignment = from.alignment; break;
    case PropertyLayer: to.layer = from.layer; break;
    case PropertyWidthKind:
        to.widthKind = from.widthKind;
        if (from.widthKind == 'T') to.widthFactor = from.widthFactor;
        if (from.widthKind == 'B') to.lineWidth = from.lineWidth;
        break;
    case PropertyLineSpacing: to.lineSpacing = from.lineSpacing; break;
    case PropertyWidthFactor: to.widthFactor = from.widthFactor; break;
    case PropertyLineWidth: to.lineWidth = from.lineWidth; break;
    case PropertyLetterSpacing: to.letterSpacing = from.letterSpacing; break;
    case PropertyRadius: to.radius = from.radius; break;
    case PropertyHeight: to.height = from.height; break;
    case PropertySlant: to.slant = from.slant; break;
    case PropertyAngle: to.angle = from.angle; break;
    }
}

void UpdateTextBlock(int number, const TTextLineRecord& line, TLineProperty property)
{
    const auto block = FindTextBlock(number, TextBlockMode || MovesOtherLines(property));
    auto store = ReadTextStore();
    if (block.last > int(store.lines.size())) return;
    const auto at = [&](int n) -> TTextLineRecord& { return store.lines[n - 1].line; };
    at(number) = line;
    for (int n = block.first; n <= block.last; n++) {
        if (TextBlockMode) CopyTextProperty(at(n), line, property);
        if (n > block.first) {
            const auto place = NextLinePosition(at(n - 1), at(n));
            at(n).x = place.x;
            at(n).y = place.y;
        }
        store.lines[n - 1].frame = LayoutTextLine(store.header, at(n));
    }
    const auto changed = std::span(store.lines).subspan(block.first - 1, block.last - block.first + 1);
    WriteTextSlots(block.first, changed);
    if (property == PropertyFont) WarnOfMissingGlyphs(changed);
    CurrentTextLineNumber = number;
    CurrentTextLine = ReadTextLine(number);
    CurrentTextFrame = ReadTextFrame(number);
}

// --- moving --------------------------------------------------------------------------------------

namespace {

constexpr int FreeInX = 1, FreeInY = 2, Absolute = 4;     // bits of TBlockMove

std::optional<TBlockMove> AskHowToMove()
{
    constexpr struct { TBlockMove move; int text; const char* icon; } ways[] = {
        {MoveToPoint, 664, "PosAbs"}, {MoveByDistance, 665, "PosRel"}, {MoveSideways, 666, "SCHIEBEN"}, {MoveUpAndDown, 667, "SCHIEBEY"},
    };
    constexpr int title = 777;
    TPopupMenuRecord menu{.X = ScreenMaxX, .Y = MouseY - 32, .Title = GetProgramText(title)};
    for (const auto& way : ways) menu.Entries.push_back({GetProgramText(way.text), way.icon});
    const int chosen = ShowPopupMenu(menu);
    return chosen > 0 ? std::optional(ways[chosen - 1].move) : std::nullopt;
}

// Follows the cursor with the block's reference point; dragged, it keeps its distance from the place where it was taken.
class TMovedBlock {
public:
    TMovedBlock(TBlockView& blockView, TBlockMove move, TLinePosition reference) : view(blockView), how(move), from(reference) {}
    std::optional<TLinePosition> Ask();                   // the new reference point
    std::optional<TLinePosition> Drag();                  // none: the button was released where it was pressed

private:
    TLinePosition UnderCursor() const;
    void Follow();
    void ShowNotice(float dx, float dy) const;

    TBlockView& view;
    const TBlockMove how;
    const TLinePosition from;
    TLinePosition held{0, 0};                             // from the reference point to the cursor
    TLinePosition shown{0, 0};
};

TLinePosition TMovedBlock::UnderCursor() const
{
    TVectorRecord2D point{KindPoint, CursorWorldPos.x - held.x, CursorWorldPos.y - held.y};
    SnapToGuideLines(point);
    return {how & FreeInX ? point.x : from.x, how & FreeInY ? point.y : from.y};
}

void TMovedBlock::ShowNotice(float dx, float dy) const
{
    const auto number = [](float value) { return RealToText(0, 3, value); };
    if (how & Absolute) return ShowStatusNoticeWithIcon("PosAbs", "X=" + number(from.x + dx) + " Y=" + number(from.y + dy));
    ShowStatusNoticeWithIcon("PosRel", (how & FreeInX ? "dX=" + number(dx) + " " : "") + (how & FreeInY ? "dY=" + number(dy) : ""));
}

void TMovedBlock::Follow()
{
    const auto place = UnderCursor();
    const float dx = place.x - from.x, dy = place.y - from.y;
    if (dx == shown.x && dy == shown.y) return;
    shown = {dx, dy};
    view.ShowMoved(dx, dy);
    ShowNotice(dx, dy);
}

std::optional<TLinePosition> TMovedBlock::Drag()
{
    constexpr int slip = 4;                               // pixels that a hand moves while it clicks
    const int startX = MouseX, startY = MouseY;
    held = {CursorWorldPos.x - from.x, CursorWorldPos.y - from.y};
    bool moved = false;
    while (MouseState() == MouseLeft) {
        TrackCursorQuiet();
        moved |= std::abs(MouseX - startX) > slip || std::abs(MouseY - startY) > slip;
        if (moved) Follow();
    }
    return moved ? std::optional(TLinePosition{from.x + shown.x, from.y + shown.y}) : std::nullopt;
}

std::optional<TLinePosition> TMovedBlock::Ask()
{
    constexpr struct { TBlockMove move; int text; } prompts[] = {{MoveSideways, 80}, {MoveUpAndDown, 81}, {MoveByDistance, 79}, {MoveToPoint, 32}};
    const auto* prompt = std::ranges::find(prompts, how, [](const auto& p) { return p.move; });
    const bool oneNumber = how == MoveSideways || how == MoveUpAndDown;
    const auto answer = AskNumbersOrPlace(GetProgramText(prompt->text), oneNumber ? 1 : 2, [this] { Follow(); });
    if (!answer) return {};
    if (answer->typed.Count == 0) return UnderCursor();
    const auto [kind, x, y] = answer->typed.Points[0];
    if (how & Absolute) return TLinePosition{x, y};
    if (oneNumber) return TLinePosition{from.x + (how == MoveSideways ? x : 0), from.y + (how == MoveUpAndDown ? x : 0)};
    return TLinePosition{from.x + x, from.y + y};
}

// Moves the block of the current line by its first line, which the others follow.
template <class TAsk>
bool MoveBlock(TBlockView& view, TBlockMove how, TAsk ask)
{
    constexpr int outside = 3140;
    const int current = CurrentTextLineNumber, first = FindTextBlock(current, TextBlockMode).first;
    auto line = ReadTextLine(first);
    TMovedBlock moved(view, how, {line.x, line.y});
    const std::optional<TLinePosition> place = ask(moved);
    WaitMouseRelease();
    RestoreButtonBar();
    if (place) {
        TakeUndoSnapshot(UndoTexts);
        line.x = place->x;
        line.y = place->y;
        UpdateTextBlock(first, line, PropertyPosition);
        if (place->x < ViewMinX || place->x > ViewMaxX || place->y < ViewMinY || place->y > ViewMaxY) InfoBox(GetProgramText(outside));
        CurrentTextLineNumber = current;
        CurrentTextLine = ReadTextLine(current);
        CurrentTextFrame = ReadTextFrame(current);
    }
    view.Show();
    return place.has_value();
}

}  // namespace

bool PositionTextBlock(TBlockView& view, TBlockMove how)
{
    if (how == MoveAsChosen) {
        const auto chosen = AskHowToMove();
        if (!chosen) return false;
        how = *chosen;
    }
    return MoveBlock(view, how, [](TMovedBlock& moved) { return moved.Ask(); });
}

bool DragTextBlock(TBlockView& view)
{
    return MoveBlock(view, MoveByDistance, [](TMovedBlock& moved) { return moved.Drag(); });
}
