#include "tools/tool_list.h"

#include <algorithm>
#include <doctest/doctest.h>
#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "shell/parameter_defaults.h"
#include "store/layer_files.h"
#include "store/tool_table.h"
#include "tools/tool_choice.h"
#include "tools/tool_dialog.h"
#include "ui/screen.h"

namespace {

struct TToolList {                            // nobody has typed a tool yet
    TToolList()
    {
        StartScreen();
        SetAllParamDefaults();
    }
};

}  // namespace

TEST_CASE_FIXTURE(TToolList, "common cutters are offered until the user has begun with a tool of his own")
{
    StoreToolRecord(2, {.FrText = "Engraving"});               // a layer's name
    EnsureReliefStartTool(ToolCount - 1);
    CHECK(OfferedTools()->front().WSt == 1);
    CHECK((*OfferedTools())[2].FrText == "Engraving");
    StoreToolRecord(0, {.FrText = "My 3 mm", .FEt = 1, .FrS = 1.5f});          // its station is still missing
    CHECK(+OfferedTools()->front().FrS == 1.5f);
    CHECK((*OfferedTools())[1].WSt == 0);
}

TEST_CASE_FIXTURE(TToolList, "a cutter taken from those that are offered isn't followed by one for each other layer that holds something")
{
    CurrentLayer = 0;
    WriteVectorFile(LayerFileName(1), TVectorArray{{KindContour, 0, 0, 0}, {KindPoint, 9, 9, 0}});
    CountAllLayers();
    Script::PressKey(Key::F1);
    int chosen = 0;
    CHECK(SelectToolFromLibrary(chosen, ToolCount - 1, ToolPagePlain));
    CHECK(ReadToolRecord(0).WSt == 1);
    CHECK(ReadToolRecord(1).WSt == 0);
    CHECK(ReadToolRecord(2).WSt == 3);
    CHECK(std::ranges::any_of(GetParam(ToolTableBlock), [](const auto& tool) { return tool.WSt == 2; }));      // but it is there to be chosen
    CHECK(Script::Done());
}

TEST_CASE_FIXTURE(TToolList, "the thickness of the plate goes to all common cutters; whoever types cutters has these alone, with the depths that he typed")
{
    const auto enter = [](auto change) {                   // as in the tool list
        auto tools = OfferedTools();
        change(*tools);
        StoreOfferedTools(*tools, 0, 0);
    };
    const auto depth = [](int row) { return +ReadToolRecord(row).FEt; };
    const float usual = OfferedTools()->front().FEt;
    for (const float thickness : {usual + 1, usual + 2}) {
        enter([=](TToolTable& tools) { tools[1].FEt = thickness; });
        CHECK(depth(0) == thickness);
        CHECK(depth(2) == thickness);
    }
    DefaultToolTable();
    enter([=](TToolTable& tools) {
        tools[0].FrS = tools[0].SnR = 1.9f, tools[0].FEt = usual;
        tools[1] = tools[0], tools[1].WSt = 2, tools[1].FEt = usual + 2;
    });
    CHECK(depth(0) == usual);
    CHECK(depth(1) == usual + 2);
    CHECK(ReadToolRecord(2).WSt == 0);
}

TEST_CASE_FIXTURE(TToolList, "a new drawing begins with the tools that were entered in the last one, but for depths of its job")
{
    constexpr TToolRecord engraver{.FrText = "Engraver", .FEt = 0.3f, .FrS = 0.1f, .FWi = 20, .VXY = 1, .EVZ = 1, .WSt = 1};
    TToolRecord endMill{.FrText = "End mill", .FEt = 3, .FrS = 1.5f, .SnR = 1.5f, .VXY = 1, .EVZ = 1, .WSt = 2};
    const auto enter = [](int row, const TToolRecord& tool, TToolEntry entry = EnteredInList) {
        auto tools = OfferedTools();
        (*tools)[row] = tool;
        StoreOfferedTools(*tools, row, 0, entry);
    };
    const auto beginNext = [] {
        BeginToolList();
        std::string list;
        for (const int row : TypedTools(GetParam(ToolTableBlock))) {
            const auto tool = ReadToolRecord(row);
            list += std::to_string(row) + ": T" + std::to_string(tool.WSt) + ' ' + tool.FrText.str() + ' ' + RealToText(0, 1, tool.FEt) + ", ";
        }
        return list;
    };
    LoadStartToolLibrary();
    CHECK(beginNext() == "");
    CHECK(ReadToolRecord(0).WSt == 0);         // common ones alone are offered again
    enter(0, engraver);
    CHECK(beginNext() == "0: T1 Engraver 0.3, ");
    const auto common = ReadToolRecord(ToolToCutOut(GetParam(ToolTableBlock), 0));          // as there is no other
    CHECK(+common.FWi == 0);
    CHECK(common.WSt > 1);                     // the machine would take the engraver

    enter(1, endMill);
    endMill.WSt = 4;
    enter(1, endMill);
    CHECK(beginNext() == "0: T1 Engraver 0.3, 1: T4 End mill 3.0, ");
    enter(0, endMill), enter(1, engraver);     // swapped
    CHECK(beginNext() == "0: T4 End mill 3.0, 1: T1 Engraver 0.3, ");
    enter(1, {});
    CHECK(beginNext() == "0: T4 End mill 3.0, ");

    auto ofJob = endMill;
    ofJob.FEt = 0.5f;
    enter(0, ofJob, EnteredForJob), enter(5, ofJob, EnteredForJob);        // for another layer, too
    ofJob.VXY = 2;
    enter(0, ofJob);
    CHECK(beginNext() == "0: T4 End mill 3.0, ");
    CHECK(+ReadToolRecord(0).VXY == 2);
    auto forPockets = endMill;
    forPockets.FrText = "Pocket", forPockets.FEt = 1;
    enter(2, forPockets);
    CHECK(beginNext() == "0: T4 End mill 3.0, 2: T4 Pocket 1.0, ");

    enter(2, engraver);
    const auto tools = OfferedTools();
    std::swap((*tools)[0], (*tools)[2]);       // as they do where the output gives a layer another tool
    StoreOfferedTools(*tools, 0, 0, EnteredForJob);
    endMill.VXY = 3;
    enter(2, endMill);
    CHECK(beginNext() == "0: T4 End mill 3.0, 2: T1 Engraver 0.3, ");
    CHECK(+ReadToolRecord(0).VXY == 3);
}

TEST_CASE_FIXTURE(TToolList, "a cutter that is typed after another tool is proposed, and no common one keeps its number")
{
    constexpr int row = 10;
    const auto enter = [](int number, const TToolRecord& tool) {
        auto tools = OfferedTools();
        (*tools)[number] = tool;
        StoreOfferedTools(*tools, number, 0);
    };
    for (int layer = 0; layer < LayerToolCount; layer++) CreateEmptyFile(LayerFileName(layer));
    CountAllLayers();
    enter(0, {.FrText = "Engraver", .FEt = 0.3f, .FrS = 0.1f, .FWi = 20, .VXY = 1, .EVZ = 1, .WSt = 1});
    const auto common = ToolToCutOut(GetParam(ToolTableBlock), 0);
    const auto number = ReadToolRecord(common).WSt;
    enter(row, {.FrText = "End mill", .FEt = 3, .FrS = 1.5f, .SnR = 1.5f, .VXY = 1, .EVZ = 1, .WSt = number});
    CHECK(ToolToCutOut(GetParam(ToolTableBlock), 0) == row);
    CHECK(IsEmptyTool(ReadToolRecord(common)));
}

TEST_CASE_FIXTURE(TToolList, "a tool that is typed into an empty row gets a free number, or that of its cutter, and the speed of the others")
{
    StoreToolRecord(0, {.FrText = "End mill 3", .FEt = 3, .FrS = 1.5f, .SnR = 1.5f, .VXY = 1, .EVZ = 1, .Spd = 18000, .WSt = 1});
    auto tools = OfferedTools();
    (*tools)[1].FrText = "End mill 2", (*tools)[1].FrS = 1, (*tools)[1].FEt = 3;
    (*tools)[2].FrText = "V 60", (*tools)[2].FWi = 30, (*tools)[2].FEt = 0.3f;
    (*tools)[3].FrText = "Name of a layer";
    (*tools)[4].FrText = "End mill 3, flat", (*tools)[4].FrS = 1.5f, (*tools)[4].FEt = 1;
    StoreOfferedTools(*tools, 0, 0);
    for (const int row : {1, 2}) {
        CHECK(CheckTool(ReadToolRecord(row)) == 0);
        CHECK(ReadToolRecord(row).WSt == row + 1);
        CHECK(+ReadToolRecord(row).Spd == 18000);
    }
    CHECK(ReadToolRecord(3).WSt == 0);
    CHECK(ReadToolRecord(4).WSt == 1);
}

TEST_CASE_FIXTURE(TToolList, "a tool whose depth nobody types cuts as deep as the user's own cutter, or engraves")
{
    constexpr const char *mill = "Mill 3\r1.5\r1.5\r\r\r3\r\r\r\r\r\r\r", *drill = "Drill 3\r1.5\r1.5\r\r\r\r\r\r\r\r\r\r", *deeper = "\r\r\r\r\r5\r";
    const struct { std::vector<std::string> visits; std::vector<float> depths; } cases[] = {         // to the tool list
        {{std::string(mill) + drill}, {3, 3}},
        {{std::string(drill) + mill}, {3, 3}},
        {{std::string(mill) + "Mill 2\r1\r1\r\r\r2\r"}, {3, 2}},
        {{"V 60\r3\r0.1\r30\r"}, {0.2f}},
        {{"V 60\r3\r0.1\r30\r\r0.5\r"}, {0.5f}},
        {{"V 60\r3\r0.1\r30\r\r\r", "\r\r1.5\r0\r"}, {2}},
        {{"Engraver 0.2\r0.1\r"}, {0.2f}},
        {{"HSS 2.5\r1.25\r0\r59\r"}, {2}},
        {{std::string(mill) + drill, deeper}, {5, 5}},
        {{mill, std::string("\r\r\r\r\r\r\r\r\r\r\r\r") + drill + "Holes\r"}, {3, 3, 0}},
    };
    for (const auto& c : cases) {
        CAPTURE(&c - cases);
        DefaultToolTable();
        for (const auto& keys : c.visits) {
            Script::PressKeys(keys);
            Script::PressKey(Key::F1);
            CHECK(OpenToolLibrary(0, ToolPagePlain));
        }
        for (size_t row = 0; row < c.depths.size(); row++) CHECK(+ReadToolRecord(int(row)).FEt == c.depths[row]);
    }
}

TEST_CASE_FIXTURE(TToolList, "the tools of paths keep their depths when a feed is typed, however many there are")
{
    const auto common = OfferedTools();
    const auto engraver = std::ranges::find(*common, ToolForLines, UseOf);
    REQUIRE(engraver != common->end());
    std::vector<TToolRecord> paths(ToolCount, *engraver);
    paths[0].FEt = 0.7f;
    Script::PressKeys("\r\r\r\r\r\r\r0.3\r");
    Script::PressKey(Key::F1);
    int chosen = 0;
    CHECK(ChooseTool("Werkzeug", paths, chosen, ToolPagePlain));
    CHECK(+paths[0].VXY == 0.3f);
    CHECK(+paths[0].FEt == 0.7f);
}

TEST_CASE_FIXTURE(TToolList, "a tool that got a name is its user's own, though a common one is as thick; one that was named after its layer isn't")
{
    StoreToolRecord(1, {.FrText = "Holes"});
    auto tools = OfferedTools();
    StoreOfferedTools(*tools, 0, 0);
    CHECK(TypedTools(GetParam(ToolTableBlock)).empty());
    (*tools)[0].FrText = "My cutter", (*tools)[0].FEt = 4;
    StoreOfferedTools(*tools, 0, 0);
    BeginToolList();
    CHECK(TypedTools(GetParam(ToolTableBlock)) == std::vector{0});
    CHECK(+ReadToolRecord(0).FEt == +(*tools)[0].FEt);
}

TEST_CASE_FIXTURE(TToolList, "reliefs get the user's own ball cutter, else his end mill, and a common tool where he has neither")
{
    LoadStartToolLibrary();
    const auto propose = [](std::initializer_list<TToolRecord> own) {
        auto tools = OfferedTools();
        std::ranges::copy(own, tools->begin());
        StoreOfferedTools(*tools, 0, 0);
        return ReadToolRecord(OwnToolForReliefs(-1)).FrText.str();
    };
    const TToolRecord endMill{.FrText = "End 6", .FEt = 4, .FrS = 3, .SnR = 3, .VXY = 1, .EVZ = 1, .Spd = 18000, .WSt = 1};
    const TToolRecord ball{.FrText = "Ball 6", .FEt = 4, .FrK = 3, .SnR = 3, .VXY = 1, .EVZ = 1, .Spd = 18000, .WSt = 2};
    CHECK(+ReadToolRecord(OwnToolForReliefs(-1)).FrK > 0);
    CHECK(propose({endMill}) == "End 6");
    CHECK(propose({endMill, ball}) == "Ball 6");
}

TEST_CASE_FIXTURE(TToolList, "a drill that was typed by its diameter cuts nothing out")
{
    StoreToolRecord(0, {.FrText = "End mill 6", .FEt = 3, .FrS = 3, .SnR = 3, .VXY = 1, .EVZ = 1, .WSt = 1});
    for (const auto name : {"Bohrer 5", "HSS drill 5", "Slot drill 5"}) {
        StoreToolRecord(1, {.FrText = name, .FEt = 4, .FrS = 2.5f, .SnR = 2.5f, .VXY = 1, .EVZ = 1, .WSt = 2});
        CHECK(ToolToCutOut(GetParam(ToolTableBlock), 0, 5) == (std::string(name).starts_with("Slot") ? 1 : 0));
    }
    CHECK(UseOf({.FEt = 0.2f, .FrS = 0.2f}) == ToolForLines);  // an engraver whose angle nobody has typed
    CHECK(UseOf({.FrText = "Laser", .FEt = 1, .FrS = 0.1f}) == ToolForParts);
    CHECK(UseOf({.FrS = 1, .FWi = 67.5f}) == ToolForLines);    // it makes the grooves along which plates are folded
}
