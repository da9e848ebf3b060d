#include "documents/lg1_export.h"

#include <algorithm>
#include <array>
#include <utility>

#include "documents/drawing_export.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/elements.h"
#include "store/export_settings.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/object_properties.h"
#include "store/path_moves.h"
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

// Each way above the work begins and ends with a record of its own.
TVectorArray WithLifts(const TVectorArray& moves, float lift)
{
    float lowest = 0;
    for (const auto& r : moves)
        if (r.kind == KindLine) lowest = std::min(lowest, +r.z);
    TVectorArray records;
    TVectorRecord last;                                    // where the tool is; kind 0: nowhere yet
    const auto liftTo = [&](const TVectorRecord& r) { records.push_back({KindArc, r.x, r.y, lowest - lift}); };
    for (const auto& r : moves) {
        const bool cuts = r.kind == KindPoint || r.kind == KindLine, cutting = last.kind == KindPoint || last.kind == KindLine;
        if (StartsElement(r.kind) && (cutting || (r.kind == KindContour && last.kind != KindEmpty))) liftTo(last);
        if (StartsElement(r.kind)) liftTo(r);
        else records.push_back(r);
        if (StartsElement(r.kind) || cuts) last = r;
    }
    return records;
}

// Where lines have depths the marks are left out, and contours of several layers come back as one.
bool LosesLayers(const TVectorArray& records)
{
    const auto layers = std::ranges::count_if(records, [](const TVectorRecord& r) { return r.kind == KindLayer || r.kind == KindPathHead; });
    return layers > 1 && Holds(records, {KindLine, KindPenUp});
}

bool AskRemoveMarkers()
{
    auto settings = GetParam(ExportSettingsBlock);
    if (!EditSettings(settings, 2026, {{2025, &TExportSettings::WithoutLayerMarkers, Row::YesNo()}})) return false;
    PutParam(ExportSettingsBlock, settings);
    return settings.WithoutLayerMarkers == 1;
}

// In a finished path they have been cut already.
bool DropObjectsOf(std::string_view file)
{
    auto records = ReadVectors(file);
    if (!records) return false;
    const bool machined = FileHasPathRecords(file);
    if (RenumberElements(*records, {})) return true;
    if (!machined) TellDroppedObjects();
    return Rewrite(file, *records);
}

}  // namespace

bool StripLayerMarkers(std::string_view file)
{
    auto records = ReadVectors(file);
    if (!records) return false;
    if (!Holds(*records, {KindLayer}) || !AskRemoveMarkers()) return true;
    std::erase_if(*records, [](const TVectorRecord& r) { return r.kind == KindLayer; });
    return Rewrite(file, *records);
}

bool ConvertLinesForLg1(std::string_view file, bool withMoves, float lift)
{
    const auto source = ReadVectors(file);
    if (!source) return false;
    if (!Holds(*source, {KindLine, KindPenUp})) return FileHasPathRecords(file) || StripLayerMarkers(file);

    TVectorArray path;
    for (const auto& r : *source) {
        const bool endsHead = !path.empty() && path.back().kind == KindToolPlunge;
        if (r.kind == KindToolCorner) path.push_back({r.kind, r.x, 0, r.z});
        else if (r.kind != KindLayer && r.kind != KindToolZero && (r.kind != KindToolDepths || endsHead)) path.push_back(r);
    }
    const auto moves = MovesAtTrueDepths(WithHeightsOfRapids(std::move(path)));
    if (withMoves) return Rewrite(file, WithLifts(moves, lift));
    path.clear();
    for (const auto& r : moves)
        path.push_back(StartsElement(r.kind) ? TVectorRecord{KindContour, r.x, r.y, r.kind == KindContour ? +r.z : 0} : r);
    return Rewrite(file, path);
}

bool NormalizePathHeadersForLg1(std::string_view file, bool clearDepths)
{
    auto records = ReadVectors(file);
    if (!records) return false;
    std::erase_if(*records, [](const TVectorRecord& r) { return r.kind == KindEmpty; });         // a note of ours, as the z of a head
    TVectorRecord* head = nullptr;
    for (auto& r : *records) {
        if (r.kind == KindPathHead) r.z = 0;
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

void ExportLg1(std::string_view file)
{
    using T = TLg1ExportOptions;
    constexpr int messageLayersLost = 4760;
    const auto collected = ReadVectors(file).value_or(TVectorArray{});
    if (collected.size() < 2) return;
    const auto target = RunFileDialog(GetParam(OutputFolderBlock).str(), ".LG1", 0, SaveAs);
    if (target.empty()) return;
    PutParam(OutputFolderBlock, TText<255>(ExtractFileFolder(target)));

    auto options = GetParam(Lg1OptionsBlock);
    if (options.AskEachTime == 1) {
        if (!EditSettings(options, 3303, {{3301, &T::WithMoves, Row::YesNo()}, {3302, &T::Lift, Row::Number(0, 100)}})) return void(Fail(ErrorAborted));
        PutParam(Lg1OptionsBlock, options);
    }
    const bool plainLayers = Holds(collected, {KindLayer});
    if (plainLayers && !MarkOwnLayers(file)) return;
    if (!ConvertLinesForLg1(file, options.WithMoves == 1, options.Lift) || !NormalizePathHeadersForLg1(file, true) || !DropObjectsOf(file)) return;
    if (!CopyFileBytes(file, target)) return ErrorBox(MessageShortWrite);      // there is no target then, not even a part of it
    if (plainLayers && LosesLayers(collected)) InfoBox(GetProgramText(messageLayersLost));
}
