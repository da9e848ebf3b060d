#include "relief/dialog/selection_vectors.h"

#include <algorithm>

#include "relief/relief_drawing.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/elements.h"
#include "store/layer_files.h"
#include "store/object_properties.h"
#include "store/selection.h"
#include "store/undo.h"
#include "ui/drawing.h"
#include "ui/help_texts.h"
#include "ui/main_window.h"
#include "ui/vector_painter.h"
#include "ui/widgets/status_line.h"

constinit bool ShowObjectVectors = false, ShowPoolVectors = false;

namespace {

constexpr int ColourPool = 9, ColourHighlight = 12, ColourObjects = 13;

void PickFrom(std::string_view file, int flags)
{
    ClearSelection();
    PrintStatusLine(1, GetProgramText(MessageSelectFirst));
    SignalBeep();
    PickVectors(file, flags | PickWithoutUndo);
    RefreshStatusLine();
}

void SayWhereVectorsComeFrom() { ErrorBoxText(TextLines({MessageNothingThere, 5802, 5803})); }

void DrawIfThere(std::string_view file, int colour)
{
    if (VectorRecordCount(file) > 1) DrawVectorFile(file, CopyMode, colour, 0);
}

}  // namespace

std::string ObjectVectorFileName() { return LayerFileName(ReliefObjectLayer); }

void SetReliefObjectLayer(int layer, bool redraw)
{
    if (layer == ReliefObjectLayer || layer < 0 || layer >= LayerCount) return;
    UpdateLayerCount(ReliefObjectLayer);
    ReliefObjectLayer = layer;
    auto settings = GetParam(ViewBlock);
    settings.ReliefObjectLayer = int16_t(layer);
    PutParam(ViewBlock, settings);
    EnsureFile(ObjectVectorFileName());
    if (redraw) RedrawRelief();
}

void TakeObjectsAlong(std::span<const TPointTransform> way)
{
    const auto lines = ReadAllObjectProperties();
    const auto shapesRelief = [&](const TVectorRecord& start) {
        const auto line = lines.find(start.kind == KindContour ? ObjectNumberOfZ(start.z) : NoObject);
        return line != lines.end() && KindOfPropertyLine(line->second) > ObjectPocket;
    };
    const auto takeAlong = [&](const std::string& file, const auto& goes) {
        auto records = FileThere(file) ? ReadVectors(file).value_or(TVectorArray()) : TVectorArray();
        auto ranges = ElementsOf(records);
        std::erase_if(ranges, [&](const TElementRange& range) { return !goes(records[range.first]); });
        TVectorArray moved;
        for (const auto& [first, last] : ranges) moved.insert(moved.end(), records.begin() + ptrdiff_t(first), records.begin() + ptrdiff_t(last));
        if (moved.empty()) return;
        for (const auto& step : way) TransformElements(step, moved);
        for (const auto* from = moved.data(); const auto& [first, last] : ranges) {
            std::copy_n(from, last - first, records.data() + first);
            from += last - first;
        }
        WriteVectorFile(file, records);
    };
    takeAlong(ObjectVectorFileName(), shapesRelief);
    takeAlong(std::string(ParkedFile), [](const TVectorRecord&) { return true; });
}

TVectorArray LoadActiveVectors() { return FileThere(SelectionFile) ? ReadVectorFile(SelectionFile) : TVectorArray{}; }

bool SaveActiveVectors(const TVectorArray& records) { return WriteVectorFile(SelectionFile, records); }

bool SelectionHasSeveralElements()
{
    const auto records = LoadActiveVectors();
    return !records.empty() && std::any_of(records.begin() + 1, records.end(), [](const auto& r) { return r.kind == KindContour; });
}

void PickObjectVectors() { PickFrom(ObjectVectorFileName(), PickKeepsSource); }

bool FinishVectorOperation(int helpTopic)
{
    if (SelectionActive && VectorRecordCount(SelectionFile) > 0) return true;      // picked already
    if (VectorRecordCount(ParkedFile) == 0) {
        ClearSelection();
        SayWhereVectorsComeFrom();
        return false;
    }
    TPopupWindowRecord note;
    if (GetParam(GeneralBlock).HelpNotesOn && !AutomarkOn) OpenHelpNote(helpTopic, note, true);
    if (AutomarkOn) {
        ClearSelection();
        SetSelectionActive(MoveRecords(ParkedFile, {}, SelectionFile, ReadVectorFile(ParkedFile)));
    }
    else {
        DrawIfThere(ParkedFile, ColourPool);
        PickFrom(ParkedFile, 0);
    }
    CloseHelpNote(note);
    return SelectionActive;
}

void ReliefObjectsToSelection()
{
    if (!SelectionActive && VectorRecordCount(ObjectVectorFileName()) == 0) return SayWhereVectorsComeFrom();
    if (!SelectionActive) PickObjectVectors();
    if (!SelectionActive) return;
    TakeUndoSnapshot();
    if (ReturnSelectionToFile(ParkedFile)) RedrawRelief();
}

void DrawActiveVectorsHighlighted() { DrawIfThere(SelectionFile, ColourHighlight); }

void DrawIntermediateVectors()
{
    if (ShowObjectVectors) DrawIfThere(ObjectVectorFileName(), ColourObjects);
    if (ShowPoolVectors) DrawIfThere(ParkedFile, ColourPool);
}
