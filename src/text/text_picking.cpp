#include "text/text_picking.h"

#include <algorithm>
#include <cmath>

#include "edit/rubber_band.h"
#include "screen/command_input.h"
#include "services/drawing_state.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/view_marks.h"
#include "text/text_layout.h"
#include "ui/main_window.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/spin_box.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

namespace {

bool Holds(const TVectorArray& contour, TVectorRecord2D point)        // crossings to the right of the point
{
    bool inside = false;
    for (size_t i = 1; i < contour.size(); i++) {
        const auto &a = contour[i - 1], &b = contour[i];
        if ((a.y > point.y) == (b.y > point.y)) continue;
        if (point.x < a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y)) inside = !inside;
    }
    return inside;
}

// --- objects -------------------------------------------------------------------------------------

TVectorArray ElementOf(int layer, const TVectorRecord2D& point)
{
    return PickElementAt(WholeLayer(layer), point, TakeBySegment).taken;        // it may be the one that is selected
}

int NearestLayer(const TVectorRecord2D& point)
{
    int nearest = CurrentLayer;
    float least = 1e9f;
    for (int layer = 0; layer <= HighestLayer; layer++) {
        if (LayerRecordCounts[layer] == 0 || !LayerActive[layer]) continue;
        const float distance = NearestSegmentInFile(LayerFileName(layer), point).distance;
        if (distance >= least) continue;
        least = distance;
        nearest = layer;
    }
    return nearest;
}

// --- guide lines around an object ----------------------------------------------------------------

// Shown and snapping for as long as this lives, beside those that the user has.
class TGuidesAround {
public:
    TGuidesAround(const std::array<float, 3>& x, const std::array<float, 3>& y)
    {
        auto guides = before;
        for (size_t i = 0; i < x.size(); i++) {
            Add(guides.x, x[i]);
            Add(guides.y, y[i]);
        }
        guides.shown = guides.snapping = 1;
        PutParam(GuideLinesBlock, guides);
        RedrawInMode(ModeDrawing);
    }
    ~TGuidesAround()
    {
        PutParam(GuideLinesBlock, before);
        RedrawInMode(ModeDrawing);
    }
    TGuidesAround(const TGuidesAround&) = delete;

private:
    static void Add(float (&lines)[55], float coordinate)
    {
        constexpr int most = 50;
        const auto free = std::find_if(lines, lines + most, [](float line) { return !(line > -10000); });
        if (free != lines + most) *free = coordinate;
    }
    const TGuideLines before = GetParam(GuideLinesBlock);
};

bool AskGap(float& gap)
{
    constexpr int caption = 1038;
    return AskRealValue(GetProgramText(caption), 1, gap, 0.5f, 9999, 0.5f) != LeaveCancel;
}

}  // namespace

int PickTextLineAtPoint(std::string_view storeFile, int layer, TVectorRecord2D point)
{
    const auto store = ReadTextStore(storeFile);
    for (size_t i = 0; i < store.lines.size(); i++) {
        auto line = store.lines[i].line;
        if (!TextLineHasText(line) || (layer != -1 && line.layer != layer)) continue;
        if (Holds(TextFrameOutline(LayoutTextLine(store.header, line)), point)) return int(i + 1);
    }
    return 0;
}

std::optional<TPlaceAnswer> AskNumbersOrPlace(std::string_view prompt, int numbers, const std::function<void()>& follow)
{
    std::string text;
    StartStatusInput(prompt);
    WaitMouseRelease();
    while (MouseState() == MouseNone) {
        EditStatusInputStep(text);
        if (text.empty()) follow();
    }
    TPlaceAnswer answer{.clicked = CursorWorldPos};
    if (!text.empty()) answer.typed = ParseCoordinateInput(text, numbers);
    PressChooses = text.empty() && ClickedBesideWorkArea();
    const bool given = !PressChooses && MouseState() != MouseRight && (text.empty() || answer.typed.Count == numbers);
    if (!PressChooses) WaitMouseRelease();
    RestoreButtonBar();
    return given ? std::optional(answer) : std::nullopt;
}

std::optional<TExtentsRecord> PickObjectBox()
{
    constexpr int prompt = 1168, nothingFound = 1854;
    PrintStatusLine(-1, GetProgramText(prompt));
    const TFreeCursor picks;
    WaitForMouseButton();
    const auto point = CursorWorldPos;
    PressChooses = ClickedBesideWorkArea();
    const bool clicked = !PressChooses && MouseState() == MouseLeft;
    const int layer = CtrlKeyUp() ? CurrentLayer : NearestLayer(point);
    if (!PressChooses) WaitMouseRelease();
    RestoreButtonBar();
    if (!clicked) return {};
    const auto element = ElementOf(layer, point);
    if (!element.empty()) return VectorArrayExtents(element);
    ErrorBox(nothingFound);
    return {};
}

bool PlaceTextBesideObject(TTextLineRecord& line)
{
    constexpr int prompt = 2336;
    constexpr float same = 0.001f;
    auto header = ReadTextStoreHeader();
    float gap = header.objectGap;
    if (!AskGap(gap)) return false;
    header.objectGap = gap;
    WriteTextStoreHeader(header);
    CurrentTextStoreHeader.objectGap = gap;

    const auto box = PickObjectBox();
    if (!box) return false;
    const std::array x{box->min.x - gap, (box->min.x + box->max.x) / 2, box->max.x + gap};
    const std::array y{box->min.y - gap, (box->min.y + box->max.y) / 2, box->max.y + gap};
    const TGuidesAround guides(x, y);
    const auto place = InputPointWithSnap(GetProgramText(prompt));
    if (!place) return false;
    line.x = place->x;
    line.y = place->y;
    if (line.radius != 0) return true;
    const auto on = [=](float a, float b) { return std::abs(a - b) < same; };
    line.alignment = uint8_t((on(line.x, x[0]) ? AlignRight : on(line.x, x[1]) ? AlignCentre : AlignLeft) |
                             (on(line.y, y[0]) ? AlignTop : on(line.y, y[1]) ? AlignMiddle : AlignBaseLine));
    return true;
}
