#include "store/path_header.h"

#include <algorithm>

#include "services/logged_files.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"
#include "ui/widgets/status_line.h"

namespace {

// Ten characters of the name over x, y and z, as a text of eleven that ends with a zero.
TVectorRecord NamePart(int kind, std::string_view name, size_t from)
{
    struct { char length = 11, characters[11]; } part;
    std::fill_n(part.characters, 10, ' ');
    part.characters[10] = 0;
    if (from < name.size()) name.substr(from, 10).copy(part.characters, 10);
    TVectorRecord record{uint8_t(kind)};
    static_assert(sizeof part == sizeof record - 1);
    std::memcpy(reinterpret_cast<char*>(&record) + 1, &part, sizeof part);
    return record;
}

// Not as polygons: a contour would be filled and hide what lies below.
void DrawExtracted(const TVectorArray& records, int layer)
{
    SetDrawMode(CopyMode, LayerColor(layer));
    for (const auto& r : records)
        if (r.kind == KindPoint || r.kind == KindLine || r.kind == KindContour || r.kind == KindPenUp) DrawVectorRecordPlain(r);
}

}  // namespace

bool BeginsPath(std::span<const TVectorRecord> r)
{
    return r.size() >= RecordsBeforeTool && r[0].kind == KindBoxMin && r[1].kind == KindBoxMax && r[2].kind == KindPathHead && r[3].kind == KindPathIndex;
}

TPathHeader BuildPathHeader(int pathIndex, const TToolRecord& tool, float operation)
{
    return {{
        {KindBoxMin, 0, 0, FloatOfWhole(1)},
        {KindBoxMax, 0, 0, 0},
        {KindPathHead, 1, 0, 0},
        {KindPathIndex, 1, 0, FloatOfWhole(pathIndex)},
        {KindToolShape, tool.SnR, tool.FrS, tool.FWi},
        {KindToolCorner, tool.FrK, 0, FloatOfWhole(ToolColorRGB(tool.ToolColor))},
        NamePart(KindToolName1, tool.FrText, 0),
        NamePart(KindToolName2, tool.FrText, 10),
        {KindToolUnused, 0, 0, 0},
        {KindToolPlunge, operation, 0, tool.EVZ},
        {KindToolDepths, tool.VXY, tool.FEt, tool.Off},
        {KindToolNumber, tool.Spd, tool.StZ, float(tool.WSt)},
    }};
}

size_t StartPathHeader(TVectorArray& records, int pathIndex, const TToolRecord& tool, float operation)
{
    const auto header = BuildPathHeader(pathIndex, tool, operation);
    const size_t start = records.size();
    records.insert(records.end(), std::begin(header.records), std::end(header.records));
    return start;
}

static void UpdatePathBox(std::span<TVectorRecord> path)
{
    TExtents3D box;
    for (const auto& r : path.subspan(PathHeaderLength))
        if (ContinuesElement(r.kind) || r.kind == KindContour) WidenExtentsXY(box, r);
    path[0].x = box.min.x, path[0].y = path[3].y = box.min.y;
    path[1] = {KindBoxMax, box.max.x, box.max.y, box.min.x};
}

void FinishPathHeader(TVectorArray& records, size_t start)
{
    records.push_back({KindPathEnd, 0, 0, 0});
    records[start] = {KindBoxMin, 0, 0, FloatOfWhole(int32_t(records.size() - start))};
    UpdatePathBox({records.begin() + start, records.end()});
}

void UpdatePathBoxes(TVectorArray& records)
{
    const auto endsPath = [](const TVectorRecord& r) { return r.kind == KindPathEnd || r.kind == KindBoxMin; };
    for (auto head = records.begin(); records.end() - head > PathHeaderLength;) {
        const bool isHead = BeginsPath({head, records.end()});
        const auto end = !isHead ? head + 1 : std::find_if(head + PathHeaderLength, records.end(), endsPath);
        if (isHead && end - head > PathHeaderLength) {
            UpdatePathBox({head, end});
            if (end != records.end() && end->kind == KindPathEnd) head->z = FloatOfWhole(int32_t(end - head) + 1);
        }
        head = end;
    }
}

void UnlinkPaths(TVectorArray& records)
{
    for (auto& r : records)
        if (r.kind == KindToolCorner) r.y = 0;
}

TVectorArray LayerWithTexts(int layer)
{
    auto records = ReadVectors(LayerFileName(layer)).value_or(TVectorArray{});
    PenUpPointsToStarts(records);
    const auto texts = DrawingTexts.vectors(layer);
    Append(records, texts);
    return records;
}

bool ExtractLayerWithTexts(std::string_view target, int layer)
{
    ErrorCode = 0;
    const auto records = LayerWithTexts(layer);
    DrawExtracted(records, layer);
    return WriteVectorFile(target, records) && ErrorCode <= 0;
}

bool SelectionHasRecords()
{
    if (SelectionActive && VectorRecordCount(SelectionFile) <= 1) ReturnSelectionToLayer();      // the start of a line to come
    return SelectionActive;
}

void ExtractCurrentLayerToSelection()
{
    if (SelectionHasRecords()) PrintStatusLine(0, GetProgramText(3738), 261, 12);
    else ExtractLayerWithTexts(SelectionFile, CurrentLayer);
    if (ErrorCode == ErrorAborted || VectorRecordCount(SelectionFile) >= 2) return;
    InfoBox(GetProgramText(MessageNothingThere));
    ErrorCode = ErrorAborted;
}
