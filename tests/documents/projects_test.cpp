#include "documents/projects.h"

#include <map>

#include "documents/drawing_file.h"
#include "platform/lzh.h"
#include "services/vector_arrays.h"
#include "store/object_properties.h"
#include "store/screen.h"
#include "store/text_store.h"
#include "store/vectors.h"
#include "support/limits.h"
#include "support/menus.h"
#include "vectorops/profiles/profile_tools.h"
#include "vectorops/profiles/project_profiles.h"

namespace {

std::map<std::string, std::string> ProjectFiles()
{
    std::map<std::string, std::string> files;
    for (const auto& file : FindEntries(ProjectFolder() + "*.*")) files[file.name] = ReadWholeFile(ProjectFolder() + file.name);
    return files;
}

struct TProjectTest : TEmptyDrawing {
    std::map<std::string, std::string> files;
    TProjectTest()
    {
        ForceFolders(ProjectFolder());
        WriteWholeFile(ProjectFolder() + std::string("Höhe.HRL"_t), std::string(70000, '\1'));
        WriteVectorFile(ProjectFolder() + "SPIE0001.LG1", TVectorArray{Start(0, 0), P(1, 2)});
        for (const char* name : {"A.PLI", "A.PLI.NEU", ".hidden"}) WriteWholeFile(ProjectFolder() + name, name);
        files = ProjectFiles();
        ResetTextStore();
        CurrentTextStoreHeader.note[0] = std::string(50, 'n');
        WriteTextStoreHeader(CurrentTextStoreHeader);
    }
};

}  // namespace

TEST_CASE_FIXTURE(TProjectTest, "a project is unpacked as it was packed, and nothing else stays in its folder")
{
    REQUIRE(WriteProjectFile("Job.PRO"));
    const auto bytes = ReadWholeFile("Job.PRO");
    CHECK(bytes.substr(0, 2) == std::string("\2\0", 2));
    CHECK(bytes.substr(78, 2) == "\r\n");
    CHECK(bytes.substr(80, 58) == std::string(50, 'n') + "\r\n\r\n\r\n  ");

    for (const char* name : {"Later.PLI", ".later"}) WriteWholeFile(ProjectFolder() + name, "x");
    DeleteFileIfThere(ProjectFolder() + "SPIE0001.LG1");
    REQUIRE(LoadProjectFile("Job.PRO"));
    CHECK((ProjectFiles() == files));

    WriteWholeFile("Old.PRO", std::string("\1\0", 2) + bytes.substr(280));       // without texts
    DeleteFolderFiles(ProjectFolder());
    REQUIRE(LoadProjectFile("Old.PRO"));
    CHECK((ProjectFiles() == files));
}

TEST_CASE_FIXTURE(TProjectTest, "a damaged or hostile project changes nothing")
{
    REQUIRE(WriteProjectFile("Job.PRO"));
    const auto whole = ReadWholeFile("Job.PRO");
    std::string hostile = whole.substr(0, 280) + PackForLzh({"..\\Voxa.PAR", "x"}) + std::string(LzhEnd);
    const struct { const char* what; std::string bytes; } cases[] = {
        {"empty", ""}, {"another kind", "\3" + whole.substr(1)}, {"cut in the head", whole.substr(0, 100)},
        {"cut in the archive", whole.substr(0, whole.size() - 1)},
        {"changed", std::string(whole).replace(whole.size() - 20, 1, "\x55")}, {"leads out of the folder", hostile},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        WriteWholeFile("Bad.PRO", c.bytes);
        Script::PressButton("OK");
        CHECK_FALSE(LoadProjectFile("Bad.PRO"));
        CHECK(Script::Done());
        CHECK((ProjectFiles() == files));
    }
    const TFullDisk full(1000);
    Script::PressButton("OK");
    CHECK_FALSE(LoadProjectFile("Job.PRO"));
    CHECK((ProjectFiles() == files));
}

TEST_CASE_FIXTURE(TProjectTest, "a project is closed when it is saved or the user doesn't want it")
{
    Script::PressKeys("\x1B");                             // neither
    CloseProjectPrompt();
    CHECK((ProjectFiles() == files));
    ChooseEntry(GetProgramText(100));                      // to be saved, but not in the end
    Script::PressKeys("\x1B");
    Script::PressKeys("\x1B");
    CloseProjectPrompt();
    CHECK((ProjectFiles() == files));
    Script::PressKey(Key::F1);                             // no answer
    ChooseEntry(GetProgramText(101));                      // to be discarded
    CloseProjectPrompt();
    CHECK(ProjectFiles().empty());

    WriteWholeFile("RELAR0.TMR", std::string(200, '\1'));  // no project, no question: nothing may go
    CloseProjectPrompt();
    CHECK(FileByteSize("RELAR0.TMR") == 200);
}

TEST_CASE_FIXTURE(TProjectTest, "another drawing takes the place of the project's only if the user wants")
{
    const auto drawing = ProjectFolder() + "_Project.SLD";
    WriteWholeFile(drawing, "of the project");
    WriteVectorFile("Layer0.TMP", TVectorArray{Start(1, 1), P(2, 2)});
    CountAllLayers();
    SetCurrentDrawingName("Other.SLD");
    Script::PressKeys("\x1B");                             // neither saved nor discarded
    CloseProjectPrompt();
    Script::PressKeys("Job\r");
    Script::PressButton("Nein");
    CHECK_FALSE(SaveProject());
    CHECK(ReadWholeFile(drawing) == "of the project");
    CHECK(CurrentDrawingName() == "Other.SLD");
    Script::PressKeys("Job\r");
    Script::PressButton("Ja");
    CHECK(SaveProject());
    CHECK(CurrentDrawingName() == drawing);
    Script::PressKeys("Again\r");                          // now it is the project's
    CHECK(SaveProject());
    CHECK(Script::Done());
}

TEST_CASE_FIXTURE(TProjectTest, "names of project files stay short and are found again")
{
    const auto inside = ProjectFolder() + "SPIE0001.LG1";
    const struct { std::string name, resolved, relative; } cases[] = {
        {"SPIE0001.LG1", inside, "SPIE0001.LG1"},
        {inside, inside, "SPIE0001.LG1"},
        {"\\elsewhere\\SPIE0001.LG1", inside, "\\elsewhere\\SPIE0001.LG1"},      // the project has a copy
        {"\\elsewhere\\Gone.PLI", "", "\\elsewhere\\Gone.PLI"},
        {"Later.PLI", ProjectFolder() + "Later.PLI", "Later.PLI"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.name);
        CHECK(ResolveProjectFile(c.name) == c.resolved);
        CHECK(ProjectRelativeName(c.name) == c.relative);
    }
    CHECK(ProjectRelativeName("") == ".PLI");
    CHECK(NextFreeProjectName("", ProfileMirror) == ProjectFolder() + "SPIE0001.PLI");
    WriteWholeFile(ProjectFolder() + "SPIE0001.PLI", "x");
    CHECK(NextFreeProjectName("#Rad001.000", ProfileMirror) == ProjectFolder() + "SPIE0002.PLI");
    CHECK(NextFreeProjectName("Mine.PLI", ProfileMirror) == "Mine.PLI");

    WriteObjectProperties(1, "LINIE  \"LINE0001.PLI\" 0");   // its file is missing: another one would take its place
    CHECK(NextFreeProjectName("", ProfileLine) == ProjectFolder() + "LINE0002.PLI");
    KeepProjectNumbers();                                  // other drawings may count on the one that goes
    DeleteFolderFiles(ProjectFolder());
    CHECK(NextFreeProjectName("", ProfileMirror) == ProjectFolder() + "SPIE0002.PLI");
}

TEST_CASE_FIXTURE(TProjectTest, "a profile keeps the values it was made with, and a drawn one isn't overwritten")
{
    Script::PressKeys("2.5\r0.5\r4\r60\r-20\r");
    Script::PressKey(Key::F1);
    const auto made = ChooseProjectFileByType("", {}, ProfileMirror);
    CHECK(made == ProjectFolder() + "SPIE0001.PLI");
    const auto profile = ReadVectors(made).value();
    REQUIRE(profile.size() == 4 + 42);
    CHECK(Text({profile.begin(), profile.begin() + 6}) == "135(7 1) 136(2.5 4) 137(0.5 60) 139(-20 0) 11(0 0) 10(0 0.5)");
    CHECK(Text({profile.back()}) == "10(4 2.5)");

    const auto drawn = ProjectFolder() + "Mine.PLI";
    CopyVectorFile(ProjectFolder() + "SPIE0001.LG1", drawn, CopyAnew);
    Script::PressKey(Key::F1);                             // as it is
    CHECK(ChooseProjectFileByType(drawn, {}, ProfileMirror) == drawn);
    Script::PressKeys("9\r");
    Script::PressKey(Key::F1);
    CHECK(ChooseProjectFileByType(drawn, {}, ProfileMirror) == ProjectFolder() + "SPIE0002.PLI");
    CHECK(Text({ReadVectors(ProjectFolder() + "SPIE0002.PLI")->at(1)}) == "136(9 1)");
    CHECK(ReadVectors(drawn)->size() == 2);
}

TEST_CASE_FIXTURE(TProjectTest, "a profile that holds nothing isn't chosen, or the last one would come in its place")
{
    WriteWholeFile(ProjectFolder() + "Empty.PLI", "");
    WriteVectorFile("VekAR2.TMP", TVectorArray{Start(0, 0), P(10, 5)});
    Script::PressKeys("Empty\r");
    CHECK(ChooseProjectProfile("VekAR2.TMP") == "");
}

TEST_CASE_FIXTURE(TProjectTest, "in a copy of the program's folder the drawing is that of the copy's project")
{
    const auto original = DataFolder + "Original\\PROJECT\\", here = ProjectFolder() + "Job.SLD";
    ForceFolders(original);
    for (const auto& file : {original + "Job.SLD", here}) WriteWholeFile(file, "drawing");
    SetCurrentDrawingName(original + "Job.SLD");
    FollowMovedProject();
    CHECK(CurrentDrawingName() == here);

    WriteWholeFile(original + "Job.SLD", "another one");
    SetCurrentDrawingName(original + "Job.SLD");
    FollowMovedProject();
    CHECK(CurrentDrawingName() == "");        // "Save" asks
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a drawing beside the project has a question of its own, and a folder that isn't emptied")
{
    ForceFolders(ProjectFolder());
    PutParam(DrawingFolderBlock, TText<255>(DataFolder));
    const auto draw = [](float x) {
        WriteVectorFile("Layer0.TMP", TVectorArray{Start(x, 1), P(2, 2)});
        CountAllLayers();
    };
    draw(1);
    REQUIRE(WriteSldFile(ProjectFolder() + "_Project.SLD"));
    REQUIRE(WriteProjectFile("Job.PRO"));
    REQUIRE(LoadProjectFile("Job.PRO"));
    CHECK(CurrentDrawingName() == ProjectFolder() + "_Project.SLD");
    CHECK(GetParam(DrawingFolderBlock) == DataFolder);
    Script::PressKeys("Own\r");
    CHECK(SaveDrawing(true));
    CHECK(CurrentDrawingName() == DataFolder + "Own.SLD");

    for (const bool withProject : {true, false}) {
        CAPTURE(withProject);
        if (!withProject) DeleteFolderFiles(ProjectFolder());
        SetCurrentDrawingName("");
        draw(5);
        std::vector<std::string> asked;
        Script::LeaveAllBoxes(asked);         // with "no"
        CloseProjectPrompt();
        CHECK(asked.size() == (withProject ? 2 : 1));      // the second box is the project's, and stops it
        CHECK(asked.at(0).starts_with(GetProgramText(738)));
        CHECK((FileByteSize("Layer0.TMP") > 0) == withProject);
    }
}
