#include "formats/text_import.h"
#include "program/user.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/vectors.h"
#include "text/signs/serial_run.h"
#include "text/signs/sign_frames.h"
#include "text/text_layout.h"
#include "text/text_lists.h"
#include "ui/world_view.h"

namespace {

using TList = std::vector<std::string>;
const TExtentsRecord Plate{{KindBoxMin, 0, 0}, {KindBoxMax, 100, 100}};

std::string TextsOf(const std::vector<TTextSlot>& lines)
{
    std::string texts;
    for (const auto& slot : lines) texts += slot.line.text.str() + '|';
    return texts;
}

}  // namespace

TEST_CASE_FIXTURE(TProgramUser, "signs take their lines from the list, count their numbers and fill their fields")
{
    const struct { TSerialMode mode; TList list; size_t signs; const char* texts; } cases[] = {
        {SignsFromList, {"a", "b", ". note", "c"}, 2, "a|b|c|"},
        {SignsFromList, {".p", "a", ".p", "b", "c", "d"}, 3, "a|b|c|"},
        {SignsFromList, {"No. #007", " ", "No. #", "x"}, 2, "No. 007|No. 008|x|"},
        {SignsFromList, {"230 V~  ", "m#2", " ", "x"}, 2, "230 V~|m2|x|"},
        {SignsFromTemplate, {"#1 ~", "x", "230 V~ 50 Hz", "5 m#", "Anna  "}, 3, "1 230 V~ 50 Hz|x|2 5 m#|x|3 Anna|x|"},
        {SignsFromTemplate, {"~~", "~mm", "Hans ", "Maier ", "12 "}, 3, "Hans Maier|12 mm||mm||mm|"},
        {SignsFromTemplate, {"#10-A", "B#-1"}, 3, "10-A|B-1|11-A|B0|12-A|B1|"},
        {SignsFromTemplate, {"#0099", "~ ~", "Anna", "A.", ".. note", ".", "B."}, 3, "0099|Anna A.|0100| B.|0101|"},
    };
    for (const auto& c : cases) {
        const auto result = LayoutSerialSignsFromList({.SignCount = 3, .LinesPerSign = 2, .NumberMark = '#'}, c.mode, c.list, Plate, ReadTextStoreHeader());
        CHECK(TextsOf(result.lines) == c.texts);
        CHECK(result.signs.size() == c.signs);
    }
}

TEST_CASE_FIXTURE(TProgramUser, "lines stand in the sign's inner box as they are aligned")
{
    const struct { uint8_t alignment; int16_t corner; float x, y, factor = 1; } cases[] = {
        {'L', 0, 2.5f, 88.2f}, {210, 0, 22.5f, 98.2f}, {154, 1, 12.5f, 13.2f},
        {'L', 0, 22.5f, 88.2f, -1}, {210, 0, 2.5f, 98.2f, -1},           // mirrored
    };
    for (const auto& c : cases) {
        TSerialSignSettings settings{.StartCorner = c.corner};
        settings.LineTemplate.alignment = c.alignment, settings.LineTemplate.widthFactor = c.factor;
        const auto first = LayoutSerialSignsFromList(settings, SignsFromList, TList{"a", "b"}, Plate, ReadTextStoreHeader()).lines.at(0).line;
        CheckPoint(P(first.x, first.y), c.x, c.y);
    }
}

TEST_CASE("who cuts signs out has half a gap at the plate's edge, too")
{
    for (const int corner : {0, 1}) {
        const auto first = SerialSignBoxes({.SignWidth = 20, .SignHeight = 20, .GapX = 10, .GapY = 6, .StartCorner = int16_t(corner),
                                            .FrameKind = FrameOutline}, Plate).at(0);
        CHECK(+first.min.x == 5);
        CHECK((corner == 0 ? 100 - first.max.y : +first.min.y) == 3);
    }
}

TEST_CASE_FIXTURE(TProgramUser, "the run stops before the sign for which the texts have no room")
{
    const TSerialSignSettings settings{.SignWidth = 1, .SignHeight = 1, .SignCount = 900, .LinesPerSign = 7};
    const auto result = LayoutSerialSignsFromList(settings, SignsFromTemplate, TList(7, "i"), Plate, ReadTextStoreHeader());
    CHECK(result.storeFull);
    CHECK(result.lines.size() == 571 * 7);
}

TEST_CASE_FIXTURE(TProgramUser, "a list in UTF-8 becomes framed signs, and a line that is too long is narrowed when the user says so")
{
    WriteWholeFile("SERTXT.TXT", "\xEF\xBB\xBFMüller\tGoldschmiedemeister\nÖzil\tKoch\n");
    PutParam(SerialSignBlock, TSerialSignSettings{.LinesPerSign = 2, .FrameKind = FrameOutline, .FrameLayer = 3});
    choose(SerialSigns);
    pick(4);                        // cells into lines
    pick(5);
    Script::PressKey(Key::F1);
    run();

    const auto lines = ReadTextStore().lines;
    CHECK(TextsOf(lines) == "Müller|Goldschmiedemeister|Özil|Koch|"_t);
    CHECK(lines.at(1).frame.corners[1].x - lines.at(1).frame.corners[0].x == doctest::Approx(20).epsilon(0.001));
    CHECK(Text(ReadVectorFile("Layer3.TMP")).ends_with("11(25 80) 10(50 80) 10(50 100) 10(25 100) 10(25 80)"));
    CHECK(+GetParam(SerialSignBlock).LineTemplate.widthFactor == 1);       // the next series has its own names
}

TEST_CASE_FIXTURE(TProgramUser, "each row of a table becomes a sign of its own with the settings as they are, and nobody is left out silently")
{
    const struct { const char *list, *texts; int lines; } cases[] = {
        {"Anna\tDirector\nBert \t\nCarl\tSales\t\n\n", "Anna|Director|Bert||Carl|Sales|", 2},
        {". 3rd floor\nAnna\t\tRoom 3\nBert\n", "Anna||Room 3|Bert|||", 3},
        {"Anna\nBert\tSales\n", "Anna||Bert|Sales|", 2},
        {"\"Meier, \"\"Max\"\"\"\t\"Office\"\n", "Meier, \"Max\"|\"Office\"|", 2},       // the second one was typed so
    };
    for (const auto& c : cases) {
        Script::Call([&] { WriteWholeFile("SERTXT.TXT", c.list); });
        choose(SerialSigns);
        pick(4);
        pick(5);
        Script::Call([&] { CHECK(TextsOf(ReadTextStore().lines) == c.texts); });
        Script::Call([&] { CHECK(GetParam(SerialSignBlock).LinesPerSign == c.lines); });
    }
    run();
}

TEST_CASE_FIXTURE(TProgramUser, "who has more names than signs hears of it")
{
    WriteListLines("SERTXT.TXT", TList(30, "Anna"));
    PutParam(SerialSignBlock, TSerialSignSettings{.SignCount = 30, .LinesPerSign = 1});
    choose(SerialSigns);
    pick(5);
    Script::PressButton("OK");                 // of the box that says so
    run();
    CHECK(ReadTextStore().lines.size() == 20);
}

TEST_CASE_FIXTURE(TProgramUser, "a run takes its own signs away and asks for everything else, and there is a layer for all of it")
{
    const TVectorArray logo{Start(1, 1), P(2, 2)}, frames{Start(5, 5), P(9, 5)};
    const TTextStore name{ReadTextStoreHeader(), {{{.x = 5, .text = "Anna"}, {}}}};
    WriteVectorFile("Layer3.TMP", logo);
    CountAllLayers();
    Script::PressButton("Nein");
    CHECK_FALSE(StoreSigns(name, frames, 3));
    CHECK(Text(ReadVectorFile("Layer3.TMP")) == Text(logo));

    CHECK(StoreSigns(name, frames, 5));        // a free layer, and no texts
    CHECK(StoreSigns(name, {}, 5));
    CHECK(VectorRecordCount("Layer5.TMP") == 0);

    auto corrected = name;
    corrected.lines[0].line.text = "Anne";
    WriteTextLine(1, corrected.lines[0].line);
    Script::PressButton("Nein");
    CHECK_FALSE(StoreSigns(name, {}, 5));
    CHECK(Script::Done());
    CHECK(StoreSigns(corrected, {}, 5));       // which takes it along

    auto other = name;
    other.lines[0].line.layer = int16_t(HighestLayer + 2);
    Script::PressButton("OK");
    CHECK(StoreSigns(other, frames, HighestLayer + 1));
    CHECK(+ReadTextLine(1).layer == HighestLayer);
    CHECK(VectorRecordCount(LayerFileName(HighestLayer - 1)) == 2);
    CHECK(Script::Done());
}

TEST_CASE_FIXTURE(TProgramUser, "records of a spreadsheet fill the lines of a sign, and an empty cell keeps its line")
{
    WriteListLines("ExcelText.TXT", TList{"0001: A\t\tC", "0002: D\tE\tF", "0003: G \t", "0004: J"});
    Script::PressKeys("\r");
    REQUIRE(ImportSpreadsheetTextRecord());
    CHECK(TextsOf(ReadTextStore().lines) == "A| |C|");

    for (int line = 4; line <= 6; line++) WriteTextLine(line, ReadTextLine(1));
    Script::PressKeys("\r");                   // it proposes the next one
    REQUIRE(ImportSpreadsheetRecords());
    CHECK(TextsOf(ReadTextStore().lines) == "D|E|F|G| | |");
    Script::PressKeys("\r");
    REQUIRE(ImportSpreadsheetRecords());
    CHECK(TextsOf(ReadTextStore().lines) == "J| | | | | |");         // the next table finds all places again

    Script::PressKeys("\x1B");
    CHECK(!ImportSpreadsheetTextRecord());
    CHECK(ReadTextStore().lines.size() == 6);
    Script::PressKeys("\r");
    REQUIRE(ImportSpreadsheetTextRecord());
    CHECK(TextsOf(ReadTextStore().lines) == "J| | |");
}

TEST_CASE_FIXTURE(TProgramUser, "a list of distances becomes a scale around a cylinder, once for each side")
{
    const TList list{"a heading", "unendlich\t0\t\t4\t1", "", "5'6\"\t90,0\t\t4\t0", "x\t100\t\t1\t0"};
    const auto lines = CylinderScaleLines(list, {.LargeLettering = 3, .SmallLettering = 2, .RoundDiameter = 86.8f});
    CHECK(TextsOf(lines) == "ft|--|oo|-|5'|6\"|-|ft|--|oo|-|5'|6\"|-|");
    for (const auto& [number, y] : {std::pair{3, -68.173f}, {10, 68.173f}}) {         // the strokes of the ticks lie at their angle
        auto tick = lines[size_t(number)].line;
        const auto frame = LayoutTextLine({}, tick);
        const auto strokes = VectorArrayExtents(LettersOrFrame({}, tick, frame));
        CHECK((strokes.min.y + strokes.max.y) / 2 == doctest::Approx(y));
    }
    CHECK(+lines[5].line.layer == 2);
    CHECK(+lines[5].line.x > +lines[4].line.x);
}

TEST_CASE_FIXTURE(TProgramUser, "a list without such a scale leaves the drawing as it is")
{
    WriteTextLine(1, {.text = "Anna"});
    WriteListLines("names.txt", TList{"Bert\t0", "Carl\t12"});
    choose(TextList);
    Script::PressKeys("names.txt\r");
    Script::PressButton("OK");
    run();
    CHECK(Script::Done());
    CHECK(TextsOf(ReadTextStore().lines) == "Anna|");
}

TEST_CASE_FIXTURE(TProgramUser, "such a scale is shown when it is made, though it lies beside the plate")
{
    WriteListLines("ring.txt", TList{"unendlich\t0\t\t4\t1", "30\t12\t\t4\t0"});
    choose(TextList);
    Script::PressKeys("ring.txt\r");
    waitForButtons();
    Script::PressKey(Key::F1);                 // the sizes as they are
    waitForButtons();
    Script::PressKeys("\x1B");                 // and the plate
    waitForButtons();
    Script::Call([] { CHECK(ViewMinX < -22); });
    run();
    CHECK(ReadTextStore().lines.size() == 10);
}
