#include "text/signs/layout_tables.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "services/drawing_state.h"
#include "store/undo.h"
#include "text/signs/sign_frames.h"
#include "text/text_layout.h"
#include "text/text_options.h"

namespace {

constexpr std::string_view Placeholder = "\x01";          // shows nothing, but the line isn't dropped as empty

std::vector<TLayoutBox> LineBoxes(const TSignLayout& layout)
{
    std::vector<TLayoutBox> boxes;
    double top = layout.Size.SignHeight - layout.Size.SignMarginTop;
    for (const auto& line : std::span(layout.Lines).first(std::min(size_t(layout.LineCount), layout.Lines.size()))) {
        boxes.push_back({layout.Size.SignMarginLeft, float(top - line.Gap / 2 - line.Height), InnerSignWidth(layout), line.Height,
                         layout.LineAlignment, line.Gap});
        top -= line.Height + line.Gap;
    }
    return boxes;
}

std::vector<TLayoutBox> ColumnBoxes(const TSignLayout& layout)
{
    std::vector<TLayoutBox> boxes;
    const auto size = layout.Size;
    const auto addAcross = [&](float bottom, float height) {
        boxes.push_back({size.SignMarginLeft, bottom, InnerSignWidth(layout), height, 'Z', layout.RowGap});
    };
    float top = size.SignHeight - size.SignMarginTop, left = size.SignMarginLeft;
    if (layout.HeaderHeight > 0) {
        addAcross(top - layout.HeaderHeight, layout.HeaderHeight);
        top -= layout.HeaderHeight + layout.HeaderGap;
    }
    for (const auto& column : std::span(layout.Columns).first(std::min(size_t(layout.ColumnCount), layout.Columns.size()))) {
        for (int row = 0; row < layout.RowCount; row++) {
            const float bottom = top - layout.RowHeight - float(row) * (layout.RowHeight + layout.RowGap);
            boxes.push_back({left, bottom, column.Width, layout.RowHeight, column.Alignment, layout.RowGap});
        }
        left += column.Width + column.Gap;
    }
    if (layout.FooterHeight > 0) addAcross(size.SignMarginBottom, layout.FooterHeight);
    return boxes;
}

void PlaceInBox(TTextLineRecord& line, const TLayoutBox& box)
{
    line.y = box.bottom;
    line.height = box.height;
    line.lineSpacing = (box.gap + box.height) * 10 / box.height;
    line.widthKind = 'T';
    line.lineWidth = std::copysign(box.width, line.widthFactor);       // a mirrored text begins at the right
    line.alignment = uint8_t(box.alignment);
    line.x = ReferenceX(line, box.left, box.left + box.width);
    line.radius = line.angle = 0;
    line.side = 'P';
    if (!TextLineHasText(line)) line.text = Placeholder;
}

}  // namespace

std::vector<TLayoutBox> LayoutBoxes(const TSignLayout& layout) { return layout.Kind == ColumnLayout ? ColumnBoxes(layout) : LineBoxes(layout); }

bool BoxesHoldTexts(std::span<const TLayoutBox> boxes)
{
    constexpr float lowest = 0.0995f, narrowest = 0.0495f, largest = 10000;
    const auto holdsText = [](const TLayoutBox& box) {
        const bool inRange = std::abs(box.left) <= largest && std::abs(box.bottom) <= largest && box.width <= largest && box.height <= largest;
        return inRange && box.height >= lowest && box.width >= narrowest && std::abs(box.gap) <= largest;
    };
    return !boxes.empty() && boxes.size() <= MaxTextLines && std::ranges::all_of(boxes, holdsText);
}

void PlaceTextsInBoxes(TTextStore& store, std::span<const TLayoutBox> boxes, std::string_view font, std::optional<int> layer)
{
    store.lines.resize(boxes.size());
    for (size_t i = 0; i < boxes.size(); i++) {
        auto& [line, frame] = store.lines[i];
        PlaceInBox(line, boxes[i]);
        line.font = font;
        if (layer) line.layer = int16_t(*layer);
        frame = LayoutTextLine(store.header, line);
    }
}

bool WriteLayoutToTextStore(const TSignLayout& layout)
{
    auto store = ReadTextStore();
    PlaceTextsInBoxes(store, LayoutBoxes(layout), layout.LayoutFont, layout.Kind == LineLayout ? std::optional(CurrentLayer) : std::nullopt);
    if (!MayChangeTexts(store)) return false;
    TakeUndoSnapshot(UndoTexts | UndoPlate);              // the sign becomes the plate
    const bool written = WriteTextStore(store);
    if (written) NoteTextsOfSigns(store);
    if (written) WarnOfMissingGlyphs(store.lines);        // all have the layout's font now
    LoadTextStoreHeader();
    return written;
}

// --- widths --------------------------------------------------------------------------------------

namespace {

float NaturalWidth(const TTextStoreHeader& settings, TTextLineRecord line)
{
    if (std::ranges::all_of(std::string_view(line.text), [](char c) { return uint8_t(c) <= ' '; })) return 0;
    line.widthKind = 'V';
    line.widthFactor = 1;
    return MeasureTextLine(settings, line);
}

void FitGroup(const TTextStoreHeader& settings, std::span<TTextSlot> lines, TWidthFit mode, float width)
{
    const auto classOf = [=](const TTextLineRecord& line) { return mode == FitByHeight ? std::lround(line.height * 1000) : 0; };
    std::map<long, float> widest;
    if (mode != FitEachLine)
        for (const auto& slot : lines) widest[classOf(slot.line)] = std::max(widest[classOf(slot.line)], NaturalWidth(settings, slot.line));
    if (mode == FitAllAlike && widest[0] <= width) return;
    for (auto& [line, frame] : lines) {
        const float natural = widest[classOf(line)];
        line.widthFactor = std::copysign(natural > 0 ? width / natural : 1, line.widthFactor);        // mirrored ones stay so
        if (mode == FitEachLine) line.widthKind = 'T';
        frame = LayoutTextLine(settings, line);
    }
}

}  // namespace

void FitLineWidths(TTextStore& store, TWidthFit mode, float width, size_t linesPerSign)
{
    const size_t count = store.lines.size(), group = linesPerSign > 0 ? linesPerSign : count;
    for (size_t first = 0; first < count; first += group)
        FitGroup(store.header, std::span(store.lines).subspan(first, std::min(group, count - first)), mode, width);
}
