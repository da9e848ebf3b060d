// The border plane: a level surface inside its contours or around them, with a profile along their edges if wanted.
#include "relief/scan_lines.h"
#include "reliefobjects/kernels/band_sweep.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"

namespace {

constexpr int TextHeight = 1954, TextWithEdge = 1956, TextWithoutEdge = 1957;

bool FillContourPlane(TReliefGrid& grid, TVectorArray outline, float height, bool around)
{
    auto box = PointListBox(outline);
    if (around) AppendFrameRectangle(outline, box, grid.header);
    return FillInside(grid, outline, [height](double, double) { return height; });
}

struct TBorderPlaneObject : TReliefObject {
    TBorderPlaneObject() : TReliefObject(ObjectBorderPlane) {}

    std::string profile;
    float height = 1;
    int withEdge = 0, around = 0;

    void Values(TPropertyValues& line) override
    {
        line.File(profile);
        line.Number(height);
        line.Byte(withEdge, ByteOr4);
        line.Byte(combineMode, ByteOr4);
        line.Byte(around);
    }

    TObjectRow HeightRow()
    {
        constexpr int inputRow = 12;
        return ObjectRow::Value(TextHeight, RealToText(0, 3, height), "RelFlHoehe", [this] {
            InputHeightOrPick(inputRow, GetProgramText(TextHeight), height, MinOfSettingsPair(), 0);
        });
    }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::Profile(profile, ProfileLine),
            HeightRow(),
            ObjectRow::Action(withEdge == 1 ? TextWithEdge : TextWithoutEdge, "RelRand", [this] { withEdge = withEdge != 1; }),
            ObjectRow::Surround(around),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        if (!FillContourPlane(grid, contours, height, around == 1)) return false;
        const bool wantsEdge = withEdge == 1 && !FileBaseName(profile).empty();
        const auto edge = wantsEdge ? Profile(profile) : std::nullopt;         // a missing one is named, and the plane stays
        return !edge || SweepPolylines(grid, {.profile = *edge}, contours);
    }

    TObjectSummary Summary() override { return {ListNumbers({height}) + FileBaseName(profile)}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewBorderPlaneObject() { return std::make_unique<TBorderPlaneObject>(); }
