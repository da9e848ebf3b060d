// The 3-D line: a profile runs along paths whose points have heights, which raise it or scale it.
#include <algorithm>

#include "relief/dialog/point_markers.h"
#include "reliefobjects/kernels/band_sweep.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "vectorops/line_input_settings.h"

namespace {

enum TLine3DVariant { VariantRaise = 1, VariantScale = 2 };        // with any other the profile stands on the path
constexpr int TextRaise = 5050, TextScale = 5051, TextVariant = 5055;

struct TLine3DObject : TReliefObject {
    TLine3DObject() : TReliefObject(ObjectLine3D, CombineSubtract) {}

    std::string profile;
    float startHeight = 1, endHeight = 1;     // what the dialog gives the paths
    int roundEnds = 1;
    int variant = VariantRaise;

    void Values(TPropertyValues& line) override
    {
        line.File(profile, "leer");
        line.Number(startHeight);
        line.Number(endHeight);
        line.Byte(roundEnds);
        line.Byte(combineMode);
        line.Whole(variant, VariantRaise);
    }

    bool Begin() override
    {
        const auto last = GetParam(LineInputBlock);
        startHeight = last.RampStart;
        endHeight = last.RampEnd;
        return true;
    }

    bool Store() override
    {
        auto last = GetParam(LineInputBlock);
        last.RampStart = startHeight;
        last.RampEnd = endHeight;
        PutParam(LineInputBlock, last);
        return TReliefObject::Store();
    }

    TObjectRow VariantRow()
    {
        const std::vector<TRowChoice> variants{{VariantRaise, TextRaise, "1_LIN3DANH32"}, {VariantScale, TextScale, "1_LIN3DSKAL32"}};
        const auto found = std::ranges::find(variants, variant, &TRowChoice::value);
        const auto now = found == variants.end() ? TRowChoice{variant, "2D", "1_VTRGRUNDH32"} : *found;
        return ObjectRow::Value("3D", now.name.str(), now.icon, [this, variants] {
            variant = ChooseFromPanel(GetProgramText(TextVariant), variant, variants).value_or(variant);
        });
    }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::Profile(profile, ProfileLine),
            ObjectRow::RoundEnds(roundEnds),
            ObjectRow::Height("Z0", "1_LIN3DZ032", startHeight),
            ObjectRow::Height("Z1", "1_LIN3DZ132", endHeight),
            VariantRow(),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Check() override
    {
        DropHeights(contours);
        contours = WithHeights(contours, startHeight, endHeight);
        return true;
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        const auto table = Profile(profile);
        if (!table) return false;
        const bool standsOnPath = variant != VariantRaise && variant != VariantScale;
        const float lift = standsOnPath ? ProfileMaximum(*table) : 0;
        auto strokes = StrokesOfPaths(WithHeights(contours, startHeight, endHeight), roundEnds == 1);
        for (auto& stroke : strokes) {
            stroke.from.z += lift;
            stroke.to.z += lift;
        }
        return SweepStrokes(grid, {.profile = *table, .subtract = true, .valley = false, .scaled = variant == VariantScale}, strokes);
    }

    void DrawMarks() const override
    {
        for (const auto& path : SplitIntoPolylines(contours)) {
            DrawPathPointMarker(path.front());
            DrawPathPointMarker(path.back());
        }
    }

    TObjectSummary Summary() override { return {ListNumbers({startHeight}) + MenuText()}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewLine3DObject() { return std::make_unique<TLine3DObject>(); }
