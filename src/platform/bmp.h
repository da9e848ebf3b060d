// What the toolkit doesn't do with BMP files. Only for this folder's own sources; others call LoadPicture and SavePicture.
#pragma once
#include <string>
#include <string_view>

#include "platform/picture.h"

bool IsWholeBmp(std::string_view bytes);       // it holds all the rows that its header promises
TPicture ReadBlackAndWhiteBmp(std::string_view wholeBmp, int64_t mostPixels);       // none when it is of another kind
std::string IndexedBmpBytes(const TPicture& picture);       // of 8 bits, with 256 colours
