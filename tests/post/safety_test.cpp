// What must hold for every controller: the tool is lifted before it goes to a path, it is the one that was asked for and
// it turns, and no name is read as code.
#include <cctype>
#include <sstream>

#include "post/any_controller.h"
#include "post/job.h"
#include "services/file_handles.h"
#include "store/tool_table.h"

namespace {

struct TStroke { int tool; float depth, speed; };

struct TJob {
    std::vector<TStroke> strokes = {{3, 0.5f, 18000}, {3, 0.8f, 9000}, {5, 0.2f, 12000}};
    float first_off = 5, off = 5;
    std::string name = " mm";                  // behind the tool's number
    uint8_t start = KindContour;               // of the last path
    float diameter = 0;
    bool endsAbove = false;
};

// A straight cut a path. Its Y is minus its depth, which is how the lathe takes it.
TVectorArray PathsOf(const TJob& job)
{
    TVectorArray paths;
    for (const auto& stroke : job.strokes) {
        const float off = paths.empty() ? job.first_off : job.off, y = -stroke.depth;
        TToolRecord tool{.FEt = stroke.depth, .Off = off, .FrS = 1, .Spd = stroke.speed, .WSt = uint16_t(stroke.tool)};
        tool.FrText = std::to_string(stroke.tool % 10) + job.name;
        TVectorArray moves{Start(10, y), P(30, y)};
        if (&stroke == &job.strokes.back()) moves[0].kind = job.start;
        if (moves[0].kind == KindPenUp) moves = {{KindPenUp, 10, y, -off}, {KindLine, 10, y, stroke.depth}, {KindLine, 30, y, stroke.depth}};
        if (job.endsAbove) moves.push_back({KindPenUp, 31, y, -10});
        AppendPath(paths, 1, tool, moves);
    }
    return paths;
}

void CheckProgram(int dialect, const TJob& job)
{
    constexpr TDialects one_tool{23, 29, 30, 31, 35, 38, 44, 60, 82, 101, 104};
    constexpr TDialects starts_otherwise{2, 3, 13, 16, 23, 25, 29, 30, 31, 35, 38, 44, 45, 48, 78, 79, 80, 81, 82, 87, 98, 101, 113};     // no M3 at all
    constexpr int measures_at_z3 = 65;
    const auto program = WriteJob(dialect, PathsOf(job));
    const TAnyController machine(dialect, job.diameter, program);
    CAPTURE(dialect);
    CAPTURE(program);
    CHECK(machine.harm == "");
    constexpr TDialects goes_its_own_way{38, 75, 93, 107, 111, 117};        // without a Z axis, or to the lathe's own place first
    if (ReadDinIsoSettings().StartX < 0 && !goes_its_own_way.Has(dialect)) CHECK(!machine.dragged);
    CHECK(machine.cuts.size() == job.strokes.size());
    for (size_t i = 0; i < std::min(machine.cuts.size(), job.strokes.size()); i++) {
        CAPTURE(i);
        const auto& cut = machine.cuts[i];
        if (!one_tool.Has(dialect)) CHECK(cut.tool == job.strokes[i].tool);
        if (!starts_otherwise.Has(dialect)) CHECK(cut.turning);
        if (TAnyController::Flat.Has(dialect)) continue;
        CHECK(std::fabs(cut.depth - job.strokes[i].depth) < 0.002);
        const bool newTool = i > 0 && job.strokes[i].tool != job.strokes[i - 1].tool;       // goes over the clamps
        const float lowest = newTool ? 10 : dialect == measures_at_z3 ? 3 : std::min(i ? job.off : job.first_off, 10.0f);
        CHECK(cut.cameAt > lowest - 0.002);
    }
}

}  // namespace

TEST_CASE("every controller lifts the tool, takes the right one and starts it")
{
    TNcTest test;
    TJob job;
    SUBCASE("with the factory settings") {}
    SUBCASE("flying at the safe height") { job.first_off = job.off = 10; }
    SUBCASE("flying above it") { job.first_off = job.off = 25; }
    SUBCASE("a later tool flies higher") { job.off = 25; }
    SUBCASE("with a start position of the user's") { ChangeSettings([](auto& settings) { settings.StartX = settings.StartY = 0; }); }
    SUBCASE("on a cylinder") { job.diameter = 40, job.off = 3; }
    SUBCASE("with a tool change word") {
        ChangeSettings([](auto& settings) { for (auto& options : settings.DialectRecords) options.ToolChangeStyle = 1; });
    }
    SUBCASE("with the option of another controller") { ChangeSettings([](auto& settings) { settings.NcMindOption = 1; }); }
    SUBCASE("the new tool's path begins with a rapid") { job.start = KindPenUp; }
    SUBCASE("the same tool's path begins with a rapid") { job.start = KindPenUp, job.strokes.back().tool = 3; }
    SUBCASE("the new tool's path says that it needs no approach") { job.start = KindContour28; }
    SUBCASE("the last tool's path ended above the work") { job.endsAbove = true; }

    ChangeSettings([&](auto& settings) { settings.CylinderDiameter = job.diameter; });
    for (int dialect = 0; dialect < DialectCount; dialect++) {
        const bool lathe = dialect == 100;     // it knows flat contours only
        if (!lathe || (job.diameter == 0 && job.start != KindPenUp && !job.endsAbove)) CheckProgram(dialect, job);
    }
}

TEST_CASE("every program leaves the tool above the work, also where it doesn't park")
{
    TNcTest test;
    for (const bool option : {false, true}) {
        ChangeSettings([=](auto& settings) { settings.EndPositionX = settings.EndPositionY = -1, settings.NcMindOption = option; });
        for (int dialect = 0; dialect < DialectCount; dialect++) {
            const auto program = WriteJob(dialect, PathsOf({}));
            CAPTURE(dialect);
            CAPTURE(program);
            if (!TAnyController::Flat.Has(dialect)) CHECK(TAnyController(dialect, 0, program).height > 0);
        }
    }
}

TEST_CASE("no controller reads a tool's name as code")
{
    TNcTest test;
    for (const char* name : {")\r\nG0 Z-99\r\n(", " (2) G0 Z-99", "]*/\"G0 Z-99"})
        for (int dialect = 0; dialect < DialectCount; dialect++) CheckProgram(dialect, {.name = name});

    ChangeSettings([](auto& settings) { settings.StoredDialect = 25, settings.DialectRecords[25].ToolChangeStyle = 2; });
    CHECK(WriteJob(25, PathsOf({.name = "\r\nM5"})).find("G00 C3  M5\r\n") != std::string::npos);
}

TEST_CASE("no controller reads the program's name as code")
{
    TNcTest test;
    WriteVectorFile("Job.TMP", PathsOf({}));
    const struct { int dialect; const char* name; const char* line; } cases[] = {
        {88, "Sign (2) Z-3", "%1234 (Sign  2  Z-3)\r\n"}, {102, "X100", "\r\n(X100)\r\n"}, {102, "O1234", "\r\nO1234\r\n"}, {7, "A\nM3", ";A M3\r\n"},
    };
    for (const auto& c : cases) {
        WriteDinIsoProgram("Job.TMP", "SCHILD.TXT", c.name, NcStoredFile, c.dialect);
        CHECK(ReadWholeFile("SCHILD.TXT").find(c.line) != std::string::npos);
    }
}

TEST_CASE("drill heads come after the cutter is lifted")
{
    TNcTest test;
    for (int dialect : {25, 113}) CheckProgram(dialect, {.strokes = {{3, 0.5f, 9000}, {1001, 0.8f, 9000}, {5, 0.2f, 9000}}});
}

TEST_CASE("a changer that fetches early brings the sister tool all the same")
{
    TNcTest test;
    const TAnyController machine(61, 0, WriteJob(61, SmallJob(100)));
    CHECK(machine.cuts.front().tool == 3);
    CHECK(machine.cuts.back().tool > 10);
}

TEST_CASE("a worn tool's place is taken by none of the job's other cutters, nor by what replaces them")
{
    TNcTest test;
    TVectorArray paths;
    AppendPath(paths, 1, {.FEt = 1, .FrS = 1, .Spd = 9000, .StZ = 5, .WSt = 1}, {Start(10, 10), P(20, 10), P(30, 10)});
    AppendPath(paths, 2, {.FEt = 2, .FrS = 3, .Spd = 9000, .StZ = 5, .WSt = 11}, {Start(10, 20), P(20, 20), P(30, 20)});
    const TAnyController machine(24, 0, WriteJob(24, paths));
    std::vector<int> tools;
    for (const auto& cut : machine.cuts) tools.push_back(cut.tool);
    CHECK(tools == std::vector{1, 21, 11, 41});          // 31 is kept for 21, which is worn by then, too
}

TEST_CASE("paths without a flying height cross the work as high as their own rapids")
{
    TNcTest test;
    TVectorArray paths;
    for (const float y : {1.0f, 2.0f})
        AppendPath(paths, 1, {.Off = 0, .WSt = 1}, {{KindPenUp, 10, y, -6}, {KindLine, 10, y, 1}, {KindLine, 30, y, 1}});
    const TAnyController machine(0, 0, WriteJob(0, paths));
    REQUIRE(machine.cuts.size() == 2);
    CHECK(machine.cuts[0].cameAt == 10);      // from wherever the tool stood
    CHECK(machine.cuts[1].cameAt == 6);
}

TEST_CASE("a rapid out of the work goes up first")
{
    TNcTest test;
    float tool_life = 0;
    SUBCASE("in the middle of a path") {}
    SUBCASE("where the tool is worn") { tool_life = 5; }
    TVectorArray paths;
    AppendPath(paths, 1, {.FrText = "1 mm", .Off = 5, .Spd = 9000, .StZ = tool_life, .WSt = 1},
               {Start(10, 10), {KindLine, 20, 10, 1}, {KindPenUp, 30, 10, -5}, {KindLine, 40, 10, 1}});
    for (int dialect = 0; dialect < DialectCount; dialect++) {
        if (dialect == 100) continue;          // the lathe knows flat contours only
        const auto program = WriteJob(dialect, paths);
        CAPTURE(program);
        CHECK(TAnyController(dialect, 0, program).harm == "");
    }
}

TEST_CASE("a ramp begins at the height where its path flies, also behind a tool change that ends higher")
{
    TNcTest test;
    TVectorArray paths;
    for (int tool : {1, 2}) AppendPath(paths, tool, {.Off = 5, .WSt = uint16_t(tool)}, {{KindPenUp, 10, 10, -5}, {KindLine, 40, 10, 1}});
    for (int dialect : {0, 21, 40, 42}) {
        const auto program = WriteJob(dialect, paths);
        const auto height = program.rfind('Z', program.rfind("X40"));
        CAPTURE(program);
        REQUIRE(height != program.npos);
        CHECK(std::stof(program.substr(height + 1)) == 5);
    }
}

TEST_CASE("a flat point behind a point with its own depth is cut at the path's depth")
{
    TNcTest test;
    TVectorArray paths;
    AppendPath(paths, 1, {.FEt = 1.5f, .EVZ = 0.5f, .WSt = 1}, {Start(10, 20), {KindLine, 20, 20, 0.5f}, P(30, 20)});
    CHECK(WriteJob(0, paths).find("G1 Z-1.5 F500\r\nG1 X30 F2000\r\n") != std::string::npos);
}

TEST_CASE("what follows a rapid is cut at its depth, arcs too")
{
    TNcTest test;
    TVectorArray paths;
    AppendPath(paths, 1, {.FEt = 1.5f, .EVZ = 0.5f, .WSt = 1},
               {{KindPenUp, 10, 20, -5}, Centre(10, 30, false), P(20, 30), {KindPenUp, 50, 20, -5}, P(60, 20)});
    const auto program = WriteJob(0, paths);
    CAPTURE(program);
    CHECK(program.find("G1 Z-1.5 F500 M8\r\nG3 X20 Y30") != std::string::npos);
    CHECK(program.find("G0 X50 Y20\r\nG1 Z-1.5 F500\r\nG1 X60 F2000") != std::string::npos);
}

TEST_CASE("Enter leaves the compensation to the paths, which have it already")
{
    constexpr int allenBradley = 12;
    TNcTest test;
    Script::PressKeys("\r");
    WriteVectorFile("Job.TMP", PathsOf({.strokes = {{3, 1, 9000}}}));
    WriteDinIsoProgram("Job.TMP", "SCHILD.TXT", "SCHILD", NcStoredFile, allenBradley);
    CHECK(Script::Done());
    CHECK(ReadWholeFile("SCHILD.TXT").find("G41") == std::string::npos);
}

TEST_CASE("what has no tool is asked about, and cut with the first one as that cuts")
{
    TNcTest test;
    TVectorArray paths{Start(10, 20), P(20, 20)};
    AppendPath(paths, 1, {.FEt = 1.5f, .Off = 3, .EVZ = 0.5f, .Spd = 9000, .WSt = 2}, {Start(30, 20), P(40, 20)});
    Script::PressButton("Ja");
    const auto program = WriteJob(0, paths);
    CHECK(Script::Done());
    CAPTURE(program);
    CHECK(program.find("G0 X10 Y20\r\nG0 Z10\r\nG1 Z-1.5 F500 M8\r\nG1 X20 F2000") != std::string::npos);
    Script::PressButton("Nein");
    WriteJob(0, paths);
    CHECK(ErrorCode == ErrorAborted);
}

TEST_CASE("an impossible number leaves no program")
{
    TNcTest test;
    const float none = std::nanf("");
    const TVectorRecord records[] = {
        {KindToolDepths, 2, none, 1}, {KindToolDepths, 2, 1e30f, 1}, {KindToolDepths, 2, 1, -5}, {KindToolDepths, -2, 1, 1}, {KindToolDepths, none, 1, 1},
        {KindToolPlunge, 0, 0, none}, {KindToolNumber, none, 0, 1}, {KindToolNumber, 1, 0, -1}, {KindToolShape, none, 0, 0}, {KindToolCorner, none, 0, 0},
        {KindToolZero, 0, 0, none}, {KindTurn, none, 0, 0}, {KindAngles, 0, none, 0}, {KindArcCentre, 1e30f, 0, 0},
    };
    const auto refused = [](int dialect, const TVectorArray& paths) {
        Script::PressButton("OK");
        WriteVectorFile("Job.TMP", paths);
        WriteDinIsoProgram("Job.TMP", "SCHILD.TXT", "SCHILD", NcStoredFile, dialect);
        return std::exchange(ErrorCode, 0) != 0 && !FileThere("SCHILD.TXT");
    };
    for (int dialect = 0; dialect < DialectCount; dialect++) {
        auto paths = SmallJob();
        paths.insert(paths.begin() + 14, records[size_t(dialect) % std::size(records)]);
        CAPTURE(dialect);
        CHECK(refused(dialect, paths));
    }
    ChangeSettings([=](auto& settings) { settings.SafeHeight = none; });
    CHECK(refused(0, SmallJob()));
}

TEST_CASE("a laser burns all its own paths with full power, flat ones and slices, and nothing on the way there")
{
    TNcTest test;
    const auto at = [](float x, float y, float z) { return TVectorRecord{KindLine, x, y, z}; };
    TVectorArray paths;
    AppendPath(paths, 1, MakeLaserTool(0, 0.1f), {Start(10, 10), P(30, 10), Start(10, 11), P(30, 11)});
    AppendPath(paths, 1, MakeLaserTool(0, 0.1f), {Start(10, 20), at(10, 20, 0.01f), at(30, 20, 0.01f), Start(10, 21), at(10, 21, 0.5f), at(30, 21, 0.5f)});
    for (const int dialect : {107, 111, 117}) {
        CAPTURE(dialect);
        const auto program = WriteJob(dialect, paths);
        CAPTURE(program);
        std::istringstream lines(program);
        int power = -1, burnt = 0;             // what a stopped program has left
        bool rapid = false;
        for (std::string line; std::getline(lines, line);) {
            if (const auto s = line.find('S'); s != std::string::npos && std::isdigit(line[s + 1])) power = std::stoi(line.substr(s + 1));
            if (line.find("G0 ") != std::string::npos) rapid = true;
            if (line.find("G1 ") != std::string::npos) rapid = false;
            if (line.find(" X") == std::string::npos && line.find(" Y") == std::string::npos) continue;
            CHECK(power == (rapid ? 0 : 15000));
            burnt += !rapid;
        }
        CHECK(burnt == 4);
    }
}
