#include "relief/heights_and_boxes.h"

#include <array>

#include "services/file_handles.h"
#include "services/program_texts.h"

namespace {

TExtents3D BoxOf(const TReliefHeader& h, float lowest, float highest, float shortestSide)
{
    constexpr float flattest = 0.005f;
    const TVectorRecord min{KindPoint, h.OriginX, h.OriginY, lowest};
    const TVectorRecord max{KindPoint, float(XOfColumn(h, h.Columns - 1)), float(YOfRow(h, h.Rows - 1)), highest};
    TExtents3D box{min, {KindPoint, std::max(+max.x, min.x + shortestSide), std::max(+max.y, min.y + shortestSide), std::max(highest, lowest + flattest)}};
    if (box.max.x != max.x || box.max.y != max.y || box.max.z != max.z) box.min.kind = KindEmpty;
    return box;
}

template <class TChange>
bool ChangeCurrentHeader(TChange change)
{
    if (!ReliefFileHasData(ReliefFileName)) return false;
    auto header = ReadCurrentReliefHeader();
    change(header);
    SetRawRange(header, header.RawMin, header.RawMax);
    return WriteReliefHeaderTo(ReliefFileName, header);
}

}  // namespace

TExtents3D ReliefHeaderBox(const TReliefHeader& h, bool withZOffset)
{
    const float offset = withZOffset ? h.ZOffset : 0;
    return BoxOf(h, h.RawMin * h.ZFactor + offset, h.RawMax * h.ZFactor + offset, 0.1f);
}

TExtents3D ReliefHeaderExtents(const TReliefHeader& h)
{
    if (h.CellKind == CellsFloat) return BoxOf(h, h.HeightMin, h.HeightMax, 0.5f);
    return BoxOf(h, HeightOfRaw(h, h.RawMin), HeightOfRaw(h, h.RawMax), 0.5f);
}

TExtents3D ReliefFileExtents(std::string_view file, bool withZOffset) { return ReliefHeaderBox(ReadReliefHeader(file), withZOffset); }
TExtents3D CurrentReliefBox(bool withZOffset) { return ReliefFileExtents(ReliefFileName, withZOffset); }

bool SamePlace(const TReliefHeader& a, const TReliefHeader& b)
{
    const auto sides = [](const TReliefHeader& h) {
        const auto box = ReliefHeaderBox(h, false);
        return std::array{+box.min.x, +box.min.y, +box.max.x, +box.max.y};
    };
    return sides(a) == sides(b);
}

void CheckReliefHeightRange()
{
    constexpr int nearTheEnd = 32667;
    const auto header = ReadCurrentReliefHeader();
    if (header.RawMin >= -nearTheEnd && header.RawMax <= nearTheEnd) return;
    InfoBox(TextLines({2607, 2608, 2609}));
}

bool SetReliefHeightRange(float height)
{
    return height > 0 && ChangeCurrentHeader([=](TReliefHeader& h) { h.ZFactor = height / float(std::max(h.RawMax - h.RawMin - 1, 1)); });
}

bool ShiftReliefOrigin(TReliefZero zero)
{
    return ChangeCurrentHeader([=](TReliefHeader& h) { h.ZOffset = -(zero == ZeroAtTop ? h.RawMax : h.RawMin) * h.ZFactor; });
}

std::optional<float> ReliefHeightAt(float x, float y)
{
    constexpr int headerCells = sizeof(TReliefHeader) / sizeof(int16_t);
    if (!ReliefFileHasData(ReliefFileName)) return {};
    const auto header = ReadCurrentReliefHeader();
    const int place = headerCells + (header.Rows - 1 - GridRowOfY(header, y)) * header.Columns + GridColumnOfX(header, x);
    TRecordFile file{ReliefFileName};
    int16_t cell = 0;
    if (!ResetLogged(file, sizeof cell, ModeRead) || !SeekLogged(file, place) || BlockReadLogged(file, &cell, 1) != 1) return {};
    return HeightOfRaw(header, IsEmptyCell(cell) ? header.RawMin : cell);
}

float GridHeightAt(const TReliefGrid& grid, double x, double y)
{
    const auto& h = grid.header;
    const double across = std::clamp((x - h.OriginX) / h.SpacingX, 0.0, h.Columns - 1.0), up = std::clamp((y - h.OriginY) / h.SpacingY, 0.0, h.Rows - 1.0);
    const int column = NearestWithin(std::floor(across), 0, h.Columns - 1), row = NearestWithin(std::floor(up), 0, h.Rows - 1);
    const auto raw = [&](int r, int c) -> double {
        const int16_t cell = grid.at(std::min(r, h.Rows - 1), std::min(c, h.Columns - 1));
        return IsEmptyCell(cell) ? h.RawMin : cell;
    };
    const auto along = [&](int r) { return std::lerp(raw(r, column), raw(r, column + 1), across - column); };
    return HeightOfRaw(h, std::lerp(along(row), along(row + 1), up - row));
}
