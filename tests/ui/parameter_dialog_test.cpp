#include "ui/widgets/parameter_dialog.h"

#include <doctest/doctest.h>

#include "screen.h"

namespace {

#pragma pack(push, 1)
struct THatch {                                // as settings are stored: fields lie at odd addresses
    uint8_t Options = 1;
    float Distance = 1.23456f;
    int16_t Pattern = 2;
    char Crossed = 'N';
    int32_t Lines = 10;
    TText<8> Name = "abc";
};
#pragma pack(pop)

bool IsUnchanged(const THatch& settings)
{
    const THatch before;
    return std::memcmp(&settings, &before, sizeof before) == 0;
}

TParamDialogResult EditHatch(THatch& settings, const TParamDialogOptions& options = {})
{
    using T = THatch;
    return EditSettings(settings, "Schraffur", {
        {"Abstand [mm]:", &T::Distance, Row::Number(0.1f, 100)},
        {"Muster:", &T::Pattern, Row::Choice({"Linien", "Kreuz", "Punkte"})},
        {"Gekreuzt:", &T::Crossed},
        {"Linien:", &T::Lines, Row::Whole(1, 50)},
        {"Name:", &T::Name, Row::Text(8)},
    }, options);
}

struct TAnswers { TParamDialogResult result; THatch settings; };

TAnswers AnswersTo(std::string_view keys)
{
    StartScreen();
    Script::PressKeys(keys);
    TAnswers answers;
    answers.result = EditHatch(answers.settings);
    CHECK(Script::Done());
    CHECK(GroundIsWhole());
    return answers;
}

}  // namespace

TEST_CASE("a dialog fills in the settings, line by line")
{
    const auto [result, settings] = AnswersTo("2,5\r\rj\r7\rde\r");
    CHECK(result.Code == LeaveNext);
    CHECK(result.Item == 6);
    CHECK(result.Changed);
    CHECK(float(settings.Distance) == 2.5f);
    CHECK(int(settings.Pattern) == 2);
    CHECK(settings.Crossed == 'J');
    CHECK(int(settings.Lines) == 7);
    CHECK(settings.Name == "de");
    CHECK(settings.Options == 1);
}

TEST_CASE("passing through a dialog changes nothing, not even digits that don't show")
{
    const auto [result, settings] = AnswersTo("\r\r\r\r\r");
    CHECK(result);
    CHECK_FALSE(result.Changed);
    CHECK(IsUnchanged(settings));
}

TEST_CASE("lines follow a tool that was changed in the library, also under its old number")
{
    struct T { int tool = 3; float width = 8; } settings;
    float widest = 10;
    auto tool = Row::Tool();
    tool.Item.Pick = [&](int number) { return widest = 5, number; };
    StartScreen();
    Script::PressKey(Key::F4);
    Script::PressKey(Key::F1);
    CHECK(EditLinkedSettings<T>(settings, "Absatz", [&](T& now) -> std::vector<TSettingsRow<T>> {
        now.width = std::min(now.width, widest);
        return {{"Werkzeug:", &T::tool, tool}, {"Breite:", &T::width, Row::Number(0, 10)}};
    }));
    CHECK(settings.width == 5);
}

TEST_CASE("the note below the lines tells of them as they stand, while the settings wait for the end")
{
    struct T { float width = 2; int count = 3; } settings;
    std::string told;
    const auto noteOf = [&](const T& now) {
        CHECK(settings.width == 2);
        return told = std::to_string(now.count * int(now.width));
    };
    StartScreen();
    Script::PressKeys("5\r4\r");
    CHECK(EditSettings(settings, "Absatz", {{"Breite:", &T::width, Row::Number(0, 10)}, {"Anzahl:", &T::count, Row::Whole(1, 9)}}, {}, noteOf));
    CHECK(told == "20");
    CHECK(settings.width == 5);
}

TEST_CASE("a cancelled dialog leaves the settings as they were")
{
    const auto [result, settings] = AnswersTo("50\r\rj\r\x1B");
    CHECK_FALSE(result);
    CHECK(IsUnchanged(settings));
}

TEST_CASE("Esc closes an open list, and what was entered stays")
{
    const auto [result, settings] = AnswersTo("50\r\x1B\r\r\r\r");
    CHECK(result);
    CHECK(float(settings.Distance) == 50);
    CHECK(int(settings.Pattern) == int(THatch().Pattern));
}

TEST_CASE("after the help the next digit still replaces the number")
{
    StartScreen();
    Script::PressKey(Key::F9);
    Script::PressKeys("9");
    Script::PressKey(Key::F1);
    THatch settings;
    CHECK(EditHatch(settings));
    CHECK(float(settings.Distance) == 9);
}

TEST_CASE("a number outside its limits is asked again")
{
    const auto [result, settings] = AnswersTo("500\r20\r\r\r3.6\r\r");
    CHECK(float(settings.Distance) == 20);
    CHECK(int(settings.Lines) == 4);           // whole lines only
}

TEST_CASE("the mouse goes to a line, switches yes and no, picks from a list and accepts")
{
    StartScreen();
    THatch settings;
    const auto click = [](int line) { Script::Click(590, (20 + line) * 16 + 8); };
    Script::MoveMouse(500, 300);               // a dialog takes no click that began before it
    click(3);
    click(3);                                  // the line is current now: yes
    click(2);                                  // opens the list below it
    click(5);                                  // its third entry
    Script::PressKeys("\r");
    Script::PressKey(Key::F1);
    const auto result = EditHatch(settings);
    CHECK(result.Code == LeaveAccept);
    CHECK(settings.Crossed == 'J');
    CHECK(int(settings.Pattern) == 3);
}

TEST_CASE("twenty lines fit, and one that asks whether to go on ends the dialog with a yes")
{
    StartScreen();
    std::vector<TParamDialogItem> items(20, {.Caption = "Breite (mm):"});
    items[19].Kind = 'D';
    items[19].Value = 1;
    Script::PressKeys(std::string(19, '\r') + "\t");
    const auto result = RunParamDialog("Zwanzig", items);
    CHECK(result.Item == 20);
}
