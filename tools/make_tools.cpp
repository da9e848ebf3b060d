#include <fstream>
#include <sstream>

#include "make_data.h"
#include "services/tool_record.h"

int MakeToolLibrary(const char* source, const char* target)
{
    constexpr size_t noteSize = 204;
    std::ifstream in(source);
    std::string bytes(noteSize, '\0');
    uint16_t station = 0;
    for (std::string line; std::getline(in, line);) {
        if (line.empty() || line[0] == '#') continue;
        std::istringstream fields(line);
        float depth, tip, flank, ball, shank, feed, plunge, speed;
        std::string name;
        if (!(fields >> depth >> tip >> flank >> ball >> shank >> feed >> plunge >> speed >> std::ws) || !std::getline(fields, name))
            return Complain("no tool: " + line);
        const TToolRecord tool{.FrText = TextFromUtf8(name), .FEt = depth, .FrS = tip, .FWi = flank, .FrK = ball, .SnR = shank,
                               .VXY = feed, .EVZ = plunge, .Spd = speed, .WSt = ++station};
        bytes.append(reinterpret_cast<const char*>(&tool), sizeof tool);
    }
    if (station == 0) return Complain(std::string("no tools in ") + source);
    return std::ofstream(target, std::ios::binary) << bytes << std::flush ? 0 : Complain(std::string("can't write ") + target);
}
