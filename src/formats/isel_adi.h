// Flat vectors for isel machines: each line is a command and two whole numbers, in hundredths of a millimetre.
#pragma once
#include <string>
#include <string_view>

#include "services/vector_records.h"

std::string WriteIselAdi(const TVectorArray& records);

void ExportIselAdi(std::string_view file);
