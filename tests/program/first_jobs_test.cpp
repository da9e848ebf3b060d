// The first jobs of somebody new. From factory settings he chooses the commands of a row and accepts whatever is proposed, up to the NC
// program; a machine with his tools cuts the plate. The part is as drawn, or he was asked, and the marked answer spoilt nothing.
//
// A new job is a row: what is drawn, the commands, how deep the plate has to be cut where, and what he picks in menus on the way. A job that
// is known to fail names who mends it; it fails here as soon as it passes, so that nobody forgets to take the name away.
#include <algorithm>
#include <cmath>
#include <functional>
#include <map>

#include "paths/milling_params.h"
#include "paths/shapes.h"
#include "post/iso_reader.h"
#include "program/user.h"
#include "services/program_texts.h"
#include "services/text_records.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "text/text_options.h"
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
            for (const auto& move : std::exchange(reader.path, {})) cut(move, tool);
        }
    }
    double at(double x, double y) const { return depths[size_t(Index(y) * Columns + Index(x))]; }
    double deepestBite = 0;                    // in radii of its tool

private:
    static constexpr double Cell = 0.25, Margin = 10;
    static constexpr int Columns = 481;
    static int Index(double v) { return int(std::clamp(std::lround((v + Margin) / Cell), 0L, Columns - 1L)); }

    static TToolRecord OfStation(int station)  // what the user has put there: the tools of his list
    {
        for (int i = 0; i < LayerToolCount; i++)
            if (const auto tool = ReadToolRecord(i); tool.WSt == station) return tool;
        return EndMill;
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
        const double reach = std::max({+tool.SnR, tool.FrS + tool.FrK, 0.1f}), thickness = tool.FWi > 0 ? tool.SnR : tool.FrS + tool.FrK;
        for (int row = Index(y - reach); row <= Index(y + reach); row++)
            for (int column = Index(x - reach); column <= Index(x + reach); column++) {
                auto& here = depths[size_t(row * Columns + column)];
                const double reached = depth - HeightAt(tool, std::hypot(column * Cell - Margin - x, row * Cell - Margin - y));
                if (reached <= here) continue;
                deepestBite = std::max(deepestBite, (reached - here) / thickness);
                here = float(reached);
            }
    }
    std::vector<float> depths = std::vector<float>(size_t(Columns * Columns));
};

// --- the user ------------------------------------------------------------------------------------

class TNewcomer : public TProgramUser {
public:
    std::vector<std::string> told;

    TNewcomer() { Script::AcceptAllBoxes(told, "JOB"); }
    void work(std::vector<int> commands, std::vector<int> entries)
    {
        left = std::move(commands);
        picks = std::move(entries);
        Script::Call([this] { next(); });
        RunSession();
    }

private:
    std::vector<int> left, picks;

    void next()
    {
        if (left.empty()) return CloseProc();
        const int command = left.front();
        left.erase(left.begin());
        if (command <= 0) {
            ReturnSelectionToLayer();
            CurrentLayer = -command;
            return next();
        }
        choose(command);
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
                if (waits) return next();
                if (tries > 60) {
                    Script::TakePicture("/tmp/stuck.png");
                    Script::Call([] { std::abort(); });
                    return;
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
        } else if (tries % 2 == 0) Script::PressKey(Key::F1);
        else Script::PressKeys("\r");
    }
};

// --- the jobs ------------------------------------------------------------------------------------

void Draw(const TVectorArray& drawing)
{
    WriteVectorFile(LayerFileName(0), drawing);
    CountAllLayers();
}

double BesideSquare(double x, double y)        // of 20 to 80 mm; below 0 within it
{
    const double dx = std::abs(x - 50) - 30, dy = std::abs(y - 50) - 30;
    return dx > 0 && dy > 0 ? std::hypot(dx, dy) : std::max(dx, dy);
}
double SquareStays(double x, double y)
{
    const double beside = BesideSquare(x, y);
    return beside < 0 ? 0 : beside < 2.5 ? +EndMill.FEt : Any;
}

struct TFirstJob {
    const char* name;
    std::function<void()> draws;
    std::vector<int> commands;
    TWanted wanted;
    const char* mendedBy = "";                 // of jobs that still fail
    std::vector<int> picks = {};               // menu entries, by their program texts
};

enum TCommand { MillContour = 797, Output = 3198, OutputAgain = 3196 };

const std::vector<TFirstJob> FirstJobs{
    {"a square is cut out", [] { Draw(Rectangle(20, 20, 80, 80)); }, {MillContour, Output}, SquareStays, "a35"},
    {"a square is cut out, without the window of layers", [] { Draw(Rectangle(20, 20, 80, 80)); }, {MillContour, OutputAgain}, SquareStays, "a35"},
};

std::string FaultOf(const TPlate& plate, const TWanted& wanted)
{
    constexpr double edge = 0.4, tolerance = 0.1;
    for (double x = -5; x < 105; x += 0.5)
        for (double y = -5; y < 105; y += 0.5) {
            const double depth = wanted(x, y);
            const auto same = [&](double dx, double dy) { return std::abs(wanted(x + dx, y + dy) - depth) < tolerance; };
            if (depth == Any || !same(edge, 0) || !same(-edge, 0) || !same(0, edge) || !same(0, -edge)) continue;
            if (std::abs(plate.at(x, y) - depth) > tolerance)
                return "cut " + std::to_string(plate.at(x, y)) + " deep at " + std::to_string(x) + ", " + std::to_string(y) + " in place of " + std::to_string(depth);
        }
    return plate.deepestBite > 2.01 ? "the cutter goes " + std::to_string(plate.deepestBite) + " radii deep at once" : "";
}

}  // namespace

TEST_CASE("whoever accepts what is proposed gets a right part, or is asked")
{
    for (const auto& job : FirstJobs)
        SUBCASE(job.name) {
            TNewcomer user;
            StoreToolRecord(0, EndMill);
            job.draws();
            user.work(job.commands, job.picks);
            const auto program = ReadWholeFile("JOB.TXT");
            std::string fault = program.empty() ? user.told.empty() ? "there is no program, and nobody said why" : "" : FaultOf(TPlate(program), job.wanted);
            for (const auto& text : user.told) fault += "\n  told: " + text;
            CAPTURE(job.name);
            INFO(fault);
            const bool fails = !fault.empty() && !fault.starts_with("\n");
            if (*job.mendedBy) CHECK_MESSAGE(fails, "passes now: take the name away that stands behind the row");
            else CHECK_FALSE(fails);
        }
}
