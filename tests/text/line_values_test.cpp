#include "program/user.h"
#include "store/text_store.h"

TEST_CASE_FIXTURE(TProgramUser, "a text that is bent goes over its arc, and stands upright when it is straight again")
{
    const auto side = [](char wanted) { return [=] { CHECK(ReadTextStore().lines.at(0).line.side == wanted); }; };
    choose(9920);
    Script::PressKeys("VOXA");
    for (const auto& [radius, wanted] : {std::pair{"40\r", 'N'}, {"30\r", 'N'}, {"0\r", 'P'}}) {
        choose(1329);
        Script::PressKeys(radius);
        waitForButtons();
        Script::Call(side(wanted));
    }
    choose(9998);
    run();
}
