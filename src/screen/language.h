// The program speaks the language of three files in its folder: menus, messages and help. Choosing another one
// copies that language's version over them, and everything on the screen follows at once. In the same way the
// menus alone can be exchanged for shorter ones for one kind of work.
#pragma once

void ChooseLanguage();
void ChooseMenuVariant();

void ApplyLanguageNumber();               // to the words of message boxes and file dialogs, which the system brings
void StoreLanguageNumber(int number);
void TakeInstalledLanguage();             // new settings, or those of another folder, learn which texts are there
void SetWorkMode(int mode);               // which menus are installed; the caption names it
