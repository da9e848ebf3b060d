#include "tools/contact_lines.h"

#include <doctest/doctest.h>

#include "services/parameter_store.h"
#include "shell/parameter_defaults.h"

TEST_CASE("the contact text gives five lines")
{
    const struct { std::string text; TContactLines lines; } cases[] = {
        {"", {}},
        {"Signs Ltd\r\n\r\nMill Lane 3\nLeeds", {"Signs Ltd", "Mill Lane 3", "Leeds"}},
        {"Info\r\n1\r\n2\r\n3\r\n4\r\n5\r\n6", {"1", "2", "3", "4", "5"}},
    };
    for (const auto& c : cases) {
        SetAllParamDefaults();
        PutParam(ContactLinesBlock, c.text.data(), c.text.size());
        CHECK(ReadContactLines() == c.lines);
    }
}
