// Signs and their text boxes in the work area, numbered and with their sizes.
#pragma once
#include "services/vector_records.h"
#include "text/signs/layout_tables.h"
#include "ui/screen_regions.h"

constexpr TColor SignPreviewColor = RgbColor(210, 255, 210);

TExtentsRecord SignBox(float width, float height, float left = 0, float bottom = 0);
void FillWorldBox(const TExtentsRecord& box, TColor fill, int outline);
void DrawNumberedBox(const TLayoutBox& box, int number, TColor fill);
void DrawLayoutPreview(const TSignLayout& layout);                    // in place of the drawing
void DrawTextLineBoxes();                                             // of the text store, over the drawing
