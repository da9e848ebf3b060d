#include "pictures/scan_raster.h"

#include <algorithm>
#include <cmath>

#include "services/byte_reader.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/whole_files.h"
#include "store/file_changes.h"

namespace {

// The settings reach the disk later than the picture, and a crash between them would leave rows of the wrong length.
constexpr std::string_view RasterFile = "Scan0.TMP", SizeFile = "ScanSize.TMP";
struct TScanSize { int32_t width, height; };

bool FitsFile(TScanSize size)
{
    const bool sound = size.width > 0 && size.width % 8 == 0 && size.height > 0;
    return sound && int64_t(size.width / 8) * size.height == FileByteSize(RasterFile);
}

TScanSize NotedSize()
{
    const auto bytes = FileThere(SizeFile) ? ReadWholeFile(SizeFile) : std::string();
    TByteReader in{bytes};
    return Read<TScanSize>(in);
}

bool HasRaster(const TScanSettings& s)
{
    constexpr int smallestSide = 5;
    return s.ScanWidth >= smallestSide && s.ScanHeight >= smallestSide && FitsFile({s.ScanWidth, s.ScanHeight});
}

}  // namespace

TScanSettings LoadScanSettings()
{
    auto s = GetParam(ScanSettingsBlock);
    if (const auto size = NotedSize(); FitsFile(size)) {
        s.ScanWidth = size.width;
        s.ScanHeight = size.height;
    }
    s.ScanResolution = std::clamp(+s.ScanResolution, LeastScanResolution, HighestScanResolution);
    s.ScanDetailLevel = std::min<uint8_t>(s.ScanDetailLevel, 4);
    s.VectoriseKind = std::min<uint8_t>(s.VectoriseKind, 4);
    s.SmoothingLevel = std::clamp(+s.SmoothingLevel, 1, 200);
    s.FactorChoice = std::clamp(+s.FactorChoice, 1, 10);
    s.CornerChoice = std::clamp(+s.CornerChoice, 1, 10);
    s.ToleranceChoice = std::clamp(+s.ToleranceChoice, 1, 10);
    return s;
}

void SaveScanSettings(const TScanSettings& settings) { PutParam(ScanSettingsBlock, settings); }

void PrepareScanRaster()
{
    const auto settings = LoadScanSettings();
    SaveScanSettings(settings);
    if (settings.ScanWidth == 0) DeleteFileIfThere(RasterFile);
}

bool ScanRasterPresent() { return HasRaster(LoadScanSettings()); }

TBitRaster ReadScanRaster()
{
    const auto settings = LoadScanSettings();
    if (!HasRaster(settings)) return {};
    const auto bytes = ReadWholeFile(RasterFile);
    TBitRaster raster(settings.ScanWidth, settings.ScanHeight);
    if (bytes.size() != raster.Bytes().size()) return {};
    std::memcpy(raster.Bytes().data(), bytes.data(), bytes.size());
    return raster;
}

bool StoreScanRaster(const TBitRaster& raster)
{
    const TScanSize size{raster.Width(), raster.Height()};
    const auto bytes = raster.Bytes();
    const bool stored = ReplaceFiles({{std::string(RasterFile), {reinterpret_cast<const char*>(bytes.data()), bytes.size()}},
                                      {std::string(SizeFile), std::string(BytesOf(size))}});
    SaveScanSettings(LoadScanSettings());
    return stored;
}

float ScanPixelSize(const TScanSettings& settings)
{
    constexpr double grid = 16384;            // multiples of such a size are exact
    return float(std::round(25.4 / settings.ScanResolution * grid) / grid);
}

TExtentsRecord ScanWorldBox()
{
    const auto settings = LoadScanSettings();
    if (!HasRaster(settings)) return {};
    const auto corner = ScanPixelToWorld(settings, {settings.ScanWidth, 0});
    return {{KindBoxMin, 0, 0}, {KindBoxMax, corner.x, corner.y}};
}

TPixel WorldToScanPixel(const TScanSettings& settings, float x, float y)
{
    const auto pixels = [&](double length, int most) { return int(std::lround(std::clamp<double>(length / ScanPixelSize(settings), 0, most))); };
    return {pixels(x, settings.ScanWidth), settings.ScanHeight - pixels(y, settings.ScanHeight)};
}

TVectorRecord ScanPixelToWorld(const TScanSettings& settings, TPixel corner)
{
    const float size = ScanPixelSize(settings);
    return {KindPoint, float(corner.x) * size, float(settings.ScanHeight - corner.y) * size};
}
