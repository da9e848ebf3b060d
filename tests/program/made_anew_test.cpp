// A finished part whose user thinks again, whatever had been made in it: in the end it is as if he had known from the beginning.
// VOXA_KIND and VOXA_CHANGE name one of each, which is told in words then.
#include <cstdio>
#include <filesystem>

#include "paths/cut_out_settings.h"
#include "paths/milling_params.h"
#include "paths/shapes.h"
#include "program/newcomer.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/contour_reversal.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/selection.h"
#include "store/tool_table.h"

using namespace Newcomers;

namespace {

constexpr TToolRecord Sink90{.FrText = "V 90", .FEt = 5, .Off = 3, .FrS = 0.1f, .FWi = 45, .SnR = 6, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 2};
constexpr TToolRecord Drill3{.FrText = "HSS 3", .FEt = 3, .Off = 3, .FWi = 59, .SnR = 1.5f, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 3000, .WSt = 2};
constexpr TToolRecord Thread4{.FrText = "Thread mill M4", .FEt = 3, .Off = 3, .FrS = 1, .SnR = 1, .VXY = 0.3f, .EVZ = 0.2f, .Spd = 12000, .WSt = 2};
constexpr TToolRecord RoundEdge{.FrText = "Ball 3", .FEt = 3, .Off = 3, .FrK = 1.5f, .SnR = 1.5f, .VXY = 0.3f, .EVZ = 0.2f, .Spd = 12000, .WSt = 2};

const TToolRecord Cutter = [] {
    auto tool = EndMill;
    return tool.FEt = 2.6f, tool;
}();

struct TDesign {
    TVectorArray plate;
    std::vector<TVectorArray> circles;
    TVectorRecord place{KindPoint, 40, 30};    // of a hole that is typed
    float size = 1;
    TToolRecord tool = Cutter;
};

TVectorArray Round(double x, double y, double radius) { return Moved(AroundCentre(48, [=](double) { return radius; }), 0, x, y); }

void Change(TDesign& design, const TPointTransform& way)
{
    TransformRecords(way, design.plate);
    for (auto& circle : design.circles) TransformRecords(way, circle);
    design.size *= way.mode == ScalePoints ? way.a : 1;
    TVectorArray place{design.place};
    TransformRecords(way, place);
    design.place = place[0];
}

std::vector<TStep> Draw(const TDesign& design)
{
    return {Then([=] {
        ReturnSelectionToLayer();
        auto all = design.plate;
        for (const auto& circle : design.circles) all = all + circle;
        WriteVectorFile(LayerFileName(0), all);
        CountAllLayers();
        return std::vector<TStep>{};
    })};
}

TStep Select(const std::vector<TVectorArray>& elements)
{
    return Then([=] {
        ReturnSelectionToLayer();
        CurrentLayer = 0;
        TVectorArray all;
        for (const auto& element : elements) all = all + element;
        const auto box = VectorArrayExtents(all);
        TakeElementsInBox(LayerFileName(0), {{KindBoxMin, box.min.x - 0.1f, box.min.y - 0.1f}, {KindBoxMax, box.max.x + 0.1f, box.max.y + 0.1f}}, 0);
        SetSelectionActive(SelectionHasRecords());
        return std::vector<TStep>{};
    });
}

struct TKind {
    const char* words;
    TToolRecord second;
    std::vector<int> picks;
    double radius;                             // of the circles
    int command = Holes;
    bool isFirst = true;                       // before the part is cut out
    bool isCircle = false;                     // of holes that are set
};
const TKind Kinds[] = {
    {"countersinks",   Sink90,   {1403}, 3},
    {"countersinks by end mill",   NarrowMill,   {1403}, 3},
    {"countersinks of milled holes",   Sink90, {1403}, 1.6, Holes, false},
    {"pockets",        FlatMill, {1408}, 5},
    {"cut inside",     EndMill,  {1406}, 5},
    {"bored",          EndMill,  {1397}, 2.5},
    {"helix",          EndMill,  {1426}, 4},
    {"helix, circle",  EndMill,  {1399}, 2},
    {"threads",        Thread4,  {4075}, 2.5, Holes, false},
    {"bevel",          Sink90,   {4194}, 3, Edges},
    {"rounded edge",   RoundEdge, {4196}, 3, Edges},
    {"hole that was set", Drill3, {},    3, HolePatterns, false},
    {"circle of holes",   EndMill, {},    2, HolePatterns, false, true},
};

struct TChange {
    const char* words;
    void (*change)(TDesign& design);
    std::vector<TStep> steps = {};             // else it is drawn anew
    bool hasCircles = true;
};
const TPointTransform Larger = [] { auto t = TPointTransform{ScalePoints, 1.2f, 1.2f}; return t; }();
const TChange Changes[] = {
    {"moved",           [](TDesign& d) { Change(d, {MovePoints, 7, 5}); }},
    {"quarter turn",    [](TDesign& d) { Change(d, {TurnPoints, float(M_PI / 2), 0, 45, 45}); }},
    {"mirrored",        [](TDesign& d) { Change(d, {MirrorPointsX, 80}), ReverseMirroredContours(d.plate); }},
    {"scaled",          [](TDesign& d) { Change(d, Larger); }},
    {"outline larger",  [](TDesign& d) { d.plate = Rectangle(8, 9, 65, 50); }},
    {"thicker",         [](TDesign& d) { d.tool.FEt = 3; }, {{LayerTool, "\r\r\r\r\r3\r"}}},
    {"less thick",      [](TDesign& d) { d.tool.FEt = 2.3f; }, {{LayerTool, "\r\r\r\r\r2.3\r"}}},
    {"thinner cutter",  [](TDesign& d) { d.tool.FrS = d.tool.SnR = 1.4f; }, {{LayerTool, "\r1.4\r1.4\r"}}},
    {"scaled, and nothing is drawn in it", [](TDesign& d) { Change(d, Larger); }, {}, false},
    {"one moved",       [](TDesign& d) { TransformRecords({MovePoints, 3, 12}, d.circles[0]); }},
    {"one deleted",     [](TDesign& d) { d.circles.erase(d.circles.begin()); }},
    {"one larger",      [](TDesign& d) { d.circles[0] = Round(20, 20, 1.15 * (VectorArrayExtents(d.circles[0]).max.x - 20)); }},
    {"thinner cutter, opened again", [](TDesign& d) { d.tool.FrS = d.tool.SnR = 1.4f; },
     {SaveUnder, NewDrawing, Open, InLayer(0), {LayerTool, "\r1.4\r1.4\r"}}},
};

std::vector<TStep> FirstJob(const TDesign& design, const TKind& kind)
{
    static std::vector<std::string> typed;
    typed.reserve(100);
    auto steps = Draw(design);
    std::vector<TStep> special;
    if (kind.command == Edges) special = {InLayer(0), Edges};
    if (kind.command == Holes) {
        const auto widthOf = [](const TVectorArray& circle) { return VectorArrayExtents(circle).max.x - VectorArrayExtents(circle).min.x; };
        const bool differ = std::abs(widthOf(design.circles.front()) - widthOf(design.circles.back())) > 0.01f;
        if (!differ && kind.picks[0] != CommandPocket && kind.picks[0] != CommandCutInside) special = {Select(design.circles), Holes};
        else for (const auto& circle : design.circles) special.insert(special.end(), {Select({circle}), Holes});
    }
    if (kind.command == HolePatterns) {
        char text[80];
        const int length = std::snprintf(text, sizeof text, "%g %g\r", design.place.x, design.place.y);
        if (kind.isCircle) std::snprintf(text + length, sizeof text - size_t(length), "\r\r4\r0\r%g\r", 10 * design.size);
        typed.push_back(text);
        special = {InLayer(0), {HolePatterns, kind.isCircle ? 2 : 1, typed.back().c_str()}};
    }
    const std::vector<TStep> rim{InLayer(0), MillContour};
    for (const auto& some : {kind.isFirst ? special : rim, kind.isFirst ? rim : special}) steps.insert(steps.end(), some.begin(), some.end());
    steps.push_back(Output);
    return steps;
}

struct TResult { std::string program, told; };
TResult Work(const TDesign& design, const TKind& kind, const std::vector<TStep>& more)
{
    const auto folder = std::filesystem::temp_directory_path() / ("voxa-anew-" + std::to_string(getpid()));
    std::filesystem::create_directory(folder);
    std::fflush(stdout);
    if (const pid_t child = fork(); child == 0) {
        std::filesystem::current_path(folder);
        DataFolder = ExpandPath("");
        TNewcomer user;
        StoreToolRecord(0, design.tool), StoreToolRecord(1, kind.second), LetMachineTakeTools();
        PutParam(CutOutBlock, TCutOutParams{.HoleDiameter = 3.2f, .Tool = int16_t(kind.picks == std::vector<int>{CommandPocket})});
        auto steps = FirstJob(design, kind);
        const auto goOn = [&] {
            user.told.push_back("-- again");
            std::ranges::for_each(Programs(), DeleteFileIfThere);
            return std::vector<TStep>{};
        };
        if (!more.empty()) steps.push_back(Then(goOn));
        steps.insert(steps.end(), more.begin(), more.end());
        auto picks = kind.picks;
        if (!picks.empty()) picks.push_back(picks[0]);
        user.work(steps, picks);
        std::string told;
        for (const auto& text : user.told) told += "\n  ? " + text;
        WriteWholeFile("told", told);
        WriteWholeFile("program", ProgramOfJob());
        _exit(0);
    } else waitpid(child, nullptr, 0);
    TResult result;
    for (const auto& [name, text] : {std::pair{"program", &result.program}, {"told", &result.told}})
        if (std::FILE* file = std::fopen((folder / name).c_str(), "rb")) {
            for (int c; (c = std::fgetc(file)) != EOF;) *text += char(c);
            std::fclose(file);
        }
    std::filesystem::remove_all(folder);
    return result;
}

}  // namespace

TEST_CASE("a part is made anew with all that was made in it")
{
    const unsigned onlyKind = NumberOf("VOXA_KIND", 99), onlyChange = NumberOf("VOXA_CHANGE", 99);
    const bool isUsual = onlyKind == 99 && onlyChange == 99;
    for (unsigned k = 0; k < std::size(Kinds); k++)
        for (unsigned c = 0; c < std::size(Changes); c++) {
            const bool isPicked = (onlyKind == 99 || onlyKind == k) && (onlyChange == 99 || onlyChange == c);
            if (!isPicked || (isUsual && c != k % std::size(Changes))) continue;
            const auto& [kind, change] = std::pair(Kinds[k], Changes[c]);
            TDesign first{Rectangle(10, 10, 60, 46), {Round(20, 20, kind.radius), Round(50, 20, kind.radius)}}, then = first;
            if (!change.hasCircles) {
                if (kind.command == Holes) continue;
                first.circles.clear(), then = first;
            }
            change.change(then);
            auto more = change.steps.empty() ? Draw(then) : std::vector<TStep>{InLayer(0)};
            more.insert(more.end(), change.steps.begin(), change.steps.end());
            more.insert(more.end(), {InLayer(0), MillContour, Output});
            const auto fresh = Work(then, kind, {}), anew = Work(first, kind, more);
            StoreToolRecord(0, then.tool), StoreToolRecord(1, kind.second);            // of the machine
            const TPlate wanted(fresh.program);
            const auto fault = anew.program.empty() ? "no program" : FaultOf(anew.program, [&](double x, double y) { return wanted.at(x, y); });
            if (!isUsual) std::printf("%s | %s | %s\n", kind.words, change.words, fault.empty() ? "ok" : (fault + anew.told).c_str());
            INFO(std::string(kind.words), ", ", std::string(change.words), anew.told);
            CHECK(!fresh.program.empty());
            CHECK(fault == "");
        }
}
