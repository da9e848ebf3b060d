#include "services/command_names.h"

#include <doctest/doctest.h>

TEST_CASE("commands have names, and some want a selection")
{
    const struct { int command; std::string_view name; bool selection; } cases[] = {
        {701, "FrKorr2D", false}, {51, "Fraesweg", true}, {1091, "VoxaInfo", false}, {9999, "ProgEnde", false}, {4711, "", false}, {0, "", false},
    };
    for (const auto& c : cases) {
        CAPTURE(c.command);
        CHECK(CommandNameOf(c.command) == c.name);
        CHECK(ActsOnSelection(c.command) == c.selection);
    }
}
