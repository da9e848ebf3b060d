// Names are milled, corrected and milled again: the cutter then goes once along what the drawing shows, and nowhere else.
#include <algorithm>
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
    std::vector<std::string> before, now;      // on plates below each other
    const char* font = SingleLines;
    float width = 200;                         // the names stand in its middle
    int command = 798;                         // as drawn
    bool inPasses = false;
    bool copied = false;                       // with the path of the first
    bool hasFrame = false;                     // around all of them
    float larger = 1, moved = 0;               // the last one by now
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
    static size_t pathCount() { return CollectPathTools(Paths()).size(); }
    using TStrokes = std::multiset<std::array<long, 4>>;
    static TStrokes strokes()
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
        WriteVectorFile(LayerFileName(Target), all);
        CountAllLayers();
        write(c, c.now, c.larger, c.moved);
        mill(c, false);                        // in passes again, where the old path was
        const auto paths = pathCount();
        const auto made = strokes();
        WriteVectorFile(LayerFileName(Target), {});
        CountAllLayers();
        mill(c, c.inPasses);
        if (paths == 1 && made == strokes()) return "";
        return std::to_string(paths) + " paths, " + std::to_string(made.size()) + " strokes in place of " + std::to_string(strokes().size());
    }
};

std::string Told(const std::vector<std::string>& names)
{
    std::string all;
    for (const auto& name : names) all += name + ", ";
    return all;
}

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
    const unsigned walks = std::getenv("VOXA_WALKS") ? unsigned(std::atol(std::getenv("VOXA_WALKS"))) : 30;
    for (unsigned seed = 0; seed < walks; seed++) {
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
