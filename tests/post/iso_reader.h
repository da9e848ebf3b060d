// Reads plain ISO programs the way a machine does and lists their moves. Knows G0 to G3 with X, Y, Z, I and J in
// millimetres; other words pass by. Written without a look at the writer.
#pragma once
#include <cmath>
#include <cstdlib>
#include <string>
#include <string_view>
#include <vector>

struct TPoint { double x = 0, y = 0, z = 0; };

struct TMove {
    int motion = 0;                            // 0 rapid, 1 line, 2 clockwise, 3 counter-clockwise
    TPoint from, to, centre;
};

class TIsoReader {
public:
    bool centreIsAbsolute = false;
    double zUp = 1;                           // -1: the machine counts Z downwards
    std::vector<TMove> path;

    void Read(std::string_view program)
    {
        while (!program.empty()) {
            const auto end = std::min(program.find('\n'), program.size() - 1);
            ReadBlock(program.substr(0, end));
            program.remove_prefix(end + 1);
        }
    }

private:
    static constexpr double TopOfMachine = 1000;
    TPoint at{0, 0, TopOfMachine};
    int motion = 0;

    void ReadBlock(std::string_view block)
    {
        TPoint to = at, centre = centreIsAbsolute ? TPoint{} : at;
        bool moves = false, machinePosition = false, data = false;
        for (size_t i = 0; i < block.size();) {
            const char letter = block[i++];
            if (letter == '(') i = std::min(block.find(')', i), block.size() - 1) + 1;
            if (letter == ';' || letter == '/') break;
            if (letter < 'A' || letter > 'Z') continue;
            const std::string rest(block.substr(i));
            char* end = nullptr;
            const double value = std::strtod(rest.c_str(), &end);
            if (end == rest.c_str()) continue;
            i += size_t(end - rest.c_str());
            switch (letter) {
            case 'G':
                if (value <= 3 && value == std::floor(value)) motion = int(value);
                machinePosition |= value == 28 || value == 30 || value == 53 || value == 76;
                data |= value == 92 || value == 98 || value == 193;
                break;
            case 'X': to.x = value, moves = true; break;
            case 'Y': to.y = value, moves = true; break;
            case 'Z': to.z = zUp * value, moves = true; break;
            case 'I': centre.x = centreIsAbsolute ? value : at.x + value, moves = true; break;
            case 'J': centre.y = centreIsAbsolute ? value : at.y + value, moves = true; break;
            }
        }
        if (machinePosition) {
            at.z = TopOfMachine;
        } else if (moves && !data) {
            path.push_back({motion, at, to, centre});
            at = to;
        }
    }
};
