#include "formats/ascii_points.h"

#include <algorithm>

#include "formats/exported.h"
#include "formats/format_text.h"
#include "formats/pen.h"
#include "store/file_contents.h"
#include "store/raw_curves.h"
#include "store/tool_table.h"
#include "ui/vector_painter.h"

namespace {

struct TCode { std::string_view letters; uint8_t kind; };
constexpr TCode Codes[] = {
    {"F0", KindEmpty}, {"R0", KindBoxMin}, {"R1", KindBoxMax},
    {"PE", KindPoint}, {"PA", KindContour}, {"P3", KindLine}, {"KR", KindArc},
    {"B1", KindFirstControl}, {"B2", KindSecondControl}, {"BE", KindBezierEnd}, {"ST", KindCurveEnd}, {"SP", KindCurvePoint},
    {"BT", KindLayer},
    {"W1", KindToolShape}, {"W2", KindToolCorner}, {"W3", KindToolName2}, {"W6", KindToolPlunge},
    {"W7", KindToolDepths}, {"W7", KindOldToolDepths}, {"W8", KindToolNumber},
};

std::string ValuesOf(const TVectorRecord& r, const TToolRecord& tool)
{
    if (r.kind == KindToolName2) return TextToAnsi(tool.FrText);
    return ShortNumbers({r.x, r.y, r.kind == KindToolCorner ? float(ColorIndexOfRecord(r)) : +r.z}, " ");
}

double MostLinesOf(const TVectorRecord& r)                 // that it may become
{
    constexpr double finestArc = 160, longestArc = 1000;
    if (r.kind == KindArc) return std::min(std::abs(r.z) * finestArc, longestArc);
    return r.kind == KindBezierEnd || r.kind == KindCurvePoint ? CurveDivisions : 1;
}

}  // namespace

TImported ReadAsciiPoints(std::string_view text)
{
    TVectorArray raw{{KindContour}};          // for lines that come before any start
    double mostLines = 0;
    std::string fault;
    for (TLineReader lines(text); auto line = lines.next();) {
        line->remove_prefix(std::ranges::find_if(*line, [](char c) { return uint8_t(c) >= 'A'; }) - line->begin());
        const auto* code = std::ranges::find(Codes, line->substr(0, 2), &TCode::letters);
        if (code == std::end(Codes) || code->kind == KindToolName2) continue;
        line->remove_prefix(2);
        const auto numbers = NextNumbers<3>(*line);
        if (!numbers) {
            fault = FaultAt(MessageUnreadable, lines.number());
            break;
        }
        const auto [x, y, z] = *numbers;
        raw.push_back(RecordAt({x, y}, code->kind, z));
        mostLines += MostLinesOf(raw.back());
    }
    if (mostLines > MostImportedRecords) return Refused(MessageTooMuchData);
    TImportNotices notices;
    if (std::ranges::any_of(raw, [](const TVectorRecord& r) { return r.kind == KindToolDepths; })) notices.add(NoticeTools);
    auto records = ResolveRawRecords(raw, 0.001f, RawStartsStay | RawArcsLeadToPoints);
    std::erase_if(records, [](const TVectorRecord& r) { return IsPathHeadKind(r.kind); });
    return {.records = std::move(records), .markersChooseLayers = true, .fault = fault, .warning = notices.text()};
}

std::string WriteAsciiPoints(const TVectorArray& records)
{
    std::string text;
    TToolRecord tool;
    for (const auto& r : records) {
        ApplyPathHeaderRecord(r, tool);
        const auto* code = std::ranges::find(Codes, r.kind, &TCode::kind);
        if (code != std::end(Codes)) AddLine(text, std::string(code->letters) + ' ' + ValuesOf(r, tool));
    }
    return text;
}

void ImportAsciiPoints() { ImportFile(".TXT", 0, ReadAsciiPoints); }

void ExportAsciiPoints(std::string_view file)
{
    const auto job = BeginExport(file, ".TXT", LayersByNumber);
    const auto records = job ? WithFittedArcs(job->records, {.angleStep = 0.001}) : std::nullopt;
    if (records) WriteExportFile(job->name, WriteAsciiPoints(*records));
}
