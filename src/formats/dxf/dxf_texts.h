// A TEXT entity as a line of the drawing's texts.
#pragma once
#include "formats/dxf/dxf_parser.h"
#include "services/text_records.h"

std::string DecodeDxfText(const TDxfDrawing& drawing, std::string_view bytes);      // into the program's own set of characters

// The inserts around it place and turn it; its height stays.
TTextLineRecord DxfTextLine(const TDxfDrawing& drawing, const TDxfItem& text, const TPlaneMap& placement, double turnDegrees);
