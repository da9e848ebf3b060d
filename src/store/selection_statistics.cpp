// What is selected, in a box: how many contours, how large, how long.
#include <cmath>
#include <utility>

#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/widgets/popup_window.h"

namespace {

// The drawing tools leave a mark in z that tells what they drew.
int ElementName(int mark, bool closed)
{
    switch (mark) {
    case -917: case -916: case -915: return 2730;
    case -908: case -907: return 1279;
    case -906: case -905: return closed ? 2728 : 2729;
    case -904: case -903: return 1305;
    case -902: case -901: return 1278;
    case 0: return 2727;
    default: return 0;
    }
}

}  // namespace

TSelectionStatistics SelectionStatistics(const TVectorArray& records)
{
    TSelectionStatistics s;
    s.records = int(records.size());
    TExtents3D box;
    TVectorRecord start, previous;
    bool isOpen = false;                      // a group with one open shape is
    const auto finish = [&] {
        if (start.kind != KindEmpty) (isOpen || !SamePoint(start, previous) ? s.open : s.closed)++;
        isOpen = false;
    };
    for (const auto& r : records) {
        const bool starts = r.kind == KindContour, line = r.kind == KindPoint || r.kind == KindLine;
        if (!starts && !line) continue;
        if (starts) finish(), start = r;
        const bool jump = starts || StartsGroupShape(r);
        if (jump && !starts) isOpen |= !SamePoint(std::exchange(start, r), previous);
        if (!jump) s.length += PointDistance(previous, r);
        if (line && r.kind != previous.kind) s.elementMark = int(std::lround(std::max(+r.z, PenUpDepth)));
        s.threeD = s.threeD || r.kind == KindLine;
        WidenExtentsXY(box, r);
        previous = r;
    }
    finish();
    if (box.min.x <= box.max.x) s.box = FlatExtents(box);
    return s;
}

void SelectionStatisticsBox()
{
    if (!RequireSelectionConfirmed()) return;
    const auto s = SelectionStatistics(ReadVectorFile(SelectionFile));
    const auto& [min, max] = s.box;
    const auto number = [](double value) { return RealToText(3, 3, value); };
    struct TLine { std::string label, value; };
    std::vector<TLine> lines;
    if (s.open + s.closed == 1) {
        const int name = ElementName(s.elementMark, s.closed == 1);
        lines.push_back({name ? GetProgramText(name) : "", ""});
    } else {
        const std::string suffix = s.threeD ? " 3D" : " 2D";
        lines.push_back({GetProgramText(2732) + suffix, std::to_string(s.closed)});
        lines.push_back({GetProgramText(2733) + suffix, std::to_string(s.open)});
    }
    lines.push_back({GetProgramText(2734), std::to_string(s.records)});
    const struct { int text; double value; } measures[] = {
        {2735, max.x - min.x}, {2736, max.y - min.y}, {2737, (min.x + max.x) / 2}, {2738, (min.y + max.y) / 2}, {1461, min.x}, {1462, min.y}, {3315, s.length}};
    for (const auto& measure : measures) lines.push_back({GetProgramText(measure.text), number(measure.value)});

    constexpr int width = 248, lineHeight = 18, title = 28, margin = 12;
    const int height = title + int(lines.size()) * lineHeight + 2 * margin;
    TPopupWindowRecord window(ScreenMaxX - width, ScreenMaxX, WorkTop, WorkTop + height);
    OpenPopupWindow(window);
    DrawPopupFrame(window, GetProgramText(2731, -20));
    SetPenColor(ColorBlack);
    int y = window.Y1 + title + margin;
    for (const auto& line : lines) {
        DrawTextDialogFont(window.X1 + margin, y, line.label);
        DrawTextDialogFont(window.X2 - margin - TextWidthDialogFont(line.value), y, line.value);
        y += lineHeight;
    }
    WaitMouseRelease();
    WaitForInput();
}
