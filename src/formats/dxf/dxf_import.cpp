#include "formats/dxf/dxf_import.h"

#include <algorithm>
#include <cmath>

#include "fonts/hze_font.h"
#include "formats/dxf/dxf_parser.h"
#include "formats/reading_progress.h"
#include "paths/path_connection.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "store/tool_table.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"

namespace {

constexpr int MessageJoinContours = 3721, MessageHasNames = 1637, MessageTakeThem = 44, MessageFarOut = 4703, MessageMoveToPlate = 4704;
constexpr int MessageVersion = 6375, MessageReplaceToolNames = 6376, NoticeFonts = 6381;

void CheckDxfVersion(std::string_view text)
{
    constexpr int release12 = 1009, release13 = 1012, release14 = 1014;
    const int version = DxfVersion(text);
    if (version == 0) return;
    const char* name = version == release13 ? " Ver. 13 (R13 DXF)" : version == release14 ? " Ver. 14 (R14 DXF)" : "";
    const auto label = GetProgramText(MessageVersion) + ' ' + std::to_string(version) + name;
    PrintStatusLine(-1, label);
    if (version > release12) InfoBox(label + "\r\n" + TextLines({3154, 3155, 3156, 3157, 2486, 2487}));
}

struct TCorner {                              // the lower left one
    std::optional<TPlanePoint> place;
    bool isFar = false;                       // something lies beyond what the view can show
};

TCorner CornerOf(const TImported& imported)
{
    constexpr double far = 100000;
    TCorner corner;
    const auto take = [&](TPlanePoint p) {
        if (!std::isfinite(p.x) || !std::isfinite(p.y)) return;
        corner.place = TPlanePoint{std::min(p.x, corner.place.value_or(p).x), std::min(p.y, corner.place.value_or(p).y)};
        corner.isFar = corner.isFar || std::max(std::abs(p.x), std::abs(p.y)) >= far;
    };
    for (const auto& r : imported.records)
        if (r.kind != KindLayer) take(PlaceOf(r));
    for (const auto& line : imported.texts) take({line.x, line.y});
    return corner;
}

void MoveImport(TImported& imported, TPlanePoint by)
{
    for (auto& r : imported.records)
        if (r.kind != KindLayer) r = RecordAt(PlaceOf(r) + by, r.kind, r.z);
    for (auto& line : imported.texts) line.x += float(by.x), line.y += float(by.y);
}

void ReplaceMissingFonts(TDxfImport& dxf)
{
    for (auto& line : dxf.imported.texts) {
        const auto font = FontFileName(line.font.str());
        if (font == DefaultFontFile || LoadTextFont(font)) continue;
        dxf.notices.add(NoticeFonts, FileBaseName(font));
        line.font = DefaultFontFile;
    }
}

void FitLayersToDrawing(TDxfImport& dxf)
{
    std::map<int, int> cameFrom;
    const auto fitted = [&](int number) {
        const int layer = LayerBelowHighest(number);
        if (cameFrom.try_emplace(layer, number).first->second != number) dxf.notices.add(NoticeMergedLayers);
        return layer;
    };
    for (auto& r : dxf.imported.records)
        if (r.kind == KindLayer) r.x = float(fitted(int(r.x)));
    for (auto& line : dxf.imported.texts) line.layer = int16_t(fitted(line.layer));
}

void OfferLayerNames(const std::map<int, std::string>& names)
{
    if (names.empty() || !AskYesNo(TextLines({MessageHasNames, MessageReplaceToolNames, MessageTakeThem}))) return;
    for (const auto& [number, name] : names) {
        auto tool = ReadToolRecord(LayerBelowHighest(number));
        tool.FrText = name;
        StoreToolRecord(LayerBelowHighest(number), tool);
    }
}

void RunDxfImport(std::string_view text)
{
    const auto unlessStopped = [&](const std::function<void()>& work) {
        const bool done = ReadWatched(text, work);
        if (!done) ErrorBox(MessageImpossible);
        return done;
    };
    TDxfImport dxf;
    auto& imported = dxf.imported;
    if (!unlessStopped([&] { dxf = ReadDxf(text); })) return;
    const double scale = OfferTrueSize(imported);          // before anything is measured in millimetres
    if (const auto corner = CornerOf(imported); corner.isFar && AskYesNo(TextLines({MessageFarOut, MessageMoveToPlate}))) {
        const TPlanePoint target{PlateExtents.min.x, PlateExtents.min.y};
        if (!unlessStopped([&] { dxf = ReadDxf(text, (target - *corner.place) * (1 / scale)); })) return;
        ScaleImport(imported, scale);
        MoveImport(imported, target - CornerOf(imported).place.value_or(target));     // far out its numbers were coarse
        imported.unit = {};                   // has been asked about
    }
    if (!AcceptImport(imported)) return;
    if (AskYesNoText(MessageJoinContours) && !unlessStopped([&] { imported.records = JoinDxfContours(imported.records); })) return;

    ReplaceMissingFonts(dxf);
    FitLayersToDrawing(dxf);
    imported.warning = dxf.notices.text();
    if (AddImportToDrawing(imported)) OfferLayerNames(dxf.layerNames);
}

}  // namespace

TVectorArray JoinDxfContours(const TVectorArray& records)
{
    TVectorArray joined;
    for (auto& [number, layer] : SplitAtLayerMarkers(records, 0)) {
        if (std::ranges::none_of(layer, [](const TVectorRecord& r) { return r.kind == KindLine; }))
            layer = ClosedContours(layer, [](size_t step) { return ReadingGoesOn(step); });
        joined.push_back({KindLayer, float(number), 0, 0});
        Append(joined, layer);
    }
    return joined;
}

void ImportDxf()
{
    const auto file = AskImportFile(".DXF");
    if (!file) return;
    CheckDxfVersion(file->bytes);
    RunDxfImport(file->bytes);
}
