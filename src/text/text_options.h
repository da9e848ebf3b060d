// Small windows in which the options of a text are chosen, and the exchange of all texts with a plain list.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "store/text_store.h"

// The name of an option letter, or of an alignment's place; empty for anything else.
std::string TextOptionCaption(int code);

enum TTextOption { TextSide, TextArcSide, TextCase, TextColumn };
std::optional<int> ChooseTextOption(TTextOption option, std::string_view title, int value);      // none: cancelled
char ChooseWidthKind(char widthKind);                         // as it was when cancelled
bool ChooseFontOfLine(TTextLineRecord& line);                 // its text is the sample. False: cancelled
std::string FontNameForText(std::string_view file);           // as a line keeps it; empty: too long, the user was told
void WarnOfMissingGlyphs(std::span<const TTextSlot> lines);   // a box for each font that lacks characters of its lines
std::optional<float> LineSpacingDialog(float spacing, float height);     // as percentage, pitch or gap; none: left by Esc as it was

// What was typed for a line that held only a blank to keep its place: without the blank.
std::string InPlaceOf(std::string_view old, const std::string& text);

// The list is HS05.TMP, a text a line, with the line's number in front when numbered.
int ExportTextsToList(std::string_view store, bool numbered); // how many
// From the line first on, as far as last. Replacing drops the lines that the list lacks, else they become blank.
constexpr int ToLastLine = 32767;
void ImportTextsFromList(std::string_view store, bool replace, bool numbered, int first = 1, int last = ToLastLine);
bool EditTextStoreTexts(bool numbered, std::string_view store = TextStoreFile);   // in the text editor; false: nothing was changed
