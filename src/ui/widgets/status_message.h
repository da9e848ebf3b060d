// How long the status line says something. A text stands until the user's next key or click, also beyond the end of its
// command, unless the screen is drawn again. A message outlasts that, too: it tells what came of a command.
#pragma once
#include <string_view>

void ShowStatusMessage(std::string_view text, int textColor = 274);    // the last two are shown again when the program waits
void ShowOutputMessage(std::string_view text);           // above the last one, which stays

bool ShowLeftMessages();                       // for that wait; false: there were none
bool StatusTextStands();
void EndStatusText();                          // the user went on
bool StatusTextCovers(int x);                  // a button at this place stays hidden
