// What a stored object gets when its line holds no values.
#include <doctest/doctest.h>

#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_model.h"

TEST_CASE("a line that is its code alone has the defaults of stored drawings, and with a blank behind it nothing but zeros")
{
    const TVectorArray element{{KindContour, 0, 0, -1001}, {KindPoint, 9, 0, 0}, {KindPoint, 9, 9, 0}, {KindPoint, 0, 0, 0}};
    const std::pair<const char*, const char*> cases[] = {
        {"ELLIPS", "ELLIPS 0 0 0 4"}, {"KORDEL", "KORDEL \"\" 30 -25 0 0 4"}, {"VERLAU ", "VERLAU 0 0 0"},
    };
    for (const auto& [stored, read] : cases) {
        const auto object = LoadReliefObject(element, stored);
        REQUIRE(object);
        CHECK(PropertyLineOf(*object) == read);
    }
}
