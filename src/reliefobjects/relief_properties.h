// The values of a relief object in its property line. A kind lists them once, in their order; the same list reads and writes:
//     line.File(profile);
//     line.Byte(combineMode, ByteOr4);
//     line.Number(baseHeight);
// Lines come with drawings from anywhere, so whatever a kind divides or counts by, it holds within its limits right there.
#pragma once
#include <string>
#include <string_view>
#include <vector>

struct TByteForm {
    int highest = 255;
    int outside = 0;                          // for a number beyond 0 to highest
    int missing = 0;                          // when the line has ended
};
constexpr TByteForm ByteOr4{.highest = 254, .outside = 4}, AnyByteOr4{.outside = 4};

class TPropertyValues {
public:
    TPropertyValues() = default;                                               // writes
    explicit TPropertyValues(std::string_view values) : reading(true), rest(values) {}

    void Number(float& value, float missing = 0);                              // three decimals at most
    void Whole(int& value, int missing = 0);                                   // of 16 bits, else 0
    void Byte(int& value, const TByteForm& form = {});
    void Letter(char& letter);                                                 // stays as it is when the line has ended
    void Text(std::string& text, std::string_view none = "");                  // none: what stands for an empty text in the line
    void File(std::string& name, std::string_view none = "");                  // written without the project folder

    bool Reading() const { return reading; }
    bool AtEnd() const { return rest.find_first_not_of(' ') == std::string_view::npos; }      // of what is read
    const std::string& Written() const { return written; }
    const std::vector<std::string*>& Files() const { return files; }           // the names that went by, unless they are empty

private:
    void Put(std::string_view value);

    bool reading = false;
    std::string_view rest;
    std::string written;
    std::vector<std::string*> files;
};

// What follows the code. A line that is the code alone has defaults, which aren't always the values of a new object.
std::string_view ValuesOfLine(std::string_view line, std::string_view code);
