#include <doctest/doctest.h>

#include "documents/drawing_file.h"
#include "platform/script.h"
#include "program/user.h"
#include "relief/work_files.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "shell/program.h"
#include "support/limits.h"
#include "ui/main_window.h"

namespace {

bool Start(std::string file = {})
{
    if (!FileThere("G1500010.HZE")) CopyFileBytes(ProgramFolder + "G1500010.HZE", "G1500010.HZE");
    static char name[] = "voxa";
    static char* arguments[] = {name, nullptr, nullptr};
    static int count;
    arguments[1] = file.data();
    count = file.empty() ? 1 : 2;
    return StartProgram(count, arguments);
}

}  // namespace

TEST_CASE("the drawing of one run is there in the next, and the exit leaves things in order")
{
    Script::Start();
    REQUIRE(Start());
    for (const char* name : {"VekAR1.TMP", "Layer0.TMP", "Layer31.TMP", "RELAR0.TMR", "HS01.TMP", "MENUREC.TXT"}) CHECK(FileThere(name));
    CHECK(DirectoryThere("PROJECT"));
    CHECK_FALSE(FileThere("VX-TestNam.bak"));

    const TVectorArray line{{KindContour, 1, 2, 0}, {KindPoint, 3, 4, 0}};
    REQUIRE(WriteVectorFile("Layer0.TMP", line));
    for (const char* name : {"PLayer3.TMP", "RELAR1.TMR", "RELAR2.BAK"}) CreateEmptyFile(name);
    auto general = GetParam(GeneralBlock);
    general.WorkMilliseconds = 2500;
    general.WorkSeconds = 10;
    PutParam(GeneralBlock, general);
    ProgramExitProc();
    for (const char* name : {"PLayer3.TMP", "RELAR1.TMR", "RELAR2.BAK"}) CHECK_FALSE(FileThere(name));
    CHECK(FileThere("RELAR0.BAK"));
    CHECK(ReadWholeFile("MENUREC.TXT").find("#0000 : Ende:  24.12.25  13:0") != std::string::npos);

    REQUIRE(Start());
    CHECK(ReadVectorFile("Layer0.TMP").size() == 2);
    general = GetParam(GeneralBlock);
    CHECK(+general.WorkMilliseconds == 0);
    CHECK(+general.WorkSeconds == 12);
}

TEST_CASE("a crash during a preview or a change doesn't cost the relief")
{
    Script::Start();
    REQUIRE(CreateFilledRelief(InitReliefHeader({.rows = 2, .columns = 2, .spacingX = 1, .spacingY = 1, .zFactor = 1}), 7));
    SUBCASE("with a copy of it")
    {
        REQUIRE(BackupRelief());
        REQUIRE(CreateFilledRelief(ReadCurrentReliefHeader(), 0));
    }
    SUBCASE("just before the next one comes") { MakeReliefUndo(); }
    REQUIRE(Start());
    CHECK(LoadReliefGrid(ReliefFileName).at(0, 0) == 7);
}

TEST_CASE("a killed program has lost neither its settings nor layers that they don't count")
{
    Script::Start();
    REQUIRE(Start());
    Script::PressKeys("\x1B");                           // the dialog of the start only offers
    Script::Call([] {
        auto view = GetParam(ViewBlock);
        view.GridX = 7;
        PutParam(ViewBlock, view);
        CurrentCommand = 1;
        CommandReady = true;
    });
    Script::Call([] {});
    Script::Call([] { CopyFileBytes("Voxa.PAR", "killed.PAR"); });
    Script::Call([] { CloseProc(); });
    RunSession();
    CloseRequested = false;
    REQUIRE(CopyFileBytes("killed.PAR", "Voxa.PAR"));
    REQUIRE(WriteVectorFile("Layer50.TMP", TVectorArray{{KindContour, 1, 2, 0}, {KindPoint, 3, 4, 0}}));
    HighestLayer = 0;

    REQUIRE(Start());
    CHECK(GetParam(ViewBlock).GridX == 7);
    CHECK(HighestLayer == 50);
}

TEST_CASE("the session ends when the user confirms it, and without a question when he closes the window")
{
    Script::Start();
    REQUIRE(Start());
    const auto choose = [] {
        CurrentCommand = CommandExit;
        CommandReady = true;
    };
    constexpr std::string_view goesOn = "\x1B";         // the dialog of the start only offers
    int questions = 0;
    Script::PressKeys(goesOn);
    for (const char* answer : {"Nein", "Ja"}) {
        Script::Call(choose);
        Script::Call([&] { questions++; });
        Script::PressButton(answer);
    }
    RunSession();
    CHECK(questions == 2);

    Script::PressKeys(goesOn);
    Script::Call([] { CloseProc(); });
    RunSession();
    CHECK(Script::Done());
    CloseRequested = false;
}

TEST_CASE("a drawing named on the command line is opened, once the one at hand is safe or given up")
{
    WriteVectorFile("Layer0.TMP", TVectorArray{{KindContour, 1, 2, 0}, {KindPoint, 3, 4, 0}});
    REQUIRE(WriteSldFile("Schild.SLD"));
    WriteVectorFile("Layer0.TMP", TVectorArray(5, {KindContour}));
    Script::Start();
    REQUIRE(Start("Schild.SLD"));
    Script::PressButton("Nein");                       // not saved
    Script::Call([] { CloseProc(); });
    RunSession();
    CHECK(Script::Done());
    CHECK(ReadVectorFile("Layer0.TMP").size() == 2);
    CloseRequested = false;
}

TEST_CASE("a folder that another run uses, or that can't be written to, is left alone")
{
    Script::Start();
    {
        TDiskFile other;
        REQUIRE(OpenFile(other, "Voxa.LCK", TFileAccess::Create) == StatusDone);
        REQUIRE(HoldFile(other));
        Script::PressButton("OK");
        CHECK_FALSE(Start());
    }
    CHECK(FindEntries("*.TMP").empty());
    const TReadOnlyFolder locked;
    Script::PressButton("OK");
    CHECK_FALSE(Start());
    CHECK(FindEntries("*.TMP").empty());
}

TEST_CASE_FIXTURE(TProgramUser, "Cancel in the question at the exit leads back into the program")
{
    auto view = GetParam(ViewBlock);
    view.ExitWithoutQuestion = 0;
    PutParam(ViewBlock, view);
    WriteVectorFile("Layer0.TMP", TVectorArray{{KindContour, 1, 1, 0}, {KindPoint, 9, 9, 0}});
    choose(CommandSettings);                   // the window's close button ends a dialog, too
    Script::Call([] { CloseProc(); });
    Script::PressButton("Abbrechen");
    waitForButtons();
    Script::Call([] { CHECK(VectorRecordCount("Layer0.TMP") == 2); });
    Script::Call([] { CloseProc(); });
    Script::PressButton("Nein");
    RunSession();
    CHECK(Script::Done());
    CHECK(VectorRecordCount("Layer0.TMP") == 0);
}
