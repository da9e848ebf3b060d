#include "ui/forms/news.h"

#include <doctest/doctest.h>

#include <utility>

#include "platform/picture.h"
#include "screen.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/whole_files.h"
#include "support/web_server.h"
#include "ui/web_server.h"

TEST_CASE("every start shows the picture that the one before has fetched, and asks nobody until a server is set")
{
    StartScreen();
    const std::string folderBefore = std::exchange(ProgramFolder, DataFolder);
    const auto pictureOf = [](uint32_t color) {
        SaveCanvas("NEWS.jpg", TCanvas(55, 41, color));
        return ReadWholeFile("NEWS.jpg");
    };
    const auto first = pictureOf(0xFF0000), second = pictureOf(0x00FF00);
    TWebServer server({{"/ruup/MerowaW00.jpg", first}, {"/ruup/MerowaW01.jpg", second}});
    const auto shown = [] { return ReadWholeFile("QMedia\\MerowaW.jpg"); };
    const auto waitFor = [&](const std::string& next) {
        for (int turn = 0; turn < 50; turn++) Script::Call([&] { if (shown() != next) Delay(10); });
        Script::PressKeys("\r");
    };

    ShowNewsWindow();
    SetServer(" " + server.address.substr(7) + "/ ");        // as people write it
    waitFor(second);
    ShowNewsWindow();
    CHECK(shown() == second);
    CHECK(+GetParam(OutputBlock).NewsPicture == 2);
    waitFor(second);                                           // the third isn't on the server
    ShowNewsWindow();
    CHECK(shown() == second);
    CHECK(Script::Done());
    server.stop();
    CHECK(server.asked == "/ruup/MerowaW00.jpg\n/ruup/MerowaW01.jpg\n/ruup/MerowaW02.jpg\n");
    SetServer("");
    ProgramFolder = folderBefore;
}
