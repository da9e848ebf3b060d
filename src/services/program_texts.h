// The words of the program: numbered texts in the language of "Voxa.TX0", and the boxes that show them.
// A text that the file lacks is blank. Boxes are modal; all but ErrorBox wait until the mouse is released first.
#pragma once
#include <initializer_list>
#include <string>
#include <string_view>

// The few that many modules show. Other numbers stand where they are used: one search in data/ finds them.
constexpr int MessageIncomplete = 5, MessageShortWrite = 8, MessageGoOn = 15, MessageBeyondLimits = 27, MessageUnreadable = 28, MessageNothingThere = 42,
              MessageImpossible = 58, MessageSelectFirst = 82, MessageToolIncomplete = 508, MessageUnsuitable = 1289, MessageNotClosed = 1395,
              MessageTooManyLines = 3849;
constexpr int PromptFirstPoint = 11, PromptSecondPoint = 12, PromptPoint = 32, QuestionStop = 29, QuestionOverwrite = 122, TextCancel = 609, TextWarning = 1505;

std::string GetProgramText(int number, int length = -39);   // a negative length drops the blanks behind the text
std::string TextLines(std::initializer_list<int> messages);  // one a line, for a box

bool LoadProgramTexts(std::string_view fileName);           // false: the texts stay as they are

bool AskYesNo(std::string_view text);                       // Enter says yes; but no where a warning, with an "!", is followed by "Continue?"
bool AskYesNoText(int number);
bool AskYesNoTwoLines(std::string_view first, std::string_view second);
bool AskGoOn(std::string_view text);                        // with "Continue?" behind it
bool AskGoOn(std::initializer_list<int> messages);
void InfoBox(std::string_view text);                        // of any length, lines divided by CR LF
void ErrorBox(int number);                                  // above 10000: an input or output error
void ErrorBoxText(std::string_view text);

extern void (*BeforeBoxProc)();                             // waits until the mouse is released; the main window sets it

std::string BlankString(int count);
std::string TrimLeadingBlanks(std::string_view text);
std::string TrimTrailingBlanks(std::string_view text);
std::string PadRight(std::string_view text, int length);
std::string PadLeft(std::string_view text, int length);
std::string UpperCaseGerman(std::string_view text);
