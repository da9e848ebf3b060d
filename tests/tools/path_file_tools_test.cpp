#include "tools/path_file_tools.h"

#include <doctest/doctest.h>

#include "services/vector_arrays.h"
#include "store/path_header.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/operation_list.h"
#include "ui/screen.h"

namespace {

struct TPath { int station; float radius; std::string name; };

TVectorArray FileOf(const std::vector<TPath>& paths)
{
    TVectorArray records{{KindContour, -1, -1, 0}, {KindPoint, -2, -2, 0}};          // lines of the drawing
    for (const auto& path : paths) {
        const size_t start = StartPathHeader(records, 0, {.FrText = path.name, .FEt = 1, .FrS = path.radius, .WSt = uint16_t(path.station)}, 50);
        records.push_back({KindContour, float(path.station), 0, 0});
        records.push_back({KindPoint, float(path.station), 5, 0});
        FinishPathHeader(records, start);
    }
    return records;
}

std::string Names(const TVectorArray& records)
{
    std::string names;
    for (const auto& path : CollectPathTools(records)) names += path.Tool.FrText.str().substr(0, 1);
    return names;
}

}  // namespace

TEST_CASE("paths are put in the order of their tools, and nothing gets lost")
{
    const auto records = FileOf({{5, 1, "a"}, {2, 3, "b"}, {5, 1, "c"}, {250, 2, "d"}});
    const struct { int key; const char* order; } cases[] = {
        {OrderByStation, "bacd"}, {OrderByStationDown, "dacb"}, {OrderByName, "abcd"}, {5, "acdb"}, {OrderReversed, "dcba"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.key);
        WriteVectorFile("Layer0.TMP", records);
        OrderPathsByTool("Layer0.TMP", c.key);
        const auto ordered = ReadVectorFile("Layer0.TMP");
        CHECK(Names(ordered) == c.order);
        REQUIRE(ordered.size() == records.size());
        CHECK(float(ordered[1].x) == -2);
    }
}

TEST_CASE("the tools of paths are edited together; those left alone stay linked to their operations")
{
    StartScreen();
    auto records = FileOf({{1, 1, "a"}, {2, 1, "b"}});
    const auto paths = CollectPathTools(records);
    for (const auto& path : paths) records[size_t(path.Record) + 1].y = 100;
    WriteVectorFile("Layer0.TMP", records);
    Script::PressKeys("\x19" "Neu\r");       // Ctrl+Y empties the field
    Script::PressKey(Key::F1);
    EditPathFileTools("Layer0.TMP");
    records = ReadVectorFile("Layer0.TMP");
    CHECK(Names(records) == "Nb");
    CHECK(FindPathOperation(records, size_t(paths[0].Record)) == NoOperation);
    CHECK(FindPathSource(records, size_t(paths[0].Record)) == 0);              // it still tells what the path was made from
    CHECK(float(records[size_t(paths[1].Record) + 1].y) == 100);
    CHECK(RestoreUndoSnapshot(false));
    CHECK(Names(ReadVectorFile("Layer0.TMP")) == "ab");
}

TEST_CASE("one station with two different tools is told once")
{
    StartScreen();
    WriteVectorFile("Layer0.TMP", FileOf({{3, 0.1f, "a"}, {3, 0.2f, "b"}, {3, 0.3f, "c"}}));
    Script::PressButton("OK");
    OrderPathsByTool("Layer0.TMP", OrderByName);
    CHECK(Script::Done());
}

TEST_CASE("a path whose header holds an impossible tool is named")
{
    StartScreen();
    TVectorArray records;
    StartPathHeader(records, 0, {.FEt = 3, .FrS = 1, .WSt = 1}, 50);
    CHECK(CheckPathTools(records));
    StartPathHeader(records, 0, {.FEt = 1e30f, .FrS = 1, .WSt = 1}, 50);
    Script::PressButton("OK");
    CHECK_FALSE(CheckPathTools(records));
    CHECK(Script::Done());
}
