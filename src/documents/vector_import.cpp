#include "documents/vector_import.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <initializer_list>
#include <optional>
#include <utility>

#include "documents/incoming_drawing.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/curve_points.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "ui/main_window.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"

namespace {

using TKinds = std::initializer_list<int>;

bool BeginsWith(const TVectorArray& records, size_t first, TKinds kinds)
{
    return records.size() >= first + kinds.size() &&
           std::equal(kinds.begin(), kinds.end(), records.begin() + first, [](int kind, const TVectorRecord& r) { return r.kind == kind; });
}

// --- tool paths of old files: one head for several paths ---

bool LacksPathHead(const TVectorArray& records, size_t i) { return i > 0 && records[i].kind == KindToolShape && records[i - 1].kind != KindPathIndex; }

void CountPathRecords(TVectorArray& records)
{
    TVectorRecord* head = nullptr;
    for (auto& record : records) {
        if (record.kind == KindBoxMin) head = &record;
        if (record.kind == KindPathEnd && head) head->z = FloatOfWhole(int32_t(&record - head) + 1);
    }
}

TVectorArray WithAllPathHeads(const TVectorArray& records)
{
    TVectorArray repaired;
    std::array<TVectorRecord, 4> head;                     // the last of each kind
    constexpr int headKinds[] = {KindBoxMin, KindBoxMax, KindPathHead, KindPathIndex};
    for (size_t i = 0; i < records.size(); i++) {
        for (size_t k = 0; k < head.size(); k++)
            if (records[i].kind == headKinds[k]) head[k] = records[i];
        if (LacksPathHead(records, i)) {
            repaired.push_back({KindPathEnd, 0, 0, 0});
            Append(repaired, head);
        }
        repaired.push_back(records[i]);
    }
    CountPathRecords(repaired);
    return repaired;
}

void RepairPathHeads(TVectorArray& records)
{
    if (!BeginsWith(records, 0, {KindBoxMin, KindBoxMax})) return;
    for (size_t i = 1; i < records.size(); i++)
        if (LacksPathHead(records, i)) {
            records = WithAllPathHeads(records);
            return;
        }
}

// --- one record after the other ---

struct TImport {
    TIncomingDrawing drawing;
    int layer = 0;
    TExtentsRecord box;
    TVectorRecord last;                                    // of those that were taken
    int previousKind = 0;
    bool contourBegun = false, layered = false, feedCorrected = false;
    bool arcsArePenUps = false;                            // what the program itself writes as kind 13
};

void Take(TImport& to, const TVectorRecord& record)
{
    AddRecord(to.drawing, to.layer, record);
    to.last = record;
}

void WidenBox(TImport& to, const TVectorRecord& point)
{
    to.box = UnionExtents(to.box, {{KindBoxMin, point.x, point.y}, {KindBoxMax, point.x, point.y}});
}

void TakeCorner(TImport& to, const TVectorRecord& corner)
{
    if (!IsPossiblePoint(corner)) return;
    Take(to, corner);
    WidenBox(to, corner);
}

void TakePoint(TImport& to, const TVectorRecord& point)
{
    if (!AddPoint(to.drawing, to.layer, point)) return;
    to.last = point;
    if (point.kind != KindPenUp) WidenBox(to, point);
}

void TakeArc(TImport& to, const TVectorRecord& arc)        // x the radius, y the start angle, z the sweep
{
    const auto start = to.last;
    TVectorArray points;
    if (IsPossiblePoint(arc) && std::abs(arc.z) <= 2 * Pi + 0.001) ArcToPoints(points, start, arc.x, arc.x, arc.y, arc.z);
    for (auto& point : points) {
        if (start.kind == KindLine) point.kind = KindLine;
        TakePoint(to, point);
    }
}

void TakeNamePart(TImport& to, TVectorRecord record)                   // a length byte and 11 characters
{
    TText<11> name;
    char* const place = reinterpret_cast<char*>(&record) + 1;
    std::memcpy(&name, place, sizeof name);
    name = std::string_view(name).substr(0, std::string_view(name).find('\0'));
    std::memcpy(place, &name, sizeof name);
    Take(to, record);
}

void SwitchLayer(TImport& to, float marker)
{
    to.layered = true;
    const bool plausible = marker > -0.5f && marker < LayerCount;
    constexpr int forDamaged = LayerCount - 2;
    to.layer = plausible ? std::min(int(std::lround(marker)), LayerCount - 1) : forDamaged;
}

void TakeRecord(TImport& to, TVectorRecord record)
{
    if (record.kind == KindFirstControl) record.kind = KindPoint;
    switch (record.kind) {
    case KindPathEnd: if (to.previousKind != KindPathEnd) Take(to, record); break;
    case KindPathHead: case KindPathIndex:
    case KindToolShape: case KindToolUnused: case KindToolDepths: case KindToolNumber: case KindToolZero: Take(to, record); break;
    case KindToolCorner: Take(to, {record.kind, record.x, 0, record.z}); break;   // y led to an operation of the drawing that it was made in
    case KindToolName1: case KindToolName2: TakeNamePart(to, record); break;
    case KindToolPlunge:
        if (record.z == 0) record.z = 0.5f, to.feedCorrected = true;
        Take(to, record);
        break;
    case KindBoxMin: case KindBoxMax: TakeCorner(to, record); break;
    case KindPoint: case KindLine: case KindCurveEnd: case KindCurvePoint: case KindPenUp: TakePoint(to, record); break;
    case KindContour:
        TakePoint(to, record);
        to.contourBegun = true;
        break;
    case KindArc:
        if (to.contourBegun && !to.arcsArePenUps) TakeArc(to, record);
        else TakePoint(to, {KindPenUp, record.x, record.y, record.z});
        break;
    case KindLayer: SwitchLayer(to, record.x); break;
    }
    to.previousKind = record.kind;
}

// --- the file ---

// Another kind of file under this name shows kinds of all sorts.
bool LooksLikeVectors(const TVectorArray& records)
{
    const auto known = std::ranges::count_if(records, [](const TVectorRecord& r) {
        return r.kind == KindLayer || IsPathHeadKind(r.kind) || (r.kind >= KindPoint && r.kind <= KindPenUp) ||
               (r.kind >= KindAngles && r.kind <= KindProfileHeadEnd);
    });
    return known * 2 > std::ssize(records);
}

std::optional<TVectorArray> ReadWholeRecords(std::string_view name)
{
    if (FileTypeOfName(name) == KindUnknown) return {};
    auto records = ReadVectors(name);
    if (records && LooksLikeVectors(*records)) return records;
    TellDamagedFile(name);
    return {};
}

bool EndsWithinRecord(std::string_view name)
{
    constexpr char endMark = '\x1A';                       // as old programs close any file
    const auto surplus = size_t(FileByteSize(name) % RecordSizeOfKind(FileTypeOfName(name)));
    return surplus > 0 && !ReadWholeFile(name).ends_with(std::string(surplus, endMark));
}

size_t SkipHead(const TVectorArray& records, TImport& to)
{
    const bool paths = BeginsWithToolPath(records);
    if (!BeginsWith(records, 0, {KindBoxMin, KindBoxMax})) return 0;
    if (!paths && IsPossiblePoint(records[0]) && IsPossiblePoint(records[1]))
        to.box = {{KindBoxMin, records[0].x, records[0].y}, {KindBoxMax, records[1].x, records[1].y}};
    if (paths && BeginsWith(records, 2, {KindPathHead, KindPathIndex, KindBoxMin})) return 4;
    return BeginsWith(records, 2, {KindPathHead}) || (paths && !BeginsWith(records, 2, {KindLayer, KindBoxMin, KindBoxMax})) ? 0 : 2;
}

void TakeBoxAsPlate(TExtentsRecord box)                    // of a file that was opened
{
    if (!(box.max.x - box.min.x > 0 && box.max.y - box.min.y > 0)) return;
    PlateExtents = box;
    ShowPlateFrame(false);
    StoreExtentsInParams();
}

void ShowNotices(const TImport& import, bool oldHead, bool paths)
{
    if (import.feedCorrected) InfoBox((oldHead ? GetProgramText(3278) + "\r\n" : "") + GetProgramText(3279));
    if (!paths || import.layered) return;
    ClearStatusLine();
    PrintStatusLine(0, GetProgramText(1081));
    PrintStatusLine(1, GetProgramText(200));
    WaitForInputTimeout(1000);
    ClearKeyBuffer();
}

}  // namespace

bool BeginsWithToolPath(const TVectorArray& records)
{
    const size_t more = !records.empty() && records[0].kind == KindTurn;
    for (size_t first = more; first <= more + 4; first++)
        if (BeginsWith(records, first, {KindBoxMin, KindBoxMax, KindPathHead, KindPathIndex, KindToolShape, KindToolCorner, KindToolName1})) return true;
    return false;
}

static size_t TakeRecords(TImport& import, std::string_view name, TVectorArray& records)       // how many its head had that was left out
{
    if (ExtractFilePart(name, 'E') == ".LG1") RepairPathHeads(records);
    import.arcsArePenUps = GetParam(ViewBlock).ImportArcs == 1;
    const size_t first = SkipHead(records, import);
    for (size_t i = first; i < records.size(); i++) TakeRecord(import, records[i]);
    return first;
}

std::optional<TVectorArray> ReadDrawingRecords(std::string_view name)
{
    auto records = ReadWholeRecords(name);
    if (!records) return {};
    TImport import;
    TakeRecords(import, name, *records);
    TVectorArray all;
    for (const auto& layer : import.drawing.layers) {
        const size_t before = all.size();
        all.resize(before + layer.size() / sizeof(TVectorRecord));
        std::memcpy(static_cast<void*>(all.data() + before), layer.data(), layer.size());
    }
    return all;
}

bool ImportVectorFileToLayers(std::string_view name, bool open)
{
    auto records = ReadWholeRecords(name);
    if (!records) return false;
    TImport import;
    import.layer = open ? 0 : CurrentLayer;
    const size_t first = TakeRecords(import, name, *records);

    if (open) {
        import.drawing.name = name;                        // to save it, the user is asked for another one
        import.drawing.textSettings = OwnTextSettings();
        for (auto& line : import.drawing.textSettings.note) line = {};
    }
    const auto takePlate = [&] { TakeBoxAsPlate(import.box); };
    if (!(open ? ReplaceDrawing(std::move(import.drawing), takePlate) : AddToDrawing(std::move(import.drawing)))) return false;
    if (EndsWithinRecord(name)) TellDamagedFile(name);
    ShowNotices(import, first == 4, BeginsWithToolPath(*records));
    return true;
}
