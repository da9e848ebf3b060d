#include "machines/output/start_window.h"
#include "machines/output/status_window.h"
#include "machines/workshop.h"
#include "services/vector_arrays.h"

namespace {

// Two contours: records 12 to 15 with three sides of 10, and 16 to 17.
TOutputJob TwoContours()
{
    return JobOf({{Cutter(1, 1), {{KindContour, 0, 0}, {KindPoint, 10, 0}, {KindPoint, 10, 10}, {KindPoint, 0, 10}, {KindContour, 50, 0}, {KindPoint, 60, 0}}},
                  {Cutter(2, 1), Stroke(0, 20, 10, 20)}});
}

}  // namespace

TEST_CASE("every path has the tool of its header, however many there are and whatever feeds stand in them")
{
    std::vector<TTestPath> paths;
    const TVectorArray withFeeds{{KindContour, 0, 0}, {KindToolPlunge, 0, 0, 9}, {KindToolDepths, 9, 9, 9}, {KindPoint, 3, 4}};
    for (int i = 0; i < 250; i++) paths.push_back({Cutter(i + 1, 0.01f * float(i + 1)), withFeeds});
    const auto job = JobOf(paths);
    REQUIRE(job.Paths.size() == 250);
    CHECK(+job.Tools.back().WSt == 50);
    CHECK(+job.Tools.back().EVZ == 0.6f);
    CHECK(job.Paths.back().Depth == doctest::Approx(2.5));
    CHECK(+job.Tools.back().Weg == doctest::Approx(7.5));
}

TEST_CASE("a file with nothing to send, or with numbers that are none, makes no job")
{
    const TMainScreen screen;
    for (const auto& records : {TVectorArray{}, PathRecords({{Cutter(), {}}}), PathRecords({{Cutter(), Stroke(0, 0, NAN, 1)}}),
                                PathRecords({{Cutter(1, NAN), Stroke(0, 0, 1, 1)}}),
                                PathRecords({{Cutter(), {{KindContour, 0, 0}, {KindToolDepths, 1, 1, -5}, {KindPoint, 1, 1}}}})}) {
        WriteVectorFile("JOB.TMP", records);
        Script::PressButton("OK");
        CHECK(!LoadOutputJob("JOB.TMP"));
        CHECK(Script::Done());
    }
}

TEST_CASE("a drawing without tools is milled with one that the user confirms")
{
    TWorkshop shop;
    WriteVectorFile("JOB.TMP", Stroke(0, 0, 9, 0));
    Script::PressButton("Ja");
    Script::PressKey(Key::F1);
    const auto job = LoadOutputJob("JOB.TMP");
    REQUIRE(job);
    CHECK(shop.Mill(*job));
    CHECK(shop.Grooves() == "100 80 11 > 109 80 11");
}

TEST_CASE("lines without a tool before or behind a path are cut with one that the user confirms")
{
    TWorkshop shop;
    auto records = Stroke(0, 0, 9, 0);
    for (const auto& more : {PathRecords({{Cutter(), Stroke(0, 5, 9, 5)}}), Stroke(0, 9, 9, 9)}) records.insert(records.end(), more.begin(), more.end());
    WriteVectorFile("JOB.TMP", records);
    Script::PressButton("Nein");
    CHECK(!LoadOutputJob("JOB.TMP"));
    Script::PressButton("Ja");
    Script::PressKey(Key::F1);
    const auto job = LoadOutputJob("JOB.TMP");
    REQUIRE(job);
    CHECK(shop.Mill(*job));
    CHECK(shop.Grooves() == "100 80 11 > 109 80 11; 100 85 10.5 > 109 85 10.5; 100 89 11 > 109 89 11");
}

TEST_CASE("the start mark steps along its path")
{
    const auto job = TwoContours();
    const struct { int from; TStartStep step; bool forwards; float length; int to; } cases[] = {
        {12, StepByPoint, true, 0, 13}, {12, StepByPoint, false, 0, 12}, {17, StepByPoint, true, 0, 17},
        {13, StepByContour, true, 0, 16}, {16, StepByContour, true, 0, 16}, {16, StepByContour, false, 0, 12},
        {12, StepByLength, true, 15, 14}, {14, StepByLength, true, 15, 17},       // the way between contours doesn't count
        {12, StepByLength, true, 500, 12}, {15, StepByLength, false, 500, 12},
    };
    for (const auto& c : cases) CHECK(StepStartRecord(job, {.Record = c.from}, c.step, c.forwards, c.length) == c.to);
    CHECK(NearestPathRecord(job, 0, {KindPoint, 11, 8}, false) == 14);
    CHECK(NearestPathRecord(job, 0, {KindPoint, 58, 3}, true) == 16);
    CHECK(StartFromCutLength(job, 0).Record == 13);
    CHECK(StartFromCutLength(job, 21).Record == 14);
    CHECK(StartFromCutLength(job, 45).Path == 1);
}

TEST_CASE("the start window opens where it was left with OK")
{
    const TMainScreen screen;
    auto job = TwoContours();
    Script::PressKeys("b+e");
    CHECK(RunStartWindow({}, job)->Record == 16);
    Script::PressKeys("p+\x1B");
    Script::PressButton("Ja");
    CHECK(!RunStartWindow({}, job));
    Script::PressKeys("p-e");
    CHECK(RunStartWindow({}, job)->Record == 15);
    Script::PressKeys("w2\r\re");
    CHECK(RunStartWindow({}, job)->Record == job.Paths[1].First);
}

TEST_CASE("the time that a run needs is estimated lower at its slow beginning")
{
    CHECK(EstimatedSeconds(60, 0) == 0);
    CHECK(EstimatedSeconds(60, 0.1) == 359);
    CHECK(EstimatedSeconds(60, 0.75) == 80);
}
