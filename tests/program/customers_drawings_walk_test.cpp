// Parts as a customer's CAD program draws them, all in one layer: an outline with holes, slots and windows, and with what nobody cuts: centre lines,
// marks in the middle of holes, the circle that holes stand on, the outer circle of a thread, a dimension line beside the part, a chamfer.
// His sign maker has an end mill, or an engraver as well, and accepts what is proposed. The machine has to leave the part as it is meant, or he is asked.
// VOXA_CUSTOMERS=2000 tries so many, VOXA_FIRST_CUSTOMER names the first seed, VOXA_STOPPED=1 tells those where the output stops, too.
#include <cstdio>
#include <random>

#include "paths/shapes.h"
#include "program/newcomer.h"

using namespace Newcomers;

namespace {

TVectorArray Disc(const TFigure& hole, double radius) { return Moved(AroundCentre(72, [=](double) { return radius; }), 0, hole.x, hole.y); }
TVectorArray LinesOf(const TFigure& f)
{
    return f.isRound ? Disc(f, f.width) : Rectangle(f.x - f.width, f.y - f.height, f.x + f.width, f.y + f.height);
}
TVectorArray Line(double x1, double y1, double x2, double y2) { return {{KindContour, float(x1), float(y1)}, {KindPoint, float(x2), float(y2)}}; }

class TCustomer {
public:
    explicit TCustomer(unsigned seed) : random(seed)
    {
        if (chance(30)) outline = {true, 50, 40, 30, 30};
        told = outline.isRound ? "disc" : "plate";
        drawn = LinesOf(outline);
        if (chance(15)) drawn = SingleLines(drawn), told += " of single lines";
        if (chance(60)) addBore();
        if (chance(70)) addScrewHoles();
        if (!outline.isRound && chance(30)) add("window", {false, 21, 40, 5, 10});
        if (!outline.isRound && chance(30)) add("slot", {false, 79, 40, 2.5, 8});
        if (chance(20)) addLines("centre lines", chance(50) ? 5 : -3);
        if (chance(15)) drawn = drawn + Line(10, 78, 90, 78), told += ", dimension line";
        hasChamfer = !outline.isRound && chance(10);
        if (hasChamfer) drawn = drawn + Rectangle(11, 11, 89, 69), told += ", chamfer";
        hasEngraver = chance(40);
        if (hasEngraver) told += "; engraver";
    }
    std::string told;
    TVectorArray drawn;
    bool hasEngraver = false, hasChamfer = false;          // which an engraver may draw

    double depthAt(double x, double y) const
    {
        if (const double out = outline.beside(x, y); out > 0) return out < 2.5 ? EndMill.FEt : Any;
        for (const auto& hole : holes)
            if (const double in = hole.beside(x, y); in < 0) return in > -1.4 ? EndMill.FEt : Any;
        return hasChamfer && hasEngraver && outline.beside(x, y) > -2 ? Any : 0;
    }

private:
    std::mt19937 random;
    TFigure outline{false, 50, 40, 40, 30};
    std::vector<TFigure> holes;

    int below(int count) { return int(random() % unsigned(count)); }
    bool chance(int percent) { return below(100) < percent; }
    void add(const std::string& words, const TFigure& hole)
    {
        told += ", " + words;
        holes.push_back(hole);
        drawn = drawn + LinesOf(hole);
    }
    void addBore()
    {
        const TFigure bore{true, 50, 40, 8, 8};
        add("bore", bore);
        if (chance(20)) drawn = drawn + Disc(bore, 8.5), told += " with its chamfer";
    }
    void addScrewHoles()
    {
        const double radius = chance(50) ? 2.25 : 3.2;
        const bool stand = outline.isRound || chance(50), areThreads = chance(20), haveMarks = chance(20);
        const int count = stand ? 3 + below(6) : 4;
        told += ", " + std::to_string(count) + " holes";
        for (int i = 0; i < count; i++) {
            const double angle = 2 * M_PI * i / count;
            const TFigure hole{true, stand ? 50 + 17 * std::cos(angle) : i % 2 ? 18 : 82, stand ? 40 + 17 * std::sin(angle) : i < 2 ? 18 : 62, radius, radius};
            holes.push_back(hole);
            drawn = drawn + Disc(hole, radius);
            if (areThreads) drawn = drawn + Disc(hole, radius + 0.5);
            if (haveMarks) drawn = drawn + Line(hole.x - 4.5, hole.y, hole.x + 4.5, hole.y) + Line(hole.x, hole.y - 4.5, hole.x, hole.y + 4.5);
        }
        if (areThreads) told += " with threads";
        if (haveMarks) told += " with marks";
        if (stand && chance(40)) drawn = drawn + Disc(outline, 17), told += " on a circle";
    }
    void addLines(const std::string& words, double beyond)
    {
        told += ", " + words + (beyond > 0 ? " beyond the edge" : "");
        const double dx = outline.width + beyond, dy = outline.height + beyond;
        drawn = drawn + Line(50 - dx, 40, 50 + dx, 40) + Line(50, 40 - dy, 50, 40 + dy);
    }
};

bool IsSpoilt(unsigned seed, bool tellsAll)
{
    TNewcomer user;
    const TCustomer customer(seed);
    if (tellsAll) std::printf("part %u: %s\n", seed, customer.told.c_str()), std::fflush(stdout);
    LetMachineTakeTools();
    StoreToolRecord(0, EndMill);
    if (customer.hasEngraver) StoreToolRecord(1, FlatEngraver);
    WriteVectorFile(LayerFileName(0), customer.drawn);
    CountAllLayers();
    const auto again = Then([&] { return user.told.empty() ? std::vector<TStep>{} : DoAsTold(user.told.back()); });
    user.work({MillContour, Output, again, again}, {});
    const auto program = ProgramOfJob();
    const auto stopped = std::getenv("VOXA_STOPPED") ? "no program" : "";
    const auto fault = program.empty() ? stopped : FaultOf(program, [&](double x, double y) { return customer.depthAt(x, y); });
    return TellFault(fault, "part " + std::to_string(seed) + ": " + customer.told, user.told, tellsAll);
}

}  // namespace

TEST_CASE("parts of a customer's drawing come out as they are meant") { TryJobs("VOXA_FIRST_CUSTOMER", "VOXA_CUSTOMERS", 5, IsSpoilt); }
