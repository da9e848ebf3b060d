#include "store/tool_table.h"

#include <cmath>
#include <doctest/doctest.h>

#include "platform/script.h"
#include "services/vector_arrays.h"
#include "store/path_header.h"

namespace {

const TToolRecord Cutter{.FrText = "Kegelstichel 30", .FEt = 1.5f, .Off = 2, .FrS = 0.1f, .FWi = 30, .FrK = 0.2f, .SnR = 3, .VXY = 1.2f, .EVZ = 0.8f,
                         .Spd = 20000, .StZ = 500, .WSt = 7, .ToolColor = 9};

}  // namespace

TEST_CASE("a tool comes back from the header of its path")
{
    TVectorArray records{{KindContour, 1, 2, 0}, {KindPoint, 3, 4, 0}};
    StartPathHeader(records, 0, Cutter, 49.6f);
    WriteVectorFile("Layer0.TMP", records);
    auto tool = ReadToolFromPathFile("Layer0.TMP");
    CHECK(std::string_view(tool.FrText) == "Kegelstichel 30     ");
    CHECK(int(tool.PathKind) == 50);
    tool.FrText = Cutter.FrText, tool.PathKind = 0;
    CHECK(std::memcmp(&tool, &Cutter, sizeof tool) == 0);

    auto other = Cutter;
    other.FrText = "Ein Name von 25 Zeichen..";
    other.ToolColor = 12, other.VXY = 3;
    records[2 + 5].y = 268;                    // led to a recorded operation
    WriteToolToPathHeader(std::span(records).subspan(2 + RecordsBeforeTool), other);
    WriteVectorFile("Layer0.TMP", records);
    tool = ReadToolFromPathFile("Layer0.TMP");
    CHECK(std::string_view(tool.FrText) == "Ein Name von 25 Zeic");
    CHECK(int(tool.ToolColor) == 12);
    CHECK(float(tool.VXY) == 3);
    CHECK(int(tool.PathKind) == 50);
    CHECK(float(ReadVectorFile("Layer0.TMP")[2 + 5].y) == -268);         // it only tells what the path was made from
}

TEST_CASE("an operation is told what its tool lacks")
{
    const struct { TToolRecord tool; int missing; } cases[] = {
        {{}, NeedsDepth | NeedsTip | NeedsStation},
        {Cutter, 0},
        {{.FEt = 1, .FrK = 0.5f, .WSt = 1}, 0},
        {{.FEt = std::nanf(""), .FrS = 1, .VXY = 0, .EVZ = 0, .WSt = 1}, NeedsDepth | NeedsFeed | NeedsPlungeFeed},
    };
    for (const auto& c : cases) CHECK(CheckTool(c.tool) == c.missing);
    CHECK(ValidateTool({.FrS = 1, .WSt = 1}, NeedsTip | NeedsStation));
    Script::Start();
    Script::PressButton("OK");                 // of the box that names the depth
    CHECK_FALSE(ValidateTool({.FrS = 1, .WSt = 1}));
    CHECK(Script::Done());
}

TEST_CASE("damaged records are told from tools")
{
    const struct { void (*spoil)(TToolRecord& tool); bool plausible; } cases[] = {
        {[](TToolRecord&) {}, true},
        {[](TToolRecord& t) { t.FWi = 90, t.WSt = 10000; }, true},
        {[](TToolRecord& t) { t.FWi = 90.01f; }, false},
        {[](TToolRecord& t) { t.WSt = 10001; }, false},
        {[](TToolRecord& t) { t.SnR = std::nanf(""); }, false},
        {[](TToolRecord& t) { t.VXY = -1; }, false},
        {[](TToolRecord& t) { t.FrText.length = 41; }, false},
    };
    for (const auto& c : cases) {
        auto tool = Cutter;
        c.spoil(tool);
        CHECK(IsImplausibleTool(tool) != c.plausible);
    }
}

TEST_CASE("the tools of layers are reset, the slots behind them stay")
{
    DefaultToolTable();
    CHECK_FALSE(AnyToolDefined(ToolCount - 1));
    StoreToolRecord(3, Cutter);
    StoreToolRecord(50, Cutter);
    CHECK(AnyToolDefined(3));
    CHECK_FALSE(AnyToolDefined(2));
    const int color = ReadToolRecord(4).ToolColor;
    ResetLayerTools();
    CHECK_FALSE(AnyToolDefined(49));
    CHECK(ReadToolRecord(50).FrText == "Kegelstichel 30");
    CHECK(int(ReadToolRecord(4).ToolColor) == color);
    StoreToolRecord(200, Cutter);              // outside
    CHECK(IsEmptyTool(ReadToolRecord(200)));
}

TEST_CASE("modules find a tool to begin with, and leave the user's own alone")
{
    DefaultToolTable();
    EnsureReliefStartTool(199);
    CHECK(ReadToolRecord(199).FrText == "Relief Start");
    CHECK(float(ReadToolRecord(199).VXY) == 1);
    StoreToolRecord(199, Cutter);
    EnsureReliefStartTool(199);
    CHECK(ReadToolRecord(199).FrText == "Kegelstichel 30");
    EnsureRasterCutTool(250);
    CHECK(ReadToolRecord(0).FrText == "RasterCut Basic");
}
