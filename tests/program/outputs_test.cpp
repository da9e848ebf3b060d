// Whoever accepts what is proposed gets the part as it was drawn, by every way out, and the next drawing begins afresh.
#include "documents/drawing_file.h"
#include "formats/eps/eps_import.h"
#include "formats/import_export.h"
#include "machining/inspection.h"
#include "paths/milling_params.h"
#include "program/user.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/layer_choice.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "ui/work_area.h"

namespace {

constexpr int DinIso = 7, ToFile = 3198, ExportGraphics = 3199, SameFormat = 3196, SeveralFormats = 3186;

struct TNewcomer : TProgramUser {
    TNewcomer()
    {
        PutParam(OutputFolderBlock, TText<255>(DataFolder));
        auto milling = GetParam(MillingBlock);
        milling.ClearingMethod = ClearingNone;
        PutParam(MillingBlock, milling);
    }
    void millSquare(float depth = 2) const
    {
        waitForButtons();
        Script::Call([=] {
            StoreToolRecord(0, {.FEt = depth, .FrS = 1.5f, .SnR = 1.5f, .WSt = 1});    // a new drawing begins without tools
            WriteVectorFile("Layer0.TMP", TVectorArray{Start(20, 20), P(80, 20), P(80, 80), P(20, 80), P(20, 20)});
            CountAllLayers();
        });
        choose(797);
        Script::PressKey(Key::F1);
        waitForButtons();
    }
    void putOut(int command, std::string name) const       // with Enter at the question, which comes once for the same job
    {
        Script::MoveMouse(555, 31);            // menus open where the command was chosen
        choose(command);
        if (command == ToFile) Script::PressKey(Key::F1), waitForButtons();
        if (command != SameFormat) pick(DinIso);
        if (command == ToFile) Script::PressKeys("\r"), waitForButtons();
        if (command != SameFormat) Script::PressKey(Key::F1), waitForButtons();
        Script::PressKeys(name + "\r");
        waitForButtons();
        if (command == SeveralFormats) Script::PressKeys("\x1B"), waitForButtons();
    }
};

double NearestCut(const std::string& name)     // to the square; 0 when there is none
{
    double nearest = 1e9;
    const Inspection::TLine sides[] = {{{20, 20}, {80, 20}}, {{80, 20}, {80, 80}}, {{80, 80}, {20, 80}}, {{20, 80}, {20, 20}}};
    const auto cuts = Inspection::CutsOfProgram(ReadWholeFile(name + ".TXT"));
    for (const auto& [tool, lines] : cuts)
        for (const auto& line : lines)
            for (const auto& side : sides) nearest = std::min(nearest, Inspection::Apart(line, side));
    return cuts.empty() ? 0 : nearest;
}

}  // namespace

TEST_CASE_FIXTURE(TNewcomer, "a part keeps its size by every way out, also when its path's layer was switched off for the job before")
{
    millSquare();
    putOut(ToFile, "a"), putOut(SameFormat, "b"), putOut(SeveralFormats, "c");
    waitForButtons();
    Script::Call([] {                          // an engraving alone went out, and a plate came with a solid
        auto layers = GetParam(OutputLayersBlock);
        layers[16] = 0;
        PutParam(OutputLayersBlock, layers);
        PlateExtents = {{0, -1, -1}, {0, 99, 99}};
    });
    choose(38);
    Script::Click(578, 584);                   // "Nein": nothing is saved
    waitForButtons();
    Script::PressKey(Key::F1);                 // the plate
    waitForButtons();
    millSquare(3);                             // nobody asks again whether its lines go out with their path
    putOut(SameFormat, "d");
    run();
    CHECK(+PlateExtents.min.x == 0);
    CHECK(+PlateExtents.max.y == 100);
    for (const std::string name : {"a", "b", "c", "d"}) {
        CAPTURE(name);
        CHECK(NearestCut(name) > 1.48);
        CHECK(NearestCut(name) < 1.51);
    }
}

TEST_CASE_FIXTURE(TNewcomer, "whoever goes on with a job isn't asked once more for its next format")
{
    constexpr int pathsAlone = 6422;
    millSquare();
    Script::Call([] { PlateExtents = {{0, 0, 0}, {0, 50, 50}}; });
    Script::MoveMouse(555, 31);
    choose(SeveralFormats);
    for (const char* name : {"a\r", "b\r"}) {
        pick(DinIso);
        if (*name == 'a') ChooseEntry(GetProgramText(pathsAlone)), waitForButtons();
        Script::PressKey(Key::F1);
        waitForButtons();
        Script::PressKeys(name);
        waitForButtons();
    }
    Script::PressKeys("\x1B");
    run();
    CHECK(NearestCut("a") > 1.48);
    CHECK(ReadWholeFile("a.TXT") == ReadWholeFile("b.TXT"));
}

TEST_CASE_FIXTURE(TNewcomer, "a program for a machine is a job, also where drawings are exported")
{
    constexpr int iselAdi = 8, nextPage = 5361, outputAids = 4260, smooth = 4259;
    millSquare();
    for (const char* name : {"a\r", "b\r"}) {
        Script::MoveMouse(555, 31);
        choose(ExportGraphics);
        Script::PressKey(Key::F1);
        waitForButtons();
        for (const int entry : {nextPage, outputAids, smooth})
            if (*name == 'b') ChooseEntry(GetProgramText(entry)), waitForButtons();
        if (*name == 'b') Script::PressKeys("1\r"), waitForButtons();
        pick(iselAdi);
        Script::PressKeys("\r");               // paths alone
        waitForButtons();
        Script::PressKeys(name);
        waitForButtons();
    }
    run();
    const auto program = ReadWholeFile("a.OUT");
    CHECK(program.find("1990,1850") != program.npos);      // beside the line, which lies at 20
    CHECK(program.find("2000,2000") == program.npos);
    const auto smoothed = ReadWholeFile("b.OUT");          // its round corners have fewer points
    CHECK(smoothed.size() < program.size());
    CHECK(smoothed.size() > 0);
}

TEST_CASE_FIXTURE(TNewcomer, "a plotter needs no tool")
{
    WriteVectorFile("Layer0.TMP", TVectorArray{Start(20, 20), P(80, 20), P(80, 80), P(20, 80), P(20, 20)});
    CountAllLayers();
    choose(ToFile);
    Script::PressKey(Key::F1);
    waitForButtons();
    ChooseEntry("HP-GL");
    Script::PressKey(Key::F1);
    waitForButtons();
    Script::PressKeys("a\r");
    run();
    CHECK(!FindEntries("A.*").empty());
}

TEST_CASE_FIXTURE(TNewcomer, "a laser burns the lines, and not the way of a cutter beside them")
{
    constexpr int kineticLaser = 3184;
    millSquare();
    choose(kineticLaser);
    Script::PressKeys("a\r");
    run();
    const auto program = ReadWholeFile("a.DIN");
    CHECK(program.find("X20") != program.npos);
    CHECK(program.find("X18.5") == program.npos);
}

TEST_CASE_FIXTURE(TNewcomer, "who gets the drawing gets no cutter paths with it")
{
    millSquare();
    choose(ExportGraphics);
    Script::PressKey(Key::F1);
    waitForButtons();
    ChooseEntry("EPS:");
    Script::PressKey(Key::F1);
    waitForButtons();
    Script::PressKeys("plate\r");
    waitForButtons();
    run();
    const auto box = VectorArrayExtents(ReadIllustratorEps(ReadWholeFile("plate.EPS"), 8, 0).records);
    CHECK(box.max.x - box.min.x == doctest::Approx(60));
    CHECK(GetParam(OutputLayersBlock)[16] == IsMilled);    // another drawing may have something else there
    CHECK(StoredExportFormat() == 3107);       // the machine wants no EPS
}

TEST_CASE_FIXTURE(TNewcomer, "a drawing that goes out comes back whole, with its paths and what they were made from")
{
    for (const int command : {ToFile, ExportGraphics}) {
        millSquare();
        choose(command);
        Script::PressKey(Key::F1);
        waitForButtons();
        ChooseEntry("SLD:");
        Script::PressKeys(std::to_string(command) + "\r");
        Script::PressButton("OK");             // no note
        waitForButtons();
    }
    run();
    for (const int command : {ToFile, ExportGraphics}) {
        REQUIRE(ReadSldFile(std::to_string(command) + ".SLD", false));
        CHECK(LayerRecordCounts[0] == 5);
        CHECK(LayerRecordCounts[16] > 5);
    }
}
