// What is milled, corrected and milled again is cut as if there had been no first time: once along what is drawn now, and nowhere else.
// VOXA_WALKS=1000 tries so many.
#include <algorithm>
#include <array>
#include <functional>
#include <random>
#include <set>

#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "machining/workshop.h"
#include "services/whole_files.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "text/text_objects.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"
#include "vectorops/layout_files.h"

namespace {

constexpr const char *SingleLines = "G1500010.HZE", *Outlines = "LatoB.HZE";

struct TCorrection {
    std::vector<std::string> before, now;      // on plates below each other
    const char* font = SingleLines;
    float width = 200;                         // the names stand in its middle
    int command = 798;                         // as drawn
    bool inPasses = false;
    bool copied = false;                       // with the path of the first
    bool hasFrame = false;                     // around all of them
    float larger = 1, moved = 0;               // the last one by now
};

struct TCorrector : TMachinist {
    static size_t pathCount() { return CollectPathTools(Paths()).size(); }
    using TStrokes = std::multiset<std::array<long, 4>>;
    static TStrokes strokes()
    {
        TStrokes all;
        TVectorRecord at;
        for (const auto& r : Paths()) {
            if (IsPathHeadKind(r.kind)) continue;
            const std::array stroke{std::lround(at.x * 100), std::lround(at.y * 100), std::lround(r.x * 100), std::lround(r.y * 100)};
            if (r.kind != KindContour && r.kind != KindPenUp && (stroke[0] != stroke[2] || stroke[1] != stroke[3])) all.insert(stroke);
            at = r;
        }
        return all;
    }
    std::string faultAgainst(const std::function<void()>& mill) const      // that mills for the first time
    {
        const auto paths = pathCount();
        const auto made = strokes();
        Store(Target, {});
        mill();
        if (paths == 1 && made == strokes()) return "";
        return std::to_string(paths) + " paths, " + std::to_string(made.size()) + " strokes in place of " + std::to_string(strokes().size());
    }
    static bool eachIsMilledOnce(const TVectorArray& drawn)
    {
        TKnownContours milled;
        for (const auto& path : MadePathsIn(ReadVectorFile(LayerFileName(Target)))) std::ranges::copy(path.contoursBeside(), std::back_inserter(milled));
        std::ranges::sort(milled, {}, &TKnownContour::left);
        const auto shapes = ContoursIn(drawn);
        return milled.size() == shapes.size() && std::ranges::all_of(shapes, [&](const auto& shape) { return IsAmong(milled, shape); });
    }
    void accept(int command, const char* steps)            // and whatever is asked on the way
    {
        Script::Start(700, 720);
        Script::AcceptAllBoxes(told, "");
        play(command, steps);
        ReturnSelectionToLayer();
    }
    std::vector<std::string> told;

    static void Store(int layer, const TVectorArray& records)
    {
        WriteVectorFile(LayerFileName(layer), records);
        CountAllLayers();
    }
};

struct TEngraver : TCorrector {
    static constexpr int MillContour = 797, DepthPasses = 83;
    static constexpr float Pitch = 25;

    TEngraver()
    {
        ConnectDrawingTexts();
        for (const char* font : {SingleLines, Outlines}) CopyFileBytes(ProgramFolder + font, font);
        StoreToolRecord(0, {.FEt = 0.4f, .FrS = 0.2f, .SnR = 0.2f, .WSt = 1, .STi = 0.2f});
        milling.ClearingMethod = ClearingNone;
        milling.MachiningSide = SideRecessed;
    }
    ~TEngraver() { DrawingTexts = {}; }

    static void write(const TCorrection& c, const std::vector<std::string>& names, float larger = 1, float moved = 0)
    {
        ResetTextStore();
        for (size_t i = 0; i < names.size(); i++) {
            const bool isLast = i + 1 == names.size();
            auto line = DefaultTextLine();
            line.font = c.font, line.text = names[i], line.height = 12 * (isLast ? larger : 1);
            line.x = c.width / 2 + (isLast ? moved : 0), line.y = 10 + Pitch * float(i);
            WriteTextLine(int(i + 1), line);
        }
    }
    void mill(const TCorrection& c, bool inPasses)
    {
        run(c.command, "f1");
        ReturnSelectionToLayer();
        if (!inPasses) return;
        CurrentLayer = Target;
        run(DepthPasses, "f1");
        CurrentLayer = 0;
    }

    std::string faultOf(const TCorrection& c)
    {
        const float height = Pitch * float(std::max(c.before.size(), c.now.size()));
        ResetCamOperations();
        Draw(c.hasFrame ? Rectangle(2, 2, c.width - 2, height) : TVectorArray{}, false);
        PlateExtents = {{KindBoxMin, 0, 0}, {KindBoxMax, c.width, height}};
        write(c, c.copied ? std::vector{c.before[0]} : c.before);
        mill(c, c.inPasses);
        auto path = Paths(), all = path;
        for (size_t copy = 1; copy < c.before.size() && c.copied; copy++) {
            TransformRecords({MovePoints, 0, Pitch}, path);
            all = all + path;
        }
        Store(Target, all);
        write(c, c.now, c.larger, c.moved);
        mill(c, false);                        // in passes again, where the old path was
        return faultAgainst([&] { mill(c, c.inPasses); });
    }
};

std::string Told(const std::vector<std::string>& names)
{
    std::string all;
    for (const auto& name : names) all += name + ", ";
    return all;
}

TVectorArray Resized(const TVectorArray& rectangle, float wider)
{
    const auto box = VectorArrayExtents(rectangle);
    return Rectangle(box.min.x, box.min.y, box.max.x + wider, box.max.y);
}

unsigned Walks(unsigned otherwise) { return std::getenv("VOXA_WALKS") ? unsigned(std::atol(std::getenv("VOXA_WALKS"))) : otherwise; }

}  // namespace

TEST_CASE_FIXTURE(TEngraver, "a corrected name takes the place of the old one")
{
    const TCorrection cases[] = {
        {{"Meier"}, {"Maier"}, SingleLines, 250}, {{"LAGER F"}, {"LAGER E"}, SingleLines, 120}, {{"Ring"}, {"Bing"}}, {{"HEBEL E"}, {"HEBEL F"}},
        {.before = {"Otto", "Otto", "Otto"}, .now = {"Anna", "Otto", "Otto"}, .inPasses = true, .copied = true},
        {{"Anna Berger", "Ida Kurz", "Otto Huber"}, {"Otto Huber"}},
    };
    for (const auto& c : cases) {
        INFO(Told(c.before), "then ", Told(c.now));
        CHECK(faultOf(c) == "");
    }
}

TEST_CASE_FIXTURE(TEngraver, "names corrected at random")
{
    for (unsigned seed = 0; seed < Walks(30); seed++) {
        std::mt19937 random(seed);
        const auto below = [&](size_t count) { return random() % count; };
        const auto letter = [&] { return "ABEFHILMNORTabdeghilmnorstu"[below(27)]; };
        const auto word = [&] {
            std::string letters;
            for (size_t i = 3 + below(6); i > 0; i--) letters += letter();
            return letters;
        };
        const auto corrected = [&](std::string name) {
            for (size_t i = 1 + below(2); i > 0; i--) name[below(name.size())] = letter();
            if (below(4) == 0) name += letter();
            if (below(4) == 0) name.erase(0, 1);
            return name;
        };
        TCorrection c;
        c.copied = below(4) == 0;
        for (size_t i = c.copied ? 3 : 1 + below(4) / 2 * below(4); i > 0; i--) c.before.push_back(c.copied && i < 3 ? c.before[0] : word());
        c.now = c.before;
        auto& name = c.now[below(c.now.size())];
        name = below(5) ? corrected(name) : word();
        if (!c.copied && below(3) == 0) std::ranges::shuffle(c.now, random);
        if (!c.copied && below(4) == 0) c.now.resize(1 + below(c.now.size()));
        if (below(6) == 0) c.now.push_back(word());
        c.font = below(3) ? SingleLines : Outlines;
        c.width = float(100 + 10 * below(16));
        c.command = c.font == Outlines && below(2) ? +MillContour : 798;
        c.inPasses = below(3) == 0;
        c.hasFrame = below(4) == 0 && !c.copied && c.command != MillContour;
        c.larger = below(5) ? 1 : float(0.7 + 0.1 * double(below(7)));
        c.moved = below(5) ? 0 : float(below(40)) - 20;
        INFO(seed, ": ", Told(c.before), "then ", Told(c.now), std::string(c.font), ", plate ", c.width, ", command ", c.command,
             std::string(c.copied ? ", copied" : ""), std::string(c.inPasses ? ", passes" : ""), std::string(c.hasFrame ? ", frame" : ""),
             ", larger ", c.larger, ", moved ", c.moved);
        CHECK(faultOf(c) == "");
    }
}

TEST_CASE_FIXTURE(TCorrector, "shapes corrected at random")
{
    const struct { const char* name; int command; const char* steps; int16_t side = SideRaised, clearing = ClearingNone; } jobs[] = {
        {"cut out", 797, "f1"}, {"round within", 797, "f1 l", SideRecessed}, {"pocket", 797, "f1 g", SideRecessed, ClearingSortedLines},
        {"as drawn", 798, "f1"}, {"hatched", 50, "f1"}, {"hatched by a laser", 710, "f1"}, {"cut out step by step", 857, "#2 f1"},
    };
    StoreToolRecord(0, {.FEt = 3, .FrS = 0.5f, .SnR = 0.5f, .WSt = 1, .STi = 1});            // a thicker one doesn't follow outlines unasked
    for (unsigned seed = 0; seed < Walks(20); seed++) {
        std::mt19937 random(seed);
        const auto below = [&](size_t count) { return int(random() % count); };
        const auto& job = jobs[below(std::size(jobs))];
        milling.MachiningSide = job.side, milling.ClearingMethod = job.clearing;
        const auto shape = [&](int place) {
            const int x = 2 + 26 * (place % 3) + below(5), y = 2 + 28 * (place / 3) + below(5);
            return Rectangle(float(x), float(y), float(x + 6 + below(12)), float(y + 6 + below(12)));
        };
        std::vector<TVectorArray> shapes;
        const bool one = job.command == 857;               // it takes no more
        for (int i = one ? 0 : below(4); i >= 0; i--) shapes.push_back(shape(i));
        const auto before = JoinContours(shapes);
        auto& corrected = shapes[size_t(below(shapes.size()))];
        const char* change = "moved";
        if (const int kind = below(one ? 2 : 5); kind == 0) TransformRecords({MovePoints, float(3 + below(3)), 0}, corrected);
        else if (kind == 1) corrected = Resized(corrected, float(1 + below(4))), change = "wider";
        else if (kind == 2 && shapes.size() > 1) corrected = shape(5), change = "elsewhere";
        else if (kind == 3 && shapes.size() > 1) shapes.pop_back(), change = "one less";
        else shapes.push_back(shape(5)), change = "one more";
        const auto mill = [&] { accept(job.command, job.steps); };
        const auto millAll = [&] {
            if (job.command != 797 && job.command != 798) SelectWholeCurrentLayer();
            mill();
        };
        ResetCamOperations();
        Draw(before, false);
        millAll();
        Store(0, JoinContours(shapes));
        const bool picks = below(2) == 0;
        if (picks) {                           // and then all of them
            const auto box = VectorArrayExtents(shapes.back());
            TakeElementsInBox(CurrentLayerFile(), {{KindBoxMin, box.min.x - 1, box.min.y - 1}, {KindBoxMax, box.max.x + 1, box.max.y + 1}}, 0);
            UpdateCurrentLayerCount();
            mill();
        }
        millAll();
        INFO(seed, ": ", std::string(job.name), ", ", shapes.size(), " shapes, ", std::string(change), std::string(picks ? ", one first" : ""));
        if (job.command == 797) CHECK(eachIsMilledOnce(JoinContours(shapes)));       // what is finished stays
        else CHECK(faultAgainst(millAll) == "");
    }
}

TEST_CASE_FIXTURE(TEngraver, "of a name in its border the name alone is filled, or all but the name")
{
    constexpr int hatchArea = 50, laserHatch = 710;
    const auto border = Rectangle(2, 2, 98, 28);
    const struct { int command; bool selectsAll, isRaised; } cases[] = {{hatchArea}, {laserHatch}, {laserHatch, true}, {laserHatch, false, true}};
    for (const auto& c : cases) {
        INFO(c.command, ' ', c.selectsAll, ' ', c.isRaised);
        ResetCamOperations();
        Draw(border, c.selectsAll);
        write({{}, {}, Outlines, 100}, {"Otto"});
        if (c.isRaised) Script::PressKeys("\r\r\r"), Script::PressKey(Key::Up), Script::PressKeys("\r");
        run(c.command, "f1");
        REQUIRE(pathCount() == 1);
        const auto name = c.isRaised ? VectorArrayExtents(border) : DrawingTexts.extents(0), filled = VectorArrayExtents(Paths());
        CHECK(std::abs(WidthOf(filled) - WidthOf(name)) < 2);
        CHECK(Drawing().size() == border.size());
    }
    ResetCamOperations();
    Draw(border, false);
    write({{}, {}, Outlines, 100}, {"Otto"});
    Script::PressKeys("\r\r\r\r");
    run(laserHatch, "j f1");                   // without the originals
    CHECK(Drawing().size() == border.size());
    CHECK_FALSE(DrawingTexts.any());
}

TEST_CASE_FIXTURE(TEngraver, "plates are copied with the paths around them, and one gets another name")
{
    constexpr int plates = 3;
    StoreToolRecord(1, EndMill);
    for (const bool inPasses : {false, true}) {
        const TCorrection c{{"Otto"}, {"Otto", "Anna", "Otto"}, Outlines, 100, MillContour};
        Draw({}, false);
        PlateExtents = {{KindBoxMin, 0, 0}, {KindBoxMax, 100, Pitch * plates}};
        write(c, c.before);
        Store(1, Rectangle(20, 5, 80, 25));
        accept(MillContour, "f1");
        CurrentLayer = 1, milling.MachiningSide = SideRaised, milling.ToolNumber = 1;
        accept(MillContour, "f1");
        CurrentLayer = Target, milling.MachiningSide = SideRecessed, milling.ToolNumber = 0;
        if (inPasses) accept(DepthPasses, "f1");
        CurrentLayer = 0;
        for (const int layer : {1, +Target}) {
            auto one = Paths(layer), all = one;
            for (int copy = 1; copy < plates; copy++) {
                TransformRecords({MovePoints, 0, Pitch}, one);
                all = all + one;
            }
            Store(layer, all);
        }
        write(c, c.now);
        accept(MillContour, "f1");
        CHECK(pathCount() == 1 + plates);
    }
}
