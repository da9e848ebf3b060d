// PCX pictures, an old format that scanners and relief programs still write: 1, 4 and 8 bits of a pixel, or colours.
// Only for this folder's own sources; others call LoadPicture.
#pragma once
#include <string_view>

#include "platform/picture.h"

TPicture ReadPcx(std::string_view bytes, int64_t mostPixels);       // of a larger one only the size comes back
