#include "ui/widgets/choice_field.h"

#include <algorithm>

#include "services/number_format.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/status_message.h"

bool PointerInRect(const TScreenRegion& region) { return region.Contains(CursorX, CursorY); }
bool ClickInRect(const TScreenRegion& region) { return MouseState() == MouseLeft && PointerInRect(region); }

std::string FitTextToWidth(std::string_view text, int width)
{
    while (!text.empty() && TextWidthDialogFont(text) > width) text.remove_suffix(1);
    return std::string(text);
}

// --- yes or no ------------------------------------------------------------------------------------

char AskYesNoPopup(int x, int y, std::string_view question, char letter)
{
    TPopupMenuRecord menu{.X = x, .Y = y, .Title = std::string(question),
                          .Entries = {{GetProgramText(100, -5), "OK"}, {GetProgramText(101, -5), "Abbruch"}}};
    const int chosen = ShowPopupMenu(menu);
    return chosen == 1 ? 'J' : chosen == 2 ? 'N' : letter;
}

// --- one letter of a few --------------------------------------------------------------------------

int EditChoiceField(char& letter, std::span<const TLetterChoice> choices, const TFieldPlace& place)
{
    const auto choiceOf = [choices](char wanted) { return std::ranges::find(choices, wanted, &TLetterChoice::letter); };
    const auto draw = [&](const TFieldColors& colors) {
        const auto choice = choiceOf(letter);
        DrawFieldText(place, choice == choices.end() ? "" : std::string_view(choice->text), colors);
    };
    if (letter != ' ' && choiceOf(letter) == choices.end()) letter = 0;

    const TFreshInput fresh;
    draw(FieldSelected);
    WaitMouseRelease();
    int code = LeaveNone;
    while (code == LeaveNone) {
        const auto input = ReadFieldInput();
        code = LeavingCodeOf(input);
        if (code || input.Key == 0 || input.Extended) continue;
        const char typed = char(input.Key), upper = UpperCaseGerman({&typed, 1}).front();
        const auto choice = choiceOf(upper == 'O' ? 'J' : upper);
        if (choice == choices.end()) continue;
        letter = choice->letter;
        draw(FieldSelected);
    }
    draw(FieldIdle);
    return code;
}

void ShowWorkTime() { ShowStatusMessage(WorkTimeText()); }
