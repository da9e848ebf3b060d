// Patterns come from a server on this machine.
#include "shell/pattern_browser.h"

#include <unistd.h>

#include "documents/drawing_file.h"
#include "platform/picture.h"
#include "program/user.h"
#include "relief/relief_results.h"
#include "relief/reliefs.h"
#include "services/file_handles.h"
#include "services/folders.h"
#include "services/vector_arrays.h"
#include "support/web_server.h"
#include "ui/web_server.h"

namespace {

const TVectorArray Heart{{KindContour, 10, 10, 0}, {KindPoint, 20, 30, 0}, {KindPoint, 30, 10, 0}};
std::string Bytes(const TVectorArray& records) { return {reinterpret_cast<const char*>(records.data()), records.size() * sizeof(TVectorRecord)}; }

struct TPatternUser : TProgramUser {
    std::string folderBefore = std::exchange(ProgramFolder, DataFolder);
    ~TPatternUser()
    {
        SetServer("");
        ProgramFolder = folderBefore;
    }
    static void settle()                                   // until what was asked for has come
    {
        for (int turn = 0; turn < 40; turn++) Script::Call([] { usleep(5'000); });
    }
    static void chooseFirst()
    {
        Script::PressButton("Ja");                         // the list may be fetched
        settle();
        Script::PressKey(Key::Right);
        Script::PressButton("Start");
    }
};

}  // namespace

TEST_CASE_FIXTURE(TPatternUser, "a chosen pattern is fetched whole, or not at all, and becomes the drawing")
{
    const auto heart = Bytes(Heart);
    TWebServer server({{"/Muster/MusterListe_de.txt", "Herz.LG1 #" + std::to_string(heart.size()) + "; ein Herz"}, {"/Muster/Herz.LG1", heart.substr(0, 20)}});
    SetServer(server.address);
    chooseFirst();
    settle();
    Script::PressButton("OK");                             // it was cut off
    Script::PressKeys("\x1B");
    RunPatternBrowser();
    CHECK_FALSE(FileThere("Muster\\Herz.LG1"));
    CHECK(TotalLayerRecords() == 0);

    server.files["/Muster/Herz.LG1"] = heart;
    chooseFirst();
    RunPatternBrowser();
    CHECK(TotalLayerRecords() == int(Heart.size()));
    CHECK(CurrentDrawingName() == "");
    CHECK(Script::Done());
}

TEST_CASE_FIXTURE(TPatternUser, "without a server's address the user is told so, and nothing goes out")
{
    Script::PressButton("OK");
    RunPatternBrowser();
    CHECK(Script::Done());
    CHECK_FALSE(DirectoryThere("Muster"));
}

TEST_CASE_FIXTURE(TPatternUser, "patterns that are reliefs or pictures become the relief")
{
    auto pyramid = Pyramid();
    SaveWorkGrid(pyramid, "P.HRL");
    SaveCanvas("B.BMP", TCanvas(30, 20));
    const struct { std::string name, bytes; int columns; } cases[] = {{"Berg.HRL", ReadWholeFile("P.HRL"), 41}, {"Bild.BMP", ReadWholeFile("B.BMP"), 30}};
    TWebServer server({});
    SetServer(server.address);
    for (const auto& c : cases) {
        CAPTURE(c.name);
        DeleteFileIfThere("Muster\\MusterListe_de.txt");
        server.files["/Muster/MusterListe_de.txt"] = c.name + " #" + std::to_string(c.bytes.size()) + "; ein Muster";
        server.files["/Muster/" + c.name] = c.bytes;
        chooseFirst();
        settle();
        if (c.name.ends_with("BMP")) Script::PressKeys("\x1B");       // its size
        Script::PressKeys("\x1B");                         // the wizard that follows
        NoteReliefOf(PathsOfRelief);           // of the one before
        RunPatternBrowser();
        CHECK_FALSE(FitsRelief(PathsOfRelief));
        CHECK(+ReadCurrentReliefHeader().Columns == c.columns);
    }
}
