#include "formats/profile_depths.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <utility>

#include "formats/format_text.h"
#include "formats/outline_tree.h"
#include "paths/hatch_fill.h"
#include "paths/stamp_layers.h"
#include "relief/relief_results.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/tool_table.h"
#include "ui/progress.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/choice_field.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "vectorops/profiles/section_profiles.h"

namespace {

constexpr float ShortestStep = 0.01f;
constexpr float FlatProfile = 0.001f;         // as low as one can end

// --- the depth at a place ------------------------------------------------------------------------

using TDepthAt = std::function<float(float x, float y)>;

TDepthAt DepthByNearestPoint(const TOutlineTree& outline, const TProfileTable& profile)
{
    return [&](float x, float y) {
        const auto distance = [](float itself, float) { return itself; };
        return ProfileHeightAt(profile, outline.least(x, y, profile.length, distance, distance));
    };
}

float ShrunkHeight(const TProfileTable& profile, float distance, float weight)
{
    if (!(profile.length * weight > distance)) return profile.endHeight;
    return ProfileHeightAt(profile, distance / weight) * weight + (1 - weight) * profile.endHeight;
}

TProfileTable LeastFromHereOn(TProfileTable profile)
{
    const auto lesser = [](float a, float b) { return std::min(a, b); };
    std::inclusive_scan(profile.samples.rbegin(), profile.samples.rend(), profile.samples.rbegin(), lesser, profile.endHeight);
    return profile;
}

TDepthAt DepthByWeightedPoints(const TOutlineTree& outline, const TProfileTable& profile)
{
    return [&, floor = LeastFromHereOn(profile)](float x, float y) {
        return outline.least(x, y, profile.endHeight,
                             [&](float distance, float weight) { return ShrunkHeight(profile, distance, weight); },
                             [&](float distance, float weight) { return ShrunkHeight(floor, distance, weight); });
    };
}

// --- paths ---------------------------------------------------------------------------------------

// Adds a line with the depths of the profile under it. Of a stretch at one depth only the ends are kept.
void AddLineWithDepths(TVectorArray& out, TPlanePoint from, TPlanePoint to, double step, const TDepthAt& depthAt)
{
    constexpr float sameDepth = 0.0005f;
    constexpr int mostPoints = 1'000'000;
    const auto line = to - from;
    if (line.x == 0 && line.y == 0) return;
    const int count = RoundedWithin(std::trunc(std::max(std::abs(line.x), std::abs(line.y)) / step), 0, mostPoints) + 1;
    bool level = false;                       // the last record ends such a stretch
    for (int i = 1; i <= count; i++) {
        auto point = RecordAt(from + line * (double(i) / count), KindLine);
        point.z = depthAt(point.x, point.y);
        const bool goesOn = std::abs(point.z - out.back().z) <= sameDepth;
        if (goesOn) point.z = out.back().z;
        if (goesOn && level) out.back() = point;
        else out.push_back(point);
        level = goesOn;
    }
}

std::optional<TVectorArray> HatchForProfile(const TVectorArray& contours, float step)
{
    constexpr int magenta = 13;
    constexpr size_t fewestRecords = 4;
    if (contours.size() < fewestRecords) return TVectorArray{};
    if (!ArrayContoursClosed(contours)) InfoBox(GetProgramText(MessageNotClosed));         // lines are missing beside an open one
    return HatchLinesOf(contours, {.Spacing = step, .Clearance = step / 10}, magenta);
}

bool AddOutlinePoints(std::vector<TWalkedPoint>& outline, const TVectorArray& contours, float step, float weight = 1)
{
    if (WalkPathPoints(outline, contours, step, weight)) return true;
    if (std::exchange(IoErrorCode, 0) != ErrorAborted) ErrorBox(MessageImpossible);
    return Fail(ErrorAborted);
}

// --- the layers that shape a drawing further -----------------------------------------------------

enum TShapingMode { ShapesNothing, RaisesByShareOfDepth, RaisesByShareOfProfile, ShrinksProfile };

std::optional<TVectorArray> ShownLayer(int layer)
{
    constexpr std::string_view scratch = "VekAR2.TMP";
    return ExtractLayerWithTexts(scratch, layer) ? ReadVectors(scratch) : std::nullopt;
}

// The layer's lines become ridges. Their height is reckoned from what the outline and the layers before have left there.
bool AddLayerPoints(std::vector<TWalkedPoint>& outline, const TVectorArray& lines, int mode, float share, const TProfileTable& profile, float step)
{
    if (mode == ShrinksProfile) return AddOutlinePoints(outline, lines, step, share);
    std::vector<TWalkedPoint> ridges;
    if (!AddOutlinePoints(ridges, lines, step)) return false;
    const TOutlineTree before(outline);
    const auto depthAt = DepthByNearestPoint(before, profile);
    for (const auto& point : ridges) {
        const float depth = depthAt(point.x, point.y);
        const float raised = mode == RaisesByShareOfDepth ? depth * (1 - share) : std::max(depth - profile.endHeight * share, 0.0f);
        outline.push_back({point.x, point.y, 1 - raised / profile.endHeight});
    }
    return true;
}

}  // namespace

std::optional<TVectorArray> PathsWithProfileDepths(const TVectorArray& paths, std::vector<TWalkedPoint> outline, TOutlineWeights weights,
                                                   const TProfileTable& profile, float step)
{
    constexpr size_t recordsBetweenLooks = 16;
    const TOutlineTree tree(std::move(outline));
    const auto depthAt = weights == WithWeights ? DepthByWeightedPoints(tree, profile) : DepthByNearestPoint(tree, profile);
    const double spacing = weights == WithWeights ? step : step * 1.01;
    TVectorArray out;
    ProgressStartIfOn(int(paths.size()));
    for (size_t i = 0; i < paths.size(); i++) {
        const auto& r = paths[i];
        if (r.kind == KindContour || (IsLineTo(r) && out.empty())) out.insert(out.end(), {{KindContour, r.x, r.y, 0}, {KindLine, r.x, r.y, depthAt(r.x, r.y)}});
        else if (IsLineTo(r)) AddLineWithDepths(out, PlaceOf(out.back()), PlaceOf(r), spacing, depthAt);
        if (i % recordsBetweenLooks != 0) continue;
        ProgressStep(int(i));
        if (EscPressedUnclipped()) return std::nullopt;
    }
    return out;
}

std::optional<TVectorArray> ConvertToH2R(const TVectorArray& contours, const TVectorArray& paths, float step)
{
    ClearStatusLine();
    ErrorCode = 0;
    step = std::max(step, ShortestStep);
    const auto flat = paths.empty() ? HatchForProfile(contours, step) : paths;
    std::vector<TWalkedPoint> outline;
    if (!flat || !AddOutlinePoints(outline, contours, step)) return {};
    return PathsWithProfileDepths(*flat, std::move(outline), WithoutWeights, LoadProfileTable(ChosenProfileFile), step);
}

std::optional<TVectorArray> DepthHatchOfDrawing(const TCorrectionParams& settings)
{
    const float step = std::max(+settings.ProfileValue, ShortestStep);
    const auto profile = LoadProfileTable(ChosenProfileFile);
    std::vector<TWalkedPoint> outline;
    const auto contours = ShownLayer(0);
    const auto hatch = contours ? HatchForProfile(*contours, step) : std::nullopt;
    if (!hatch || !AddOutlinePoints(outline, *contours, step)) return std::nullopt;
    for (int layer = 1; layer <= 3 && profile.endHeight > FlatProfile; layer++) {
        const int mode = settings.Steps[2 * layer - 2], percent = settings.Steps[2 * layer - 1];
        if (mode == ShapesNothing || mode > (layer == 1 ? ShrinksProfile : RaisesByShareOfProfile) || percent == 0) continue;
        const auto lines = ShownLayer(layer);
        if (!lines || !AddLayerPoints(outline, *lines, mode, float(percent) / 100, profile, step)) return std::nullopt;
    }
    return PathsWithProfileDepths(*hatch, std::move(outline), WithWeights, profile, step);
}

void ConvertDrawingToH2R()
{
    if (VectorRecordCount(StampSourceFile) == 0) return ErrorBox(MessageNothingThere);
    if (!ProfileParameterWindow(ProfileOfDepths)) return;
    if (LoadProfileTable(ChosenProfileFile).endHeight <= FlatProfile) return ErrorBoxText(TextLines({6413, 6414}));      // no point lies deeper than its end
    StartWorkTimer();
    HideSoftCursor();
    ClearWorkArea();
    const auto paths = DepthHatchOfDrawing(GetParam(CorrectionBlock));
    if (!paths) return;
    if (paths->empty()) return ErrorBox(MessageNothingThere);
    auto layer = StampLayerHeader(DepthHatchLayer, ReadToolRecord(CurrentLayer));
    Append(layer, *paths);
    RecordSource(layer, MadeFromDrawing, LayerWithTexts(0));
    if (!WriteVectorFile(WLayerFileName(DepthHatchLayer), layer)) return;
    ShowWorkTime();
}
