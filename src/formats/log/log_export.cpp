#include "formats/log/log_export.h"

#include <utility>

#include "formats/exported.h"
#include "formats/format_text.h"
#include "formats/pen.h"
#include "store/extents.h"
#include "store/tool_table.h"

namespace {

constexpr double MillimetresASecond = 1 / 0.06;            // of a metre a minute

struct TLogWriter {
    std::string text;
    int objects = 0;
    bool objectOpen = false;
    TVectorRecord last;
    TToolRecord tool;

    void statement(std::string_view keyword, std::initializer_list<double> numbers)
    {
        AddLine(text, std::string(keyword) + '\t' + ShortNumbers(numbers, "\t"));
    }
};

void WriteHeader(TLogWriter& out, const TExtentsRecord& box)
{
    for (const char* line : {">\tKOPF", "{", "Torbelan", "Torbelan-LOG", "V=3.0", "INFO=Voxa"}) AddLine(out.text, line);
    AddLine(out.text, "SIZE=" + ShortNumbers({box.min.x, box.min.y, box.max.x, box.max.y, box.max.x - box.min.x}, "\t"));
    for (const char* line : {"SCALE=1000", "OFFSET=0,0,0", "}"}) AddLine(out.text, line);
}

void OpenObject(TLogWriter& out)
{
    if (!std::exchange(out.objectOpen, true)) AddLine(out.text, ">\tOBJ=" + std::to_string(out.objects++));
}

void CloseObject(TLogWriter& out)
{
    if (std::exchange(out.objectOpen, false)) AddLine(out.text, "ENDOBJ");
    out.last = {};
}

void WritePoint(TLogWriter& out, const TVectorRecord& r)
{
    const bool repeated = r.kind == out.last.kind && SamePoint(r, out.last) && (r.kind == KindPoint || std::abs(r.z - out.last.z) < SamePointDistance);
    if (r.kind == KindContour) out.statement("GEO", {r.x, r.y});
    else if (repeated) return;
    else if (r.kind == KindPoint) out.statement("GE", {r.x, r.y});
    else out.statement("GD", {r.x, r.y, r.z});
    out.last = r;
}

void WriteArc(TLogWriter& out, const TArc& arc)            // by the direction in which it sets out
{
    const bool left = arc.sweep > 0;
    const double direction = std::fmod(arc.start / Degree + (left ? 90 : -90), 360);
    out.statement(left ? "KWP" : "KWN", {arc.radius, direction < 0 ? direction + 360 : direction, std::abs(arc.sweep) / Degree});
    out.last = RecordAt(EndOfArc(PlaceOf(out.last), arc));
}

void WriteToolRecord(TLogWriter& out, const TVectorRecord& r)
{
    ApplyPathHeaderRecord(r, out.tool);
    const auto& tool = out.tool;
    switch (r.kind) {
    case KindToolShape: OpenObject(out); break;
    case KindToolCorner: out.statement("DF", {double(tool.ToolColor)}); break;
    case KindToolPlunge: out.statement("MVZ", {tool.EVZ * MillimetresASecond}); break;
    case KindToolDepths:
        out.statement("MV", {tool.VXY * MillimetresASecond});
        if (out.last.kind != KindEmpty) return;            // another feed amid the path
        out.statement("MAF", {tool.FEt});
        out.statement("MAS", {tool.Off});
        break;
    case KindToolNumber:
        out.statement("MVS", {tool.Spd});
        out.statement("WD", {double(tool.WSt), tool.FrS, 2 * tool.FWi});
        break;
    default: return;
    }
    out.last = {};
}

}  // namespace

std::string WriteLogFile(const TVectorArray& records, const TExtentsRecord& box)
{
    TLogWriter out;
    WriteHeader(out, box);
    for (const auto& r : records) {
        if (r.kind == KindContour) OpenObject(out);
        if (r.kind == KindContour || IsLineTo(r)) WritePoint(out, r);
        else if (r.kind == KindArc) WriteArc(out, ArcAsWritten(r, 3));
        else if (r.kind == KindPathEnd || r.kind == KindLayer) CloseObject(out);
        else WriteToolRecord(out, r);
    }
    CloseObject(out);
    return std::move(out.text);
}

void ExportLogFile(std::string_view file)
{
    const auto job = BeginExport(file, ".LOG");
    const auto records = job ? WithFittedArcs(job->records) : std::nullopt;
    if (records) WriteExportFile(job->name, WriteLogFile(*records, VectorArrayExtents(job->records)));
}
