#include "machining/lathe.h"

#include <algorithm>
#include <cmath>

#include "machining/hatch_clearing_command.h"
#include "machining/machined_path.h"
#include "machining/milling_rows.h"
#include "paths/contours.h"
#include "post/writer.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/tool_table.h"
#include "ui/drawing.h"

namespace {

using T = TLatheContourParams;

constexpr std::string_view PathFile = "VekAR2.TMP";
constexpr int LatheDialect = 100, ColorPass = ColorRed, ColorLines = 13;

bool EditLathe(T& params)
{
    return EditSettings(params, MachiningTitle(3919), {
        TMillingRows<T>::tool(),
        {3917, &T::Placement, Row::Choice({337, 336})},
        {2896, &T::Strategy,  Row::Choice({531, 529, 3927})},
        {3918, &T::Infeed,    Row::Number(0.01f, 999)},
    });
}

// Flat, and nowhere above the surface. Nothing comes back when the user was told why not, or said no.
TVectorArray PlacedContour(const T& params)
{
    auto contour = JoinContours(SplitContours(ContoursToMachine()));
    const auto count = [&](uint8_t kind) { return std::ranges::count(contour, kind, &TVectorRecord::kind); };
    if (count(KindLine) > 0 && !AskYesNoTwoLines(GetProgramText(3920), GetProgramText(MessageIncomplete))) return {};
    const float top = VectorArrayExtents(contour).max.y;
    if (params.Placement == LatheAsDrawn && top > 0) {
        InfoBox(TextLines({3921, 3922, 3923}));
        return {};
    }
    if (count(KindContour) > 1 && (params.Placement == LatheShiftedToTop || params.Strategy == LatheLines)) {
        InfoBox(TextLines({MessageImpossible, 3924}));
        return {};
    }
    for (auto& r : contour)
        r = {r.kind == KindContour ? KindContour : KindPoint, r.x, params.Placement == LatheAsDrawn ? +r.y : r.y - top, 0};
    return contour;
}

// Between the contour and the surface; a little longer at both ends, as the lines keep away from the border.
TVectorArray MaterialAbove(TVectorArray contour, float margin)
{
    constexpr float surface = 0.001f;
    const auto box = VectorArrayExtents(contour);
    const auto first = contour.front(), last = contour.back();
    const bool fromLeft = first.x - box.min.x < box.max.x - first.x;
    const float begin = fromLeft ? box.min.x - margin : box.max.x + margin, end = fromLeft ? last.x + margin : last.x - margin;
    contour.insert(contour.end(), {
        {KindPoint, end, last.y, 0}, {KindPoint, end, surface, 0}, {KindPoint, begin, surface, 0}, {KindPoint, begin, first.y, 0}, StartAsPoint(contour),
    });
    return contour;
}

// From the surface down, whichever way the hatcher went.
std::optional<TVectorArray> RoughingLines(const TVectorArray& contour, float infeed)
{
    const auto lines = HatchedLines(MaterialAbove(contour, infeed / 4), {.Spacing = infeed, .Clearance = infeed / 4, .LineMode = 1}, ColorLines);
    if (!lines) return {};
    auto cuts = SplitContours(*lines);
    std::ranges::sort(cuts, {}, [](const auto& cut) { return std::pair(-cut.front().y, +cut.front().x); });
    return JoinContours(cuts);
}

TVectorArray ScaledPasses(const TVectorArray& contour, float infeed)
{
    constexpr float rounding = 0.0001f;
    const float depth = -VectorArrayExtents(contour).min.y;
    TVectorArray passes;
    for (int pass = 1; float(pass) * infeed < depth - rounding; pass++)
        for (const auto& r : contour) passes.push_back({r.kind, r.x, r.y * float(pass) * infeed / depth, 0});
    DrawVectors(passes, ColorPass);
    return passes;
}

std::optional<TVectorArray> Roughing(const TVectorArray& contour, const T& params)
{
    switch (params.Strategy) {
    case LatheLines: return RoughingLines(contour, params.Infeed);
    case LatheScaledPasses: return ScaledPasses(contour, params.Infeed);
    default: return TVectorArray{};
    }
}

void TurnSelection(const T& params, const TToolRecord& tool)
{
    const auto contour = PlacedContour(params);
    if (contour.empty()) return;
    const auto roughing = Roughing(contour, params);
    if (!roughing) return;
    const auto path = WithPathHeader(JoinContours({*roughing, contour}), {.TargetLayer = 0}, {tool, FamilyLines, {}, OperationNone});
    if (!WriteVectorFile(PathFile, path)) return;
    if (AskYesNoTwoLines(GetProgramText(3925), GetProgramText(3926))) ExportDinIso(PathFile, LatheDialect, true);
}

}  // namespace

void LatheContourCommand()
{
    auto params = GetParam(LatheBlock);
    if (!EditLathe(params)) return;
    PutParam(LatheBlock, params);
    const auto tool = ReadToolRecord(params.ToolNumber);
    if (!ValidateTool(tool)) return;
    if (TakeContoursToMachine(0)) TurnSelection(params, tool);
    EndMachining();
}
