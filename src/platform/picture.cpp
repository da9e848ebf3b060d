#include "platform/picture.h"

#include <algorithm>
#include <cmath>
#include <csetjmp>
#include <cstdio>
#include <cstring>
#include <memory>
#include <string>
#include <utility>

#include <QBuffer>
#include <QImage>
#include <QImageReader>
#include <gif_lib.h>
#include <jpeglib.h>
#include <jerror.h>
#include <tiffio.h>

#include "platform/bmp.h"
#include "platform/files.h"
#include "platform/pcx.h"

namespace {

constexpr int LongestSide = 1'000'000;         // beyond these a size is a damaged file's
constexpr int64_t MostPixels = 400'000'000, MostScannedPixels = 2'000'000'000, MostPreviewPixels = 24'000'000;
constexpr double InchesPerMetre = 39.3701;

bool IsSensible(int64_t width, int64_t height, int64_t mostPixels = MostPixels)
{
    return width > 0 && height > 0 && width <= LongestSide && height <= LongestSide && width * height <= mostPixels;
}

TPicture Torn() { return {.torn = true}; }
TPicture SizeOnly(int64_t width, int64_t height) { return {.width = int(width), .height = int(height)}; }       // it has too many pixels

TPicture EmptyPicture(int width, int height, int bits)
{
    return {.width = width, .height = height, .bits = bits,
            .pixels = std::vector<uint8_t>(size_t(width) * size_t(height) * size_t(std::max(bits / 8, 1)))};
}

uint32_t OverWhite(int red, int green, int blue, int opacity)         // as a page shows what is transparent
{
    const auto over = [&](int channel) { return uint32_t((channel * opacity + 255 * (255 - opacity)) / 255); };
    return over(red) << 16 | over(green) << 8 | over(blue);
}

size_t BytesOfRow(const TPicture& picture) { return size_t(picture.width) * size_t(std::max(picture.bits / 8, 1)); }

// --- BMP, JPEG and PNG ---------------------------------------------------------------------------

int BitsOf(const QImage& image, std::string_view bytes)
{
    switch (image.format()) {
    case QImage::Format_Mono: case QImage::Format_MonoLSB: return 1;
    case QImage::Format_Indexed8: case QImage::Format_Grayscale8: return 8;
    case QImage::Format_Grayscale16: return 16;
    default: break;
    }
    const bool wideBitmap = bytes.starts_with("BM") && bytes.size() > 28 && bytes[28] == 32;
    return wideBitmap || image.hasAlphaChannel() ? 32 : 24;
}

TPicture PictureOfImage(QImage image, std::string_view bytes)
{
    TPicture picture = EmptyPicture(image.width(), image.height(), BitsOf(image, bytes));
    picture.dotsPerInch = float(image.dotsPerMeterX() / InchesPerMetre);
    if (picture.bits <= 8) {
        if (image.format() == QImage::Format_Grayscale8) for (uint32_t i = 0; i < 256; i++) picture.palette.push_back(i * 0x010101);
        else for (const QRgb color : image.colorTable()) picture.palette.push_back(OverWhite(qRed(color), qGreen(color), qBlue(color), qAlpha(color)));
        picture.palette.resize(picture.bits == 1 ? 2 : 256);
    }
    if (picture.bits == 24) image.convertTo(QImage::Format_RGB888);
    if (picture.bits == 32) image.convertTo(QImage::Format_RGBA8888);
    const size_t size = BytesOfRow(picture);
    for (int y = 0; y < image.height(); y++) {
        uint8_t* row = picture.pixels.data() + size_t(y) * size;
        if (picture.bits == 1) for (int x = 0; x < image.width(); x++) row[x] = uint8_t(image.pixelIndex(x, y));
        else std::memcpy(row, image.constScanLine(y), size);
    }
    return picture;
}

TPicture ReadCommon(const std::string& bytes)
{
    QByteArray data = QByteArray::fromRawData(bytes.data(), qsizetype(bytes.size()));
    QBuffer buffer(&data);
    QImageReader::setAllocationLimit(0);       // the size is looked at here
    QImageReader reader(&buffer);
    if (const QSize size = reader.size(); size.isValid() && !IsSensible(size.width(), size.height())) return {};
    const QImage image = reader.read();
    return image.isNull() ? TPicture{} : PictureOfImage(image, bytes);
}

TPicture ReadBmp(const std::string& bytes, int64_t mostBlackAndWhite)
{
    if (!IsWholeBmp(bytes)) return Torn();
    auto picture = ReadBlackAndWhiteBmp(bytes, mostBlackAndWhite);
    if (picture.bits == 0) return ReadCommon(bytes);
    return picture;
}

// The decoder makes up what is missing and only warns, which the toolkit doesn't pass on. So it has a run of its own, at its smallest scale.
bool IsWholeJpeg(const std::string& bytes)
{
    std::jmp_buf giveUp;
    jpeg_error_mgr errors;
    jpeg_decompress_struct jpeg{};
    jpeg.err = jpeg_std_error(&errors);
    jpeg.client_data = &giveUp;
    errors.error_exit = [](j_common_ptr of) { std::longjmp(*static_cast<std::jmp_buf*>(of->client_data), 1); };
    errors.emit_message = [](j_common_ptr of, int) {
        for (const int loss : {JWRN_JPEG_EOF, JWRN_HIT_MARKER, JWRN_HUFF_BAD_CODE, JWRN_MUST_RESYNC})
            if (of->err->msg_code == loss) of->err->error_exit(of);
    };
    if (setjmp(giveUp)) {
        jpeg_destroy_decompress(&jpeg);
        return false;
    }
    jpeg_create_decompress(&jpeg);
    jpeg_mem_src(&jpeg, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    jpeg_read_header(&jpeg, TRUE);
    if (!IsSensible(jpeg.image_width, jpeg.image_height)) std::longjmp(giveUp, 1);
    jpeg.scale_denom = 8;
    jpeg_start_decompress(&jpeg);
    const auto row = jpeg.mem->alloc_sarray(reinterpret_cast<j_common_ptr>(&jpeg), JPOOL_IMAGE, jpeg.output_width * JDIMENSION(jpeg.output_components), 1);
    while (jpeg.output_scanline < jpeg.output_height) jpeg_read_scanlines(&jpeg, row, 1);
    jpeg_destroy_decompress(&jpeg);
    return true;
}

QImage ImageOf(const TPicture& picture)
{
    constexpr struct { int bits; QImage::Format format; } formats[] = {
        {1, QImage::Format_Mono}, {8, QImage::Format_Indexed8}, {16, QImage::Format_Grayscale16}, {24, QImage::Format_RGB888}, {32, QImage::Format_RGBA8888},
    };
    const auto* known = std::ranges::find(formats, picture.bits, [](const auto& f) { return f.bits; });
    QImage image(picture.width, picture.height, known == std::end(formats) ? QImage::Format_Invalid : known->format);
    if (image.isNull()) return image;
    image.fill(0);                             // the bytes that pad its rows reach the file
    QList<QRgb> colors;
    for (const uint32_t color : picture.palette) colors += color | 0xFF000000;
    if (picture.bits <= 8) image.setColorTable(colors.mid(0, picture.bits == 1 ? 2 : 256));
    for (int y = 0; y < picture.height; y++) {
        const uint8_t* row = picture.pixels.data() + size_t(y) * BytesOfRow(picture);
        if (picture.bits == 1) for (int x = 0; x < picture.width; x++) image.setPixel(x, y, row[x]);
        else std::memcpy(image.scanLine(y), row, BytesOfRow(picture));
    }
    if (picture.dotsPerInch > 0) {
        image.setDotsPerMeterX(int(std::lround(picture.dotsPerInch * InchesPerMetre)));
        image.setDotsPerMeterY(int(std::lround((picture.dotsPerInchY > 0 ? picture.dotsPerInchY : picture.dotsPerInch) * InchesPerMetre)));
    }
    return image;
}

std::string CommonBytes(const TPicture& picture, const char* format, int quality)
{
    QByteArray data;
    QBuffer buffer(&data);
    buffer.open(QIODevice::WriteOnly);
    return ImageOf(picture).save(&buffer, format, quality) ? data.toStdString() : std::string();
}

// The toolkit prefers dots per centimetre where they come out even, and many readers take those for dots per inch.
std::string JpegBytes(const TPicture& picture, int quality)
{
    constexpr size_t markAt = 6, resolutionAt = 13;
    constexpr char inches = 1;
    auto bytes = CommonBytes(picture, "JPG", std::clamp(quality, 0, 100));
    if (picture.dotsPerInch <= 0 || bytes.compare(std::min(markAt, bytes.size()), 4, "JFIF") != 0) return bytes;
    std::string resolution{inches};
    for (const float dots : {picture.dotsPerInch, picture.dotsPerInchY > 0 ? picture.dotsPerInchY : picture.dotsPerInch}) {
        const auto whole = uint16_t(std::lround(std::clamp(dots, 1.0f, 65535.0f)));
        resolution += {char(whole >> 8), char(whole)};
    }
    return bytes.replace(resolutionAt, resolution.size(), resolution);
}

// --- GIF -----------------------------------------------------------------------------------------

struct TMemory {
    std::string bytes;
    size_t position = 0;
    bool damaged = false;                      // as the decoder says

    size_t Read(void* to, size_t count)
    {
        count = std::min(count, bytes.size() - std::min(position, bytes.size()));
        if (count > 0) std::memcpy(to, bytes.data() + position, count);
        position += count;
        return count;
    }
    size_t Write(const void* from, size_t count)
    {
        if (position + count > bytes.size()) bytes.resize(position + count);
        std::memcpy(bytes.data() + position, from, count);
        position += count;
        return count;
    }
};

bool FindFirstFrame(GifFileType* gif, int& transparent)
{
    GraphicsControlBlock control;
    for (GifRecordType kind; DGifGetRecordType(gif, &kind) == GIF_OK && kind != TERMINATE_RECORD_TYPE;) {
        if (kind == IMAGE_DESC_RECORD_TYPE) return DGifGetImageDesc(gif) == GIF_OK;
        int code = 0;
        GifByteType* block = nullptr;
        if (DGifGetExtension(gif, &code, &block) != GIF_OK) return false;
        if (code == GRAPHICS_EXT_FUNC_CODE && block && DGifExtensionToGCB(block[0], block + 1, &control) == GIF_OK) transparent = control.TransparentColor;
        while (block)
            if (DGifGetExtensionNext(gif, &block) != GIF_OK) return false;
    }
    return false;
}

bool ReadFrame(GifFileType* gif, TPicture& picture)
{
    struct TPass { int first, step; };
    const GifImageDesc place = gif->Image;
    const auto passes = place.Interlace ? std::vector<TPass>{{0, 8}, {4, 8}, {2, 4}, {1, 2}} : std::vector<TPass>{{0, 1}};
    const int shown = std::min(place.Width, picture.width - place.Left);
    std::vector<GifByteType> line(place.Width);
    for (const auto& pass : passes)
        for (int y = pass.first; y < place.Height; y += pass.step) {
            if (DGifGetLine(gif, line.data(), place.Width) != GIF_OK) return false;
            if (shown <= 0 || place.Top + y >= picture.height) continue;
            std::copy_n(line.begin(), shown, picture.pixels.begin() + (place.Top + y) * picture.width + place.Left);
        }
    return true;
}

TPicture ReadGif(const std::string& bytes, int64_t mostPixels)      // the first of its pictures
{
    TMemory memory{bytes};
    const auto read = [](GifFileType* gif, GifByteType* to, int count) { return int(static_cast<TMemory*>(gif->UserData)->Read(to, count)); };
    const auto close = [](GifFileType* gif) { DGifCloseFile(gif, nullptr); };
    const std::unique_ptr<GifFileType, decltype(close)> gif(DGifOpen(&memory, read, nullptr), close);
    if (!gif || !IsSensible(gif->SWidth, gif->SHeight)) return {};
    int transparent = NO_TRANSPARENT_COLOR;
    if (!FindFirstFrame(gif.get(), transparent) || !IsSensible(gif->Image.Width, gif->Image.Height, INT64_MAX)) return Torn();
    const int64_t width = std::max(gif->SWidth, gif->Image.Width), height = std::max(gif->SHeight, gif->Image.Height);
    if (width * height > mostPixels) return SizeOnly(width, height);
    const ColorMapObject* colors = gif->Image.ColorMap ? gif->Image.ColorMap : gif->SColorMap;
    if (!colors) return {};
    TPicture picture = EmptyPicture(gif->SWidth, gif->SHeight, 8);
    for (const auto& color : std::span(colors->Colors, colors->ColorCount))
        picture.palette.push_back(uint32_t(color.Red << 16 | color.Green << 8 | color.Blue));
    picture.palette.resize(256);
    const bool hasGround = transparent == NO_TRANSPARENT_COLOR;
    if (!hasGround) picture.palette[size_t(transparent)] = OverWhite(0, 0, 0, 0);
    std::ranges::fill(picture.pixels, uint8_t(hasGround ? std::clamp(gif->SBackGroundColor, 0, 255) : transparent));
    if (!ReadFrame(gif.get(), picture)) return Torn();
    return picture;
}

using TColorMap = std::unique_ptr<ColorMapObject, decltype([](ColorMapObject* map) { GifFreeMapObject(map); })>;

// 256 colours that suit the picture, and for every pixel the number of one.
TColorMap ChooseColors(const TPicture& picture, std::vector<uint8_t>& indexes)
{
    TColorMap colors(GifMakeMapObject(256, nullptr));
    if (picture.bits <= 8) {
        indexes = picture.pixels;
        for (size_t i = 0; i < std::min<size_t>(picture.palette.size(), 256); i++)
            colors->Colors[i] = {uint8_t(picture.palette[i] >> 16), uint8_t(picture.palette[i] >> 8), uint8_t(picture.palette[i])};
        return colors;
    }
    const size_t count = size_t(picture.width) * size_t(picture.height), step = picture.bits / 8;
    std::vector<GifByteType> planes[3];
    for (size_t channel = 0; channel < 3; channel++)
        for (size_t i = 0; i < count; i++) planes[channel].push_back(picture.pixels[i * step + (step >= 3 ? channel : 1)]);
    indexes.resize(count);
    int size = 256;
    if (GifQuantizeBuffer(unsigned(picture.width), unsigned(picture.height), &size, planes[0].data(), planes[1].data(), planes[2].data(),
                          indexes.data(), colors->Colors) != GIF_OK) return nullptr;
    return colors;
}

std::string GifBytes(const TPicture& picture)
{
    std::vector<uint8_t> indexes;
    const TColorMap colors = ChooseColors(picture, indexes);
    TMemory memory;
    const auto write = [](GifFileType* gif, const GifByteType* from, int count) {
        return int(static_cast<TMemory*>(gif->UserData)->Write(from, count));
    };
    GifFileType* const gif = colors ? EGifOpen(&memory, write, nullptr) : nullptr;
    if (!gif) return {};
    bool written = EGifPutScreenDesc(gif, picture.width, picture.height, 8, 0, colors.get()) == GIF_OK
        && EGifPutImageDesc(gif, 0, 0, picture.width, picture.height, false, nullptr) == GIF_OK;
    for (int y = 0; written && y < picture.height; y++)
        written = EGifPutLine(gif, indexes.data() + size_t(y) * size_t(picture.width), picture.width) == GIF_OK;
    written = EGifCloseFile(gif, nullptr) == GIF_OK && written;
    return written ? memory.bytes : std::string();
}

// --- TIFF ----------------------------------------------------------------------------------------

using TTiff = std::unique_ptr<TIFF, decltype([](TIFF* tiff) { TIFFClose(tiff); })>;

TTiff OpenTiff(TMemory& memory, const char* mode)
{
    static constexpr auto onError = [](TIFF*, void* file, const char*, const char*, va_list) { return int(static_cast<TMemory*>(file)->damaged = true); };
    static constexpr auto onWarning = [](TIFF*, void* file, const char* module, const char*, va_list) {
        const std::string_view decoder = module ? module : "";         // these two patch a damaged row and go on
        if (decoder.starts_with("Fax") || decoder == "JPEGLib") static_cast<TMemory*>(file)->damaged = true;
        return 1;
    };
    const std::unique_ptr<TIFFOpenOptions, decltype(&TIFFOpenOptionsFree)> options(TIFFOpenOptionsAlloc(), TIFFOpenOptionsFree);
    TIFFOpenOptionsSetErrorHandlerExtR(options.get(), onError, &memory);
    TIFFOpenOptionsSetWarningHandlerExtR(options.get(), onWarning, &memory);
    static constexpr auto read = [](thandle_t handle, void* to, tmsize_t count) { return tmsize_t(static_cast<TMemory*>(handle)->Read(to, count)); };
    static constexpr auto write = [](thandle_t handle, void* from, tmsize_t count) {
        return tmsize_t(static_cast<TMemory*>(handle)->Write(from, count));
    };
    static constexpr auto seek = [](thandle_t handle, toff_t offset, int from) {
        auto& file = *static_cast<TMemory*>(handle);
        file.position = size_t(offset) + (from == SEEK_CUR ? file.position : from == SEEK_END ? file.bytes.size() : 0);
        return toff_t(file.position);
    };
    static constexpr auto close = [](thandle_t) { return 0; };
    static constexpr auto size = [](thandle_t handle) { return toff_t(static_cast<TMemory*>(handle)->bytes.size()); };
    return TTiff(TIFFClientOpenExt("picture", mode, &memory, read, write, seek, close, size, nullptr, nullptr, options.get()));
}

uint16_t TiffField(TIFF* tiff, uint32_t tag)
{
    uint16_t value = 0;
    return TIFFGetFieldDefaulted(tiff, tag, &value) ? value : uint16_t(0);
}

float TiffDotsPerInch(TIFF* tiff, uint32_t tag)
{
    float resolution = 0;
    uint16_t unit = RESUNIT_NONE;
    TIFFGetField(tiff, TIFFTAG_RESOLUTIONUNIT, &unit);
    if (unit == RESUNIT_NONE || !TIFFGetField(tiff, tag, &resolution)) return 0;
    return unit == RESUNIT_CENTIMETER ? resolution * 2.54f : resolution;
}

std::vector<uint32_t> TiffPalette(TIFF* tiff, int photometric)
{
    std::vector<uint32_t> palette;
    const uint32_t last = (1u << TiffField(tiff, TIFFTAG_BITSPERSAMPLE)) - 1;
    uint16_t *red = nullptr, *green = nullptr, *blue = nullptr;
    const bool own = photometric == PHOTOMETRIC_PALETTE && TIFFGetField(tiff, TIFFTAG_COLORMAP, &red, &green, &blue);
    for (uint32_t i = 0; i <= last; i++) {
        const uint32_t grey = (photometric == PHOTOMETRIC_MINISWHITE ? last - i : i) * 255 / last;
        palette.push_back(own ? uint32_t(red[i] >> 8) << 16 | uint32_t(green[i] >> 8) << 8 | uint32_t(blue[i] >> 8) : grey * 0x010101);
    }
    return palette;
}

// Of each pixel the first sample; step is the distance from one to the next, in samples.
void CopyTiffSamples(const uint8_t* from, size_t step, TPicture& picture, int left, int y, int count)
{
    const size_t size = std::max(picture.bits / 8, 1);
    uint8_t* to = picture.pixels.data() + size_t(y) * BytesOfRow(picture) + size_t(left) * size;
    if (picture.bits == 1) for (int x = 0; x < count; x++) to[x] = from[x >> 3] >> (7 - (x & 7)) & 1;
    else for (size_t x = 0; x < size_t(count); x++) std::memcpy(to + x * size, from + x * size * step, size);
}

// Scans and height maps in the depth they have: tile by tile, or row by row.
bool ReadTiffSamples(TIFF* tiff, TPicture& picture)
{
    const bool tiled = TIFFIsTiled(tiff);
    uint32_t width = uint32_t(picture.width), height = 1;
    if (tiled && !(TIFFGetField(tiff, TIFFTAG_TILEWIDTH, &width) && TIFFGetField(tiff, TIFFTAG_TILELENGTH, &height))) return false;
    const size_t step = TiffField(tiff, TIFFTAG_PLANARCONFIG) == PLANARCONFIG_CONTIG ? TiffField(tiff, TIFFTAG_SAMPLESPERPIXEL) : 1;
    const size_t rowBytes = (width * step * size_t(picture.bits) + 7) / 8;
    if (!IsSensible(int64_t(rowBytes), height) || tmsize_t(rowBytes * height) != (tiled ? TIFFTileSize(tiff) : TIFFScanlineSize(tiff))) return false;
    std::vector<uint8_t> block(rowBytes * height);
    for (int top = 0; top < picture.height; top += int(height))
        for (int left = 0; left < picture.width; left += int(width)) {
            const auto read = tiled ? TIFFReadTile(tiff, block.data(), uint32_t(left), uint32_t(top), 0, 0)
                                    : TIFFReadScanline(tiff, block.data(), uint32_t(top));
            if (read < 0) return false;
            for (int y = top; y < std::min(top + int(height), picture.height); y++)
                CopyTiffSamples(&block[size_t(y - top) * rowBytes], step, picture, left, y, std::min(int(width), picture.width - left));
        }
    return true;
}

bool ReadTiffColors(TIFF* tiff, TPicture& picture)
{
    std::vector<uint32_t> colors(size_t(picture.width) * size_t(picture.height));
    if (!TIFFReadRGBAImageOriented(tiff, uint32_t(picture.width), uint32_t(picture.height), colors.data(), ORIENTATION_TOPLEFT, 1)) return false;
    uint16_t extras = 0;
    const uint16_t* meanings = nullptr;
    const bool hasOpacity = TIFFGetField(tiff, TIFFTAG_EXTRASAMPLES, &extras, &meanings) && extras > 0 && meanings[0] != EXTRASAMPLE_UNSPECIFIED;
    for (size_t i = 0; i < colors.size(); i++) {           // they are multiplied with their opacity already
        const uint32_t color = colors[i], paper = hasOpacity ? 255 - TIFFGetA(color) : 0;
        const auto over = [&](uint32_t channel) { return uint8_t(std::min(channel + paper, 255u)); };
        picture.pixels[3 * i] = over(TIFFGetR(color));
        picture.pixels[3 * i + 1] = over(TIFFGetG(color));
        picture.pixels[3 * i + 2] = over(TIFFGetB(color));
    }
    return true;
}

// The bits of a pixel of its picture. 0: it can't be read, as where the samples are fractions.
int TiffBits(TIFF* tiff)
{
    const int depth = TiffField(tiff, TIFFTAG_BITSPERSAMPLE), photometric = TiffField(tiff, TIFFTAG_PHOTOMETRIC);
    const int format = TiffField(tiff, TIFFTAG_SAMPLEFORMAT);
    const bool withoutSign = format == SAMPLEFORMAT_UINT || format == SAMPLEFORMAT_VOID;
    if (!TIFFIsCODECConfigured(TiffField(tiff, TIFFTAG_COMPRESSION))) return 0;
    if (depth == 16 && photometric <= PHOTOMETRIC_MINISBLACK && (withoutSign || format == SAMPLEFORMAT_INT)) return 16;
    if (!withoutSign) return 0;
    if ((depth == 1 || depth == 8) && photometric <= PHOTOMETRIC_PALETTE && TiffField(tiff, TIFFTAG_SAMPLESPERPIXEL) == 1) return depth;
    char why[1024];
    return TIFFRGBAImageOK(tiff, why) ? 24 : 0;
}

TPicture ReadTiff(const std::string& bytes, int64_t mostPixels)
{
    TMemory memory{bytes};
    const TTiff tiff = OpenTiff(memory, "rm");
    uint32_t width = 0, height = 0;
    if (!tiff || !TIFFGetField(tiff.get(), TIFFTAG_IMAGEWIDTH, &width) || !TIFFGetField(tiff.get(), TIFFTAG_IMAGELENGTH, &height)) return Torn();
    const int bits = TiffBits(tiff.get());
    if (bits == 0 || !IsSensible(width, height, bits == 1 ? MostScannedPixels : MostPixels)) return {};
    const uint64_t piece = TIFFIsTiled(tiff.get()) ? TIFFTileSize64(tiff.get()) : TIFFStripSize64(tiff.get());     // bytes that are unpacked at once
    if (int64_t(width) * height > mostPixels || piece > 8 * uint64_t(mostPixels)) return SizeOnly(width, height);
    TPicture picture = EmptyPicture(int(width), int(height), bits);
    if (bits <= 8) picture.palette = TiffPalette(tiff.get(), TiffField(tiff.get(), TIFFTAG_PHOTOMETRIC));
    picture.dotsPerInch = TiffDotsPerInch(tiff.get(), TIFFTAG_XRESOLUTION);
    picture.dotsPerInchY = TiffDotsPerInch(tiff.get(), TIFFTAG_YRESOLUTION);
    memory.damaged = false;                    // a fault in a tag that we don't need does no harm
    if (!(bits == 24 ? ReadTiffColors(tiff.get(), picture) : ReadTiffSamples(tiff.get(), picture)) || memory.damaged) return Torn();
    if (TiffField(tiff.get(), TIFFTAG_SAMPLEFORMAT) == SAMPLEFORMAT_INT)
        for (size_t high = 1; high < picture.pixels.size(); high += 2) picture.pixels[high] ^= 0x80;       // the lowest becomes 0
    return picture;
}

std::string TiffBytes(const TPicture& picture)
{
    TMemory memory;
    TTiff tiff = OpenTiff(memory, "wl");
    if (!tiff) return {};
    const auto set = [&](uint32_t tag, auto value) { TIFFSetField(tiff.get(), tag, value); };
    const int samples = std::max(picture.bits / 8, 1);
    set(TIFFTAG_IMAGEWIDTH, uint32_t(picture.width));
    set(TIFFTAG_IMAGELENGTH, uint32_t(picture.height));
    set(TIFFTAG_BITSPERSAMPLE, picture.bits == 16 ? 16 : 8);
    set(TIFFTAG_SAMPLESPERPIXEL, picture.bits == 16 ? 1 : samples);
    set(TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    set(TIFFTAG_COMPRESSION, COMPRESSION_LZW);
    set(TIFFTAG_PHOTOMETRIC, picture.bits >= 24 ? PHOTOMETRIC_RGB : picture.bits == 16 ? PHOTOMETRIC_MINISBLACK : PHOTOMETRIC_PALETTE);
    if (picture.bits == 32) {
        const uint16_t opacity = EXTRASAMPLE_UNASSALPHA;
        TIFFSetField(tiff.get(), TIFFTAG_EXTRASAMPLES, 1, &opacity);
    }
    if (picture.bits <= 8) {
        std::vector<uint16_t> colors[3];
        for (size_t i = 0; i < 256; i++)
            for (size_t channel = 0; channel < 3; channel++)
                colors[channel].push_back(uint16_t((i < picture.palette.size() ? picture.palette[i] >> (16 - 8 * channel) & 255 : 0) * 257));
        TIFFSetField(tiff.get(), TIFFTAG_COLORMAP, colors[0].data(), colors[1].data(), colors[2].data());
    }
    set(TIFFTAG_ROWSPERSTRIP, TIFFDefaultStripSize(tiff.get(), 0));
    if (picture.dotsPerInch > 0) {
        set(TIFFTAG_RESOLUTIONUNIT, RESUNIT_INCH);
        set(TIFFTAG_XRESOLUTION, double(picture.dotsPerInch));
        set(TIFFTAG_YRESOLUTION, double(picture.dotsPerInch));
    }
    std::vector<uint8_t> line(BytesOfRow(picture));
    for (int y = 0; y < picture.height; y++) {
        std::memcpy(line.data(), picture.pixels.data() + size_t(y) * line.size(), line.size());
        if (TIFFWriteScanline(tiff.get(), line.data(), uint32_t(y), 0) < 0) return {};
    }
    tiff.reset();
    return memory.bytes;
}

// Black and white pictures come with black as 0, however the file counts.
TPicture BlackFirst(TPicture picture)
{
    if (picture.bits != 1 || (picture.palette[0] & 0xFF00) <= (picture.palette[1] & 0xFF00)) return picture;
    std::swap(picture.palette[0], picture.palette[1]);
    for (uint8_t& pixel : picture.pixels) pixel = !pixel;
    return picture;
}

std::string UpperExtension(std::string_view file)
{
    const size_t dot = file.rfind('.');
    std::string extension(dot == std::string_view::npos ? std::string_view() : file.substr(dot + 1));
    for (char& letter : extension) letter = letter >= 'a' && letter <= 'z' ? char(letter - 32) : letter;
    return extension;
}

std::string BytesFor(const std::string& extension, const TPicture& picture, int quality)
{
    if (extension == "BMP") return picture.bits == 8 ? IndexedBmpBytes(picture) : CommonBytes(picture, "BMP", -1);
    if (extension == "PNG") return CommonBytes(picture, "PNG", -1);
    if (extension == "JPG" || extension == "JPEG") return JpegBytes(picture, quality);
    if (extension == "GIF") return GifBytes(picture);
    if (extension == "TIF" || extension == "TIFF") return TiffBytes(picture);
    return {};
}

bool IsTiff(std::string_view bytes) { return bytes.starts_with(std::string_view("II*\0", 4)) || bytes.starts_with(std::string_view("MM\0*", 4)); }

// More than MostPixels only a black and white one may have.
TPicture ReadPicture(const std::string& bytes, int64_t mostPixels)
{
    if (bytes.starts_with("GIF")) return ReadGif(bytes, std::min(mostPixels, MostPixels));
    if (bytes.starts_with('\n')) return ReadPcx(bytes, mostPixels);
    if (IsTiff(bytes)) return BlackFirst(ReadTiff(bytes, mostPixels));
    if (bytes.starts_with("BM")) return BlackFirst(ReadBmp(bytes, mostPixels));
    if (bytes.starts_with("\xFF\xD8")) return IsWholeJpeg(bytes) ? ReadCommon(bytes) : Torn();
    return BlackFirst(ReadCommon(bytes));
}

TPicture ReadPictureFile(std::string_view file, int64_t mostPixels)
{
    std::string bytes;
    if (ReadAll(file, bytes) != StatusDone) return {};
    TPicture picture = ReadPicture(bytes, mostPixels);
    if (picture.bits == 0) return {.torn = picture.torn};
    return picture;
}

TPicture ReadPreview(const std::string& bytes)
{
    if (bytes.starts_with("GIF") || bytes.starts_with('\n') || IsTiff(bytes)) return ReadPicture(bytes, MostPreviewPixels);
    QByteArray data = QByteArray::fromRawData(bytes.data(), qsizetype(bytes.size()));
    QBuffer buffer(&data);
    QImageReader reader(&buffer);
    const QSize size = reader.size();
    if (size.isEmpty()) return {};
    const int64_t pixels = int64_t(size.width()) * size.height();
    const bool shrinks = reader.format() == "jpeg" && pixels > 1'000'000;          // at little cost
    if (pixels > (shrinks ? 2 : 1) * MostPreviewPixels) return SizeOnly(size.width(), size.height());
    if (!shrinks) return ReadPicture(bytes, MostPreviewPixels);
    reader.setScaledSize(size.scaled(1000, 1000, Qt::KeepAspectRatio).expandedTo({1, 1}));
    const QImage image = reader.read();
    return image.isNull() ? TPicture{} : PictureOfImage(image, bytes);
}

}  // namespace

TPicture LoadPicture(std::string_view file) { return ReadPictureFile(file, MostPixels); }
TPicture LoadScannedPicture(std::string_view file) { return ReadPictureFile(file, MostScannedPixels); }

TPreviewPicture LoadPreviewPicture(std::string_view file)
{
    std::string bytes;
    if (ReadAll(file, bytes) != StatusDone) return {};
    const TPicture picture = ReadPreview(bytes);
    return {CanvasOf(picture), picture.bits == 0 && picture.width > 0};
}

bool SavePicture(std::string_view file, const TPicture& picture, int quality)
{
    if (picture.bits == 0) return false;
    const std::string bytes = BytesFor(UpperExtension(file), picture, quality);
    TNewFile created;
    return !bytes.empty() && StartNewFile(created, file) == StatusDone && WriteFile(created.file, bytes) == StatusDone
        && FinishNewFile(created, false) == StatusDone;
}

TCanvas CanvasOf(const TPicture& picture)
{
    if (picture.bits == 0) return {};
    TCanvas canvas(picture.width, picture.height);
    const uint8_t* from = picture.pixels.data();
    for (uint32_t& pixel : std::span(canvas.Row(0), size_t(picture.width) * size_t(picture.height))) {
        switch (picture.bits) {
        case 1: case 8: pixel = *from < picture.palette.size() ? picture.palette[*from] : 0; break;
        case 16: pixel = from[1] * 0x010101u; break;
        case 24: pixel = uint32_t(from[0] << 16 | from[1] << 8 | from[2]); break;
        default: pixel = OverWhite(from[0], from[1], from[2], from[3]);
        }
        from += std::max(picture.bits / 8, 1);
    }
    return canvas;
}

TPicture PictureOf(const TCanvas& canvas)
{
    if (canvas.Empty()) return {};
    TPicture picture = EmptyPicture(canvas.Width(), canvas.Height(), 24);
    uint8_t* to = picture.pixels.data();
    for (const uint32_t pixel : std::span(canvas.Row(0), size_t(picture.width) * size_t(picture.height))) {
        *to++ = uint8_t(pixel >> 16);
        *to++ = uint8_t(pixel >> 8);
        *to++ = uint8_t(pixel);
    }
    return picture;
}

TCanvas LoadCanvas(std::string_view file) { return CanvasOf(LoadPicture(file)); }
bool SaveCanvas(std::string_view file, const TCanvas& canvas, int quality) { return SavePicture(file, PictureOf(canvas), quality); }
