// Names are milled, corrected and milled again: the cutter then goes once along what the drawing shows, and nowhere else.
#include <array>
#include <random>
#include <set>

#include "machining/workshop.h"
#include "services/whole_files.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/text_store.h"
#include "text/text_objects.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"

namespace {

constexpr const char *SingleLines = "G1500010.HZE", *Outlines = "LatoB.HZE";

struct TCorrection {
    std::string before, now;
    const char* font = SingleLines;
    float width = 200;                         // of the plate: the name stands in its middle
    int command = 798;                         // as drawn
    int copies = 1;                            // below each other, and only one of them is corrected
    bool inPasses = false;
    bool hasFrame = false;                     // around all of them
    std::string others = before;               // the other copies
};

struct TEngraver : TMachinist {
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

    static void write(int number, const TCorrection& c, const std::string& words)
    {
        auto line = DefaultTextLine();
        line.font = c.font, line.text = words;
        line.x = c.width / 2, line.y = 10 + Pitch * float(number - 1), line.height = 12;
        WriteTextLine(number, line);
    }
    void mill(int command)
    {
        run(command, "f1");
        ReturnSelectionToLayer();
    }
    static size_t pathCount() { return CollectPathTools(Paths()).size(); }
    using TStrokes = std::multiset<std::array<long, 4>>;
    static TStrokes strokes()                  // on whose line nothing else runs twice
    {
        TStrokes all;
        TVectorRecord at;
        for (const auto& r : Paths()) {
            if (IsPathHeadKind(r.kind)) continue;
            std::array<long, 4> stroke{std::lround(at.x * 100), std::lround(at.y * 100), std::lround(r.x * 100), std::lround(r.y * 100)};
            if (r.kind != KindContour && r.kind != KindPenUp && (stroke[0] != stroke[2] || stroke[1] != stroke[3])) all.insert(stroke);
            at = r;
        }
        return all;
    }
    std::string faultOf(const TCorrection& c)
    {
        Draw(c.hasFrame ? Rectangle(2, 2, c.width - 2, Pitch * float(c.copies)) : TVectorArray{}, false);
        PlateExtents = {{KindBoxMin, 0, 0}, {KindBoxMax, c.width, 150}};
        ResetTextStore();
        ResetCamOperations();
        write(1, c, c.before);
        mill(c.command);
        if (c.inPasses) {
            CurrentLayer = Target;
            run(DepthPasses, "f1");
            CurrentLayer = 0;
        }
        const auto path = Paths();
        auto all = path;
        for (int copy = 1; copy < c.copies; copy++) {
            auto next = path;
            TransformRecords({MovePoints, 0, Pitch * float(copy)}, next);
            all = all + next;
            write(copy + 1, c, c.before);
        }
        WriteVectorFile(LayerFileName(Target), all);
        CountAllLayers();
        write(c.copies, c, c.now);
        mill(c.command);
        const auto paths = pathCount();
        const auto made = strokes();
        WriteVectorFile(LayerFileName(Target), {});
        CountAllLayers();
        mill(c.command);
        if (c.inPasses) {
            CurrentLayer = Target;
            run(DepthPasses, "f1");
            CurrentLayer = 0;
        }
        if (paths == 1 && made == strokes()) return "";
        return std::to_string(paths) + " paths, " + std::to_string(made.size()) + " strokes in place of " + std::to_string(strokes().size());
    }
};

}  // namespace

TEST_CASE_FIXTURE(TEngraver, "a corrected name takes the place of the old one")
{
    const TCorrection cases[] = {
        {"Meier", "Maier", SingleLines, 250}, {"LAGER F", "LAGER E", SingleLines, 120}, {"Ring", "Bing"}, {"HEBEL E", "HEBEL F"},
        {.before = "Otto", .now = "Anna", .copies = 6, .inPasses = true},
    };
    for (const auto& c : cases) {
        INFO(c.before, " becomes ", c.now);
        CHECK(faultOf(c) == "");
    }
}

TEST_CASE_FIXTURE(TEngraver, "names corrected at random")
{
    const unsigned walks = std::getenv("VOXA_WALKS") ? unsigned(std::atol(std::getenv("VOXA_WALKS"))) : 30;
    for (unsigned seed = 0; seed < walks; seed++) {
        std::mt19937 random(seed);
        const auto below = [&](size_t count) { return random() % count; };
        const auto letter = [&] { return "ABEFHILMNORTabdeghilmnorstu "[below(28)]; };
        TCorrection c;
        for (size_t i = 3 + below(6); i > 0; i--) c.before += letter();
        c.now = c.before;
        for (size_t i = 1 + below(2); i > 0; i--) c.now[below(c.now.size())] = letter();
        if (below(4) == 0) c.now += letter();
        if (below(4) == 0) c.now.erase(0, 1);
        c.font = below(3) ? SingleLines : Outlines;
        c.width = float(100 + 10 * below(16));
        c.command = c.font == Outlines && below(2) ? +MillContour : 798;
        c.copies = below(3) ? 1 : int(2 + below(4));
        c.inPasses = below(3) == 0;
        c.hasFrame = below(4) == 0 && c.copies == 1 && c.command != MillContour;
        INFO(seed, ": \"", c.before, "\" becomes \"", c.now, "\", ", std::string(c.font), ", plate ", c.width, ", command ", c.command, ", copies ", c.copies,
             std::string(c.inPasses ? ", passes" : ""), std::string(c.hasFrame ? ", frame" : ""));
        CHECK(faultOf(c) == "");
    }
}
