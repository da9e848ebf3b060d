#include "reliefmachining/machining_pages.h"

#include <algorithm>

#include "reliefmachining/relief_preparation.h"
#include "reliefmachining/strategies/strategies.h"
#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/relief_path_settings.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/spin_box.h"

namespace {

using TRecord = TReliefMachiningRecord;

std::vector<TStrategy> StrategiesOffered(bool withContours, bool finishesAlone)
{
    std::vector<TStrategy> offered;
    for (const auto& strategy : AllStrategies())
        if (strategy.has(InsideContours) == withContours && strategy.has(finishesAlone ? Offered | ForFinishingAlone : Offered))
            offered.push_back(strategy);
    return offered;
}

int ChooseAt(int x, int y, std::vector<TPopupMenuEntry> entries, int now)
{
    constexpr int lineHeight = 22, fontKind = 4;
    TPopupMenuRecord menu{.X = x, .Y = y, .Entries = std::move(entries), .Marked = now, .FrameKind = BoxGreyPanel, .DimBackground = false};
    return ShowPopupMenuEx(menu, lineHeight, MenuClosesOnAnyClick, fontKind, 0);
}

void ChooseStrategy(TRecord& record, const std::vector<TStrategy>& offered, bool finishing, int x, int y)
{
    constexpr int textAngle = 48, textRadius = 117;
    std::vector<TPopupMenuEntry> entries;
    for (const auto& stored : offered) {
        const auto& strategy = StrategyOf(stored.letter, finishing);
        auto text = GetProgramText(strategy.menuText);
        if (strategy.has(TakesAngle)) text += ": " + RealToText(0, 3, record.HatchAngle) + std::string("°"_t);
        if (strategy.has(TakesRadius)) text += ": " + RealToText(0, 3, record.CornerRadius) + "mm";
        entries.push_back({text, std::string(strategy.icon)});
    }
    const auto now = std::ranges::find(offered, StrategyOf(record.Strategy).letter, &TStrategy::letter);
    const int chosen = ChooseAt(x, y, entries, int(now - offered.begin()) + 1);
    if (chosen < 1) return;
    const auto& strategy = offered[chosen - 1];
    record.Strategy = strategy.letter;
    float angle = record.HatchAngle, radius = record.CornerRadius;
    if (strategy.has(TakesAngle)) RunSpinBox(GetProgramText(textAngle), x / 8, y / 16, true, angle, -359.999f, 359.999f, 1, 3);
    if (strategy.has(TakesRadius)) RunSpinBox(GetProgramText(textRadius), x / 8, y / 16, true, radius, 0.1f, 1000, 1, 3);
    record.HatchAngle = angle;
    record.CornerRadius = radius;
}

void ChooseSide(TRecord& record, int x, int y)
{
    const int chosen = ChooseAt(x, y, {{GetProgramText(1841), "_FRKORRINNEN"}, {GetProgramText(1842), "_FrKorrAussen"}}, record.Side == 'A' ? 1 : 2);
    if (chosen > 0) record.Side = chosen == 1 ? 'A' : 'I';
}

float WidthOf(const TRecord& record) { return ToolWidth(ToolOfIndex(record.ToolIndex).value_or(TToolRecord{})); }

std::vector<TInfoPair> ValuesOf(const TRecord& record, const TPageFacts& facts)
{
    const float width = WidthOf(record), depth = facts.depth / float(record.Layers);
    return {{GetProgramText(facts.withContours ? 2223 : 2224), ""},
            PageValue(1799, depth),
            PageValue(1800, width > 0 ? depth / width * 100 : 0),
            PageValue(210, width * float(record.SpacingPercent) / 100)};
}

TPageColumn ColumnOf(TReliefMachiningParams& params, TReliefPass pass, const TPageFacts& facts, bool alone)
{
    auto& record = params.passes[pass];
    const bool finishing = pass == PassFinishing, finishesAlone = alone && finishing;
    record.FormatByte = 2;
    record.Strategy = NormaliseStrategyLetter(record.Strategy, facts.withContours, finishesAlone);
    record.SpacingPercent = std::max<int16_t>(+record.SpacingPercent, 1);
    record.Layers = std::clamp<int16_t>(+record.Layers, 1, 99);

    const auto state = [&record](bool ofPattern, std::function<bool()> matters = [] { return true; }) {
        return [&record, ofPattern, matters] {
            if (record.ToolIndex < 0 || (ofPattern && StrategyOf(record.Strategy).has(WithoutPattern))) return FieldClosed;
            return matters() ? FieldInUse : FieldWithoutEffect;
        };
    };
    const auto isFirst = [=, &params] { return alone || pass == PassRoughing || params.passes[PassRoughing].ToolIndex < 0; };
    const auto sideMatters = [=, &record] { return StrategyOf(record.Strategy, finishing).has(SideMatters); };
    const auto outlineMatters = [=, &record] {
        return isFirst() && record.Side == 'A' && StrategyOf(record.Strategy).has(OutlineIsBox | OutlineIsEllipse);
    };
    const auto layersMatter = [=] { return !finishing || isFirst(); };
    const auto offered = StrategiesOffered(facts.withContours, finishesAlone);
    const TPageValue tool(record, &TRecord::ToolIndex);
    return {
        .fields = {
            ToolField(682, tool, true),
            ToolNameField(tool),
            PickedField(1843, [=, &record] { return GetProgramText(StrategyOf(record.Strategy, finishing).name); },
                        [=, &record](int x, int y) { ChooseStrategy(record, offered, finishing, x, y); }).with(state(false)),
            PickedField(1844, [&record] { return GetProgramText(record.Side == 'A' ? 3770 : 3771); },
                        [&record](int x, int y) { ChooseSide(record, x, y); }).with(state(true, sideMatters)),
            NumberField(1845, {record, &TRecord::SpacingPercent}, 1, 2000).with(state(true), {"AKFraesgrafik_o", 200, 100}),
            NumberField(1846, {record, &TRecord::OutlineValue}, 0, 999).with(state(true, outlineMatters), {"AKBahn1_o", 200, 100}, 3764),
            NumberField(1847, {record, &TRecord::Layers}, 1, 99).with(state(false, layersMatter), {"AKFraesschichten_o", 200, 100}, 3763),
        },
        .tool = [&record] { return ToolOfIndex(record.ToolIndex); },
        .values = [&record, facts] { return ValuesOf(record, facts); },
    };
}

void FurtherMachiningParams(TReliefMachiningParams& params)
{
    struct T : TGeneralSettings, TReliefPathSettings { bool FiltersSpikes, SkipsTop, ReducesRelief; };
    auto& roughing = params.passes[PassRoughing];
    T all{GetParam(GeneralBlock), GetParam(ReliefPathBlock), params.filtersSpikes() != 0, params.skipsTop() != 0,
          roughing.ReducesRelief != 0};
    all.ReliefAllowance = std::max(+all.ReliefAllowance, 0.0f);
    if (!EditSettings(all, 2373, {
            {1881, &T::RampAngle,       Row::Number(5, 90)},
            {2371, &T::ReliefAllowance, Row::Number(0, 10)},
            {2372, &T::SpiralAngleStep, Row::Number(0, 30)},
            {2434, &T::FiltersSpikes},
            {2579, &T::SkipsTop},
            {2599, &T::ReducesRelief},
            {3339, &T::PathTolerance,   Row::Number(0, 0.1f, 4)},
        })) return;
    PutParam(GeneralBlock, static_cast<const TGeneralSettings&>(all));
    PutParam(ReliefPathBlock, static_cast<const TReliefPathSettings&>(all));
    params.filtersSpikes() = all.FiltersSpikes;
    params.skipsTop() = all.SkipsTop;
    roughing.ReducesRelief = all.ReducesRelief;
}

}  // namespace

char NormaliseStrategyLetter(char strategy, bool withContours, bool finishesAlone)
{
    const auto offered = StrategiesOffered(withContours, finishesAlone);
    const auto isOffered = [strategy](const TStrategy& row) { return row.letter == strategy; };
    const auto& stored = StrategyOf(strategy);
    if (std::ranges::any_of(offered, isOffered) || (stored.has(KeptOnPages) && !withContours)) return strategy;
    return withContours ? 'A' : stored.has(SpiralElsewhere) ? 'R' : 'B';
}

bool ValidateToolSequence(const TReliefMachiningParams& params)
{
    const auto& [roughing, intermediate, finishing] = params.passes;
    if (intermediate.ToolIndex >= 0)
        return roughing.ToolIndex >= 0 && finishing.ToolIndex >= 0 && WidthOf(intermediate) <= WidthOf(roughing) &&
            WidthOf(finishing) <= WidthOf(intermediate);
    if (roughing.ToolIndex >= 0 && finishing.ToolIndex >= 0) return WidthOf(finishing) <= WidthOf(roughing);
    return WidthOf(roughing) > 0 || WidthOf(finishing) > 0;
}

static bool RequireTool(bool there)
{
    constexpr int messageChooseTool = 4033;
    if (!there) ErrorBox(messageChooseTool);
    return there;
}

bool OneToolMachiningPage(TReliefMachiningParams& params, TReliefPass pass, const TPageFacts& facts)
{
    return RunMachiningPage({
        .title = pass == PassFinishing ? 3795 : 3796,
        .columns = {ColumnOf(params, pass, facts, true)},
        .furtherSettings = [&] { FurtherMachiningParams(params); },
        .accepts = [&] { return RequireTool(params.passes[pass].ToolIndex >= 0); },
    });
}

bool ThreeToolMachiningPage(TReliefMachiningParams& params, const TPageFacts& facts)
{
    constexpr int textOfFirstPass = 688, messageBadSequence = 685;
    constexpr const char* icons[] = {"WerkzeugF5", "WerkzeugF2", "WerkzeugF0"};
    TMachiningPage page{.title = 686, .firstColumn = PassFinishing, .furtherSettings = [&] { FurtherMachiningParams(params); }};
    for (const auto pass : {PassRoughing, PassIntermediate, PassFinishing}) {
        auto& column = page.columns.emplace_back(ColumnOf(params, pass, facts, false));
        column.title = GetProgramText(textOfFirstPass + pass);
        column.icon = icons[pass];
        if (params.passes[pass].ToolIndex >= 0) page.firstColumn = std::min<int>(page.firstColumn, pass);
    }
    page.accepts = [&] {
        if (!RequireTool(std::ranges::any_of(params.passes, [](const TRecord& record) { return record.ToolIndex >= 0; }))) return false;
        const bool valid = ValidateToolSequence(params);
        if (!valid) ErrorBox(messageBadSequence);
        return valid;
    };
    return RunMachiningPage(page);
}
