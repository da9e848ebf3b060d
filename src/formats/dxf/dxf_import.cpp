#include "formats/dxf/dxf_import.h"

#include <algorithm>

#include "formats/dxf/dxf_entities.h"
#include "formats/dxf/dxf_texts.h"
#include "paths/path_connection.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/tool_table.h"
#include "ui/work_area.h"

namespace {

constexpr int MessageJoinContours = 3721, MessageHasNames = 1637, MessageTakeThem = 44, MessageFarOut = 4703, MessageMoveToPlate = 4704;

std::string VersionWarning(int version)
{
    constexpr int release12 = 1009, release13 = 1012, release14 = 1014;
    if (version <= release12) return {};
    const char* name = version == release13 ? " Ver. 13 (R13 DXF)" : version == release14 ? " Ver. 14 (R14 DXF)" : "";
    return std::to_string(version) + name + "\r\n" + TextLines({3154, 3155, 3156, 3157, 2486, 2487});
}

TImported ImportOf(const TDxfDrawing& drawing, TPenPoint shift = {})
{
    if (drawing.badLine > 0) return Refused(MessageUnreadable, drawing.badLine);
    if (drawing.cutOff) return Refused(MessageIncompleteData);
    auto imported = DrawDxf(drawing, shift);
    imported.warning = VersionWarning(drawing.version);
    return imported;
}

// The lower left corner of a drawing that lies beyond what the view can show.
std::optional<TPenPoint> FarCorner(const TImported& imported)
{
    constexpr double far = 100000;
    std::optional<TPenPoint> corner;
    bool isFar = false;
    const auto take = [&](TPenPoint p) {
        if (!std::isfinite(p.x) || !std::isfinite(p.y)) return;
        corner = TPenPoint{std::min(p.x, corner.value_or(p).x), std::min(p.y, corner.value_or(p).y)};
        isFar = isFar || std::max(std::abs(p.x), std::abs(p.y)) >= far;
    };
    for (const auto& r : imported.records)
        if (r.kind != KindLayer) take(PlaceOf(r));
    for (const auto& line : imported.texts) take({line.x, line.y});
    return isFar ? corner : std::nullopt;
}

std::map<int, std::string> NamesOfUsedLayers(const TDxfDrawing& drawing, const TImported& imported)
{
    std::vector<bool> used(drawing.layers.size() + 1);
    for (const auto& r : imported.records)
        if (r.kind == KindLayer) used[size_t(r.x)] = true;
    std::map<int, std::string> names;
    for (const auto& [key, layer] : drawing.layers)
        if (used[size_t(layer.number)] && key != "0") names[layer.number] = DecodeDxfText(drawing, layer.name);      // every file has a layer 0
    return names;
}

void OfferLayerNames(const std::map<int, std::string>& names)
{
    if (names.empty() || !AskYesNo(TextLines({MessageHasNames, MessageTakeThem}))) return;
    for (const auto& [number, name] : names) {
        auto tool = ReadToolRecord(WrappedLayer(number));
        tool.FrText = name;
        StoreToolRecord(WrappedLayer(number), tool);
    }
}

}  // namespace

TImported ReadDxf(std::string_view text) { return ImportOf(ParseDxf(text)); }

TVectorArray JoinDxfContours(const TVectorArray& records)
{
    TVectorArray joined;
    for (auto& [number, layer] : SplitAtLayerMarkers(records, 0)) {
        if (std::ranges::none_of(layer, [](const TVectorRecord& r) { return r.kind == KindLine; })) layer = ClosedContours(layer);
        joined.push_back({KindLayer, float(number), 0, 0});
        joined.insert(joined.end(), layer.begin(), layer.end());
    }
    return joined;
}

void ImportDxf()
{
    const auto file = AskImportFile(".DXF");
    if (!file) return;
    const auto drawing = ParseDxf(file->bytes);
    auto imported = ImportOf(drawing);
    if (const auto corner = FarCorner(imported); corner && AskYesNo(TextLines({MessageFarOut, MessageMoveToPlate})))
        imported = ImportOf(drawing, TPenPoint{PlateExtents.min.x, PlateExtents.min.y} - *corner);
    if (!AcceptImport(imported)) return;

    const auto names = NamesOfUsedLayers(drawing, imported);
    if (AskYesNoText(MessageJoinContours)) imported.records = JoinDxfContours(imported.records);
    if (AddImportToDrawing(imported)) OfferLayerNames(names);
}
