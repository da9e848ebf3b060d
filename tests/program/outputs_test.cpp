// Whoever accepts what is proposed gets the part as it was drawn, by every way out, and the next drawing begins afresh.
#include "documents/drawing_file.h"
#include "machining/inspection.h"
#include "program/user.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/export_settings.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "tools/milling_params.h"
#include "ui/widgets/choice_box.h"
#include "ui/work_area.h"

namespace {

constexpr int DinIso = 7;

struct TNewcomer : TProgramUser {
    TNewcomer()
    {
        PutParam(OutputFolderBlock, TText<255>(DataFolder));
        auto milling = GetParam(MillingBlock);
        milling.ClearingMethod = ClearingNone;
        PutParam(MillingBlock, milling);
    }
    void millSquare() const
    {
        waitForButtons();
        Script::Call([] {
            StoreToolRecord(0, {.FEt = 2, .FrS = 1.5f, .SnR = 1.5f, .WSt = 1});        // a new drawing begins without tools
            WriteVectorFile("Layer0.TMP", Rectangle(20, 20, 80, 80));
            CountAllLayers();
        });
        choose(MillContour);
        Script::PressKey(Key::F1);
        waitForButtons();
    }
    void putOut(int command, std::string name) const       // with Enter at the question
    {
        Script::MoveMouse(555, 31);            // menus open where the command was chosen
        choose(command);
        if (command == Output) Script::PressKey(Key::F1), waitForButtons();
        Script::PressKeys("\r");
        if (command != OutputAgain) pick(DinIso), Script::PressKey(Key::F1), waitForButtons();
        Script::PressKeys(name + "\r");
        waitForButtons();
        if (command == OutputToSeveral) Script::PressKeys("\x1B"), waitForButtons();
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
    putOut(Output, "a"), putOut(OutputAgain, "b"), putOut(OutputToSeveral, "c");
    waitForButtons();
    Script::Call([] {                          // an engraving alone went out, and a plate came with a solid
        auto layers = GetParam(OutputLayersBlock);
        layers[16] = 0;
        PutParam(OutputLayersBlock, layers);
        PlateExtents = {{0, -1, -1}, {0, 99, 99}};
    });
    choose(NewDrawing);
    ChooseEntry(GetProgramText(101));          // nothing is saved
    waitForButtons();
    Script::PressKey(Key::F1);                 // the plate
    waitForButtons();
    millSquare();
    putOut(OutputAgain, "d");
    run();
    CHECK(+PlateExtents.min.x == 0);
    CHECK(+PlateExtents.max.y == 100);
    for (const std::string name : {"a", "b", "c", "d"}) {
        CAPTURE(name);
        CHECK(NearestCut(name) > 1.48);
        CHECK(NearestCut(name) < 1.51);
    }
}

TEST_CASE_FIXTURE(TNewcomer, "a carved name goes out the same after its drawing was opened again, and its path is known to be old when it changes")
{
    constexpr int otherContours = 6761, constructionLines = 5;
    const auto write = [](const char* name) {
        auto line = DefaultTextLine();
        line.text = name, line.font = "LatoB.HZE", line.x = 50, line.y = 40, line.height = 15;
        WriteTextLine(1, line);
    };
    CopyFileBytes(ProgramFolder + "LatoB.HZE", "LatoB.HZE");
    waitForButtons();
    Script::Call([=] {
        const TToolRecord pointed{.FEt = 2, .FrS = 0.05f, .FWi = 45, .SnR = 3, .WSt = 1};
        for (const int row : {0, constructionLines}) StoreToolRecord(row, pointed);
        write("Huber");
        WriteVectorFile(LayerFileName(constructionLines), TVectorArray{Start(10, 10), P(90, 10), P(90, 90)});
        CountAllLayers();
        PutParam(MillingBlock, TContourMillingParams{.CorrectionMethod = Correction2DAnd3D, .MachiningSide = SideRecessed, .ClearingMethod = ClearingNone});
    });
    choose(MillContour);
    Script::PressKey(Key::F1);
    waitForButtons();
    Script::Call([] {
        auto layers = GetParam(OutputLayersBlock);
        layers[constructionLines] = 0;
        PutParam(OutputLayersBlock, layers);
        SetCurrentDrawingName("Sign.SLD");
    });
    choose(OutputAgain), Script::PressKeys("made\r");
    waitForButtons();
    Script::Call([] { REQUIRE((WriteSldFile("Sign.SLD") && LoadDrawingFile("Sign.SLD"))); });
    choose(OutputAgain), Script::PressKeys("opened\r");
    waitForButtons();
    Script::Call([=] { LastQuestion.clear(), write("Maier"); });
    choose(OutputAgain), Script::PressKeys("\r");
    run();
    CHECK(ReadWholeFile("made.TXT").size() > 1000);
    CHECK(ReadWholeFile("opened.TXT") == ReadWholeFile("made.TXT"));
    CHECK(LastQuestion.find("Layer 16: " + GetProgramText(otherContours)) != std::string::npos);
}
