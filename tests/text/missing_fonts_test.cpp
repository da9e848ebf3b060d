#include "text/missing_fonts.h"

#include "fonts/hze_font.h"
#include "program/user.h"
#include "services/file_handles.h"
#include "services/vector_arrays.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
#include "text/text_layout.h"
#include "ui/widgets/status_line.h"

TEST_CASE_FIXTURE(TProgramUser, "a text whose font is gone is neither lost nor left out in silence")
{
    for (const bool empty : {false, true}) {
        CAPTURE(empty);
        if (empty) {
            ResetFontHeader();
            SaveFont("Gone.HZE");
        }
        const TTextLineRecord line{.font = "Gone.HZE", .lineWidth = 40, .text = "Anna"}, blank{.font = "Gone.HZE", .text = " "};
        WriteTextLine(1, blank);
        CHECK(ConvertTextStoreToVectors(-1));             // nothing is missing there
        WriteTextLine(1, line);
        const auto shown = VectorArrayExtents(LettersOrFrame({}, line, LayoutTextLine({}, ReadTextStore().lines[0].line)));
        CHECK(shown.max.x - shown.min.x == 40);
        Script::PressButton("OK");
        Script::PressButton("OK");
        CHECK_FALSE(ConvertTextStoreToVectors(-1));
        CHECK(DrawingTexts.vectors(-1).empty());
        CHECK(ErrorCode == ErrorAborted);
        CHECK(Script::Done());
        CHECK(ReadTextLine(1).text == "Anna");
        ErrorCode = 0;
    }
}

TEST_CASE_FIXTURE(TProgramUser, "a new text doesn't begin in a font that is gone")
{
    PutParam(TextDefaultsBlock, TTextLineRecord{.font = "Gone.HZE"});
    choose(CommandTextEditor);
    Script::PressKeys("Anna\x1B");
    choose(BackToDrawing);
    run();
    CHECK(FontFileName(ReadTextLine(1).font.str()) == DefaultFontFile);
}

TEST_CASE_FIXTURE(TProgramUser, "the next start asks for another font, and Enter takes the usual one")
{
    WriteTextLine(1, {.font = "Gone.HZE", .text = "Anna"});
    Script::Call([] { CHECK(StatusLineMode != 0); });     // there it says why
    Script::PressKeys("\r");
    run();
    CHECK(FontFileName(ReadTextLine(1).font.str()) == DefaultFontFile);
}
