// The page on which a way of machining a photograph is set up: a menu with a line for each setting, then help and start.
// A panel above it shows what follows from the settings. Both are made anew after every change.
#pragma once
#include <functional>

#include "pictures/photo/photo_parameters.h"
#include "relief/relief_file.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/parameter_dialog.h"

struct TPhotoLine {
    std::string caption, value, icon;
    std::function<void()> change;
    bool available = true;
    std::vector<int> notes = {};              // program texts that the panel shows while it is changed
};

struct TPhotoPageContents {
    std::vector<TPhotoLine> lines;
    std::vector<TInfoPair> facts = {};        // without any there is no panel
    std::vector<int> notes = {};
};

struct TPhotoPage {
    std::string title;
    int helpTopic = 0;
    TDialogPicture picture = {};
    int belowTop = 160, panelWidth = 280;     // pixels
};
bool RunPhotoPage(const TPhotoPage& page, const std::function<TPhotoPageContents()>& contents);       // true: start

// --- lines; they refer to the settings ---
struct TPhotoRange { float min, max, step; int decimals = 3; };
TPhotoLine NumberLine(int caption, std::string_view unit, std::string_view icon, float value, TPhotoRange range, std::function<void(float)> set);
TPhotoLine NumberLine(int caption, std::string_view unit, std::string_view icon, TPhotoCutParams& params, float TPhotoCutParams::* field, TPhotoRange range);
TPhotoLine SwitchLine(int caption, std::string_view icon, TPhotoCutParams& params, uint8_t TPhotoCutParams::* field);
TPhotoLine ToolLine(TPhotoCutParams& params);
TPhotoLine AngleLine(TPhotoCutParams& params);
TPhotoLine PassDepthLine(TPhotoCutParams& params);
TPhotoLine GreyCurveLine(TPhotoCutParams& params);
TPhotoLine InvertLine(TPhotoCutParams& params);

int ChooseBesidePage(std::vector<TPopupMenuEntry> entries, int belowTop);        // from 0; below that: none

std::vector<TInfoPair> PhotoFacts(const TReliefHeader& photo, float depth);     // its size, and how deep the cut goes
TInfoPair PhotoFact(int caption, std::string_view unit, double value, int decimals = 3);
