// A page of a PDF file as a viewer shows it.
#pragma once
#include <string_view>

#include "platform/canvas.h"

TCanvas PdfPagePicture(std::string_view bytes, int page, int width, int height);      // page from 1; as large as fits, empty when it can't be drawn
