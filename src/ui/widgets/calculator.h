// The pocket calculator that number fields open with Alt+R.
#pragma once
#include <string>

std::string PocketCalculator();                // the result, empty when it was left without one
