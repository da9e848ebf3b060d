// The whole road in one session: a sign is drawn, milled in depth passes, watched and written as a program for the machine.
#include "paths/shapes.h"
#include "program/user.h"
#include "store/drawing_texts.h"
#include "store/layer_files.h"
#include "store/text_store.h"
#include "support/cutter.h"

namespace {

constexpr double Radius = 1.5, Depth = 4;

void AcceptDialog() { Script::PressKey(Key::F1); }

void AddLetters()
{
    TTextLineRecord line;
    line.x = 50, line.y = 38, line.font = "LatoB.HZE", line.height = 28, line.text = "OBA";
    WriteTextLine(1, line);
}

}  // namespace

TEST_CASE("a sign with letters and islands is milled from an empty plate")
{
    const TProgramUser user{"G1500010.HZE", "LatoB.HZE"};
    AddLetters();
    user.choose(Rectangles);                   // a frame around them
    Script::PressKeys("3 3\r97 97\r");
    Script::Click(600, 500, MouseButton::Right);
    user.choose(Deselect);
    user.choose(CommandToolOfLayer);
    Script::PressKeys("Fraeser 3\r1,5\r1,5\r\r\r4\r\r\r\r18000\r\r1\r");
    AcceptDialog();
    user.choose(MillContour);
    AcceptDialog();
    user.waitForButtons();
    Script::Click(9, 380);                     // the layer with the paths
    user.choose(DepthPasses);
    Script::PressKeys("\r1\r");
    AcceptDialog();
    user.choose(Simulation);
    ChooseEntry("2D");
    user.waitForButtons();
    ChooseEntry("Start");
    user.waitForButtons();
    Script::PressKeys(" ");                    // when it is over
    Script::MoveMouse(555, 31);                // menus open where the command was chosen
    user.choose(Output);
    Script::Click(836, 47);                    // without the drawing's own layer
    Script::Click(1185, 15);
    user.waitForButtons();
    ChooseEntry("DIN/ISO");
    user.waitForButtons();
    AcceptDialog();
    Script::PressKeys("sign\r");
    user.run();

    const auto sign = ReadVectorFile("Layer0.TMP") + DrawingTexts.vectors(0);
    TIsoReader machine;
    machine.Read(ReadWholeFile("sign.TXT"));
    double nearest = 1e30, deepest = 0;
    int cutting = 0, flying = 0;
    for (const auto& move : machine.path) {
        deepest = std::min(deepest, move.to.z);
        if (move.motion == 0) {
            flying += std::min(move.from.z, move.to.z) < 0 && (move.from.x != move.to.x || move.from.y != move.to.y);
        } else if (move.to.z < 0) {
            cutting++;
            for (const auto& piece : Inspection::InPieces(move, 0.2)) nearest = std::min(nearest, DistanceTo(sign, piece.b.x, piece.b.y));
        }
    }
    CHECK(cutting > 1000);
    CHECK(flying == 0);
    CHECK(deepest == -Depth);
    CHECK(nearest > Radius - 0.012);           // arcs take the place of points that lie within a hundredth
}
