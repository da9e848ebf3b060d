#include "documents/path_records.h"

#include "relief/relief_results.h"
#include "relief/reliefs.h"
#include "relief/work_files.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/screen.h"
#include "store/vectors.h"
#include "tools/milling_params.h"
#include "tools/operation_list.h"

namespace {

constexpr TToolRecord EndMill{.FEt = 4, .FrS = 1, .SnR = 1, .WSt = 3};

TVectorArray Square(float from, float to) { return Rectangle(from, from, to, to); }

TVectorArray PathOf(const TVectorArray& way, int operation = NoOperation, const TToolRecord& tool = EndMill)
{
    TVectorArray path;
    StartPathHeader(path, 0, tool, FamilyContours);
    LinkPathToOperation(path, 0, operation);
    path.insert(path.end(), way.begin(), way.end());
    FinishPathHeader(path, 0);
    return path;
}

void Put(int layer, const TVectorArray& records) { WriteVectorFile(LayerFileName(layer), records), CountAllLayers(); }

std::vector<TRecordedPath> AllPaths() { return PathsOfDrawing(*ReadAllLayers()); }
bool HasPath(const TVectorArray& drawn) { return LinesWithPath(AllPaths()).holdMostOf(drawn); }

}  // namespace

TEST_CASE_FIXTURE(TEmptyDrawing, "without a record, drawn lines have a path that lies on them or beside them by the cutter's radius")
{
    Put(5, PathOf(Square(19, 51)));
    const struct { const char* what; TVectorArray drawn; bool has; } cases[] = {
        {"the part", Square(20, 50), true}, {"the line that was followed", Square(19, 51), true}, {"a decoration", Square(23, 47), false},
        {"a text", {Start(25, 25), P(30, 35), P(35, 25)}, false}, {"a line across", {Start(0, 35), P(70, 35)}, false},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        CHECK(HasPath(c.drawn) == c.has);
    }
    TVectorArray rows;
    for (float y = 20; y < 40; y += 1.6f) rows.insert(rows.end(), {Start(20, y), Line(50, y, 1)});
    Put(5, PathOf(rows));
    CHECK_FALSE(HasPath({Start(25, 21), P(45, 21), P(45, 34), P(25, 34)}));    // engraved into the floor
}

TEST_CASE_FIXTURE(TEmptyDrawing, "without a record, what a way touches with its flank has a path, and what lies near it, is crossed or cleared has none")
{
    constexpr TToolRecord cone{.FEt = 3, .FrS = 0.1f, .FWi = 45, .SnR = 5, .WSt = 4};
    constexpr TToolRecord ball{.FEt = 5, .FrK = 1.5f, .SnR = 1.5f, .WSt = 6}, laser{.FrS = 0.05f, .SnR = 0.05f, .WSt = 5};
    const auto drawn = Square(20, 50);
    const auto around = [](float beside, float z) {
        const float from = 20 - beside, to = 50 + beside;
        return TVectorArray{Start(from, from), Line(from, from, z), Line(to, from, z), Line(to, to, z), Line(from, to, z), Line(from, from, z)};
    };
    const auto rows = [](float apart) {
        TVectorArray all;
        for (float y = 15; y < 55; y += apart) all.insert(all.end(), {Start(15, y), Line(55, y, 1)});
        return all;
    };
    const struct { const char* what; TToolRecord tool; TVectorArray way; bool has; } cases[] = {
        {"a V groove less deep than the tool goes", cone, around(-1.1f, 1), true}, {"in passes", cone, around(-2.1f, 1) + around(-2.1f, 2), true},
        {"a bevel of 1 mm, cut 0.5 mm deeper", cone, around(0.6f, 1.5f), true}, {"a frame around the part", EndMill, around(1.4f, 4), false},
        {"finely cleared", EndMill, rows(0.1f), false}, {"the rows of a relief", ball, rows(0.3f), false}, {"of a laser", laser, rows(0.05f), false},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        Put(5, PathOf(c.way, NoOperation, c.tool));
        CHECK(HasPath(drawn) == c.has);
    }
    Put(5, PathOf(rows(0.5f)) + PathOf(drawn, NoOperation, cone));
    CHECK(HasPath(drawn));                    // engraved into a floor that another path cleared
}

TEST_CASE_FIXTURE(TEmptyDrawing, "copies of a path are compared with what is drawn beside them, not with the original's contours")
{
    const auto drawn = Square(20, 50);
    const auto way = Square(19, 51);
    const auto copied = [](TVectorArray records, float way) { return TransformRecords({MovePoints, way, 0}, records), records; };
    const auto path = PathOf(way, RecordCamOperation(OperationContourMilling, drawn, "", way, 0));
    const struct { const char* what; TVectorArray copy; bool isOld; } cases[] = {
        {"the same", copied(drawn, 100), false}, {"changed since", copied(Square(20, 46), 100), true}, {"the path alone", {}, false},
    };
    for (const auto& c : cases)
        for (const bool originalFirst : {true, false}) {
            CAPTURE(c.what);
            CAPTURE(originalFirst);
            Put(0, drawn + c.copy), Put(5, originalFirst ? path + copied(path, 100) : copied(path, 100) + path);
            const auto paths = AllPaths();
            REQUIRE(paths.size() == 2);
            CHECK(paths[originalFirst ? 0 : 1].change == 0);
            CHECK((paths[originalFirst ? 1 : 0].change > 0) == c.isOld);
            CHECK(HasPath(drawn));
            if (!c.copy.empty()) CHECK(HasPath(c.copy) != c.isOld);
        }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a record tells alone what has a path, and whether it is older than its drawing, wherever both went together")
{
    const auto drawn = Square(20, 50), other = Square(100, 120), frame = Square(17, 53);        // which lies beside the way, too
    const TVectorArray way = Rectangle(18, 18, 52, 52);
    const int operation = RecordCamOperation(OperationContourMilling, drawn, "", way, 0);
    const TPointTransform stays{}, moved{MovePoints, 100.3f, -7.7f}, turned{TurnPoints, 0.5f, 0, 35, 35}, mirrored{MirrorPointsX, 150};
    const struct { const char* what; TPointTransform path, drawn; bool isOld; } cases[] = {
        {"as it was", stays, stays, false}, {"moved", moved, moved, false}, {"turned", turned, turned, false}, {"mirrored", mirrored, mirrored, false},
        {"the path alone moved", moved, stays, false}, {"the drawing alone moved", stays, moved, true},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        auto path = PathOf(way, operation), now = drawn;
        TransformRecords(c.path, path), TransformRecords(c.drawn, now);
        auto layer = now;
        layer.insert(layer.end(), other.begin(), other.end());
        Put(0, layer), Put(5, path);
        const auto paths = AllPaths();
        REQUIRE(paths.size() == 1);
        CHECK((paths[0].change > 0) == c.isOld);
        CHECK(HasPath(now) != c.isOld);
        CHECK_FALSE(HasPath(other));
        CHECK_FALSE(HasPath(frame));
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a path is old when one of its contours was changed or deleted, but not when it is all that is left")
{
    const auto first = Square(20, 50), second = Square(60, 80);
    const TVectorArray pieces{Start(50, 20), P(20, 20), P(20, 50), Start(20, 50), P(50, 50), P(50, 20)};
    TContourMillingParams deletes{.DeleteOriginals = 'J'};
    const struct { const char* what; TVectorArray drawing; bool isOld; TContourMillingParams settings = {}; } cases[] = {
        {"both there", first + second, false}, {"one in pieces", pieces + second, false}, {"one larger", first + Square(60, 82), true},
        {"one deleted", first, true}, {"nothing drawn any more", {}, false}, {"its contours were to be deleted", Square(1, 2), false, deletes},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        const std::string_view settings(reinterpret_cast<const char*>(&c.settings), sizeof c.settings);
        const auto way = Square(19, 51) + Square(59, 81);
        Put(0, c.drawing), Put(5, PathOf(way, RecordCamOperation(OperationMadeOnce, first + second, settings, way, 0)));
        CHECK((AllPaths()[0].change > 0) == c.isOld);
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "the path of a relief is old once that is another, and its rows are no path of drawn lines")
{
    constexpr int reliefChanged = 6700;
    TVectorArray rows;
    for (float y = 20; y < 40; y += 0.1f) rows.insert(rows.end(), {Start(20, y), Line(50, y, 1)});
    const auto drawn = Square(25, 35);
    const auto setRelief = [](TReliefGrid relief) { SaveWorkGrid(relief, ReliefFileName); };
    setRelief(Pyramid());
    for (const bool follows : {false, true}) {             // as a projection does
        CAPTURE(follows);
        auto path = PathOf(rows);
        RecordSource(path, MadeFromRelief, follows ? drawn : TVectorArray{});
        Put(0, drawn), Put(5, path);
        CHECK(HasPath(drawn) == follows);
        CHECK(AllPaths()[0].change == 0);
    }
    setRelief(GridOf(41, 41, [](int column, int) { return column; }));
    CHECK(AllPaths()[0].change == reliefChanged);
    CreateEmptyFile(ReliefFileName);           // the next job has none
    CHECK(AllPaths()[0].change == 0);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "passes of a path that has a former drawing's link have no record, as it may lead to themselves")
{
    const int next = RecordCamOperation(OperationDepthPasses, PathOf(Square(20, 50), 0), "", {});
    REQUIRE(next == 0);
    Put(5, PathOf(Square(20, 50), next));
    CHECK(AllPaths()[0].contours.empty());
    CHECK(ReadFirstOperation(next).Kind == OperationNone);
}
