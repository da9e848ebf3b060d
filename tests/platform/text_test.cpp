#include "platform/text.h"

#include <doctest/doctest.h>

TEST_CASE("texts keep their umlauts on the way in and out")
{
    CHECK("Höhe 5 °"_t == "H\x94he 5 \xF8");
    CHECK(TextFromUtf8("Größe ÄÖÜäöüß±²") == "Größe ÄÖÜäöüß±²"_t);
    CHECK(TextToUtf8(TextFromUtf8("Größe 30 € – „so“")) == "Größe 30 € – \"so“");
    CHECK(TextToAnsi(TextFromUtf8("Öl 5 € °")) == "\xD6l 5 \x80 \xB0");
    CHECK(TextFromAnsi("\xD6l 5 \x80 \xB0") == TextFromUtf8("Öl 5 € °"));
    CHECK(TextFromUtf8("\xC3") == "?");        // cut in the middle of a character
}

TEST_CASE("a text is cut at its capacity, and a damaged length doesn't read past it")
{
    TText<4> text = "Schild";
    CHECK(text == "Schi");
    text.length = 200;
    CHECK(text.str() == "Schi");
    static_assert(sizeof(text) == 5);
}
