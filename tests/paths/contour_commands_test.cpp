#include <utility>

#include "paths/contours.h"
#include "paths/path_check.h"
#include "paths/path_connection.h"
#include "paths/path_optimisation.h"
#include "paths/shapes.h"
#include "services/file_handles.h"
#include "store/drawing_texts.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/undo.h"
#include "store/vectors.h"
#include "support/limits.h"
#include "support/main_screen.h"
#include "support/menus.h"
#include "ui/soft_cursor.h"

namespace {

const TVectorArray Pieces{Start(10, 10), P(50, 10), Start(50, 50), P(50, 10.003f), Start(10, 50), P(50, 50), P(50, 50), Start(10, 10), P(10, 30), P(10, 50)};

struct TDrawingToMend : TMainScreen {
    TDrawingToMend()
    {
        CurrentLayer = 1;
        ClearSelection();
        for (int layer = 0; layer <= HighestLayer; layer++) CreateEmptyFile(LayerFileName(layer));
        draw(Pieces);
        CursorX = CursorY = 0;                 // where menus open
    }
    static void draw(const TVectorArray& records)
    {
        WriteVectorFile(CurrentLayerFile(), records);
        UpdateCurrentLayerCount();
    }
    static std::vector<TVectorArray> contours() { return SplitContours(ReadVectorFile(CurrentLayerFile())); }
};

}  // namespace

TEST_CASE_FIXTURE(TDrawingToMend, "a layer's pieces become contours, and undo brings them back")
{
    Script::PressKeys("0.01\r");
    ConnectPathsCommand();
    REQUIRE(contours().size() == 1);
    CHECK(Area(contours()[0]) == doctest::Approx(1600).epsilon(0.001));
    CHECK(LayerRecordCounts[1] == 7);

    Script::PressKeys("\r\r\r\r");
    OptimisePathsCommand();
    CHECK(contours()[0].size() == 5);
    CHECK(RestoreUndoSnapshot(false));
    CHECK(RestoreUndoSnapshot(false));
    CHECK(Text(ReadVectorFile(CurrentLayerFile())) == Text(Pieces));
}

TEST_CASE_FIXTURE(TDrawingToMend, "repaired contours and the outlines of texts end up in the layer, once")
{
    static bool hasText = true;
    const auto before = DrawingTexts;
    DrawingTexts.vectors = [](int) { return hasText ? Rectangle(60, 10, 70, 20) : TVectorArray{}; };
    DrawingTexts.remove = [](int) { return std::exchange(hasText, false); };
    Script::PressButton("OK");                 // there are texts
    ChooseEntry("Erhaben");
    RepairLayerContours();
    DrawingTexts = before;
    CHECK_FALSE(hasText);
    REQUIRE(contours().size() == 2);
    CHECK(Area(contours()[0]) + Area(contours()[1]) == doctest::Approx(1700).epsilon(0.001));
}

TEST_CASE_FIXTURE(TDrawingToMend, "what lies apart stays apart, and open")
{
    TVectorArray lines{Start(60, 10), P(90, 10), P(90, 40), P(60, 40)};
    for (int tick = 0; tick < 5; tick++) lines = lines + TVectorArray{Start(10 + 2 * float(tick), 10), P(10 + 2 * float(tick), 15)};
    for (void (*command)() : {ConnectPathsCommand, RepairLayerContours}) {
        draw(lines);
        if (command == RepairLayerContours) ChooseEntry("Erhaben");
        else Script::PressKeys("0\r");
        Script::PressButton("OK");             // six stay open
        command();
        CHECK(Script::Done());
        CHECK(Text(ReadVectorFile(CurrentLayerFile())) == Text(lines));
    }
}

TEST_CASE_FIXTURE(TDrawingToMend, "tool paths that the user keeps aren't turned into contours")
{
    TVectorArray path;
    const size_t start = StartPathHeader(path, 0, {}, 50);
    path.insert(path.end(), Pieces.begin(), Pieces.end());
    FinishPathHeader(path, start);
    draw(path);
    ProtectPathsOption = true;
    for (void (*command)() : {OptimisePathsCommand, ConnectPathsCommand, RepairLayerContours}) {
        Script::PressKey(Key::F1);             // keep them
        Script::PressButton("OK");             // then it can't be done
        command();
        CHECK(Script::Done());
        CHECK(Text(ReadVectorFile(CurrentLayerFile())) == Text(path));
    }
    ProtectPathsOption = false;
}

TEST_CASE_FIXTURE(TDrawingToMend, "a contour with a lead-in and a way out isn't closed")
{
    const TVectorArray around{Start(29, 8), P(29.7f, 9.3f), P(30, 10), P(50, 10), P(50, 50), P(10, 50), P(10, 10), P(30, 10), P(30.3f, 9.3f), P(31, 8)};
    std::vector<std::string> told;             // how many lines stayed open, or had too few points
    Script::LeaveAllBoxes(told);
    for (void (*command)() : {OptimisePathsCommand, ConnectPathsCommand, RepairLayerContours}) {
        draw(around + TVectorArray{Start(29, 7.5f), P(0, 0)});
        if (command == RepairLayerContours) ChooseEntry("Erhaben");
        else Script::PressKeys(command == ConnectPathsCommand ? "0\r" : "\r\r\r\r");
        command();
        const auto mended = contours();
        CHECK(std::ranges::count(mended, Text(around), [](const auto& contour) { return Text(contour); }) == 1);
    }
}

TEST_CASE_FIXTURE(TDrawingToMend, "a full disk leaves the layers as they were")
{
    const auto closed = Rectangle(60, 10, 90, 40);
    draw(Pieces + closed);
    for (int layer : {2, 3}) WriteVectorFile(LayerFileName(layer), closed);
    {
        const TFullDisk full(70);
        Script::PressKeys("\r");
        Script::PressButton("OK");
        ConnectPathsCommand();
        Script::PressKeys("2\r3\r");
        Script::PressButton("OK");
        SplitClosedAndOpenContours();
    }
    CHECK(Text(ReadVectorFile(CurrentLayerFile())) == Text(Pieces + closed));
    CHECK(Text(ReadVectorFile(LayerFileName(2))) == Text(closed));

    Script::PressKeys("2\r3\r");
    SplitClosedAndOpenContours();
    CHECK(Text(ReadVectorFile(LayerFileName(2))) == Text(closed + closed));
    CHECK(Text(ReadVectorFile(LayerFileName(3))) == Text(closed + Pieces));
    CHECK(LayerRecordCounts[3] == 15);
}
