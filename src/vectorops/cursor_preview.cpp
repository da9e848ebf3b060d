#include "vectorops/cursor_preview.h"

#include "edit/object_snap.h"
#include "edit/rubber_band.h"
#include "store/content_tests.h"
#include "store/file_copy.h"
#include "ui/main_window.h"
#include "ui/world_view.h"

std::optional<TPointedOrTyped> AskPointWithPreview(std::string_view prompt, const TCursorPreview& preview)
{
    std::string text, shownNotice;
    bool foundByMenu = false;
    TRubberBand band;
    StartStatusInput(prompt);
    WaitMouseRelease();
    ClearKeyBuffer();
    while (MouseState() == MouseNone) {
        EditStatusInputStep(text);
        if (MouseState() == MouseMiddle) {
            band.Hide();
            SnapPoint(CursorWorldPos, text, preview.snapsTo);
            foundByMenu = MouseState() == MouseLeft;
            continue;
        }
        if (preview.caughtOnTheWay && SnapCatchRadius == 0) SnapToHelpLines(CursorWorldPos);
        if (preview.functionKey && ExtendedKeyFlag && LastKey != NoKey) preview.functionKey(LastKey);
        if (preview.lines) band.Show(preview.lines(CursorWorldPos));
        if (!preview.notice) continue;
        if (auto notice = preview.notice(CursorWorldPos); notice != shownNotice) {
            ShowStatusNotice(notice);
            shownNotice = std::move(notice);
        }
    }
    band.Hide();
    const bool given = MouseState() == MouseLeft;
    ClearStatusLine();
    if (!given) return {};
    return TPointedOrTyped{foundByMenu ? CursorWorldPos : SnapCursor(), ParseCoordinateInput(text, preview.numbers)};
}

std::optional<TVectorRecord2D> AskPlace(std::string_view prompt, const TCursorPreview& preview)
{
    const auto input = AskPointWithPreview(prompt, preview);
    if (!input) return {};
    const auto& place = input->typed.Count == 2 ? input->typed.Points[0] : input->point;
    return TVectorRecord2D{KindPoint, place.x, place.y};
}

TVectorArray PreviewOf(const TVectorArray& records)
{
    if (records.size() > MostPreviewedRecords) {
        const auto [min, max] = VectorArrayExtents(records);
        return {{KindContour, min.x, min.y, 0}, {KindPoint, max.x, min.y, 0}, {KindPoint, max.x, max.y, 0}, {KindPoint, min.x, max.y, 0}, {KindPoint, min.x, min.y, 0}};
    }
    TVectorArray lines;
    for (const auto& r : records) {
        const bool start = r.kind == KindContour || r.kind == KindContour28 || r.kind == KindPenUp || StartsGroupShape(r);
        if (start || r.kind == KindPoint || r.kind == KindLine) lines.push_back({start ? KindContour : KindPoint, r.x, r.y, 0});
    }
    return lines;
}
