// The line gradient: a ridge along one straight line, whose cross-section changes from one profile at its start to another at its end.
#include <cmath>

#include "relief/dialog/point_markers.h"
#include "reliefobjects/kernels/band_sweep.h"
#include "reliefobjects/kinds/last_values.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "store/plane_geometry.h"

namespace {

std::string IfStillThere(std::string_view file) { return std::string(!file.empty() && FileThere(file) ? file : ""); }

struct TLineGradientObject : TReliefObject {
    TLineGradientObject() : TReliefObject(ObjectLineGradient) {}

    std::string startProfile, endProfile;
    float baseHeight = 0;

    void Values(TPropertyValues& line) override
    {
        line.File(startProfile);
        line.File(endProfile);
        line.Number(baseHeight);
        line.Byte(combineMode, AnyByteOr4);
    }

    bool Suits() const override { return contours.size() == 2 && !SamePoint(contours[0], contours[1]); }      // one line

    bool Begin() override
    {
        const auto last = GetParam(LineGradientBlock);
        baseHeight = last.BaseHeight;
        startProfile = IfStillThere(last.StartProfile);
        endProfile = IfStillThere(last.EndProfile);
        combineMode = last.CombineMode & ~CombineInactive;
        return true;
    }

    bool Store() override
    {
        PutParam(LineGradientBlock, TLineGradientValues{baseHeight, {ObjectFile(startProfile)}, {ObjectFile(endProfile)}, uint8_t(combineMode)});
        return TReliefObject::Store();
    }

    static TObjectRow ProfileRow(const std::string& end, std::string& file)
    {
        return ObjectRow::Profile(file, ProfileLine, GetProgramText(1951) + ' ' + end + ':' + FileBaseName(file));
    }

    TObjectRows Rows() override
    {
        return {ProfileRow("1", startProfile), ProfileRow("2", endProfile), ObjectRow::BaseHeight(baseHeight), ObjectRow::CombineMode(combineMode)};
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        if (!Suits()) return Refuse(GetProgramText(MessageUnsuitable));
        const auto first = Profile(startProfile), last = Profile(endProfile);
        if (!first || !last) return false;
        const TStrokeFrame line({contours[0], contours[1]});
        const double reach = std::max(first->length, last->length);
        return DrawShapes(grid.header, 1, [&](size_t) { return line.rows(grid.header, reach); }, [&](size_t, TRowRange rows) {
            for (int row = rows.bottom; row <= rows.top; row++) {
                const auto columns = line.columns(grid.header, row, reach);
                for (int column = columns.first; column <= columns.last; column++) {
                    const double x = XOfColumn(grid.header, column), y = YOfRow(grid.header, row), part = line.along(x, y) / line.length;
                    const double halfWidth = std::lerp(double(first->length), double(last->length), part), aside = std::abs(line.toLeft(x, y));
                    if (halfWidth <= 0 || aside > halfWidth) continue;
                    const auto heightOf = [&](const TProfileTable& table) { return double(ProfileHeightAt(table, float(aside / halfWidth * table.length))); };
                    RaiseCell(grid.header, grid.at(row, column), std::lerp(heightOf(*first), heightOf(*last), part) + baseHeight);
                }
            }
        });
    }

    void DrawMarks() const override
    {
        DrawPathPointMarker(contours.front());
        DrawPathPointMarker(contours.back());
    }

    TObjectSummary Summary() override { return {FileBaseName(startProfile)}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewLineGradientObject() { return std::make_unique<TLineGradientObject>(); }
