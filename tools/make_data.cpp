// Makes files of the program folder that take the program's own parts to make:
//   make_data strokes FILE.txt TITLE FILE.HZE               a vector font of a text like data/engraving_font.txt
//   make_data installed FAMILY plain|bold TITLE FILE.HZE    a vector font of an installed one
//   make_data manual de.txt help.txt icons.txt TITLE FILE.htm    the manual's chapters and the help as a page for the browser
//   make_data tools FILE.txt FILE.WZB                       a tool library of a text like data/start_tools.txt
//   make_data sound "523 784" FILE.wav                      tones of these pitches, in hertz
#include "make_data.h"

#include <cstdio>

int Complain(const std::string& what)
{
    std::fprintf(stderr, "make_data: %s\n", what.c_str());
    return 1;
}

int main(int count, char** arguments)
{
    const std::string_view kind = count > 1 ? arguments[1] : "";
    if (kind == "strokes" && count == 5) return MakeStrokeFont(arguments[2], arguments[3], arguments[4]);
    if (kind == "installed" && count == 6) return MakeInstalledFont(arguments[2], arguments[3] == std::string_view("bold"), arguments[4], arguments[5]);
    if (kind == "manual" && count == 7) return MakeManual(arguments[2], arguments[3], arguments[4], arguments[5], arguments[6]);
    if (kind == "tools" && count == 4) return MakeToolLibrary(arguments[2], arguments[3]);
    if (kind == "sound" && count == 4) return MakeSound(arguments[2], arguments[3]);
    return Complain("strokes, installed, manual, tools or sound, with their files");
}
