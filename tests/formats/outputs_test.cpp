// Outputs as the user runs them: down the serial line, through the menus, and to the program of a machine.
#include <fcntl.h>
#include <filesystem>
#include <unistd.h>

#include "formats/import_export.h"
#include "formats/plotter_port.h"
#include "formats/plotter_settings.h"
#include "formats/shapes.h"
#include "post/writer.h"
#include "services/current_command.h"
#include "services/parameter_store.h"
#include "services/system.h"
#include "services/vector_arrays.h"
#include "store/export_settings.h"
#include "store/screen.h"
#include "support/commands.h"
#include "support/menus.h"
#include "ui/main_window.h"

namespace {

struct TJob : TEmptyDrawing {
    TJob()
    {
        WriteVectorFile("Job.TMP", SampleToolPath(Circle(50, 50, 20)));
        for (const int folderBlock : {11, 50}) PutParamPart(folderBlock, TText<255>(DataFolder));
    }
    void run(int command, bool repeat = false)
    {
        CurrentCommand = command;
        DispatchImportExport("Job.TMP", repeat);
        CHECK(Script::Done());
    }
};

struct TPlotterOnCable : TJob {
    int cable = posix_openpt(O_RDWR | O_NOCTTY);
    TPlotterOnCable()
    {
        REQUIRE((grantpt(cable) == 0 && unlockpt(cable) == 0));
        std::filesystem::create_symlink(ptsname(cable), "COM2");
        PutParam(PlotterBlock, TPlotterSettings{.ToFile = 'N'});
    }
    ~TPlotterOnCable() { close(cable); }
    std::string received() const               // up to the closing of the port
    {
        std::string all;
        char bytes[256];
        for (ssize_t count; (count = read(cable, bytes, sizeof bytes)) > 0;) all.append(bytes, size_t(count));
        return all;
    }
};

}  // namespace

TEST_CASE_FIXTURE(TJob, "what an export writes, the import of its format brings back")
{
    const struct { int exported, imported; const char *exportKeys, *importKeys; bool warns = false; } cases[] = {
        {3102, 3006, "\r\rJob\r", "Job.EPS\r"}, {3103, 3008, "Job\r", "Job.PLT\r"}, {3105, 3016, "Job\r", "Job\r", true},
        {3118, 3022, "Job\r\r", "Job\r\r"}, {3122, 3021, "Job\r", "Job\r"}, {3124, 3017, "Job\r", "Job\r"},
        {3126, 3024, "Job\r", "Job\r", true}, {3129, 3029, "Job\r", "Job\r"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.exported);
        ErrorCode = ErrorAborted;                          // as a cancelled export before it leaves it
        Script::PressKeys(c.exportKeys);
        run(c.exported);
        Script::PressKeys(c.importKeys);
        if (c.warns) Script::PressButton("OK");            // the depth of the path stays behind
        run(c.imported);
        TVectorArray drawing;
        for (int layer = 0; layer <= HighestLayer; layer++) {
            drawing = drawing + ReadVectorFile(LayerFileName(layer));
            CreateEmptyFile(LayerFileName(layer));
        }
        CHECK(BoxText(drawing) == "30 30 to 70 70");
    }
}

TEST_CASE_FIXTURE(TJob, "what a format can't hold is told")
{
    const TVectorArray tab{{KindContour, 30, 30}, {KindPoint, 70, 30}, {KindLine, 70, 30, 1}, {KindLine, 70, 70, 1}};
    const TVectorArray cutOut{{KindContour, 30, 30, -2}, {KindPoint, 70, 30}, {KindPoint, 30, 30}};
    const struct { int format; const char* keys; int boxes; } cases[] = {
        {3102, "\r\rTab\r", 2}, {3103, "Tab\r", 2}, {3104, "Tab\r\r\r", 2}, {3108, "Tab\r", 2}, {3111, "Tab\r", 2}, {3122, "Tab\r", 2}, {3124, "Tab\r", 2},
        {3129, "Tab\r", 1}, {3105, "Tab\r", 0},
    };
    for (const auto& c : cases) {
        CAPTURE(c.format);
        WriteVectorFile("Job.TMP", tab + cutOut);
        Script::PressKeys(c.keys);
        for (int box = 0; box < c.boxes; box++) Script::PressButton("OK");
        run(c.format);
    }
}

TEST_CASE_FIXTURE(TJob, "only what went out counts as the last output, however its dialogs and menus are left")
{
    constexpr int none = 3101, secondEntry = 2;
    PutParam(LdpFileBlock, TText<255>(DataFolder + "Job.LDP"));
    const struct { int format; const char* keys; int entry = 0; bool wentOut = false; } cases[] = {
        {3104, "Job\r"}, {3106, "Job\r"}, {3117, "Job\r"}, {3118, "Job\r"}, {3125, "Job\r"}, {3109, ""}, {3115, ""}, {3130, ""},
        {3115, "Job\r\x1B", secondEntry, true}, {3130, "", secondEntry, true},
    };
    for (const auto& c : cases) {
        CAPTURE(c.format);
        auto settings = GetParam(ExportSettingsBlock);
        settings.Exports.Last = none;
        PutParam(ExportSettingsBlock, settings);
        if (c.entry > 0) ChooseEntry(c.entry);
        Script::PressKeys(c.keys);
        if (!c.wentOut) Script::Click(500, 600, MouseButton::Right);
        run(c.format);
        CHECK(+GetParam(ExportSettingsBlock).Exports.Last == (c.wentOut ? c.format : none));
        CHECK(ErrorCode == (c.wentOut ? 0 : ErrorAborted));
    }

    constexpr int zei = 3101, dxf = 3104;
    for (const bool again : {false, true}) {
        auto settings = GetParam(ExportSettingsBlock);
        settings.Exports.Last = dxf;
        PutParam(ExportSettingsBlock, settings);
        Script::PressKeys("Job\r");
        if (again) Script::PressButton("Nein");             // the old file stays
        run(zei);
        CHECK(+GetParam(ExportSettingsBlock).Exports.Last == (again ? dxf : zei));
    }
}

TEST_CASE_FIXTURE(TJob, "where a machine ends moves along with the corner of its tile")
{
    auto plotter = GetParam(PlotterBlock);
    plotter.Datron.EndX = 1, plotter.Datron.EndY = 2;
    PutParam(PlotterBlock, plotter);
    auto program = ReadDinIsoSettings();
    program.EndPositionX = 1, program.EndPositionY = 2;
    StoreDinIsoSettings(program);
    MachineZeroX = 150, MachineZeroY = 100;
    for (const auto& [format, file, end] : {std::tuple{3117, "Job.MCR", "Axyz 1,151,102"}, {3125, "Job.NCI", " 151. 102. "}}) {
        CAPTURE(format);
        Script::PressKeys("Job\r");
        Script::PressKey(Key::F1);
        run(format);
        CHECK(ReadWholeFile(file).find(end) != std::string::npos);
    }
    MachineZeroX = MachineZeroY = 0;
}

TEST_CASE_FIXTURE(TPlotterOnCable, "a laser gets its job down the line, with arcs that turn the other way on its mirrored table")
{
    run(ExportToLaser, true);
    const auto job = Joined(received());
    CHECK(job.starts_with("IN|AP|VL200000|"));
    CHECK(job.find("|PA14000,30000|PD|AA10000,30000,-") != std::string::npos);
    CHECK(job.ends_with("|EO4|EC"));
    CHECK(ErrorCode == 0);
}

TEST_CASE_FIXTURE(TPlotterOnCable, "a plot that is stopped ends with the pen lifted; a missing port is told")
{
    PushKey('\x1B');
    Script::PressButton("Ja");
    CHECK_FALSE(OutputPlot("PD1,1;\r\nPD2,2;\r\n", "PU;\r\n"));
    CHECK(received() == "PU;\r\n");

    std::filesystem::remove("COM2");
    PutParam(PlotterBlock, TPlotterSettings{.Port = {.Port = 99}, .ToFile = 'N'});
    Script::PressButton("OK");
    CHECK_FALSE(OutputPlot("PD1,1;\r\n", "PU;\r\n"));
    CHECK(Script::Done());
    CHECK(ErrorCode == ErrorAborted);
}

TEST_CASE_FIXTURE(TJob, "the port dialog keeps a parity that it doesn't know, and a port without handshake")
{
    PutParam(PlotterBlock, TPlotterSettings{.Port = {.Parity = 'E', .Handshake = HandshakeNone}});
    Script::PressKeys("3\r\rx\r\r\r\r\r");
    RunPlotterPortDialog();
    const auto port = GetParam(PlotterBlock).Port;
    CHECK(port.Port == 3);
    CHECK(port.Parity == 'E');
    CHECK(port.Handshake == HandshakeNone);
}

TEST_CASE_FIXTURE(TJob, "a control program is started once its data file is there, in the format that it reads")
{
    WriteWholeFile("control", "#!/bin/sh\nhead -c 12 Data.* > seen.new && mv seen.new seen\n");
    std::filesystem::permissions("control", std::filesystem::perms::owner_all);
    using S = TDinIsoSettings;
    const struct { int type; TText<255> S::* program; const char *data, *begins; } cases[] = {
        {5, &S::WinPcNcProgram, "Data.TMP", "IN;"}, {9, &S::GieTecProgram, "Data.PLT", "IN;"},
        {8, &S::GieTecProgram, "Data.DXF", "  0\r\nSECTION"}, {8, &S::WinPcNcProgram, "Data.TMP", "%!PS"},
    };
    const auto factory = ReadDinIsoSettings();
    for (const auto& c : cases) {
        CAPTURE(c.begins);
        auto settings = factory;
        settings.ControlProgramType = uint16_t(c.type);
        settings.*c.program = DataFolder + "control";
        settings.StoredOutputFile = DataFolder + c.data;
        StoreDinIsoSettings(settings);
        run(CommandSave);
        for (int waited = 0; waited < 3000 && !FileThere("seen"); waited++) usleep(10'000);
        CHECK(ReadWholeFile("seen").starts_with(c.begins));
        for (const char* name : {"seen", c.data}) RemoveFile(name);
    }
}

TEST_CASE_FIXTURE(TJob, "a control program gets a file of its own, not that of a finished NC program")
{
    constexpr int isel = 9;
    auto settings = ReadDinIsoSettings();
    settings.ControlProgramType = 3;
    settings.StoredDialect = isel;
    settings.IselRemoteProgram = DataFolder + "control";
    StoreDinIsoSettings(settings);
    WriteWholeFile("control", "");            // can't be started
    Script::PressKeys("Finished\r");
    ExportDinIso("Job.TMP", isel);
    WriteWholeFile("Finished.NCP", "finished");
    Script::PressKeys("Sent\r");
    Script::PressButton("OK");
    run(CommandSave);
    CHECK(ReadWholeFile("Finished.NCP") == "finished");
    CHECK(FileByteSize("Sent.NCP") > 0);
}

TEST_CASE_FIXTURE(TJob, "a control program that always reads one file gets it where the user says, asked once")
{
    auto settings = ReadDinIsoSettings();
    settings.ControlProgramType = 6;
    settings.KineticDataFile = DataFolder;     // the factory names a mere folder, too
    StoreDinIsoSettings(settings);
    Script::PressKeys("Sign\r");
    run(CommandSave);
    CHECK(ReadWholeFile("Sign.DIN").find("G1 ") != std::string::npos);
    RemoveFile("Sign.DIN");
    run(CommandSave);
    CHECK(FileThere("Sign.DIN"));
}
