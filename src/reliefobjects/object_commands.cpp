#include "reliefobjects/object_commands.h"

#include <algorithm>
#include <iterator>
#include <ranges>
#include <set>
#include <utility>

#include "paths/path_optimisation.h"
#include "relief/dialog/selection_vectors.h"
#include "relief/open_and_save.h"
#include "relief/relief_drawing.h"
#include "reliefobjects/engraved_lines.h"
#include "reliefobjects/kernels/cell_fill.h"
#include "reliefobjects/kinds/relief_insert.h"
#include "reliefobjects/kinds/slope.h"
#include "reliefobjects/object_browser.h"
#include "reliefobjects/object_dialog.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_list.h"
#include "reliefobjects/object_order.h"
#include "reliefobjects/object_settings.h"
#include "reliefobjects/object_storing.h"
#include "reliefobjects/recompute.h"
#include "services/current_command.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "ui/main_window.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "ui/world_view.h"
#include "vectorops/selection_handles.h"

namespace {

constexpr int TextPickToOrder = 1168, TextCannotMove = 2123, TextPickObject = 2304, TextPickNewVectors = 2305, TextDragObject = 4468;

constinit size_t BrowserIndex = 0;            // where it begins next time

using TIndexes = std::set<size_t>;

// --- picking ---

bool RequireObjects(const TObjectLayer& layer)
{
    if (layer.objects.empty()) ErrorBox(MessageNothingThere);
    return !layer.objects.empty() && ReturnSelectionToFile(PoolFile);
}

struct TNearestObject { size_t index = 0; float distance = TFoundRecord().distance; };

TNearestObject NearestObject(const TObjectLayer& layer, TVectorRecord2D point)
{
    TNearestObject nearest;
    for (size_t i = 0; i < layer.objects.size(); i++) {
        const auto found = FindNearestRecord(layer.element(i), point, FindSegments);
        if (found.distance <= nearest.distance) nearest = {i, found.distance};       // of several on the same vectors the last, whose number shows
    }
    return nearest;
}

int LayerOfNearestObject(TVectorRecord2D point)
{
    int best = ReliefObjectLayer;
    float distance = NearestObject(ReadObjectLayer(), point).distance;
    for (int layer = 0; layer <= HighestLayer; layer++) {
        const auto nearest = LayerRecordCounts[layer] > 0 ? NearestObject(ReadObjectLayer(layer), point) : TNearestObject();
        if (nearest.distance >= distance) continue;
        distance = nearest.distance;
        best = layer;
    }
    return best;
}

std::optional<size_t> ClickReliefObject(int promptText)    // the nearest, however far
{
    const auto layer = ReadObjectLayer();
    if (!RequireObjects(layer)) return {};
    if (promptText == TextPickToOrder) DrawObjectNumbers(layer, OrderAsStored(layer));
    const auto point = AskPoint(GetProgramText(promptText));
    WaitMouseRelease();
    if (point.kind != KindPoint) return {};
    const size_t index = NearestObject(layer, point).index;
    DrawReliefObject(layer, index, ColorOfPickedObject);
    return index;
}

TIndexes PickReliefObjects(const TObjectLayer& layer)      // by a click or a box
{
    if (!RequireObjects(layer)) return {};
    PickObjectVectors();
    std::set<std::tuple<float, float, float>> starts;
    for (const auto& r : SelectionActive ? LoadActiveVectors() : TVectorArray())
        if (r.kind == KindContour) starts.emplace(+r.x, +r.y, +r.z);
    ClearSelection();

    TIndexes picked;
    const auto isPicked = [&](const TVectorRecord& r) { return r.kind == KindContour && starts.contains({+r.x, +r.y, +r.z}); };
    for (size_t i = 0; i < layer.objects.size(); i++)
        if (std::ranges::any_of(layer.element(i), isPicked)) picked.insert(i);
    RefreshView();
    for (const size_t index : picked) DrawReliefObject(layer, index, ColorOfPickedObject);
    return picked;
}

// The first of those. With Ctrl held the nearest may lie in another layer, which then becomes the objects' layer.
std::optional<size_t> PickReliefObject()
{
    const auto layer = ReadObjectLayer();
    const auto picked = PickReliefObjects(layer);
    const bool anyLayer = !layer.objects.empty() && !CtrlKeyUp() && MouseState() != MouseRight;
    if (const int other = anyLayer ? LayerOfNearestObject(CursorWorldPos) : ReliefObjectLayer; other != ReliefObjectLayer) {
        SwitchReliefObjectLayer(other);
        return {};
    }
    return picked.empty() ? std::nullopt : std::optional(*picked.begin());
}

// --- what is done with them ---

enum TOutcome { Unchanged, Rearranged, Reshaped };         // only the last is worth a relief that was reworked by hand

TOutcome RearrangedIf(bool done) { return done ? Rearranged : Unchanged; }
TOutcome ReshapedIf(bool done) { return done ? Reshaped : Unchanged; }

TOutcome EditObject(size_t index) { return ReshapedIf(OpenReliefObjectDialog(index)); }

// Records of KindLine without a height only mark something. As lines of their own they would be milled at another depth.
TVectorArray WithoutMarks(const TVectorArray& contours)
{
    TVectorArray paths;
    for (auto& path : SplitIntoPolylines(contours)) {
        for (auto& r : path) r.z = std::max(+r.z, 0.0f);
        if (std::ranges::all_of(path, [](const TVectorRecord& r) { return r.z == 0; })) DropHeights(path);
        Append(paths, path);
    }
    return paths;
}

TVectorArray VectorsOf(const TObjectLayer& layer, const TIndexes& objects)
{
    TVectorArray vectors;
    for (const size_t index : objects) {
        auto contours = PlainContours(layer.element(index));
        const auto object = layer.load(index);
        if (object && object->kind == ObjectMirrorApex) DropHeights(contours);     // they are factors
        if (object && object->kind == ObjectLineEngraving && HasControlPoints(contours)) contours = DropControlPoints(contours);
        contours = WithoutMarks(contours);
        if (ClassesOfContours(contours) != SinglePoints) contours = PlainContours(OptimisedPaths(contours, {.boxSize = SamePointDistance}));
        Append(vectors, contours);
    }
    return vectors;
}

TOutcome CopyAsVectors(const TObjectLayer& layer, const TIndexes& objects)
{
    if (!objects.empty()) ChangeObjects({.layer = layer.records, .givenToPool = VectorsOf(layer, objects)});
    return Unchanged;
}

// What is selected goes into the pool, else copies of what the user picks in the objects' layer. Plain vectors may lie there, too.
void ReliefObjectsToSelection()
{
    const bool copies = !SelectionActive;
    if (copies && ReadObjectLayer().records.empty()) return SayWhereVectorsComeFrom();
    TakeUndoSnapshot();                       // before anything is selected
    if (!copies) return void(ReturnSelectionToFile(PoolFile));
    PickObjectVectors();
    if (!SelectionActive) return;
    TObjectLayer picked{LoadActiveVectors(), {}, ReadAllObjectProperties()};
    picked.objects = FindObjects(picked.records);
    const auto all = OrderAsStored(picked);
    auto vectors = VectorsOf(picked, {all.begin(), all.end()});
    const auto plain = WithElements(picked, [](size_t) { return std::span<const TVectorRecord>(); });
    Append(vectors, plain);
    if (AddFreeVectors(vectors)) ClearSelection();
}

// Their lines stay in the store, where they do no harm: a copy of the object may lie in another layer.
TOutcome DeleteOrDissolve(const TObjectLayer& layer, const TIndexes& objects)
{
    enum { Dissolve = 2, Delete = 3 };
    if (objects.empty()) return Unchanged;
    const std::vector<TChoiceButton> buttons{{GetProgramText(TextCancel), "Abbruch"}, {GetProgramText(2368), "OK"}, {GetProgramText(2369), "LOESCHEN"}};
    const int choice = ShowChoiceBox(GetProgramText(2014), GetProgramText(1019), buttons, Dissolve, Delete);
    if (choice != Dissolve && choice != Delete) return Unchanged;
    const auto staying = [&](size_t i) { return objects.contains(i) ? std::span<const TVectorRecord>() : layer.element(i); };
    const auto vectors = choice == Dissolve ? VectorsOf(layer, objects) : TVectorArray();
    return RearrangedIf(ChangeObjects({.layer = WithElements(layer, staying), .givenToPool = vectors}));
}

TOutcome Reorder(size_t index)
{
    const auto now = ObjectOrderWindow(index);
    BrowserIndex = now.value_or(BrowserIndex);
    return RearrangedIf(now.has_value());
}

std::unique_ptr<TReliefObject> LoadAt(size_t index)
{
    auto object = ReadObjectLayer().load(index);
    if (object) object->place = index;
    return object;
}

TVectorRecord2D CentreOf(const TVectorArray& contours)
{
    const auto box = VectorArrayExtents(contours);
    return {KindPoint, (box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2};
}

bool StoreMoved(TReliefObject& object, const TPlaneMap& map)       // places and directions among its values go along
{
    object.Moved(map);
    return StoreReliefObject(object);
}

TOutcome ExchangeObjectGeometry(size_t index)
{
    const auto object = LoadAt(index);
    if (!object) return Unchanged;
    const auto centre = CentreOf(object->contours);
    const float depth = std::max(+VectorArrayExtents3D(object->contours).max.z, 0.0f);
    const auto vectors = PickMoreVectors(TextPickNewVectors);
    object->poolRecords = SelectionActive ? LoadActiveVectors().size() : 0;
    if (!ReturnSelectionToFile(PoolFile) || vectors.empty() || !TakeVectors(*object, vectors)) return Unchanged;
    if (object->kind == ObjectLineEngraving) object->contours = WithHeights(object->contours, depth, depth);
    const auto now = CentreOf(object->contours);
    const TPlaneMap way{.to = {now.x, now.y}, .from = {centre.x, centre.y}};
    if (object->kind != ObjectGuideCurves)    // whose first curve alone was exchanged
        for (auto& r : object->secondPart) way.apply(r);
    return RearrangedIf(StoreMoved(*object, way));
}

// The handles work on a copy in the selection, as plain contours: the marks in the z of a stored element wouldn't survive them.
std::optional<TPlaneMap> TransformWithHandles(TReliefObject& object)       // none: all is where it was
{
    auto before = object.contours;
    Append(before, object.secondPart);
    if (!SaveActiveVectors(before)) return {};
    SetSelectionActive(true);
    DrawActiveVectorsHighlighted();
    PrintStatusLine(-1, GetProgramText(TextDragObject));
    const auto overlay = std::exchange(ViewContents.overlay, DrawActiveVectorsHighlighted);
    RunSelectionHandles();
    ViewContents.overlay = overlay;
    const auto after = LoadActiveVectors();
    ClearSelection();
    RefreshStatusLine();

    const auto inPlace = [](const TVectorRecord& a, const TVectorRecord& b) { return a.x == b.x && a.y == b.y && a.z == b.z; };
    if (CloseRequested || after.size() != before.size() || std::ranges::equal(after, before, inPlace)) return {};
    const size_t split = object.contours.size();
    object.contours = PlainContours(std::span(after).first(split));
    object.secondPart = PlainContours(std::span(after).subspan(split));
    auto map = MapBetween(before, after);
    constexpr double rounding = 1e-5;         // right angles stay right
    for (double* factor : {&map.xx, &map.xy, &map.yx, &map.yy})
        if (std::abs(*factor - std::round(*factor)) < rounding) *factor = std::round(*factor);
    return map;
}

TOutcome MoveObject(size_t index)
{
    const auto object = LoadAt(index);
    if (!object || (FindReliefObjectKind(object->kind)->flags & KindStays)) {
        ErrorBox(TextCannotMove);
        return Unchanged;
    }
    const auto map = TransformWithHandles(*object);
    return ReshapedIf(map && StoreMoved(*object, *map));
}

TOutcome BrowseObjects()
{
    const auto layer = ReadObjectLayer();
    if (!RequireObjects(layer)) return Unchanged;
    const auto action = RunObjectBrowser(layer, BrowserIndex);
    ErrorCode = 0;
    switch (action) {
    case BrowserEdits: return EditObject(BrowserIndex);
    case BrowserOrders: return Reorder(BrowserIndex);
    case BrowserDeletes: return DeleteOrDissolve(layer, {BrowserIndex});
    case BrowserCopies: return CopyAsVectors(layer, {BrowserIndex});
    case BrowserExchanges: return ExchangeObjectGeometry(BrowserIndex);
    case BrowserCancelled: break;
    }
    return Unchanged;
}

TOutcome WithObject(std::optional<size_t> index, TOutcome (*action)(size_t)) { return index ? action(*index) : Unchanged; }

template <TOutcome (*Action)(const TObjectLayer&, const TIndexes&)>
TOutcome WithPickedObjects()
{
    const auto layer = ReadObjectLayer();
    return Action(layer, PickReliefObjects(layer));
}

// --- the commands ---

constexpr struct { int command; TOutcome (*run)(); } ChangingCommands[] = {
    {1730, [] { return WithObject(PickReliefObject(), EditObject); }},
    {1732, WithPickedObjects<DeleteOrDissolve>},
    {1733, [] { return WithObject(ClickReliefObject(TextPickToOrder), Reorder); }},
    {1734, BrowseObjects},
    {1737, [] { return WithObject(PickReliefObject(), MoveObject); }},
    {1772, WithPickedObjects<CopyAsVectors>},
    {1775, [] { return WithObject(ClickReliefObject(TextPickObject), ExchangeObjectGeometry); }},
};

// A new object has shaped the relief already. On one that was opened or retouched it stays like that: the pass would lose the rest.
void AutoRecomputeAfterNew(bool created)
{
    if (created && ObjectsCanRebuildRelief()) AutoRecomputeReliefObjects();
}

// A drawing doesn't say in which layer its objects lie, and another one may have been in use before it was opened.
void RecalculateCommand()
{
    constexpr int textNoneHere = 6731, textLieIn = 6732, textGoThere = 6733;
    std::vector<int> others;
    if (!HasReliefObjects(ReliefObjectLayer)) std::ranges::copy_if(std::views::iota(0, LayerCount), std::back_inserter(others), HasReliefObjects);
    if (others.empty()) return void(RecomputeReliefObjects());
    std::string list;
    for (const int layer : others) list += (list.empty() ? " " : ", ") + IntToText(layer);
    const auto question = GetProgramText(textNoneHere) + ' ' + IntToText(ReliefObjectLayer) + ".\r\n" + GetProgramText(textLieIn) + list + ".\r\n" +
                          GetProgramText(textGoThere) + ' ' + IntToText(others.front()) + '?';
    if (AskYesNo(question)) SwitchReliefObjectLayer(others.front());
    else RecomputeReliefObjects();
}

constexpr struct { int command; void (*run)(); } OtherCommands[] = {
    {1714, RunReliefHeightProbe},
    {1715, [] { NewReliefCommand() && RecomputeReliefObjects(); }},
    {1731, RecalculateCommand},
    {1736, PatternObjectPalette},
    {1742, [] { if (NewReliefCommand()) RecomputeReliefObjectsStepwise(); }},
    {1768, [] { ReliefObjectsToSelection(); RedrawRelief(); }},
    {1774, ReliefObjectSettingsCommand},
    {1777, CreateFourPointSlope},
    {1822, SpecialFormsPalette},
    {1829, [] { AutoRecomputeAfterNew(InsertPictureRelief()); }},
};

bool RunRowOf(int command)
{
    for (const auto& row : OtherCommands) {
        if (row.command != command) continue;
        row.run();
        return true;
    }
    for (const auto& row : ChangingCommands) {
        if (row.command != command) continue;
        const auto outcome = row.run();
        RefreshView();
        if (outcome == Reshaped) AutoRecomputeReliefObjects();
        if (outcome == Rearranged) AutoRecomputeUnlessReworked();
        return true;
    }
    const auto kinds = ReliefObjectKinds();
    const auto kind = std::ranges::find(kinds, command, &TReliefObjectKind::command);
    if (command == 0 || kind == kinds.end()) return false;
    const bool created = CreateReliefObject(kind->kind);
    if (kind->flags & KindRecomputes) AutoRecomputeAfterNew(created);
    return true;
}

}  // namespace

void BeginReliefObjectCommands() { BrowserIndex = 0; }

bool RunReliefObjectCommand(int command)
{
    const TOneUndoStep step;                  // the relief goes with its objects
    const bool known = RunRowOf(command);
    WarnOfHeightsCutOff();
    return known;
}

void SwitchReliefObjectLayer(int layer)
{
    TakeUndoSnapshot(UndoObjectLayer | UndoReliefFile);
    SetReliefObjectLayer(layer, false);
    BeginReliefObjectCommands();
    RecomputeReliefObjects();
    RedrawToExtents("", PlateExtents, ModeRelief);
}

// Both are relief objects, so that they stay when the relief is computed again.
void ReliefProjectionShapeMenu()
{
    constexpr int lineObject = 1724, polyradiusObject = 1807;
    RunOperationMenu(UndimmedMenu(5810), {
        {5824, "PPolyring", [] {}, MenuUnavailable},
        {2395, "PPolyRad", [] { RunReliefObjectCommand(polyradiusObject); }},
        {5825, "PSattel", [] {}, MenuUnavailable},
        {5826, "PLiegKegel", [] {}, MenuUnavailable},
        {2727, "PPolylinie", [] { RunReliefObjectCommand(lineObject); }},
        {5827, "PPolyring", [] {}, MenuUnavailable},
    });
}
