#include "relief/relief_drawing.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <vector>

#include "shell/services/drawing_state.h"
#include "shell/services/file_handles.h"
#include "shell/services/logged_files.h"
#include "shell/services/relief_header.h"
#include "ui/drawing.h"
#include "ui/palettes.h"
#include "ui/soft_cursor.h"
#include "ui/world_view.h"

namespace {

using TShownHeight = std::function<int(int height, const TReliefHeader& header)>;

constexpr int HeaderCells = sizeof(TReliefHeader) / sizeof(int16_t);

// The nearest cell for each pixel from the work area's left or bottom edge on; -1 beside the relief.
std::vector<int> CellsOfPixels(int pixels, double viewMin, double scale, double origin, double spacing, int cells)
{
    std::vector<int> found(size_t(std::max(pixels, 0)));
    for (size_t i = 0; i < found.size(); i++) {
        const double cell = std::nearbyint((viewMin + double(i) / scale - origin) / spacing);
        found[i] = cell >= 0 && cell < cells ? int(cell) : -1;
    }
    return found;
}

void DrawRelief(const TShownHeight& shown)
{
    TRecordFile file{ReliefFileName};
    TReliefHeader header;
    if (!FileThere(file.name) || !ResetLogged(file, sizeof(int16_t), ModeRead) || BlockReadLogged(file, &header, HeaderCells) < HeaderCells) return;
    CheckReliefHeader(header);
    const auto columns = CellsOfPixels(WorkRight - WorkLeft, ViewMinX, ScaleX, header.OriginX, header.SpacingX, header.Columns);
    const auto rows = CellsOfPixels(WorkBottom - WorkTop, ViewMinY, ScaleY, header.OriginY, header.SpacingY, header.Rows);
    const auto inRelief = [](int cell) { return cell >= 0; };
    const auto first = std::ranges::find_if(columns, inRelief);
    const auto width = std::find_if_not(first, columns.end(), inRelief) - first;
    if (width == 0) return;

    constexpr uint8_t emptyCell = 35;
    const auto shades = BuildShadeTable(header.RawMax, header.RawMin);
    std::vector<int16_t> cells(header.Columns);
    std::vector<uint8_t> line(size_t(width), emptyCell);
    int rowInFile = -1;
    HideSoftCursor();
    for (int y = 0; y < int(rows.size()); y++) {
        if (rows[size_t(y)] < 0) continue;
        if (const int row = header.Rows - 1 - rows[size_t(y)]; row != rowInFile) {
            rowInFile = row;
            if (!SeekLogged(file, HeaderCells + row * header.Columns) || BlockReadLogged(file, cells.data(), header.Columns) < header.Columns) return;
            for (size_t x = 0; x < line.size(); x++) {
                const int height = cells[size_t(first[ptrdiff_t(x)])];
                line[x] = height < header.RawMin ? emptyCell : shades[size_t(std::min(shown(height, header), int(header.RawMax)) - header.RawMin)];
            }
        }
        DrawGreyImage(WorkLeft + int(first - columns.begin()), WorkBottom - 1 - y, int(width), line);
    }
}

}  // namespace

void DrawReliefRaster()
{
    DrawRelief([](int height, const TReliefHeader&) { return height; });
}

void DrawReliefAtLevel(float level, TReliefLevelMark mark)
{
    DrawRelief([=](int height, const TReliefHeader& header) {
        const double raw = std::clamp(std::nearbyint(double(level) / header.ZFactor), double(header.RawMin), double(header.RawMax));
        if (mark == FlattenAbove) return height >= raw ? int(header.RawMax) : height;
        return height <= raw ? int(header.RawMin) : height;
    });
}
