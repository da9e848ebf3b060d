// Parameter block 2: the port and the files of plotters and lasers, and what single outputs keep beside them.
// The members' values are the factory settings.
#pragma once
#include <cstddef>
#include <string>

#include "machines/serial_port.h"
#include "platform/text.h"

constexpr int LaserSetCount = 16;

#pragma pack(push, 1)
struct TLaserParamSet {                       // each is named by the command that sends it
    float VL = 1, VS = 1;                     // metres a second with the beam on, and off
    int16_t AV = 1, AC = 1;                   // acceleration, and that in corners
    float CA = 15;                            // degrees from which a bend is a corner
    uint8_t CM = 1;                           // corners have settings of their own
    float LC = 0;                             // percent of power in corners
    int16_t LF = 3000;                        // pulses a second
    float LP = 50;                            // percent of power
    int16_t TA = 100, TB = 5000;
    float TC = 0.5f;
    uint8_t ED3 = 1, ED4 = 1, ED13 = 0, ED14 = 0;          // outputs of the machine
};
static_assert(sizeof(TLaserParamSet) == 39);

struct TDatronSettings {
    uint8_t reserved1 = 0;
    float StartX = 0, StartY = 0, StartZ = 15;
    uint8_t reserved2 = 0;
    float EndX = 0, EndY = 0, EndZ = 15;
    char StartMode = 'N';                     // N at the start position, J at the first point, 0 no move
    char EndMode = 'N';                       // N at the end position, J no move, 0 parked
};

struct TPlotterSettings {
    TSerialPortSettings Port{.Port = 2, .StopBits = 2, .Handshake = HandshakeDsr};
    float Resolution = 0.025f;                // millimetres of a plotter's step, for imports too
    float PenSpeed = 38.1f;
    int16_t OriginX = 0, OriginY = 0;         // steps
    char Separator = ' ';                     // between x and y
    TText<3> Extension = "PLT";
    float EndX = 0, EndY = 0, SafeHeight = 0;
    char ToFile = 'J';                        // N: to the port
    char reserved1[10] = {'J', 'J', 'N', 0, 0, 11, 0, 11, 0, 1};
    char DatronToolNumbers = 'J';             // N: the user changes tools by hand
    char reserved2 = 'N';
    int16_t reserved3 = -999;
    TText<127> Printer = "Roland EGX-350";
    int16_t LaserType = 1;                    // of the last output
    float ClampX = 0, ClampY = 0;             // where the plate's upper left corner lies on the laser's table
    int16_t LaserSetEdited = 1;
    TLaserParamSet LaserSets[LaserSetCount];
    TDatronSettings Datron;

    bool writesFiles() const { return ToFile == 'J' || ToFile == 'D'; }      // older settings hold a D
    std::string fileExtension() const { return '.' + Extension.str(); }
};
#pragma pack(pop)
static_assert(sizeof(TPlotterSettings) == 846);
static_assert(offsetof(TPlotterSettings, ToFile) == 39 && offsetof(TPlotterSettings, LaserType) == 182 && offsetof(TPlotterSettings, Datron) == 818);
