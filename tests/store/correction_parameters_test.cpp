#include "store/correction_parameters.h"

#include <doctest/doctest.h>

#include "services/parameter_store.h"
#include "services/whole_files.h"
#include "ui/screen.h"
#include "ui/widgets/parameter_dialog.h"

TEST_CASE("ways of clearing that exclude each other are settled with the user")
{
    constexpr int rowX = 450, sortingY = 457, joiningY = 473;
    const auto pressOk = [] { Script::PressKey(Key::F1); };
    StartScreen();
    PutParam(CorrectionBlock, TCorrectionParams{});

    Script::Click(rowX, sortingY);
    Script::PressKeys("j");
    Script::Click(rowX, joiningY);
    Script::PressKeys("j");
    pressOk();
    Script::PressButton("Nein");               // sorting stays on: the dialog comes again
    pressOk();
    Script::PressButton("Ja");
    Script::PressButton("OK");                 // no round corners either
    EditCorrectionParameters(DialogCentre);
    CHECK(Script::Done());

    const auto params = GetParam(CorrectionBlock);
    CHECK(int(params.SortClearing) == 0);
    CHECK(int(params.JoinClearing) == 1);
    CHECK(int(params.RoundClearing) == 0);
    const auto log = ReadWholeFile("MENUREC.TXT");
    CHECK(log.find("AKor A2=25 A3=25 GL=0 \x9AZ=30 \x9AO=10") != std::string::npos);
    CHECK(log.find("AKor DC=1 AZ=1 AV=1 AN=0 PN=2 BL=2 SI=1") != std::string::npos);
}
