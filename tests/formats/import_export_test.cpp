#include "formats/import_export.h"

#include "documents/drawing_file.h"
#include "edit/user.h"
#include "services/current_command.h"
#include "services/error_reporter.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "store/export_settings.h"
#include "store/layer_choice.h"
#include "store/layer_window.h"
#include "store/screen.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/status_message.h"

namespace {

TLayerFlags Chosen;

struct TOutputTest : TEmptyDrawing {
    TOutputTest()
    {
        for (const int layer : {2, 5, 9}) WriteVectorFile(LayerFileName(layer), TVectorArray{Start(float(layer), 0), P(float(layer), 9)});
        Chosen = {};
        Chosen[2] = Chosen[5] = Chosen[9] = Chosen[12] = 1;
        LayerWindowProc = [](int, TLayerFlags& flags) { flags = Chosen; return true; };
    }
    ~TOutputTest() { LayerWindowProc = nullptr; }
};

}  // namespace

TEST_CASE_FIXTURE(TOutputTest, "layers go out in the order that the user wrote, the others after them")
{
    auto settings = GetParam(ExportSettingsBlock);
    const struct { const char* text; TOutputLayerList order; } cases[] = {
        {"", {2, 5, 9, 12}}, {"9, 5", {9, 5, 2, 12}}, {"5 5 3 99999999999 12", {5, 12, 2, 9}}, {"x-9", {9, 2, 5, 12}},
    };
    for (const auto& c : cases) {
        CAPTURE(c.text);
        settings.LayerOrder = c.text;
        PutParam(ExportSettingsBlock, settings);
        CHECK(ChooseOutputLayers(OutputDrawing) == c.order);
    }
    LayerWindowProc = nullptr;
    CHECK(ChooseOutputLayers(OutputDrawing).empty());
}

TEST_CASE_FIXTURE(TOutputTest, "formats with layers of their own get the drawing's numbers, also where others stay out")
{
    PutParam(OutputFolderBlock, TText<255>(DataFolder));
    const struct { int code; const char *name, *layers[3]; } cases[] = {
        {3104, "Out.DXF", {"  8\r\n2\r\n", "  8\r\n5\r\n", "  8\r\n9\r\n"}},
        {3105, "Out.TXT", {"BT 2 0 0", "BT 5 0 0", "BT 9 0 0"}},
        {3124, "Out.MCR", {"YC,  2;", "YC,  5;", "YC,  9;"}},
    };
    for (const auto& c : cases) {
        CAPTURE(c.name);
        REQUIRE(WriteLayersForExport(SelectionFile, {2, 5, 9}, false));
        Script::PressKeys(c.name + std::string("\r"));
        if (c.code == 3104) Script::PressKey(Key::F1);
        RunFormat(c.code, SelectionFile);
        for (const auto* layer : c.layers) CHECK(ReadWholeFile(c.name).find(layer) != std::string::npos);
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "from the drawing to a file: layers, format, name")
{
    auto tool = ReadToolRecord(2);
    tool.WSt = 1;
    StoreToolRecord(2, tool);
    WriteVectorFile("Layer2.TMP", TVectorArray{Start(20, 20), P(90, 20), P(90, 80)});
    CountAllLayers();
    PutParam(OutputFolderBlock, TText<255>(DataFolder));
    LayerWindowProc = RunLayerWindow;
    CursorX = CursorY = 0;                                 // the menu opens there
    Script::Click(1199, 13);                               // all layers
    ChooseEntry("LG1:");
    Script::PressKeys("Job\r");
    Script::PressKeys("\r\r");                             // its options
    RunOutputCommand(OutputPaths);
    LayerWindowProc = nullptr;
    const auto records = ReadVectorFile("Job.LG1");
    REQUIRE(records.size() == 16);
    CHECK(Text({records.begin() + PathHeaderLength, records.end()}) == "11(20 20) 10(90 20) 10(90 80) 9(0 0)");
    CHECK(Text(ReadVectorFile("Layer2.TMP")) == "11(20 20) 10(90 20) 10(90 80)");
}

TEST_CASE_FIXTURE(TOutputTest, "a running number is used up by an output, not by one that was cancelled")
{
    CopyFileBytes(ProgramFolder + "G1500010.HZE", "G1500010.HZE");
    StoreToolRecord(0, {.FEt = 1, .FrS = 1, .WSt = 1});
    auto line = DefaultTextLine();
    line.text = "\b041";
    line.layer = 0;
    WriteTextLine(1, line);
    PutParam(OutputFolderBlock, TText<255>(DataFolder));
    Chosen = {1};
    for (const bool cancelled : {true, false}) {
        CursorX = CursorY = 0;
        if (cancelled) Script::PressKeys("\x1B");
        else ChooseEntry("LG1:"), Script::PressKeys("Job\r"), Script::PressKeys("\r\r");
        RunOutputCommand(OutputPaths);
        CHECK(ReadTextLine(1).text.str() == (cancelled ? "\b041" : "\b042"));
    }
    for (const char* keys : {"Job\r", "\x1B"}) {            // a second format was cancelled, but the first has gone out
        ChooseEntry("SLD:");
        Script::PressKeys(keys);
        if (*keys == 'J') Script::PressButton("OK");
    }
    Script::PressKeys("\x1B");
    RunMultipleExport();
    CHECK(ReadTextLine(1).text.str() == "\b043");
    CHECK(Script::Done());
}

TEST_CASE_FIXTURE(TOutputTest, "an output without anything to put out says so")
{
    for (const int layer : {2, 5, 9}) WriteVectorFile(LayerFileName(layer), {});
    for (const auto output : {+[] { RunOutputCommand(OutputPaths); }, OutputToMachineModule}) {
        Script::PressButton("OK");
        output();
        ReportCamError();                                  // as the main loop does
        CHECK(Script::Done());
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "one drawing goes out in several formats, and again in the last one that wasn't cancelled")
{
    auto tool = ReadToolRecord(0);
    tool.WSt = 1, tool.FEt = 2;
    StoreToolRecord(0, tool);
    Restart("11(20 20) 10(90 20)");
    CountAllLayers();
    PutParam(OutputFolderBlock, TText<255>(DataFolder));
    auto settings = GetParam(ExportSettingsBlock);
    settings.DrawingWentOut = 1;                           // "Export graphics" came before
    PutParam(ExportSettingsBlock, settings);
    constexpr int ascii = 5, dinIso = 7;
    for (const char* name : {"First\r", "Second\r"}) {
        ChooseEntry(dinIso);
        Script::PressKey(Key::F1);
        Script::PressKeys(name);
    }
    ChooseEntry(ascii);
    Script::PressKeys("\x1B\x1B");                         // its file dialog, then the menu
    RunMultipleExport();

    Script::PressKeys("Third\r");
    ExportWithStoredFormat();
    for (const char* name : {"First.TXT", "Second.TXT", "Third.TXT"})
        for (const char* block : {"Z-2", "G1 X90"}) CHECK(ReadWholeFile(name).find(block) != std::string::npos);
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == "11(20 20) 10(90 20)");
    CHECK(Script::Done());
}

TEST_CASE_FIXTURE(TDrawingUser, "a drawing file among the outputs of tool paths holds the drawing that they are made from")
{
    StoreToolRecord(0, {.FEt = 2, .WSt = 1});
    Restart("11(20 20) 10(90 20)");
    CountAllLayers();
    PutParam(OutputFolderBlock, TText<255>(DataFolder));
    ChooseEntry("SLD:");
    Script::PressKeys("Whole\r");
    Script::PressButton("OK");                             // no note
    Script::PressKeys("\x1B");
    RunMultipleExport();
    CHECK(Script::Done());
    WriteVectorFile("Layer0.TMP", {});
    REQUIRE(ReadSldFile("Whole.SLD", false));
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == "11(20 20) 10(90 20)");
}

TEST_CASE_FIXTURE(TOutputTest, "the same format again puts out what went out last, and its layers")
{
    StoreToolRecord(2, {.FEt = 1, .FrS = 1, .WSt = 1});
    PutParam(OutputFolderBlock, TText<255>(DataFolder));
    std::string drawing;
    for (const auto mode : {OutputDrawing, OutputPaths}) {
        CAPTURE(int(mode));
        Chosen = {};
        Chosen[2] = 1;
        const auto options = mode == OutputDrawing ? "\r\r\r" : "\r\r";
        ChooseEntry("LG1:");
        Script::PressKeys("First\r");
        Script::PressKeys(options);
        RunOutputCommand(mode);
        CHECK(ShowLeftMessages());            // which file it is
        Script::PressKeys("Again\r");
        Script::PressKeys(options);
        ExportWithStoredFormat();
        CHECK(Script::Done());
        const auto first = ReadWholeFile("First.LG1");
        CHECK((!first.empty() && first != std::exchange(drawing, first)));
        CHECK((ReadWholeFile("Again.LG1") == first));
        for (const char* name : {"First.LG1", "Again.LG1"}) DeleteFileIfThere(name);
    }
}
