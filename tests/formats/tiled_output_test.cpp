#include "formats/tiled_output.h"

#include "edit/user.h"
#include "services/folders.h"
#include "services/parameter_store.h"
#include "services/whole_files.h"
#include "store/clipping.h"
#include "store/export_settings.h"
#include "store/layer_choice.h"
#include "store/path_header.h"

TEST_CASE("tiles cover the plate from the corner that was chosen, and no further than needed")
{
    const struct { uint8_t corner; float plateWidth; std::string corners; } cases[] = {
        {3, 1000, "1(0 0) 1(390 0) 1(780 0) 1(0 290) 1(390 290) 1(780 290) 1(0 580) 1(390 580) 1(780 580)"},
        {2, 790, "1(390 300) 1(0 300) 1(390 10) 1(0 10) 1(390 -280) 1(0 -280)"},
        {1, 5, "1(0 300) 1(0 10) 1(0 -280)"},
    };
    for (const auto& c : cases) {
        TVectorArray corners;
        const TExtentsRecord plate{{KindBoxMin, 0, 0}, {KindBoxMax, c.plateWidth, 600}};
        for (const auto& tile : TilesOfPlate(plate, {.TileWidth = 400, .TileHeight = 300, .StartCorner = c.corner}))
            corners.push_back({KindBoxMin, tile.min.x, tile.min.y});
        CHECK(Text(corners) == c.corners);
    }
}

TEST_CASE("a tile keeps the note that names the layer of lines without a tool")
{
    const TVectorRecord note{KindEmpty, 0, 0, 4};
    CHECK(Text(ClipVectors({note, Start(1, 1), P(9, 1)}, {{KindBoxMin, 0, 0}, {KindBoxMax, 5, 5}})) == Text({note, Start(1, 1), P(5, 1)}));
}

TEST_CASE_FIXTURE(TDrawingUser, "each tile that holds lines is offered for output, with its piece of them")
{
    LayerWindowProc = [](int, TLayerFlags&) { return true; };
    PutParam(ExportSettingsBlock, TExportSettings{.TileWidth = 160, .TileHeight = 110, .StartCorner = 3});
    TVectorArray path;
    const size_t start = StartPathHeader(path, 0, {.FEt = 1, .FrS = 1}, 50);
    path.insert(path.end(), {Start(-0.5f, 150), P(290, 150), P(290, 200.5f)});         // cut out along the plate's edge
    FinishPathHeader(path, start);
    WriteVectorFile("Layer0.TMP", path);
    CountAllLayers();

    std::vector<std::string> offered;
    Script::PressKey(Key::F2);                             // it exceeds the plate: go on
    Plan("f1");
    PutParam(OutputFolderBlock, TText<255>(DataFolder));
    const auto offer = [&](const std::string& file) {
        Plan("[Ja] ~1,1");
        Script::Call([&] {
            auto lines = ReadVectorFile("VekAR1.TMP");
            std::erase_if(lines, [](const auto& r) { return r.kind != KindContour && r.kind != KindPoint; });
            offered.push_back(Text(lines));
        });
        if (file.empty()) return Plan("esc");              // no format
        ChooseEntry("DIN/ISO");
        Plan("f1");
        Script::PressKeys(file + "\r");
    };
    offer("");                                             // it isn't done
    offer("One");
    offer("Two");
    Run(TiledOutput, "");
    const std::string first = "11(-0.5 150) 10(160 150)";
    CHECK(offered == std::vector<std::string>{first, first, "11(150 150) 10(290 150) 10(290 200.5)"});
    const auto one = ReadWholeFile("One.TXT"), two = ReadWholeFile("Two.TXT");
    CHECK(one.find("X0") != one.npos);
    CHECK(two.find("X0") == two.npos);                     // where the machine can't go any more
    CHECK(two.find("X150") != two.npos);
    CHECK(Layer() == Text(path));
}
