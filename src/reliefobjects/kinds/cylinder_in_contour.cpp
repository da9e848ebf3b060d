// The cylinder in a contour: a profile runs along a straight axis, and the contours cut it out.
#include "reliefobjects/kernels/cell_fill.h"
#include "reliefobjects/object_axis.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"

namespace {

constexpr int TextAxis = 699, TextAxisMissing = 5052;

struct TCylinderInContourObject : TReliefObject {
    TCylinderInContourObject() : TReliefObject(ObjectCylinderInContour) {}

    std::string profile;
    float baseHeight = 0;
    TObjectAxis axis;

    void Values(TPropertyValues& line) override
    {
        line.File(profile);
        line.Number(baseHeight);
        axis.Values(line);
        line.Byte(combineMode, AnyByteOr4);
    }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::Profile(profile, ProfileLine),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::Value(TextAxis, axis.entered ? "+" : "-", "Linie", [this] { axis.Input(); }),
            ObjectRow::Action(6003, "MarkPos", [this] { axis.PickFromPool(); }),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Check() override
    {
        if (!axis.entered) abandoned = AskYesNo(TextLines({MessageImpossible, TextAxisMissing, QuestionStop}));
        return axis.entered;
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        const auto table = Profile(profile);
        return table && FillInside(grid, contours, [&](double x, double y) -> std::optional<double> {
            const double height = ProfileHeightAt(*table, float(axis.DistanceTo(x, y)));
            if (height <= LeastHeight) return {};
            return height + baseHeight;
        });
    }

    void Moved(const TPlaneMap& map) override { axis.Move(map); }

    void DrawMarks() const override
    {
        axis.Draw();
    }

    TObjectSummary Summary() override { return {FileBaseName(profile)}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewCylinderInContourObject() { return std::make_unique<TCylinderInContourObject>(); }
