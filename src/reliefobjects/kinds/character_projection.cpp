// The character projection: a profile runs along its paths on top of the relief below. It stands on the relief under the path,
// not under each cell, so strokes follow a curved surface and keep their shape.
#include "relief/heights_and_boxes.h"
#include "reliefobjects/kernels/band_sweep.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/quiet_files.h"
#include "store/plane_geometry.h"

namespace {

double GroundAt(const TReliefGrid& below, double x, double y) { return GridHeightAt(below, x, y) - below.header.ZOffset; }

struct TBandPiece {
    TStrokeFrame stroke;
    // Where the path hardly turns, only the wedge of a disc between these two counts. A whole disc would stick out of a slope.
    std::optional<std::pair<TStrokeFrame, TStrokeFrame>> between = {};

    bool covers(double x, double y) const
    {
        constexpr double overlap = 1e-4;
        return !between || (between->first.along(x, y) > between->first.length - overlap && between->second.along(x, y) < overlap);
    }
};

void AddPieces(std::vector<TBandPiece>& pieces, TVectorArray path)
{
    const float threshold = CornerThreshold(2);
    path.erase(std::unique(path.begin(), path.end(), SamePoint), path.end());
    const auto strokeTo = [&](size_t end) { return TStrokeFrame({path[end - 1], path[end]}); };
    for (size_t i = 0; i < path.size(); i++) {
        if (i > 0) pieces.push_back({strokeTo(i)});
        pieces.push_back({TStrokeFrame({path[i], path[i]})});
        const bool smooth = i > 0 && i + 1 < path.size() && !IsCorner(path[i - 1], path[i], path[i + 1], threshold);
        if (smooth) pieces.back().between.emplace(strokeTo(i), strokeTo(i + 1));
    }
}

struct TCharacterProjectionObject : TReliefObject {
    TCharacterProjectionObject() : TReliefObject(ObjectCharacterProjection, CombineMax) {}

    std::string profile;
    int reserved = 1;
    float baseHeight = 0;
    int filled = 0;

    void Values(TPropertyValues& line) override
    {
        line.File(profile, "leer");
        line.Byte(reserved);
        line.Byte(combineMode);
        line.Number(baseHeight);
        line.Byte(filled);
    }

    bool Reopen() override
    {
        combineMode = CombineMax;             // its heights hold those of the relief already
        return true;
    }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::Profile(profile, ProfileLine),
            ObjectRow::Switch(2221, filled == 1 ? "FuellenJA" : "FuellenNein", filled),
            ObjectRow::BaseHeight(baseHeight),
        };
    }

    bool Fill(TReliefGrid& grid, const TReliefGrid& below, double height) const
    {
        TVectorArray outline;
        for (const auto& path : SplitIntoPolylines(contours))
            if (SamePoint(path.front(), path.back())) Append(outline, path);
        DropHeights(outline);
        return FillInside(grid, outline, [&](double x, double y) { return GroundAt(below, x, y) + height; });
    }

    bool Project(TReliefGrid& grid, const TReliefGrid& below, const TProfileTable& table) const
    {
        std::vector<TBandPiece> pieces;
        for (auto& path : SplitIntoPolylines(contours)) AddPieces(pieces, std::move(path));
        const auto header = grid.header;
        const auto rowsOf = [&](size_t i) { return pieces[i].stroke.rows(header, table.length); };
        return DrawShapes(header, pieces.size(), rowsOf, [&](size_t i, TRowRange rows) {
            const auto& stroke = pieces[i].stroke;
            for (int row = rows.bottom; row <= rows.top; row++) {
                const auto columns = stroke.columns(header, row, table.length);
                for (int column = columns.first; column <= columns.last; column++) {
                    const double x = XOfColumn(header, column), y = YOfRow(header, row);
                    if (!pieces[i].covers(x, y)) continue;
                    const double along = std::clamp(stroke.along(x, y), 0.0, stroke.length);
                    const double footX = stroke.x + along * stroke.directionX, footY = stroke.y + along * stroke.directionY;
                    const double height = InterpolatedProfileHeight(table, std::hypot(x - footX, y - footY));
                    RaiseCell(header, grid.at(row, column), GroundAt(below, footX, footY) + height + baseHeight);
                }
            }
        });
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid& below) override
    {
        const auto table = Profile(profile);
        if (!table) return false;
        if (!(table->length > 0)) return true;
        return (filled != 1 || Fill(grid, below, ProfileMaximum(*table) + baseHeight)) && Project(grid, below, *table);
    }

    TDependence Dependence() const override { return OnReliefBelow; }
    TObjectSummary Summary() override { return {FileBaseName(profile)}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewCharacterProjectionObject() { return std::make_unique<TCharacterProjectionObject>(); }
