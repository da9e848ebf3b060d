#include "reliefmachining/exchange/height_data.h"

#include <cmath>

#include "formats/exported.h"
#include "formats/format_text.h"
#include "formats/imported.h"
#include "platform/clock.h"
#include "relief/relief_drawing.h"
#include "relief/work_files.h"
#include "services/drawing_state.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/layer_files.h"

namespace {

constexpr double FullScale = 32767;           // the value of the largest distance
constexpr double Micrometres = 1000;
constexpr std::string_view Number = "0123456789+-.E";

struct TScanFacts { double stepX = 0.001, stepY = 0.001, range = 0, rows = 0, columns = 0; };

TScanFacts ReadHeightDataHeader(TLineReader& lines)
{
    using T = TScanFacts;
    constexpr struct { std::string_view key; double T::* field; } keys[] = {
        {"ScanXStep", &T::stepX}, {"ScanYStep", &T::stepY}, {"FullRange", &T::range}, {"NumberDataLines", &T::rows}, {"NumberDataInLine", &T::columns},
    };
    TScanFacts facts;
    for (auto line = lines.next(); line && !line->starts_with("**"); line = lines.next())
        for (const auto& [key, field] : keys)
            if (TakePrefix(*line, key)) facts.*field = NextNumber(*line, Number).value_or(0);
    facts.range /= Micrometres;
    facts.rows = std::nearbyint(facts.rows);
    facts.columns = std::nearbyint(facts.columns);
    return facts;
}

bool IsPossible(const TScanFacts& facts, size_t fileSize)
{
    constexpr double least = 0.00001;
    const auto within = [](double value, double low, double high) { return value >= low && value <= high; };
    return within(facts.stepX, least, 100) && within(facts.stepY, least, 100) && within(facts.range, least, 1000) &&
           within(facts.rows, 1, MostCellsOfSide) && within(facts.columns, 1, MostCellsOfSide) && facts.rows * facts.columns <= double(fileSize) / 2;
}

std::optional<double> ReadNextHeightValue(TLineReader& lines)
{
    while (auto line = lines.next())
        if (const auto value = NextNumber(*line, Number)) return std::clamp(std::nearbyint(*value), 0.0, FullScale);
    return std::nullopt;
}

std::string HeightDataHeader(const TReliefHeader& header, int range)
{
    const auto now = Now();
    const auto two = [](int value) { return ZeroPaddedLongText(value, 2); };
    const auto real = [](double value) { return RealToText(10, 4, value); };
    const std::string lines[] = {
        "Date=" + two(now.day) + "." + two(now.month) + "." + IntToText(now.year), "Time=" + two(now.hour) + ":" + two(now.minute) + ":" + two(now.second),
        "FileType=ASCIIFile", "Info1=filtered", "Info2=minintensity 1", "Info3=0", "SavedData=10010000", "PositionData=False", "SeperationChar=/",
        "DataType=IntegerData", "ScanX=" + real(header.Columns * double(header.SpacingX)), "ScanY=" + real(header.Rows * double(header.SpacingY)),
        "ScanXStep=" + real(header.SpacingX), "ScanYStep=" + real(header.SpacingY), "ScanMinDistVal=0.0000", "ScanMaxDistVal=" + real(range),
        "SampleRate=100", "Average=1", "FullRange=" + IntToText(range), "VisibleDataRow=0", "NumberDataLines=" + IntToText(header.Rows),
        "NumberDataInLine=" + IntToText(header.Columns), "InvalidData=0", "Mirror=0", "Flip=1", "Rotate=0", "**",
    };
    std::string text;
    for (const auto& line : lines) AddLine(text, line);
    return text;
}

}  // namespace

TReliefGrid ReliefOfHeightData(std::string_view text)
{
    TLineReader lines(text);
    const auto facts = ReadHeightDataHeader(lines);
    if (!IsPossible(facts, text.size())) return {};
    auto grid = AllocReliefGrid(InitReliefHeader({.rows = int(facts.rows), .columns = int(facts.columns), .spacingX = float(facts.stepX),
                                                  .spacingY = float(facts.stepY), .zFactor = ZStepForDepth(float(facts.range))}));
    for (auto& cell : grid.cells) {
        const auto distance = ReadNextHeightValue(lines);
        if (!distance) return {};
        cell = RawOfHeight(grid.header, (1 - *distance / FullScale) * facts.range);
    }
    ReverseRows(grid);
    UpdateGridRange(grid);
    return grid;
}

std::string HeightDataOfRelief(const TReliefGrid& workGrid)
{
    const auto& header = workGrid.header;
    const int lowest = header.RawMin, highest = header.RawMax;
    const int range = std::max(int(std::ceil((highest - std::min(lowest, 0)) * double(header.ZFactor) * Micrometres - 0.01)), 1);
    auto text = HeightDataHeader(header, range);
    for (int row = workGrid.rows() - 1; row >= 0; row--)
        for (const int cell : workGrid.row(row)) {
            const double distance = (highest + std::max(lowest, 0) - std::max(cell, lowest)) * double(header.ZFactor);
            AddLine(text, IntToText(std::lrint(distance * Micrometres / range * FullScale)) + " / 50");
        }
    return text;
}

void ImportHeightDataCommand()
{
    const auto file = AskImportFile(".DAT");
    if (!file) return;
    auto grid = ReliefOfHeightData(file->bytes);
    if (grid.empty()) return InfoBox(GetProgramText(5820));
    if (!ReplaceRelief(grid)) return;
    DeleteTmrFilesWithRO();
    ZoomToRelief();
}

void ExportHeightDataCommand()
{
    const auto file = AskExportFile(".DAT");
    auto grid = file.empty() ? TReliefGrid{} : LoadReliefGridAsWork(ReliefFileName);
    if (grid.empty()) return;
    UpdateGridRange(grid);
    WriteExportFile(file, HeightDataOfRelief(grid));
}
