#include "machining/path_list_editor.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

#include "edit/path_view_3d.h"
#include "machining/contour_milling.h"
#include "machining/machined_path.h"
#include "machining/path_list_windows.h"
#include "paths/contours.h"
#include "paths/depth_passes_command.h"
#include "services/error_reporter.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/depth_display.h"
#include "store/extents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/layer_window.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "tools/made_paths.h"
#include "tools/path_file_tools.h"
#include "ui/main_window.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/spin_box.h"
#include "ui/work_area.h"
#include "ui/world_view.h"
#include "vectorops/layout_files.h"

namespace {

constexpr int GroupChanges = 0x40, GroupOperation = 0x20;
constexpr int TitleOfList = 2119, PathPointedAt = -10;     // a right click in the work area, in place of an entry

// One that an older version made was recorded without its points. It counts as edited, and as long as it lies round what it was made from.
std::optional<TFoundPath> FindPathOf(const TCamOperation& operation, const TVectorArray& path)
{
    constexpr float rounding = 0.01f;
    if (const auto made = PathMadeBy(operation); !made.empty()) return FindMadePath(made, path);
    const auto from = CentreOf(VectorArrayExtents(ReadVectorFile(operation.QueueFile))), now = CentreOf(VectorArrayExtents(path));
    if (std::hypot(from.x - now.x, from.y - now.y) > rounding) return {};
    return TFoundPath{.since = {}, .edited = true};
}

// What the operation worked on, as it lies now that the path was moved, turned or mirrored. Nothing: they no longer fit together,
// or the user keeps what was done to the path since.
TVectorArray InputOf(const TCamOperation& operation, const TVectorArray& path)
{
    const auto found = FindPathOf(operation, path);
    if (!found) return InfoBox(TextLines({6184, 6183})), TVectorArray{};
    if (found->edited && !AskGoOn({6184, 6185})) return {};
    auto input = ReadVectorFile(operation.QueueFile);
    MoveWithPath(input, found->since);
    return input;
}

TVectorArray InDrawnOrder(const TVectorArray& recorded)  // what had no room for its tool stands at the end
{
    const auto narrowBefore = [](const TVectorArray& contour) { return -contour[0].z; };
    const auto contours = SplitContours(recorded);
    const auto tooNarrow = std::ranges::is_sorted_until(contours, {}, narrowBefore);
    std::vector<TVectorArray> drawn;
    std::ranges::merge(contours.begin(), tooNarrow, tooNarrow, contours.end(), std::back_inserter(drawn), {}, narrowBefore, narrowBefore);
    return JoinContours(drawn);
}

// An older version recorded all paths of a layer together.
TVectorArray PathBeforePasses(const TCamOperation& operation, const TVectorArray& path)
{
    const TPathList before(InputOf(operation, path));
    return before.paths.empty() ? before.records : before.recordsOf(0);
}

void OfferPassSettings(const TDepthPassOperation& passes)
{
    auto settings = GetParam(GeneralBlock);
    settings.ExtraDepth = passes.MirrorDepth;
    settings.Infeed = passes.LayerDepth;
    settings.PassDivision = passes.Division;
    settings.RampAngle = passes.PlungeAngle;
    settings.ContourWise = passes.Orientation;
    PutParam(GeneralBlock, settings);
}

class TPathListEditor {
public:
    bool Read();                              // false: there is no path
    void Run();

private:
    TPathList list;
    std::vector<size_t> order;                // as the list shows them
    size_t current = 0;
    bool undoTaken = false;

    size_t Last() const { return list.paths.size() - 1; }
    int Link() const { return FindPathOperation(list.records, list.paths[current].first); }
    void Show() const;
    void Select(size_t path);
    int ShowMenu(int title, const std::vector<TOperation>& entries, size_t place) const;
    std::vector<TOperation> Entries();
    int EntryOfArrow() const;

    void BeforeChange();
    bool Replace(const TVectorArray& replacement);
    void Reorder();
    void OrderByTool();
    void EditTools();
    void Delete();
    void CopyToLayer();
    bool CutInPasses(const TVectorArray& path, bool onceMore);
    void RemovePasses();
    void RerunOperation();
    void View() const;
};

// --- showing and choosing -------------------------------------------------------------------------

bool TPathListEditor::Read()
{
    list = TPathList(ReadVectorFile(CurrentLayerFile()));
    UpdateCurrentLayerCount();
    order.resize(list.paths.size());
    std::iota(order.begin(), order.end(), size_t(0));
    current = std::min(current, Last());
    return !list.paths.empty();
}

void TPathListEditor::Show() const
{
    RedrawToExtents(CurrentLayerFile(), PlateExtents, ModeFile);
    for (size_t path = 0; path <= Last(); path++) DrawPath(list, path, false);
    DrawPath(list, current, true);
}

void TPathListEditor::Select(size_t path)
{
    DrawPath(list, std::exchange(current, std::min(path, Last())), false);
    DrawPath(list, current, true);
}

// Below the list, which marks the place. The entry isn't run yet: the windows have to be gone for that.
int TPathListEditor::ShowMenu(int title, const std::vector<TOperation>& entries, size_t place) const
{
    constexpr int lineHeight = 21;
    const TPathListWindows windows(list, order, place);
    TPopupMenuRecord menu{.X = windows.left(), .Y = windows.bottom() + 1, .Title = GetProgramText(title), .CloseOnArrows = true, .DimBackground = false};
    for (const auto& entry : entries) menu.Entries.push_back({entry.text.str(), entry.icon, entry.state});
    const int chosen = ShowPopupMenuEx(menu, lineHeight, MenuReportsClickOutside, 0, ScreenMaxX - windows.left());
    const bool byKey = LastKey == KeyEscape || LastKey == 'N';      // they come as the right button too
    const bool pointed = chosen == MenuNone && MouseState() == MouseRight && !byKey && WorkAreaRegion.Contains(MouseX, MouseY);
    if (chosen != MenuLeftByArrow) WaitMouseRelease();
    return pointed && title == TitleOfList ? PathPointedAt : chosen;
}

std::vector<TOperation> TPathListEditor::Entries()
{
    const bool inPasses = list.paths[current].tool.DepthPassMark != 0;
    const auto operation = ReadCamOperation(Link());
    const auto when = [](bool possible) { return possible ? EntryBlack : MenuUnavailable; };
    return {
        {1491, "D_Erster",    [this] { Select(0); }},
        {1492, "D_Letzter",   [this] { Select(Last()); }},
        {1500, "D_Vorher",    [this] { Select(current == 0 ? 0 : current - 1); }},
        {1501, "D_Naechster", [this] { Select(current + 1); }},
        {2120, "SortUmkehr",  [this] { Reorder(); }, GroupChanges + when(Last() > 0)},
        {2014, "Loeschen",    [this] { Delete(); }, GroupChanges + EntryBlack},
        {2121, "Kopieren_W",  [this] { CopyToLayer(); }, GroupChanges + EntryBlack},
        {2122, "SpanTiefen",  [this] { CutInPasses(list.recordsOf(current), false); }, GroupChanges + (inPasses ? EntryGrey : EntryBlack)},
        {1683, "Werkzeug",    [this] { EditTools(); }, GroupChanges + EntryBlack},
        {2622, "Werkzeug",    [this] { OrderByTool(); }, GroupChanges + EntryBlack},
        {2118, "GRAFIKNEU",   [this] { View(); }, GroupChanges + EntryBlack},
        {1455, "VoxaInfo",    [this] { ShowCamOperation(Link()); }, GroupOperation + when(CanRunAgain(operation))},
        {5284, "SpanTiefen",  [this] { RemovePasses(); }, GroupOperation + when(operation.Kind == OperationDepthPasses)},
        {"Edit", "AUSWAHL",   [this] { RerunOperation(); }, GroupOperation + when(CanRunAgain(operation))},
    };
}

int TPathListEditor::EntryOfArrow() const
{
    switch (LastKey) {
    case KeyHome: return 1;
    case KeyEnd: return 2;
    case KeyUp: case KeyPageUp: return 3;
    default: return 4;
    }
}

void TPathListEditor::Run()
{
    constexpr int steppingEntries = 4;
    Show();
    for (;;) {
        const auto entries = Entries();
        int chosen = ShowMenu(TitleOfList, entries, current);
        if (chosen == MenuLeftByArrow) chosen = EntryOfArrow();
        if (chosen == MenuNone) return;
        if (chosen == PathPointedAt) Select(list.startingNearest({KindPoint, CursorWorldPos.x, CursorWorldPos.y, 0}));
        if (chosen > 0) entries[chosen - 1].run();
        if (chosen <= steppingEntries && !UiInterrupt) continue;
        ReportCamError();
        ErrorCode = 0;
        if (!Read()) return;
        Show();
    }
}

// --- changes --------------------------------------------------------------------------------------

void TPathListEditor::BeforeChange()
{
    if (!std::exchange(undoTaken, true)) TakeUndoSnapshot();
}

bool TPathListEditor::Replace(const TVectorArray& replacement)
{
    BeforeChange();
    return WriteVectorFile(CurrentLayerFile(), list.replaced(current, replacement));
}

void TPathListEditor::Reorder()
{
    size_t place = current;
    bool accepted = false;
    const auto moveTo = [&](size_t target) {
        order.erase(order.begin() + place);
        place = std::min(target, Last());
        order.insert(order.begin() + place, current);
    };
    const auto askPlace = [&] {
        int32_t number = int32_t(place) + 1;
        AskIntegerValue(GetProgramText(845), MouseY / 16, number, 1, int32_t(Last()) + 1, 1);
        moveTo(number - 1);
    };
    while (!accepted) {
        const std::vector<TOperation> entries{
            {2117, "Nummer",      askPlace},
            {1491, "KopAusLayer", [&] { moveTo(0); }},
            {1492, "LayVersc",    [&] { moveTo(Last()); }},
            {1500, "Sort1Vor",    [&] { moveTo(place == 0 ? 0 : place - 1); }},
            {1501, "Sort1Hinten", [&] { moveTo(place + 1); }},
            {787,  "OK",          [&] { accepted = true; }, place == current ? EntryGrey : EntryBlack},
        };
        int chosen = ShowMenu(1443, entries, place);
        if (chosen == MenuLeftByArrow) chosen = EntryOfArrow() + 1;
        if (chosen == MenuNone) return;
        if (chosen > 0) entries[chosen - 1].run();
    }
    if (place == current) return;
    BeforeChange();
    if (WriteVectorFile(CurrentLayerFile(), list.reordered(order))) current = place;
}

void TPathListEditor::OrderByTool()
{
    const int key = ChooseToolOrderKey();
    if (key <= 0) return;
    BeforeChange();
    OrderPathsByTool(CurrentLayerFile(), key);
}

void TPathListEditor::EditTools() { EditPathFileTools(CurrentLayerFile(), int(current)); }

void TPathListEditor::Delete()
{
    constexpr int messageOnlyPath = 3911;
    if (Last() == 0) return InfoBox(GetProgramText(messageOnlyPath));
    Replace({});
}

void TPathListEditor::CopyToLayer()
{
    const auto layer = ChooseLayer(CurrentLayer);
    if (!layer || *layer == CurrentLayer) return;
    BeforeChange();
    AppendVectorFile(LayerFileName(*layer), list.recordsOf(current));
    UpdateLayerCount(*layer);
    LetLayerGoOut(*layer);
}

bool TPathListEditor::CutInPasses(const TVectorArray& path, bool onceMore)
{
    if (!WriteVectorFile(SelectionFile, path) || !CutDepthPassesOfPath(onceMore)) return false;
    undoTaken = true;                         // by that command
    return Replace(ReadVectorFile(SelectionFile));
}

void TPathListEditor::RemovePasses()
{
    const auto before = PathBeforePasses(ReadCamOperation(Link()), list.recordsOf(current));
    if (!before.empty()) Replace(before);
}

// The old path goes only when there is a new one. The settings of a cancelled dialog are those of before.
void TPathListEditor::RerunOperation()
{
    const auto operation = ReadCamOperation(Link());
    if (operation.Kind == OperationDepthPasses) {
        const auto before = PathBeforePasses(operation, list.recordsOf(current));
        const auto settings = GetParam(GeneralBlock);
        OfferPassSettings(SettingsOf<TDepthPassOperation>(operation));
        if (before.empty() || !CutInPasses(before, true)) PutParam(GeneralBlock, settings);
    } else if (operation.Kind == OperationContourMilling) {
        const auto contours = InDrawnOrder(InputOf(operation, list.recordsOf(current)));
        if (contours.empty() || !WriteVectorFile(SelectionFile, contours)) return;
        const auto settings = GetParam(MillingBlock);
        auto recorded = SettingsOf<TContourMillingParams>(operation);
        recorded.InlayAllowance = settings.InlayAllowance;                 // of another command
        PutParam(MillingBlock, recorded);
        if (!RerunContourMilling()) return PutParam(MillingBlock, settings);
        undoTaken = true;                     // by that command
        const size_t before = list.records.size();
        list.records = ReadVectorFile(CurrentLayerFile());
        const TVectorArray added(list.records.begin() + std::min(before, list.records.size()), list.records.end());
        list.records.resize(before);
        if (ErrorCode <= 0) Replace(added);   // in the old one's turn, when it went to this layer
    }
}

void TPathListEditor::View() const
{
    constexpr int asTrackUntilLeft = ModeTrack + 32;
    if (!WriteVectorFile(SelectionFile, list.recordsOf(current))) return;
    const std::vector<TOperation> views{
        {1667, "FrSpur",       [] { RunViewNavigation(SelectionFile, asTrackUntilLeft); }},
        {1668, "MarkAussp",    [] { ShowFileByLevels(SelectionFile, false); }},
        {1669, "MarkLevel",    [] { ShowFileByLevels(SelectionFile, true); }},
        {1670, "ZeigePos3DZ",  [] { QueryPosition3D(true); }},
        {1671, "ProjNormZoom", [] { ShowPaths3D(ViewSelection); }},
    };
    for (int chosen; (chosen = ShowMenu(2118, views, current)) != MenuNone;) {
        if (chosen <= 0) continue;
        if (StoredViewValid != ViewOfDrawing) Show();     // a 3-D view stands in the drawing's place
        views[chosen - 1].run();
    }
}

}  // namespace

void PathListEditorCommand()
{
    constexpr int messageNoPaths = 3744;
    if (!ReturnSelectionToLayer()) return;
    TPathListEditor editor;
    if (!editor.Read()) return ErrorBox(messageNoPaths);
    editor.Run();
    ClearSelection();                         // the copy of a path
    EndMachining();
}
