#include "vectorops/transform_dialog.h"

#include "screen/command_input.h"
#include "vectorops/selection.h"
#include "vectorops/selection_handles.h"

namespace {

struct TTransformUser : TSelectedDrawing {
    static void Press(int x, int y)            // within the dialog
    {
        Script::Click(1064 + x, 64 + y);
        Pause();
    }
    // "p2" a page, "r7" a reference point, "mode", "mirror", "plus", "copy" and "apply" are buttons; the rest is typed.
    static void Plan(std::initializer_list<std::string> steps)
    {
        for (const auto& step : steps) {
            const int number = step.back() - '1';
            if (step == "plus" || step == "mirror") Press(185, 106);
            else if (step == "mode") Press(100, 204);
            else if (step == "copy" || step == "apply") Press(100, step == "copy" ? 310 : 340);
            else if (step[0] == 'p') Press(25 + 38 * number, 48);
            else if (step[0] == 'r') Press(75 + number % 3 * 28, 235 + number / 3 * 20);
            else Script::PressKeys(step);
        }
    }
};

}  // namespace

TEST_CASE_FIXTURE(TTransformUser, "the pages of the transform dialog")
{
    const struct { std::string name; std::initializer_list<std::string> steps; std::string after; } cases[] = {
        {"centre on the origin", {"0\r0\r", "apply"}, "11(-10 -5) 10(10 -5) 10(10 5) 10(-10 -5)"},
        {"move by", {"mode", "plus", "apply"}, "11(10.1 10) 10(30.1 10) 10(30.1 20) 10(10.1 10)"},
        {"turn about a corner", {"p2", "r7", "90\r", "apply"}, "11(10 10) 10(10 30) 10(0 30) 10(10 10)"},
        {"turn beside the centre", {"p2", "mode", "180\r10\r", "apply"}, "11(50 20) 10(30 20) 10(30 10) 10(50 20)"},
        {"percent, linked and mirrored", {"p3", "r7", "mode", "200\r", "mirror", "apply"}, "11(10 10) 10(-30 10) 10(-30 -10) 10(10 10)"},
        {"size", {"p4", "r9", "40\r", "apply"}, "11(-10 10) 10(30 10) 10(30 20) 10(-10 10)"},
        {"the page that shows counts alone", {"0\r0\r", "p4", "40\r", "apply"}, "11(0 10) 10(40 10) 10(40 20) 10(0 10)"},
        {"slant both ways", {"p5", "r7", "45\r45\r", "apply"}, "11(10 10) 10(30 30) 10(20 30) 10(10 10)"},
        {"Esc", {"5\r\x1B"}, "11(10 10) 10(30 10) 10(30 20) 10(10 10)"},
    };
    const auto before = ReadVectorFile("VekAR1.TMP");
    for (const auto& c : cases) {
        CAPTURE(c.name);
        ResetTransformDialog();
        Select(before);
        Plan(c.steps);
        RunTransformDialog();
        CHECK(Selected() == c.after);
        CHECK(Layer() == "");
        Script::Start();
    }
}

TEST_CASE_FIXTURE(TTransformUser, "a copy stays in the layer, and the dialog repeats its step")
{
    ResetTransformDialog();
    Select({Start(0, 0), P(5, 0)});
    Plan({"mode", "10\r", "copy", "copy"});
    RunTransformDialog();
    RunTransformDialog();
    CHECK(Layer() == "11(0 0) 10(5 0) 11(10 0) 10(15 0)");
    CHECK(Selected() == "11(20 0) 10(25 0)");

    ResetTransformDialog();
    ClearSelection();
    CreateEmptyFile(LayerFileName(0));
    Select({Start(10, 0), P(12, 0)});
    Plan({"p2", "90\r0\r0\r", "copy", "copy"});
    RunTransformDialog();
    RunTransformDialog();
    CHECK(Layer() == "11(10 0) 10(12 0) 11(0 10) 10(0 12)");
    CHECK(Selected() == "11(-10 0) 10(-12 0)");
}

TEST_CASE_FIXTURE(TTransformUser, "dragging a handle scales the selection, dragging within its box moves it")
{
    const struct { std::string name; float x, y; int pixelsRight, pixelsUp; float toX, toY; TVectorArray after; } cases[] = {
        {"corner, in proportion", 30, 20, 5, 5, 20, 17.5f, {Start(10, 10), P(20, 10), P(20, 15), P(10, 10)}},
        {"edge, beyond the other side", 30, 15, 5, 0, 5, 40, {Start(10, 10), P(5, 10), P(5, 20), P(10, 10)}},
        {"bottom", 20, 10, 0, -5, 50, 5, {Start(10, 5), P(30, 5), P(30, 20), P(10, 5)}},
        {"within", 15, 18, 0, 0, 45, 28, {Start(40, 20), P(60, 20), P(60, 30), P(40, 20)}},
        {"beside", 40, 40, 0, 0, 45, 28, {Start(10, 10), P(30, 10), P(30, 20), P(10, 10)}},
    };
    const auto before = ReadVectorFile("VekAR1.TMP");
    for (const auto& c : cases) {
        CAPTURE(c.name);
        Select(before);
        Script::Drag(WorldToScreenX(c.x) + c.pixelsRight, WorldToScreenY(c.y) - c.pixelsUp, WorldToScreenX(c.toX), WorldToScreenY(c.toY));
        Pause();
        Click(80, 60, MouseButton::Right);
        RunSelectionHandles();
        WaitMouseRelease();
        const auto after = ReadVectorFile("VekAR1.TMP");
        for (size_t i = 0; i < after.size(); i++) CHECK(std::hypot(after[i].x - c.after[i].x, after[i].y - c.after[i].y) < 2 / ScaleX);
    }
}
