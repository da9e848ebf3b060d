#include "relief/lighting.h"

#include <array>

#include "relief/parallel_rows.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"

namespace {

constexpr TDirection Lamp{-0.53f, 0.53f, 0.662f};
constexpr TDirection Gleam{-0.291f, 0.291f, 0.912f};      // a face that looks this way mirrors the lamp into the eye
constexpr float Ambient = 0.2f, FromViewer = 0.26f, FromLamp = 0.78f, Gloss = 46;

float Dot(TDirection a, TDirection b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

// Raw units a cell. Beside an empty cell or the edge it is that of the other side alone.
float SlopeAt(int before, int cell, int after)
{
    const bool hasBefore = before > EmptyCell, hasAfter = after > EmptyCell;
    const auto rise = float((hasAfter ? after : cell) - (hasBefore ? before : cell));
    return hasBefore && hasAfter ? rise / 2 : rise;
}

}  // namespace

TViewTurn::TViewTurn(float turn, float tilt)
    : cosTurn(float(std::cos(turn * Degree))), sinTurn(float(std::sin(turn * Degree))),
      cosTilt(float(std::cos(tilt * Degree))), sinTilt(float(std::sin(tilt * Degree))) {}

TDirection TViewTurn::operator()(float x, float y, float z) const
{
    const float away = x * sinTurn + y * cosTurn;
    return {x * cosTurn - y * sinTurn, away * cosTilt + z * sinTilt, z * cosTilt - away * sinTilt};
}

uint32_t LitPixel(uint32_t color, TDirection normal)
{
    const float length = std::sqrt(Dot(normal, normal));
    if (!(length > 0 && std::isfinite(length))) return color;
    const auto facing = [&](TDirection towards) { return std::max(Dot(normal, towards) / length, 0.0f); };
    const float light = Ambient + FromViewer * facing({}) + FromLamp * facing(Lamp);
    float gleam = facing(Gleam);
    for (int i = 0; i < 5; i++) gleam *= gleam;           // a narrow spot
    const auto channel = [&](int shift) { return uint32_t(std::min(float(color >> shift & 255) * light + Gloss * gleam, 255.0f)) << shift; };
    return channel(16) | channel(8) | channel(0);
}

uint32_t PixelOfHeight(float part)
{
    constexpr int firstShade = 32;
    constexpr float lowest = 0.6f, highest = 0.88f;      // of the ramp
    const float index = firstShade + std::lerp(lowest, highest, part) * float(std::max(PaletteSize - firstShade, 0));
    return MixPixels(SwapRedBlue(ColorOfIndex(int(index))), SwapRedBlue(ColorOfIndex(int(index) + 1)), int((index - std::floor(index)) * 256));
}

TCanvas LitCells(const TReliefGrid& grid, const TViewTurn& view)
{
    const auto h = grid.header;
    std::array<uint32_t, 256> ramp;
    for (size_t i = 0; i < ramp.size(); i++) ramp[i] = PixelOfHeight(float(i) / 255);
    const uint32_t empty = SwapRedBlue(ColorOfIndex(ColorOfEmptyCells));
    const int lowest = h.RawMin, range = std::max(h.RawMax - h.RawMin, 1);
    const float alongX = h.ZFactor / h.SpacingX, alongY = h.ZFactor / h.SpacingY;

    TCanvas picture(grid.columns(), grid.rows());
    ForEachRow(grid.rows(), [&](int row) {
        for (int column = 0; column < grid.columns(); column++) {
            const auto beside = [&](int rows, int columns) {
                return grid.contains(row + rows, column + columns) ? grid.at(row + rows, column + columns) : EmptyCell;
            };
            const int16_t cell = grid.at(row, column);
            const auto normal = view(-alongX * SlopeAt(beside(0, -1), cell, beside(0, 1)), -alongY * SlopeAt(beside(-1, 0), cell, beside(1, 0)), 1);
            const auto color = ramp[std::clamp((cell - lowest) * 255 / range, 0, 255)];
            picture.Row(row)[column] = IsEmptyCell(cell) ? empty : LitPixel(color, normal);
        }
    });
    return picture;
}
