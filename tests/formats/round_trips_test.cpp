// Drawings made from a seed go out in every format that the program also reads, come back into an empty drawing, and go out and come back
// once more. The machine then has to cut what it cut before, but for what the format can't hold: the table says what it holds.
// VOXA_TRIPS=5000 runs so many seeds, VOXA_FIRST_TRIP names the first one, VOXA_FORMAT a part of the name of the only format. Rows that are
// known to go wrong say so and are left out, unless VOXA_KNOWN=1 asks for them.
#include <cstring>
#include <filesystem>
#include <set>

#include "documents/drawing_export.h"
#include "documents/drawing_file.h"
#include "documents/new_drawing.h"
#include "formats/din_iso_import.h"
#include "formats/dxf/dxf_export.h"
#include "formats/import_export.h"
#include "machining/inspection.h"
#include "machining/workshop.h"
#include "paths/hole_properties.h"
#include "post/job.h"
#include "post/writer.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/quiet_files.h"
#include "services/whole_files.h"
#include "shell/parameter_defaults.h"
#include "store/drawing_texts.h"
#include "store/elements.h"
#include "store/export_settings.h"
#include "store/text_store.h"
#include "text/text_objects.h"
#include "tools/element_classes.h"

namespace {

using namespace Inspection;

enum THolds {
    Depths = 1, Tools = 2,                    // of tool paths; in a drawing the layers choose the tools
    Marks = 4, Objects = 8,                   // "Cut out" and "Pocket, hole" of elements
    Feeds = 16,                               // of the tools
    Everything = Depths | Tools | Marks | Objects | Feeds, NotMeant = -1,
};

struct TFormat {
    const char* name;
    int exported; const char* exportSteps;
    int imported; const char* importSteps;    // 0: the file is opened
    int ofPaths, ofDrawings;                  // what it holds; NotMeant: nobody writes such a file
    double tolerance = 0.05;                  // millimetres; arcs may stray from large curves by most of them
    const char* known = nullptr;
};

constexpr TFormat Formats[] = {
    {"SLD with settings", 3132, "Trip", 0, "Trip.SLD", Depths | Tools | Feeds, Everything},
    {"SLD", 3131, "Trip", 3014, "Trip.SLD", Depths | Tools | Feeds, Everything},
    {"LG1", 3106, "Trip f1 f1", 3014, "Trip.LG1", Depths | Tools, Depths | Tools | Marks},
    {"H2R", 3111, "Trip f1", 3014, "Trip.H2R", 0, Tools},
    {"DIN/ISO", 3107, "f1 Trip", 3027, "Trip.TXT f1", Depths | Tools | Feeds, NotMeant},
    {"Mastercam NCI", 3125, "Trip f1", 3019, "#1 Trip", Depths | Tools | Feeds, NotMeant},
    {"LOG", 3129, "Trip", 3029, "Trip", Depths | Tools | Feeds, Depths},
    {"SOR", 3118, "Trip f1", 3022, "Trip enter", Depths | Tools, Depths},
    {"DXF", 3104, "Trip f1", 3026, "Trip", Tools, Tools},
    {"DXF with polylines", 3104, "Trip f1", 3026, "Trip", Tools, Depths | Tools},
    {"HP-GL", 3103, "Trip", 3008, "Trip.PLT", 0, Tools, 0.06},
    {"ASCII", 3105, "Trip", 3016, "Trip", 0, Depths | Tools | Marks},
    {"EPS", 3102, "f1 Trip", 3006, "Trip.EPS", 0, 0},
    {"Generic CADD", 3124, "Trip", 3017, "Trip", 0, 0},
    {"Baublys DIG", 3122, "Trip", 3021, "Trip", 0, 0},
    {"Baublys MW3", 3126, "Trip", 3024, "Trip", Tools, Depths},
    {"ZEI character", 3101, "Trip", 3002, "Trip01.ZEI enter enter", 0, Depths, 0.1},
    {"ZEI project", 3127, "Trip", 3003, "Trip101.ZEI enter", 0, Depths, 0.1},
};

struct TShape {
    const char* words;
    TVectorArray records;                     // around 0, 0; nothing: it is a text
    int mark = NoMark;
    const char* object = nullptr;
};

struct TTrip {
    std::mt19937 random;
    double size = 1, left = 0, bottom = 0;
    float infeed = 1;
    bool withPaths = false;
    std::vector<TShape> shapes;

    int below(int count) { return int(random() % unsigned(count)); }
    float between(double low, double high) { return float(size * (low + (high - low) * below(101) / 100)); }

    TShape shape()
    {
        const float w = between(5, 10), h = between(4, 9), r = between(3, 9);
        const int turned = below(4);
        const auto arc = [&](int degrees) {
            TVectorArray points;
            for (int i = 0; i <= degrees; i++) points.push_back({KindPoint, float(r * std::cos(i * M_PI / 180)), float(r * std::sin(i * M_PI / 180))});
            return points;
        };
        const TVectorRecord start{KindContour, -w, -h};
        switch (below(13)) {
        case 0: return {"a circle", AroundCentre(360, [=](double) { return r; })};
        case 1: return {"a circle the other way round", Turned(AroundCentre(360, [=](double) { return r; }))};
        case 2: return {"a half circle, closed", TVectorArray{{KindContour, -r, 0}} + arc(180 - 45 * turned) + TVectorArray{{KindPoint, -r, 0}}};
        case 3: return {"a line with an arc", TVectorArray{{KindContour, r, -h}} + arc(90 + 30 * turned)};
        case 4: return {"a star", Star(random, 7, 4 * size, 10 * size)};
        case 5: return {"a line", {start, {KindPoint, 0, h}, {KindPoint, w, 0}}};
        case 6: return {"a line 0.4 deep", {start, {KindLine, -w, -h, 0.4f}, {KindLine, 0, h, 0.4f}, {KindLine, w, 0, 0.4f}}};
        case 7: return {"a line that slopes down", {start, {KindLine, w, -h, 0.8f}, {KindPoint, w, h}, {KindPoint, -w, h}}};
        case 8: return {"a rectangle with a tab", {start, {KindPoint, w, -h}, {KindPoint, w, -h / 2}, {KindLine, w, -h / 2, 0.5f}, {KindLine, w, h / 2, 0.5f},
                                                   {KindPoint, w, h}, {KindPoint, -w, h}, {KindPoint, -w, -h}}};
        case 9: return {"a drill mark", {{KindContour, w, h}, {KindPoint, w, h}}, NoMark, turned < 2 ? "BOHRUN" : nullptr};
        case 10: return {"two rectangles that begin at one corner", Rectangle(-w, -h, w, h) + Rectangle(-w, -h, 0, 0)};
        case 11: return {"a group", Rectangle(-w, -h, w, h) + Rectangle(-w / 2, -h / 2, w / 2, h / 2)};
        default: return {"a text"};
        }
    }
    TShape rarerShape()
    {
        const float w = between(5, 10), h = between(4, 9), r = between(3, 9);
        switch (below(5)) {
        case 0: {
            TVectorArray helix{{KindContour, r, 0}};
            for (int i = 0; i <= 72; i++) {
                const double angle = i * M_PI / 18;
                helix.push_back({KindLine, float(r * std::cos(angle)), float(r * std::sin(angle)), 0.8f * float(std::min(i, 36)) / 36});
            }
            return {"a helix 0.8 deep", helix};
        }
        case 1: return {"a narrow slot", Rectangle(-w, 0, w, 0.1 * size)};
        case 2: {
            TVectorArray rounded;
            for (int corner = 0; corner < 4; corner++)
                for (int i = 0; i <= 18; i++) {
                    const double angle = (corner * 90 + i * 5) * M_PI / 180;
                    const double x = (corner == 0 || corner == 3 ? 1 : -1) * w / 2 + r / 3 * std::cos(angle);
                    const double y = (corner < 2 ? 1 : -1) * h / 2 + r / 3 * std::sin(angle);
                    rounded.push_back({uint8_t(rounded.empty() ? KindContour : KindPoint), float(x), float(y)});
                }
            rounded.push_back({KindPoint, rounded[0].x, rounded[0].y});
            return {"a rounded rectangle", rounded};
        }
        case 3: {
            TVectorArray waves{{KindContour, -w, 0}};
            for (int i = 1; i <= 200; i++) waves.push_back({KindPoint, -w + 2 * w * float(i) / 200, float(h / 2 * std::sin(i * M_PI / 20))});
            return {"waves", waves};
        }
        default: return {"a ring", AroundCentre(180, [=](double) { return r; }) + Turned(AroundCentre(90, [=](double) { return r / 2; }))};
        }
    }
    explicit TTrip(unsigned seed) : random(seed)
    {
        constexpr double sizes[] = {1, 1, 0.3, 20};
        withPaths = below(2) == 1;
        size = sizes[below(4)];
        for (int count = 1 + below(6); count > 0; count--) {
            shapes.push_back(shape());
            const auto& records = shapes.back().records;
            const bool closed = records.size() > 2 && SamePoint(records.front(), records.back());
            if (closed && below(2) == 1) shapes.back().mark = below(2) == 1 ? MarkInside : MarkOutside;
        }
        for (int count = below(3); count > 0; count--) shapes.push_back(rarerShape());
        constexpr double places[] = {0, 0, -70, 900};
        left = places[below(4)], bottom = places[below(4)];
        if (below(3) == 0) infeed = 0.4f;
    }
    std::string told() const
    {
        std::string text = withPaths ? "\"Output tool paths\"" : "\"Export graphics\"";
        for (const auto& shape : shapes) {
            text += std::string("\n  - ") + shape.words + (shape.object ? ", a hole" : "");
            text += shape.mark == MarkInside ? ", cut out inside" : shape.mark == MarkOutside ? ", cut out outside" : "";
        }
        const auto place = std::to_string(int(left)) + ' ' + std::to_string(int(bottom));
        return text + "\n  size " + std::to_string(size) + ", at " + place + (infeed < 1 ? ", in passes" : "");
    }
};

struct TTraveller : TMachinist {
    static constexpr int OtherLayer = 3;
    std::vector<std::string> boxes;

    TTraveller()
    {
        ConnectDrawingTexts();
        CopyFileBytes(ProgramFolder + "LatoB.HZE", "LatoB.HZE");
        watch();
        ScreenMaxX = 699, ScreenMaxY = 719, SidePanelX = 600;
        WorkRight = WorkLeft + 300, WorkBottom = WorkTop + 200;
    }
    ~TTraveller() { DrawingTexts = {}; }
    void watch()
    {
        Script::Start(700, 720);
        Script::LeaveAllBoxes(boxes);
    }

    static void fitArcs(float tolerance)      // 0: none
    {
        auto general = GetParam(GeneralBlock);
        general.ArcTolerance = tolerance;
        PutParam(GeneralBlock, general);
    }
    static void beginAnew(const TTrip& trip, const TFormat& format)
    {
        SetAllParamDefaults();
        ResetNcSettings();
        PutParam(OutputFolderBlock, DataFolder);
        PutParam(ImportFolderBlock, DataFolder);
        auto general = GetParam(GeneralBlock);
        general.IsoImportOptions |= 12;       // with depths and tools
        PutParam(GeneralBlock, general);
        auto exports = GetParam(ExportSettingsBlock);
        exports.DxfEntities = format.name == std::string_view("DXF") ? DxfLinesAndArcs : DxfPolylines;
        PutParam(ExportSettingsBlock, exports);
        const float radius = float(0.5 * trip.size);
        for (int layer = 0; layer <= HighestLayer; layer++)
            StoreToolRecord(layer, {.FEt = 1, .Off = 2, .FrS = radius, .SnR = radius, .VXY = layer == 0 ? 1.5f : 0.03f,
                .EVZ = layer == 0 ? 0.4f : 0.015f,
                                    .WSt = uint16_t(layer + 1), .STi = trip.infeed});
        PlateExtents = {{KindBoxMin, -3000, -3000}, {KindBoxMax, 3000, 3000}};
        clear();
    }
    static void clear()
    {
        EmptyWorkFiles(WorkLayers | WorkTexts | WorkObjectProperties | WorkSelection | WorkUndo);
        ResetTextStore();
        CurrentLayer = 0;
    }
    static void draw(const TTrip& trip, int holds)
    {
        std::map<int, TVectorArray> layers;
        for (size_t i = 0; i < trip.shapes.size(); i++) {
            const auto& shape = trip.shapes[i];
            const int layer = i % 2 == 0 ? 0 : OtherLayer;
            const double x = trip.left + 30 * trip.size * double(i % 3), y = trip.bottom + 30 * trip.size * double(i / 3);
            if (shape.records.empty()) write(layer, x, y, 10 * trip.size);
            auto records = Moved(shape.records, 0, x, y);
            for (auto& r : records)
                if (r.kind == KindContour && holds & Marks) r.z = float(shape.mark);
            if (shape.object && holds & Objects) REQUIRE(AssignObjectProperty(records, shape.object, "2"));
            if (!std::strcmp(shape.words, "a group")) JoinToGroup(records);
            layers[layer] = layers[layer] + records;
        }
        for (const auto& [layer, records] : layers) WriteVectorFile(LayerFileName(layer), records);
        CountAllLayers();
    }
    static void write(int layer, double x, double y, double height)
    {
        auto line = DefaultTextLine();
        line.x = float(x), line.y = float(y), line.height = float(height);
        line.font = "LatoB.HZE", line.text = "S8", line.layer = int16_t(layer);
        WriteTextLine(ReadTextStoreHeader().lineCount + 1, line);
    }

    static bool collect(bool withPaths)
    {
        TOutputLayerList layers;
        for (int layer = 0; layer <= HighestLayer; layer++) layers.push_back(layer);
        WriteVectorFile("Job.TMP", {});
        return WriteLayersForExport("Job.TMP", layers, withPaths, false);
    }
    void travel(const TFormat& format, bool withPaths)
    {
        fitArcs(0.01f);
        for (const auto& file : std::filesystem::directory_iterator("."))
            if (UpperCaseGerman(file.path().filename().string()).starts_with("TRIP")) std::filesystem::remove(file);
        collect(withPaths);
        run(format.exported, format.exportSteps);
        clear();
        if (format.imported > 0) run(format.imported, format.importSteps);
        else LoadDrawingFile(format.importSteps);
        constexpr int characters = 3002;      // a long drawing fills several files, and each comes in by itself
        if (format.imported == characters && FileThere("Trip02.ZEI")) run(characters, "Trip02.ZEI enter enter");
    }
    void run(int command, const char* steps)
    {
        CursorX = CursorY = 100;
        MouseButtons = MouseNone;
        ErrorCode = 0;
        Plan(steps);
        CurrentCommand = command;
        DispatchImportExport("Job.TMP");
        if (Script::Done()) return;
        boxes.push_back("command " + std::to_string(command) + " ended early");
        watch();
    }

    using TCuts = std::map<int, std::vector<TLine>>;
    static std::string program()
    {
        fitArcs(0);
        if (!collect(true)) return {};
        WriteDinIsoProgram("Job.TMP", "JOB.TXT", "JOB", NcStoredFile, 0);
        return ReadWholeFile("JOB.TXT");
    }
    int heldAfterAll(int holds) const         // the user was told that layers are lost
    {
        constexpr int messageLayersLost = 4760;
        return std::ranges::count(boxes, GetProgramText(messageLayersLost)) > 0 ? holds & ~Tools : holds;
    }
};

TTraveller::TCuts Held(const TTraveller::TCuts& cuts, int holds)
{
    TTraveller::TCuts held;
    for (const auto& [tool, lines] : cuts)
        for (auto line : lines) {
            if (!(holds & Depths)) line.a.z = line.b.z = 1;
            held[holds & Tools ? tool : 0].push_back(line);
        }
    return held;
}

std::string PlaceText(TPoint p)
{
    char text[80];
    std::snprintf(text, sizeof text, "%.3f,%.3f", p.x, p.y);
    return text;
}

std::string Difference(const TTraveller::TCuts& wanted, const TTraveller::TCuts& found, double tolerance)
{
    for (const auto& [tool, lines] : wanted)
        if (!found.contains(tool)) return "tool " + std::to_string(tool) + " cuts nothing any more";
    for (const auto& [tool, lines] : found) {
        if (!wanted.contains(tool)) return "tool " + std::to_string(tool) + " cuts, too";
        TGroove before(tolerance), after(tolerance);
        for (const auto& line : wanted.at(tool)) before.add(line);
        for (const auto& line : lines) after.add(line);
        const auto told = [&](TPoint p) {
            const auto depths = std::to_string(before.depthAt(p)) + " deep before, " + std::to_string(after.depthAt(p)) + " now";
            return "tool " + std::to_string(tool) + " at " + PlaceText(p) + ": " + depths;
        };
        if (const auto p = before.whereDeeper(after, 2 * tolerance)) return told(*p);
        if (const auto p = after.whereDeeper(before, 2 * tolerance)) return told(*p);
    }
    return {};
}

// In millimetres a minute, down into the work and across it: "T3 400 1200, T5 250".
std::string FeedsOfProgram(std::string_view program)
{
    std::map<int, std::set<int>> feeds;
    TIsoReader reader;
    int feed = 0;
    for (int tool = 0; !program.empty();) {
        const auto block = program.substr(0, std::min(program.find('\n'), program.size() - 1) + 1);
        program.remove_prefix(block.size());
        if (block.starts_with('(')) continue;
        if (const auto word = block.find('T'); word != block.npos) tool = std::atoi(block.data() + word + 1);
        if (const auto word = block.find('F'); word != block.npos) feed = std::atoi(block.data() + word + 1);
        reader.Read(block);
        for (const auto& move : std::exchange(reader.path, {}))
            if (move.motion != 0 && move.to.z < 0) feeds[tool].insert(feed);
    }
    std::string text;
    for (const auto& [tool, all] : feeds) {
        text += (text.empty() ? "T" : ", T") + std::to_string(tool);
        for (const int value : all) text += ' ' + std::to_string(value);
    }
    return text;
}

unsigned FromEnvironment(const char* name, unsigned otherwise) { return std::getenv(name) ? unsigned(std::atol(std::getenv(name))) : otherwise; }

}  // namespace

TEST_CASE_FIXTURE(TTraveller, "what goes out in a format and comes back is cut as before")
{
    const unsigned first = FromEnvironment("VOXA_FIRST_TRIP", 0), count = FromEnvironment("VOXA_TRIPS", 2);
    const char* only = std::getenv("VOXA_FORMAT");
    for (const auto& format : Formats) {
        if ((format.known && !std::getenv("VOXA_KNOWN")) || (only && !std::strstr(format.name, only))) continue;
        for (unsigned seed = first; seed < first + count; seed++) {
            const TTrip trip(seed);
            const int holds = trip.withPaths ? format.ofPaths : format.ofDrawings;
            if (holds == NotMeant) continue;
            INFO(std::string(format.name) << ", seed " << seed << ": " << trip.told());
            boxes.clear();
            beginAnew(trip, format);
            draw(trip, trip.withPaths ? int(Everything) : holds);
            const auto before = program();
            const auto wanted = CutsOfProgram(before);
            REQUIRE(!wanted.empty());
            clear();
            draw(trip, Everything);
            for (const char* time : {"once", "twice"}) {
                travel(format, trip.withPaths);
                const int held = heldAfterAll(holds);
                const auto now = program();
                auto difference = Difference(Held(wanted, held), Held(CutsOfProgram(now), held), format.tolerance);
                if (difference.empty() && held & Feeds && FeedsOfProgram(before) != FeedsOfProgram(now))
                    difference = "feeds " + FeedsOfProgram(before) + " before, " + FeedsOfProgram(now) + " now";
                std::string said;
                for (const auto& box : boxes) said += "  > " + box + '\n';
                INFO(std::string(time) << '\n' << said);
                CHECK(difference == "");
                if (!difference.empty()) break;
            }
        }
    }
}

namespace {

// Two feeds with one tool, a tab, a ramp, and holes with another tool.
TVectorArray JobOfManyFeeds()
{
    TToolRecord cutter{.FrText = "Cutter", .FEt = 1.5f, .Off = 5, .FrS = 1, .SnR = 1, .VXY = 1.2f, .EVZ = 0.42f, .Spd = 18000, .WSt = 3};
    const TToolRecord drill{.FrText = "Drill", .FEt = 4, .Off = 3, .FrS = 1.5f, .SnR = 1.5f, .VXY = 0.9f, .EVZ = 0.24f, .Spd = 12000, .WSt = 5};
    TVectorArray paths;
    AppendPath(paths, 1, cutter, {Start(10, 10), P(50, 10), P(50, 20), {KindLine, 50, 20, 0.5f}, {KindLine, 50, 30, 0.5f}, P(50, 40), P(10, 40), P(10, 10)});
    cutter.VXY = 0.6f, cutter.EVZ = 0.18f;
    AppendPath(paths, 2, cutter, {Start(20, 20), {KindLine, 40, 20, 0.8f}, P(40, 30), Start(15, 30), P(20, 35)});
    AppendPath(paths, 3, drill, {Start(12, 12), P(12, 12), Start(52, 12), P(52, 12)});
    return paths;
}

}  // namespace

TEST_CASE("the program reads its own programs back, or says what it can't")
{
    constexpr TDialects withoutTools{29, 30, 35, 60, 82, 104}, asksForFeeds{41};
    TNcTest test;
    const auto job = JobOfManyFeeds();
    const auto wanted = WriteJob(0, job);
    int same = 0;
    for (int dialect = 0; dialect < DialectCount; dialect++) {
        CAPTURE(dialect);
        const auto program = WriteJob(dialect, job);
        const auto imported = ReadDinIsoProgram(program, {.WithTools = true, .Dialect = DialectNamedIn(program)}).imported;
        const auto tools = CollectPathTools(imported.records);
        CHECK((imported.highestFeed > 0 && imported.highestFeed <= 30) == asksForFeeds.Has(dialect));
        if (!imported.problem.empty() || !imported.warning.empty() || asksForFeeds.Has(dialect)) continue;
        CHECK(tools.empty() == withoutTools.Has(dialect));
        if (tools.empty()) continue;
        for (const auto& [tool, at] : tools) CHECK(+tool.Spd > 0);
        const auto found = WriteJob(0, imported.records);
        CHECK(Difference(CutsOfProgram(wanted), CutsOfProgram(found), 0.02) == "");
        CHECK(FeedsOfProgram(wanted) == FeedsOfProgram(found));
        same++;
    }
    CHECK(same > 40);
}
