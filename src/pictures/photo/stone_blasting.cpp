#include "pictures/photo/stone_blasting.h"

#include <set>

#include "pictures/photo/photo_page.h"
#include "services/program_texts.h"
#include "store/tool_table.h"
#include "ui/progress.h"

namespace {

constexpr float DotDepth = 0.1f;

TToolRecord StoneBlastTool()
{
    TToolRecord tool;
    tool.FEt = tool.Off = DotDepth;
    tool.FrS = 0.001f;
    tool.FWi = 30;
    tool.VXY = tool.EVZ = 5;
    tool.Spd = 20000;
    tool.WSt = 1;
    tool.ToolColor = 7;
    return tool;
}

void CheckPictureColorDepth(const TReliefGrid& photo)
{
    constexpr int textWrongDepth = 5101, textBlackAndWhite = 6583, textForGreys = 6584;
    std::set<int16_t> tones;
    for (const auto cell : photo.cells)
        if (tones.insert(cell); tones.size() > 2) return InfoBox(TextLines({textWrongDepth, textBlackAndWhite, textForGreys}));
}

bool RunThresholdPage(TPhotoCutParams& params, TDotKind kind)
{
    constexpr int textMethod = 687, textHorizontal = 5102, textVertical = 5103;
    const auto page = kind == BlastedDots ? TPhotoPage{"StoneBlaster", 1792} : TPhotoPage{GetProgramText(5104), 1793};
    return RunPhotoPage(page, [&] {
        const bool columns = params.DotsInColumns == 1;
        std::vector<TPhotoLine> lines;
        if (kind == DrilledDots) lines.push_back(ToolLine(params));
        lines.push_back({GetProgramText(textMethod), GetProgramText(columns ? textVertical : textHorizontal),
            columns ? "_PunkteVertik" : "_PunkteHoriz",
                         [&params, columns] { params.DotsInColumns = !columns; }});
        lines.push_back(InvertLine(params));
        return TPhotoPageContents{lines};
    });
}

bool MachineDots(TDotKind kind)
{
    const auto photo = LoadPhoto();
    if (photo.empty()) return false;
    CheckPictureColorDepth(photo);
    auto params = ReadPhotoParams();
    if (!RunThresholdPage(params, kind)) return false;
    StorePhotoParams(params);
    auto tool = kind == BlastedDots ? StoneBlastTool() : ReadToolRecord(params.ToolNumber);
    if (tool.FEt <= 0) tool.FEt = DotDepth;   // or the dots would leave no mark
    return CheckPhotoTool(tool) && WritePhotoPaths(tool, GenerateThresholdDots(PhotoAsSet(photo, params), params.DotsInColumns == 1, kind));
}

}  // namespace

std::optional<TVectorArray> GenerateThresholdDots(const TReliefGrid& photo, bool inColumns, TDotKind kind)
{
    const int threshold = (photo.header.RawMin + photo.header.RawMax) / 2;
    const int lines = inColumns ? photo.columns() : photo.rows(), length = inColumns ? photo.rows() : photo.columns();
    TVectorArray dots;
    float x = 0, y = 0;
    ProgressStartIfOn(lines);
    for (int line = 0; line < lines; line++) {
        if (!GoesOnAt(line)) return std::nullopt;
        for (int step = 0; step < length; step++) {
            const int along = line % 2 == 0 ? step : length - 1 - step;
            const int column = inColumns ? line : along, row = photo.rows() - 1 - (inColumns ? along : line);
            x = float(XOfColumn(photo.header, column));
            y = float(YOfRow(photo.header, row));
            if (photo.at(row, column) <= threshold) continue;
            if (kind == DrilledDots) {
                dots.insert(dots.end(), {{KindContour, x, y, 0}, {KindPoint, x, y, DotDepth}});
                continue;
            }
            if (dots.empty()) dots.push_back({KindContour28, x, y, -DotDepth});
            dots.insert(dots.end(), {{KindLine, x, y, -DotDepth}, {KindLine, x, y, DotDepth}});
        }
    }
    dots.push_back({KindContour28, x, y, 0});
    return dots;
}

bool DitherPictureCommand() { return MachineDots(DrilledDots); }
bool StoneBlastingCommand() { return MachineDots(BlastedDots); }
