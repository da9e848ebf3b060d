// The first jobs of somebody new. From factory settings he chooses the commands of a row and accepts whatever is proposed, up to the NC
// program; a machine with his tools cuts the plate. The part is as drawn, or he was asked, and the marked answer spoilt nothing.
//
// A new job is a row: what is drawn, the commands, how deep the plate has to be cut where, and what he picks in menus on the way. A job that
// is known to fail says whose fault it is; its case fails as soon as the job is right, so that nobody forgets to take the word away.
#include <algorithm>
#include <cmath>
#include <functional>
#include <tuple>
#include <utility>

#include "paths/shapes.h"
#include "platform/picture.h"
#include "program/user.h"
#include "relief/work_files.h"
#include "reliefmachining/exchange/facet_export.h"
#include "reliefmachining/machining_settings.h"
#include "reliefmachining/workpiece.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/text_records.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
#include "store/layer_choice.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "support/cutter.h"
#include "text/text_options.h"
#include "tools/milling_params.h"
#include "ui/widgets/choice_box.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr double Any = -1;                     // depth of places that don't matter
using TWanted = std::function<double(double x, double y)>;

constexpr TToolRecord EndMill{.FrText = "End mill 3", .FEt = 3, .Off = 3, .FrS = 1.5f, .SnR = 1.5f, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 1};

// --- the machine ---------------------------------------------------------------------------------

class TPlate {
public:
    explicit TPlate(std::string_view program)
    {
        TIsoReader reader;
        for (TToolRecord tool; !program.empty();) {
            const auto block = program.substr(0, std::min(program.find('\n'), program.size() - 1) + 1);
            program.remove_prefix(block.size());
            if (const auto word = block.find('T'); word != block.npos && std::isdigit(uint8_t(block[word + 1]))) tool = OfStation(std::atoi(&block[word + 1]));
            reader.Read(block);
            for (const auto& move : std::exchange(reader.path, {}))
                if (std::min(move.from.z, move.to.z) < 0)
                    for (const auto& piece : Inspection::InPieces(move, Cell)) cut(piece, tool);
        }
    }
    double at(double x, double y) const { return material.at(x, y); }
    double deepestBite = 0;                    // in radii of its tool

private:
    static constexpr double Cell = 0.25;
    Inspection::TMaterial material{{-10, -10}, Cell, 481, 481};

    static TToolRecord OfStation(int station)  // what the user has put there: the tools of his list
    {
        for (int i = 0; i < LayerToolCount; i++)
            if (const auto tool = ReadToolRecord(i); tool.WSt == station) return tool;
        return EndMill;
    }
    void cut(const Inspection::TLine& line, const TToolRecord& tool)
    {
        constexpr size_t sliver = 4;           // places that may be cut deeper: what a neighbouring pass has left
        material.cut({{line.a.x, line.a.y, -line.a.z}, {line.b.x, line.b.y, -line.b.z}}, tool);
        auto& bites = material.bites;
        if (bites.size() <= sliver) return;
        std::ranges::nth_element(bites, bites.begin() + sliver, std::greater());
        deepestBite = std::max(deepestBite, bites[sliver] / (tool.FWi > 0 ? tool.SnR : tool.FrS + tool.FrK));
    }
};

// --- the user ------------------------------------------------------------------------------------

struct TStep {                                 // a command, typing, a command that is answered by typing, or the click on a layer
    int command = 0;
    const char* keys = nullptr;
    int layer = 0;
    TStep(int number, const char* typed = nullptr) : command(number), keys(typed) {}
    TStep(const char* typed) : keys(typed) {}
};
TStep InLayer(int layer)
{
    TStep step(0);
    step.layer = layer;
    return step;
}

class TNewcomer : public TProgramUser {
public:
    std::vector<std::string> told;

    TNewcomer() : TProgramUser{"G1500010.HZE", "LatoB.HZE"} { Script::AcceptAllBoxes(told, "JOB"); }
    void work(std::vector<TStep> steps, std::vector<int> entries)
    {
        left = std::move(steps);
        picks = std::move(entries);
        Script::Call([this] { next(); });
        RunSession();
    }

private:
    std::vector<TStep> left;
    std::vector<int> picks;
    int command = 0;

    void next()
    {
        if (left.empty()) return CloseProc();
        const auto step = left.front();
        left.erase(left.begin());
        command = step.command;
        if (step.keys) {
            if (command > 0) choose(command);
            Script::PressKeys(step.keys);
            return acceptAll(0);
        }
        if (command == 0) {
            ReturnSelectionToLayer();
            CurrentLayer = step.layer;
            return next();
        }
        choose(command);
        if (command == NewDrawing) {
            DeleteFileIfThere("JOB.TXT");      // the last job is done
            Script::MoveMouse((WorkLeft + WorkRight) / 2, (WorkTop + WorkBottom) / 2 + 41);            // and needn't be saved
        } else Script::MoveMouse(WorldToScreenX(50), WorldToScreenY(18.5f));         // on the path around the square
        acceptAll(0);
    }
    void acceptAll(int tries)                  // until the program waits for the next command: only then it takes this one, which does nothing
    {
        Script::Call([=, this] {
            const int mode = std::exchange(CurrentCommand, 0);
            CommandReady = true;
            Script::Call([=, this] {
                const bool waits = !CommandReady;
                CommandReady = false;
                CurrentCommand = mode;
                if (!LastQuestion.empty()) told.push_back(std::exchange(LastQuestion, ""));
                if (waits) return next();
                if (tries > 60) {
                    MESSAGE("command ", command, " still waits for something");
                    std::abort();
                }
                accept(tries);
                acceptAll(tries + 1);
            });
        });
    }
    void accept(int tries)
    {
        const auto isWanted = [&](const auto& entry) {
            return entry.text.starts_with("DIN/ISO") || (!picks.empty() && entry.text.starts_with(GetProgramText(picks.front())));
        };
        if (const auto entry = std::ranges::find_if(ShownMenuEntries, isWanted); entry != ShownMenuEntries.end()) {
            if (!entry->text.starts_with("DIN/ISO")) picks.erase(picks.begin());
            ClickNow({(entry->region.x1 + entry->region.x2) / 2, (entry->region.y1 + entry->region.y2) / 2});
        } else if (tries % 8 == 7 && (command == HoldingTabs || command == LeadIn)) Script::PressKeys("\x1B");
        else if (tries % 2 == 0) Script::PressKey(Key::F1);
        else Script::PressKeys("\r");
    }
};

// --- the jobs ------------------------------------------------------------------------------------

void Draw(const TVectorArray& drawing, TToolRecord tool = EndMill)
{
    StoreToolRecord(0, tool);
    WriteVectorFile(LayerFileName(0), drawing);
    CountAllLayers();
}
void DrawSquare() { Draw(Rectangle(20, 20, 80, 80)); }
void DrawSmallSquare()                         // with a tool that no new drawing takes away
{
    constexpr int ownRow = 60;
    Draw(Rectangle(40, 40, 60, 60));
    StoreToolRecord(ownRow, EndMill);
    PutParam(MillingBlock, TContourMillingParams{.ToolNumber = ownRow});
}
void DrawDeepSquare()
{
    auto tool = EndMill;
    tool.FEt = 8;
    Draw(Rectangle(20, 20, 80, 80), tool);
}
void DrawSquareAway() { Draw({}); }
void TakeEngraver()
{
    auto tool = EndMill;
    tool.FEt = tool.FrS = 0.2f;
    Draw({}, tool);
}
void ChooseLayer5()                            // in the window of layers
{
    LayerWindowProc = [](int, TLayerFlags&) {
        CurrentLayer = 5;
        return true;
    };
}
void Write(const char* text, const char* font = "G1500010.HZE")            // into layer 0; the first font is the one that is proposed
{
    Draw({});
    auto line = DefaultTextLine();
    line.font = font;
    line.text = text, line.x = 20, line.y = 40, line.height = 20;
    WriteTextLine(1, line);
    LoadTextStoreHeader();
}
TReliefGrid Block()                            // 8 mm high
{
    return ReliefOf([](double x, double y) { return std::max(std::abs(x - 20), std::abs(y - 20)) < 10 ? 8 : 0; }, 161, 161, 0.25);
}
void ShapeBlock()
{
    auto relief = Block();
    SaveWorkGrid(relief, ReliefFileName);
    StoreToolRecord(0, EndMill);
}

void SaveSolid()
{
    StoreToolRecord(0, EndMill);
    REQUIRE(WriteReliefSurface(Block(), "JOB.STL", ExportStlConnected, 0.002f));
}
void SavePicture()
{
    StoreToolRecord(0, EndMill);
    TCanvas picture(120, 100);
    picture.Fill({30, 20, 90, 80}, 0);
    SaveCanvas("JOB.BMP", picture);
}
void ShapeBlockAndTakeTool()
{
    ShapeBlock();
    auto params = GetParam(ReliefMachiningBlock);
    params.passes[PassFinishing].ToolIndex = 0;
    PutParam(ReliefMachiningBlock, params);
}

double BesideSquare(double x, double y)        // of 20 to 80 mm; below 0 within it
{
    const double dx = std::abs(x - 50) - 30, dy = std::abs(y - 50) - 30;
    return dx > 0 && dy > 0 ? std::hypot(dx, dy) : std::max(dx, dy);
}
TWanted SquareStays(double depth)
{
    return [=](double x, double y) {
        const double beside = BesideSquare(x, y);
        return beside < 0 ? 0 : beside < 2.5 ? depth : Any;
    };
}
double SquareGoes(double x, double y) { return BesideSquare(x, y) > 0 ? 0 : BesideSquare(x, y) > -1 ? +EndMill.FEt : Any; }
double BlockStands(double x, double y)         // at 10, 20 mm
{
    const double beside = std::max(std::abs(x - 30), std::abs(y - 40)) - 10;
    return beside < -0.3 ? 0 : beside > 2 && beside < 8 ? 8 : Any;
}
const TVectorArray& Letters()                  // each job has a process of its own
{
    static const auto letters = DrawingTexts.vectors(0);
    return letters;
}
double AlongText(double x, double y)
{
    const double distance = DistanceTo(Letters(), x, y);
    return distance < EndMill.FrS ? +EndMill.FEt : 0;
}
double MirroredTextStays(double x, double y)   // so that it prints as it was written
{
    const auto& letters = Letters();
    const auto [low, high] = VectorArrayExtents(letters);
    const double fromRight = low.x + high.x - x, distance = DistanceTo(letters, fromRight, y);
    return Winding(letters, fromRight, y) != 0 ? 0 : distance < 2.5 ? +EndMill.FEt : Any;
}
double OnlyText(double x, double y) { return DistanceTo(Letters(), x, y) < 0.5 ? Any : 0; }
double OnPlate(double x, double y) { return std::min({x, y, 100 - x, 100 - y}) < -1 ? 0 : Any; }
double OnlyPicture(double x, double y) { return std::max(std::abs(x - 15.9), std::abs(y - 13.2)) < 8.9 ? Any : 0; }
double HoleIsThere(double x, double y) { return std::hypot(x - 50, y - 50) < 4 ? +EndMill.FEt : 0; }
double SquareWithHole(double x, double y) { return std::hypot(x - 50, y - 50) < 4 ? +EndMill.FEt : SquareStays(EndMill.FEt)(x, y); }
double TwoSquaresStay(double x, double y)      // of 30 mm, at 10, 10 and 60, 10 mm
{
    const double beside = std::max(std::abs(std::abs(x - 50) - 25), std::abs(y - 25)) - 15;
    return beside < 0 ? 0 : beside < 2.5 ? +EndMill.FEt : Any;
}
double Anywhere(double, double) { return Any; }           // that the cutter lives will do

struct TFirstJob {
    const char* name;
    std::function<void()> draws;
    std::vector<TStep> steps;
    TWanted wanted;
    std::vector<int> picks = {};               // menu entries, by their program texts
};

const TFirstJob FirstJobs[] = {
    {"a square is cut out", DrawSquare, {MillContour, Output}, SquareStays(3)},
    {"a square is cut out, without the window of layers", DrawSquare, {MillContour, OutputAgain}, SquareStays(3)},
    {"a square is cut out of a thick board", DrawDeepSquare, {MillContour, Output}, SquareStays(8)},
    {"a square is cut out in depth passes", DrawDeepSquare, {MillContour, InLayer(16), {DepthPasses, "\r2\r"}, Output}, SquareStays(8)},
    {"a square keeps its tabs", DrawSquare, {MillContour, InLayer(16), HoldingTabs, Output}, SquareStays(3)},
    {"a path gets a lead-in", DrawSquare, {MillContour, InLayer(16), LeadIn, Output}, SquareStays(3)},
    {"a text is engraved as drawn", [] { Write("I"); }, {AsDrawn, Output}, AlongText},
    {"single lines can't be milled as contours", [] { Write("Huber"); }, {MillContour, Output}, AlongText},
    {"a pocket", DrawSquare, {SelectAll, Holes, Output}, SquareGoes, {1408}},
    {"a hole", [] { Draw(Moved(AroundCentre(48, [](double) { return 4; }), 0, 50, 50)); }, {SelectAll, Holes, Output}, HoleIsThere, {1432}},
    {"two squares, of which the last is still selected", DrawSquareAway,
     {{Rectangles, "10 10\r40 40\r\x1B"}, {Rectangles, "60 10\r90 40\r\x1B"}, MillContour, Output}, TwoSquaresStay},
    {"a square after its hole", DrawSquare, {{Circles, "50 50\r54 50\r\x1B"}, Holes, MillContour, Output}, SquareWithHole, {1432}},
    {"an inlay", DrawSquare, {Inlays, Output}, SquareStays(3), {2952}},
    {"the laser hatches a square", DrawSquare, {LaserHatch, Output}, [](double, double) { return 0.0; }},
    {"a relief is milled", ShapeBlockAndTakeTool, {ReliefEditor, MillRelief, ModuleOutput}, BlockStands},
    {"a relief is finished alone", ShapeBlock, {ReliefEditor, FinishRelief, ModuleOutput}, BlockStands},
    {"a relief is milled in passes", ShapeBlock, {ReliefEditor, MillInPasses, ModuleOutput}, BlockStands},
    {"a relief is cut as terraces", ShapeBlock, {ReliefEditor, PassContours, ModuleOutput}, Anywhere},
    {"a stamp", DrawSquare, {Stamps, MillStamp, ModuleOutput}, SquareStays(3)},
    {"a stamp of a text", [] { Write("L", "LatoB.HZE"); }, {Stamps, MillStamp, ModuleOutput}, MirroredTextStays},
    {"a stamp of a text goes out another time", [] { Write("L", "LatoB.HZE"); }, {Stamps, MillStamp, BackToDrawing, Stamps, ModuleOutput}, MirroredTextStays},
    {"a stamp of a text goes out with the drawing", [] { Write("L", "LatoB.HZE"), ChooseLayer5(); }, {Stamps, MillStamp, PathsToLayer, BackToDrawing, Output},
     MirroredTextStays},
    {"a new sign", TakeEngraver, {NewSign, "Huber\x1B", BackToDrawing}, OnlyText},
    {"a dial", DrawSquareAway, {Scale, RoundScale, CreateScale, AsDrawn, Output}, OnPlate},
    {"a second drawing", DrawSmallSquare, {MillContour, Output, NewDrawing, {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, Output}, SquareStays(3)},
    {"a photograph as lines", SavePicture, {Photo, LoadImage, RasterCut, ModuleOutput}, OnlyPicture, {2040}},
    {"a solid", SaveSolid, {MillStl}, BlockStands, {598, 1566, 1566, 3939, 3899, 601}},
    {"a stamp of single lines", [] { Write("Huber"); }, {Stamps, MillStamp, ModuleOutput}, AlongText},
};

std::string FaultOf(const TPlate& plate, const TWanted& wanted)
{
    constexpr double edge = 0.4, tolerance = 0.1;
    for (double x = -5; x < 105; x += 0.5)
        for (double y = -5; y < 105; y += 0.5) {
            const double depth = wanted(x, y);
            const auto same = [&](double dx, double dy) { return std::abs(wanted(x + dx, y + dy) - depth) < tolerance; };
            if (depth == Any || !same(edge, 0) || !same(-edge, 0) || !same(0, edge) || !same(0, -edge)) continue;
            if (std::abs(plate.at(x, y) - depth) <= tolerance) continue;
            const auto place = std::to_string(x) + ", " + std::to_string(y);
            return "cut " + std::to_string(plate.at(x, y)) + " deep at " + place + " in place of " + std::to_string(depth);
        }
    return plate.deepestBite > 2.01 ? "the cutter goes " + std::to_string(plate.deepestBite) + " radii deep at once" : "";
}

template <size_t... Rows>
std::tuple<std::integral_constant<size_t, Rows>...> NumbersOf(std::index_sequence<Rows...>);
using TRows = decltype(NumbersOf(std::make_index_sequence<std::size(FirstJobs)>()));

}  // namespace

// A case each, as every job has a process and a new installation of its own.
TEST_CASE_TEMPLATE_DEFINE("whoever accepts what is proposed gets a right part, or is asked", TRow, FirstJobRows)
{
    const auto& job = FirstJobs[TRow::value];
    TNewcomer user;
    job.draws();
    user.work(job.steps, job.picks);
    const auto program = ReadWholeFile("JOB.TXT");
    const auto fault = !program.empty() ? FaultOf(TPlate(program), job.wanted)
        : user.told.empty() ? "there is no program, and nobody said why" : "";
    std::string told;
    for (const auto& text : user.told) told += "\n  " + text;
    INFO(std::string(job.name), ": ", fault, told);
    CHECK(fault.empty());
}
TEST_CASE_TEMPLATE_APPLY(FirstJobRows, TRows);
