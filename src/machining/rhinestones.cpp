#include "machining/rhinestones.h"

#include <algorithm>

#include "machining/machined_path.h"
#include "machining/stone_placing.h"
#include "paths/end_feed.h"
#include "paths/hole_dialogs.h"
#include "paths/holes.h"
#include "services/drawing_state.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/curve_points.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "ui/help_texts.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/status_line.h"

namespace {

using T = TStoneSettings;
using TRow = TSettingsRow<T>;

TStoneSettings ReadSettings()
{
    auto settings = GetParamPart<T>(HolePatternBlock);
    settings.Layer = int16_t(std::clamp<int>(+settings.Layer, 0, HighestLayer));
    return settings;
}

// --- placing -------------------------------------------------------------------------------------

// Choices count from 1.
TRow ChoiceRow(int caption, int16_t T::* field, std::vector<TDialogText> choices, int firstValue)
{
    TRow row{caption, field, Row::Choice(std::move(choices), 13)};
    row.Show = [=](const T& settings, TParamDialogItem& item) { item.Value = float(FieldOf(settings, field) - firstValue + 1); };
    row.Take = [=](T& settings, const TParamDialogItem& item) { SetFieldOf(settings, field, int16_t(int(item.Value) + firstValue - 1)); };
    return row;
}

TRow StepRow() { return {3956, &T::Step, Row::Number(0.1f, 1000)}; }
TRow LeastDistanceRow() { return {3957, &T::LeastDistance, Row::Number(0.05f, 1000)}; }
TRow SpacingRow() { return ChoiceRow(3326, &T::Spacing, {3958, 3959, 3960, 3961}, SpacingExact); }
TRow BorderRow() { return {3968, &T::OnBorder}; }
TRow LayerRow() { return {1423, &T::Layer, Row::Layer()}; }

bool AskAlongPath(T& settings)
{
    return EditSettings(settings, 3963, {StepRow(), LeastDistanceRow(), SpacingRow(), {3962, &T::StepGrowth, Row::Number(0.1f, 10)}, LayerRow()});
}

bool AskAreaFill(T& settings)
{
    return EditSettings(settings, 3969, {
        ChoiceRow(3964, &T::Fill, {3965, 3966}, FillWithLines),
        {141, &T::Angle, Row::Number(-180, 180)},
        {3967, &T::Inset, Row::Number(0, 100)},
        BorderRow(), StepRow(), LeastDistanceRow(), SpacingRow(), LayerRow(),
    });
}

bool AskGrid(T& settings)
{
    return EditSettings(settings, 3972, {
        StepRow(),
        {3970, &T::Distance, Row::Number(0.1f, 1000)},
        {3452, &T::StepGrowth, Row::Number(0.1f, 10)},
        {3453, &T::RowGrowth, Row::Number(0.1f, 10)},
        {3971, &T::Angle, Row::Number(-180, 180)},
        {3454, &T::Seed, Row::Whole(0, 100)},
        BorderRow(), LeastDistanceRow(), LayerRow(),
    });
}

bool AskPattern(T& settings)
{
    constexpr int clickPosition = 6;
    const bool accepted = EditSettings(settings, 3979, {
        ChoiceRow(3973, &T::Pattern, {3974, 3975, 3976}, PatternSpiral),
        {3977, &T::Distance, Row::Number(0.1f, 1000)},
        {3978, &T::Centred, Row::YesNo()},
        BorderRow(), StepRow(), LeastDistanceRow(), SpacingRow(), LayerRow(),
    });
    if (!accepted || settings.Centred) return accepted;
    const auto centre = AskPointOnGrid(GetProgramText(clickPosition));
    settings.CentreX = centre.x;
    settings.CentreY = centre.y;
    return centre.kind != KindEmpty;
}

void PlaceStones(bool (*ask)(T&), TStones (*place)(const TVectorArray&, const T&))
{
    constexpr int tooManyPoints = 1097, stepIsHeld = 3954;
    constexpr float belowStep = 0.01f;
    auto settings = ReadSettings();
    if (!TakeContoursToMachine(EditAsksPaths | EditAsksLines) || !ask(settings)) return;
    settings.LeastDistance = std::min(+settings.LeastDistance, settings.Step - belowStep);
    settings.SizeMode = 0;
    settings.SizeFactor = 1;
    if (place != PlaceStonesOnGrid) settings.RowGrowth = 1;
    if (place != PlaceStonesOnGrid && place != PlaceStonesAlongPaths) settings.StepGrowth = 1;
    PutParamPart(HolePatternBlock, settings);

    const auto stones = place(ContoursToMachine(), settings);
    if (ErrorCode > 0) return;
    if (stones.stepHeld) InfoBox(GetProgramText(stepIsHeld));
    if (stones.tooMany) InfoBox(GetProgramText(tooManyPoints));
    if (stones.places.empty()) return InfoBox(GetProgramText(MessageNothingThere));

    TVectorArray records;
    for (const auto& stone : stones.places) records.insert(records.end(), {{KindContour, stone.x, stone.y}, stone});
    TContourMillingParams target;
    target.TargetLayer = settings.Layer;
    target.StoreWithTool = 'N';
    target.DeleteOriginals = place == FillAreaWithStones ? settings.DeleteOriginals : 'N';
    StoreMachinedPath(records, target, {});
}

// --- what becomes of the stones of a layer -------------------------------------------------------

// None: the user was told.
TVectorArray StonesOfLayer(int layer)
{
    constexpr int notOnlyStones = 3955;
    if (SelectionActive && !ReturnSelectionToLayer()) return {};
    const auto file = LayerFileName(layer);
    if (const bool empty = VectorRecordCount(file) == 0; empty || !FileHoldsOnlyPoints(file)) {
        InfoBox(GetProgramText(empty ? MessageNothingThere : notOnlyStones));
        return {};
    }
    auto stones = ReadVectorFile(file);
    std::erase_if(stones, [](const auto& r) { return r.kind != KindContour; });
    return stones;
}

// The shape lies around the origin.
void AppendAtStones(TVectorArray& records, const TVectorArray& shape, const TVectorArray& stones)
{
    for (const auto& stone : stones) {
        auto moved = shape;
        TransformRecords({MovePoints, stone.x, stone.y}, moved);
        Append(records, moved);
    }
}

void ReplaceStones(int layer, const TVectorArray& records)
{
    TakeUndoSnapshot();
    WriteVectorFile(LayerFileName(layer), records);
    UpdateLayerCount(layer);
}

void MakeCircles()
{
    auto settings = ReadSettings();
    if (!EditSettings(settings, 3981, {{3980, &T::HoleDiameter, Row::Number(0.1f, 100)}, LayerRow()})) return;
    const auto stones = StonesOfLayer(settings.Layer);
    if (stones.empty()) return;
    PutParamPart(HolePatternBlock, settings);
    const float radius = settings.HoleDiameter / 2;
    TVectorArray circles;
    AppendAtStones(circles, EllipseInBoxToPoints({{KindBoxMin, -radius, -radius}, {KindBoxMax, radius, radius}}), stones);
    ReplaceStones(settings.Layer, circles);
}

bool AskHoles(T& settings)
{
    int tool = std::clamp<int>(+settings.Tool, 0, ToolCount - 1), layer = settings.Layer;
    float diameter = settings.HoleDiameter;
    if (!RunHoleOperationWindow(GetProgramText(3982), {"BohrungBild", 80, 64}, tool, layer, {{GetProgramText(1424), diameter, 0.1f, 100}})) return false;
    settings.Tool = int16_t(tool);
    settings.Layer = int16_t(layer);
    settings.HoleDiameter = diameter;
    return true;
}

void MakeHoles()
{
    auto settings = ReadSettings();
    if (!AskHoles(settings)) return;
    PutParamPart(HolePatternBlock, settings);
    auto tool = ReadToolRecord(settings.Tool);
    const auto stones = StonesOfLayer(settings.Layer);
    if (stones.empty() || !ValidateTool(tool)) return;

    const float toolRadius = CuttingRadius(tool), radius = settings.HoleDiameter / 2;
    if (radius < toolRadius - SamePointDistance && !MayDrillTooWide()) return;
    TVectorArray hole, path;
    if (!AppendHoleAtPoint(hole, {KindPoint}, tool, std::max(radius, toolRadius), toolRadius)) return;
    if (radius > toolRadius + SamePointDistance) ReduceFeedAtContourEnd(hole, toolRadius, tool);
    AppendAtStones(path, hole, stones);
    const TContourMillingParams params{.ToolNumber = settings.Tool, .TargetLayer = settings.Layer, .DeleteOriginals = 'J'};
    ReplaceStones(settings.Layer, WithPathHeader(path, params, {tool, FamilyHoles, stones}));
    LetLayerGoOut(settings.Layer);
}

constexpr int CommandRhinestones = 803;
constexpr struct { int text; const char* icon; void (*run)(); int state = EntryBlack; } Entries[] = {
    {3963, "_RS_Strecke", [] { PlaceStones(AskAlongPath, PlaceStonesAlongPaths); }},
    {3969, "_RS_Flaeche", [] { PlaceStones(AskAreaFill, FillAreaWithStones); }},
    {3972, "_RS_Raster", [] { PlaceStones(AskGrid, PlaceStonesOnGrid); }},
    {3979, "_RS_FlaechF", [] { PlaceStones(AskPattern, PlaceStonesOnPattern); }},
    {3981, "_RS_KREISE", MakeCircles, EntryChosen},
    {3982, "_RS_Bohrzyklen", MakeHoles, EntryChosen},
    {1154, "HILFE_W", [] { ShowHelpTopic(CommandRhinestones); }},
};

}  // namespace

void RunRhinestonePlacement()
{
    constexpr int title = 4026;
    auto menu = MenuAtCursor(title);
    SetPopupPicture("RhinestonePic1", 54, 157, menu);
    for (const auto& entry : Entries) menu.Entries.push_back({GetProgramText(entry.text), entry.icon, entry.state});
    const int chosen = ShowPopupMenu(menu);
    if (chosen <= 0) return;
    Entries[chosen - 1].run();
    EndMachining();
}
