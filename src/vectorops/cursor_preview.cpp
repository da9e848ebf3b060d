#include "vectorops/cursor_preview.h"

#include "edit/point_input.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/selection.h"
#include "ui/main_window.h"
#include "ui/world_view.h"

std::optional<TPointedOrTyped> AskPointWithPreview(std::string_view prompt, const TCursorPreview& preview)
{
    constexpr int freeUntilClicked = 1;
    TConstructionState nothingDrawn{.catchRadius = preview.caughtOnTheWay ? SnapCatchRadius : freeUntilClicked};
    TPointInput input(nothingDrawn, prompt);
    input.snapsTo = preview.snapsTo;
    input.fewestNumbers = input.mostNumbers = preview.numbers;
    while (input.Waits()) {
        if (preview.functionKey && ExtendedKeyFlag && LastKey != NoKey) preview.functionKey(LastKey);
        if (const char letter = input.TakeLetter(preview.letters)) preview.takeLetter(letter);
        input.Show(preview.lines ? preview.lines(CursorWorldPos) : TVectorArray{}, preview.notice ? preview.notice(CursorWorldPos) : "");
    }
    ClearStatusLine();
    if (!input.Given()) return {};
    const auto point = input.Pointed();
    return TPointedOrTyped{{KindPoint, point.x, point.y}, input.Typed()};
}

std::optional<TVectorRecord2D> AskPlace(std::string_view prompt, const TCursorPreview& preview)
{
    const auto input = AskPointWithPreview(prompt, preview);
    if (!input) return {};
    const auto& place = input->typed.Count == 2 ? input->typed.Points[0] : input->point;
    return TVectorRecord2D{KindPoint, place.x, place.y};
}

TVectorArray PreviewOf(const TVectorArray& records, size_t most)
{
    if (records.size() > most) return OutlineOf(VectorArrayExtents(records));
    TVectorArray lines;
    for (const auto& r : records) {
        const bool start = r.kind == KindContour || r.kind == KindContour28 || r.kind == KindPenUp || StartsGroupShape(r);
        if (start || r.kind == KindPoint || r.kind == KindLine) lines.push_back({start ? KindContour : KindPoint, r.x, r.y, 0});
    }
    return lines;
}

std::optional<TTwoPoints> PickTwoPoints(TLayoutScope snapsTo)
{
    const auto caught = [&](const TPointedOrTyped& input) {
        const auto& typed = input.typed.Points[0];
        if (input.typed.Count == 2) return TVectorRecord{KindPoint, typed.x, typed.y, 0};
        const auto found = snapsTo == ScopeAllLayers ? NearestRecordAnyLayer(input.point, FindInLayers)
                                                     : FindNearestRecordInFile(FilesOfScope(snapsTo)[0], input.point, 0);
        if (found.record.kind == KindEmpty) return TVectorRecord{KindPoint, input.point.x, input.point.y, 0};
        return TVectorRecord{KindPoint, found.record.x, found.record.y, 0};
    };
    const auto first = AskPointWithPreview(GetProgramText(PromptFirstPoint), {});
    if (!first) return {};
    const auto start = caught(*first);
    const auto second = AskPointWithPreview(GetProgramText(PromptSecondPoint), {
        .lines = [&](const TVectorRecord2D& cursor) { return TVectorArray{{KindContour, start.x, start.y, 0}, {KindPoint, cursor.x, cursor.y, 0}}; },
        .notice = [&](const TVectorRecord2D& cursor) { return MeasureLineText(start, {KindPoint, cursor.x, cursor.y, 0}); },
    });
    if (!second) return {};
    return TTwoPoints{start, caught(*second)};
}

std::optional<TVectorRecord2D> DragBoxOffset(const TExtentsRecord& box)
{
    const auto corner = AskPlace(GetProgramText(6), {.lines = [&](const TVectorRecord2D& cursor) {
        auto outline = OutlineOf(box);
        TransformRecords({MovePoints, cursor.x - box.min.x, cursor.y - box.min.y}, outline);
        return outline;
    }});
    if (!corner) return {};
    return TVectorRecord2D{KindPoint, corner->x - box.min.x, corner->y - box.min.y};
}
