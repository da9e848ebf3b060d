#include <doctest/doctest.h>

#include "platform/system.h"
#include "services/file_handles.h"
#include "services/whole_files.h"

namespace {

std::string Pack(const std::string& kind, std::string_view source)
{
    WriteWholeFile("source.txt", source);
    const auto tool = SystemPath(ProgramFolder) + "../pack_texts";
    RunOutsideProgram({"sh", "-c", "\"$@\" 2> mistakes", "sh", tool, kind, "source.txt", "packed"});
    return ReadWholeFile("mistakes");
}

}  // namespace

TEST_CASE("mistakes in the sources of texts and menus are named with their line")
{
    CHECK(Pack("messages", "# comment\n5\tPlatte\n5\tzweimal\nohne Nummer\n") ==
          "source.txt:3: numbers ascend, and each stands once\nsource.txt:4: a line is a number, a tab and a text\n");
    CHECK(Pack("menus", "page 0: bar\n9902\tD\t-\tDatei\n9903\tD\t-\tDaten\n9904\tQ\t-\tMehr als fünfzehn\n") ==
          "source.txt:3: this page has the hot key already\n"
          "source.txt:4: 17 characters, 15 have room\nsource.txt:4: the hot key isn't in the text\n");
    CHECK_FALSE(FileThere("packed"));

    CHECK(Pack("menus", "page 0: bar\n9902\tD\t2\tDatei\n") == "");
    const auto packed = ReadWholeFile("packed");
    CHECK(packed.size() == 26 * 42);
    CHECK(packed.substr(0, 42) == "Datei                       2      D9902\r\n");
}
