// Pictures as rows of grey levels, and saved ones.
#pragma once
#include <cstdint>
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
    int16_t* row(int y) { return values.data() + size_t(y) * size_t(width); }
    const int16_t* row(int y) const { return values.data() + size_t(y) * size_t(width); }
};
TPixelRows BitmapToGreyRows(const TPicture& picture, bool hundredths);  // 32-bit pictures: ErrorCode 200

bool SaveDrawingBitmap(std::string_view file, int quality, const TCanvas& bitmap);       // by extension; a failure is ErrorCode 102
