#include "relief/facets.h"

#include "ui/progress.h"
#include "ui/widgets/fields.h"

namespace {

class TRotation {
public:
    TRotation(const TVectorRecord& about, const TTurns& turns) : centre(about), xy(turns.xy), yz(turns.yz), xz(turns.xz) {}
    TVectorRecord operator()(const TVectorRecord& point) const
    {
        double x = double(point.x) - centre.x, y = double(point.y) - centre.y, z = double(point.z) - centre.z;
        xy.apply(x, y);
        yz.apply(y, z);
        xz.apply(x, z);
        return {point.kind, float(x + centre.x), float(y + centre.y), float(z + centre.z)};
    }

private:
    struct TTurn {
        explicit TTurn(double angle) : cos(std::cos(angle)), sin(std::sin(angle)) {}
        void apply(double& from, double& towards) const
        {
            const double turned = from * cos - towards * sin;
            towards = from * sin + towards * cos;
            from = turned;
        }
        double cos, sin;
    };
    TVectorRecord centre;
    TTurn xy, yz, xz;
};

}  // namespace

TVectorRecord RotatePoint3D(TVectorRecord point, const TVectorRecord& centre, const TTurns& turns) { return TRotation(centre, turns)(point); }

TVectorArray RotatedPoints3D(TVectorArray points, const TVectorRecord& centre, const TTurns& turns)
{
    std::ranges::transform(points, points.begin(), TRotation(centre, turns));
    return points;
}

void RasterizeFacet(TReliefGrid& grid, const TVectorRecord& a, const TVectorRecord& b, const TVectorRecord& c)
{
    const auto& header = grid.header;
    const double lowest = std::min({+a.y, +b.y, +c.y}), highest = std::max({+a.y, +b.y, +c.y});
    const double slack = 0.001;                            // of a row: an edge that lies on one belongs to it
    const int first = NearestWithin(std::ceil((lowest - header.OriginY) / header.SpacingY - slack), 0, grid.rows());
    const int last = NearestWithin(std::floor((highest - header.OriginY) / header.SpacingY + slack), -1, grid.rows() - 1);
    const TVectorRecord* corners[] = {&a, &b, &c, &a};
    for (int row = first; row <= last; row++) {
        const double y = std::clamp(YOfRow(header, row), lowest, highest);
        THeightSpan span{HUGE_VAL, -HUGE_VAL};
        for (int i = 0; i < 3; i++) {
            const TVectorRecord &p = *corners[i], &q = *corners[i + 1];
            if ((p.y < y && q.y < y) || (p.y > y && q.y > y)) continue;
            const double part = p.y == q.y ? 0 : (y - p.y) / (double(q.y) - p.y);
            const double x = p.x + part * (double(q.x) - p.x), z = p.z + part * (double(q.z) - p.z);
            if (x < span.leftX || (x == span.leftX && z > span.leftZ)) span = {x, span.rightX, z, span.rightZ};
            if (x > span.rightX || (x == span.rightX && z > span.rightZ)) span = {span.leftX, x, span.leftZ, z};
        }
        if (span.leftX <= span.rightX) WriteRowSpanMax(grid, row, span);
    }
}

bool RasterizeFacets(std::span<const TVectorRecord> corners, TReliefGrid& grid, const TVectorRecord& centre, const TTurns& turns, bool progress)
{
    constexpr size_t facetsBetweenLooks = 2000;
    const TRotation turned(centre, turns);
    const size_t facets = corners.size() / 3;
    if (progress) ProgressStartIfOn(int(facets));
    for (size_t i = 0; i < facets; i++) {
        RasterizeFacet(grid, turned(corners[3 * i]), turned(corners[3 * i + 1]), turned(corners[3 * i + 2]));
        if (i % facetsBetweenLooks != 0) continue;
        if (progress) ProgressUpdate(int(i));
        if (EscPressed()) return false;
    }
    return true;
}
