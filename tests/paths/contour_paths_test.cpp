#include "paths/contour_paths.h"

#include <doctest/doctest.h>

#include "paths/orientation.h"
#include "paths/shapes.h"
#include "paths/welding.h"
#include "platform/script.h"
#include "services/error_reporter.h"
#include "store/plane_geometry.h"
#include "ui/widgets/status_message.h"
#include "ui/work_area.h"

namespace {

constexpr float Radius = 1;
const TToolRecord Cutter{.FEt = 2, .FrS = Radius, .SnR = Radius, .WSt = 1};

// Two letters with islands, one of them nearly touching its border, and a small one in the hole of another.
TVectorArray Sign()
{
    std::mt19937 random(11);
    const auto star = Star(random, 9, 12, 16), blob = Blob(random, 80, 9, 0.4);          // in this order, whatever compiler
    return OrientedContours(star + Moved(Rectangle(-5, -4, 5, 5), 0.4, 1, 0) + Moved(Rectangle(-1, -1, 1, 1), 0.2, 1, 0) +
                            Moved(blob, 0, 32, 3) + Moved(Rectangle(-3, -3, 3, 3), 0, 32, 8.2));
}

struct TSetPlate {
    TExtentsRecord before = PlateExtents;
    TSetPlate()
    {
        PlateExtents = {{KindBoxMin, -22, -20}, {KindBoxMax, 48, 22}};
    }
    ~TSetPlate()
    {
        PlateExtents = before;
    }
};

// The places that a cutter passes while it cuts.
template <class F>
void AlongPaths(const TVectorArray& paths, F visit)
{
    for (size_t i = 1; i < paths.size(); i++) {
        const auto &a = paths[i - 1], &b = paths[i];
        if (b.kind != KindPoint && b.kind != KindLine) continue;
        const int steps = 1 + int(std::hypot(b.x - a.x, b.y - a.y) / 0.2);
        for (int step = 0; step <= steps; step++) visit(std::lerp(double(a.x), b.x, double(step) / steps), std::lerp(double(a.y), b.y, double(step) / steps));
    }
}

}  // namespace

TEST_CASE_FIXTURE(TSetPlate, "the cutter leaves nothing standing that it reaches, and cuts into no contour")
{
    const auto sign = Sign();
    for (const int side : {SideRaised, SideRecessed})
        for (const int direction : {ClimbMilling, ConventionalMilling})
            for (const int clearing : {ClearingNone, ClearingSortedLines, ClearingPlainLines, ClearingOffsets}) {
                CAPTURE(side);
                CAPTURE(direction);
                CAPTURE(clearing);
                TContourMillingParams params;
                params.MachiningSide = int16_t(side), params.MillingDirection = int16_t(direction), params.ClearingMethod = int16_t(clearing);
                params.Allowance = 0.1f;
                params.HatchAngle = 30;
                const auto paths = GenerateContourPaths(sign, params, Cutter);
                REQUIRE(paths.error == 0);

                double nearest = 1e30;
                int wrongSide = 0;
                AlongPaths(paths.records, [&](double x, double y) {
                    nearest = std::min(nearest, DistanceTo(sign, x, y));
                    wrongSide += Winding(sign, x, y) != (side == SideRecessed);
                });
                CHECK(nearest > Radius + 0.1 - 0.001);
                CHECK(nearest < Radius + 0.1 + 0.001);
                CHECK(wrongSide == 0);

                double widest = 0;
                for (double x = -21; x <= 47; x += 0.9)          // slanted lines and rounded corners leave a little at the plate's edge
                    for (double y = -19; y <= 21; y += 0.9)
                        if (Winding(sign, x, y) == (side == SideRecessed) && DistanceTo(sign, x, y) >= Radius + 0.1)
                            widest = std::max(widest, DistanceTo(paths.records, x, y));
                if (clearing != ClearingNone) CHECK(widest < Radius);
                const bool clockwise = Area(paths.records) < 0, workOnTheRight = (direction == ClimbMilling);
                if (clearing == ClearingNone) CHECK(clockwise == (workOnTheRight == (side == SideRaised)));
            }
}

TEST_CASE_FIXTURE(TSetPlate, "an opening that is left out, as the cutter is too wide, is told")
{
    TContourMillingParams params;
    params.MachiningSide = SideRecessed, params.ClearingMethod = ClearingNone;
    for (const float size : {1.8f, 2.2f}) {
        CAPTURE(size);
        ShowLeftMessages();                    // of others
        CHECK(GenerateContourPaths(OrientedContours(Rectangle(0, 0, 6, 6) + Rectangle(10, 0, 10 + size, size)), params, Cutter).error == 0);
        CHECK(ShowLeftMessages() == (size < 2));
    }
}

TEST_CASE_FIXTURE(TSetPlate, "a tool with a flank rises where there is no room for its width, and cuts the sides with it")
{
    const auto sign = Sign();
    const TToolRecord graver{.FEt = 2, .FrS = 0.1f, .FWi = 30, .SnR = 3, .WSt = 1};
    for (const int side : {SideRaised, SideRecessed})
        for (const auto& [method, clearing] : {std::pair{Correction3D, ClearingNone}, {Correction2DAnd3D, ClearingNone},
                                               {Correction2DAnd3D, ClearingSortedLines}, {Correction2DAnd3D, ClearingOffsets}}) {
            CAPTURE(side);
            CAPTURE(method);
            CAPTURE(clearing);
            TContourMillingParams params;
            params.MachiningSide = int16_t(side), params.CorrectionMethod = int16_t(method), params.ClearingMethod = int16_t(clearing);
            const auto paths = GenerateContourPaths(sign, params, graver);
            REQUIRE(paths.error == 0);
            double deepestCut = -1e30, deepest = 0;
            int shallow = 0;
            const auto depthOf = [&](const TVectorRecord& r) { return r.kind == KindLine ? r.z : graver.FEt; };
            for (size_t i = 1; i < paths.records.size(); i++) {
                const auto &a = paths.records[i - 1], &b = paths.records[i];
                if (b.kind == KindContour || a.kind == KindContour) continue;
                for (const float t : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f}) {
                    auto tool = graver;
                    tool.FEt = std::lerp(depthOf(a), depthOf(b), t);
                    deepest = std::max(deepest, double(tool.FEt));
                    shallow += tool.FEt < 1.9f;
                    deepestCut = std::max(deepestCut, CuttingWidthAtDepth(tool) - DistanceTo(sign, std::lerp(a.x, b.x, t), std::lerp(a.y, b.y, t)));
                }
            }
            CHECK(deepestCut < 0.001);
            CHECK(deepestCut > -0.01);
            CHECK(deepest == doctest::Approx(2).epsilon(0.02));      // the last of the three dimensions alone ends above it
            CHECK(shallow > 20);
        }
}

TEST_CASE_FIXTURE(TSetPlate, "between contours and a frame, the cutter never leaves the frame")
{
    const auto contours = OrientedContours(Rectangle(0, 0, 6, 6));
    TVectorArray frame;
    AddContour(frame, {{-18, -18}, {40, -18}, {40, 18}, {20, 18}, {20, -8}, {14, -8}, {14, 18}, {-18, 18}});     // a clamp reaches in
    WriteVectorFile("RAHMEN.TMP", frame);
    DisplayFlags |= DisplayFrameFile;
    for (const int clearing : {ClearingSortedLines, ClearingPlainLines, ClearingOffsets}) {
        CAPTURE(clearing);
        TContourMillingParams params;
        params.ClearingMethod = int16_t(clearing);
        const auto paths = GenerateContourPaths(contours, params, Cutter);
        CHECK(paths.error == 0);
        int outside = 0;
        AlongPaths(paths.records, [&](double x, double y) { outside += Winding(frame, x, y) == 0; });
        CHECK(outside == 0);
    }
    DisplayFlags &= uint8_t(~DisplayFrameFile);
}

TEST_CASE_FIXTURE(TSetPlate, "what can't be milled is told, and nothing is cut that wasn't meant")
{
    const auto square = Rectangle(0, 0, 10, 10);
    const TToolRecord ball{.FEt = 1, .FrK = 1, .SnR = 1};
    auto bowtie = square;
    std::swap(bowtie[2], bowtie[3]);
    const struct {
        TVectorArray contours;
        TToolRecord tool;
        int16_t method = Correction2D, clearing = ClearingNone;
        float allowance = 0;
        int code = 0, boxes = 1, paths = 0;
    } cases[] = {
        {square, {.SnR = 0}, Correction2D, ClearingNone, 0, ErrorToolRadius},
        {square, Cutter, Correction2D, ClearingNone, -1, ErrorToolRadius},
        {square, Cutter, Correction3D, ClearingNone, 0, ErrorToolAngle},
        {square, {.FEt = 0, .FrS = 1, .FWi = 30, .SnR = 3}, Correction3D, ClearingNone, 0, ErrorToolAngle},      // no wider at the surface than at its tip
        {bowtie, Cutter, Correction2D, ClearingNone, 0, ErrorContoursCross},
        {{}, Cutter, Correction2D, ClearingNone, 0, ErrorNoData},
        {Rectangle(0, 0, 1.5, 10), Cutter, Correction2D, ClearingNone, 0, ErrorNoData},          // too narrow
        {square, ball, Correction2D, ClearingNone, 0, ErrorBallNose},
        {square, ball, Correction2D, ClearingSortedLines, 0.5f, ErrorToolRadius, 2, 1},          // told that it is a ball, and that it can't clear
        {square, ball, Correction2D, ClearingOffsets, 0.5f, ErrorToolRadius, 2, 1},
    };
    Script::Start();
    for (const auto& c : cases) {
        CAPTURE(&c - cases);
        for (int box = 0; box < c.boxes; box++) Script::PressButton("OK");
        TContourMillingParams params;
        params.MachiningSide = SideRecessed;
        params.CorrectionMethod = c.method, params.ClearingMethod = c.clearing, params.Allowance = c.allowance;
        const auto paths = GenerateContourPaths(c.contours, params, c.tool);
        CHECK(paths.error == c.code);
        CHECK(std::ranges::count(paths.records, KindContour, &TVectorRecord::kind) == c.paths);
        CHECK(Script::Done());
    }
}

TEST_CASE_FIXTURE(TSetPlate, "letters that just touch are recessed, whatever rounding makes of their overlap")
{
    const auto round = AroundCentre(90, [](double) { return 8.0; });
    for (const double overlap : {-0.0002, -0.000004, 0.0, 0.000002, 0.000004, 0.00001, 0.0001, 0.0004, 0.001}) {
        CAPTURE(overlap);
        const auto letters = Rectangle(-18, -12, -8 + overlap, 12) + round;
        const auto paths = GenerateContourPaths(WeldedContours(letters), {.MachiningSide = SideRecessed, .ClearingMethod = ClearingNone}, Cutter);
        CHECK(paths.error == 0);
        CHECK(std::ranges::count(paths.records, KindContour, &TVectorRecord::kind) == 2);
    }
}

TEST_CASE_FIXTURE(TSetPlate, "a corner with a depth of its own is a corner like the others")
{
    auto drawn = Rectangle(-10, -10, 10, 10);
    const auto areaOf = [&] { return Area(GenerateContourPaths(WeldedContours(drawn), {.ClearingMethod = ClearingNone}, Cutter).records); };
    const double flat = areaOf();
    drawn[2].kind = KindLine, drawn[2].z = 1;
    CHECK(areaOf() == doctest::Approx(flat));
}
