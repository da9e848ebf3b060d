#include "machining/stamps/profile_stamp.h"

#include <algorithm>
#include <cmath>

#include "formats/profile_depths.h"
#include "machining/stamps/stamp_contours.h"
#include "paths/offset_clearing.h"
#include "paths/offset_engine.h"
#include "paths/offset_extraction.h"
#include "paths/path_sorting.h"
#include "paths/stamp_layers.h"
#include "services/error_reporter.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/tool_table.h"
#include "ui/widgets/fields.h"
#include "vectorops/profile_along_contours.h"
#include "vectorops/profiles/section_profiles.h"

namespace {

constexpr float SmallestStep = 0.0001f, FinestPasses = 0.01f, NoDepth = 0.005f;

enum TProfileMethod { ProfileOnLines = 0, ProfileOnDepthHatch = 1, ProfileInSteps = 2, ProfileOnRings = 3, MethodBits = 3, WithoutTiles = 4 };

struct TProfileJob {
    TCorrectionParams correction;
    TVectorArray profile;
};

struct TProfilePass {
    float distance = 0, depth = 0;            // from the contours; below 0 outside
    float step = 0;                           // from the pass before
};

// One for each point of the profile that lies farther on than the one before.
std::vector<TProfilePass> PassesOf(const TVectorArray& profile)
{
    std::vector<TProfilePass> passes;
    float distance = std::min(+profile[0].x, 0.0f);
    for (size_t i = 1; i < profile.size(); i++) {
        const float step = std::abs(profile[i].x - profile[i - 1].x);
        distance += step;
        if (step > SmallestStep) passes.push_back({distance, profile[i].y, step});
    }
    return passes;
}

// Inside the contours, and behind the profile's end in its last step on until cut gives no lines, as there is no room left.
// A profile that ends at the surface leaves nothing to cut there.
template <class TCut>
bool CutPassesInside(const TProfileJob& job, const TVectorArray& contours, TCut cut)
{
    auto passes = PassesOf(job.profile);
    if (passes.empty()) return Fail(ErrorNoData);
    const TProfilePass floor{passes.back().distance, job.profile.back().y, std::max(passes.back().step, FinestPasses)};
    std::erase_if(passes, [](const auto& pass) { return pass.distance <= SmallestStep; });
    auto box = VectorArrayExtents(contours);
    box.min.x -= FinestPasses, box.min.y -= FinestPasses, box.max.x += FinestPasses, box.max.y += FinestPasses;
    const auto isOutside = [&](const TVectorRecord& r) { return r.x < box.min.x || r.x > box.max.x || r.y < box.min.y || r.y > box.max.y; };
    std::optional<TPreparedOffsets> offsets;
    for (size_t i = 0; i < passes.size() || floor.depth > NoDepth; i++) {
        auto pass = i < passes.size() ? passes[i] : floor;
        if (i >= passes.size()) pass.distance = std::max(floor.distance, 0.0f) + floor.step * float(i - passes.size() + 1);
        if (!offsets || pass.distance >= offsets->settings.limit) {
            const float limit = OffsetToleranceOfDistance(std::max(2 * pass.distance, +job.correction.ProfileWidth));
            offsets.reset();                  // the memory may not hold both
            offsets = PrepareStampOffsets(contours, true, limit, job.correction);
            if (!offsets) return false;
        }
        if (EscPressed()) return false;
        const auto lines = cut(*offsets, pass, i == 0);
        if (lines.empty()) break;
        if (std::ranges::none_of(lines, isOutside)) continue;
        InfoBox(TextLines({3240, 3241}));
        return Fail(ErrorAborted);
    }
    if (ErrorCode == ErrorNoData) ErrorCode = 0;
    return ErrorCode <= 0;
}

template <class TDepthOf>
void AppendAtDepths(TVectorArray& path, const TVectorArray& lines, TDepthOf depthOf)
{
    for (const auto& r : lines) {
        if (r.kind == KindContour) path.push_back({KindContour, r.x, r.y, 0});
        path.push_back({KindLine, r.x, r.y, depthOf(r)});
    }
}

TVectorArray AppendPassAtDepth(TVectorArray& path, const TPreparedOffsets& offsets, const TProfilePass& pass)
{
    const auto lines = ClearWithRetry(offsets, std::abs(pass.distance), CurrentLayerColor());
    AppendAtDepths(path, lines, [&](const auto&) { return pass.depth; });
    return lines;
}

// Level passes. The first one also runs into the corners, and rises there on a circular arc.
TVectorArray CircularProfileStamp(const TProfileJob& job, const TVectorArray& contours)
{
    TVectorArray path;
    const auto passes = PassesOf(job.profile);
    const bool beginsOutside = !passes.empty() && passes[0].distance < -SmallestStep;
    if (beginsOutside) {
        const auto offsets = PrepareStampOffsets(contours, false, OffsetToleranceOfDistance(-passes[0].distance), job.correction);
        if (!offsets) return {};
        for (const auto& pass : passes)
            if (pass.distance < -SmallestStep && AppendPassAtDepth(path, *offsets, pass).empty()) return {};
    }

    const float fraction = std::clamp(+job.correction.ProfileValue, 0.01f, 1.0f);
    const auto rise = [&](float level) { return float(1 - std::sqrt(std::max(1 - std::pow(double(fraction) * level, 2), 0.0))); };
    float firstStep = 0;
    const bool done = CutPassesInside(job, contours, [&](const TPreparedOffsets& offsets, const TProfilePass& pass, bool first) {
        if (first) firstStep = pass.step;
        if (!first || beginsOutside) return AppendPassAtDepth(path, offsets, pass);
        const auto lines = OffsetLevels(offsets, pass.distance);
        AppendAtDepths(path, lines, [&](const auto& r) { return pass.depth * rise(r.z) / rise(1); });
        return lines;
    });
    return done ? SortedPaths(path, contours, {.tolerance = firstStep * 1.1f / 0.7f}) : TVectorArray{};
}

// Each ring with the ridges between it and the one before; then every point gets the profile's depth.
TVectorArray ProfileOffsetStamp(const TProfileJob& job, const TVectorArray& contours)
{
    constexpr float beyondLastRing = 0.001f;
    TVectorArray rings;
    float largestStep = 0;
    const bool done = CutPassesInside(job, contours, [&](const TPreparedOffsets& offsets, const TProfilePass& pass, bool) {
        largestStep = std::max(largestStep, pass.step);
        const float factor = pass.distance / std::max(std::min(pass.step, pass.distance) - beyondLastRing, SmallestStep);
        const auto lines = OffsetLevels(offsets, pass.distance);
        const auto band = LevelsToDepthPath(lines, {.depth = 1, .factor = factor});
        for (const auto& r : band) rings.push_back({r.kind == KindContour ? KindContour : KindPoint, r.x, r.y, 0});
        return band.empty() ? TVectorArray{} : lines;
    });
    if (!done) return {};
    const auto lines = SortedPaths(rings, contours, {.tolerance = largestStep, .ignoreDistance = job.correction.IgnoreDistance != 0});
    return ProfileAlongLines(lines, contours, ResampleProfile(job.profile), std::max(job.correction.ProfileValue / 4, FinestPasses)).value_or(TVectorArray{});
}

TVectorArray ProfileStampPart(const TProfileJob& job, const TVectorArray& contours)
{
    const int method = job.correction.ProfileMethod & MethodBits;
    if (method == ProfileInSteps) return CircularProfileStamp(job, contours);
    if (method == ProfileOnRings) return ProfileOffsetStamp(job, contours);
    const float spacing = job.correction.ProfileValue;
    const auto path = method == ProfileOnLines ? ApplyProfileAlongContours(contours, spacing) : ConvertToH2R(contours, {}, spacing);
    return path.value_or(TVectorArray{});
}

}  // namespace

bool MillProfileStamp()
{
    TProfileJob job{GetParam(CorrectionBlock), ReadProfileFile(ChosenProfileFile)};
    std::erase_if(job.profile, [](const auto& r) { return r.kind < KindPoint || r.kind > KindLine; });
    if (job.profile.size() < 2) {
        ErrorBox(MessageUnreadable);
        return Fail(ErrorAborted);
    }
    const auto contours = StampContours(job.correction);
    if (contours.empty()) return false;

    // Passes outside of the contours have to know of their neighbours.
    const bool whole = (job.correction.ProfileMethod & WithoutTiles) || job.profile[0].x < 0;
    auto layer = StampLayerHeader(StampProfileLayer, ReadToolRecord(CurrentLayer));
    const auto tiles = whole ? std::vector<TVectorArray>{contours} : SplitContoursIntoTiles(contours, false, TilesInRows).inside;
    for (const auto& tile : tiles) {
        const auto path = ProfileStampPart(job, tile);
        if (ErrorCode > 0) return false;
        Append(layer, path);
    }
    return StoreStampLayers({{StampProfileLayer, layer}}, false);
}

void RunProfileStamp()
{
    if (!HasStampSource() || !ProfileParameterWindow(ProfileOfStamp)) return;
    StartWorkTimer();
    MillProfileStamp();
    EndStamp();
}
