#include "services/error_reporter.h"

#include <array>
#include <string>
#include <utility>

#include "services/current_command.h"
#include "services/logged_files.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/session_log.h"

namespace {

struct TReport {
    int code;
    std::array<int, 3> texts;                 // one a line; a negative number goes on in the line before
    void (*box)(std::string_view) = ErrorBoxText;
};

constexpr TReport Reports[] = {
    {  2, {5210}},
    {  3, {5211}},
    {  4, {5212}},
    {  6, {5213}},
    {  7, {5214, 5215, 5216}, InfoBox},
    {  8, {5213}},
    {  9, {5217}},
    { 10, {5218, 5219, -5220}},
    { 11, {5213}},
    { 12, {5221, 5215, 5216}, InfoBox},
    { 13, {5222}},
    { 14, {5223}},
    { 40, {5224}},
    { 41, {5225}},
    { 42, {5226}},
    { 43, {5227}},
    { 44, {5228}},
    { 45, {5229}},
    { 50, {8}},
    { 51, {1106}},
    { 52, {5230}},
    { 54, {685}},
    { 55, {7680}},
    { 56, {5254}},
    { 60, {59}},
    {100, {5231}},
    {101, {5232}},
    {102, {8}},
    {103, {5233}},
    {104, {5233}},
    {105, {2330}, InfoBox},
    {120, {5238}},
    {121, {5239}},
    {122, {5240}},
    {130, {5241}},
    {200, {5234, -5235}, InfoBox},
    {310, {5236, -5237}, InfoBox},
};

// Errors of loops and spirals are known by their numbers.
std::string TextOf(const TReport& report)
{
    std::string text = report.code >= 120 && report.code < 200 ? "Error: " + std::to_string(report.code) : "";
    for (const int number : report.texts)
        if (number != 0) text += (number < 0 ? " " : text.empty() ? "" : "\r\n") + GetProgramText(std::abs(number));
    return text;
}

void ReportFileError()
{
    const int code = std::exchange(ErrorCode, 0);
    ErrorBox(code + 10000);
    LogError(0, "IOFehler " + std::to_string(code));
}

}  // namespace

void ReportCamError()
{
    if (ErrorCode == 0) return;
    if (ErrorCode == ErrorAborted) return LogCommandAbort(CurrentCommand);
    if (ErrorCode >= 1000 && ErrorCode <= 1100) return ReportFileError();
    for (const auto& report : Reports)
        if (report.code == ErrorCode) return report.box(TextOf(report));
    if (ErrorCode >= 120 && ErrorCode < 200) return ErrorBoxText(TextOf({ErrorCode, {}}));
    LogError(0, "Fehler " + std::to_string(ErrorCode));
}

void ReportAndForgetError()
{
    ReportCamError();
    ErrorCode = IoErrorCode = 0;
}
