#include "paths/hatch_clearing.h"

#include <doctest/doctest.h>

#include "paths/shapes.h"
#include "services/error_reporter.h"
#include "store/layer_files.h"

namespace {

const TVectorArray Ring = Rectangle(0, 0, 20, 20) + Turned(Rectangle(8, 8, 12, 12));
const TExtentsRecord Plate{{KindBoxMin, -10, -10}, {KindBoxMax, 30, 30}};

// Whether every place in the area that keeps a little away from its borders has a line near it, and no other place has.
bool IsHatched(const TVectorArray& lines, const TVectorArray& borders, const std::function<bool(double, double)>& isWanted, double spacing)
{
    for (double x = -9.5; x < 30; x += 1.3)
        for (double y = -9.5; y < 30; y += 1.3) {
            const bool hatched = DistanceTo(lines, x, y) < spacing * 0.51;
            if (DistanceTo(borders, x, y) > spacing && hatched != isWanted(x, y)) return false;
        }
    return true;
}

}  // namespace

TEST_CASE("lines fill the inside of contours, or what lies around them up to the boundary")
{
    const auto frame = Rectangle(-5, -5, 25, 25), border = Rectangle(-10, -10, 30, 30);
    WriteVectorFile("Frame.TMP", frame);
    const auto inRing = [](double x, double y) { return Winding(Ring, x, y) != 0; };
    const auto inFrame = [&](double x, double y) { return !inRing(x, y) && Winding(frame, x, y) != 0; };
    const auto onPlate = [&](double x, double y) { return !inRing(x, y); };
    const struct { THatchClearing hatch; std::function<bool(double, double)> isWanted; } cases[] = {
        {{.inside = true, .angle = 0.7f}, inRing},
        {{.boundaryFile = "Frame.TMP", .inside = true, .angle = 0.7f}, inRing},        // a frame around it changes nothing
        {{.inside = false}, onPlate},
        {{.boundaryFile = "Frame.TMP", .inside = false}, inFrame},
        {{.boundaryFile = "Frame.TMP", .inside = false, .angle = 0.7f}, inFrame},
    };
    for (const auto& c : cases) {
        CAPTURE(&c - cases);
        auto hatch = c.hatch;
        hatch.rectangle = Plate;
        for (const bool linked : {false, true}) {
            hatch.linked = linked;
            CHECK(IsHatched(HatchContourArea(Ring, hatch).value(), Ring + frame + border, c.isWanted, 1));
        }
    }
}

TEST_CASE("an area that can't be hatched gives no lines, and the reason")
{
    const struct { float spacing, angle; int code; } cases[] = {{0, 0, ErrorToolRadius}, {1, 7, ErrorHatchAngle}};
    for (const auto& c : cases) {
        ErrorCode = 0;
        CHECK_FALSE(HatchContourArea(Ring, {.spacing = c.spacing, .angle = c.angle, .rectangle = Plate}));
        CHECK(ErrorCode == c.code);
    }
}

TEST_CASE("groups are hatched one after the other, each with its islands and along its longer side")
{
    const auto wide = Moved(Rectangle(0, 0, 30, 10), 0, 50, 0), tall = Rectangle(0, 0, 10, 30);
    const auto paths = HatchBlockwise(wide + Turned(Rectangle(4, 10, 6, 20)) + tall, {.Spacing = 1}, -1, HatchWithContours | HatchAlongLongerSide).value();
    double lastTall = 0, firstWide = 1e9;
    for (size_t i = 1; i < paths.size(); i++) {
        const auto &a = paths[i - 1], &b = paths[i];
        if (b.kind == KindContour) continue;
        if (b.x < 20) lastTall = double(i);
        else firstWide = std::min(firstWide, double(i));
        CHECK((a.x == doctest::Approx(b.x) || a.y == doctest::Approx(b.y)));
    }
    CHECK(lastTall < firstWide);                           // the upper left one first
    CHECK(float(paths[1].x) == doctest::Approx(paths[0].x));
    CHECK(DistanceTo(paths, 5, 15) == doctest::Approx(1));  // the island stays, and its outline is cut
}

TEST_CASE("the way from the last line to the contour doesn't lead across what stays")
{
    TVectorArray arch;
    AddContour(arch, {{20, 0}, {30, 0}, {30, 30}, {0, 30}, {0, 0}, {10, 0}, {10, 20}, {20, 20}});
    auto mirrored = arch;
    TransformRecords({MirrorPointsX, 30}, mirrored);
    for (const auto& contour : {arch, mirrored})
        for (const float spacing : {1.0f, 1.3f, 1.6f}) {
            const auto paths = HatchBlockwise(contour, {.Spacing = spacing, .LinkPaths = 1}, -1, HatchWithContours).value();
            for (size_t i = 1; i < paths.size(); i++) {
                const double x = (paths[i - 1].x + paths[i].x) / 2, y = (paths[i - 1].y + paths[i].y) / 2;
                if (paths[i].kind != KindContour) CHECK((Winding(contour, x, y) != 0 || DistanceTo(contour, x, y) < 0.01));
            }
        }
}
