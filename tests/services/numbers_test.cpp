#include <doctest/doctest.h>

#include "services/number_format.h"
#include "services/number_input.h"

TEST_CASE("lengths are written as their field wants them")
{
    const struct { int width, decimals; float value; const char* text; } cases[] = {
        {8, 3, 1.5f, "   1.500"},
        {8, 3, 12345.678f, "12345.67"},        // cut, not rounded: the field has no room for more
        {6, 1, -3.26f, "  -3.3"},
        {3, 3, 0.1f, "0.100"},
        {0, 3, 12.5f, "12.5"}, {0, 3, 2, "2"}, {0, 3, 12.345f, "12.345"}, {0, 3, 0, "0"}, {0, 3, -0.25f, "-0.25"},
        {0, 3, 1234567, "1234567"},
        {0, 3, 100, "100"},                    // zeros before the point stay
        {0, 3, -0.0f, "0"},
        {0, 2, 1.5f, "1.50"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.value);
        CHECK(RealToText(c.width, c.decimals, c.value) == c.text);
    }
    CHECK(IntToText(-5, 4) == "  -5");
    CHECK(IntToText(2'000'000, 3) == "2000000");
    CHECK(ZeroPaddedLongText(5, 3) == "005");
    CHECK(ClockTextOfSeconds(3725) == "01:02:05");
    CHECK(ClockTextOfSeconds(400'000) == "111:06:40");
    CHECK(BinaryByteText(5) == "(00000101)B");
}

TEST_CASE("a number field takes short sums, worked off from left to right")
{
    ArcInputDiameter = 40;
    const struct { const char* typed; float value; int error; } cases[] = {
        {"2*3+4", 10, 0}, {"2+3*4", 20, 0}, {"10:4", 2.5f, 0}, {"2x3", 6, 0}, {"*5", 5, 0}, {"-5", -5, 0}, {"1,5", 1.5f, 0},
        {"5 + 3 ", 8, 0},
        {"1 234", 0, 2}, {"1'000", 0, 2}, {"2X3", 0, 2}, {"50mm", 0, 3}, {"1E+5", 0, 2},      // half a number is none
        {"10*-2", 10, 4}, {"5+-3", 5, 3},
        {"W90", 31.41593f, 0},                 // a quarter of a cylinder's circumference
        {"90W", 90, 0},
        {"10+W90", 34.90659f, 0},
        {"", 0, 255}, {"mm", 0, 1},
        {"5+1.2.3", 5, 4},
        {"7/0", 7, 254}, {"7/0+1", 7, 254}, {"1e30*1e30", 1e30f, 254},
    };
    for (const auto& c : cases) {
        CAPTURE(c.typed);
        const auto read = EvaluateNumberInput(c.typed);
        CHECK(read.value == doctest::Approx(c.value));
        CHECK(read.error == c.error);
    }
    ArcInputDiameter = 0;
}

TEST_CASE("numbers in text files name the character that doesn't belong")
{
    CHECK(TextToInt("  +42").value == 42);
    CHECK(TextToInt("12a").error == 3);
    CHECK(TextToInt("").error == 1);
    CHECK(TextToInt("99999999999").error != 0);
    CHECK(TextToReal(" -1.25e1").value == -12.5);
    CHECK(TextToReal("1,5").error == 2);
    CHECK(TextToReal("nan").error == 1);
    CHECK(TextToReal("+-5").error == 2);
}
