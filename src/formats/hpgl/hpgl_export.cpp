#include "formats/hpgl/hpgl_export.h"

#include <algorithm>
#include <utility>

#include "formats/exported.h"
#include "formats/format_text.h"
#include "formats/plotter_port.h"
#include "formats/printing.h"
#include "platform/files.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"

namespace {

constexpr int FarthestStep = 1'000'000;

struct TStep {
    int x = 0, y = 0;
    bool operator==(const TStep&) const = default;
};

struct THpglWriter {
    const TPlotterSettings& settings;
    std::string text = {};
    int pen = 0;
    TStep start = {};
    enum { Lifted, Dot, Drawing } contour = Lifted;

    TStep stepOf(const TVectorRecord& r) const
    {
        const auto steps = [&](float length, int origin) { return RoundedWithin(length / settings.Resolution + float(origin), -FarthestStep, FarthestStep); };
        return {steps(r.x, settings.OriginX), steps(r.y, settings.OriginY)};
    }
    void command(std::string_view mnemonic, int value) { AddLine(text, std::string(mnemonic) + std::to_string(value) + ';'); }
    void command(std::string_view mnemonic, TStep to) { command(std::string(mnemonic) + std::to_string(to.x) + settings.Separator, to.y); }
};

void EndContour(THpglWriter& out)             // a pen that doesn't move leaves no mark
{
    if (std::exchange(out.contour, THpglWriter::Lifted) == THpglWriter::Dot) out.command("PD", {out.start.x - 1, out.start.y});
}

void SelectPen(THpglWriter& out, int pen)
{
    EndContour(out);
    if (std::exchange(out.pen, pen) != pen) out.command("SP", pen);
}

void StartContour(THpglWriter& out, TStep start)
{
    SelectPen(out, std::max(out.pen, 1));
    out.start = start;
    out.command("PU", start);
}

void DrawLine(THpglWriter& out, TStep to)
{
    out.contour = out.contour != THpglWriter::Drawing && to == out.start ? THpglWriter::Dot : THpglWriter::Drawing;
    out.command("PD", to);
}

std::string WriteWithStoredSettings(const TVectorArray& records) { return WriteHpgl(records, GetParam(PlotterBlock)); }

std::string PlotTarget()
{
    const auto settings = GetParam(PlotterBlock);
    return settings.writesFiles() ? '*' + settings.fileExtension() : "COM" + std::to_string(settings.Port.Port);
}

}  // namespace

std::string WriteHpgl(const TVectorArray& records, const TPlotterSettings& settings)
{
    THpglWriter out{settings};
    AddLine(out.text, "IN;");
    out.command("VS", RoundedWithin(settings.PenSpeed, -FarthestStep, FarthestStep));
    for (const auto& r : records) {
        if (r.kind == KindContour) StartContour(out, out.stepOf(r));
        else if (IsLineTo(r)) DrawLine(out, out.stepOf(r));
        else if (const auto tool = ToolChosenBy(r)) SelectPen(out, std::max(*tool, 0));
    }
    EndContour(out);
    out.command("PU", TStep{});
    out.command("SP", 0);
    return std::move(out.text);
}

void ExportHpgl(std::string_view file)
{
    ExportFile(file, GetParam(PlotterBlock).fileExtension(), WriteWithStoredSettings);
}

bool ExportHpglWithoutQuestions(std::string_view file, std::string_view name)
{
    const auto records = RecordsToExport(file);
    return records && WriteExportFile(name, WriteWithStoredSettings(*records));
}

void RunPlotterMenu(std::string_view file)
{
    enum { Plot = 1, Port, Settings };
    auto menu = MenuAtCursor("Plotter");
    do {
        menu.Chosen = Plot;
        menu.Entries = {{GetProgramText(4710) + ':' + PlotTarget(), "FILTERHP"}, {GetProgramText(150), "Schnittstelle"}, {GetProgramText(1935), "Parameter"}};
        if (ShowPopupMenu(menu) == Port) RunPlotterPortDialog();
        else if (menu.Chosen == Settings) RunPlotterSettingsDialog();
    } while (menu.Chosen > Plot);
    if (menu.Chosen != Plot) return void(Fail(ErrorAborted));
    if (const auto records = RecordsToExport(file)) OutputPlot(WriteWithStoredSettings(*records), "PU;\r\n");
}

void PlotOnRolandPrinter(std::string_view file)
{
    constexpr std::string_view scratch = "Plot.TMP";
    if (!ChooseRolandPrinter() || !ExportHpglWithoutQuestions(file, scratch)) return void(Fail(ErrorAborted));
    SpoolPlotFile(scratch);
    RemoveFile(scratch);
}
