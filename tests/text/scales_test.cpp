#include <algorithm>
#include <map>

#include "program/user.h"
#include "services/vector_arrays.h"
#include "store/plane_geometry.h"
#include "store/vectors.h"
#include "text/scales/scale_files.h"
#include "text/scales/scale_labels.h"

namespace {

TScale ScaleOf(TScaleSettings settings, TScaleKind kind = StraightScale)
{
    settings.ScaleKind = uint8_t(kind);
    return {settings, {}};
}

}  // namespace

TEST_CASE("a ruler has one tick in each place, that of the coarsest level")
{
    auto scale = ScaleOf({});
    const auto ticks = ScaleTicks(scale).value();
    std::map<float, int> ofLength;
    for (size_t i = 0; i < ticks.size(); i += 2) {
        CHECK(+ticks[i].x == float(i / 2));
        ofLength[+ticks[i + 1].y]++;
    }
    CHECK(ofLength == std::map<float, int>{{3.5f, 80}, {5, 10}, {8, 11}});
    CHECK(scale.labelCount == 11);
}

TEST_CASE("scales begin and end where their settings say")
{
    const struct { TScale scale; size_t ticks; const char *first, *last; } cases[] = {
        {ScaleOf({.OriginX = 5, .Length = 10, .Angle = 90}), 11, "11(5 0) 10(-3 0)", "11(5 10) 10(-3 10)"},
        {ScaleOf({.Length = 300, .StraightTickSide = 'Z', .Levels = {{0.1f, 2}}}), 3001, "11(0 -1) 10(0 1)", "11(300 -1) 10(300 1)"},
        {ScaleOf({}, CircularScale), 181, "11(-50 0) 10(-58 0)", "11(50 0) 10(58 0)"},
        {ScaleOf({.StartAngle = 90, .EndAngle = 180, .CircularTickSide = 'I'}, CircularScale), 271, "11(0 50) 10(0 42)", "11(-50 0) 10(-42 0)"},
        {ScaleOf({.StartAngle = 360, .Levels = {{90, 8}}}, CircularScale), 4, "11(50 0) 10(58 0)", "11(0 50) 10(0 58)"},      // not twice in one place
        {ScaleOf({.StartAngle = 0, .EndAngle = 360, .Levels = {{90, 8}}}, CircularScale), 4, "11(50 0) 10(58 0)", "11(0 50) 10(0 58)"},
        {ScaleOf({.Division = DivisionArcSine, .AsinCount = 9}), 19, "11(50 0) 10(50 8)", "11(-50 0) 10(-50 8)"},
    };
    for (auto c : cases) {
        const auto ticks = ScaleTicks(c.scale).value();
        REQUIRE(ticks.size() == 2 * c.ticks);
        CHECK(Text({ticks.begin(), ticks.begin() + 2}) == c.first);
        CHECK(Text({ticks.end() - 2, ticks.end()}) == c.last);
    }
    auto endless = ScaleOf({.Length = 9999, .Levels = {{0.001f}}});
    CHECK(!ScaleTicks(endless));
}

TEST_CASE_FIXTURE(TProgramUser, "however labels are turned, none of a dial reaches into its ticks")
{
    for (const char placement : {'H', 'V', 'K', 'Z', 'S'}) {
        for (const char direction : {'N', 'P'}) {
            CAPTURE(placement);
            CAPTURE(direction);
            auto dial = ScaleOf({.StartAngle = 360, .Levels = {{30, 8, 0, TickLine, 'J'}}, .TextDirection = direction, .TextPlacement = placement},
                                CircularScale);
            ScaleTicks(dial);
            NumberScaleLabels(dial);
            for (auto& label : dial.labels) label.height = 4;
            TVectorArray letters;
            REQUIRE(AppendScaleLabels(dial, letters));
            const auto radius = [](const TVectorRecord& point) { return PointDistance(point, P(0, 0)); };
            CHECK(radius(std::ranges::min(letters, {}, radius)) > 58);
            CHECK(radius(std::ranges::max(letters, {}, radius)) < 68);
        }
    }
}

TEST_CASE("a scale that is made longer goes on with its numbers, not with those of an earlier numbering")
{
    auto scale = ScaleOf({.Length = 100, .NumberStart = 0, .NumberStep = 5});
    const auto number = [&](float length, int step) {
        scale.settings.Length = length, scale.settings.NumberStep = step;
        ScaleTicks(scale);
        NumberScaleLabels(scale);
    };
    number(100, 5);
    number(20, 10);
    scale.settings.Length = 100;
    ScaleTicks(scale);
    CHECK(scale.labels[2].text == "20");
    CHECK(scale.labels[10].text == "100");
}

TEST_CASE("a scale comes back from its file, and one of another length is refused")
{
    auto scale = ScaleOf({.Length = 20, .NumberStart = 0, .NumberStep = 10});
    ScaleTicks(scale);
    NumberScaleLabels(scale);
    const auto bytes = ScaleFileBytes(scale);
    CHECK(bytes.size() == 980);
    const auto loaded = ScaleOfFileBytes(bytes).value();
    CHECK(+loaded.settings.Length == 20);
    CHECK(loaded.labelCount == 3);
    CHECK(loaded.labels[2].text == "20");
    CHECK(!ScaleOfFileBytes(bytes + std::string(10, 0)));
    CHECK(!ScaleOfFileBytes(std::string(980, '\xFF')));
}

TEST_CASE_FIXTURE(TProgramUser, "a user shortens a scale, numbers it and makes it; a cancelled level stays")
{
    choose(Scale);
    choose(ScaleLength);
    Script::PressKeys("20\r");
    choose(ScaleLevel);
    Script::PressKeys("3\r\x1B");
    choose(ScaleTexts);
    choose(ScaleNumbers);
    Script::PressKeys("0\r10\r");
    choose(ScaleText);
    Script::PressKeys("\x19" "Null\r");     // Ctrl+Y empties the line
    choose(BackToDrawing);
    choose(CreateScale);
    run();

    const auto records = ReadVectorFile("Layer0.TMP");
    REQUIRE(records.size() > 42);
    CHECK(ReadScaleWorkFile().labels[0].text == "Null");
    CHECK(Text({records.begin() + 40, records.begin() + 42}) == "11(20 0) 10(20 8)");
    CHECK(std::ranges::all_of(records.begin() + 42, records.end(), [](const auto& letter) { return letter.y >= 9.99f; }));
    CHECK(ReadScaleWorkFile().labels[2].text == "20");
}

TEST_CASE_FIXTURE(TProgramUser, "each scale is added where its user has put it")
{
    choose(Scale);
    choose(ScaleLength);
    Script::PressKeys("10\r");
    choose(CreateScale);
    choose(Scale);
    choose(PlaceScale);
    Script::PressKeys("50 50\r");
    choose(CreateScale);
    run();
    const auto records = ReadVectorFile("Layer0.TMP");
    const auto ticksAt = [&](float y) { return std::ranges::count_if(records, [=](const auto& r) { return r.kind == KindContour && r.y == y; }); };
    CHECK(ticksAt(0) == 11);
    CHECK(ticksAt(50) == 11);
}
