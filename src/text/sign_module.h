// The commands of the main screen that lead to texts and signs. Each hands the screen to a module and takes it back.
#pragma once

void CreateNewSign();                         // 37
void CreateNewSerialSign();                   // 36
void SelectAndPickTextLine(int flags);        // 41
bool PickTextLineAtCursor(int layer);         // 45, 41: edits the text under the cursor; the layer is the current one afterwards
void RunGraphicText();                        // 1383: a text as large as the selection
void RunSignTextEditorModule();               // 9920
void RunSignModule(void (*part)());           // with the screen of texts around it
void RunTextMenu();                           // 1382
void RunSignWizard();                         // 1318
