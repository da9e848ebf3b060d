// The guide curve object: a profile stretched between two curves, with its apex on a third one if there is one.
// The first curve is its contours, the others are its second part.
#include "relief/dialog/selection_vectors.h"
#include "reliefobjects/kernels/cell_fill.h"
#include "reliefobjects/kernels/guide_surface.h"
#include "reliefobjects/kernels/profiles_and_smoothing.h"
#include "reliefobjects/kinds/guide_profile.h"
#include "reliefobjects/object_dialog.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "ui/drawing.h"
#include "ui/help_texts.h"
#include "ui/world_view.h"

namespace {

constexpr int TextProfile = 1951, TextStartsApart = 4241, TextNoProfile = 4243, TextRaster = 4246, TextScaleHeights = 4247;
constexpr int TextPickFirst = 4910, TextPickSecond = 4911, TextPickMiddle = 4912, TextCoarsest = 4913, FinestRaster = 5;
constexpr int ColorOfPool = 9, ColorOfCurves = ColorRed;

// The line that stays at its start carries the height there. Empty: nothing was picked. None: it is no single curve, the user was told.
std::optional<TVectorArray> PickGuideCurve(int prompt)
{
    auto curve = PickMoreVectors(prompt);
    if (curve.empty()) return curve;
    if (std::ranges::count(curve, KindContour, &TVectorRecord::kind) != 1 || (ClassesOfContours(curve) & ~SinglePoints) == 0) {
        ErrorBox(MessageUnsuitable);
        return {};
    }
    if (!SamePoint(curve[0], curve[1])) curve.insert(curve.begin() + 1, curve[0]);
    curve[1].kind = KindLine;
    return curve;
}

std::optional<TGuideCurves> PickGuideCurves(int helpTopic)
{
    if (!RequirePool()) return {};
    DrawVectors(ReadVectorFile(PoolFile), ColorOfPool);
    TPopupWindowRecord note;
    if (GetParam(GeneralBlock).HelpNotesOn) OpenHelpNote(helpTopic, note, true);
    const auto first = PickGuideCurve(TextPickFirst).value_or(TVectorArray());
    const auto second = first.empty() ? first : PickGuideCurve(TextPickSecond).value_or(TVectorArray());
    CloseHelpNote(note);
    const auto middle = second.empty() ? std::nullopt : PickGuideCurve(TextPickMiddle);
    return middle ? std::optional(TGuideCurves{first, second, *middle}) : std::nullopt;
}

// Curves that run against each other make a twisted surface.
bool StartsLieApart(const TGuideCurves& curves)
{
    auto all = curves.first;
    float farthest = 0;
    for (const auto* other : {&curves.second, &curves.middle}) {
        Append(all, *other);
        if (!other->empty()) farthest = std::max(farthest, PointDistance(curves.first.front(), other->front()));
    }
    const auto box = VectorArrayExtents(all);
    return farthest > std::hypot(box.max.x - box.min.x, box.max.y - box.min.y) / 3;
}

void DrawGuideCurve(const TVectorArray& curve, std::string_view label)
{
    constexpr std::string_view scratch = "VekAR2.TMP";
    constexpr int beside = 10, white = 15, width = 9, height = 18;
    if (curve.empty()) return;
    DrawVectors(curve, ColorOfCurves);
    if (WriteVectorFile(scratch, curve)) DrawDirectionArrows(scratch, false);
    const int x = WorldToScreenX(curve.front().x) + beside, y = WorldToScreenY(curve.front().y) - beside - height / 2;
    if (!WorkAreaRegion.Contains(x, y)) return;
    SetPenColor(white);
    DrawTextSized(x, y, label, width, height);
    SetPenColor(ColorBlack);
    DrawTextSized(x + 1, y - 1, label, width, height);
}

struct TGuideCurveObject : TReliefObject {
    TGuideCurveObject() : TReliefObject(ObjectGuideCurves, CombineMax) {}

    int raster = 2;
    float targetHeight = 0, baseHeight = 0;
    int scaleHeights = 1;
    std::string profile;

    void Values(TPropertyValues& line) override
    {
        line.Whole(raster);
        line.Number(targetHeight);
        line.Number(baseHeight);
        line.Whole(scaleHeights);
        line.Byte(combineMode);
        line.File(profile);
    }

    TGuideCurves Curves() const
    {
        auto first = SplitIntoPolylines(contours), others = SplitIntoPolylines(secondPart);
        first.resize(1);
        others.resize(2);
        return {first[0], others[0], others[1]};
    }

    bool Begin() override
    {
        const auto curves = PickGuideCurves(FindReliefObjectKind(kind)->command);
        if (!curves) return false;
        contours = curves->first;
        secondPart = curves->second;
        Append(secondPart, curves->middle);
        if (StartsLieApart(*curves)) InfoBox(GetProgramText(TextStartsApart));
        return true;
    }

    TObjectRow ProfileRow()
    {
        auto row = ObjectRow::Action(TextProfile, "1_VTRSVERLAUF32", [this] { profile = EditGuideCurveProfile(profile); });
        row.profile = &profile;
        row.profileType = ProfileLineOfAnyFile;
        return row;
    }

    TObjectRow RasterRow()
    {
        const auto name = raster >= 0 && raster <= FinestRaster ? GetProgramText(TextCoarsest + raster) : IntToText(raster);
        return ObjectRow::Value(TextRaster, name, "1_VTRRASTERA32", [this] { raster = raster >= 0 && raster < FinestRaster ? raster + 1 : 0; });
    }

    TObjectRows Rows() override
    {
        const bool withMiddle = !Curves().middle.empty();
        if (withMiddle) scaleHeights = 0;
        return {
            ProfileRow(),
            RasterRow(),
            ObjectRow::Switch(TextScaleHeights, "1_VARHOEHE32", scaleHeights).onlyIf(!withMiddle),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::TargetHeight(targetHeight),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        const auto file = ObjectFile(profile);
        if (file.empty()) return Refuse(FileBaseName(profile).empty() ? GetProgramText(TextNoProfile) : FileMissingText(profile));
        if (!SweepGuideCurves(grid, Curves(), ReadProfileFile(file), {raster, scaleHeights == 1, baseHeight})) return false;
        if (targetHeight != 0) ScaleGridToHighest(grid, targetHeight);
        return true;
    }

    void DrawMarks() const override
    {
        const auto curves = Curves();
        DrawGuideCurve(curves.first, "1");
        DrawGuideCurve(curves.second, "2");
        DrawGuideCurve(curves.middle, "Z");
    }

    TObjectSummary Summary() override { return {ListNumbers({targetHeight}) + FileBaseName(profile)}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewGuideCurvesObject() { return std::make_unique<TGuideCurveObject>(); }
