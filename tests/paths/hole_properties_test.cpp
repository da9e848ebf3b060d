#include "paths/hole_properties.h"

#include "paths/contour_machining.h"
#include "services/vector_arrays.h"
#include "store/object_properties.h"
#include "store/screen.h"
#include "store/vectors.h"
#include "support/menus.h"
#include "tools/element_classes.h"
#include "ui/soft_cursor.h"

namespace {

const TVectorArray ClosedContour{Start(10, 10), P(10, 30), P(30, 30), P(30, 10), P(10, 10)};      // clockwise
const TVectorArray OpenPath{Start(50, 10), P(60, 20), P(70, 10)};

TVectorArray With(float z, TVectorArray element)
{
    element[0].z = z;
    return element;
}

struct TSelected : TEmptyDrawing {
    void choose(int entry, const TVectorArray& records, std::string_view thenPressed = "")      // of the menu, for this selection
    {
        WriteVectorFile("VekAR1.TMP", records);
        SetSelectionActive(true);
        CursorX = CursorY = 0;                 // where the menu opens
        ChooseEntry(entry);
        if (!thenPressed.empty()) Script::PressButton(thenPressed);
        EditMachiningProperty();
    }
};

}  // namespace

TEST_CASE("what a selection is made of, and whose properties it has")
{
    const TVectorArray point{Start(5, 5), P(5, 5)}, group{Start(0, 0), P(9, 0), P(0, 0), P(2, 2, PenUpDepth), P(3, 2), P(4, 4)};
    const struct { TVectorArray records; int separateLines, classes, object; } cases[] = {
        {With(-1012, ClosedContour), LinesAreUnsuitable, ClosedContours, 12},
        {With(-2, OpenPath), LinesAreUnsuitable, OpenPaths, -2},
        {With(-1003, point), LinesAreUnsuitable, SinglePoints, 3},
        {With(-1012, ClosedContour) + With(-1005, OpenPath), LinesAreUnsuitable, ClosedContours | OpenPaths, 12},
        {TVectorArray{Start(0, 0), P(1, 1), Line(5, 5, -1)} + ClosedContour, LinesAreUnsuitable, 0, 0},
        {ClosedContour + TVectorArray{Start(0, 0), P(1, 1), Line(5, 5, -1)}, LinesCountAsPoints, ClosedContours | OpenPaths, 0},
        {With(-2, group), LinesAreUnsuitable, ClosedContours | OpenPaths, -2},
        {{Start(1, 1)}, LinesAreUnsuitable, 0, 0},
    };
    for (const auto& c : cases) {
        CAPTURE(Text(c.records));
        WriteVectorFile("VekAR1.TMP", c.records);
        const auto found = ClassifyPathElements("VekAR1.TMP", c.separateLines);
        CHECK(found.Classes == c.classes);
        CHECK(found.Object == c.object);
    }
}

TEST_CASE("every element gets a number of its own and the same properties")
{
    WriteObjectProperties({{3, "RELIEF 1"}, {4, "STRECK 7"}});
    WriteVectorFile("VekAR1.TMP", ClosedContour + With(-1004, OpenPath) + With(-1003, OpenPath));
    REQUIRE(AssignObjectProperty("VekAR1.TMP", "STRECK", "1 2", false));
    const auto records = ReadVectorFile("VekAR1.TMP");
    CHECK(ObjectNumberOfZ(records[0].z) == 5);
    CHECK(ObjectNumberOfZ(records[5].z) == 4);
    CHECK(ObjectNumberOfZ(records[8].z) == 6);
    for (const int number : {4, 5, 6}) CHECK(ReadObjectProperties(number) == "STRECK 1 2");
    CHECK(ReadObjectProperties(3) == "RELIEF 1");          // another element may have it
}

TEST_CASE_FIXTURE(TSelected, "contours are marked to be cut out, each in the direction for its side")
{
    enum { Inside = 1, Outside, Pocket, AsPath, None = 9 };
    choose(Inside, With(-1012, ClosedContour));
    CHECK_FALSE(SelectionActive);
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == "11(10 10 -1) 10(30 10) 10(30 30) 10(10 30) 10(10 10)");
    CHECK(RestoreUndoSnapshot(false));
    CHECK(SelectionActive);
    CHECK(Text(ReadVectorFile("VekAR1.TMP")) == Text(With(-1012, ClosedContour)));

    CreateEmptyFile("Layer0.TMP");
    choose(Outside, ClosedContour);
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == Text(With(-2, ClosedContour)));

    CreateEmptyFile("Layer0.TMP");
    choose(Pocket, ClosedContour);
    const auto pocket = ReadVectorFile("Layer0.TMP");
    CHECK(HoleOperationOfElement(pocket[0].z, ReadAllObjectProperties()).Kind == ObjectPocket);

    CreateEmptyFile("Layer0.TMP");
    choose(AsPath, OpenPath);
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == Text(With(-4, OpenPath)));
}

TEST_CASE_FIXTURE(TSelected, "only closed contours can be cut out; whatever else is selected stays as it is")
{
    const auto mixed = ClosedContour + TVectorArray{Start(1, 1), P(2, 2)};
    choose(1, mixed, "OK");
    CHECK(SelectionActive);
    CHECK(Text(ReadVectorFile("VekAR1.TMP")) == Text(mixed));
}

TEST_CASE_FIXTURE(TSelected, "pockets may lie side by side or run into each other, but none is made around an island")
{
    constexpr int pocket = 3;
    const auto outline = Rectangle(10, 10, 60, 50), island = Rectangle(30, 20, 40, 30);
    const auto frame = Rectangle(10, 10, 60, 16) + Rectangle(54, 10, 60, 50) + Rectangle(10, 44, 60, 50) + Rectangle(10, 10, 16, 50);
    TVectorArray group = outline + island;
    group[outline.size()] = P(island[0].x, island[0].y, PenUpDepth);
    const struct { const char* what; TVectorArray records; bool refused; } cases[] = {
        {"side by side", outline + Rectangle(70, 10, 90, 50), false}, {"overlapping", outline + Rectangle(50, 20, 90, 40), false},
        {"a frame of bars", frame, false}, {"one around another pocket", frame + Rectangle(30, 25, 40, 35), false},
        {"an island", outline + island, true}, {"an island in a group", group, true}, {"one in a bar of the frame", frame + Rectangle(20, 12, 40, 14), true},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        CreateEmptyFile("Layer0.TMP");
        choose(pocket, c.records, c.refused ? "OK" : "");
        CHECK(Script::Done());
        CHECK(SelectionActive == c.refused);
        if (c.refused) CHECK(Text(ReadVectorFile("VekAR1.TMP")) == Text(c.records));
    }
}

TEST_CASE("outputs learn how an element's hole is made")
{
    WriteObjectProperties({{1, "BOHRUN    2.500"}, {2, "SPIRBO 3 0.5 4"}, {3, "SENKUN    0.500    5.000   45.000    1.600"}, {4, "STRECK 5"}});
    const struct { float z; int kind; float values[4]; } cases[] = {
        {-1001, ObjectDrilling, {2.5f}}, {-1002, ObjectSpiralDrilling, {3, 0.5f, 4}}, {-1003, ObjectCountersink, {0.5f, 5, 45, 1.6f}},
        {-1004, ObjectNone, {}}, {-1005, ObjectNone, {}}, {-1, ObjectNone, {}},
    };
    for (const auto& c : cases) {
        const auto operation = HoleOperationOfElement(c.z, ReadAllObjectProperties());
        CHECK(operation.Kind == c.kind);
        CHECK(std::ranges::equal(operation.Values, c.values));
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a hole that no window would have made, or that would fill the memory, stops the output")
{
    const TToolRecord fine{.FEt = 3, .FrS = 0.05f, .WSt = 1, .STi = 0.1f};
    const std::pair<const char*, const char*> lines[] = {
        {"SENKUN", "2 999999 45 1"}, {"SENKUN", "2 4 45 99999999"}, {"SPIRBO", "4 0.00001 2"}, {"BOHRUN", "-3"},
        {"SENKUN", "900 400 45 1"}, {"SENKUN", "0 400 0.2 1"},
        {"BOHRUN", "0.04"}, {"SPIRBO", "0.04 0.5 2"}, {"SENKUN", "1 3 45 0.04"},               // narrower than the tool
    };
    for (const auto& [code, values] : lines) {
        INFO(code, " ", values);
        TVectorArray hole{{KindContour, 10, 10, 0}, {KindPoint, 10, 10, 0}}, path;
        ErrorCode = 0;
        REQUIRE(AssignObjectProperty(hole, code, values));
        Script::PressButton("OK");
        CHECK_FALSE(AppendMachinedContours(hole, 0, fine, path));
        CHECK(Script::Done());
        CHECK(path.empty());
    }
}
