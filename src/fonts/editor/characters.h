// The font editor's commands that manage characters and fonts as wholes. Each change is in the font's file at once.
#pragma once

enum TCopiedSource { SourceStays, SourceIsCleared };
void CopyCharacters(TCopiedSource source);    // 8981 and 8980; as the next two, until the user cancels
void DeleteCharacters();                      // 8982
void CopyFromAnotherFont();                   // 8983

void NewFont();                               // 8984
void FontNameDialog();                        // 8987
void ShiftCharacterCodes();                   // 8990
void NameUntitledFonts();                     // 8994

void ShiftGlyphCodes(int places);             // of the current font, in memory; behind 255 comes 32. Kerning goes along where it can
