#include "tools/own_depths.h"

#include "store/screen.h"
#include "store/vectors.h"

TEST_CASE_FIXTURE(TEmptyDrawing, "tabs follow the new depth of their tool when the user wants it; passes have to be made anew")
{
    const TVectorArray tabbed{Start(0, 0), P(9, 0), P(9, 9), P(0, 5), Line(0, 5, 2), Line(0, 0, 2)}, engraved{Start(0, 0), Line(9, 0, 0.4f)};
    const TVectorArray passes{Start(0, 0), Line(9, 0, 1.5f), Start(0, 0), Line(9, 0, 3)};
    const struct { const char* what; TVectorArray records; const char* answer; float now; const char* after; } cases[] = {
        {"deeper", tabbed, "Ja", 6, "11(0 0) 10(9 0) 10(9 9) 10(0 5) 12(0 5 5) 12(0 0 5)"},
        {"above the tab", tabbed, "Ja", 0.5f, "11(0 0) 10(9 0) 10(9 9) 10(0 5) 12(0 5) 12(0 0)"},
        {"not wanted", tabbed, "Nein", 6, nullptr},
        {"engraved", engraved, nullptr, 6, nullptr},
        {"passes", passes, "OK", 6, nullptr},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        auto records = c.records;
        if (c.answer) Script::PressButton(c.answer);
        const TNewDepth change{records, 3, c.now};
        CHECK(FollowNewDepths({&change, 1}) == (c.after != nullptr));
        CHECK(Script::Done());
        CHECK(Text(records) == (c.after ? c.after : Text(c.records)));
    }
}
