// NC programs read back: the tool has to go where the paths say, above the work in rapids.
#include "post/iso_reader.h"

#include <algorithm>
#include <array>
#include <random>
#include <regex>
#include <utility>

#include "post/job.h"
#include "services/parameter_store.h"
#include "store/path_moves.h"

namespace {

constexpr int Samples = 16;                    // of each move
constexpr double FullTurn = 2 * 3.14159265358979323846;

void AppendLine(std::vector<TPoint>& trace, const TPoint& from, const TPoint& to)
{
    for (int i = 1; i <= Samples; i++) {
        const double part = double(i) / Samples;
        trace.push_back({std::lerp(from.x, to.x, part), std::lerp(from.y, to.y, part), std::lerp(from.z, to.z, part)});
    }
}

void AppendArc(std::vector<TPoint>& trace, const TPoint& from, const TPoint& to, const TPoint& centre, bool clockwise)
{
    const double radius = std::hypot(from.x - centre.x, from.y - centre.y), begin = std::atan2(from.y - centre.y, from.x - centre.x);
    double sweep = std::atan2(to.y - centre.y, to.x - centre.x) - begin;
    if (clockwise) while (sweep > -1e-3) sweep -= FullTurn;
    else while (sweep < 1e-3) sweep += FullTurn;
    for (int i = 1; i <= Samples; i++) {
        const double angle = begin + sweep * i / Samples;
        trace.push_back({centre.x + radius * std::cos(angle), centre.y + radius * std::sin(angle), from.z});
    }
}

// Where the paths want the tool while it cuts, without the way down.
std::vector<TPoint> TraceOfPaths(const TVectorArray& paths)
{
    std::vector<TPoint> trace;
    TPoint at, centre;
    bool arc = false, clockwise = false;
    double depth = 0;
    for (const auto& record : paths) {
        const TPoint point{record.x, record.y, -depth};
        if (record.kind == 156) depth = record.y;
        if (record.kind == KindArcCentre) centre = point, arc = true, clockwise = record.z == 0;
        if (record.kind == KindContour) at = point;
        if (record.kind != KindPoint) continue;
        if (std::exchange(arc, false)) AppendArc(trace, at, point, centre, clockwise);
        else if (at.x != point.x || at.y != point.y) AppendLine(trace, at, point);
        at = point;
    }
    return trace;
}

struct TProgramCheck {
    std::vector<TPoint> trace;
    double worstRadius = 0;                   // difference between an arc's two ends
    std::string rapidThroughWork;
};

TProgramCheck Follow(const std::vector<TMove>& moves)
{
    TProgramCheck check;
    for (const auto& move : moves) {
        const bool sideways = move.from.x != move.to.x || move.from.y != move.to.y;
        if (move.motion == 0) {
            const bool down = move.to.z < move.from.z;
            if ((sideways || down) && std::min(move.from.z, move.to.z) < 0)
                check.rapidThroughWork = std::to_string(move.to.x) + ", " + std::to_string(move.to.y) + ", " + std::to_string(move.to.z);
        } else if (move.motion == 1) {
            if (sideways) AppendLine(check.trace, move.from, move.to);
        } else {
            const auto radius = [&](const TPoint& point) { return std::hypot(point.x - move.centre.x, point.y - move.centre.y); };
            check.worstRadius = std::max(check.worstRadius, std::fabs(radius(move.from) - radius(move.to)));
            AppendArc(check.trace, move.from, move.to, move.centre, move.motion == 2);
        }
    }
    return check;
}

double WorstDistance(const std::vector<TPoint>& a, const std::vector<TPoint>& b)
{
    double worst = a.size() == b.size() ? 0 : 1e9;
    for (size_t i = 0; i < std::min(a.size(), b.size()); i++)
        worst = std::max(worst, std::hypot(a[i].x - b[i].x, a[i].y - b[i].y, a[i].z - b[i].z));
    return worst;
}

// How plain ISO controllers differ for a reader.
constexpr struct { bool centreIsAbsolute; double zUp; std::initializer_list<int> dialects; } Kinds[] = {
    {false, 1, {0, 2, 18, 20, 21, 24, 26, 27, 28, 32, 34, 35, 36, 37, 39, 41, 43, 48, 49, 51, 52, 55, 56, 57, 58, 59, 60, 61, 62, 64, 65, 66,
                72, 76, 78, 82, 83, 84, 85, 86, 88, 89, 90, 91, 94, 95, 96, 98, 104, 108, 109, 110, 112, 115, 116, 118, 119, 121, 122, 123,
                124, 125, 126, 127}},
    {true, 1, {1, 3, 5, 6, 7, 8, 10, 12, 13, 14, 15, 16, 17, 19, 23, 29, 30, 33, 40, 42, 50, 53, 63, 67, 77, 79, 92, 97, 101, 120}},
    {true, -1, {25, 45, 81, 113}},
};

std::vector<TMove> MovesOf(const std::string& program, bool centreIsAbsolute, double zUp)
{
    TIsoReader reader;
    reader.centreIsAbsolute = centreIsAbsolute;
    reader.zUp = zUp;
    reader.Read(program);
    return reader.path;
}

// The other controllers: what ISO would say in place of their words, and where the drawing lies between their axes.
struct TOwnWords {
    std::initializer_list<int> dialects;
    bool centreIsAbsolute = true;
    std::vector<std::pair<const char*, const char*>> words;
    TPoint (*place)(const TPoint& point) = [](const TPoint& point) { return point; };
    bool mirrored = false;                     // arcs run the other way round
};

const TOwnWords OwnWords[] = {
    {{4}, true, {{"R ", "G0 "}}},
    {{9, 106}, true, {{"FASTABS", "G0"}, {"MOVEABS", "G1"}, {"CCWABS", "G3"}, {"CWABS", "G2"}, {"VEL .*", ""}, {"SPINDLE.*", ""}},
     [](const TPoint& p) { return TPoint{p.x / 1000, p.y / 1000, p.z / 1000}; }},
    {{11}, true, {{"Y", "W"}, {"Z", "Y"}, {"W", "Z"}, {"K", "J"}}, [](const TPoint& p) { return TPoint{-p.x, p.y, p.z}; }},
    {{22, 47, 54, 68, 69, 70, 71, 73, 99, 105, 114}, true,
     {{"BLK.*", ""}, {"CC X(\\S+) Y(\\S+)\r\nC (.*) DR\\+", "G3 I$1 J$2 $3"}, {"CC X(\\S+) Y(\\S+)\r\nC (.*) DR-", "G2 I$1 J$2 $3"},
      {"L (.*)F ?(MAX|5000)", "G0 $1"}, {"L (X.*) M13", "G0 $1"}, {"L ", "G1 "}}},
    {{46}, true, {}, [](const TPoint& p) { return TPoint{p.y, -p.x, p.z}; }},
    {{80}, true, {{"G0 C.*", ""}}, [](const TPoint& p) { return TPoint{p.x * 25.4, p.y * -25.4, p.z * -25.4}; }, true},
    {{87}, false, {}, [](const TPoint& p) { return TPoint{p.x / 1000, p.y / 1000, p.z / 1000}; }},
    {{75}, true, {{"=AC\\((\\S+)\\)", "$1"}, {".* D0", "G28"}}},
};

std::vector<TMove> MovesOf(std::string program, const TOwnWords& own)
{
    for (const auto& [word, iso] : own.words) program = std::regex_replace(program, std::regex(word), iso);
    auto moves = MovesOf(program, own.centreIsAbsolute, 1);
    for (auto& move : moves) {
        for (auto* point : {&move.from, &move.to, &move.centre}) *point = own.place(*point);
        if (own.mirrored && move.motion > 1) move.motion = 5 - move.motion;
    }
    return moves;
}

double DistanceToPath(const TPoint& point, const std::vector<TPoint>& path)
{
    double nearest = 1e9;
    for (size_t i = 1; i < path.size(); i++) {
        const auto &a = path[i - 1], &b = path[i];
        const double dx = b.x - a.x, dy = b.y - a.y, length = dx * dx + dy * dy;
        const double part = length > 0 ? std::clamp(((point.x - a.x) * dx + (point.y - a.y) * dy) / length, 0.0, 1.0) : 0;
        nearest = std::min(nearest, std::hypot(a.x + part * dx - point.x, a.y + part * dy - point.y, a.z - point.z));
    }
    return nearest;
}

// With points in place of arcs, as offsets and fonts leave them.
TVectorArray AsPoints(const TVectorArray& paths)
{
    TVectorArray points;
    for (size_t i = 0; i < paths.size(); i++) {
        if (paths[i].kind != KindArcCentre) points.push_back(paths[i]);
        else {
            std::vector<TPoint> arc;
            const auto &from = paths[i - 1], &to = paths[i + 1];
            AppendArc(arc, {from.x, from.y, 0}, {to.x, to.y, 0}, {paths[i].x, paths[i].y, 0}, paths[i].z == 0);
            for (size_t j = 0; j + 1 < arc.size(); j++) points.push_back({KindPoint, float(arc[j].x), float(arc[j].y), 0});
        }
    }
    return points;
}

// The small job turned by an odd angle, so that no coordinate is a round number.
TVectorArray OddJob(float toolLife)
{
    auto paths = SmallJob(toolLife);
    const double turn = 0.3217;
    for (auto& record : paths)
        if (record.kind == KindPoint || record.kind == KindContour || record.kind == KindArcCentre)
            record = {record.kind, float(50 + record.x * std::cos(turn) - record.y * std::sin(turn)),
                      float(record.x * std::sin(turn) + record.y * std::cos(turn)), record.z};
    return paths;
}

}  // namespace

TEST_CASE("NC programs cut what the paths say")
{
    TNcTest test;
    SUBCASE("from the start point") { ChangeSettings([](auto& settings) { settings.StartX = settings.StartY = 0; }); }
    SUBCASE("without a start point") {}
    float tool_life = 0;
    SUBCASE("with a new tool in the middle of a path") { tool_life = 100; }

    const auto paths = OddJob(tool_life);
    const auto wanted = TraceOfPaths(paths);
    for (const auto& kind : Kinds)
        for (int dialect : kind.dialects) {
            CAPTURE(dialect);
            const double resolution = dialect == 48 ? 0.01 : 0.001;
            const auto check = Follow(MovesOf(WriteJob(dialect, paths), kind.centreIsAbsolute, kind.zUp));
            CHECK(WorstDistance(check.trace, wanted) < resolution);
            CHECK(check.worstRadius < resolution);
            CHECK(check.rapidThroughWork == "");
        }
    for (const auto& own : OwnWords)
        for (int dialect : own.dialects) {
            CAPTURE(dialect);
            const auto check = Follow(MovesOf(WriteJob(dialect, paths), own));
            CHECK(WorstDistance(check.trace, wanted) < 0.005);
            CHECK(check.rapidThroughWork == "");
        }
}

// Other formats write these moves, so a part must come out of them as out of an NC program.
TEST_CASE("programs cut just what the moves at true depths say")
{
    TNcTest test;
    for (unsigned seed = 1; seed <= 40; seed++) {
        CAPTURE(seed);
        std::minstd_rand random(seed);
        const auto below = [&](int limit) { return int(random() % unsigned(limit)); };
        TVectorArray moves{Start(5, 5)};
        for (int i = 0; i < 30; i++) {
            const float x = float(below(500)) / 10, y = float(below(500)) / 10, z = float(below(6)) / 2;
            const bool onTheSpot = below(4) == 0;
            const auto kind = std::array{KindPoint, KindPoint, KindLine, KindLine, KindContour}[size_t(below(5))];
            moves.push_back({kind, onTheSpot ? moves.back().x : x, onTheSpot ? moves.back().y : y, kind == KindLine ? z : 0});
        }
        TVectorArray paths;
        AppendPath(paths, 1, {.FEt = 1.5f, .Off = 3, .VXY = 2, .EVZ = 1, .Spd = 9000, .WSt = 1}, moves);
        std::vector<TMove> wanted;
        TPoint at;
        for (const auto& r : MovesAtTrueDepths(paths)) {
            const TPoint to{r.x, r.y, r.kind == KindLine ? -r.z : 0};
            if (r.kind == KindLine) wanted.push_back({1, at, to, {}});
            if (r.kind == KindLine || r.kind == KindContour) at = to;
        }
        CHECK(WorstDistance(Follow(MovesOf(WriteJob(0, paths), false, 1)).trace, Follow(wanted).trace) < 0.001);
    }
}

TEST_CASE("points on a circle are cut as arcs, within the tolerance")
{
    TNcTest test;
    constexpr float tolerance = 0.01f;
    auto general = GetParam(GeneralBlock);
    general.ArcTolerance = tolerance;
    PutParam(GeneralBlock, general);
    const auto paths = AsPoints(OddJob(0));
    const auto wanted = TraceOfPaths(paths);
    for (const auto& kind : Kinds)
        for (int dialect : kind.dialects) {
            CAPTURE(dialect);
            const auto moves = MovesOf(WriteJob(dialect, paths), kind.centreIsAbsolute, kind.zUp);
            const auto check = Follow(moves);
            const bool turnsTheTool = dialect == 39 || dialect == 108;      // there every point has its angles
            CHECK(std::ranges::count(moves, 3, &TMove::motion) >= (turnsTheTool ? 0 : 4));
            CHECK(moves.size() < (turnsTheTool ? 100 : 50));
            double farthest = 0;
            for (const auto& point : check.trace) farthest = std::max(farthest, DistanceToPath(point, wanted));
            for (const auto& point : wanted) farthest = std::max(farthest, DistanceToPath(point, check.trace));
            CHECK(farthest < tolerance * 1.5);         // an arc strays a little farther from the middle of a line than from its ends
            CHECK(check.worstRadius < (dialect == 48 ? 0.01 : 0.002));
        }
}
