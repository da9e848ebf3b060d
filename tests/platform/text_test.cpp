#include "platform/text.h"

#include <doctest/doctest.h>

#include "platform/character_set.h"

TEST_CASE("texts keep their umlauts on the way in and out")
{
    CHECK("Höhe 5 °"_t == "H\x94he 5 \xF8");
    CHECK(TextFromUtf8("Größe ÄÖÜäöüß±²") == "Größe ÄÖÜäöüß±²"_t);
    CHECK(TextToUtf8(TextFromUtf8("Größe 30 € – „so“")) == "Größe 30 € – „so“");
    CHECK(TextToAnsi(TextFromUtf8("Öl 5 € °")) == "\xD6l 5 \x80 \xB0");
    CHECK(TextFromAnsi("\xD6l 5 \x80 \xB0") == TextFromUtf8("Öl 5 € °"));
    CHECK(TextFromUtf8("\xC3") == "?");        // cut in the middle of a character
}

TEST_CASE("every character of Windows-1252 has a code of its own")
{
    std::string ansi;
    for (int code = 32; code < 256; code++) ansi += char(code);
    CHECK(TextToAnsi(TextFromAnsi(ansi)) == ansi);
    CHECK(TextFromUtf8(Utf8OfFile(ansi)) == TextFromAnsi(ansi));
    CHECK(TextToUtf8(TextFromUtf8("Peña Søren Suárez João Šťastný Žižek ™ ”")) == "Peña Søren Suárez João Š?astný Žižek ™ ”");
    CHECK(TextFromUtf8("áß") == "\xDF\xE1");
    CHECK(FitsCharacterSet("Peña? €"));
    CHECK_FALSE(FitsCharacterSet("Łukasz"));
}

TEST_CASE("a text file is Windows-1252 unless that would lose something")
{
    const struct { const char *utf8, *file; } cases[] = {{"Tür", "T\xFCr"}, {"Łódź", "Łódź"}, {"CAFÉ’S", "CAFÉ’S"}};
    for (const auto& c : cases) {
        CHECK(FileOfUtf8(c.utf8) == c.file);
        CHECK(Utf8OfFile(c.file) == c.utf8);
    }
    CHECK(Utf8OfFile(std::string_view("\xFF\xFEP\0\x42\x01\t\0", 8)) == "Pł\t");         // "Unicode text" of spreadsheets
    CHECK(Utf8OfFile(std::string_view("\xFE\xFF\0P\x01\x42", 6)) == "Pł");
}

TEST_CASE("a text is cut at its capacity, and a damaged length doesn't read past it")
{
    TText<4> text = "Schild";
    CHECK(text == "Schi");
    text.length = 200;
    CHECK(text.str() == "Schi");
    static_assert(sizeof(text) == 5);
}
