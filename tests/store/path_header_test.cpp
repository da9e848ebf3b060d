#include "store/path_header.h"

#include "store/vectors.h"

TEST_CASE("a path's head names its tool, its box and its length")
{
    const TToolRecord tool{.FrText = "Gravurstichel 30 Grad lang", .FEt = 1.5f, .Off = 2, .FrS = 0.1f, .FWi = 15,
                           .VXY = 3, .EVZ = 0.5f, .Spd = 18000, .WSt = 4, .ToolColor = 15};
    TVectorArray layer{Start(0, 0), P(1, 1)};
    const size_t start = StartPathHeader(layer, 7, tool, 50);
    for (int i = 0; i < 100; i++) layer.push_back(i ? P(float(i), 3) : Start(-2, 5));
    FinishPathHeader(layer, start);

    CHECK(start == 2);
    CHECK(layer.size() == 2 + 113);
    const auto* head = &layer[start];
    CHECK(WholeOfFloat(head[0].z) == 113);
    CHECK(WholeOfFloat(head[3].z) == 7);
    CHECK(WholeOfFloat(head[5].z) == 128 << 16);                       // navy
    CHECK(std::string(reinterpret_cast<const char*>(&head[6]) + 1, 12) == std::string("\x0bGravurstic\0", 12));
    CHECK(std::string(reinterpret_cast<const char*>(&head[7]) + 1, 12) == std::string("\x0bhel 30 Gra\0", 12));
    CHECK(Text({head[1], head[2], head[4], head[8], head[9], head[10], head[11], layer.back()}) ==
          "5(99 5 -2) 6(1 0) 150(2 0.1 15) 154(0 0) 155(50 0 0.5) 156(3 1.5 2) 157(18000 0 4) 9(0 0)");
    CHECK(+head[0].x == -2);
    CHECK(+head[3].y == 3);
}
