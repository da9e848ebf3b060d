#include "pictures/photo/hatch_cut.h"

#include "pictures/photo/photo_page.h"
#include "relief/heights_and_boxes.h"
#include "reliefmachining/machining_settings.h"
#include "reliefmachining/relief_preparation.h"
#include "reliefmachining/strategies/boundary_clearing.h"
#include "reliefmachining/strategies/box_patterns.h"
#include "reliefmachining/strategies/rounded_spirals.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/clipping.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "store/relief_path_settings.h"
#include "store/tool_table.h"

namespace {

using T = TPhotoCutParams;

constexpr struct TStrategy { char letter; int name; const char* icon; } Strategies[] = {
    {'b', 4004, "_SCHRINNEN"},      {'x', 4005, "_SchraffKreuz"}, {'B', 4006, "_AbraemWink"}, {'Y', 4007, "_SchraffMaeander"},
    {'t', 1278, "_AbraeumRechteck"}, {'k', 1411, "_FAbrKrEck"},    {'L', 1419, "_FAbrKrEck"},  {'P', 4008, "_ZeilRadRecht"},
    {'O', 4009, "_AbrRadRecht"},    {'C', 2606, "_ReSpirRund"},
};

const TStrategy& StrategyOf(const T& params, THatchMode mode)
{
    constexpr size_t zigzag = 2;
    const auto index = mode == HatchMilled ? size_t(params.HatchStrategy) : zigzag;
    return Strategies[index < std::size(Strategies) ? index : 0];
}

TToolRecord HatchTool(const T& params, THatchMode mode)
{
    if (mode == HatchMilled) return ReadToolRecord(params.ToolNumber);
    TToolRecord tool;
    tool.FrS = 0.001f;
    tool.FWi = mode == HatchLasered ? 10 : 45;
    if (mode == HatchEngraved) tool.VXY = params.Feed;
    tool.Spd = 20000;
    tool.WSt = 1;
    tool.ToolColor = 7;
    return tool;
}

std::optional<TVectorArray> HatchPatternPaths(const TPlanePattern& pattern, const TReliefHeader& h)
{
    const auto box = PatternBoxOf(FlatExtents(ReliefHeaderExtents(h)));
    const auto inner = box.inset(0.8 * h.SpacingX, 0.8 * h.SpacingY), outer = box.inset(-2 * h.SpacingX, -2 * h.SpacingY);
    if (pattern.isOneOf("bx")) return BoxHatchPaths(pattern, box);
    if (pattern.isOneOf("ktLP")) return BoxPatternPaths(pattern, inner);
    if (pattern.isOneOf("C")) return RoundedBoxPaths(pattern, inner);
    auto meander = pattern.isOneOf("O") ? BoxPatternPaths(pattern, outer) : BoxHatchPaths(pattern, outer);
    if (meander) meander = ClipVectors(*meander, inner.extents());
    return meander;
}

// --- the page ---

TPhotoLine StrategyLine(T& params)
{
    return {GetProgramText(687), GetProgramText(StrategyOf(params, HatchMilled).name), "_KREUZSCHRAFFUR", [&] {
        std::vector<TPopupMenuEntry> entries;
        for (const auto& strategy : Strategies) entries.push_back({GetProgramText(strategy.name), strategy.icon});
        if (const int chosen = ChooseBesidePage(entries, 208); chosen >= 0) params.HatchStrategy = int16_t(chosen);
    }};
}

std::vector<TPhotoLine> HatchLines(T& params, THatchMode mode)
{
    const auto spacing = NumberLine(3945, "[10..500%]", "_FORMABSTX", params, &T::SpacingPercent, {10, 500, 10});
    if (mode == HatchMilled)
        return {ToolLine(params), spacing, AngleLine(params), StrategyLine(params), PassDepthLine(params), GreyCurveLine(params), InvertLine(params)};

    auto invert = InvertLine(params);         // here light is what is worked: the switch reads the other way round
    invert.value = GetProgramText(params.Invert ? 101 : 100);
    std::vector lines{
        spacing,
        AngleLine(params),
        NumberLine(4017, "[0..20%]", "RelDZGraf", params.LowerThreshold * 100, {0, 20, 1, 1}, [&](float percent) { params.LowerThreshold = percent / 100; }),
        NumberLine(4018, "[80..100%]", "RelDZGraf", params.UpperThreshold * 100, {80, 100, 1, 1},
                   [&](float percent) { params.UpperThreshold = percent / 100; }),
        invert,
    };
    if (mode == HatchEngraved) lines.push_back(NumberLine(2883, "[m/min]", "_FSVORSCHUB", params, &T::Feed, {0.1f, 10, 0.2f, 1}));
    return lines;
}

std::vector<TInfoPair> HatchFacts(const T& params, THatchMode mode, const TReliefHeader& photo)
{
    const float depth = PhotoDepth(photo), spacing = HatchSpacing(HatchTool(params, mode), params.SpacingPercent, depth);
    const double angle = params.Angle * Degree, across = std::abs(PhotoWidth(photo) * std::sin(angle)) + std::abs(PhotoHeight(photo) * std::cos(angle));
    const double lines = spacing < 0.001f ? 0 : std::max(std::floor(across / spacing) - 1, 0.0);
    auto facts = PhotoFacts(photo, depth);
    facts.push_back(PhotoFact(3942, "[mm]", spacing));
    facts.push_back(PhotoFact(3828, "", StrategyOf(params, mode).letter == 'x' ? 2 * lines : lines, 0));
    facts.push_back(PhotoFact(3943, "", mode == HatchMilled ? PhotoPassCount(depth, params.PassDepth) : 1, 0));
    return facts;
}

}  // namespace

TVectorArray ThresholdFilterPaths(const TVectorArray& draped, float lower, float upper)
{
    constexpr float leastLit = 0.003f;
    TVectorArray paths;
    TVectorRecord previous;
    for (auto point : draped) {
        point.z = point.kind == KindContour || point.z <= lower ? 0 : point.z >= upper ? 1 : point.z;
        const bool lit = point.z > leastLit;
        if (lit && paths.empty()) paths.push_back({KindContour, point.x, point.y, 0});
        else if (lit != (previous.z > leastLit)) paths.push_back({previous.kind, previous.x, previous.y, 0});
        if (lit) paths.push_back(point);
        previous = point;
    }
    return paths;
}

std::optional<TVectorArray> HatchCutPaths(const TReliefGrid& photo, const T& params, const TToolRecord& tool, THatchMode mode)
{
    const auto raised = CompensatedRelief(PhotoAsSet(photo, params), ShapeOfTool(tool));
    if (raised.empty()) return std::nullopt;
    const TPlanePattern pattern{.strategy = StrategyOf(params, mode).letter, .inwards = false,
                                .step = HatchSpacing(tool, params.SpacingPercent, PhotoDepth(raised.header)),
                                .angleStep = Radians(GetParam(ReliefPathBlock).SpiralAngleStep), .hatchAngle = params.Angle};
    if (!PathDistanceUsable(pattern.step, raised.header)) return std::nullopt;
    auto paths = HatchPatternPaths(pattern, raised.header);
    if (paths) paths = DrapeOnPhoto(*paths, raised, params.GreyCurve);
    if (!paths) return std::nullopt;
    if (mode == HatchMilled) return CutPhotoInPasses(*paths, raised, params.PassDepth);
    return ThresholdFilterPaths(*paths, params.LowerThreshold, params.UpperThreshold);
}

bool HatchCutCommand(THatchMode mode)
{
    const auto photo = LoadPhoto();
    if (photo.empty()) return false;
    auto params = ReadPhotoParams();
    const TPhotoPage page{GetProgramText(3941), mode == HatchMilled ? 1790 : 1791, {"HatchCut0", 86, 113}};
    if (!RunPhotoPage(page, [&] { return TPhotoPageContents{HatchLines(params, mode), HatchFacts(params, mode, photo.header), {3944}}; })) return false;
    StorePhotoParams(params);
    const auto tool = HatchTool(params, mode);
    return CheckPhotoTool(tool) && WritePhotoPaths(tool, HatchCutPaths(photo, params, tool, mode));
}
