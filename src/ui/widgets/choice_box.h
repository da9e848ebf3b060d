// A question with labelled buttons, a box of labelled values, and the picture of a pop-up menu.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "ui/widgets/popup_menu.h"

struct TChoiceButton { std::string Caption, Icon = {}; };

// The button's number from 1; 0 when closed without one. F1 and F2 give results of their own, or none: the box stays.
// Enter takes the marked button, if there is one, unless the pointer was put on another.
constexpr int NoResult = -1;
extern std::string LastQuestion;               // what the last box asked
int ShowChoiceBox(std::string_view title, std::string_view message, std::vector<TChoiceButton> buttons, int resultOfF1 = 1, int resultOfF2 = 2,
                  int marked = 0);

struct TInfoPair { std::string Label, Value; };
void ShowInfoPairs(const std::vector<TInfoPair>& pairs);    // at most seven; stays until the screen is drawn again

void SetPopupPicture(std::string_view file, int width, int height, TPopupMenuRecord& menu);    // only when there is one
