// All settings at once, for whoever changes them together with other files.
#pragma once
#include <string>
#include <string_view>

constexpr std::string_view ParamFileName = "Voxa.PAR";

std::string AllParams();                          // as they lie in the file
void PutAllParams(std::string_view bytes);        // what AllParams gave
bool MayReplaceParamFile();                       // false: it is there and couldn't be read
