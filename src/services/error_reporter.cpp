#include "services/error_reporter.h"

#include <string>
#include <utility>

#include "platform/text.h"
#include "services/current_command.h"
#include "services/logged_files.h"
#include "services/program_texts.h"
#include "services/session_log.h"

namespace {

struct TReport {
    int code;
    std::string_view text;                    // or
    int number = 0;                           // a program text
    void (*box)(std::string_view) = ErrorBoxText;
};

constexpr std::string_view TooMuchData = "HRKORRD : zuviele Kontrollvektoren!\r\nReduzieren Sie die Datenmenge und/oder\r\nerhöhen Sie den Abrundungswinkel!"_t;
constexpr std::string_view TooManyPoints = "HRKORRD Zu viele Punkte.\r\nReduzieren Sie die Datenmenge und/oder\r\nerhöhen Sie den Abrundungswinkel!"_t;
constexpr std::string_view Crossing = "HRKORRD : Überschneidung in Bahn(en)?"_t;

constexpr TReport Reports[] = {
    {  2, "HRKORRD : zuviele Vektoren pro Bahn"},
    {  3, "HRKORRD : zuviele Konturen (>20000)"},
    {  4, "HRKORRD : Plattenfehler"},
    {  6, Crossing},
    {  7, TooMuchData, 0, InfoBox},
    {  8, Crossing},
    {  9, "HRKORRD : Rechentiefe überschritten"_t},
    { 10, "HRKORRD :\r\nZu viele 3D-Vektoren aus einem Konturvektor!"},
    { 11, Crossing},
    { 12, TooManyPoints, 0, InfoBox},
    { 13, "HRKORRD : Fehler in der Kontur!"},
    { 14, "HRKORRD : Zu wenig Speicher!"},
    { 40, "HSCHRAFF : falsche Abräumgrenze"_t},
    { 41, "HSCHRAFF : keine Daten - leeres Feld"},
    { 42, "HSCHRAFF : falsche Abräumdaten"_t},
    { 43, "HSCHRAFF : Fehler 23"},
    { 44, "HSCHRAFF : zuviele Abräumbahnen"_t},
    { 45, "HSCHRAFF : falscher Abräumwinkel"_t},
    { 50, {}, 8},
    { 51, {}, 1106},
    { 52, "Kein Werkzeugwinkel!"},
    { 54, {}, 685},
    { 56, {}, 5254},
    { 60, {}, 59},
    {100, "KONTBILD : keine Daten"},
    {101, "KONTBILD : zuviele Teilbahnen"},
    {102, {}, 8},
    {103, "KONTBILD : Bahnerzeugung unmöglich"_t},
    {104, "KONTBILD : Bahnerzeugung unmöglich"_t},
    {105, {}, 2330, InfoBox},
    {200, "Dieses Bildformat wird nicht unterstützt!"_t, 0, InfoBox},
    {310, "Zelmo Konturspirale: Schnittpunkt mit Kontur!", 0, InfoBox},
};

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
        if (report.code == ErrorCode) return report.box(report.number > 0 ? GetProgramText(report.number) : std::string(report.text));
    if (ErrorCode >= 120 && ErrorCode < 200) return ErrorBoxText("Error: " + std::to_string(ErrorCode));
    LogError(0, "Fehler " + std::to_string(ErrorCode));
}
