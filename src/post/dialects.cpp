#include "post/dialects.h"

#include <algorithm>

#include "services/folders.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"

namespace {

constexpr std::string_view DefaultNames[DialectCount] = {
    "DIN / ISO", "HEIDENHAIN DIN/ISO", "TALMER", "EBERLE",                                                 // 0
    "BOSTOMATIC", "Kuhlmann FDIN", "DECKEL Dialog11", "ANDRONIC",                                          // 4
    "HEIDENHAIN Cont12", "isel-Zwischenformat", "DIGMA-PC", "MAHO-PHILIPS 432",                            // 8
    "ALLEN BRADLEY", "MOVTEC", "HECKERT", "BENCHMAN 4000",                                                 // 12
    "Mécanuméric"_t, "WABECO", "Proteo FAGOR 8050M", "DIGMA PC HSM4",                                      // 16
    "Eckelmann (ME)", "VENTURE", "HEIDENHAIN Dialog", "Walter-Seibu",                                      // 20
    "FANUC O-MD", "MultiCam", "MaxNC", "ROTEX / Mitsubishi",                                               // 24
    "Mazak Bearbeitungsz.", "KÖBLER CNC bis 1990"_t, "FIDIA no TOOL", "Cobalm IDEA Plus",                  // 28
    "Mazak Drehm.Mark 1-3", "FIDIA", "Siemens 8M", "Siemens 8M Unterprog.",                                // 32
    "Siemens 840D-LANG", "BES-Grav", "FANUC O-MA Drahterod.", "Eckelmann MAchsen(ME)",                     // 36
    "Röders RMS6 Gravur"_t, "AutoGrav", "FANUC / HITACHI SEIKI", "FADAL VMC4020HT",                        // 40
    "KUKA Roboter", "FlexiCAM", "MICROGRAV V4", "HEIDENH.DIALOG TNC407",                                   // 44
    "KOSY - MAX Computer", "BOSCH CC220", "CHARLYROBOT GPilote", "Siemens 810",                            // 48
    "SELCA ISPER", "MAHO MH600", "HEID.Dial. HermleC800", "Eckelmann-NCMind",                              // 52
    "isel-Knotenpkt.MM2000", "MACH 2/3/4 Mitsubishi", "WinPC-NC / PC-NC", "Eckelmann PASO",                // 56
    "Mazak M2 UP", "Kitamura Mycenter-5x", "FAGOR LNC500 Ch.Liang", "Andronic/8V Mikromat",                // 60
    "Siemens 840D-Unterpr.", "MACH 8 - Mitsubishi", "Eckelmann FLEXICAM C.", "Philips 3000",               // 64
    "Heidenh.Dial. iTNC530", "Heidenh.Dial. TNC426", "Heidenh.Dial. TNC150", "Heidenh.Dial. TNC155",       // 68
    "Siemens 840D-Standard", "Heid.Dia.T426 Auto.WW", "Spinner PD Umfang840D", "Spinner PD Stirn 840D",    // 72
    "BEAMICON", "ANDRONIC KM2060", "TALMER (Bohrzyklen)", "S&H CNC",                                       // 76
    "Xenetech Grav", "Multicam G41/42", "Step Four", "Portatec-S840D",                                     // 80
    "OKUMA OSP-U100M", "ME HAAS", "Mach3", "DECKEL FP3NC",                                                 // 84
    "Portatec Eckelmann EC", "Mazak Mazatrol U-Prog", "FANUC Ser.31i Mod.A5", "Eckelm.PASO ECCPU 502",     // 88
    "PNC1 / Sicom 3000", "HEIDENHAIN TNC320 o.Z", "PowerCut", "VicCam",                                    // 92
    "AXYZ", "Maho MH600-432", "DECKEL Dialog4 (86)", "Heidenh.iTNC530-DMU50",                              // 96
    "WinPC-NC Drehmaschine", "Eckelm.ExC66 Nutzentr", "SpinnerPD UmfFanuc18i", "SpinnerPD StiFanuc18i",    // 100
    "Cosign", "Heidenh.Dial.TNC426_1", "isel-Zwi-Spec.COOLANT", "WinPC-NC Spec.Snnnn=Z",                   // 104
    "Eckelm. MAchsen(Paso)", "Eckelm. 3Achsen(Paso)", "cncGraF (Boenigk)", "Mach3 Spec.Snnnn=Z",           // 108
    "cncGraF / EAS Spez.", "Cyborg", "Heidenh.Dialog TNC415", "KinetiC-NC",                                // 112
    "Haas VF-2YT", "KinetiC-NC Spec.Snnnn", "BZT Ethernet Box", "FANUC ARIX",                              // 116
    "ANDRONIC KM3060", "KinetiC-NC Dosieren", "KinetiC-NC Plasma", "WEIHONG NK105",                        // 120
    "Hurco-Fanuc", "Eding CNC", "Syntec 22MA-E", "Hurco-Fanuc VM10HSI",                                    // 124
};

struct TDefaultOptions {
    TDialects dialects;
    TDinIsoDialectRecord options;
};
constexpr auto DefaultOptions = ByDialect<TDefaultOptions>({
    {{0, 2, 3, 4, 9, 14, 17, 40, 44, 48, 49, 50, 51, 52, 56, 78, 79, 80, 87, 98, 106}, {.ToolChangeStyle = 3}},
    {{5}, {.ToolChangeStyle = 2}},
    {{8}, {.ToolChangeStyle = 3, .AxisLetterChoice = 3}},
    {{39, 108}, {.AxisLetterChoice = 4, .RotaryAxisChoice = 3, .AngleAxesOn = 1}},
    {{60}, {.ToolChangeStyle = 3, .RotaryAxisChoice = 4}},
    {{109}, {.AxisLetterChoice = 4, .RotaryAxisChoice = 3}},
    {Others},
});

}  // namespace

TDinIsoSettings ReadDinIsoSettings()
{
    auto settings = GetParam(DinIsoBlock);
    if (settings.StoredDialect >= DialectCount) settings.StoredDialect = -1;     // of a damaged file: there is no such controller
    return settings;
}

void StoreDinIsoSettings(const TDinIsoSettings& settings)
{
    PutParam(DinIsoBlock, settings);
}

void ResetDinIsoSettings()
{
    TDinIsoSettings settings;
    const auto drive = std::string_view(DataFolder).substr(0, DataFolder.find('\\') + 1);
    settings.Mach3DataFile = DataFolder + "Default.TAP";
    settings.EditaskProgram = "C:\\Programme\\EdiTasc\\EtOpen.EXE";
    settings.GPiloteProgram = settings.IselRemoteProgram = settings.WinPcNcProgram = settings.KineticDataFile =
        settings.GieTecProgram = settings.reserved2110 = drive;
    settings.IsoExtension = "TXT";
    settings.IsoStartLine = "G90 G40 G17";
    settings.IsoEndLine = "%";
    for (int dialect = 0; dialect < DialectCount; dialect++) {
        settings.DialectNames[dialect] = PadRight(TextToAnsi(DefaultNames[dialect]), 21);
        settings.DialectRecords[dialect] = DefaultOptions[dialect].options;
    }
    settings.DialectRecords[DialectCount].ToolChangeStyle = 3;
    StoreDinIsoSettings(settings);
}

std::string DialectName(const TDinIsoSettings& settings, int dialect)
{
    if (dialect < 0 || dialect >= DialectCount) return {};
    return TextFromAnsi(TrimTrailingBlanks(settings.DialectNames[dialect]));
}

const TDinIsoDialectRecord& StoredDialectRecord(const TDinIsoSettings& settings)
{
    return settings.DialectRecords[std::clamp<int>(settings.StoredDialect, 0, DialectCount - 1)];
}
