// Help: topics with a number in "Q7HELP.TXT", shown in a window, in the text editor or as a small note beside the
// pointer. A command's topic has the command's number. And the text files that the user may edit.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "ui/widgets/popup_window.h"

struct THelpTopic {
    std::string title;
    std::vector<std::string> lines;                    // with their markers, see ui/forms/info_window.h; none: there is no such topic
};
THelpTopic ReadHelpTopic(int topic);
std::string HelpTopicText(int topic);                  // lines ending with CR LF, or "no data"

void ShowHelpTopic(int topic);
void ShowCurrentCommandHelp();                         // of the command that is being chosen

bool OpenHelpNote(int topic, TPopupWindowRecord& window, bool atRightEdge);        // the first part of the topic; false when it has none
void CloseHelpNote(TPopupWindowRecord& window);

void EditTextFileByKind(int kind);                     // command 3098
void EditTextStoreTexts(bool numbered);                // all texts of the drawing as one list
