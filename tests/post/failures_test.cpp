// What goes wrong around an NC program: the old one has to stay, and nobody may take half a program for a whole one.
#include "documents/drawing_file.h"
#include "post/job.h"
#include "post/nc_blocks.h"
#include "post/output_files.h"
#include "services/file_handles.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "support/limits.h"
#include "ui/main_window.h"
#include "ui/widgets/status_message.h"

namespace {

constexpr std::string_view OldProgram = "the old program";

void CheckOldProgramStays(const TVectorArray& paths, std::string_view button = "OK")
{
    WriteWholeFile("SCHILD.TXT", OldProgram);
    Script::PressButton(button);
    WriteJob(0, paths);
    CHECK(ErrorCode != 0);
    ErrorCode = 0;
    CHECK(ReadWholeFile("SCHILD.TXT") == OldProgram);
}

TVectorArray LongJob()
{
    auto paths = SmallJob();
    for (int i = 0; i < 100000; i++) paths.insert(paths.end() - 1, P(float(i % 100), float(i % 77)));
    return paths;
}

TVectorArray WithLayerMark(float mark)
{
    auto paths = SmallJob();
    paths.insert(paths.begin() + PathHeaderLength, {KindLayer, 0, mark, 0});
    return paths;
}

}  // namespace

TEST_CASE("a program that can't be written whole leaves the old one alone")
{
    TNcTest test;
    ChangeSettings([](auto& settings) { settings.DialectRecords[0].ToolChangeStyle = 1; });
    SUBCASE("several tools go out, and nothing would stop the machine between them") {
        ChangeSettings([](auto& settings) { settings.DialectRecords[0].ToolChangeStyle = 3; });
        WriteVectorFile("Job.TMP", SmallJob());
        WriteWholeFile("SCHILD.TXT", OldProgram);
        std::vector<std::string> told;
        Script::LeaveAllBoxes(told);
        WriteDinIsoProgram("Job.TMP", "SCHILD.TXT", "SCHILD", NcStoredFile, 0);
        REQUIRE(told.size() == 1);
        CHECK(told[0].find("DIN/ISO-Ausgabe > Parameter > Werkzeugwechsel: ohne M6") != std::string::npos);
        CHECK(std::exchange(ErrorCode, 0) == ErrorAborted);
        CHECK(ReadWholeFile("SCHILD.TXT") == OldProgram);
    }
    SUBCASE("the disk is full half-way") {
        const auto paths = LongJob();
        WriteVectorFile("Job.TMP", paths);
        WriteWholeFile("SCHILD.TXT", OldProgram);
        Script::PressButton("OK");
        {
            TFullDisk disk(200000);
            WriteDinIsoProgram("Job.TMP", "SCHILD.TXT", "SCHILD", NcStoredFile, 0);
        }
        CHECK(ErrorCode != 0);
        ErrorCode = 0;
        CHECK(ReadWholeFile("SCHILD.TXT") == OldProgram);
    }
    SUBCASE("the folder may not be written to") {
        WriteVectorFile("Job.TMP", SmallJob());
        WriteWholeFile("SCHILD.TXT", OldProgram);
        Script::PressButton("OK");
        {
            TReadOnlyFolder folder;
            WriteDinIsoProgram("Job.TMP", "SCHILD.TXT", "SCHILD", NcStoredFile, 0);
        }
        CHECK(ErrorCode != 0);
        ErrorCode = 0;
        CHECK(ReadWholeFile("SCHILD.TXT") == OldProgram);
    }
    SUBCASE("the paths hold no move") { CheckOldProgramStays({{KindBoxMin, 0, 0, 0}}); }
    SUBCASE("the paths are damaged") { CheckOldProgramStays({Start(0, 0), P(std::nanf(""), 5)}); }
    SUBCASE("the user doesn't want lines without a tool cut with the one before") {
        auto paths = SmallJob();
        paths.insert(paths.end(), {Start(0, 0), P(5, 5)});
        CheckOldProgramStays(paths, "Nein");
    }
    SUBCASE("the user stops it while arcs are looked for") {
        auto general = GetParam(GeneralBlock);
        general.ArcTolerance = 0.01f;
        PutParam(GeneralBlock, general);
        PushKey(27);
        CheckOldProgramStays(LongJob(), "Ja");
    }
    SUBCASE("there is no room for the arcs") {
        auto general = GetParam(GeneralBlock);
        general.ArcTolerance = 0.01f;
        PutParam(GeneralBlock, general);
        ForceFolders("NcPath.TMP\\");
        CheckOldProgramStays(SmallJob());
    }
    SUBCASE("the user's own lines are a picture") {
        WriteWholeFile("ErgaenzStart.TXT", std::string_view("BM\0\0\x8A", 5));
        CheckOldProgramStays(WithLayerMark(1));
    }
    SUBCASE("the user's own lines are huge") {
        WriteWholeFile("ErgaenzStart.TXT", std::string(5'000'000, 'M'));
        CheckOldProgramStays(WithLayerMark(1));
    }
}

TEST_CASE("the user's own lines stand where a layer asks for them")
{
    TNcTest test;
    WriteWholeFile("ErgaenzStart.TXT", "M70\r\n\r\n (Absaugung)\nM71\x1A");
    const auto program = WriteJob(0, WithLayerMark(1));
    const auto at = program.find("M70\r\n(Absaugung)\r\nM71\r\n");
    REQUIRE(at != program.npos);
    CHECK(program.find("X14 Y10", at) != program.npos);  // they may have moved the machine
    CHECK(WriteJob(0, WithLayerMark(2)).find("M70") == std::string::npos);     // ErgaenzEnde.TXT is missing
}

TEST_CASE("the paths that were handed over stay as they are")
{
    TNcTest test;
    ChangeSettings([](auto& settings) { settings.CylinderDiameter = 40, settings.NcMindSwitch = 1; });
    const auto paths = SmallJob();
    for (int dialect : {0, 46, 55}) {
        WriteJob(dialect, paths);
        CHECK(Text(ReadVectorFile("Job.TMP")) == Text(paths));
    }
    CHECK(FindEntries("*.TMP").size() == 1);             // and no copies are left
}

TEST_CASE("a controller that a damaged parameter file names gets no program")
{
    TNcTest test;
    ChangeSettings([](auto& settings) { settings.StoredDialect = 32000; });
    WriteVectorFile("Job.TMP", SmallJob());
    Script::PressKeys("\x1B");                             // asked for another one
    ExportDinIsoToStoredFile("Job.TMP");
    CHECK(Script::Done());
    CHECK(FindEntries("*.TXT").empty());
}

TEST_CASE("a program that goes out without its page names the cylinder that it goes round")
{
    TNcTest test;
    ShowLeftMessages();                       // of others
    TVectorArray paths;
    AppendPath(paths, 1, {.FEt = 1, .Off = 5, .SnR = 1, .VXY = 1, .EVZ = 1, .Spd = 9000, .WSt = 1}, {Start(14, 10), P(50, 20)});
    WriteVectorFile("Job.TMP", paths);
    PutParam(OutputFolderBlock, TText<255>(DataFolder));
    Script::PressKeys("BILD\r");
    ExportDinIsoToStoredFile("Job.TMP");
    for (const float diameter : {0.0f, 50.0f}) {
        CAPTURE(diameter);
        ChangeSettings([&](auto& settings) { settings.CylinderDiameter = diameter; });
        ExportDinIsoToStoredFile("Job.TMP");
        CHECK((ReadWholeFile("BILD.TXT").find("Y20") == std::string::npos) == (diameter != 0));
        CHECK(ShowLeftMessages() == (diameter != 0));
    }
}

TEST_CASE("a program \"as last time\" takes the place of none that other work has written")
{
    TNcTest test;
    PutParam(OutputFolderBlock, TText<255>(DataFolder));
    const auto writes = [](const char* keys, const char* file) {
        WriteVectorFile("Job.TMP", SmallJob());
        for (const auto& old : FindEntries("*.TXT")) DeleteFileIfThere(old.name);
        Script::PressKeys(keys);
        Script::PressButton("Ja");                         // two tools
        ExportDinIsoToStoredFile("Job.TMP");
        CHECK(Script::Done());
        const auto written = FindEntries("*.TXT");
        return written.size() == 1 && written[0].name == file;
    };
    CHECK(writes("SIGN\r", "SIGN.TXT"));
    CHECK(writes("", "SIGN.TXT"));
    {
        const TWorkGoingOut tile("tile 1");
        CHECK(writes("PART1\r", "PART1.TXT"));
        CHECK(writes("", "PART1.TXT"));
    }
    CHECK(writes("SIGN2\r", "SIGN2.TXT"));
    SetCurrentDrawingName("Sign.SLD");        // its first name
    CHECK(writes("", "SIGN2.TXT"));
    SetCurrentDrawingName("Gate.SLD");        // "Save as"
    CHECK(writes("GATE\r", "GATE.TXT"));
    CHECK(writes("", "GATE.TXT"));
    ResetJobSettings();                       // another drawing
    CHECK(writes("OTHER\r", "OTHER.TXT"));
}
