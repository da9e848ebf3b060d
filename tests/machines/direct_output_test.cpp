// Jobs go over the line to a machine that follows the bytes: what it cuts, and where it stands afterwards.
#include "machines/output/tool_change.h"
#include "machines/workshop.h"
#include "paths/drill_cycles.h"
#include "services/file_handles.h"
#include "store/tool_table.h"

namespace {

constexpr TMachineType TypesWithZ[] = {TypeMimaki, TypeLangMcg, TypeVhf, TypeKuhlmann, TypePcNc, TypeGravograph, TypeRoland3D};

// Far more than the line can hold, so that the machine has its turn in the middle.
TOutputJob LongZigzag()
{
    TVectorArray records{{KindContour, 0, 0}};
    for (int i = 1; i <= 20000; i++) records.push_back({KindPoint, float(i) * 0.01f, float(i % 2)});
    return JobOf({{Cutter(), records}});
}

void PressEsc() { PushKey(27); }

}  // namespace

TEST_CASE("every machine cuts what was drawn and nothing else, and ends parked with its spindle off")
{
    for (const auto type : TypesWithZ) {
        CAPTURE(int(type));
        TWorkshop shop(type);
        CHECK(shop.Mill(JobOf({{Cutter(), {{KindContour, 0, 0}, {KindPoint, 20, 0}, {KindPoint, 20, 10}, {KindPoint, -5, 12.34f},
                                          {KindContour, 30, 30}, {KindLine, 30, 30, 0.2f}, {KindLine, 40, 25, 1.5f}}}})));
        CHECK(shop.Grooves() == "100 80 10.5 > 120 80 10.5 > 120 90 10.5 > 95 92.34 10.5; 130 110 10.2 > 140 105 11.5");
        for (const auto& move : shop.far.moves) {
            if (shop.Cuts(move)) CHECK(move.speed == doctest::Approx(20).epsilon(0.1));
            else if (move.to.z > Surface + 0.01) CHECK(move.speed == doctest::Approx(10).epsilon(0.11));
        }
        CHECK(Text(shop.far.at) == (type == TypePcNc ? "140 105 0" : "5 7 0"));
        CHECK(!shop.far.spindle);
        CHECK(shop.far.unread == "");
        CHECK(!ComPortIsOpen());
        CHECK(+ReadMachineRecord().LastMachineX == doctest::Approx(shop.far.at.x));
    }
}

TEST_CASE("an engraver that lowers its tool by itself cuts as deep as the paths lie, and lifts it between two strokes")
{
    TWorkshop shop(TypeRoland2D);
    const TTestPath shallow{Cutter(), {{KindContour, 0, 0}, {KindPoint, 20, 0}, {KindContour, 5, 5}, {KindPoint, 5, 9}}};
    CHECK(shop.Mill(JobOf({shallow, {Cutter(1, 2), Stroke(5, 9, 9, 9)}})));
    CHECK(shop.Grooves(0) == "100 80 0.5 > 120 80 0.5; 105 85 0.5 > 105 89 0.5; 105 89 2 > 109 89 2");
    CHECK(Text(shop.far.at) == "5 7 0");
    CHECK(!shop.far.spindle);
}

TEST_CASE("a stop in the middle lifts the cutter straight up and stops the spindle")
{
    const auto job = LongZigzag();
    for (const auto type : TypesWithZ) {
        CAPTURE(int(type));
        TWorkshop shop(type);
        shop.far.afterMove = [&] { if (shop.far.moves.size() == 100) PressEsc(); };
        Script::PressButton("Ja");
        CHECK(!shop.Mill(job));
        CHECK(ErrorCode == ErrorAborted);
        const auto cuts = std::ranges::count_if(shop.far.moves, [&](const auto& move) { return shop.Cuts(move); });
        CHECK((cuts > 90 && cuts < 19000));
        const auto strays = [](const TSeenMove& move) { return std::abs(move.to.x - move.from.x) > 0.03 || move.to.z != move.from.z; };
        CHECK(std::ranges::none_of(shop.far.moves, [&](const auto& move) { return shop.Cuts(move) && strays(move); }));
        CHECK(shop.far.at.z == 0);
        CHECK(!shop.far.spindle);
        CHECK(shop.far.unread == "");
        CHECK(!ComPortIsOpen());
    }
}

TEST_CASE("a stop that the user takes back changes nothing")
{
    TWorkshop shop;
    shop.far.afterMove = [&] { if (shop.far.moves.size() == 100) PressEsc(); };
    Script::PressButton("Nein");
    CHECK(shop.Mill(LongZigzag()));
    CHECK(std::ranges::count_if(shop.far.moves, [&](const auto& move) { return shop.Cuts(move); }) == 20000);
}

TEST_CASE("closing the window during an output leaves the machine safe")
{
    TWorkshop shop;
    shop.far.afterMove = [&] { CloseRequested |= shop.far.moves.size() == 100; };
    CHECK(!shop.Mill(LongZigzag()));
    CHECK(Text(shop.far.at) == "5 7 0");
    CHECK(!shop.far.spindle);
    CloseRequested = false;
}

TEST_CASE("a port that vanishes is told, with a warning about the cutter")
{
    const auto job = LongZigzag();
    for (const auto type : TypesWithZ) {
        CAPTURE(int(type));
        TWorkshop shop(type);
        shop.far.afterMove = [&] { if (shop.far.moves.size() == 100) shop.far.Unplug(); };
        Script::PressButton("OK");
        Script::PressButton("OK");
        CHECK(!shop.Mill(job));
        CHECK(!ComPortIsOpen());

        Script::PressButton("OK");            // and it is still gone: nothing had begun this time
        CHECK(!shop.Mill(job));
    }
}

TEST_CASE("a port that vanishes while an answer is awaited ends the wait")
{
    TWorkshop shop;
    shop.far.afterMove = [&] { shop.far.Unplug(); };
    shop.machine.LastMachineX = 1;
    Script::PressButton("OK");
    Script::PressButton("OK");
    CHECK(!shop.Mill(JobOf({{Cutter(2), Stroke(0, 0, 10, 0)}})));
    CHECK(+shop.machine.SpindleTool == 1);
}

TEST_CASE("a machine that doesn't answer gets no job")
{
    for (const auto type : {TypeKuhlmann, TypePcNc}) {
        TWorkshop shop(type);
        shop.far.answers = false;
        Script::PressButton("OK");
        CHECK(!shop.Mill(JobOf({{Cutter(), Stroke(0, 0, 10, 0)}})));
        CHECK(shop.far.moves.empty());
        CHECK(!ComPortIsOpen());
    }
}

TEST_CASE("a controller that falls silent before a tool change is left with Esc, and its spindle is stopped")
{
    TWorkshop shop;
    shop.far.answers = false;
    shop.far.afterMove = [&] { if (shop.far.moves.size() == 4) PressEsc(); };
    Script::PressButton("Ja");
    CHECK(!shop.Mill(JobOf({{Cutter(1), Stroke(0, 0, 10, 0)}, {Cutter(2), Stroke(0, 5, 10, 5)}})));
    CHECK(shop.Grooves() == "100 80 10.5 > 110 80 10.5");
    CHECK(Text(shop.far.at) == "5 7 0");
    CHECK(!shop.far.spindle);
    CHECK(+shop.machine.SpindleTool == 1);
}

TEST_CASE("the travel is tested with the job as it will be sent, all copies before the first")
{
    const struct { const char* what; void (*change)(TMachineRecord&); const char* grooves; } cases[] = {
        {"reversed", [](TMachineRecord& m) { m.AxisLetters[1] = 'y'; m.TravelY = 85; }, "110 60 10.5 > 130 20 10.5"},
        {"reversed beyond 0", [](TMachineRecord& m) { m.AxisLetters[1] = 'y'; CurrentDevice(m).Y = 50; }, ""},
        {"swapped", [](TMachineRecord& m) { m.AxisLetters = {'Y', 'x', 'Z', 'A'}; }, "120 70 10.5 > 160 50 10.5"},
        {"centred", [](TMachineRecord& m) { m.AxisLetters[1] = 'y'; CurrentDevice(m).CentreInY = 'J'; }, "110 100 10.5 > 130 60 10.5"},
        {"centred beyond 0", [](TMachineRecord& m) { CurrentDevice(m).CentreInX = 'J'; CurrentDevice(m).X = 9; }, ""},
        {"too far", [](TMachineRecord& m) { m.TravelY = 139; }, ""},
        {"too deep", [](TMachineRecord& m) { m.TravelZ = 10.2f; }, ""},
        {"a long tool", [](TMachineRecord& m) { m.ToolLengthControl = 1, m.ToolSlots[0].Length = 60, CurrentDevice(m).Z = 70; }, "110 100 10.5 > 130 140 10.5"},
        {"a short one", [](TMachineRecord& m) { m.ToolLengthControl = 1, m.ToolSlots[0].Length = 9, CurrentDevice(m).Z = 70; }, ""},
        {"last copy", [](TMachineRecord& m) { m.ArrayMode = 'J'; m.ArrayColumns = 5; m.ArraySpacingX = 90; }, ""},
        {"unchecked", [](TMachineRecord& m) { m.TravelY = 139; m.CheckTravelLimits = 'N'; }, "110 100 10.5 > 130 140 10.5"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        TWorkshop shop;
        c.change(shop.machine);
        if (!*c.grooves) Script::PressButton("OK");
        CHECK(shop.Mill(JobOf({{Cutter(), Stroke(10, 20, 30, 60)}})) == (*c.grooves != 0));
        CHECK(shop.Grooves() == c.grooves);
        CHECK(shop.far.received.empty() == !*c.grooves);
    }
}

TEST_CASE("a tool's length is no matter where the program doesn't count with it")
{
    TWorkshop shop(TypePcNc);
    shop.machine.ToolLengthControl = 1, shop.machine.ToolSlots[0].Length = 12;
    CHECK(shop.Mill(JobOf({{Cutter(), Stroke(0, 0, 9, 0)}})));
    CHECK(shop.Grooves() == "100 80 10.5 > 109 80 10.5");
}

TEST_CASE("a tool that reaches the work from the top is not drawn across it")
{
    TWorkshop shop;
    shop.machine.ToolSlots[1].Length = 12;
    Script::PressButton("OK");                // the new tool
    Script::PressButton("OK");                // the refusal
    CHECK(!shop.Mill(JobOf({{Cutter(2), Stroke(0, 0, 10, 0)}})));
    CHECK(std::ranges::none_of(shop.far.moves, [](const auto& move) { return move.to.x > 50 || move.to.z != 0; }));
}

TEST_CASE("work that lies exactly at Z 0 is crossed above its surface, or refused")
{
    for (const auto type : TypesWithZ) {
        CAPTURE(int(type));
        TWorkshop shop(type);
        if (!ProgramControlsZ(shop.machine)) continue;
        CurrentDevice(shop.machine).Z = ToolLength(shop.machine, 1);
        const bool mills = IsOneOf(shop.machine, {TypeVhf, TypeGravograph, TypeRoland3D});
        if (!mills) Script::PressButton("OK");
        const TVectorArray strokes{{KindContour, 0, 0}, {KindPoint, 20, 0}, {KindContour, 0, 9}, {KindPoint, 20, 9}};
        CHECK(shop.Mill(JobOf({{Cutter(), strokes}, {Cutter(), Stroke(5, 5, 9, 5)}})) == mills);
        CHECK(shop.Grooves(0) == (mills ? "100 80 0.5 > 120 80 0.5; 100 89 0.5 > 120 89 0.5; 105 85 0.5 > 109 85 0.5" : ""));
        const auto drags = [](const TSeenMove& move) { return std::abs(move.to.z) < 0.01 && std::hypot(move.to.x - move.from.x, move.to.y - move.from.y) > 0; };
        if (mills) CHECK(std::ranges::none_of(shop.far.moves, drags));
    }
}

TEST_CASE("a tool that flies higher than the machine's settings say crosses the work there, up to the machine's top")
{
    for (const auto type : TypesWithZ) {
        CAPTURE(int(type));
        for (const float off : {0.5f, 4.0f, 40.0f}) {
            TWorkshop shop(type);
            auto cutter = Cutter();
            cutter.Off = off;
            CHECK(shop.Mill(JobOf({{cutter, {{KindContour, 0, 0}, {KindPoint, 20, 0}, {KindContour, 0, 9}, {KindPoint, 20, 9}}}})));
            CHECK(shop.Grooves() == "100 80 10.5 > 120 80 10.5; 100 89 10.5 > 120 89 10.5");
            double lowest = -100;
            for (const auto& move : shop.far.moves)
                if (!shop.Cuts(move) && move.to.x != move.from.x) lowest = std::max(lowest, move.to.z);
            const double top = ProgramControlsZ(shop.machine) ? 0 : -100;
            CHECK(lowest == doctest::Approx(std::max(Surface - std::max(off, 1.0f), top)));
        }
    }
}

TEST_CASE("a steep ramp is a plunge")
{
    for (const auto type : TypesWithZ) {
        CAPTURE(int(type));
        TWorkshop shop(type);
        CHECK(shop.Mill(JobOf({{Cutter(), {{KindContour, 0, 0}, {KindLine, 0.1f, 0, 1}, {KindLine, 9, 0, 1}}}})));
        const auto ramp = std::ranges::find_if(shop.far.moves, [&](const auto& move) { return shop.Cuts(move); });
        REQUIRE(ramp != shop.far.moves.end());
        CHECK(ramp->speed == doctest::Approx(10).epsilon(0.11));
    }
}

TEST_CASE("copies of an array are cut from the chosen one on, each with its marks and a running spindle")
{
    TWorkshop shop;
    auto& m = shop.machine;
    m.ArrayMode = 'J', m.ArrayColumns = m.ArrayRows = 2, m.ArraySpacingX = 50, m.ArraySpacingY = 30;
    const auto job = JobOf({{Cutter(), Stroke(0, 0, 20, 10)}});
    CHECK(shop.Mill(job, {.Column = 2}));
    CHECK(shop.Grooves() == "150 80 10.5 > 170 90 10.5; 100 110 10.5 > 120 120 10.5; 150 110 10.5 > 170 120 10.5");
    CHECK(std::ranges::count_if(shop.far.moves, [](const auto& move) { return Text(move.to) == "5 7 0"; }) == 1);

    shop.far.moves.clear();
    m.MarkKind = MarkCorners, m.MarkTool = 60;
    StoreToolRecord(60, Cutter(1, 0.1f));
    CHECK(shop.Mill(job, {.Column = 2, .Row = 2}));
    CHECK(shop.Grooves() == "150 110 10.5 > 170 120 10.5; 155 110 10.1 > 150 110 10.1 > 150 115 10.1; 165 110 10.1 > 170 110 10.1 > 170 115 10.1; "
                            "165 120 10.1 > 170 120 10.1 > 170 115 10.1; 155 120 10.1 > 150 120 10.1 > 150 115 10.1");
}

TEST_CASE("one path alone is cut in all its passes, and again with each repeat")
{
    TWorkshop shop;
    shop.machine.RepeatCount = 1;
    auto job = JobOf({{Cutter(), Stroke(0, 0, 9, 0)}, {Cutter(1, 2), Stroke(0, 5, 9, 5)}, {Cutter(), Stroke(0, 9, 9, 9)}});
    job.Tools[1].Zu[0] = 0.5f, job.Tools[1].Zu[1] = 1, job.Tools[1].ZuFlags = 0b01;        // the second is off
    CHECK(shop.Mill(job, {.Path = 1, .OnlyThisPath = true}));
    CHECK(shop.Grooves() == "100 85 10.5 > 109 85 10.5; 100 85 12 > 109 85 12; 100 85 10.5 > 109 85 10.5; 100 85 12 > 109 85 12");
}

TEST_CASE("a machine that shall stop before each pass waits for its user")
{
    for (const auto type : {TypeLangMcg, TypePcNc}) {
        TWorkshop shop(type);
        shop.machine.RepeatCount = 1, shop.machine.OpenOption = 'J';
        Script::PressButton("Nein");
        CHECK(!shop.Mill(JobOf({{Cutter(), Stroke(0, 0, 9, 0)}})));
        CHECK(shop.Grooves() == "100 80 10.5 > 109 80 10.5");
    }
}

TEST_CASE("a job resumed within a contour goes on from there, and its later passes are whole")
{
    TWorkshop shop;
    auto job = JobOf({{Cutter(1, 3), {{KindContour, 0, 0}, {KindPoint, 9, 0}, {KindPoint, 9, 9}}}});
    job.Tools[0].Zu[0] = 1, job.Tools[0].Zu[1] = 2, job.Tools[0].ZuFlags = 0b11;
    CHECK(shop.Mill(job, {.Record = job.Paths[0].First + 1, .Pass = 1}));
    CHECK(shop.Grooves() == "109 80 12 > 109 89 12; 100 80 13 > 109 80 13 > 109 89 13");
}

TEST_CASE("a drill never plunges faster than its plunge feed")
{
    for (const auto kind : {DrillLiftingSlowly, DrillLiftingFast, DrillBreakingChips}) {
        TWorkshop shop(TypeKuhlmann);
        auto drill = Cutter(1, 3);
        drill.VXY = 3;
        TVectorArray holes;
        for (const float x : {0.0f, 9.0f}) AppendDrillHole(holes, x, 0, drill, {.kind = kind, .startDepth = 0, .finalDepth = 3, .peckDepth = 1});
        CHECK(shop.Mill(JobOf({{drill, holes}})));
        CHECK(shop.Grooves() == "");
        double reached[2] = {};
        for (const auto& move : shop.far.moves) {
            double& deepest = reached[move.to.x > 105];
            if (move.to.z > std::max(deepest, Surface)) CHECK(move.speed <= 10.001);
            deepest = std::max(deepest, move.to.z);
        }
        CHECK((reached[0] == 13 && reached[1] == 13));
    }
}

TEST_CASE("the spindle runs again after every machine's change of tool")
{
    for (const auto type : {TypeMimaki, TypeLangMcg, TypeVhf, TypeKuhlmann, TypeGravograph, TypeRoland3D}) {
        CAPTURE(int(type));
        TWorkshop shop(type);
        shop.machine.ToolLengthControl = 1;
        if (type == TypeMimaki || type == TypeLangMcg) Script::PressButton("OK");
        CHECK(shop.Mill(JobOf({{Cutter(1), Stroke(0, 0, 9, 0)}, {Cutter(2), Stroke(0, 5, 9, 5)}})));
        CHECK(shop.Grooves() == "100 80 10.5 > 109 80 10.5; 100 85 10.5 > 109 85 10.5");
        CHECK(+shop.machine.SpindleTool == 2);
    }
}

TEST_CASE("a new tool is measured, and cuts as deep as the one before")
{
    for (const auto type : {TypeLangMcg, TypeKuhlmann}) {
        TWorkshop shop(type);
        auto& m = shop.machine;
        m.ToolLengthMode = LengthMeasured, m.MeasureReferenceZ = 30, m.MeasurePointX = 20;
        shop.far.touches = [](TSpot at) { return at.z >= 25.999; };
        if (type == TypeLangMcg) Script::PressButton("OK");
        CHECK(shop.Mill(JobOf({{Cutter(2), Stroke(0, 0, 9, 0)}})));
        CHECK(ToolLength(ReadMachineRecord(), 2) == doctest::Approx(4).epsilon(0.003));
        const auto cut = *std::ranges::find_if(shop.far.moves, [](const auto& move) { return move.to.x > 108; });
        CHECK(cut.to.z == doctest::Approx(7.5).epsilon(0.002));
    }
}

TEST_CASE("the travel is tested with the length that a tool turns out to have")
{
    for (const float travel : {61.0f, 60.0f}) {
        TWorkshop shop;
        auto& m = shop.machine;
        m.ToolLengthControl = 1, m.ToolLengthMode = LengthMeasured, m.MeasureReferenceZ = 30, m.MeasurePointX = 20;
        m.TravelZ = travel, CurrentDevice(m).Z = 64;
        shop.far.touches = [](TSpot at) { return at.z >= 25.999; };            // 4 mm
        Script::PressButton("OK");
        if (travel == 60) Script::PressButton("OK");
        CHECK(shop.Mill(JobOf({{Cutter(2), Stroke(0, 0, 9, 0)}})) == (travel > 60));
        CHECK(std::ranges::any_of(shop.far.moves, [](const auto& move) { return move.to.x > 108; }) == (travel > 60));
        CHECK(!shop.far.spindle);
    }
}

TEST_CASE("a measurement that fails cuts nothing and stores nothing")
{
    for (const double sensor : {35.0, 999.0}) {               // below the measuring surface; never
        TWorkshop shop(TypeKuhlmann);
        shop.machine.ToolLengthMode = LengthMeasured, shop.machine.MeasureReferenceZ = 30;
        shop.far.touches = [=](TSpot at) { return at.z >= sensor; };
        Script::PressButton("OK");
        CHECK(!shop.Mill(JobOf({{Cutter(2), Stroke(0, 0, 9, 0)}})));
        CHECK(shop.Grooves() == "");
        CHECK(Text(shop.far.at) == "5 7 0");
        CHECK(ToolLength(shop.machine, 2) == 1);
        CHECK(+shop.machine.SpindleTool != 2);                 // or the next run would take that length
    }
}

TEST_CASE("a tool from the magazine that could not be measured goes back there")
{
    TWorkshop shop;
    auto& m = shop.machine;
    m.ToolMagazine = 'J', m.ToolLengthMode = LengthMeasured, m.MeasureReferenceZ = 30;
    for (int i = 0; i < 2; i++) m.ToolSlots[i] = {20.0f + 10.0f * float(i), 200, 8, 20.0f + 10.0f * float(i), 180};
    const auto job = JobOf({{Cutter(2), Stroke(0, 0, 9, 0)}});
    shop.far.touches = [](TSpot at) { return at.z >= 35; };
    Script::PressButton("OK");
    CHECK(!shop.Mill(job));
    REQUIRE(shop.far.colletSwitchedAt.size() >= 3);
    CHECK(Text(shop.far.colletSwitchedAt[2]) == "30 200 8");
    CHECK(Text(shop.far.at) == "5 7 0");

    shop.far.touches = [](TSpot at) { return at.z >= 25.999; };
    CHECK(shop.Mill(job));
    CHECK(ToolLength(m, 2) == doctest::Approx(4).epsilon(0.003));
}

TEST_CASE("a job that is stopped at or before the request for a tool never starts the spindle")
{
    for (const bool atRequest : {true, false}) {
        CAPTURE(atRequest);
        TWorkshop shop(TypeMimaki);
        if (!atRequest) PressEsc();
        Script::PressButton(atRequest ? "Abbrechen" : "Ja");
        CHECK(!shop.Mill(JobOf({{Cutter(2), Stroke(0, 0, 9, 0)}})));
        CHECK(shop.far.received.find("!MC1") == std::string::npos);
        CHECK(shop.Grooves() == "");
        CHECK(+shop.machine.SpindleTool == (atRequest ? UnknownTool : 1));
    }
}

TEST_CASE("what can't be milled as it is set up is refused before the machine is opened")
{
    const struct { const char* what; void (*change)(TMachineRecord&); } cases[] = {
        {"a magazine for two heads", [](TMachineRecord& m) { m.HeadSpacingX = 50, m.ToolMagazine = 'J'; }},
        {"marks on a third head", [](TMachineRecord& m) { m.HeadSpacingX = 50, m.ArrayMode = 'J', m.MarkKind = MarkFrame, m.MarkTool = 60; }},
        {"marks without a feed", [](TMachineRecord& m) { m.ArrayMode = 'J', m.MarkKind = MarkFrame, m.MarkTool = 61; }},
        {"marks deeper than the table", [](TMachineRecord& m) { m.ArrayMode = 'J', m.MarkKind = MarkFrame, m.MarkTool = 62; }},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        TWorkshop shop;
        StoreToolRecord(60, Cutter(1));
        StoreToolRecord(61, {.FEt = 1, .VXY = 0, .WSt = 2});
        StoreToolRecord(62, Cutter(2, 55));
        c.change(shop.machine);
        Script::PressButton("OK");
        CHECK(!shop.Mill(JobOf({{Cutter(1), Stroke(0, 0, 9, 0)}, {Cutter(2), Stroke(0, 5, 9, 5)}})));
        CHECK(shop.far.received == "");
    }
}

TEST_CASE("Enter starts no job of several tools where one would cut it all")
{
    for (const auto type : {TypeVhf, TypePcNc}) {
        for (const bool ofMarks : {false, true}) {
            TWorkshop shop(type);
            StoreToolRecord(60, Cutter(2));
            if (ofMarks) shop.machine.ArrayMode = 'J', shop.machine.MarkKind = MarkFrame, shop.machine.MarkTool = 60;
            Script::PressKeys("\r");
            CHECK(!shop.Mill(JobOf({{Cutter(1), Stroke(0, 0, 9, 0)}, {Cutter(ofMarks ? 1 : 2), Stroke(0, 5, 9, 5)}})));
            CHECK(shop.far.received == "");
        }
    }
}

TEST_CASE("the question before one tool cuts a job of several begins with their number")
{
    TWorkshop shop(TypePcNc);
    std::vector<std::string> asked;
    Script::LeaveAllBoxes(asked);
    CHECK(!shop.Mill(JobOf({{Cutter(1), Stroke(0, 0, 9, 0)}, {Cutter(2), Stroke(0, 5, 9, 5)}, {Cutter(1), Stroke(0, 9, 9, 9)}})));
    REQUIRE(asked.size() == 1);
    CHECK(asked[0].starts_with("3 Werkzeuge\n"));
}

TEST_CASE("Esc while a tool is measured lifts it, wherever the machine is in its answers")
{
    for (const auto& [type, question] : {std::pair{TypeLangMcg, 2}, {TypeLangMcg, 3}, {TypeKuhlmann, 6}}) {
        CAPTURE(question);
        TWorkshop shop(type);
        auto& m = shop.machine;
        m.ToolLengthMode = LengthMeasured, m.MeasureReferenceZ = 30, m.MeasurePointX = 20, m.MeasurePointZ = 3;
        shop.far.touches = [](TSpot at) { return at.z >= 25.999; };
        if (type == TypeLangMcg) Script::PressButton("OK");
        shop.StopAtQuestion(question);
        CHECK(!shop.Mill(JobOf({{Cutter(2), Stroke(0, 0, 9, 0)}})));
        shop.CheckLeftSafe();
        CHECK(shop.Grooves(0) == "");
        CHECK((ToolLength(m, 2) == 1 && m.SpindleTool == UnknownTool));
    }
}

TEST_CASE("a measurement by hand that is cancelled leaves the choice of the stored length")
{
    for (const bool goesOn : {true, false}) {
        TWorkshop shop(TypeMimaki);
        shop.machine.ToolLengthMode = LengthByHand, shop.machine.ToolSlots[1].Length = 0.75f;
        Script::PressButton("OK");
        Script::PressKeys("\x1B");
        Script::PressButton("Ja");
        Script::PressButton(goesOn ? "Ja" : "Nein");
        CHECK(shop.Mill(JobOf({{Cutter(2), Stroke(0, 0, 9, 0)}})) == goesOn);
        CHECK(shop.Grooves() == (goesOn ? "100 80 10.75 > 109 80 10.75" : ""));
    }
}

TEST_CASE("after a port has died in the magazine, the user is asked for the next tool")
{
    TMachineRecord after;
    {
        TWorkshop shop;
        auto& m = shop.machine;
        m.ToolMagazine = 'J';
        for (int i = 0; i < 2; i++) m.ToolSlots[i] = {20.0f + 10.0f * float(i), 200, 8, 20.0f + 10.0f * float(i), 180};
        Script::PressButton("OK");
        CHECK(!WithOpenMachine(m, [&] {
            shop.far.Unplug();
            InsertTool(m, 2);
        }));
        after = m;
    }
    REQUIRE(IsSoundMachineRecord(after));
    TWorkshop shop(after);
    Script::PressButton("OK");
    CHECK(shop.Mill(JobOf({{Cutter(1), Stroke(0, 0, 9, 0)}})));
    CHECK(shop.far.colletSwitchedAt.empty());
}

TEST_CASE("a spindle that the job doesn't control runs again after a change has stopped it")
{
    for (const auto type : {TypeMimaki, TypeKuhlmann, TypeRoland3D, TypeRoland2D}) {
        CAPTURE(int(type));
        TWorkshop shop(type);
        shop.machine.SpindleControl = 'N', shop.machine.RepeatCount = 1;
        if (type == TypeMimaki) Script::PressButton("OK");
        CHECK(shop.Mill(JobOf({{Cutter(2), Stroke(0, 0, 9, 0)}})));
        CHECK(shop.Grooves(type == TypeRoland2D ? 0 : Surface) != "");
        CHECK(shop.far.spindle == (type == TypeRoland3D));    // whose motor turns with its moves
    }
}

TEST_CASE("a line that the machine holds loses nothing, and Esc meanwhile ends the job safely")
{
    for (const bool stopped : {false, true}) {
        TWorkshop shop(TypePcNc);
        int heldFor = 0;
        shop.far.afterMove = [&] { if (shop.far.moves.size() == 100) shop.far.Tell("\x13"), heldFor = 500; };
        shop.far.eachTurn = [&] {
            if (heldFor == 200 && stopped) PressEsc();
            if (heldFor > 0 && --heldFor == 0) shop.far.Tell("\x11");
        };
        if (stopped) Script::PressButton("Ja");
        CHECK(shop.Mill(LongZigzag()) == !stopped);
        CHECK((std::ranges::count_if(shop.far.moves, [&](const auto& move) { return shop.Cuts(move); }) == 20000) == !stopped);
        CHECK((shop.far.at.z == 0 && !shop.far.spindle && shop.far.unread == ""));
    }
}

TEST_CASE("an engraver whose zero lies on the work crosses above it")
{
    TWorkshop shop(TypeRoland3D);
    CurrentDevice(shop.machine).Z = 0;        // less the tool's length of 1
    shop.far.at.z = -5;
    CHECK(shop.Mill(JobOf({{Cutter(), Stroke(0, 0, 9, 0)}})));
    CHECK(shop.Grooves(-1) == "100 80 -0.5 > 109 80 -0.5");
}

TEST_CASE("a type without a driver runs through the job and sends nothing")
{
    TWorkshop shop(TypeIselCpm);
    CHECK(shop.Mill(JobOf({{Cutter(), Stroke(0, 0, 9, 0)}})));
    CHECK(shop.far.received == "");
}

TEST_CASE("a tool whose offset is no number makes no job, as no limit would stop it")
{
    auto tool = Cutter();
    tool.Off = NAN;
    CHECK(JobOf({{tool, Stroke(0, 0, 9, 0)}}).Paths.empty());
}

TEST_CASE("a worn tool goes back into the magazine for good, however short its paths are")
{
    TWorkshop shop;
    auto& m = shop.machine;
    m.ToolMagazine = 'J', m.MagazineTravelHeight = 2;
    for (int i = 0; i < 3; i++) m.ToolSlots[i] = {20.0f + 10.0f * float(i), 200, 8, 20.0f + 10.0f * float(i), 180};
    auto tool = Cutter();
    tool.StZ = 25;
    std::vector<TTestPath> paths;
    for (const float y : {0.0f, 1.0f, 2.0f, 3.0f}) paths.push_back({tool, {{KindContour, 0, y}, {KindPoint, 5, y}, {KindPoint, 10, y}}});
    CHECK(shop.Mill(JobOf(paths)));
    CHECK(shop.Grooves() == "100 80 10.5 > 105 80 10.5 > 110 80 10.5; 100 81 10.5 > 105 81 10.5 > 110 81 10.5; "
                            "100 82 10.5 > 105 82 10.5 > 110 82 10.5; 100 83 10.5 > 105 83 10.5 > 110 83 10.5");
    REQUIRE(shop.far.colletSwitchedAt.size() == 2);
    CHECK(Text(shop.far.colletSwitchedAt[0]) == "20 200 8");
    CHECK(Text(shop.far.colletSwitchedAt[1]) == "30 200 8");
    CHECK(+m.SpindleTool == 2);
}

TEST_CASE("a worn tool's place is taken by none of the job's other cutters")
{
    TWorkshop shop;
    auto worn = Cutter(1), engraver = Cutter(2);
    worn.StZ = 5, engraver.FrS = 0.3f;
    const TTestPath path{worn, {{KindContour, 0, 0}, {KindPoint, 9, 0}, {KindPoint, 9, 9}}};
    Script::PressButton("OK");                // number 3, as the job has another 2
    Script::PressButton("OK");
    CHECK(shop.Mill(JobOf({path, {engraver, Stroke(0, 5, 9, 5)}})));
    CHECK(Script::Done());
}

TEST_CASE("a tool that has worn out is never called again for another")
{
    TWorkshop shop;
    auto worn = Cutter(1), engraver = Cutter(2);
    worn.StZ = engraver.StZ = 5, engraver.FrS = 0.3f;
    const TVectorArray corner{{KindContour, 0, 0}, {KindPoint, 9, 0}, {KindPoint, 9, 9}}, twoCorners{corner[0], corner[1], corner[2], {KindPoint, 0, 9}};
    for (int changes = 0; changes < 4; changes++) Script::PressButton("OK");         // 3 and 4 for the first, then 2 and what takes its place
    CHECK(shop.Mill(JobOf({{worn, twoCorners}, {engraver, corner}})));
    CHECK(Script::Done());
    CHECK(+shop.machine.SpindleTool == 5);
}

TEST_CASE("a second spindle beside the first cuts with its own zero")
{
    TWorkshop shop;
    shop.machine.HeadSpacingX = 50;
    CHECK(shop.Mill(JobOf({{Cutter(1), Stroke(0, 0, 9, 0)}, {Cutter(2), Stroke(0, 5, 9, 5)}})));
    CHECK(shop.Grooves() == "100 80 10.5 > 109 80 10.5; 150 85 10.5 > 159 85 10.5");
}

TEST_CASE("what only the former type had doesn't touch the next one's jobs")
{
    for (const auto type : {TypeMimaki, TypeGravograph}) {
        CAPTURE(int(type));
        auto machine = MachineOfType(TypeLangMcg);
        machine.HeadSpacingX = 50;
        if (type == TypeGravograph) machine.ToolLengthMode = LengthMeasured, machine.MeasureReferenceZ = 0;
        SetMachineType(machine, type);
        TWorkshop shop(machine);
        if (type == TypeMimaki) Script::PressButton("OK");    // the second tool
        CHECK(shop.Mill(JobOf({{Cutter(1), Stroke(0, 0, 9, 0)}, {Cutter(2), Stroke(0, 5, 9, 5)}})));
        CHECK(shop.Grooves() == "100 80 10.5 > 109 80 10.5; 100 85 10.5 > 109 85 10.5");
    }
}

TEST_CASE("circles go out as arcs that stay on them, also far from the zero")
{
    for (const auto type : {TypeKuhlmann, TypeVhf}) {
        for (const float centre : {30.0f, 2500.0f}) {
            CAPTURE(int(type));
            TWorkshop shop(type);
            shop.machine.TravelX = shop.machine.TravelY = 3000;
            TVectorArray circle;
            for (int i = 0; i <= 360; i++) {
                const float angle = float(i) * float(M_PI / 180);
                circle.push_back({i ? KindPoint : KindContour, centre + 20 * std::cos(angle), centre - 20 * std::sin(angle)});
            }
            CHECK(shop.Mill(JobOf({{Cutter(), circle}})));
            CHECK((shop.far.arcs >= 2 && shop.far.arcs <= 6));
            double length = 0, stray = 0;
            for (const auto& move : shop.far.moves) {
                if (!shop.Cuts(move)) continue;
                length += std::hypot(move.to.x - move.from.x, move.to.y - move.from.y);
                stray = std::max(stray, std::abs(std::hypot(move.to.x - 100 - centre, move.to.y - 80 - centre) - 20));
            }
            CHECK(length == doctest::Approx(40 * M_PI).epsilon(0.001));
            CHECK(stray < 0.01);
        }
    }
}

TEST_CASE("a preview neither opens the machine nor changes what is known of it")
{
    TWorkshop shop;
    const auto before = shop.machine;
    CHECK(StartDirectOutput(shop.machine, JobOf({{Cutter(2), Stroke(0, 0, 9, 9)}}), {}, ToScreen));
    shop.far.Settle();
    CHECK(shop.far.received == "");
    CHECK(std::memcmp(&before, &shop.machine, sizeof before) == 0);
}

TEST_CASE("the machine that is a file crosses above the work, and a stopped run leaves the old program")
{
    TWorkshop shop(TypeDinIso);
    CurrentDevice(shop.machine) = {0, 0, 0};
    const auto job = JobOf({{Cutter(1), Stroke(2, 3, 12.5f, 3)}, {Cutter(2), Stroke(12.5f, 5, 9, 5)}});
    CHECK(shop.Mill(job));
    const auto program = ReadWholeFile("AUSGABE.TXT");
    CHECK(program.substr(program.find("N1 ")) ==
          "N1 T1 G17 S12000 M6\r\nG0 G40 G90 Z1\r\nG0 X0 Y0\r\nG0 Z1\r\nG0 X2 Y3\r\nN2 G0 Z0\r\nG1 Z-0.5 F600 \r\nG1 X12.5 F1200\r\nG0 Z1\r\n"
          "G0 Z1\r\nT2 S12000\r\nG0 Z1\r\nG0 X12.5 Y5\r\nN3 G0 Z0\r\nG1 Z-0.5 F600 \r\nG1 X9 F1200\r\nG0 Z1\r\nM9\r\nS0\r\nG0 X5 Y7\r\nM30\r\n");

    PressEsc();
    Script::PressButton("Ja");
    CHECK(!shop.Mill(JobOf({{Cutter(), Stroke(0, 0, 1, 1)}})));
    CHECK(ReadWholeFile("AUSGABE.TXT") == program);
}
