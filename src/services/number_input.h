// What people type into number fields, and numbers in text files.
#pragma once
#include <string>
#include <string_view>

template <class T>
struct TNumberRead {
    T value = 0;
    int error = 0;                                           // 0, or the place of the first character that doesn't belong, from 1
};

TNumberRead<int> TextToInt(std::string_view text);
TNumberRead<double> TextToReal(std::string_view text);       // always with a decimal point

extern float ArcInputDiameter;                               // millimetres, for the W below; set from the DIN/ISO settings

// A short sum worked off from left to right: "2*3+4" is 10, "W90" the length of 90 degrees on the cylinder
// of ArcInputDiameter. Error 255: there was no number at all.
TNumberRead<float> EvaluateNumberInput(std::string_view text);

std::string CopyString(std::string_view text, int index, int count);   // from 1; what lies outside the text is left out
