#include "reliefobjects/kernels/band_sections.h"

#include "relief/scan_lines.h"

namespace {

template <class TPut>
bool SectionsOfRows(const TReliefHeader& header, const TVectorArray& outline, const TProfileTable& profile,
                    TSectionShape shape, double base, TPut put)
{
    return ForEachSpanInside(header, outline, [&](const TCellSpan& span) {
        const double half = (span.rightX - span.leftX) / 2, middle = span.leftX + half;
        for (int column = span.first; column <= span.last && half > 0; column++) {
            const double place = std::clamp((XOfColumn(header, column) - middle) / half, -1.0, 1.0);
            put(span.row, column, RawOfHeight(header, (1 - place * (shape.tilt - 1)) * SectionHeight(profile, place, shape.asymmetry) + base));
        }
    });
}

TReliefHeader Transposed(const TReliefHeader& h)
{
    return InitReliefHeader({.rows = h.Columns, .columns = h.Rows, .spacingX = h.SpacingY, .spacingY = h.SpacingX, .zFactor = h.ZFactor,
                             .originX = h.OriginY, .originY = h.OriginX, .zOffset = h.ZOffset});
}

}  // namespace

double SectionHeight(const TProfileTable& profile, double place, double asymmetry)
{
    const double peak = std::clamp(asymmetry, -0.999, 0.999);
    const double share = place <= peak ? (1 + place) / (1 + peak) : (1 - place) / (1 - peak);
    return ProfileHeightAt(profile, float(share * profile.length));
}

bool FillBandCrossSections(TReliefGrid& grid, std::span<const TVectorRecord> contours, const TProfileTable& profile, const TBandSections& how)
{
    if (!(profile.length > 0)) return true;
    TVectorArray outline(contours.begin(), contours.end());
    UnmarkLineRecords(outline);
    const auto raise = [&](int row, int column, int16_t raw) { grid.at(row, column) = std::max(grid.at(row, column), raw); };
    if (how.direction != SectionsAlongColumns && !SectionsOfRows(grid.header, outline, profile, how.alongX, how.baseHeight, raise)) return false;
    if (how.direction == SectionsAlongRows) return true;

    for (auto& r : outline) r = {r.kind, r.y, r.x, r.z};
    return SectionsOfRows(Transposed(grid.header), outline, profile, how.alongY, how.baseHeight, [&](int column, int row, int16_t raw) {
        auto& cell = grid.at(row, column);
        if (how.direction == SectionsAlongColumns) raise(row, column, raw);
        else if (cell >= 0) cell = CellOfRaw(std::sqrt(std::max(double(raw), 0.0) * cell));
    });
}
