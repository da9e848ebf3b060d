#include "platform/system.h"

#include <doctest/doctest.h>

#include <filesystem>

TEST_CASE("outside programs get their arguments as they are, and their end is awaited")
{
    const std::string name = "a b; touch c; $(touch d) 'e'.txt";
    CHECK(RunOutsideProgram({"touch", name}) == 0);
    CHECK(std::filesystem::exists(name));
    CHECK(std::distance(std::filesystem::directory_iterator("."), {}) == 1);

    static int idle = 0;
    CHECK(RunOutsideProgram({"sh", "-c", "sleep 0.05; exit 3"}, [] { idle++; }) == 3);
    CHECK(idle > 1);
    CHECK(RunOutsideProgram({"no-such-program"}) == -1);
    CHECK_FALSE(StartOutsideProgram({"no-such-program"}));
}
