// The pocket calculator that number fields open with Alt+R, and the main window's title.
#pragma once
#include <string>

std::string PocketCalculator();                // the result, empty when it was left without one
void UpdateMainCaption(float version = 8204);  // after whatever changes drawing, plate, tool or relief
