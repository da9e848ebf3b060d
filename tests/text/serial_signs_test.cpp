#include "formats/text_import.h"
#include "paths/milling_params.h"
#include "post/dialects.h"
#include "program/user.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "text/signs/serial_run.h"
#include "text/signs/sign_frames.h"
#include "text/text_lists.h"
#include "ui/work_area.h"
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
    choose(1381);
    pick(4);                        // cells into lines
    pick(5);
    Script::PressKey(Key::F1);
    run();

    const auto lines = ReadTextStore().lines;
    CHECK(TextsOf(lines) == "Müller|Goldschmiedemeister|Özil|Koch|"_t);
    CHECK(lines.at(1).frame.corners[1].x - lines.at(1).frame.corners[0].x == doctest::Approx(20).epsilon(0.001));
    CHECK(Text(ReadVectorFile("Layer3.TMP")).ends_with("11(25 80) 10(50 80) 10(50 100) 10(25 100) 10(25 80)"));
}

TEST_CASE_FIXTURE(TProgramUser, "each row of a table becomes a sign of its own with the settings as they are, and nobody is left out silently")
{
    const struct { const char *list, *texts; int lines; } cases[] = {
        {"Anna\tDirector\nBert\t\nCarl\tSales\t\n\n", "Anna|Director|Bert||Carl|Sales|", 2},
        {". 3rd floor\nAnna\t\tRoom 3\nBert\n", "Anna||Room 3|Bert|||", 3},
        {"Anna\nBert\tSales\n", "Anna||Bert|Sales|", 2},
        {"\"Meier, \"\"Max\"\"\"\t\"Office\"\n", "Meier, \"Max\"|\"Office\"|", 2},       // the second one was typed so
    };
    for (const auto& c : cases) {
        Script::Call([&] { WriteWholeFile("SERTXT.TXT", c.list); });
        choose(1381);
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
    choose(1381);
    pick(5);
    Script::PressButton("OK");                 // of the box that says so
    run();
    CHECK(ReadTextStore().lines.size() == 20);
}

static TSerialSignSettings SettingsWithFrames(const TProgramUser& user)
{
    constexpr int frameRow = 12;
    WriteListLines("SERTXT.TXT", TList{"Anna", "Bert"});
    PutParam(SerialSignBlock, TSerialSignSettings{.LinesPerSign = 1});
    user.choose(36);
    Script::PressKey(Key::F1);                 // the plate
    user.pick(1);
    for (int row = 0; row < frameRow; row++) Script::PressKey(Key::Down);
    Script::PressKeys(" ");
    user.pick(2);
    Script::PressKey(Key::F1);
    user.pick(5);
    Script::PressKey(Key::F1);                 // the tool
    user.waitForButtons();
    Script::PressKeys("\x1B");                 // the output
    user.run();
    return GetParam(SerialSignBlock);
}

TEST_CASE_FIXTURE(TProgramUser, "who has no tools yet gets signs that can be cut out around their frames")
{
    const auto signs = SettingsWithFrames(*this);
    const auto milling = GetParam(MillingBlock);
    CHECK(+signs.GapX == 18);          // three times the cutter
    CHECK(+signs.SignCount == 4);
    CHECK(CurrentLayer == signs.FrameLayer);
    CHECK(milling.ToolNumber == signs.FrameLayer);
    CHECK(milling.ClearingMethod == ClearingNone);
}

TEST_CASE_FIXTURE(TProgramUser, "frames in a layer without a tool stand as far apart as the user's own cutter needs")
{
    StoreToolRecord(0, {.FrText = "End mill 2", .FEt = 2, .Off = 3, .FrS = 1, .SnR = 1, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 1});
    CHECK(+SettingsWithFrames(*this).GapX == 6);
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
    const TVectorArray hole{Start(6, 6), P(7, 6)}, larger{Start(5, 5), P(8, 5)};
    AppendVectorFile("Layer5.TMP", hole);
    CHECK(StoreSigns(name, frames, 5));        // the next texts for the same signs
    CHECK(Text(ReadVectorFile("Layer5.TMP")) == Text(frames) + ' ' + Text(hole));
    Script::PressButton("Ja");
    CHECK(StoreSigns(name, larger, 5));
    CHECK(Text(ReadVectorFile("Layer5.TMP")) == Text(larger));
    CHECK(StoreSigns(name, {}, 5));
    CHECK(VectorRecordCount("Layer5.TMP") == 0);

    auto other = name;
    other.lines[0].line.layer = int16_t(HighestLayer + 2);
    Script::PressButton("OK");
    CHECK(StoreSigns(other, frames, HighestLayer + 1));
    CHECK(+ReadTextLine(1).layer == HighestLayer);
    CHECK(VectorRecordCount(LayerFileName(HighestLayer - 1)) == 2);
    CHECK(Script::Done());
}

TEST_CASE_FIXTURE(TProgramUser, "what is drawn in the signs is there for as many as are made")
{
    constexpr int frameLayer = 5, holeLayer = 6;
    const TTextStore name{ReadTextStoreHeader(), {}};
    const auto framesOf = [](int signs) {
        std::vector<TExtentsRecord> boxes;
        for (int i = 0; i < signs; i++) boxes.push_back({{KindBoxMin, float(20 * i), 0}, {KindBoxMax, float(20 * i + 15), 10}});
        return boxes;
    };
    const auto holes = [](int signs) {
        TVectorArray lines;
        for (int i = 0; i < signs; i++) lines.insert(lines.end(), {Start(float(20 * i + 2), 5), P(float(20 * i + 4), 5)});
        return lines;
    };
    const TVectorArray beside{Start(90, 90), P(99, 90)};
    for (const int kind : {FrameOutline, FrameCorners, FramePoints}) {
        const auto frames = [&](int signs) { return SignFrames(kind, framesOf(signs)); };
        REQUIRE(StoreSigns(name, frames(3), frameLayer));
        AppendVectorFile(LayerFileName(frameLayer), holes(3));
        WriteVectorFile(LayerFileName(holeLayer), beside);
        AppendVectorFile(LayerFileName(holeLayer), holes(3));
        for (const int signs : {2, 4}) {
            CHECK(StoreSigns(name, frames(signs), frameLayer));
            CHECK(Text(ReadVectorFile(LayerFileName(frameLayer))) == Text(frames(signs)) + ' ' + Text(holes(signs)));
            CHECK(Text(ReadVectorFile(LayerFileName(holeLayer))) == Text(beside) + ' ' + Text(holes(signs)));
        }
        WriteVectorFile(LayerFileName(frameLayer), {});
    }
}

TEST_CASE_FIXTURE(TProgramUser, "records of a spreadsheet fill the lines of a sign, and an empty cell keeps its line")
{
    WriteListLines("ExcelText.TXT", TList{"0001: A\t\tC", "0002: D\tE\tF", "0003: G\t", "0004: J"});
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
    CHECK(+lines[3].line.y == doctest::Approx(-68.173));
    CHECK(+lines[10].line.y == doctest::Approx(68.173));
    CHECK(+lines[5].line.layer == 2);
    CHECK(+lines[5].line.x > +lines[4].line.x);
}

TEST_CASE_FIXTURE(TProgramUser, "the plate goes round such a scale, and the program round its cylinder")
{
    WriteListLines("ring.txt", TList{"unendlich\t0\t\t4\t1", "30\t12\t\t4\t0"});
    choose(1384);
    Script::PressKeys("ring.txt\r");
    waitForButtons();
    Script::PressKey(Key::F1);                 // the sizes as they are
    waitForButtons();
    Script::Call([] { CHECK(ViewMinX <= +PlateExtents.min.x); });
    run();
    CHECK(ReadTextStore().lines.size() == 10);
    CHECK(+PlateExtents.min.x < -20);
    CHECK(+ReadDinIsoSettings().CylinderDiameter == doctest::Approx(86.8));
}
