// A program that the user may put into the program's folder, ImageConvert.exe, to read and write TIFF files in our place.
// Given "-i:" and a file's name, it makes a raw height image (.RAW) of a picture and a .TIF of a raw height image, beside that file.
#pragma once
#include "platform/picture.h"

bool ImageConvertPresent();
TPicture TiffViaConverter(std::string_view tiff);           // its first picture, in 8 or 16 bits of grey; none when that failed
bool WriteTiffViaConverter(const TPicture& heights, std::string_view tiff);         // of 16 bits; false: the file is as it was
