// The drawing or the tool list changes after paths were made.
#include "documents/path_sources.h"
#include "machining/workshop.h"
#include "services/text_records.h"
#include "store/drawing_texts.h"
#include "store/text_store.h"
#include "text/text_options.h"
#include "tools/path_file_tools.h"

namespace {

struct TChangingUser : TMachinist {
    static constexpr int MillContour = 797, AsDrawn = 798;

    static TVectorArray Layer(int layer) { return ReadVectorFile(LayerFileName(layer)); }
    static void Store(int layer, const TVectorArray& records)
    {
        WriteVectorFile(LayerFileName(layer), records);
        CountAllLayers();
    }
    static void Transform(int layer, const TPointTransform& transform)
    {
        auto records = Layer(layer);
        TransformRecords(transform, records);
        Store(layer, records);
    }
    static bool PathsAreOld() { return !FindOldPaths(std::vector{0, Target}).layers.empty(); }
    static size_t PathCount() { return CollectPathTools(Layer(Target)).size(); }
    void mill(const TVectorArray& drawing, int command = MillContour)
    {
        milling.ClearingMethod = ClearingNone;
        Draw(drawing, false);
        run(command, "f1");
        REQUIRE(PathCount() == 1);
        REQUIRE(!PathsAreOld());
    }
};

const TVectorArray Hole = Rectangle(30, 25, 36, 31), Elsewhere = Rectangle(5, 50, 10, 58);
constexpr TPointTransform Moved{MovePoints, 7, 5}, Turned{TurnPoints, float(Pi / 3), 0, 30, 30}, Mirrored{MirrorPointsX, 75}, Smaller{ScalePoints, 0.8f, 0.8f};

}  // namespace

TEST_CASE_FIXTURE(TChangingUser, "a path is old when contours of it were moved, edited, drawn anew or deleted, and not when all are gone or went with it")
{
    using TChange = std::function<void()>;
    const auto draw = [](const TVectorArray& drawing) { return [=] { Store(0, drawing); }; };
    const auto transform = [](const TPointTransform& transform, std::initializer_list<int> layers) {
        return [=, all = std::vector(layers)] { for (const int layer : all) Transform(layer, transform); };
    };
    const auto copy = [](int layer) {
        const auto before = Layer(layer);
        Transform(layer, Moved);
        Store(layer, before + Layer(layer));
    };
    auto edited = LShape(), turnedRound = LShape();
    edited[2].x += 4;
    std::ranges::reverse(turnedRound);
    std::swap(turnedRound.front().kind, turnedRound.back().kind);
    TVectorArray inPieces;
    for (size_t i = 1; i < LShape().size(); i++) inPieces = inPieces + TVectorArray{Start(LShape()[i - 1].x, LShape()[i - 1].y), LShape()[i]};
    const struct { const char* what; TChange change; bool isOld; } cases[] = {
        {"moved", transform(Moved, {0}), true}, {"turned", transform(Turned, {0}), true},
        {"mirrored", transform(Mirrored, {0}), true}, {"smaller", transform(Smaller, {0}), true},
        {"moved far away", transform({MovePoints, 300, 0}, {0}), true}, {"a corner moved", draw(edited + Hole), true},
        {"the hole moved", draw(LShape() + Elsewhere + Rectangle(40, 20, 46, 26)), true},
        {"both moved", transform(Moved, {0, Target}), false}, {"both turned", transform(Turned, {0, Target}), false},
        {"both mirrored", transform(Mirrored, {0, Target}), false},
        {"both smaller", transform(Smaller, {0, Target}), false}, {"the path moved", transform(Moved, {Target}), false},
        {"copied", [=] { copy(0), copy(Target); }, false}, {"the path copied", [=] { copy(Target); }, false},
        {"deleted", draw({}), false}, {"the hole deleted", draw(LShape()), true}, {"another one drawn", draw(LShape() + Hole + Elsewhere), false},
        {"another one in its place elsewhere", draw(Elsewhere), false}, {"turned round", draw(turnedRound + Hole), false},
        {"in pieces", draw(inPieces + Hole), false},
    };
    for (const int command : {+MillContour, +AsDrawn})
        for (const auto& c : cases) {
            INFO(c.what);
            mill(LShape() + Hole, command);
            c.change();
            CHECK(PathsAreOld() == c.isOld);
        }
}

TEST_CASE_FIXTURE(TChangingUser, "paths of changed contours go when these are milled again, and those of other jobs stay")
{
    const struct { const char* what; TVectorArray drawing; float allowance, radius; int station; size_t paths; } cases[] = {
        {"the same", LShape(), 0, 1, 1, 1}, {"roughing", LShape(), 1, 1, 1, 2}, {"another tool", LShape(), 0, 0.5f, 2, 2},
        {"its tool corrected", LShape(), 0, 0.5f, 1, 1},
        {"larger", Rectangle(13, 13, 62, 50), 0, 1, 1, 1}, {"another drawing", Elsewhere, 0, 1, 1, 2}, {"with a hole", LShape() + Hole, 0, 1, 1, 1},
    };
    for (const auto& c : cases) {
        INFO(c.what);
        milling.Allowance = 0;
        StoreToolRecord(0, EndMill);
        mill(LShape());
        const auto before = Layer(Target);
        Store(0, c.drawing);
        auto tool = EndMill;
        tool.FrS = c.radius, tool.WSt = uint16_t(c.station);
        StoreToolRecord(0, tool);
        milling.Allowance = c.allowance;
        run(MillContour, "f1");
        CHECK(PathCount() == c.paths);
        CHECK(!PathsAreOld());
        CHECK(RestoreUndoSnapshot(false));
        CHECK(Text(Layer(Target)) == Text(before));
    }
    milling.Allowance = 0;
    StoreToolRecord(0, EndMill);
    for (const int16_t side : {SideRaised, SideRecessed}) {                // a round along the wall of a pocket leaves its floor cleared
        Draw(LShape(), false);
        milling.MachiningSide = side;
        for (const int16_t method : {ClearingSortedLines, ClearingNone}) milling.ClearingMethod = method, run(MillContour, "f1");
        CHECK(PathCount() == (side == SideRecessed ? 2 : 1));
    }
    milling.MachiningSide = SideRaised;
    mill(LShape() + Hole);
    Store(0, LShape());                       // fewer than before
    run(MillContour, "f1");
    CHECK(PathCount() == 1);
}

TEST_CASE_FIXTURE(TChangingUser, "copies of a path stay when its contour is milled again")
{
    for (const int command : {+MillContour, +AsDrawn}) {
        mill(LShape(), command);
        const auto before = Layer(Target);
        Transform(Target, Moved);
        Store(Target, Layer(Target) + before);
        run(command, "f1");
        CHECK(PathCount() == 2);
    }
}

TEST_CASE_FIXTURE(TChangingUser, "feeds, speed and station are those of the tool list, unless the path has its own")
{
    auto tool = EndMill;
    tool.VXY = 0.8f, tool.EVZ = 0.3f, tool.Spd = 20000;
    StoreToolRecord(0, tool);
    mill(LShape());
    auto now = tool, wider = tool;
    now.VXY = 0.4f, now.EVZ = 0.1f, now.Spd = 10000, now.WSt = 7;
    wider.FrS = 2, wider.VXY = 0.4f;
    const auto toolThere = [](const TVectorArray& layer) { return CollectPathTools(layer).at(0).Tool; };
    for (const auto& listed : {now, wider}) {
        const auto wanted = listed.FrS == tool.FrS ? listed : tool;
        StoreToolRecord(0, listed);
        auto layer = Layer(Target);
        TakeFeedsOfToolList(layer);
        CHECK(+toolThere(layer).VXY == +wanted.VXY);
        CHECK(+toolThere(layer).EVZ == +wanted.EVZ);
        CHECK(+toolThere(layer).Spd == +wanted.Spd);
        CHECK(+toolThere(layer).WSt == +wanted.WSt);
        CHECK(ToolRowOf(layer, RecordsBeforeTool) == 0);

        auto own = tool;
        own.VXY = 0.6f;
        WriteToolToPathHeader(std::span(layer).subspan(RecordsBeforeTool).first<8>(), own);
        TakeFeedsOfToolList(layer);
        CHECK(+toolThere(layer).VXY == +own.VXY);
    }
}
