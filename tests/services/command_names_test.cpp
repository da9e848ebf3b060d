#include "services/command_names.h"

#include <doctest/doctest.h>

TEST_CASE("what is known of a command by its number")
{
    const struct { int command; std::string_view name; int traits; } cases[] = {
        {701, "FrKorr2D", NeedsSelection},           // it lets the user pick, so nothing greys it
        {51, "Fraesweg", NeedsSelection | GreyedWithoutSelection},
        {611, "ErsBogen", Repeats | TakesClicks},
        {1091, "VoxaInfo", 0}, {9999, "ProgEnde", 0}, {4711, "", 0}, {0, "", 0},
    };
    for (const auto& c : cases) {
        CAPTURE(c.command);
        CHECK(CommandNameOf(c.command) == c.name);
        for (const int trait : {Repeats, TakesClicks, NeedsSelection, GreyedWithoutSelection, SameEverywhere})
            CHECK(CommandHas(c.command, trait) == ((c.traits & trait) != 0));
    }
}
