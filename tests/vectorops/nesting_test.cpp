#include "paths/orientation.h"
#include "vectorops/nesting.h"

#include "edit/user.h"
#include "paths/contours.h"
#include "paths/path_check.h"
#include "paths/shapes.h"
#include "services/parameter_store.h"
#include "store/elements.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/path_header.h"
#include "store/tool_table.h"
#include "vectorops/nesting_menu.h"
#include "vectorops/parts.h"

namespace {

const TExtentsRecord Plate{{KindBoxMin, -50, 20}, {KindBoxMax, 250, 220}};
constexpr TNestingParams Unturned{.Rotation = 1};

std::vector<TVectorArray> Rectangles(size_t count, double width, double height) { return {count, Rectangle(0, 0, width, height)}; }

}  // namespace

TEST_CASE("a part is an outer contour with all that lies within it; its holes run clockwise")
{
    const TVectorArray mark{Start(2, 2), P(2, 2)}, line{Start(40, 0), P(50, 0)};
    const auto outer = Rectangle(0, 0, 20, 20), hole = Rectangle(5, 5, 15, 15), island = Rectangle(8, 8, 9, 9), other = Rectangle(25, 0, 30, 5);
    const TVectorArray stem{Start(60, 0), P(60, 10)}, bar{Start(55, 10), P(65, 10)};
    std::vector<std::string> parts;
    for (const auto& part : BuildNestingParts(island + line + other + outer + mark + hole + stem + bar)) parts.push_back(Text(part));
    CHECK(parts == std::vector{Text(island + outer + mark + ReversedContours(hole)), Text(line), Text(other), Text(stem + bar)});

    const TVectorArray onEdge{Start(0, 10), P(0, 10)}, onCorner{Start(30, 5), P(30, 5)};
    CHECK(BuildNestingParts(onEdge + outer + other + onCorner).size() == 2);

    auto group = outer + other;
    JoinToGroup(group);
    const auto grouped = BuildNestingParts(line + group);
    REQUIRE(grouped.size() == 2);
    CHECK(Text(grouped[1]) == Text(group));
}

TEST_CASE_FIXTURE(TDrawingUser, "nested parts keep their shapes, their distance and the plate's margin")
{
    std::mt19937 random(3);
    std::vector<TVectorArray> parts;
    for (int i = 0; i < 14; i++) parts.push_back(i % 2 ? Star(random, 5, 8, 25) : Moved(Rectangle(0, 0, 20 + 4 * i, 15), i, 500, 0));
    const auto nested = NestParts(parts, {.Spacing = 1, .Margin = 3}, 0.5f, Plate).value().records;
    CHECK(Area(nested) == doctest::Approx(Area(JoinContours(parts))));
    const auto [min, max] = VectorArrayExtents(nested);
    CHECK((min.x >= -47 && min.y >= 23 && max.x <= 247 && max.y <= 217));
    const auto placed = SplitContours(nested);
    REQUIRE(placed.size() == parts.size());
    for (const auto& part : placed)
        for (const auto& other : placed)
            for (const auto& r : other)
                if (&part != &other) CHECK((Winding(part, r.x, r.y) == 0 && DistanceTo(part, r.x, r.y) > 3.5));
}

TEST_CASE_FIXTURE(TDrawingUser, "rows fill from the bottom left, and holes take small parts")
{
    auto parts = Rectangles(3, 100, 50);
    parts[0] = parts[0] + Rectangle(10, 10, 90, 40);
    parts.insert(parts.begin(), Rectangle(0, 0, 75, 15));
    parts.push_back(Rectangle(0, 0, 70, 15));
    const auto placed = SplitContours(NestParts(parts, Unturned, 0.5f, {Plate.min, {KindBoxMax, 170, 220}}).value().records);
    const std::pair<float, float> corners[] = {{-45, 25}, {-35, 35}, {59, 25}, {-45, 79}, {59, 79}, {-31, 39}};
    REQUIRE(placed.size() == std::size(corners));
    for (size_t i = 0; i < placed.size(); i++) {
        const auto corner = VectorArrayExtents(placed[i]).min;
        CHECK(std::hypot(corner.x - corners[i].first, corner.y - corners[i].second) < 1);
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "what nesting refuses")
{
    CHECK(NestParts(Rectangles(1, 20, 250), {.Rotation = 3}, 0, Plate));
    CHECK(!NestParts(Rectangles(1, 20, 250), Unturned, 0, Plate));
    CHECK(ErrorCode == ErrorPartDoesntFit);
    CHECK(!NestParts(Rectangles(1, 5, 5), Unturned, 50, Plate));
    CHECK(ErrorCode == ErrorNestingClearance);
    CHECK(NestParts(Rectangles(1, 2, 2), {.Margin = 0, .Fineness = 4}, 0, {{KindBoxMin, 0, 0}, {KindBoxMax, 10, 10}}));
}

TEST_CASE_FIXTURE(TDrawingUser, "the plate grows and shrinks with what it has to hold")
{
    for (const size_t count : {4u, 10u}) {
        const auto nested = NestWithPlateGrowth(Rectangles(count, 100, 50), {.Rotation = 1, .PlateGrowth = PlateGrowsInY}, 0, Plate).value();
        const float rowsEnd = 23 + float(count / 2) * 52;
        CHECK(+nested.plate.max.x == 250);
        CHECK(+nested.plate.max.y > rowsEnd);
        CHECK(+nested.plate.max.y < rowsEnd + 35);
        CHECK(SplitContours(nested.records).size() == count);
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "nesting fills an empty layer, and undo brings back the plate")
{
    PutParam(NestingBlock, TNestingParams{.TargetLayer = 2, .Rotation = 1, .PlateGrowth = PlateGrowsInY});
    StoreToolRecord(0, {.FEt = 1, .FrS = 1, .FWi = 0});
    const TVectorArray letterX{Start(600, 0), P(610, 10), Start(600, 10), P(610, 0)};
    auto group = Rectangle(400, 0, 500, 50) + Rectangle(400, 60, 500, 110);
    JoinToGroup(group);
    const auto drawn = Text(group + letterX);
    Restart(drawn);
    CountAllLayers();
    Run(NestOnPlate, "f1 [OK]");               // the originals are still switched on
    CHECK(Layer() == drawn);
    CHECK(Area(ClassifyContours(ReadVectorFile("Layer2.TMP")).closed) == doctest::Approx(10000));
    CHECK(std::ranges::count_if(ReadVectorFile("Layer2.TMP"), StartsGroupShape) == 1);
    CHECK(+PlateExtents.max.y < 150);
    Run(NestOnPlate, "f1 [OK] esc");           // that layer isn't empty any more
    RestoreUndoSnapshot(false);
    CHECK(VectorRecordCount("Layer2.TMP") == 0);
    CHECK(+PlateExtents.max.y == 200);
}

TEST_CASE_FIXTURE(TDrawingUser, "a text may be nested with a letter that touches itself, as an 8 does, but no other contour")
{
    const auto before = std::exchange(DrawingTexts.vectors, [](int) {
        return TVectorArray{Start(10, 10), P(15, 5), P(10, 0), P(5, 5), P(10, 10), P(15, 15), P(10, 20), P(5, 15), P(10, 10)};
    });
    PutParam(NestingBlock, TNestingParams{.TargetLayer = 2});
    StoreToolRecord(0, {.FEt = 1, .FrS = 1, .FWi = 0});
    Restart(Text(Rectangle(0, 2, 30, 30)));
    CountAllLayers();
    Run(NestOnPlate, "[OK] [OK]");             // crossings, and points that coincide
    CHECK(VectorRecordCount("Layer2.TMP") == 0);
    Restart(Text(Rectangle(0, -1, 30, 30)));
    CountAllLayers();
    Run(NestOnPlate, "f1 [OK]");
    CHECK(ReadVectorFile("Layer2.TMP").size() == 14);
    DrawingTexts.vectors = before;
}

TEST_CASE_FIXTURE(TDrawingUser, "a part is dragged by its start and turned with F3; lines beside it stay")
{
    const std::string others = "11(50 50) 10(60 50)";
    Restart("11(10 10) 10(20 10) 10(20 15) 10(10 10) " + others);
    CountAllLayers();
    Plan("~1,1 ~2,2");
    Script::Call([] { Mouse(InputEvent::Kind::MouseDown, {12, 12}, 1); });
    for (int i = 0; i < 3; i++) Script::PressKey(Key::F3);
    Script::Call([] { Mouse(InputEvent::Kind::MouseMove, {30, 40}, 1); });
    Script::Call([] { Mouse(InputEvent::Kind::MouseUp, {30, 40}, 0); });
    Plan("~1,1 r@5,5");
    ArrangePartsInLayer();
    CHECK(Layer() == "11(30 40) 10(30 50) 10(25 50) 10(30 40) " + others);
}

TEST_CASE("each part of a tool path keeps its tool and all its passes; plain contours get none, and stay in front")
{
    const auto first = Rectangle(0, 0, 5, 5), second = Rectangle(9, 9, 15, 15), plain = Rectangle(20, 0, 25, 5);
    auto layer = plain;
    const size_t start = StartPathHeader(layer, 0, {.FEt = 2, .FrS = 1.5f}, 50);
    layer = layer + first + second + first;
    FinishPathHeader(layer, start);
    const auto parts = PartsOfLayer(layer);
    REQUIRE(parts.size() == 3);
    CHECK(Text(parts[0]) == Text(plain));
    CHECK(Text(JoinContours(SplitContours(parts[1]))) == Text(first + first));
    CHECK(+ToolFromHeaderRecords(parts[2]).FrS == 1.5f);
    CheckPoint(parts[2][0], 9, 9);
    CHECK(parts[2].back().kind == KindPathEnd);
}
