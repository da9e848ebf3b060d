#include "formats/exported.h"

#include <algorithm>
#include <span>
#include <utility>

#include "formats/format_text.h"
#include "paths/contours.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "store/elements.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/path_moves.h"
#include "store/tool_table.h"
#include "ui/forms/file_dialog.h"

static void TellDepthsOfLayers(TVectorArray& records)
{
    if (std::ranges::find(records, KindLine, &TVectorRecord::kind) == records.end()) return;
    TVectorArray all;
    for (const auto& r : records) {
        all.push_back(r);
        if (r.kind != KindLayer || r.z <= 0) continue;
        const auto tool = ReadToolRecord(OwnLayer(r));
        all.push_back({KindToolDepths, tool.VXY, tool.FEt, tool.Off});
    }
    records = std::move(all);
}

std::optional<TVectorArray> RecordsToExport(std::string_view file, int layers)
{
    auto records = ReadVectors(file);
    if (!records || records->size() < 2) return std::nullopt;
    *records = WithHeightsOfRapids(std::move(*records));
    std::erase_if(*records, [](const TVectorRecord& r) { return r.kind == KindEmpty; });         // notes for the program itself
    if (layers & LayersWithDepth) TellDepthsOfLayers(*records);
    for (auto& r : *records) {
        if (r.kind == KindPenUp || r.kind == KindContour28) r = {KindContour, r.x, r.y, 0};
        if (r.kind == KindLayer) r = {KindLayer, layers & LayersByNumber ? float(OwnLayer(r)) : +r.x, r.y, 0};
    }
    return records;
}

std::optional<TVectorArray> WithFittedArcs(const TVectorArray& records, TArcFitting how)
{
    how.tolerance = GetParam(GeneralBlock).ArcTolerance;
    if (!(how.tolerance > 0)) return records;
    return CleanAndFitArcs(records, how);
}

std::string AskExportFile(std::string_view extension)
{
    const auto name = RunFileDialog(GetParam(OutputFolderBlock).str(), extension, 0, SaveAs);
    if (!name.empty()) PutParam(OutputFolderBlock, TText<255>(ExtractFileFolder(name)));
    return name;
}

bool WriteExportFile(std::string_view name, std::string_view bytes)
{
    constexpr int messageNoRoom = 59;
    if (WriteWholeFile(name, bytes)) return true;
    const int64_t room = FreeDiskBytes(ExtractFileFolder(name));
    ErrorBox(room >= 0 && room < std::ssize(bytes) ? messageNoRoom : MessageShortWrite);
    return Fail(ErrorAborted);
}

std::optional<TExportJob> BeginExport(std::string_view file, std::string_view extension, int layers)
{
    auto records = RecordsToExport(file, layers);
    const auto name = records ? AskExportFile(extension) : "";
    if (name.empty()) return std::nullopt;
    return TExportJob{std::move(*records), name};
}

void ExportFile(std::string_view file, std::string_view extension, std::string (*write)(const TVectorArray& records), int layers)
{
    if (const auto job = BeginExport(file, extension, layers)) WriteExportFile(job->name, write(job->records));
}

int OwnLayer(const TVectorRecord& mark) { return RoundedWithin(mark.z > 0 ? LayerOfZ(mark.z) : +mark.x, 0, LayerCount - 1); }

std::optional<int> ToolChosenBy(const TVectorRecord& record)
{
    constexpr int most = 32000;
    if (record.kind == KindLayer) return RoundedWithin(record.x, -most, most) + 1;
    if (record.kind == KindToolNumber) return RoundedWithin(record.z, -most, most);
    return std::nullopt;
}

bool HasDepthData(const TVectorArray& records)
{
    return std::ranges::any_of(records, [](const TVectorRecord& r) {      // on a flat line a z of 1 is a mark
        return IsToolRecord(r) || (IsLineTo(r) && r.z > 0 && (r.kind == KindLine || r.z != 1));
    });
}

TVectorArray WithDepthsThroughout(const TVectorArray& records)
{
    TVectorArray all;
    float flatDepth = 0;
    for (size_t i = 0; i < records.size();) {
        if (records[i].kind == KindToolDepths) flatDepth = records[i].y;
        const auto contour = std::span(records).subspan(i, ElementEnd(records, i) - i);
        const bool hasDepths = std::ranges::find(contour, KindLine, &TVectorRecord::kind) != contour.end();
        const auto moves = hasDepths ? MovesAtTrueDepths(contour, flatDepth) : TVectorArray(contour.begin(), contour.end());
        Append(all, moves);
        i += contour.size();
    }
    return all;
}

TArc ArcAsWritten(const TVectorRecord& arc, int decimals)
{
    const double steps = std::pow(10, decimals);
    const auto rounded = [steps](double value) { return std::nearbyint(value * steps) / steps; };
    return {rounded(arc.x), rounded(arc.y / Degree) * Degree, rounded(arc.z / Degree) * Degree};
}
