#include "formats/pdf/pdf_content.h"
#include "formats/pdf/pdf_window.h"
#include "formats/samples.h"
#include "platform/pdf_filters.h"
#include "platform/pdf_picture.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/screen.h"
#include "ui/main_window.h"

namespace {

TPdfPage Read(const TSamplePage& page, const std::string& form = "")
{
    return ReadPdfPage(TPdfFile(PdfOf({{InMillimetres + page.content, page.entries}}, form)), 1, 2);
}

}  // namespace

TEST_CASE("PDF: the paths that a page paints")
{
    std::string deep;
    for (int i = 0; i < 40; i++) deep = "q 1 0 0 1 1 0 cm " + deep + " Q";
    const struct { TSamplePage page; const char* records; const char* form = ""; } cases[] = {
        {{"1 2 m +3 2.5 l S"}, "11(1 2) 10(3 2.5)"},
        {{"0 0 m 4 0 l 4 4 l B 5 5 m 6 5 l B"}, "11(0 0) 10(4 0) 10(4 4) 10(0 0) 11(5 5) 10(6 5)"},
        {{"0 0 m 4 0 l 4 4 l 5 5 m 6 5 l 6 6 l f*"}, "11(0 0) 10(4 0) 10(4 4) 10(0 0) 11(5 5) 10(6 5) 10(6 6) 10(5 5)"},
        {{"9 9 m 8 8 l S 1 1 2 3 re f"}, "11(9 9) 10(8 8) 11(1 1) 10(3 1) 10(3 4) 10(1 4) 10(1 1)"},
        {{"0 0 5 5 re 6 6 m 7 7 l W n 1 1 m 2 2 l S"}, "11(1 1) 10(2 2)"},
        {{"q 0 1 -1 0 10 0 cm 1 0 m 2 0 l S Q " + deep + " Q Q 1 0 m 2 0 l S"}, "11(10 1) 10(10 2) 11(1 0) 10(2 0)"},
        {{"q 1 0 0 1 5 0 cm /F Do /Missing Do 0 0 m 1 1 l S"}, "11(7 2) 10(9 4) 11(5 0) 10(6 1)", "Q Q 1 1 m 2 2 l S q 9 0 0 9 0 0 cm"},
        {{"BI /W 9 /H 1 /BPC 8 /CS /G ID 5 5 l S (\nEI 0 0 m 1 0 l S"}, "11(0 0) 10(1 0)"},
        {{"0 0 m 10 0 l S", "/Rotate 90"}, "11(0 100) 10(0 90)"},
        {{"0 0 m 10 0 l S", "/UserUnit 10"}, "11(0 0) 10(100 0)"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.page.content);
        CHECK(Text(Read(c.page, c.form).imported.records) == c.records);
    }
    CHECK(Course(Read({"1 2 m 3 2.5 l 0 8 8 8 8 0 c S"}).imported.records) == "1 2, 1 0 to 8 6.4, 8 0");
}

TEST_CASE("PDF: what is damaged or endless is refused")
{
    CHECK(TPdfFile("%PDF-1.4\nnothing").PageCount() == 0);
    CHECK(Read({"0 0 m 1 l S"}).imported.problem == GetProgramText(MessageUnreadable));
    CHECK(Read({"/F Do"}, "0 0 m 1 1 l S /F Do /F Do").imported.problem == GetProgramText(MessageUnreadable));
}

TEST_CASE("PDF: packed streams are read, but none that unpacks without end")
{
    const TSamplePage pages[] = {             // each "72 72 m 72 144 l S"
        {"789c63303752002226b377e2bfdf09329a30bcf1d9620c003c1f069e>", "", "/Filter[/ASCIIHexDecode/FlateDecode]/DecodeParms[null<</Predictor 12/Columns 6>>]"},
        {"800dc642081080db04818c46834101b040538080>", "", "/Filter[/ASCIIHexDecode/LZWDecode]"},
    };
    for (const auto& page : pages) CHECK(Text(ReadPdfPage(TPdfFile(PdfOf({page})), 1, 2).imported.records) == "11(25.4 25.4) 10(25.4 50.8)");

    const TPdfFile gigabytes("%PDF-1.5\n1 0 obj\n<</Type/XRef/Size 2/W[1 1 1]/Filter[/RL/RL/RL/RL/RL]/Length 2>>\nstream\n\x81\x81\nendstream\nendobj\n"
                            "startxref\n9\n%%EOF\n");
    CHECK(gigabytes.PageCount() == 0);
    CHECK(PdfUnpackedTooMuch());
}

TEST_CASE("PDF: texts and pictures stay behind, and the user is told")
{
    const std::string text = "BT (Hi) Tj ET ", picture = "BI /W 1 /H 1 /BPC 8 /CS /G ID 5 EI ";
    const struct { std::string content; const char* remark; } cases[] = {
        {"", ""}, {"q 0 0 9 9 re W n /Blend sh Q ", "Pictures are not imported!"},
        {text, "Texts are not imported!"}, {picture, "Pictures are not imported!"}, {text + picture, "Texts and pictures are not imported!"},
    };
    for (const auto& c : cases) CHECK(Read({c.content + "0 0 m 1 1 l S"}).imported.remark == c.remark);
    auto withPicture = PdfOf({{"/F Do 0 0 m 1 1 l S"}}, "5");
    withPicture.replace(withPicture.find("/Form/BBox"), 10, "/Image/Box");
    CHECK(ReadPdfPage(TPdfFile(withPicture), 1, 2).imported.remark == "Pictures are not imported!");
}

TEST_CASE("PDF: the log tells the file, the page and that its texts stay behind")
{
    const TPdfFile file(PdfOf({{InMillimetres + "BT (Hi) Tj ET 10 10 20 5 re S"}}));
    CHECK(Joined(PdfLogText(file, ReadPdfPage(file, 1, 10), 10)) ==
          "pdf version: PDF-1.4|pdf width: 100.000mm|pdf height: 50.000mm|Author: Jörg|Texts are not imported!|"
          "Number of vectors: 5|Spline resolution: 10|data width: 20.000mm|data height: 5.000mm"_t);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "PDF: the picture of a page fits its room")
{
    const auto picture = PdfPagePicture(PdfOf({{""}, {InMillimetres + "1 0 0 rg 0 0 50 25 re f"}}), 2, 200, 200);
    REQUIRE(picture.Width() == 200);
    CHECK(picture.Height() == 100);
    CHECK(picture.PixelAt(20, 90) == 0xFF0000);
    CHECK(picture.PixelAt(20, 10) == 0xFFFFFF);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "PDF: the page that the window shows last comes into the drawing")
{
    WriteWholeFile("Signs.PDF", PdfOf({{InMillimetres + "0 0 m 1 1 l S"}, {InMillimetres + "0 0 m 2 2 l S"}, {InMillimetres + "0 0 m 3 3 l S"}}));
    PutParam(ImportFolderBlock, TText<255>(DataFolder));
    Script::PressKeys("Signs.PDF\r");
    for (const char* button : {">", ">", "<", "Import"}) Script::PressButton(button);
    RunPdfImportWindow();
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == "11(0 0) 10(2 2)");

    Script::PressKeys("Signs.PDF\r\x1B");
    RunPdfImportWindow();
    CHECK(ReadVectorFile("Layer0.TMP").size() == 2);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "PDF: Esc stops a long page, and what came before it can be taken")
{
    std::string lines = "0 0 m 1 1 l S ";
    for (int i = 0; i < 5000; i++) lines += "3 3 m 4 4 l S ";
    WriteWholeFile("Long.PDF", PdfOf({{InMillimetres + "0 0 m 9 9 l S"}, {InMillimetres + lines}}));
    PutParam(ImportFolderBlock, TText<255>(DataFolder));
    Script::PressKeys("Long.PDF\r");
    Script::Call([] { PushKey('\x1B'); });
    for (const char* button : {">", "Ja", "Import", "OK"}) Script::PressButton(button);
    RunPdfImportWindow();
    CHECK(Script::Done());
    const auto records = ReadVectorFile("Layer0.TMP");
    CHECK(records.size() < 10002);
    CHECK(Text(records).starts_with("11(0 0) 10(1 1) 11(3 3)"));
}
