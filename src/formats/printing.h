// Vector files on paper, true to scale, as pictures, and plot files unchanged to a printer. Paper and pictures are
// drawn by the same functions as the screen. A file of fewer than two records gives nothing and asks nothing.
#pragma once
#include <string_view>

void PrintDrawing();                                       // the collected file SelectionFile, as the user sets it up
void PrintFilePlain(std::string_view file, bool repeat = false);       // at 1:1 from the lower left corner; repeat: on the same printer
void ExportPicture(std::string_view file);                 // asks for the name; the plate as BMP, GIF or JPEG

void SpoolPlotFile(std::string_view file);                 // byte for byte to the plotter's printer queue
bool ChooseRolandPrinter();                                // and keeps its name for that; false: cancelled
