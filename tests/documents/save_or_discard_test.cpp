#include <doctest/doctest.h>

#include "documents/save_or_discard.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "shell/edit_menu.h"
#include "store/layer_files.h"
#include "store/selection.h"
#include "support/main_screen.h"
#include "support/menus.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/status_message.h"

namespace {

const TVectorArray Square{{KindContour, 10, 10, 0}, {KindPoint, 50, 10, 0}, {KindPoint, 50, 50, 0}, {KindPoint, 10, 50, 0}, {KindPoint, 10, 10, 0}};

struct TScreenWithSquare : TMainScreen {
    TScreenWithSquare()
    {
        LoadColorScheme();
        REQUIRE(WriteVectorFile("Layer0.TMP", Square));
        CountAllLayers();
    }
};
bool SquareIsThere() { return ReadVectorFile("Layer0.TMP").size() == Square.size(); }

}  // namespace

TEST_CASE("work is discarded only after a clear answer")
{
    const TScreenWithSquare screen;
    SUBCASE("the question at the exit")
    {
        Script::PressKeys("\x1B");                             // that is no answer
        CHECK(QuerySaveOrDiscard(DiscardAtExit, QueryShortForm) == QueryCancelled);
        CHECK(SquareIsThere());
        Script::PressButton("Nein");
        CHECK(QuerySaveOrDiscard(DiscardAtExit, QueryShortForm) == QueryDiscarded);
        CHECK_FALSE(SquareIsThere());
    }
    SUBCASE("saving, but no file chosen")
    {
        Script::PressButton("Ja");
        Script::PressButton("Abbruch");
        CHECK(QuerySaveOrDiscard(DiscardAtExit, QueryShortForm) == QuerySaved);
        CHECK(SquareIsThere());
    }
    SUBCASE("nothing to lose")
    {
        CreateEmptyFile("Layer0.TMP");
        ShowLeftMessages();
        CHECK(QuerySaveOrDiscard(DiscardByChoice, QueryOpensPlate) == QueryDiscarded);
        CHECK(ShowLeftMessages());                             // why nothing happened
    }
    CHECK(Script::Done());
}

TEST_CASE("numbered texts fill their field or come without blanks")
{
    CHECK(GetProgramText(100) == "Ja");
    CHECK(GetProgramText(100, 5) == "Ja   ");
    CHECK(GetProgramText(9999, 3) == "   ");                   // the file has no such line
    CHECK(GetProgramText(14) == "Höhe"_t);
    CHECK(UpperCaseGerman("Größe äé"_t) == "GR\x99\xE1\x45 \x8E\xE9");
}

TEST_CASE("the menu of a right click groups, cuts and pastes the selection")
{
    const TScreenWithSquare screen;
    const auto choose = [](int entry) {
        Script::Call([=] { MouseX = MouseY = 0; });
        ChooseEntry(entry);
        return RunEditPopupMenu();
    };
    CursorX = 400;
    CursorY = 300;
    choose(1);                                                 // everything on the layer
    CHECK(SelectionActive);
    CHECK(SelectionGroupState("VekAR1.TMP") == NoGroup);
    choose(8);
    CHECK_FALSE(SelectionActive);
    choose(10);
    CHECK(VectorRecordCount("VekAR1.TMP") == int(Square.size()));
}
