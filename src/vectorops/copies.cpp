#include "vectorops/copies.h"

#include <cmath>
#include <functional>
#include <optional>
#include <string>
#include <utility>

#include "platform/files.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/layer_window.h"
#include "store/object_properties.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_changes.h"
#include "store/undo.h"
#include "text/text_layout.h"
#include "tools/path_file_tools.h"
#include "ui/main_window.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "vectorops/cursor_preview.h"

namespace {

constexpr int MessageDiskFull = 59, MessageTooManyTexts = 1920, MessageTooFew = 6591;

// --- how many, how far apart ---------------------------------------------------------------------

struct TCopySettings {
    int Columns = 1, Rows = 1;                // a row of copies is one of columns, which may slope
    float StepX = 0, StepY = 0;
};

bool AskCopies(TCopyPattern pattern, TCopySettings& settings)
{
    using T = TCopySettings;
    const bool grid = pattern == CopyGrid;
    if (!EditSettings(settings, grid ? 574 : 579, {
            {grid ? 575 : 580, &T::Columns, Row::Whole(1, 999, 3)},
            {576, &T::Rows, Row::Whole(1, 999, 3), {}, grid},
            {577, &T::StepX, Row::Number(-9999, 9999)},
            {578, &T::StepY, Row::Number(-9999, 9999)},
        }, {.Picture = {grid ? "KachelBild" : "ReiheBild", 80, 64}})) return false;
    const float width = settings.StepX * float(settings.Columns), height = settings.StepY * float(grid ? settings.Rows : settings.Columns);
    const bool far = std::max(std::abs(width), std::abs(height)) >= 10000;
    const bool copies = settings.Columns > 1 || settings.Rows > 1, apart = settings.StepX != 0 || settings.StepY != 0;
    WaitMouseRelease();
    if (copies && apart && !far) return true;
    ErrorBox(copies ? MessageBeyondLimits : MessageTooFew);
    return false;
}

// Where the copies come, the first on the original. Every other row of a grid runs backwards, so that the tool doesn't travel far.
std::vector<TPointTransform> PlacesOf(TCopyPattern pattern, const TCopySettings& settings)
{
    std::vector<TPointTransform> places;
    if (pattern == CopyRow) {
        for (int i = 0; i < settings.Columns; i++) places.push_back({MovePoints, float(i) * settings.StepX, float(i) * settings.StepY});
        return places;
    }
    for (int row = 0; row < settings.Rows; row++)
        for (int i = 0; i < settings.Columns; i++)
            places.push_back({MovePoints, float(row % 2 ? settings.Columns - 1 - i : i) * settings.StepX, float(row) * settings.StepY});
    return places;
}

bool HasRoomFor(int64_t records, int64_t copies)
{
    const int64_t free = FreeDiskBytes(DataFolder);
    if (free < 0 || records * copies * int64_t(sizeof(TVectorRecord)) < free) return true;
    ErrorBox(MessageDiskFull);
    return false;
}

// Appends copy after copy, however many there are. False: stopped by the user or a full disk; what was written stays.
using TPlacing = std::function<void(TVectorArray& copy, size_t number)>;
using TAppending = std::function<bool(const TVectorArray& copies)>;
bool AppendCopies(const TVectorArray& records, size_t count, const TPlacing& place, const TAppending& append)
{
    constexpr size_t recordsAtOnce = 100000;
    const auto numbers = MergeObjectProperties(PropertiesOfElements(records), count - 1);
    if (!numbers) return false;
    TVectorArray waiting;
    bool stopped = false;
    for (size_t i = 1; i < count && !stopped; i++) {
        auto copy = records;
        RenumberElements(copy, (*numbers)[i - 1]);
        place(copy, i);
        Append(waiting, copy);
        stopped = EscPressed();
        if (waiting.size() < recordsAtOnce && !stopped && i + 1 < count) continue;
        if (!append(waiting)) return false;
        waiting.clear();
    }
    return !stopped;
}

void CopySelected(const TVectorArray& records, size_t count, const TPlacing& place)
{
    const auto places = PlacesOfCopies();
    if (std::ranges::count(places, NoPlace) == std::ssize(places)) {
        const auto toLayer = [](const TVectorArray& copies) { return AppendVectorFile(CurrentLayerFile(), copies); };
        if (ReturnSelectionToLayer()) AppendCopies(records, count, place, toLayer);
        return;
    }
    TVectorArray all;
    AppendCopies(records, count, place, [&](const TVectorArray& copies) {
        Append(all, copies);
        return true;
    });
    if (KeepPlacesOfCopies(all, PlacesOfCopies(all.size() / records.size()))) AppendVectorFile(SelectionFile, all);
    ReturnSelectionToLayer();
}

TVectorArray SelectedElements() { return ReadVectors(SelectionFile).value_or(TVectorArray{}); }

void FinishCopies()
{
    UpdateCurrentLayerCount();
    RedrawInMode(ModeDrawing);
}

}  // namespace

// --- copies of the selection ---------------------------------------------------------------------

void CopyInRow(TCopyPattern pattern)
{
    const auto records = SelectedElements();
    const auto box = VectorArrayExtents(records);
    TCopySettings settings{.StepX = box.max.x - box.min.x, .StepY = box.max.y - box.min.y};
    if (records.empty() || !AskCopies(pattern, settings)) return;
    const auto places = PlacesOf(pattern, settings);
    if (!HasRoomFor(std::ssize(records), std::ssize(places))) return;
    TakeUndoSnapshot();
    CopySelected(records, places.size(), [&](TVectorArray& copy, size_t i) { TransformElements(places[i], copy); });
    FinishCopies();
}

void RunRowCopyMenu()
{
    RunOperationMenu(579, {
        {1722, "REIHE", [] { CopyInRow(CopyRow); }},
        {1125, "ReihePolar", CopyCircular},
        {574, "SCHMulti", [] { CopyInRow(CopyGrid); }},
    });
}

namespace {

struct TCircleSettings {
    float CentreX = 0, CentreY = 0;
    int Copies = 4;
    float Start = 0, Total = 360, Step = 90;
    bool Turned = false;
};

float DegreesFrom(const TCircleSettings& settings, const TVectorRecord2D& place)
{
    const auto degrees = std::atan2(place.y - settings.CentreY, place.x - settings.CentreX) * 180 / Pi;
    return float(degrees < 0 ? degrees + 360 : degrees);
}

// Number, total and step depend on each other: after a change the dialog comes again with what follows from it.
bool AskCircle(TCircleSettings& settings)
{
    using T = TCircleSettings;
    const auto stored = GetParam(CircularCopyBlock);
    settings.Copies = stored.Copies, settings.Total = stored.TotalAngle, settings.Turned = stored.Turned == 'J';
    settings.Step = settings.Copies >= 2 ? settings.Total / float(settings.Copies) : 0;
    for (int suffix = 757;; suffix = 2877) {
        const auto before = settings;
        if (!EditSettings(settings, GetProgramText(1125) + ' ' + GetProgramText(suffix), {
                {1126, &T::CentreX, Row::Number(-9999.999f, 9999.999f)},
                {1127, &T::CentreY, Row::Number(-9999.999f, 9999.999f)},
                {1129, &T::Copies, Row::Whole(2, 1000)},
                {1130, &T::Start, Row::Number(-360, 360)},
                {1131, &T::Total, Row::Number(-360, 360)},
                {1132, &T::Step, Row::Number(-360, 360)},
                {1133, &T::Turned},
            })) return false;
        const bool divided = settings.Copies != before.Copies || settings.Total != before.Total, stepped = settings.Step != before.Step;
        if (divided) settings.Step = settings.Total / float(settings.Copies);
        else if (stepped) settings.Total = settings.Step * float(settings.Copies);
        PutParam(CircularCopyBlock, TStoredCircle{int16_t(settings.Copies), settings.Total, settings.Turned ? 'J' : 'N'});
        if (!divided && !stepped) return true;
    }
}

}  // namespace

void CopyCircular()
{
    const auto records = SelectedElements();
    if (!SelectionActive || records.empty()) return ErrorBox(MessageSelectFirst);
    const auto centre = AskPlace(GetProgramText(1134), {.snapsTo = SnapSelection});
    if (!centre) return;
    const auto middle = CentreOf(VectorArrayExtents(records));
    TCircleSettings settings{.CentreX = centre->x, .CentreY = centre->y};
    settings.Start = DegreesFrom(settings, middle);
    if (!AskCircle(settings)) return;
    TakeUndoSnapshot();
    CopySelected(records, settings.Copies, [&](TVectorArray& copy, size_t i) {
        const float angle = float(double(i) * settings.Step * Degree);
        TVectorRecord place{KindPoint, middle.x, middle.y, 0};
        TransformPoint({TurnPoints, angle, 0, settings.CentreX, settings.CentreY}, place);
        if (settings.Turned) TransformElements({TurnPoints, angle, 0, settings.CentreX, settings.CentreY}, copy);
        else TransformElements({MovePoints, place.x - middle.x, place.y - middle.y}, copy);
    });
    FinishCopies();
}

// --- from layer to layer -------------------------------------------------------------------------

void CopyVectorsToLayer(bool keep)
{
    const auto layer = ChooseLayer(CurrentLayer);
    if (!layer) return;
    TakeUndoSnapshot();
    const auto file = LayerFileName(*layer);
    auto elements = SelectedElements();
    const int home = ReadHome(SelectionFile).value_or(THome{CurrentLayer}).layer;
    const bool passes = FollowTool(elements, ToolsOfElements(elements, home), CutOf(ReadToolRecord(*layer)));
    if (keep && !AdoptElements(elements, PropertiesOfElements(elements))) return;
    const bool done = keep ? AppendVectorFile(file, elements) && ReturnSelectionToLayer()
                           : (*layer == home || WriteVectorFile(SelectionFile, elements)) && ReturnSelectionToFile(file);
    if (!done) ErrorBox(MessageShortWrite);
    UpdateLayerCount(*layer);
    FinishCopies();
    if (passes && *layer != home) TellOfPasses();
}

void CopyFromLayer()
{
    if (!ReturnSelectionToLayer()) return;
    const auto layer = ChooseLayer(CurrentLayer, ChooseSourceLayer);
    if (!layer) return;
    const int target = std::exchange(CurrentLayer, *layer);
    const auto source = CurrentLayerFile();
    if (ConfirmVectorFileEdit(source, EditAsksLines)) {
        PrintStatusLine(1, GetProgramText(384));
        do {
            WaitMouseRelease();
            PickVectors(source, PickWithoutUndo);
        } while (MouseState() != MouseRight);
        ClearStatusLine();
    }
    auto picked = SelectionActive ? SelectedElements() : TVectorArray{};
    const bool passes = FollowTool(picked, ToolsOfElements(picked, *layer), CutOf(ReadToolRecord(target)));
    const bool returned = ReturnSelectionToLayer();
    CurrentLayer = target;
    if (picked.empty() || !returned) return;
    TakeUndoSnapshot();
    if (!AdoptElements(picked, PropertiesOfElements(picked))) return;
    AppendVectorFile(CurrentLayerFile(), picked);
    FinishCopies();
    if (passes) TellOfPasses();
}

// --- copies of whole layers ----------------------------------------------------------------------

namespace {

// All lines stay; the copies follow as far as there is room.
void CopyTexts(const std::vector<TPointTransform>& places, int layer)
{
    auto store = ReadTextStore();
    std::erase_if(store.lines, [](const TTextSlot& slot) { return !TextLineHasText(slot.line); });
    std::vector<TTextSlot> originals;
    for (const auto& slot : store.lines)
        if (layer < 0 || slot.line.layer == layer) originals.push_back(slot);
    for (size_t i = 1; i < places.size() && !originals.empty(); i++) {
        if (EscPressed()) break;
        if (store.lines.size() + originals.size() > MaxTextLines) {
            InfoBox(GetProgramText(MessageTooManyTexts));
            break;
        }
        for (auto& original : originals) {
            AdvanceSerialNumber(original.line, store.header.serialStart);
            auto& copy = store.lines.emplace_back(original);
            copy.line.x += places[i].a;
            copy.line.y += places[i].b;
            copy.frame = LayoutTextLine(store.header, copy.line);
        }
    }
    WriteTextStore(store);
    LoadTextStoreHeader();
}

std::vector<std::string> LayerFiles(TLayerFamily family, bool currentOnly)
{
    if (currentOnly) return {CurrentLayerFile()};
    std::vector<std::string> files;
    for (int layer = 0; layer < (family == DrawingLayers ? HighestLayer + 1 : PathLayerCount); layer++)
        if (VectorRecordCount(LayerFileOfFamily(family, layer)) > 0) files.push_back(LayerFileOfFamily(family, layer));
    return files;
}

bool CopyLayer(const std::string& file, TLayerFamily family, const std::vector<TPointTransform>& places)
{
    auto records = ReadVectors(file).value_or(TVectorArray{});
    if (BoxAtHead(records)) {                 // it wouldn't hold the copies
        records.erase(records.begin(), records.begin() + 2);
        if (!WriteVectorFile(file, records)) return false;
    }
    // 3-D and relief paths have one head for all, unless their depth grows from path to path.
    if (family != DrawingLayers && CollectPathTools(records).size() <= 1)
        records.erase(records.begin(), records.begin() + std::min<ptrdiff_t>(PathHeaderLength, std::ssize(records)));
    return AppendCopies(records, places.size(), [&](TVectorArray& copy, size_t i) { TransformElements(places[i], copy); },
                        [&](const TVectorArray& copies) { return AppendVectorFile(file, copies); });
}

}  // namespace

void CopyLayoutInRows(TCopyPattern pattern, TLayerFamily family, bool withTexts)
{
    const bool drawing = family == DrawingLayers, currentOnly = drawing && !LayoutAllLayers;
    if (drawing && !ReturnSelectionToLayer()) return;
    const int textLayer = currentOnly ? CurrentLayer : -1;
    const auto files = LayerFiles(family, currentOnly);
    int64_t records = 0;
    TExtentsRecord box = PlateExtents;
    for (const auto& file : files) {
        const auto layer = ReadVectors(file).value_or(TVectorArray{});
        records += std::ssize(layer);
        box = UnionExtents(box, VectorArrayExtents(layer));
    }
    if (records == 0 && !(withTexts && CountTextLines(textLayer) > 0)) return ErrorBox(MessageNothingThere);
    TCopySettings settings{.StepX = box.max.x - box.min.x, .StepY = box.max.y - box.min.y};
    if (!AskCopies(pattern, settings)) return;
    const auto places = PlacesOf(pattern, settings);
    if (!HasRoomFor(records, std::ssize(places))) return;

    if (drawing) TakeUndoSnapshot(withTexts ? UndoTexts : 0);
    const bool copied = std::ranges::all_of(files, [&](const std::string& file) { return CopyLayer(file, family, places); });
    if (copied && withTexts) CopyTexts(places, textLayer);
    CountAllLayers();
    RedrawInMode(ModeDrawing);
}

void RunLayoutRowCopyMenu(TLayerFamily family, bool withTexts)
{
    RunOperationMenu(579, {
        {1722, "REIHE", [=] { CopyLayoutInRows(CopyRow, family, withTexts); }},
        {574, "SCHMulti", [=] { CopyLayoutInRows(CopyGrid, family, withTexts); }},
    });
}
