// Whoever has typed tools is proposed one of these wherever it can do the job. A common one that he mayn't have comes after them, and none that the
// command then refuses.
#include <tuple>
#include <utility>

#include "paths/milling_params.h"
#include "paths/shapes.h"
#include "program/newcomer.h"
#include "relief/work_files.h"
#include "reliefmachining/workpiece.h"
#include "store/text_store.h"
#include "text/text_options.h"
#include "tools/tool_list.h"

using namespace Newcomers;

namespace {

constexpr TToolRecord Ball{.FrText = "Ball 1", .FEt = 0.5f, .Off = 3, .FrK = 0.5f, .SnR = 0.5f, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 18000, .WSt = 1};
constexpr TToolRecord ThinDrill{.FrText = "HSS 3.2", .FEt = 2, .Off = 3, .FWi = 59, .SnR = 1.6f, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 3000, .WSt = 11};
constexpr TToolRecord ThickDrill{.FrText = "HSS 6", .FEt = 2, .Off = 3, .FWi = 59, .SnR = 3, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 3000, .WSt = 12};
constexpr TToolRecord ThickMill{.FrText = "End mill 6", .FEt = 3, .Off = 3, .FrS = 3, .SnR = 3, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 18000, .WSt = 1};

void Draw(const TVectorArray& drawing, int layer = 0)
{
    WriteVectorFile(LayerFileName(layer), drawing);
    CountAllLayers();
}
void DrawSquare() { Draw(Rectangle(20, 20, 80, 80)); }
void DrawScrewHole() { Draw(Moved(AroundCentre(48, [](double) { return 2.25; }), 0, 50, 50)); }
void DrawDrillHole() { Draw(Moved(AroundCentre(48, [](double) { return ThinDrill.SnR; }), 0, 50, 50)); }
void DrawOpeningApart()
{
    DrawSquare();
    Draw(Moved(AroundCentre(48, [](double) { return 8; }), 0, 50, 50), 1);
}
void DrawScrewHoleApart()
{
    DrawSquare();
    Draw(Moved(AroundCentre(48, [](double) { return 2.25; }), 0, 50, 50), 1);
}
void DrawPointsIn(int layer) { Draw({{KindContour, 12, 30}, {KindPoint, 12, 30}, {KindContour, 88, 30}, {KindPoint, 88, 30}}, layer); }
void DrawPoints() { DrawPointsIn(0); }
void Write(const char* font)
{
    auto line = DefaultTextLine();
    line.font = font;
    line.text = "PA", line.x = 20, line.y = 40, line.height = 14;
    WriteTextLine(1, line);
    LoadTextStoreHeader();
}
void WriteBold() { Write("LatoB.HZE"); }
void WriteThin() { Write("G1500010.HZE"); }
void ShapeBlock()
{
    auto relief = ReliefOf([](double x, double y) { return std::max(std::abs(x - 20), std::abs(y - 20)) < 10 ? 1 : 0; }, 161, 161, 0.25);
    SaveWorkGrid(relief, ReliefFileName);
}

constexpr TToolRecord None{};
const struct TRow {
    const char* name;
    TToolRecord own;
    void (*draws)();
    std::vector<TStep> steps;
    const char* proposed;                      // and taken for the program; none where he is asked first
    std::vector<int> picks = {};
    TToolRecord second = {};                   // own tool
} Rows[] = {
    {"a sink",                        None,      DrawScrewHole,    {SelectAll, Holes, Output},                   "V90 D0.2", {1403}},
    {"a sink",                        EndMill,   DrawScrewHole,    {SelectAll, Holes, Output},                   "End mill 3", {1403}},
    {"a sink in a narrow hole",       ThickMill, DrawScrewHole,    {SelectAll, Holes, Output},                   "V90 D0.2", {1403}},
    {"a bevel",                       EndMill,   DrawSquare,       {Edges, Output},                              "V90 D0.2", {4194}},
    {"a stamp",                       Engraver,  WriteBold,        {Stamps, MillStamp, StampOutput},             "End mill 1"},
    {"a stamp",                       Ball,      WriteBold,        {Stamps, MillStamp, StampOutput},             "V36 D0.2"},
    {"letters",                       Ball,      WriteBold,        {MillContour, Output},                        "V36 D0.2"},
    {"a relief",                      EndMill,   ShapeBlock,       {ReliefEditor, MillRelief, ReliefOutput},     "End mill 3"},
    {"a relief",                      Ball,      ShapeBlock,       {ReliefEditor, MillRelief, ReliefOutput},     "Ball 1"},
    {"a cut-out",                     Pointed,   DrawSquare,       {SelectAll, Holes, Output},                   "D4", {1407}},
    {"a trochoidal pocket",           Ball,      DrawSquare,       {SelectAll, Loops, Output},                   "D4", {4132}},
    {"an inlay and its pocket",       Pointed,   DrawSquare,       {Inlays, Inlays, Output},                     "D4", {2952, 2952}},
    {"letters",                       ThinDrill, WriteBold,        {MillContour, Output},                        "V36 D0.2"},
    {"a name of thin lines",          ThinDrill, WriteThin,        {AsDrawn, Output},                            "V36 D0.2"},
    {"a name without a path",         ThinDrill, WriteThin,        {Output},                                     ""},
    {"a square along its line",       ThinDrill, DrawSquare,       {SelectAll, Holes, Output},                   "V36 D0.2", {6179}},
    {"a levelled plate",              ThinDrill, [] {},            {ClearPlate, Output},                         "D4", {1422}},
    {"a levelled plate",              FlatEngraver, [] {},         {ClearPlate, Output},                         "End mill 6", {1422}, ThickMill},
    {"drill points",                  ThickDrill, DrawPoints,      {AsDrawn, Output},                            "HSS 3.2", {}, ThinDrill},
    {"drill points without a path",   ThickDrill, [] { DrawPointsIn(12); }, {Output},                            "HSS 3.2", {}, ThinDrill},
    {"drill points",                  ThickDrill, DrawPoints,      {SelectAll, Holes, Output},                   "HSS 3.2", {1397}, ThinDrill},
    {"a hole by its property",        ThinDrill, DrawDrillHole,    {SelectAll, HoleProperty, Output},            "HSS 3.2", {1397}},
    {"a screw hole in a layer apart", ThickMill, DrawScrewHoleApart, {MillContour, InLayer(1), MillContour, Output}, "End mill 3, End mill 6", {},
     EndMillBeside},
    {"an opening in a layer apart",   None,      DrawOpeningApart, {MillContour, InLayer(1), MillContour, Output}, "D6"},
};

std::string ToolsOf(std::string_view program)
{
    std::string names;
    for (size_t at = program.find('T'); at != program.npos; at = program.find('T', at + 1)) {
        const auto tools = GetParam(ToolTableBlock);
        const auto tool = std::ranges::find_if(tools, [&](const TToolRecord& t) { return t.WSt > 0 && t.WSt == std::atoi(&program[at + 1]); });
        if (tool != tools.end() && names.find(tool->FrText.str()) == names.npos) names += (names.empty() ? "" : ", ") + tool->FrText.str();
    }
    return names;
}

template <size_t... Numbers>
std::tuple<std::integral_constant<size_t, Numbers>...> NumbersOf(std::index_sequence<Numbers...>);
using TRows = decltype(NumbersOf(std::make_index_sequence<std::size(Rows)>()));

}  // namespace

TEST_CASE_TEMPLATE_DEFINE("a common tool is only proposed where none of the user's own does the job", TNumber, ProposedTools)
{
    const auto& row = Rows[TNumber::value];
    TNewcomer user;
    if (row.own.WSt > 0) {                     // as in the tool list
        const auto tools = OfferedTools();
        (*tools)[0] = row.own;
        if (row.second.WSt > 0) (*tools)[1] = row.second;
        StoreOfferedTools(*tools, 0, 0);
    }
    row.draws();
    user.work(row.steps, row.picks);
    std::string program;
    for (const auto& file : Programs()) program += ReadWholeFile(file);
    std::string told;
    for (const auto& text : user.told) told += "\n  " + text;
    INFO(std::string(row.name), ", own: ", row.own.FrText.str(), told);
    CHECK(ToolsOf(program) == row.proposed);
}
TEST_CASE_TEMPLATE_APPLY(ProposedTools, TRows);

TEST_CASE("a common tool that was chosen for edges stays chosen")
{
    constexpr const char* chosen = "V90 D0.2";
    TNewcomer user;
    LoadStartToolLibrary();
    StoreToolRecord(0, {.FrText = "V 60", .FEt = 5, .Off = 3, .FrS = 0.1f, .FWi = 30, .SnR = 4, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 18000, .WSt = 20});
    const auto tools = GetParam(ToolTableBlock);
    const auto row = std::to_string(std::ranges::find(tools, chosen, [](const TToolRecord& tool) { return tool.FrText.str(); }) - tools.begin()) + "\r\x01";
    DrawSquare();
    user.work({{Edges, 1, row.c_str()}, Edges, Output}, {4194});
    CHECK(ToolsOf(ReadWholeFile(Programs().at(0))) == chosen);
}

TEST_CASE("no drill bevels an edge, though its row was chosen for the last one")
{
    TNewcomer user;
    StoreToolRecord(0, Sinker), StoreToolRecord(1, Drill);
    PutParam(MillingBlock, TContourMillingParams{.BevelTool = 1});
    DrawSquare();
    user.work({Edges, Output}, {4194});
    CHECK(ToolsOf(ReadWholeFile(Programs().at(0))) == Sinker.FrText.str());
}

TEST_CASE("holes below countersinks that no cutter fits into are told")
{
    TNewcomer user;
    StoreToolRecord(0, ThickMill), StoreToolRecord(1, Sinker);
    DrawScrewHole();
    user.work({SelectAll, Holes}, {1403});
    CHECK(std::ranges::count(user.told, GetProgramText(8040)) == 1);
}

TEST_CASE("holes in a layer apart that no cutter fits into are told, and nobody is sent back to the command that can't mill them")
{
    constexpr int tooNarrow = 5203, onceMore = 8220;
    TNewcomer user;
    StoreToolRecord(0, ThickMill);
    DrawScrewHoleApart();
    user.work({MillContour, InLayer(1), MillContour, Output}, {});
    const auto isTold = [&](int message) {
        return std::ranges::any_of(user.told, [&](const std::string& text) { return text.find("Layer 1: " + GetProgramText(message)) != text.npos; });
    };
    CHECK(isTold(tooNarrow));
    CHECK(std::ranges::none_of(user.told, [](const std::string& text) { return text.find(GetProgramText(onceMore)) != text.npos; }));
}

TEST_CASE("a common cutter that was only proposed for a relief gives way to the first own tool")
{
    constexpr int wizard = 9915, preview = 1784;
    const auto typeTool = [] {
        const auto tools = OfferedTools();
        (*tools)[3] = EndMill, (*tools)[3].WSt = 30;       // not over the one that was proposed
        StoreOfferedTools(*tools, 0, 0);
        return std::vector<TStep>();
    };
    std::vector<TStep> steps, again{ReliefEditor, MillRelief, ReliefOutput};
    SUBCASE("by milling") { steps = {ReliefEditor, MillRelief, BackToDrawing}; }
    SUBCASE("by the wizard") { steps = {{wizard, "\x1B"}, CommandLeaveModule}; }
    SUBCASE("by the preview") { steps = {ReliefEditor, {preview, "\x01\x1B"}, BackToDrawing}; }
    SUBCASE("by milling in layers")
    {
        steps = {ReliefEditor, MillInPasses, BackToDrawing};
        again = {ReliefEditor, MillInPasses, ReliefOutput};
    }
    TNewcomer user;
    ShapeBlock();
    steps.push_back(Then(typeTool));
    steps.insert(steps.end(), again.begin(), again.end());
    user.work(steps, {});
    CHECK(user.told.empty());
    CHECK(ToolsOf(ProgramOfJob()) == EndMill.FrText.str());
}

TEST_CASE("the tool of a layer that gets another one stays in the list")
{
    TNewcomer user;
    user.answerOf = [](std::string_view question) { return question.find(GetProgramText(7840)) != question.npos ? "Werkzeug" : nullptr; };
    StoreToolRecord(0, EndMill), StoreToolRecord(1, FlatEngraver);
    DrawSquare(), Draw({{KindContour, 50, 50}, {KindPoint, 50, 50}}, 1);
    user.work({MillContour, Output}, {});
    const auto tools = GetParam(ToolTableBlock);
    const auto has = [](const TToolRecord& wanted) { return [&](const TToolRecord& tool) { return tool.FrText.str() == wanted.FrText.str(); }; };
    CHECK(has(EndMill)(tools[1]));
    CHECK(std::ranges::count_if(tools, has(FlatEngraver)) == 1);
}

TEST_CASE("drill points beside a name get a drill or a cutter, and aren't engraved with it")
{
    TNewcomer user;
    Draw(Rectangle(5, 10, 95, 60) + TVectorArray{{KindContour, 12, 30}, {KindPoint, 12, 30}, {KindContour, 88, 30}, {KindPoint, 88, 30}});
    WriteBold();
    user.work({MillContour, AsDrawn, Output}, {});
    const auto programs = Programs();
    REQUIRE(programs.size() == 3);
    CHECK(ToolsOf(ReadWholeFile(programs[0])) == "V36 D0.2");
    const auto holes = ReadWholeFile(programs[1]);
    CHECK(ToolsOf(holes) == "D3");
    for (const double x : {12, 88}) CHECK(TPlate(holes).at(x, 30) == doctest::Approx(2));
}
