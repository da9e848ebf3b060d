#include "text/line_edits.h"

#include <doctest/doctest.h>

#include "support/main_screen.h"
#include "text/text_blocks.h"

using doctest::Approx;

namespace {

void StoreBlock(std::initializer_list<std::string_view> texts)        // 15 apart
{
    TTextStore store;
    TTextLineRecord line;
    for (const auto text : texts) {
        line.text = text;
        store.lines.push_back({line, {}});
        line.y -= 15;
    }
    WriteTextStore(store);
}

std::string Shown()                           // each text with its height on the plate
{
    std::string shown;
    for (const auto& [line, frame] : ReadTextStore().lines) shown += line.text.str() + "@" + std::to_string(int(line.y)) + " ";
    return shown;
}

}  // namespace

TEST_CASE("lines are split and joined, and their block closes up")
{
    enum TEdit { Split, WithPrevious, WithNext, Add, Delete };
    const struct { TEdit edit; int line, character; bool blockMode; const char* texts; int newLine, newCharacter; } cases[] = {
        {Split, 1, 2, true, "ab@0 c@-15 de@-30 fg@-45 ", 2, 0},
        {Split, 3, 2, true, "abc@0 de@-15 fg@-30 @-45 ", 4, 0},
        {WithPrevious, 1, 0, true, "abc@0 de@-15 fg@-30 ", 0, 0},
        {WithPrevious, 2, 0, true, "abcde@0 fg@-15 ", 1, 3},
        {WithPrevious, 2, 0, false, "abc@0 de@-15 fg@-30 ", 0, 0},    // a line alone is only taken out when it is empty
        {WithNext, 2, 0, true, "abc@0 defg@-15 ", 2, 2},
        {WithNext, 3, 0, true, "abc@0 de@-15 fg@-30 ", 0, 0},
        {Add, 3, 0, true, "abc@0 de@-15 fg@-30 @-45 ", 4, 0},
        {Delete, 2, 0, true, "abc@0 fg@-30 ", 1, 0},
    };
    for (const auto& c : cases) {
        CAPTURE(c.texts);
        CAPTURE(int(c.edit));
        StoreBlock({"abc", "de", "fg"});
        TextBlockMode = c.blockMode;
        const auto place = c.edit == Split ? SplitTextLine({c.line, c.character})
            : c.edit == WithPrevious ? JoinWithPreviousTextLine(c.line)
            : c.edit == WithNext ? JoinWithNextTextLine(c.line)
            : c.edit == Add ? AddTextLine(c.line) : DeleteTextLine(c.line);
        CHECK(Shown() == c.texts);
        CHECK(place.line == c.newLine);
        CHECK(place.character == c.newCharacter);
    }
}

TEST_CASE("an empty line goes with Backspace in either mode")
{
    for (const bool blockMode : {true, false}) {
        StoreBlock({"abc", "", "fg"});
        TextBlockMode = blockMode;
        CHECK(JoinWithPreviousTextLine(2).character == 3);
        CHECK(Shown() == "abc@0 fg@-15 ");
    }
}

TEST_CASE("nothing gets lost where texts don't fit into one line, or no line is left")
{
    const std::string lengthy(60, 'x');
    StoreBlock({"a", lengthy, lengthy});
    TextBlockMode = true;
    CHECK(JoinWithPreviousTextLine(3).line == 0);
    CHECK(JoinWithNextTextLine(2).line == 0);
    CHECK(ReadTextStore().lines.size() == 3);

    const TMainScreen screen;
    TTextStore full;
    full.lines.resize(MaxTextLines);
    WriteTextStore(full);
    Script::PressButton("OK");
    CHECK(SplitTextLine({1, 0}).line == 0);
    CHECK(Script::Done());
    CHECK(ReadTextStore().lines.size() == MaxTextLines);
}
