#include "pictures/photo/hatch_cut.h"

#include "pictures/photo/photo_page.h"
#include "reliefmachining/machining_settings.h"
#include "reliefmachining/relief_preparation.h"
#include "reliefmachining/strategies/boundary_clearing.h"
#include "reliefmachining/strategies/box_patterns.h"
#include "reliefmachining/strategies/rounded_spirals.h"
#include "reliefmachining/strategies/strategies.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/clipping.h"
#include "store/plane_geometry.h"
#include "store/relief_path_settings.h"
#include "store/tool_table.h"

namespace {

using T = TPhotoCutParams;

using TPaths = std::optional<TVectorArray>;

template <int parts> TPaths HatchedPhoto(const TPlanePattern& plane, const TReliefHeader& photo) { return BoxHatchPaths(plane, InsetBox(photo, 0), parts); }
template <auto pattern, auto... how> TPaths InPhoto(const TPlanePattern& plane, const TReliefHeader& photo)
{
    const auto box = InsetBox(photo);
    return box.hasArea() ? pattern(plane, box, how...) : TVectorArray{};
}
template <auto pattern, auto... how> TPaths TurningBesidePhoto(const TPlanePattern& plane, const TReliefHeader& photo)
{
    TPaths paths = pattern(plane, InsetBox(photo, -2), how...);
    if (paths) paths = ClipVectors(*paths, InsetBox(photo).extents());
    return paths;
}

constexpr struct TPhotoPattern {
    TPaths (*paths)(const TPlanePattern& plane, const TReliefHeader& photo);
    int name;
    const char* icon;
    int directions = 1;                       // whose lines the page counts
} Patterns[] = {                              // the settings keep the index
    {HatchedPhoto<HatchedLines>,                                     4004, "_SCHRINNEN"},
    {HatchedPhoto<HatchedLines | Crosswise>,                         4005, "_SchraffKreuz", 2},
    {TurningBesidePhoto<BoxHatchPaths, HatchedMeanders>,             4006, "_AbraemWink"},
    {TurningBesidePhoto<BoxHatchPaths, HatchedMeanders | Crosswise>, 4007, "_SchraffMaeander"},
    {InPhoto<Rectangles>,                                            1278, "_AbraeumRechteck"},
    {InPhoto<Circles>,                                               1411, "_FAbrKrEck"},
    {InPhoto<RoundSpiral, ToEdge>,                                   1419, "_FAbrKrEck"},
    {InPhoto<Rays, ToEdge, SingleStrokes>,                           4008, "_ZeilRadRecht"},
    {TurningBesidePhoto<Rays, ToEdge, Meander>,                      4009, "_AbrRadRecht"},
    {InPhoto<BlendedRectSpiralPaths>,                                2606, "_ReSpirRund"},
};

const TPhotoPattern& PatternOf(const T& params, THatchMode mode)
{
    constexpr size_t zigzag = 2;
    const auto index = mode == HatchMilled ? size_t(params.HatchStrategy) : zigzag;
    return Patterns[index < std::size(Patterns) ? index : 0];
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

// --- the page ---

TPhotoLine StrategyLine(T& params)
{
    return {GetProgramText(687), GetProgramText(PatternOf(params, HatchMilled).name), "_KREUZSCHRAFFUR", [&] {
        std::vector<TPopupMenuEntry> entries;
        for (const auto& pattern : Patterns) entries.push_back({GetProgramText(pattern.name), pattern.icon});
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
    facts.push_back(PhotoFact(3828, "", PatternOf(params, mode).directions * lines, 0));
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
    const TPlanePattern plane{.inwards = false, .step = HatchSpacing(tool, params.SpacingPercent, PhotoDepth(raised.header)),
                              .angleStep = Radians(GetParam(ReliefPathBlock).SpiralAngleStep), .hatchAngle = params.Angle};
    if (!PathDistanceUsable(plane.step, raised.header)) return std::nullopt;
    auto paths = PatternOf(params, mode).paths(plane, raised.header);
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
