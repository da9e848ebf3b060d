// Somebody new, who accepts whatever is proposed, and the machine that cuts his plate.
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>
#include <vector>

#include "platform/files.h"
#include "post/dialects.h"
#include "post/iso_reader.h"
#include "program/user.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "ui/widgets/choice_box.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace Newcomers {

constexpr double Any = -1;                     // depth of places that don't matter
using TWanted = std::function<double(double x, double y)>;

constexpr TToolRecord EndMill{.FrText = "End mill 3", .FEt = 3, .Off = 3, .FrS = 1.5f, .SnR = 1.5f, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 1};

constexpr TToolRecord EndMillBeside{.FrText = "End mill 3", .FEt = 3, .Off = 3, .FrS = 1.5f, .SnR = 1.5f, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 2};

constexpr TToolRecord NarrowMill{.FrText = "End mill 2", .FEt = 3, .Off = 3, .FrS = 1, .SnR = 1, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 2};
constexpr TToolRecord FlatMill{.FrText = "End mill 2.5", .FEt = 1, .Off = 3, .FrS = 1.25f, .SnR = 1.25f, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 2};
constexpr TToolRecord ThickFlatMill{.FrText = "End mill 8", .FEt = 1, .Off = 3, .FrS = 4, .SnR = 4, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 2};
constexpr TToolRecord BlindMill{.FrText = "Blind 3", .FEt = 2, .Off = 3, .FrS = 1.5f, .SnR = 1.5f, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 2};
constexpr TToolRecord BallNose{.FrText = "Ball nose 6", .FEt = 3, .Off = 3, .FrK = 3, .SnR = 3, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 1};
constexpr TToolRecord ThinnerMill{.FrText = "Mill 1.5", .FEt = 0.5f, .Off = 3, .FrS = 0.75f, .SnR = 0.75f, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 2};

constexpr TToolRecord ThinMill{.FrText = "End mill 0.5", .FEt = 0.3f, .Off = 3, .FrS = 0.25f, .SnR = 0.25f, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 1};
constexpr TToolRecord Engraver{.FrText = "End mill 1", .FEt = 0.5f, .Off = 3, .FrS = 0.5f, .SnR = 0.5f, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 2};
constexpr TToolRecord Pointed{.FrText = "V 36", .FEt = 3, .Off = 3, .FrS = 0.1f, .FWi = 18, .SnR = 2, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 1};
constexpr TToolRecord WidePointed{.FrText = "V 90", .FEt = 1.6f, .Off = 3, .FWi = 45, .SnR = 6, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 1};
constexpr TToolRecord FlatEngraver{.FrText = "V 36", .FEt = 0.3f, .Off = 3, .FrS = 0.1f, .FWi = 18, .SnR = 2, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 2};
constexpr TToolRecord Drill{.FrText = "HSS 2.5", .FEt = 2, .Off = 3, .FWi = 59, .SnR = 1.25f, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 3000, .WSt = 2};
constexpr TToolRecord ThreadMill{.FrText = "Thread mill M4", .FEt = 3, .Off = 3, .FrS = 1.5f, .SnR = 1.5f, .VXY = 0.3f, .EVZ = 0.2f, .Spd = 12000, .WSt = 2};
constexpr TToolRecord Sinker{.FrText = "Sinker 90", .FEt = 4, .Off = 3, .FrS = 0.1f, .FWi = 45, .SnR = 6, .VXY = 0.3f, .EVZ = 0.2f, .Spd = 8000, .WSt = 1};

enum TCommand {
    SelectAll = 43, Delete = 69, DepthPasses = 83, MillPath = 700, LaserHatch = 710, Inlays = 709, MillContour = 797, AsDrawn = 798, MillLayer = 702,
    HolePatterns = 801, Rhinestones = 803, LeadIn = 853, HoldingTabs = 854, ClearPlate = 855, HoleProperty = 856, Holes = 857,
    HatchArea = 50, MoveToLayer = 75, StartPoint = 607, PathTools = 3099, MoveSelected = 67, Edges = 714, Loops = 862, RadiusCorrection = 705,
    ReliefEditor = 9945, MillRelief = 1757, FinishRelief = 1787, RoughRelief = 1788, MillInPasses = 1760, PassContours = 1761, ReliefOutput = 9926,
    NewSerialSign = 36, NewDrawing = 38, Open = 3011, Import = 9925, Save = 3113, SaveUnder = 3114, Circles = 100, Rectangles = 118, Polylines = 123,
    LayerTool = 945, Scale = 9912, CircularScale = 9913, ScaleStart = 1510, ScaleLength = 1511, CreateScale = 1529, ScaleLabels = 9914, NumberLabels = 1530,
    BackToDrawing = 9900, MillStl = 6005,
    Photo = 9923, LoadImage = 1755, RasterCut = 1763, PhotoOutput = 9926, Stamps = 9929, MillStamp = 2010, PathsToLayer = 3123, StampOutput = 9926,
    Distribute = 663, ChangeLayout = 26, CopyMenu = 706, Texts = 9920, NewSign = 37, ScaleSelected = 66, MirrorSelected = 60, Output = 3198, OutputAgain = 3196,
};

inline TVectorArray SingleLines(const TVectorArray& contours)         // as customers' drawings have them
{
    TVectorArray lines;
    for (size_t i = 1; i < contours.size(); i++)
        if (contours[i].kind != KindContour) lines.insert(lines.end(), {{KindContour, contours[i - 1].x, contours[i - 1].y}, contours[i]});
    return lines;
}

// --- the machine ---------------------------------------------------------------------------------

class TPlate {
public:
    explicit TPlate(std::string_view program, const TPlate* madeOfIt = nullptr) : finished(madeOfIt)
    {
        TIsoReader reader;
        for (TToolRecord tool; !program.empty();) {
            const auto block = program.substr(0, std::min(program.find('\n'), program.size() - 1) + 1);
            program.remove_prefix(block.size());
            if (const auto word = block.find('T'); word != block.npos && std::isdigit(uint8_t(block[word + 1]))) tool = OfStation(std::atoi(&block[word + 1]));
            reader.Read(block);
            for (const auto& move : std::exchange(reader.path, {})) cut(move, tool);
        }
    }
    double at(double x, double y) const { return depths[size_t(Index(y) * Columns + Index(x))]; }
    double deepestBite = 0;                    // in radii of its tool
    bool loosePartIsCut = false;               // needs the finished plate

private:
    static constexpr double Cell = 0.25, Margin = 10;
    static constexpr int Columns = 481;
    static int Index(double v) { return int(std::clamp(std::lround((v + Margin) / Cell), 0L, Columns - 1L)); }

    static TToolRecord OfStation(int station)  // what the user has put there: the tools of his list
    {
        constexpr int madeUpForReliefs = ToolCount - 1;
        for (int i = 0; i < madeUpForReliefs; i++)
            if (const auto tool = ReadToolRecord(i); tool.WSt == station) return tool;
        return ReadToolRecord(madeUpForReliefs).WSt == station ? EndMill : TToolRecord{};          // that for pictures has a sharp point
    }
    static double HeightAt(const TToolRecord& tool, double away)
    {
        const double beyond = away - tool.FrS;
        if (beyond <= 0) return 0;
        if (tool.FrK > 0) return beyond < tool.FrK ? tool.FrK - std::sqrt(double(tool.FrK) * tool.FrK - beyond * beyond) : 1e9;
        return tool.FWi > 0 && away < tool.SnR ? beyond / std::tan(tool.FWi * M_PI / 180) : 1e9;
    }
    void cut(const TMove& move, const TToolRecord& tool)
    {
        if (std::min(move.from.z, move.to.z) >= 0) return;
        if (finished && move.from.z >= 0) loosePartIsCut |= isLoose(Index(move.to.x), Index(move.to.y));
        const auto angle = [&](const TPoint& p) { return std::atan2(p.y - move.centre.y, p.x - move.centre.x); };
        const double radius = std::hypot(move.from.x - move.centre.x, move.from.y - move.centre.y), start = angle(move.from);
        double sweep = std::remainder(angle(move.to) - start, 2 * M_PI);
        if (move.motion == 2 && sweep >= 0) sweep -= 2 * M_PI;
        if (move.motion == 3 && sweep <= 0) sweep += 2 * M_PI;
        const bool arc = move.motion > 1;
        const int steps = 1 + int((arc ? std::abs(sweep) * radius : std::hypot(move.to.x - move.from.x, move.to.y - move.from.y)) / Cell);
        for (int i = 0; i <= steps; i++) {
            const double t = double(i) / steps, z = std::lerp(std::min(move.from.z, 0.0), std::min(move.to.z, 0.0), t);
            if (arc) sink(move.centre.x + radius * std::cos(start + sweep * t), move.centre.y + radius * std::sin(start + sweep * t), -z, tool);
            else sink(std::lerp(move.from.x, move.to.x, t), std::lerp(move.from.y, move.to.y, t), -z, tool);
        }
    }
    void sink(double x, double y, double depth, const TToolRecord& tool)
    {
        constexpr size_t sliver = 4;           // cells that may be cut deeper: what a neighbouring pass has left
        const double reach = std::max({+tool.SnR, tool.FrS + tool.FrK, 0.1f}), thickness = tool.FWi > 0 ? tool.SnR : tool.FrS + tool.FrK;
        std::vector<double> bites;
        for (int row = Index(y - reach); row <= Index(y + reach); row++)
            for (int column = Index(x - reach); column <= Index(x + reach); column++) {
                auto& here = depths[size_t(row * Columns + column)];
                const double reached = depth - HeightAt(tool, std::hypot(column * Cell - Margin - x, row * Cell - Margin - y));
                if (reached <= here) continue;
                bites.push_back((reached - here) / thickness);
                here = float(reached);
            }
        if (bites.size() <= sliver || UseOf(tool) == ToolForDrilling) return;
        std::ranges::nth_element(bites, bites.begin() + sliver, std::greater());
        deepestBite = std::max(deepestBite, bites[sliver]);
    }
    bool isLoose(int column, int row) const    // what lies there stays, and is cut out already
    {
        const float through = std::ranges::max(finished->depths) - 0.1f;
        if (through < 0.5f) return false;      // engraved
        const auto isGround = [&](int cell) { return depths[size_t(cell)] < through; };
        std::vector<int> open{row * Columns + column};
        std::vector<bool> known(depths.size());
        int size = 0, stays = 0;
        while (!open.empty()) {                // straight on as far as it goes: mostly the edge is soon found
            const int cell = open.back(), x = cell % Columns, y = cell / Columns;
            open.pop_back();
            if (!isGround(cell) || known[size_t(cell)]) continue;
            if (std::min(x, y) == 0 || std::max(x, y) == Columns - 1) return false;
            known[size_t(cell)] = true;
            size++, stays += finished->depths[size_t(cell)] < through;
            open.insert(open.end(), {cell - 1, cell + 1, cell - Columns, cell + Columns});
        }
        return 2 * stays > size;
    }
    const TPlate* finished;
    std::vector<float> depths = std::vector<float>(size_t(Columns * Columns));
};

inline std::vector<std::string> Programs()            // in their order: there may be one for each tool
{
    std::vector<std::string> files;
    for (const auto& entry : FindEntries("JOB*.TXT")) files.push_back(entry.name);
    std::ranges::sort(files);
    return files;
}

// --- the user ------------------------------------------------------------------------------------

constexpr const char *F1 = "\x01", *Down = "\x02";              // among what is typed

struct TStep {                                 // a command, typing, a command that is answered by typing, a click on a layer or element, or what comes then
    int command = 0;
    const char* keys = nullptr;
    int layer = 0;
    struct TPlace { float x, y; };
    std::optional<TPlace> element;
    int entry = 0;                             // of its menu, before anything is typed
    std::function<std::vector<TStep>()> goesOn;
    TStep(int number, const char* typed = nullptr) : command(number), keys(typed) {}
    TStep(int number, int entryOfMenu, const char* typed) : command(number), keys(typed), entry(entryOfMenu) {}
    TStep(const char* typed) : keys(typed) {}
};
inline TStep InLayer(int layer)
{
    TStep step(0);
    step.layer = layer;
    return step;
}
inline TStep Element(float x, float y)
{
    TStep step(0);
    step.element = {x, y};
    return step;
}
inline TStep Then(std::function<std::vector<TStep>()> goesOn)
{
    TStep step(0);
    step.goesOn = std::move(goesOn);
    return step;
}

class TNewcomer : public TProgramUser {
public:
    std::vector<std::string> told;
    std::function<const char*(std::string_view question)> answerOf = [](auto) { return nullptr; };           // where he doesn't take the marked one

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
        if (step.goesOn) {
            const auto more = step.goesOn();
            left.insert(left.begin(), more.begin(), more.end());
            return next();
        }
        if (step.keys) {
            if (command > 0) choose(command);
            if (step.entry > 0) Script::Call([=] {
                if (step.entry > std::ssize(ShownMenuEntries)) return;             // it had another question
                const auto& region = ShownMenuEntries[size_t(step.entry - 1)].region;
                ClickNow({(region.x1 + region.x2) / 2, (region.y1 + region.y2) / 2});
            }), waitForButtons();
            for (const char key : std::string_view(step.keys))
                key == *F1 ? Script::PressKey(Key::F1) : key == *Down ? Script::PressKey(Key::Down) : Script::PressKeys({&key, 1});
            return acceptAll(0);
        }
        if (step.element) {
            ClickNow({WorldToScreenX(step.element->x), WorldToScreenY(step.element->y)});
            return acceptAll(0);
        }
        if (command == 0) {
            ReturnSelectionToLayer();
            CurrentLayer = step.layer;
            return next();
        }
        choose(command);
        if (command == NewDrawing) {
            std::ranges::for_each(Programs(), DeleteFileIfThere);              // the last job is done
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
                const char* answer = nullptr;
                if (!LastQuestion.empty()) answer = answerOf(told.emplace_back(std::exchange(LastQuestion, "")));
                if (waits) return next();
                if (tries > 60) {
                    MESSAGE("command ", command, " still waits for something");
                    std::abort();
                }
                answer ? take(answer) : accept(tries);
                acceptAll(tries + 1);
            });
        });
    }
    static void clickOn(const TShownMenuEntry& entry)
    {
        ClickNow({(entry.region.x1 + entry.region.x2) / 2, (entry.region.y1 + entry.region.y2) / 2});
    }
    static void take(std::string_view answer)  // which begins so, if there is one
    {
        const auto entry = std::ranges::find_if(ShownMenuEntries, [&](const auto& shown) { return shown.text.starts_with(answer); });
        entry == ShownMenuEntries.end() ? Script::PressKeys("\x1B") : clickOn(*entry);
    }
    void accept(int tries)
    {
        const auto isWanted = [&](const auto& entry) {
            return entry.text.starts_with("DIN/ISO") || (!picks.empty() && entry.text.starts_with(GetProgramText(picks.front())));
        };
        if (const auto entry = std::ranges::find_if(ShownMenuEntries, isWanted); entry != ShownMenuEntries.end()) {
            if (entry->text.starts_with("DIN/ISO")) return Script::PressKeys("\r");        // it is marked
            picks.erase(picks.begin());
            clickOn(*entry);
        } else if (tries % 8 == 7 && (command == HoldingTabs || command == LeadIn)) Script::PressKeys("\x1B");
        else if (tries % 2 == 0) Script::PressKey(Key::F1);
        else Script::PressKeys("\r");
    }
};

// --- the judge -----------------------------------------------------------------------------------

inline std::string FaultOf(std::string_view program, const TWanted& wanted)
{
    const TPlate plate(program);
    if (TPlate(program, &plate).loosePartIsCut) return "a part is milled after it was cut out";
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

// --- jobs that are made from seeds ---------------------------------------------------------------

struct TFigure {                               // a disc or rectangle, from its centre
    bool isRound;
    double x, y, width, height;

    double beside(double px, double py) const  // below 0 within it
    {
        const double dx = std::abs(px - x), dy = std::abs(py - y);
        if (isRound) return std::hypot(dx, dy) - width;
        const double outX = dx - width, outY = dy - height;
        return std::max(outX, outY) < 0 ? std::max(outX, outY) : std::hypot(std::max(outX, 0.0), std::max(outY, 0.0));
    }
};

inline void LetMachineTakeTools()
{
    auto output = GetParam(DinIsoBlock);
    for (auto& options : output.DialectRecords) options.ToolChangeStyle = 1;
    PutParam(DinIsoBlock, output);
}

inline std::string ProgramOfJob()
{
    std::string program;
    for (const auto& file : Programs()) program += ReadWholeFile(file);
    return program;
}

inline std::vector<TStep> DoAsTold(const std::string& question)        // by the output, which names the layers
{
    constexpr int outlinesOnLines = 6975;
    if (!Programs().empty()) return {};
    std::vector<TStep> steps;
    for (int layer = 0; layer < 5; layer++)
        if (question.find("Layer " + std::to_string(layer) + ": " + GetProgramText(outlinesOnLines)) != question.npos)
            steps.insert(steps.end(), {InLayer(layer), MillContour});
    steps.push_back(Output);
    return steps;
}

// In words; whoever is told all jobs knows this one already.
inline bool TellFault(const std::string& fault, const std::string& job, const std::vector<std::string>& questions, bool tellsAll)
{
    if (fault.empty() && !tellsAll) return false;
    if (!tellsAll) std::printf("%s\n", job.c_str());
    if (!fault.empty()) std::printf("  ! %s\n", fault.c_str());
    for (const auto& words : questions) std::printf("  ? %s\n", words.c_str());
    std::fflush(stdout);
    return !fault.empty();
}

inline unsigned NumberOf(const char* variable, unsigned otherwise)
{
    const char* text = std::getenv(variable);
    return text ? unsigned(std::atoi(text)) : otherwise;
}

// Each in a process and an empty folder of its own, as every job begins with a new installation. Whoever names the first seed is told all of them.
inline void TryJobs(const char* firstSeed, const char* countOfJobs, unsigned usually, bool (*isSpoilt)(unsigned seed, bool tellsAll))
{
    const unsigned first = NumberOf(firstSeed, 1), count = NumberOf(countOfJobs, usually);
    for (unsigned seed = first; seed < first + count; seed++) {
        const auto folder = std::filesystem::temp_directory_path() / ("voxa-job-" + std::to_string(getpid()) + '-' + std::to_string(seed));
        std::filesystem::create_directory(folder);
        std::fflush(stdout);                   // or the child prints it once more
        const pid_t child = fork();
        if (child == 0) {
            std::filesystem::current_path(folder);
            DataFolder = ExpandPath("");
            _exit(isSpoilt(seed, std::getenv(firstSeed) != nullptr));
        }
        int status = 0;
        waitpid(child, &status, 0);
        std::filesystem::remove_all(folder);
        INFO("seed ", seed);
        CHECK(status == 0);
    }
}

}  // namespace Newcomers
