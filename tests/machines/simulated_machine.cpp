#include "machines/simulated_machine.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <poll.h>
#include <termios.h>
#include <unistd.h>
#include <utility>

#include "services/system.h"

namespace {

std::function<void()> Working;

std::string UpTo(std::string_view bytes, char last) { return std::string(bytes.substr(0, bytes.find(last) + 1)); }

template <class... TValues>
bool Scan(const std::string& command, const char* format, TValues&... values) { return std::sscanf(command.c_str(), format, &values...) == sizeof...(values); }

void MustKnow(const std::string& command, std::initializer_list<std::string_view> names)
{
    const auto begins = [&](std::string_view name) { return command.starts_with(name); };
    if (!command.empty() && std::ranges::none_of(names, begins)) FAIL_CHECK("unknown command: " << command);
}

}  // namespace

TSimulatedMachine::TSimulatedMachine(const TMachineRecord& settings) : machine(settings), cable(posix_openpt(O_RDWR | O_NOCTTY)), pumpBefore(PumpProc)
{
    REQUIRE((cable >= 0 && grantpt(cable) == 0 && unlockpt(cable) == 0));
    otherEnd = open(ptsname(cable), O_RDWR | O_NOCTTY);       // keeps the line up between two opens of the program
    std::filesystem::remove("COM1");
    std::filesystem::create_symlink(ptsname(cable), "COM1");
    Working = [this] {
        if (pumpBefore) pumpBefore();
        eachTurn();
        Serve(false);
    };
    PumpProc = [] { Working(); };
}

TSimulatedMachine::~TSimulatedMachine()
{
    PumpProc = pumpBefore;
    Unplug();
    close(otherEnd);
}

void TSimulatedMachine::Settle() { Serve(true); }

void TSimulatedMachine::Unplug()
{
    if (cable >= 0) close(std::exchange(cable, -1));
}

void TSimulatedMachine::Serve(bool toTheEnd)
{
    char block[4096];
    for (pollfd ready{cable, POLLIN, 0}; cable >= 0 && poll(&ready, 1, 0) > 0;) {
        const std::string_view bytes(block, size_t(std::max<ssize_t>(read(cable, block, sizeof block), 0)));
        if (bytes.empty()) break;
        received += bytes;
        unread += bytes;
    }
    std::string_view rest = unread;
    for (size_t taken = 1; !IsThinking(toTheEnd) && taken > 0 && !rest.empty() && cable >= 0; rest.remove_prefix(taken)) {
        switch (machine.MachineType) {
        case TypeLangMcg: taken = TakeMcg(rest); break;
        case TypeMimaki: taken = TakeMimaki(rest); break;
        case TypeVhf: taken = TakeVhf(rest); break;
        case TypeKuhlmann: taken = TakeKuhlmann(rest); break;
        case TypePcNc: taken = TakePcNc(rest); break;
        default: taken = TakeEngraver(rest, toTheEnd);
        }
    }
    unread = std::string(rest);
}

void TSimulatedMachine::Tell(std::string_view bytes) const
{
    if (cable >= 0) REQUIRE(write(cable, bytes.data(), bytes.size()) == ssize_t(bytes.size()));
}

void TSimulatedMachine::Answer(std::string_view bytes)
{
    if (answers) answer += bytes;
    turnsWaited = 0;
    if (!bytes.empty()) afterQuestion();
}

bool TSimulatedMachine::IsThinking(bool toTheEnd)
{
    if (!answer.empty() && (toTheEnd || ++turnsWaited > lateBy)) Tell(std::exchange(answer, ""));
    return !answer.empty();
}

void TSimulatedMachine::MoveTo(TSpot to, bool rapid)
{
    const bool onlyZ = to.x == at.x && to.y == at.y;
    if (onlyZ && to.z == at.z) return;
    moves.push_back({at, to, spindle, rapid ? 0 : onlyZ && speedZ > 0 ? speedZ : speed});
    at = to;
    afterMove();
}

void TSimulatedMachine::MoveAround(double centreX, double centreY, double degrees)
{
    const double radius = std::hypot(at.x - centreX, at.y - centreY), start = std::atan2(at.y - centreY, at.x - centreX);
    const int pieces = int(std::abs(degrees)) + 1;
    for (int i = 1; i <= pieces; i++) {
        const double angle = start + degrees * M_PI / 180 * i / pieces;
        MoveTo({centreX + radius * std::cos(angle), centreY + radius * std::sin(angle), at.z});
    }
    arcs++;
}

TSpot TSimulatedMachine::OfSteps(double x, double y, double z) const { return {x * machine.ResolutionX, y * machine.ResolutionY, z * machine.ResolutionZ}; }

size_t TSimulatedMachine::TakeMcg(std::string_view bytes)
{
    const int command = uint8_t(bytes[0]);
    const bool isLine = command >= 16 && command < 48;
    const size_t length = isLine ? (command < 32 ? 4 : 7) : command == '0' ? 10 : command == 128 ? 3
                        : std::string_view("Aab`fght{").find(bytes[0]) != std::string_view::npos ? 2 : 1;
    if (bytes.size() < length) return 0;
    const auto number = [&](size_t first, size_t count) {
        double value = count == 3 ? int8_t(bytes[first]) : uint8_t(bytes[first]);
        for (size_t i = 1; i < count; i++) value = value * 256 + uint8_t(bytes[first + i]);
        return value;
    };
    const double steps[] = {std::round(at.x / machine.ResolutionX), std::round(at.y / machine.ResolutionY), std::round(at.z / machine.ResolutionZ)};
    const auto after = [&](size_t axis) { return steps[axis] + number(1 + axis * (length / 3), length / 3) * (command & 4 >> axis ? -1 : 1); };

    if (!isLine) MustKnow({bytes[0]}, {"0", "3", "5", "7", "A", "D", "E", "T", "U", "`", "a", "b", "f", "g", "h", "l", "t", "{", "\x80", "\x8E"});
    if ((command == 'g' || command == 'h') && bytes[1] == '7') flapOpen = command == 'h';
    if (isLine) MoveTo(OfSteps(after(0), after(1), after(2)));
    else if (command == '0') MoveTo(OfSteps(number(1, 3), number(4, 3), number(7, 3)), true);
    else if (command == 'A') at = {};
    else if (command == '`') speed = number(1, 1) / 127 * 28000 * machine.ResolutionX;
    else if (command == 'l') Answer(" ");
    else if (command == 142) Answer(touches(at) ? "\x20" : "\x01");
    else if ((command == 'g' || command == 'h') && bytes[1] == (12 | '0')) spindle = command == 'h';
    else if ((command == 'g' || command == 'h') && bytes[1] == '1' && std::exchange(colletOpen, command == 'h') != colletOpen) colletSwitchedAt.push_back(at);
    else if (command == '5') {
        for (const double count : steps) Answer(std::string{char(int(count) >> 16), char(int(count) >> 8), char(int(count))});
    } else if (command == '7') {
        int down = 0;
        while (down < 65535 && !touches(OfSteps(steps[0], steps[1], steps[2] + down))) down++;
        MoveTo(OfSteps(steps[0], steps[1], steps[2] + down));
        Answer(std::string{char(down >> 8), char(down)});
    }
    return length;
}

size_t TSimulatedMachine::TakeMimaki(std::string_view bytes)
{
    const auto command = UpTo(bytes, '\r');
    if (double x, y, z; Scan(command, "ZM%lf,%lf,%lf;", x, y, z)) MoveTo(OfSteps(x, y, z));
    MustKnow(command, {"DF;IN;", "ZM", "!MC", "VS", "!VZ"});
    if (command.starts_with("!MC")) spindle = command[3] == '1';
    Scan(command, "VS%lf", speed);
    Scan(command, "!VZ%lf", speedZ);
    return command.size();
}

// A command ends where the letters of the next begin.
size_t TSimulatedMachine::TakeEngraver(std::string_view bytes, bool toTheEnd)
{
    const size_t name = bytes.starts_with("! ") || (bytes[0] != '!' && bytes[0] != '^') ? 1 : 3;
    const size_t end = bytes.find_first_not_of("0123456789 ,-;+", name);
    if (end == std::string_view::npos && !toTheEnd) return 0;
    const std::string command(bytes.substr(0, end));
    MustKnow(command, {"Z ", "V ", "F ", "H", "! ", "!MC", "!NR", "!RC", "!ZM", "!PZ", "!VZ", "^PU", "^PD", "^PA", "^VS", "^DF", "^IN", "^CS", "^CA", "^IW"});
    double x = 0, y = 0, z = 0;
    if (Scan(command, "Z %lf %lf %lf", x, y, z)) MoveTo(OfSteps(x, y, -z));
    if (Scan(command, "!PZ%lf,%lf", z, x)) penDepth = OfSteps(0, 0, -z).z;
    if (command.starts_with("^PU") || command.starts_with("^PD")) MoveTo({at.x, at.y, command[2] == 'D' ? penDepth : 0}, true);
    if (Scan(command, "^P%*c%lf,%lf", x, y)) MoveTo({OfSteps(x, y, 0).x, OfSteps(x, y, 0).y, at.z});
    if (Scan(command, "!MC%lf", x) || Scan(command, "! %lf", x)) spindle = x == 1;
    if (Scan(command, "V %lf", x) || Scan(command, "^VS%lf", x)) speed = x;
    return command.size();
}

size_t TSimulatedMachine::TakeVhf(std::string_view bytes)
{
    const auto command = UpTo(bytes, ';');
    double x = at.x / machine.ResolutionX, y = at.y / machine.ResolutionY, z = at.z / machine.ResolutionZ, value = 0;
    MustKnow(command, {"IN", "A3", "PA", "XA", "YA", "ZA", "AA", "VS", "RM", "RV", "SP", "!H", "!O"});
    const bool straight = Scan(command, "A3%lf,%lf,%lf", x, y, z) || Scan(command, "PA%lf,%lf", x, y) || Scan(command, "XA%lf", x) ||
                          Scan(command, "YA%lf", y) || Scan(command, "ZA%lf", z);
    if (straight) MoveTo(OfSteps(x, y, z), speed < 0);
    if (Scan(command, "AA%lf,%lf,%lf", x, y, value)) MoveAround(OfSteps(x, y, 0).x, OfSteps(x, y, 0).y, -value);
    if (Scan(command, "VS%lf", value)) speed = value / 1000;
    if (Scan(command, "RM%lf", value)) spindle = value == 1;
    return command.size();
}

size_t TSimulatedMachine::TakeKuhlmann(std::string_view bytes)
{
    const auto position = "OT " + std::to_string(at.x) + ' ' + std::to_string(at.y) + ' ' + std::to_string(at.z) + "\r\n";
    const struct { std::string_view command, answer; } unterminated[] = {
        {"\x03 OS", setUp ? "B\r\n" : "N\r\n"}, {"OX ", "OX 12\r\n"}, {"OE", "0\r\n"}, {"OT", position}, {"LI 5 ", touches(at) ? "0" : "1"},
        {"KS ", ""}, {"STOP", ""},
    };
    for (const auto& [command, reply] : unterminated) {
        if (!bytes.starts_with(command)) continue;
        Answer(reply);
        return command.size();
    }
    if (bytes.starts_with("FT ")) return bytes.size() < 8 ? 0 : 8;
    const bool switches = bytes.size() > 2 && bytes.starts_with("FK") && std::isdigit(bytes[2]);
    const auto command = UpTo(bytes, switches ? ' ' : '\n');
    const bool ofSetUp = std::isdigit(bytes[0]);
    if (!ofSetUp) MustKnow(command, {"\x04", "\x1B O*", "KD ", "KB ", "VV", "WZ ", "FK", "FD ", "V ", "Z ", "AB "});
    if (command.starts_with("FK7")) flapOpen = command[3] == 'E';
    double a = 0, b = 0, c = 0;
    if (Scan(command, "Z %lf %lf %lf", a, b, c)) MoveTo({a, b, -c});
    if (Scan(command, "AB %lf %lf %lf", a, b, c)) MoveAround(at.x - c * std::cos(a * M_PI / 180), at.y - c * std::sin(a * M_PI / 180), b);
    if (Scan(command, "V %lf", a)) speed = a / 0.06;
    if (command.starts_with("FKT") || command.starts_with("FKSA")) spindle = command[2] == 'T';
    return command.size();
}

size_t TSimulatedMachine::TakePcNc(std::string_view bytes)
{
    const auto command = UpTo(bytes, '\r');
    MustKnow(command, {"@M", "#G", "#C", "$H", "G9,", "V0,", "V9,", "X", "Y", "Z", "x", "y", "z"});
    if (command.starts_with("$H")) Answer("ok\r");
    if (command.starts_with("@M")) spindle = command[2] == '2';           // the controller's own matter while a job runs
    if (double value; Scan(command, "G9,%lf", value)) speed = value / 1000;
    if (command.empty() || std::string_view("VXYZxyz").find(command[0]) == std::string_view::npos) return command.size();
    double to[] = {at.x, at.y, at.z};
    for (size_t i = 0; i < command.size(); i++) {
        const size_t letter = std::string_view("XYZxyz").find(command[i]);
        if (letter != std::string_view::npos) to[letter % 3] = (letter < 3 ? 0 : to[letter % 3]) + std::atoi(&command[i + 1]) / 1000.0;
    }
    MoveTo({to[0], to[1], to[2]}, command.starts_with("V0"));
    return command.size();
}
