// Elements are picked, moved, copied, mirrored and turned in one session, as a user goes from one command to the next.
#include "program/user.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/vectors.h"

TEST_CASE_FIXTURE(TProgramUser, "elements are moved, copied, mirrored and turned one after the other")
{
    WriteVectorFile("Layer0.TMP", TVectorArray{Start(10, 10), P(30, 10), P(30, 20), P(10, 10)});
    CountAllLayers();

    choose(CopiesInRow);                       // a row of two; nothing is selected yet, so the program asks for it
    Script::PressKey(Key::F1);
    waitForButtons();
    Script::PressKeys("2\r50\r0\r");
    choose(SelectAll);                         // all, which stays selected from here on
    choose(MirrorAtLine);                      // mirrored at the Y axis
    Script::PressKeys("0 0\r0 10\rJ");
    choose(SlantSelected);                     // slanted, and given up
    Script::PressKeys("45\x1B");
    choose(SlantSelected);
    Script::PressKeys("-45\r");
    choose(CommandUndo);
    run();
    CHECK(Text(ReadVectorFile("VekAR1.TMP")) == "11(-10 10) 10(-30 20) 10(-30 10) 10(-10 10) 11(-60 10) 10(-80 20) 10(-80 10) 10(-60 10)");
}
