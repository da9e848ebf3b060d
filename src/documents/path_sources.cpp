#include "documents/path_sources.h"

#include <algorithm>
#include <cstring>

#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "paths/contours.h"
#include "paths/offset_cells.h"
#include "services/vector_arrays.h"
#include "store/drawing_texts.h"
#include "store/tool_table.h"
#include "tools/made_paths.h"

TPathSettings TPathSource::settings() const { return SettingsOf<TPathSettings>(made); }

std::optional<TCutOutParams> TPathSource::holeSettings() const
{
    TCutOutParams noted;
    if (made.Kind != OperationMadeOnce || made.Data.size() != sizeof(TPathSettings) + sizeof noted) return {};
    std::memcpy(&noted, made.Data.data() + sizeof(TPathSettings), sizeof noted);
    return noted;
}

bool TPathSource::hasToolOfList() const
{
    const auto noted = settings();
    return noted.ToolNumber >= 0 && noted.HasOwnDepth != 'J';
}

bool TPathSource::cutsOut() const
{
    const auto noted = settings();
    return made.Kind == OperationContourMilling && noted.MachiningSide == SideRaised && noted.ClearingMethod == ClearingNone;
}

TVectorArray TPathSource::contours() const
{
    const auto source = ReadVectorFile(made.QueueFile);
    return CollectPathTools(source).empty() ? source : TVectorArray{};       // another path is no contour of the drawing
}

std::optional<TVectorArray> TPathSource::contoursOf(std::span<const TVectorRecord> path) const
{
    const bool inPasses = passes.Kind != OperationNone;
    const auto before = inPasses ? ReadVectorFile(passes.QueueFile) : TVectorArray{};
    const auto first = FindMadePath(PathMadeBy(made), inPasses ? before : path);
    const auto then = inPasses ? FindMadePath(PathMadeBy(passes), path) : TFoundPath{};
    if (!first || !then) return {};
    auto moved = contours();
    first->since.apply(moved);
    then->since.apply(moved);
    return moved;
}

std::optional<TPathSource> SourceOfPath(const TVectorArray& layer, size_t start)
{
    TPathSource source{.operation = FindPathOperation(layer, start)};
    source.made = ReadCamOperation(source.operation);
    if (source.made.Kind == OperationDepthPasses) {
        source.passes = source.made;
        source.operation = FindPathOperation(ReadVectorFile(source.passes.QueueFile), 0);
        source.made = ReadCamOperation(source.operation);
    }
    if (source.made.Kind != OperationContourMilling && source.made.Kind != OperationMadeOnce) return {};
    return source;
}

TVectorArray ContoursOfCollected(const TVectorArray& layer, const TPathTool& path)
{
    const size_t first = size_t(path.Record) - RecordsBeforeTool;
    const auto source = ReadCamOperation(FindPathOperation(layer, size_t(path.Record)));
    const auto made = source.Kind == OperationCollected ? PathMadeBy(source) : TVectorArray{};
    if (made.empty()) return {};
    auto drawn = ReadVectorFile(source.QueueFile);
    if (const auto found = FindMadePath(made, std::span(layer).subspan(first, EndOfPath(layer, first) - first))) found->since.apply(drawn);
    return drawn;
}

TVectorArray ContoursOfCollected(const TVectorArray& layer)
{
    TVectorArray contours;
    for (const auto& path : CollectPathTools(layer)) std::ranges::copy(ContoursOfCollected(layer, path), std::back_inserter(contours));
    return contours;
}

TVectorArray ContoursBehind(const TVectorArray& layer)
{
    auto contours = JoinContours({ContoursOfCollected(layer), WithoutToolPaths(layer)});
    for (const auto& path : MadePathsIn(layer)) std::ranges::copy(RecordsOf(path.contoursBeside()), std::back_inserter(contours));
    return contours;
}

TVectorArray PlacesWithContours(const TVectorArray& places)
{
    TVectorArray found;
    for (const auto& place : places) found.push_back({KindContour, place.x, place.y});
    constexpr double more = ContourSlack;
    auto around = TMadePaths().drawn;
    std::erase_if(around, [&](const TKnownContour& contour) {
        return std::ranges::none_of(places, [&](const auto& p) {
            return p.x > contour.left - more && p.x < contour.right + more && p.y > contour.bottom - more && p.y < contour.top + more;
        });
    });
    return JoinContours({found, RecordsOf(around)});
}

TVectorArray ContoursUnder(const TVectorArray& stones)
{
    constexpr int several = 2;
    constexpr double more = ContourSlack;
    TVectorArray found;
    for (const auto& contour : stones.empty() ? TKnownContours{} : TMadePaths().drawn) {
        const auto& places = contour.places;
        const auto isOnLine = [&](const TVectorRecord& stone) {
            if (stone.x < contour.left - more || stone.x > contour.right + more) return false;
            if (stone.y < contour.bottom - more || stone.y > contour.top + more) return false;
            for (size_t i = 1; i < places.size(); i++)
                if (DistanceToLine({stone.x, stone.y}, {places[i - 1].x, places[i - 1].y}, {places[i].x, places[i].y}) < more) return true;
            return false;
        };
        int count = 0;
        for (size_t i = 0; i < stones.size() && count < several && contour.length > more; i++) count += stones[i].kind == KindContour && isOnLine(stones[i]);
        if (count == several) found.insert(found.end(), places.begin(), places.end());
    }
    return found;
}

int LayerInJob(const TVectorArray& job, size_t pathStart) { return int(job[pathStart - 2].z) - 1; }

int ToolRowOf(const TVectorArray& layer, size_t pathStart)
{
    const auto source = SourceOfPath(layer, pathStart);
    return source ? source->settings().ToolNumber : -1;
}

void TakeFeedsOfToolList(TVectorArray& layer)
{
    for (const auto& [tool, record] : CollectPathTools(layer)) {
        const int row = ToolRowOf(layer, size_t(record));
        const auto listed = ReadToolRecord(row);
        if (row < 0 || listed.WSt == 0 || !IsSameCutter(listed, tool)) continue;
        const float along = tool.VXY > 0 ? listed.VXY / tool.VXY : 1, down = tool.EVZ > 0 ? listed.EVZ / tool.EVZ : 1;
        const auto head = layer.begin() + record;
        for (auto& r : std::span(head, layer.begin() + EndOfPath(layer, size_t(record)))) {          // on their way, ramps and ends are slower
            if (r.kind == KindToolPlunge && r.z > 0) r.z *= down;
            if (r.kind != KindToolDepths) continue;
            r.x = r.x == tool.VXY ? +listed.VXY : r.x * std::min(along, down);
            if (r.z == tool.Off) r.z = listed.Off;
        }
        auto now = tool;
        now.FrText = listed.FrText, now.SnR = listed.SnR, now.VXY = listed.VXY, now.EVZ = listed.EVZ, now.Off = listed.Off;
        now.Spd = listed.Spd, now.StZ = listed.StZ, now.WSt = listed.WSt;
        const int operation = FindPathOperation(layer, size_t(record));
        WriteToolToPathHeader(std::span(head, 8).first<8>(), now);
        LinkPathToOperation(layer, size_t(record), operation);
    }
}
