// What ordinary people draw, put together from a seed: a part or two with holes, slots, windows, names and lines, in one layer or several, with tools
// of their own or without, milled by whichever command somebody new takes for it. He accepts whatever is proposed, and a machine with his tools
// cuts the plate. Nobody says how each job has to come out. What is looked at is true for all of them:
// - nothing is cut beyond a cutter's width around the parts, and nothing in them but what was drawn there;
// - outlines and openings are cut through and to size, names and lines aren't;
// - no loose part is milled, and no cutter goes deeper at once than it can;
// - what stays uncut was told.
// VOXA_PARTS=2000 mills so many, VOXA_FIRST_PART names the first seed. A spoilt job is told in words.
#include <random>

#include "paths/shapes.h"
#include "post/dialects.h"
#include "program/newcomer.h"
#include "store/elements.h"
#include "store/text_store.h"
#include "text/text_layout.h"

using namespace Newcomers;

namespace {

constexpr double ThickestCutter = 6;            // of those that are common

// --- what is drawn -------------------------------------------------------------------------------

enum TKind { Outline, Opening, Engraving };
struct TShape {
    TKind kind;
    int sort;                                  // of the same: they share a layer where each sort has its own
    TVectorArray lines = {};
    bool isFilled = false;                     // letters with outlines
    bool isLines = false;                      // that were a text
    std::optional<TTextLineRecord> name = {};
    int layer = 0;
};

struct TDrawnJob {
    std::vector<TShape> shapes;
    std::vector<TStep> steps;
    std::vector<int> picks;
    std::string told;
    double depth = EndMill.FEt, width = 2 * EndMill.FrS;    // of the cut around the parts
};

TVectorArray Circle(double x, double y, double radius) { return Moved(AroundCentre(48, [=](double) { return radius; }), 0, x, y); }
TVectorArray RoundRectangle(double x1, double y1, double x2, double y2, double radius)
{
    std::vector<std::pair<double, double>> points;
    const double left = x1 + radius, right = x2 - radius, bottom = y1 + radius, top = y2 - radius;
    const std::pair<double, double> centres[] = {{right, top}, {left, top}, {left, bottom}, {right, bottom}};
    for (int i = 0; i < 4; i++)
        for (int step = 0; step <= 8; step++) {
            const double angle = (i + step / 8.0) * M_PI / 2;
            points.emplace_back(centres[i].first + radius * std::cos(angle), centres[i].second + radius * std::sin(angle));
        }
    TVectorArray records;
    AddContour(records, points);
    return records;
}

TVectorArray Turned(const TVectorArray& lines, double degrees)
{
    const double angle = degrees * M_PI / 180, sine = std::sin(angle), cosine = std::cos(angle);
    return Moved(lines, angle, 50 - 50 * cosine + 50 * sine, 50 - 50 * sine - 50 * cosine);
}

class TDraughtsman {
public:
    explicit TDraughtsman(unsigned seed) : random(seed) {}
    TDrawnJob draw()
    {
        takeTools();
        const int parts = chance(25) ? 2 : 1;
        for (int i = 0; i < parts; i++) drawPart(parts == 1 ? 50 : 25 + 50 * i, parts == 1 ? 76 : 40);
        chooseLayers();
        write();
        mill();
        return std::move(job);
    }

private:
    std::mt19937 random;
    TDrawnJob job;
    bool hasOwnTools = false, hasEngraver = false, isThick = false;

    int below(int count) { return int(random() % unsigned(count)); }
    bool chance(int percent) { return below(100) < percent; }
    void tell(const std::string& words) { job.told += (job.told.empty() ? "" : ", ") + words; }
    void add(TKind kind, int sort, const TVectorArray& lines, const std::string& words)
    {
        job.shapes.push_back({kind, sort, lines});
        tell(words);
    }

    void drawPart(double x, double width)
    {
        const double w = width / 2, h = width > 50 ? 28 : 22;
        double room = 1;                       // of the box that names and openings may use
        switch (below(5)) {
        case 0: case 1: add(Outline, 0, Rectangle(x - w, 50 - h, x + w, 50 + h), "rectangle"); break;
        case 2: add(Outline, 0, RoundRectangle(x - w, 50 - h, x + w, 50 + h, 6), "rounded rectangle"); break;
        case 3: add(Outline, 0, Circle(x, 50, width > 50 ? 38 : 20), "disc"), room = 0.7; break;
        default: add(Outline, 0, Moved(AroundCentre(6, [=](double) { return width > 50 ? 38 : 20; }), 0, x, 50), "hexagon"), room = 0.55;
        }
        const double dx = w * room * 0.6, dy = std::min(h * room * 0.62, 15.0);
        const std::pair<double, double> places[] = {{x - dx, 50 + dy}, {x + dx, 50 + dy}, {x - dx, 50 - dy}, {x + dx, 50 - dy}};
        const bool same = chance(50);
        const int sort = below(6);
        const int count = below(5);
        for (int i = 0; i < count; i++) drawOpening(same ? sort : below(6), places[i].first, places[i].second, width > 50 ? 1 : 0.6);
        if (hasEngraver && chance(60)) drawEngraving(x, 50, width > 50 && room == 1 ? 1 : 0.6);
    }
    void drawOpening(int sort, double x, double y, double scale)
    {
        constexpr double radii[] = {1, 1.6, 2.1, 2.5, 3, 4, 6};
        const double radius = std::min(radii[hasOwnTools ? 1 + below(6) : below(7)], scale * 6), s = scale * 8;
        switch (sort) {
        case 0: case 1: case 2: add(Opening, 1, Circle(x, y, radius), "hole " + std::to_string(2 * radius).substr(0, 4)); break;
        case 3: add(Opening, 2, RoundRectangle(x - s, y - 2, x + s, y + 2, 1.999), "slot"); break;
        case 4: add(Opening, 2, Rectangle(x - s, y - 0.6 * s, x + s, y + 0.6 * s), "window"); break;
        default: add(Opening, 2, RoundRectangle(x - s, y - 0.6 * s, x + s, y + 0.6 * s, 2), "rounded window");
        }
    }
    void drawEngraving(double x, double y, double scale)
    {
        const auto name = [&](const char* words, const char* font, double height, bool isLines = false) {
            static constexpr const char* texts[] = {"Huber", "TIM", "OTTO", "7", "Ida"};
            auto line = DefaultTextLine();
            line.font = font, line.text = texts[below(int(std::size(texts)))];
            line.x = float(x), line.y = float(y - height / 2), line.height = float(height * scale);
            tell(std::string(words) + (isLines ? ", now lines" : "") + " \"" + std::string(line.text) + '"');
            job.shapes.push_back({.kind = Engraving, .sort = 3, .isFilled = font[0] == 'L', .isLines = isLines, .name = line});
        };
        const auto draw = [&](const TVectorArray& lines, const char* words) {
            add(Engraving, 4, Moved(lines, 0, x, y), words);
            job.shapes.back().isFilled = true;
        };
        const auto shape = [=](std::vector<std::pair<double, double>> points) {
            for (auto& [px, py] : points) px *= scale, py *= scale;
            TVectorArray contour;
            AddContour(contour, points);
            return contour;
        };
        const auto dot = [=](double px, double py, double radius) { return Circle(px * scale, py * scale, radius * scale); };
        const auto around = [=](int count, const TVectorArray& drawn) {
            TVectorArray all;
            for (int i = 0; i < count; i++) all = all + Moved(drawn, i * 2 * M_PI / count, 0, 0);
            return all;
        };
        switch (below(12)) {
        case 0: return name("name of single lines", "G1500010.HZE", 8);
        case 1: return name("name with outlines", "LatoB.HZE", 10);
        case 2: return name("small name with outlines", "LatoB.HZE", 5);
        case 3: return name("name with outlines", "LatoB.HZE", 10, true);
        case 4: return name("name of single lines", "G1500010.HZE", 8, true);
        case 5: return draw(shape({{-5, -6}, {5, -6}, {5, 2}, {0, 6}, {-5, 2}}) + shape({{-3, -6}, {0, -6}, {0, -1}, {-3, -1}}) + dot(3, -1, 1), "house");
        case 6: return draw(dot(0, 0, 6) + dot(-2, 2, 0.8) + dot(2, 2, 0.8) + shape({{-3, -1}, {0, -4}, {3, -1}, {0, -2.5}}), "smiley");
        case 7: return draw(shape({{0, -6}, {5, 0}, {5, 3}, {3, 5}, {1, 5}, {0, 3}, {-1, 5}, {-3, 5}, {-5, 3}, {-5, 0}}), "heart");
        case 8: return draw(dot(0, 0, 3) + around(8, shape({{4, -1}, {7, 0}, {4, 1}})), "sun");
        case 9: return draw(around(12, shape({{5, -0.6}, {7.5, -0.6}, {7.5, 0.6}, {5, 0.6}})), "marks of a clock");
        case 10: return draw(shape({{-8, -1}, {8, -1}, {8, 2}, {5, 2}, {3, 5}, {-4, 5}, {-6, 2}, {-8, 2}}) + dot(-4.5, -2.8, 1.6) + dot(4.5, -2.8, 1.6), "car");
        default:
            TVectorArray lines;
            const double s = 8 * scale;
            const std::pair<double, double> points[] = {{-s, -4 * scale}, {-s / 2, 4 * scale}, {0, -4 * scale}, {s / 2, 4 * scale}, {s, -4 * scale}};
            for (const auto& [px, py] : points) lines.push_back({uint8_t(lines.empty() ? KindContour : KindPoint), float(x + px), float(y + py)});
            add(Engraving, 4, lines, "logo of lines");
        }
    }

    void chooseLayers()
    {
        const bool hasPictogram = std::ranges::any_of(job.shapes, [](const TShape& shape) { return shape.kind == Engraving && !shape.name && shape.isFilled; });
        const int drawn = below(4), way = drawn == 1 && hasPictogram ? 2 : drawn;        // beside openings alone, nobody would know it as engraving
        constexpr const char* ways[] = {"all in one layer", "outlines in layer 0, the rest in 1", "a layer for each sort",
                                        "a layer for each sort, outlines last"};
        tell(ways[way]);
        for (auto& shape : job.shapes) shape.layer = way == 0 ? 0 : way == 1 ? (shape.sort > 0) : way == 2 ? shape.sort : 4 - shape.sort;
    }
    void write()
    {
        TVectorArray layers[5];
        const bool hasTexts = std::ranges::any_of(job.shapes, [](const TShape& shape) { return shape.name && !shape.isLines; });
        const double angle = hasTexts || chance(70) ? 0 : std::array{90, 15, -7}[size_t(below(3))];
        if (angle != 0) tell("turned by " + std::to_string(int(angle)));
        const bool inPieces = chance(20), areGroups = !inPieces && chance(15);
        if (inPieces) tell("in single lines");
        const bool isDouble = chance(8);       // as imports are, now and then
        if (isDouble) tell("everything drawn twice");
        if (areGroups) tell("grouped");
        for (int number = 1; auto& shape : job.shapes) {
            if (shape.name) {
                shape.name->layer = int16_t(shape.layer);
                shape.lines = LettersOfLine(ReadTextStoreHeader(), *shape.name);
                if (!shape.isLines) WriteTextLine(number++, *shape.name);
            }
            if (angle != 0) shape.lines = Turned(shape.lines, angle);
            if (!shape.name || shape.isLines) layers[shape.layer] = layers[shape.layer] + (inPieces ? SingleLines(shape.lines) : shape.lines);
        }
        if (isDouble) std::ranges::for_each(layers, [](TVectorArray& layer) { layer = layer + TVectorArray(layer); });
        if (areGroups) std::ranges::for_each(layers, [](TVectorArray& layer) { JoinToGroup(layer); });
        LoadTextStoreHeader();
        for (int layer = 0; layer < 5; layer++) WriteVectorFile(LayerFileName(layer), layers[layer]);
        CountAllLayers();
    }
    void takeTools()
    {
        const int way = below(4);
        tell(std::array{"no tools", "one end mill", "end mill and engraver", "engraver and end mill"}[size_t(way)]);
        hasOwnTools = way > 0, hasEngraver = way != 1;
        if (way == 0) job.depth = 2, job.width = ThickestCutter;
        auto endMill = way == 3 ? EndMillBeside : EndMill;
        isThick = way > 0 && chance(20);
        if (isThick) job.depth = endMill.FEt = 8, tell("8 mm deep");
        if (way == 1 || way == 2) StoreToolRecord(0, endMill);
        if (way == 2) StoreToolRecord(1, FlatEngraver);
        if (way == 3) {
            auto engraver = FlatEngraver;
            engraver.WSt = 1;
            StoreToolRecord(0, engraver), StoreToolRecord(1, endMill);
        }
        LetMachineTakeTools();
    }

    bool isIn(int layer, TKind kind) const { return std::ranges::any_of(job.shapes, [&](const auto& s) { return s.layer == layer && s.kind == kind; }); }
    void mill()
    {
        std::vector<int> layers;
        for (int layer = 0; layer < 5; layer++)
            if (isIn(layer, Outline) || isIn(layer, Opening) || isIn(layer, Engraving)) layers.push_back(layer);
        if (chance(50)) std::ranges::sort(layers, {}, [&](int layer) { return std::pair(isIn(layer, Outline), layer); });         // the outline last
        else if (chance(30)) std::ranges::reverse(layers);
        enum { AllAsContours, NamesAsDrawn, Layers, HolesByMenu, Selected };
        const int way = below(5), menuLine = std::array{1432, 1397}[size_t(below(2))];
        constexpr const char* ways[] = {"\"Mill contour\"", "\"Mill contour\", names \"As drawn\"", "\"Mill layer\"", "\"Pocket, hole\" for openings",
                                        "all selected, \"Mill contour\""};
        tell(ways[way]);
        for (const int layer : layers) {
            job.steps.push_back(InLayer(layer));
            tell("layer " + std::to_string(layer));
            const bool onlyOpenings = !isIn(layer, Outline) && !isIn(layer, Engraving), onlyNames = !isIn(layer, Outline) && !isIn(layer, Opening);
            const bool byMenu = way == HolesByMenu && onlyOpenings;
            if (byMenu) job.picks.push_back(menuLine), tell(GetProgramText(menuLine));
            if (way == Selected || byMenu) job.steps.push_back(SelectAll);
            if (way == Layers) job.steps.push_back(MillLayer);
            else if (byMenu) job.steps.push_back(Holes);
            else if (way == AllAsContours || !onlyNames) job.steps.push_back(MillContour);
            if (way != AllAsContours && way != Layers && isIn(layer, Engraving)) job.steps.insert(job.steps.end(), {InLayer(layer), AsDrawn});
        }
        if (isThick) job.steps.insert(job.steps.end(), {InLayer(16), DepthPasses});
        job.steps.push_back(Output);
    }
};

// --- the judge -----------------------------------------------------------------------------------

double Beside(const TVectorArray& closed, double x, double y)              // below 0 within it
{
    const double away = DistanceTo(closed, x, y);
    return Winding(closed, x, y) != 0 ? -away : away;
}

struct TFault {
    const char* words;
    bool isHarm = false;                       // told or not
    double x = 0, y = 0, cut = 0;
    int places = 1;
};

std::vector<TFault> FaultsOf(const std::string& program, const TDrawnJob& job)
{
    std::vector<TFault> faults;
    const auto add = [&](const char* words, bool isHarm, double x, double y, double cut) {
        const auto known = std::ranges::find(faults, std::string_view(words), &TFault::words);
        known == faults.end() ? void(faults.push_back({words, isHarm, x, y, cut})) : void(known->places++);
    };
    const auto harm = [&](const char* words, double x = 0, double y = 0, double cut = 0) { add(words, true, x, y, cut); };
    const auto fail = [&](const char* words, double x = 0, double y = 0, double cut = 0) { add(words, false, x, y, cut); };
    const auto isNearCorner = [&](double x, double y) {    // where a round cutter leaves some
        const auto isNear = [&](const TVectorRecord& corner) { return std::hypot(corner.x - x, corner.y - y) < 1.6; };
        return std::ranges::any_of(job.shapes, [&](const TShape& shape) {
            return shape.kind == Opening && shape.lines.size() < 9 && std::ranges::any_of(shape.lines, isNear);
        });
    };
    const TPlate plate(program);
    if (TPlate(program, &plate).loosePartIsCut) harm("loose part");
    if (plate.deepestBite > 2.01) harm("bite", 0, 0, plate.deepestBite);
    constexpr double near = 0.4, some = 0.08;
    struct TShare { int places = 0, cut = 0; };
    struct TTrace { TShare followed, cleared; };
    std::vector<TTrace> traces(job.shapes.size());         // of what is engraved
    for (double x = -6; x < 106; x += 0.5)
        for (double y = -6; y < 106; y += 0.5) {
            const double cut = plate.at(x, y);
            double outline = 1e9, opening = 1e9, engraving = 1e9;
            for (size_t i = 0; i < job.shapes.size(); i++) {
                const auto& shape = job.shapes[i];
                const auto count = [&](TShare& share) { share.places++, share.cut += cut > 0.02; };
                if (shape.kind == Engraving && DistanceTo(shape.lines, x, y) < 0.2) count(traces[i].followed);
                if (shape.kind == Engraving && shape.isFilled && Winding(shape.lines, x, y) != 0) count(traces[i].cleared);
                if (shape.kind == Outline) outline = std::min(outline, Beside(shape.lines, x, y));
                if (shape.kind == Opening) opening = std::min(opening, Beside(shape.lines, x, y));
                if (shape.kind == Engraving) engraving = std::min(engraving, shape.isFilled ? Beside(shape.lines, x, y) : DistanceTo(shape.lines, x, y));
            }
            if (outline > job.width + near && cut > some) harm("cut outside of the parts", x, y, cut);
            else if (outline > near && outline < 1.5 && cut < job.depth - some) fail("part not cut out", x, y, cut);
            else if (cut > job.depth + 0.3) harm("too deep", x, y, cut);
            if (outline > -near) continue;
            if (opening < -near) {
                if (opening > -1.5 && !isNearCorner(x, y) && cut < job.depth - some) fail("opening uncut", x, y, cut);
            } else if (opening > near) {
                if (cut > some && engraving > job.width / 2 + near) harm("part is cut", x, y, cut);
                else if (cut > job.depth - 0.3) harm("engraving goes through", x, y, cut);
                else if (cut > some && engraving > 2 * near) fail("wide engraving", x, y, cut);
            }
        }
    const auto isLeft = [](const TShare& share) { return share.cut <= 0.15 * share.places; };
    for (const auto& [followed, cleared] : traces)
        if (followed.places > 0 && isLeft(followed) && isLeft(cleared)) fail("engraving uncut");
    return faults;
}

// Questions that always come, and say nothing about damage.
bool IsOrdinary(std::string_view question)
{
    constexpr int whatToMake = 7100, linesOfPaths = 6420;
    return question.starts_with(GetProgramText(whatToMake)) || question.starts_with(GetProgramText(linesOfPaths));
}

bool IsSpoilt(unsigned seed, bool tellsAll)
{
    TNewcomer user;
    const auto job = TDraughtsman(seed).draw();
    if (tellsAll) std::printf("part %u: %s\n", seed, job.told.c_str()), std::fflush(stdout);
    user.answerOf = [&](std::string_view question) {       // nothing is marked where the program can't know whether these are parts
        constexpr int whatToMake = 7100;
        const auto isHere = [](TKind kind) { return [=](const TShape& shape) { return shape.layer == CurrentLayer && shape.kind == kind; }; };
        const bool areHoles = std::ranges::none_of(job.shapes, isHere(Outline)) && std::ranges::any_of(job.shapes, isHere(Opening));
        return question.starts_with(GetProgramText(whatToMake)) && areHoles ? "L" : nullptr;         // "Loch"
    };
    user.work(job.steps, job.picks);
    const auto program = ProgramOfJob();
    const auto faults = program.empty() ? std::vector<TFault>{{"no program"}} : FaultsOf(program, job);
    const bool isTold = !std::ranges::all_of(user.told, IsOrdinary);
    const bool isSpoilt = std::ranges::any_of(faults, [&](const TFault& fault) { return fault.isHarm || !isTold; });
    if (!isSpoilt && !tellsAll) return false;
    if (!tellsAll) std::printf("part %u: %s\n", seed, job.told.c_str());
    for (const auto& [words, isHarm, x, y, cut, places] : faults)
        std::printf("  ! %s%s at %.1f, %.1f, where it is cut %.2f mm deep, and at %d other places\n", isHarm ? "HARM " : "", words, x, y, cut, places - 1);
    for (const auto& words : user.told) std::printf("  ? %s\n", words.c_str());
    std::fflush(stdout);
    return isSpoilt;
}

}  // namespace

TEST_CASE("ordinary parts come out as drawn, or it was told") { TryJobs("VOXA_FIRST_PART", "VOXA_PARTS", 20, IsSpoilt); }
