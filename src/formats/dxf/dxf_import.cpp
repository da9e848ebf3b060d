#include "formats/dxf/dxf_import.h"

#include <algorithm>
#include <cmath>

#include "fonts/hze_font.h"
#include "formats/dxf/dxf_parser.h"
#include "formats/format_text.h"
#include "formats/reading_progress.h"
#include "paths/contour_areas.h"
#include "paths/contours.h"
#include "paths/path_check.h"
#include "paths/path_connection.h"
#include "paths/welding.h"
#include "platform/dialogs.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/system.h"
#include "store/extents.h"
#include "store/layer_choice.h"
#include "store/layer_names.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "vectorops/layout_files.h"

namespace {

constexpr int MessageJoinContours = 3721, MessageHasNames = 1637, MessageTakeThem = 44, MessageFarOut = 4703, MessageMoveToPlate = 4704;
constexpr int MessageVersion = 6375, MessageReplaceToolNames = 6376, NoticeFonts = 6381, NoticeMergedLayers = 6382;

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
    std::optional<TPenPoint> place;
    bool isFar = false;                       // something lies beyond what the view can show
};

TCorner CornerOf(const TImported& imported)
{
    constexpr double far = 100000;
    TCorner corner;
    const auto take = [&](TPenPoint p) {
        if (!std::isfinite(p.x) || !std::isfinite(p.y)) return;
        corner.place = TPenPoint{std::min(p.x, corner.place.value_or(p).x), std::min(p.y, corner.place.value_or(p).y)};
        corner.isFar = corner.isFar || std::max(std::abs(p.x), std::abs(p.y)) >= far;
    };
    for (const auto& r : imported.records)
        if (r.kind != KindLayer) take(PlaceOf(r));
    for (const auto& line : imported.texts) take({line.x, line.y});
    return corner;
}

void MoveImport(TImported& imported, TPenPoint by)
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

bool HoldsParts(const TVectorArray& layer)     // circles go through the centres of holes, and small shapes are arrow heads
{
    constexpr double smallest = 15;           // around it
    return std::ranges::any_of(PolygonsOf(ClassifyContours(ChainPathEnds(layer, {}).records).closed),
                               [](const TPolygon& shape) { return !IsRound(shape) && Perimeter(shape) > smallest; });
}

// Beside the part they are only drawn: nobody has them cut into it.
std::vector<int> LayersOfHelpLines(const TDxfImport& dxf)
{
    const auto drawn = SplitAtLayerMarkers(dxf.imported.records, 0);
    std::map<int, bool> layers;
    for (const auto& [number, areAll] : dxf.holdsHelpLines) {
        const int layer = LayerBelowHighest(number);
        auto& holdsNothingElse = layers.try_emplace(layer, !LayerHoldsWork(layer)).first->second;
        holdsNothingElse = holdsNothingElse && areAll;
    }
    std::vector<int> found;
    for (const auto& [layer, holdsNothingElse] : layers)
        if (holdsNothingElse && drawn.contains(layer) && !HoldsParts(drawn.at(layer))) found.push_back(layer);
    return found.size() < layers.size() ? found : std::vector<int>{};
}

void OfferLayerNames(const std::map<int, std::string>& names)
{
    for (const auto& [number, name] : names) NoteLayerName(LayerBelowHighest(number), name);
    const auto losesName = [](const auto& layer) {
        const auto tool = ReadToolRecord(LayerBelowHighest(layer.first));
        return !tool.FrText.empty() && tool.FrText != layer.second;
    };
    const bool replacesSome = std::ranges::any_of(names, losesName);
    const auto question = replacesSome ? TextLines({MessageHasNames, MessageReplaceToolNames, MessageTakeThem}) : TextLines({MessageHasNames, MessageTakeThem});
    if (names.empty() || !AskYesNo(question)) return;
    for (const auto& [number, name] : names) {
        auto tool = ReadToolRecord(LayerBelowHighest(number));
        tool.FrText = name;
        StoreToolRecord(LayerBelowHighest(number), tool);
    }
}

// Flat drawings from the top of a solid lie at its height, which would be a depth here.
void AskAboutHeight(TDxfImport& dxf)
{
    constexpr int allAtHeight = 6973, isDepth = 6974;
    constexpr bool enterSaysNo = true;
    auto& records = dxf.imported.records;
    const auto first = std::ranges::find(records, KindLine, &TVectorRecord::kind);
    const auto isElsewhere = [&](const TVectorRecord& r) { return r.kind == KindLine && std::abs(r.z - first->z) >= SamePointDistance; };
    if (first == records.end() || dxf.hasLinesAtZero || std::ranges::any_of(records, isElsewhere)) return;
    const auto question = GetProgramText(allAtHeight) + ' ' + ShortNumber(first->z) + " mm.\r\n" + GetProgramText(isDepth);
    const bool deep = ShowMessageBox(ProductName(), question, BoxIcon::Warning, BoxButtons::YesNo, enterSaysNo) == BoxAnswer::Yes;
    const float depth = std::abs(first->z);
    TVectorArray lines;
    for (const auto& r : records) {
        const auto start = lines.empty() ? TVectorRecord() : lines.back();
        const bool begins = start.kind == KindContour, stays = begins && r.x == start.x && r.y == start.y;
        const bool isDot = r.kind == KindPoint && stays;
        if (!IsLineTo(r) || isDot) lines.push_back(r);
        else if (!deep && !stays) lines.push_back({KindPoint, r.x, r.y, 0});       // the pen went down there to the height
        else if (deep && begins && !stays) lines.insert(lines.end(), {{KindLine, start.x, start.y, depth}, {KindLine, r.x, r.y, depth}});
        else if (deep) lines.push_back({KindLine, r.x, r.y, depth});
    }
    records = std::move(lines);
}

// Nobody sends a drawing that small. Release 12, as most send it, names no unit.
bool MayBeInches(const TDxfImport& dxf)
{
    constexpr float smallest = 10;
    const auto box = VectorArrayExtents(dxf.imported.records);
    if (dxf.namesUnit || IsEmptyExtents(box)) return false;
    return std::max(box.max.x - box.min.x, box.max.y - box.min.y) < smallest;
}

// Washers are, and a cutter fits into their hole. In inches it would be one for a hand.
bool MayBeWasher(const TVectorArray& records)
{
    constexpr float narrowest = 2;
    const auto shapes = SplitContours(records);
    return shapes.size() > 1 && std::ranges::all_of(shapes, [](const TVectorArray& shape) {
        const auto box = VectorArrayExtents(shape);
        return SamePoint(shape.front(), shape.back()) && std::min(WidthOf(box), HeightOf(box)) >= narrowest;
    });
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
    if (MayBeInches(dxf)) {
        const bool isDoubtful = MayBeWasher(imported.records);
        if (!unlessStopped([&] { dxf = ReadDxf(text, {}, DxfInches); })) return;
        imported.unit.name.clear(), imported.unit.isDoubtful = isDoubtful;
    }
    const double scale = OfferTrueSize(imported);          // before anything is measured in millimetres
    if (const auto corner = CornerOf(imported); corner.isFar && AskYesNo(TextLines({MessageFarOut, MessageMoveToPlate}))) {
        const TPenPoint target{PlateExtents.min.x, PlateExtents.min.y};
        if (!unlessStopped([&] { dxf = ReadDxf(text, (target - *corner.place) * (1 / scale)); })) return;
        ScaleImport(imported, scale);
        MoveImport(imported, target - CornerOf(imported).place.value_or(target));     // far out its numbers were coarse
        imported.unit = {};                   // has been asked about
    }
    if (!AcceptImport(imported)) return;
    AskAboutHeight(dxf);
    if (AskYesNoText(MessageJoinContours) && !unlessStopped([&] { imported.records = JoinDxfContours(imported.records); })) return;

    ReplaceMissingFonts(dxf);
    FitLayersToDrawing(dxf);
    imported.warning = dxf.notices.text();
    const auto helpLines = LayersOfHelpLines(dxf);
    if (!AddImportToDrawing(imported)) return;
    for (const int layer : helpLines) LetLayerGoOut(layer, false);
    OfferLayerNames(dxf.layerNames);
}

}  // namespace

TVectorArray JoinDxfContours(const TVectorArray& records)
{
    TVectorArray joined;
    for (auto& [number, layer] : SplitAtLayerMarkers(records, 0)) {
        if (std::ranges::none_of(layer, [](const TVectorRecord& r) { return r.kind == KindLine; }))
            layer = ClosedContours(layer, [](size_t step) { return ReadingGoesOn(step); });
        joined.push_back({KindLayer, float(number), 0, 0});
        joined.insert(joined.end(), layer.begin(), layer.end());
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
