#include "text/signs/layout_rules.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace {

constexpr float LargestShare = 99;

// One kind of length in a table, such as the heights of the lines: how much is typed, how much may still change.
struct TShares {
    float fixed = 0, free = 0;
    int freeCount = 0;

    void Add(float length, bool isFixed)
    {
        (isFixed ? fixed : free) += length;
        freeCount += !isFixed;
    }
};

// --- lines ---------------------------------------------------------------------------------------

std::span<TLayoutLineEntry> LinesOf(TSignLayout& layout) { return std::span(layout.Lines).first(layout.LineCount); }
float TextArea(const TSignLayout& layout) { return InnerSignHeight(layout) * layout.TextSharePercent / 100; }
float GapArea(const TSignLayout& layout) { return InnerSignHeight(layout) - TextArea(layout); }

TShares HeightsBeside(TSignLayout& layout, const TLayoutLineEntry* edited)
{
    TShares heights;
    for (const auto& line : LinesOf(layout))
        if (&line != edited) heights.Add(line.Height, line.HeightFixed);
    return heights;
}

TShares GapsBeside(TSignLayout& layout, const TLayoutLineEntry* edited)
{
    TShares gaps;
    for (const auto& line : LinesOf(layout))
        if (&line != edited) gaps.Add(line.Gap, line.GapFixed);
    return gaps;
}

float Ratio(float part, float whole) { return part > 0 && whole > 0 ? part / whole : 0; }

// The measure of the size factors.
float LastFreeHeight(TSignLayout& layout)
{
    float height = 0;
    for (const auto& line : LinesOf(layout))
        if (!line.HeightFixed) height = line.Height;
    return height;
}

// The edited line's gap stands to the other free ones as its height does to theirs.
bool DistributeGaps(TSignLayout& layout, TLayoutLineEntry& edited)
{
    const float ratio = Ratio(edited.Height, LastFreeHeight(layout));
    if (ratio <= 0) return false;
    if (edited.GapFixed) return true;
    const auto others = GapsBeside(layout, &edited);
    const float gap = Ratio(GapArea(layout) - others.fixed, ratio + float(others.freeCount));
    for (auto& line : LinesOf(layout))
        if (!line.GapFixed) line.Gap = gap;
    edited.Gap = ratio * gap;
    return gap > 0 && others.freeCount > 0;
}

}  // namespace

void ResetLineTable(TSignLayout& layout)
{
    const float count = float(layout.LineCount);
    layout.Lines.assign(MaxLayoutLines, {.Height = TextArea(layout) / count, .Gap = GapArea(layout) / count});
    layout.LinesFresh = false;
}

void DistributeByFactors(TSignLayout& layout)
{
    float factors = 0;
    for (const auto& line : LinesOf(layout)) factors += line.Factor;
    if (factors <= 0) return;
    for (auto& line : LinesOf(layout))
        line = {.Factor = line.Factor, .Height = line.Factor * TextArea(layout) / factors, .Gap = GapArea(layout) / float(layout.LineCount)};
}

void ScaleToTextShare(TSignLayout& layout)
{
    const auto heights = HeightsBeside(layout, nullptr), gaps = GapsBeside(layout, nullptr);
    const float higher = Ratio(TextArea(layout), heights.fixed + heights.free), wider = Ratio(GapArea(layout), gaps.fixed + gaps.free);
    for (auto& line : LinesOf(layout)) line = {.Factor = line.Factor, .Height = line.Height * higher, .Gap = line.Gap * wider};
}

bool SetLineSizeFactor(TSignLayout& layout, int number, float factor)
{
    auto& edited = layout.Lines[number];
    edited.Factor = factor;
    edited.HeightFixed = false;
    float factors = 0;
    for (const auto& line : LinesOf(layout)) factors += line.HeightFixed ? 0 : line.Factor;
    const float unit = Ratio(TextArea(layout) - HeightsBeside(layout, nullptr).fixed, factors);
    for (auto& line : LinesOf(layout))
        if (!line.HeightFixed) line.Height = line.Factor * unit;
    return DistributeGaps(layout, edited);
}

bool SetLineHeight(TSignLayout& layout, int number, float height)
{
    auto& edited = layout.Lines[number];
    const auto others = HeightsBeside(layout, &edited);
    const float room = std::max(TextArea(layout) - others.fixed, 0.0f);
    edited.Height = std::min(height, room);
    edited.HeightFixed = true;
    const float scale = Ratio(room - edited.Height, others.free);
    for (auto& line : LinesOf(layout))
        if (!line.HeightFixed) line.Height = line.Height * scale;
    if (const float unit = LastFreeHeight(layout); unit > 0)
        for (auto& line : LinesOf(layout)) line.Factor = line.Height / unit;
    return DistributeGaps(layout, edited);
}

bool SetLineGap(TSignLayout& layout, int number, float gap)
{
    auto& edited = layout.Lines[number];
    const auto others = GapsBeside(layout, &edited);
    const float room = std::max(GapArea(layout) - others.fixed, 0.0f);
    edited.Gap = std::min(gap, room);
    edited.GapFixed = true;
    const float scale = Ratio(room - edited.Gap, others.free);
    for (auto& line : LinesOf(layout))
        if (!line.GapFixed) line.Gap = line.Gap * scale;
    return scale > 0;
}

// --- columns -------------------------------------------------------------------------------------

namespace {

std::span<TLayoutColumnEntry> ColumnsOf(TSignLayout& layout) { return std::span(layout.Columns).first(layout.ColumnCount); }

float HeightOfRows(const TSignLayout& layout)
{
    const float header = layout.HeaderHeight > 0 ? layout.HeaderHeight + layout.HeaderGap : 0;
    const float footer = layout.FooterHeight > 0 ? layout.FooterHeight + layout.FooterGap : 0;
    return InnerSignHeight(layout) - header - footer;
}

void ShareOutRowGaps(TSignLayout& layout)
{
    const float rows = float(layout.RowCount);
    layout.RowGap = layout.RowCount > 1 ? (HeightOfRows(layout) - rows * layout.RowHeight) / (rows - 1) : 0;
}

// Takes as much from the free lengths as they can give, in equal parts, and returns what is still wanted. Below 0 they grow.
float TakeEvenly(std::vector<float>& lengths, float wanted, float smallest)
{
    constexpr float nothing = 1e-5f;
    const auto gives = [&](float length) { return wanted < 0 || length > smallest; };
    while (std::abs(wanted) > nothing) {
        const auto givers = std::ranges::count_if(lengths, gives);
        if (givers == 0) return wanted;
        const float part = wanted / float(givers);
        float lacking = 0;
        for (float& length : lengths) {
            if (!gives(length)) continue;
            lacking += std::max(smallest - (length - part), 0.0f);
            length = std::max(length - part, smallest);
        }
        wanted = part < 0 ? 0 : lacking;
    }
    return 0;
}

enum TColumnLength { ColumnWidths, ColumnGaps };

// From the free lengths of one kind, but for that of the edited column, which is -1 when it is of the other kind.
float TakeFromColumns(TSignLayout& layout, TColumnLength kind, int edited, float wanted)
{
    constexpr float narrowestColumn = 1;
    const bool gaps = kind == ColumnGaps;
    std::vector<TLayoutColumnEntry*> givers;
    std::vector<float> lengths;
    for (int i = 0; i < layout.ColumnCount - (gaps ? 1 : 0); i++) {
        auto& column = ColumnsOf(layout)[i];
        if (i == edited || (gaps ? column.GapFixed : column.WidthFixed)) continue;
        givers.push_back(&column);
        lengths.push_back(gaps ? +column.Gap : +column.Width);
    }
    wanted = TakeEvenly(lengths, wanted, gaps ? 0 : narrowestColumn);
    for (size_t i = 0; i < givers.size(); i++) {
        if (gaps) givers[i]->Gap = lengths[i];
        else givers[i]->Width = lengths[i];
    }
    return std::max(wanted, 0.0f);
}

}  // namespace

void ResetColumnTable(TSignLayout& layout)
{
    constexpr float columnShare = 0.8f;       // of the free width
    const float count = float(layout.ColumnCount), width = InnerSignWidth(layout) * columnShare / count;
    layout.Columns.assign(MaxLayoutColumns + 1, {.Width = width, .Gap = count > 1 ? (InnerSignWidth(layout) - count * width) / (count - 1) : 0});
    layout.ColumnsFresh = false;
}

void RowsFromShare(TSignLayout& layout)
{
    layout.RowHeight = HeightOfRows(layout) * layout.TextSharePercent / 100 / float(layout.RowCount);
    ShareOutRowGaps(layout);
}

bool ShareFromRowHeight(TSignLayout& layout)
{
    const float share = Ratio(float(layout.RowCount) * layout.RowHeight * 100, HeightOfRows(layout));
    const bool fits = share > 0 && share <= LargestShare + 0.001f;
    layout.TextSharePercent = fits ? share : LargestShare;
    if (fits) ShareOutRowGaps(layout);
    else RowsFromShare(layout);
    return fits;
}

bool SetColumnWidth(TSignLayout& layout, int number, float width)
{
    auto& column = layout.Columns[number];
    const float lacking = TakeFromColumns(layout, ColumnWidths, number, TakeFromColumns(layout, ColumnGaps, -1, width - column.Width));
    column.Width = width - lacking;
    return lacking == 0;
}

bool SetColumnGap(TSignLayout& layout, int number, float gap)
{
    auto& column = layout.Columns[number];
    const float lacking = TakeFromColumns(layout, ColumnGaps, number, TakeFromColumns(layout, ColumnWidths, -1, gap - column.Gap));
    column.Gap = gap - lacking;
    return lacking == 0;
}
