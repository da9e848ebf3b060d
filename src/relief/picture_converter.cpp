#include "relief/picture_converter.h"

#include <algorithm>

#include "services/byte_reader.h"
#include "services/file_handles.h"
#include "services/folders.h"
#include "services/system.h"
#include "services/whole_files.h"

namespace {

// In the data folder: beside the user's picture they might take the place of the user's own.
constexpr std::string_view TiffFile = "LKorrTiff.TIF", RawFile = "LKorrTiff.RAW", RawFileToConvert = "LKorrTiff.raw";

#pragma pack(push, 1)
struct TRawHeightHeader {                     // rows follow from the top
    int32_t size = 32, width = 0, height = 0, sampleBytes = 2;
    double dotsPerInchX = 0, dotsPerInchY = 0;
};
#pragma pack(pop)
static_assert(sizeof(TRawHeightHeader) == 32);

TPicture ReadRawHeightImage(std::string_view file)
{
    const auto bytes = ReadWholeFile(file);
    TByteReader in{bytes};
    const auto h = Read<TRawHeightHeader>(in);
    if (in.failed || h.width < 2 || h.height < 2 || (h.sampleBytes != 1 && h.sampleBytes != 2)) return {};
    const auto samples = std::string_view(bytes).substr(sizeof h);
    const size_t length = size_t(h.width) * size_t(h.height) * size_t(h.sampleBytes);
    if (samples.size() < length) return {};
    return {.width = h.width, .height = h.height, .bits = 8 * h.sampleBytes, .pixels = {samples.begin(), samples.begin() + length},
            .dotsPerInch = float(h.dotsPerInchX), .dotsPerInchY = float(h.dotsPerInchY)};
}

bool WriteRawHeightImage(const TPicture& heights, std::string_view file)
{
    auto out = WriteNewFile(file);
    Put(out, TRawHeightHeader{.width = heights.width, .height = heights.height, .dotsPerInchX = heights.dotsPerInch, .dotsPerInchY = heights.dotsPerInchY});
    Put(out, std::string_view(reinterpret_cast<const char*>(heights.pixels.data()), heights.pixels.size()));
    return FinishFile(out, false);
}

// A picture's entries end with the place of the next picture's.
std::string CutTiffToFirstImage(std::string tiff)
{
    constexpr size_t entryBytes = 12;
    const auto number = [&](size_t at, size_t length) {
        size_t value = 0;
        for (size_t i = 0; i < length && at + length <= tiff.size(); i++) value = value << 8 | uint8_t(tiff[tiff[0] == 'M' ? at + i : at + length - 1 - i]);
        return value;
    };
    const size_t first = number(4, 4), next = first + 2 + entryBytes * number(first, 2);
    if (number(2, 2) == 42 && next + 4 <= tiff.size()) tiff.replace(next, 4, 4, '\0');
    return tiff;
}

std::string ConverterFile() { return ProgramFolder + "ImageConvert.exe"; }

bool RunConverter(std::string_view from, std::string_view to)
{
    constexpr int smallestResult = 257;
    DeleteFileIfThere(to);
    const bool ran = RunProgram({SystemPath(ExpandPath(ConverterFile())), "-i:" + SystemPath(ExpandPath(from))}, true);
    DeleteFileIfThere(from);
    return ran && FileByteSize(to) >= smallestResult;
}

}  // namespace

bool ImageConvertPresent() { return FileByteSize(ConverterFile()) > 100'000; }

TPicture TiffViaConverter(std::string_view tiff)
{
    const auto bytes = CutTiffToFirstImage(ReadWholeFile(tiff));
    const bool converted = !bytes.empty() && WriteWholeFile(TiffFile, bytes) && RunConverter(TiffFile, RawFile);
    auto picture = converted ? ReadRawHeightImage(RawFile) : TPicture{};
    DeleteFileIfThere(RawFile);
    return picture;
}

bool WriteTiffViaConverter(const TPicture& heights, std::string_view tiff)
{
    const bool written = WriteRawHeightImage(heights, RawFileToConvert) && RunConverter(RawFileToConvert, TiffFile) && CopyFileBytes(TiffFile, tiff);
    DeleteFileIfThere(TiffFile);
    return written;
}
