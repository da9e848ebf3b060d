#include "text/signs/layout_files.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "services/byte_reader.h"
#include "services/drawing_state.h"
#include "services/whole_files.h"
#include "text/signs/layout_rules.h"
#include "text/signs/layout_tables.h"
#include "text/signs/sign_frames.h"

namespace {

using TMagic = TText<8>;
constexpr std::string_view MagicLines = "MEROWA_S", MagicColumns = "MEROWA_K", MagicPlate = "MEROWA_M";

#pragma pack(push, 1)
struct TSignLayoutFileLineBlock {             // then LineCount entries
    TSignSize Size;
    int32_t LineCount;
    float TextSharePercent;
    char LineAlignment;
    TText<40> LayoutFont;
};
struct TSignLayoutFileColumnBlock {           // then RowCount entries; those of further columns end the file
    TSignSize Size;
    int32_t ColumnCount, RowCount;
    float HeaderHeight, HeaderGap, FooterGap, FooterHeight, RowHeight, RowGap;
    TText<40> LayoutFont;
};
#pragma pack(pop)
static_assert(sizeof(TSignLayoutFileLineBlock) == 74 && sizeof(TSignLayoutFileColumnBlock) == 97);

template <class T>
void Append(std::string& bytes, const T& record) { bytes.append(BytesOf(record)); }

void AppendLineLayout(std::string& bytes, const TSignLayout& l)
{
    Append(bytes, TSignLayoutFileLineBlock{l.Size, l.LineCount, l.TextSharePercent, l.LineAlignment, l.LayoutFont});
    for (int i = 0; i < l.LineCount; i++) Append(bytes, l.Lines[i]);
}

void AppendColumnLayout(std::string& bytes, const TSignLayout& l)
{
    Append(bytes, TSignLayoutFileColumnBlock{l.Size, l.ColumnCount, l.RowCount, l.HeaderHeight, l.HeaderGap, l.FooterGap, l.FooterHeight,
                                             l.RowHeight, l.RowGap, l.LayoutFont});
    for (int i = 0; i < l.RowCount; i++) Append(bytes, l.Columns[std::min(size_t(i), l.Columns.size() - 1)]);
}

bool Within(float value, float least, float most) { return value >= least && value <= most; }

bool ReadLineLayout(TByteReader& in, TSignLayout& layout)
{
    const auto block = Read<TSignLayoutFileLineBlock>(in);
    if (block.LineCount < 1 || block.LineCount > MaxLayoutLines || !Within(block.TextSharePercent, 0, 100)) return false;
    layout.Size = block.Size;
    layout.LineCount = block.LineCount;
    layout.TextSharePercent = block.TextSharePercent;
    layout.LineAlignment = block.LineAlignment;
    layout.LayoutFont = block.LayoutFont.str();
    ResetLineTable(layout);
    for (int i = 0; i < block.LineCount; i++) layout.Lines[i] = Read<TLayoutLineEntry>(in);
    return std::ranges::all_of(layout.Lines, [](const auto& line) { return std::isfinite(line.Factor); });
}

bool ReadColumnLayout(TByteReader& in, TSignLayout& layout)
{
    const auto block = Read<TSignLayoutFileColumnBlock>(in);
    if (block.ColumnCount < 1 || block.ColumnCount > MaxLayoutColumns || block.RowCount < 1 || block.RowCount > MaxLayoutLines / block.ColumnCount)
        return false;
    layout.Size = block.Size;
    layout.ColumnCount = block.ColumnCount;
    layout.RowCount = block.RowCount;
    layout.HeaderHeight = block.HeaderHeight;
    layout.HeaderGap = block.HeaderGap;
    layout.FooterGap = block.FooterGap;
    layout.FooterHeight = block.FooterHeight;
    layout.RowHeight = block.RowHeight;
    layout.RowGap = block.RowGap;
    layout.LayoutFont = block.LayoutFont.str();
    ResetColumnTable(layout);
    for (size_t i = 0; i < size_t(block.RowCount); i++)
        if (const auto column = Read<TLayoutColumnEntry>(in); i < layout.Columns.size()) layout.Columns[i] = column;
    return std::isfinite(block.HeaderHeight + block.HeaderGap + block.FooterGap + block.FooterHeight);
}

// Older files end before them: they share the width that is left.
void ReadColumnsBeyondRows(TByteReader& in, TSignLayout& layout)
{
    const int count = layout.ColumnCount - layout.RowCount;
    if (count <= 0) return;
    const auto first = layout.Columns.begin() + layout.RowCount;
    if (Remaining(in) >= size_t(count) * sizeof(TLayoutColumnEntry)) {
        std::generate_n(first, count, [&] { return Read<TLayoutColumnEntry>(in); });
        return;
    }
    auto rest = layout;
    rest.ColumnCount = count;
    for (auto column = layout.Columns.begin(); column != first; ++column) rest.Size.SignWidth -= column->Width + column->Gap;
    ResetColumnTable(rest);
    std::copy_n(rest.Columns.begin(), count, first);
}

bool Plausible(const TSignSize& s)
{
    return Within(s.SignWidth, 1, 10000) && Within(s.SignHeight, 1, 10000) &&
           std::ranges::all_of(std::array{s.SignMarginLeft, s.SignMarginBottom, s.SignMarginRight, s.SignMarginTop},
                               [](float m) { return Within(m, 0, 1000); });
}

bool Plausible(const TPlateMatrix& p)
{
    const std::array distances{p.PlateMarginLeft, p.PlateMarginBottom, p.PlateMarginRight, p.PlateMarginTop, p.PlateGapX, p.PlateGapY};
    return Within(p.PlateWidth, 1, 10000) && Within(p.PlateHeight, 1, 10000) && std::ranges::all_of(distances, [](float d) { return Within(d, 0, 1000); }) &&
           p.PlateFrameKind <= FrameCutLines && p.PlateFrameLayer >= 0 && p.PlateFrameLayer < LayerCount && p.SignTotal >= 0 && p.SignTotal <= MaxTextLines;
}

}  // namespace

std::string SignLayoutBytes(const TSignLayout& layout, bool withPlate)
{
    std::string bytes;
    Append(bytes, TMagic(withPlate ? MagicPlate : layout.Kind == ColumnLayout ? MagicColumns : MagicLines));
    if (withPlate) Append(bytes, layout.Kind);
    if (layout.Kind == ColumnLayout) AppendColumnLayout(bytes, layout);
    else AppendLineLayout(bytes, layout);
    if (withPlate) Append(bytes, layout.Plate);
    if (layout.Kind == ColumnLayout)
        for (int i = layout.RowCount; i < layout.ColumnCount; i++) Append(bytes, layout.Columns[i]);
    return bytes;
}

std::optional<TLoadedSignLayout> SignLayoutOfBytes(std::string_view bytes, const TSignLayout& present)
{
    TByteReader in{bytes};
    const auto magic = Read<TMagic>(in);
    const bool withPlate = magic == MagicPlate;
    if (magic.length != MagicPlate.size() || (!withPlate && magic != MagicLines && magic != MagicColumns)) return {};

    auto layout = present;
    const bool columns = withPlate ? Read<int16_t>(in) == ColumnLayout : magic == MagicColumns;
    layout.Kind = columns ? ColumnLayout : LineLayout;
    layout.LinesFresh = layout.ColumnsFresh = true;       // the other table was made for another sign
    layout.SignSizeSet = true;
    if (!(columns ? ReadColumnLayout(in, layout) : ReadLineLayout(in, layout))) return {};
    if (withPlate) layout.Plate = Read<TPlateMatrix>(in);
    if (columns) ReadColumnsBeyondRows(in, layout);
    if (in.failed || !Plausible(layout.Size) || (withPlate && !Plausible(layout.Plate)) || !BoxesHoldTexts(LayoutBoxes(layout))) return {};
    return TLoadedSignLayout{layout, withPlate};
}
