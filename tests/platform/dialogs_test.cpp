#include "platform/dialogs.h"

#include <doctest/doctest.h>

#include "platform/clipboard.h"
#include "platform/files.h"
#include "platform/form.h"
#include "platform/script.h"

namespace {

void MakeFile(std::string_view name, std::string_view text)
{
    TDiskFile file;
    REQUIRE(OpenFile(file, name, TFileAccess::Create) == StatusDone);
    REQUIRE(WriteFile(file, text) == StatusDone);
}

}  // namespace

TEST_CASE("a message box gives the answer that was pressed")
{
    Script::Start();
    Script::PressButton("Ja");
    Script::PressKeys("\x1B");
    CHECK(ShowMessageBox("Voxa", "Größe \x84ndern?", TBoxIcon::Question, TBoxButtons::YesNo) == TBoxAnswer::Yes);
    CHECK(ShowMessageBox("Voxa", "Speichern?", TBoxIcon::Question, TBoxButtons::YesNoCancel) == TBoxAnswer::Cancel);
}

TEST_CASE("a form knows its controls by number")
{
    Script::Start();
    TForm form(320, 200, "Notiz");
    const int edit = form.Edit({10, 10, 200, 34}, "alt");
    const int check = form.Check({10, 40, 200, 60}, "Rahmen");
    const int choice = form.Choice({10, 70, 200, 94}, {"A", "B", "C"}, 1);
    form.Button({220, 10, 300, 36}, "OK", [&] { form.Close(7); });
    Script::Call([&] { form.SelectText(edit, {0, 3}); });
    Script::PressKeys("Tiefe \x84");
    Script::Click(20, 50);
    Script::PressButton("OK");
    CHECK(form.Run() == 7);
    CHECK(form.Text(edit) == "Tiefe \x84");
    CHECK(form.Checked(check));
    CHECK(form.Selected(choice) == 1);
}

TEST_CASE("a menu's shortcut works in the memo, and an unwilling form stays open")
{
    Script::Start();
    TForm form(400, 300, "Text");
    const int memo = form.Memo({0, 0, 400, 300}, "eins\nzwei");
    const int menu = form.Menu("&Datei");
    int saved = 0, asked = 0;
    form.MenuItem(menu, "&Speichern", "Ctrl+S", [&] { saved++; });
    form.OnClose([&] { return ++asked == 2; });
    form.Focus(memo);
    Script::PressKeys("x");
    Script::Call([&] { CHECK(form.Modified(memo)); });
    Script::Call([&] { form.SelectText(memo, {6, 4}); form.ReplaceSelection(memo, "drei"); });
    Script::Call([&] { form.Do(memo, TEditCommand::SelectAll); form.Do(memo, TEditCommand::Copy); });
    Script::PressKey(Key::F5);
    Script::Call([&] { form.Close(1); });
    Script::Call([&] { form.Close(2); });
    CHECK(form.Run() == 2);
    CHECK(form.Text(memo) == "xeins\ndrei");
    CHECK(ClipboardText() == "xeins\ndrei");
}

TEST_CASE("the file dialog shows what the selected file holds and completes names")
{
    Script::Start();
    MakeFile("Schild.SLD", "ein Schild");
    MakeFile("Plan.sld", "ein Plan");
    std::string previewed;
    TFileDialogRequest request{.title = "Zeichnung", .file = ExpandPath(""), .filters = {{"SLD", "*.sld"}, {"LG1", "*.lg1"}}};
    request.panel = TFileDialogPanel{.noteCaption = "Notiz", .noteOf = [](const std::string& file) { return "Datei " + file; }, .previewCaption = "Vorschau",
                                    .previewOn = true, .previewPossible = true,
                                        .preview = [&](TCanvas& canvas, const std::string& file) { previewed = file; canvas.Fill({0, 0, 50, 50}, 0xFF0000); },
                                    .buttons = {{"Projekt"}, {"Bibliothek", false}}, .pressed = [](int, std::string&, const std::string&) { return true; }};

    SUBCASE("opening")
    {
        Script::PressKeys("Plan.sld");
        Script::TakePicture("seen.png");
        Script::PressKeys("\r");
        CHECK(ChooseFile(request) == ExpandPath("Plan.sld"));
        CHECK(previewed == ExpandPath("Plan.sld"));
    }
    SUBCASE("opening a name without extension, which may be any that is shown")
    {
        request.filters = {{"SLD, LG1", "*.lg1;*.sld"}};
        Script::PressKeys("Schild\r");
        CHECK(ChooseFile(request) == ExpandPath("Schild.SLD"));
    }
    SUBCASE("opening a name that isn't there, where any kind will do")
    {
        request.filters.clear();
        Script::PressKeys("nirgends\r");
        Script::PressKeys("\r");               // the box that tells it
        Script::PressKeys("\x1B");
        CHECK_FALSE(ChooseFile(request));
    }
    SUBCASE("saving a name without extension")
    {
        request.save = true;
        Script::PressKeys("neu\r");
        CHECK(ChooseFile(request) == ExpandPath("neu.sld"));
    }
    SUBCASE("a button of the panel")
    {
        Script::PressButton("Projekt");
        CHECK_FALSE(ChooseFile(request));
        CHECK(request.closedBy == 0);
    }
}
