// What a finished part has got goes with it, and to its copies.
#include <algorithm>
#include <cmath>

#include "paths/cut_out_settings.h"
#include "paths/shapes.h"
#include "post/dialects.h"
#include "program/newcomer.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "store/contour_reversal.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "vectorops/layout_files.h"

using namespace Newcomers;

static double TrayAndCopy(double x, double y)  // of 30 mm, at 5, 5 mm and three cutters on, with a round pocket
{
    const double across = x > 39.5 ? x - 30 - 6 * EndMill.FrS : x, beside = std::max(std::abs(across - 20), std::abs(y - 20)) - 15;
    const double away = std::hypot(across - 20, y - 20) - 8;
    return away < -0.2 ? +FlatMill.FEt : away < 0.2 ? Any : beside < 0 ? 0 : beside < 2 ? +EndMill.FEt : Any;
}

static void ChangeTools(int style)
{
    auto output = GetParam(DinIsoBlock);
    for (auto& options : output.DialectRecords) options.ToolChangeStyle = uint8_t(style);
    PutParam(DinIsoBlock, output);
}

static void CopyFinishedTray(const TStep& millPocket, const std::vector<int>& picks, const char* first = nullptr)
{
    TNewcomer user;
    user.answerOf = [=, asked = 0](std::string_view question) mutable { return question.starts_with(GetProgramText(7100)) && asked++ == 0 ? first : nullptr; };
    StoreToolRecord(0, EndMill), StoreToolRecord(1, FlatMill), PutParam(CutOutBlock, TCutOutParams{.Tool = 1}), ChangeTools(1);
    user.work({{Circles, "20 20\r28 20\r\x1B"}, millPocket, {Rectangles, "5 5\r35 35\r\x1B"}, InLayer(0), {MillContour, "0\r"}, InLayer(0), SelectAll, CopyMenu,
               MillContour, Output}, picks);
    std::string told;
    for (const auto& text : user.told) told += "\n  " + text;
    CAPTURE(told);
    REQUIRE(Programs().size() == 1);
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), TrayAndCopy) == "");
}
TEST_CASE("the copy of a finished tray gets its pocket") { CopyFinishedTray(Holes, {1408, 1722}); }
TEST_CASE("the copy of a finished tray gets its pocket, which was milled as a contour") { CopyFinishedTray({MillContour, "1\r"}, {1722}, "Gravur"); }

// --- whatever it has got, and wherever it goes -------------------------------------------------------------------------------

constexpr TToolRecord SinkMill{.FrText = "V 90", .FEt = 5, .Off = 3, .FrS = 0.1f, .FWi = 45, .SnR = 6, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 2};
constexpr TToolRecord SmallThreadMill{.FrText = "Thread mill M4", .FEt = 3, .Off = 3, .FrS = 1, .SnR = 1, .VXY = 0.3f, .EVZ = 0.2f, .Spd = 12000, .WSt = 2};
const TVectorArray Plate = Rectangle(5, 5, 45, 35);
TVectorArray Round(double x, double y, double radius) { return Moved(AroundCentre(48, [=](double) { return radius; }), 0, x, y); }

struct TMadeInPart {
    TToolRecord second;                       // tool
    TVectorArray drawn;                       // in the plate
    std::vector<TStep> steps;
    std::vector<int> picks;
    TVectorArray staying = {};                // another part above it, which was finished by the same commands
};
const TMadeInPart Pocket{FlatMill, Round(15, 15, 6), {Element(21, 15), Holes, MillContour}, {1408}};
const TMadeInPart ScrewHead{SinkMill, Round(15, 15, 4.5), {Element(19.5f, 15), Holes, MillContour}, {1403}};
const TMadeInPart Bevel{SinkMill, {}, {Edges, MillContour}, {4194}};
const TMadeInPart Thread{SmallThreadMill, Round(15, 15, 2.5), {MillContour, Element(17.5f, 15), Holes}, {4075}};
const TMadeInPart HoleInNoContour{Drill, {}, {MillContour, {HolePatterns, 1, "15 15\r"}}, {}};
const TVectorArray PlateAbove = Rectangle(5, 50, 45, 80);
const TMadeInPart TwoHeads{SinkMill, Round(15, 15, 4.5), {SelectAll, Holes, MillContour}, {1403}, PlateAbove + Round(15, 60, 4.5)};
const TMadeInPart TwoBevels{SinkMill, {}, {Edges, MillContour}, {4194}, PlateAbove};
const TMadeInPart TwoThreads{SmallThreadMill, Round(15, 15, 2.5), {MillContour, SelectAll, Holes}, {4075}, PlateAbove + Round(15, 60, 2.5)};
const TMadeInPart HolesInNoContour{Drill, {}, {MillContour, {HolePatterns, 1, "15 15\r15 60\r"}}, {}, PlateAbove};

struct TWay { TPointTransform transform; bool leavesOriginal = false; };
const TWay ToCopy{{MovePoints, 48, 0}, true}, Aside{{MovePoints, 48, 5}}, QuarterTurn{{TurnPoints, float(M_PI / 2), 0, 45, 45}}, Mirrored{{MirrorPointsX, 96}};

static void FinishElsewhere(const TMadeInPart& made, const TWay& way, int command, bool isSure = false)
{
    constexpr int soMade = 8280, yes = 100;
    TNewcomer user;
    user.answerOf = [=, answer = GetProgramText(yes)](std::string_view question) {
        return !isSure && question.starts_with(GetProgramText(soMade)) ? answer.c_str() : nullptr;
    };
    StoreToolRecord(0, EndMill), StoreToolRecord(1, made.second), PutParam(CutOutBlock, TCutOutParams{.Tool = 1}), ChangeTools(1);
    WriteVectorFile(LayerFileName(0), Plate + made.drawn + made.staying);
    CountAllLayers();
    std::string first;
    size_t told = 0;
    auto steps = made.steps;
    steps.insert(steps.end(), {Output, Then([&] {
        REQUIRE(Programs().size() == 1);
        first = ReadWholeFile(Programs()[0]);
        DeleteFileIfThere(Programs()[0]);
        ReturnSelectionToLayer();
        auto drawn = Plate + made.drawn;
        TransformRecords(way.transform, drawn);
        if (way.transform.mode == MirrorPointsX) ReverseMirroredContours(drawn);
        WriteVectorFile(LayerFileName(0), (way.leavesOriginal ? Plate + made.drawn : TVectorArray{}) + made.staying + drawn);
        CountAllLayers();
        told = user.told.size();
        return std::vector<TStep>();
    }), InLayer(0), command, Output});
    user.work(steps, made.picks);
    std::string texts;
    for (size_t i = 0; i < user.told.size(); i++) texts += (i == told ? "\n  -- " : "\n  ") + user.told[i];
    CAPTURE(texts);
    REQUIRE(Programs().size() == 1);
    const TPlate before(first);
    const auto back = [map = MapOf(way.transform)](double x, double y) {
        const double det = map.xx * map.yy - map.xy * map.yx, dx = x - map.toX, dy = y - map.toY;
        return std::pair(map.fromX + (map.yy * dx - map.xy * dy) / det, map.fromY + (map.xx * dy - map.yx * dx) / det);
    };
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), [&](double x, double y) {
        const auto [thenX, thenY] = back(x, y);
        const bool isAbove = y > 45 && x < 48 && !made.staying.empty();
        return std::max(thenY < 45 || made.staying.empty() ? before.at(thenX, thenY) : 0, way.leavesOriginal || isAbove ? before.at(x, y) : 0);
    }) == "");
}

TEST_CASE("a copied part gets its pocket by \"Mill layer\", too") { FinishElsewhere(Pocket, ToCopy, MillLayer); }
TEST_CASE("a pocket is mirrored with its part") { FinishElsewhere(Pocket, Mirrored, MillContour); }
TEST_CASE("a copied part gets its countersink and the hole below") { FinishElsewhere(ScrewHead, ToCopy, MillContour); }
TEST_CASE("a countersink moves with its part") { FinishElsewhere(ScrewHead, Aside, MillContour); }
TEST_CASE("a countersink turns with its part") { FinishElsewhere(ScrewHead, QuarterTurn, MillLayer); }
TEST_CASE("a copied part gets its bevel") { FinishElsewhere(Bevel, ToCopy, MillContour); }
TEST_CASE("a bevel turns with its part") { FinishElsewhere(Bevel, QuarterTurn, MillContour); }
TEST_CASE("a copied part gets its thread") { FinishElsewhere(Thread, ToCopy, MillContour); }
TEST_CASE("a copied part gets the hole that was set in it") { FinishElsewhere(HoleInNoContour, ToCopy, MillContour); }
TEST_CASE("one of two parts is copied with its countersink") { FinishElsewhere(TwoHeads, ToCopy, MillContour); }
TEST_CASE("one of two parts is moved with its countersink") { FinishElsewhere(TwoHeads, Aside, MillContour); }
TEST_CASE("one of two parts is turned with its bevel") { FinishElsewhere(TwoBevels, QuarterTurn, MillContour); }
TEST_CASE("one of two parts is turned with its thread") { FinishElsewhere(TwoThreads, QuarterTurn, MillLayer); }
TEST_CASE("one of two parts is moved with the hole that was set in it") { FinishElsewhere(HolesInNoContour, Aside, MillContour); }
TEST_CASE("a hole that was set in a part turns with it") { FinishElsewhere(HoleInNoContour, QuarterTurn, MillContour); }
TEST_CASE("a hole that was set in a part is mirrored with it") { FinishElsewhere(HoleInNoContour, Mirrored, MillContour); }

const TMadeInPart HoleAmongOthers{Drill, Round(12, 27, 3) + Round(36, 12, 2.5), HoleInNoContour.steps, {}};
TEST_CASE("a hole that was set in a part is mirrored with it on the spot") { FinishElsewhere(HoleAmongOthers, {{MirrorPointsX, 50}}, MillContour); }
TEST_CASE("a copied part with openings gets the hole that was set in it without a question")
{
    FinishElsewhere(HoleAmongOthers, ToCopy, MillContour, true);
}
TEST_CASE("a hole that was set in a part turns with it on the spot")
{
    FinishElsewhere(HoleAmongOthers, {{TurnPoints, float(M_PI), 0, 25, 20}}, MillContour);
}

TEST_CASE("a second panel of the same size doesn't get the hole that was set in the first")
{
    TNewcomer user;
    StoreToolRecord(0, EndMill), StoreToolRecord(1, Drill), PutParam(CutOutBlock, TCutOutParams{.Tool = 1}), ChangeTools(1);
    user.work({{Rectangles, "5 5\r45 35\r\x1B"}, {HolePatterns, 1, "15 15\r"}, InLayer(0), MillContour, {Rectangles, "93 35\r53 5\r\x1B"}, InLayer(0),
               MillContour, Output}, {});
    REQUIRE(Programs().size() == 1);
    const TPlate plate(ReadWholeFile(Programs()[0]));
    CHECK(plate.at(15, 15) > 0);
    for (const auto& [x, y] : {std::pair(63, 15), {83, 25}}) CHECK(plate.at(x, y) == 0);
}

TEST_CASE("a hole that was set in a part with others stays when the outline is drawn anew")
{
    TNewcomer user;
    StoreToolRecord(0, EndMill);
    WriteVectorFile(LayerFileName(0), Plate + Round(35, 25, 3));
    CountAllLayers();
    user.work({{HolePatterns, 1, "15 15\r"}, InLayer(0), MillContour, Element(5, 25), Delete, {Rectangles, "3 3\r47 37\r\x1B"}, InLayer(0), MillContour,
               Output}, {});
    REQUIRE(Programs().size() == 1);
    CHECK(TPlate(ReadWholeFile(Programs()[0])).at(15, 15) > 0);
}

// --- its holes lie in another layer ------------------------------------------------------------------------------------------

enum THoles { Stay = 1, Go = 2, Both = Stay | Go };
static void GoOnWithPanel(const std::vector<TStep>& steps, double x, double y, THoles holes, bool isAsked, int answer = 0)
{
    constexpr int moreBelongs = 6903;
    TNewcomer user;
    size_t asked = 0;
    user.answerOf = [&, text = GetProgramText(answer)](std::string_view question) {
        const bool isIt = question.starts_with(GetProgramText(moreBelongs));
        asked += isIt;
        return isIt && answer > 0 ? text.c_str() : nullptr;
    };
    StoreToolRecord(0, EndMill);
    WriteVectorFile(LayerFileName(0), Plate);
    WriteVectorFile(LayerFileName(1), Round(10, 10, 2.5) + Round(30, 25, 4));
    CountAllLayers();
    std::vector<TStep> all{MillContour, InLayer(1), MillContour, Output, Then([] {
        std::ranges::for_each(Programs(), DeleteFileIfThere);
        return std::vector<TStep>();
    }), InLayer(0)};
    all.insert(all.end(), steps.begin(), steps.end());
    all.push_back(Output);
    user.work(all, {});
    std::string told;
    for (const auto& text : user.told) told += "\n  " + text;
    CAPTURE(told);
    CHECK((asked > 0) == isAsked);
    REQUIRE(Programs().size() == 1);
    const TPlate plate(ReadWholeFile(Programs()[0]));
    CHECK(plate.at(x + 3.5, y + 20) > 2.9);
    for (const auto& [holeX, holeY] : {std::pair(10, 10), {30, 25}}) {
        CHECK((plate.at(holeX, holeY) > 2.9) == ((holes & Stay) != 0));
        CHECK((plate.at(x + holeX, y + holeY) > 2.9) == ((holes & Go) != 0));
    }
}
const TStep MovePanel{MoveSelected, 2, "0 0\r12 14\r"}, SecondPanel{Rectangles, "53 5\r93 35\r\x1B"};
TEST_CASE("holes of another layer go with their panel") { GoOnWithPanel({SelectAll, MovePanel, MillContour}, 12, 14, Go, true); }
TEST_CASE("holes that went with their panel aren't asked about")
{
    GoOnWithPanel({SelectAll, MovePanel, InLayer(1), SelectAll, MovePanel, InLayer(0), MillContour, InLayer(1), MillContour}, 12, 14, Go, false);
}
TEST_CASE("nor are those that have got their paths there")
{
    GoOnWithPanel({SelectAll, MovePanel, InLayer(1), SelectAll, MovePanel, MillContour, InLayer(0), MillContour}, 12, 14, Go, false);
}
TEST_CASE("a frame is moved, to have what is drawn in its middle")
{
    GoOnWithPanel({SelectAll, {MoveSelected, 2, "0 0\r-4 -1.5\r"}, MillContour}, -4, -1.5, Stay, false);
}
TEST_CASE("a second panel doesn't get the holes of the first") { GoOnWithPanel({SecondPanel, InLayer(0), MillContour}, 48, 0, Stay, true); }
TEST_CASE("nobody is asked about a second panel in a layer of its own")
{
    GoOnWithPanel({InLayer(2), SecondPanel, InLayer(2), MillContour}, 48, 0, Stay, false);
}
TEST_CASE("the copy of a panel gets its holes") { GoOnWithPanel({SecondPanel, InLayer(0), MillContour}, 48, 0, Both, true, 100); }
TEST_CASE("a name of another layer goes with its sign, and comes back with \"Undo\"")
{
    constexpr int undo = 632;
    TNewcomer user;
    StoreToolRecord(0, EndMill), StoreToolRecord(1, FlatEngraver);
    auto line = DefaultTextLine();
    line.text = "Ida", line.font = "LatoB.HZE", line.x = 22, line.y = 15, line.height = 10, line.layer = 1;
    WriteTextLine(1, line);
    LoadTextStoreHeader();
    WriteVectorFile(LayerFileName(0), Plate);
    CountAllLayers();
    const auto isAt = [](float x, float y) { return Then([=] {
        CHECK(std::hypot(ReadTextLine(1).x - x, ReadTextLine(1).y - y) < 0.01);
        return std::vector<TStep>();
    }); };
    user.work({MillContour, InLayer(1), MillContour, InLayer(0), SelectAll, MovePanel, MillContour, isAt(34, 29), undo, isAt(22, 15)}, {});
}
static void GoOnWithName(const TStep& step, float x, float y, float height)    // of single lines, which has no path
{
    TNewcomer user;
    StoreToolRecord(0, EndMill), StoreToolRecord(1, FlatEngraver);
    auto line = DefaultTextLine();
    line.text = "Ida", line.x = 15, line.y = 12, line.height = 8, line.layer = 1;
    WriteTextLine(1, line);
    LoadTextStoreHeader();
    WriteVectorFile(LayerFileName(0), Plate);
    CountAllLayers();
    user.work({MillContour, InLayer(0), SelectAll, step, MillContour}, {});
    const auto now = ReadTextLine(1);
    CHECK(std::hypot(now.x - x, now.y - y) < 0.5);
    CHECK(std::abs(now.height - height) < 0.01);
    CHECK(+now.widthFactor == 1);
}
TEST_CASE("a name is made smaller with its sign") { GoOnWithName({ScaleSelected, 1, "80\r"}, 13, 10.6f, 6.4f); }
TEST_CASE("a name is made smaller with its layer, by whatever factor")
{
    LayoutAllLayers = false;
    GoOnWithName({ChangeLayout, 5, "83.37\r\x01\x1B"}, 12.51f, 10, 6.67f);
    LayoutAllLayers = true;
}
TEST_CASE("a name stays legible when its sign is mirrored") { GoOnWithName({MirrorSelected, 3, "\r"}, 75, 12, 8); }
TEST_CASE("a name stays legible when its sign is stretched to the other side") { GoOnWithName({ScaleSelected, 6, "-100\r"}, -5, 12, 8); }
TEST_CASE("a sign that is mirrored layer by layer has its holes and its name in their places")
{
    const TVectorArray arrow{Start(5, 5), P(45, 5), P(60, 20), P(45, 35), P(5, 35), P(5, 5)}, holes = Round(10, 20, 2.5) + Round(50, 20, 2.5);
    const TVectorArray letter{Start(20, 15), P(23, 15), P(23, 24), P(30, 24), P(30, 27), P(20, 27), P(20, 15)};
    TNewcomer user;
    StoreToolRecord(0, EndMill), StoreToolRecord(1, FlatEngraver);
    std::vector<TStep> milling, mirroring;
    for (int layer = 0; const auto& drawn : {arrow, holes, letter}) {
        WriteVectorFile(LayerFileName(layer), drawn);
        milling.insert(milling.end(), {InLayer(layer), MillContour});
        mirroring.insert(mirroring.end(), {InLayer(layer++), SelectAll, {MirrorSelected, 2, "\r"}});
    }
    CountAllLayers();
    milling.insert(milling.end(), mirroring.begin(), mirroring.end());
    milling.insert(milling.end(), {InLayer(0), MillContour});
    user.work(milling, {});
    CHECK(+VectorArrayExtents(ReadVectorFile(LayerFileName(1))).max.x == doctest::Approx(57.5));
    CHECK(Text(ReadVectorFile(LayerFileName(2))) == "11(45 15) 10(45 27) 10(35 27) 10(35 24) 10(42 24) 10(42 15) 10(45 15)");
}
TEST_CASE("a line with depths goes with the sign that is mirrored, and its neighbour stays whole")
{
    TNewcomer user;
    StoreToolRecord(0, EndMill), StoreToolRecord(1, FlatEngraver);
    WriteVectorFile(LayerFileName(0), TVectorArray{Start(5, 5), P(45, 5), P(60, 20), P(45, 35), P(5, 35), P(5, 5)});
    WriteVectorFile(LayerFileName(1), TVectorArray{Start(12, 12), Line(16, 12, 1), Line(16, 16, 2), Start(80, 50), P(90, 50)});
    CountAllLayers();
    user.work({MillContour, InLayer(0), SelectAll, {MirrorSelected, 2, "\r"}, MillContour}, {});
    CHECK(Text(ReadVectorFile(LayerFileName(1))) == "11(49 16) 12(49 16 2) 12(49 12 1) 12(53 12 1) 11(80 50) 10(90 50)");
}
TEST_CASE("an opening as large as another panel is no copy of it")
{
    constexpr int soMade = 8280, moreBelongs = 6903;
    TNewcomer user;
    StoreToolRecord(0, EndMill);
    WriteVectorFile(LayerFileName(0), Plate);
    WriteVectorFile(LayerFileName(1), Round(10, 10, 2.5));
    CountAllLayers();
    user.work({{HolePatterns, 1, "30 25\r"}, InLayer(0), MillContour, {Rectangles, "53 5\r93 35\r50 2\r96 38\r\x1B"}, InLayer(0), MillContour}, {});
    for (const int question : {soMade, moreBelongs})
        CHECK(std::ranges::none_of(user.told, [text = GetProgramText(question)](const std::string& told) { return told.starts_with(text); }));
}
