#include "post/arcs.h"

#include <cmath>

#include "post/feed_moves.h"
#include "post/moves.h"
#include "post/nc_blocks.h"
#include "post/number_words.h"
#include "post/tool_words.h"
#include "services/number_format.h"
#include "store/curve_points.h"
#include "store/plane_geometry.h"
#include "ui/vector_painter.h"
#include "ui/world_view.h"

namespace {

struct TNcArc {
    TVectorRecord start, centre, end;
    float feed = 0;
    bool clockwise = false;
};

struct TArcWords {
    TDialects dialects;
    std::string_view clockwise = "G2", counterClockwise = "G3";
};
constexpr auto ArcWords = ByDialect<TArcWords>({
    {{1, 25, 30, 33, 45, 51, 81, 103, 113}, "G02", "G03"},
    {{9, 106}, "CWABS", "CCWABS"},
    {{31}, "CIR", "CIL"},
    {{44}, "CIRC {", "CIRC {"},
    {{80}, "G3", "G2"},                        // its Y axis points the other way
    {Others},
});

struct TArcResolution {
    TDialects dialects;
    int steps;                                 // a millimetre
};
constexpr auto ArcResolutions = ByDialect<TArcResolution>({
    {{1, 4, 9, 14, 22, 24, 38, 42, 46, 47, 48, 49, 54, 67, 68, 69, 70, 71, 93, 99, 105, 106, 114, 119}, 1000},
    {Others, 10000},
});
constexpr TDialects RepeatsEndPoint{6, 12};

float RoundArcCoordinate(const TNcBlockWriter& nc, float value)
{
    const double steps = ArcResolutions[nc.Dialect].steps;
    return float(std::nearbyint(value * steps) / steps);
}

std::string ArcEndWords(TNcBlockWriter& nc, const TNcArc& arc)
{
    std::string words;
    const bool always = RepeatsEndPoint.Has(nc.Dialect);
    if (arc.end.x != nc.CurrentPos.x || always) words += NcXWord(nc, arc.end.x);
    if (arc.end.y != nc.CurrentPos.y || always) words += NcYWord(nc, arc.end.y);
    return words;
}

// --- controllers that take the centre as I and J -------------------------------------------------

enum TOrder { CentreFirst, EndFirst };
enum TCentre { FromOrigin, FromStart, AsSettingsSay };
enum TDigits { FourDecimals, UpToThree, NumberFormat };
using TArcText = std::string (*)(TNcBlockWriter& nc, const TNcArc& arc);

struct TArcForm {
    TDialects dialects;
    TOrder order = EndFirst;
    TCentre centre = FromStart;
    TDigits digits = NumberFormat;
    TArcText special = nullptr;
};

std::string CentreNumber(const TNcBlockWriter& nc, TDigits digits, float value)
{
    if (digits == NumberFormat) return FormatNcNumber(nc, value);
    const double tidy = std::nearbyint(value * 10000.0) / 10000 + 0.0;  // no minus in front of a zero
    return RealToText(0, digits == FourDecimals ? 4 : 3, tidy);
}

std::string CentreAndEnd(TNcBlockWriter& nc, const TNcArc& arc, TOrder order, TCentre centre, TDigits digits)
{
    const float fromX = centre == FromStart ? arc.start.x : 0, fromY = centre == FromStart ? arc.start.y : 0;
    const auto centreWords = " I" + CentreNumber(nc, digits, arc.centre.x - fromX) + " J" + CentreNumber(nc, digits, arc.centre.y - fromY);
    const auto endWords = ArcEndWords(nc, arc);
    return order == CentreFirst ? centreWords + endWords : endWords + centreWords;
}

// --- controllers with a form of their own --------------------------------------------------------

std::string Maho(TNcBlockWriter& nc, const TNcArc& arc)  // works in X and Z
{
    return ArcEndWords(nc, arc) + " I" + FormatNcNumber(nc, -arc.centre.x) + " K" + FormatNcNumber(nc, arc.centre.y);
}

std::string Heckert(TNcBlockWriter& nc, const TNcArc& arc)
{
    std::string words;
    if (arc.end.x != nc.CurrentPos.x) words += " X" + FormatNcNumber(nc, arc.end.x);
    words += " I" + FormatNcNumber(nc, arc.centre.x);
    if (arc.end.y != nc.CurrentPos.y) words += NcYWord(nc, arc.end.y);
    return words + " J" + FormatNcNumber(nc, arc.centre.y);
}

std::string Cobalm(TNcBlockWriter& nc, const TNcArc& arc)
{
    return NcXWord(nc, arc.end.x) + " " + FormatNcNumber(nc, arc.centre.x) + NcYWord(nc, arc.end.y) + " " + FormatNcNumber(nc, arc.centre.y) +
           " Z" + FormatNcNumber(nc, nc.CurrentPos.z);
}

TArc ArcOf(const TNcArc& arc)
{
    constexpr double fullTurn = 2 * Pi;
    const double start = std::atan2(arc.start.y - arc.centre.y, arc.start.x - arc.centre.x);
    const double end = std::atan2(arc.end.y - arc.centre.y, arc.end.x - arc.centre.x);
    double sweep = end - start;                          // the same point: once around
    if (arc.clockwise) while (sweep >= 0) sweep -= fullTurn;
    else while (sweep <= 0) sweep += fullTurn;
    return {PointDistance(arc.end, arc.centre), start, sweep};
}

std::string Robot(TNcBlockWriter& nc, const TNcArc& arc) // takes a point half-way
{
    auto half = ArcOf(arc);
    half.sweep /= 2;
    const auto middle = ArcEndPoint(arc.start, half);
    return "X " + FormatNcNumber(nc, middle.x) + ", Y " + FormatNcNumber(nc, middle.y) + "},{" +
           NcXWord(nc, arc.end.x).substr(1) + "," + NcYWord(nc, arc.end.y) + "}";
}

std::string SpinnerCylinder(TNcBlockWriter& nc, const TNcArc& arc)
{
    return " K=AC(" + FormatNcNumber(nc, arc.centre.x) + ") J=AC(" + FormatNcNumber(nc, -arc.centre.y) + ")" + ArcEndWords(nc, arc);
}

std::string SpinnerFace(TNcBlockWriter& nc, const TNcArc& arc)
{
    return " I=AC(" + FormatNcNumber(nc, arc.centre.x) + ") J=AC(" + FormatNcNumber(nc, arc.centre.y) + ")" + ArcEndWords(nc, arc);
}

std::string Xenetech(TNcBlockWriter& nc, const TNcArc& arc)              // inches
{
    return " I" + CentreNumber(nc, FourDecimals, arc.centre.x / 25.4f) + " J" + FormatNcNumber(nc, -arc.centre.y) + ArcEndWords(nc, arc);
}

constexpr TDialects Conversational{22, 47, 54, 68, 69, 70, 71, 73, 93, 99, 105, 114};
constexpr TDialects SaysEverything{22, 47, 54};          // of them, these repeat letters for what stays

constexpr auto ArcForms = ByDialect<TArcForm>({
    {{3, 5, 6, 7, 8, 10, 12, 13, 15, 16, 17, 19, 23, 40, 53, 63, 77, 79, 100, 101, 102, 120}, CentreFirst, FromOrigin, FourDecimals},
    {{0, 41, 58, 107}, EndFirst, AsSettingsSay, FourDecimals},
    {{2, 18, 21, 26, 48, 62, 78, 123, 125, 126}, EndFirst, FromStart, FourDecimals},
    {{76, 115, 117, 118, 121, 122}, CentreFirst, FromStart, FourDecimals},
    {{20, 39, 55, 57, 59, 65, 66, 82, 85, 86, 88, 91, 94, 95, 96, 98, 103, 108, 109, 111, 116}, CentreFirst, FromStart, UpToThree},
    {{42, 46, 50, 97}, CentreFirst, FromOrigin, UpToThree},
    {{67}, EndFirst, FromOrigin, UpToThree},
    {{1, 4, 9, 106}, CentreFirst, FromOrigin, NumberFormat},
    {{25, 29, 30, 33, 45, 81, 92, 113}, EndFirst, FromOrigin, NumberFormat},
    {{24, 27, 28, 32, 34, 35, 36, 37, 38, 43, 49, 51, 52, 56, 60, 61, 64, 72, 83, 84, 89, 90, 104, 110, 112, 119, 124, 127},
     EndFirst, FromStart, NumberFormat},
    {{87}, CentreFirst, FromStart, NumberFormat},
    {.dialects = {11}, .special = Maho},
    {.dialects = {14}, .special = Heckert},
    {.dialects = {31}, .special = Cobalm},
    {.dialects = {44}, .special = Robot},
    {.dialects = {74}, .special = SpinnerCylinder},
    {.dialects = {75}, .special = SpinnerFace},
    {.dialects = {80}, .special = Xenetech},
    {.dialects = Conversational},              // two blocks, see below
});

// The centre in a block of its own, then the arc in plain language.
void WriteConversationalArc(TNcBlockWriter& nc, const TNcArc& arc)
{
    WriteNcBlock(nc, "CC X" + FormatNcNumber(nc, arc.centre.x) + " Y" + FormatNcNumber(nc, arc.centre.y));
    auto block = "C X" + FormatNcNumber(nc, arc.end.x) + " Y" + FormatNcNumber(nc, arc.end.y) + (arc.clockwise ? " DR-" : " DR+");
    const bool everything = SaysEverything.Has(nc.Dialect), newFeed = nc.CurrentFeed != arc.feed;
    nc.CurrentFeed = arc.feed;
    if (everything) block += " R";
    if (newFeed) block += NcFeedWord(nc);
    else if (everything) block += " F";
    if (everything) block += " M";
    WriteNcBlock(nc, block);
}

void WriteIsoArc(TNcBlockWriter& nc, const TNcArc& arc)
{
    const auto& words = ArcWords[nc.Dialect];
    const auto& form = ArcForms[nc.Dialect];
    std::string block{arc.clockwise ? words.clockwise : words.counterClockwise};
    if (form.special) block += form.special(nc, arc);
    else if (form.centre != AsSettingsSay) block += CentreAndEnd(nc, arc, form.order, form.centre, form.digits);
    else if (nc.Settings.ArcCentreMode == 1) block += CentreAndEnd(nc, arc, CentreFirst, FromOrigin, form.digits);
    else block += CentreAndEnd(nc, arc, EndFirst, FromStart, form.digits);

    if (nc.CurrentFeed != arc.feed) {
        nc.CurrentFeed = arc.feed;
        if (nc.Dialect == 9 || nc.Dialect == 31) WriteNcBlock(nc, NcFeedWord(nc));
        else if (nc.Dialect != 38) block += NcFeedWord(nc);
    }
    WriteNcBlock(nc, block);
}

void DrawArc(const TNcBlockWriter& nc, const TNcArc& arc)
{
    TVectorArray points;
    ArcToPoints(points, arc.start, ArcOf(arc));
    for (const auto& point : points) WorldLineTo(point.x, point.y);
    if (nc.Dialect != 55 || nc.Settings.NcMindSwitch != 1) DrawSquareMarker(1, arc.end.x, arc.end.y);
    WorldMoveTo(arc.end.x, arc.end.y);
}

}  // namespace

void WriteArcBlock(TNcBlockWriter& nc, const TVectorRecord& centre, const TVectorRecord& end, float feed)
{
    TNcArc arc{nc.CurrentPos, centre, end, feed, centre.z == 0};
    arc.end.x = RoundArcCoordinate(nc, end.x);
    arc.end.y = RoundArcCoordinate(nc, end.y);
    const auto shape = ArcOf(arc);
    nc.CutLength += std::fabs(shape.radius * shape.sweep);

    if (nc.Dialect == 31) WriteSciOnce(nc);
    if (nc.Dialect == 101) WriteM14Once(nc);
    if (Conversational.Has(nc.Dialect)) WriteConversationalArc(nc, arc);
    else WriteIsoArc(nc, arc);
    nc.CurrentPos.x = arc.end.x;
    nc.CurrentPos.y = arc.end.y;
    DrawArc(nc, arc);
    CheckToolLife(nc);
}
