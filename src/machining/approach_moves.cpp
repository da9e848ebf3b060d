#include "machining/approach_moves.h"

#include <algorithm>
#include <cmath>

#include "machining/hole_jobs.h"
#include "machining/picked_contours.h"
#include "paths/contours.h"
#include "paths/cut_out_settings.h"
#include "paths/ramps_and_tabs.h"
#include "paths/welding.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/curve_points.h"
#include "store/file_contents.h"
#include "store/passes.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/milling_params.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/spin_box.h"
#include "ui/world_view.h"

namespace {


bool OnArc(const TGeneralSettings& settings) { return settings.ApproachKind <= ApproachArcAndLeave; }

// --- the moves ------------------------------------------------------------------------------------

// From the contour's start on, forwards or backwards, at the depth that it has there.
TVectorArray ArcFromStart(const TVectorArray& contour, const TGeneralSettings& settings, float radius, bool forwards)
{
    const auto start = StartAsPoint(contour);
    const auto ahead = *std::ranges::find_if(contour, [&](const auto& r) { return !SamePoint(r, start); });
    const double side = settings.ApproachSide == ApproachFromLeft ? 1 : -1, heading = std::atan2(double(ahead.y) - start.y, double(ahead.x) - start.x);
    TVectorArray arc;
    ArcToPoints(arc, start, radius, radius, heading - side * Pi / 2, (forwards ? side : -side) * settings.ApproachArcAngle * Degree);
    for (auto& r : arc) r.kind = start.kind, r.z = start.z;
    return arc;
}

TVectorArray LeadIn(const TVectorArray& contour, const TGeneralSettings& settings, float radius)
{
    auto arc = ArcFromStart(contour, settings, radius, false);
    std::ranges::reverse(arc);
    arc.push_back(StartAsPoint(contour));
    return arc;
}

TVectorArray Ramp(const TVectorArray& contour, const TGeneralSettings& settings, const TToolRecord& tool)
{
    const float length = float(tool.FEt / std::tan(settings.RampAngle * Degree));
    const float aside = settings.ApproachKind == ApproachRampFromSide ? float(2 * length * std::tan(settings.RampSideAngle * Degree)) : 0;
    auto ramp = BuildEntryRamp(contour, {length, tool.FEt, tool.FEt, settings.ApproachSide == ApproachFromLeft ? aside : -aside, true});

    // The ramp runs over the contour's end, and has to stay above the tabs there.
    const auto below = RunAlong({contour.rbegin(), contour.rend()}, 2 * length).points;
    for (size_t i = 0; i < std::min(below.size(), ramp.size()); i++) {
        auto& point = ramp[ramp.size() - 1 - i];
        if (below[i].kind == KindLine) point.z = std::min(+point.z, +below[i].z);
    }
    return ramp;
}

// Behind the contour, and behind the others of its path, lies what has to stay.
bool HasRoom(const TVectorArray& path, const TVectorArray& contour, const TVectorArray& others, const TGeneralSettings& settings)
{
    constexpr float beside = 0.001f;
    if (settings.ApproachKind == ApproachRamp) return true;
    std::vector<TVectorArray> walls{contour};
    for (const auto& other : SplitContours(others)) {
        const auto round = RoundOf(other);
        if (!round) continue;
        walls.emplace_back(other.begin() + round->first, other.begin() + round->last + 1);
        walls.back()[0].kind = KindContour;
    }
    size_t longest = 1;
    for (size_t i = 2; i < contour.size(); i++)
        if (PointDistance(contour[i - 1], contour[i]) > PointDistance(contour[longest - 1], contour[longest])) longest = i;
    const auto side = settings.ApproachSide == ApproachFromLeft ? TFreeSide::Left : TFreeSide::Right;
    const auto middle = MidpointRecord(contour[longest - 1], contour[longest]);
    const auto aside = SegmentNormal(contour[longest - 1], contour[longest], float(side) * beside);
    return TFreeSide(JoinContours(walls), {double(middle.x) + aside.x, double(middle.y) + aside.y}, side).allows(JoinContours(SplitContours(path)));
}

// An arc lies close beside the last stretch of the contour, and the way out beside the first.
bool CutsTab(const TVectorArray& contour, const TGeneralSettings& settings, const TToolRecord& tool)
{
    if (!OnArc(settings) || !HasTabs(contour)) return false;
    const double reach = settings.ApproachArcFactor * tool.FrS * std::sin(settings.ApproachArcAngle * Degree);
    const auto liesOn = [=](const TVectorArray& way) { return std::ranges::count(RunAlong(way, reach).points, KindLine, &TVectorRecord::kind) > 0; };
    return liesOn({contour.rbegin(), contour.rend()}) || (settings.ApproachKind == ApproachArcAndLeave && liesOn(contour));
}

// Climbing, the cutter has the part on its right.
bool CutsIntoPart(const TContourPick& pick, const TGeneralSettings& settings)
{
    const auto operation = ReadFirstOperation(pick.operation);
    const bool runsBeside = operation.Kind == OperationContourMilling || operation.Kind == OperationLayerMilling;
    if (settings.ApproachKind == ApproachRamp || !runsBeside) return false;
    const bool partOnRight = SettingsOf<TContourMillingParams>(operation).MillingDirection == ClimbMilling;
    return partOnRight == (settings.ApproachSide == ApproachFromRight);
}

// --- the menu -------------------------------------------------------------------------------------

struct TApproachSettings : TGeneralSettings, TCutOutParams {};

struct TMenuValue {
    int text;
    const char *icon, *unit;
    float TApproachSettings::* field;
    int title;
    float min, max, step;
};

constexpr int GroupValues = 0x10, GroupKinds = 0x20, GroupFeed = 0x80, GroupSides = 0x40, GroupStart = 0x20;       // backgrounds

std::vector<TOperation> ApproachEntries(TApproachSettings& s, int row)
{
    using G = TGeneralSettings;
    const int chosen = s.ApproachKind;
    const auto kind = [&](int16_t number, int text, const char* icon) {
        return TOperation{text, icon, [&s, number] { s.ApproachKind = number; }, GroupKinds + (chosen == number ? EntryBlack : EntryBlue)};
    };
    const auto side = [&](int16_t number, int text, const char* icon) {
        const int color = chosen == ApproachRamp ? EntryGrey : s.ApproachSide == number ? EntryBlack : EntryBlue;
        return TOperation{GetProgramText(1303) + ' ' + GetProgramText(text), icon, [&s, number] { s.ApproachSide = number; }, GroupSides + color};
    };
    const auto value = [&](const TMenuValue& v, int group, bool used) {
        const auto ask = [&s, v, row] {
            float number = FieldOf(s, v.field);
            AskRealValue(GetProgramText(v.title), row, number, v.min, v.max, v.step);
            SetFieldOf(s, v.field, number);
        };
        const int color = used ? EntryBlack : group == GroupFeed ? EntryBlue : MenuUnavailable;     // these two switch the reduction on
        return TOperation{GetProgramText(v.text) + ':' + RealToText(0, 3, FieldOf(s, v.field)) + TextFromUtf8(v.unit), v.icon, ask, group + color};
    };
    const bool slows = s.EndFeedDistance >= 0.01f;
    return {
        kind(ApproachArc, 2850, "_ANFTANGEIN"),
        kind(ApproachArcAndLeave, 2851, "_ANFTANGEINAUS"),
        kind(ApproachRamp, 2852, "_ANF3DKONTUR"),
        kind(ApproachRampFromSide, 2853, "_ANF3DTANG"),
        side(ApproachFromRight, 2561, "_ANFVONRECHTS"),
        side(ApproachFromLeft, 2560, "_ANFVONLINKS"),
        value({3484, "BogRAWEW",      "°",  &G::ApproachArcAngle,  48,  10, 90, 5}, GroupValues, OnArc(s)),
        value({3485, "ProjER",        "x",  &G::ApproachArcFactor, 958, 0.5f, 5, 0.5f}, GroupValues, OnArc(s)),
        value({2854, "SpanEintWi",    "°",  &G::RampAngle,         48,  5, 85, 5}, GroupValues, !OnArc(s)),
        value({2855, "_ANFTANGWI",    "°",  &G::RampSideAngle,     48,  1, 10, 1}, GroupValues, chosen == ApproachRampFromSide),
        value({2881, "_VorschubMind", "%",  &TCutOutParams::EndFeedPercent,  2883, 1, 100, 1}, GroupFeed, slows),
        value({2882, "_AusfahrStre",  "mm", &TCutOutParams::EndFeedDistance, 2882, 0, 9999, 1}, GroupFeed, slows),
        {2040, "OK", [] {}, GroupStart + EntryBlack},
    };
}

std::optional<TGeneralSettings> ApproachMenu()
{
    TApproachSettings settings{GetParam(GeneralBlock), GetParam(CutOutBlock)};
    TGeneralSettings& general = settings;
    general.RampAngle = std::clamp(+general.RampAngle, 5.0f, 85.0f);          // depth passes allow more
    auto menu = MenuAtCursor(2849);
    do
        if (RunOperationMenu(menu, ApproachEntries(settings, menu.Y / 16 + 1)) <= 0) return {};
    while (menu.Chosen < int(menu.Entries.size()));
    PutParam(GeneralBlock, general);
    PutParam(CutOutBlock, static_cast<const TCutOutParams&>(settings));
    return general;
}

// --- the command ----------------------------------------------------------------------------------

bool CheckApproachTool(const TToolRecord& tool, const TGeneralSettings& settings)
{
    const int lack = OnArc(settings) && tool.FrS < 0.1f ? 1032 : tool.FEt < 0.01f ? 978 : tool.WSt == 0 ? 1034 : 0;
    if (lack != 0) InfoBox(TextLines({508, lack}));
    return lack == 0;
}

bool MayChange(TVectorArray& contour)
{
    constexpr std::string_view scratch = "VekAR3.TMP";
    if (!WriteVectorFile(scratch, contour) || !ConfirmVectorFileEdit(scratch, HasTabs(contour) ? 0 : EditAsksLines)) return false;
    contour = ReadVectorFile(scratch);
    return true;
}

std::optional<TVectorArray> Approach(TContourPick& pick, const TGeneralSettings& settings)
{
    constexpr int messageOpen = 1641, messageNoLine = 2856, messageNoRoom = 5201, messageCutsTab = 6188;
    const auto refuse = [](int message) {
        InfoBox(GetProgramText(message));
        return std::nullopt;
    };
    if (!CheckApproachTool(pick.tool, settings)) return {};
    if (!SamePoint(pick.contour.front(), pick.contour.back())) return refuse(messageOpen);
    if (!MayChange(pick.contour)) return {};
    const auto turned = StartingNearest(pick.contour, pick.at);
    if (!turned) return refuse(messageNoLine);
    if (CutsTab(*turned, settings, pick.tool)) return refuse(messageCutsTab);
    if (CutsIntoPart(pick, settings) && !AskGoOn({6137, 6138})) return {};
    const auto path = WithApproach(*turned, settings, pick.tool);
    if (!HasRoom(path, *turned, pick.others, settings)) return refuse(messageNoRoom);
    return path;
}

}  // namespace

TVectorArray WithApproach(const TVectorArray& contour, const TGeneralSettings& settings, const TToolRecord& tool)
{
    const float radius = settings.ApproachArcFactor * tool.FrS;
    auto path = OnArc(settings) ? LeadIn(contour, settings, radius) : Ramp(contour, settings, tool);
    if (path[0].kind == KindLine) path.insert(path.begin(), TVectorRecord(path[0]));
    path[0] = {KindContour, path[0].x, path[0].y, 0};

    auto round = contour;
    ReduceFeedAtContourEnd(round, tool.FrS, tool);
    if (settings.ApproachKind == ApproachArcAndLeave) {
        const auto leadOut = ArcFromStart(contour, settings, radius, true);
        round.insert(round.end() - IsToolRecord(round.back()), leadOut.begin(), leadOut.end());      // before the full feed is back
    }
    path.insert(path.end(), round.begin() + 1, round.end());
    if (!OnArc(settings)) SlowRamps(path, tool);
    return path;
}

void ApproachRetractCommand()
{
    if (!PrepareCurrentLayerEdit(0)) return;
    const auto settings = ApproachMenu();
    if (!settings) return;
    const int boxBefore = CursorBoxHalf;
    HideSoftCursor();
    if (!CurrentLayerHasPaths()) {
        const auto tool = ReadToolRecord(CurrentLayer);
        if (!CheckApproachTool(tool, *settings)) return;
        if (OnArc(*settings)) CursorBoxHalf = int(std::lround(settings->ApproachArcFactor * tool.FrS * ScaleX));
    }
    ChangePickedContours([&](TContourPick& pick) { return Approach(pick, *settings); });
    HideSoftCursor();
    CursorBoxHalf = boxBefore;
}
