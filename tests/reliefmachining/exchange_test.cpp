#include <cstring>
#include <map>
#include <random>
#include <sstream>

#include "relief/shading.h"
#include "reliefmachining/exchange/dxf_faces.h"
#include "reliefmachining/exchange/facet_export.h"
#include "reliefmachining/exchange/height_data.h"
#include "reliefmachining/exchange/point_import.h"
#include "reliefmachining/exchange/stl_import.h"
#include "reliefmachining/workpiece.h"
#include "services/parameter_store.h"
#include "services/whole_files.h"
#include "support/limits.h"
#include "support/main_screen.h"
#include "ui/thumbnails.h"

namespace {

TReliefGrid InFileOrder(TReliefGrid grid)
{
    ReverseRows(grid);
    return grid;
}

// How far the facets stray from the relief at its cells.
double LargestError(const TSolid& solid, const TReliefGrid& relief)
{
    const auto& h = relief.header;
    std::vector<double> errors(relief.cells.size(), 1e9);
    for (size_t i = 0; i < solid.corners.size(); i += 3) {
        const auto a = solid.corners[i], b = solid.corners[i + 1], c = solid.corners[i + 2];
        const auto box = BoxOfCorners({a, b, c});
        const double area = (b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y);
        for (int row = GridRowOfY(h, box.min.y); row <= GridRowOfY(h, box.max.y); row++)
            for (int column = GridColumnOfX(h, box.min.x); column <= GridColumnOfX(h, box.max.x); column++) {
                const double x = XOfColumn(h, column) - a.x, y = YOfRow(h, row) - a.y;
                const double u = (x * (c.y - a.y) - y * (c.x - a.x)) / area, v = (y * (b.x - a.x) - x * (b.y - a.y)) / area;
                if (u >= -1e-6 && v >= -1e-6 && u + v <= 1 + 1e-6)
                    errors[size_t(row * relief.columns() + column)] = std::abs(a.z + u * (b.z - a.z) +
                                                            v * (c.z - a.z) - HeightOfRaw(h, relief.at(row, column)));
            }
    }
    return std::ranges::max(errors);
}

const std::string Pyramid = "solid tip\n\n"
                            " facet normal 0 0 1\n  outer loop\n   vertex 0 0 0\n   vertex 2.0e+01 0 0\n"
                             "   vertex 10 5 4\n   vertex 9 9 9\n  endloop\n endfacet\n"
                            " FACET NORMAL 0 0 1\r\n OUTER LOOP\r\n VERTEX 0 10 0\r\n VERTEX 10 5 4\r\n VERTEX 20 10 0\r\n ENDLOOP\r\n ENDFACET\r\nendsolid\n";

}  // namespace

TEST_CASE_FIXTURE(TMainScreen, "an exported surface stays within the tolerance, with fewer faces than cells")
{
    const auto relief = ReliefOf([](double x, double y) { return Town(x, y) + (x < 9 ? 0.02 * (x - 9) * (y - 7) : 0); });
    for (const auto format : {ExportStl, ExportStlConnected, ExportStlClosed, ExportDxfFaces}) {
        CAPTURE(format);
        const auto count = WriteReliefSurface(InFileOrder(relief), "OUT", format, 0.01f);
        REQUIRE(count);
        CHECK(*count < relief.cells.size());
        const auto solid = format == ExportDxfFaces ? ReadDxf3DFaces(ReadWholeFile("OUT")) : *ReadStlFile("OUT");
        CHECK(solid.corners.size() == *count * (format == ExportDxfFaces ? 6 : 3));
        CHECK(LargestError(solid, relief) <= (format == ExportStl || format == ExportDxfFaces ? 0.0101 : 0.03));
    }
}

TEST_CASE_FIXTURE(TMainScreen, "an empty cell stands as low as the relief does, not in a pit")
{
    auto relief = ReliefOf([](double x, double) { return 2 + x / 20; });
    relief.at(30, 40) = EmptyCell;
    for (const auto format : {ExportStl, ExportDxfFaces}) {
        REQUIRE(WriteReliefSurface(InFileOrder(relief), "OUT", format, 0.01f));
        const auto corners = format == ExportStl ? ReadStlFile("OUT")->corners : ReadDxf3DFaces(ReadWholeFile("OUT")).corners;
        CHECK(+BoxOfCorners(corners).min.z == doctest::Approx(2));
    }
}

TEST_CASE_FIXTURE(TMainScreen, "in a connected STL file every inner edge belongs to two facets that face up")
{
    REQUIRE(WriteReliefSurface(InFileOrder(ReliefOf(Town)), "OUT", ExportStlConnected, 0.01f));
    const auto bytes = ReadWholeFile("OUT");
    const auto corners = ReadStlFile("OUT")->corners;
    CHECK(bytes.starts_with("MRW: "));
    CHECK(bytes.size() == 84 + 50 * corners.size() / 3);
    std::map<std::array<float, 4>, int> edges;
    for (size_t i = 0; i < corners.size(); i++) {
        const auto from = corners[i], to = corners[i / 3 * 3 + (i + 1) % 3];
        edges[{from.x, from.y, to.x, to.y}]++;
        float normalZ;
        std::memcpy(&normalZ, &bytes[84 + 50 * (i / 3) + 8], sizeof normalZ);
        REQUIRE(normalZ > 0);
    }
    for (const auto& [edge, count] : edges) {
        const bool onRim = (edge[0] == edge[2] && (edge[0] == 10 || edge[0] == 30)) || (edge[1] == edge[3] && (edge[1] == 20 || edge[1] == 35));
        REQUIRE(count == 1);
        REQUIRE(edges.contains({edge[2], edge[3], edge[0], edge[1]}) != onRim);
    }
}

TEST_CASE_FIXTURE(TMainScreen, "VDA surfaces are lines of 80 characters whose polynomials lie on the relief")
{
    const auto count = WriteReliefSurface(InFileOrder(ReliefOf(Hills)), "OUT", ExportVda, 0.005f);
    std::istringstream file(ReadWholeFile("OUT"));
    std::vector<std::string> lines;
    for (std::string line; std::getline(file, line);) lines.push_back(line);
    REQUIRE(lines.size() == 5 + 13 * *count);
    CHECK(std::ranges::all_of(lines, [](const std::string& line) { return line.size() == 81 && line.ends_with("0\r"); }));
    CHECK(lines[0].starts_with("VDADAT    = HEADER / 3"));
    CHECK(lines[4] == "S0000001  = SURF / 1,1,0.,1.,0.,1.,4,4,                                 00000050\r");
    double area = 0;
    for (size_t first = 5; first + 12 < lines.size(); first += 13) {
        const auto factor = [&](size_t axis, size_t i, size_t j) { return std::stod(lines[first + 4 * axis + j].substr(17 * i, 16)); };
        double point[3] = {};
        for (size_t n = 0; n < 48; n++) point[n / 16] += factor(n / 16, n % 4, n / 4 % 4) * std::pow(0.2, n % 4) * std::pow(0.55, n / 4 % 4);
        CHECK(std::abs(point[2] - Hills(point[0] - 10, point[1] - 20)) < 0.007);
        area += std::abs(factor(0, 0, 1) * factor(1, 1, 0));
    }
    CHECK(area == doctest::Approx(20 * 15));
}

TEST_CASE_FIXTURE(TMainScreen, "a VDA file of a noisy relief stays small, and names the sender who has given his address")
{
    std::mt19937 random(3);
    const auto noisy = ReliefOf([&](double x, double y) { return Hills(x, y) + double(random() % 60) / 1000; }, 200, 200);
    PutParam(ContactLinesBlock, std::array<char, 262>{"Schilder Meier\r\nAm Markt 1"});
    CHECK(WriteReliefSurface(InFileOrder(noisy), "OUT", ExportVda, 0.01f).value() <= 3600);
    const auto file = ReadWholeFile("OUT");
    const auto line = [&](size_t number) { return file.substr((number - 1) * 82, 82); };
    CHECK(line(1).starts_with("VDADAT    = HEADER / 12 "));
    CHECK(line(5).starts_with("Sendefirma         : Schilder Meier "));
    CHECK(line(14).starts_with("S0000001"));
}

TEST_CASE_FIXTURE(TMainScreen, "the whole grid as DXF has a face for each four cells")
{
    const auto relief = ReliefOf(Town, 3, 2, 5);
    REQUIRE(WriteReliefGridAsDxf(InFileOrder(relief), "OUT"));
    const auto solid = ReadDxf3DFaces(ReadWholeFile("OUT"));
    CHECK(solid.corners.size() == 2 * 6);
    CHECK(LargestError(solid, relief) < 1e-4);
}

TEST_CASE_FIXTURE(TMainScreen, "an export onto a full disk says so and keeps the old file")
{
    WriteWholeFile("OUT", "old");
    Script::PressButton("OK");
    {
        const TFullDisk full(2000);
        CHECK_FALSE(WriteReliefSurface(InFileOrder(ReliefOf(Hills)), "OUT", ExportStl, 0.01f));
    }
    CHECK(Script::Done());
    ErrorCode = 0;
    CHECK(ReadWholeFile("OUT") == "old");
}

TEST_CASE_FIXTURE(TMainScreen, "STL files of both kinds, whole and damaged")
{
    const auto facet = [](float z) {
        const float values[12] = {0, 0, 1, 0, 0, 0, 20, 0, 0, 10, 10, z};
        return std::string(reinterpret_cast<const char*>(values), sizeof values) + std::string(2, '\0');
    };
    const auto head = "solid, but binary" + std::string(63, ' ') + "\xFF\xFF\xFF\x7F";
    const struct { const char* what; std::string bytes; size_t facets; } cases[] = {
        {"text", Pyramid, 2},
        {"text with a solid for each body", Pyramid + Pyramid, 4},
        {"binary with a wrong count", head + facet(4) + facet(1), 2},
        {"cut in a facet", head + facet(4) + facet(9).substr(0, 49), 1},
        {"no numbers", head + facet(NAN) + facet(4) + facet(INFINITY) + facet(-1e30f), 1},
        {"cut in the header", head.substr(0, 40), 0},
        {"empty", "", 0},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        WriteWholeFile("IN.STL", c.bytes);
        const auto solid = ReadStlFile("IN.STL");
        REQUIRE(solid);
        CHECK(solid->corners.size() == 3 * c.facets);
        CHECK(HasArea(solid->box) == (c.facets > 0));
        if (c.facets > 0) CHECK(std::array{solid->box.max.x, solid->box.max.y, solid->box.max.z} == std::array<float, 3>{20, 10, 4});
    }
}

TEST_CASE_FIXTURE(TMainScreen, "the file dialog gets a small relief of an STL file")
{
    InstallSolidViews();
    WriteWholeFile("IN.STL", Pyramid);
    const auto box = ThumbnailSources.stlRelief("IN.STL", "THUMB.TMR");
    REQUIRE(box);
    CHECK(box->max.x - box->min.x == 20);
    const auto grid = LoadReliefGridAsWork("THUMB.TMR");
    CHECK(grid.columns() == 200);
    CHECK(HoldsShades(grid.header));
    CHECK(grid.at(grid.rows() * 3 / 4, 100) > grid.at(grid.rows() / 4, 100));        // the lamp stands at the upper left
    WriteWholeFile("IN.STL", "solid\n");
    CHECK_FALSE(ThumbnailSources.stlRelief("IN.STL", "THUMB.TMR"));
}

TEST_CASE_FIXTURE(TMainScreen, "a solid that no relief could hold is scaled or moved, and the user is told")
{
    TSolid solid{{{KindLine, 50000, 0, 0}, {KindLine, 70000, 0, 0}, {KindLine, 50000, 500, 300}}};
    solid.box = BoxOfCorners(solid.corners);
    Script::PressButton("OK");
    BringWithinLimits(solid);
    CHECK(solid.box.max.x - solid.box.min.x == doctest::Approx(1000));
    CHECK(+solid.box.max.z == doctest::Approx(15));
    for (auto& corner : solid.corners) corner.z += 5000;
    solid.box = BoxOfCorners(solid.corners);
    Script::PressButton("OK");
    BringWithinLimits(solid);
    CHECK(+solid.box.min.z == 0);
    CHECK(Script::Done());
}

TEST_CASE("3DFACEs with three corners, exponents and empty values before them")
{
    const auto solid = ReadDxf3DFaces("0\nSECTION\n2\nHEADER\n9\n$NAME\n1\n\n0\nENDSEC\n0\nSECTION\n2\nENTITIES\n"
                                      "0\n3DFACE\n62\n3\n10\n0\n20\n0\n30\n3.1E-15\n11\n1.5E+02\n21\n0\n31\n0\n12\n0\n22\n7\n32\n2\n0\nENDSEC\n0\nEOF\n");
    CHECK(solid.corners.size() == 3);
    CHECK(std::array{solid.box.max.x, solid.box.max.y, solid.box.max.z} == std::array<float, 3>{150, 7, 2});

    const auto bare = ReadDxf3DFaces("999\nno section\n\n0\n3DFACE\n11\n4\n12\n4\n22\n3\n13\n0\n23\n3\n33\n1\n");
    CHECK(bare.corners.size() == 6);
    CHECK(bare.text == "no section");
}

TEST_CASE("scanner files give back the shape that was written")
{
    const THeights shapes[] = {Town, [](double x, double y) { return Town(x, y) - 3; }, [](double x, double y) { return Town(x, y) + 3; },
                               [](double, double) { return 0; }};
    for (const auto& shape : shapes) {
        const auto relief = ReliefOf(shape, 21, 16, 1), read = ReliefOfHeightData(HeightDataOfRelief(relief));
        REQUIRE(read.cells.size() == relief.cells.size());
        const auto above = [](const TReliefGrid& grid, size_t i) { return (grid.cells[i] - grid.header.RawMin) * grid.header.ZFactor; };
        for (size_t i = 0; i < read.cells.size(); i++) REQUIRE(std::abs(above(read, i) - above(relief, i)) < 0.002);
    }
}

TEST_CASE("scanner files that promise what they don't hold are refused")
{
    const std::string head = "ScanXStep=0.5\r\nScanYStep=0.5\r\nFullRange=2000\r\nNumberDataLines=1\r\nNumberDataInLine=3\r\n";
    const auto grid = ReliefOfHeightData(head + "**\r\n-5 / 50\r\nnone\r\nabc 16384\r\n99999 / 50\r\n");
    REQUIRE(grid.cells.size() == 3);
    for (size_t i = 0; i < 3; i++) CHECK(HeightOfRaw(grid.header, grid.cells[i]) == doctest::Approx(2.0 - double(i)).epsilon(0.001));
    for (const auto& text : {head + "**\r\n1\r\n2\r\n", head + "NumberDataLines=30000\r\nNumberDataInLine=30000\r\n**\r\n1\r\n", head +
                             "FullRange=0\r\n**\r\n1\r\n2\r\n3\r\n", std::string()})
        CHECK(ReliefOfHeightData(text).empty());
}

TEST_CASE("points from all kinds of files become the same sloping relief")
{
    const TVectorRecord lines[] = {{KindContour, 10, 20, 0}, {KindLine, 10, 20, 3}, {KindLine, 14, 20, 1}, {KindLine, 14, 22, 0},
                                   {KindLine, NAN, 0, 0}, {KindLine, 10, 22, 2}};
    const auto dxfPoint = [](const char* x, const char* y, const char* z) {
        return std::string("0\nPOINT\n10\n") + x + "\n20\n" + y + "\n30\n" + z + "\n";
    };
    const struct { TPointSource source; const char* extension; std::string bytes; } cases[] = {
        {PointsOfLg1, ".LG1", {reinterpret_cast<const char*>(lines), sizeof lines}},
        {PointsOfWinPcNc, ".cnc", "G0 X10 Y20 Z5\nG1 Z-3\nG1 X14 Z-1\nG1 Y22 Z0\nG1 X10 Z-2\nG0 Z5\n"},
        {PointsOfMach3, ".TXT", "10,20,-3\r\n14,20,-1\r\n10,22,-2\r\n14,22,0\r\n"},
        {PointsXyz, ".FIA", "X10 Y20 Z-3\nX14 Z-1\nY22 Z0\nX10 Z-2\n"},
        {PointsOfKuhlmann, ".DXF", "0\nSECTION\n2\nENTITIES\n" + dxfPoint("10", "20", "-3") + dxfPoint("14", "20", "-1") + dxfPoint("14", "22", "0") +
                                   dxfPoint("10", "22", "-2") + "0\nENDSEC\n0\nEOF\n"},
    };
    const auto wanted = ReliefOf([](double x, double y) { return (x + y) / 2 - 3; }, 17, 9);
    for (const auto& c : cases) {
        CAPTURE(std::string(c.extension));
        auto grid = AllocReliefGrid(wanted.header);
        RaisePoints(grid, ReadMeasuredPoints(c.source, c.extension, c.bytes).records);
        CHECK(grid.cells == wanted.cells);
    }
}

TEST_CASE_FIXTURE(TMainScreen, "a solid comes to lie about the zero point as the plate does")
{
    WriteWholeFile("Face.DXF", "0\n3DFACE\n10\n50\n20\n60\n11\n70\n21\n60\n12\n50\n22\n70\n32\n2\n0\nEOF\n");
    const struct { TVectorRecord2D corner, opposite, solid; } cases[] = {
        {{0, 0, 0}, {0, 300, 200}, {0, 0, 0}},
        {{0, -150, -100}, {0, 150, 100}, {0, -10, -5}},
        {{0, -150, 0}, {0, 150, 200}, {0, -10, 0}},
        {{0, -300, -200}, {0, 0, 0}, {0, 0, 0}},
        {{0, 40, -100}, {0, 340, 100}, {0, 0, 0}},
    };
    for (const auto& c : cases) {
        PlateExtents = {c.corner, c.opposite};
        CAPTURE(+c.corner.x);
        Script::PressKey(Key::F1);
        REQUIRE(ImportDxf3DFaceAsRelief("Face.DXF"));
        CHECK((PlateExtents.min.x == c.solid.x && PlateExtents.min.y == c.solid.y));
    }
}

TEST_CASE_FIXTURE(TMainScreen, "measured points stay where they were measured")
{
    PutParam(ImportFolderBlock, TText<255>(DataFolder));
    WriteWholeFile("Points.TXT", "10,20,-3\r\n14,20,-1\r\n10,22,-2\r\n14,22,0\r\n");
    Script::PressKeys("Points\r");
    Script::PressKey(Key::F1);
    ImportPointsAsRelief(PointsOfMach3);
    CHECK(Script::Done());
    CHECK((PlateExtents.min.x == 10 && PlateExtents.min.y == 20));
}
