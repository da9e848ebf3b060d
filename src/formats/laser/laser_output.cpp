#include "formats/laser/laser_output.h"

#include <algorithm>
#include <utility>

#include "formats/exported.h"
#include "formats/format_text.h"
#include "formats/pen.h"
#include "formats/plotter_port.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"

namespace {

struct TLaser {
    std::string_view name;
    double step;                              // millimetres
    int topSpeed;                             // steps a second
    std::string_view axisX, axisY;
    bool hasMoreOutputs;
};
constexpr TLaser Lasers[] = {
    {"Trotec Speedy", 0.005, 200000, "AX9", "AY4", false},
    {"Trotec Professional", 0.001047, 955000, "AX3", "AY3", true},
};
constexpr const TLaser& LaserOf(TLaserType type) { return Lasers[type - LaserSpeedy]; }

constexpr float TableSize = 10000;

// --- the commands --------------------------------------------------------------------------------

struct TLaserWriter {
    const TLaser& laser;
    const TPlotterSettings& settings;
    std::string text = {};
    int set = 0;
    bool burning = false;
    std::optional<TPlanePoint> at = {};       // as it was sent

    void command(std::string_view name) { AddLine(text, name); }
    void command(std::string_view name, double value) { command(std::string(name) + ShortNumber(value, 0)); }
    void output(int number, bool on) { command(on ? "ED" : "EO", number); }
    TPlanePoint steps(TPlanePoint p) const { return {std::nearbyint(p.x / laser.step), std::nearbyint(p.y / laser.step)}; }
};

void WriteLaserParams(TLaserWriter& out, const TLaserParamSet& set)
{
    const auto speed = [&](double metres) { return std::min<double>(metres * 1000 / out.laser.step, out.laser.topSpeed); };
    out.command("VL", speed(set.VL));
    out.command("VS", speed(set.VS));
    out.command(out.laser.axisX);
    out.command(out.laser.axisY);
    out.command("AV", set.AV);
    out.command("AC", set.AC);
    out.command("CA", set.CA * 100.0);
    out.command(set.CM ? "CM" : "CO");
    out.command("LC", set.LC * 100.0);
    out.command("LF", set.LF);
    out.command("LP", set.LP * 100.0);
    out.command("TA", set.TA);
    out.command("TB", set.TB);
    out.command("TC", set.TC * 100.0);
    out.output(3, set.ED3);
    out.output(4, set.ED4);
    if (!out.laser.hasMoreOutputs) return;
    out.output(13, set.ED13);
    out.output(14, set.ED14);
}

bool SwitchBeam(TLaserWriter& out, bool on)                // false: it was so already
{
    if (std::exchange(out.burning, on) == on) return false;
    out.command(on ? "PD" : "PU");
    return true;
}

void SelectLaserParams(TLaserWriter& out, int number)
{
    number = std::clamp(number, 1, LaserSetCount);
    if (std::exchange(out.set, number) == number) return;
    SwitchBeam(out, false);                   // or the new power would burn a hole where the last line ends
    WriteLaserParams(out, out.settings.LaserSets[number - 1]);
}

void MoveTo(TLaserWriter& out, TPlanePoint to, bool burning)
{
    const bool there = out.at && std::max(std::abs(to.x - out.at->x), std::abs(to.y - out.at->y)) <= out.laser.step;
    if (!SwitchBeam(out, burning) && there) return;
    const auto steps = out.steps(to);
    out.command("PA" + ShortNumbers({steps.x, steps.y}, ",", 0));
    out.at = steps * out.laser.step;
}

void BurnArc(TLaserWriter& out, const TVectorRecord& centreAndSweep)
{
    const auto steps = out.steps(PlaceOf(centreAndSweep));
    const double hundredths = std::nearbyint(centreAndSweep.z / Degree * 100);
    SwitchBeam(out, true);
    out.command("AA" + ShortNumbers({steps.x, steps.y, hundredths}, ",", 0));
    const auto from = out.at.value_or(TPlanePoint{}), fromCentre = from - steps * out.laser.step;
    out.at = EndOfArc(from, {Length(fromCentre), Direction(fromCentre), hundredths / 100 * Degree});
}

void EndLaserJob(TLaserWriter& out)
{
    out.command("PU");
    out.command("VS", out.laser.topSpeed);
    out.command("PA0,0");
    for (const int number : {3, 4, 13, 14})
        if (number < 13 || out.laser.hasMoreOutputs) out.output(number, false);
    out.command("EC");
}

// --- the user's side -----------------------------------------------------------------------------

bool OutputLaserJob(std::string_view file, TLaserType type)
{
    auto settings = GetParam(PlotterBlock);
    settings.LaserType = int16_t(type);
    PutParam(PlotterBlock, settings);
    PrintStatusLine(-1, GetProgramText(193) + " Laser " + std::string(LaserOf(type).name));

    ErrorCode = 0;
    auto records = RecordsToExport(file);
    if (!records) return false;
    records = PlacedOnLaserTable(*records, PlateExtents, settings);
    if (!records) {
        InfoBox(GetProgramText(2955) + ' ' + TextLines({6410, 6411, 6412}));
        return Fail(ErrorAborted);
    }
    records = WithFittedArcs(*records, {.mode = ArcsWithSweep});
    return records && OutputPlot(WriteLaserJob(*records, type, settings), "PU\r\n");
}

void RunLaserParamDialog(TLaserParamSet& set, int number)
{
    using T = TLaserParamSet;
    EditSettings(set, GetProgramText(3252) + " [WSt = " + std::to_string(number) + ']', {
        {3253, &T::VL,   Row::Number(0.001f, 1, 3, 5)},
        {3254, &T::VS,   Row::Number(0.001f, 1, 3, 5)},
        {3255, &T::AV,   Row::Whole(1, 9, 1)},
        {3256, &T::AC,   Row::Whole(1, 9, 1)},
        {3257, &T::CA,   Row::Number(0, 45, 2, 5)},
        {3258, &T::CM,   Row::YesNo()},
        {3259, &T::LC,   Row::Number(0, 100, 2, 6)},
        {3260, &T::LF,   Row::Whole(1, 10000, 5)},
        {3261, &T::LP,   Row::Number(0, 100, 2, 6)},
        {3262, &T::TA,   Row::Whole(1, 1000, 4)},
        {3263, &T::TB,   Row::Whole(1000, 10000, 5)},
        {3264, &T::TC,   Row::Number(0, 10, 2, 6)},
        {3265, &T::ED3,  Row::YesNo()},
        {3266, &T::ED4,  Row::YesNo()},
        {3267, &T::ED13, Row::YesNo()},
        {3268, &T::ED14, Row::YesNo()},
    });
}

void ChooseLaserParamSet()
{
    auto settings = GetParam(PlotterBlock);
    if (!EditSettings(settings, 3250, {{3251, &TPlotterSettings::LaserSetEdited, Row::Whole(1, LaserSetCount, 2)}})) return;
    const int number = std::clamp<int>(settings.LaserSetEdited, 1, LaserSetCount);
    RunLaserParamDialog(settings.LaserSets[number - 1], number);
    PutParam(PlotterBlock, settings);
}

void RunLaserClampDialog()
{
    using T = TPlotterSettings;
    auto settings = GetParam(PlotterBlock);
    EditSettings(settings, 3270, {{947, &T::ClampX, Row::Number(-15, TableSize)}, {948, &T::ClampY, Row::Number(-15, TableSize)}});
    PutParam(PlotterBlock, settings);
}

}  // namespace

std::optional<TVectorArray> PlacedOnLaserTable(TVectorArray records, const TExtentsRecord& plate, const TPlotterSettings& settings)
{
    const auto onTable = [](float length) { return length > -SamePointDistance && length <= TableSize; };
    for (auto& r : records) {
        if (r.kind != KindContour && !IsLineTo(r)) continue;
        const float x = r.x - plate.min.x + settings.ClampX, y = plate.max.y + settings.ClampY - r.y;
        if (!onTable(x) || !onTable(y)) return std::nullopt;
        r = {r.kind, std::max(x, 0.0f), std::max(y, 0.0f), r.z};
    }
    return records;
}

std::string WriteLaserJob(const TVectorArray& placed, TLaserType type, const TPlotterSettings& settings)
{
    TLaserWriter out{LaserOf(type), settings};
    out.command("IN");
    out.command("AP");
    SelectLaserParams(out, 1);
    out.command("PU");
    for (const auto& r : placed) {
        if (r.kind == KindArcCentre) BurnArc(out, r);
        else if (r.kind == KindContour || IsLineTo(r)) MoveTo(out, PlaceOf(r), IsLineTo(r));
        else if (const auto tool = ToolChosenBy(r)) SelectLaserParams(out, *tool);
    }
    EndLaserJob(out);
    return std::move(out.text);
}

void RunLaserExportDialog(std::string_view file)
{
    enum { Parameters = 3, Port, Clamping };
    auto menu = MenuAtCursor(3271);
    menu.Entries = {
        {std::string(LaserOf(LaserSpeedy).name), "_TROTECLASER"},
        {std::string(LaserOf(LaserProfessional).name), "_TROTECLASER"},
        {GetProgramText(3250), "Parameter"},
        {GetProgramText(3269), "Schnittstelle"},
        {GetProgramText(3270), "Spannmittel"},
    };
    bool wentOut = false;
    do {
        menu.Chosen = LaserSpeedy;
        switch (ShowPopupMenu(menu)) {
        case LaserSpeedy: case LaserProfessional: wentOut = OutputLaserJob(file, TLaserType(menu.Chosen)) || wentOut; break;
        case Parameters: ChooseLaserParamSet(); break;
        case Port: RunLaserPortDialog(); break;
        case Clamping: RunLaserClampDialog(); break;
        }
    } while (menu.Chosen > LaserSpeedy);
    ErrorCode = wentOut ? 0 : int(ErrorAborted);           // however the menu was left
}

void ExportLaser(std::string_view file)
{
    const int type = GetParam(PlotterBlock).LaserType;
    if (type == LaserSpeedy || type == LaserProfessional) OutputLaserJob(file, TLaserType(type));
    else RunLaserExportDialog(file);
}
