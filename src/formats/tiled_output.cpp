#include "formats/tiled_output.h"

#include <algorithm>
#include <cmath>

#include "formats/import_export.h"
#include "post/output_files.h"
#include "post/writer.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/clipping.h"
#include "store/elements.h"
#include "store/export_settings.h"
#include "store/extents.h"
#include "store/selection.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/live_form.h"
#include "ui/work_area.h"
#include "ui/world_view.h"
#include "vectorops/layout_files.h"

namespace {

constexpr float SmallestTile = 10, LargestTile = 9999.999f;

bool BeginsAtLeft(const TExportSettings& settings) { return settings.StartCorner % 2 == 1; }
bool BeginsAtBottom(const TExportSettings& settings) { return settings.StartCorner > 2; }

// The lower or left edges of the tiles along one side of the plate.
std::vector<float> TileEdges(float from, float to, float size, float overlap, bool ascending)
{
    constexpr float roundingError = 0.001f, most = 1000;
    const float step = size - overlap;
    std::vector<float> edges(size_t(std::clamp(std::ceil((to - from - overlap - roundingError) / step), 1.0f, most)));
    for (size_t i = 0; i < edges.size(); i++) edges[i] = ascending ? from + float(i) * step : to - size - float(i) * step;
    return edges;
}

TExportSettings WithinLimits(TExportSettings settings)
{
    settings.TileWidth = std::clamp(+settings.TileWidth, SmallestTile, LargestTile);
    settings.TileHeight = std::clamp(+settings.TileHeight, SmallestTile, LargestTile);
    settings.OverlapX = std::clamp(+settings.OverlapX, 0.0f, settings.TileWidth / 2);
    settings.OverlapY = std::clamp(+settings.OverlapY, 0.0f, settings.TileHeight / 2);
    settings.StartCorner = std::clamp<uint8_t>(settings.StartCorner, 1, 4);
    return settings;
}

// --- the preview ---------------------------------------------------------------------------------

void HatchStrip(const TExtentsRecord& strip, bool upright)
{
    constexpr float pixelsApart = 3;
    const float from = upright ? strip.min.x : strip.min.y, across = upright ? WidthOf(strip) : HeightOf(strip);
    const int lines = int(std::min(across * ScaleX, float(ScreenMaxX)) / pixelsApart);
    for (int i = 1; i < lines; i++) {
        const float at = from + across * float(i) / float(lines);
        WorldMoveTo(upright ? at : strip.min.x, upright ? strip.min.y : at);
        WorldLineTo(upright ? at : strip.max.x, upright ? strip.max.y : at);
    }
}

// The strips that a tile shares with the next one of its row and with the next row.
void HatchOverlaps(const TExtentsRecord& tile, const TExportSettings& settings)
{
    auto side = tile, end = tile;
    if (BeginsAtLeft(settings)) side.min.x = tile.max.x - settings.OverlapX;
    else side.max.x = tile.min.x + settings.OverlapX;
    if (BeginsAtBottom(settings)) end.min.y = tile.max.y - settings.OverlapY;
    else end.max.y = tile.min.y + settings.OverlapY;
    if (tile.min.x >= PlateExtents.min.x && tile.max.x <= PlateExtents.max.x) HatchStrip(side, true);
    if (tile.min.y >= PlateExtents.min.y && tile.max.y <= PlateExtents.max.y) HatchStrip(end, false);
}

void CrossOut(const TExtentsRecord& tile)
{
    constexpr int doneColor = ColorRed;
    const auto [min, max] = tile;
    DrawVectors({{KindContour, min.x, min.y}, {KindPoint, max.x, max.y}, {KindContour, min.x, max.y}, {KindPoint, max.x, min.y}}, doneColor);
}

void DrawTiles(const TVectorArray& drawing, const TExportSettings& settings, size_t done)
{
    constexpr int overlapColor = 2, tileColor = 4;
    HideSoftCursor();
    ZoomToExtents(ViewBesideLiveForm(PlateExtents));
    FillPlateRect();
    DrawVectors(drawing, CurrentLayerColor());
    SetDrawMode(CopyMode, ColorBlack);
    DrawWorldRect(PlateExtents);
    const auto tiles = TilesOfPlate(PlateExtents, settings);
    for (size_t i = 0; i < tiles.size(); i++) {
        const auto min = tiles[i].min;
        SetDrawMode(CopyMode, overlapColor);
        HatchOverlaps(tiles[i], settings);
        SetDrawMode(CopyMode, tileColor);
        DrawWorldRect(tiles[i]);
        const float room = 20 / ScaleX;       // the corner of a last tile may lie beside the plate, and out of sight
        const float x = std::max(min.x + settings.OverlapX, PlateExtents.min.x + room), y = std::max(min.y + settings.OverlapY, PlateExtents.min.y + room);
        DrawPointLabel(std::to_string(i + 1), ColorBlack, x, y);
        if (i < done) CrossOut(tiles[i]);
    }
}

// --- the dialog and the output -------------------------------------------------------------------

bool TileOutputDialog(TExportSettings& settings, const TVectorArray& drawing)
{
    using T = TExportSettings;
    const auto number = [&](int caption, float T::* field, float min, float max) {
        return Live::Number(caption, FieldOf(settings, field), min, max, [&settings, field](float value) {
            SetFieldOf(settings, field, value);
            settings = WithinLimits(settings);
        });
    };
    const auto fields = [&] {
        return std::vector{
            Live::Shown(1158, RealToText(3, 3, WidthOf(PlateExtents))),
            Live::Shown(1159, RealToText(3, 3, HeightOf(PlateExtents))),
            number(1160, &T::TileWidth, SmallestTile, LargestTile).InNewGroup(),
            number(1161, &T::TileHeight, SmallestTile, LargestTile),
            number(1162, &T::OverlapX, 0, settings.TileWidth / 2),
            number(1163, &T::OverlapY, 0, settings.TileHeight / 2),
            Live::Buttons(4502, {"KachelEcke1", "KachelEcke2", "KachelEcke3", "KachelEcke4"}, settings.StartCorner - 1,
                          [&](int corner) { settings.StartCorner = uint8_t(corner + 1); }).InNewGroup(),
        };
    };
    const auto preview = [&] { DrawTiles(drawing, settings, 0); };
    preview();
    return RunLiveForm({.Title = GetProgramText(1157), .Fields = fields, .First = 2, .Redraw = preview});
}

TVectorRecord CornerOf(const TExtentsRecord& tile)
{
    return {KindPoint, std::max(+tile.min.x, +PlateExtents.min.x), std::max(+tile.min.y, +PlateExtents.min.y)};
}

// False: the user ends the output.
bool AskForTile(size_t number, const TExtentsRecord& tile)
{
    constexpr int textCorner = 6953;      // its program keeps the plate's coordinates, and the machine may be too small for them
    const auto at = CornerOf(tile);
    const auto corner = GetProgramText(textCorner) + " X " + RealToText(0, 3, at.x) + " Y " + RealToText(0, 3, at.y);
    while (!AskYesNoTwoLines(GetProgramText(1164) + std::to_string(number) + ", " + corner, GetProgramText(1165)))
        if (AskYesNoText(QuestionStop)) return false;
    return true;
}

// Beyond the edge of the plate run the paths that cut a part out along it.
TExtentsRecord WithPathsBeyondPlate(TExtentsRecord tile, const TExtentsRecord& all)
{
    constexpr float slack = 0.01f;
    auto& [low, high] = tile;
    if (low.x < PlateExtents.min.x + slack) low.x = std::min(+low.x, +all.min.x);
    if (low.y < PlateExtents.min.y + slack) low.y = std::min(+low.y, +all.min.y);
    if (high.x > PlateExtents.max.x - slack) high.x = std::max(+high.x, +all.max.x);
    if (high.y > PlateExtents.max.y - slack) high.y = std::max(+high.y, +all.max.y);
    return tile;
}

bool ExportTile(size_t number, const TExtentsRecord& tile)
{
    const TWorkGoingOut work("tile " + std::to_string(number));
    const auto corner = CornerOf(tile);
    MachineZeroX = corner.x - PlateExtents.min.x, MachineZeroY = corner.y - PlateExtents.min.y;
    const bool written = ExportCollected();
    MachineZeroX = MachineZeroY = 0;
    return written;
}

}  // namespace

std::vector<TExtentsRecord> TilesOfPlate(const TExtentsRecord& plate, const TExportSettings& chosen)
{
    const auto settings = WithinLimits(chosen);
    const float width = settings.TileWidth, height = settings.TileHeight;
    std::vector<TExtentsRecord> tiles;
    for (const float y : TileEdges(plate.min.y, plate.max.y, height, settings.OverlapY, BeginsAtBottom(settings)))
        for (const float x : TileEdges(plate.min.x, plate.max.x, width, settings.OverlapX, BeginsAtLeft(settings)))
            tiles.push_back({{KindBoxMin, x, y}, {KindBoxMax, x + width, y + height}});
    return tiles;
}

void TileOutputCommand()
{
    if (!ReturnSelectionToLayer()) return;
    const auto layers = ChooseOutputLayers(OutputPaths);
    if (layers.empty()) return;
    const TOutputScreen screen;
    if (!WriteLayersForExport(SelectionFile, layers, true)) return;
    const auto drawing = ReadVectorFile(SelectionFile);
    auto settings = WithinLimits(GetParam(ExportSettingsBlock));
    const bool accepted = TileOutputDialog(settings, drawing);
    PutParam(ExportSettingsBlock, settings);
    if (!accepted) return;

    const auto tiles = TilesOfPlate(PlateExtents, settings);
    for (size_t i = 0; i < tiles.size() && ErrorCode <= ErrorAborted; i++) {
        const auto piece = ClipVectors(drawing, WithPathsBeyondPlate(tiles[i], VectorArrayExtents(drawing)));
        if (std::ranges::none_of(piece, DrawsLine)) continue;
        do {
            DrawTiles(drawing, settings, i);
            if (!AskForTile(i + 1, tiles[i]) || !WriteVectorFile(SelectionFile, piece)) return;
            ErrorCode = 0;
        } while (!ExportTile(i + 1, tiles[i]) && ErrorCode <= ErrorAborted);       // a tile that stayed here is asked for again
    }
}
