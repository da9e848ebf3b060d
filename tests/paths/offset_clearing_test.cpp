#include "paths/offset_clearing.h"

#include <doctest/doctest.h>

#include "paths/offset_engine.h"
#include "paths/shapes.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"

namespace {

TExtentsRecord Box(float x1, float y1, float x2, float y2) { return {{KindBoxMin, x1, y1}, {KindBoxMax, x2, y2}}; }

TVectorArray Letters()                                     // with an island, each as it is milled outside
{
    std::mt19937 random(4);
    return Star(random, 9, 6, 10) + Turned(Moved(Rectangle(-2, -2, 2, 2), 0.4, 0, 0)) + Moved(Blob(random, 60, 7, 0.3), 0, 25, 3);
}

struct TCleared {
    TVectorArray around;                                   // cut after the clearing
    std::optional<TVectorArray> clearing;
    TVectorArray all() const { return around + clearing.value(); }
};
TCleared ClearAround(const TVectorArray& contours, int side, const TClearingArea& area, float distance, const TClearing& clearing)
{
    TCorrectionParams params;
    params.Side = uint8_t(side);
    const auto offsets = PrepareOffsets(contours, {.side = side, .limit = OffsetToleranceOfDistance(distance)}).value();
    return {ClearWithRetry(offsets, distance), ClearOutside(offsets, area, distance, clearing, params)};
}

// How far the places that a cutter may reach lie from the nearest path, at most; -1 when a path comes too near to a contour.
double WidestGap(const TVectorArray& contours, const TVectorArray& paths, const TExtentsRecord& box, int free, double distance, double border)
{
    for (const auto& r : paths)
        if (r.kind != KindLayer && DistanceTo(contours, r.x, r.y) < distance - 0.001) return -1;
    double widest = 0;
    for (double x = box.min.x + border; x <= box.max.x - border; x += 0.7)
        for (double y = box.min.y + border; y <= box.max.y - border; y += 0.7)
            if (Winding(contours, x, y) == free && DistanceTo(contours, x, y) >= distance) widest = std::max(widest, DistanceTo(paths, x, y));
    return widest;
}

}  // namespace

TEST_CASE("clearing leaves nothing standing that the cutter could reach, and cuts no contour")
{
    const auto plate = Box(-20, -15, 40, 20);
    WriteVectorFile("Frame.TMP", Turned(Rectangle(-20, -15, 40, 20)));     // the direction of a frame doesn't matter
    for (const bool fromFile : {false, true})
        for (const float pitch : {0.8f, 2.5f}) {
            CAPTURE(fromFile);
            CAPTURE(pitch);
            const auto paths = ClearAround(Letters(), OffsetRight, {fromFile ? "Frame.TMP" : "", plate}, 1, {.pitch = pitch});
            CHECK(paths.clearing.value()[0].kind == KindLayer);
            CHECK(float(paths.clearing.value()[0].z) == 2);
            const double gap = WidestGap(Letters(), paths.all(), plate, 0, 1, pitch);
            CHECK(gap > 0);
            CHECK(gap < pitch * 1.05);
        }
    const auto pockets = ClearAround(Letters(), OffsetLeft, {"", plate}, 1, {.pitch = 0.8f});       // they need no boundary
    const double gap = WidestGap(Letters(), pockets.all(), plate, 1, 1, 0);
    CHECK(gap > 0);
    CHECK(gap < 0.8 * 1.05);

    CHECK(ClearAround(Rectangle(0, 0, 10, 4), OffsetLeft, {"", plate}, 2.5f, {.pitch = 1}).clearing.value().empty());      // too narrow for the cutter
}

TEST_CASE("with the remainder, wide passes still reach the narrow places")
{
    const auto plate = Box(-20, -15, 40, 20);
    const auto paths = ClearAround(Letters(), OffsetRight, {"", plate}, 1, {.pitch = 1, .withRemainder = true});
    const double gap = WidestGap(Letters(), paths.all(), plate, 0, 1, 2);
    CHECK(gap > 0);
    CHECK(gap < 1.5);
}

TEST_CASE("a clearing that can't be made tells why")
{
    TVectorArray wrongWay = Rectangle(0, 0, 10, 10) + Turned(Rectangle(30, 0, 35, 5));
    const struct { TVectorArray contours; int side; const char* frame; float pitch; int code; } cases[] = {
        {Rectangle(0, 0, 10, 10), OffsetRight, "", 0, ErrorToolRadius},                // a ball has no flat tip
        {wrongWay, OffsetLeft, "", 1, ErrorNoPath},
        {Rectangle(0, 0, 10, 10), OffsetRight, "None.TMP", 1, ErrorReset},
    };
    for (const auto& c : cases) {
        CAPTURE(c.code);
        ErrorCode = 0;
        CHECK_FALSE(ClearAround(c.contours, c.side, {c.frame, Box(-9, -9, 50, 19)}, 0.5f, {.pitch = c.pitch}).clearing);
        CHECK(ErrorCode == c.code);
    }
}

TEST_CASE("offsets side by side: beside a path, inside a letter, and round by round")
{
    const TCorrectionParams params;
    const auto contoursOf = [](const TVectorArray& paths) { return std::ranges::count(paths, KindContour, &TVectorRecord::kind); };
    auto contours = Rectangle(0, 0, 20, 10);
    CHECK(contoursOf(MillPathClearing(contours, 0.5f, 2, params)) == 1 + 4);          // and the path itself
    CHECK(contoursOf(ConcentricOffsets(contours, {}, {.pitch = 0.9f}, params).value()) == 5);
    const auto [outline, paths] = OutlineClearing(contours, 1, {.pitch = 0.9f}, params);
    CHECK(contoursOf(paths) == 1 + 4);
    CHECK(Area(outline) == doctest::Approx(18 * 8));

    contours.pop_back();                                   // three sides drawn
    CHECK(Area(OffsetWithParams(contours, 1, params)) == doctest::Approx(18 * 8));
}
