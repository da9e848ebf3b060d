#include "store/text_store.h"

#include <doctest/doctest.h>

#include <cmath>

#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/whole_files.h"
#include "shell/parameter_defaults.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/work_area.h"

namespace {

TTextLineRecord Line(std::string_view text, int layer = 0)
{
    TTextLineRecord line;
    line.text = text;
    line.layer = int16_t(layer);
    return line;
}

void MakeStore(std::initializer_list<std::string_view> texts)
{
    int number = 0;
    for (const auto text : texts) {
        number++;
        WriteTextLine(number, Line(text, number));
    }
}

}  // namespace

TEST_CASE("a new store has factory settings and gives the default line, at the top of the plate")
{
    SetAllParamDefaults();
    PlateExtents = {{1, 0, 0}, {5, 200, 100}};
    PlateMargins = {10, 10, 10, 10};
    CurrentLayer = 7;
    CHECK(ReadTextStoreHeader().enlarged + 0 == 150);
    CHECK(FileByteSize("HS01.TMP") == 379);
    CHECK_FALSE(TextStorePresent());
    const auto line = ReadTextLine(1);
    CHECK(line.x + 0 == 100);
    CHECK(line.y + 0 == 80);
    CHECK(line.layer + 0 == 7);
    CHECK(std::string_view(line.font) == "G1500010.HZE");
    CurrentLayer = 0;
}

TEST_CASE("lines are written, read, counted and cleared by layer")
{
    MakeStore({"Eins", "", "Drei x"});
    CHECK(FileByteSize("HS01.TMP") == 379 + 3 * 219);
    CHECK(ReadTextLine(3).text == "Drei x");
    CHECK(CountTextLines(-1) == 2);
    CHECK(CountTextLines(3) == 1);
    CHECK(CountTextPerLayer()[3].characters == 5);
    CHECK(ReadLineLayers() == std::vector{1, -1, 3});

    CHECK(CompactTextStoreFile());
    CHECK_FALSE(CompactTextStoreFile());
    CHECK(ReadTextLine(2).text == "Drei x");
    CHECK(CurrentTextLine.text == "Eins");     // line 1 is the one being edited now
    CHECK(DeleteTextLinesOfLayer(1));
    CHECK(ReadTextLine(1).text == "Drei x");
}

TEST_CASE("a header that counts more lines than there are doesn't make any")
{
    MakeStore({"Eins"});
    auto header = ReadTextStoreHeader();
    header.lineCount = 9;
    WriteTextStoreHeader(header);
    CHECK(ReadTextStore().lines.size() == 1);
    CHECK(WriteTextLine(2, Line("Zwei")));
    CHECK(ReadTextStore().lines.size() == 2);
}

TEST_CASE("numbers out of range are repaired, and what dialogs offer stays")
{
    const auto repaired = [](auto change) {
        auto line = Line("x");
        change(line);
        RepairTextLine(line);
        return line;
    };
    CHECK(repaired([](auto& l) { l.height = 0.004f; }).height + 0 == 10);
    CHECK(repaired([](auto& l) { l.height = 0.005f; }).height + 0 == 0.005f);
    CHECK(repaired([](auto& l) { l.x = NAN; }).x + 0 == 0);
    CHECK(repaired([](auto& l) { l.radius = -0.5f; }).radius + 0 == 0);
    CHECK(repaired([](auto& l) { l.alignment = 77; }).alignment == 90);
    CHECK(repaired([](auto& l) { l.widthFactor = -2; }).widthFactor + 0 == -2);
    CHECK(repaired([](auto& l) { l.lineSpacing = -3; }).lineSpacing + 0 == -3);
    CHECK(repaired([](auto& l) { l.letterSpacing = -3; }).letterSpacing + 0 == -3);
    CHECK(repaired([](auto& l) { l.text.length = 101; }).text.empty());
    CHECK(repaired([](auto& l) { l.layer = 51; }).layer + 0 == 0);
}

TEST_CASE("text settings that their dialog offers are no damage")
{
    for (const auto& [field, least, most, otherwise] : TextSettingRanges) {
        auto header = ReadTextStoreHeader();
        for (const float value : {least, most}) {
            SetFieldOf(header, field, value);
            CHECK(RepairTextStoreHeader(header) == 0);
        }
        SetFieldOf(header, field, most + 1);
        CHECK(RepairTextStoreHeader(header) == 1);
        CHECK(FieldOf(header, field) == otherwise);
    }
}

TEST_CASE("a text that was fitted into a box gives the next ones its letters, not its size")
{
    SetAllParamDefaults();
    MakeStore({"Uhr"});
    auto line = ReadTextLine(1);
    line.font = "Lato.HZE", line.height = 40, line.widthKind = 'B', line.widthFactor = 6, line.alignment = 'L';
    WriteTextLine(1, line);
    StoreFirstLineAsTextDefaults();
    const auto next = DefaultTextLine();
    CHECK(next.font == "Lato.HZE");
    CHECK(next.height + 0 == 10);
    CHECK(next.widthKind == 'V');
    CHECK(next.widthFactor + 0 == 1);
    CHECK(next.alignment == 'Z');
}

TEST_CASE("sizes that come from a fit aren't handed on, and typed ones are, also in a drawing that was opened")
{
    SetAllParamDefaults();
    MakeStore({"Uhr"});
    auto line = ReadTextLine(1);
    const auto leaveEditorWith = [&](float height) {
        line.height = height;
        WriteTextLine(1, line);
        StoreFirstLineAsTextDefaults();
        return DefaultTextLine();
    };
    line.widthFactor = 0.657f, line.height = 40.2f, line.lineSpacing = 31;
    WriteTextLine(1, line);
    NoteFittedTexts();
    CHECK(+leaveEditorWith(40.2f).height == 10);
    const auto next = leaveEditorWith(12);
    CHECK(+next.height == 12);
    CHECK(+next.widthFactor == 1);
    CHECK(+next.lineSpacing == 15);

    CHECK(+leaveEditorWith(40.2f).height == 40.2f);       // typed again

    NoteFittedTexts();
    line.height = 12;
    WriteTextLine(1, line);
    StoreFirstLineAsTextDefaults(true);
    CHECK(+leaveEditorWith(40.2f).height == 40.2f);       // also behind "Save as default"

    StraightenTextDefaults();                 // another drawing
    CHECK(+leaveEditorWith(12).widthFactor == 0.657f);
}

TEST_CASE("a new text is as round as the one before, but not in the next drawing")
{
    SetAllParamDefaults();
    MakeStore({"Uhr"});
    auto line = ReadTextLine(1);
    line.radius = -38, line.side = 'N', line.angle = 30;
    WriteTextLine(1, line);
    StoreFirstLineAsTextDefaults();
    const auto next = DefaultTextLine();
    CHECK(+next.radius == -38);
    CHECK(+next.angle == 30);
    CHECK(next.side == 'N');

    StraightenTextDefaults();
    const auto ofNextDrawing = DefaultTextLine();
    CHECK(+ofNextDrawing.radius == 0);
    CHECK(+ofNextDrawing.angle == 0);
    CHECK(ofNextDrawing.side == 'P');
}

TEST_CASE("the text settings of an opened drawing are gone with it")
{
    auto header = ReadTextStoreHeader();
    header.wordSpace = 0.8f;
    WriteTextStoreHeader(header);
    WriteWholeFile(OwnTextSettingsFile, TextStoreBytes({header, {}}));
    header.wordSpace = 0.2f, header.serialStart = 5;
    WriteTextStoreHeader(header);
    CHECK(OwnTextSettings().wordSpace + 0 == 0.8f);
    ReturnToOwnTextSettings();
    CHECK(ReadTextStoreHeader().wordSpace + 0 == 0.8f);
    CHECK(ReadTextStoreHeader().serialStart + 0 == 1);
    CHECK_FALSE(FileThere(OwnTextSettingsFile));
}

TEST_CASE("what the user sets while another's drawing is open becomes his own, and nothing else of it")
{
    TTextStoreHeader own, drawing;
    own.wordSpace = 1;
    drawing.wordSpace = 3;
    auto now = drawing;
    now.enlarged = 160;
    WriteWholeFile(OwnTextSettingsFile, TextStoreBytes({own, {}}));
    KeepAsOwn(drawing, now);
    CHECK(+OwnTextSettings().enlarged == 160);
    CHECK(+OwnTextSettings().wordSpace == 1);
    DeleteFileIfThere(OwnTextSettingsFile);
}

TEST_CASE("no number is engraved twice, also when signs were taken out of the plate")
{
    const struct { std::vector<std::string> now, next; int step = 1; } plates[] = {
        {{"1", "2", "3"}, {"4", "5", "6"}},
        {{"1", "2", "4"}, {"5", "6", "8"}},
        {{"09", "07"}, {"06", "04"}, -1},
        {{"001", "002", "501", "502"}, {"003", "004", "503", "504"}},         // two rows
    };
    for (const auto& plate : plates) {
        std::vector<TTextLineRecord> lines(plate.now.size());
        std::vector<TTextLineRecord*> texts;
        for (size_t i = 0; i < lines.size(); i++) {
            lines[i].text = "Nr \b" + plate.now[i];
            texts.push_back(&lines[i]);
        }
        AdvanceSerialNumbers(texts, plate.step);
        for (size_t i = 0; i < lines.size(); i++) CHECK(lines[i].text == "Nr \b" + plate.next[i]);
    }
}

TEST_CASE("the start repairs a damaged store and loses no text by it")
{
    MakeStore({"Eins", "Zwei"});
    auto store = ReadTextStore();
    store.header.enlarged = NAN;
    store.header.serialStart = 0;
    store.lines[0].line.height = 0;
    WriteTextStore(store);
    CHECK(CheckTextStoreHeader() == 3);
    CHECK(CheckTextStoreHeader() == 0);
    CHECK(ReadTextLine(1).height + 0 == 10);
    CHECK(ReadTextLine(2).text == "Zwei");
}

TEST_CASE("lines that follow each other by their spacing are a block")
{
    auto first = Line("Eins"), second = Line("Zwei"), third = Line("Drei");
    first.angle = second.angle = third.angle = 90;
    second.height = 5;
    third.lineSpacing = -2;
    const auto place = [](TTextLineRecord& next, const TTextLineRecord& line) {
        const auto at = NextLinePosition(line, next);
        next.x = at.x;
        next.y = at.y;
    };
    place(second, first);
    CHECK(second.x + 0 == doctest::Approx((5 + 0.3 * 5) * 1.5));
    place(third, second);
    CHECK(third.x - second.x == doctest::Approx(12));
    int number = 0;
    for (const auto& line : {Line("allein"), first, second, third}) WriteTextLine(++number, line);
    const auto block = FindTextBlock(3, true);
    CHECK(block.first == 2);
    CHECK(block.last == 4);
    CHECK(FindTextBlock(3, false).first == 3);
}
