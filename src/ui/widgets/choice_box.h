// A question with labelled buttons, a box of labelled values, and the picture of a pop-up menu.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "ui/widgets/popup_menu.h"

struct TChoiceButton { std::string Caption, Icon = {}; };

// The button's number from 1; 0 when closed without one. F1 takes the marked button or closes the box without one; Enter takes it,
// unless the pointer was put on another. F2 gives a result of its own, a letter takes the button that begins with it, unless it may be that
// of a file's name that is typed too early.
extern std::string LastQuestion;               // what the last box asked
int ShowChoiceBox(std::string_view title, std::string_view message, std::vector<TChoiceButton> buttons, int marked = 1, int resultOfF2 = 2,
                  bool takesLetters = true);

struct TInfoPair { std::string Label, Value; };
void ShowInfoPairs(const std::vector<TInfoPair>& pairs);    // at most seven; stays until the screen is drawn again

void SetPopupPicture(std::string_view file, int width, int height, TPopupMenuRecord& menu);    // only when there is one
