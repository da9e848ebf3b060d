// The whole road in one session: a sign is drawn, milled, watched and written as a program for the machine.
#include "program/user.h"
#include "shell/services/vector_arrays.h"
#include "store/layer_files.h"
#include "text/text_store.h"
#include "tools/tool_table.h"

TEST_CASE("a sign with letters and islands is milled from an empty plate")
{
    const TProgramUser user{"G1500010.HZE", "LatoB.HZE"};
    StoreToolRecord(0, {.FrText = "Fraeser 3 mm", .FEt = 2, .FrS = 1.5f, .SnR = 1.5f, .VXY = 20, .EVZ = 10, .Spd = 18000, .WSt = 1});
    TTextLineRecord line;
    line.x = 50, line.y = 38, line.font = "LatoB.HZE", line.height = 28, line.text = "OBA";
    WriteTextLine(1, line);
    WriteVectorFile("Layer0.TMP", TVectorArray{{KindContour, 3, 3, 0}, {KindPoint, 97, 3, 0}, {KindPoint, 97, 97, 0}, {KindPoint, 3, 97, 0}, {KindPoint, 3, 3, 0}});
    CountAllLayers();

    user.choose(797);
    Script::PressKeys("\r\r\r\r");
    user.run();
    CHECK(VectorRecordCount("Layer16.TMP") > 500);
}
