// The program's own vector files (.LG1) for machines and programs that know less than a drawing can hold.
#include <algorithm>
#include <array>

#include "documents/drawing_export.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/export_settings.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "ui/forms/file_dialog.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/work_area.h"

namespace {

bool Rewrite(std::string_view file, const TVectorArray& records)
{
    if (WriteVectorFile(file, records)) return true;
    ErrorBox(MessageShortWrite);
    return false;
}

bool Holds(const TVectorArray& records, std::initializer_list<int> kinds)
{
    return std::ranges::any_of(records, [&](const TVectorRecord& r) { return std::ranges::find(kinds, int(r.kind)) != kinds.end(); });
}

bool AskRemoveMarkers()
{
    auto settings = GetParam<TExportSettings>(ExportSettingsBlock);
    if (!EditSettings(settings, 2026, {{2025, &TExportSettings::WithoutLayerMarkers, Row::YesNo()}})) return false;
    PutParam(ExportSettingsBlock, settings);
    return settings.WithoutLayerMarkers == 1;
}

}  // namespace

bool StripLayerMarkers(std::string_view file)
{
    if (!AskRemoveMarkers()) return true;
    auto records = ReadVectors(file);
    if (!records) return false;
    std::erase_if(*records, [](const TVectorRecord& r) { return r.kind == KindLayer; });
    return Rewrite(file, *records);
}

bool ConvertLinesForLg1(std::string_view file, bool withMoves, float lift)
{
    const auto source = ReadVectors(file);
    if (!source) return false;
    if (!Holds(*source, {KindLine, KindPenUp})) return FileHasPathRecords(file) || StripLayerMarkers(file);

    float lowest = 0, depth = -1;                          // depth: of the path, for points that have none of their own
    for (const auto& r : *source)
        if (r.kind == KindLine) lowest = std::min(lowest, +r.z);
    const float safe = lowest - lift;

    TVectorArray records;
    TVectorRecord last;                                    // where the tool is; kind 0: nowhere yet
    const auto liftTo = [&](const TVectorRecord& r) { records.push_back({KindArc, r.x, r.y, safe}); };
    for (size_t i = 0; i < source->size(); i++) {
        const auto& r = (*source)[i];
        const bool cutting = last.kind == KindPoint || last.kind == KindLine;
        switch (r.kind) {
        case KindPoint:
            if (depth >= 0 && !cutting && last.kind != KindEmpty) records.push_back({KindLine, last.x, last.y, depth});
            records.push_back(depth >= 0 ? TVectorRecord{KindLine, r.x, r.y, depth} : r);
            break;
        case KindContour: case KindPenUp:
            if (withMoves && (r.kind == KindContour ? last.kind != KindEmpty : cutting)) liftTo(last);
            if (withMoves) liftTo(r);
            else records.push_back({KindContour, r.x, r.y, r.kind == KindContour ? +r.z : 0});
            break;
        case KindLayer: case KindToolZero: break;
        case KindToolCorner: records.push_back({r.kind, r.x, 0, r.z}); break;
        case KindToolDepths:
            if (i == 0 || (*source)[i - 1].kind != KindToolPlunge) break;
            records.push_back(r);
            depth = r.y;
            break;
        default: records.push_back(r);
        }
        if (r.kind == KindPoint || r.kind == KindLine || r.kind == KindContour || r.kind == KindPenUp) last = r;
    }
    return Rewrite(file, records);
}

bool NormalizePathHeadersForLg1(std::string_view file, bool clearDepths)
{
    auto records = ReadVectors(file);
    if (!records) return false;
    TVectorRecord* head = nullptr;
    for (auto& r : *records) {
        if (r.kind == KindBoxMin) {
            r.x = PlateExtents.min.x, r.y = PlateExtents.min.y;
            head = &r;
        }
        if (r.kind == KindBoxMax) r.x = PlateExtents.max.x, r.y = PlateExtents.max.y;
        if (r.kind == KindPathEnd && head) {
            head->z = FloatOfWhole(int32_t(&r - head) + 1);
            head = nullptr;
        }
        if (r.kind == KindToolCorner) r.y = 0;
        if (r.kind == KindToolPlunge) r = {r.kind, 0, 0, clearDepths ? 0 : +r.z};
    }
    return Rewrite(file, *records);
}

bool CopyToExportTarget(std::string_view file, std::string_view target)
{
    if (CopyFileBytes(file, target)) return true;          // else there is none, not even a part of it
    ErrorBox(MessageShortWrite);
    return false;
}

void ExportLg1(std::string_view file)
{
    using T = TLg1ExportOptions;
    if (RecordCount(file) < 2) return;
    const auto target = RunFileDialog(GetParam<TText<255>>(OutputFolderBlock).str(), ".LG1", 0, SaveAs);
    if (target.empty()) return;
    PutParam(OutputFolderBlock, TText<255>(ExtractFileFolder(target)));

    auto options = GetParam<T>(Lg1OptionsBlock);
    if (options.AskEachTime == 1) {
        if (!EditSettings(options, 3303, {{3301, &T::WithMoves, Row::YesNo()}, {3302, &T::Lift, Row::Number(0, 100)}})) return;
        PutParam(Lg1OptionsBlock, options);
    }
    if (ConvertLinesForLg1(file, options.WithMoves == 1, options.Lift) && NormalizePathHeadersForLg1(file, true)) CopyToExportTarget(file, target);
}
