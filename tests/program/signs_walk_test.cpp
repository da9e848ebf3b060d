// Signs as everybody draws them: an outline, screw holes, a border, and a name or a tray, in one to four layers, drawn and milled in any order.
// Their user has an end mill, an engraver and a flat cutter. He accepts what is proposed, and calls "Mill contour" for the layers that the output
// names. The machine has to leave the sign as it is drawn.
// VOXA_SIGNS=2000 tries so many, VOXA_FIRST_SIGN names the first seed. What was spoilt is told in words.
#include <cstdio>
#include <random>

#include "paths/cut_out_settings.h"
#include "paths/shapes.h"
#include "program/newcomer.h"
#include "store/drawing_texts.h"
#include "store/text_store.h"
#include "text/text_options.h"

using namespace Newcomers;

namespace {

TVectorArray LinesOf(const TFigure& figure)
{
    const auto& [isRound, x, y, width, height] = figure;
    const auto disc = AroundCentre(72, [radius = width](double) { return radius; });
    return isRound ? Moved(disc, 0, x, y) : Rectangle(x - width, y - height, x + width, y + height);
}

void WriteName(int layer)
{
    auto line = DefaultTextLine();
    line.font = "LatoB.HZE", line.text = "PIA", line.x = 50, line.y = 34, line.height = 12, line.layer = int16_t(layer);
    WriteTextLine(1, line);
    LoadTextStoreHeader();
}

class TSignMaker {
public:
    explicit TSignMaker(unsigned seed) : random(seed)
    {
        if (chance(30)) std::swap(plateLayer, engravedLayer);
        if (chance(15)) outline = {true, 50, 40, 30, 30};
        const double radius = chance(60) ? 2.25 : 3, dx = outline.isRound ? 22 : 32, dy = outline.isRound ? 7 : 22;
        const std::array corners{TFigure{true, 50 - dx, 40 - dy, radius, radius}, TFigure{true, 50 + dx, 40 - dy, radius, radius},
                                 TFigure{true, 50 - dx, 40 + dy, radius, radius}, TFigure{true, 50 + dx, 40 + dy, radius, radius}};
        holes.assign(corners.begin(), corners.begin() + 2 * below(3));
        const double inset = chance(50) ? 3.5 : 12;            // the border goes round the screw holes, or within them
        border = outline, border.width -= inset, border.height -= inset;
        hasBorder = chance(55), hasName = chance(55), hasTray = !hasName && chance(60);
        if (hasTray && chance(50)) holes.push_back(drain);
        addPieces();
        mill();
    }
    int plateLayer = 0, engravedLayer = 1;
    std::string told;
    std::vector<TStep> steps;
    std::vector<int> picks;

    double depthAt(double x, double y) const
    {
        if (const double out = outline.beside(x, y); out > 0) return out < 2.5 ? EndMill.FEt : out < 6.5 ? Any : 0;
        for (const auto& hole : holes)
            if (const double in = hole.beside(x, y); in < 0) return in > -1.4 ? EndMill.FEt : Any;
        if ((hasBorder && std::abs(border.beside(x, y)) < 0.8) || (hasName && name.beside(x, y) < 0)) return Any;
        const double inTray = hasTray ? -tray.beside(x, y) : 0;
        return inTray <= 0 ? 0 : inTray < 0.8 ? Any : FlatMill.FEt;
    }
    std::string faultOfEngraving(std::string_view program) const
    {
        const TPlate plate(program);
        const auto isEngraved = [&](double left, double right, double y) {
            double deepest = 0;
            for (double x = left; x <= right; x += 0.25) deepest = std::max(deepest, plate.at(x, y));
            return deepest > FlatEngraver.FEt / 2 && deepest < FlatEngraver.FEt + 0.1;
        };
        if (hasName && !isEngraved(name.x - name.width, name.x + name.width, name.y)) return "the name isn't engraved";
        const double left = border.x - border.width;
        return hasBorder && !isEngraved(left - 0.5, left + 0.5, border.y) ? "the border isn't engraved" : "";
    }

private:
    struct TPiece {                           // what is drawn and milled together
        std::string words;
        int layer;
        std::vector<TFigure> figures;
        std::vector<TStep> mill;
        bool withName = false;

        void draw() const
        {
            ReturnSelectionToLayer();
            auto records = ReadVectorFile(LayerFileName(layer));
            for (const auto& figure : figures) records = records + LinesOf(figure);
            WriteVectorFile(LayerFileName(layer), records);
            CountAllLayers();
            if (withName) WriteName(layer);
        }
    };
    std::mt19937 random;
    const TFigure tray{false, 50, 40, 15, 10}, drain{true, 50, 40, 4, 4}, name{false, 50, 40, 25, 9};
    TFigure outline{false, 50, 40, 40, 30}, border{};
    std::vector<TFigure> holes;
    std::vector<TPiece> pieces;
    bool hasBorder = false, hasName = false, hasTray = false;

    int below(int count) { return int(random() % unsigned(count)); }
    bool chance(int percent) { return below(100) < percent; }
    void addPieces()
    {
        constexpr int layerOfHoles = 3, layerOfTray = 2, millPocket = 1408;
        TPiece plate{outline.isRound ? "round plate" : "plate", plateLayer, {outline}, {InLayer(plateLayer), MillContour}};
        const auto addToPlate = [&](const std::string& words, const std::vector<TFigure>& figures) {
            plate.words += " with " + words;
            plate.figures.insert(plate.figures.end(), figures.begin(), figures.end());
        };
        const auto engrave = [&](const std::string& words, const std::vector<TFigure>& figures, bool isName) {
            const bool isLeft = chance(50);    // to the output
            pieces.push_back({words + (isLeft ? ", not milled" : ""), engravedLayer, figures, {}, isName});
            if (!isLeft) pieces.back().mill = {InLayer(engravedLayer), AsDrawn};
        };
        const auto drilled = std::to_string(holes.size()) + " holes";
        if (!holes.empty() && chance(70)) addToPlate(drilled, holes);
        else if (!holes.empty()) pieces.push_back({drilled, layerOfHoles, holes, {InLayer(layerOfHoles), MillContour}});
        plate.withName = hasName && chance(30);
        const auto frame = border.width > outline.width - 4 ? "border" : "narrow border";
        if (hasBorder && plate.withName && chance(60)) addToPlate(frame, {border});
        else if (hasBorder) engrave(frame, {border}, false);
        if (plate.withName) addToPlate("name", {}), plate.mill.push_back(InLayer(plateLayer)), plate.mill.push_back(MillContour);
        else if (hasName) engrave("name", {}, true);
        pieces.push_back(plate);
        std::ranges::shuffle(pieces, random);
        if (!hasTray) return;
        const int layer = chance(60) ? plateLayer : layerOfTray;
        const auto rim = Element(float(tray.x - tray.width), float(tray.y));
        const auto place = layer == plateLayer ? 0 : below(int(pieces.size()) + 1);          // in one layer with it, a pocket comes before its part
        pieces.insert(pieces.begin() + place, {"tray", layer, {tray}, {InLayer(layer), rim, Holes}});
        picks.push_back(millPocket);
    }
    void mill()
    {
        const bool isDrawnFirst = chance(70);
        const auto draw = [&](const TPiece& piece) { steps.push_back(Then([piece] { return piece.draw(), std::vector<TStep>(); })); };
        if (isDrawnFirst) std::ranges::for_each(pieces, draw);
        told = isDrawnFirst ? "all is drawn first" : "one by one";
        for (const auto& piece : pieces) {
            if (!isDrawnFirst) draw(piece);
            steps.insert(steps.end(), piece.mill.begin(), piece.mill.end());
            told += "; " + piece.words + " in layer " + std::to_string(piece.layer);
        }
        steps.push_back(Output);
    }
};

bool IsSpoilt(unsigned seed, bool tellsAll)
{
    TNewcomer user;
    TSignMaker job(seed);
    LetMachineTakeTools();
    auto flat = FlatMill;
    flat.WSt = 3;
    StoreToolRecord(job.plateLayer, EndMill), StoreToolRecord(job.engravedLayer, FlatEngraver), StoreToolRecord(2, flat);
    PutParam(CutOutBlock, TCutOutParams{.Tool = 2});
    if (tellsAll) std::printf("sign %u: %s\n", seed, job.told.c_str()), std::fflush(stdout);
    const auto again = Then([&] { return user.told.empty() ? std::vector<TStep>{} : DoAsTold(user.told.back()); });
    job.steps.insert(job.steps.end(), {again, again});
    user.work(job.steps, job.picks);
    const auto program = ProgramOfJob();
    auto fault = program.empty() ? "no program" : FaultOf(program, [&](double x, double y) { return job.depthAt(x, y); });
    if (fault.empty()) fault = job.faultOfEngraving(program);
    return TellFault(fault, "sign " + std::to_string(seed) + ": " + job.told, user.told, tellsAll);
}

}  // namespace

TEST_CASE("signs are cut and engraved as they are drawn") { TryJobs("VOXA_FIRST_SIGN", "VOXA_SIGNS", 5, IsSpoilt); }
