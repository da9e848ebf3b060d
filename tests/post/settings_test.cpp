// The dialogs around the output, driven by keys.
#include <cstring>

#include "post/control_programs.h"
#include "post/dialect_settings.h"
#include "post/job.h"
#include "post/output_files.h"
#include "ui/screen.h"

TEST_CASE("a controller is chosen by name and its options are its own")
{
    TNcTest test;
    StartScreen();
    Script::PressKeys("\r");                   // the first line asks for the controller
    Script::PressKey(Key::End);
    Script::PressButton("OK");
    Script::PressKey(Key::F1);
    CHECK(RunDinIsoSettingsDialog() == 127);
    CHECK(+ReadDinIsoSettings().StoredDialect == 127);

    Script::PressKeys("\r");                   // looking at the list chooses nothing
    Script::PressButton("OK");
    Script::PressKey(Key::F1);
    CHECK(RunDinIsoSettingsDialog() == 127);

    ChangeSettings([](auto& settings) { settings.StoredDialect = 57; });
    Script::PressKey(Key::F4);                 // into the options
    Script::PressKeys("\r\r\rJ");              // past three lines
    Script::PressKey(Key::F1);
    SUBCASE("kept") {
        Script::PressKey(Key::F1);
        CHECK(RunDinIsoSettingsDialog() == 57);
        CHECK(+ReadDinIsoSettings().DialectRecords[57].AuxM50 == 1);
        CHECK(+ReadDinIsoSettings().DialectRecords[58].AuxM50 == 0);
    }
    SUBCASE("cancelled") {
        Script::PressKeys("\x1B");
        CHECK(RunDinIsoSettingsDialog() == -1);
        CHECK(+ReadDinIsoSettings().DialectRecords[57].AuxM50 == 0);
    }
    CHECK(Script::Done());
}

TEST_CASE("looking at the options of any controller changes nothing")
{
    TNcTest test;
    StartScreen();
    for (int dialect = 0; dialect < DialectCount; dialect++) {
        CAPTURE(dialect);
        ChangeSettings([=](auto& settings) { settings.StoredDialect = int16_t(dialect); });
        const auto before = ReadDinIsoSettings();
        Script::PressKey(Key::F4);
        const bool hasOptions = dialect != 74 && dialect != 75 && (dialect < 101 || dialect > 103);
        if (hasOptions) Script::PressKey(Key::F1);
        Script::PressKey(Key::F1);
        CHECK(RunDinIsoSettingsDialog() == dialect);
        const auto after = ReadDinIsoSettings();
        CHECK(std::memcmp(&before, &after, sizeof before) == 0);
    }
}

TEST_CASE("an NC program doesn't take the place of the program's menus")
{
    TNcTest test;
    StartScreen();
    PutParam(OutputFolderBlock, TText<255>(DataFolder));
    for (const char* menus : {"voxa\r", "Voxa7_EN_2\r"}) {
        Script::PressKeys(menus);
        Script::PressButton("OK");
        CHECK(AskNcOutputFileName(0) == "");
    }
    ChangeSettings([](auto& settings) { settings.IsoExtension = ""; });
    Script::PressKeys("sign\r");               // some controllers want none
    CHECK(AskNcOutputFileName(0) == DataFolder + "sign");
}

TEST_CASE("output waits for a control program that is there")
{
    TNcTest test;
    ChangeSettings([](auto& settings) { settings.ControlProgramType = 4; });
    CHECK(ControlProgramSelected());
    Script::PressButton("OK");
    CHECK(ControlProgramMissing());
    WriteWholeFile("WINPCNC.EXE", "MZ");
    ChangeSettings([](auto& settings) { settings.WinPcNcProgram = DataFolder + "WINPCNC.EXE", settings.StoredOutputFile = "A.TMP"; });
    CHECK_FALSE(ControlProgramMissing());
}
