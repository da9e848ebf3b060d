// Packed relief files (.HRP): the cells of a relief as runs and small differences, a row at a time. Both functions
// write beside the target and replace it when all of it is there; what fails is in ErrorCode.
#pragma once
#include <string_view>

bool WritePackedRelief(std::string_view reliefFile, std::string_view packedFile);
bool ReadHrpRelief(std::string_view packedFile, std::string_view reliefFile);      // a damaged file is filled up, and the user told
