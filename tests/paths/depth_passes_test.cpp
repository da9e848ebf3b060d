#include "paths/depth_passes.h"

#include <set>

#include "paths/contours.h"
#include "paths/cuts.h"
#include "services/quiet_files.h"
#include "store/path_header.h"
#include "store/screen.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "tools/milling_params.h"
#include "tools/operation_list.h"

namespace {

TToolRecord ToolOfDepth(float depth)
{
    TToolRecord tool;
    tool.FEt = depth, tool.FrS = 0.5f, tool.FWi = 30;
    return tool;
}

// The depths at which the tool passes a place.
std::set<float> LevelsAt(const TVectorArray& path, float x, float y)
{
    std::set<float> levels;
    for (const auto& r : path)
        if (r.kind == KindLine && std::hypot(r.x - x, r.y - y) < 0.001f) levels.insert(std::round(r.z * 1000) / 1000);
    return levels;
}

double GreatestStep(const TVectorArray& path)              // down at one place, or nearly so
{
    double step = 0;
    for (const auto& cut : CutsOf(path))
        if (cut.from.kind == KindLine && PointDistance(cut.from, cut.to) < 0.001f) step = std::max(step, double(cut.to.z) - cut.from.z);
    return step;
}

const TVectorArray Square = Rectangle(0, 0, 20, 20), Line2D{Start(0, 0), P(20, 0), P(20, 20)};

}  // namespace

TEST_CASE("the depth is reached in passes, no deeper than the infeed and than was asked")
{
    const struct { float depth; TDepthPassSettings how; std::set<float> levels; } cases[] = {
        {3, {.infeed = 1}, {1, 2, 3}},
        {3.0018f, {.infeed = 1}, {1.001f, 2.001f, 3.002f}},             // so little more takes no pass
        {2.5f, {.infeed = 1, .equalPasses = false}, {1, 2, 2.5f}},
        {2.4f, {.infeed = 0.8f}, {0.8f, 1.6f, 2.4f}},
        {2, {.extraDepth = 5, .infeed = 1}, {6, 7}},
        {2, {.infeed = 0}, {2}},
        {0, {.extraDepth = 1, .infeed = 1}, {1}},
    };
    for (const auto& c : cases)
        for (const float angle : {90.0f, 45.0f, 10.0f})
            for (const bool contourWise : {false, true})
                for (const auto& contour : {Square, Line2D}) {
                    CAPTURE(c.depth);
                    CAPTURE(angle);
                    auto how = c.how;
                    how.plungeAngle = angle, how.contourWise = contourWise;
                    const auto path = CutInDepthPasses(contour, ToolOfDepth(c.depth), how);
                    REQUIRE(path);
                    CHECK(LevelsAt(*path, 20, 20) == c.levels);
                    CHECK(DeepestOf(*path) == doctest::Approx(c.depth + how.extraDepth));
                    CHECK(FarthestCut(*path, contour) < 0.001);
                    if (angle < 90) CHECK(GreatestStep(*path) < 0.051 + how.extraDepth);
                }
    const auto surface = CutInDepthPasses(Square, ToolOfDepth(0), {});
    REQUIRE(surface);
    CHECK(Text(*surface) == Text(Square));
}

TEST_CASE("3-D lines keep their shape in each pass, and a closed contour is cut without lifting")
{
    const TVectorArray ramp{Start(0, 0), Line(0, 0, 1), Line(30, 0, 4), Line(60, 0, 2)};
    const auto path = CutInDepthPasses(ramp, ToolOfDepth(0), {.infeed = 2});
    REQUIRE(path);
    CHECK(Text(*path) == "11(0 0) 12(0 0 0.5) 12(30 0 2) 12(60 0 1) 11(0 0) 12(0 0 1) 12(30 0 4) 12(60 0 2)");

    const auto lifts = [](bool contourWise) {
        const auto cut = CutInDepthPasses(Square + Moved(Square, 0, 50, 0), ToolOfDepth(3), {.infeed = 1, .contourWise = contourWise});
        return std::ranges::count(*cut, uint8_t(KindContour), &TVectorRecord::kind);
    };
    CHECK(lifts(true) == 2);
    CHECK(lifts(false) == 6);
}

TEST_CASE("holding tabs get no extra depth")
{
    const TVectorArray contour{Start(0, 0), P(20, 0), P(20, 20), P(0, 20), P(0, 3), Line(0, 3, 2.8f), {KindToolPlunge, 0, 0, 0.1f}, Line(0, 0, 2.8f)};
    for (const float angle : {90.0f, 30.0f, 4.0f}) {
        CAPTURE(angle);
        const auto path = CutInDepthPasses(contour, ToolOfDepth(3), {.extraDepth = 0.2f, .infeed = 1, .plungeAngle = angle});
        REQUIRE(path);
        CHECK(*LevelsAt(*path, 20, 20).rbegin() == doctest::Approx(3.2));
        for (const auto& cut : CutsOf(*path)) {
            const bool onTab = cut.from.x == 0 && cut.to.x == 0 && std::max(+cut.from.y, +cut.to.y) <= 3 && cut.from.y != cut.to.y;
            if (onTab) CHECK(std::max(+cut.from.z, +cut.to.z) < 2.801);
        }
    }
    const TVectorArray startsOnTab{Start(0, 0), Line(0, 0, 2.8f), Line(0, 3, 2.8f), P(0, 3), P(0, 20), P(20, 0), P(3, 0), Line(3, 0, 2.8f), Line(0, 0, 2.8f)};
    const auto path = CutInDepthPasses(startsOnTab, ToolOfDepth(3), {.extraDepth = 0.2f, .infeed = 1});
    REQUIRE(path);
    CHECK(*LevelsAt(*path, 0, 0).rbegin() == doctest::Approx(2.8));
}

TEST_CASE_FIXTURE(TBoxesAnswered, "a helix sinks along a closed contour and levels its ground; an open one can't have it")
{
    Script::Start();
    const auto path = CutInDepthPasses(Square, ToolOfDepth(2), {.infeed = 1, .plungeAngle = 4});
    REQUIRE(path);
    CHECK(Text({path->begin(), path->begin() + 7}) == "11(0 0) 12(0 0) 12(20 0 0.25) 12(20 20 0.5) 12(0 20 0.75) 12(0 0 1) 12(20 0 1.25)");
    CHECK(Text({path->end() - 5, path->end()}) == "12(0 0 2) 12(20 0 2) 12(20 20 2) 12(0 20 2) 12(0 0 2)");
    CHECK_FALSE(CutInDepthPasses(Line2D, ToolOfDepth(2), {.infeed = 1, .plungeAngle = 4}));
}

TEST_CASE("passes that each take away the same")
{
    TVectorArray path;
    REQUIRE(AppendRampedPasses(path, Line2D, {.depth = 3, .count = 3, .equalSections = true}, ToolOfDepth(3)));
    const auto levels = LevelsAt(path, 20, 20);
    REQUIRE(levels.size() == 3);
    float above = 0;
    std::vector<double> sections;
    for (const float depth : levels) {
        const auto width = [](double z) { return 1 + 2 * z * std::tan(30 * M_PI / 180); };       // when the cut is that deep, at the surface
        sections.push_back(depth * (1 + width(depth)) / 2 - above * (1 + width(above)) / 2);
        above = depth;
    }
    for (const double section : sections) CHECK(section == doctest::Approx(sections[0]).epsilon(0.002));
}

TEST_CASE("paths of a layer: each with its own tool, marked, and leading back to what they were made from")
{
    TVectorArray layer;
    for (const float depth : {1.0f, 2.0f}) {
        const size_t start = StartPathHeader(layer, 0, ToolOfDepth(depth), 50);
        layer.insert(layer.end(), Line2D.begin(), Line2D.end());
        layer.insert(layer.end() - 1, {KindToolDepths, 0.5f, depth, 1});            // slowly at the end
        FinishPathHeader(layer, start);
    }
    const auto passes = GenerateDepthPasses(layer, ToolOfDepth(9), {.infeed = 0.5f});
    REQUIRE(passes);
    CHECK(LevelsAt(*passes, 20, 20) == std::set<float>{0.5f, 1, 1.5f, 2});
    CHECK(std::ranges::count_if(*passes, [](const auto& r) { return r.kind == 155 && r.y == 1; }) == 2);
    CHECK(std::ranges::count_if(*passes, [](const auto& r) { return r.kind == 156 && r.x == 0.5f; }) == 6);
    CHECK(WholeOfFloat(passes->front().z) == std::ranges::find(*passes, uint8_t(KindPathEnd), &TVectorRecord::kind) - passes->begin() + 1);
    std::string before;
    for (size_t i = 0; i < passes->size(); i++)
        if ((*passes)[i].kind == KindBoxMin) before += Text(ReadVectorFile(ReadCamOperation(FindPathOperation(*passes, i)).QueueFile)) + ' ';
    CHECK(before == Text(layer) + ' ');
}

TEST_CASE("a helical hole goes down in turns already, and gets no more than the extra depth")
{
    const TVectorArray helix{Start(50, 50), Line(51, 50, 1), Line(50, 50, 2)};
    for (const int inTurns : {0, 1426}) {
        TVectorArray path;
        StartPathHeader(path, 0, ToolOfDepth(2), 70);
        path.insert(path.end(), helix.begin(), helix.end());
        FinishPathHeader(path, 0);
        TPathSettings settings;
        settings.GoesDownInTurns = int16_t(inTurns);
        const std::string_view data{reinterpret_cast<const char*>(&settings), sizeof settings};
        LinkPathToOperation(path, 0, RecordCamOperation(OperationMadeOnce, helix, data, helix));
        WriteToolToPathHeader(std::span(path).subspan(RecordsBeforeTool), ToolOfDepth(2));             // also when its tool was changed
        const auto passes = CutInDepthPasses(path, ToolOfDepth(2), {.extraDepth = 0.2f, .infeed = 1});
        REQUIRE(passes);
        const auto ways = SplitContours(*passes);
        CHECK(ways.size() == (inTurns == 0 ? 2 : 1));
        if (inTurns != 0) CHECK(Text(ways[0]) == "11(50 50) 12(50 50 0.2) 12(51 50 1.2) 12(50 50 2.2)");
    }
}
