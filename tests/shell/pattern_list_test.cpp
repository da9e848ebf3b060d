#include "shell/pattern_list.h"

#include <doctest/doctest.h>

#include <ostream>

std::ostream& operator<<(std::ostream& out, const TPattern& pattern) { return out << pattern.name << " #" << pattern.size << "; " << pattern.description; }

TEST_CASE("the server's list gives names, sizes and descriptions, and no name that leads elsewhere")
{
    CHECK(ReadPatternList("Rose.SLD #20480; Eine Rose; gro\xDF\r\n\r\nHerz.LG1; ohne Gr\xF6\xDF"
                          "e\nBlatt.SLD\rStern.SLD #x1; ?\r\nMond #1.SLD #-5; !") == std::vector<TPattern>{
        {"Rose.SLD", 20480, "Eine Rose; gro\xE1"},
        {"Herz.LG1", -1, "ohne Gr\x94\xE1" "e"},
        {"Blatt.SLD", -1, ""},
        {"Stern.SLD", -1, "?"},
        {"Mond", -1, "!"},
    });
    for (const char* name : {"..\\Voxa.PAR", "../Voxa.PAR", "C:Voxa.PAR", "sub/Rose.SLD", "sub\\Rose.SLD", "..", ".hidden", "; nur Text"}) {
        CAPTURE(name);
        CHECK(ReadPatternList(std::string(name) + " #1; x").empty());
    }
}
