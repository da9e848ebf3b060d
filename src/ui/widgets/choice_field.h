// Small fields of the program's own dialogs: yes or no, one letter of a few, and texts that fit their room.
#pragma once
#include <span>
#include <string>
#include <string_view>

#include "services/screen_region.h"
#include "ui/widgets/fields.h"

bool PointerInRect(const TScreenRegion& region);                     // where the cursor was drawn last
bool ClickInRect(const TScreenRegion& region);                       // the same, and the left button is down

std::string FitTextToWidth(std::string_view text, int width);        // pixels of the dialog font; cut at its end

char AskYesNoPopup(int x, int y, std::string_view question, char letter);    // 'J', 'N', or the letter as it was

struct TLetterChoice { char letter; std::string text; };
// Returns the leaving code of the field editors: 2 accepted, 3 cancelled, 5 next field, see fields.h.
int EditChoiceField(char& letter, std::span<const TLetterChoice> choices, const TFieldPlace& place);

void ShowWorkTime();                                                 // WorkTimeText in the status band
