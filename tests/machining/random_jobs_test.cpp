// Whole jobs made from a seed: plate, drawing, work frame, tool, operation and settings. Each is run as its user would, written as an
// NC program, and that is inspected: nothing is cut that has to stay, and what the tool can reach is cleared.
// VOXA_JOBS=10000 runs so many, VOXA_FIRST_JOB names the first seed.
#include <optional>

#include "documents/drawing_export.h"
#include "edit/path_collection.h"
#include "fonts/glyph_interpreter.h"
#include "fonts/hze_font.h"
#include "machining/approach_moves.h"
#include "machining/hatch_clearing_command.h"
#include "machining/holding_tabs.h"
#include "machining/inspection.h"
#include "machining/stamps/special_tool.h"
#include "machining/stamps/stamp_contours.h"
#include "machining/stamps/stamp_passes.h"
#include "machining/workshop.h"
#include "paths/contours.h"
#include "paths/hole_properties.h"
#include "paths/stamp_layers.h"
#include "post/writer.h"
#include "services/whole_files.h"
#include "shell/parameter_defaults.h"
#include "store/extents.h"
#include "store/frame_and_tracks.h"
#include "store/layer_choice.h"
#include "tools/element_classes.h"

namespace {

using namespace Inspection;

constexpr double Tolerance = 0.01, Anywhere = -50;
std::vector<std::string> Boxes;               // that the user was shown

TFigure FigureOf(const TVectorArray& contours)
{
    TFigure figure;
    for (size_t i = 1; i < contours.size(); i++)
        if (contours[i].kind != KindContour) figure.push_back({{contours[i - 1].x, contours[i - 1].y}, {contours[i].x, contours[i].y}});
    return figure;
}

enum TCleared { ClearsNothing, ClearsWall, ClearsArea };

struct TExpected {                            // of one tool
    TToolRecord tool;
    TRoomNeeded needed;
    double depth = 0;                         // it never goes below
    TCleared cleared = ClearsNothing;
    double from = 0;                          // the tip clears all that it reaches from places that have this much room
    double floor = depth;                     // at least down to here
};

struct TJob : TMachinist {
    std::mt19937 random;
    std::vector<TVectorArray> figures;
    TVectorArray frame;
    bool recessed = false;
    TGeneralSettings general;

    std::vector<TExpected> expected;
    double roomToBegin = 0;                   // without a place that has it the job may be refused
    double border = 0;                        // of plate or frame, that needn't be cleared
    double rounded = 0;                       // inlays: the tool's axis keeps so far from the core of what stays
    double coreInside = 0;                    // which lies so far within it
    bool isBlunt = false;                     // the drawing has nothing thin that an inlay would round away
    bool hasBridges = false, isStamp = false, isMarked = false, hasDepths = false;
    double tabLength = 0;                     // of all tabs: elsewhere the last tool reaches its full depth
    std::function<bool(TPoint)> liesInBand = [](TPoint) { return false; };       // of a tab, which a contour may run along

    double between(double low, double high) { return low + (high - low) * double(random() % 10001) / 10000; }
    float number(double low, double high) { return float(std::round(between(low, high) * 100) / 100); }
    int below(int count) { return int(random() % unsigned(count)); }
    bool chance(int percent) { return below(100) < percent; }
    template <class T> T oneOf(std::initializer_list<T> values) { return values.begin()[below(int(values.size()))]; }

    // --- drawings; each begins at 0, 0 ---
    TVectorArray box() { return Rectangle(0, 0, number(6, 60), number(6, 40)); }
    TVectorArray neck()
    {
        const double width = number(15, 40), height = number(15, 45), arm = number(1, 14), low = number(0, height - arm - 0.5), end = width + number(8, 40);
        TVectorArray contour;
        AddContour(contour, {{0, -0.5}, {width, -0.5}, {width, low}, {end, low}, {end, low + arm}, {width, low + arm}, {width, height}, {0, height}});
        return contour;
    }
    TVectorArray letter(char character, float x, float height)
    {
        TVectorArray lines;
        InterpretGlyph({.character = uint8_t(character), .x = x, .size = height / 10}, lines);
        std::erase_if(lines, [](const auto& r) { return r.kind != KindContour && r.kind != KindPoint; });
        return lines;
    }
    void chooseFont() { REQUIRE(LoadHzeFont(oneOf({"Bebas.HZE", "Lato.HZE", "LatoB.HZE", "Libertine.HZE"}))); }
    TVectorArray oneContour()
    {
        const auto turned = [&](const TVectorArray& contour) { return Moved(contour, chance(50) ? between(0, 6.28) : 0, 0, 0); };
        switch (below(6)) {
        case 0: return isBlunt = recessed, turned(box());
        case 1: return isBlunt = recessed, turned(neck());
        case 2: { const int points = 3 + below(14); return Star(random, points, 8, 28); }
        case 3: { const double radius = between(14, 25); return Blob(random, 80, radius, radius / 7); }
        case 4: { const double radius = between(2, 25); return AroundCentre(72, [=](double) { return radius; }); }
        default:
            chooseFont();
            const char character = "CEFGHKLMNSTUVWXYZ2357"[below(21)];
            const auto contours = SplitContours(letter(character, 0, number(30, 90)));
            return contours.size() == 1 ? contours[0] : box();
        }
    }
    void word()
    {
        chooseFont();
        const std::string text = oneOf({"Auflauf", "KARA", "Voxa", "AVVA", "B&B 8", "Kaffee", "Tag", "offi"});
        const float height = number(15, 60), spacing = chance(60) ? 0 : number(-1, 1);       // tight letters run into each other
        float x = 0;
        for (size_t i = 0; i < text.size(); i++) {
            if (text[i] != ' ') figures.push_back(letter(text[i], x, height));
            x += (GlyphWidth(text[i]) + float(KerningOf(text[i], text[i + 1])) / 10 + spacing) * height / 10;
        }
    }
    void drawing(bool single)
    {
        const int kind = single ? 0 : below(6);
        if (kind <= 1) figures = {oneContour()};
        if (kind == 2 || kind == 3) word();
        if (kind == 4) {
            const double radius = between(12, 30), hole = between(2, radius / 2 - 1);
            figures = {Blob(random, 90, radius, radius / 14) + AroundCentre(48, [=](double) { return hole; })};
        }
        if (kind == 5) {                      // two that may overlap, or one that lies there twice
            const auto first = Rectangle(0, 0, 30, 20);
            const double angle = chance(50) ? 0 : between(0, 0.5), x = number(20, 40), y = chance(50) ? 0 : number(-15, 15);
            const bool justTouch = std::abs(x - 30) < 0.001;       // then each keeps the line between them
            figures = {first, chance(25) ? first : Moved(first, angle, justTouch ? 31 : x, y)};
        }
        if (chance(50))
            for (auto& figure : figures) figure = Turned(figure);
        if (!single && chance(20)) giveDepths();
        placeOnPlate();
    }
    void giveDepths()                         // to some points: the contour is still one
    {
        hasDepths = true;
        for (auto& figure : figures)
            for (size_t i = 1; i + 1 < figure.size(); i++)
                if (figure[i].kind == KindPoint && figure[i + 1].kind == KindPoint && chance(20))
                    figure[i] = {KindLine, figure[i].x, figure[i].y, number(0.1, 1)};
    }
    void placeOnPlate()
    {
        const auto all = VectorArrayExtents(JoinContours(figures));
        const float left = number(1, 30), bottom = number(1, 30);
        for (auto& figure : figures) figure = Moved(figure, 0, left - all.min.x, bottom - all.min.y);
        const float width = std::ceil(left + all.max.x - all.min.x + number(1, 30)), height = std::ceil(bottom + all.max.y - all.min.y + number(1, 30));
        PlateExtents = {{KindBoxMin, 0, 0}, {KindBoxMax, width, height}};
        if (chance(30)) {
            const double inset = number(0.5, 8);
            frame = chance(60) ? Rectangle(inset, inset, width - inset, height - inset)
                               : Moved(AroundCentre(60, [=](double) { return std::min(width, height) / 2; }), 0, width / 2, height / 2);
        }
        WriteVectorFile("RAHMEN.TMP", frame);
        DisplayFlags = frame.empty() ? 0 : DisplayFrameFile;
        Draw(JoinContours(figures));
    }

    // --- tools and settings ---
    TToolRecord endMill()
    {
        const float radius = oneOf({0.5f, 0.75f, 1.0f, 1.5f, 2.0f, 3.0f, 4.0f}), depth = number(0.5, 6);
        return {.FEt = depth, .FrS = radius, .SnR = radius, .STi = chance(30) ? 0 : number(0.8, 3), .Sof = chance(50) ? 0 : number(3, 30)};
    }
    TToolRecord graver() { return {.FEt = number(0.3, 3), .FrS = number(0.2, 1), .FWi = oneOf({15.0f, 30.0f, 45.0f}), .SnR = oneOf({1.5f, 3.0f, 6.0f})}; }
    TToolRecord ballMill()
    {
        const float flat = chance(50) ? 0 : number(0.5, 2), ball = number(0.5, 2);
        return {.FEt = number(0.3, 4), .FrS = flat, .FrK = ball, .SnR = flat + ball};
    }
    TExpected& use(TToolRecord tool, double allowance = 0)        // beside the wall, with all of its flank
    {
        tool.WSt = uint16_t(expected.size() + 1);
        StoreToolRecord(int(expected.size()), tool);
        expected.push_back({tool, [=](double depth) { return RadiusAt(tool, depth) + allowance; }, tool.FEt, ClearsWall, RadiusAt(tool, tool.FEt) + allowance});
        roomToBegin = std::max(roomToBegin, expected.back().from);
        return expected.back();
    }
    void chooseMilling()
    {
        recessed = chance(50);
        milling.MachiningSide = recessed ? SideRecessed : SideRaised;
        milling.MillingDirection = int16_t(1 + below(2));
        milling.ClearingMethod = int16_t(1 + below(4));
        if (chance(50)) return;               // as it comes from the factory
        milling.HatchAngle = oneOf({0.0f, 45.0f, 90.0f, number(-180, 180)});
        milling.Overlap = number(0, 60);
        milling.RoundingAngle = number(5, 30);
        milling.Allowance = chance(50) ? 0 : number(0, 0.3);
    }
    void expectClearing(TExpected& e, bool rings)
    {
        e.cleared = ClearsArea;
        border = rings || !frame.empty() ? e.tool.FrS : 0;
    }
    void expectMilled(TExpected& e)
    {
        if (milling.ClearingMethod != ClearingNone) expectClearing(e, milling.ClearingMethod == ClearingOffsets);
    }
    void command(int number, const std::string& steps)
    {
        PutParam(GeneralBlock, general);
        run(number, steps);
    }

    // --- operations ---
    void contourMilling()
    {
        drawing(false), chooseMilling();
        expectMilled(use(endMill(), milling.Allowance));
        command(MillContour, "f1");
    }
    void engraving()
    {
        drawing(false), chooseMilling();
        milling.CorrectionMethod = int16_t(1 + below(3));
        auto& e = use(graver(), milling.Allowance);
        if (milling.CorrectionMethod == Correction3D) e.cleared = ClearsNothing, roomToBegin = Far;
        else expectMilled(e);
        command(MillContour, "f1");
    }
    void ballMilling()
    {
        drawing(false), chooseMilling();
        const auto tool = ballMill();
        if (tool.FrS == 0) milling.Allowance = number(0.05, 0.3), milling.ClearingMethod = ClearingNone;
        auto& e = use(tool, milling.Allowance);
        if (tool.FrS == 0) e.cleared = ClearsNothing;
        expectMilled(e);
        command(MillContour, "f1");
    }
    void hatching()                           // of the tool's axis
    {
        drawing(false);
        recessed = chance(50), frame.clear();
        THatchSettings hatch{{.Spacing = number(0.5, 3), .Angle = chance(50) ? 0 : number(-180, 180), .BoxFromContours = recessed, .LinkPaths = chance(70)}};
        hatch.Clearance = hatch.Spacing * number(0.05, 0.45), hatch.BlockWise = chance(30);
        PutParam(HatchBlock, hatch);
        auto& e = use({.FEt = 1, .FrS = 0.55f * hatch.Spacing, .SnR = 3});
        e.needed = [](double) { return 0; };
        e.cleared = ClearsArea, e.from = roomToBegin = border = 2 * hatch.Spacing;
        command(Hatching, "f1");
    }
    void chooseInlay(const TToolRecord& tool, double allowance)
    {
        milling.FinishAllowance = chance(50) ? 0 : number(5, 30);
        rounded = tool.FrS * 2, coreInside = tool.FrS - allowance;
        roomToBegin = Far;                    // the tool may fit on neither side
    }
    void inlay()
    {
        drawing(false), chooseMilling();
        auto& e = use(endMill(), milling.Allowance);
        e.needed = [](double) { return Anywhere; };
        e.cleared = ClearsNothing;
        expectMilled(e), chooseInlay(e.tool, milling.Allowance);
        command(InlayClearing, "f1");
    }
    void inlayWithShoulder()
    {
        chooseMilling(), drawing(false);
        auto main = endMill(), second = endMill();
        second.FrS = second.SnR = std::min(+main.FrS, oneOf({0.5f, 0.75f, 1.0f}));
        milling.SecondTool = 1, milling.SecondLayer = Target + 1, milling.ShoulderMode = 1;
        milling.ShoulderWidth = number(0.1, 1.9 * second.FrS), milling.ShoulderDepth = second.FEt = main.FEt / 2;
        const double left = milling.Allowance + milling.ShoulderWidth;
        auto& first = use(main, left);        // neither goes deeper into a corner than it takes to round it
        first.needed = [=](double) { return left - main.FrS; };
        first.cleared = ClearsNothing;
        auto& e = use(second, milling.Allowance);
        e.needed = [](double) { return Anywhere; };
        if (!isBlunt) e.cleared = ClearsNothing;
        chooseInlay(second, milling.Allowance);
        command(Inlays, "#1 f1");
    }
    void expectTabs(TExpected& e, double height, double width)
    {
        e.floor -= height;
        tabLength = width;
    }
    void chooseCutOut(int entry, double tabsFrom)           // inside, outside, pocket
    {
        drawing(true);
        recessed = entry != 2;
        cutOut.Direction = uint8_t(1 + below(2)), cutOut.RampFromVertical = chance(50) ? 20 : number(0, 85);
        auto& e = use(endMill());
        roomToBegin = e.from * (1 + e.tool.Sof / 100);
        if (entry == 3) e.cleared = ClearsArea;
        if (entry == 3 || chance(60)) return;
        cutOut.TabCount = int16_t(1 + below(4)), cutOut.TabAngle = number(0, 360), cutOut.TabHeight = number(0.1, 0.4);
        expectTabs(e, cutOut.TabHeight, cutOut.TabWidth * cutOut.TabCount);
        hasBridges = !recessed && figures[0].size() == 5;
        const auto box = VectorArrayExtents(figures[0]);
        const TPoint centre{(box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2};
        liesInBand = [=, count = cutOut.TabCount, first = cutOut.TabAngle + tabsFrom, half = cutOut.TabWidth / 2 + e.from + 0.5](TPoint p) {
            for (int i = 0; i < count; i++) {
                const double off = Heading(centre, p) - (first + i * 360.0 / count) * Degree;
                if (std::cos(off) > 0 && std::abs(std::sin(off)) * Apart(centre, p) < half) return true;
            }
            return false;
        };
    }
    void cutOutOrPocket()
    {
        const int entry = 1 + below(3);
        chooseCutOut(entry, 90);
        command(Holes, '#' + std::to_string(entry) + " f1");
    }
    void markedContour()                      // the output makes its path
    {
        const int entry = 1 + below(3);
        chooseCutOut(entry, 0);
        auto contour = figures[0];
        contour[0].z = float(entry == 1 ? MarkInside : entry == 2 ? MarkOutside : NoMark);
        if (entry == 3) REQUIRE(AssignObjectProperty(contour, "TASCHE", ""));
        leaveToOutput(contour);
    }
    void leaveToOutput(const TVectorArray& marked)
    {
        Draw({}, false);
        WriteVectorFile(LayerFileName(Target), marked);
        CountAllLayers();
        StoreToolRecord(Target, expected[0].tool);
        PutParam(CutOutBlock, cutOut);
        isMarked = true;
    }
    void widenToCountersink(TExpected& e)
    {
        cutOut.SinkDiameter = cutOut.HoleDiameter + number(0, 4), cutOut.SinkAngle = oneOf({60.0f, 90.0f, 120.0f}), cutOut.BoreDepth = number(0, 0.5);
        const double wider = (cutOut.SinkDiameter - cutOut.HoleDiameter) / 2, slope = std::tan(cutOut.SinkAngle / 2 * Degree), bore = cutOut.BoreDepth;
        e.needed = [=, radius = e.from](double depth) { return radius - std::clamp(wider - (depth - bore - 0.001) * slope, 0.0, wider); };
        if (bore + wider / slope > e.depth - Tolerance) e.depth = bore + wider / slope + Tolerance, e.cleared = ClearsNothing;      // no hole below the cone
    }
    void holes()                              // by the menu, or as properties of points
    {
        enum { Drilled = 5, Spiral, ThreadDown, ThreadUp, SpiralWithCircle, Countersunk };
        const int entry = Drilled + below(6);
        auto& e = use(endMill());
        cutOut.HoleDiameter = 2 * e.tool.FrS + (chance(20) ? 0 : number(0, 10)), cutOut.HelixPitch = number(0.2, 0.5);
        cutOut.DrillCycle = int16_t(1 + below(3)), cutOut.RampFromVertical = chance(50) ? 20 : number(0, 85);
        const double radius = cutOut.HoleDiameter / 2;
        const auto circle = AroundCentre(360, [=](double) { return radius; });
        recessed = true, figures = {circle, Moved(circle, 0, number(25, 40), number(-10, 10))};
        placeOnPlate();
        if (entry == Countersunk) widenToCountersink(e);
        else if (entry == ThreadDown || entry == ThreadUp) e.floor -= cutOut.HelixPitch;
        const auto sink = entry == Countersunk ? " enter enter enter enter " + std::to_string(cutOut.SinkDiameter) : "";     // the drawn one is the hole's
        if (entry == ThreadDown || entry == ThreadUp || chance(60)) return command(Holes, '#' + std::to_string(entry) + sink + " f1");
        const auto values = [](std::initializer_list<double> numbers) {
            std::string line;
            for (const double value : numbers) line += std::to_string(value) + ' ';
            return line;
        };
        TVectorArray points;
        for (const auto& figure : figures) {
            const auto all = VectorArrayExtents(figure);
            const float x = (all.min.x + all.max.x) / 2, y = (all.min.y + all.max.y) / 2;
            points.insert(points.end(), {{KindContour, x, y}, {KindPoint, x, y}});
        }
        if (entry == Drilled) AssignObjectProperty(points, "BOHRUN", values({radius}));
        else if (entry != Countersunk) AssignObjectProperty(points, "SPIRBO", values({radius, cutOut.HelixPitch}) + (entry == Spiral ? '4' : '2'));
        else AssignObjectProperty(points, "SENKUN", values({cutOut.BoreDepth, cutOut.SinkDiameter / 2, cutOut.SinkAngle / 2, radius}));
        leaveToOutput(points);
    }
    void depthPasses()
    {
        chance(60) ? contourMilling() : engraving();
        if (PointsOf(Paths()).empty()) return;
        CurrentLayer = Target;
        general.RampAngle = chance(30) ? 90 : number(0, 60), general.ContourWise = chance(50) ? 'J' : 'N',
            general.PassDivision = int16_t(1 + below(2));
        const auto before = Paths();
        const double infeed = expected[0].depth * between(0.3, 0.9);
        const bool isDeep = std::ranges::any_of(before, [&](const auto& r) { return r.kind == KindPoint || (r.kind == KindLine && r.z > infeed); });
        command(DepthPasses, "0 " + std::to_string(infeed) + " f1");
        CHECK((!isDeep || Paths().size() > before.size() || !Boxes.empty()));
    }
    void trochoids()
    {
        drawing(true), chooseMilling();
        const int entry = oneOf({2, 3, 4, 4, 4, 5});
        recessed = entry != 3;
        if (chance(50)) cutOut.LoopRadius = number(0.5, 3), cutOut.LoopAdvance = number(30, 100), cutOut.LoopAllowance = number(0, 40);
        cutOut.Direction = uint8_t(1 + below(2)), cutOut.HelicalPlunge = chance(50) ? 'J' : 'N';
        auto& e = use(endMill());
        if (entry == 5 || (entry == 4 && milling.ClearingMethod != ClearingNone)) e.cleared = ClearsArea;
        roomToBegin = entry == 5 ? Far : e.from * (1 + cutOut.LoopRadius + cutOut.LoopAllowance / 100);      // a spiral has to see all of its wall
        command(Trochoids, '#' + std::to_string(entry) + " f1");
    }
    void bevel()
    {
        drawing(false);
        auto tool = graver();
        tool.FEt = 30, tool.SnR = 30, tool.FrS = chance(50) ? 0 : +tool.FrS;
        const bool byWidth = chance(50);
        const double slope = std::tan(tool.FWi * Degree), width = (milling.BevelSize = number(0.1, 2)) * (byWidth ? 1 : slope);
        milling.BevelExtraDepth = number(0.1, 1), milling.MillingDirection = int16_t(1 + below(2));
        auto& e = use(tool, -width);
        e.floor = e.depth = width / slope + milling.BevelExtraDepth;
        e.from = roomToBegin = e.needed(e.depth), e.cleared = tool.FrS > 0 ? ClearsWall : ClearsNothing;
        command(BevelledEdges, byWidth ? "#1 f1" : "#2 f1");
    }
    void roundedEdge()
    {
        drawing(false);
        auto tool = ballMill();
        tool.FEt = 10;
        const double radius = milling.RoundingRadius = number(0.3, 2), centres = radius + tool.FrK - Tolerance;
        milling.RoundingPasses = 2 + below(5);
        auto& e = use(tool);
        e.needed = [=](double depth) { return std::sqrt(std::max(centres * centres - std::pow(radius + tool.FrK - depth, 2), 0.0)) - radius + tool.FrS; };
        e.cleared = ClearsNothing;
        command(BevelledEdges, "#3 f1");
    }
    // The path is in the current layer, and the user picks places near its walls.
    std::string millAndPick()
    {
        drawing(false), chooseMilling();
        milling.ClearingMethod = ClearingNone;
        use(endMill(), milling.Allowance);
        command(MillContour, "f1");
        ReturnSelectionToLayer();
        CurrentLayer = Target;
        ZoomToExtents({{KindBoxMin, -10, -10}, {KindBoxMax, PlateExtents.max.x + 10, PlateExtents.max.y + 10}});
        const auto points = PointsOf(Paths());
        if (points.empty()) return {};
        const auto last = SplitContours(points).back();
        const auto line = size_t(below(int(last.size()) - 1));
        const auto at = Between({last[line].x, last[line].y}, {last[line + 1].x, last[line + 1].y}, between(0, 1));
        return '@' + std::to_string(at.x) + ',' + std::to_string(at.y);
    }
    void approach()
    {
        const auto pick = millAndPick();
        general.ApproachKind = int16_t(1 + below(4)), general.ApproachArcFactor = number(0.5, 5), general.ApproachArcAngle = number(10, 90);
        general.ApproachSide = milling.MillingDirection == ClimbMilling ? ApproachFromLeft : ApproachFromRight;
        general.RampAngle = number(5, 85), general.RampSideAngle = number(1, 10);
        if (!pick.empty()) command(LeadIn, "#13 " + pick + " esc");
    }
    void tabs()
    {
        const auto pick = millAndPick();
        general.TabMode = uint8_t(1 + below(3)), general.TabWidth = number(1, 4), general.TabHeight = number(0.1, 0.35);
        expectTabs(expected[0], general.TabHeight, general.TabWidth * (general.TabMode == TabsEverywhere ? float(SplitContours(PointsOf(Paths())).size()) : 1));
        hasBridges = !recessed && figures.size() == 1 && figures[0].size() == 5 && general.TabMode == TabsEverywhere;
        if (!pick.empty()) command(HoldingTabs, general.TabMode == TabsEverywhere ? "f1" : "f1 " + pick + " esc");
    }
    void stamp()
    {
        drawing(false);
        recessed = chance(50), isStamp = true;
        TStampParams params{.ClearingAngle = chance(50) ? 0 : number(0, 180), .ExtraOffset = chance(70) ? 0 : number(0, 0.2)};
        params.Form = recessed ? StampRecessed : StampRaised;
        params.Clearing = oneOf({ClearZigzag, ClearZigzag, ClearLines, ClearRings, ClearRingsAndRest, ClearSpiral, ClearNothing});
        const TCorrectionParams correction{.Side = chance(50), .CrossingCheck = 0, .Tiling = uint8_t(1 + below(4)), .StartMode = uint8_t(1 + below(3))};
        const int tools = below(3);           // a graver, an end mill, or a fine one for its corners before it
        auto last = tools == 0 ? graver() : endMill();
        if (tools == 2) use({.FEt = last.FEt, .FrS = 0.3f, .SnR = 0.3f}, params.ExtraOffset), params.Passes[0] = {0, PassCorners};
        params.Passes[expected.size()] = {int16_t(expected.size()), tools == 0 ? PassWithFlank : PassFlat};
        auto& e = use(last, params.ExtraOffset);
        if (tools == 2) expected[0].cleared = ClearsNothing;
        if (params.Clearing != ClearNothing) expectClearing(e, params.Clearing != ClearZigzag && params.Clearing != ClearLines);
        if (tools == 0 && chance(50)) {       // the flanks cut into what stays, and on their way up into corners four times as far at most
            params.VCutMode = SizeAtBottom;
            e.from = roomToBegin = last.FrS + params.ExtraOffset;
            e.needed = [=, tip = e.from](double depth) { return tip - 4 * (last.FEt - depth) * std::tan(last.FWi * Degree); };
        }
        PutParam(CorrectionBlock, correction);
        WriteVectorFile(StampSourceFile, JoinContours(figures));
        ClearWLayerFiles();
        StampPasses(params);
        EndStamp();
    }

    void specialStamp()                       // a deep one with steep sides, in passes of one tool
    {
        drawing(false);
        recessed = chance(50), isStamp = true;
        const float height = number(1, 6), flank = number(0, 15), angle = flank + number(0, 10);
        auto& e = use({.FEt = height, .FrS = number(0.2, 1), .FWi = flank, .SnR = 20});
        e.from = roomToBegin = e.tool.FrS + height * std::tan(angle * Degree);           // the sides stand as steep as the angle asks for
        TCorrectionParams correction{.CrossingCheck = 0};
        correction.SpecialTool = {.CuttingHeight = height, .CuttingAngle = angle, .PassDepth = number(0.5, 3), .Form = recessed ? StampRecessed : StampRaised};
        correction.SpecialTool.ClearingMode = uint8_t(1 + below(2)), correction.SpecialTool.PlungeAngle = chance(50) ? 90 : number(10, 90);
        PutParam(CorrectionBlock, correction);
        PutParam(GeneralBlock, general);
        WriteVectorFile(StampSourceFile, JoinContours(figures));
        ClearWLayerFiles();
        CursorX = CursorY = 100, MouseButtons = MouseNone;
        ChooseEntry(11);
        RunSpecialStamp();
    }

    // --- inspection ---
    std::map<int, std::vector<TLine>> cutsOfProgram()
    {
        PutParam(GeneralBlock, general);
        WriteVectorFile("Job.TMP", {});
        if (isStamp) WriteLayersToVectorFile("Job.TMP", CollectPathLayers);
        else WriteLayersForExport("Job.TMP", {Target, Target + 1}, true, false);
        ErrorCode = 0;
        if (PointsOf(ReadVectorFile("Job.TMP")).empty()) return {};
        WriteDinIsoProgram("Job.TMP", "JOB.TXT", "JOB", NcStoredFile, 0);
        REQUIRE(ErrorCode == 0);
        return CutsOfProgram(ReadWholeFile("JOB.TXT"));
    }
    TPoint anyPlace() { return {between(0, PlateExtents.max.x), between(0, PlateExtents.max.y)}; }

    static std::string Fault(const char* what, TPoint p)
    {
        return std::string(what) + " at " + std::to_string(p.x) + ", " + std::to_string(p.y) + (p.z != 0 ? " by " + std::to_string(p.z) : "");
    }
    std::string wrongCut(const TDrawnPart& piece, const TExpected& e, const std::vector<TLine>& moves) const
    {
        TLines core;
        constexpr double hair = 0.0005;       // of doubt whether the cutter fits: in a stroke that tapers slowly that is much in length
        if (&e == &expected.back() && rounded > 0)
            for (const auto& place : piece.placesAt(-coreInside - hair, 0.1)) core.add({place, place});
        for (const auto& move : moves) {
            if (std::max(move.a.z, move.b.z) > e.depth + Tolerance) return Fault("too deep", move.b);
            if (e.needed(e.depth) > Anywhere)
                if (const auto gouge = Gouge(piece, move, e.needed, Tolerance)) return Fault("gouge", *gouge);
            for (const auto& part : InPieces(move, 3))
                if (const double lack = rounded + hair - core.distance(part, rounded + hair); lack > Tolerance)
                    return Fault("gouge in the inlay", {part.a.x, part.a.y, lack});
        }
        return {};
    }
    std::string leftStanding(const TDrawnPart& piece, const TExpected& e, const TFloor& floor)
    {
        const double from = e.from + 2 * Tolerance, reach = e.tool.FrS - 4 * Tolerance;
        const auto alongWall = piece.placesAt(from, 0.5);
        for (const auto& place : alongWall)
            if (const auto p = Towards(place, between(0, 2 * M_PI), reach); e.cleared == ClearsWall && !floor.isCut(p)) return Fault("wall not cut", p);
        if (e.cleared != ClearsArea) return {};
        const TDrawnPart bounds({FigureOf(frame.empty() ? Rectangle(0, 0, PlateExtents.max.x, PlateExtents.max.y) : frame)}, true);
        for (size_t i = 0; i < 4000; i++) {
            const auto place = i % 4 == 0 && !alongWall.empty() ? alongWall[size_t(below(int(alongWall.size())))] : anyPlace();
            const auto p = Towards(place, between(0, 2 * M_PI), reach);
            if (piece.room(place, from + 1) < from - 0.001 || floor.isCut(p)) continue;
            if (recessed || std::min(bounds.room(p, border + 1), bounds.room(place, border + 1)) > border) return Fault("not cleared", p);
        }
        return {};
    }
    // Empty: all is well.
    std::string inspect(const std::map<int, std::vector<TLine>>& cuts)
    {
        std::vector<TFigure> outlines;
        for (const auto& figure : figures) outlines.push_back(FigureOf(figure));
        const TDrawnPart piece(outlines, recessed);
        if (cuts.empty()) {
            if (!hasDepths && roomToBegin < Far && !piece.placesAt(roomToBegin + 0.05, 0.5).empty()) return "refused, though there is room";
            if (!isMarked && (Text(Drawing()) != Text(JoinContours(figures)) || !Paths().empty())) return "refused, but the drawing has changed";
            return !Boxes.empty() ? "" : "no path, and no word";
        }
        const TDrawnPart solid(outlines, recessed, Tolerance / 4);      // a sliver between two letters lies wholly within the tolerance
        for (const auto& [tool, moves] : cuts)
            if (const auto fault = wrongCut(solid, expected.at(size_t(tool - 1)), moves); !fault.empty()) return fault;
        for (const auto& e : expected) {
            TFloor floor(e.floor - Tolerance), through(e.depth - Tolerance);
            for (const auto& [tool, moves] : cuts) {
                floor.add(moves, expected[size_t(tool - 1)].tool.FrS);
                if (hasBridges || tabLength > 0) through.add(moves, e.tool.FrS);
            }
            if (hasBridges && std::ranges::all_of(piece.placesAt(e.from, 0.2), [&](TPoint p) { return through.isCut(p); })) return "no tab stands";
            if (tabLength > 0) {
                const auto stands = [&](TPoint p) { return !through.isCut(p) && !liesInBand(p); };
                const double high = 0.5 * double(std::ranges::count_if(piece.placesAt(e.from, 0.5), stands));
                if (high > 3 * tabLength + 20 * e.tool.FrS) return "the tabs are " + std::to_string(high) + " long";
            }
            if (e.cleared != ClearsNothing)
                if (const auto fault = leftStanding(piece, e, floor); !fault.empty()) return fault;
        }
        return {};
    }
};

constexpr struct { const char* name; void (TJob::*run)(); } Operations[] = {
    {"contour milling", &TJob::contourMilling}, {"cut-out or pocket", &TJob::cutOutOrPocket}, {"engraving", &TJob::engraving},
    {"inlay", &TJob::inlay},                    {"trochoids", &TJob::trochoids},              {"stamp", &TJob::stamp},
    {"depth passes", &TJob::depthPasses},       {"marked contour", &TJob::markedContour},     {"approach", &TJob::approach},
    {"tabs", &TJob::tabs},                      {"shoulder", &TJob::inlayWithShoulder},       {"bevel", &TJob::bevel},
    {"rounded edge", &TJob::roundedEdge},       {"ball milling", &TJob::ballMilling},         {"hatching", &TJob::hatching},
    {"holes", &TJob::holes},                    {"special stamp", &TJob::specialStamp},
};

unsigned FromEnvironment(const char* name, unsigned otherwise) { return std::getenv(name) ? unsigned(std::atol(std::getenv(name))) : otherwise; }

}  // namespace

TEST_CASE("random jobs cut nothing that has to stay, and clear all that the tool can reach")
{
    for (const auto& font : FindEntries(ProgramFolder + "*.HZE")) CopyFileBytes(ProgramFolder + font.name, font.name);
    const unsigned first = FromEnvironment("VOXA_FIRST_JOB", 0), count = FromEnvironment("VOXA_JOBS", 48);
    int refused = 0;
    for (unsigned seed = first; seed < first + count; seed++) {
        const auto& operation = Operations[seed % std::size(Operations)];
        const std::string name = operation.name;
        CAPTURE(seed);
        CAPTURE(name);
        SetAllParamDefaults();
        Boxes.clear();
        ErrorCode = 0;
        TJob job;                              // opens the stored settings
        ResetNcSettings();
        Script::LeaveAllBoxes(Boxes);
        job.random.seed(seed);
        job.general = GetParam(GeneralBlock);
        job.general.ArcTolerance = 0;
        (job.*operation.run)();
        const auto cuts = job.cutsOfProgram();
        refused += cuts.empty();
        CHECK(job.inspect(cuts) == "");
    }
    MESSAGE(std::to_string(count), " jobs, ", std::to_string(refused), " refused with a message");
}
