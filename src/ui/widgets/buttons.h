// Buttons as the program draws them, and the choice list that dialogs use as a field. A button is a rectangle
// and a painter: whoever owns the rectangle looks for clicks itself. Icons are named pictures of 16 x 16 pixels.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "ui/screen_regions.h"

enum TButtonStyle { ButtonFlat = -1, ButtonRaised = 0, ButtonSunken = 1 };

// Fill 0 is the colour scheme's button colour, 260 its highlight, anything else a colour index.
// A caption that begins with a control character 1 to 16 shows the icon of that code.
void DrawButton(std::string_view caption, std::string_view icon, const TScreenRegion& region, int fill, int textColor, int style);
void DrawCaptionButton(std::string_view caption, const TScreenRegion& region, int fill, int textColor, bool sunken);
void DrawIconButton(std::string_view icon, const TScreenRegion& region, TColor fill, bool sunken);
void DrawIconButtonIndexed(std::string_view icon, const TScreenRegion& region, int fill, bool sunken);
void DrawCushionButton(std::string_view caption, const TScreenRegion& region, int fill, int textColor, bool sunken);
void PlaceIconButton(TScreenRegion& region, int x, int y, std::string_view icon);     // 22 x 22, only when its Used is set
void DrawActiveMark(int x);

void DrawStatusTab(int tab, bool enabled, int style);
void DrawStatusTabFlat(int tab, bool enabled);
void DrawLayerButton(int layer, bool sunken);

int ShowViewNavigationPad();                   // the button's number, 0 for none
void DrawLogoPicture(int x1, int y1, int x2, int y2);           // in the lower right corner, when it has room there

struct TScrollArrows { TScreenRegion Top, PageUp, PageDown, Bottom; };
TScrollArrows DrawScrollArrows(int x, int y1, int y2, int size);       // a column whose right edge is x

// A pick list laid on the grid of characters. Entries count from 1.
struct TChoiceListRecord {
    int Column = 0, Row = 0;                   // of its first line
    int Width = 1;                             // characters shown
    int Selected = 1;
    std::vector<std::string> Entries;
};
// Open shows all entries, closed only the selected one. Returns the leaving code (fields.h).
int RunChoiceList(TChoiceListRecord& list, bool open);
