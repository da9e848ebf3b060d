#include "edit/user.h"

namespace {

struct TEditCase {
    int command;
    const char *before, *steps, *after;
};

template <size_t N>
void CheckEdits(const TEditCase (&cases)[N])
{
    for (const auto& c : cases) {
        CAPTURE(c.command);
        CAPTURE(std::string(c.before));
        CAPTURE(std::string(c.steps));
        TDrawingUser::Restart(c.before);
        TDrawingUser::Run(c.command, c.steps);
        CHECK(TDrawingUser::Layer() == c.after);
    }
}

constexpr const char *Square = "11(10 10) 10(50 10) 10(50 50) 10(10 50) 10(10 10)",
                     *Path = "11(10 10) 10(20 10) 10(30 20) 10(40 10) 10(50 10)";

}  // namespace

TEST_CASE_FIXTURE(TDrawingUser, "the part of a contour between two points is replaced")
{
    constexpr int line = 614, corner = 615, nothing = 620;
    CheckEdits({
        {line, Path, "@20,10 @40,10 @30,20", "11(10 10) 10(20 10) 10(40 10) 10(50 10)"},
        {line, Square, "@50,10 @10,50 @50,50", "11(10 10) 10(50 10) 10(10 50) 10(10 10)"},
        {line, Square, "@50,10 @10,50 @10,10", "11(50 10) 10(50 50) 10(10 50) 10(50 10)"},
        {line, Square, "@10,10 @50,50 @50,30", "11(50 50) 10(10 50) 10(10 10) 10(50 50)"},
        {corner, Path, "@20,10 @40,10 @30,20 33,5", "11(10 10) 10(20 10) 10(33 5) 10(40 10) 10(50 10)"},
        {corner, Square, "@50,10 @10,50 @10,10 @20,20", "11(20 20) 10(50 10) 10(50 50) 10(10 50) 10(20 20)"},
        {nothing, Path, "@20,10 @40,10 @30,20", "11(40 10) 10(50 10) 11(10 10) 10(20 10)"},
        {nothing, Path, "@10,10 @40,10 @30,20", "11(40 10) 10(50 10)"},
        {nothing, Square, "@50,10 @10,50 @50,50", "11(10 50) 10(10 10) 10(50 10)"},
        {nothing, Square, "@50,10 @10,50 @10,10", "11(50 10) 10(50 50) 10(10 50)"},
        // cancelled, or there is nothing between
        {line, Path, "@20,10 @40,10 esc", Path},
        {line, Path, "@20,10 @30,20 @25,15 esc", Path},
        {line, Path, "@20,10 @40,10 @10,10 esc", Path},
        {corner, Path, "@20,10 @40,10 @30,20 r@33,5", Path},
    });
}
