// A machine at the other end of a pseudo terminal, linked as "COM1". It follows the bytes as the controller of its
// type would, answers what that answers, a little late, and works whenever the program waits for the line. A command
// that it doesn't know fails the test.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "machines/machine_record.h"

struct TSpot {
    double x = 0, y = 0, z = 0;               // Z grows downwards, whatever the controller's sign is
};

struct TSeenMove {
    TSpot from, to;
    bool spindle = false;
    double speed = 0;                         // millimetres a second; 0 for the controller's own rapid move
};

class TSimulatedMachine {
public:
    explicit TSimulatedMachine(const TMachineRecord& settings);
    ~TSimulatedMachine();
    void Settle();                            // works off all that was sent
    void Unplug();
    void Tell(std::string_view bytes) const;  // at once, unasked

    TSpot at;
    bool spindle = false, colletOpen = false, flapOpen = false;
    int arcs = 0;
    std::vector<TSeenMove> moves;
    std::vector<TSpot> colletSwitchedAt;
    std::string received, unread;             // the second: half a command

    bool answers = true, setUp = true;        // the second: a Kuhlmann knows its outputs
    int lateBy = 3;                           // turns of the program's waiting; it takes no command meanwhile
    std::function<void()> afterQuestion = [] {}, eachTurn = [] {};
    std::function<bool(TSpot)> touches = [](TSpot) { return false; };     // the probe, or the tool on the sensor
    std::function<void()> afterMove = [] {};

private:
    void Serve(bool toTheEnd);
    void Answer(std::string_view bytes);
    bool IsThinking(bool toTheEnd);
    void MoveTo(TSpot to, bool rapid = false);
    void MoveAround(double centreX, double centreY, double degrees);
    TSpot OfSteps(double x, double y, double z) const;

    // Each takes one command and returns its length; 0 while it isn't whole.
    size_t TakeMcg(std::string_view bytes);
    size_t TakeMimaki(std::string_view bytes);
    size_t TakeEngraver(std::string_view bytes, bool toTheEnd);
    size_t TakeVhf(std::string_view bytes);
    size_t TakeKuhlmann(std::string_view bytes);
    size_t TakePcNc(std::string_view bytes);

    const TMachineRecord machine;
    int cable = -1, otherEnd = -1;
    double speed = 0, speedZ = 0, penDepth = 0;
    std::string answer;
    int turnsWaited = 0;
    void (*pumpBefore)();
};
