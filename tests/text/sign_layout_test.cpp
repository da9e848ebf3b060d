#include "program/user.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/vectors.h"
#include "text/signs/layout_files.h"
#include "text/signs/layout_rules.h"
#include "text/signs/plate_matrix.h"
#include "text/signs/sign_frames.h"
#include "text/text_layout.h"
#include "text/text_options.h"
#include "ui/work_area.h"

namespace {

TSignLayout Lines()                           // four on 80 x 80 free millimetres
{
    TSignLayout layout;
    ResetLineTable(layout);
    return layout;
}

TSignLayout Columns()                         // three of five rows
{
    TSignLayout layout;
    layout.Kind = ColumnLayout;
    ResetColumnTable(layout);
    RowsFromShare(layout);
    return layout;
}

std::string Heights(const TSignLayout& layout)
{
    TVectorArray lines;
    for (const auto& line : std::span(layout.Lines).first(size_t(layout.LineCount))) lines.push_back({0, line.Height, line.Gap});
    return Text(lines);
}

std::string Corners(const std::vector<TExtentsRecord>& boxes)
{
    TVectorArray corners;
    for (const auto& box : boxes) corners.push_back({0, box.min.x, box.min.y});
    return Text(corners);
}

TTextStore Texts(std::initializer_list<const char*> texts)
{
    TTextStore store{ReadTextStoreHeader(), {}};
    for (const char* text : texts) store.lines.push_back({{.text = text}, {}});
    return store;
}

}  // namespace

TEST_CASE("lines share the sign's height, and what was typed stays")
{
    auto layout = Lines();
    CHECK(Heights(layout) == "0(9 11) 0(9 11) 0(9 11) 0(9 11)");
    CHECK(SetLineSizeFactor(layout, 0, 2));
    CHECK(Heights(layout) == "0(14.4 17.6) 0(7.2 8.8) 0(7.2 8.8) 0(7.2 8.8)");
    CHECK(SetLineGap(layout, 3, 2));
    CHECK(SetLineHeight(layout, 1, 12));
    CHECK(Heights(layout) == "0(12 10.5) 0(12 21) 0(6 10.5) 0(6 2)");
    CHECK(!SetLineHeight(layout, 0, 40));
    CHECK(+layout.Lines[0].Height == 24);
    CHECK(!BoxesHoldTexts(LayoutBoxes(layout)));
}

TEST_CASE("a wider column takes from the gaps, then from the other columns, and never leaves the sign")
{
    const struct { float width; bool fits; float gets, other, gap; } cases[] = {
        {27.3333f, true, 27.3333f, 21.3333f, 5}, {50, true, 50, 15, 0}, {90, false, 78, 1, 0}, {11.3333f, true, 11.3333f, 21.3333f, 13},
    };
    for (const auto& c : cases) {
        CAPTURE(c.width);
        auto layout = Columns();
        CHECK(SetColumnWidth(layout, 0, c.width) == c.fits);
        CHECK(+layout.Columns[0].Width == doctest::Approx(c.gets));
        CHECK(+layout.Columns[2].Width == doctest::Approx(c.other));
        CHECK(+layout.Columns[1].Gap == doctest::Approx(c.gap));
    }
}

TEST_CASE_FIXTURE(TProgramUser, "texts take the boxes in order: header, down each column, footer")
{
    auto layout = Columns();
    layout.HeaderHeight = 10;
    layout.HeaderGap = 6;
    layout.FooterHeight = 4;
    layout.Columns[1].Alignment = 'R';
    RowsFromShare(layout);
    WriteTextStore(Texts({"Haus 7", "Meier"}));
    Script::PressButton("Ja");                // they may be moved
    REQUIRE(WriteLayoutToTextStore(layout));

    const auto lines = ReadTextStore().lines;
    REQUIRE(lines.size() == 17);
    TVectorArray places;
    for (const size_t i : {0u, 1u, 5u, 6u, 16u}) places.push_back({0, lines[i].line.x, lines[i].line.y, lines[i].line.height});
    CHECK(Text(places) == "0(50 81 10) 0(20.667 69.6 5.4) 0(20.667 15 5.4) 0(60.667 69.6 5.4) 0(50 11 4)");
    CHECK(lines[1].line.text == "Meier");
    CHECK(!CompactTextStoreFile());
}

TEST_CASE_FIXTURE(TProgramUser, "a text that is typed into an empty box doesn't keep the blank that stood for it")
{
    WriteTextStore(Texts({" indented"}));
    Script::PressButton("Ja");
    WriteLayoutToTextStore(Lines());
    WriteWholeFile("HS05.TMP", "001: indented\r\n002: Anna\r\n003:Berta \r\n004: \r\n");
    ImportTextsFromList("HS01.TMP", true, true);
    std::string texts;
    for (const auto& slot : ReadTextStore().lines) texts += slot.line.text.str() + '|';
    CHECK(texts == " indented|Anna|Berta| |");
}

TEST_CASE_FIXTURE(TProgramUser, "each way to fit the width keeps a long line on the sign")
{
    const struct { TWidthFit mode; bool shortIsNarrowed, smallIsWidened; } cases[] = {{FitEachLine, false, false}, {FitAllAlike, true, false},
        {FitByHeight, true, true}};
    for (const auto& c : cases) {
        CAPTURE(int(c.mode));
        auto layout = Lines();
        SetLineHeight(layout, 2, 4);
        auto store = Texts({"Gemeinschaftspraxis am Markt", "Praxis", "Praxis"});
        PlaceTextsInBoxes(store, LayoutBoxes(layout), "G1500010.HZE", 0);
        const auto width = [&](size_t number) {           // of the letters, not of their field
            auto line = LineAsDrawn(store.header, store.lines[number].line);
            line.widthKind = 'V';
            return MeasureTextLine(store.header, line);
        };
        const float natural = width(1);
        FitLineWidths(store, c.mode, 80, 0);
        CHECK(width(0) == doctest::Approx(80).epsilon(0.001));
        CHECK((width(1) < natural - 1) == c.shortIsNarrowed);
        CHECK((width(2) > 79.9f) == c.smallIsWidened);
    }
}

TEST_CASE_FIXTURE(TProgramUser, "mirrored texts stay so when their sign is laid out, and on it")
{
    for (const auto mode : {FitEachLine, FitAllAlike, FitByHeight})
        for (const char alignment : {'L', 'Z', 'R'}) {
            CAPTURE(int(mode));
            CAPTURE(alignment);
            auto layout = Lines();
            layout.LineAlignment = alignment;
            auto store = Texts({"Gemeinschaftspraxis am Markt"});
            store.lines[0].line.widthFactor = -1;
            PlaceTextsInBoxes(store, LayoutBoxes(layout), "G1500010.HZE", 0);
            FitLineWidths(store, mode, 80, 0);
            const auto& [line, frame] = store.lines[0];
            TVectorArray letters;
            REQUIRE(WriteTextLineVectors(store.header, line, frame, letters));
            CHECK(+line.widthFactor < 0);
            const auto& [min, max] = VectorArrayExtents(letters);
            CHECK(+min.x > 9.9f);
            CHECK(+max.x < 90.1f);
        }
}

TEST_CASE("a layout comes back from its file, and a damaged file is refused")
{
    auto lines = Lines(), columns = Columns();
    SetLineHeight(lines, 1, 12);
    SetColumnWidth(columns, 1, 30);
    lines.Plate.SignTotal = 7;
    const struct { TSignLayout layout; bool withPlate; size_t size; } cases[] = {{lines, false, 139}, {columns, false, 161}, {lines, true, 181}};
    for (const auto& c : cases) {
        const auto bytes = SignLayoutBytes(c.layout, c.withPlate);
        CHECK(bytes.size() == c.size);
        const auto loaded = SignLayoutOfBytes(bytes, {});
        REQUIRE(loaded);
        CHECK(SignLayoutBytes(loaded->layout, loaded->withPlate) == bytes);
        for (size_t cut = 0; cut < bytes.size(); cut++) CHECK(!SignLayoutOfBytes(bytes.substr(0, cut), {}));
        for (const size_t field : {0u, 24u}) {            // the width and the count
            auto damaged = bytes;
            damaged.replace((c.withPlate ? 11 : 9) + field, 4, "\xFF\xFF\xFF\x7F");
            CHECK(!SignLayoutOfBytes(damaged, {}));
        }
    }
}

TEST_CASE("a sign with more columns than rows keeps them all, and those that an older file lacks share what is left")
{
    TSignLayout layout;
    layout.Kind = ColumnLayout;
    layout.Size.SignWidth = 200;
    layout.ColumnCount = 5;
    layout.RowCount = 2;
    ResetColumnTable(layout);
    RowsFromShare(layout);
    SetColumnWidth(layout, 0, 90);
    layout.Columns[4].Alignment = 'R';
    for (const bool withPlate : {false, true}) {
        const auto bytes = SignLayoutBytes(layout, withPlate);
        const auto loaded = SignLayoutOfBytes(bytes, {}), older = SignLayoutOfBytes(bytes.substr(0, bytes.size() - 33), {});
        REQUIRE(loaded);
        REQUIRE(older);
        CHECK(SignLayoutBytes(loaded->layout, withPlate) == bytes);
        const auto last = LayoutBoxes(older->layout).back();
        CHECK(last.left + last.width == doctest::Approx(190));
    }
}

TEST_CASE("signs fill the plate in their order, as far as they fit")
{
    const struct { int16_t arrangement; int total; float width; const char* corners; } cases[] = {
        {ArrangedInMeander, 5, 20, "0(5 85) 0(30 85) 0(55 85) 0(55 70) 0(30 70)"},
        {ArrangedInRows,    4, 20, "0(5 85) 0(30 85) 0(55 85) 0(5 70)"},
        {ArrangedInColumns, 4, 20, "0(5 85) 0(5 70) 0(30 85) 0(30 70)"},
        {ArrangedInRows,    9, 90, "0(5 85) 0(5 70) 0(5 55) 0(5 40) 0(5 25) 0(5 10)"},
        {ArrangedInRows,    2, 91, ""},
    };
    for (const auto& c : cases)
        CHECK(Corners(SignsOnPlate({.Size = {c.width, 10}, .Plate = {.SignTotal = c.total}, .PlateArrangement = c.arrangement})) == c.corners);
}

TEST_CASE_FIXTURE(TProgramUser, "a plate of signs keeps its texts, has a cut line on every edge, and is undone in one step")
{
    auto layout = Lines();
    layout.Size = {30, 20, 2, 2, 2, 2};
    layout.LineCount = 2;
    ResetLineTable(layout);
    layout.Plate = {.PlateGapX = 0, .PlateGapY = 0, .PlateFrameKind = FrameCutLines, .SignTotal = 2};
    WriteTextStore(Texts({"A", "B", "C"}));
    Script::PressButton("Nein");               // they are no sign's yet
    CHECK_FALSE(LayoutPlateMatrix(layout));
    Script::PressButton("Ja");
    REQUIRE(LayoutPlateMatrix(layout));
    const auto lines = ReadTextStore().lines;
    REQUIRE(lines.size() == 4);
    CHECK(lines[2].line.text == "C");
    CHECK(+lines[2].line.x == 50);
    CHECK(Text(ReadVectorFile("Layer8.TMP")) == "11(5 95) 10(65 95) 11(5 75) 10(65 75) 11(65 75) 10(65 95) 11(35 75) 10(35 95) 11(5 75) 10(5 95)");

    choose(CommandUndo);
    run();
    CHECK(ReadTextStore().lines.size() == 3);
    CHECK(VectorRecordCount("Layer8.TMP") == 0);
}

TEST_CASE_FIXTURE(TProgramUser, "a user lays out a sign of two lines, and a cancelled editor changes nothing")
{
    constexpr int lineLayout = 2, columnLayout = 3;
    WriteTextStore(Texts({"Anna", "Berta", "Clara"}));
    choose(AutomaticSign);
    pick(lineLayout);
    Script::PressKeys("120\r40\r5\r4\r5\r4\r");           // it asks for the sign first
    Script::PressKey(Key::F1);
    waitForButtons();
    Script::PressKeys("2\r50\r");
    Script::PressKey(Key::F1);
    Script::PressButton("Ja");                 // the third text goes
    waitForButtons();
    Script::PressKeys("\x1B");                 // the texts as they are
    pick(columnLayout);
    Script::PressKeys("7\r\x1B");
    waitForButtons();
    Script::PressKeys("\x1B");
    Script::Call([] { CHECK(+PlateExtents.max.x == 120); });
    choose(CommandUndo);
    Script::Call([] {
        CHECK(ReadTextStore().lines.size() == 3);
        CHECK(+PlateExtents.max.x == 100);
        CHECK(+PlateMargins.left == 10);
    });
    choose(CommandRedo);
    run();

    const auto lines = ReadTextStore().lines;
    REQUIRE(lines.size() == 2);
    CHECK(lines[1].line.text == "Berta");
    CheckPoint(P(lines[1].line.x, lines[1].line.y), 60, 8);
    CHECK(+lines[1].line.height == doctest::Approx(8));
    CHECK(+CurrentSignLayout().ColumnCount == 3);
}
