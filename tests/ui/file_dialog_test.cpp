#include <doctest/doctest.h>

#include <algorithm>
#include <array>
#include <vector>

#include "platform/files.h"
#include "screen.h"
#include "services/text_records.h"
#include "services/whole_files.h"
#include "ui/forms/file_dialog.h"
#include "ui/forms/file_note.h"

namespace {

std::array<TText<50>, 4> Note;                 // what a drawing would be saved with

void StartDialogs()
{
    StartScreen();
    Note = {};
    FileNoteProc = [] { return std::span<TText<50>>(Note); };
}

std::string Here(std::string_view name) { return DataFolder + std::string(name); }

}  // namespace

TEST_CASE("the file dialog gives a full name with its extension in capitals, of the kind that was asked for")
{
    const struct { const char* typed; int kind; const char* extension; TFileDialogMode mode; const char* chosen; } cases[] = {
        {"plan", 4, "", SaveAs, "plan.SLD"},              // the first extension of the kind
        {"plan.lg1", 4, "", SaveAs, "plan.LG1"},
        {"Tor 2.5", 10, ".TXT", SaveAs, "Tor 2.5.TXT"},   // a point may belong to the name
        {"tor 2.5", 0, ".SLD", OpenExisting, "Tor 2.5.SLD"},
        {"Schild.sld", 4, "", OpenExisting, "Schild.SLD"},
        {"schild", 0, ".SLD", OpenToCopy, "Schild.SLD"},
        {"SCHILD.SLD", 0, ".SLD", OpenExisting, "Schild.SLD"},
        {"sub/JOB", 0, ".SLD", OpenExisting, "SUB\\Job.SLD"},
        {"Points.asc", 31, "", OpenExisting, "Points.ASC"},
        {"liste", 10, ".*", SaveAs, "liste"},
        {"liste.any", 99, "", SaveAs, "liste.ANY"},
        {"bild.jpeg", 15, "", SaveAs, "bild.JPEG"},
        {"relief.hrs", 22, "", SaveAs, "relief.HRS"},
        {"\x94l & #1", 0, ".DXF", SaveAs, "\x94l & #1.DXF"},
    };
    StartDialogs();
    ForceFolders("SUB\\");
    for (const char* drawing : {"Schild.sld", "Tor 2.5.sld", "Points.asc", "SUB\\Job.SLD"}) WriteWholeFile(drawing, "");
    for (const auto& c : cases) {
        CAPTURE(std::string(c.typed));
        Script::PressKeys(std::string(c.typed) + '\r');
        CHECK(RunFileDialog(DataFolder, c.extension, c.kind, c.mode) == Here(c.chosen));
    }
}

TEST_CASE("a file that is there is replaced when the user says so, whatever its letters")
{
    StartDialogs();
    WriteWholeFile("plan.sld", "");
    Script::PressKeys("Plan\r");
    Script::PressButton("Nein");
    Script::PressKeys("\r");
    Script::PressButton("Ja");
    CHECK(RunFileDialog(DataFolder, ".SLD", 0, SaveAs) == Here("plan.SLD"));
    Script::PressKeys("\r");
    Script::PressButton("Nein");
    Script::PressKeys("\x1B");
    CHECK(RunFileDialog(Here("plan.sld"), ".SLD", 0, SaveAs) == "");

    ForceFolders("SUB\\");
    WriteWholeFile("SUB\\Job.SLD", "");
    Script::PressKeys("SUB/job\r");
    Script::PressButton("Ja");
    CHECK(RunFileDialog(DataFolder, ".SLD", 0, SaveAs) == Here("SUB\\Job.SLD"));
}

TEST_CASE("a file of another kind is refused")
{
    StartDialogs();
    WriteWholeFile("plan.txt", "");
    Script::PressKeys("plan.txt\r");
    Script::PressButton("OK");
    CHECK(RunFileDialog(DataFolder, "", 17, OpenExisting) == "");

    std::vector<std::string> told;
    Script::LeaveAllBoxes(told);
    Script::PressKeys("plan.txt\r");
    CHECK(RunFileDialog(DataFolder, ".NCD", 0, OpenExisting) == "");
    REQUIRE(told.size() == 1);
    CHECK(told[0].ends_with("Bohrdateien bitte in .NCD umbenennen!"));
}

TEST_CASE("a drawing is saved with the note that the user wrote, cut to four lines of fifty characters")
{
    StartDialogs();
    Note[0] = TextToAnsi("T\x81r");
    Script::PressKeys("plan");
    Script::PressButton("Bearbeiten");
    Script::PressKey(Key::End, true);
    Script::PressKeys(" links\r2\r3\r" + std::string(60, 'x') + "\r5");
    Script::PressButton("OK");
    Script::PressButton("Nein");               // the user goes on writing
    Script::PressButton("OK");
    Script::PressButton("Ja");
    Script::PressKeys("\r");
    CHECK(RunFileDialog(DataFolder, ".SLD", 0, SaveAs) == Here("plan.SLD"));
    CHECK(Note[0] == TextToAnsi("T\x81r links"));
    CHECK(Note[3] == std::string(50, 'x'));
}

TEST_CASE("a file's note is shown when it is whole")
{
    TTextStoreHeader drawing;
    drawing.version = 10;
    drawing.note[0] = TextToAnsi("\x99lwanne");
    drawing.note[2] = "Alu 2 mm";
    const auto write = [&](std::string_view name, size_t from = 0, size_t cut = 0) {
        WriteWholeFile(name, std::string_view(reinterpret_cast<const char*>(&drawing), sizeof drawing).substr(from, sizeof drawing - from - cut));
    };
    write("Plan.sld");
    write("Fraeser.wzb", offsetof(TTextStoreHeader, note));
    WriteWholeFile("Relief.pro", std::string("\2\0", 2) + std::string(78, ' ') + "\xD6lwanne\r\n\r\nAlu 2 mm\r\n" + std::string(200, ' '));
    write("kurz.sld", 0, 1);
    drawing.note[3].length = 51;
    write("kaputt.sld");
    CHECK(ReadFileNote("Plan.sld") == "\x99lwanne\n\nAlu 2 mm");
    CHECK(ReadFileNote("Fraeser.wzb") == "\x99lwanne\n\nAlu 2 mm");
    CHECK(ReadFileNote("Relief.pro") == "\x99lwanne\n\nAlu 2 mm");
    for (const char* none : {"kurz.sld", "kaputt.sld", "fehlt.sld", "Plan.lg1"}) CHECK(ReadFileNote(none) == "");
}

TEST_CASE("the library and the project folder are a button away")
{
    StartDialogs();
    ForceFolders("PROJECT\\");
    WriteWholeFile("plan.sld", "");
    WriteWholeFile("PROJECT\\teil.sld", "");
    Script::PressButton("Bibliothek");
    Script::PressKeys("\x1B");                 // back in the dialog
    Script::PressButton("Projekt");
    Script::PressButton("Bibliothek");
    Script::PressKey(Key::Right);
    Script::PressKeys("\r");
    CHECK(RunFileDialog(DataFolder, "", 4, OpenExisting) == Here("PROJECT\\teil.SLD"));

    Script::PressButton("Bibliothek");
    Script::PressKey(Key::Right);
    Script::PressKeys("\r");
    Script::PressButton("Ja");                 // it would be replaced
    CHECK(RunFileDialog(DataFolder, ".SLD", 0, SaveAs) == Here("plan.SLD"));
}
