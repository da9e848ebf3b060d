#include "reliefobjects/object_list.h"

#include <algorithm>
#include <numeric>

#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_model.h"
#include "services/number_format.h"
#include "store/layer_files.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"

namespace {

constexpr int RowHeight = 16, RowsAround = 10, TopMargin = 2, IconSize = 16, IconStep = 19, TextWidthOfLetter = 6, TextHeight = 13, TextDrop = 4;
constexpr TColor ListBackground = RgbColor(240, 255, 240), CurrentBackground = RgbColor(255, 255, 255);

std::string_view ModeIcon(int mode)
{
    constexpr struct { int mode; std::string_view icon; } icons[] = {
        {CombineCopy, "RelCopy"}, {CombineMax, "RelOR"}, {CombineMin, "RelAND"}, {CombineAdd, "RelADD"}, {CombineSubtract, "RelSUB"},
        {CombineInverse, "SpiegelnZ"}, {CombineScale, "SkalierungZ"}, {CombinePressIn, "_RELMINOR"}, {CombineClear, "_RelANDClr"},
    };
    const auto* found = std::ranges::find(icons, mode, [](const auto& row) { return row.mode; });
    return mode & CombineInactive ? "_RELINACTIV" : found == std::end(icons) ? "" : found->icon;
}

void DrawRow(int left, int top, int right, size_t place, TReliefObject* object)
{
    const auto number = IntToText(int64_t(place + 1));
    DrawTextSized(left + 2, top + TextDrop, number, TextWidthOfLetter, TextHeight);
    if (!object) return;
    auto [text, ownIcon] = object->Summary();
    int x = left + std::max(TextWidthSized(number, TextWidthOfLetter, TextHeight), 14) + 6;
    for (const auto icon : {FindReliefObjectKind(object->kind)->listIcon, ModeIcon(object->combineMode), ownIcon}) {
        if (icon.empty()) continue;
        DrawNamedBitmap(x, top, IconSize, IconSize, icon);
        x += IconStep;
    }
    while (!text.empty() && x + TextWidthSized(text, TextWidthOfLetter, TextHeight) > right) text.pop_back();
    DrawTextSized(x, top + TextDrop, text, TextWidthOfLetter, TextHeight);
}

}  // namespace

void DrawObjectListRows(const TScreenRegion& area, const TObjectLayer& layer, std::span<const size_t> order, size_t current)
{
    HideSoftCursor();
    FillRectRGB(area.x1, area.y1, area.x2, area.y2, ListBackground);
    for (int row = -RowsAround; row <= RowsAround; row++) {
        const auto place = ptrdiff_t(current) + row;
        if (place < 0 || place >= std::ssize(order)) continue;
        const int top = area.y1 + TopMargin + (row + RowsAround) * RowHeight;
        if (row == 0) FillRectRGB(area.x1, top, area.x2, top + RowHeight - 1, CurrentBackground);
        SetDrawMode(CopyMode, row == 0 ? int(ColorOfPickedObject) : int(ColorBlack));
        DrawRow(area.x1, top, area.x2, place, layer.load(order[place]).get());
    }
}

int ObjectListRowAt(const TScreenRegion& area, int y) { return std::clamp((y - area.y1 - TopMargin) / RowHeight, 0, 2 * RowsAround) - RowsAround; }

std::vector<size_t> OrderAsStored(const TObjectLayer& layer)
{
    std::vector<size_t> order(layer.objects.size());
    std::iota(order.begin(), order.end(), 0);
    return order;
}

void DrawReliefObject(const TObjectLayer& layer, size_t index, TObjectColor color)
{
    HideSoftCursor();
    DrawVectors(PlainContours(layer.element(index)), color);
}

void DrawObjectNumbers(const TObjectLayer& layer, std::span<const size_t> order)
{
    for (size_t i = 0; i < order.size(); i++) {
        const auto start = layer.element(order[i]).front();
        DrawPointLabel(IntToText(int64_t(i + 1)), ColorOfObjects, start.x, start.y);
    }
}

void DrawGridPicture(const TReliefGrid& workGrid, const TScreenRegion& area)
{
    constexpr int greyOfNothing = 200;
    const auto h = workGrid.header;
    if (workGrid.empty()) return;
    const double wide = h.Columns * h.SpacingX, high = h.Rows * h.SpacingY, scale = std::min((area.x2 - area.x1) / wide, (area.y2 - area.y1) / high);
    const int width = std::max(int(wide * scale), 1), height = std::max(int(high * scale), 1), range = std::max(h.RawMax - h.RawMin, 1);
    std::vector<TColor> pixels;
    for (int y = height - 1; y >= 0; y--)
        for (int x = 0; x < width; x++) {
            const int16_t cell = workGrid.at(y * h.Rows / height, x * h.Columns / width);
            const int grey = IsEmptyCell(cell) ? greyOfNothing : std::clamp((cell - h.RawMin) * 255 / range, 0, 255);
            pixels.push_back(RgbColor(grey, grey, grey));
        }
    DrawRGBImage((area.x1 + area.x2 - width) / 2, (area.y1 + area.y2 - height) / 2, width, pixels);
}
