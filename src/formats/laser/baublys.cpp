#include "formats/laser/baublys.h"

#include <utility>

#include "formats/exported.h"
#include "formats/format_text.h"
#include "formats/pen.h"
#include "services/byte_reader.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "store/extents.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/status_line.h"

// --- MW3: records like our own, with other kinds -------------------------------------------------

namespace {

enum TMw3Kind : uint8_t {
    Mw3HasDepths = 0, Mw3BoxMin = 1, Mw3BoxMax = 2,        // the first three records
    Mw3Depth = 3,                             // and the flying height
    Mw3ToolNumber = 4,
    Mw3ToolShape = 5,                         // radius of the tip, angle of the flank
    Mw3Start = 10, Mw3Point = 11, Mw3PointWithDepth = 20,
};

std::string FaultOfLastRecord(std::string_view bytes, size_t size) { return bytes.size() % size == 0 ? "" : FaultAt(MessageIncomplete, 0); }

TVectorRecord WithKind(const TVectorRecord& r, uint8_t kind) { return {kind, r.x, r.y, r.z}; }

TVectorArray Mw3Body(const TVectorArray& records)
{
    TVectorArray body;
    float tool = -1;
    for (const auto& r : records) {
        if (r.kind == KindContour) body.push_back(WithKind(r, Mw3Start));
        else if (r.kind == KindPoint) body.push_back(WithKind(r, Mw3Point));
        else if (r.kind == KindLine) body.push_back(WithKind(r, Mw3PointWithDepth));
        else if (r.kind == KindToolShape) body.push_back({Mw3ToolShape, r.y, r.z});
        else if (r.kind == KindToolDepths) body.push_back({Mw3Depth, r.y, r.z});
        else if (r.kind == KindToolNumber && std::exchange(tool, +r.z) != r.z) body.push_back({Mw3ToolNumber, r.z});
    }
    return body;
}

TExtents3D Mw3Box(const TVectorArray& body)
{
    std::optional<TExtents3D> box;
    for (const auto& r : body) {
        if (r.kind < Mw3Start) continue;
        if (!box) box = {r, r};
        WidenExtents(*box, r);
    }
    return box.value_or(TExtents3D{{}, {}});
}

}  // namespace

TImported ReadBaublysMw3(std::string_view bytes)
{
    constexpr int noticeDepths = 6393;
    TPen pen;
    TImportNotices notices;
    for (TByteReader in{bytes}; Remaining(in) >= sizeof(TVectorRecord);) {
        const auto r = Read<TVectorRecord>(in);
        switch (r.kind) {
        case Mw3Start: pen.moveTo(PlaceOf(r)); break;
        case Mw3Point: pen.lineTo(PlaceOf(r)); break;
        case Mw3PointWithDepth: pen.draw(PlaceOf(r), KindLine, r.z); break;
        case Mw3ToolNumber: pen.markLayer(WrappedLayer(RoundedWithin(r.x, 1, INT16_MAX) - 1)); break;
        case Mw3Depth:
            if (r.x != 0) notices.add(noticeDepths, ShortNumber(r.x) + " mm");
            break;
        default: break;
        }
    }
    return {.records = pen.finish(), .markersChooseLayers = true, .fault = FaultOfLastRecord(bytes, sizeof(TVectorRecord)), .warning = notices.text()};
}

std::string WriteBaublysMw3(const TVectorArray& records)
{
    const auto body = Mw3Body(records);
    const auto box = Mw3Box(body);
    std::string bytes;
    AddBytes(bytes, TVectorRecord{Mw3HasDepths, HasDepthData(records) ? 1.0f : 0.0f});
    AddBytes(bytes, WithKind(box.min, Mw3BoxMin));
    AddBytes(bytes, WithKind(box.max, Mw3BoxMax));
    for (const auto& r : body) AddBytes(bytes, r);
    return bytes;
}

void ImportBaublysMw3() { ImportFile(".MW3", 0, ReadBaublysMw3); }

void ExportBaublysMw3(std::string_view file)
{
    constexpr int messageFlat = 557, messageWithDepths = 558;
    const auto records = RecordsToExport(file);
    if (!records) return;
    PrintStatusLine(-1, GetProgramText(HasDepthData(*records) ? messageWithDepths : messageFlat));
    if (const auto name = AskExportFile(".MW3"); !name.empty()) WriteExportFile(name, WriteBaublysMw3(*records));
}

// --- DIG: points in hundredths of a millimetre ---------------------------------------------------

namespace {

#pragma pack(push, 1)
struct TDigRecord {
    char letter = 'G';                        // '#' ends the file
    int32_t x = 0, y = 0;
    uint8_t reserved[20] = {};
    uint8_t startsContour = 0;
};
#pragma pack(pop)
static_assert(sizeof(TDigRecord) == 30);

int32_t Hundredths(float length) { return RoundedWithin(length * 100.0, INT32_MIN, INT32_MAX); }

}  // namespace

TImported ReadBaublysDig(std::string_view bytes)
{
    TPen pen;
    for (TByteReader in{bytes}; Remaining(in) >= sizeof(TDigRecord);) {
        const auto r = Read<TDigRecord>(in);
        if (!IsOneOf(r.letter, "Gg")) continue;
        const TPlanePoint place{r.x / 100.0, r.y / 100.0};
        if (r.startsContour) pen.moveTo(place);
        else pen.lineTo(place);
    }
    return {.records = pen.finish(), .fault = FaultOfLastRecord(bytes, sizeof(TDigRecord))};
}

std::string WriteBaublysDig(const TVectorArray& records)
{
    std::string bytes;
    const TVectorRecord* last = nullptr;
    for (size_t i = 0; i < records.size(); i++) {
        const auto& r = records[i];
        if (r.kind != KindContour && !IsLineTo(r)) continue;
        const bool drillMark = last && last->kind == KindContour && !IsLineTo(RecordBehind(records, i));
        if (last && IsLineTo(r) && SamePoint(*last, r) && !drillMark) continue;
        AddBytes(bytes, TDigRecord{.x = Hundredths(r.x), .y = Hundredths(r.y), .startsContour = r.kind == KindContour});
        last = &r;
    }
    AddBytes(bytes, TDigRecord{.letter = '#'});
    return bytes;
}

void ImportBaublysDig() { ImportFile(".DIG", 0, ReadBaublysDig); }

void ExportBaublysDig(std::string_view file)
{
    ExportFile(file, ".DIG", WriteBaublysDig);
}

// --- ".3": commands between control characters ---------------------------------------------------

std::string WriteBaublys3(const TVectorArray& records, std::string_view ownName, TBaublys3Variant variant)
{
    std::string bytes = "\xC2" "3 " + TextToAnsi(ownName);
    const auto command = [&](std::string_view word, const TVectorRecord& r, std::string_view more = {}) {
        bytes.append("\x1C\xC7").append(word).append(" ").append(ShortNumbers({r.x, r.y}, " ")).append(more);
    };
    const TVectorRecord* waitingStart = nullptr;
    for (const auto& r : records) {
        if (r.kind == KindContour) waitingStart = &r;
        if (!IsLineTo(r)) continue;
        if (const auto* start = std::exchange(waitingStart, nullptr)) {
            command("EAO", *start);
            if (variant == BaublysDc) command("DA", *start, " 0");
        }
        if (variant == BaublysDc) command("DA", r, r.kind == KindLine ? " -1" : " 0");
        else command("EA", r);
    }
    return bytes + "\x1C\xA3" "0\x1C\xFF\x1A\r\n";
}

void ExportBaublys3(std::string_view file)
{
    auto menu = MenuAtCursor(1891);
    menu.Entries = {{"DC", "EXPORTFR"}, {"SMAT", "EXPORTFR"}};
    if (ShowPopupMenu(menu) <= 0) return;
    const auto job = BeginExport(file, ".3");
    if (job) WriteExportFile(job->name, WriteBaublys3(job->records, FileBaseName(job->name), TBaublys3Variant(menu.Chosen)));
}
