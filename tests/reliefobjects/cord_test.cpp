#include "reliefobjects/objects.h"

TEST_CASE("a cord is its body where strands lie across it, and their height on top")
{
    WriteProfile("FLAT.PLI", {Start(0, 1), P(4, 1)});
    const TVectorArray path{Start(4, 15), P(36, 15)};
    // Strands 2 mm wide with as much between them: at 6, 10 and so on up to 34.
    CheckHeights(Computed("KORDEL \"FLAT.PLI\" 25 100 0 0.5 4", path),
                 {{6, 15, 2.5f}, {34, 17, 2.5f}, {10.5f, 15, 1.5f + std::sqrt(0.75f)}, {8, 15, Nothing}, {36, 15, Nothing}, {10, 19.5f, Nothing}});
    CheckHeights(Computed("KORDEL \"FLAT.PLI\" 25 100 45 0 4", path), {{8, 17, 2}, {10, 17, Nothing}, {9, 16, 2}, {11, 16, Nothing}});
}
