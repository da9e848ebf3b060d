#include "store/extents.h"

#include <limits>

#include "services/vector_arrays.h"
#include "store/vectors.h"

static std::string BoxText(const TExtents3D& box) { return Text({box.min, box.max}); }

TEST_CASE("the depth of a file is that of its separate lines and tools")
{
    const struct { TVectorArray records; bool force; const char* box; } cases[] = {
        {{{KindBoxMin, 1, 1, 1}, {KindBoxMax, 2, 2, 2}, P(9, 9)}, false, "1(1 1 1) 5(2 2 2)"},
        {{{KindBoxMin, 1, 1, 1}, {KindBoxMax, 2, 2, 2}, P(9, 9)}, true, "1(9 9) 5(9 9)"},
        {{{KindBoxMin, 1, 1, 1}, {KindBoxMax, 2, 2, 2}, {KindPathHead, 1}, P(9, 9)}, false, "1(9 9) 5(9 9)"},
        {{Start(0, 0, 5), P(4, 3, 5)}, false, "1(0 0) 5(4 3)"},
        {{Start(0, 0, 5), Line(4, 3, 5)}, false, "1(0 0) 5(4 3 5)"},
        {{{KindToolDepths, 7, 3, 7}, Start(0, 0), P(4, 3)}, false, "1(0 0) 5(4 3 3)"},
        {{{KindLayer, 3}}, false, "1(100000 100000) 5(-100000 -100000)"},
        {{}, false, "0(0 0) 0(0 0)"},
    };
    for (const auto& c : cases) {
        WriteVectorFile("A.TMP", c.records);
        CHECK(BoxText(ReadExtents3D("A.TMP", c.force)) == c.box);
    }
}

TEST_CASE("numbers that no drawing can hold are set right")
{
    const float nothing = std::numeric_limits<float>::quiet_NaN(), endless = std::numeric_limits<float>::infinity();
    const TVectorArray damaged{P(nothing, 2), Line(endless, -200000, 3), {KindPathHead, nothing}, {13, 5, 7, -7}, {133, 5, 200},
                               {KindLayer, 60}, {KindBoxMin, 0, 0, FloatOfWhole(-5)}, {KindToolCorner, 0, 0, nothing}, P(99999, 1)};
    WriteVectorFile("Layer1.TMP", damaged);
    CHECK(CountLayerDamage() == 10);
    CHECK(RepairLayerFiles() == 10);
    auto repaired = ReadVectorFile("Layer1.TMP");
    CHECK(CountLayerDamage() == 0);
    CHECK(WholeOfFloat(repaired[7].z) == WholeOfFloat(nothing));       // a colour
    repaired[7].z = 0;
    CHECK(Text(repaired) == "10(0 2) 12(0 0 3) 6(1 0) 13(5 0.717 -0.717) 133(0 0) 128(0 0) 1(0 0) 151(0 0) 10(99999 1)");
}
