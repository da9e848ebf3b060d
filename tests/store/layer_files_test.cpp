#include "store/layer_files.h"

#include <cstring>

#include "platform/files.h"
#include "services/file_handles.h"
#include "services/vector_arrays.h"
#include "store/path_header.h"
#include "store/vectors.h"

TEST_CASE("layer files are found by their numbers")
{
    CHECK(LayerFileName(-3) == "Layer0.TMP");
    CHECK(WLayerFileName(12) == "WLayer12.TMP");
    CHECK(RelLayFileName(50) == RelLayFileName(HighestLayer));
    CHECK_FALSE(AnyLayerFileUsed(DrawingLayers));
    WriteVectorFile("Layer3.TMP", TVectorArray{Start(0, 0), P(1, 1)});
    CHECK(AnyLayerFileUsed(DrawingLayers));
    CountAllLayers();
    CHECK(LayerRecordCounts[3] == 2);
    CHECK(TotalLayerRecords() == 2);
}

TEST_CASE("copies keep what their flags and the target's records leave")
{
    const TVectorArray path{{KindBoxMin}, {KindBoxMax}, {KindPathHead}, {KindPathIndex}, {KindToolShape, 3}, {KindToolNumber, 0, 0, 7}, Start(1, 2, 3),
                            Line(4, 5, 6), {KindEmpty, 9, 9}, {KindPathEnd}, {KindLayer, 5}};
    WriteVectorFile("A.TMP", path);
    WriteVectorFile("B.TMP", TVectorArray{P(8, 8)});

    CHECK(CopyVectorFile("A.TMP", "B.TMP", CopyWithoutPathHeads | CopyWithoutLayerMarkers));
    CHECK(Text(ReadVectorFile("B.TMP")) == "10(8 8) 11(1 2 3) 12(4 5 6)");
    CHECK(CopyVectorFile("A.TMP", "B.TMP", CopyAnew));
    CHECK(VectorRecordCount("B.TMP") == 10);

    CHECK(CopyVectorFile("A.TMP", "C.H2R", CopyAnew));
    CHECK(CopyVectorFile("C.H2R", "C.H2R", 0));
    CHECK(CopyVectorFile("C.H2R", "D.LG1", CopyAnew | CopyWithoutLayerMarkers));
    CHECK(Text(*ReadVectors("C.H2R")) == "128(7 0) 11(1 2) 10(4 5) 128(5 0) 128(7 0) 11(1 2) 10(4 5) 128(5 0)");
    CHECK(Text(ReadVectorFile("D.LG1")) == "11(1 2) 10(4 5) 11(1 2) 10(4 5)");
}

TEST_CASE("a copy of a missing file leaves the target alone, one of an empty file empties it")
{
    WriteVectorFile("B.TMP", TVectorArray{P(8, 8)});
    CHECK_FALSE(CopyVectorFile("A.TMP", "B.TMP", CopyAnew));
    CHECK(VectorRecordCount("B.TMP") == 1);
    CreateEmptyFile("A.TMP");
    CHECK(CopyVectorFile("A.TMP", "B.TMP", CopyAnew));
    CHECK(FileThere("B.TMP"));
    CHECK(VectorRecordCount("B.TMP") == 0);
}

TEST_CASE("points are moved, mirrored and scaled, path data stays")
{
    const TVectorArray records{{KindBoxMin, 0, 0, 3}, {KindBoxMax, 4, 2, 3}, {KindToolDepths, 1, 2, 3}, Start(1, 2), {KindPenUp, 4, 0}, Line(3, 2, -1)};
    const struct { TPointTransform transform; const char* text; } cases[] = {
        {{MovePoints, 10, 1}, "1(10 1 3) 5(14 3 3) 156(1 2 3) 11(11 3) 27(14 1) 12(13 3 -1)"},
        {{MirrorPointsX, 10}, "1(6 0 3) 5(10 2 3) 156(1 2 3) 11(9 2) 27(6 0) 12(7 2 -1)"},
        {{MirrorPointsY, 0, 10}, "1(0 8 3) 5(4 10 3) 156(1 2 3) 11(1 8) 27(4 10) 12(3 8 -1)"},
        {{ScalePoints, 2, 3, 1, 1}, "1(-1 -2 3) 5(7 4 3) 156(1 2 3) 11(1 4) 27(7 -2) 12(5 4 -1)"},
        {{ScalePoints, -1, 1, 0, 0}, "1(-4 0 3) 5(0 2 3) 156(1 2 3) 11(-1 2) 27(-4 0) 12(-3 2 -1)"},
        {{SlantPoints, 2, 0, 0, 1}, "1(2 0) 5(5 2) 156(1 2 3) 11(3 2) 27(2 0) 12(5 2 -1)"},
        {{MirrorPointsAtLine, 0.7853982f}, "1(0 1) 5(2 4) 156(1 2 3) 11(2 1) 27(0 4) 12(2 3 -1)"},
    };
    for (const auto& c : cases) {
        WriteVectorFile("A.TMP", records);
        CHECK(TransformFilePoints("A.TMP", c.transform));
        CHECK(Text(ReadVectorFile("A.TMP")) == c.text);
    }
}

TEST_CASE("boxes stay right when the drawing turns")
{
    const float quarter = 1.5707963f;
    WriteVectorFile("A.TMP", TVectorArray{{KindBoxMin, 0, 0}, {KindBoxMax, 9, 9}, Start(1, 0), P(3, 0)});
    CHECK(TransformFilePoints("A.TMP", {TurnPoints, quarter}));
    CHECK(Text(ReadVectorFile("A.TMP")) == "1(0 1) 5(0 3) 11(0 1) 10(0 3)");

    const auto pathOf = [](const TVectorArray& points) {
        TVectorArray records;
        for (int path = 1; path <= 2; path++) {
            const auto start = StartPathHeader(records, path, {.FrText = "Bohrer", .VXY = 2}, 40);
            records.insert(records.end(), points.begin(), points.end());
            FinishPathHeader(records, start);
        }
        return records;
    };
    WriteVectorFile("A.TMP", pathOf({Start(1, 0), P(3, 0)}));
    CHECK(TransformFilePoints("A.TMP", {TurnPoints, quarter}));
    const auto turned = pathOf({Start(0, 1), P(0, 3)});
    const auto records = ReadVectorFile("A.TMP");
    CHECK(std::memcmp(records.data(), turned.data(), turned.size() * sizeof turned[0]) == 0);
}

TEST_CASE("only the snapshots of relief objects are deleted")
{
    for (const auto* name : {"RO1.TMR", "ABRO.TMR", "RELAR0.TMR", "RO1.TMP"}) CreateEmptyFile(name);
    DeleteTmrFilesWithRO();
    CHECK(FindEntries("*.TMR").size() == 1);
    CHECK(FileThere("RO1.TMP"));
}
