// Help: topics with a number in "Q7HELP.TXT", shown in a window, in the text editor or as a small note beside the
// pointer. A command's topic has the command's number. And the text files that the user may edit.
#pragma once
#include <string>

#include "ui/forms/info_window.h"
#include "ui/widgets/popup_window.h"

struct THelpTopic {
    std::string title;
    TInfoLines lines;                                  // none: there is no such topic
};
THelpTopic ReadHelpTopic(int topic);

void ShowHelpTopic(int topic);
void ShowCurrentCommandHelp();                         // F9: of the command that is being chosen or runs

bool OpenHelpNote(int topic, TPopupWindowRecord& window, bool atRightEdge);        // the first part of the topic; false when it has none
void CloseHelpNote(TPopupWindowRecord& window);

void OpenEditionHelp();                                // the instructions, as a page of the user's browser

void EditTextFileByKind(int kind);                     // command 3098
