// Pictures as reliefs: dark and light become low and high.
#pragma once
#include <string_view>

// .BMP, .PCX, .GIF, .JPG and .TIF. False: no relief was made; the user was told why.
bool PictureToRelief(std::string_view picture, std::string_view reliefFile);
