#include "reliefmachining/exchange/stl_reader.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <charconv>
#include <cmath>

#include "platform/text.h"
#include "services/byte_reader.h"
#include "services/logged_files.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "ui/widgets/fields.h"

namespace {

using TFacet = std::array<TVectorRecord, 3>;
constexpr size_t StepsBetweenLooks = 20000;   // for Esc
constexpr size_t LongestText = 255;
constexpr std::string_view Blanks = " \t\r\n";

// One damaged corner would make the whole solid a dot: such facets are left out.
void AddFacet(TSolid& solid, const TFacet& facet)
{
    constexpr float limit = 1e9f;             // a kilometre, should the file count in micrometres
    const auto isPossible = [](const TVectorRecord& r) { return std::abs(r.x) < limit && std::abs(r.y) < limit && std::abs(r.z) < limit; };
    if (std::ranges::all_of(facet, isPossible)) Append(solid.corners, facet);
}

void SkipBlanks(std::string_view& text) { text.remove_prefix(std::min(text.find_first_not_of(Blanks), text.size())); }

bool BeginsWith(std::string_view text, std::string_view keyword)
{
    return std::ranges::equal(text.substr(0, keyword.size()), keyword, {}, [](char c) { return char(std::toupper(uint8_t(c))); });
}

// Binary files may begin with "solid" too, but their numbers are full of zero bytes.
bool IsText(std::string_view bytes)
{
    constexpr size_t looked = 1000;
    SkipBlanks(bytes);
    return BeginsWith(bytes, "SOLID") && bytes.substr(0, looked).find('\0') == bytes.npos;
}

// From the first that can't be read on, coordinates are 0.
TVectorRecord VertexOf(std::string_view numbers)
{
    float values[3] = {};
    for (float& value : values) {
        numbers.remove_prefix(std::min(numbers.find_first_not_of(" \t,+"), numbers.size()));
        double read = 0;
        const auto [end, error] = std::from_chars(numbers.data(), numbers.data() + numbers.size(), read);
        if (error != std::errc{}) break;
        value = std::abs(read) < 1e38 ? float(read) : NAN;
        numbers.remove_prefix(end - numbers.data());
    }
    return {KindLine, values[0], values[1], values[2]};
}

bool ReadText(std::string_view bytes, TSolid& solid)
{
    TFacet facet;
    size_t corner = facet.size();             // outside of a loop
    for (size_t count = 1; !bytes.empty(); count++) {
        SkipBlanks(bytes);
        const auto line = bytes.substr(0, bytes.find_first_of("\r\n"));
        bytes.remove_prefix(line.size());
        if (BeginsWith(line, "VERTEX") && corner < facet.size()) {
            facet[corner++] = VertexOf(line.substr(6));
            if (corner == facet.size()) AddFacet(solid, facet);
        } else if (BeginsWith(line, "OUTER LOOP")) {
            corner = 0;
        } else if (BeginsWith(line, "ENDLOOP")) {
            corner = facet.size();
        } else if (BeginsWith(line, "SOLID")) {
            solid.text = "STL - ASCII " + TextFromAnsi(line);
        }
        if (count % StepsBetweenLooks == 0 && EscPressed()) return false;
    }
    return true;
}

// Some programs write a wrong count: all whole records are read.
bool ReadBinary(std::string_view bytes, TSolid& solid)
{
    constexpr size_t headerSize = 80, recordSize = 50;
    TByteReader in{bytes};
    const auto header = ReadBytes(in, headerSize);
    const auto claimed = Read<int32_t>(in);
    if (in.failed) return true;
    solid.text = GetProgramText(5821) + " " + std::to_string(claimed) + " Faces " + TextFromAnsi(header.substr(0, header.find('\0')));
    solid.corners.reserve(Remaining(in) / recordSize * 3);
    for (size_t count = 1; Remaining(in) >= recordSize; count++) {
        const auto v = Read<std::array<float, 12>>(in);       // the normal first
        Read<uint16_t>(in);
        AddFacet(solid, {{{KindLine, v[3], v[4], v[5]}, {KindLine, v[6], v[7], v[8]}, {KindLine, v[9], v[10], v[11]}}});
        if (count % StepsBetweenLooks == 0 && EscPressed()) return false;
    }
    return true;
}

}  // namespace

std::optional<TSolid> ReadStlFile(std::string_view name)
{
    ErrorCode = 0;
    const auto bytes = ReadWholeFile(name);
    TSolid solid;
    if (ErrorCode > 0 || !(IsText(bytes) ? ReadText : ReadBinary)(bytes, solid)) return std::nullopt;
    solid.box = BoxOfCorners(solid.corners);
    solid.text = solid.text.substr(0, LongestText);
    return solid;
}

TExtents3D BoxOfCorners(const TVectorArray& corners)
{
    TExtents3D box;
    if (corners.empty()) return box;
    box = {corners[0], corners[0]};
    for (const auto& r : corners) {
        box.min = {KindBoxMin, std::min(+box.min.x, +r.x), std::min(+box.min.y, +r.y), std::min(+box.min.z, +r.z)};
        box.max = {KindBoxMax, std::max(+box.max.x, +r.x), std::max(+box.max.y, +r.y), std::max(+box.max.z, +r.z)};
    }
    return box;
}
