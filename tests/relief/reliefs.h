// Small reliefs for tests, and a screen to show them on.
#pragma once
#include <doctest/doctest.h>

#include <functional>

#include "relief/relief_drawing.h"
#include "relief/relief_grid.h"
#include "services/logged_files.h"
#include "store/screen.h"
#include "ui/main_window.h"
#include "ui/world_view.h"

// Cells of 1 mm, heights in hundredths; rows from the lowest y.
inline TReliefGrid GridOf(int columns, int rows, const std::function<int(int column, int row)>& raw)
{
    auto grid = AllocReliefGrid(InitReliefHeader({.rows = rows, .columns = columns, .zFactor = 0.01f}));
    for (int row = 0; row < rows; row++)
        for (int column = 0; column < columns; column++) grid.at(row, column) = int16_t(raw(column, row));
    UpdateGridRange(grid);
    return grid;
}

inline TReliefGrid Pyramid()                  // 40 x 40 mm, 10 mm high
{
    return GridOf(41, 41, [](int column, int row) { return 50 * (20 - std::max(std::abs(column - 20), std::abs(row - 20))); });
}

struct TReliefScreen : TEmptyDrawing {
    TReliefScreen()
    {
        ErrorCode = 0;
        SoundMode = 3;
        StatusLineWidth = 1000;
        InstallReliefViews();
        DeleteReliefUndoFiles();
    }
    static void setRelief(TReliefGrid grid)
    {
        REQUIRE(SaveWorkGrid(grid, ReliefFileName));
        ZoomToRelief();
    }
    static TReliefGrid relief() { return LoadReliefGridAsWork(ReliefFileName); }
    static int brightnessAt(float x, float y)
    {
        const TPixel pixel = WorldToScreen(x, y);
        return int(DrawingTarget().PixelAt(pixel.x, pixel.y) >> 8 & 255);
    }
};
