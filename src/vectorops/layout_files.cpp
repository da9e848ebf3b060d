#include "vectorops/layout_files.h"

#include <algorithm>

#include "paths/hole_properties.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/file_changes.h"
#include "store/object_properties.h"
#include "store/passes.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/undo.h"
#include "text/text_objects.h"
#include "ui/work_area.h"

constinit bool LayoutAllLayers = true;

TLayoutScope LayoutScope() { return LayoutAllLayers ? ScopeAllLayers : ScopeCurrentLayer; }

std::vector<std::string> FilesOfScope(TLayoutScope scope)
{
    if (scope == ScopeSelection) return {std::string(SelectionFile)};
    if (scope == ScopeCurrentLayer) return {CurrentLayerFile()};
    std::vector<std::string> files;
    for (int layer = 0; layer <= HighestLayer; layer++)
        if (VectorRecordCount(LayerFileName(layer)) > 0) files.push_back(LayerFileName(layer));
    return files;
}

int TextLayerOfScope(TLayoutScope scope) { return scope == ScopeAllLayers ? -1 : CurrentLayer; }

TExtentsRecord LayersBox(TLayoutScope scope)
{
    if (scope == ScopeAllLayers) return UnionLayerExtents(DrawingLayers | UnionWithoutPlate);
    return VectorArrayExtents(ReadVectors(FilesOfScope(scope)[0]).value_or(TVectorArray{}));
}

TExtentsRecord LayoutBox(TLayoutScope scope)
{
    const auto box = UnionExtents(LayersBox(scope), TextObjectsExtents(TextLayerOfScope(scope)));
    return box.min.x > box.max.x && scope == ScopeAllLayers ? PlateExtents : box;
}

bool HasSize(const TExtentsRecord& box)
{
    constexpr float smallest = 0.01f;
    return box.max.x - box.min.x > smallest && box.max.y - box.min.y > smallest;
}

TVectorRecord2D CentreOf(const TExtentsRecord& box) { return {KindPoint, (box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2}; }

TVectorRecord2D ReferencePointOfBox(const TExtentsRecord& box, int code)
{
    const auto centre = CentreOf(box);
    const float columns[] = {box.min.x, centre.x, box.max.x}, rows[] = {box.max.y, centre.y, box.min.y};
    return {KindPoint, columns[(code - 1) % 3], rows[(code - 1) / 3]};
}

bool BeginLayoutChange(TLayoutScope scope, int undoFlags)
{
    if (scope != ScopeSelection && !ReturnSelectionToLayer()) return false;
    TakeUndoSnapshot((scope == ScopeSelection ? 0 : UndoTexts) | undoFlags);
    return true;
}

bool ChangeLayers(TLayoutScope scope, const std::function<void(TVectorArray&)>& change)
{
    std::vector<TFileContent> files;
    for (const auto& file : FilesOfScope(scope)) {
        auto records = ReadVectors(file);
        if (!records) return false;
        change(*records);
        files.push_back({file, std::string(BytesOf(*records))});
    }
    return ReplaceFiles(files);
}

bool TransformLayers(TLayoutScope scope, const TPointTransform& transform)
{
    return ChangeLayers(scope, [&](TVectorArray& records) { TransformElements(transform, records); });
}

bool TransformTextsOfScope(TLayoutScope scope, const TPointTransform& transform)
{
    const int layer = TextLayerOfScope(scope);
    return CountTextLines(layer) == 0 || TransformTextObjects(layer, transform);
}

bool TransformLayout(TLayoutScope scope, const TPointTransform& transform)
{
    return TransformLayers(scope, transform) && TransformTextsOfScope(scope, transform);
}

bool MayScaleTabs(TLayoutScope scope)
{
    constexpr int messageScaled = 6186, messageMayNotHold = 6187;
    const auto hasTabs = [](const std::string& file) {
        const auto records = ReadVectorFile(file);
        return std::ranges::any_of(ElementsOf(records), [&](const auto& e) { return HasTabs(std::span(records).subspan(e.first, e.last - e.first)); });
    };
    return std::ranges::none_of(FilesOfScope(scope), hasTabs) || AskGoOn({messageScaled, messageMayNotHold});
}

void TellIfHolesKeepSizes(TLayoutScope scope)
{
    constexpr int messageKept = 6611;
    if (std::ranges::any_of(FilesOfScope(scope), [](const auto& file) { return HasHoles(ReadVectorFile(file)); })) InfoBox(GetProgramText(messageKept));
}

bool TextsMayStay(TLayoutScope scope)
{
    const int layer = TextLayerOfScope(scope);
    return CountTextLines(layer) == 0 || AskTextInGraphic(layer);
}
