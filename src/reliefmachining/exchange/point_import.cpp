#include "reliefmachining/exchange/point_import.h"

#include <cstring>

#include "formats/din_iso_import.h"
#include "formats/dxf/dxf_parser.h"
#include "formats/mastercam/point_files.h"
#include "relief/gap_filling.h"
#include "reliefmachining/exchange/stl_import.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"

namespace {

constexpr int AnyFile = 10;
constexpr struct { std::string_view extension; int dialogKind; } FilesOfSource[] = {
    {".LG1", 2}, {".*", AnyFile}, {"", 31}, {".DXF", 0}, {"", 23}, {".*", AnyFile}, {".TXT", 0}, {"", 24}, {"", 25}, {".*", AnyFile},
};
static_assert(std::size(FilesOfSource) == PointsGaussKrueger + 1);

enum TZMeaning { ZIsDepth = -1, ZIsHeight = 1 };

TVectorArray PointsOfLines(const TVectorArray& records, TZMeaning meaning)
{
    TVectorArray points;
    for (const auto& r : records)
        if (r.kind == KindLine) points.push_back({KindLine, r.x, r.y, float(meaning) * r.z});
    return points;
}

TVectorArray RecordsOfBytes(std::string_view bytes)
{
    TVectorArray records(bytes.size() / sizeof(TVectorRecord));
    if (!records.empty()) std::memcpy(static_cast<void*>(records.data()), bytes.data(), records.size() * sizeof(TVectorRecord));
    return records;
}

TVectorArray DxfPoints(std::string_view text)
{
    TVectorArray points;
    const auto add = [&](const TDxfItem& item, int index) {
        const auto number = [&](int code) { return float(std::clamp(item.number(code + index), -1e30, 1e30)); };
        if (item.has(DxfX + index)) points.push_back({KindLine, number(DxfX), number(DxfY), number(DxfZ)});
    };
    TDxfDrawing drawing;
    ParseDxf(text, drawing, [&](const TDxfItem& entity) {
        const int corners = entity.type == "POINT" ? 1 : entity.type == "LINE" ? 2 : entity.type == "3DFACE" ? 4 : 0;
        for (int index = 0; index < corners; index++) add(entity, index);
        for (const auto& vertex : entity.vertices) add(vertex, 0);
    });
    return points;
}

TImported PointsOf(TPointSource source, std::string_view extension, std::string_view bytes)
{
    constexpr double surveyTolerance = 0.001;
    if (source == PointsOfLg1) return {PointsOfLines(RecordsOfBytes(bytes), ZIsDepth)};
    if (extension == ".DXF") return {DxfPoints(bytes)};
    const bool isProgram = source == PointsOfNcProgram || extension == ".CNC" || extension == ".NC";
    auto points = isProgram ? ReadDinIsoProgram(bytes).imported : extension == ".FIA" ? ReadFiaPoints(bytes)
        : ReadDocPoints(bytes, source == PointsGaussKrueger ? surveyTolerance : PointFileTolerance);
    points.records = PointsOfLines(points.records, isProgram ? ZIsDepth : ZIsHeight);
    return points;
}

}  // namespace

TImported ReadMeasuredPoints(TPointSource source, std::string_view extension, std::string_view bytes)
{
    auto points = PointsOf(source, UpperCaseGerman(extension), bytes);
    std::erase_if(points.records, [](const TVectorRecord& r) { return !std::isfinite(r.x) || !std::isfinite(r.y) || !std::isfinite(r.z); });
    return points;
}

void RaisePoints(TReliefGrid& grid, const TVectorArray& points)
{
    for (const auto& point : points) {
        auto& cell = grid.at(GridRowOfY(grid.header, point.y), GridColumnOfX(grid.header, point.x));
        cell = std::max(cell, RawOfHeight(grid.header, point.z));
    }
    FillReliefGridGaps(grid, grid.columns());
    FillReliefGridColumnGaps(grid, grid.rows());
    FillReliefGridGaps(grid, grid.columns());             // scattered points leave rows that only now have two ends
}

void ImportPointsAsRelief(TPointSource source)
{
    const auto file = AskImportFile(FilesOfSource[source].extension, FilesOfSource[source].dialogKind);
    if (!file) return;
    TImported points;
    if (!ReadWatched(file->bytes, [&] { points = ReadMeasuredPoints(source, ExtractFilePart(file->name, 'E'), file->bytes); })) return;
    TSolid cloud{points.records};
    cloud.box = BoxOfCorners(cloud.corners);
    if (!HasArea(cloud.box)) return ErrorBoxText(points.problem.empty() ? GetProgramText(MessageNothingThere) : points.problem);
    BringWithinLimits(cloud);
    const bool built = BuildReliefInBox(cloud.box, "", [&](TReliefGrid& grid) {
        RaisePoints(grid, cloud.corners);
        return true;
    });
    if (built) TellAboutImport(points);
}
