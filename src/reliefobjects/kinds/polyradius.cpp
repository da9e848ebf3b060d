// The polyradius: a turned body that lies along one straight line. Its profile gives the radius at each place of that line.
#include <algorithm>
#include <cmath>

#include "reliefobjects/kernels/band_sweep.h"
#include "reliefobjects/kernels/profiles_and_smoothing.h"
#include "reliefobjects/kinds/last_values.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "ui/vector_painter.h"

namespace {

constexpr int TextNeedsOneLine = 5054;

struct TRadius { double position, radius; };

std::vector<TRadius> RadiiOf(const TVectorArray& profile)
{
    std::vector<TRadius> radii;
    for (const auto& point : PlainContours(profile)) {
        const double position = radii.empty() ? point.x : std::max<double>(point.x, radii.back().position);
        radii.push_back({position, std::max<double>(point.y, 0)});
    }
    return radii;
}

double RadiusAtPosition(const std::vector<TRadius>& radii, double position)
{
    constexpr double onTheEnd = 1e-4;
    const auto to = std::ranges::lower_bound(radii, position - onTheEnd, {}, &TRadius::position);
    if (to == radii.end()) return 0;
    if (to == radii.begin()) return to->radius;
    const auto from = std::prev(to);
    return std::lerp(from->radius, to->radius, std::min((position - from->position) / (to->position - from->position), 1.0));
}

// Beside the body, as far as its largest radius, the cells are 0.
bool RaiseTurnedBody(TReliefGrid& grid, const TStrokeFrame& axis, const std::vector<TRadius>& radii, double baseHeight)
{
    const auto header = grid.header;
    const double reach = radii.empty() ? 0 : std::ranges::max(radii, {}, &TRadius::radius).radius;
    return DrawShapes(header, 1, [&](size_t) { return axis.rows(header, reach); }, [&](size_t, TRowRange rows) {
        for (int row = rows.bottom; row <= rows.top; row++) {
            const auto columns = axis.columns(header, row, reach);
            for (int column = columns.first; column <= columns.last; column++) {
                const double x = XOfColumn(header, column), y = YOfRow(header, row);
                const double radius = RadiusAtPosition(radii, axis.along(x, y)), aside = std::abs(axis.toLeft(x, y));
                RaiseCell(header, grid.at(row, column), aside < radius ? std::sqrt(radius * radius - aside * aside) + baseHeight : 0);
            }
        }
    });
}

struct TPolyradiusObject : TReliefObject {
    TPolyradiusObject() : TReliefObject(ObjectPolyradius) {}

    std::string profile;
    float baseHeight = 0, targetHeight = 0;

    void Values(TPropertyValues& line) override
    {
        line.File(profile);
        line.Number(baseHeight);
        line.Byte(combineMode);
        line.Number(targetHeight);
    }

    bool Suits() const override { return contours.size() == 2 && !SamePoint(contours[0], contours[1]); }      // one line

    bool Begin() override
    {
        const auto last = GetParam(PolyradiusBlock);
        if (!last.profile.empty() && FileThere(last.profile)) profile = last.profile.str();
        baseHeight = last.baseHeight;
        combineMode = last.combineMode & ~CombineInactive;
        return true;
    }

    bool Store() override
    {
        PutParam(PolyradiusBlock, TPolyradiusSettings{baseHeight, ObjectFile(profile), uint8_t(combineMode)});
        return TReliefObject::Store();
    }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::Profile(profile, ProfileMirror),
            ObjectRow::TargetHeight(targetHeight),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        if (!Suits()) return Refuse(GetProgramText(TextNeedsOneLine));
        if (!Profile(profile)) return false;
        const TStrokeFrame axis({contours[0], contours[1]});
        if (!RaiseTurnedBody(grid, axis, RadiiOf(ReadProfileFile(ObjectFile(profile))), baseHeight)) return false;
        if (targetHeight > 0.009f) ScaleGridToHighest(grid, targetHeight);
        return true;
    }

    void DrawMarks() const override
    {
        for (const auto& end : contours) DrawPathStartMarker(end);
    }

    TObjectSummary Summary() override { return {MenuText()}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewPolyradiusObject() { return std::make_unique<TPolyradiusObject>(); }
