#include "machining/stamps/special_tool.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "machining/stamps/stamp_contours.h"
#include "machining/stamps/stamp_dialog.h"
#include "machining/stamps/stamp_passes.h"
#include "paths/contours.h"
#include "paths/depth_passes.h"
#include "paths/offset_engine.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/tool_dialog.h"
#include "ui/widgets/choice_field.h"
#include "ui/widgets/operation_menu.h"

namespace {

using T = TSpecialToolStamp;

constexpr float SmallestTip = 0.01f, SameDepth = 0.001f;

enum TClearingMode : uint8_t { ClearEveryPass = 1, ClearLastPass = 2 };
enum TDepthMode : uint8_t { PassDepthRules = 1, PassCountRules = 2 };

// --- the menu -------------------------------------------------------------------------------------

float TipOffsetOf(const TToolRecord& tool) { return tool.FrS + (tool.FrK > 0 ? float(tool.FrK * std::cos(tool.FWi * Degree)) : 0); }

void SettlePasses(T& stamp)
{
    constexpr float mostPasses = 9999;
    if (stamp.DepthMode == PassCountRules) stamp.PassDepth = stamp.CuttingHeight / float(std::max<int>(stamp.PassCount, 1));
    else stamp.PassCount = int16_t(std::clamp(std::ceil((stamp.CuttingHeight - SameDepth) / stamp.PassDepth), 1.0f, mostPasses));
}

void ClearingMethodMenu(T& stamp)
{
    auto menu = MenuAtCursor(2896);
    do {
        const bool always = stamp.ClearingMode == ClearEveryPass;
        std::vector<TOperation> entries{{always ? 3227 : 3228, "SpanTiefen", [&] { stamp.ClearingMode = always ? ClearLastPass : ClearEveryPass; }}};
        for (const auto& kind : StampClearings)
            if (kind.letter != ClearStrip)
                entries.push_back({kind.text, "", [&] { stamp.Clearing = kind.letter; }, kind.letter == stamp.Clearing ? EntryBlack : EntryBlue});
        RunOperationMenu(menu, entries);
    } while (menu.Chosen == 1);
}

void ChooseSpecialTool(T& stamp)
{
    int tool = std::clamp<int>(stamp.ToolIndex, 0, ToolCount - 1);
    if (SelectToolFromLibrary(tool, ToolCount - 1, ToolPagePlain)) stamp.ToolIndex = int16_t(tool);
    stamp.TipOffset = TipOffsetOf(ReadToolRecord(stamp.ToolIndex));
}

bool CheckSpecialStamp(T& stamp)
{
    const auto tool = ReadToolRecord(stamp.ToolIndex);
    const int fault = stamp.CuttingAngle < tool.FWi ? 3220 : stamp.TipOffset < SmallestTip ? 3221
        : CheckTool(tool, NeedsEverything & ~NeedsDepth) ? 508 : 0;
    if (fault == 3221) stamp.TipOffset = SmallestTip;
    if (fault != 0) InfoBox(GetProgramText(fault));
    stamp.ExtraOffset = std::max(+stamp.ExtraOffset, SmallestTip - stamp.TipOffset);
    return fault == 0;
}

std::vector<TOperation> SpecialStampEntries(T& stamp, bool& accepted)
{
    constexpr int groupStart = 0x20;
    const auto with = [](int text, const std::string& value) {
        const auto caption = GetProgramText(text);
        return caption + (caption.ends_with(':') ? "" : ":") + value;
    };
    const auto real = [&](int text, float value) { return with(text, RealToText(0, 3, value)); };
    const auto side = [&stamp] {
        EditSettings(stamp, 3218, {{3216, &T::CuttingHeight, Row::Number(0.001f, 999.999f)}, {3217, &T::CuttingAngle, Row::Number(0, 79.999f)}});
    };
    const auto ask = [&stamp](int title, const TSettingsRow<T>& row, int depthMode = 0) {
        return [&stamp, title, row, depthMode] {
            if (EditSettings(stamp, title, {row}) && depthMode != 0) stamp.DepthMode = uint8_t(depthMode);
        };
    };
    return {
        {GetProgramText(1257) + " #:" + std::to_string(stamp.ToolIndex), "Werkzeug", [&stamp] { ChooseSpecialTool(stamp); }},
        {real(3230, stamp.CuttingHeight), "_SPEZSCHNEIDHOEH", side},
        {real(3231, stamp.CuttingAngle),  "_SPEZSCHNEIDWI",   side},
        {real(3232, stamp.TipOffset),     "_SPEZSPITZVERS",   [] { InfoBox(TextLines({3234, 3235})); }},
        {real(3222, stamp.ExtraOffset),   "_SPITZENOFFSET",   ask(3222, {3219, &T::ExtraOffset, Row::Number(SmallestTip - stamp.TipOffset, 99.999f)})},
        {real(3223, stamp.PassDepth),     "SpanTiefen",       ask(3223, {3224, &T::PassDepth, Row::Number(0.01f, 99.999f)}, PassDepthRules)},
        {with(3226, std::to_string(stamp.PassCount)), "SpanTiefen", ask(3226, {3226, &T::PassCount, Row::Whole(2, 99)}, PassCountRules)},
        {real(3225, stamp.PlungeAngle),   "SpanEintWi",       ask(2854, {3225, &T::PlungeAngle, Row::Number(10, 90)})},
        {with(1439, TextOfLetter(StampClearings, stamp.Clearing)), "_SpezAbraeum", [&stamp] { ClearingMethodMenu(stamp); }},
        {with(3233, TextOfLetter(StampForms, stamp.Form)), "_SPEZERHVERT", [&stamp] { stamp.Form = stamp.Form == StampRaised ? StampRecessed : StampRaised; }},
        {2594, "OK", [&] { accepted = CheckSpecialStamp(stamp); }, groupStart + EntryBlack},
    };
}

bool SpecialStampDialog(T& stamp)
{
    auto menu = MenuAtCursor(3229);
    menu.PictureName = "_SPEZTIEFESCHN";
    menu.PictureWidth = menu.PictureHeight = 80;
    stamp.TipOffset = TipOffsetOf(ReadToolRecord(stamp.ToolIndex));
    for (bool accepted = false; !accepted;) {
        SettlePasses(stamp);
        if (RunOperationMenu(menu, SpecialStampEntries(stamp, accepted)) <= 0) return false;
    }
    return true;
}

// --- the passes -----------------------------------------------------------------------------------

TStampPassRow SpecialPassRow(const T& stamp, const TToolRecord& tool, float depth)
{
    const float slope = float(std::tan(stamp.CuttingAngle * Degree));
    const float touching = depth - float(1 - std::sin(stamp.CuttingAngle * Degree)) * tool.FrK;       // a ball touches the side above its tip
    auto atDepth = tool;
    atDepth.FEt = depth;
    const float radius = std::max({slope * touching + stamp.TipOffset, CuttingRadius(atDepth), SmallestTip});     // or it would cut the edge away
    const float tip = tool.FrK > 0 ? std::max(radius - slope * depth, 0.0f) : +tool.FrS;
    return {stamp.ToolIndex, int16_t(tool.ToolColor), depth, tool.Off, tip, tool.FWi, tool.FrK, radius, PassWithFlank};
}

// The clearing first, then the side.
TVectorArray SpecialStampPass(const TCorrectionParams& correction, const TVectorArray& contours, float depth, bool clears)
{
    const T stamp = correction.SpecialTool;
    const TStampParams params{.ExtraOffset = stamp.ExtraOffset, .Clearing = clears ? stamp.Clearing : char(ClearNothing)};
    auto row = SpecialPassRow(stamp, ReadToolRecord(stamp.ToolIndex), depth);
    const float distance = row.CuttingRadius + stamp.ExtraOffset, limit = OffsetToleranceOfDistance(distance);
    const bool inside = stamp.Form != StampRaised;
    const auto offsets = PrepareStampOffsets(contours, inside, limit, correction);
    if (!offsets) return {};
    const auto side = StampPassPath(*offsets, row, params);
    if (ErrorCode > 0) return {};
    row.TipRadius = stamp.TipOffset;
    const TStampArea area{inside, distance, GrowBoxWithPlate(VectorArrayExtents(contours), limit)};
    return JoinContours({ClearStampArea(*offsets, area, row, params, correction), side});
}

bool SpecialStampPasses(const TCorrectionParams& correction)
{
    const T stamp = correction.SpecialTool;
    auto tool = ReadToolRecord(stamp.ToolIndex);
    const auto contours = StampContours(correction);
    TVectorArray layer;
    float reached = 0;
    for (int pass = 1; pass <= stamp.PassCount && ErrorCode <= 0; pass++) {
        const bool last = pass == stamp.PassCount;
        tool.FEt = last ? +stamp.CuttingHeight : float(pass) * stamp.PassDepth;
        const auto paths = SpecialStampPass(correction, contours, tool.FEt, last || stamp.ClearingMode == ClearEveryPass);
        if (paths.empty()) continue;
        const size_t start = layer.size();
        for (auto r : StampLayerHeader(0, tool)) {
            if (r.kind == KindToolPlunge) r.y = 1;       // it is a depth pass already
            layer.push_back(r);
        }
        AppendWithRampPlunges(layer, paths, stamp.PlungeAngle, std::exchange(reached, +tool.FEt), tool.FEt, tool);
        FinishPathHeader(layer, start);
    }
    if (ErrorCode <= 0 && layer.empty()) return Fail(ErrorNoData);
    if (ErrorCode > 0 || !StoreStampLayers({{0, layer}}, true)) return false;
    RemoveIsolatedLines();
    return true;
}

}  // namespace

void RunSpecialStamp()
{
    auto correction = GetParam(CorrectionBlock);
    T stamp = correction.SpecialTool;
    if (!HasStampSource() || !SpecialStampDialog(stamp)) return;
    correction.SpecialTool = stamp;
    PutParam(CorrectionBlock, correction);
    if (stamp.Form == StampRaised) OfferMirroredTexts();
    else TakeSourceAsDrawn();
    StartWorkTimer();
    const bool done = SpecialStampPasses(correction);
    EndStamp();
    if (done) ShowWorkTime();
}
