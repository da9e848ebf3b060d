#include "services/program_texts.h"

#include <algorithm>
#include <cstdlib>

#include "platform/dialogs.h"
#include "services/file_failure.h"
#include "services/system.h"
#include "services/whole_files.h"

void (*BeforeBoxProc)() = nullptr;

namespace {

constexpr size_t LineSize = 42, LineText = 40;                // CR LF behind each text

std::string Texts;                                            // "Voxa.TX0" as it lies in its file

bool Ask(std::string_view text, TBoxButtons buttons)
{
    const bool warns = text.find('!') != text.npos && text.find(GetProgramText(MessageGoOn)) != text.npos;
    if (BeforeBoxProc) BeforeBoxProc();
    return ShowMessageBox(ProductName(), text, TBoxIcon::Warning, buttons, warns && buttons == TBoxButtons::YesNo) == TBoxAnswer::Yes;
}

// In the program's set an umlaut has the code of either character set that its files come in.
char UpperCase(char c)
{
    constexpr struct { uint8_t small, capital; } umlauts[] = {{132, 142}, {148, 153}, {129, 154}, {228, 196}, {246, 214}, {252, 220}};
    if (c >= 'a' && c <= 'z') return char(c - 'a' + 'A');
    for (const auto& umlaut : umlauts)
        if (uint8_t(c) == umlaut.small) return char(umlaut.capital);
    return c;
}

// Further lines for a box, when the error with this code came from a file.
std::string FileAndCause(int code)
{
    constexpr struct { TFileStatus status; int text; } causes[] = {
        {StatusFileNotFound, 49}, {StatusDenied, 5550}, {StatusWriteFailed, 5551}, {StatusFolderNotFound, 5552}, {StatusReadFailed, 5553},
    };
    const auto failure = TakeFileFailure();
    if (failure.code != code) return {};
    if (ShowIoStatusProc) ShowIoStatusProc({});           // its number needn't stand beside the box
    std::string lines = failure.name.empty() ? "" : "\r\n" + failure.name;
    std::ranges::replace(lines, '\\', '/');
    for (const auto& cause : causes)
        if (cause.status == failure.status) lines += "\r\n" + GetProgramText(code == ErrorReset && cause.status == StatusDenied ? 5553 : cause.text);
    return lines;
}

void TellFailedWrite()
{
    const auto details = FileAndCause(ErrorCode);
    if (!details.empty()) ErrorCode = ErrorAborted;           // told: the main loop needn't do it again
    ErrorBoxText(GetProgramText(MessageShortWrite) + details);
}

}  // namespace

bool LoadProgramTexts(std::string_view fileName)
{
    auto texts = ReadWholeFile(fileName);
    if (texts.empty()) return false;
    Texts = std::move(texts);
    return true;
}

std::string GetProgramText(int number, int length)
{
    const size_t begin = size_t(number) * LineSize, size = std::abs(length);
    std::string text = begin < Texts.size() ? Texts.substr(begin, std::min(size, LineText)) : "";
    text.resize(size, ' ');
    return length < 0 ? TrimTrailingBlanks(text) : text;
}

bool AskYesNo(std::string_view text) { return Ask(text, TBoxButtons::YesNo); }
bool AskYesNoText(int number) { return AskYesNo(GetProgramText(number)); }

bool AskYesNoTwoLines(std::string_view first, std::string_view second)
{
    return AskYesNo(std::string(first) + "\r\n" + std::string(second));
}

bool AskGoOn(std::string_view text) { return AskYesNoTwoLines(text, GetProgramText(MessageGoOn)); }
bool AskGoOn(std::initializer_list<int> messages) { return AskGoOn(TextLines(messages)); }

void InfoBox(std::string_view text) { Ask(text, TBoxButtons::Ok); }

void ErrorBox(int number)
{
    if (number == MessageShortWrite) TellFailedWrite();
    else if (number <= 10000) ErrorBoxText(GetProgramText(number));
    else ErrorBoxText(" File-Error IOResult=" + PadLeft(std::to_string(number - 10000), 3) + FileAndCause(number - 10000));
}

void ErrorBoxText(std::string_view text) { ShowMessageBox("Error", text, TBoxIcon::Warning); }

std::string BlankString(int count) { return std::string(std::max(count, 0), ' '); }
std::string TrimLeadingBlanks(std::string_view text) { return std::string(text.substr(std::min(text.find_first_not_of(' '), text.size()))); }
std::string TrimTrailingBlanks(std::string_view text) { return std::string(text.substr(0, text.find_last_not_of(' ') + 1)); }
std::string PadRight(std::string_view text, int length) { return std::string(text) + BlankString(length - int(text.size())); }
std::string PadLeft(std::string_view text, int length) { return BlankString(length - int(text.size())) + std::string(text); }

std::string UpperCaseGerman(std::string_view text)
{
    std::string result(text);
    std::ranges::transform(result, result.begin(), UpperCase);
    return result;
}

std::string TextLines(std::initializer_list<int> messages)
{
    std::string lines;
    for (const int message : messages) lines.append(lines.empty() ? "" : "\r\n").append(GetProgramText(message));
    return lines;
}
