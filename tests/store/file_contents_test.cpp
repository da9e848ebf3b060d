#include "store/file_contents.h"

#include <bit>

#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/screen.h"
#include "store/vectors.h"
#include "ui/main_window.h"

namespace {

struct TProtection : TEmptyDrawing {
    TProtection()
    {
        ProtectPathsOption = ProtectLinesOption = true;
        // The path lies behind a long drawing.
        for (int i = 0; i < 6000; i++) layer.push_back(P(1, 1));
        layer.insert(layer.end(), {{KindBoxMin}, {KindToolShape}, {KindToolNumber}, Line(2, 2, -1), P(3, 3, PenUpDepth), P(4, 4, -2), {KindPathEnd}});
        WriteVectorFile("Layer0.TMP", layer);
    }
    ~TProtection() { ProtectPathsOption = ProtectLinesOption = false; }
    std::string end(size_t from = 6000)
    {
        const auto records = ReadVectorFile("Layer0.TMP");
        return Text({records.begin() + ptrdiff_t(from), records.end()});
    }
    TVectorArray layer;
};

}  // namespace

TEST_CASE_FIXTURE(TProtection, "what a file holds is found wherever it stands")
{
    CHECK(FileHasPathRecords("Layer0.TMP"));
    CHECK(FileHasLines("Layer0.TMP"));
    CHECK(FileHasPenUpPoints("Layer0.TMP"));
    CHECK(ScanFileContent("Layer0.TMP") == 3);
    CHECK(FileContentFlags("Layer0.TMP", ContentPaths | ContentLines) == ContentPaths);
    CHECK(FileContentFlags("Layer0.TMP", 11) == ContentPathHeads);
    ProtectPathsOption = false;
    CHECK(FileContentFlags("Layer0.TMP", 11) == ContentLines);

    // Read in the long records of a layer, this flat file seems to hold a tool.
    WriteVectorFile("Layer1.TMP", TVectorArray{Start(0, 0), P(std::bit_cast<float>(0x96000000u), 5), P(7, 7)});
    CopyVectorFile("Layer1.TMP", "FLAT.H2R", CopyAnew);
    CHECK_FALSE(FileHasPathRecords("FLAT.H2R"));
}

TEST_CASE_FIXTURE(TProtection, "protected records are kept, removed, or stop the edit, as the user says")
{
    SUBCASE("keep") {
        Script::PressKey(Key::F1);
        CHECK(ConfirmVectorFileEdit("Layer0.TMP", EditAsksPaths | EditAsksLines));
        CHECK(end() == Text({layer.begin() + 6000, layer.end()}));
    }
    SUBCASE("remove") {
        Script::PressKey(Key::F2);
        CHECK(ConfirmVectorFileEdit("Layer0.TMP", EditAsksPaths | EditAsksLines));
        CHECK(end() == "10(2 2) 10(3 3 -10000) 10(4 4)");
        for (int i = 0; i < 2; i++) CHECK(RestoreUndoSnapshot(false));
        CHECK(VectorRecordCount("Layer0.TMP") == int(layer.size()));
    }
    SUBCASE("cancel") {
        Script::PressKeys("\x1B");
        CHECK_FALSE(ConfirmVectorFileEdit("Layer0.TMP", EditAsksPaths | EditAsksLines));
        CHECK(MouseButtons == MouseRight);
        CHECK(VectorRecordCount("Layer0.TMP") == int(layer.size()));
    }
    SUBCASE("not protected") {
        ProtectPathsOption = ProtectLinesOption = false;
        CHECK(ConfirmVectorFileEdit("Layer0.TMP", EditAsksPaths | EditAsksLines));
        CHECK(ConfirmPathLayerEdit("Layer0.TMP") == 4);
    }
}

TEST_CASE_FIXTURE(TProtection, "properties are asked about, and go with the result alone")
{
    const struct { TVectorArray layer; const char* button; bool goesOn; } cases[] = {
        {{Start(0, 0, -10.4f), Start(2, 2, -3)}, nullptr, true},           // marks that only show on the screen
        {{Start(0, 0), Start(1, 1, -2)}, "Ja", true},
        {{Start(0, 0), Start(1, 1, -1007)}, "Nein", false},
    };
    for (const auto& c : cases) {
        WriteVectorFile("Layer1.TMP", c.layer);
        if (c.button) Script::PressButton(c.button);
        CHECK(ConfirmVectorFileEdit("Layer1.TMP", EditClearsMarkers) == c.goesOn);
        CHECK(Script::Done());
        auto records = ReadVectorFile("Layer1.TMP");
        CHECK(Text(records) == Text(c.layer));
        ClearContourStartMarkers(records);
        for (const auto& r : records) CHECK(+r.z == 0);
    }
}

TEST_CASE("closed contours and single points are told from others")
{
    const struct { TVectorArray records; bool closed, points; } cases[] = {
        {{}, true, true},
        {{Start(0, 0), P(5, 0), P(0, 0)}, true, false},
        {{Start(0, 0), P(5, 0), P(0, 0), Start(0, 0), P(5, 0)}, false, false},
        {{Start(0, 0), P(0, 0)}, false, true},
        {{Start(0, 0), Start(5, 5), P(5, 5)}, false, true},
        {{Start(0, 0), P(0, 0), P(0, 0)}, true, false},
    };
    for (const auto& c : cases) {
        WriteVectorFile("A.TMP", c.records);
        CHECK(ArrayContoursClosed(ReadVectorFile("A.TMP")) == c.closed);
        CHECK(FileHoldsOnlyPoints("A.TMP") == c.points);
    }
}
