#include "documents/output_judge.h"

#include "documents/drawn_in_parts.h"
#include "documents/followed_lines.h"
#include "documents/known_contours.h"
#include "documents/milled_lines.h"
#include "paths/shapes.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/object_properties.h"
#include "store/path_header.h"
#include "store/screen.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "text/scales/scale_figures.h"
#include "tools/operation_list.h"
#include "ui/work_area.h"

namespace {

constexpr TToolRecord EndMill{.FEt = 4, .FrS = 1, .SnR = 1, .WSt = 3}, Engraver{.FEt = 3, .FrS = 0.1f, .FWi = 15, .SnR = 3, .WSt = 4};

TVectorArray PathOf(const TToolRecord& tool, const TVectorArray& records)
{
    TVectorArray path;
    StartPathHeader(path, 0, tool, 0);
    path.insert(path.end(), records.begin(), records.end());
    FinishPathHeader(path, 0);
    return path;
}

TVectorArray Square(float from, float to, float z)
{
    return {Start(from, from), Line(from, from, z), Line(to, from, z), Line(to, to, z), Line(from, to, z), Line(from, from, z)};
}

TVectorArray Rows(float apart, float z)
{
    TVectorArray rows;
    for (float y = 20; y < 40; y += apart)
        for (const auto& r : {Start(20, y), Line(20, y, z), Line(50, y, z)}) rows.push_back(r);
    return rows;
}

TVectorArray RowsFromCorner(float apart, float z)
{
    TVectorArray rows;
    for (float x = 20 + apart; x < 30; x += apart)
        for (const auto& r : {Start(20, x), Line(x, 20, z / 2), Line(20, x, z)}) rows.push_back(r);
    return rows;
}

TVectorArray Helix(float radius, float pitch, float depth)
{
    TVectorArray helix{Start(50 + radius, 50)};
    for (int i = 0; float(i) <= 36 * (depth / pitch + 1); i++) {
        const float angle = float(i) * 0.174533f;
        helix.push_back(Line(50 + radius * std::cos(angle), 50 + radius * std::sin(angle), std::min(depth, pitch * float(i) / 36)));
    }
    return helix;
}

}  // namespace

TEST_CASE_FIXTURE(TEmptyDrawing, "a cutter that goes deeper at once than it is thick is told, whatever has taken the ground above away")
{
    PlateExtents.max = {KindBoxMax, 400, 400};
    const struct { const char* what; TVectorArray job; bool told; } cases[] = {
        {"at once", PathOf(EndMill, Square(20, 50, 4)), true},
        {"in passes", PathOf(EndMill, Square(20, 50, 2) + Square(20, 50, 4)), false},
        {"passes that skip one", PathOf(EndMill, Square(20, 50, 1) + Square(20, 50, 4)), true},
        {"an area at once", PathOf(EndMill, Rows(1.6f, 3)), true},
        {"an area in layers", PathOf(EndMill, Rows(1.6f, 1.5f) + Rows(1.6f, 3)), false},
        {"an area at once, in fine rows from its corner", PathOf(EndMill, RowsFromCorner(0.25f, 6)), true},
        {"so in layers", PathOf(EndMill, RowsFromCorner(0.25f, 1.5f) + RowsFromCorner(0.25f, 3)), false},
        {"a last round beside a cleared area",
         PathOf(EndMill, Rows(1.6f, 2) + Rows(1.6f, 4) + TVectorArray{Start(20, 19.8f), Line(20, 19.8f, 4), Line(50, 19.8f, 4)}), false},
        {"drilled", PathOf(EndMill, {Start(20, 20), Line(20, 20, 4)}), false},
        {"a helix with a flat turn", PathOf(EndMill, Helix(0.6f, 0.5f, 4)), false},
        {"a narrow helix", PathOf(EndMill, Helix(0.3f, 0.5f, 4)), false},
        {"beside a fine engraving on a large plate",
         PathOf({.FEt = 0.1f, .FrS = 0.1f, .FWi = 15, .SnR = 3, .WSt = 4}, Square(0, 400, 0.1f)) + PathOf(EndMill, Square(20, 50, 4)), true},
        {"a helix of one turn", PathOf(EndMill, Helix(0.6f, 4, 4)), true},
        {"after a thicker one", PathOf({.FEt = 3, .FrS = 3, .SnR = 3, .WSt = 5}, Square(20, 50, 3)) + PathOf(EndMill, Square(20, 50, 4)), false},
        {"beside the end of a thicker one's path",
         PathOf({.FEt = 4, .FrS = 3, .SnR = 3, .WSt = 5}, Rows(20, 2) + Rows(20, 4)) +
         PathOf(EndMill, {Start(20, 21.8f), Line(20, 21.8f, 4), Line(50, 21.8f, 4)}), false},
        {"a pointed tool of a thick shank", PathOf(Engraver, Square(20, 50, 3)), false},
        {"a laser beam", PathOf({.FEt = 3, .FrS = 0.1f, .SnR = 0.1f, .WSt = 1}, Square(20, 50, 3)), false},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        const auto lines = JudgeJob(c.job).ofCutter;
        CHECK(lines.size() == (c.told ? 2 : 0));           // and what helps
        if (c.told) CHECK(lines[0].ends_with(GetProgramText(6430)));
    }
    const auto roughing = PathOf(EndMill, Square(20, 50, 2));
    CHECK(JudgeJob(PathOf(EndMill, Square(20, 50, 4)), roughing).ofCutter.empty());
}

TEST_CASE_FIXTURE(TEmptyDrawing, "the output exceeds the plate where the cutter has left it")
{
    const TVectorArray line{Start(-0.5f, 20), P(50, 20)};
    const struct { const char* what; TVectorArray job; bool told; } cases[] = {
        {"a part at the corner is cut out", PathOf(EndMill, Square(-1, 51, 1)), false},
        {"one beside it", PathOf(EndMill, Square(-1.1f, 51, 1)), true},
        {"farther than high", PathOf(EndMill, Square(20, 202, 1)), true},
        {"a line that a pointed tool engraves", PathOf({.FEt = 0.1f, .FrS = 0.1f, .SnR = 3, .WSt = 4}, line), true},
        {"a line without a tool", line, true},
        {"the way above the plate", PathOf(EndMill, {Start(5, 5), Line(5, 5, 1), Line(20, 5, 1), Line(-20, 5, -2)}), false},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        CHECK(JudgeJob(c.job).lines.size() == (c.told ? 1 : 0));
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a cut-out that goes through the air above the ground of a relief is told")
{
    const auto relief = PathOf({.FEt = 1, .FrK = 3, .SnR = 3, .WSt = 9}, Rows(0.5f, 3));
    const struct { const char* what; TVectorArray path; bool told; } cases[] = {
        {"above the ground", {Start(25, 25), Line(25, 25, 2), Line(45, 25, 2), Line(45, 35, 2)}, true},
        {"deeper", {Start(25, 25), Line(25, 25, 4), Line(45, 25, 4), Line(45, 35, 4)}, false},
        {"from the relief to the plate", {Start(25, 25), Line(25, 25, 2), Line(45, 25, 2), Line(45, 55, 2)}, false},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        CHECK(JudgeJob(PathOf(EndMill, c.path), {}, {}, relief).ofCutter.size() == (c.told ? 1 : 0));
        CHECK(JudgeJob(relief + PathOf(EndMill, c.path)).ofCutter.size() == (c.told ? 1 : 0));
    }
    const TVectorArray groove{Start(20, 30), Line(20, 30, 1.5f), Line(50, 30, 1.5f)}, edges{Start(20, 30), Line(20, 30, 1.2f), Line(50, 30, 1.2f)};
    CHECK(JudgeJob(PathOf(EndMill, groove) + PathOf({.FEt = 1.2f, .FrS = 0.1f, .FWi = 45, .SnR = 3, .WSt = 4}, edges)).ofCutter.empty());     // bevelled
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a path whose tool isn't the one that the list has under its number is told")
{
    auto listed = EndMill;
    listed.FrText = "D2";
    StoreToolRecord(2, listed);
    auto wider = listed, other = listed;
    wider.FrS = 1.5f;
    other.FrText = "Relief Start", other.FrK = 1;
    auto laser = MakeLaserTool(0, 0.1f);
    laser.WSt = listed.WSt;
    const struct { TToolRecord tool; const char* line; } cases[] = {
        {listed, nullptr}, {{.FEt = 1, .FrS = 1, .WSt = 9}, nullptr}, {laser, nullptr},
        {wider, "T3 D2: The tool list"}, {other, "T3 Relief Start + D2: "},
    };
    for (const auto& c : cases) {
        auto tool = c.tool;
        if (tool.FEt > 0) tool.FEt = 1;
        const auto lines = JudgeJob(PathOf(tool, Square(20, 50, 1))).ofCutter;
        REQUIRE(lines.size() == (c.line ? 1 : 0));
        if (c.line) CHECK_MESSAGE(lines[0].starts_with(std::string(c.line).substr(0, 6)), lines[0]);
    }
    listed.FEt = wider.FEt = 1;
    CHECK(JudgeJob(PathOf(listed, Square(20, 50, 1)) + PathOf(wider, Square(60, 90, 1))).ofCutter.size() == 1);          // one cause, one line
}

TEST_CASE("small letters and close marks are too fine for a thick cutter, and grooves, frames and grids aren't")
{
    const auto row = [](const TVectorArray& mark, int count, float apart) {
        TVectorArray marks;
        for (int i = 0; i < count; i++)
            for (auto r : mark) r.x += float(i) * apart, marks.push_back(r);
        return marks;
    };
    const auto grid = [](float size, float apart) {
        TVectorArray lines;
        for (float at = 0; at <= size; at += apart)
            for (const auto& r : {Start(at, 0), P(at, size), Start(0, at), P(size, at)}) lines.push_back(r);
        return lines;
    };
    const TVectorArray tick{Start(0, 0), P(0, 5)}, hook{Start(0, 0), P(6, 0), P(6, 6)}, frame{Start(-5, -5), P(70, -5), P(70, 20), P(-5, 20), P(-5, -5)};
    const auto letterE = [](float height) {
        const float width = height * 0.7f;
        return TVectorArray{Start(width, 0), P(0, 0), P(0, height), P(width, height), Start(0, height / 2), P(width, height / 2)};
    };
    const struct { const char* what; TVectorArray lines; bool tooFine; } cases[] = {
        {"letters", row(letterE(6), 4, 7), true}, {"letters in a frame", row(letterE(6), 4, 7) + frame, true}, {"larger ones", row(letterE(12), 4, 13), false},
        {"close marks", row(tick, 30, 1), true}, {"marks", row(tick, 12, 5), false}, {"a hook", hook, false}, {"a frame", frame, false},
        {"a grid", grid(60, 10), false}, {"a fine grid", grid(60, 5), false}, {"grooves side by side", row({Start(0, 0), P(0, 60)}, 4, 2), false},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        CHECK(IsTooThick({.FEt = 1, .FrS = 1.5f, .SnR = 1.5f, .WSt = 1}, c.lines) == c.tooFine);
        CHECK_FALSE(IsTooThick({.FEt = 1, .FrS = 0.1f, .SnR = 0.1f, .WSt = 1}, c.lines));
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "drawn lines have a path when it lies on them or beside them by the cutter's radius")
{
    const TVectorArray layers[] = {PathOf(EndMill, Square(19, 51, 1))};
    const TMilledLines milled(layers);
    const auto square = [](float from, float to) { return TVectorArray{Start(from, from), P(to, from), P(to, to), P(from, to), P(from, from)}; };
    const struct { const char* what; TVectorArray drawn; bool holds; } cases[] = {
        {"the part", square(20, 50), true}, {"the line that was followed", square(19, 51), true}, {"a decoration", square(23, 47), false},
        {"a text", {Start(25, 25), P(30, 35), P(35, 25)}, false}, {"a line across", {Start(0, 35), P(70, 35)}, false},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        CHECK(milled.hold(c.drawn) == c.holds);
    }
    const TVectorArray pocket[] = {PathOf(EndMill, Rows(1.6f, 1))}, engravedInItsFloor{Start(25, 21), P(45, 21), P(45, 34), P(25, 34)};
    CHECK_FALSE(TMilledLines(pocket).hold(engravedInItsFloor));
}

TEST_CASE_FIXTURE(TEmptyDrawing, "drawn lines that a path was made from have it wherever both lie by now, and however far beside")
{
    const TVectorArray drawn{Start(20, 20), P(50, 20), P(50, 40), P(20, 20)};
    auto path = PathOf(EndMill, {Start(10, 10), Line(60, 10, 1), Line(60, 50, 1), Line(10, 10, 1)});
    WriteVectorFile(SelectionFile, drawn);
    LinkPathToOperation(path, 0, RecordCamOperation(OperationContourMilling, ReadVectorFile(SelectionFile), "", path));
    const struct { const char* what; TPointTransform path, drawn; bool holds; } cases[] = {
        {"as it was", {}, {}, true},
        {"moved", {MovePoints, 100.3f, -7.7f}, {MovePoints, 100.3f, -7.7f}, true},
        {"turned", {TurnPoints, 1, 0, 3, 3}, {TurnPoints, 1, 0, 3, 3}, true},
        {"the path alone", {MovePoints, 100, 0}, {}, true},
        {"another line", {}, {MovePoints, 5, 0}, false},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        TVectorArray layers[] = {path}, line = drawn;
        TransformElements(c.path, layers[0]);
        TransformElements(c.drawn, line);
        CHECK(TMilledLines(layers).hold(line) == c.holds);
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "the figures of a scale are no parts, wherever the scale was moved")
{
    const auto six = [](float x) {             // begins beside its round
        auto loop = Square(x, x + 6, 0);
        loop.front().kind = KindPoint;
        return TVectorArray{{KindContour, x + 3, x + 9}} + loop;
    };
    for (const auto& [figure, moved] : {std::pair{Square(20, 26, 0), Square(60, 66, 0)}, {six(20), six(60)}}) {
        CHECK(HoldsOutline(moved, EndMill));
        TScaleFigures().add(figure);
        CHECK_FALSE(HoldsOutline(moved, EndMill));
        CHECK(HoldsOutline(moved + Square(10, 90, 0), EndMill));
    }
}

TEST_CASE("what may be engraved in a part is told from its openings")
{
    const auto hole = [](double x, double y, double radius) { return Moved(AroundCentre(36, [=](double) { return radius; }), 0, x, y); };
    const auto plate = Rectangle(0, 0, 100, 50), screws = hole(5, 5, 2) + hole(95, 45, 2), i = Rectangle(20, 10, 24, 35) + hole(22, 40.2, 2);
    const auto o = Rectangle(30, 10, 50, 35) + Rectangle(35, 15, 45, 30);
    TVectorArray arrow, one, triangle, slot, envelope, flap, body, saucer;
    AddContour(envelope, {{30, 10}, {70, 10}, {70, 35}, {50, 13}, {30, 35}});
    AddContour(flap, {{32, 36}, {50, 16}, {68, 36}});
    AddContour(body, {{25, 10}, {35, 10}, {35, 25}, {40, 25}, {40, 30}, {20, 30}, {20, 25}, {25, 25}});
    AddContour(saucer, {{61, 12}, {79, 12}, {82, 14}, {58, 14}});
    AddContour(one, {{20, 10}, {24, 10}, {24, 40}, {21, 40}, {15, 36}, {15, 33}, {20, 36}});
    AddContour(arrow, {{60, 20}, {70, 20}, {70, 15}, {80, 25}, {70, 35}, {70, 30}, {60, 30}});
    AddContour(triangle, {{20, 10}, {40, 10}, {20, 40}});
    std::vector<std::pair<double, double>> curve;
    for (int at = 0; at < 62; at++) {
        const double radius = at < 31 ? 20 : 25, angle = (at < 31 ? at - 15 : 46 - at) * 0.035;
        curve.emplace_back(70 + radius * std::sin(angle), 5 + radius * std::cos(angle));
    }
    AddContour(slot, curve);
    TVectorArray up, down, plus;
    AddContour(up, {{26, 37}, {34, 37}, {30, 43}});
    AddContour(down, {{66, 43}, {74, 43}, {70, 37}});
    AddContour(plus, {{29, 35}, {31, 35}, {31, 38}, {34, 38}, {34, 40}, {31, 40}, {31, 43}, {29, 43}, {29, 40}, {26, 40}, {26, 38}, {29, 38}});
    const auto buttons = hole(30, 25, 8) + hole(70, 25, 8);
    const auto half = [](double from) {       // of the disc within a ring
        std::vector<std::pair<double, double>> arc;
        for (int at = 0; at <= 18; at++) arc.emplace_back(50 + 18 * std::cos(at * M_PI / 18), from + 18 * std::sin(at * M_PI / 18));
        TVectorArray contour;
        AddContour(contour, arc);
        return contour;
    };
    TVectorArray star;
    AddContour(star, {{50, 49}, {56, 34}, {73, 32}, {60, 22}, {64, 6}, {50, 14}, {36, 6}, {40, 22}, {27, 32}, {44, 34}});
    const TVectorArray t{Start(10, 30), P(16, 30), Start(13, 20), P(13, 30)};
    TVectorArray zero = hole(20, 25, 5);
    for (auto& r : zero) r.x = 20 + (r.x - 20) * 0.8f;
    TVectorArray board;                       // its dark squares
    for (int square = 0; square < 64; square++)
        if ((square / 8 + square) % 2 == 0) board = board + Moved(Rectangle(0, 0, 4.2f, 4.2f), 0, 20 + 4.2 * (square % 8), 8 + 4.2 * (square / 8));
    const struct { const char* what; TVectorArray drawn; size_t engravings, unclear = 0; } cases[] = {
        {"windows and holes", plate + screws + Rectangle(20, 10, 40, 40) + Rectangle(50, 10, 80, 40), 0},
        {"a name, whose dot is no hole", plate + screws + i + o, 4},
        {"a name within a border", plate + screws + Rectangle(10, 2, 90, 48) + i + o, 5},
        {"a name and its screw holes within a border", plate + Rectangle(2, 2, 98, 48) + screws + i + o, 5},
        {"a name and its holes within a round border", hole(50, 25, 40) + hole(50, 25, 37) + hole(18, 25, 2) + hole(82, 25, 2) + Moved(i + o, 0, 12, 0), 5},
        {"a hole beside a name", plate + i + o + hole(55, 22, 2), 4},
        {"the step of a bore, beside windows", plate + Rectangle(20, 10, 40, 40) + Rectangle(50, 10, 80, 40) + hole(10, 25, 5) + hole(10, 25, 3), 1},
        {"a triangle and a curved slot, which may as well be a picture", plate + screws + triangle + slot, 0, 2},
        {"the number of a house", plate + screws + one, 1},
        {"an arrow", plate + screws + arrow, 1},
        {"letters without closed insides, of which one is straight", plate + screws + i + Moved(arrow, 0, -32, 0), 3},
        {"a window above a large name, which may as well be a picture", plate + screws + i + o + Rectangle(30, 38, 60, 48), 4, 1},
        {"a name with a stroke under it, which may as well be a slot", plate + screws + i + o + Rectangle(20, 3, 50, 6), 4, 1},
        {"a bar with its dot, and a stroke beside them", plate + screws + i + Rectangle(30, 10, 34, 40), 0, 3},
        {"slots and a hole in line with one of them", plate + Rectangle(20, 10, 24, 35) + Rectangle(30, 10, 34, 35) + hole(22, 42, 2), 0},
        {"single lines, of which one is closed, and a window", plate + screws + t + zero + Rectangle(60, 10, 90, 20), 1},
        {"a double border", plate + Rectangle(5, 5, 95, 45) + Rectangle(8, 8, 92, 42), 2},
        {"a window, and the groove around it", plate + Rectangle(5, 5, 95, 45) + Rectangle(15, 12, 85, 38), 1},
        {"a house with a door and a window", plate + Rectangle(40, 10, 60, 30) + Rectangle(42, 10.5f, 48, 20) + hole(54, 20, 2), 3},
        {"a house whose door stands on its edge", plate + Rectangle(40, 10, 60, 30) + Rectangle(42, 10, 48, 20) + hole(54, 20, 2), 3},
        {"a face on a disc", hole(50, 25, 24) + hole(50, 25, 15) + hole(45, 30, 2) + hole(55, 30, 2) + Rectangle(43, 15, 57, 18), 4},
        {"a recess with holes in it", plate + Rectangle(20, 10, 80, 40) + hole(25, 15, 2) + hole(75, 35, 2), 1},
        {"two parts with openings", o + Rectangle(60, 10, 80, 35) + Rectangle(65, 15, 75, 30), 0},
        {"a disc with a double line along its edge", hole(50, 25, 24) + hole(50, 25, 22) + hole(50, 25, 21), 2},
        {"a target", hole(50, 25, 24) + hole(50, 25, 19) + hole(50, 25, 14) + hole(50, 25, 9) + hole(50, 25, 4), 4},
        {"a clock with a double border and its bore", hole(50, 25, 24) + hole(50, 25, 22) + hole(50, 25, 21) + hole(50, 25, 3), 2},
        {"an envelope, and its flap", plate + screws + envelope + flap, 1, 1},
        {"push buttons, each with its arrow", plate + buttons + up + down, 0, 2},
        {"push buttons, a plus and a minus", plate + buttons + plus + Rectangle(66, 38, 74, 40), 1, 1},
        {"a ring with a bar across it, as one shape", plate + hole(50, 25, 22) + half(27) + Moved(half(27), M_PI, 100, 50), 3},
        {"a person, and a cup with its saucer", plate + screws + body + hole(30, 34.5, 3.5) + arrow + saucer, 3, 1},
        {"an arrow, and a lamp beside it", plate + screws + arrow + hole(84.5, 25, 2.5), 1},
        {"a chess board, and a window beside it", plate + screws + board + Rectangle(70, 20, 74.2f, 24.2f), 0, 32},
        {"a keyhole of two shapes", plate + hole(20, 20, 5) + Rectangle(18, 20, 22, 35), 0},
        {"a tag with an ear", Rectangle(20, 10, 80, 40) + hole(20, 25, 7) + hole(20, 25, 2.5), 0},
        {"a wheel whose spokes hold its hub", hole(50, 25, 24) + hole(50, 25, 18) + hole(50, 25, 5) + hole(50, 25, 2) + Rectangle(48, 28, 52, 43) +
         Rectangle(48, 6, 52, 22), 0},
        {"a bar across two circles", plate + hole(50, 25, 24) + hole(50, 25, 18) + Rectangle(20, 20, 80, 30), 2},
        {"a disc whose bore has a step", hole(50, 25, 24) + hole(50, 25, 11) + hole(50, 25, 7), 1},
        {"an ornament with a star, and the hole that it hangs by", hole(50, 25, 40) + star + hole(50, 57, 2), 1},
        {"holes close to a border around a name", plate + Rectangle(9, 2, 91, 48) + hole(5, 25, 3) + hole(95, 25, 3) + i + o, 5},
        {"a target of three rings", hole(50, 25, 24) + hole(50, 25, 16) + hole(50, 25, 8), 2},
    };
    for (const auto& c : cases) {
        INFO(std::string(c.what));
        const auto [surely, maybe] = DrawnInParts(ContoursIn(c.drawn));
        CHECK(surely.size() == c.engravings);
        CHECK(maybe.size() == c.unclear);
    }
    CHECK(DrawnInParts(ContoursIn(i + o), true).surely.size() == 4);          // their part lies in another layer
    CHECK(DrawnInParts(ContoursIn(Moved(plate + screws + i + o, 0.3, 0, 0))).surely.size() == 4);
}
