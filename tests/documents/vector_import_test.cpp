#include "documents/vector_import.h"

#include <cmath>

#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/path_header.h"
#include "store/screen.h"
#include "store/vectors.h"

namespace {

TVectorRecord R(int kind, float x = 0, float y = 0, float z = 0) { return {uint8_t(kind), x, y, z}; }
std::string Layer(int layer) { return Text(ReadVectorFile(LayerFileName(layer))); }

std::string Plate() { return Text({{KindBoxMin, PlateExtents.min.x, PlateExtents.min.y, 0}, {KindBoxMax, PlateExtents.max.x, PlateExtents.max.y, 0}}); }

}  // namespace

TEST_CASE_FIXTURE(TEmptyDrawing, "records of a vector file become those of a drawing")
{
    const struct { const char* what; TVectorArray file; const char* layer; } cases[] = {
        {"the box at the head isn't part of the drawing", {R(1, 0, 0), R(5, 9, 9), Start(1, 1), P(2, 2)}, "11(1 1) 10(2 2)"},
        {"path ends aren't doubled", {Start(1, 1), P(2, 2), R(9), R(9), R(14, 3, 3), R(9)}, "11(1 1) 10(2 2) 9(0 0) 10(3 3) 9(0 0)"},
        {"machines lift the tool with 13", {R(13, 4, 4, -5), Start(1, 1), P(2, 2)}, "27(4 4 -5) 11(1 1) 10(2 2)"},
        {"a plunge feed of 0 would stand still", {Start(1, 1), R(155, 1, 2, 0)}, "11(1 1) 155(1 2 0.5)"},
        {"paths forget the operation that made them", {Start(1, 1), R(151, 1, 7, 2)}, "11(1 1) 151(1 0 2)"},
        {"curves and unknown kinds go", {Start(1, 1), R(25, 1, 1), R(200), P(2, 2), P(3, 3)}, "11(1 1) 10(2 2) 10(3 3)"},
        {"a rapid move doesn't become a cut", {Start(1, 1), P(2, 2), R(27, 7, 7), P(8, 8)}, "11(1 1) 10(2 2) 27(7 7) 10(8 8)"},
        {"nor does the way to a damaged start", {Start(1, 1), P(2, 2), Start(NAN, 0), P(7, 7), P(8, 8)}, "11(1 1) 10(2 2) 11(7 7) 10(8 8)"},
        {"points out of this world go", {Start(1, 1), P(2, 2), P(NAN, 0), P(0, 1e7f), P(3, 3)}, "11(1 1) 10(2 2) 10(3 3)"},
    };
    const TBoxesAnswered boxes;
    for (const auto& c : cases) {
        CAPTURE(c.what);
        CreateEmptyFile("Layer0.TMP");
        WriteVectorFile("Part.LG1", c.file);
        CHECK(ImportVectorFileToLayers("Part.LG1", false));
        CHECK(Layer(0) == c.layer);
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "markers in the file choose the layers")
{
    const TBoxesAnswered boxes;
    WriteVectorFile("Layer2.TMP", TVectorArray{Start(9, 9)});
    CurrentLayer = 2;
    WriteVectorFile("Part.LG1", TVectorArray{Start(1, 1), R(128, 5), Start(2, 2), R(128, 50), Start(3, 3), R(128, -1), Start(4, 4), R(128, 0), Start(5, 5)});
    CHECK(ImportVectorFileToLayers("Part.LG1", false));
    CHECK(Layer(2) == "11(9 9) 11(1 1)");
    CHECK(Layer(5) == "11(2 2)");
    CHECK(Layer(50) == "11(3 3)");            // there is room for it, however few layers the program had
    CHECK(Layer(49) == "11(4 4)");
    CHECK(Layer(0) == "11(5 5)");
    CHECK(HighestLayer == 50);
    CHECK(+GetParam(ViewBlock).NumberOfLayers == 51);
    CHECK(LayerRecordCounts[49] == 1);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "an opened vector file takes the drawing's place, and its size becomes the plate's")
{
    WriteVectorFile("Layer3.TMP", TVectorArray{Start(9, 9)});
    WriteVectorFile("Part.TMP", TVectorArray{R(1, 10, 20), R(5, 100, 80), Start(15, 25), P(120, 40)});
    CHECK(ImportVectorFileToLayers("Part.TMP", true));
    CHECK(Layer(0) == "11(15 25) 10(120 40)");
    CHECK(Layer(3) == "");
    CHECK(Plate() == "1(10 20) 5(120 80)");

    WriteVectorFile("Part.TMP", TVectorArray{R(9)});       // nothing that has a size
    CHECK(ImportVectorFileToLayers("Part.TMP", true));
    CHECK(Plate() == "1(0 0) 5(110 60)");
}

TEST_CASE_FIXTURE(TEmptyDrawing, "tool paths of old files get the heads they lack")
{
    TVectorArray path{Start(0, 0), P(1, 1)};
    const size_t start = StartPathHeader(path, 1, {}, 1);
    FinishPathHeader(path, start);
    path.erase(path.begin(), path.begin() + 2);
    path.pop_back();                                       // its end
    const auto whole = path;
    path.insert(path.end(), whole.begin() + 4, whole.end());           // the second path begins with its tool
    WriteVectorFile("Old.LG1", path);
    CHECK(BeginsWithToolPath(ReadVectorFile("Old.LG1")));
    CHECK(ImportVectorFileToLayers("Old.LG1", false));
    const auto records = ReadVectorFile("Layer0.TMP");
    REQUIRE(records.size() == 2 * whole.size() + 1);
    CHECK(records[whole.size()].kind == KindPathEnd);
    CHECK(WholeOfFloat(records[0].z) == int(whole.size()) + 1);
    CHECK(records[whole.size() + 1].kind == KindBoxMin);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a damaged or foreign vector file changes nothing")
{
    WriteVectorFile("Layer0.TMP", TVectorArray{Start(9, 9)});
    const TVectorArray records(20, P(1, 1));
    const std::string whole(reinterpret_cast<const char*>(records.data()), records.size() * sizeof(TVectorRecord));
    const struct { const char* name; std::string bytes; } cases[] = {
        {"Letter.LG1", std::string(whole.size(), 'x')},
        {"Empty.LG1", ""},
    };
    for (const auto& c : cases) {
        CAPTURE(c.name);
        WriteWholeFile(c.name, c.bytes);
        for (const bool open : {true, false}) {
            Script::PressButton("OK");                     // the message
            CHECK_FALSE(ImportVectorFileToLayers(c.name, open));
            CHECK(Script::Done());
            CHECK(Layer(0) == "11(9 9)");
        }
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "the whole records of a vector file are read, and one that is cut off is told")
{
    const struct { const char* surplus; bool told; } cases[] = {{"\x1A", false}, {"\x0A\x01\x02", true}};
    for (const auto& c : cases) {
        WriteVectorFile("Part.LG1", TVectorArray{Start(1, 1), P(2, 2)});
        AppendToFile("Part.LG1", c.surplus);
        if (c.told) Script::PressButton("OK");
        CHECK(ImportVectorFileToLayers("Part.LG1", true));
        CHECK(Script::Done());
        CHECK(Layer(0) == "11(1 1) 10(2 2)");
    }
}
