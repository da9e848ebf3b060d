#include "store/layer_files.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "platform/files.h"
#include "services/byte_reader.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"

namespace {


TVectorArray WidenRecords(std::string_view bytes)
{
    TByteReader in{bytes};
    TVectorArray records;
    records.reserve(bytes.size() / sizeof(TVectorRecord2D));
    while (Remaining(in) >= sizeof(TVectorRecord2D)) {
        const auto flat = Read<TVectorRecord2D>(in);
        records.push_back({flat.kind, flat.x, flat.y, 0});
    }
    return records;
}

// A 9-byte file keeps geometry and, of a tool path, the number of its tool. Lines lose their depth and are cut as any other point.
std::string FlattenRecords(const TVectorArray& records)
{
    std::string bytes;
    bytes.reserve(records.size() * sizeof(TVectorRecord2D));
    for (const auto& r : records) {
        TVectorRecord2D flat{r.kind, r.x, r.y};
        if (r.kind == KindLine) flat.kind = KindPoint;
        if (r.kind == KindToolNumber) flat = {KindLayer, r.z, 0};
        else if (IsPathHeadKind(r.kind)) continue;
        else if (StartsGroupShape(r)) flat.kind = KindContour;
        bytes.append(BytesOf(flat));
    }
    return bytes;
}

bool WriteRecords(std::string_view name, bool anew, const TVectorArray& records)
{
    if (FileTypeOfName(name) == KindVectors) return anew ? WriteVectorFile(name, records) : AppendVectorFile(name, records);
    const auto before = anew || !FileThere(name) ? std::string() : ReadWholeFile(name);
    if (!anew && int64_t(before.size()) != FileByteSize(name)) return false;
    return WriteWholeFile(name, before + FlattenRecords(records));
}

template <class F>
bool ChangeVectorFile(std::string_view name, F change)
{
    auto records = ReadVectors(name);
    if (!records) return false;
    change(*records);
    if (WriteRecords(name, true, *records)) return true;
    ErrorBox(MessageShortWrite);
    return false;
}

bool HasPosition(int kind)
{
    return kind == KindPoint || kind == KindContour || kind == KindLine || kind == KindPenUp || kind == KindContour28 || kind == KindCurvePoint;
}

}  // namespace

TPlaneMap MapOf(const TPointTransform& t)
{
    const TPlanePoint centre{t.centreX, t.centreY};
    const auto aboutCentre = [&](double xx, double xy, double yx, double yy) { return TPlaneMap{xx, xy, yx, yy, centre, centre}; };
    const auto exact = [](double value) { return std::abs(value) < 1e-7 ? 0 : value; };      // right angles stay right
    switch (t.mode) {
    case MovePoints: return {.to = {t.a, t.b}};
    case MirrorPointsX: return {.xx = -1, .to = {t.a, 0}};
    case MirrorPointsY: return {.yy = -1, .to = {0, t.b}};
    case ScalePoints: return aboutCentre(t.a, 0, 0, t.b);
    case SlantPoints: return aboutCentre(1, t.a, 0, 1);
    case SlantPointsUp: return aboutCentre(1, 0, t.a, 1);
    case TurnPoints: {
        const double sine = exact(std::sin(double(t.a))), cosine = exact(std::cos(double(t.a)));
        return aboutCentre(cosine, -sine, sine, cosine);
    }
    case MirrorPointsAtLine: {
        const double sine = exact(std::sin(2.0 * t.a)), cosine = exact(std::cos(2.0 * t.a));
        return aboutCentre(cosine, sine, sine, -cosine);
    }
    default: return {};
    }
}

std::string LayerFileName(int layer) { return "Layer" + std::to_string(std::max(layer, 0)) + ".TMP"; }
std::string WLayerFileName(int layer) { return "WLayer" + std::to_string(layer) + ".TMP"; }
std::string PLayerFileName(int layer) { return "PLayer" + std::to_string(layer) + ".TMP"; }
std::string RelLayFileName(int layer) { return "RelLay" + std::to_string(std::clamp(layer, 0, HighestLayer)) + ".TMR"; }
std::string LayerFileOfFamily(TLayerFamily family, int layer)
{
    return family == PathLayers3D ? WLayerFileName(layer) : family == ReliefPathLayers ? PLayerFileName(layer) : LayerFileName(layer);
}
std::string CurrentLayerFile() { return LayerFileName(CurrentLayer); }
int CurrentLayerColor() { return LayerColor(CurrentLayer); }

bool AnyLayerFileUsed(TLayerFamily family)
{
    const int highest = family == DrawingLayers ? HighestLayer : PathLayerCount - 1;
    for (int layer = 0; layer <= highest; layer++)
        if (VectorRecordCount(LayerFileOfFamily(family, layer)) > 0) return true;
    return false;
}

void UpdateLayerCount(int layer) { LayerRecordCounts[layer] = VectorRecordCount(LayerFileName(layer)); }
void UpdateCurrentLayerCount() { UpdateLayerCount(CurrentLayer); }

void CountAllLayers()
{
    for (int layer = 0; layer <= HighestLayer; layer++) UpdateLayerCount(layer);
}

int32_t TotalLayerRecords()
{
    return std::accumulate(LayerRecordCounts.begin(), LayerRecordCounts.begin() + HighestLayer + 1, 0);
}

std::optional<TVectorArray> ReadVectors(std::string_view name)
{
    const auto size = FileByteSize(name);
    if (!FileThere(name)) return {};
    auto records = FileTypeOfName(name) == KindVectors2D ? WidenRecords(ReadWholeFile(name)) : ReadVectorFile(name);
    if (records.empty() && size >= int64_t(sizeof(TVectorRecord))) return {};
    return records;
}

std::optional<std::vector<TVectorArray>> ReadAllLayers()
{
    std::vector<TVectorArray> layers(HighestLayer + 1);
    for (int layer = 0; layer <= HighestLayer; layer++) {
        if (!FileThere(LayerFileName(layer))) continue;
        auto records = ReadVectors(LayerFileName(layer));
        if (!records) return {};
        layers[layer] = std::move(*records);
    }
    return layers;
}

void DrawVectors(const TVectorArray& records, int color)
{
    HideSoftCursor();
    SetDrawMode(CopyMode, color);
    SetFillStyle(8, color);
    for (const auto& record : records) DrawVectorRecord(record);
    FlushPolygonBuffer();
}

bool CopyVectorFile(std::string_view source, std::string_view target, int flags, int color)
{
    auto records = ReadVectors(source);
    if (!records || FileTypeOfName(target) == KindUnknown) return false;
    if (flags & CopyDrawn) DrawVectors(*records, color);
    std::erase_if(*records, [flags](const TVectorRecord& r) {
        return r.kind == KindEmpty || ((flags & CopyWithoutLayerMarkers) && r.kind == KindLayer) ||
               ((flags & CopyWithoutPathHeads) && IsPathHeadKind(r.kind));
    });
    if (WriteRecords(target, flags & CopyAnew, *records)) return true;
    ErrorBox(MessageShortWrite);
    return false;
}

void TransformPoint(const TPointTransform& transform, TVectorRecord& record) { MapOf(transform).apply(record); }

void TransformRecords(const TPointTransform& transform, TVectorArray& records)
{
    const auto matrix = MapOf(transform);
    const auto boxBefore = BoxAtHead(records);
    TExtents3D box;
    for (auto& r : records) {
        if (!HasPosition(r.kind)) continue;
        matrix.apply(r);
        WidenExtentsXY(box, r);
    }
    UpdatePathBoxes(records);
    if (!boxBefore) return;
    if (transform.mode < TurnPoints) {        // it stays a box, which may be larger than what it holds
        auto corners = *boxBefore;
        matrix.apply(corners.min), matrix.apply(corners.max);
        box = {{KindBoxMin, std::min(+corners.min.x, +corners.max.x), std::min(+corners.min.y, +corners.max.y), corners.min.z},
               {KindBoxMax, std::max(+corners.min.x, +corners.max.x), std::max(+corners.min.y, +corners.max.y), corners.max.z}};
    }
    records[0] = box.min;
    records[1] = box.max;
}

void RotateRecords(TVectorArray& records, float centreX, float centreY, float angle)
{
    TransformRecords({TurnPoints, angle, 0, centreX, centreY}, records);
}

bool TransformFilePoints(std::string_view name, const TPointTransform& transform)
{
    return ChangeVectorFile(name, [&](TVectorArray& records) { TransformRecords(transform, records); });
}

void DeleteTmrFilesWithRO()
{
    for (const auto& entry : FindEntries("*.TMR", 0))
        if (entry.name.find("RO") != std::string::npos) DeleteFileIfThere(entry.name);
}

void DeleteFolderFiles(std::string_view folder)
{
    for (const auto& entry : FindEntries(std::string(folder) + "*.*", AttributeHidden)) DeleteFileIfThere(std::string(folder) + entry.name);
}
