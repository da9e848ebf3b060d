// The commands of the main screen that lead to texts and signs. Each hands the screen to a module and takes it back.
#pragma once

void CreateNewSign();                         // 37
void CreateNewSerialSign();                   // 36
void SelectAndPickTextLine(int flags);        // 41
bool PickTextLineAtCursor(int layer);         // 45, 41: edits the text under the cursor; the layer is the current one afterwards
void RunGraphicText();                        // 1383: a text as large as the selection
void RunSignTextEditorModule();
bool RunSignModule();                         // 1319, 1381, 1382, 1384, 9912, 9920: by CurrentCommand; false for any other
void RunSignWizard();                         // 1318
