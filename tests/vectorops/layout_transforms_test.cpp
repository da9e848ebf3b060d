#include "vectorops/layout_transforms.h"

#include "store/file_contents.h"
#include "store/object_properties.h"
#include "store/path_header.h"
#include "store/text_store.h"
#include "store/view_marks.h"
#include "vectorops/plate.h"
#include "vectorops/plate_dialog.h"
#include "vectorops/selection.h"

namespace {

struct TLayout : TSelectedDrawing {
    TLayout()
    {
        ClearSelection();
        ResetTextStore();
        LayoutAllLayers = true;
        Fill();
    }
    static void Fill()
    {
        WriteVectorFile("Layer0.TMP", TVectorArray{Start(10, 10, -1003), P(30, 10), P(30, 20), P(10, 10)});
        WriteVectorFile("Layer2.TMP", TVectorArray{Start(20, 0), Line(20, 0, -1), Line(20, 40, -2)});
        CountAllLayers();
    }
    // An entry of the layout menu, which stays open until Esc.
    static void ChooseFunction(int entry) { Choose(entry); }
    static std::string Plate() { return Text({{0, PlateExtents.min.x, PlateExtents.min.y, 0}, {0, PlateExtents.max.x, PlateExtents.max.y, 0}}); }
};

}  // namespace

TEST_CASE_FIXTURE(TLayout, "the functions of the layout menu change all layers or the current one")
{
    const std::string layer0 = Layer(0), layer2 = Layer(2);
    const struct { std::string name; int entry; const char* keys; std::string after0, after2; } cases[] = {
        {"mirror about the plate", 2, "\r\r", "11(290 10 -1003) 10(270 20) 10(270 10) 10(290 10)", "11(280 40) 12(280 40 -2) 12(280 0 -1)"},
        {"scale to width", 3, "10 0\r30 0\r40\r", "11(10 20 -1003) 10(50 20) 10(50 40) 10(10 20)", "11(30 0) 12(30 0 -1) 12(30 80 -2)"},
        {"scale", 5, "200\r", "11(20 20 -1003) 10(60 20) 10(60 40) 10(20 20)", "11(40 0) 12(40 0 -2) 12(40 80 -4)"},
        {"stretch to height", 7, "0 0\r0 40\r20\r", "11(10 5 -1003) 10(30 5) 10(30 10) 10(10 5)", "11(20 0) 12(20 0 -1) 12(20 20 -2)"},
        {"stretch", 8, "50\r", "11(10 10 -1003) 10(20 10) 10(20 20) 10(10 10)", "11(15 0) 12(15 0 -1) 12(15 40 -2)"},
        {"distort", 9, "2\r1\r3\r", "11(20 10 -1003) 10(60 10) 10(60 20) 10(20 10)", "11(40 0) 12(40 0 -3) 12(40 40 -6)"},
        {"move by", 10, "5\r-5\r", "11(15 5 -1003) 10(35 5) 10(35 15) 10(15 5)", "11(25 -5) 12(25 -5 -1) 12(25 35 -2)"},
        {"move to", 11, "0\r0\r", "11(0 10 -1003) 10(20 10) 10(20 20) 10(0 10)", "11(10 0) 12(10 0 -1) 12(10 40 -2)"},
        {"turn", 14, "180\r", "11(290 190 -1003) 10(270 190) 10(270 180) 10(290 190)", "11(280 200) 12(280 200 -1) 12(280 160 -2)"},
        {"lay an upright line level", 15, "20 0\r20 40\r", "11(10 30 -1003) 10(10 10) 10(20 10) 10(10 30)", "11(0 20) 12(0 20 -1) 12(40 20 -2)"},
        {"refuse 0 percent", 8, "0\r\n", layer0, layer2},
    };
    for (const auto& c : cases) {
        CAPTURE(c.name);
        ChooseFunction(c.entry);
        Script::PressKeys(std::string(c.keys).substr(0, std::string(c.keys).find('\n')));
        if (std::string(c.keys).ends_with('\n')) Script::PressButton("OK");
        Script::PressKeys("\x1B");
        RunLayoutFunctionsDialog();
        CHECK(Layer(0) == c.after0);
        CHECK(Layer(2) == c.after2);
        if (c.after0 != layer0) RestoreUndoSnapshot(false);
        CHECK(Layer(0) + Layer(2) == layer0 + layer2);
        Fill();
    }

    LayoutAllLayers = false;
    ChooseFunction(10);
    Script::PressKeys("5\r0\r\x1B");
    RunLayoutFunctionsDialog();
    CHECK(Layer(0) != layer0);
    CHECK(Layer(2) == layer2);
}

TEST_CASE_FIXTURE(TLayout, "the tool paths of other layers are scaled only when the user agrees, as their cutter stays")
{
    TVectorArray path;
    StartPathHeader(path, 5, {.FEt = 1, .FrS = 1, .SnR = 1, .WSt = 1}, 50);
    path.insert(path.end(), {Start(0, 0), P(10, 0)});
    FinishPathHeader(path, 0);
    WriteVectorFile("Layer5.TMP", path);
    CountAllLayers();
    ProtectPathsOption = true;
    const auto before = Layer(0);
    for (const bool agrees : {false, true}) {
        Script::PressButton(agrees ? "Ja" : "Nein");
        if (agrees) Script::PressKeys("200\r");
        ScaleLayoutByPercent();
        CHECK(Script::Done());
        CHECK((Layer(0) != before) == agrees);
    }
}

TEST_CASE_FIXTURE(TLayout, "the user hears that holes don't grow along")
{
    WriteObjectProperties(3, PropertyLine(FindPropertyKind(ObjectDrilling)->code, "4"));
    Script::PressKeys("50\r");
    Script::PressButton("OK");
    ScaleLayoutByPercent();
    CHECK(Script::Done());
}

TEST_CASE_FIXTURE(TLayout, "scaled tabs and passes stay as deep as what is cut around them")
{
    const struct { TVectorArray drawn; const char* scaled; } cases[] = {
        {{Start(0, 0), P(9, 0), P(9, 9), P(0, 5), Line(0, 5, 2), Line(0, 0, 2)}, "11(0 0) 10(18 0) 10(18 18) 10(0 10) 12(0 10 2) 12(0 0 2)"},
        {{Start(0, 0), Line(9, 0, 1), Start(0, 0), Line(9, 0, 2)}, "11(0 0) 12(18 0 1) 11(0 0) 12(18 0 2)"},
        {{Start(0, 0), Line(9, 0, 1), Line(9, 5, 2)}, "11(0 0) 12(18 0 2) 12(18 10 4)"},
    };
    for (const auto& c : cases) {
        WriteVectorFile("Layer0.TMP", c.drawn);
        CountAllLayers();
        if (&c == cases) Script::PressButton("Ja");         // the tab is scaled, too
        Script::PressKeys("200\r");
        ScaleLayoutByPercent();
        CHECK(Script::Done());
        CHECK(Layer(0) == c.scaled);
    }
}

TEST_CASE_FIXTURE(TLayout, "the origin is a point of the plate")
{
    const struct { TExtentsRecord plate; int code; } cases[] = {
        {{{0, 0, 0}, {5, 300, 200}}, 76}, {{{0, -50, 0}, {5, 50, 30}}, 90}, {{{0, -300, -100}, {5, 0, 100}}, 146}, {{{0, 10, 0}, {5, 50, 30}}, 0},
    };
    for (const auto& c : cases) {
        PlateExtents = c.plate;
        CHECK(PlateOriginCode() == c.code);
    }
}

TEST_CASE_FIXTURE(TLayout, "the plate dialog sets the plate and lays the drawing on it")
{
    const auto before = Plate();
    const auto cell = [](int column, int row) { Script::Click(342 + column * 56, 48 + 176 + row * 30); };
    const auto button = [](int number) { Script::Click(400, 48 + 46 + number * 28); };
    SUBCASE("by size and origin")
    {
        Script::PressKeys("100\r50\r");
        cell(1, 1);
        Script::PressKey(Key::F1);
        RunPlateDialog();
        CHECK(Plate() == "0(-50 -25) 0(50 25)");
        RestoreUndoSnapshot(false);
        CHECK(Plate() == before);
    }
    SUBCASE("cancelled")
    {
        Script::PressKeys("100\r50\r\x1B");
        RunPlateDialog();
        CHECK(Plate() == before);
    }
    SUBCASE("without a width")
    {
        Script::PressKeys("0\r");
        Script::PressKey(Key::F1);
        Script::PressButton("OK");
        RunPlateDialog();
        CHECK(Plate() == before);
    }
    SUBCASE("fitted to the drawing")
    {
        button(0);
        RunPlateDialog();
        CHECK(Plate() == "0(10 0) 0(30 40)");
    }
    SUBCASE("drawing centred")
    {
        button(1);
        RunPlateDialog();
        CHECK(Layer(2) == "11(150 80) 12(150 80 -1) 12(150 120 -2)");
    }
    SUBCASE("origin to the middle, which is that of all layers and guide lines")
    {
        LayoutAllLayers = false;
        TGuideLines guides;
        guides.x[0] = 20, guides.y[0] = 40;
        PutParam(GuideLinesBlock, guides);
        const auto guideLines = [] {
            const auto now = GetParam(GuideLinesBlock);
            return Text({{0, now.x[0], now.y[0]}, {0, now.x[1], now.y[1]}});
        };
        button(2);
        RunPlateDialog();
        CHECK(Plate() == "0(-150 -100) 0(150 100)");
        CHECK(Layer(2) == "11(-130 -100) 12(-130 -100 -1) 12(-130 -60 -2)");
        CHECK(guideLines() == "0(-130 -60) 0(-10000 -10000)");
        guides = GetParam(GuideLinesBlock);
        guides.x[0] = 30, guides.x[1] = 50, guides.y[0] = NoGuideLine;      // meanwhile one is moved, one is new, and one is gone
        PutParam(GuideLinesBlock, guides);
        for (int turn = 0; turn < 2; turn++) {
            RestoreUndoSnapshot(false);
            CHECK(Plate() == before);
            CHECK(Layer(2) == "11(20 0) 12(20 0 -1) 12(20 40 -2)");
            CHECK(guideLines() == "0(180 -10000) 0(200 -10000)");
            RestoreUndoSnapshot(true);
            CHECK(guideLines() == "0(30 -10000) 0(50 -10000)");
        }
    }
    SUBCASE("drawing placed and turned")
    {
        button(3);
        for (int i = 0; i < 3; i++) Script::PressKey(Key::F3);
        Script::PressKeys("100 100\r");
        RunPlateDialog();
        CHECK(Layer(2) == "11(130 120) 12(130 120 -1) 12(90 120 -2)");
    }
}
