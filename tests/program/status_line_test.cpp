// What a command has to say stays in the band until the user goes on.
#include "program/user.h"
#include "ui/drawing.h"
#include "ui/widgets/status_message.h"

namespace {

int RedPixelsInBand()
{
    int count = 0;
    for (int y = 17; y < 50; y++)
        for (int x = 0; x < 500; x++) count += ScreenCanvas().PixelAt(x, y) == SwapRedBlue(ColorOfIndex(ColorSelected));
    return count;
}

}  // namespace

TEST_CASE_FIXTURE(TProgramUser, "a message outlasts the redraws of its command, and goes with the user's next action")
{
    const auto leaveMessage = [&] {
        waitForButtons();
        Script::Call([] {
            ShowStatusMessage("|||| 12 signs ||||", ColorSelected);
            RedrawProc();
        });
        waitForButtons();
        Script::MoveMouse(620, 520);
        waitForButtons();
        Script::Call([] { CHECK(RedPixelsInBand() > 0); });
    };
    const auto expectButtons = [&] {
        waitForButtons();
        Script::Call([] { CHECK(RedPixelsInBand() == 0); });
    };
    leaveMessage(), Script::PressKey(Key::F6), expectButtons();
    leaveMessage(), Script::MoveMouse(700, 40), expectButtons();
    choose(FontEditors);
    leaveMessage(), Script::PressKey(Key::F6), expectButtons();
    run();
}

TEST_CASE_FIXTURE(TProgramUser, "a new count takes the place of the last one")
{
    waitForButtons();
    Script::Call([] {
        ShowStatusMessage("|||| 8", ColorSelected);
        ShowStatusMessage("|||| 12");
        CHECK(RedPixelsInBand() == 0);
    });
    run();
}
