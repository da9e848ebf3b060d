// What the dialogs of relief objects are made of: a menu at the right edge with a row for each value, a small window
// beside it, heights typed or picked on the relief, two choosers, and the percent display of the kernels.
#pragma once
#include <string>
#include <string_view>

#include "ui/widgets/popup_menu.h"
#include "ui/widgets/popup_window.h"

constexpr int PanelWidth = 176;

void InitPanelPopup(TPopupMenuRecord& menu);  // at the right edge, without entries
int ShowPanelPopup(TPopupMenuRecord& menu);   // returns Chosen
void OpenRightPanelWindow(int slot, TPopupWindowRecord& window);         // slots are rows of 16 pixels from the work area's top

// The side menu is out of sight while this lives, so that nothing of it sticks out from under a panel.
class TBlankSidePanel {
public:
    TBlankSidePanel();
private:
    TPopupWindowRecord window;
};

struct TPercentProgress { double start = 0, step = 1; };
TPercentProgress StartPercentProgress(double start, double end);         // either way round
void StepPercentProgress(const TPercentProgress& progress, double value);

// Asked in a text row of the panel; the middle button takes the height from the relief. A cancel keeps the value and gives false.
bool InputZHeight(int row, std::string_view name, float& value);         // within the height limit, up or down
bool InputHeightOrPick(int row, std::string_view name, float& value, float maximum, float minimum);
bool InputValueOrPick(std::string_view name, float& value, int row);
float MinOfSettingsPair();                    // the height limit, millimetres

enum TCombineOffers { OfferInverse = 64, OfferScale = 128, OfferPressIn = 256 };    // besides the modes that every object has
int ChooseCombineMode(int mode, int offers);  // a TCombineMode; the same one when nothing was chosen
std::string CombineModeName(int mode);
std::string CombineModeIcon(int mode);

enum TTransitionType : uint8_t { TransitionStep = 0, TransitionLinear = 1, TransitionRadius = 2, TransitionParabola = 4, TransitionCubic = 5 };
int ChooseTransitionType(int type);
std::string TransitionTypeName(int type);     // 7 is a parabola too
std::string TransitionTypeIcon(int type);
