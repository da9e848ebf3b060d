// The contour gradient: its contours are offset again and again, and each offset lies at the height that a profile has at its distance.
#include <algorithm>
#include <cmath>

#include "paths/offset_curves.h"
#include "paths/offset_engine.h"
#include "paths/orientation.h"
#include "relief/gap_filling.h"
#include "reliefobjects/kernels/cell_fill.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "store/contour_preparation.h"
#include "store/plane_geometry.h"
#include "ui/widgets/fields.h"

namespace {

constexpr int StoppedByUser = 1, LongestGap = 3;
constexpr float SharpUpTo = Radians(170), RoundedFrom = Radians(10);

// Offsets lie on the right: outside of contours that are oriented, inside of reversed ones.
TVectorArray PrepareGradientContours(const TVectorArray& contours, bool outward)
{
    const auto oriented = OrientedContours(PrepareContours(contours, {.tolerance = 0.0001f, .scaleMode = ScaleBy50}));
    return PlainContours(outward ? oriented : ReversedContours(oriented));
}

void TraceOffsetContours(TReliefGrid& grid, const TVectorArray& offsets, double height)
{
    constexpr int mostSteps = 1 << 20;
    const auto header = grid.header;
    for (size_t i = 1; i < offsets.size(); i++) {
        if (offsets[i].kind != KindPoint) continue;
        const auto &from = offsets[i - 1], &to = offsets[i];
        const double column = (from.x - header.OriginX) / header.SpacingX, row = (from.y - header.OriginY) / header.SpacingY;
        const double across = (to.x - from.x) / header.SpacingX, up = (to.y - from.y) / header.SpacingY;
        const int steps = NearestWithin(std::max(std::abs(across), std::abs(up)) + 1, 1, mostSteps);
        for (int step = 0; step <= steps; step++) {
            const int c = NearestWithin(column + across * step / steps, -1, grid.columns()), r = NearestWithin(row + up * step / steps, -1, grid.rows());
            if (grid.contains(r, c)) RaiseCell(header, grid.at(r, c), height);
        }
    }
}

float FarthestCell(const TReliefHeader& h, const TVectorRecord& from)
{
    return float(std::hypot(std::max(from.x - XOfColumn(h, 0), XOfColumn(h, h.Columns) - from.x), std::max(from.y - YOfRow(h, 0), YOfRow(h, h.Rows) - from.y)));
}

struct TContourGradientObject : TReliefObject {
    TContourGradientObject() : TReliefObject(ObjectContourGradient) {}

    std::string profile;
    int sharp = 1, outward = 0;               // as most ornaments want it
    float baseHeight = 0;

    void Values(TPropertyValues& line) override
    {
        line.File(profile, "leer");
        line.Byte(sharp);
        line.Byte(outward);
        line.Byte(combineMode);
        line.Number(baseHeight);
    }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::Profile(profile, ProfileLine),
            ObjectRow::Action(sharp ? 1728 : 1727, sharp ? "FrKorrScharf" : "FrKorrRund", [this] { sharp = !sharp; }),
            ObjectRow::Action(outward ? 1725 : 1726, outward ? "FrKorr2D" : "FrKorrInnen", [this] { outward = !outward; }),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Check() override                     // they are stored as they run
    {
        if (auto prepared = PrepareGradientContours(contours, outward != 0); !prepared.empty()) contours = std::move(prepared);
        return true;
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        const auto table = Profile(profile);
        if (!table) return false;
        const float step = std::min(+grid.header.SpacingX, +grid.header.SpacingY) / 2;
        const float reach = std::min(table->length, FarthestCell(grid.header, contours.front()));
        if (step < 0.0001f || !(reach > 0)) return true;

        const TOffsetSettings settings{.side = OffsetRight, .limit = reach + step, .roundingAngle = sharp ? SharpUpTo : RoundedFrom};
        const auto offsets = PrepareOffsets(PrepareGradientContours(contours, outward != 0), settings);
        if (!offsets) {
            if (ErrorCode == StoppedByUser) return false;
            ErrorCode = 0;
            return Refuse(GetProgramText(MessageUnsuitable));
        }
        const auto progress = StartPercentProgress(0, reach);
        for (double distance = step / 4; distance <= reach; distance += step) {
            const auto curves = OffsetCurves(offsets->cells, distance);
            if (curves.closed.empty() && curves.open == 0) break;          // the inside is full
            TraceOffsetContours(grid, RecordsOfCurves(curves.closed, OffsetRight), ProfileHeightAt(*table, float(distance)) + baseHeight);
            StepPercentProgress(progress, distance);
            if (EscPressed()) return false;
        }
        FillReliefGridGaps(grid, LongestGap);
        return true;
    }

    TObjectSummary Summary() override { return {FileBaseName(profile)}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewContourGradientObject() { return std::make_unique<TContourGradientObject>(); }
