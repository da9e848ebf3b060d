// Picture files as rows of grey levels or palette indexes, on the screen, and out of the picture archives.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/canvas.h"
#include "platform/picture.h"
#include "ui/screen_regions.h"

struct TGreyWeights { float red = 0.3f, green = 0.59f, blue = 0.11f; };
extern TGreyWeights GreyWeights;           // back at these after every picture that becomes grey rows
void ResetGreyWeights();
void SetRedWeight(float weight);           // the others keep their ratio and fill up to 1
void SetGreenWeight(float weight);
void SetBlueWeight(float weight);
int GreyOfRGB(int red, int green, int blue);           // 0 to 255
int GreyOfRGB100(int red, int green, int blue);        // in hundredths

struct TPixelRows {                        // width 0: no picture
    int width = 0, height = 0;
    std::vector<int16_t> values;           // from the top
    std::vector<TColor> palette;           // for values that are palette indexes
    int16_t* row(int y) { return values.data() + size_t(y) * size_t(width); }
    const int16_t* row(int y) const { return values.data() + size_t(y) * size_t(width); }
};
TPixelRows BitmapToGreyRows(const Picture& picture, bool hundredths);  // 32-bit pictures: ErrorCode 200
TPixelRows BitmapToPixelRows(const Picture& picture);
TPixelRows PictureFileToGreyRows(std::string_view file, bool hundredths);
TPixelRows PictureFileToPixelRows(std::string_view file);

bool ConvertPictureFile(std::string_view from, std::string_view to, int quality = 90);  // the extension says what it becomes
bool SaveDrawingBitmap(std::string_view file, int quality, const Canvas& bitmap);       // by extension; a failure is ErrorCode 102
bool ExtractArchiveEntry(std::string_view archive, std::string_view name, std::string_view destination);
void ShowPictureFile(std::string_view file, const TScreenRegion& box, int margin);
