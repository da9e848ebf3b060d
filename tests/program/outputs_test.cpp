// Whoever accepts what is proposed gets the part as it was drawn, by every way out, and the next drawing begins afresh.
#include "machining/inspection.h"
#include "paths/milling_params.h"
#include "program/user.h"
#include "services/vector_arrays.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "ui/work_area.h"

namespace {

constexpr int DinIso = 7, ToFile = 3198, SameFormat = 3196, SeveralFormats = 3186;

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
            WriteVectorFile("Layer0.TMP", TVectorArray{Start(20, 20), P(80, 20), P(80, 80), P(20, 80), P(20, 20)});
            CountAllLayers();
        });
        choose(797);
        Script::PressKey(Key::F1);
        waitForButtons();
    }
    void putOut(int command, std::string name) const       // with Enter at the question
    {
        Script::MoveMouse(555, 31);            // menus open where the command was chosen
        choose(command);
        if (command == ToFile) Script::PressKey(Key::F1), waitForButtons();
        Script::PressKeys("\r");
        if (command != SameFormat) pick(DinIso), Script::PressKey(Key::F1), waitForButtons();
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
    millSquare();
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
