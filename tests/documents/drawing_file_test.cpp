#include "documents/drawing_file.h"

#include <csignal>
#include <cstring>
#include <filesystem>
#include <map>
#include <sstream>
#include <sys/prctl.h>
#include <sys/ptrace.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include "documents/incoming_drawing.h"
#include "documents/new_drawing.h"
#include "documents/projects.h"
#include "paths/hole_dialogs.h"
#include "services/error_reporter.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/relief_header.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/export_settings.h"
#include "store/file_changes.h"
#include "store/layer_choice.h"
#include "store/object_properties.h"
#include "store/path_header.h"
#include "store/screen.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "store/view_marks.h"
#include "support/limits.h"
#include "tools/operation_list.h"
#include "vectorops/profiles/project_profiles.h"

namespace {

// The work files and settings that make up the drawing at hand.
std::map<std::string, std::string> Drawing()
{
    std::map<std::string, std::string> parts;
    for (int layer = 0; layer <= HighestLayer; layer++) parts[LayerFileName(layer)] = ReadWholeFile(LayerFileName(layer));
    for (const char* name : {"RAHMEN.TMP", "EIGENSCH.TMP"}) parts[name] = FileThere(name) ? ReadWholeFile(name) : "";
    parts["texts"] = ReadWholeFile("HS01.TMP").substr(sizeof(TTextStoreHeader));
    for (const int block : {1, 15, 80}) {
        parts[std::to_string(block)].resize(size_t(ParamBlockSizes[block]));
        GetParam(block, parts[std::to_string(block)].data(), size_t(ParamBlockSizes[block]));
    }
    parts["plate"] = std::to_string(PlateExtents.max.x) + ' ' + std::to_string(PlateMargins.left);
    return parts;
}

void MakeDrawing()
{
    TVectorArray path{Start(1, 1), P(9, 1)};
    const size_t start = StartPathHeader(path, 1, InitToolRecord(2), 1);
    for (const auto& r : {Start(0, 0), P(5, 5), TVectorRecord{KindPenUp, 7, 7, 0}, Line(8, 8, -3)}) path.push_back(r);
    FinishPathHeader(path, start);
    WriteVectorFile("Layer0.TMP", path);
    WriteVectorFile("Layer7.TMP", TVectorArray{Start(1, 2, -1012), P(3, 4), P(5, 6, -10001), P(7, 8)});
    WriteObjectProperties(12, "BOHRUN 2.5");
    WriteVectorFile("RAHMEN.TMP", TVectorArray(4, P(50, 60)));

    auto line = DefaultTextLine();
    line.text = "Höhe 5"_t;
    line.layer = 3;
    WriteTextLine(1, line);
    auto header = ReadTextStoreHeader();
    header.note[1] = TextToAnsi("für Jörg"_t);
    WriteTextStoreHeader(header);
    LoadTextStoreHeader();

    TGuideLines guides;
    guides.x[0] = 12.5f;
    PutParam(GuideLinesBlock, guides);
    for (const int row : {7, 40}) {                        // also where there is no layer
        auto tool = ReadToolRecord(row);
        tool.FrText = "Stichel";
        tool.FrS = 0.1f;
        StoreToolRecord(row, tool);
    }
    std::string machining(3825, '\1');
    PutParam(LayerCorrectionBlock, machining.data(), machining.size());
    PlateMargins.left = 17;
    CountAllLayers();
}

struct TSavedDrawing : TEmptyDrawing {
    std::map<std::string, std::string> saved;
    TSavedDrawing()
    {
        CopyFileBytes(ProgramFolder + "G1500010.HZE", "G1500010.HZE");
        ResetTextStore();
        MakeDrawing();
        saved = Drawing();
        REQUIRE(WriteSldFile("Plate.SLD"));
    }
};

[[noreturn]] void SaveForever(const char* name)            // each time a drawing of another x
{
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    for (int x = 1;; x++) {
        WriteVectorFile("Layer0.TMP", TVectorArray(20000, P(float(x), 0)));
        WriteSldFile(name);
    }
}

void Check(const std::map<std::string, std::string>& drawing)
{
    for (const auto& [name, part] : Drawing()) {
        CAPTURE(name);
        CHECK((part == drawing.at(name)));
    }
}

}  // namespace

TEST_CASE_FIXTURE(TSavedDrawing, "a saved drawing comes back, record for record")
{
    Check(saved);                                          // saving changes nothing
    ResetWorkFiles(WorkEverything);
    PlateExtents.max.x = 77;
    PlateMargins.left = 0;
    CHECK(TotalLayerRecords() == 0);
    REQUIRE(ReadSldFile("Plate.SLD", false));
    Check(saved);
    CHECK(CurrentDrawingName() == "Plate.SLD");
    CHECK(TextFromAnsi(CurrentTextStoreHeader.note[1]) == "für Jörg"_t);
}

TEST_CASE_FIXTURE(TSavedDrawing, "a drawing with holes isn't added when the file of properties can't be written")
{
    DeleteFileIfThere("EIGENSCH.TMP");
    std::filesystem::create_directory("EIGENSCH.TMP");
    const auto before = ReadWholeFile("Layer7.TMP");
    Script::PressButton("OK");
    CHECK_FALSE(ReadSldFile("Plate.SLD", true));
    CHECK(Script::Done());
    CHECK((ReadWholeFile("Layer7.TMP") == before));
}

TEST_CASE_FIXTURE(TSavedDrawing, "a merged drawing adds its layers, texts and objects, and nothing else")
{
    const TBoxesAnswered boxes;
    CurrentLayer = 5;
    PlateExtents.max.x = 77;
    SetCurrentDrawingName("Mine.SLD");
    const auto hole = ReadObjectProperties(12);
    WriteObjectProperties(12, "BOHRUN 7");                  // edited since then
    REQUIRE(ReadSldFile("Plate.SLD", true));
    CHECK(VectorRecordCount("Layer0.TMP") == 2 * 19);
    const auto layer = ReadVectorFile("Layer7.TMP");
    REQUIRE(layer.size() == 8);
    CHECK(+layer[0].z == -1012);
    CHECK(+layer[4].z == -1013);                            // an object of its own
    CHECK(ReadObjectProperties(13) == hole);
    CHECK(ReadObjectProperties(12) == "BOHRUN 7");
    CHECK(CountTextLines(3) == 2);
    CHECK(+PlateExtents.max.x == 77);
    CHECK(CurrentDrawingName() == "Mine.SLD");
}

TEST_CASE_FIXTURE(TEmptyDrawing, "what made a path goes with it into the file, out of it and into another drawing, and can't run again")
{
    const auto pathOf = [](int operation) {
        TVectorArray path;
        StartPathHeader(path, 0, {.FEt = 1, .FrS = 1, .WSt = 1}, 0);
        LinkPathToOperation(path, 0, operation);
        path.insert(path.end(), {Start(0, 0), P(5, 0)});
        FinishPathHeader(path, 0);
        return path;
    };
    const auto millInPasses = [&](const TVectorArray& contour, const char* settings) {
        RecordCamOperation(OperationMadeOnce, {}, "of a path that was deleted", {});
        const auto milled = pathOf(RecordCamOperation(OperationContourMilling, contour, settings, contour, 2));
        WriteVectorFile("Layer2.TMP", pathOf(RecordCamOperation(OperationDepthPasses, milled, "passes", milled)));
        CountAllLayers();
    };
    const auto madeOf = [&](size_t path) {
        const auto layer = ReadVectorFile("Layer2.TMP");
        const auto passes = ReadCamOperation(FindPathSource(layer, path * pathOf(0).size()));
        const auto milled = ReadFirstOperation(FindPathSource(layer, path * pathOf(0).size()));
        return passes.Data + ' ' + Text(PathMadeBy(passes)) + ' ' + milled.Data + ' ' + std::to_string(OriginOf(milled).toolRow) + ' ' +
               Text(ReadVectorFile(milled.QueueFile));
    };
    millInPasses({Start(0, 0), P(5, 0), P(5, 5)}, "one");
    const auto one = madeOf(0);
    CHECK(one == "passes 11(0 0) 10(5 0) one 2 11(0 0) 10(5 0) 10(5 5)");
    REQUIRE(WriteSldFile("One.SLD"));

    ResetWorkFiles(WorkEverything);
    millInPasses({Start(7, 7), P(9, 9)}, "other");
    const auto other = madeOf(0);
    REQUIRE(ReadSldFile("One.SLD", true));
    CHECK(madeOf(0) == other);
    CHECK(madeOf(1) == one);
    REQUIRE(WriteSldFile("Both.SLD"));

    REQUIRE(ReadSldFile("One.SLD", false));
    CHECK(madeOf(0) == one);
    CHECK(FindPathOperation(ReadVectorFile("Layer2.TMP"), 0) == NoOperation);
    REQUIRE(ReadSldFile("Both.SLD", false));
    CHECK(madeOf(0) == other);
    CHECK(madeOf(1) == one);

    const auto whole = ReadWholeFile("One.SLD");
    WriteWholeFile("CutOff.SLD", whole.substr(0, whole.size() - 5));
    WriteWholeFile("Older.SLD", whole.substr(0, whole.rfind("VoxaJob")));
    for (const auto* name : {"CutOff.SLD", "Older.SLD"}) {
        CAPTURE(name);
        REQUIRE(ReadSldFile(name, false));
        CHECK(VectorRecordCount("Layer2.TMP") == int(pathOf(0).size()));
        CHECK(FindPathSource(ReadVectorFile("Layer2.TMP"), 0) == NoOperation);
    }
}

TEST_CASE_FIXTURE(TSavedDrawing, "a drawing keeps which layers go out, and in which order")
{
    const auto choose = [](uint8_t third, const char* order) {
        auto layers = GetParam(OutputLayersBlock);
        layers[3] = third;
        PutParam(OutputLayersBlock, layers);
        auto settings = GetParam(ExportSettingsBlock);
        settings.LayerOrder = order;
        PutParam(ExportSettingsBlock, settings);
    };
    const auto chosen = [] { return std::to_string(GetParam(OutputLayersBlock)[3]) + ' ' + GetParam(ExportSettingsBlock).LayerOrder.str(); };
    choose(0, "7 0");
    REQUIRE(WriteSldFile("Chosen.SLD"));
    choose(2, "3");
    REQUIRE(ReadSldFile("Chosen.SLD", true));
    CHECK(chosen() == "2 3");                  // that of the drawing to which it was added
    REQUIRE(ReadSldFile("Chosen.SLD", false));
    CHECK(chosen() == "0 7 0");
    const auto whole = ReadWholeFile("Chosen.SLD");
    WriteWholeFile("Older.SLD", whole.substr(0, whole.rfind("VoxaJob")));
    REQUIRE(ReadSldFile("Older.SLD", false));
    CHECK(chosen() == "1 ");
}

TEST_CASE_FIXTURE(TSavedDrawing, "a drawing keeps the tabs and the plunge angle with which its milling properties are cut")
{
    const auto enter = [](int16_t tabs, float ramp, float hole) {
        auto settings = GetParam(CutOutBlock);
        settings.TabCount = tabs, settings.RampFromVertical = ramp, settings.HoleDiameter = hole;
        settings.TabAngle = settings.TabWidth = settings.TabHeight = ramp / 10;
        PutParam(CutOutBlock, settings);
    };
    const auto entered = [] {
        const auto s = GetParam(CutOutBlock);
        std::ostringstream text;
        text << s.TabCount << ' ' << s.RampFromVertical << ' ' << s.TabAngle << ' ' << s.TabWidth << ' ' << s.TabHeight << ' ' << s.HoleDiameter;
        return text.str();
    };
    enter(4, 30, 5);
    REQUIRE(WriteSldFile("Tabs.SLD"));
    const auto whole = ReadWholeFile("Tabs.SLD");
    int32_t sectionsEnd;
    std::memcpy(&sectionsEnd, &whole[105], sizeof sectionsEnd);
    const size_t size = 18, cuts = size_t(sectionsEnd) - size;
    auto older = whole, damaged = whole;
    older.erase(cuts, size);
    sectionsEnd -= int32_t(size);
    std::memcpy(&older[105], &sectionsEnd, sizeof sectionsEnd);
    damaged.replace(cuts, 4, "\xFF\xFF\xFF\xFF");
    WriteWholeFile("Older.SLD", older);
    WriteWholeFile("Damaged.SLD", damaged);

    enter(0, 20, 7);
    for (const char* name : {"Older.SLD", "Damaged.SLD"}) {
        REQUIRE(ReadSldFile(name, false));
        CHECK(entered() == "0 20 2 2 2 7");
        Check(saved);
    }
    REQUIRE(ReadSldFile("Tabs.SLD", true));
    CHECK(entered() == "0 20 2 2 2 7");                    // those of the drawing to which it was added
    REQUIRE(ReadSldFile("Tabs.SLD", false));
    CHECK(entered() == "4 30 3 3 3 7");
    REQUIRE(ReadSldFile("Older.SLD", false));
    CHECK(entered() == "0 20 2 2 2 7");                    // the user's own come back with the next drawing

    REQUIRE(ReadSldFile("Tabs.SLD", false));
    Script::PressKeys("\r3\r");
    Script::PressKey(Key::F1);
    EditHoleSettings();
    ResetWorkFiles(WorkEverything);
    CHECK(entered() == "3 30 3 3 3 7");                    // what is entered while a drawing is open is theirs, too
}

TEST_CASE_FIXTURE(TSavedDrawing, "what is added to a drawing with other settings says where it is cut otherwise")
{
    std::vector<std::string> boxes;
    Script::LeaveAllBoxes(boxes);
    REQUIRE(ReadSldFile("Plate.SLD", true));
    CHECK(boxes.empty());
    TVectorArray path;
    const size_t start = StartPathHeader(path, 5, InitToolRecord(5), 1);
    for (const auto& r : {Start(0, 0), P(5, 5)}) path.push_back(r);
    FinishPathHeader(path, start);
    WriteVectorFile("Layer5.TMP", path);
    CountAllLayers();
    StoreToolRecord(5, {.FEt = 1, .WSt = 1});
    REQUIRE(WriteSldFile("Paths.SLD"));
    auto tool = ReadToolRecord(7);
    tool.FEt = 4;
    StoreToolRecord(7, tool);
    StoreToolRecord(5, tool);                               // nothing came onto that layer
    LayerActive[0] = 0;
    auto header = ReadTextStoreHeader();
    header.wordSpace = 0.4f;
    WriteTextStoreHeader(header);
    REQUIRE(ReadSldFile("Plate.SLD", true));
    REQUIRE(boxes.size() == 1);
    for (const char* part : {"Leerzeichen", "#0: ausgeschaltet", "#7: 4 mm tief, nicht 0 mm"}) {
        CAPTURE(part);
        CHECK(boxes[0].find(part) != std::string::npos);
    }
    CHECK(boxes[0].find("#5") == std::string::npos);
    REQUIRE(ReadSldFile("Paths.SLD", true));
    CHECK(boxes.back().find("#7") != std::string::npos);
    CHECK(boxes.back().find("#5") == std::string::npos);    // a finished path brings its own tool
}

TEST_CASE_FIXTURE(TSavedDrawing, "vectors that go out alone take the sizes of their holes along")
{
    const auto hole = ReadObjectProperties(12);
    for (const auto contents : {SldVectorsAlone, SldVectorsWithSettings}) {
        REQUIRE(WriteSldFile("Part.SLD", contents, "Layer7.TMP"));
        WriteObjectProperties(12, "BOHRUN 7");
        CreateEmptyFile("Layer5.TMP");
        CurrentLayer = 5;
        REQUIRE(ReadSldFile("Part.SLD", true));
        CHECK(ReadObjectProperties(ObjectNumberOfZ(ReadVectorFile("Layer5.TMP")[0].z)) == hole);
        WriteObjectProperties(12, hole);
    }
}

TEST_CASE_FIXTURE(TSavedDrawing, "a damaged or foreign file leaves the drawing at hand alone")
{
    const auto whole = ReadWholeFile("Plate.SLD");
    const auto with = [&](size_t at, int32_t value) { return std::string(whole).replace(at, 4, reinterpret_cast<const char*>(&value), 4); };
    const struct { const char* what; std::string bytes; } cases[] = {
        {"empty", ""}, {"cut in the header", whole.substr(0, 300)}, {"cut in the texts", whole.substr(0, 400)},
        {"cut in the layers", whole.substr(0, 700)}, {"cut in the last section", whole.substr(0, whole.rfind("VoxaJob") - 1)},
        {"too many texts", with(35, 0x7FFF)}, {"layers before the start", with(77, -100)}, {"layers behind the tools", with(77, 5000)},
        {"tools behind the end", with(85, 2000000000)}, {"a letter", std::string(5000, 'x')}, {"zeros", std::string(5000, '\0')},
    };
    for (const auto& c : cases)
        for (const bool merge : {false, true}) {
            CAPTURE(c.what);
            WriteWholeFile("Damaged.SLD", c.bytes);
            Script::PressButton("OK");
            CHECK_FALSE(ReadSldFile("Damaged.SLD", merge));
            CHECK(Script::Done());
            Check(saved);
        }
}

TEST_CASE_FIXTURE(TSavedDrawing, "a contour whose start is damaged isn't joined to the one before")
{
    WriteVectorFile("Layer0.TMP", TVectorArray{{KindLayer, -4160749568.0f, 0, 0}, Start(1, 1), P(2, 2), Start(NAN, 0),
                                               Line(7, 7, 1), Line(8, 8, 1), Start(3, 3), P(4, 4)});
    REQUIRE(WriteSldFile("Plate.SLD"));
    REQUIRE(ReadSldFile("Plate.SLD", false));
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == "11(1 1) 10(2 2) 11(7 7) 12(7 7 1) 12(8 8 1) 11(3 3) 10(4 4)");
}

TEST_CASE_FIXTURE(TSavedDrawing, "of a newer version only layers and texts are read, and saving won't overwrite it")
{
    auto newer = ReadWholeFile("Plate.SLD");
    newer[174] = 21;
    WriteWholeFile("Newer.SLD", newer);
    PutParam(GuideLinesBlock, TGuideLines());
    Script::PressButton("OK");
    Script::PressButton("OK");                 // the hole's size is left out
    REQUIRE(ReadSldFile("Newer.SLD", false));
    CHECK(CurrentDrawingName() == "");
    CHECK(VectorRecordCount("Layer7.TMP") == 4);
    CHECK(CountTextLines(3) == 1);
    CHECK(+GetParam(GuideLinesBlock).x[0] == -10000);
}

TEST_CASE_FIXTURE(TSavedDrawing, "the oldest drawings end behind their layers, and keep their name")
{
    auto oldest = ReadWholeFile("Plate.SLD");
    int32_t layersEnd;
    std::memcpy(&layersEnd, &oldest[81], sizeof layersEnd);
    oldest.resize(size_t(layersEnd));
    oldest[174] = 3;
    WriteWholeFile("Oldest.SLD", oldest);
    Script::PressButton("OK");                 // the hole's size isn't in there
    REQUIRE(ReadSldFile("Oldest.SLD", false));
    CHECK(CurrentDrawingName() == "Oldest.SLD");
    CHECK(VectorRecordCount("Layer7.TMP") == 4);
    CHECK(CountTextLines(3) == 1);
}

TEST_CASE_FIXTURE(TSavedDrawing, "a text whose font is missing asks for another one, and nothing changes when there is none")
{
    auto file = ReadWholeFile("Plate.SLD");
    file.replace(file.find("G1500010.HZE"), 12, "Missing9.HZE");
    WriteWholeFile("Other.SLD", file);
    Script::PressKeys("\x1B");
    Script::PressButton("Ja");
    CHECK_FALSE(ReadSldFile("Other.SLD", false));
    Check(saved);

    Script::PressKeys("\r");
    CHECK(ReadSldFile("Other.SLD", false));
    CHECK(ReadTextLine(1).font == "G1500010.HZE");
}

TEST_CASE_FIXTURE(TSavedDrawing, "on a full disk neither the saved drawing nor the one at hand is lost")
{
    const auto before = ReadWholeFile("Plate.SLD");
    WriteVectorFile("Layer9.TMP", TVectorArray(2000, P(1, 1)));
    saved = Drawing();
    {
        const TFullDisk full(20000);
        Script::PressButton("OK");
        CHECK_FALSE(WriteSldFile("Plate.SLD"));
    }
    CHECK((ReadWholeFile("Plate.SLD") == before));
    Check(saved);
    REQUIRE(WriteSldFile("Large.SLD"));
    LayerActive[9] = 0;
    {
        const TFullDisk full(20000);
        Script::PressButton("OK");
        CHECK_FALSE(ReadSldFile("Large.SLD", false));
    }
    Check(saved);
    CHECK(LayerActive[9] == 0);
    REQUIRE(ReadSldFile("Large.SLD", false));
    CHECK(LayerActive[9] == 1);                            // that was another drawing's
}

TEST_CASE_FIXTURE(TSavedDrawing, "a relief that an earlier version has saved with the drawing comes back")
{
    TReliefHeader header;
    header.Rows = header.Columns = 2;
    const std::string relief = std::string(reinterpret_cast<const char*>(&header), sizeof header) + "12345678";
    const auto sized = [](const std::string& part) {
        const auto size = int32_t(part.size());
        return std::string(reinterpret_cast<const char*>(&size), sizeof size) + part;
    };
    const auto whole = ReadWholeFile("Plate.SLD"), plate = whole.substr(0, whole.rfind("VoxaJob")) + "VoxaRel1" + sized("a checksum");
    WriteWholeFile("Relief.SLD", plate + sized(relief) + "VoxaJob1");
    REQUIRE(ReadSldFile("Relief.SLD", false));
    Check(saved);
    CHECK(ReadWholeFile(ReliefFileName) == relief);
    WriteWholeFile("Cut off.SLD", plate + sized(relief).substr(0, relief.size()));
    REQUIRE(ReadSldFile("Cut off.SLD", false));
    Check(saved);
    CHECK(ReadWholeFile(ReliefFileName) != relief);
}

TEST_CASE_FIXTURE(TSavedDrawing, "a kill in the middle of a save leaves a whole drawing")
{
    for (int milliseconds = 1; milliseconds < 40; milliseconds += 3) {
        CAPTURE(milliseconds);
        const pid_t program = fork();
        if (program == 0) SaveForever("Killed.SLD");
        while (!FileThere("Killed.SLD")) usleep(1000);
        usleep(useconds_t(milliseconds * 1000));
        kill(program, SIGKILL);
        waitpid(program, nullptr, 0);
        REQUIRE(ReadSldFile("Killed.SLD", false));
        const auto layer = ReadVectorFile("Layer0.TMP");
        REQUIRE(layer.size() == 20000);
        CHECK(+layer.front().x == +layer.back().x);
    }
}

TEST_CASE_FIXTURE(TSavedDrawing, "a failed write is told once")
{
    Script::PressButton("OK");
    CHECK_FALSE(WriteSldFile("NoFolder\\Plate.SLD"));
    ReportCamError();                                      // a second box would wait for ever
    CHECK(Script::Done());
}

TEST_CASE_FIXTURE(TSavedDrawing, "parked and selected elements are saved with their layer")
{
    CurrentLayer = 7;
    SelectWholeCurrentLayer();
    ParkSelection();
    CurrentLayer = 0;
    SelectWholeCurrentLayer();
    ResetTextStore();
    CHECK(CheckDrawingContent().layers);
    REQUIRE(WriteSldFile("Plate.SLD"));
    REQUIRE(ReadSldFile("Plate.SLD", false));
    RestoreParkedSelection();
    CHECK_FALSE(SelectionActive);
    for (const char* part : {"Layer0.TMP", "Layer7.TMP", "EIGENSCH.TMP"}) CHECK((Drawing().at(part) == saved.at(part)));
}

TEST_CASE_FIXTURE(TSavedDrawing, "impossible tools in a file's paths don't reach the drawing")
{
    const auto pathWith = [](const TToolRecord& tool, const TVectorRecord& within) {
        TVectorArray path;
        const size_t start = StartPathHeader(path, 1, tool, 0);
        path.insert(path.end(), {Start(0, 0), within, P(5, 5)});
        FinishPathHeader(path, start);
        return path;
    };
    const TToolRecord good{.FrText = "Stichel", .FEt = 2, .WSt = 3};
    const struct { const char* what; TVectorArray file, layer; bool told = true; } cases[] = {
        {"rapid moves in the material", pathWith({.FEt = 30, .Off = -5, .WSt = 3}, P(1, 1)), pathWith(InitToolRecord(0), P(1, 1))},
        {"a speed that is no number", pathWith({.Spd = NAN}, P(1, 1)), pathWith(InitToolRecord(0), P(1, 1))},
        {"a depth among contours", {Start(0, 0), {KindToolDepths, 2, 5000, 1}, P(5, 5)}, {Start(0, 0), P(5, 5)}},
        {"a line of its own in the name", pathWith({.FrText = "a\nM3"}, P(1, 1)), pathWith({.FrText = "a M3"}, P(1, 1)), false},
        {"a slower feed", pathWith(good, {KindToolDepths, 0.5f, 2, 1}), pathWith(good, {KindToolDepths, 0.5f, 2, 1}), false},
    };
    const auto bytes = [](const TVectorArray& r) { return std::string(reinterpret_cast<const char*>(r.data()), r.size() * sizeof r[0]); };
    for (const auto& c : cases) {
        CAPTURE(std::string(c.what));
        WriteVectorFile("Layer0.TMP", c.file);
        REQUIRE(WriteSldFile("Plate.SLD"));
        if (c.told) Script::PressButton("OK");
        REQUIRE(ReadSldFile("Plate.SLD", false));
        CHECK(Script::Done());
        CHECK((ReadWholeFile("Layer0.TMP") == bytes(c.layer)));
    }
}

namespace {

std::map<std::string, std::string> WorkAfterRestart()
{
    FinishInterruptedChanges();
    OpenParameterStore();
    for (const auto& folder : {DataFolder, ProjectFolder()}) DeleteUnfinishedFiles(folder);
    ClearAfterOldDrawing();
    auto work = Drawing();
    work["plate"] = std::to_string(GetParam(ViewBlock).Plate.max.x);
    work["name"] = CurrentDrawingName();
    work["saved"] = ReadWholeFile("Out.SLD") + std::to_string(FileByteSize("Out.PRO"));
    work["relief"] = ReadWholeFile("RELAR0.TMR");
    for (const auto& file : FindEntries(ProjectFolder() + "*.*")) work[file.name] = ReadWholeFile(ProjectFolder() + file.name);
    return work;
}

// The system ends the process at this call of those that write, rename or remove a file. False: it came to its end before.
// The caller mustn't have drawn much: the toolkit starts threads for that, and a fork would wait for them in vain.
template <class F>
bool KilledAtStep(int step, F work)
{
    const pid_t program = fork();
    if (program == 0) {
        ptrace(PTRACE_TRACEME, 0, nullptr, nullptr);
        raise(SIGSTOP);
        work();
        _exit(0);
    }
    int status = 0;
    waitpid(program, &status, 0);
    ptrace(PTRACE_SETOPTIONS, program, nullptr, PTRACE_O_TRACESYSGOOD | PTRACE_O_EXITKILL);
    while (step > 0 && ptrace(PTRACE_SYSCALL, program, nullptr, nullptr) == 0 && waitpid(program, &status, 0) > 0 && WIFSTOPPED(status)) {
        __ptrace_syscall_info call{};
        ptrace(PTRACE_GET_SYSCALL_INFO, program, sizeof call, &call);
        step -= call.op == PTRACE_SYSCALL_INFO_ENTRY && (call.entry.nr == SYS_write || call.entry.nr == SYS_rename || call.entry.nr == SYS_unlink);
    }
    if (!WIFSTOPPED(status)) return false;
    kill(program, SIGKILL);
    waitpid(program, nullptr, 0);
    return step == 0;
}

}  // namespace

TEST_CASE_FIXTURE(TSavedDrawing,
                  "a kill in the middle of opening, saving or packing leaves the old work or the new one, with its name, plate, tools and project")
{
    ForceFolders(ProjectFolder());
    CopyFileBytes("Plate.SLD", ProjectFolder() + "_Project.SLD");
    WriteWholeFile(ProjectFolder() + "New.PLI", "new");
    REQUIRE(WriteProjectFile("Plate.PRO"));
    ResetWorkFiles(WorkEverything);
    WriteVectorFile("Layer3.TMP", TVectorArray{Start(3, 3), P(4, 4)});
    PlateExtents.max.x = 77;
    REQUIRE(WriteSldFile("Old.SLD"));
    const auto oldWork = [] {
        ReadSldFile("Old.SLD", false);
        DeleteFolderFiles(ProjectFolder());
        WriteWholeFile(ProjectFolder() + "Old.PLI", "old");
        for (const char* name : {"RELAR0.TMR", "Out.SLD", "Out.PRO"}) WriteWholeFile(name, "old");
        return WorkAfterRestart();
    };
    bool (*const changes[])() = {
        [] { return ReadSldFile("Plate.SLD", false); }, [] { return LoadProjectFile("Plate.PRO"); },
        [] { return WriteSldFile("Out.SLD"); }, [] { return WriteProjectFile("Out.PRO"); },
    };
    for (const auto change : changes) {
        const auto before = oldWork();
        REQUIRE(!KilledAtStep(1'000'000, change));
        const auto after = WorkAfterRestart();
        REQUIRE((before != after));
        int step = 1;
        for (oldWork(); KilledAtStep(step, change); oldWork(), step += 1 + step / 6) {
            CAPTURE(step);
            const auto work = WorkAfterRestart();
            CHECK((work == before || work == after));
        }
        CHECK(step > 1);
    }
}
