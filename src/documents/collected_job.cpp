#include "documents/collected_job.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "documents/known_paths.h"
#include "documents/path_sources.h"
#include "documents/tools_of_layers.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/text_store.h"
#include "text/serial_numbers.h"
#include "tools/path_file_tools.h"

static TCollectedJob Collected;
static std::vector<size_t> TextsGoneOut;

void BeginOutput() { TextsGoneOut.clear(), BeginQuestions(); }

void KeepCollected(TCollectedJob job) { Collected = std::move(job); }

void NoteExportWentOut() { TextsGoneOut = Collected.texts; }

void EndOutput()
{
    Collected = {};
    CountSerialNumbersOn(std::exchange(TextsGoneOut, {}));
}

constexpr float WidestBeam = 0.25f;
bool RunsBesideLines(const TVectorArray& job)
{
    return std::ranges::any_of(CollectPathTools(job), [&](TPathTool path) {
        const auto source = SourceOfPath(job, size_t(path.Record));
        return source && source->runsBesideContours() && CuttingWidthAtDepth(path.Tool) > WidestBeam;
    });
}

std::vector<int> LayersOfMilledLines(bool forBeam)
{
    const TMadePaths made;
    const auto texts = ReadTextStore();
    const auto isContour = [](const TKnownContour& contour) { return contour.places.size() > 1; };
    std::vector<int> layers;
    for (int layer = 0; layer <= HighestLayer; layer++) {
        const auto records = ReadVectorFile(LayerFileName(layer));
        if (!StretchesWithoutTool(records).empty() || !TextsOfLayer(texts, layer).empty()) continue;
        std::ptrdiff_t repeated = 0;
        bool areHatched = true;               // rows belong to the picture
        for (const auto& path : made.paths) {
            if (path.layer != layer || path.settings().DeleteOriginals == 'J' || !path.missing.empty()) continue;
            auto tool = path.tool;
            if (forBeam && CuttingWidthAtDepth(tool) <= WidestBeam) continue;
            repeated += std::ranges::all_of(path.contoursBeside(), isContour);
            areHatched = areHatched && path.tool.PathKind == FamilyLines;
        }
        if (!areHatched && repeated == std::ssize(CollectPathTools(records))) layers.push_back(layer);
    }
    return layers;
}

bool MayBeCut()
{
    const auto& toAsk = Collected.toAsk;
    const auto answer = AskAboutJob(toAsk, false);
    if (answer == TJobAnswer::ChangeTool) ChangeWrongTool(*toAsk.toolToChange);
    return answer == TJobAnswer::GoOn || Fail(ErrorAborted);
}

bool MayBeBurnt(bool cutsParts)
{
    constexpr int pathsBeside = 7533, linesAlone = 7534, wrongSize = 7535;
    TJobFindings found;
    if (Collected.besideLines) found.lines.push_back(TextLines({pathsBeside, linesAlone, wrongSize}));
    if (const auto& [line, letters] = Collected.textsCutThrough; cutsParts && !line.empty()) {
        ShowMarked(letters);
        found.lines.push_back(line);
    }
    return AskAboutJob(found, false) == TJobAnswer::GoOn || Fail(ErrorAborted);
}
