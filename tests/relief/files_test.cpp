#include "relief/open_and_save.h"
#include "relief/relief_formats.h"
#include "relief/relief_results.h"
#include "relief/relief_settings.h"
#include "relief/reliefs.h"
#include "relief/size_commands.h"
#include "relief/work_files.h"
#include "services/parameter_store.h"
#include "services/whole_files.h"
#include "store/undo.h"
#include "support/menus.h"
#include "ui/packed_relief.h"
#include "ui/soft_cursor.h"
#include "ui/work_area.h"

namespace {

TReliefGrid Uneven()                          // no two rows alike, one empty cell
{
    return GridOf(10, 3, [](int column, int row) { return column == 4 && row == 1 ? EmptyCell : column * column * 30 - row * 700; });
}

}  // namespace

TEST_CASE_FIXTURE(TReliefScreen, "a relief comes back from each format with its rows in their places")
{
    setRelief(Uneven());
    NoteReliefOf(PathsOfRelief);
    for (const char* name : {"A.HRL", "A.HRP"}) {
        Script::PressKeys(std::string(name) + "\r");
        REQUIRE(SaveReliefAs());
    }
    REQUIRE(WriteLangRelief(Uneven(), "A.RLF"));
    CHECK(FileByteSize("A.RLF") == 128 + 3 * 32);
    for (const char* name : {"A.HRL", "A.HRP", "A.RLF"}) {
        CAPTURE(name);
        setRelief(Pyramid());
        CHECK_FALSE(FitsRelief(PathsOfRelief));
        REQUIRE(LoadReliefFile(name));
        CHECK((FitsRelief(PathsOfRelief) || name == std::string("A.RLF")));       // which knows no size
        CHECK(relief().cells == Uneven().cells);
        CHECK(+relief().header.RawMin == -1400);
    }

    REQUIRE(SaveReliefGrid(ToFloatGrid(ReadAnyRelief("A.HRP")), "A.HRS", true));
    REQUIRE(LoadReliefFile("A.HRS"));
    CHECK(HeightOfRaw(relief().header, relief().at(2, 9)) == doctest::Approx(10.3).epsilon(0.001));
    CHECK(IsEmptyCell(relief().at(1, 4)));
}

TEST_CASE_FIXTURE(TReliefScreen, "a relief counts as saved only while its file holds it")
{
    setRelief(Uneven());
    constexpr struct { const char* what; void (*change)(); } losses[] = {
        {"another height", [] { auto grid = relief(); grid.at(1, 1)++; REQUIRE(SaveWorkGrid(grid, ReliefFileName)); }},
        {"another relief under its name", [] { WriteWholeFile("A.HRL", "another"); }},
        {"a file that is gone", [] { DeleteFileIfThere("A.HRL"); }},
    };
    for (const auto& [what, change] : losses) {
        INFO(std::string(what));
        Script::PressKeys("A.HRL\r");
        REQUIRE(SaveReliefAs());
        CHECK(FitsRelief(ReliefInFile));
        change();
        CHECK_FALSE(FitsRelief(ReliefInFile));
        DeleteFileIfThere("A.HRL");
    }
}

TEST_CASE_FIXTURE(TReliefScreen, "a damaged relief file is refused, and the relief stays")
{
    auto far = Uneven(), huge = Uneven();
    far.header.SpacingX = 1e30f;
    SaveWorkGrid(far, "FERN.HRL");
    WriteWholeFile("KURZ.HRL", ReadWholeFile("FERN.HRL").substr(0, 150));
    SaveWorkGrid(huge, "RIESIG.HRL");
    huge.header.Rows = huge.header.Columns = 65535;
    WriteReliefHeaderTo("RIESIG.HRL", huge.header);
    WriteLangRelief(Uneven(), "KURZ.RLF");
    WriteWholeFile("KURZ.RLF", ReadWholeFile("KURZ.RLF").substr(0, 200));
    WriteWholeFile("LEER.HRP", "");
    WriteWholeFile("TEXT.TXT", std::string(500, 'x'));

    setRelief(Pyramid());
    for (const char* name : {"FERN.HRL", "KURZ.HRL", "RIESIG.HRL", "KURZ.RLF", "LEER.HRP", "TEXT.TXT", "FEHLT.HRL"}) {
        CAPTURE(name);
        Script::PressButton("OK");
        CHECK_FALSE(LoadReliefFile(name));
        CHECK(Script::Done());
        CHECK(relief().cells == Pyramid().cells);
    }
}

TEST_CASE_FIXTURE(TReliefScreen, "ISO points run from the top row down and leave empty cells out")
{
    auto grid = GridOf(2, 2, [](int column, int row) { return column == 1 && row == 0 ? EmptyCell : 150 * row - column; });
    grid.header.OriginX = -1;
    REQUIRE(WriteIsoPoints(grid, "P.ISO"));
    CHECK(ReadWholeFile("P.ISO") == "X-1.000Y1.000Z1.500\r\nX0.000Y1.000Z1.490\r\nX-1.000Y0.000Z0.000\r\n");
}

TEST_CASE_FIXTURE(TReliefScreen, "a new relief covers the plate; cancelled, it changes nothing")
{
    setRelief(Pyramid());
    Script::PressKeys("\x1B");
    CHECK_FALSE(NewReliefCommand());
    CHECK(ErrorCode == ErrorAborted);
    CHECK(relief().cells == Pyramid().cells);

    Script::PressKeys("2\r\r\r\r");
    const auto h = CreateNewRelief({{KindBoxMin, 0, 0, -10}, {KindBoxMax, 300, 200, 0}}).header;
    CHECK(+h.Columns == 151);
    CHECK(+h.Rows == 101);
    CHECK(HeightOfRaw(h, h.RawMax) == -10);
    CHECK(h.ZFactor * HighestRaw >= 10);

    auto settings = GetParam(NewReliefBlock);
    settings.WithoutDialog = 1;
    PutParam(NewReliefBlock, settings);
    REQUIRE(NewReliefCommand());
    CHECK(+relief().header.SpacingX == 2);
    CHECK(+relief().header.Columns == 151);
}

TEST_CASE_FIXTURE(TReliefScreen, "a plate that is centred takes the relief along, and undo and redo move both")
{
    setRelief(Pyramid());
    const auto places = [] { return std::array{+PlateExtents.min.x, +relief().header.OriginX}; };
    CursorX = CursorY = 200;
    ChooseEntry("Nullpunkt");
    ReliefPositionMenu();
    CHECK(places() == std::array{-150.0f, -150.0f});
    RestoreUndoSnapshot(false);
    CHECK(places() == std::array{0.0f, 0.0f});
    RestoreUndoSnapshot(true);
    CHECK(places() == std::array{-150.0f, -150.0f});
}
