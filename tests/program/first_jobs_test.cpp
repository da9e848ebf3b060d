// The first jobs of somebody new. From factory settings he chooses the commands of a row and accepts whatever is proposed, up to the NC
// program; a machine with his tools cuts the plate. The part is as drawn, or he was asked, and the marked answer spoilt nothing.
//
// A new job is a row: what is drawn, the commands, how deep the plate has to be cut where, and what he picks in menus on the way. A job that
// is known to fail says whose fault it is; its case fails as soon as the job is right, so that nobody forgets to take the word away.
#include <algorithm>
#include <cmath>
#include <cstring>
#include <functional>
#include <ranges>
#include <tuple>
#include <utility>

#include "documents/known_paths.h"
#include "machining/holding_tabs.h"
#include "machining/stamps/stamp_settings.h"
#include "paths/cut_out_settings.h"
#include "paths/milling_params.h"
#include "paths/shapes.h"
#include "platform/picture.h"
#include "post/dialects.h"
#include "program/newcomer.h"
#include "relief/work_files.h"
#include "reliefmachining/exchange/facet_export.h"
#include "reliefmachining/machining_settings.h"
#include "reliefmachining/relief_wizard.h"
#include "reliefmachining/workpiece.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/text_records.h"
#include "store/drawing_texts.h"
#include "store/export_settings.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_names.h"
#include "store/object_properties.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "text/text_layout.h"
#include "text/text_options.h"
#include "tools/path_file_tools.h"
#include "tools/tool_list.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

using namespace Newcomers;

namespace {

// --- the jobs ------------------------------------------------------------------------------------

void Draw(const TVectorArray& drawing, TToolRecord tool = EndMill)
{
    StoreToolRecord(0, tool);
    WriteVectorFile(LayerFileName(0), drawing);
    CountAllLayers();
}
TVectorArray WithGap(TVectorArray lines, float gap)            // at the first corner
{
    lines.back().y += gap;
    return lines;
}
TVectorArray WithCrossingEnds(TVectorArray lines, float by)     // of some that were drawn one by one
{
    for (size_t i = 0; i < lines.size(); i += 2) {
        auto &a = lines[i], &b = lines[i + 1];
        const float part = by / PointDistance(a, b), x = part * (b.x - a.x), y = part * (b.y - a.y);
        a.x -= x, a.y -= y, b.x += x, b.y += y;
    }
    return lines;
}
TVectorArray SlottedSquare()
{
    TVectorArray records;
    AddContour(records, {{20, 20}, {80, 20}, {80, 80}, {52, 80}, {52, 60}, {48, 60}, {48, 80}, {20, 80}});
    return records;
}
void DrawSquare() { Draw(Rectangle(20, 20, 80, 80)); }
void DrawSquareWithoutTools() { Draw(Rectangle(20, 20, 80, 80), {}); }
void ClearNothing() { PutParam(MillingBlock, TContourMillingParams{.ClearingMethod = ClearingNone}); }
void DeleteMilledLines() { PutParam(MillingBlock, TContourMillingParams{.ClearingMethod = ClearingNone, .DeleteOriginals = 'J'}); }
void DrawSquareAlone()                         // which is cut out, and nothing around it
{
    DrawSquare();
    ClearNothing();
}
void DrawSmallSquare()                         // with a tool that no new drawing takes away
{
    constexpr int ownRow = 60;
    Draw(Rectangle(40, 40, 60, 60));
    StoreToolRecord(ownRow, EndMill);
    PutParam(MillingBlock, TContourMillingParams{.ToolNumber = ownRow});
}
void DrawPocket()                              // whose user has just chosen "Recessed"
{
    DrawSmallSquare();
    auto milling = GetParam(MillingBlock);
    milling.MachiningSide = SideRecessed;
    PutParam(MillingBlock, milling);
}
void DrawDeepSquare()
{
    auto tool = EndMill;
    tool.FEt = 8;
    Draw(Rectangle(20, 20, 80, 80), tool);
}
void TakeThickCutter()
{
    auto tool = EndMill;
    tool.FrS = tool.SnR = 4;
    StoreToolRecord(0, tool);
}
void TakeThickCutterToMill()
{
    StoreToolRecord(1, {.FrText = "End mill 8", .FEt = 3, .Off = 3, .FrS = 4, .SnR = 4, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 2});
    PutParam(MillingBlock, TContourMillingParams{.ToolNumber = 1});
}
std::vector<TStep> LeaveOutPaths()
{
    std::ranges::for_each(Programs(), DeleteFileIfThere);
    auto layers = GetParam(OutputLayersBlock);
    layers[16] = 0;
    PutParam(OutputLayersBlock, layers);
    return {};
}
void DrawFlat()
{
    auto tool = EndMill;
    tool.FEt = 1;
    Draw({}, tool);
    ClearNothing();
}
void DrawPoint()                               // to be drilled with a thinner tool than that of its layer
{
    Draw({{KindContour, 50, 50, 0}, {KindPoint, 50, 50, 0}});
    StoreToolRecord(1, {.FrText = "End mill 1", .FEt = 1, .Off = 3, .FrS = 0.5f, .SnR = 0.5f, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 2});
    PutParam(CutOutBlock, TCutOutParams{.HoleDiameter = 2, .Tool = 1});
}
void DrawTwoLayersWithoutTools()               // as plotter files bring them
{
    WriteVectorFile(LayerFileName(0), TVectorArray{{KindContour, 20, 40, 0}, {KindPoint, 80, 40, 0}});
    WriteVectorFile(LayerFileName(1), TVectorArray{{KindContour, 20, 60, 0}, {KindPoint, 80, 60, 0}});
    CountAllLayers();
}
double ThinLines(double x, double y)
{
    constexpr double width = 0.5;
    return std::min(std::abs(y - 40), std::abs(y - 60)) > width || x < 20 - width || x > 80 + width ? 0 : Any;
}
void DrawSquareAway() { Draw({}); }
void DrawSinkerBesideMill()
{
    Draw({});
    StoreToolRecord(1, {.FrText = "Sinker 90", .FEt = 4, .Off = 3, .FrS = 0.1f, .FWi = 45, .SnR = 6, .VXY = 0.3f, .EVZ = 0.2f, .Spd = 8000, .WSt = 2});
}
void DrawDrillBesideMill()
{
    Draw({});
    StoreToolRecord(1, Drill);
}
void DrawSquareAndHoleApart()                  // as customers' drawings have them
{
    StoreToolRecord(1, EndMill);
    WriteVectorFile(LayerFileName(1), Moved(AroundCentre(48, [](double) { return 4; }), 0, 50, 50));
    DrawSquare();
}
void DrawSquareAndFigureApart()
{
    WriteVectorFile(LayerFileName(1), Rectangle(35, 35, 65, 65));
    DrawSquare();
}
const TVectorArray NarrowFigure = Rectangle(30, 46, 70, 54);
void DrawSquareAndNarrowFigureApart()
{
    WriteVectorFile(LayerFileName(1), NarrowFigure);
    DrawSquare();
}
void DrawPlateInThreeLayers()                  // without any tools
{
    DrawSquareWithoutTools();
    WriteVectorFile(LayerFileName(1), Moved(AroundCentre(48, [](double) { return 2.5; }), 0, 30, 30));
    WriteVectorFile(LayerFileName(2), Rectangle(40, 53.5f, 70, 56.5f));
    CountAllLayers();
}
TVectorArray Slot(double reach, double radius)              // with round ends, that far from its middle
{
    return Moved(AroundCentre(720, [=](double angle) {
        const double up = std::abs(std::sin(angle)), along = std::abs(std::cos(angle));
        return radius * along < reach * up ? radius / up : reach * along + std::sqrt(radius * radius - reach * reach * up * up);
    }), 0, 0, 0);
}
void DrawSlot() { Draw(Moved(Slot(15, 3), 0, 50, 50)); }
void DrawSquareAroundPocket()                  // whose user has just chosen "Recessed"
{
    DrawSquareAndHoleApart();
    PutParam(MillingBlock, TContourMillingParams{.MachiningSide = SideRecessed});
}
void DrawSquareWithThread()                    // its hole has a round of three quarters around it, as machine builders draw it
{
    TVectorArray thread;
    for (int i = 0; i <= 36; i++) {
        const double angle = i * M_PI / 24;
        thread.push_back({i == 0 ? KindContour : KindPoint, float(50 + 4.8 * std::cos(angle)), float(50 + 4.8 * std::sin(angle))});
    }
    Draw(Rectangle(20, 20, 80, 80) + Moved(AroundCentre(48, [](double) { return 4; }), 0, 50, 50) + thread);
}
void DrawSquareWithNarrowHole() { Draw(Rectangle(20, 20, 80, 80) + Moved(AroundCentre(48, [](double) { return 1; }), 0, 50, 50)); }
void DrawSquareWithStep()
{
    const auto bore = [](double radius) { return Moved(AroundCentre(48, [=](double) { return radius; }), 0, 50, 50); };
    Draw(Rectangle(20, 20, 80, 80) + bore(2.9) + bore(6));
}
void DrawFittingOpenings()                     // a groove and a hole, just as wide as the cutter
{
    Draw(Rectangle(20, 20, 80, 80) + Rectangle(40, 30, 70, 33) + Moved(AroundCentre(48, [](double) { return EndMill.FrS; }), 0, 50, 50));
    ClearNothing();
}
TVectorArray Circle(double radius) { return Moved(AroundCentre(72, [=](double) { return radius; }), 0, 50, 50); }
const TVectorArray ChessBoard = Rectangle(35, 35, 50, 50) + Rectangle(50, 50, 65, 65);         // its dark squares
const TVectorArray Panes = Rectangle(25, 25, 48, 48) + Rectangle(52, 25, 75, 48) + Rectangle(25, 52, 48, 75) + Rectangle(52, 52, 75, 75);
const TVectorArray Vent = Moved(Rectangle(-2, -12, 2, 12), -0.4, 50, 50), Vents = Moved(Vent, 0, -10, 0) + Vent + Moved(Vent, 0, 10, 0);
const TVectorArray Diamond = Moved(Rectangle(-4, -4, 4, 4), M_PI / 4, 50, 50),
                   Diamonds = Moved(Diamond, 0, -18, 0) + Diamond + Moved(Diamond, 0, 18, 0);
const TVectorArray Target = Circle(25) + Circle(20) + Circle(15) + Circle(10) + Circle(5);
TVectorArray Around(int count, const TVectorArray& shape, double first = 0)             // the middle of the square
{
    TVectorArray all;
    for (int i = 0; i < count; i++) all = all + Moved(shape, first + i * 2 * M_PI / count, 50, 50);
    return all;
}
TVectorArray Toe(double radius) { return Moved(AroundCentre(48, [=](double a) { return radius / std::hypot(std::cos(a), std::sin(a) / 1.5); }), 0, 0, 0); }
const TVectorArray Sun = Circle(8) + Around(8, Moved(Moved(AroundCentre(3, [](double) { return 4; }), 0, 14, 0), 0, 0, 0)),
                   Paw = Moved(Toe(6), M_PI / 2, 50, 45) + Moved(Toe(3), 0.4, 38, 53) + Moved(Toe(3), 0.1, 46, 60) + Moved(Toe(3), -0.1, 54, 60) +
                         Moved(Toe(3), -0.4, 62, 53),
                   Dial = Around(12, Rectangle(18, -1, 26, 1)), BarAndDot = Rectangle(46, 30, 54, 55) + Moved(Circle(4), 0, 0, 11);
const TVectorArray Leaf = [] {                 // 30 mm long, and without a notch that would tell a picture
    TVectorArray records;
    for (int i = 0; i <= 40; i++) {
        const double angle = i * M_PI / 20, up = std::sin(angle);
        records.push_back({i == 0 ? KindContour : KindPoint, float(15 * std::cos(angle)), float(6 * up * std::abs(up))});
    }
    return Moved(records, 0.6, 50, 50);
}();
const TVectorArray Stripes = Rectangle(30, 40, 70, 43) + Rectangle(30, 48, 70, 51) + Rectangle(30, 56, 70, 59);
const TVectorArray Leaves = Moved(Toe(6), 0.6, 44, 50) + Moved(Toe(6), 0, 50, 50) + Moved(Toe(6), -0.6, 56, 50);
const TVectorArray Egg = Moved(Toe(6), 0, 75, 50), Tree = Moved(Circle(6), 0, 25, 4) + Rectangle(73.5, 40, 76.5, 48.2);
TVectorArray Ell(float x)                      // of strokes of 2 mm
{
    TVectorArray records;
    AddContour(records, {{x, 40}, {x + 8, 40}, {x + 8, 42}, {x + 2, 42}, {x + 2, 54}, {x, 54}});
    return records;
}
const TVectorArray Ells = Ell(32) + Ell(46) + Ell(60), Chart = Rectangle(36, 60, 41, 66) + Rectangle(44, 60, 49, 70) + Rectangle(52, 60, 57, 74);
const TVectorArray WallWithJoints = [] {
    TVectorArray records;
    AddContour(records, {{10, 20}, {34.8f, 20}, {34.8f, 23.2f}, {60.2f, 23.2f}, {60.2f, 20}, {85, 20}, {85, 70}, {10, 70}});
    return records;
}();
const TVectorArray Zigzag{{KindContour, 30, 40}, {KindPoint, 40, 60}, {KindContour, 40, 60}, {KindPoint, 50, 40}, {KindContour, 50, 40}, {KindPoint, 60, 60}};
const TVectorArray Hut = [] {
    TVectorArray records;
    AddContour(records, {{40, 55}, {60, 55}, {60, 70}, {50, 78}, {40, 70}});
    return records;
}();
const TVectorArray NoEntry = Circle(20) + Circle(16) + Rectangle(40, 48, 60, 52), Dot = Moved(Circle(6), 0, -28, -3);
const TVectorArray NineMensMorris = Rectangle(25, 25, 75, 75) + Rectangle(32, 32, 68, 68) + Rectangle(39, 39, 61, 61);
const TVectorArray LinesOfMorris{{KindContour, 25, 50}, {KindPoint, 39, 50}, {KindContour, 61, 50}, {KindPoint, 75, 50}};
std::function<void()> DrawInSquare(const TVectorArray& drawing)
{
    return [=] { Draw(Rectangle(20, 20, 80, 80) + drawing), StoreToolRecord(1, FlatEngraver); };
}
std::function<void()> DrawLogo(const TVectorArray& logo)     // in a layer of its own
{
    return [=] { Draw(Rectangle(20, 20, 80, 80)), StoreToolRecord(1, FlatEngraver), WriteVectorFile(LayerFileName(1), logo), CountAllLayers(); };
}
void Write(const char* text, const char* font = "G1500010.HZE", float x = 20, float height = 20)    // into layer 0; the first font is the one that is proposed
{
    Draw({});
    auto line = DefaultTextLine();
    line.font = font;
    line.text = text, line.x = x, line.y = 40, line.height = height;
    WriteTextLine(1, line);
    LoadTextStoreHeader();
}
void WriteName() { Write("Huber", "G1500010.HZE", 50); }
void WriteLarge(const char* text)
{
    Draw({});
    auto line = DefaultTextLine();
    line.font = "LatoB.HZE";
    line.text = text, line.x = 50, line.y = 15, line.height = 70;
    WriteTextLine(1, line);
    LoadTextStoreHeader();
}
void DrawNameTags()
{
    Draw(Rectangle(5, 5, 45, 20) + Rectangle(5, 30, 45, 45));
    StoreToolRecord(1, FlatEngraver);
    auto line = DefaultTextLine();
    line.font = "LatoB.HZE";
    line.x = 25, line.height = 7;
    line.text = "Emil", line.y = 9;
    WriteTextLine(1, line);
    line.text = "Ida", line.y = 34;
    WriteTextLine(2, line);
    LoadTextStoreHeader();
}
void DrawNameTag()
{
    DrawNameTags();
    WriteVectorFile(LayerFileName(0), Rectangle(5, 5, 45, 20)), CountAllLayers();
    auto line = DefaultTextLine();
    line.font = "LatoB.HZE", line.text = "Ida", line.x = 25, line.y = 9, line.height = 7;
    ResetTextStore(), WriteTextLine(1, line), LoadTextStoreHeader();
}
std::vector<TStep> CopyTagAndName() { return DrawNameTags(), std::vector<TStep>(); }
const TVectorArray& Letters()                  // each job has a process of its own
{
    static const auto letters = DrawingTexts.vectors(0);
    return letters;
}
void TurnTextIntoLines()
{
    Letters();                                // are still texts
    WriteVectorFile(LayerFileName(0), DrawingTexts.vectors(0));
    ClearTextOfLayer(0);
    CountAllLayers();
}
const TVectorArray& SmallName()                // whose letters stand too close for the end mill
{
    static const auto name = [] {
        auto small = Letters();
        for (auto& r : small) r.x = 50 + (r.x - 50) / 3, r.y = 50 + (r.y - 50) / 3;
        return small;
    }();
    return name;
}
void DrawSign()                                // its frame lies in layer 1
{
    Write("L");
    StoreToolRecord(0, Engraver);
    StoreToolRecord(1, EndMill);
    WriteVectorFile(LayerFileName(1), Rectangle(10, 30, 90, 70));
    CountAllLayers();
    ClearNothing();
}
void WriteInFrame()
{
    Write("L", "LatoB.HZE");
    WriteVectorFile(LayerFileName(0), Rectangle(10, 30, 95, 70));
    CountAllLayers();
}
void WriteInTwoFrames()
{
    WriteInFrame();
    auto line = DefaultTextLine();
    line.font = "LatoB.HZE", line.text = "O", line.x = 20, line.y = 5, line.height = 15;
    WriteTextLine(2, line);
    LoadTextStoreHeader();
    WriteVectorFile(LayerFileName(0), Rectangle(10, 2, 95, 25) + Rectangle(10, 30, 95, 70));
    CountAllLayers();
}
void SinkStamps()
{
    auto stamp = GetParam(StampBlock);
    stamp.Form = StampRecessed;
    PutParam(StampBlock, stamp);
}
void SinkLinesInFrame(const char* text, const TVectorArray& frame)
{
    Write(text, "LatoB.HZE");
    TurnTextIntoLines();
    WriteVectorFile(LayerFileName(0), ReadVectorFile(LayerFileName(0)) + frame);
    CountAllLayers();
    SinkStamps();
}
void ChangeTools(int style)
{
    auto output = GetParam(DinIsoBlock);
    for (auto& options : output.DialectRecords) options.ToolChangeStyle = uint8_t(style);
    PutParam(DinIsoBlock, output);
}
void ChangeToolsByMachine() { ChangeTools(1); }
void DrawSquareForThread()                     // a file for each tool
{
    DrawSquare();
    StoreToolRecord(1, ThreadMill);
    ChangeTools(0);
}
void DrawNamePlate()                           // in one layer; the first tool of the list is the one that cuts out
{
    WriteInFrame();
    StoreToolRecord(1, FlatEngraver);
    ChangeToolsByMachine();
}
void DrawNamePlateOfLines(const char* name)    // as "Text to vectors" and customers' files leave it
{
    DrawNamePlate();
    Write(name, "LatoB.HZE", 52);
    TurnTextIntoLines();
    WriteVectorFile(LayerFileName(0), ReadVectorFile(LayerFileName(0)) + Rectangle(10, 30, 95, 70));
    CountAllLayers();
}
const TVectorArray& Arrow()
{
    static const auto arrow = [] {
        TVectorArray records;
        AddContour(records, {{50, 45}, {65, 45}, {65, 40}, {80, 50}, {65, 60}, {65, 55}, {50, 55}});
        return records;
    }();
    return arrow;
}
const TVectorArray BarOnPlate = Rectangle(40, 32, 65, 36);
void AddBar() { WriteVectorFile(LayerFileName(0), ReadVectorFile(LayerFileName(0)) + BarOnPlate), CountAllLayers(); }
void DrawNamePlateWithBar(const char* name) { DrawNamePlateOfLines(name), AddBar(); }
void DrawNamePlateWithArrow()
{
    DrawNamePlate();
    WriteVectorFile(LayerFileName(0), Rectangle(10, 30, 95, 70) + Arrow());
    CountAllLayers();
}
void DrawLetterAndHoleApart()                  // in a border; their plate lies in layer 1
{
    Write("a", "LatoB.HZE");
    TurnTextIntoLines();
    const auto hole = Moved(AroundCentre(48, [](double) { return 5; }), 0, 70, 50);
    WriteVectorFile(LayerFileName(0), ReadVectorFile(LayerFileName(0)) + Rectangle(13, 33, 92, 67) + hole);
    WriteVectorFile(LayerFileName(1), Rectangle(10, 30, 95, 70));
    StoreToolRecord(0, FlatEngraver);
    StoreToolRecord(1, EndMill);
    CountAllLayers();
    ChangeToolsByMachine();
}
void DrawSingleLinesInFrame()                  // that were a text, with an O
{
    Write("OTTO", "G1500010.HZE", 50);
    TurnTextIntoLines();
    WriteVectorFile(LayerFileName(0), ReadVectorFile(LayerFileName(0)) + Rectangle(10, 30, 90, 70));
    StoreToolRecord(0, FlatEngraver);
    StoreToolRecord(1, EndMill);
    CountAllLayers();
    ChangeToolsByMachine();
}
constexpr double Slant = 0.26;                 // 15 degrees
void DrawSlantingSingleLinesInFrame()
{
    DrawSingleLinesInFrame();
    WriteVectorFile(LayerFileName(0), Moved(Moved(ReadVectorFile(LayerFileName(0)), 0, -50, -50), Slant, 50, 50));
}
const TVectorArray& House()                    // with a door and a window
{
    static const auto house = [] {
        TVectorArray records;
        AddContour(records, {{35, 35}, {65, 35}, {65, 55}, {50, 67}, {35, 55}});
        return records + Rectangle(45, 38, 55, 48) + Moved(AroundCentre(48, [](double) { return 3; }), 0, 50, 56);
    }();
    return house;
}
TVectorArray Coaster() { return Moved(AroundCentre(72, [](double) { return 30; }), 0, 50, 50); }
void DrawPocketOfRing()                        // whose user has just chosen "Recessed"
{
    Draw(Circle(20) + Circle(10), FlatMill);
    StoreToolRecord(1, EndMill);
    ChangeToolsByMachine();
    PutParam(MillingBlock, TContourMillingParams{.MachiningSide = SideRecessed});
}
void DrawSquareAndRingApart()
{
    DrawSquare();
    StoreToolRecord(1, FlatMill);
    WriteVectorFile(LayerFileName(1), Circle(20) + Circle(10));
    CountAllLayers();
    ChangeToolsByMachine();
}
void DrawHouseAndHoleApart()                   // in a part that lies in layer 0
{
    StoreToolRecord(1, FlatEngraver);
    WriteVectorFile(LayerFileName(1), House() + Moved(AroundCentre(48, [](double) { return 2.5; }), 0, 30, 30));
    DrawSquare();
    ChangeToolsByMachine();
}
void DrawHouse()                               // its coaster comes later
{
    Draw(House(), FlatEngraver);
    StoreToolRecord(1, EndMill);
    ChangeToolsByMachine();
}
void DrawNameOfLinesApart()                    // its plate lies in layer 1
{
    Write("TIM", "LatoB.HZE", 52);
    TurnTextIntoLines();
    StoreToolRecord(0, FlatEngraver);
    StoreToolRecord(1, EndMill);
    WriteVectorFile(LayerFileName(1), Rectangle(10, 30, 95, 70));
    CountAllLayers();
    ChangeToolsByMachine();
}
void DrawNamePlateWithBorder()
{
    DrawNamePlate();
    WriteVectorFile(LayerFileName(0), Rectangle(10, 30, 95, 70) + Rectangle(13, 33, 92, 67));
    CountAllLayers();
}
void DrawBorderedNamePlateAndHole(int layer)
{
    DrawNamePlateWithBorder();
    WriteVectorFile(LayerFileName(layer), ReadVectorFile(LayerFileName(layer)) + Moved(AroundCentre(48, [](double) { return 2; }), 0, 17, 50));
    CountAllLayers();
}
void DrawSingleLineNameAndBorder()             // the plate lies in layer 1
{
    WriteName();
    StoreToolRecord(0, FlatEngraver), StoreToolRecord(1, EndMill);
    WriteVectorFile(LayerFileName(0), Rectangle(13, 33, 92, 67)), WriteVectorFile(LayerFileName(1), Rectangle(10, 30, 95, 70));
    CountAllLayers();
    ChangeToolsByMachine();
}
void DrawNameAndBorderedPlate()                // and a screw hole in layer 1
{
    DrawNamePlate();
    WriteVectorFile(LayerFileName(0), {});
    WriteVectorFile(LayerFileName(1), Rectangle(10, 30, 95, 70) + Rectangle(13, 33, 92, 67) + Moved(AroundCentre(48, [](double) { return 2; }), 0, 17, 50));
    StoreToolRecord(1, EndMillBeside);
    CountAllLayers();
}
void DrawNameOfSingleLines(int layer, const char* name = "KLM")           // their plate and its border lie in layer 0
{
    Write(name, "G1500010.HZE", 52, 14), TurnTextIntoLines();
    const auto letters = ReadVectorFile(LayerFileName(0)), plate = Rectangle(10, 30, 95, 70) + Rectangle(13, 33, 92, 67);
    WriteVectorFile(LayerFileName(0), layer == 0 ? plate + letters : plate), CountAllLayers();
    if (layer != 0) WriteVectorFile(LayerFileName(layer), letters), CountAllLayers();
    StoreToolRecord(1, FlatEngraver), ChangeToolsByMachine();
}
void DrawBorderApart()                         // in layer 1
{
    DrawNamePlate();
    WriteVectorFile(LayerFileName(1), Rectangle(13, 33, 92, 67));
    CountAllLayers();
}
void DrawSunkFieldAndName()                    // which has less depth, in layers 1 and 0 of a plate in layer 2
{
    WriteName();
    auto flat = FlatMill;
    flat.WSt = 3;
    StoreToolRecord(0, FlatEngraver), StoreToolRecord(1, flat), StoreToolRecord(2, EndMill);
    WriteVectorFile(LayerFileName(1), Rectangle(13, 33, 92, 67)), WriteVectorFile(LayerFileName(2), Rectangle(10, 30, 95, 70));
    CountAllLayers();
    ChangeToolsByMachine();
}
void DrawCuttingBoard()                        // whose groove lies in layer 1, with its own cutter
{
    Draw(Circle(30));
    WriteVectorFile(LayerFileName(1), Circle(20));
    StoreToolRecord(1, {.FrText = "Ball 3", .FEt = 1, .Off = 3, .FrK = 1.5f, .SnR = 1.5f, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 20000, .WSt = 2});
    CountAllLayers();
    ChangeToolsByMachine();
}
void DrawDigitInRing()                         // on a disc, which lies in layer 1
{
    Write("5", "LatoB.HZE", 45);
    StoreToolRecord(0, FlatEngraver), StoreToolRecord(1, EndMill);
    WriteVectorFile(LayerFileName(0), Circle(32)), WriteVectorFile(LayerFileName(1), Circle(40));
    CountAllLayers();
    ChangeToolsByMachine();
}
void DrawGrooveAroundInitial()                 // in layers 1 and 2, for the same end mill with less depth, and an engraver
{
    Draw(Circle(30));
    auto forGroove = EndMill;
    forGroove.FEt = 1, forGroove.WSt = 2;
    auto engraver = FlatEngraver;
    engraver.WSt = 3;
    StoreToolRecord(1, forGroove), StoreToolRecord(2, engraver);
    TVectorArray initial;
    AddContour(initial, {{46, 44}, {54, 44}, {54, 47}, {49, 47}, {49, 56}, {46, 56}});
    WriteVectorFile(LayerFileName(1), Circle(16) + Circle(21)), WriteVectorFile(LayerFileName(2), initial);
    CountAllLayers();
    ChangeToolsByMachine();
}
double GrooveAroundInitial(double x, double y)
{
    const double away = std::hypot(x - 50, y - 50);
    if (away < 15.5) return std::abs(x - 52) < 6 && std::abs(y - 50) < 7 ? Any : 0;
    return std::abs(away - 18.5) < 2 ? 1 : std::abs(away - 18.5) < 3 ? Any : away < 30 ? 0 : away < 32.5 ? +EndMill.FEt : Any;
}
void DrawSignAndLetter(const char* letter = "L")           // its frame lies in layer 1
{
    Write(letter, "LatoB.HZE");
    StoreToolRecord(0, FlatEngraver);
    StoreToolRecord(1, EndMill);
    WriteVectorFile(LayerFileName(1), Rectangle(10, 30, 95, 70));
    CountAllLayers();
    ChangeToolsByMachine();
}
void DrawSignAndLetterForEndMill()             // which fits into it, and goes as deep as the cut-out
{
    DrawSignAndLetter();
    auto thin = EndMill;
    thin.FrS = thin.SnR = 0.3f, thin.WSt = 3;
    StoreToolRecord(0, thin);
    StoreToolRecord(2, FlatEngraver);
}
void DrawNameInFrame()                         // with an O, which isn't to be milled out
{
    ChangeToolsByMachine();
    Write("OTO", "G1500010.HZE", 50);
    StoreToolRecord(0, EndMill);
    StoreToolRecord(1, FlatEngraver);
    WriteVectorFile(LayerFileName(0), Rectangle(10, 30, 90, 70));
    CountAllLayers();
}
TReliefGrid Block()                            // 8 mm high
{
    return ReliefOf([](double x, double y) { return std::max(std::abs(x - 20), std::abs(y - 20)) < 10 ? 8 : 0; }, 161, 161, 0.25);
}
void ShapeBlock()
{
    auto relief = Block();
    SaveWorkGrid(relief, ReliefFileName);
    StoreToolRecord(0, EndMill);
}
void ShapeBlockInSquare()
{
    ShapeBlock();
    Draw(Rectangle(20, 30, 40, 50), {});      // with the common cutters
}
void ShapeBlockInDeepSquare()
{
    auto deep = EndMill;
    deep.FEt = 8.5f, deep.WSt = 2;
    ShapeBlock();
    Draw(Rectangle(20, 30, 40, 50), deep);
}
void ShapeByObjects(std::initializer_list<TVectorArray> outlines)
{
    TVectorArray objects;
    for (int number = 1; const auto& shapes : outlines) {
        for (auto r : shapes) objects.push_back(r.kind == KindContour ? TVectorRecord{r.kind, r.x, r.y, ObjectNumberInZ(0, number)} : r);
        REQUIRE(WriteObjectProperties(number++, "BALLFL 2 0 1 1 0.5 10 10 5 5 4"));
    }
    WriteVectorFile(LayerFileName(ReliefObjectLayer), objects);
    CountAllLayers();
}
void DrawSquareWithReliefs()                   // the square itself is an object, too, with its hole
{
    const auto part = Rectangle(20, 20, 80, 80) + Moved(AroundCentre(48, [](double) { return 2.9; }), 0, 50, 50);
    const auto dome = Rectangle(22, 22, 42, 42), top = Rectangle(27, 27, 37, 37);
    Draw(top + dome + part);
    ShapeByObjects({part, dome, top});
}

void SaveSolid()
{
    REQUIRE(WriteReliefSurface(Block(), "JOB.STL", ExportStlConnected, 0.002f));
}
void SaveSolidInInches()
{
    constexpr size_t head = 84, facet = 50, firstCorner = 12;
    constexpr float inch = 25.4f;
    REQUIRE(WriteReliefSurface(Block(), "JOB.STL", ExportStlConnected, 0.002f));
    auto file = ReadWholeFile("JOB.STL");
    for (size_t at = head; at + facet <= file.size(); at += facet)
        for (size_t i = 0; i < 9; i++) {
            float value;
            char* const place = &file[at + firstCorner + i * sizeof value];
            std::memcpy(&value, place, sizeof value);
            value /= inch;
            std::memcpy(place, &value, sizeof value);
        }
    WriteWholeFile("JOB.STL", file);
}
void SaveSolidAroundZeroBesideDrawing()
{
    auto block = Block();
    block.header.OriginX = block.header.OriginY = -20;
    REQUIRE(WriteReliefSurface(block, "JOB.STL", ExportStlConnected, 0.002f));
    Draw(Rectangle(80, 80, 90, 90), {});
}
void SavePicture()
{
    StoreToolRecord(0, EndMill);
    Canvas picture(120, 100);
    picture.Fill({30, 20, 90, 80}, 0);
    SaveCanvas("JOB.BMP", picture);
}
constexpr double HalfOfPart = 1.5;             // as deep as pockets are proposed whose cutter would go through
double BesideSquare(double x, double y)        // of 20 to 80 mm; below 0 within it
{
    const double dx = std::abs(x - 50) - 30, dy = std::abs(y - 50) - 30;
    return dx > 0 && dy > 0 ? std::hypot(dx, dy) : std::max(dx, dy);
}
TWanted SquareStays(double depth)
{
    return [=](double x, double y) {
        const double beside = BesideSquare(x, y);
        return beside < 0 ? 0 : beside < 2.5 ? depth : Any;
    };
}
double SquareOnTab(double x, double y)         // of 1 mm, beside the place that was clicked
{
    return BesideSquare(x, y) < 0 ? 0 : std::max(std::abs(x - 53.5), std::abs(y - 18.5)) < 1 ? EndMill.FEt - 1 : Any;
}
double MovedSquareOnTab(double x, double y) { return SquareOnTab(x - 5, y - 5); }
TVectorArray MirroredPart() { return Rectangle(20, 20, 80, 80) + Moved(AroundCentre(48, [](double) { return 4; }), 0, 35, 50); }
double MirroredPartStays(double x, double y)
{
    const double away = std::hypot(x - 65, y - 50);
    return away < 4 ? (away < 2 ? Any : +EndMill.FEt) : SquareStays(EndMill.FEt)(x, y);
}
double LineInFloor(double x, double y) { return std::abs(x - 50) < 15 && std::abs(y - 50) < 0.4 ? 3.5 : Any; }
double MirroredSquareOnTab(double x, double y) { return std::abs(x - 46.5) < 6 && y < 20 ? SquareOnTab(100 - x, y) : SquareStays(EndMill.FEt)(x, y); }
double SmallHole(double x, double y) { return std::hypot(x - 50, y - 50) < 1 ? 1 : 0; }
double BetweenStones(double x, double y) { return std::hypot(std::remainder(x, 2), std::remainder(y, 2)) < 0.5 ? Any : 0; }
double AlongSquare(double x, double y) { return x < 22 ? Any : std::abs(BesideSquare(x, y)) < EndMill.FrS ? +EndMill.FEt : 0; }       // but for its left side
double SquareWithRoundCorners(double x, double y) { return std::min(std::abs(x - 50), std::abs(y - 50)) > 27 ? Any : SquareStays(2)(x, y); }
double OnSquare(double x, double y) { return std::abs(BesideSquare(x, y)) < 0.5 ? Any : 0; }
double SquareIsSunk(double x, double y) { return BesideSquare(x, y) > 0 ? 0 : +ThinMill.FEt; }
double SquareGoes(double x, double y) { return BesideSquare(x, y) > 0 ? 0 : BesideSquare(x, y) > -1 ? +EndMill.FEt : Any; }
double SquareGoesFlat(double x, double y) { return BesideSquare(x, y) > 0 ? 0 : BesideSquare(x, y) > -25 && BesideSquare(x, y) < -4 ? 2 : Any; }
double BlockStands(double x, double y)         // at 10, 20 mm
{
    const double beside = std::max(std::abs(x - 30), std::abs(y - 40)) - 10;
    return beside < -0.3 ? 0 : beside > 2 && beside < 8 ? 8 : Any;
}
double BlockIsWhole(double x, double y) { return std::max(std::abs(x - 30), std::abs(y - 40)) < 8 ? 0 : Any; }
double SolidInCorner(double x, double y) { return BlockStands(x + 6, y + 16); }          // its ground begins 4 mm before it
double BlockAlone(double x, double y) { return std::max(std::abs(x - 30), std::abs(y - 40)) < 22 ? BlockStands(x, y) : 0; }
double AlongText(double x, double y)
{
    const double distance = DistanceTo(Letters(), x, y);
    return distance < EndMill.FrS ? +EndMill.FEt : 0;
}
double MirroredTextStays(double x, double y)   // so that it prints as it was written
{
    const auto& letters = Letters();
    const auto [low, high] = VectorArrayExtents(letters);
    const double fromRight = low.x + high.x - x, distance = DistanceTo(letters, fromRight, y);
    return Winding(letters, fromRight, y) != 0 ? 0 : distance < 2.5 ? +EndMill.FEt : Any;
}
double ThickLinesStay(double x, double y)      // within a ground that is cleared around them
{
    const auto [low, high] = VectorArrayExtents(Letters());
    const double distance = DistanceTo(Letters(), low.x + high.x - x, y), beside = std::max({low.x - x, x - high.x, low.y - y, y - high.y});
    return distance < 1.3 || beside > 12 ? 0 : distance > 1.6 && beside < 8 ? +EndMill.FEt : Any;
}
double FlatTextStays(double x, double y)       // the pointed cutter goes 0.2 mm deep, and its tip is finer than the plate's cells
{
    const double depth = MirroredTextStays(x, y);
    return depth > 0 ? 0.15 : depth;
}
double RulerIsReadable(double x, double y)     // each of its lines stands alone
{
    static const auto lines = ReadVectorFile(LayerFileName(0)) + Letters();
    return DistanceTo(lines, x, y) < 0.3 ? Any : 0;
}
double MirroredTextInFrame(double x, double y)             // which is the edge of the stamp
{
    const double inside = std::min({x - 10, 95 - x, y - 30, 70 - y});
    if (std::abs(inside) < EndMill.FrS) return Any;
    return inside < 0 || Winding(Letters(), 10 + 95 - x, y) != 0 ? 0 : +EndMill.FEt;
}
double LargeTextStays(double x, double y)
{
    const double away = DistanceTo(Letters(), x, y);
    return away < 0.3 ? Any : Winding(Letters(), x, y) != 0 ? 0 : away < 2.5 ? +EndMill.FEt : Any;
}
double IsSunk(const TVectorArray& shapes, double x, double y)
{
    return Winding(shapes, x, y) == 0 ? 0 : DistanceTo(shapes, x, y) > EndMill.FrS ? +EndMill.FEt : Any;
}
double GroundIsSunk(const TVectorArray& islands, double x, double y)       // of 60 x 40 mm
{
    const double beside = std::max(std::abs(x - 50) - 30, std::abs(y - 50) - 20);
    return std::min(DistanceTo(islands, x, y), std::abs(beside)) < 0.7 ? Any : beside < 0 && Winding(islands, x, y) == 0 ? +Engraver.FEt : 0;
}
double TextIsEngraved(double x, double y) { return IsSunk(Letters(), x, y); }
double LineAndTextAreEngraved(double x, double y)          // 5 mm within the plate's edge
{
    const double line = std::abs(std::max(std::abs(x - 50), std::abs(y - 50)) - 45);
    return line < 0.5 || DistanceTo(Letters(), x, y) < 0.5 || Winding(Letters(), x, y) != 0 ? Any : 0;
}
TVectorArray Star(int points, float x, float y)
{
    return Moved(AroundCentre(2 * points, [=](double angle) { return std::cos(points * angle) > 0 ? 14 : 6; }), 0, x, y);
}
TVectorArray Signature()                       // strokes of 0.7 mm
{
    constexpr double width = 0.7;
    std::vector<std::pair<double, double>> up, down;
    for (int i = 0; i <= 60; i++) up.push_back({20 + i, 50 + 8 * std::sin(i / 3.0)});
    for (const auto& [x, y] : up | std::views::reverse) down.push_back({x + width / 2, y + width});
    up.insert(up.end(), down.begin(), down.end());
    TVectorArray records;
    AddContour(records, up);
    return records;
}
double ArrowIsSunk(double x, double y) { return IsSunk(Arrow(), x, y); }
double SignStays(double x, double y)           // of 80 x 40 mm, with its text
{
    const double dx = std::abs(x - 50) - 40, dy = std::abs(y - 50) - 20, beside = std::max(dx, dy);
    return beside < 0 ? TextIsEngraved(x, y) : beside > 2 * EndMill.FrS ? 0 : beside < 2.5 && std::min(dx, dy) < 0 ? +EndMill.FEt : Any;
}
double SignIsEngraved(double x, double y)      // with whatever name stands there now
{
    const double dx = std::abs(x - 50) - 40, dy = std::abs(y - 50) - 20, beside = std::max(dx, dy);
    if (beside < 0) return DistanceTo(Letters(), x, y) < Engraver.FrS ? +Engraver.FEt : 0;
    return beside > 2 * EndMill.FrS ? 0 : beside < 2.5 && std::min(dx, dy) < 0 ? +EndMill.FEt : Any;
}
double SignIsCutDeeper(double x, double y)     // by 0.6 mm
{
    const double depth = SignIsEngraved(x, y);
    return depth == EndMill.FEt ? depth + 0.6 : depth;
}
double BadgeWithFrame(double x, double y)      // of 4 mm, which is sunk as its name is
{
    const double dx = std::abs(x - 50), dy = std::abs(y - 50), outside = std::max(dx - 34, dy - 24), inside = std::max(dx - 30, dy - 20);
    return outside < -1 && inside > 1 ? +Engraver.FEt : inside < 0 && dy > 12 ? 0 : Any;
}
TWanted SignIsCutOut(double depth)
{
    return [=](double x, double y) {
        const double dx = std::abs(x - 50) - 40, dy = std::abs(y - 50) - 20, beside = std::max(dx, dy);
        return beside < 0 ? (DistanceTo(Letters(), x, y) < 0.5 ? Any : 0) : beside > 6 ? 0 : beside < 2.5 && std::min(dx, dy) < 0 ? depth : Any;
    };
}
double NameAndTwoHoles(double x, double y)     // of 2 mm radius; the name by the same cutter
{
    const double away = std::hypot(std::abs(x - 50) - 32, y - 36);
    return away < 1.8 ? +EndMill.FEt : away < 2.2 || DistanceTo(Letters(), x, y) < 2 ? Any : SignIsCutOut(3)(x, y);
}
double SlantingSignIsCutOut(double x, double y)
{
    const double dx = x - 50, dy = y - 50, sine = std::sin(Slant), cosine = std::cos(Slant);
    return SignIsCutOut(3)(50 + dx * cosine + dy * sine, 50 + dy * cosine - dx * sine);
}
double RulerIsCutOut(double x, double y)       // by a cutter of up to 6 mm
{
    const double beside = std::max(std::abs(x - 50) - 40, std::abs(y - 50) - 20);
    return beside < 0 ? RulerIsReadable(x, y) : beside > 6 ? 0 : Any;
}
double NameIsEngraved(double x, double y)      // and its plate of 85 x 40 mm cut out
{
    const double dx = std::abs(x - 52.5) - 42.5, dy = std::abs(y - 50) - 20, beside = std::max(dx, dy);
    if (beside < 0) return std::abs(beside + 3) < 0.5 ? Any : Winding(Letters(), x, y) != 0 ? 0.25 : 0;           // there may be a border
    return beside > 2 * EndMill.FrS ? 0 : beside < 2.5 && std::min(dx, dy) < 0 ? +EndMill.FEt : Any;
}
double LettersAreLines(double x, double y)     // on the plate of a name
{
    const double away = DistanceTo(Letters(), x, y);
    return away < 0.05 ? 0.3 : away < 0.4 || std::abs(x - 52.5) > 42 || std::abs(y - 50) > 19 ? Any : 0;
}
double NameInBorder(double x, double y)
{
    const double away = std::hypot(x - 17, y - 50);
    return away < 1.5 ? +EndMill.FEt : away < 2.5 ? Any : NameIsEngraved(x, y);
}
TWanted WithEngravedBorder(const TWanted& name)
{
    return [=](double x, double y) {
        const double away = DistanceTo(Rectangle(13, 33, 92, 67), x, y);
        return away < 0.05 ? 0.3 : away < 0.5 ? Any : name(x, y);
    };
}
const TVectorArray DoubleBorder = Rectangle(11, 31, 94, 69) + Rectangle(13, 33, 92, 67), BorderAndBox = Rectangle(11, 31, 94, 69) + Rectangle(13, 37, 50, 63);
const TVectorArray ThirdLine = Rectangle(14, 35, 90, 65);
std::function<void()> DrawNamePlateWith(const TVectorArray& lines)
{
    return [=] { DrawNamePlate(), WriteVectorFile(LayerFileName(0), ReadVectorFile(LayerFileName(0)) + lines), CountAllLayers(); };
}
TWanted NameWithin(const TVectorArray& lines)
{
    return [=](double x, double y) { return DistanceTo(lines, x, y) < 1.2 ? Any : NameIsEngraved(x, y); };
}
double GroundOfNameStays(double x, double y) { return std::abs(x - 52.5) < 36 && std::abs(y - 64) < 1.5 ? 0 : Any; }
double DigitInRing(double x, double y)         // of 32 mm, on a disc of 40 mm
{
    const double away = std::hypot(x - 50, y - 50);
    return away > 40 || std::abs(away - 32) < 0.5 ? Any : Winding(Letters(), x, y) != 0 ? 0.25 : 0;
}
TWanted NameAnd(const TVectorArray& shape)
{
    return [=](double x, double y) { return DistanceTo(shape, x, y) < 0.5 ? Any : Winding(shape, x, y) != 0 ? 0.25 : NameIsEngraved(x, y); };
}
TWanted SquareWithEngraved(const TVectorArray& areas, double depth = 0.25)
{
    return [=](double x, double y) {
        return DistanceTo(areas, x, y) < 0.5 ? Any : Winding(areas, x, y) % 2 != 0 ? depth : SquareStays(EndMill.FEt)(x, y);
    };
}
double DialAndBore(double x, double y)         // of 5 mm radius; its middle may fall out whole
{
    const double away = std::hypot(x - 50, y - 50);
    return away < 2 ? Any : away < 4.8 ? +EndMill.FEt : away < 5.2 ? Any : SquareWithEngraved(Dial)(x, y);
}
TWanted SquareWithDado(double width)         // from edge to edge; beside them it runs out
{
    return [=](double x, double y) {
        const double away = std::abs(x - 50) - width / 2;
        const bool isAtEnd = away < 2 && std::abs(y - 50) > 29;
        return isAtEnd || std::abs(away) < 0.5 ? Any : away < 0 ? HalfOfPart : SquareStays(EndMill.FEt)(x, y);
    };
}
TWanted SquareWithLines(const TVectorArray& lines)
{
    return [=](double x, double y) { return DistanceTo(lines, x, y) < 0.5 ? Any : SquareStays(EndMill.FEt)(x, y); };
}
std::function<void()> DrawAboveSmallName(const TVectorArray& picture)
{
    return [=] {
        Write("Rocky", "LatoB.HZE", 50, 8), StoreToolRecord(1, FlatEngraver);
        WriteVectorFile(LayerFileName(0), Rectangle(10, 20, 90, 85) + picture), CountAllLayers();
    };
}
TWanted EngravedAboveSmallName(const TVectorArray& picture)
{
    return [=](double x, double y) {
        const bool isElsewhere = y < 52 || y > 84 || std::abs(x - 50) > 39;
        return isElsewhere || DistanceTo(picture, x, y) < 0.5 ? Any : Winding(picture, x, y) % 2 != 0 ? 0.25 : 0;
    };
}
TWanted SquareWithEngravedLines(const TVectorArray& lines)
{
    return [=](double x, double y) { return DistanceTo(lines, x, y) < 0.05 ? +FlatEngraver.FEt : SquareWithLines(lines)(x, y); };
}
double RingAndDisc(double x, double y)         // of 30, 20 and 10 mm radius
{
    const double away = std::hypot(x - 50, y - 50);
    return away > 30 ? Any : away > 20 || away < 10 ? 0 : away > 17.5 || away < 12.5 ? +EndMill.FEt : Any;
}
double HouseInCoaster(double x, double y)
{
    const double beside = std::hypot(x - 50, y - 50) - 30;
    if (beside < 0) return DistanceTo(House(), x, y) < 0.5 ? Any : Winding(House(), x, y) % 2 != 0 ? 0.25 : 0;
    return beside > 2 * EndMill.FrS ? 0 : beside < 2.5 ? +EndMill.FEt : Any;
}
double RingStays(double x, double y)           // from 15 to 30 mm
{
    const double away = std::hypot(x - 50, y - 50);
    return std::min(std::abs(away - 15), std::abs(away - 30)) < 0.3 || away > 32.5 || away < 13 ? Any : away > 15 && away < 30 ? 0 : +EndMill.FEt;
}
double NameIsLeft(double x, double y)          // to be engraved
{
    const double wanted = NameIsEngraved(x, y);
    return wanted == 0.25 ? 0 : wanted;
}
double NameIsHatched(double x, double y)       // with gaps between the lines
{
    const double wanted = NameIsEngraved(x, y);
    return wanted == 0.25 ? Any : wanted;
}
double NameAndHole(double x, double y)         // of 5 mm radius; its middle may fall out whole
{
    const double away = std::hypot(x - 70, y - 50);
    return away < 2 ? Any : away < 5 ? +EndMill.FEt : away < 5.3 ? Any : NameIsEngraved(x, y);
}
double DiscWithGroove(double x, double y)      // of 30 mm radius
{
    const double away = std::hypot(x - 50, y - 50);
    return std::abs(away - 20) < EndMill.FrS ? Any : away < 30 ? 0 : away < 32.5 ? +EndMill.FEt : Any;
}
double WheelStays(double x, double y)          // of 40 mm radius, its opening of 30 mm with a hub of 8 mm and two spokes
{
    const double away = std::hypot(x - 50, y - 50), fromRim = std::abs(away - 35) - 5;
    if (std::min({fromRim, away - 8, std::max(std::abs(x - 50) - 2, away - 35)}) < -0.1) return 0;
    return fromRim > 0.2 && fromRim < 2.5 && std::abs(y - 50) < 20 ? +EndMill.FEt : Any;
}
double SquareWithGroove(double x, double y)    // round, of 15 mm radius
{
    const double away = std::abs(std::hypot(x - 50, y - 50) - 15);
    return away < 1.4 ? +BlindMill.FEt : away < 1.6 ? Any : SquareStays(3)(x, y);
}
double SquareWithRing(double x, double y)      // from 10 to 20 mm
{
    const double away = std::abs(std::hypot(x - 50, y - 50) - 15);
    return away < 4.8 ? +FlatMill.FEt : away < 5.2 ? Any : SquareStays(3)(x, y);
}
double SquareInHalves(double x, double y)      // by a groove from edge to edge
{
    const double away = std::abs(y - 50);
    return BesideSquare(x, y) > 0 || away > 1.6 ? SquareStays(3)(x, y) : away < 1.4 ? +BlindMill.FEt : Any;
}
double RingsAreLinked(double x, double y)      // 7 mm wide
{
    const double one = std::hypot(x - 35, y - 50), other = std::hypot(x - 65, y - 50);
    const double beside = std::min(std::abs(one - 21.5), std::abs(other - 21.5)) - 3.5;
    return beside < -0.1 ? 0 : std::min(one, other) < 18 && beside > 0.3 && beside < 2 && std::abs(y - 50) < 5 ? +EndMill.FEt : Any;
}
double SquareWithTray(double x, double y)      // of 20 mm
{
    const double beside = std::max(std::abs(x - 50), std::abs(y - 50)) - 10;
    return beside < -2 ? 1 : beside < 0.1 ? Any : SquareStays(3)(x, y);
}
double OnlyText(double x, double y) { return DistanceTo(Letters(), x, y) < 0.5 ? Any : 0; }
double OnPlate(double x, double y) { return std::min({x, y, 100 - x, 100 - y}) < -1 ? 0 : Any; }
double PlateIsLevel(double x, double y) { return std::min({x, y, 100 - x, 100 - y}) < 2 ? Any : +ThinMill.FEt; }
double SquareOfLevelledPlate(double x, double y)
{
    const double beside = BesideSquare(x, y);
    return beside < 0 ? +FlatMill.FEt : beside > 0.1 && beside < 2.5 && std::abs(y - 50) < 28 ? +EndMill.FEt : Any;
}
double PlateIsLevelAt2(double x, double y) { return PlateIsLevel(x, y) > 0 ? 2 : PlateIsLevel(x, y); }
double SquareHasRoundEdge(double x, double y)  // of 1 mm, by a ball of 3 mm whose last pass goes 2 mm deep
{
    constexpr double lastPass = 2.46;
    const double beside = BesideSquare(x, y);
    return beside < -1 ? 0 : std::abs(beside - lastPass) < 0.5 && std::abs(y - 50) < 25 ? 2 : Any;
}
double OnlyPicture(double x, double y) { return std::max(std::abs(x - 15.9), std::abs(y - 13.2)) < 8.9 ? Any : 0; }
double ScrewHoleIsThere(double x, double y)    // of 5 mm
{
    const double away = std::hypot(x - 50, y - 50);
    return away < 2.2 ? 2 : away < 2.6 ? Any : 0;
}
double HoleIsThere(double x, double y) { return std::hypot(x - 50, y - 50) < 4 ? +EndMill.FEt : 0; }
double HoleOfCutter(double x, double y) { return std::hypot(x - 50, y - 50) < EndMill.FrS ? +EndMill.FEt : 0; }
double NothingBesideHole(double x, double y) { return std::hypot(x - 50, y - 50) > 4.1 ? 0 : Any; }
double SquareWithHole(double x, double y) { return std::hypot(x - 50, y - 50) < 4 ? +EndMill.FEt : SquareStays(EndMill.FEt)(x, y); }
double SquareWithDrilledHole(double x, double y)           // of 2 mm
{
    const double away = std::hypot(x - 50, y - 50);
    return away < 0.8 ? +EndMill.FEt : away < 1.2 ? Any : SquareStays(EndMill.FEt)(x, y);
}
double DeepSquareWithHole(double x, double y) { return std::hypot(x - 50, y - 50) < 4 ? 8 : SquareStays(8)(x, y); }
TVectorArray ScrewHoleWithHead()
{
    const auto circle = [](double radius) { return Moved(AroundCentre(48, [=](double) { return radius; }), 0, 35, 65); };
    return circle(2.25) + circle(4.5);
}
double HeadStays(double x, double y) { return std::hypot(x - 35, y - 65) < 2.3 ? +EndMill.FEt : SquareWithHole(x, y); }
double DeeperSquareWithPocket(double x, double y) { return std::hypot(x - 50, y - 50) < 4 ? HalfOfPart : SquareStays(EndMill.FEt + 0.6)(x, y); }
double SquareWithPocketAt1(double x, double y) { return std::hypot(x - 50, y - 50) < 4 ? 1 : SquareStays(EndMill.FEt)(x, y); }
double SquareWithPocketAt2(double x, double y) { return std::hypot(x - 50, y - 50) < 4 ? 2 : SquareStays(EndMill.FEt)(x, y); }
double SquareWithScrewHole(double x, double y) // of 5 mm
{
    const double away = std::hypot(x - 50, y - 50);
    return away < 2.2 ? 2 : away < 2.6 || std::abs(BesideSquare(x, y)) < 0.1 ? Any : SquareStays(2)(x, y);
}
double SquareWithSlot(double x, double y)      // 4 mm wide, from its upper edge
{
    const double beside = std::max(std::abs(x - 50) - 2, 60 - y);
    return y > 80.5 || beside > 0.5 ? (std::abs(BesideSquare(x, y)) < 0.1 ? Any : SquareStays(2)(x, y)) : y < 79 && beside < -0.6 ? 2 : Any;
}
TVectorArray Circle(double x, double y, double radius) { return Moved(AroundCentre(48, [=](double) { return radius; }), 0, x, y); }
const TVectorArray WindowWithCorners = Rectangle(65, 42, 85, 58) + Circle(66, 43, 1.75) + Circle(84, 43, 1.75) + Circle(84, 57, 1.75) + Circle(66, 57, 1.75);
const TVectorArray TriangularWindow = [] {
    TVectorArray records;
    AddContour(records, {{30, 30}, {70, 30}, {30, 65}});
    return records;
}();
TWanted AlongWindow(const TVectorArray& window, const TWanted& part)        // by its lower edge: the rest falls out, or stays in its corners
{
    const auto box = VectorArrayExtents(window);
    return [=](double x, double y) {
        if (Winding(window, x, y) == 0) return DistanceTo(window, x, y) < 0.5 ? Any : part(x, y);
        return std::abs(x - (box.min.x + box.max.x) / 2) < 5 && y > box.min.y + 0.5 && y < box.min.y + 2.5 ? +EndMill.FEt : Any;
    };
}
const TVectorArray Tag = Rectangle(30, 30, 80, 70) + Circle(30, 50, 9), HoleOfTag = Circle(30, 50, 4), SlotOfTag = Rectangle(25, 46, 35, 54),
                   Comb = Rectangle(20, 20, 80, 80), SlotsOfComb = Rectangle(30, 50, 35, 80) + Rectangle(50, 50, 55, 80);
const TVectorArray One{{KindContour, 35, 55}, {KindPoint, 40, 60}, {KindPoint, 40, 40}}, Seven{{KindContour, 52, 60}, {KindPoint, 62, 60}, {KindPoint, 55, 40}};
const TVectorArray Zero = Moved(AroundCentre(48, [](double angle) { return 1 / std::hypot(std::cos(angle) / 1.05, std::sin(angle) / 1.75); }), 0, 30, 30);
TVectorArray CornersOf(double radius) { return Circle(20, 20, radius) + Circle(80, 20, radius) + Circle(80, 80, radius) + Circle(20, 80, radius); }
constexpr TToolRecord Laser{.FrText = "Laser", .FEt = 3, .Off = 3, .FrS = 0.1f, .SnR = 0.1f, .VXY = 10, .EVZ = 10, .Spd = 1000, .WSt = 1};
const TVectorArray BoxWalls = Rectangle(5, 10, 35, 30) + Rectangle(41, 10, 71, 30) + Rectangle(77, 10, 97, 30);
TVectorArray CableSlots(float top) { return Rectangle(30, 74, 35, top) + Rectangle(45, 74, 50, top) + Rectangle(60, 74, 65, top); }
const TVectorArray Bores = Circle(8) + Around(6, Circle(20, 0, 2.5)), Corners = CornersOf(3);
const TVectorArray SmallTriangle{{KindContour, 30, 48}, {KindPoint, 46, 48}, {KindPoint, 38, 64}, {KindPoint, 30, 48}};
const TVectorArray Icon = Moved(AroundCentre(3, [](double) { return 4; }), M_PI / 2, 35, 49), Icons = Icon + Moved(Icon, 0, 30, 0) + Circle(50, 50, 3);
const TVectorArray Mouth{{KindContour, 30, 48}, {KindPoint, 32, 42}, {KindPoint, 50, 32}, {KindPoint, 68, 42}, {KindPoint, 70, 48}, {KindPoint, 50, 40},
                         {KindPoint, 30, 48}};
const TVectorArray CarBody = [] {
    TVectorArray records;
    AddContour(records, {{26, 30}, {74, 30}, {74, 38}, {64, 39}, {58, 46}, {42, 46}, {34, 39}, {26, 38}});
    return records;
}();
const TVectorArray Wheels = Circle(37, 30, 4) + Circle(62, 30, 4), Hubs = Circle(37, 30, 2) + Circle(62, 30, 2), NameOfCar = Moved(Ells, 0, 0, 18);
const TVectorArray Socket = Circle(50, 67, 10) + Circle(46, 67, 1.5) + Circle(54, 67, 1.5),
                   Camera = Rectangle(35, 58, 65, 77) + Circle(50, 67, 7) + Circle(50, 67, 4) + Circle(60, 73, 1.5),
                   Lights = Rectangle(23, 30, 37, 65) + Circle(30, 36, 4) + Circle(30, 47, 4) + Circle(30, 58, 4);
TVectorArray Outline(std::initializer_list<std::pair<double, double>> corners)
{
    TVectorArray records;
    AddContour(records, corners);
    return records;
}
const TVectorArray EightCorneredZero = Outline({{32, 55}, {38, 55}, {41, 58}, {41, 72}, {38, 75}, {32, 75}, {29, 72}, {29, 58}});
const TVectorArray Face = Circle(44, 66, 2.5) + Circle(56, 66, 2.5) + Outline({{40, 58}, {43, 52}, {50, 49}, {57, 52}, {60, 58}, {50, 53}}),
                   MoonAndTower = Circle(40, 66, 5) + Outline({{47, 45}, {62, 45}, {62, 72}, {58, 72}, {58, 68}, {51, 68}, {51, 72}, {47, 72}}),
                   Grapes = Circle(43, 66, 3) + Circle(50, 66, 3) + Circle(57, 66, 3) + Circle(46.5, 60, 3) + Circle(53.5, 60, 3) + Circle(50, 54, 3),
                   WashingMachine = Rectangle(38, 44, 62, 72) + Circle(50, 55, 8) + Circle(57, 68, 1.7),
                   Boat = Outline({{30, 41}, {70, 41}, {65, 30}, {35, 30}}) + Outline({{35, 45}, {48, 45}, {48, 70}}) + Outline({{52, 45}, {64, 45}, {52, 64}}),
                   Switches = Circle(32, 35, 5) + Circle(50, 35, 5) + Circle(68, 35, 5), LowName = Moved(Ells, 0, 0, -16);
const TVectorArray Smiley = Circle(38, 60, 5) + Circle(62, 60, 5) + Mouth;
const TVectorArray Toes = Circle(38, 68, 3.5f) + Circle(46, 74, 3.5f) + Circle(54, 74, 3.5f) + Circle(62, 68, 3.5f) + Circle(50, 61, 6.5f);
const TVectorArray ShirtButton = Circle(50, 50, 14) + Circle(50, 50, 11) + Circle(47, 47, 1.6f) + Circle(53, 47, 1.6f) + Circle(47, 53, 1.6f) +
                                 Circle(53, 53, 1.6f);
const TVectorArray PawOfCircles = Circle(50, 42, 13) + Circle(30, 56, 5) + Circle(43, 66, 5) + Circle(57, 66, 5) + Circle(70, 56, 5);
const TVectorArray RelievedWindow = Rectangle(30, 30, 70, 60) + Circle(30, 30, 2) + Circle(70, 30, 2) + Circle(70, 60, 2) + Circle(30, 60, 2);
TWanted StaysWithout(const TVectorArray& shapes, const TVectorArray& removed)             // from all of them
{
    return [=](double x, double y) {
        const bool isRemoved = Winding(removed, x, y) != 0;
        return Winding(shapes, x, y) > 0 && !isRemoved ? 0 : DistanceTo(isRemoved ? removed : shapes, x, y) < 1.2 ? +EndMill.FEt : Any;
    };
}
const TVectorArray OfNuts = [] {
    TVectorArray records;
    for (const float x : {35.f, 65.f}) AddContour(records, {{x + 6, 35}, {x + 3, 40.2f}, {x - 3, 40.2f}, {x - 6, 35}, {x - 3, 29.8f}, {x + 3, 29.8f}});
    return records;
}();
const TVectorArray OfPushButtons = [] {
    TVectorArray records;
    for (const float x : {32.f, 68.f})
        AddContour(records, {{x - 8, 52}, {x + 8, 52}, {x + 8, 68}, {x + 3, 68}, {x + 3, 71}, {x - 3, 71}, {x - 3, 68}, {x - 8, 68}});
    return records;
}();
const TVectorArray Keyway = Rectangle(48.5, 55, 51.5, 62.8), RoundPair = Circle(30, 50, 15) + Circle(63, 50, 15),
                   DiscWithHandle = Circle(35, 50, 15) + Rectangle(50, 47, 80, 53);
double BoreWithKeyway(double x, double y)      // of 10 mm radius
{
    const double away = std::hypot(x - 50, y - 50), fromWalls = std::min(1.5 - std::abs(x - 50), 62.8 - y);
    if (away > 29.8) return away < 30.2 || away > 32 ? Any : +EndMill.FEt;
    if (away < 8) return Any;
    return y > 55 && std::abs(x - 50) < 1.6 ? (std::abs(x - 50) < 0.5 && fromWalls > 0.05 ? +EndMill.FEt : fromWalls < -0.05 ? 0 : Any) :
           std::abs(away - 10) < 0.2 ? Any : away < 10 ? +EndMill.FEt : 0;
}
TWanted SquareWithHoleAndSlot(double depth)    // through the same plate
{
    return [=](double x, double y) {
        const double hole = std::hypot(x - 30, y - 30) - 2.5, slot = std::max(std::abs(x - 55) - 15, std::abs(y - 55) - 1.5);
        return std::min(hole, slot) < -0.6 ? depth : std::min({hole, slot, std::abs(BesideSquare(x, y))}) < 0.2 ? Any : SquareStays(depth)(x, y);
    };
}
double SquareWithSunkHole(double x, double y)  // of 5 mm, and 10 mm above
{
    const double away = std::hypot(x - 50, y - 50);
    return away < 2.2 ? +EndMill.FEt : away < 5.2 ? (away > 4.5 && away < 4.8 ? 0.5 : Any) : SquareStays(EndMill.FEt)(x, y);
}
template <double Radius>
double SquareWithSunkScrew(double x, double y) // and a head of 8 mm
{
    const double away = std::hypot(x - 50, y - 50);
    return away < Radius - 0.2 ? +EndMill.FEt : away < Radius + 0.2 ? Any : away < 4.2 ? std::max(4 - away, 0.0) : SquareStays(EndMill.FEt)(x, y);
}
double SquareWithTwoHoles(double x, double y)
{
    const double away = std::min(std::hypot(x - 50, y - 50), std::hypot(x - 35, y - 35));
    return std::abs(away - 4) < 0.3 ? Any : away > 4 ? SquareStays(3)(x, y) : away > 1.5 ? 3 : Any;
}
double DiscWithSunkScrew(double x, double y)
{
    const double away = std::hypot(x - 50, y - 50);
    return away < 10 ? SquareWithSunkScrew<2.0>(x, y) : std::abs(away - 21.5) < 1.2 ? +EndMill.FEt : std::abs(away - 21.5) < 1.8 ? Any : 0;
}
double SquareWithSunkScrewHole(double x, double y)         // of 4.5 mm, by common tools
{
    const double away = std::hypot(x - 50, y - 50);
    return away < 2 ? 2 : away < 5 || std::abs(BesideSquare(x, y)) < 0.1 ? Any : SquareStays(2)(x, y);
}
double SquareWithOpening(double x, double y) { return std::hypot(x - 50, y - 50) < 2.9 ? +EndMill.FEt : SquareStays(EndMill.FEt)(x, y); }
double RoundOpening(double x, double y) { return BesideSquare(x, y) < 0 ? SquareWithOpening(x, y) : 0; }
double ThreadInItsHole(double x, double y)     // whose core hole comes first, and the outline last
{
    static const TPlate hole(ReadWholeFile(Programs().front())), outline(ReadWholeFile(Programs().back()));
    constexpr double wrongOrder = 99;
    if (hole.at(50, 50) != EndMill.FEt || hole.at(18.5, 50) > 0 || outline.at(50, 50) > 0) return wrongOrder;
    return std::abs(std::hypot(x - 50, y - 50) - 1.8) < 0.6 ? Any : std::hypot(x - 50, y - 50) < 1.8 ? +EndMill.FEt : SquareStays(EndMill.FEt)(x, y);
}
double ThreadInCoreHole(double x, double y)    // of 3.3 mm: something is left for the thread
{
    static const TPlate hole(ReadWholeFile(Programs().front()));
    return hole.at(51.85, 50) > 0 ? 99 : ThreadInItsHole(x, y);
}
double SquareBesideLine(double x, double y) { return std::abs(x - 90) < 1.2 && std::abs(y - 50) < 29 ? 8 : x > 85 ? Any : SquareStays(8)(x, y); }
double SquareWithStep(double x, double y)      // of 6 mm radius around its opening, whose depth nobody has entered
{
    const double away = std::hypot(x - 50, y - 50);
    return away > 2.9 && away < 6.2 ? Any : SquareWithOpening(x, y);
}
double SquareWithNarrowHole(double x, double y) { return std::hypot(x - 50, y - 50) < 1 ? +EndMill.FEt : SquareStays(EndMill.FEt)(x, y); }
double SquareWithFittingOpenings(double x, double y)
{
    const double hole = std::hypot(x - 50, y - 50) - EndMill.FrS, groove = std::max(std::abs(x - 55) - 15, std::abs(y - 31.5) - 1.5);
    return std::max(std::abs(x - 55) - 13, std::abs(y - 31.5) - 1) < 0 || hole < -0.5 ? +EndMill.FEt :
           std::min(hole, groove) < 0.1 ? Any : SquareStays(EndMill.FEt)(x, y);
}
TVectorArray Gear(double module)               // with the usual wedges between its teeth
{
    constexpr int teeth = 20;
    constexpr struct { double radius, place; } tooth[] = {{8.75, -0.38}, {11, -0.14}, {11, 0.14}, {8.75, 0.38}};
    std::vector<std::pair<double, double>> outline;
    for (int i = 0; i < teeth; i++)
        for (const auto& [radius, place] : tooth) {
            const double angle = 2 * M_PI * (i + place) / teeth;
            outline.emplace_back(50 + module * radius * std::cos(angle), 50 + module * radius * std::sin(angle));
        }
    TVectorArray gear;
    AddContour(gear, outline);
    return gear;
}
double GearHasTeeth(double x, double y)        // module 2.5. Corners of their ground may stay
{
    const auto gear = Gear(2.5);
    const double away = DistanceTo(gear, x, y);
    return away < 0.6 ? Any : Winding(gear, x, y) != 0 ? 0 : away < 2 ? 2 : Any;
}
TVectorArray Triangle() { return Moved(AroundCentre(3, [](double) { return 10; }), 0, 50, 50); }
double DiscWithTriangle(double x, double y)        // of 30 mm radius
{
    const double away = std::hypot(x - 50, y - 50);
    return away < 30 ? (DistanceTo(Triangle(), x, y) < 1 ? Any : Winding(Triangle(), x, y) != 0 ? +EndMill.FEt : 0) : Any;
}
void DrawChamferedSquare(const TVectorArray& opening) // by a customer
{
    Draw(Rectangle(20, 20, 80, 80) + Rectangle(21, 21, 79, 79) + opening);
    StoreToolRecord(1, FlatEngraver);
}
TWanted ChamferedSquareStays(const TVectorArray& opening)
{
    return [=](double x, double y) { return std::abs(BesideSquare(x, y) + 1) < 1 ? Any : StaysWithout(Rectangle(20, 20, 80, 80), opening)(x, y); };
}
double SquareWithLineThrough(double x, double y)            // from 40, 50 to 60, 50 mm
{
    const double beside = std::hypot(x - std::clamp(x, 40.0, 60.0), y - 50) - EndMill.FrS;
    return std::abs(beside) < 0.3 ? Any : beside < 0 ? +EndMill.FEt : SquareStays(EndMill.FEt)(x, y);
}
double SquareInSheet(double x, double y) { return BesideSquare(x, y) > 4 ? 0 : SquareStays(EndMill.FEt)(x, y); }
TVectorArray Pentagon() { return Moved(AroundCentre(5, [](double) { return 50; }), 0, 50, 50); }       // its corner lies on the plate's edge
double PentagonStays(double x, double y)
{
    const double away = DistanceTo(Pentagon(), x, y);
    return away < 0.3 ? Any : Winding(Pentagon(), x, y) != 0 ? 0 : away < 2.5 ? +EndMill.FEt : Any;
}
double SquareWithAngle(double x, double y) { return std::max(std::abs(x - 50), std::abs(y - 50)) < 11 ? Any : SquareStays(EndMill.FEt)(x, y); }
double SquareWithWindow(double x, double y)    // the piece in it may fall out
{
    const double inside = 15 - std::max(std::abs(x - 50), std::abs(y - 50));
    return inside > 2 ? Any : inside > 0 ? +EndMill.FEt : SquareStays(EndMill.FEt)(x, y);
}
const TVectorArray PointsInSquare{{KindContour, 30, 30}, {KindPoint, 30, 30}, {KindContour, 70, 60}, {KindPoint, 70, 60}};
double HolesAtPoints(double x, double y)
{
    const double away = std::min(std::hypot(x - 30, y - 30), std::hypot(x - 70, y - 60));
    return away < 1.3 ? 2 : away < 1.7 ? Any : 0;
}
double SquareWithHolesAtPoints(double x, double y)         // of 3.2 mm, by a common cutter
{
    const double away = std::min(std::hypot(x - 30, y - 30), std::hypot(x - 70, y - 60));
    return away < 1.5 ? 2 : away < 1.7 || std::abs(BesideSquare(x, y)) < 0.1 ? Any : SquareStays(2)(x, y);
}
void DrawSquareAndPointsApart()                // whose user has a drill, and an engraver in the first row
{
    auto engraver = FlatEngraver;
    engraver.WSt = 3;
    Draw(Rectangle(20, 20, 80, 80), engraver);
    WriteVectorFile(LayerFileName(1), PointsInSquare);
    CountAllLayers();
    StoreToolRecord(1, Drill), StoreToolRecord(2, EndMill);
}
double SquareWithDrilledHoles(double x, double y)
{
    const double away = std::min(std::hypot(x - 30, y - 30), std::hypot(x - 70, y - 60));
    return away < 0.1 ? +Drill.FEt : away < 1.3 ? Any : SquareStays(EndMill.FEt)(x, y);
}
void DrawDiscsForTabs()
{
    auto settings = GetParam(GeneralBlock);
    settings.TabMode = TabsEverywhere;
    PutParam(GeneralBlock, settings);
    Draw(Circle(20, 20, 10) + Circle(44, 20, 10) + Circle(20, 44, 10) + Circle(44, 44, 10));
}
void DrawSquareForPlainDrill()
{
    DrawSquare();
    WriteVectorFile(LayerFileName(1), PointsInSquare);
    StoreToolRecord(1, {.FrText = "HSS 4", .FEt = 4, .Off = 3, .FrS = 2, .SnR = 2, .VXY = 0.8f, .EVZ = 0.3f, .Spd = 3000, .WSt = 2});
    CountAllLayers();
}
double SquareWithPlainHoles(double x, double y)
{
    const double away = std::min(std::hypot(x - 30, y - 30), std::hypot(x - 70, y - 60));
    return away < 1.7 ? 4 : away < 2.3 ? Any : SquareStays(EndMill.FEt)(x, y);
}
double SquareWithFlatPocket(double x, double y) { return std::hypot(x - 50, y - 50) < 9.8 ? 1 : SquareStays(EndMill.FEt)(x, y); }
double TwoSmallSquaresStay(double x, double y) // of 20 mm, at 10, 10 and 70, 70 mm
{
    return std::min(std::max(std::abs(x - 20), std::abs(y - 20)), std::max(std::abs(x - 80), std::abs(y - 80))) < 10 ? 0 : Any;
}
double TwoSquaresStay(double x, double y)      // of 30 mm, at 10, 10 and 60, 10 mm
{
    const double beside = std::max(std::abs(std::abs(x - 50) - 25), std::abs(y - 25)) - 15;
    return beside < 0 || beside > 2 * EndMill.FrS ? 0 : beside < 2.5 ? +EndMill.FEt : Any;
}
double SquareWithJoint(double x, double y)     // up to 40 mm, also in its corners
{
    return BesideSquare(x, y) > 0 ? SquareStays(3)(x, y) : y < 40 ? +FlatMill.FEt : 0;
}
double TwoOnTabs(double x, double y)           // of 30 x 25 mm, at 35, 20 and 35, 60 mm
{
    const double up = y > 52 ? y - 40 : y, beside = std::max(std::abs(x - 50) - 15, std::abs(up - 32.5) - 12.5);
    const bool isNearTab = std::abs(x - 53.5) < 6 && up < 20;
    return beside < 0 ? 0 : beside > 2 ? Any : !isNearTab ? +EndMill.FEt : std::abs(x - 53.5) < 1 ? EndMill.FEt - 1 : Any;
}
double CopiesStay(double x, double y)          // of 10 mm, at 10, 10 mm and three cutters on
{
    const double beside = std::max(std::min(std::abs(x - 15), std::abs(x - 25 - 6 * EndMill.FrS)), std::abs(y - 15)) - 5;
    return beside < 0 ? 0 : beside < 2 ? +EndMill.FEt : Any;
}
double SunkHoleAndCopy(double x, double y)     // with 4 mm below, in 30 mm, and three cutters on
{
    const double away = std::hypot((x > 39.5 ? x - 39 : x) - 20, y - 20);
    return away < 1.5 ? +EndMill.FEt : away > 4.5 && away < 14 ? 0 : Any;
}
double PathWasCopied(double x, double y)       // three cutters beside the first one, which has a hole by now
{
    const double beside = std::max(std::abs((x > 26 ? x - 22 : x) - 15), std::abs(y - 15)) - 5;
    return std::hypot(x - 15, y - 15) < 2.5 ? Any : beside < 0 ? 0 : beside < 2 ? +EndMill.FEt : Any;
}
double PartedInMiddle(double x, double y) { return std::abs(x - 50) < 1 && std::abs(y - 50) < 25 ? +EndMill.FEt : Any; }
double CornersAreHoles(double x, double y)     // of 3.2 mm
{
    const double away = std::hypot(std::abs(x - 50) - 30, std::abs(y - 50) - 30);
    return away < 1 ? +EndMill.FEt : away > 2 ? 0 : Any;
}
double SquareInFrame(double x, double y)       // which is open on the left, and as far away as the cutter is thick
{
    const double beside = std::max(std::abs(x - 50), std::abs(y - 50)) - 30;
    return x < 20 ? Any : beside < 0 || beside > 5 ? 0 : beside < 4 ? +EndMill.FEt : Any;
}
double PocketAndSquare(double x, double y)     // where TwoSquaresStay
{
    const double beside = std::max(std::abs(x - 25), std::abs(y - 25)) - 15;
    return x > 50 ? TwoSquaresStay(x, y) : beside > 0 ? 0 : beside > -1 ? +EndMill.FEt : Any;
}
double DistributedPartStays(double x, double y)             // wherever it lies now
{
    static const auto [low, high] = [] {
        const auto layer = ReadVectorFile(LayerFileName(16));
        const auto part = StretchesWithoutTool(layer).at(0);
        return VectorArrayExtents({layer.begin() + part.first, layer.begin() + part.last});
    }();
    const double beside = std::max({low.x - x, x - high.x, low.y - y, y - high.y});
    return beside < 0 || beside > 2 * EndMill.FrS ? 0 : beside < 2 ? +EndMill.FEt : Any;
}
double NameTagsAreEngraved(double x, double y)             // wherever they lie now
{
    static const auto letters = DrawingTexts.vectors(16);
    static const auto tags = [] {
        TVectorArray drawn;
        const auto layer = ReadVectorFile(LayerFileName(16));
        for (const auto& [first, last] : StretchesWithoutTool(layer)) drawn.insert(drawn.end(), layer.begin() + first, layer.begin() + last);
        return drawn;
    }();
    const double away = DistanceTo(tags, x, y);
    if (Winding(tags, x, y) != 0) return DistanceTo(letters, x, y) < 1 ? Any : 0;
    return away > 2 * EndMill.FrS ? 0 : away < 2 ? +EndMill.FEt : Any;
}
double NameTagsStay(double x, double y)        // where they were drawn
{
    const double beside = std::max(std::abs(x - 25) - 20, std::abs(std::abs(y - 25) - 12.5) - 7.5);
    return beside > 0 ? (beside < 2 ? +EndMill.FEt : Any) : DistanceTo(Letters(), x, y) < 1 ? Any : 0;
}
double Nothing(double, double) { return 0; }
double Anywhere(double, double) { return Any; }           // that the cutter lives will do
double DrilledHole(double x, double y)         // of 2.5 mm, with a point
{
    const double away = std::hypot(x - 50, y - 50);
    return away > 1.3 ? 0 : away < 0.1 ? +Drill.FEt : Any;
}
double SmallRoundHole(double x, double y)      // of 4 mm
{
    const double away = std::hypot(x - 50, y - 50);
    return away > 2.1 ? 0 : away < 1.9 ? 2 : Any;
}
double WideHole(double x, double y)            // of 12 mm
{
    static const double bite = TPlate(ReadWholeFile(Programs().at(0))).deepestBite;
    if (bite > 0.6) return 99;                 // its core, at full depth
    const double away = std::hypot(x - 50, y - 50);
    return away > 6.1 ? 0 : away < 5.9 ? +NarrowMill.FEt : Any;
}
double SquareWithSunkHead(double x, double y)  // of 8 mm, by common tools
{
    static const double sunk = [] {
        std::string program;
        for (const auto& file : Programs()) program += ReadWholeFile(file);
        return TPlate(program).at(53.25, 50);
    }();
    if (sunk < 0.5 || sunk > 1) return 99;
    return std::hypot(x - 50, y - 50) < 4.2 || std::abs(BesideSquare(x, y)) < 0.1 ? Any : SquareStays(2)(x, y);
}
double SunkHole(double x, double y)            // from 8 mm
{
    const double away = std::hypot(x - 50, y - 50);
    return away > 4.1 ? 0 : Any;
}
double SquareWithEdge(double x, double y) { return BesideSquare(x, y) > -1.3 || DistanceTo(Letters(), x, y) < 0.5 ? Any : 0; }

const TVectorArray ScrewHoles = Circle(30, 50, 2.5) + Circle(70, 50, 2.5), PinHoles = Circle(45, 50, 1.4) + Circle(55, 50, 1.4);
const TVectorArray SlantingSlot = Moved(Slot(10, 2), M_PI / 4, 50, 50),
                   SlantingSlots = Moved(SlantingSlot, 0, -10, 0) + SlantingSlot + Moved(SlantingSlot, 0, 10, 0);
const TVectorArray Pendants = Circle(25, 45, 10) + Circle(25, 52, 1.5) + Circle(48, 45, 10) + Circle(48, 52, 1.5);
const TVectorArray MotorMount = Circle(6) + Around(4, Moved(Slot(4.5, 2.5), 0, 20, 0), M_PI / 4);
std::function<void()> DrawHolesApart(const TVectorArray& holes)            // in the layer of a cutter that goes less deep
{
    return [=] { Draw(Rectangle(20, 20, 80, 80)), StoreToolRecord(1, FlatMill), WriteVectorFile(LayerFileName(1), holes), CountAllLayers(); };
}
double TrayWithScrewHoles(double x, double y)  // of 80 x 60 mm, its pocket of 60 x 40 mm
{
    const double outline = std::max(std::abs(x - 50) - 40, std::abs(y - 50) - 30), pocket = std::max(std::abs(x - 50) - 30, std::abs(y - 50) - 20);
    if (std::min(DistanceTo(ScrewHoles, x, y), std::abs(pocket)) < 0.5 || outline > 2.5 || std::abs(outline) < 0.3) return Any;
    return outline > 0 || Winding(ScrewHoles, x, y) != 0 ? 3 : pocket < 0 ? 1 : 0;
}
void DrawForPocket() { DrawSquareAway(), StoreToolRecord(1, FlatMill), PutParam(CutOutBlock, TCutOutParams{.Tool = 1}), ChangeToolsByMachine(); }
double SquareWithLine(double x, double y) { return std::max(std::abs(x - 50) - 10, std::abs(y - 50)) < 1.6 ? Any : SquareStays(3)(x, y); }
void DrawSquareForPocket() { DrawSquareAlone(), StoreToolRecord(1, FlatMill), ChangeToolsByMachine(); }
std::vector<TStep> AfterPocket(const std::vector<TStep>& thought)             // of 28 mm radius around an island of 20 mm
{
    std::vector<TStep> steps{MillContour, InLayer(1), {Circles, "50 50\r78 50\r50 50\r70 50\r\x1B"}, InLayer(1), MillContour, InLayer(1)};
    steps.insert(steps.end(), thought.begin(), thought.end());
    steps.push_back(Output);
    return steps;
}
TWanted SquareWithPocket(const TVectorArray& pocket, double thick = 3)
{
    return [=](double x, double y) {
        return DistanceTo(pocket, x, y) < 0.3 ? Any : Winding(pocket, x, y) % 2 != 0 ? +FlatMill.FEt : SquareStays(thick)(x, y);
    };
}

const TVectorArray Ground = Rectangle(10, 30, 90, 70);
void WriteInGround()                           // that will lie 1 mm deep
{
    Write("LI", "LatoB.HZE", 50);
    WriteVectorFile(LayerFileName(0), Ground), CountAllLayers();
    auto tool = EndMill;
    tool.FEt = 1;
    StoreToolRecord(0, tool);
}
std::vector<TStep> RaiseAndCutOut(std::vector<TStep> thought)
{
    thought.insert(thought.begin(), MillContour);
    thought.insert(thought.end(), {{LayerTool, "\r\r\r\r\r3\r"}, Element(10, 50), MillContour, Output});
    return thought;
}
double NameIsRaised(double x, double y)        // the cutter leaves some of the inner corners
{
    if (Winding(Ground, x, y) == 0) return DistanceTo(Ground, x, y) < 2.5 ? 3 : Any;
    return Winding(Letters(), x, y) != 0 ? 0 : std::min(DistanceTo(Letters(), x, y), DistanceTo(Ground, x, y)) < 1.2 ? Any : 1;
}

// A customer's drawing with everything in one layer.
const TVectorArray PlateWithBore = Rectangle(10, 20, 90, 70) + Circle(50, 45, 8);
const TVectorArray PlateWithHoles = Rectangle(10, 20, 90, 70) + Circle(25, 45, 5) + Circle(75, 45, 5);
TVectorArray Line(float x1, float y1, float x2, float y2) { return {{KindContour, x1, y1}, {KindPoint, x2, y2}}; }
TVectorArray HeadAt(float x, float length) { return {{KindContour, x + length, 11}, {KindPoint, x, 12}, {KindPoint, x + length, 13}}; }        // of an arrow
void DrawMeasured(const TVectorArray& dimension, float y)   // with its figure there
{
    auto line = DefaultTextLine();
    line.font = "G1500010.HZE", line.text = "80", line.x = 50, line.y = y, line.height = 4, line.layer = 0;
    WriteTextLine(1, line), LoadTextStoreHeader();
    Draw(PlateWithBore + dimension);
}
const TVectorArray WidthOfPlate = Line(10, 12, 90, 12) + Line(10, 19, 10, 10) + Line(90, 19, 90, 10);
const TVectorArray SlideControl = Rectangle(10, 10, 90, 90) + Moved(Slot(15, 2), M_PI / 2, 50, 50),
                   ScaleBeside = Line(60, 33, 60, 67) + Line(60, 33, 64, 33) + Line(60, 50, 64, 50) + Line(60, 67, 64, 67);
const TVectorArray PlateAndDisc = Rectangle(10, 20, 50, 70) + Circle(72, 45, 15);
const TVectorArray CentreLines = Line(5, 45, 95, 45) + Line(50, 15, 50, 75);
const TVectorArray ArrowOfLines = Line(30, 50, 70, 50) + Line(60, 55, 70, 50) + Line(60, 45, 70, 50);
const TVectorArray WordOfLines = Line(30, 40, 30, 60) + Line(30, 60, 38, 60) + Circle(52, 50, 10) + Circle(70, 45, 5);       // "FOo"
TVectorArray MarkAt(float x, float y, float size) { return Line(x - size, y, x + size, y) + Line(x, y - size, x, y + size); }
TVectorArray Dashed(const TVectorArray& line)
{
    constexpr float dash = 5, gap = 2;
    TVectorArray dashes;
    const float length = std::hypot(line[1].x - line[0].x, line[1].y - line[0].y), x = (line[1].x - line[0].x) / length, y = (line[1].y - line[0].y) / length;
    for (float at = 0; at < length; at += dash + gap) {
        const float end = std::min(at + dash, length);
        dashes = dashes + Line(line[0].x + at * x, line[0].y + at * y, line[0].x + end * x, line[0].y + end * y);
    }
    return dashes;
}
TWanted PlateStays(const TVectorArray& plate, double thick = 3)            // with its openings
{
    return [=](double x, double y) {
        const double away = DistanceTo(plate, x, y);
        return away < 0.2 ? Any : Winding(plate, x, y) % 2 != 0 ? 0 : away < 2 ? thick : Any;
    };
}

const TVectorArray BelowTitle = Rectangle(10, 5, 90, 35) + Circle(16, 11, 2) + Circle(84, 11, 2) + Circle(84, 29, 2) + Circle(16, 29, 2);
const TVectorArray CornersOfPlate = Circle(6, 6, 2) + Circle(94, 6, 2) + Circle(94, 94, 2) + Circle(6, 94, 2);
TWanted HolesAndName(double thick, const TVectorArray& holes = CornersOfPlate)
{
    return [=](double x, double y) {
        const double away = DistanceTo(holes, x, y);
        if (away < 0.2 || DistanceTo(Letters(), x, y) < 0.5 || Winding(Letters(), x, y) != 0) return Any;
        return Winding(holes, x, y) == 0 ? 0 : away < 2 ? thick : Any;
    };
}
const TVectorArray LetterL{{KindContour, 40, 40}, {KindPoint, 52, 40}, {KindPoint, 52, 44}, {KindPoint, 44, 44}, {KindPoint, 44, 60}, {KindPoint, 40, 60},
                           {KindPoint, 40, 40}};
const TVectorArray LetterT{{KindContour, 45, 40}, {KindPoint, 49, 40}, {KindPoint, 49, 56}, {KindPoint, 54, 56}, {KindPoint, 54, 60}, {KindPoint, 40, 60},
                           {KindPoint, 40, 56}, {KindPoint, 45, 56}, {KindPoint, 45, 40}};
TWanted EngravedAlone(const TVectorArray& drawn)
{
    return [=](double x, double y) { return DistanceTo(drawn, x, y) < 0.5 || Winding(drawn, x, y) != 0 ? Any : 0; };
}

const TVectorArray Heart{{KindContour, 50, 60}, {KindPoint, 65, 80}, {KindPoint, 57, 90}, {KindPoint, 50, 82}, {KindPoint, 43, 90}, {KindPoint, 35, 80},
                         {KindPoint, 50, 60}};
const TVectorArray Gable{{KindContour, 35, 62}, {KindPoint, 65, 62}, {KindPoint, 65, 80}, {KindPoint, 50, 92}, {KindPoint, 35, 80}, {KindPoint, 35, 62}};
const TVectorArray HouseWithWindow = Gable + Circle(50, 75, 4), PersonAndCup = [] {
    TVectorArray records = Circle(30, 84.5f, 4);           // head and saucer are convex, and lie close
    AddContour(records, {{25, 60}, {35, 60}, {35, 75}, {40, 75}, {40, 80}, {20, 80}, {20, 75}, {25, 75}});
    AddContour(records, {{58, 68}, {73, 68}, {73, 73}, {79, 73}, {79, 81}, {73, 81}, {73, 85}, {58, 85}});
    AddContour(records, {{56, 63}, {75, 63}, {78, 66.5f}, {53, 66.5f}});
    return records;
}();
const TVectorArray PersonInMiddle = [] {        // with its head where a hole would hang the sign up
    TVectorArray records = Circle(50, 84.5f, 4);
    AddContour(records, {{45, 60}, {55, 60}, {55, 75}, {60, 75}, {60, 79.5f}, {40, 79.5f}, {40, 75}, {45, 75}});
    return records;
}();
const TVectorArray Daisy = Circle(50, 75, 3) + Circle(57, 75, 3.2f) + Circle(53.5f, 81.1f, 3.2f) + Circle(46.5f, 81.1f, 3.2f) + Circle(43, 75, 3.2f) +
                           Circle(46.5f, 68.9f, 3.2f) + Circle(53.5f, 68.9f, 3.2f);
const TVectorArray SmallButtons = Circle(35, 40, 6) + Circle(65, 40, 6), PlayAndStop = [] {
    TVectorArray records = Rectangle(62, 50, 68, 56);
    AddContour(records, {{32, 50}, {38, 53}, {32, 56}});
    return records;
}();
const TVectorArray SpokesAndBore = [] {
    constexpr int sides = 12, keyed = 20;       // degrees
    TVectorArray records;
    const auto at = [](double degrees, double radius) {
        return std::pair{50 + radius * std::cos(degrees * M_PI / 180), 50 + radius * std::sin(degrees * M_PI / 180)};
    };
    for (int spoke = 0; spoke < 5; spoke++) {
        std::vector<std::pair<double, double>> window;
        for (int i = 0; i <= sides; i++) window.push_back(at(72 * spoke + 52.0 * i / sides, 31));
        for (int i = sides; i >= 0; i--) window.push_back(at(72 * spoke + 52.0 * i / sides, 15));
        AddContour(records, window);
    }
    std::vector<std::pair<double, double>> bore{{59.5, 52.4}, {59.5, 47.6}};
    for (int degrees = 360 - keyed; degrees >= keyed; degrees -= 5) bore.push_back(at(degrees, 7));
    AddContour(records, bore);
    return records;
}();
const TVectorArray Plug = [] {                  // with its screws
    TVectorArray records = Circle(29, 75, 1.6f) + Circle(71, 75, 1.6f);
    AddContour(records, {{36, 70}, {64, 70}, {66, 80}, {34, 80}});
    return records;
}();
const auto SignWithName = Rectangle(12, 32, 88, 96);
std::function<void()> DrawAboveName(const TVectorArray& picture)       // in the engraver's layer, with the part in the next
{
    return [=] {
        Write("Anna", "LatoB.HZE", 50, 14), Draw(picture, FlatEngraver);
        StoreToolRecord(1, EndMill), WriteVectorFile(LayerFileName(1), SignWithName), CountAllLayers();
    };
}
std::function<void()> DrawOnSign(const TVectorArray& picture, int layer)         // beside its name, without any tools
{
    return [=] {
        Write("Anna", "LatoB.HZE", 50, 14), Draw(SignWithName, {});
        WriteVectorFile(LayerFileName(layer), layer == 0 ? SignWithName + picture : picture), CountAllLayers();
    };
}
TWanted EngravedAboveName(const TVectorArray& picture, double depth = 0.25)
{
    return [=](double x, double y) -> double {
        const double away = DistanceTo(picture + Letters(), x, y);
        if (Winding(SignWithName, x, y) == 0 || away < 0.5 || Winding(Letters(), x, y) != 0) return Any;
        return Winding(picture, x, y) % 2 != 0 ? depth : 0;
    };
}
TWanted PictureAndNameAreEngraved(const TVectorArray& picture, double depth)
{
    return [=](double x, double y) {
        const double away = DistanceTo(picture + Letters(), x, y);
        return Winding(picture, x, y) != 0 ? away > 3 ? depth : Any : away > 0.5 && Winding(Letters(), x, y) == 0 ? 0 : Any;
    };
}

const auto DiscInBorder = Rectangle(5, 5, 95, 95) + Circle(50, 76, 13);
TWanted DiscAndNameAreEngraved(double depth)
{
    return [=](double x, double y) {
        const double fromMiddle = std::hypot(x - 50, y - 76);
        return fromMiddle < 12 ? depth : fromMiddle < 14 ? Any : LineAndTextAreEngraved(x, y);
    };
}
void DrawBorderOnPlate() { Write("Anna", "G1500010.HZE", 50, 14), Draw(Rectangle(5, 5, 95, 95)), StoreToolRecord(1, FlatEngraver); }

const TVectorArray AroundHoles = Circle(25, 45, 8) + Circle(75, 45, 8), Frame = Rectangle(35, 30, 65, 60), Window = Rectangle(38, 33, 62, 57);
const TVectorArray LineAroundFrame = Rectangle(31, 26, 69, 64);
std::function<void()> DrawPanel(const TVectorArray& plate, const TVectorArray& apart, const TToolRecord& tool)             // in layer 1, with this tool
{
    return [=] { Draw(plate), StoreToolRecord(1, tool), WriteVectorFile(LayerFileName(1), apart), CountAllLayers(); };
}
TWanted PlateWithLines(const TVectorArray& plate, const TVectorArray& lines)
{
    return [=, stays = PlateStays(plate)](double x, double y) { return DistanceTo(lines, x, y) < 0.5 ? Any : stays(x, y); };
}

const TVectorArray TwoPlates = Rectangle(2, 30, 24, 70) + Rectangle(29, 30, 98, 70),
                   SlotAndWindow = Moved(Slot(11, 2.15), M_PI / 2, 17, 50) + Moved(Slot(16, 15), 0, 64, 50);          // one in each

// The 0 in the first one is a text, that in the second is drawn.
const TVectorArray NumberedCircles = Circle(30, 50, 14) + Circle(70, 50, 14) + Moved(Toe(5), 0, 70, 50) + Moved(Toe(3), 0, 70, 50);
std::function<void()> DrawCalledLayers(const char* name, const TVectorArray& shapes)           // as they come from a customer's file
{
    return [=] {
        DrawSquare(), StoreToolRecord(0, {.FrText = "OUTLINE"}), NoteLayerName(0, "OUTLINE");
        StoreToolRecord(1, {.FrText = name}), NoteLayerName(1, name), WriteVectorFile(LayerFileName(1), shapes), CountAllLayers();
    };
}
TWanted ThinSquareWithin(const TVectorArray& areas, double depth)          // their middle may fall out
{
    return [=](double x, double y) {
        const double away = DistanceTo(areas, x, y);
        return away < 0.5 ? Any : Winding(areas, x, y) == 0 ? SquareStays(2)(x, y) : away < 1.2 ? depth : Any;
    };
}
const TVectorArray Corner{{KindContour, 40, 35}, {KindPoint, 60, 35}, {KindPoint, 60, 41}, {KindPoint, 46, 41},
                          {KindPoint, 46, 65},   {KindPoint, 40, 65}, {KindPoint, 40, 35}};
const TVectorArray PowerSymbol{{KindContour, 32, 52}, {KindPoint, 28, 48}, {KindPoint, 28, 42}, {KindPoint, 32, 38}, {KindPoint, 38, 38},
                               {KindPoint, 42, 42},   {KindPoint, 42, 48}, {KindPoint, 38, 52}};
const TVectorArray NarrowHoles = Circle(30, 30, 1.1) + Circle(70, 70, 1.1);
const TVectorArray TwoRecesses = Circle(35, 50, 5) + Circle(65, 50, 5), TwoBars = Rectangle(30, 35, 34, 65) + Rectangle(60, 35, 64, 65),
                   StencilledLetters = Rectangle(26, 35, 32, 65) + Corner + Circle(70, 55, 6);
const TVectorArray TwoNuts = Moved(AroundCentre(6, [](double) { return 8; }), 0, 35, 50) + Moved(AroundCentre(6, [](double) { return 8; }), 0, 65, 50);
void DrawHolesForDrill()
{
    auto through = Drill;
    through.FEt = 4;
    DrawSquare(), StoreToolRecord(1, through), WriteVectorFile(LayerFileName(1), Circle(30, 30, 1.25) + Circle(70, 70, 1.25)), CountAllLayers();
}
void DrawPartWithHolesForDrill() { Draw(Rectangle(20, 20, 80, 80) + Circle(30, 30, 1.25) + Circle(70, 70, 1.25)), StoreToolRecord(1, Drill); }
template <int Depth = 4>
double SquareWithHolesForScrews(double x, double y)
{
    const double away = std::min(std::hypot(x - 30, y - 30), std::hypot(x - 70, y - 70));
    return away < 0.2 ? Depth : away < 2 ? Any : SquareStays(EndMill.FEt)(x, y);
}
constexpr const char *Raised = "Erhaben", *Sunk = "Gravur", *Opening = "Loch", *Parts = "Teile";
const TVectorArray PanelWithDisplay = Rectangle(5, 5, 95, 45) + Rectangle(12, 15, 52, 35) + Rectangle(62, 17, 78, 33);
const TVectorArray BracketWithWindows = Outline({{10, 10}, {90, 10}, {90, 30}, {30, 30}, {30, 90}, {10, 90}}) + Rectangle(45, 16, 65, 24) +
                                        Rectangle(16, 45, 24, 65);
const TVectorArray PanelWithCross = Rectangle(10, 10, 90, 60) + Rectangle(50, 28, 66, 42) + Circle(30, 35, 5);
void DrawPanelAndTwoHoles() { Draw(Rectangle(10, 10, 70, 45)), WriteVectorFile(LayerFileName(1), Circle(20, 20, 3) + Circle(60, 20, 3)), CountAllLayers(); }
void DrawPanelAndHoleApart()
{
    Draw(Rectangle(5, 5, 45, 35));
    WriteVectorFile(LayerFileName(1), Circle(12, 12, 2.5)), CountAllLayers();
}
TWanted PanelWithHole(double left, double hole, double larger = 1)
{
    return [=](double x, double y) {
        const double outline = std::max(std::abs(x - left - 20 * larger) - 20 * larger, std::abs(y - 5 - 15 * larger) - 15 * larger);
        return outline > 2.5 || std::abs(outline) < 0.3 ? Any : outline > 0 || std::hypot(x - hole, y - 12) < 2.5 ? 3 : 0;
    };
}

struct TFirstJob {
    const char* name;
    std::function<void()> draws;
    std::vector<TStep> steps;
    TWanted wanted;
    std::vector<int> picks = {};               // menu entries, by their program texts
    std::vector<const char*> answers = {};     // to what the shapes are to be, by their first letters; then the marked ones
};

void WriteApart()                              // in layer 1
{
    auto line = DefaultTextLine();
    line.font = "LatoB.HZE", line.text = "L", line.x = 40, line.y = 40, line.height = 20, line.layer = 1;
    WriteTextLine(1, line), LoadTextStoreHeader();
}
void DrawNameApart() { Draw(Rectangle(10, 30, 90, 70), {}), WriteApart(); }          // before there are any tools
const TVectorArray PawPrint = Circle(70, 46, 5) + Circle(63, 54, 2) + Circle(67, 59, 2) + Circle(73, 59, 2) + Circle(77, 54, 2);
void DrawNameAndPaw()                          // in layer 1, in front of their plate
{
    Draw(Rectangle(10, 30, 95, 70)), ChangeToolsByMachine();
    StoreToolRecord(1, FlatEngraver), WriteVectorFile(LayerFileName(1), PawPrint), CountAllLayers();
    WriteApart();
}
const TVectorArray Compartments = Rectangle(24, 24, 48, 76) + Rectangle(52, 24, 76, 76), OpenField = Rectangle(40, 20, 65, 50);
const TVectorArray PushButtons = Circle(35, 50, 11.25) + Circle(65, 50, 11.25),
                   JacksAndLights = Circle(35, 45, 4.75) + Circle(35, 55, 1.6) + Circle(65, 45, 4.75) + Circle(65, 55, 1.6),
                   MotorHoles = Circle(50, 50, 11) + Around(4, Moved(Circle(0, 0, 1.6), 0, 22, 0), M_PI / 4);
const TVectorArray Fields = Around(6, Moved(Circle(5), 0, -36, -50)) + Circle(5);           // of a game
const TVectorArray Brackets = [] {             // from the same board
    TVectorArray bracket;
    AddContour(bracket, {{10, 10}, {42, 10}, {42, 24}, {24, 24}, {24, 42}, {10, 42}});
    bracket = bracket + Circle(17, 35, 2) + Circle(35, 17, 2);
    return bracket + Moved(bracket, 0, 45, 0) + Moved(bracket, 0, 0, 45);
}();
const TVectorArray StrapSlots = Moved(Slot(4.5, 2), 0, 32, 70) + Moved(Slot(4.5, 2), 0, 68, 70);
double NameBetweenSlots(double x, double y)
{
    return DistanceTo(StrapSlots, x, y) < 0.5 ? Any : Winding(StrapSlots, x, y) != 0 ? +EndMill.FEt : SquareWithEngraved(Ells)(x, y);
}
TVectorArray CurvedSlot(double radius, double reach)         // 3.6 mm wide, around the middle of the square
{
    TVectorArray records;
    const auto add = [&](double x, double y, double r, double from, double to) {
        for (int i = 0; i <= 12; i++) {
            const double angle = std::lerp(from, to, i / 12.0);
            records.push_back({records.empty() ? KindContour : KindPoint, float(x + r * std::cos(angle)), float(y + r * std::sin(angle))});
        }
    };
    const double half = 1.8, x = radius * std::cos(reach), y = radius * std::sin(reach);
    add(0, 0, radius + half, 0, reach), add(x, y, half, reach, reach + M_PI);
    add(0, 0, radius - half, reach, 0), add(radius, 0, half, M_PI, 2 * M_PI);
    return records;
}
TVectorArray PieceOfRing(double inner, double outer)         // a quarter, but for a spoke
{
    constexpr int corners = 12;
    TVectorArray records;
    const auto add = [&](double radius, int corner) {
        const double angle = std::lerp(0.15, 1.42, corner / (corners - 1.0));
        records.push_back({records.empty() ? KindContour : KindPoint, float(radius * std::cos(angle)), float(radius * std::sin(angle))});
    };
    for (int i = 0; i < corners; i++) add(outer, i);
    for (int i = corners - 1; i >= 0; i--) add(inner, i);
    add(outer, 0);
    return records;
}
const TVectorArray FanGuard = Around(4, PieceOfRing(8, 13)) + Around(4, PieceOfRing(17, 22)) + Around(4, Moved(Circle(0, 0, 2), 0, 35, 0), M_PI / 4);
const TVectorArray Grill = Around(3, CurvedSlot(10, 1.5)) + Around(3, CurvedSlot(17, 1.8)) + Around(4, Moved(Circle(0, 0, 2), 0, 33, 0), M_PI / 4);

double LargerSign(double x, double y)          // of 84 x 36 mm, with its name in the middle and a hole at each side
{
    const double dx = std::abs(x - 47), dy = std::abs(y - 23), beside = std::max(dx - 42, dy - 18), away = std::hypot(dx - 34.8, dy);
    if (beside > 0) return beside < 2.5 && std::min(dx - 42, dy - 18) < 0 ? +EndMill.FEt : Any;
    return away < 2.2 ? +EndMill.FEt : away < 2.8 || (dx < 28 && dy < 9) ? Any : 0;
}
TStep FileComes(TVectorArray drawing, int layer = 0)       // from its customer
{
    return Then([=] {
        const auto ofLayer = "\n8\n" + std::to_string(layer);
        std::string file = "0\nSECTION\n2\nENTITIES\n";
        for (const auto& r : drawing) {
            if (r.kind == KindContour) file += "0\nPOLYLINE" + ofLayer + "\n66\n1\n70\n0\n";
            file += "0\nVERTEX" + ofLayer + "\n10\n" + std::to_string(r.x) + "\n20\n" + std::to_string(r.y) + '\n';
            if (&r == &drawing.back() || (&r)[1].kind == KindContour) file += "0\nSEQEND\n";
        }
        WriteWholeFile("JOB.DXF", file + "0\nENDSEC\n0\nEOF\n");
        return std::vector<TStep>{{Import, 16, ""}};
    });
}
const TStep SquareComesCorrected = FileComes(Rectangle(20, 20, 80, 80) + Circle(50, 50, 3));

const TVectorArray Warning = Outline({{20, 35}, {55, 35}, {37.5, 65}}) + Rectangle(36, 44, 39, 55) + Circle(37.5, 39.5, 1.7);
const TVectorArray Border = Rectangle(24, 24, 76, 76), Switch = Rectangle(50, 37, 77, 49);
TWanted WithinBorder(const TVectorArray& picture)
{
    return [=](double x, double y) { return DistanceTo(Border, x, y) < 0.5 ? Any : SquareWithEngraved(picture)(x, y); };
}
const TVectorArray WheelWindows = Around(4, Outline({{10, -4.6}, {20.5, -16}, {24.6, -8.5}, {26, 0}, {24.6, 8.5}, {20.5, 16}, {10, 4.6}, {11, 0}})) + Circle(5);
const TVectorArray Grooves = Rectangle(15, 15, 95, 45) + Rectangle(15, 65, 75, 95),
                   GroovedBoards = Rectangle(10, 10, 100, 50) + Rectangle(20, 22, 26, 38) + Rectangle(10, 60, 80, 100) + Rectangle(25, 72, 65, 88);
const TVectorArray FramedKnobs = Circle(38, 31.5, 3) + Circle(62, 31.5, 3), FrameOfKnobs = Rectangle(29, 25, 71, 57);
const TVectorArray ChessLines = Rectangle(30, 30, 70, 70) + Line(50, 30, 50, 70) + Line(30, 50, 70, 50),
                   SectorsAndBore = Around(4, Outline({{10, -4}, {24, -12}, {24, 12}, {10, 4}})) + Circle(4),
                   SlantingPlate = Moved(Rectangle(-28, -28, 28, 28), 0.5, 50, 50),
                   WindowsBeside = Rectangle(34, 40, 46, 60) + Rectangle(52, 40, 64, 60), WindowAbove = Rectangle(20, 80, 40, 92);
const TVectorArray WideLetters = [] {          // "HHH"
    const auto letter = Outline({{24, 40}, {27, 40}, {27, 46}, {36, 46}, {36, 40}, {39, 40}, {39, 56}, {36, 56}, {36, 49}, {27, 49}, {27, 56}, {24, 56}});
    return letter + Moved(letter, 0, 18, 0) + Moved(letter, 0, 36, 0);
}();

const TFirstJob FirstJobs[] = {
    {"a square is cut out", DrawSquare, {MillContour, Output}, SquareStays(3)},
    {"a square is cut out, without the window of layers", DrawSquare, {MillContour, OutputAgain}, SquareStays(3)},
    {"a square without a path", DrawSquare, {Output}, SquareStays(3)},
    {"a square is cut out before there are any tools", DrawSquareWithoutTools, {MillContour, Output}, SquareStays(2)},
    {"a square without a path or any tools", DrawSquareWithoutTools, {Output}, SquareStays(2)},
    {"a path on the lines before there are any tools", DrawSquareWithoutTools, {SelectAll, MillPath, Output}, OnSquare},
    {"a pocket before there are any tools", DrawSquareWithoutTools, {SelectAll, Holes, Output}, SquareGoesFlat, {1408}},
    {"a pocket that the common cutter doesn't fit into", [] { Draw(Moved(AroundCentre(48, [](double) { return 2.5; }), 0, 50, 50), {}); },
     {SelectAll, Holes, Output}, ScrewHoleIsThere, {1408}},
    {"an inlay before there are any tools", DrawSquareWithoutTools, {Inlays, Output}, SquareWithRoundCorners, {2952}},
    {"a square of single lines without a path", [] { Draw(SingleLines(Rectangle(20, 20, 80, 80))); }, {Output}, SquareStays(3)},
    {"a square of single lines", [] { Draw(SingleLines(Rectangle(20, 20, 80, 80))); }, {MillContour, Output}, SquareStays(3)},
    {"a square that is open at a corner", [] { Draw(WithGap(Rectangle(20, 20, 80, 80), 0.8f)); }, {MillContour, Output}, SquareStays(3)},
    {"a square that is far open at a corner", [] { Draw(WithGap(SingleLines(Rectangle(20, 20, 80, 80)), 3)); }, {MillLayer, Output}, SquareStays(3)},
    {"a square whose lines cross at its corners", [] { Draw(WithCrossingEnds(SingleLines(Rectangle(20, 20, 80, 80)), 2)); },
     {MillContour, Output}, SquareStays(3)},
    {"a part with a screw hole before there are any tools",
     [] { Draw(Rectangle(20, 20, 80, 80) + Moved(AroundCentre(48, [](double) { return 2.5; }), 0, 50, 50), {}); }, {MillContour, Output}, SquareWithScrewHole},
    {"a part with a slot in its edge before there are any tools", [] { Draw(SlottedSquare(), {}); }, {MillContour, Output}, SquareWithSlot},
    {"a part with a slot in its edge that its cutter doesn't fit into", [] { Draw(SlottedSquare()), TakeThickCutter(); }, {MillContour, Output}, Nothing},
    {"a part whose hole and slot lie in layers of their own, before there are any tools", DrawPlateInThreeLayers,
     {MillContour, InLayer(1), MillContour, InLayer(2), MillContour, Output}, SquareWithHoleAndSlot(2)},
    {"a part whose second cutter was typed without a depth", DrawPlateInThreeLayers,
     {{944, "Mill 3\r1.5\r1.5\r\r\r3\r\r\r\r\r\r\rMill 2\r1\r1\r"}, MillContour, InLayer(1), MillContour, InLayer(2), MillContour, Output},
     SquareWithHoleAndSlot(3)},
    {"a part whose cutter was typed with its diameter for its radius", DrawSquareWithoutTools, {{944, "Mill 3\r3\r\r\r\r3\r"}, MillContour, Output},
     SquareStays(3)},
    {"switches beside their labels, on a panel", [] {
         Write("ON", "LatoB.HZE", 30, 6), StoreToolRecord(1, FlatEngraver);
         WriteVectorFile(LayerFileName(0), Rectangle(10, 20, 90, 85) + Switch), CountAllLayers();
     }, {MillContour, MillContour, Output}, [](double x, double y) {
         return DistanceTo(Letters(), x, y) < 0.5 || Winding(Letters(), x, y) != 0 ? Any : PlateStays(Rectangle(10, 20, 90, 85) + Switch)(x, y);
     }},
    {"a groove that is drawn as one line, with one cutter", [] { Draw(Rectangle(20, 20, 80, 80) + Line(40, 50, 60, 50)); },
     {MillContour, MillContour, Output}, [](double x, double y) {
         const double away = DistanceTo(Line(40, 50, 60, 50), x, y);
         return away < 1 ? HalfOfPart : away < 2 ? Any : SquareStays(3)(x, y);
     }},
    {"the layer with the holes was forgotten, before there are any tools", [] {
         auto line = DefaultTextLine();
         line.font = "G1500010.HZE", line.text = "Otto", line.x = 50, line.y = 46, line.height = 8, line.layer = 1;
         WriteTextLine(1, line), LoadTextStoreHeader();
         WriteVectorFile(LayerFileName(2), Rectangle(20, 20, 80, 80)), Draw(Circle(30, 30, 2.5) + Circle(70, 70, 2.5), {});
     }, {InLayer(1), MillContour, InLayer(2), MillContour, Output}, Nothing},
    {"a bracket below its title, before there are any tools", [] { Write("BRACKET", "LatoB.HZE", 50, 5), Draw(BelowTitle, {}); }, {MillContour, Output},
     PlateStays(BelowTitle, 2)},
    {"a bracket below its title, which is drawn lines by now", [] {
         Write("BRACKET", "G1500010.HZE", 50, 5), TurnTextIntoLines();
         WriteVectorFile(LayerFileName(0), ReadVectorFile(LayerFileName(0)) + BelowTitle), CountAllLayers();
     }, {MillContour, Output}, PlateStays(BelowTitle)},
    {"a name and its screw holes on a bought plate", [] { Write("PUMPE", "LatoB.HZE", 50, 8), Draw(CornersOfPlate); }, {MillContour, Output},
     HolesAndName(3)},
    {"a name and its screw holes on a bought plate, before there are any tools", [] { Write("PUMPE", "LatoB.HZE", 50, 8), Draw(CornersOfPlate, {}); },
     {MillContour, Output}, HolesAndName(2)},
    {"a knob's hole and its label on a bought plate with screw holes, before there are any tools",
     [] { Write("V", "LatoB.HZE", 50, 4), Draw(CornersOfPlate + Circle(50, 60, 5), {}); }, {MillContour, Output},
     HolesAndName(2, CornersOfPlate + Circle(50, 60, 5))},
    {"a window and its label on a bought plate, before there are any tools",
     [] { Write("PUMP", "LatoB.HZE", 50, 4), Draw({}, {}), WriteVectorFile(LayerFileName(1), Rectangle(40, 55, 55, 75)), CountAllLayers(); },
     {InLayer(1), MillContour, InLayer(0), MillContour, Output}, Nothing},
    {"a heart above a name on a bought plate, before there are any tools", [] { Write("Anna", "LatoB.HZE", 50, 14), Draw(Heart, {}); },
     {MillContour, Output}, PictureAndNameAreEngraved(Heart, 0.2)},
    {"a heart above a name that is lines by now, on a bought plate, which are to be engraved", [] {
         Write("Anna", "LatoB.HZE", 50, 14), TurnTextIntoLines();
         Draw(ReadVectorFile(LayerFileName(0)) + Heart, {});
     }, {MillContour, Output}, PictureAndNameAreEngraved(Heart, 0.2), {}, {"G"}},
    {"a heart above a name of single lines on a bought plate", [] { Write("Anna", "G1500010.HZE", 50, 14), Draw(Heart), StoreToolRecord(1, FlatEngraver); },
     {MillContour, Output}, PictureAndNameAreEngraved(Heart, FlatEngraver.FEt)},
    {"a house number of single lines on a bought plate", [] { Write("15b", "G1500010.HZE", 50, 40), StoreToolRecord(1, FlatEngraver); }, {MillContour, Output},
     [](double x, double y) { return DistanceTo(Letters(), x, y) < 0.5 ? Any : 0; }},
    {"a disc above a name on a bought plate, before there are any tools", [] { Write("Anna", "LatoB.HZE", 50, 14), Draw(Circle(50, 78, 14), {}); },
     {MillContour, Output}, PictureAndNameAreEngraved(Circle(50, 78, 14), 0.15)},
    {"a square above a name of single lines on a bought plate", [] {
         Write("Anna", "G1500010.HZE", 50, 14), Draw(Rectangle(38, 62, 62, 86)), StoreToolRecord(1, FlatEngraver);
     }, {MillContour, Output}, PictureAndNameAreEngraved(Rectangle(38, 62, 62, 86), 0.25)},
    {"a border around a name of single lines on a bought plate, which may as well be its edge", DrawBorderOnPlate, {MillContour, Output},
     LineAndTextAreEngraved},
    {"a border around a disc and a name of single lines on a bought plate", [] { DrawBorderOnPlate(), Draw(DiscInBorder); }, {MillContour, Output},
     DiscAndNameAreEngraved(0.25)},
    {"a border around a disc and a name on a bought plate, before there are any tools", [] { Write("Anna", "LatoB.HZE", 50, 14), Draw(DiscInBorder, {}); },
     {MillContour, Output}, DiscAndNameAreEngraved(0.15)},
    {"a sign with a wide opening, and its name in the engraver's layer", [] {
         Write("Anna", "LatoB.HZE", 50, 14), Draw({}, FlatEngraver);
         StoreToolRecord(1, EndMill), WriteVectorFile(LayerFileName(1), DiscInBorder), CountAllLayers();
     }, {InLayer(1), MillContour, InLayer(0), MillContour, Output}, [](double x, double y) {
         return Winding(Letters(), x, y) != 0 || DistanceTo(Letters(), x, y) < 0.5 ? Any : PlateStays(DiscInBorder)(x, y);
     }},
    {"a heart and a name in the engraver's layer, before their sign is cut out", [] {
         Write("Anna", "LatoB.HZE", 50, 14), Draw(Heart, FlatEngraver);
         StoreToolRecord(1, EndMill), WriteVectorFile(LayerFileName(1), Rectangle(5, 5, 95, 95)), CountAllLayers();
     }, {MillContour, InLayer(1), MillContour, Output},
     [](double x, double y) { return std::max(std::abs(x - 50), std::abs(y - 50)) > 45 ? Any : PictureAndNameAreEngraved(Heart, FlatEngraver.FEt)(x, y); }},
    {"a house with a round window above a name, in the engraver's layer", DrawAboveName(HouseWithWindow),
     {InLayer(1), MillContour, InLayer(0), MillContour, Output}, EngravedAboveName(HouseWithWindow), {}, {nullptr}},
    {"a person and a cup above a name, in the engraver's layer", DrawAboveName(PersonAndCup), {InLayer(1), MillContour, InLayer(0), MillContour, Output},
     EngravedAboveName(PersonAndCup), {}, {nullptr}},
    {"a camera above a name, in the engraver's layer", DrawAboveName(Camera), {InLayer(1), MillContour, InLayer(0), MillContour, Output},
     EngravedAboveName(Camera), {}, {nullptr}},
    {"a flower in a layer of its own, above the name of its sign", DrawOnSign(Daisy, 1), {MillContour, MillContour, InLayer(1), MillContour, Output},
     EngravedAboveName(Daisy, 0.15), {}, {nullptr}},
    {"a person above a name, in the middle of the sign", DrawOnSign(PersonInMiddle, 0), {MillContour, MillContour, Output},
     EngravedAboveName(PersonInMiddle, 0.15), {}, {nullptr}},
    {"play and stop above push buttons", DrawInSquare(SmallButtons + PlayAndStop), {MillContour, MillContour, Output}, [](double x, double y) {
         return DistanceTo(PlayAndStop, x, y) < 0.5 || std::hypot(x - 35, y - 40) < 8 || std::hypot(x - 65, y - 40) < 8 || SquareStays(3)(x, y) != 0 ? Any
                : Winding(PlayAndStop, x, y) != 0 ? 0.25 : 0;
     }},
    {"a wheel with spokes and a keyway", [] { Draw(Circle(38) + SpokesAndBore); }, {MillContour, Output}, [](double x, double y) {
         const double away = DistanceTo(SpokesAndBore, x, y);
         return away < 0.6 || std::hypot(x - 50, y - 50) > 38 ? Any : Winding(SpokesAndBore, x, y) == 0 ? 0 : away < 1.5 ? 3 : Any;
     }},
    {"the opening for a plug, above a name", DrawOnSign(Plug, 0), {MillContour, MillContour, Output},
     [](double x, double y) {                   // what falls out isn't cleared
         const double away = DistanceTo(Plug, x, y);
         return away < 0.5 || y < 60 || Winding(SignWithName, x, y) == 0 ? Any : Winding(Plug, x, y) == 0 ? 0 : away < 1.5 ? 2 : Any;
     }},
    {"an arrow alone on a bought plate, in the engraver's layer", [] { Draw(Arrow(), FlatEngraver), StoreToolRecord(1, EndMill); }, {MillContour, Output},
     EngravedAlone(Arrow()), {}, {nullptr}},
    {"a border around a name on a bought plate, by an engraver alone",
     [] { Write("L", "LatoB.HZE"), Draw(Rectangle(5, 5, 95, 95), FlatEngraver); }, {MillContour, MillContour, Output}, LineAndTextAreEngraved},
    {"a word that was traced, without any outline around it", [] { Write("LHT", "LatoB.HZE"), TurnTextIntoLines(); }, {MillContour, Output}, Nothing},
    {"a sign's outline and its holes, by an engraver alone", [] { Draw(Circle(20, 50, 2.5) + Rectangle(5, 5, 95, 95), FlatEngraver); }, {MillContour, Output},
     [](double x, double y) { return std::max(std::abs(x - 50), std::abs(y - 50)) < 44 && std::hypot(x - 20, y - 50) > 3.5 ? 0 : Any; }},
    {"the next name for the same plate comes from its customer", [] { Draw(Rectangle(20, 20, 80, 80) + Star(4, 55, 55)); },
     {MillContour, InLayer(0), MillContour, FileComes(Rectangle(20, 20, 80, 80) + Star(5, 45, 45)), InLayer(0), MillContour, InLayer(0), MillContour, Output},
     [](double x, double y) { return BesideSquare(x, y) > -2 || Winding(Star(5, 45, 45), x, y) != 0 || DistanceTo(Star(5, 45, 45), x, y) < 0.5 ? Any : 0; }},
    {"the next name for a bought plate comes from its customer", [] { Draw(Star(4, 20, 50) + Star(5, 50, 50) + Star(4, 80, 50), FlatEngraver); },
     {MillContour, FileComes(Star(5, 22, 52) + Star(4, 55, 52)), InLayer(0), MillContour, Output}, EngravedAlone(Star(5, 22, 52) + Star(4, 55, 52))},
    {"the next name for a bought plate lies between the letters of the last one",
     [] { Draw(Star(4, 20, 50) + Star(5, 50, 50), FlatEngraver); },
     {MillContour, FileComes(Star(5, 35, 50) + Star(4, 66, 50)), InLayer(0), MillContour, Output}, EngravedAlone(Star(5, 35, 50) + Star(4, 66, 50))},
    {"the next name for a finished sign comes without its outline",
     [] { Draw(Rectangle(5, 5, 95, 95) + Circle(12, 50, 2) + Star(4, 35, 50) + Star(5, 68, 50)); },
     {MillContour, InLayer(0), MillContour, FileComes(Star(5, 40, 50) + Star(4, 75, 50)), InLayer(0), MillContour, InLayer(0), MillContour, Output},
     [](double x, double y) {
         const double outline = std::max(std::abs(x - 50), std::abs(y - 50)) - 45, hole = std::hypot(x - 12, y - 50) - 2;
         if (outline > 2 || std::abs(outline) < 0.3 || std::abs(hole) < 0.7) return Any;
         return outline > 0 || hole < 0 ? 3 : EngravedAlone(Star(5, 40, 50) + Star(4, 75, 50))(x, y);
     }},
    {"the next customer's part lies across finished ones", [] { Draw(Circle(20, 20, 8) + Circle(20, 20, 3) + Circle(85, 80, 8) + Circle(85, 80, 3)); },
     {MillContour, FileComes(Rectangle(15, 15, 70, 60) + Circle(60, 50, 3)), InLayer(0), MillContour, Output},
     [](double x, double y) { return x > 74 ? 0 : PlateStays(Rectangle(15, 15, 70, 60) + Circle(60, 50, 3))(x, y); }},
    {"the next customer's part lies within a finished one", [] { Draw(Rectangle(5, 5, 95, 95) + Circle(15, 15, 3)); },
     {MillContour, FileComes(Circle(50, 50, 25) + Circle(50, 50, 14) + Circle(30, 50, 2) + Circle(70, 50, 2)), InLayer(0), MillContour, Output},
     PlateStays(Circle(50, 50, 25) + Circle(50, 50, 14) + Circle(30, 50, 2) + Circle(70, 50, 2))},
    {"the next customer's part lies around a finished one", [] { Draw(Circle(50, 50, 10) + Circle(50, 50, 5)); },
     {MillContour, FileComes(Rectangle(10, 10, 90, 90) + Circle(20, 20, 3)), InLayer(0), MillContour, Output},
     PlateStays(Rectangle(10, 10, 90, 90) + Circle(20, 20, 3))},
    {"the next name for a bought plate has an L where a T was", [] { Draw(LetterT, FlatEngraver); },
     {MillContour, FileComes(LetterL), InLayer(0), MillContour, Output}, EngravedAlone(LetterL)},
    {"a frame near the edge of a bought plate, in the engraver's layer",
     [] { Draw(Rectangle(3, 3, 97, 97), FlatEngraver), StoreToolRecord(1, EndMill); }, {MillContour, Output},
     [](double x, double y) { return std::abs(std::max(std::abs(x - 50), std::abs(y - 50)) - 47) < 0.5 ? +FlatEngraver.FEt : Any; }},
    {"a triangle that a laser cuts out", [] { Draw(SmallTriangle, Laser); }, {MillContour, Output},
     [](double x, double y) { return DistanceTo(SmallTriangle, x, y) > 0.5 ? 0 : Any; }},
    {"a signature that was traced", [] { Draw(Signature()), StoreToolRecord(1, FlatEngraver); }, {MillContour, Output},
     [](double x, double y) { return DistanceTo(Signature(), x, y) > 0.5 ? 0 : Any; }},
    {"a part whose layers are milled one by one, before there are any tools", DrawPlateInThreeLayers,
     {MillLayer, InLayer(1), MillLayer, InLayer(2), MillLayer, Output}, SquareWithHoleAndSlot(2)},
    {"a part whose thickness is entered for its own cutter alone", DrawPlateInThreeLayers,
     {{MillContour, "\r\r\r\r\r3\r"}, InLayer(1), MillContour, InLayer(2), MillContour, Output}, SquareWithHoleAndSlot(3)},
    {"a part whose thickness is entered after its hole and slot were milled", DrawPlateInThreeLayers,
     {MillContour, InLayer(1), MillContour, InLayer(2), MillContour, InLayer(0), {LayerTool, "\r\r\r\r\r3\r"}, MillContour, Output}, SquareWithHoleAndSlot(3)},
    {"a part whose thickness is entered twice", DrawPlateInThreeLayers,
     {{MillContour, "\r\r\r\r\r3\r"}, InLayer(1), MillContour, InLayer(2), MillContour, InLayer(0), {LayerTool, "\r\r\r\r\r4\r"}, MillContour, Output},
     SquareWithHoleAndSlot(4)},
    {"blind holes by a cutter that was typed for them", [] { DrawSquareAndHoleApart(), StoreToolRecord(1, BlindMill); },
     {InLayer(1), SelectAll, {Holes, "1\r"}, InLayer(0), MillContour, Output}, SquareWithPocketAt2, {1432}},
    {"screw holes in the layer of a cutter that goes less deep", DrawHolesApart(ScrewHoles), {MillContour, InLayer(1), MillContour, Output},
     StaysWithout(Rectangle(20, 20, 80, 80), ScrewHoles)},
    {"holes that only a cutter fits into that goes less deep", DrawHolesApart(PinHoles), {MillContour, InLayer(1), MillContour, DepthPasses, Output},
     StaysWithout(Rectangle(20, 20, 80, 80), PinHoles)},
    {"a pocket by a common cutter, before the thickness of the plate is entered",
     [] { DrawSquareAndHoleApart(), StoreToolRecord(0, {}), StoreToolRecord(1, {}); },
     {InLayer(1), SelectAll, Holes, InLayer(0), {LayerTool, "\r\r\r\r\r3\r"}, MillContour, Output}, SquareWithPocketAt1, {1408}},
    {"a tray whose pocket is milled before its outline is drawn",
     [] { auto shallow = EndMill; shallow.FEt = 1; Draw(Rectangle(40, 40, 60, 60), shallow), StoreToolRecord(1, EndMill); },
     {MillContour, InLayer(1), {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, Output}, SquareWithTray},
    {"a tray whose pocket is milled as a contour, as deep as its outline", DrawSquareAway,
     {{Rectangles, "35 35\r65 65\r\x1B"}, MillContour, {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, Output}, Nothing, {7630}},
    {"the same, and the tool of its path got another name", DrawSquareAway,
     {{Rectangles, "35 35\r65 65\r\x1B"}, MillContour, {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, InLayer(16), {PathTools, "x\r"}, Output}, Nothing,
     {7630}},
    {"a tray that is hatched as deep as its outline", DrawSquareAway,
     {{Rectangles, "35 35\r65 65\r\x1B"}, HatchArea, {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, Output}, Nothing},
    {"a tray that is cleared in a spiral as deep as its outline", DrawSquareAway,
     {{Rectangles, "35 35\r65 65\r\x1B"}, Loops, {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, Output}, Nothing, {4132}},
    {"a figure with a layer of its own, in a finished part", DrawSquareAndFigureApart, {MillContour, InLayer(1), MillContour, Output},
     SquareWithEngraved(Rectangle(35, 35, 65, 65), HalfOfPart), {}, {Parts, Sunk}},
    {"a figure with a layer of its own, milled once more", DrawSquareAndFigureApart, {MillContour, InLayer(1), MillContour, MillContour, Output},
     SquareWithEngraved(Rectangle(35, 35, 65, 65), HalfOfPart), {}, {Parts, Sunk}},
    {"a figure whose layer is milled, in a finished part", DrawSquareAndFigureApart, {MillContour, InLayer(1), MillLayer, Output},
     SquareWithEngraved(Rectangle(35, 35, 65, 65), HalfOfPart), {}, {Parts, Sunk}},
    {"a figure is hatched before its part is cut out, and before there are any tools", [] {
         DrawSquare(), StoreToolRecord(0, {});
         WriteVectorFile(LayerFileName(1), Rectangle(35, 35, 65, 65)), CountAllLayers();
     }, {InLayer(1), HatchArea, InLayer(0), MillContour, Output}, [](double x, double y) {
         const double figure = std::max(std::abs(x - 50), std::abs(y - 50)) - 15;
         return std::abs(figure) < 0.5 ? Any : figure < 0 ? 1 : SquareStays(2)(x, y);
     }, {}, {Parts}},
    {"a star is hatched before there are any tools", [] { Draw(Star(5, 50, 50)), StoreToolRecord(0, {}); }, {HatchArea, Output},
     [](double x, double y) { return Winding(Star(5, 50, 50), x, y) != 0 || DistanceTo(Star(5, 50, 50), x, y) < 0.5 ? Any : 0; }},
    {"a figure that is hatched in a finished part", DrawSquareAndFigureApart, {MillContour, InLayer(1), HatchArea, Output},
     SquareWithEngraved(Rectangle(35, 35, 65, 65), HalfOfPart)},
    {"a figure that is cleared in a spiral, in a finished part", DrawSquareAndFigureApart, {MillContour, InLayer(1), SelectAll, Loops, Output},
     SquareWithEngraved(Rectangle(35, 35, 65, 65), HalfOfPart), {4132}},
    {"a figure with a layer of its own, before its part", DrawSquareAndFigureApart, {InLayer(1), MillContour, InLayer(0), MillContour, Output},
     SquareWithEngraved(Rectangle(35, 35, 65, 65), HalfOfPart), {}, {Sunk, Parts}},
    {"a narrow figure with a layer of its own", DrawSquareAndNarrowFigureApart, {MillContour, InLayer(1), MillContour, Output},
     SquareWithEngraved(NarrowFigure, HalfOfPart), {}, {Parts, Sunk}},
    {"a narrow window with a layer of its own", DrawSquareAndNarrowFigureApart, {MillContour, InLayer(1), MillContour, Output},
     StaysWithout(Rectangle(20, 20, 80, 80), NarrowFigure), {}, {Parts, Opening}},
    {"a figure in the layer of an engraver, in a finished part", [] { DrawSquareAndFigureApart(), StoreToolRecord(1, FlatEngraver); },
     {MillContour, InLayer(1), MillContour, Output}, SquareWithEngraved(Rectangle(35, 35, 65, 65))},
    {"a recess with a layer of its own, before its part, by a cutter that ends in it", [] {
         WriteVectorFile(LayerFileName(1), Rectangle(20, 20, 80, 80)), WriteVectorFile(LayerFileName(2), Rectangle(35, 35, 65, 65)), CountAllLayers();
         StoreToolRecord(0, BlindMill), StoreToolRecord(1, EndMillBeside);
     }, {InLayer(2), MillContour, InLayer(1), MillContour, Output}, SquareWithEngraved(Rectangle(35, 35, 65, 65), BlindMill.FEt)},
    {"a window with a layer of its own", DrawSquareAndFigureApart, {MillContour, InLayer(1), MillContour, Output}, SquareWithWindow, {}, {Parts, Opening}},
    {"the openings between spokes, in a layer of their own", DrawPanel(Circle(30), WheelWindows, EndMillBeside),
     {MillContour, InLayer(1), MillContour, Output}, PlateWithLines(Circle(30) + WheelWindows, WheelWindows)},
    {"the slot of one part beside the window of the next, in a layer of their own", [] {
         DrawPanel(TwoPlates, SlotAndWindow, EndMillBeside)(), StoreToolRecord(2, FlatEngraver);
     }, {MillContour, InLayer(1), MillContour, Output}, PlateWithLines(TwoPlates + SlotAndWindow, SlotAndWindow)},
    {"a part with a line across it, before there are any tools", [] {
         Draw(Rectangle(20, 20, 80, 80) + TVectorArray{{KindContour, 50, 20}, {KindPoint, 50, 80}}), StoreToolRecord(0, {});
     }, {MillContour, Output}, [](double x, double y) { return std::abs(x - 50) < 0.5 ? Any : SquareStays(2)(x, y); }},
    {"openings for nuts in a layer that its customer calls holes", DrawCalledLayers("HOLES", TwoNuts), {MillContour, InLayer(1), MillContour, Output},
     ThinSquareWithin(TwoNuts, 2)},
    {"the same, where the user's tools keep their names", [] {
         DrawSquare(), StoreToolRecord(1, EndMillBeside), WriteVectorFile(LayerFileName(1), TwoNuts), NoteLayerName(1, "HOLES"), CountAllLayers();
     }, {MillContour, InLayer(1), MillContour, Output}, PlateWithLines(Rectangle(20, 20, 80, 80) + TwoNuts, TwoNuts)},
    {"a ring with a shoulder, whose customer calls its layers holes, outline and pocket", [] {
         Draw(Circle(22), {.FrText = "HOLES"});
         for (const auto& [layer, name, radius] : {std::tuple{1, "OUTLINE", 38}, {2, "POCKET", 26}})
             StoreToolRecord(layer, {.FrText = name}), WriteVectorFile(LayerFileName(layer), Circle(radius));
         CountAllLayers();
     }, {MillContour, InLayer(1), MillContour, InLayer(2), MillContour, Output}, [](double x, double y) {
         const double away = std::hypot(x - 50, y - 50);
         return away > 26.5 && away < 37.5 ? 0 : (away > 38.5 && away < 40) || (away > 19 && away < 21.5) ? 2 : Any;
     }},
    {"the seat of a bearing is forgotten", [] { Draw(Rectangle(20, 20, 80, 80) + Circle(6)), StoreToolRecord(1, BlindMill),
         WriteVectorFile(LayerFileName(1), Circle(11)), CountAllLayers(); }, {MillContour, Output}, Nothing},
    {"a window in a layer that its customer calls holes, before there are any tools", DrawCalledLayers("HOLES", Rectangle(35, 35, 65, 65)),
     {InLayer(1), MillContour, InLayer(0), MillContour, Output}, ThinSquareWithin(Rectangle(35, 35, 65, 65), 2)},
    {"letters of a stencil in such a layer, after their part", DrawCalledLayers("Ausschnitte", StencilledLetters),
     {MillContour, InLayer(1), MillContour, Output}, ThinSquareWithin(StencilledLetters, 2)},
    {"round recesses in a layer that is called pockets", DrawCalledLayers("POCKET 1", TwoRecesses),
     {MillContour, InLayer(1), MillContour, Output}, ThinSquareWithin(TwoRecesses, 1)},
    {"the same, before their part", DrawCalledLayers("POCKET 1", TwoRecesses), {InLayer(1), MillContour, InLayer(0), MillContour, Output},
     ThinSquareWithin(TwoRecesses, 1)},
    {"a pocket with an island in such a layer, before its part", DrawCalledLayers("POCKET", Rectangle(30, 35, 70, 65) + Circle(5)),
     {InLayer(1), MillContour, InLayer(0), MillContour, Output}, ThinSquareWithin(Rectangle(30, 35, 70, 65) + Circle(5), 1)},
    {"narrow holes in a layer that is called drill", [] {
         Draw(NarrowHoles, {.FrText = "DRILL"}), NoteLayerName(0, "DRILL"), StoreToolRecord(1, {.FrText = "OUTLINE"}), NoteLayerName(1, "OUTLINE");
         WriteVectorFile(LayerFileName(1), Rectangle(20, 20, 80, 80)), CountAllLayers();
     }, {MillContour, InLayer(1), MillContour, Output}, PlateStays(Rectangle(20, 20, 80, 80) + NarrowHoles, 2)},
    {"a window in the layer of a slot drill may be a pocket", [] {
         auto tool = EndMillBeside;
         tool.FrText = "Langlochfräser 3"_t;
         DrawPanel(Rectangle(20, 20, 80, 80), Window, tool)();
     }, {MillContour, InLayer(1), MillContour, Output}, Nothing},
    {"the recess for a screw's head in such a layer", DrawCalledLayers("Tasche", Circle(50, 50, 8)), {InLayer(2), {Circles, "50 50\r53.5 50\r\x1B"}, InLayer(2),
     MillContour, InLayer(1), MillContour, InLayer(0), MillContour, Output}, [](double x, double y) {
         const double away = std::hypot(x - 50, y - 50);
         return away < 4 ? Any : away < 7.5 ? 1 : away < 8.5 ? Any : SquareStays(2)(x, y);
     }},
    {"bars in a layer that is called engraving", DrawCalledLayers("ENGRAVE", TwoBars), {InLayer(1), MillContour, InLayer(0), MillContour, Output},
     ThinSquareWithin(TwoBars, 0.2)},
    {"washers whose holes lie in another layer", [] {
         Draw(Circle(30, 50, 10) + Circle(70, 50, 10)), StoreToolRecord(1, EndMillBeside);
         WriteVectorFile(LayerFileName(1), Circle(30, 50, 4) + Circle(70, 50, 4)), CountAllLayers();
     }, {MillContour, InLayer(1), MillContour, Output}, StaysWithout(Circle(30, 50, 10) + Circle(70, 50, 10), Circle(30, 50, 4) + Circle(70, 50, 4))},
    {"a window that is milled as a hole before its part is drawn", DrawSquareAway,
     {{Rectangles, "35 35\r65 65\r\x1B"}, MillContour, {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, Output}, SquareWithWindow, {7631}},
    {"holes at points of a part, all selected", [] { Draw(Rectangle(20, 20, 80, 80) + PointsInSquare, {}); },
     {SelectAll, Holes, MillContour, Output}, SquareWithHolesAtPoints, {1397}},
    {"a pocket whose depth was changed after its part was cut out with a row of the same cutter",
     [] { DrawSquareAndHoleApart(); auto shallow = EndMill; shallow.FEt = 2; StoreToolRecord(1, shallow); },
     {InLayer(1), SelectAll, {Holes, "1\r"}, InLayer(0), MillContour, InLayer(1), {LayerTool, "\r\r\r\r\r1\r"}, Output}, Nothing, {1408}},
    {"a square in the layer of a ball nose", [] { DrawSquare(), StoreToolRecord(0, BallNose), StoreToolRecord(1, EndMillBeside); },
     {MillContour, Output}, SquareStays(3)},
    {"a layer is milled, and once more with a thinner cutter", [] { DrawSquare(), StoreToolRecord(1, NarrowMill); },
     {{Circles, "50 50\r54 50\r\x1B"}, MillLayer, {MillContour, "1\r"}, Output}, SquareWithHole},
    {"one more hole in a plate that was milled with its layer", DrawSquare,
     {{Circles, "40 50\r44 50\r\x1B"}, MillLayer, {Circles, "60 50\r64 50\r\x1B"}, MillLayer, Output},
     StaysWithout(Rectangle(20, 20, 80, 80), Circle(40, 50, 4) + Circle(60, 50, 4))},
    {"a layer is milled with another cutter", [] { DrawSquare(), TakeThickCutter(), StoreToolRecord(1, EndMillBeside); },
     {{MillLayer, "1\r"}, Output}, SquareStays(3)},
    {"a part whose hole was deleted after milling", [] { DrawSquare(); },
     {{Circles, "50 50\r54 50\r\x1B"}, MillContour, SelectAll, Delete, {Rectangles, "20 20\r80 80\r\x1B"}, Output}, SquareStays(3)},
    {"a part that was deleted after milling, while another one stays", DrawSquareAndHoleApart,
     {MillContour, InLayer(1), MillContour, SelectAll, Delete, Output}, SquareStays(3)},
    {"a square is cut out of a thick board", DrawDeepSquare, {MillContour, Output}, SquareStays(8)},
    {"a square is cut out in depth passes", DrawDeepSquare, {MillContour, DepthPasses, Output}, SquareStays(8)},
    {"a square in depth passes gets a hole", DrawDeepSquare,
     {MillContour, DepthPasses, InLayer(0), {Circles, "50 50\r54 50\r\x1B"}, InLayer(0), MillContour, Output}, DeepSquareWithHole},
    {"a part whose screws' heads are drawn gets one more hole", [] { Draw(Rectangle(20, 20, 80, 80) + ScrewHoleWithHead()); },
     {MillContour, {Circles, "50 50\r54 50\r\x1B"}, InLayer(0), MillContour, InLayer(0), MillContour, Output}, HeadStays},
    {"a square with a line beside it, in depth passes",
     [] { DrawDeepSquare(), StoreToolRecord(1, ReadToolRecord(0)), WriteVectorFile(LayerFileName(1), Line(90, 20, 90, 80)), CountAllLayers(); },
     {InLayer(0), MillContour, DepthPasses, DepthPasses, Output}, SquareBesideLine},
    {"the pocket for an inlay, in depth passes", [] { Draw(Rectangle(20, 20, 80, 80), NarrowMill); }, {Inlays, Inlays, DepthPasses, Output}, SquareGoes,
     {2952, 2952}},
    {"a square with centre lines is cut through a plate thicker than the tool's depth",
     [] { DrawFlat(), WriteVectorFile(LayerFileName(0), Rectangle(20, 20, 80, 80) + CentreLines); },
     {MillContour, InLayer(16), {DepthPasses, "4\r0.5\r"}, Output}, SquareStays(5)},
    {"a text reaches over the edge of its sign", [] {
        Write("L", "LatoB.HZE"), StoreToolRecord(0, FlatEngraver), StoreToolRecord(1, EndMill);
        WriteVectorFile(LayerFileName(1), Rectangle(10, 30, 20, 70)), CountAllLayers();
    }, {MillContour, InLayer(1), MillContour, Output}, Nothing},
    {"a name in single lines is too high for its sign, before there are any tools", [] {
        Write("Hill", "G1500010.HZE", 50), StoreToolRecord(0, {});
        WriteVectorFile(LayerFileName(0), Rectangle(10, 20, 90, 50)), CountAllLayers();
    }, {MillContour, Output}, Nothing},
    {"a name is too long for its sign, whose edge runs between two letters", [] {
        Write("Sonja", "LatoB.HZE", 50, 12), StoreToolRecord(0, FlatEngraver), StoreToolRecord(1, EndMill);
        WriteVectorFile(LayerFileName(1), Rectangle(5, 25, 65, 65)), CountAllLayers();
    }, {MillContour, InLayer(1), MillContour, Output}, Nothing},
    {"the second line of a sign lies below it", [] {
        DrawNameTags(), WriteVectorFile(LayerFileName(0), Rectangle(5, 5, 45, 20)), CountAllLayers();
    }, {MillContour, MillContour, Output}, Nothing},
    {"letters that are lines by now reach over the edge of their sign", [] {
        Write("Haus", "LatoB.HZE", 45), TurnTextIntoLines(), StoreToolRecord(0, FlatEngraver), StoreToolRecord(1, EndMill);
        WriteVectorFile(LayerFileName(1), Rectangle(5, 25, 69, 75)), CountAllLayers();
    }, {InLayer(1), MillContour, InLayer(0), MillContour, Output}, Nothing},
    {"a name is too long for its sign, which lies in the same layer", [] {
        Write("Garage", "LatoB.HZE", 50, 15), StoreToolRecord(1, FlatEngraver);
        WriteVectorFile(LayerFileName(0), Rectangle(8, 28, 86.5f, 68)), CountAllLayers();
    }, {MillContour, MillContour, Output}, Nothing},
    {"letters that are lines by now are too long for their sign, which lies in the same layer", [] {
        Write("Garage", "LatoB.HZE", 50, 15), TurnTextIntoLines(), StoreToolRecord(1, FlatEngraver);
        WriteVectorFile(LayerFileName(0), Letters() + Rectangle(8, 28, 80, 68)), CountAllLayers();
    }, {MillContour, MillContour, Output}, Nothing},
    {"an engraved name stays as deep when its sign gets extra depth", DrawSign,
     {AsDrawn, InLayer(1), MillContour, InLayer(16), {DepthPasses, "0.6\r"}, Output}, SignIsCutDeeper},
    {"a pocket keeps its floor when its part gets extra depth", DrawSquareAndHoleApart,
     {InLayer(1), SelectAll, Holes, InLayer(0), MillContour, InLayer(16), {DepthPasses, "0.6\r"}, Output}, DeeperSquareWithPocket, {1408}},
    {"a square keeps its tabs", DrawSquareAlone, {MillContour, HoldingTabs, Output}, SquareOnTab},
    {"a part with tabs is moved with the whole drawing, and milled again", DrawSquareAlone,
     {MillContour, HoldingTabs, {ChangeLayout, 10, "5\r5\r\x01\x1B"}, MillContour, Output}, MovedSquareOnTab},
    {"a part with a hole is mirrored with its path", [] { DrawSquareAlone(), WriteVectorFile(LayerFileName(0), MirroredPart()); },
     {MillContour, {ChangeLayout, 2, "\x01\x1B"}, Output}, MirroredPartStays},
    {"a part on a tab is mirrored with its path", DrawSquareAlone, {MillContour, HoldingTabs, {ChangeLayout, 2, "\x01\x1B"}, Output}, MirroredSquareOnTab},
    {"a pocket is mirrored with its path", DrawSquare, {SelectAll, Holes, {ChangeLayout, 2, "\x01\x1B"}, Output}, SquareGoes, {1408}},
    {"a part is mirrored with its depth passes", DrawDeepSquare,
     {MillContour, InLayer(16), DepthPasses, {ChangeLayout, 2, "\x01\x1B"}, Output}, SquareStays(8)},
    {"a path gets a lead-in", DrawSquare, {MillContour, InLayer(16), LeadIn, Output}, SquareStays(3)},
    {"a text is engraved as drawn", [] { Write("I"); }, {AsDrawn, Output}, AlongText},
    {"a text is engraved as drawn, after a job with a thick cutter", [] { Write("I"); TakeThickCutterToMill(); }, {AsDrawn, Output}, AlongText},
    {"letters with outlines as drawn, where their cutter would leave nothing of them",
     [] { Write("L", "LatoB.HZE"), StoreToolRecord(0, {}), LoadStartToolLibrary(), StoreToolRecord(0, EndMill); }, {AsDrawn, Output}, OnlyText},
    {"a square that has changed since its path", DrawSquare, {MillContour, SelectAll, Delete, {Rectangles, "20 20\r75 75\r\x1B"}, Output}, Nothing},
    {"an outlined letter without a path", [] { Write("L", "LatoB.HZE"); }, {Output}, Nothing},
    {"a text is engraved with a thick cutter", [] { WriteName(); TakeThickCutter(); }, {Output}, AlongText},
    {"a text goes straight to the cutter for parts, beside an engraver", [] { WriteName(), StoreToolRecord(1, FlatEngraver); }, {Output}, Nothing},
    {"a text is engraved as drawn with a thick cutter", [] { WriteName(); TakeThickCutter(); }, {AsDrawn, Output}, AlongText},
    {"drawn letters are engraved with a thick cutter", [] { WriteName(); TurnTextIntoLines(); TakeThickCutter(); }, {Output}, AlongText},
    {"a scale is engraved with a thick cutter", TakeThickCutter, {Scale, CreateScale, Output}, Nothing},
    {"a scale is engraved as drawn with a thick cutter", TakeThickCutter, {Scale, CreateScale, BackToDrawing, AsDrawn, Output}, Nothing},
    {"a ruler before there are any tools", [] {},
     {Scale, {ScaleStart, "10 40\r"}, {ScaleLength, "80\r"}, CreateScale, BackToDrawing, AsDrawn, Output}, RulerIsReadable},
    {"a ruler with figures is cut out and engraved", [] { StoreToolRecord(0, {}), StoreToolRecord(1, {}); },
     {{Rectangles, "10 30\r90 70\r\x1B"}, Scale, {ScaleStart, "17 35\r"}, {ScaleLength, "66\r"}, ScaleLabels, {NumberLabels, "6\r1\r"}, BackToDrawing,
      CreateScale, BackToDrawing, MillContour, AsDrawn, Output}, RulerIsCutOut},
    {"a name of single lines has no contours to mill", WriteName, {MillContour, Output}, AlongText},
    {"letters with outlines, after a part was cut out", [] { Write("L", "LatoB.HZE"), ClearNothing(); }, {MillContour, Output}, TextIsEngraved},
    {"letters with outlines", [] { Write("L", "LatoB.HZE"); }, {MillContour, Output}, TextIsEngraved},
    {"a sign whose letters were engraved first", [] { Write("L", "LatoB.HZE"), PutParam(MillingBlock, TContourMillingParams{.MachiningSide = SideRecessed}); },
     {MillContour, InLayer(1), {Rectangles, "10 30\r90 70\r\x1B"}, MillContour, Output}, SignStays},
    {"a name is engraved and its sign cut out before there are any tools", [] { DrawSign(), StoreToolRecord(0, {}), StoreToolRecord(1, {}); },
     {AsDrawn, InLayer(1), MillContour, Output}, SignIsCutOut(2)},
    {"the same, with the name in layer 1, and its sign is forgotten", DrawNameApart, {InLayer(1), MillContour, Output}, Nothing},
    {"or its sign gets another depth then", DrawNameApart, {InLayer(1), MillContour, InLayer(0), {LayerTool, "\r\r\r\r\r5\r"}, MillContour, Output},
     [](double x, double y) { return x > 30 && x < 60 && std::abs(y - 50) < 15 ? Any : SignIsCutOut(5)(x, y); }},
    {"a part after a name whose proposed engraver got a feed", [] { Write("L"), StoreToolRecord(0, {}); },
     {MillContour, {LayerTool, "\r\r\r\r\r\r\r1\r"}, NewDrawing, {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, Output}, SquareStays(2)},
    {"a name and its frame in one layer", DrawNameInFrame, {MillContour, AsDrawn, Output}, SignIsCutOut(3)},
    {"a sign gets two more holes after its cutter was made less deep for the name", [] { DrawNameInFrame(), StoreToolRecord(1, {}); },
     {MillContour, {LayerTool, "\r\r\r\r\r0.5\r"}, {Circles, "18 36\r20 36\r\x1B"}, InLayer(0), MillContour, {Circles, "82 36\r84 36\r\x1B"}, InLayer(0),
      MillContour, Output}, NameAndTwoHoles},
    {"a name and its frame in one layer, by one command", DrawNameInFrame, {MillContour, MillContour, Output}, SignIsCutOut(3)},
    {"a name whose sign was cut out from the menu of holes", DrawNameInFrame, {SelectAll, Holes, AsDrawn, Output}, SignIsCutOut(3), {1407}},
    {"a name is engraved after its sign was cut out", DrawSign, {InLayer(1), MillContour, InLayer(0), AsDrawn, Output}, SignIsEngraved},
    {"a sign whose frame lies there twice", [] { DrawSign(), WriteVectorFile(LayerFileName(1), Rectangle(10, 30, 90, 70) + Rectangle(10, 30, 90, 70)); },
     {AsDrawn, InLayer(1), MillContour, Output}, SignIsEngraved},
    {"a name is changed after its sign was cut out", DrawSign,
     {AsDrawn, InLayer(1), {MillContour, "\r17\r"}, InLayer(0), {Texts, "\bE\x1B"}, BackToDrawing, AsDrawn, Output}, SignIsEngraved},
    {"a name keeps its path when its sign is cut out with the layer", DrawSign, {AsDrawn, InLayer(1), {MillLayer, "\r16\r"}, Output}, SignIsEngraved},
    {"a name goes out after its sign", DrawSign, {InLayer(1), MillContour, InLayer(0), {AsDrawn, "\r18\r"}, Output}, SignIsEngraved},
    {"a name and its plate in one layer", DrawNamePlate, {MillContour, MillContour, Output}, NameIsEngraved},
    {"a finished tag is copied, and gets another name", DrawNameTag, {MillContour, MillContour, Then(CopyTagAndName), MillContour, MillContour, Output},
     NameTagsStay},
    {"a hole that was forgotten when its plate was cut out, before the name is engraved", DrawNamePlate,
     {MillContour, {Circles, "85 50\r87 50\r\x1B"}, InLayer(0), MillContour, MillContour, Output}, [](double x, double y) {
         const double away = std::hypot(x - 85, y - 50);
         return away < 1.5 ? +EndMill.FEt : away < 2.5 ? Any : NameIsEngraved(x, y);
     }, {}, {Parts}},
    {"a name that is lines by now, and its plate in one layer", [] { DrawNamePlateOfLines("OLA"); }, {MillContour, MillContour, Output}, NameIsEngraved},
    {"drawn letters without closed insides, and their plate", [] { DrawNamePlateOfLines("TIM"); }, {MillContour, MillContour, Output}, NameIsEngraved},
    {"drawn letters in a border, with a cutter that only fits between them", [] {
         LoadStartToolLibrary(), Write("TOM", "LatoB.HZE", 52), TurnTextIntoLines(), ChangeToolsByMachine();
         WriteVectorFile(LayerFileName(0), ReadVectorFile(LayerFileName(0)) + Rectangle(10, 30, 95, 70) + Rectangle(13, 33, 92, 67)), CountAllLayers();
         auto thick = EndMill;
         thick.FrS = thick.SnR = 2;
         StoreToolRecord(0, thick);
     }, {MillContour, MillContour, Output}, GroundOfNameStays},
    {"a name of single lines and its border, with an end mill alone", [] {
         LoadStartToolLibrary(), Write("TIM", "G1500010.HZE", 52), ChangeToolsByMachine();
         WriteVectorFile(LayerFileName(0), Rectangle(13, 33, 92, 67)), WriteVectorFile(LayerFileName(1), Rectangle(10, 30, 95, 70));
         StoreToolRecord(1, EndMill), CountAllLayers();
     }, {InLayer(1), MillContour, InLayer(0), MillContour, Output},
     [](double x, double y) { return std::abs(x - 52.5) > 38 || std::abs(y - 50) > 16 ? Any : LettersAreLines(x, y); }},
    {"a drawn name and the hole above it", [] {
         DrawNamePlateOfLines("Udo"), WriteVectorFile(LayerFileName(0), ReadVectorFile(LayerFileName(0)) + Circle(52.5f, 66, 2.5f)), CountAllLayers();
     }, {MillContour, MillContour, MillContour, Output}, [](double x, double y) {
         const double away = std::hypot(x - 52.5, y - 66);
         return away < 2 ? +EndMill.FEt : away < 3 ? Any : NameIsEngraved(x, y);
     }},
    {"a drawn name in its border, in a layer that is called engraving", [] {
         DrawNamePlateOfLines("Ola"), WriteVectorFile(LayerFileName(1), Letters() + Rectangle(13, 33, 92, 67)), NoteLayerName(1, "GRAVUR");
         WriteVectorFile(LayerFileName(0), Rectangle(10, 30, 95, 70)), CountAllLayers();
     }, {MillContour, InLayer(1), MillContour, Output}, NameIsEngraved},
    {"small initials of lines on a bought plate, without any tools", [] {
         Write("JK", "LatoB.HZE", 50, 9), TurnTextIntoLines(), StoreToolRecord(0, {});
     }, {MillContour, Output}, [](double x, double y) { return DistanceTo(Letters(), x, y) < 0.5 || Winding(Letters(), x, y) != 0 ? Any : 0; }},
    {"a name whose g reaches across the edge of its sign, without any tools", [] {
         Write("Berg", "LatoB.HZE", 50, 18), Draw(Rectangle(10, 37, 90, 67), {});
     }, {MillContour, Output}, Nothing},
    {"a sign as large as its plate, with an engraver in its layer", [] {
         Write("Anna", "LatoB.HZE", 50, 14), Draw(Rectangle(0, 0, 100, 100) + Circle(8, 8, 2) + Circle(92, 8, 2), FlatEngraver);
         StoreToolRecord(1, EndMill), ChangeToolsByMachine();
     }, {MillContour, MillContour, Output}, [](double x, double y) {
         const double away = std::hypot(std::abs(x - 50) - 42, y - 8);
         const bool isFree = std::min({x, y, 100 - x, 100 - y}) < 1 || DistanceTo(Letters(), x, y) < 0.5;
         return away < 1.5 ? +EndMill.FEt : away < 2.5 || isFree ? Any : Winding(Letters(), x, y) != 0 ? 0.25 : 0;
     }},
    {"drawn letters with dots, and their plate", [] { DrawNamePlateOfLines("Oil"); }, {MillContour, MillContour, Output}, NameIsEngraved},
    {"drawn letters above a bar", [] { DrawNamePlateWithBar("Oil"); }, {MillContour, MillContour, Output}, NameAnd(BarOnPlate)},
    {"more drawn letters above a bar", [] { DrawNamePlateWithBar("Emil"); }, {MillContour, MillContour, Output}, NameAnd(BarOnPlate)},
    {"drawn figures with a colon, and their plate", [] { DrawNamePlateOfLines("8:3"); }, {MillContour, MillContour, Output}, NameIsEngraved},
    {"drawn letters and their plate, all selected", [] { DrawNamePlateOfLines("TIM"); }, {SelectAll, MillContour, Output}, NameIsLeft},
    {"drawn letters, after their plate was cut out of another layer", DrawNameOfLinesApart, {InLayer(1), MillContour, InLayer(0), MillContour, Output},
     NameIsEngraved},
    {"drawn letters above a bar, after their plate was cut out of another layer", [] { DrawNameOfLinesApart(), AddBar(); },
     {InLayer(1), MillContour, InLayer(0), MillContour, Output}, NameAnd(BarOnPlate)},
    {"a drawn letter and a hole within a border, after their plate was cut out of another layer", DrawLetterAndHoleApart,
     {InLayer(1), MillContour, InLayer(0), MillContour, MillContour, Output}, NameAndHole},
    {"letters of single lines and their plate, all selected", DrawSingleLinesInFrame, {SelectAll, MillContour, Output}, SignIsCutOut(3)},
    {"letters of single lines with dots in the layer of their plate, before there are any tools", [] {
         Write("Berlin.", "G1500010.HZE", 50), TurnTextIntoLines(), StoreToolRecord(0, {});
         WriteVectorFile(LayerFileName(0), ReadVectorFile(LayerFileName(0)) + Rectangle(5, 30, 95, 70)), CountAllLayers();
     }, {MillContour, Output}, [](double x, double y) {
         const double dx = std::abs(x - 50) - 45, dy = std::abs(y - 50) - 20, outside = std::hypot(std::max(dx, 0.0), std::max(dy, 0.0));
         return outside > 5 || std::abs(std::max(dx, dy)) < 0.3 || (dx < -3 && dy < -5) ? Any : outside > 0 ? 2 : 0;
     }},
    {"letters of single lines and their plate, turned", DrawSlantingSingleLinesInFrame, {MillContour, AsDrawn, Output}, SlantingSignIsCutOut},
    {"a name and an arrow on their plate", DrawNamePlateWithArrow, {MillContour, MillContour, Output}, NameAnd(Arrow())},
    {"a name and an egg on their plate", [] { DrawNamePlate(), WriteVectorFile(LayerFileName(0), Rectangle(10, 30, 95, 70) + Egg), CountAllLayers(); },
     {MillContour, MillContour, Output}, NameAnd(Egg)},
    {"a triangular window in a part", [] { Draw(Rectangle(20, 20, 80, 80) + TriangularWindow); }, {MillContour, Output},
     AlongWindow(TriangularWindow, SquareStays(EndMill.FEt))},
    {"a name beside a window with a disc at each corner", [] {
         DrawNamePlate(), WriteVectorFile(LayerFileName(0), Rectangle(10, 30, 95, 70) + WindowWithCorners), CountAllLayers();
     }, {MillContour, MillContour, Output}, AlongWindow(WindowWithCorners, NameIsEngraved)},
    {"a name and the bar below it on their plate",
     [] { DrawNamePlate(), WriteVectorFile(LayerFileName(0), Rectangle(10, 30, 95, 70) + Rectangle(15, 33, 85, 36)), CountAllLayers(); },
     {MillContour, MillContour, Output}, NameAnd(Rectangle(15, 33, 85, 36))},
    {"a name and a tree on their plate", [] { DrawNamePlate(), WriteVectorFile(LayerFileName(0), Rectangle(10, 30, 95, 70) + Tree), CountAllLayers(); },
     {MillContour, MillContour, Output}, NameAnd(Tree)},
    {"a name and a paw in the layer of an engraver", DrawNameAndPaw, {MillContour, InLayer(1), MillContour, Output},
     [](double x, double y) { return x < 58 ? Any : NameAnd(PawPrint)(x, y); }, {}, {Parts}},
    {"a name between slots for straps", DrawInSquare(Ells + StrapSlots), {MillContour, MillContour, Output}, NameBetweenSlots},
    {"a fan's grill in a layer of its own", [] { Draw(Rectangle(20, 20, 80, 80)), WriteVectorFile(LayerFileName(1), Grill), CountAllLayers(); },
     {MillContour, InLayer(1), MillContour, Output}, StaysWithout(Rectangle(20, 20, 80, 80), Grill), {}, {Parts}},
    {"a leaf on its plate", DrawInSquare(Leaf), {MillContour, MillContour, Output}, SquareWithEngraved(Leaf)},
    {"a pictogram that is milled before its part is drawn", DrawHouse,
     {MillContour, InLayer(1), {Circles, "50 50\r80 50\r\x1B"}, MillContour, Output}, HouseInCoaster},
    {"a pictogram that is milled before its part is drawn in the same layer", DrawHouse,
     {MillContour, {Circles, "50 50\r80 50\r\x1B"}, InLayer(0), MillContour, Output}, HouseInCoaster},
    {"a pictogram that is milled before its part is cut out with a layer", DrawHouse,
     {MillContour, InLayer(1), {Circles, "50 50\r80 50\r\x1B"}, MillLayer, Output}, HouseInCoaster},
    {"an opening that is milled before its part is drawn", [] { Draw({}, FlatEngraver), StoreToolRecord(1, EndMill); },
     {{Circles, "50 50\r65 50\r\x1B"}, MillContour, InLayer(1), {Circles, "50 50\r80 50\r\x1B"}, MillContour, Output}, RingStays},
    {"a pictogram and its part in one layer", [] { DrawHouse(), Draw(House() + Coaster()), StoreToolRecord(1, FlatEngraver); },
     {MillContour, MillContour, Output}, HouseInCoaster},
    {"a window with four panes", DrawInSquare(Panes), {MillContour, Output}, StaysWithout(Rectangle(20, 20, 80, 80), Panes)},
    {"a motor mount with short slots that lie aslant", DrawInSquare(MotorMount), {MillContour, Output},
     StaysWithout(Rectangle(20, 20, 80, 80), MotorMount)},
    {"slanting vents", DrawInSquare(Vents), {MillContour, Output}, StaysWithout(Rectangle(20, 20, 80, 80), Vents)},
    {"slanting vents with round ends", DrawInSquare(SlantingSlots), {MillContour, Output},
     StaysWithout(Rectangle(20, 20, 80, 80), SlantingSlots), {}, {Parts}},
    {"slanting vents in the layer of a less deep cutter", DrawPanel(Rectangle(20, 20, 80, 80), SlantingSlots, FlatMill),
     {MillContour, InLayer(1), MillContour, Output}, StaysWithout(Rectangle(20, 20, 80, 80), SlantingSlots), {}, {Parts}},
    {"a name of lines alone, its letters as far apart as the cutter is thick", [] {
         Write("ANNA", "LatoB.HZE", 50, 12), TurnTextIntoLines(), StoreToolRecord(0, EndMill), StoreToolRecord(1, FlatEngraver);
     }, {MillContour, Output}, [](double x, double y) {
         static const auto name = Letters();
         return DistanceTo(name, x, y) < 0.5 ? Any : Winding(name, x, y) != 0 ? 0.3 : 0;
     }, {}, {nullptr}},
    {"the wall of a box, with joints that need a thinner cutter than the first of those that are offered", [] { Draw(WallWithJoints, {}); },
     {MillContour, Output}, PlateStays(WallWithJoints, 2)},
    {"the same by a cutter that rounds their flanks away", [] { Draw(WallWithJoints, ThickFlatMill); }, {MillContour, Output}, Nothing},
    {"two pendants, as far apart as the cutter is thick", [] { Draw(Pendants); }, {MillContour, Output}, PlateStays(Pendants), {}, {nullptr}},
    {"three diamonds", DrawInSquare(Diamonds), {MillContour, MillContour, Output}, SquareWithEngraved(Diamonds)},
    {"a logo whose bar is plain", DrawLogo(Circle(38, 55, 15) + SmallTriangle + Rectangle(30, 25, 70, 35)), {MillContour, InLayer(1), MillContour, Output},
     SquareWithEngraved(Circle(38, 55, 15) + SmallTriangle + Rectangle(30, 25, 70, 35))},
    {"a smiley", DrawLogo(Smiley), {MillContour, InLayer(1), MillContour, InLayer(1), MillContour, Output}, SquareWithEngraved(Smiley)},
    {"a paw above a small name", DrawAboveSmallName(Toes), {MillContour, MillContour, Output}, EngravedAboveSmallName(Toes)},
    {"a house above a small name", DrawAboveSmallName(Hut), {MillContour, MillContour, Output}, EngravedAboveSmallName(Hut)},
    {"a disc before a small name may be a logo, or a window", DrawAboveSmallName(Dot), {MillContour, MillContour, Output}, Nothing},
    {"a no entry sign", DrawInSquare(NoEntry), {MillContour, MillContour, Output}, SquareWithEngraved(NoEntry)},
    {"a shirt's button above a name", DrawInSquare(ShirtButton + LowName), {MillContour, MillContour, Output}, SquareWithEngraved(ShirtButton + LowName)},
    {"nuts and push buttons", DrawInSquare(OfNuts + OfPushButtons), {MillContour, MillContour, Output},
     StaysWithout(Rectangle(20, 20, 80, 80), OfNuts + OfPushButtons)},
    {"a paw of circles", DrawLogo(PawOfCircles), {MillContour, InLayer(1), MillContour, Output}, SquareWithEngraved(PawOfCircles)},
    {"holes with rings around them, in the layer of an engraver", DrawLogo(Circle(35, 50, 3) + Circle(35, 50, 8) + Circle(65, 50, 3) + Circle(65, 50, 8)),
     {MillContour, InLayer(1), MillContour, Output}, [](double x, double y) {
         const double away = std::hypot(std::abs(x - 50) - 15, y - 50);
         return std::abs(away - 8) < 0.5 ? Any : StaysWithout(Rectangle(20, 20, 80, 80), Circle(35, 50, 3) + Circle(65, 50, 3))(x, y);
     }},
    {"a disc in a square, in the layer of an engraver", DrawLogo(Rectangle(30, 30, 70, 70) + Circle(14)), {MillContour, InLayer(1), MillContour, Output},
     SquareWithEngraved(Rectangle(30, 30, 70, 70) + Circle(14))},
    {"a tray with two islands, in a layer of its own",
     DrawPanel(Rectangle(10, 20, 90, 80), Rectangle(20, 30, 80, 70) + Circle(35, 50, 7) + Circle(65, 50, 7), {}),
     {MillContour, InLayer(1), MillContour, Output}, [](double x, double y) {
         const auto tray = Rectangle(20, 30, 80, 70) + Circle(35, 50, 7) + Circle(65, 50, 7);
         return DistanceTo(tray, x, y) < 2 ? Any : Winding(tray, x, y) % 2 != 0 ? HalfOfPart : PlateStays(Rectangle(10, 20, 90, 80))(x, y);
     }},
    {"a tray with an island, in a layer of its own", DrawPanel(Rectangle(10, 20, 90, 80), Rectangle(20, 30, 80, 70) + Circle(6), {}),
     {MillContour, InLayer(1), MillContour, Output}, [](double x, double y) {
         const auto tray = Rectangle(20, 30, 80, 70) + Circle(6);
         return DistanceTo(tray, x, y) < 2 ? Any : Winding(tray, x, y) % 2 != 0 ? HalfOfPart : PlateStays(Rectangle(10, 20, 90, 80))(x, y);
     }},
    {"a tray with two compartments, in a layer of their own", DrawPanel(Rectangle(20, 20, 80, 80), Compartments, {}),
     {MillContour, InLayer(1), MillContour, Output}, SquareWithEngraved(Compartments, HalfOfPart), {}, {Parts}},
    {"a switch cover, its window in a layer of its own", DrawPanel(Rectangle(20, 20, 80, 80), Rectangle(29, 29, 71, 71), {}),
     {MillContour, InLayer(1), MillContour, Output}, Nothing},
    {"a fan's guard", DrawInSquare(FanGuard), {MillContour, MillContour, Output}, StaysWithout(Rectangle(20, 20, 80, 80), FanGuard)},
    {"a display's window beside screw holes, and a line around it in another layer", [] {
         DrawPanel(Rectangle(10, 10, 90, 90), Frame + CornersOf(3), {})(), WriteVectorFile(LayerFileName(2), LineAroundFrame), CountAllLayers();
     }, {MillContour, InLayer(1), MillContour, InLayer(2), MillContour, Output},
     PlateWithLines(Rectangle(10, 10, 90, 90) + Frame + CornersOf(3), LineAroundFrame)},
    {"a recess that is open at the edge of its part", DrawPanel(Rectangle(20, 20, 80, 80), OpenField, {}),
     {MillContour, InLayer(1), MillContour, Output}, SquareWithEngraved(OpenField, HalfOfPart), {}, {Parts}},
    {"holes for push buttons, in a layer of their own", DrawPanel(Rectangle(20, 20, 80, 80), PushButtons, {}),
     {MillContour, InLayer(1), MillContour, Output}, StaysWithout(Rectangle(20, 20, 80, 80), PushButtons), {}, {Parts}},
    {"holes for push buttons, in a panel that was bought", [] { Draw(PushButtons); }, {MillContour, Output}, Nothing},
    {"jacks with their lights, in the layer of an engraver", DrawLogo(JacksAndLights), {MillContour, InLayer(1), MillContour, Output},
     StaysWithout(Rectangle(20, 20, 80, 80), JacksAndLights), {}, {Parts}},
    {"the holes for a motor, in the layer of an engraver", DrawLogo(MotorHoles), {MillContour, InLayer(1), MillContour, Output},
     StaysWithout(Rectangle(20, 20, 80, 80), MotorHoles), {}, {Parts}},
    {"the fields of a game, in the layer of an engraver", DrawLogo(Fields), {MillContour, InLayer(1), MillContour, Output},
     SquareWithEngraved(Fields), {}, {Parts}},
    {"a paw, in the layer of an engraver", DrawLogo(PawPrint), {MillContour, InLayer(1), MillContour, Output}, SquareWithEngraved(PawPrint), {}, {Parts}},
    {"a chart above a name", DrawInSquare(Chart + Ells), {MillContour, MillContour, Output}, SquareWithEngraved(Chart + Ells)},
    {"brackets, with their board drawn around them", [] { Draw(Rectangle(2, 2, 98, 98) + Brackets); }, {MillContour, Output},
     PlateStays(Brackets), {}, {Parts}},
    {"a row of icons", DrawLogo(Icons), {MillContour, InLayer(1), MillContour, Output}, SquareWithEngraved(Icons)},
    {"a disc with two rings as close as a chamfer", [] { Draw(Circle(16) + Circle(12) + Circle(11.5)), StoreToolRecord(1, FlatEngraver); },
     {MillContour, MillContour, Output}, [](double x, double y) { return std::hypot(x - 50, y - 50) < 11 ? 0 : Any; }},
    {"a face and a name", DrawInSquare(Face + LowName), {MillContour, MillContour, Output}, SquareWithEngraved(Face + LowName)},
    {"a moon beside a tower, and a name", DrawInSquare(MoonAndTower + LowName), {MillContour, MillContour, Output},
     SquareWithEngraved(MoonAndTower + LowName)},
    {"grapes and a name", DrawInSquare(Grapes + LowName), {MillContour, MillContour, Output}, SquareWithEngraved(Grapes + LowName)},
    {"a washing machine and a name", DrawInSquare(WashingMachine + LowName), {MillContour, MillContour, Output},
     SquareWithEngraved(WashingMachine + LowName)},
    {"a warning sign beside a name", [] {
         Write("L", "LatoB.HZE", 80, 16);
         WriteVectorFile(LayerFileName(0), Rectangle(10, 25, 95, 75) + Warning), CountAllLayers();
         StoreToolRecord(1, FlatEngraver);
     }, {MillContour, MillContour, Output}, [](double x, double y) {
         const bool isBeside = std::abs(x - 37) > 20 || std::abs(y - 50) > 20;
         return isBeside || DistanceTo(Warning, x, y) < 0.5 ? Any : Winding(Warning, x, y) % 2 != 0 ? 0.25 : 0;
     }, {}, {Parts}},
    {"a boat with its sails", DrawInSquare(Boat), {MillContour, MillContour, Output}, SquareWithEngraved(Boat)},
    {"a chess board of lines", DrawInSquare(ChessLines), {MillContour, AsDrawn, Output}, SquareWithLines(ChessLines)},
    {"a wheel with spokes", [] { Draw(Circle(30) + SectorsAndBore), StoreToolRecord(1, FlatEngraver); }, {MillContour, MillContour, Output},
     [](double x, double y) {
         const double away = DistanceTo(SectorsAndBore, x, y);
         return Winding(SectorsAndBore, x, y) == 0 ? StaysWithout(Circle(30), {})(x, y) : away > 1.5 && away < 2.5 ? +EndMill.FEt : Any;
     }},
    {"a plate that lies aslant, and its windows don't", [] { Draw(SlantingPlate + WindowsBeside), StoreToolRecord(1, FlatEngraver); },
     {MillContour, MillContour, Output}, StaysWithout(SlantingPlate, WindowsBeside)},
    {"a window in a part beside a tag with a large name", [] {
         Write("UNO", "LatoB.HZE", 50, 20);
         WriteVectorFile(LayerFileName(0), Rectangle(10, 30, 90, 70) + Rectangle(10, 75, 90, 97) + WindowAbove), CountAllLayers();
         StoreToolRecord(1, FlatEngraver);
     }, {MillContour, MillContour, Output}, [](double x, double y) { return y > 72 ? StaysWithout(Rectangle(10, 75, 90, 97), WindowAbove)(x, y) : Any; }},
    {"a hanging hole above letters that are lines", DrawInSquare(WideLetters + Circle(50, 62, 2)), {MillContour, MillContour, Output},
     [](double x, double y) {
         const double away = std::hypot(x - 50, y - 62);
         return away < 1.5 ? +EndMill.FEt : away < 2.5 ? Any : SquareWithEngraved(WideLetters)(x, y);
     }},
    {"knobs and their word in a frame", DrawInSquare(Ells + FramedKnobs + FrameOfKnobs), {MillContour, MillContour, Output},
     [](double x, double y) {
         const double away = DistanceTo(FramedKnobs, x, y);
         if (away < 0.5 || DistanceTo(FrameOfKnobs, x, y) < 0.5) return Any;
         return Winding(FramedKnobs, x, y) != 0 ? +EndMill.FEt : SquareWithEngraved(Ells)(x, y);
     }},
    {"the holes for switches below a name", DrawInSquare(Switches + Moved(Ells, 0, 0, 15)), {MillContour, MillContour, Output},
     [](double x, double y) {
         return DistanceTo(Switches, x, y) < 0.5 || (Winding(Switches, x, y) != 0 && DistanceTo(Switches, x, y) > 3)
                    ? Any : Winding(Switches, x, y) != 0 ? +EndMill.FEt : SquareWithEngraved(Moved(Ells, 0, 0, 15))(x, y);
     }},
    {"a socket and a name", DrawInSquare(Socket + Ells), {MillContour, MillContour, Output}, SquareWithEngraved(Socket + Ells)},
    {"a camera and a name", DrawInSquare(Camera + Ells), {MillContour, MillContour, Output}, SquareWithEngraved(Camera + Ells)},
    {"traffic lights and a name", DrawInSquare(Lights + Moved(Ells, 0, 10, 0)), {MillContour, MillContour, Output},
     SquareWithEngraved(Lights + Moved(Ells, 0, 10, 0))},
    {"a car whose wheels have hubs, and a name", DrawInSquare(CarBody + Wheels + Hubs + NameOfCar), {MillContour, MillContour, Output},
     [](double x, double y) {
         const bool isJoint = Winding(CarBody, x, y) != 0 && Winding(Wheels, x, y) != 0;
         return isJoint ? Any : SquareWithEngraved(CarBody + Wheels + Hubs + NameOfCar)(x, y);
     }},
    {"a ring", DrawInSquare(Circle(10) + Circle(8.5)), {MillContour, MillContour, Output}, SquareWithEngraved(Circle(10) + Circle(8.5))},
    {"a chess board", DrawInSquare(ChessBoard), {MillContour, MillContour, Output}, SquareWithEngraved(ChessBoard)},
    {"stripes in the engraver's layer are milled before their part", DrawLogo(Stripes), {InLayer(1), MillContour, InLayer(0), MillContour, Output},
     SquareWithEngraved(Stripes)},
    {"stripes in the engraver's layer are milled after their part", DrawLogo(Stripes), {MillContour, InLayer(1), MillContour, Output},
     SquareWithEngraved(Stripes)},
    {"leaves that overlap, in the engraver's layer, are milled before their part", DrawLogo(Leaves),
     {InLayer(1), MillContour, InLayer(0), MillContour, Output},
     [](double x, double y) { return DistanceTo(Leaves, x, y) < 0.5 ? Any : Winding(Leaves, x, y) != 0 ? 0.25 : SquareStays(3)(x, y); }},
    {"a sun", DrawInSquare(Sun), {MillContour, MillContour, Output}, SquareWithEngraved(Sun)},
    {"a sun is milled before its part, which lies in another layer and in single lines",
     [] { WriteVectorFile(LayerFileName(1), Sun), StoreToolRecord(1, FlatEngraver), Draw(SingleLines(Rectangle(20, 20, 80, 80))); },
     {InLayer(1), MillContour, InLayer(0), MillContour, Output}, SquareWithEngraved(Sun)},
    {"a groove across the middle of its board", [] { WriteVectorFile(LayerFileName(1), Rectangle(46, 20, 54, 80)), Draw(Rectangle(20, 20, 80, 80)); },
     {MillContour, InLayer(1), MillContour, Output}, SquareWithDado(8)},
    {"a narrow groove in the layer of its board", [] { Draw(Rectangle(20, 20, 80, 80) + Rectangle(48, 20, 52, 80)); },
     {MillContour, MillContour, Output}, SquareWithDado(4)},
    {"letters that are too narrow for a V cutter at its depth", [] {
         auto tool = FlatEngraver;
         tool.FrS = 0.3f, tool.FWi = 30, tool.SnR = 3, tool.FEt = 2;
         DrawLogo(Ells)(), StoreToolRecord(1, tool);
     }, {MillContour, InLayer(1), MillContour, Output}, SquareWithEngraved(Ells, 1.02)},
    {"letters that only the thinner of their user's end mills fits into", [] { Draw(Rectangle(20, 20, 80, 80) + Ells), StoreToolRecord(1, Engraver); },
     {MillContour, MillContour, Output}, SquareWithEngraved(Ells, Engraver.FEt)},
    {"a paw", DrawInSquare(Paw), {MillContour, MillContour, Output}, SquareWithEngraved(Paw)},
    {"a slot for the hand within the groove of a board, and the window of a frame", [] {
         Draw(GroovedBoards + Grooves), StoreToolRecord(2, FlatEngraver);
     }, {MillContour, MillContour, Output}, PlateWithLines(GroovedBoards, Grooves)},
    {"a paw within a border", DrawInSquare(Border + Paw), {MillContour, MillContour, Output}, WithinBorder(Paw)},
    {"a letter of lines within a border", DrawInSquare(Border + Ell(46)), {MillContour, MillContour, Output}, WithinBorder(Ell(46))},
    {"a leaf above a name of single lines, within a border", [] {
         Write("Anna", "G1500010.HZE", 50, 8), DrawInSquare(Border + Moved(Leaf, 0, 0, 10))();
     }, {MillContour, MillContour, Output},
     [](double x, double y) { return DistanceTo(Letters(), x, y) < 0.5 ? Any : WithinBorder(Moved(Leaf, 0, 0, 10))(x, y); }},
    {"the marks of a clock", DrawInSquare(Dial), {MillContour, MillContour, Output}, SquareWithEngraved(Dial)},
    {"the marks of a clock and its bore", DrawInSquare(Dial + Circle(5)), {MillContour, MillContour, Output}, DialAndBore},
    {"a bar and its dot", DrawInSquare(BarAndDot), {MillContour, MillContour, Output}, SquareWithEngraved(BarAndDot)},
    {"a bar and its dot, after their part was cut out of another layer", [] { DrawInSquare({})(), WriteVectorFile(LayerFileName(1), BarAndDot); },
     {MillContour, InLayer(1), MillContour, Output}, SquareWithEngraved(BarAndDot)},
    {"a target", DrawInSquare(Target), {MillContour, MillContour, Output}, SquareWithEngraved(Target)},
    {"nine men's morris", DrawInSquare(NineMensMorris + LinesOfMorris), {MillContour, AsDrawn, Output}, SquareWithLines(NineMensMorris + LinesOfMorris)},
    {"a disc out of the opening of a ring, by its user's choice", [] { Draw(Circle(30) + Circle(20) + Circle(10)); },
     {{MillContour, "0\r16\r\r\x02\x02\x02\r"}, Output}, RingAndDisc},
    {"a drawn A out of a board", [] { WriteLarge("A"), TurnTextIntoLines(); }, {MillContour, Output},
     [](double x, double y) { return DistanceTo(Letters(), x, y) < 1 ? Any : LargeTextStays(x, y); }, {}, {Parts}},
    {"letters out of a board", [] { WriteLarge("L"); }, {{MillContour, "\x01t"}, Output}, LargeTextStays},
    {"a line in pieces, and then its part, with one cutter", [] { DrawSquare(), WriteVectorFile(LayerFileName(1), Zigzag), CountAllLayers(); },
     {InLayer(1), AsDrawn, InLayer(0), MillContour, Output}, [](double x, double y) {
         const double away = DistanceTo(Zigzag, x, y);
         return away < 1 ? HalfOfPart : away < 2 ? Any : SquareStays(3)(x, y);
     }},
    {"a part with a bore that has a step", DrawSquareWithStep, {MillContour, Output}, SquareWithStep},
    {"a name and a border on its plate in one layer", DrawNamePlateWithBorder, {MillContour, MillContour, AsDrawn, Output}, NameIsEngraved},
    {"a name of drawn single lines and a border on its plate in one layer", [] { DrawNameOfSingleLines(0); }, {MillContour, Output},
     WithEngravedBorder(LettersAreLines)},
    {"a name of drawn single lines in its own layer, and a border on its plate", [] { DrawNameOfSingleLines(1); },
     {MillContour, InLayer(1), MillContour, Output}, WithEngravedBorder(LettersAreLines)},
    {"a name of drawn single lines in its own layer, whose first letter is closed", [] { DrawNameOfSingleLines(1, "Otto"); },
     {MillContour, InLayer(1), MillContour, Output}, WithEngravedBorder(LettersAreLines)},
    {"a knob's figures of drawn single lines in their own layer, each apart",
     [] { DrawInSquare({})(), WriteVectorFile(LayerFileName(1), Seven + EightCorneredZero), CountAllLayers(); },
     {MillContour, InLayer(1), MillContour, Output}, SquareWithLines(Seven + EightCorneredZero)},
    {"a name in the layer below that of its plate and border",
     [] { DrawNameAndBorderedPlate(), WriteVectorFile(LayerFileName(1), Rectangle(10, 30, 95, 70) + Rectangle(13, 33, 92, 67)); },
     {MillContour, InLayer(1), MillContour, Output}, WithEngravedBorder(NameIsEngraved)},
    {"a border with a screw hole within it, and a name in another layer", [] { DrawNameAndBorderedPlate(), StoreToolRecord(0, FlatEngraver); },
     {InLayer(1), MillContour, InLayer(0), MillContour, Output}, WithEngravedBorder(NameInBorder)},
    {"a name within a double border", DrawNamePlateWith(DoubleBorder), {MillContour, MillContour, Output}, NameWithin(DoubleBorder)},
    {"a name within three lines", DrawNamePlateWith(DoubleBorder + ThirdLine), {MillContour, MillContour, Output}, NameWithin(DoubleBorder + ThirdLine)},
    {"a name in a box, within a border", DrawNamePlateWith(BorderAndBox), {MillContour, MillContour, Output}, NameWithin(BorderAndBox)},
    {"a name, and a border with a screw hole on its plate", [] { DrawBorderedNamePlateAndHole(0); }, {MillContour, MillContour, Output}, NameInBorder},
    {"a name and a border on its plate, after the screw hole was milled from another layer", [] { DrawBorderedNamePlateAndHole(3); },
     {InLayer(3), MillContour, InLayer(0), MillContour, MillContour, Output}, NameInBorder},
    {"a badge whose name has a wide frame", [] {
         Write("UHU", "LatoB.HZE", 35), Draw(Rectangle(16, 26, 84, 74) + Rectangle(20, 30, 80, 70), Engraver);
         WriteVectorFile(LayerFileName(1), Rectangle(10, 20, 90, 80)), StoreToolRecord(1, EndMill), CountAllLayers();
     }, {InLayer(1), MillContour, InLayer(0), MillContour, Output}, BadgeWithFrame},
    {"a name of single lines and its border, after their plate", DrawSingleLineNameAndBorder, {InLayer(1), MillContour, InLayer(0), MillContour, Output},
     GroundOfNameStays},
    {"a name of lines in a border, milled once more", [] {
         DrawNamePlateOfLines("TIM"), WriteVectorFile(LayerFileName(0), ReadVectorFile(LayerFileName(0)) + Rectangle(13, 33, 92, 67)), CountAllLayers();
     }, {MillContour, MillContour, MillContour, Output}, NameIsEngraved},
    {"numbers in circles", [] {
         Write("0", "G1500010.HZE", 30), StoreToolRecord(0, FlatEngraver), StoreToolRecord(1, EndMill);
         WriteVectorFile(LayerFileName(0), NumberedCircles), WriteVectorFile(LayerFileName(1), Ground), CountAllLayers();
     }, {InLayer(1), MillContour, InLayer(0), MillContour, Output},
     [](double x, double y) {
         const bool isDrawnFigure = Winding(NumberedCircles, x, y) % 2 == 0 && std::hypot(x - 70, y - 50) < 8;
         return isDrawnFigure || DistanceTo(Letters(), x, y) < 0.5 ? Any : PlateWithLines(Ground, NumberedCircles)(x, y);
     }},
    {"a border in a layer of its own, around a name", DrawBorderApart, {MillContour, MillContour, InLayer(1), MillContour, Output}, NameIsEngraved},
    {"a border in a layer of its own, before its plate and name", DrawBorderApart, {InLayer(1), MillContour, InLayer(0), MillContour, MillContour, Output},
     NameIsEngraved},
    {"a name with its border in the layer of a thin cutter", [] {
         DrawNamePlate();
         auto thin = FlatMill;
         thin.FrS = thin.SnR = 0.4f, thin.FEt = 0.3f, thin.WSt = 2;
         WriteVectorFile(CurrentLayerFile(), Rectangle(13, 33, 92, 67)), WriteVectorFile(LayerFileName(1), Rectangle(10, 30, 95, 70)), CountAllLayers();
         StoreToolRecord(0, thin), StoreToolRecord(1, EndMill);
     }, {InLayer(1), MillContour, InLayer(0), MillContour, Output}, NameIsEngraved},
    {"a word of single lines in a layer of its own", [] {
         Write("DO", "G1500010.HZE", 30), StoreToolRecord(0, FlatEngraver);
         WriteVectorFile(LayerFileName(1), Rectangle(10, 30, 95, 70)), StoreToolRecord(1, EndMill), CountAllLayers();
     }, {InLayer(1), MillContour, InLayer(0), MillContour, Output}, LettersAreLines},
    {"a power symbol beside a name, in a layer of their own", [] {
         Write("FUSE", "LatoB.HZE", 62, 8), Draw(PowerSymbol, FlatEngraver);
         WriteVectorFile(LayerFileName(1), Rectangle(20, 20, 80, 80)), StoreToolRecord(1, EndMill), CountAllLayers();
     }, {InLayer(1), MillContour, InLayer(0), MillContour, Output}, [](double x, double y) {
         const double away = DistanceTo(PowerSymbol, x, y);
         return away < 0.05 ? +FlatEngraver.FEt : away < 0.4 || (std::abs(x - 62) < 16 && std::abs(y - 44) < 6) ? Any : SquareStays(EndMill.FEt)(x, y);
     }},
    {"a dot beside a word, too small for the cutter", [] {
         WriteInFrame(), Draw(Circle(70, 60, 0.8), FlatEngraver);
         WriteVectorFile(LayerFileName(1), Rectangle(10, 30, 95, 70)), StoreToolRecord(1, EndMill), CountAllLayers();
     }, {InLayer(1), MillContour, InLayer(0), MillContour, Output}, [](double x, double y) {
         const double away = std::hypot(x - 70, y - 60);
         return away < 0.3 ? 0.25 : away < 1.5 ? Any : NameIsEngraved(x, y);
     }},
    {"a name between holes that are too small for the cutter", [] {
         WriteInFrame(), Draw(Circle(15, 35, 0.8) + Circle(90, 65, 0.8), FlatEngraver);
         WriteVectorFile(LayerFileName(1), Rectangle(10, 30, 95, 70)), StoreToolRecord(1, EndMill), CountAllLayers();
     }, {InLayer(1), MillContour, InLayer(0), MillContour, Output}, Nothing},
    {"a border in the layer of a thin cutter", [] {
         DrawBorderApart();
         auto thin = FlatMill;
         thin.FrS = thin.SnR = 0.5f, thin.FEt = 0.5f, thin.WSt = 3;
         StoreToolRecord(1, thin), StoreToolRecord(2, FlatEngraver);
     }, {MillContour, MillContour, InLayer(1), MillContour, Output}, NameIsEngraved},
    {"a name in a frame with notched corners", [] {
         DrawNamePlate();
         TVectorArray frame{{KindContour, 17, 33}};
         for (const auto& [x, y] : {std::pair{88, 33}, {88, 37}, {92, 37}, {92, 63}, {88, 63}, {88, 67}, {17, 67},
                                    {17, 63}, {13, 63}, {13, 37}, {17, 37}, {17, 33}})
             frame.push_back({KindPoint, float(x), float(y)});
         Write("HUH", "LatoB.HZE", 52), WriteVectorFile(LayerFileName(0), frame), WriteVectorFile(LayerFileName(1), Rectangle(10, 30, 95, 70));
         StoreToolRecord(0, FlatEngraver), StoreToolRecord(1, EndMill), CountAllLayers();
     }, {InLayer(1), MillContour, InLayer(0), MillContour, Output},
     [](double x, double y) { return std::abs(x - 52.5) < 32 && std::abs(y - 64) < 1.5 ? 0 : Any; }},
    {"a digit in a ring, on a disc", DrawDigitInRing, {InLayer(1), MillContour, InLayer(0), MillContour, Output}, DigitInRing},
    {"a name without a path on its finished plate, in the layer of an engraver",
     [] { DrawNamePlate(), StoreToolRecord(0, FlatEngraver), StoreToolRecord(1, EndMill); }, {MillContour, Output}, Nothing},
    {"a name of lines on its finished plate, in the layer of an engraver",
     [] { DrawNamePlateOfLines("TOM"), StoreToolRecord(0, FlatEngraver), StoreToolRecord(1, EndMill); }, {MillContour, Output}, Nothing},
    {"a name of lines alone, for a plate that is there", [] {
         Write("TOM", "LatoB.HZE", 52), TurnTextIntoLines();
         WriteVectorFile(LayerFileName(0), SmallName()), StoreToolRecord(0, EndMill), StoreToolRecord(1, FlatEngraver), ChangeToolsByMachine();
     }, {MillContour, Output},
     [](double x, double y) { return DistanceTo(SmallName(), x, y) < 0.5 ? Any : Winding(SmallName(), x, y) != 0 ? 0.25 : 0; }},
    {"a board for nine men's morris in a layer of its own", [] { DrawInSquare({})(), WriteVectorFile(LayerFileName(1), NineMensMorris + LinesOfMorris); },
     {MillContour, InLayer(1), MillContour, Output}, SquareWithLines(NineMensMorris + LinesOfMorris)},
    {"a word of single lines, of which some are closed", [] { DrawInSquare({})(), WriteVectorFile(LayerFileName(1), WordOfLines), CountAllLayers(); },
     {MillContour, InLayer(1), MillContour, Output}, SquareWithLines(WordOfLines)},
    {"a word of single lines, of which some are closed, in the layer of its plate", [] { DrawInSquare(WordOfLines)(); }, {MillContour, Output},
     SquareWithEngravedLines(WordOfLines)},
    {"an arrow of lines in the layer of its plate", DrawInSquare(ArrowOfLines), {MillContour, Output}, SquareWithEngravedLines(ArrowOfLines)},
    {"a name in the layer of an engraver with a ball tip", [] {
         DrawNamePlate(), WriteVectorFile(LayerFileName(0), {}), WriteVectorFile(LayerFileName(1), Rectangle(10, 30, 95, 70)), CountAllLayers();
         StoreToolRecord(0, {.FrText = "V20 R0.5", .FEt = 0.3f, .Off = 3, .FWi = 10, .FrK = 0.5f, .SnR = 2, .VXY = 1, .EVZ = 1, .Spd = 9000, .WSt = 3});
         StoreToolRecord(1, EndMill), StoreToolRecord(2, FlatEngraver), ChangeToolsByMachine();
     }, {InLayer(1), MillContour, InLayer(0), MillContour, Output}, NameIsEngraved},
    {"a name in a field that is sunk by its own cutter", DrawSunkFieldAndName,
     {InLayer(2), MillContour, InLayer(1), {MillContour, "\x01g"}, Output}, Nothing},
    {"the groove of a cutting board", DrawCuttingBoard, {MillContour, InLayer(1), MillContour, Output}, DiscWithGroove},
    {"a groove around an initial, in the layer of its own end mill", DrawGrooveAroundInitial,
     {MillContour, InLayer(1), MillContour, InLayer(2), MillContour, Output}, GrooveAroundInitial},
    {"the groove of a cutting board takes the place of a pocket", DrawCuttingBoard, {MillContour, InLayer(1), {MillContour, "0\r"}, AsDrawn, Output},
     DiscWithGroove},
    {"a name, and a border with a screw hole on its plate in another layer", DrawNameAndBorderedPlate,
     {AsDrawn, InLayer(1), MillContour, Output}, NameInBorder},
    {"a name is changed and milled anew", [] { DrawSignAndLetter(); },
     {MillContour, InLayer(1), MillContour, InLayer(0), {Texts, "\bI\x1B"}, BackToDrawing, MillContour, Output}, NameIsEngraved},
    {"a letter with two counters", [] { DrawSignAndLetter("B"); },
     {InLayer(1), MillContour, InLayer(0), MillContour, Output}, NameIsEngraved},
    {"a name in its own layer, after its plate was cut out", [] { DrawSignAndLetter(); },
     {InLayer(1), MillContour, InLayer(0), MillContour, Output}, NameIsEngraved},
    {"a plate gets a hole in its name's layer", [] { DrawSignAndLetter(); },
     {MillContour, InLayer(1), MillContour, InLayer(0), {Circles, "70 50\r75 50\r\x1B"}, InLayer(0), MillContour, Output}, NameAndHole},
    {"a plate with a hole in its name's layer gets another name", [] { DrawSignAndLetter(); },
     {MillContour, InLayer(1), MillContour, InLayer(0), {Circles, "70 50\r75 50\r\x1B"}, InLayer(0), MillContour, {Texts, "\bI\x1B"}, BackToDrawing,
      MillContour, Output}, NameAndHole},
    {"a wide letter isn't engraved as deep as its plate is cut out", DrawSignAndLetterForEndMill,
     {MillContour, InLayer(1), MillContour, Output}, NameIsEngraved},
    {"a text in a layer that is milled", [] { Write("L"), WriteVectorFile(LayerFileName(0), Rectangle(10, 30, 95, 70)), CountAllLayers(); },
     {MillLayer, Output}, Nothing},
    {"a disc after the groove in it", [] { DrawSquareAway(), StoreToolRecord(1, FlatEngraver); },
     {{Circles, "50 50\r70 50\r\x1B"}, {AsDrawn, "1\r"}, {Circles, "50 50\r80 50\r\x1B"}, InLayer(0), MillContour, Output}, DiscWithGroove},
    {"a wide ring after its part was cut out", DrawSquareAndRingApart, {MillContour, InLayer(1), MillContour, Output}, SquareWithRing},
    {"a hole is drilled after its part was cut out", DrawSquareAndHoleApart, {MillContour, InLayer(1), SelectAll, Holes, Output}, SquareWithHole, {1432}},
    {"a tray keeps the floor of its pocket", DrawSquareAway,
     {{Circles, "50 50\r60 50\r\x1B"}, Holes, {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, Output}, SquareWithFlatPocket, {1408}},
    {"a line is engraved after its part was cut out, all selected", DrawForPocket,
     {{Rectangles, "20 20\r80 80\r\x1B"}, MillContour, {Polylines, "40 50\r60 50\r\x1B\x1B"}, SelectAll, {AsDrawn, "1\r"}, Output}, SquareWithLine},
    {"a tray whose cutter is made less deep for its pocket", DrawSquare,
     {{Circles, "50 50\r60 50\r\x1B"}, Holes, Element(20, 40), MillContour, {LayerTool, "\r\r\r\r\r1\r"}, Element(60, 50), Holes, Output},
     SquareWithFlatPocket, {1408, 1408}},
    {"a hole is milled once more after its part was cut out", DrawSquare,
     {{Circles, "50 50\r54 50\r\x1B"}, InLayer(0), MillContour, Element(54, 50), MillContour, Output}, SquareWithHole},
    {"a tray whose pocket was cut out with it", DrawSquare,
     {{Circles, "50 50\r60 50\r\x1B"}, InLayer(0), MillContour, Element(60, 50), Holes, Output}, SquareWithFlatPocket, {1408}},
    {"a tray whose pocket was cut out with it, cut out anew", [] { DrawSquare(), StoreToolRecord(1, FlatMill); },
     {{Circles, "50 50\r60 50\r\x1B"}, InLayer(0), MillContour, Element(60, 50), {Holes, 3, "1\r"}, InLayer(0), MillContour, Output},
     SquareWithFlatPocket},
    {"rings that hold each other",
     [] { Draw({}); }, {{Circles, "35 50\r60 50\r35 50\r53 50\r65 50\r90 50\r65 50\r83 50\r\x1B"}, MillContour, Output}, RingsAreLinked},
    {"a flange with its bolt circle", [] { Draw(Circle(30) + Bores + Circle(20)); }, {MillContour, Output}, StaysWithout(Circle(30), Bores)},
    {"a flange whose bolt circle has a layer of its own", [] { Draw(Circle(30) + Bores), WriteVectorFile(LayerFileName(2), Circle(20)), CountAllLayers(); },
     {MillContour, Output}, StaysWithout(Circle(30), Bores)},
    {"a panel whose holes are the corners of a drawn frame", [] { Draw(Rectangle(10, 10, 90, 90) + Corners + Rectangle(20, 20, 80, 80)); },
     {MillContour, Output}, StaysWithout(Rectangle(10, 10, 90, 90), Corners)},
    {"a plate with a hole is made smaller, and milled anew", [] { Draw(Rectangle(15, 15, 85, 85) + Circle(10)); },
     {MillContour, Then([] { return Draw(Rectangle(20, 20, 80, 80) + Circle(10)), std::vector<TStep>(); }), MillContour, Output},
     StaysWithout(Rectangle(20, 20, 80, 80), Circle(10)), {}, {Parts}},
    {"a window whose corners are drilled out", [] { Draw(Rectangle(10, 10, 90, 90) + RelievedWindow); }, {MillContour, Output},
     StaysWithout(Rectangle(10, 10, 90, 90), RelievedWindow)},
    {"a plate with a chamfer, which is engraved", [] { DrawChamferedSquare({}); }, {MillContour, MillContour, Output}, ChamferedSquareStays({})},
    {"a plate with a chamfer that nothing engraves", [] { Draw(Rectangle(20, 20, 80, 80) + Rectangle(21, 21, 79, 79)); }, {MillContour, Output},
     SquareStays(3)},
    {"a gasket", [] { Draw(Rectangle(20, 20, 80, 80) + Rectangle(22, 22, 78, 78)); }, {MillContour, Output},
     StaysWithout(Rectangle(20, 20, 80, 80), Rectangle(22, 22, 78, 78))},
    {"a thin round gasket", [] { Draw(Circle(30) + Circle(28.5)); }, {MillContour, Output}, StaysWithout(Circle(30), Circle(28.5))},
    {"a plate with holes and a wide chamfer", [] { Draw(Rectangle(20, 20, 80, 80) + Rectangle(21.5, 21.5, 78.5, 78.5) + Circle(5)); }, {MillContour, Output},
     StaysWithout(Rectangle(20, 20, 80, 80), Circle(5))},
    {"a plate with a chamfer and a window", [] { DrawChamferedSquare(Rectangle(25, 40, 35, 60)); }, {MillContour, MillContour, Output},
     ChamferedSquareStays(Rectangle(25, 40, 35, 60))},
    {"holes with threads, drawn as two circles", [] { Draw(Rectangle(10, 10, 90, 90) + Corners + CornersOf(3.5)); }, {MillContour, Output},
     StaysWithout(Rectangle(10, 10, 90, 90), Corners)},
    {"a wheel whose spokes hold its hub",
     [] { Draw(Circle(40) + Circle(30) + Circle(8) + Rectangle(48, 56, 52, 80) + Rectangle(48, 18, 52, 44)); }, {MillContour, Output}, WheelStays},
    {"a groove along a line, after its part was cut out", [] { DrawSquare(), StoreToolRecord(1, BlindMill); },
     {MillContour, InLayer(1), {Circles, "50 50\r65 50\r\x1B"}, AsDrawn, Output}, SquareWithGroove},
    {"a groove from edge to edge, after its part was cut out", [] { DrawSquare(), StoreToolRecord(1, BlindMill); },
     {MillContour, InLayer(1), {Polylines, "20 50\r80 50\r\x1B\x1B"}, AsDrawn, Output}, SquareInHalves},
    {"a groove along a line, before its part is cut out", [] { DrawSquare(), StoreToolRecord(1, BlindMill); },
     {InLayer(1), {Circles, "50 50\r65 50\r\x1B"}, AsDrawn, InLayer(0), MillContour, Output}, SquareWithGroove},
    {"a hole is sunk after its part was cut out", DrawSquare,
     {{Circles, "50 50\r52.5 50\r\x1B"}, InLayer(0), MillContour, Element(52.5f, 50), Holes, Output}, SquareWithSunkHole, {1403}},
    {"a screw hole is sunk before there are any tools", DrawSquareWithoutTools,
     {{Circles, "50 50\r52.25 50\r\x1B"}, Element(52.25f, 50), Holes, InLayer(0), MillContour, Output}, SquareWithSunkScrewHole, {1403}},
    {"a hole is sunk before its part is cut out", DrawSquare,
     {{Circles, "50 50\r52.5 50\r\x1B"}, Element(52.5f, 50), Holes, InLayer(0), MillContour, Output}, SquareWithSunkHole, {1403}},
    {"a thread after its part was cut out", DrawSquareForThread,
     {{Circles, "50 50\r51.65 50\r\x1B"}, InLayer(0), MillContour, Element(51.65f, 50), Holes, Output}, ThreadInItsHole, {4167}},
    {"a thread before its part is cut out", DrawSquareForThread,
     {{Circles, "50 50\r51.65 50\r\x1B"}, Element(51.65f, 50), Holes, InLayer(0), MillContour, Output}, ThreadInItsHole, {4167}},
    {"a thread after its core hole was milled by itself", DrawSquareForThread,
     {{Circles, "50 50\r52.1 50\r\x1B"}, Element(52.1f, 50), Holes, Element(52.1f, 50), Holes, InLayer(0), MillContour, Output}, ThreadInItsHole,
     {1432, 4167}},
    {"a thread in a circle as wide as its screw", DrawSquareForThread,
     {{Circles, "50 50\r52 50\r\x1B"}, Element(52, 50), Holes, InLayer(0), MillContour, Output}, ThreadInCoreHole, {4167}},
    {"a thread in a circle as wide as its screw, after its part was cut out", DrawSquareForThread,
     {{Circles, "50 50\r52 50\r\x1B"}, InLayer(0), MillContour, Element(52, 50), Holes, MillContour, Output}, ThreadInCoreHole, {4167}},
    {"a hole that gets a thread", DrawSquareWithThread, {MillContour, Output},
     [](double x, double y) { return std::hypot(x - 50, y - 50) < 1.2 ? Any : SquareWithHole(x, y); }},
    {"two squares in a layer that is milled", [] { Draw(Rectangle(10, 10, 40, 40) + Rectangle(60, 10, 90, 40)); }, {MillLayer, Output}, TwoSquaresStay},
    {"a pocket", DrawSquare, {SelectAll, Holes, Output}, SquareGoes, {1408}},
    {"a pocket and its island", DrawSquareForPocket, AfterPocket({}), SquareWithPocket(Circle(28) + Circle(20))},
    {"a pocket gets a smaller island", DrawSquareForPocket,
     AfterPocket({Element(70, 50), Delete, {Circles, "50 50\r66 50\r\x1B"}, MillContour}), SquareWithPocket(Circle(28) + Circle(16))},
    {"the island of a pocket is moved", DrawSquareForPocket,
     AfterPocket({Element(70, 50), {MoveSelected, 2, "50 50\r3 0\r"}, MillContour}), SquareWithPocket(Circle(28) + Circle(53, 50, 20))},
    {"a pocket gets another outline", DrawSquareForPocket,
     AfterPocket({Element(78, 50), Delete, {Circles, "50 50\r75 50\r\x1B"}, MillContour}), SquareWithPocket(Circle(25) + Circle(20))},
    {"a pocket loses its island", DrawSquareForPocket, AfterPocket({Element(70, 50), Delete, MillContour}), SquareWithPocket(Circle(28))},
    {"a pocket gets a second island", DrawSquareForPocket,
     AfterPocket({{Circles, "50 74\r51 74\r\x1B"}, MillContour}), SquareWithPocket(Circle(28) + Circle(20) + Circle(50, 74, 1))},
    {"a pocket with a depth of its own gets another island", [] { DrawSquareAway(), StoreToolRecord(0, {}); },
     {{Circles, "50 50\r78 50\r50 50\r65 50\r\x1B"}, InLayer(0), MillContour, {Rectangles, "20 20\r80 80\r\x1B"}, MillContour,
      InLayer(16), {PathTools, "\r\r\r\r\r1\r"}, InLayer(0), Element(65, 50), Delete, {Circles, "50 70\r52 70\r\x1B"}, MillContour, Output},
     SquareWithPocket(Circle(28) + Circle(50, 70, 2), 2), {7630}},
    {"a groove in passes gets a depth of its own", DrawSquareAway,
     {{Circles, "50 50\r78 50\r50 50\r72 50\r\x1B"}, MillContour, {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, {DepthPasses, "1\r"},
      InLayer(16), {PathTools, "\r\r\r\r\r1\r"}, InLayer(0), MillContour, Output}, SquareWithPocket(Circle(28) + Circle(22)), {7630}},
    {"a pocket with a depth of its own keeps its floor when its part gets extra depth", DrawSquareAway,
     {{Circles, "50 50\r60 50\r\x1B"}, MillContour, {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, InLayer(16), {PathTools, "\r\r\r\r\r1\r"},
      {DepthPasses, "0.6\r"}, Output}, [](double x, double y) { return SquareWithFlatPocket(x, y) == 3 ? 3.6 : SquareWithFlatPocket(x, y); }, {7630}},
    {"a narrow pocket gets another island", [] { DrawSquareForPocket(), StoreToolRecord(1, ThickFlatMill); },
     {MillContour, InLayer(1), {Circles, "50 50\r61.9 50\r\x1B"}, {Rectangles, "48 49\r50 51\r\x1B"}, InLayer(1), MillContour, Element(50, 50), Delete,
      {Rectangles, "51 49\r53 51\r\x1B"}, MillContour, Output}, SquareWithPocket(Circle(11.9) + Rectangle(51, 49, 53, 51))},
    {"a pocket with islands is milled twice", [] { Draw(Circle(8)), StoreToolRecord(0, Engraver); },
     {{Rectangles, "20 30\r80 70\r\x1B"}, Holes, Element(20, 50), Holes, Output},
     [](double x, double y) { return GroundIsSunk(Circle(8), x, y); }, {1408, 1408}, {Sunk}},
    {"a pocket is milled around a word of single lines", [] { WriteName(), StoreToolRecord(0, Engraver); },
     {{Rectangles, "10 30\r90 70\r\x1B"}, Holes, Output}, Nothing, {1408}},
    {"one of two squares is raised", [] { Draw(Rectangle(10, 10, 40, 40) + Rectangle(60, 10, 90, 40)), StoreToolRecord(1, EndMillBeside); },
     {Element(10, 20), MillContour, InLayer(0), Output}, TwoSquaresStay, {1549}},
    {"a square is cut out as a part, and then as an opening", DrawSquare, {MillContour, SelectAll, Holes, Output}, Nothing, {1406}},
    {"a pocket by its property around a word", [] { Write("LI", "LatoB.HZE", 50), StoreToolRecord(0, Engraver); },
     {{Rectangles, "20 30\r80 70\r\x1B"}, HoleProperty, Output}, Nothing, {1408}},
    {"a tray with screw holes, its pocket first", [] { DrawForPocket(), Draw(Rectangle(10, 20, 90, 80) + ScrewHoles); },
     {{Rectangles, "20 30\r80 70\r\x1B"}, Holes, InLayer(0), MillContour, Output}, TrayWithScrewHoles, {1408}},
    {"the holes of a finished plate are moved over its rim", [] { Draw(Rectangle(10, 20, 90, 80)); },
     {MillContour, InLayer(1), {Circles, "15 25\r17.5 25\r85 75\r87.5 75\r\x1B"}, InLayer(1), MillContour, SelectAll,
      {MoveSelected, 2, "50 50\r4 0\r"}, InLayer(1), MillContour, Output}, Nothing},
    {"rings in the plate's own layer, around holes of another one",
     DrawPanel(Rectangle(10, 20, 90, 70) + AroundHoles, Circle(25, 45, 5) + Circle(75, 45, 5), {}),
     {MillContour, InLayer(1), MillContour, Output}, PlateStays(PlateWithHoles)},
    {"rings around a panel's knobs, in the engraver's layer", DrawPanel(PlateWithHoles, AroundHoles, FlatEngraver),
     {MillContour, InLayer(1), MillContour, Output}, PlateWithLines(PlateWithHoles, AroundHoles)},
    {"rings around a panel's knobs and their names, before there are any tools", [] {
         Write("AB", "LatoB.HZE", 50, 8), Letters(), DrawPanel(PlateWithHoles, AroundHoles, {})(), StoreToolRecord(0, {});
         auto names = ReadTextLine(1);
         names.layer = 1, WriteTextLine(1, names), LoadTextStoreHeader();
     }, {MillContour, InLayer(1), MillContour, MillContour, Output}, [](double x, double y) {
         const double ring = DistanceTo(AroundHoles, x, y);
         return ring < 0.2 ? 0.2 : ring < 0.5 || DistanceTo(Letters(), x, y) < 0.5 || Winding(Letters(), x, y) != 0 ? Any : PlateStays(PlateWithHoles, 2)(x, y);
     }},
    {"a frame around a panel's window, in the engraver's layer", DrawPanel(Ground + Window, Frame, FlatEngraver),
     {MillContour, InLayer(1), MillContour, Output}, PlateWithLines(Ground + Window, Frame)},
    {"screws' heads in a layer of their own, whose tool can't sink them", DrawPanel(PlateWithHoles, AroundHoles, {}),
     {MillContour, InLayer(1), MillContour, Output}, PlateStays(PlateWithHoles)},
    {"screws' heads in a layer of their own, which is milled first", DrawPanel(PlateWithHoles, AroundHoles, {}),
     {InLayer(1), MillContour, InLayer(0), MillContour, Output}, PlateStays(PlateWithHoles)},
    {"screws' heads in the layer of a cutter that goes less deep", DrawPanel(PlateWithHoles, AroundHoles, FlatMill),
     {MillContour, InLayer(1), MillContour, Output}, [](double x, double y) {
         const double away = std::hypot(std::abs(x - 50) - 25, y - 45);
         return away < 7.8 ? away < 5.2 ? Any : 1 : away < 8.2 ? Any : PlateStays(PlateWithHoles)(x, y);
     }},
    {"the opening for a fan in a layer of its own, between its screws", DrawPanel(Rectangle(10, 10, 90, 90) + CornersOf(2), Circle(27), {}),
     {MillContour, InLayer(1), {MillContour, "\x01l"}, Output}, PlateStays(Rectangle(10, 10, 90, 90) + CornersOf(2) + Circle(27))},
    {"the sunk head of a screw in a layer of its own, which is milled once more",
     [] { DrawSinkerBesideMill(), WriteVectorFile(LayerFileName(0), Rectangle(20, 20, 80, 80)), CountAllLayers(); },
     {{Circles, "50 50\r52 50\r\x1B"}, InLayer(0), MillContour, InLayer(2), {Circles, "50 50\r54 50\r\x1B"}, Element(54, 50), Holes, InLayer(2), MillContour,
      Output}, SquareWithSunkScrew<2.0>, {1403}},
    {"a finished plate becomes thicker, and its hole in another layer isn't milled anew", DrawSquare,
     {{LayerTool, "\r\r\r\r\r2\r"}, MillContour, InLayer(1), {Circles, "50 50\r54 50\r\x1B"}, InLayer(1), MillContour, InLayer(0),
      {LayerTool, "\r\r\r\r\r3\r"}, MillContour, Output}, SquareWithHole},
    {"a finished plate becomes thicker, with a screw hole that was sunk by the end mill", DrawSquare,
     {{LayerTool, "\r\r\r\r\r2.6\r"}, MillContour, {Circles, "50 50\r54 50\r\x1B"}, Element(54, 50), Holes, InLayer(0),
      {LayerTool, "\r\r\r\r\r3\r"}, MillContour, Output},
     [](double x, double y) { return std::hypot(x - 50, y - 50) < 4.2 ? std::hypot(x - 50, y - 50) < 1.3 ? 3 : Any : SquareWithHole(x, y); }, {1403}},
    {"a V cutter is typed over the end mill of a finished plate, for a name in the same layer", DrawSquare, {MillContour, Then([] {
        StoreToolRecord(0, FlatEngraver), StoreToolRecord(5, EndMill);
        auto line = DefaultTextLine();
        line.font = "LatoB.HZE", line.text = "Ida", line.x = 50, line.y = 40, line.height = 20;
        WriteTextLine(1, line), LoadTextStoreHeader();
        return std::vector<TStep>{};
     }), InLayer(0), MillContour, Output}, [](double x, double y) { return std::abs(y - 50) < 12 && std::abs(x - 50) < 25 ? Any : SquareStays(3)(x, y); }},
    {"an engraver is set deeper after a name was engraved in the layer of its plate", [] {
         DrawSquare(), StoreToolRecord(1, Engraver);
         auto line = DefaultTextLine();
         line.font = "LatoB.HZE", line.text = "I", line.x = 50, line.y = 40, line.height = 20;
         WriteTextLine(1, line), LoadTextStoreHeader();
     }, {MillContour, InLayer(0), MillContour, InLayer(1), {LayerTool, "\r\r\r\r\r0.9\r"}, InLayer(0), MillContour, Output}, [](double x, double y) {
         const double beside = std::max(std::abs(x - 50), std::abs(y - 50) - 9);
         return beside < 0.7 ? 0.9 : beside < 5 ? Any : SquareStays(3)(x, y);
     }},
    {"a drill is set deeper after a hole was drilled in a plate",
     [] { DrawSquare(), StoreToolRecord(1, Drill), PutParam(CutOutBlock, TCutOutParams{.Tool = 1}); },
     {{HolePatterns, 1, "50 50\r"}, InLayer(0), MillContour, InLayer(1), {LayerTool, "\r\r\r\r\r3\r"}, InLayer(0), MillContour, Output},
     [](double x, double y) { return std::hypot(x - 50, y - 50) < 0.7 ? 3 : std::hypot(x - 50, y - 50) < 2 ? Any : SquareStays(3)(x, y); }},
    {"one of two screw holes that were sunk in a finished plate is moved, and milled alone", [] { DrawSquare(), StoreToolRecord(1, Sinker); },
     {{Circles, "35 35\r38 35\r\x1B"}, Element(38, 35), Holes, {Circles, "65 65\r68 65\r\x1B"}, Element(68, 65), Holes, InLayer(0), MillContour, Output,
      Element(38, 35), {MoveSelected, 2, "0 0\r0 20\r"}, MillContour, Output}, [](double x, double y) {
         const double away = std::min(std::hypot(x - 35, y - 55), std::hypot(x - 65, y - 65));
         return away < 1.4 ? 3 : away < 3.2 ? Any : SquareStays(3)(x, y);
     }, {1403, 1403}},
    {"a finished plate gets the holes of a corrected drawing beside the old ones", DrawSquare,
     {{Circles, "50 50\r54 50\r\x1B"}, InLayer(0), MillContour, {Circles, "53 50\r57 50\r\x1B"}, InLayer(0), MillContour, Output}, Nothing},
    {"a screw hole by its property in the floor of a finished tray", [] { DrawForPocket(), Draw(Rectangle(10, 20, 90, 80)); },
     {{Rectangles, "20 30\r80 70\r\x1B"}, Holes, InLayer(0), MillContour, InLayer(3), {Circles, "50 50\r52.5 50\r\x1B"}, HoleProperty, Output},
     [](double x, double y) { return std::hypot(x - 50, y - 50) < 2.2 ? +EndMill.FEt : Any; }, {1408, 1426}},
    {"a circle is engraved into the floor of a pocket", [] { auto deep = Engraver; deep.FEt = 3.5f; DrawSquare(), StoreToolRecord(1, deep); },
     {SelectAll, Holes, InLayer(1), {Circles, "50 50\r60 50\r\x1B"}, AsDrawn, Output},
     [](double x, double y) { return std::abs(std::hypot(x - 50, y - 50) - 10) < 0.4 ? EndMill.FEt + Engraver.FEt : Any; }, {1408}, {Sunk}},
    {"a line is engraved into the floor of a pocket", [] { DrawSquare(), StoreToolRecord(1, Engraver); },
     {SelectAll, Holes, InLayer(1), {Polylines, "35 50\r65 50\r\x1B\x1B"}, AsDrawn, Output}, LineInFloor, {1408}},
    {"a hole", [] { Draw(Moved(AroundCentre(48, [](double) { return 4; }), 0, 50, 50)); }, {SelectAll, Holes, Output}, HoleIsThere, {1432}},
    {"a hole in single lines", [] { Draw(SingleLines(Moved(AroundCentre(48, [](double) { return 4; }), 0, 50, 50))); }, {SelectAll, Holes, Output}, HoleIsThere,
     {1432}},
    {"a hole as wide as its cutter", [] { Draw(Moved(AroundCentre(48, [](double) { return EndMill.FrS; }), 0, 50, 50)); },
     {SelectAll, Holes, Output}, HoleOfCutter, {1432}},
    {"a hole at a point", DrawPoint, {SelectAll, Holes, Output}, SmallHole, {1397}},
    {"a part with open lines in its layer", [] { DrawSquareAway(), StoreToolRecord(1, FlatEngraver); },
     {{Rectangles, "20 20\r80 80\r\x1B"}, {Polylines, "40 40\r60 40\r60 60\r\x1B\x1B"}, MillContour, AsDrawn, Output}, SquareWithAngle},
    {"a hole that goes deeper than its part is cut out", [] { DrawFlat(), StoreToolRecord(1, EndMillBeside); },
     {InLayer(1), {Circles, "50 50\r60 50\r\x1B"}, Holes, InLayer(0), {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, Output}, Nothing, {1408}},
    {"a fold line across a part, for which nobody has made a path", [] { DrawSquareAway(), StoreToolRecord(1, EndMillBeside); },
     {{Rectangles, "20 20\r80 80\r\x1B"}, MillContour, InLayer(1), {Polylines, "20 50\r80 50\r\x1B\x1B"}, Output}, SquareStays(3)},
    {"a stripe across a part, drawn a little longer", [] { DrawSquareAway(), StoreToolRecord(1, FlatEngraver); },
     {{Rectangles, "20 20\r80 80\r\x1B"}, MillContour, InLayer(1), {Rectangles, "10 45\r90 55\r\x1B"}, Output},
     [](double x, double y) { return std::abs(std::abs(y - 50) - 5) < 1 ? Any : SquareStays(3)(x, y); }},
    {"a line within a part, in a layer behind that of its path", [] { DrawSquare(), StoreToolRecord(1, FlatEngraver); },
     {MillContour, InLayer(20), {Polylines, "40 50\r60 50\r\x1B\x1B"}, Output}, SquareWithLine},
    {"a part beside a finished one whose path stays", DrawSquareAway,
     {{Rectangles, "10 10\r40 40\r\x1B"}, MillContour, Output, Then(LeaveOutPaths), {Rectangles, "60 10\r90 40\r\x1B"}, MillContour, Output},
     [](double x, double y) { return x < 50 ? 0 : TwoSquaresStay(x, y); }},
    {"a sheet in a layer of its own, for which nobody has made a path", [] { DrawSquareAway(), ClearNothing(), StoreToolRecord(1, EndMillBeside); },
     {{Rectangles, "20 20\r80 80\r\x1B"}, MillContour, InLayer(1), {Rectangles, "5 5\r95 95\r\x1B"}, Output}, SquareInSheet},
    {"a pointed part at the edge of the plate", [] { Draw(Pentagon()), ClearNothing(); }, {MillContour, Output}, PentagonStays},
    {"a line by its user's only cutter, and then its part is cut out", DrawSquareAway,
     {{Polylines, "40 50\r60 50\r\x1B\x1B"}, AsDrawn, {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, Output}, Nothing},
    {"lines that are milled in the layer of a deep cutter, before their part is drawn", [] { DrawDeepSquare(), WriteVectorFile(LayerFileName(0), {}); },
     {{Polylines, "40 40\r50 60\r60 40\r\x1B\x1B"}, AsDrawn, InLayer(1), {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, InLayer(16), DepthPasses, Output},
     Nothing},
    {"a hole is milled like a part", DrawSquareAndHoleApart, {InLayer(1), MillContour, Output}, SquareWithHole},
    {"openings in a layer of their own, and then their part", DrawSquareAndHoleApart, {InLayer(1), MillContour, InLayer(0), MillContour, Output},
     SquareWithHole},
    {"a large letter that the user's only cutter fits into is no work for a common engraver",
     [] { LoadStartToolLibrary(), WriteLarge("L"), WriteVectorFile(LayerFileName(0), Rectangle(5, 5, 95, 95)), CountAllLayers(); },
     {MillContour, MillContour, Output}, [](double x, double y) {
         return DistanceTo(Letters(), x, y) < 1 ? Any : Winding(Letters(), x, y) != 0 ? HalfOfPart : PlateStays(Rectangle(5, 5, 95, 95))(x, y);
     }},
    {"a large letter and its border, with one cutter",
     [] { WriteLarge("L"), WriteVectorFile(LayerFileName(0), Rectangle(5, 5, 95, 95) + Rectangle(9, 9, 91, 91)), CountAllLayers(); },
     {MillContour, MillContour, Output}, [](double x, double y) {
         const double beside = std::abs(std::max(std::abs(x - 50), std::abs(y - 50)) - 41);
         if (beside < 2) return beside < 1.3 ? HalfOfPart : Any;
         return DistanceTo(Letters(), x, y) < 1 ? Any : Winding(Letters(), x, y) != 0 ? HalfOfPart : PlateStays(Rectangle(5, 5, 95, 95))(x, y);
     }},
    {"holes at the corners of a square", DrawSquare, {SelectAll, HolePatterns, Output}, CornersAreHoles, {2787}},
    {"stones on a square", [] { Draw(Rectangle(20, 20, 80, 80), ThinMill), StoreToolRecord(16, ThinMill); }, {Rhinestones, Output}, BetweenStones, {3963}},
    {"stones closer together than their cutter is thick", [] { DrawSquare(), StoreToolRecord(16, EndMill); }, {Rhinestones, Output}, Nothing, {3963}},
    {"holes that the layer's cutter doesn't fit into", [] { DrawSquare(), TakeThickCutter(), StoreToolRecord(1, EndMillBeside); },
     {SelectAll, HolePatterns, Output}, CornersAreHoles, {2787}},
    {"a part and its hole that is narrower than the cutter", DrawSquare,
     {MillContour, {Circles, "50 50\r51 50\r\x1B"}, HoleProperty, Output}, SquareWithDrilledHole, {1397}},
    {"a part, after foil that was cut by a plotter", [] { DrawSquareAlone(), PutParam(ExportSettingsBlock, TExportSettings{.Exports = {3103, 3107, 3106}}); },
     {MillContour, Output, Output}, SquareStays(EndMill.FEt)},
    {"a slot alone, for a plate that was bought", DrawSlot, {MillContour, Output}, Nothing},
    {"a square has no hole of its size", DrawSquare, {SelectAll, Holes}, Anywhere, {1397}},
    {"a frame close around a part", DrawSquareAlone, {MillContour, {Polylines, "17 17\r83 17\r83 83\r17 83\r\x1B\x1B"}, Output}, SquareInFrame},
    {"a part whose copy got no path", [] { DrawSquareAway(), ClearNothing(); },
     {{Rectangles, "10 10\r30 30\r\x1B"}, MillContour, {Rectangles, "70 70\r90 90\r\x1B"}, Output}, TwoSmallSquaresStay},
    {"holes at points, before there are any tools", [] { Draw(PointsInSquare, {}); }, {Output}, HolesAtPoints},
    {"the pins of a circuit board, in the layer of a cutter",
     [] { Draw({{KindContour, 50, 50}, {KindPoint, 50, 50}, {KindContour, 52.54f, 50}, {KindPoint, 52.54f, 50}}); }, {Output}, Nothing},
    {"drill points in a part, in the layer of an engraver",
     [] { Draw(PointsInSquare + Rectangle(20, 20, 80, 80), FlatEngraver), StoreToolRecord(1, EndMill); }, {MillContour, Output}, Nothing},
    {"holes at points by a drill whose angle wasn't typed", DrawSquareForPlainDrill, {MillContour, Output}, SquareWithPlainHoles},
    {"drill points in a layer of their own, after their part was cut out", DrawSquareAndPointsApart, {MillContour, InLayer(1), AsDrawn, Output},
     SquareWithDrilledHoles},
    {"a hole at a point, with the user's only drill", [] { Draw({{KindContour, 50, 50, 0}, {KindPoint, 50, 50, 0}}, {}), StoreToolRecord(1, Drill); },
     {SelectAll, Holes, Output}, DrilledHole, {1397}},
    {"a hole by its property, with a drill", [] { Draw(Moved(AroundCentre(48, [](double) { return 1.25; }), 0, 50, 50), Drill); },
     {SelectAll, HoleProperty, Output}, DrilledHole, {1397}},
    {"a part by its property, with a drill", [] { Draw(Rectangle(20, 20, 80, 80), Drill); }, {SelectAll, HoleProperty, Output}, Nothing, {1407}},
    {"a hole by the drill of its size", [] { Draw(Moved(AroundCentre(48, [](double) { return 1.25; }), 0, 50, 50)), StoreToolRecord(1, Drill); },
     {SelectAll, Holes, Output}, DrilledHole, {1397}},
    {"screw holes in the layer of the drill of their size", DrawHolesForDrill, {MillContour, InLayer(1), MillContour, Output}, SquareWithHolesForScrews<>},
    {"the same, before their part", DrawHolesForDrill, {InLayer(1), MillContour, InLayer(0), MillContour, Output}, SquareWithHolesForScrews<>},
    {"screw holes in the layer of their part, their drill in another row", DrawPartWithHolesForDrill, {MillContour, Output}, SquareWithHolesForScrews<3>},
    {"the same by \"Mill layer\"", DrawPartWithHolesForDrill, {MillLayer, Output}, SquareWithHolesForScrews<3>},
    {"a helical hole as wide as the common cutter", [] { Draw(Moved(AroundCentre(48, [](double) { return 2; }), 0, 50, 50), {}); },
     {SelectAll, Holes, Output}, SmallRoundHole, {1432}},
    {"a thread by an end mill", [] { Draw(Moved(AroundCentre(48, [](double) { return 3; }), 0, 50, 50)); }, {SelectAll, Holes}, Nothing, {4167}},
    {"a hole far wider than its cutter", [] { Draw(Circle(50, 50, 6), NarrowMill); }, {SelectAll, Holes, Output}, WideHole, {1432}},
    {"a hole far wider than its cutter, by its property", [] { Draw(Circle(50, 50, 6), NarrowMill); }, {SelectAll, HoleProperty, Output}, WideHole, {1432}},
    {"a hole in the layer of a ball cutter, by its property",
     [] { Draw(Circle(50, 50, 2), {.FrText = "Ball 3", .FEt = 3, .FrK = 1.5f, .SnR = 1.5f, .WSt = 1}); }, {SelectAll, HoleProperty, Output}, Nothing, {1397}},
    {"a hole in the layer of a thread mill, by its property", [] { Draw(Circle(50, 50, 2), ThreadMill); }, {SelectAll, HoleProperty, Output}, Nothing, {1397}},
    {"holes and their heads, by their properties in layers of their own", DrawSinkerBesideMill,
     {{Circles, "50 50\r52 50\r\x1B"}, HoleProperty, InLayer(1), {Circles, "50 50\r54 50\r\x1B"}, HoleProperty, Output},
     [](double x, double y) { return std::hypot(x - 50, y - 50) < 4.2 ? SquareWithSunkScrew<2.0>(x, y) : 0; }, {1397, 1403}},
    {"a countersink tool that may go deeper than the sink", [] { Draw(Moved(AroundCentre(48, [](double) { return 4; }), 0, 50, 50), Sinker); },
     {SelectAll, Holes, Output}, SunkHole, {1403}},
    {"the edge of a part with a letter gets a bevel, before there are any tools", [] { Write("I", "LatoB.HZE", 45), Draw(Rectangle(20, 20, 80, 80), {}); },
     {Edges, Output}, SquareWithEdge, {4194}},
    {"a sunk hole", [] { Draw(Moved(AroundCentre(48, [](double) { return 4; }), 0, 50, 50), Pointed); }, {SelectAll, Holes, Output}, NothingBesideHole, {1403}},
    {"two squares, of which the last is still selected", DrawSquareAway,
     {{Rectangles, "10 10\r40 40\r\x1B"}, {Rectangles, "60 10\r90 40\r\x1B"}, MillContour, Output}, TwoSquaresStay},
    {"a hole in a square that was milled before", DrawSquareAway,
     {{Rectangles, "20 20\r80 80\r\x1B"}, MillContour, {Circles, "50 50\r54 50\r\x1B"}, MillContour, Output}, SquareWithHole},
    {"copies in a row", [] { DrawSquareAway(), ClearNothing(); },
     {{Rectangles, "10 10\r20 20\r\x1B"}, SelectAll, CopyMenu, MillContour, Output}, CopiesStay, {1722}},
    {"copies in a row, after a name was engraved", [] { Draw({}, Pointed), ClearNothing(), StoreToolRecord(1, EndMillBeside); },
     {{Rectangles, "10 10\r20 20\r\x1B"}, SelectAll, CopyMenu, MillContour, Output}, CopiesStay, {1722}},
    {"two parts closer together than the cutter is wide, by their properties", [] { Draw(Rectangle(20, 20, 49, 80) + Rectangle(51, 20, 80, 80)); },
     {SelectAll, HoleProperty, Output}, Nothing, {1407}},
    {"a part that lies there twice, by its property", [] { Draw(Rectangle(20, 20, 80, 80) + Rectangle(20, 20, 80, 80)); },
     {SelectAll, HoleProperty, Output}, SquareStays(3), {1407}},
    {"discs with hardly anything between them, each on a tab", DrawDiscsForTabs, {MillContour, HoldingTabs, Output}, Nothing},
    {"two parts closer together than the cutter is wide", [] { DrawSquareAway(), ClearNothing(); },
     {{Rectangles, "20 20\r49 80\r51 20\r80 80\r\x1B\x1B"}, SelectAll, MillContour, Output}, PartedInMiddle},
    {"a square is cut out with another cutter, whose row is less deep", [] { DrawSquareAlone(), StoreToolRecord(1, FlatMill); },
     {MillContour, {MillContour, "1\r"}, Output}, SquareStays(3)},
    {"two parts with a common edge", [] { DrawSquareAway(), ClearNothing(); },
     {{Rectangles, "20 20\r50 50\r50 20\r80 50\r\x1B\x1B"}, SelectAll, MillContour, Output}, PartedInMiddle},
    {"a square is milled once more", DrawSquare, {MillContour, MillContour, Output}, SquareStays(3)},
    {"a square after its hole, which was milled as a layer after a picture", [] {
         DrawSquareAndHoleApart();
         StoreToolRecord(1, FlatEngraver), WriteVectorFile(LayerFileName(2), Star(5, 65, 65)), CountAllLayers();
     }, {InLayer(2), MillLayer, InLayer(1), MillLayer, InLayer(0), MillLayer, Output},
     [](double x, double y) { return std::hypot(x - 65, y - 65) < 15 ? Any : SquareWithHole(x, y); }},
    {"a square after its hole", DrawSquare, {{Circles, "50 50\r54 50\r\x1B"}, Holes, MillContour, Output}, SquareWithHole, {1432}},
    {"a square whose hole lies in another layer", DrawSquareAndHoleApart, {MillContour, Output}, SquareWithHole},
    {"a square, then its hole in another layer", [] { DrawSquareAndHoleApart(), ClearNothing(); },
     {MillContour, InLayer(1), MillContour, Output}, SquareWithHole},
    {"a pocket, then the square around it", DrawSquareAroundPocket, {InLayer(1), MillContour, InLayer(0), MillContour, Output}, SquareWithHole},
    {"openings as wide as the cutter", DrawFittingOpenings, {MillContour, Output}, SquareWithFittingOpenings},
    {"a keyway as wide as the cutter", [] { Draw(Circle(30) + Circle(10) + Keyway); }, {MillContour, Output}, BoreWithKeyway},
    {"a keyway that its cutter doesn't fit into", [] { Draw(Circle(30) + Circle(10) + Keyway), TakeThickCutter(); }, {MillContour, Output}, Nothing},
    {"a keyway that the thinner of two cutters fits into",
     [] { Draw(Circle(30) + Circle(10) + Keyway), TakeThickCutter(), StoreToolRecord(1, EndMillBeside); }, {MillContour, Output}, BoreWithKeyway},
    {"a gear whose cutter doesn't fit between its teeth", [] { Draw(Circle(20) + Around(24, Rectangle(19, -1.5, 23, 1.5))); }, {MillContour, Output}, Nothing},
    {"a gear whose teeth would run together", [] { Draw(Gear(1)); }, {MillContour, Output}, Nothing},
    {"a gear gets a cutter that reaches between its teeth", [] { Draw(Gear(2.5), {}); }, {MillContour, Output}, GearHasTeeth},
    {"two round parts as far apart as the cutter is thick", [] { Draw(RoundPair); }, {MillContour, Output}, StaysWithout(RoundPair, {})},
    {"a handle that ends where it touches its disc", [] { Draw(DiscWithHandle); }, {MillContour, Output}, StaysWithout(DiscWithHandle, {})},
    {"a hole that the cutter doesn't fit into", DrawSquareWithNarrowHole, {MillContour, Output}, SquareWithNarrowHole},
    {"a hole that the first cutter didn't fit into", [] { DrawSquareWithNarrowHole(), StoreToolRecord(1, ThinnerMill); },
     {MillContour, Element(51, 50), {MillContour, "1\r"}, Output}, SquareWithNarrowHole},
    {"a small triangle in a disc", [] { Draw(Triangle() + Moved(AroundCentre(72, [](double) { return 30; }), 0, 50, 50)), TakeThickCutter(); },
     {MillContour, Output}, DiscWithTriangle},
    {"an inlay", DrawSquare, {Inlays, Output}, SquareStays(3), {2952}},
    {"the seat for an inlay with a shoulder, before its part is cut out", DrawSquareAndFigureApart, {InLayer(1), Inlays, InLayer(0), MillContour, Output},
     [](double x, double y) { return std::max(std::abs(x - 50), std::abs(y - 50)) < 15.2 ? Any : SquareStays(3)(x, y); }, {2953}},
    {"the pocket for an inlay, in a part that was cut out", DrawSquareAndFigureApart, {MillContour, InLayer(1), Inlays, Output},
     SquareWithEngraved(Rectangle(35, 35, 65, 65), HalfOfPart), {2952}},
    {"the pocket for an inlay, in a part that was cut out, and then the piece for it", [] {
         DrawSquareAndFigureApart();
         StoreToolRecord(2, FlatEngraver), WriteVectorFile(LayerFileName(2), Line(25, 28, 75, 28)), CountAllLayers();          // on the part
     }, {MillContour, InLayer(1), Inlays, Inlays, Output}, [](double x, double y) {
         const double away = DistanceTo(Rectangle(35, 35, 65, 65), x, y);
         return away > 4 || (away > 0.5 && std::max(std::abs(x - 50), std::abs(y - 50)) < 15) ? 0 : away > 0.5 && away < 2.5 ? +EndMill.FEt : Any;
     }, {2952, 2952}},
    {"the pocket for an inlay in a finished part and the piece for it, and then the part once more", DrawSquareAndFigureApart,
     {MillContour, InLayer(1), Inlays, Inlays, InLayer(0), MillContour, Output}, SquareWithEngraved(Rectangle(35, 35, 65, 65), HalfOfPart), {2952, 2952}},
    {"the pocket for an inlay, where an opening was cut with its part", [] { Draw(Rectangle(20, 20, 80, 80) + Rectangle(35, 35, 65, 65)); },
     {MillContour, Element(35, 50), Inlays, Output, InLayer(0), MillContour, Output}, SquareWithEngraved(Rectangle(35, 35, 65, 65), HalfOfPart), {2952}},
    {"the pocket for an inlay, in a part that was cut out, and the piece for it beside that", [] {
         WriteVectorFile(LayerFileName(1), Rectangle(15, 35, 41, 61)), WriteVectorFile(LayerFileName(2), Rectangle(65, 35, 91, 61));
         Draw(Rectangle(5, 20, 55, 80));
     }, {MillContour, InLayer(1), Inlays, InLayer(2), Inlays, Output}, [](double x, double y) { return x > 66 && x < 90 && y > 36 && y < 60 ? 0 : Any; },
     {2952, 2952}},
    {"an inlay, and the pocket for it", DrawSquare, {Inlays, Inlays, Output}, SquareGoes, {2952, 2952}},
    {"the pocket for an inlay that is less deep than first thought", DrawSquare,
     {Inlays, Inlays, {LayerTool, "\r\r\r\r\r2\r"}, Inlays, Output},
     [](double x, double y) { return SquareGoes(x, y) == 3 ? 2 : SquareGoes(x, y); }, {2952, 2952, 2952}},
    {"a square beside an inlay", DrawSquareAway,
     {{Rectangles, "10 10\r40 40\r\x1B"}, SelectAll, Inlays, Inlays, {Rectangles, "60 10\r90 40\r\x1B"}, MillContour, Output}, PocketAndSquare, {2952, 2952}},
    {"a part around a sunk screw hole, whose head was drawn", [] { Draw({}, {}); },
     {{Circles, "50 50\r54 50\r\x1B"}, Element(54, 50), Holes, {Rectangles, "20 20\r80 80\r\x1B"}, InLayer(0), MillContour, Output},
     SquareWithSunkHead, {1403}},
    {"a part around a screw hole, of which the head alone was drawn", DrawSinkerBesideMill,
     {{Circles, "50 50\r54 50\r\x1B"}, Element(54, 50), Holes, {Rectangles, "20 20\r80 80\r\x1B"}, InLayer(0), MillContour, Output},
     SquareWithSunkScrew<1.6>, {1403}},
    {"a part around a screw hole that was drawn with its head", DrawSinkerBesideMill,
     {{Circles, "50 50\r54 50\r50 50\r52 50\r\x1B"}, Holes, {Rectangles, "20 20\r80 80\r\x1B"}, InLayer(0), MillContour, Output},
     SquareWithSunkScrew<2.0>, {1403}},
    {"a screw's head is sunk once more", DrawSinkerBesideMill,
     {{Circles, "50 50\r54 50\r\x1B"}, Element(54, 50), Holes, Element(54, 50), Holes, {Rectangles, "20 20\r80 80\r\x1B"}, InLayer(0), MillContour, Output},
     SquareWithSunkScrew<1.6>, {1403, 1403}},
    {"a screw's head is sunk once more after a larger one", DrawSinkerBesideMill,
     {{Circles, "50 50\r54 50\r\x1B"}, Element(54, 50), Holes, {Circles, "35 35\r39.5 35\r\x1B"}, Element(39.5f, 35), Holes, Element(54, 50), Holes,
      {Rectangles, "20 20\r80 80\r\x1B"}, InLayer(0), MillContour, Output},
     [](double x, double y) { return std::hypot(x - 35, y - 35) < 5 ? Any : SquareWithSunkScrew<1.6>(x, y); }, {1403, 1403, 1403}, {Parts}},
    {"a screw's head is drawn in another size", DrawSinkerBesideMill,
     {{Circles, "50 50\r54.5 50\r\x1B"}, Element(54.5f, 50), Holes, {Rectangles, "20 20\r80 80\r\x1B"}, InLayer(0), MillContour, Element(54.5f, 50), Delete,
      {Circles, "50 50\r54 50\r\x1B"}, Element(54, 50), Holes, InLayer(0), MillContour, Output}, SquareWithSunkScrew<1.6>, {1403, 1403}, {Parts}},
    {"a pocket is milled once more after its drawing was opened again",
     [] { Draw(Rectangle(20, 20, 80, 80) + Circle(10)), StoreToolRecord(1, FlatMill), PutParam(CutOutBlock, TCutOutParams{.Tool = 1}); },
     {Element(60, 50), Holes, InLayer(0), MillContour, SaveUnder, NewDrawing, Open, Element(60, 50), Holes, InLayer(0), Output},
     SquareWithFlatPocket, {1408, 1408}},
    {"a part whose lines were deleted gets a hole", [] { DrawSquare(), DeleteMilledLines(); },
     {MillContour, {Circles, "50 50\r54 50\r\x1B"}, InLayer(0), MillContour, Output}, SquareWithHole, {}, {Opening}},
    {"a disc with a hole isn't the head of its screw", [] { DrawSinkerBesideMill(), Draw(Circle(20) + Circle(2)); }, {SelectAll, Holes, MillContour, Output},
     DiscWithSunkScrew, {1403}},
    {"a part is moved after it got one more hole like the first", [] { DrawSquareAlone(), Draw(Rectangle(10, 10, 70, 70) + Circle(25, 25, 4)); },
     {MillContour, {Circles, "40 40\r44 40\r\x1B"}, {MillContour, 1, ""}, SelectAll, {MoveSelected, 2, "10 10\r10 10\r"}, InLayer(0), MillContour, Output},
     SquareWithTwoHoles, {}},
    {"a part's path is copied, and then the part gets a hole", DrawSquareAway,
     {{Rectangles, "10 10\r20 20\r\x1B"}, MillContour, InLayer(16), SelectAll, CopyMenu, InLayer(0), {Circles, "15 15\r17 15\r\x1B"}, InLayer(0), MillContour,
      Output}, PathWasCopied, {1722}},
    {"parts are distributed on the plate", DrawSmallSquare, {Distribute, MillContour, Output}, DistributedPartStays},
    {"parts are distributed on the plate, and go out without a path", DrawSmallSquare, {Distribute, Output}, DistributedPartStays},
    {"parts are distributed on the plate, and another thickness is entered then", [] { Draw(Rectangle(40, 40, 60, 60)); },
     {Distribute, MillContour, InLayer(0), {LayerTool, "\r\r\r\r\r5\r"}, Output}, Nothing},
    {"a cutter was copied to another row, and got another depth there", [] { DrawSquare(), StoreToolRecord(20, EndMill); },
     {InLayer(20), {LayerTool, "\r\r\r\r\r1\r"}, InLayer(0), MillContour, Output}, SquareStays(3)},
    {"parts are distributed on the plate, and get another cutter then", DrawSmallSquare,
     {Distribute, MillContour, {LayerTool, "\r2\r2\r"}, Output}, Nothing},
    {"a part is distributed after it was milled", [] { Draw(Rectangle(5, 5, 45, 25)); }, {MillContour, Distribute, MillContour, Output},
     PlateStays(Rectangle(7, 7, 27, 47))},
    {"a small round tag with its number", [] { Write("7", "LatoB.HZE", 50, 8), Draw(Circle(50, 44, 9), {}); }, {MillContour, MillContour, Output},
     [](double x, double y) {
         const double away = std::hypot(x - 50, y - 44);
         if (away > 8) return away < 9.5 || away > 11 ? Any : 2;
         return Winding(Letters(), x, y) != 0 || DistanceTo(Letters(), x, y) < 0.5 ? Any : 0;
     }},
    {"name tags are distributed on the plate", DrawNameTags, {Distribute, MillContour, MillContour, Output}, NameTagsAreEngraved},
    {"name tags are distributed on the plate, and engraved as drawn", DrawNameTags, {Distribute, MillContour, AsDrawn, Output}, NameTagsAreEngraved},
    {"the laser hatches a square", DrawSquare, {LaserHatch, Output}, Nothing},
    {"a relief is milled", ShapeBlock, {ReliefEditor, MillRelief, ReliefOutput}, BlockStands},
    {"a relief of yesterday is saved again, and milled", ShapeBlockInSquare,
     {SaveUnder, NewDrawing, Open, Save, Open, ReliefEditor, MillRelief, ReliefOutput}, BlockStands},
    {"a relief is milled after it was roughed", ShapeBlock, {ReliefEditor, RoughRelief, MillRelief, ReliefOutput}, BlockStands},
    {"a part isn't cut out above the ground of its relief", ShapeBlockInSquare,
     {ReliefEditor, MillRelief, ReliefOutput, BackToDrawing, MillContour, Output}, BlockStands},
    {"a part stays around its relief when the drawing is moved", ShapeBlockInDeepSquare,
     {ReliefEditor, MillRelief, ReliefOutput, BackToDrawing, MillContour, {ChangeLayout, 10, "7\r5\r\x01\x1B"}, Output}, BlockIsWhole},
    {"a part isn't cut out less deep than the relief in it", [] { ShapeBlock(), Draw({}, {}); },
     {ReliefEditor, MillRelief, ReliefOutput, BackToDrawing, {Rectangles, "5 15\r55 65\r\x1B"}, MillContour, Output}, BlockAlone},
    {"a part isn't cut out before the relief in it", ShapeBlockInSquare, {ReliefEditor, MillRelief, BackToDrawing, MillContour, Output}, Nothing},
    {"a drawing after a relief", [] { ShapeBlock(), DrawSmallSquare(); },
     {ReliefEditor, MillRelief, ReliefOutput, BackToDrawing, NewDrawing, {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, Output}, SquareStays(3)},
    {"a relief isn't engraved along its outline", [] { Draw(Arrow(), FlatEngraver), ShapeByObjects({Arrow()}); }, {Output}, Nothing},
    {"a part is cut out around the reliefs in it", DrawSquareWithReliefs, {MillContour, Output}, SquareWithOpening},
    {"a part is cut out around the reliefs in it while all is selected", DrawSquareWithReliefs, {SelectAll, MillContour, Output}, SquareWithOpening},
    {"a relief is roughed", ShapeBlock, {ReliefEditor, RoughRelief, ReliefOutput}, Anywhere},
    {"a relief is finished alone", ShapeBlock, {ReliefEditor, FinishRelief, ReliefOutput}, BlockStands},
    {"a relief is milled in passes", ShapeBlock, {ReliefEditor, MillInPasses, ReliefOutput}, BlockStands},
    {"a relief is cut as terraces", ShapeBlock, {ReliefEditor, PassContours, ReliefOutput}, Anywhere},
    {"own cutters that stand behind those of the layers",
     [] { DrawSquare(), StoreToolRecord(0, {}), StoreToolRecord(51, EndMillBeside); }, {MillContour, Output}, SquareStays(3)},
    {"a stamp", DrawSquare, {Stamps, MillStamp, StampOutput}, SquareStays(3)},
    {"a letter under a wide pointed cutter", [] { Write("K", "LatoB.HZE"), StoreToolRecord(0, WidePointed); }, {Output}, Nothing},
    {"a stamp of a text", [] { Write("L", "LatoB.HZE"); }, {Stamps, MillStamp, StampOutput}, MirroredTextStays},
    {"a stamp of letters that are lines by now", [] { Write("L", "LatoB.HZE"), TurnTextIntoLines(); }, {Stamps, MillStamp, StampOutput}, MirroredTextStays},
    {"a stamp of a text before there are any tools", [] { Write("L", "LatoB.HZE"), StoreToolRecord(0, {}); }, {Stamps, MillStamp, StampOutput}, FlatTextStays},
    {"a stamp of a text in a frame", WriteInFrame, {Stamps, MillStamp, StampOutput}, MirroredTextInFrame},
    {"a stamp of a star in a disc", [] { Draw(Star(4, 50, 50) + Circle(25)); }, {Stamps, MillStamp, StampOutput}, [](double x, double y) {
         return std::min(DistanceTo(Star(4, 50, 50), x, y), DistanceTo(Circle(25), x, y)) < 2 ? Any : Winding(Star(4, 50, 50), x, y) != 0 ? 0 :
                std::hypot(x - 50, y - 50) < 25 ? +EndMill.FEt : 0;
     }},
    {"a text that is sunk into its plate", [] { WriteInFrame(), SinkStamps(); }, {Stamps, MillStamp, StampOutput}, TextIsEngraved},
    {"two texts that are sunk into their plates", [] { WriteInTwoFrames(), SinkStamps(); }, {Stamps, MillStamp, StampOutput}, TextIsEngraved},
    {"letters that are lines by now are sunk into their plate", [] { SinkLinesInFrame("B", Rectangle(10, 30, 95, 70)); },
     {Stamps, MillStamp, StampOutput}, TextIsEngraved},
    {"letters that are lines by now are sunk", [] { SinkLinesInFrame("B", {}); }, {Stamps, MillStamp, StampOutput}, TextIsEngraved},
    {"an arrow is sunk into its disc", [] { Draw(Arrow() + Circle(65, 50, 25)), SinkStamps(); }, {Stamps, MillStamp, StampOutput}, ArrowIsSunk},
    {"a tag with an ear, whose hole lies across the tag's edge", [] { Draw(Tag + HoleOfTag); }, {MillContour, Output}, StaysWithout(Tag, HoleOfTag)},
    {"a tag whose ear has a slot for a strap, drawn the other way round", [] { Draw(Tag + Turned(SlotOfTag)); }, {MillContour, Output},
     StaysWithout(Tag, SlotOfTag)},
    {"a comb, its slots drawn up to the edge", [] { Draw(Comb + SlotsOfComb); }, {MillContour, Output}, StaysWithout(Comb, SlotsOfComb)},
    {"the same, drawn a hair beyond it", [] { Draw(Comb + Moved(SlotsOfComb, 0, 0, 0.005f)); }, {MillContour, Output}, StaysWithout(Comb, SlotsOfComb)},
    {"a hole that ends a hair beyond the edge", [] { Draw(Rectangle(20, 20, 80, 80) + Circle(75.005f, 50, 5)); }, {MillContour, Output},
     [](double x, double y) { return std::abs(x - 80) < 1 ? Any : StaysWithout(Rectangle(20, 20, 80, 80), Circle(75, 50, 5))(x, y); }},
    {"a dial's figures in single lines, of which some are closed",
     [] { Draw(Rectangle(20, 20, 80, 80) + Seven + Zero + Moved(Zero, 0, 40, 0)), StoreToolRecord(1, FlatEngraver); }, {MillContour, Output},
     [](double x, double y) { return DistanceTo(Seven + Zero + Moved(Zero, 0, 40, 0), x, y) < 0.5 ? Any : SquareStays(EndMill.FEt)(x, y); }},
    {"the next number in single lines, whose first figure stays",
     [] { Draw(Rectangle(20, 20, 80, 80) + One + Moved(One, 0, 20, 0)), StoreToolRecord(1, FlatEngraver); },
     {MillContour, FileComes(Rectangle(20, 20, 80, 80) + One + Seven), MillContour, Output},
     [](double x, double y) { return DistanceTo(One + Seven, x, y) < 1 ? Any : SquareStays(EndMill.FEt)(x, y); }},
    {"a notch that is drawn beyond the edge", [] { Draw(Comb + Rectangle(45, 60, 50, 82)); }, {MillContour, Output},
     StaysWithout(Comb, Rectangle(45, 60, 50, 80))},
    {"a cable comb or a castle: shapes lie half beyond the edge", [] { Draw(Comb + CableSlots(86)); }, {MillContour, Output}, Nothing},
    {"the walls of a box, side by side", [] { Draw(BoxWalls); }, {MillContour, Output}, StaysWithout(BoxWalls, {})},
    {"a ribbon across a disc", [] { Draw(Circle(50, 50, 25) + Rectangle(20, 45, 80, 55)); }, {MillContour, Output},
     StaysWithout(Circle(50, 50, 25) + Rectangle(20, 45, 80, 55), {})},
    {"a joint that is sunk up to the edges of its part", [] { Draw(Comb), StoreToolRecord(1, FlatMill); },
     {MillContour, InLayer(1), {Rectangles, "20 20\r80 40\r\x1B"}, MillContour, Output}, SquareWithJoint},
    {"a joint that is sunk as a pocket", [] { Draw(Comb), StoreToolRecord(1, FlatMill); },
     {MillContour, InLayer(1), {Rectangles, "20 20\r80 40\r\x1B"}, SelectAll, Holes, Output}, SquareWithJoint, {1408}},
    {"a part like the first one, in the layer of an engraver", [] { Draw(Rectangle(10, 10, 40, 40), FlatEngraver), StoreToolRecord(1, EndMill); },
     {MillContour, {Rectangles, "60 10\r90 40\r\x1B"}, Output}, TwoSquaresStay},
    {"a part like one that stands on a tab", [] { Draw(Rectangle(35, 20, 65, 45)); },
     {MillContour, HoldingTabs, {Rectangles, "35 60\r65 85\r\x1B"}, MillContour, Output}, TwoOnTabs},
    {"a tab that ends in the cut around the next part", [] { Draw(Rectangle(35, 20, 65, 45) + Rectangle(35, 4, 65, 14)); },
     {MillContour, HoldingTabs, Output}, Nothing},
    {"a text that is sunk after its stamp", [] { Write("L", "LatoB.HZE"); },
     {Stamps, MillStamp, Then([] { return SinkStamps(), std::vector<TStep>(); }), MillStamp, StampOutput}, TextIsEngraved},
    {"a stamp with a sharp point",
     [] { DrawSquare(), StoreToolRecord(0, {.FrText = "V 60", .FEt = 1, .Off = 3, .FWi = 30, .SnR = 3, .VXY = 0.8f, .EVZ = 0.3f, .WSt = 1}); },
     {Stamps, MillStamp, StampOutput}, [](double x, double y) { return BesideSquare(x, y) < 0 ? 0 : Any; }},
    {"a stamp of a text goes out another time", [] { Write("L", "LatoB.HZE"); }, {Stamps, MillStamp, BackToDrawing, Stamps, StampOutput}, MirroredTextStays},
    {"a stamp waits while its user looks for photographs", [] { Write("L", "LatoB.HZE"); },
     {Stamps, MillStamp, BackToDrawing, Photo, Stamps, StampOutput}, MirroredTextStays},
    {"a stamp of a text goes out with the drawing", [] { Write("L", "LatoB.HZE"); }, {Stamps, MillStamp, PathsToLayer, BackToDrawing, Output},
     MirroredTextStays},
    {"a stamp in the drawing, whose square was made smaller since", DrawSquare,
     {Stamps, MillStamp, PathsToLayer, BackToDrawing, SelectAll, {ScaleSelected, 1, "90\r"}, MillContour, Output}, Nothing},
    {"a stamp whose tool got another depth since", DrawSquare, {Stamps, MillStamp, {LayerTool, "\r\r\r\r\r1\r"}, StampOutput}, SquareStays(1)},
    {"a stamp of a text is cut out", [] { Write("L", "LatoB.HZE"); },
     {Stamps, MillStamp, StampOutput, BackToDrawing, InLayer(1), {Rectangles, "5 25\r50 75\r\x1B"}, MillContour, Output}, MirroredTextStays},
    {"a stamp goes out from the drawing", [] { Write("L", "LatoB.HZE"); }, {Stamps, MillStamp, BackToDrawing, Output}, MirroredTextStays},
    {"a stamp of yesterday goes out from its drawing", [] { Write("L", "LatoB.HZE"); },
     {Stamps, MillStamp, BackToDrawing, SaveUnder, NewDrawing, Open, Output, Stamps, StampOutput}, MirroredTextStays},
    {"a sunk text of yesterday is made anew", [] { Write("L", "LatoB.HZE"), SinkStamps(); },
     {Stamps, MillStamp, BackToDrawing, SaveUnder, NewDrawing, Open, Stamps, MillStamp, StampOutput}, TextIsEngraved},
    {"a stamp after a sunk drawing", [] { DrawSquare(), SinkStamps(); },
     {Stamps, MillStamp, BackToDrawing, NewDrawing, {Rectangles, "20 20\r80 80\r\x1B"}, Stamps, MillStamp, StampOutput},
     [](double x, double y) { return BesideSquare(x, y) < 0 ? 0 : Any; }},
    {"a stamp went out, and then its text is another", [] { Write("L", "LatoB.HZE"), StoreToolRecord(0, Pointed); },
     {Stamps, MillStamp, StampOutput, Then([] { return std::ranges::for_each(Programs(), DeleteFileIfThere), std::vector<TStep>(); }),
      BackToDrawing, {Texts, "\bE\x1B"}, BackToDrawing, Output}, Nothing},
    {"a part is cut out after its stamp", DrawSquare, {Stamps, MillStamp, StampOutput, BackToDrawing, MillContour, Output}, SquareStays(3)},
    {"a drawing after a stamp", DrawSmallSquare,
     {Stamps, MillStamp, StampOutput, BackToDrawing, NewDrawing, {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, Output}, SquareStays(3)},
    {"a new sign", [] {}, {NewSign, "Huber\x1B", BackToDrawing}, OnlyText},
    {"signs for a list of names", [] { WriteWholeFile("SERTXT.TXT", "Emil\r\nIda\r\nKarl-Heinz\r\n"); }, {NewSerialSign}, OnlyText, {1205}},
    {"a dial", DrawSquareAway, {Scale, CircularScale, CreateScale, AsDrawn, Output}, OnPlate},
    {"a drawing after one with a pocket", DrawPocket, {MillContour, NewDrawing, {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, Output}, SquareStays(3)},
    {"a second drawing", DrawSmallSquare, {MillContour, Output, NewDrawing, {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, Output}, SquareStays(3)},
    {"lines as drawn in a new drawing, whose layers have no tools", DrawSmallSquare,
     {NewDrawing, {Polylines, "20 20\r80 20\r80 80\r20 80\r\x1B\x1B"}, Output}, AlongSquare},
    {"lines in two layers that have no tools", DrawTwoLayersWithoutTools, {Output}, ThinLines},
    {"a photograph as lines", SavePicture, {Photo, LoadImage, RasterCut, PhotoOutput}, OnlyPicture, {2040}},
    {"a photograph waits while its user looks for stamps", SavePicture, {Photo, LoadImage, RasterCut, BackToDrawing, Stamps, Photo, PhotoOutput},
     OnlyPicture, {2040}},
    {"a solid", SaveSolid, {MillStl}, SolidInCorner, {598, 1566, 1566, 3939, 3899, 601}},
    {"a solid around zero while something else is drawn", SaveSolidAroundZeroBesideDrawing, {MillStl}, SolidInCorner, {598, 1566, 1566, 3939, 3899, 601}},
    {"a solid in inches", SaveSolidInInches, {MillStl}, SolidInCorner, {598, 1566, 1566, 3939, 3899, 601}},
    {"a path on the lines of a part", DrawSquare, {SelectAll, MillPath, Output}, SquareStays(3)},
    {"a part is followed in passes", DrawSquare, {SelectAll, Holes, Output}, SquareStays(3), {6179}},
    {"a part and its hole are cut by their properties before there are any tools", DrawSquareWithoutTools,
     {SelectAll, HoleProperty, {Circles, "50 50\r52.5 50\r\x1B"}, HoleProperty, Output}, SquareWithScrewHole, {1407, 1397}},
    {"a part is cut by its property after the hole in a later layer", DrawSquareAndHoleApart,
     {SelectAll, HoleProperty, InLayer(1), SelectAll, HoleProperty, Output}, SquareWithHole, {1407, 1432}},
    {"a tray and its pocket by their properties", DrawSquare,
     {SelectAll, HoleProperty, {Circles, "50 50\r60 50\r\x1B"}, HoleProperty, Output}, SquareWithFlatPocket, {1407, 1408}},
    {"a part is followed by its property", DrawSquare, {SelectAll, HoleProperty, Output}, SquareStays(3), {6179}},
    {"a part gets a line as far beside it as its cutter is thick", DrawSquare, {SelectAll, RadiusCorrection, Output}, SquareStays(3), {1731}},
    {"a part with a hole is followed in loops", [] { Draw(Rectangle(20, 20, 80, 80) + Rectangle(45, 45, 55, 55)); }, {SelectAll, Loops, Output},
     SquareStays(3), {4128}},
    {"an area is hatched with its outline", DrawSquare, {SelectAll, HatchArea, Output}, SquareGoes},
    {"a square is hatched with a thin cutter", [] { Draw(Rectangle(20, 20, 80, 80), ThinMill); }, {SelectAll, HatchArea, Output}, SquareIsSunk},
    {"a part is hatched first, and then cut out", DrawSquare, {HatchArea, MillContour, Output}, SquareStays(3)},
    {"a flat pocket, and then its part is cut out deeper with the same cutter", DrawFlat,
     {{Circles, "50 50\r60 50\r\x1B"}, Holes, {LayerTool, "\r\r\r\r\r3\r"}, {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, Output},
     SquareWithFlatPocket, {1408}},
    {"a plate is cleared with a thin cutter", [] { Draw({}, ThinMill); }, {ClearPlate, Output}, PlateIsLevel, {1422}},
    {"a plate is cleared with another cutter", [] { Draw({}), StoreToolRecord(1, ThinMill); }, {ClearPlate, InLayer(1), ClearPlate, Output},
     [](double x, double y) { return Programs().size() > 1 ? 99 : PlateIsLevel(x, y); }, {1422, 1422}},
    {"a plate is cleared before there are any tools", [] { Draw({}, {}); }, {ClearPlate, Output}, PlateIsLevelAt2, {1422}},
    {"a part is cut out of a levelled plate", [] { Draw({}, FlatMill), StoreToolRecord(1, EndMillBeside); },
     {ClearPlate, InLayer(1), {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, Output}, SquareOfLevelledPlate, {1422}},
    {"a plate is levelled as deep as its part is cut out", DrawSquare, {ClearPlate, MillContour, Output}, Nothing, {1422}},
    {"a text is hatched before there are any tools", [] { WriteName(), StoreToolRecord(0, {}); }, {HatchArea, Output}, OnlyText},
    {"a name is hatched, and its plate cut out", DrawNamePlate, {HatchArea, MillContour, Output}, NameIsHatched},
    {"a letter is hatched with a cutter that is too thick for its bar", [] { Write("H", "LatoB.HZE"); }, {HatchArea, Output},
     [](double x, double y) { return Winding(Letters(), x, y) == 0 ? 0 : DistanceTo(Letters(), x, y) > 0.7 ? +EndMill.FEt : Any; }},
    {"a text is hatched with a thick cutter", [] { WriteName(), TakeThickCutter(); }, {HatchArea, Output}, OnlyText},
    {"an edge is rounded before there are any tools", DrawSquareWithoutTools, {Edges, Output}, SquareHasRoundEdge, {4196}},
    {"a stamp of a text with the common cutters", [] { Write("L", "LatoB.HZE"), StoreToolRecord(0, {}), LoadStartToolLibrary(); },
     {Stamps, MillStamp, StampOutput}, FlatTextStays},
    {"a stamp of single lines", [] { Write("L"); }, {Stamps, MillStamp, StampOutput}, ThickLinesStay},
    {"a pocket is milled once more", DrawSquare, {MillContour, MillContour, Output}, SquareGoes, {}, {Sunk}},
    {"a window is milled once more", DrawSquare, {MillContour, MillContour, Output},
     [](double x, double y) { return BesideSquare(x, y) < -2.5 ? Any : SquareGoes(x, y); }, {}, {Opening}},
    {"a raised name is cut out with its ground", WriteInGround, RaiseAndCutOut({}), NameIsRaised, {}, {Raised}},
    {"a raised name is milled once more", WriteInGround, RaiseAndCutOut({MillContour}), NameIsRaised, {}, {Raised}},
    {"a raised name is changed", WriteInGround, RaiseAndCutOut({{Texts, "\b\bE\x1B"}, BackToDrawing, MillContour}), NameIsRaised, {}, {Raised}},
    {"a raised name gets a screw hole", WriteInGround, RaiseAndCutOut({{Circles, "80 35\r82 35\r\x1B"}, InLayer(0), MillContour}),
     [](double x, double y) { return std::hypot(x - 80, y - 35) < 4 ? Any : NameIsRaised(x, y); }, {}, {Raised}},
    {"a bold name that was milled with an end mill is changed", [] { WriteLarge("I"), StoreToolRecord(0, Engraver); },
     {MillContour, {Texts, "\bLI\x1B"}, BackToDrawing, MillContour, Output},
     [](double x, double y) { return DistanceTo(Letters(), x, y) < 0.7 ? Any : Winding(Letters(), x, y) != 0 ? 0.5 : 0; }, {}, {Sunk, Sunk}},
    {"two shapes are raised beside a raised one", DrawSquareAway,
     {{Rectangles, "10 10\r30 30\r\x1B"}, MillContour, {Rectangles, "40 10\r60 30\r70 10\r90 30\r\x1B"}, MillContour, Output},
     [](double x, double y) { return std::abs(y - 20) < 10 && std::abs(x - 50) < 40 && std::abs(std::remainder(x - 20, 30)) < 10 ? 0 : Any; },
     {}, {Raised, Raised}},
    {"a part beside a raised shape with a depth of its own", DrawSquareAway,
     {{Rectangles, "10 10\r40 40\r\x1B"}, MillContour, InLayer(16), {PathTools, "\r\r\r\r\r0.5\r"}, InLayer(0), {Rectangles, "60 10\r90 40\r\x1B"},
      InLayer(0), MillContour, Output},
     [](double x, double y) { return std::abs(std::max(std::abs(x - 25), std::abs(y - 25)) - 17) < 1 ? 0.5 : Any; }, {}, {Raised, Parts}},
    {"a part with a hole is cut out after its edge was bevelled", [] { Draw(Rectangle(20, 20, 80, 80) + Circle(4), {}); },
     {Element(20, 50), Edges, InLayer(0), MillContour, Output},
     [](double x, double y) { return std::abs(BesideSquare(x, y)) < 2 || std::hypot(x - 50, y - 50) < 4.3 ? Any : SquareStays(2)(x, y); },
     {4194}, {Parts}},
    {"a hole by its property, in a layer without a tool, beside the user's drill", DrawDrillBesideMill,
     {InLayer(2), {Circles, "50 50\r53 50\r\x1B"}, HoleProperty, Output}, RoundOpening, {1397}, {Parts}},
    {"a hole of the drill's size by its property, in a layer without a tool", DrawDrillBesideMill,
     {InLayer(2), {Circles, "50 50\r51.25 50\r\x1B"}, HoleProperty, Output}, DrilledHole, {1397}, {Parts}},
    {"a sink by its property, in a layer without a tool, beside the user's drill", DrawDrillBesideMill,
     {InLayer(2), {Circles, "50 50\r54 50\r\x1B"}, HoleProperty, Output}, SunkHole, {1403}, {Parts}},
    {"a hole by its property in a part that has its path", DrawSquare,
     {MillContour, {Circles, "50 50\r53 50\r\x1B"}, HoleProperty, Output}, SquareWithOpening, {1397}, {Parts}},
    {"a helical hole by its property in a part that has its path", DrawSquare,
     {MillContour, {Circles, "50 50\r53 50\r\x1B"}, HoleProperty, Output}, SquareWithOpening, {1432}, {Parts}},
    {"an opening by its property in a part that has its path", DrawSquare,
     {MillContour, {Circles, "50 50\r53 50\r\x1B"}, HoleProperty, Output}, SquareWithOpening, {1406}, {Parts}},
    {"a pocket by its property in a part that has its path", DrawSquare,
     {MillContour, {Circles, "50 50\r60 50\r\x1B"}, HoleProperty, Output}, Nothing, {1408}},
    {"a part beside a pocket that was moved", DrawSquareAway,
     {{Rectangles, "10 10\r40 40\r\x1B"}, MillContour, Element(10, 25), {MoveSelected, 2, "10 10\r0 10\r"}, {Rectangles, "60 10\r90 40\r\x1B"},
      MillContour, InLayer(0), MillContour, Output},
     [](double x, double y) { return PocketAndSquare(x, x < 50 ? y - 10 : y); }, {}, {Sunk, Parts}},
    {"a part beside two windows, one of which is gone", DrawSquareAway,
     {{Rectangles, "10 10\r30 30\r10 60\r30 80\r\x1B"}, InLayer(0), MillContour, Element(10, 70), Delete, {Rectangles, "60 10\r90 40\r\x1B"}, InLayer(0),
      MillContour, InLayer(0), MillContour, Output},
     [](double x, double y) {
         const double part = std::max(std::abs(x - 75), std::abs(y - 25)) - 15, window = std::max(std::abs(x - 20), std::abs(y - 20)) - 10;
         return x < 50 ? (window > 0 ? 0 : window > -1 ? +EndMill.FEt : Any) : part < 0 ? 0 : part < 2.5 ? +EndMill.FEt : Any;
     }, {}, {Opening, Parts}},
    {"a window becomes wider after its part was cut out", DrawSquareAway,
     {{Circles, "50 50\r60 50\r\x1B"}, MillContour, {Rectangles, "20 20\r80 80\r\x1B"}, InLayer(0), MillContour, Element(60, 50), Delete,
      {Circles, "50 50\r62 50\r\x1B"}, InLayer(0), MillContour, Output},
     [](double x, double y) { return std::hypot(x - 50, y - 50) < 9.5 ? Any : std::hypot(x - 50, y - 50) < 12 ? +EndMill.FEt : SquareStays(3)(x, y); },
     {}, {Opening}},
    {"a pocket beside a finished one", DrawSquareAway,
     {{Rectangles, "10 10\r40 40\r\x1B"}, Holes, {Rectangles, "60 10\r90 40\r\x1B"}, MillContour, Output},
     [](double x, double y) { return PocketAndSquare(x > 50 ? x - 50 : x, y); }, {1408}},
    {"a pocket with a depth of its own is drawn larger", DrawSquareAway,
     {{Rectangles, "40 40\r60 60\r\x1B"}, MillContour, InLayer(16), {PathTools, "\r\r\r\r\r1\r"}, InLayer(0), {Rectangles, "20 20\r80 80\r\x1B"}, InLayer(0),
      MillContour, Element(40, 50), Delete, {Rectangles, "38 38\r62 62\r\x1B"}, InLayer(0), Output, MillContour, Output},
     [](double x, double y) { return std::max(std::abs(x - 50), std::abs(y - 50)) < 12 ? 1 : SquareStays(3)(x, y); }, {}, {Sunk}},
    {"a window that was cut out inside is milled as a contour", DrawSquare, {SelectAll, Holes, InLayer(0), MillContour, Output},
     [](double x, double y) { return BesideSquare(x, y) < -2.5 ? Any : SquareGoes(x, y); }, {1406}},
    {"a pocket beside a part gets another cutter", DrawSquareAway,
     {{Rectangles, "10 10\r40 40\r\x1B"}, MillContour, {Rectangles, "60 10\r90 40\r\x1B"}, InLayer(0), MillContour, {LayerTool, "\r1.6\r1.6\r"}, InLayer(0),
      MillContour, InLayer(0), MillContour, Output},
     [](double x, double y) { return x > 50 && PocketAndSquare(x, y) > 0 ? Any : PocketAndSquare(x, y); }, {}, {Sunk, Parts}},
    {"a part without a path is cut in passes", DrawDeepSquare, {DepthPasses, Output}, SquareStays(8)},
    {"a part with a sunk hole is copied", DrawSinkerBesideMill,
     {{Rectangles, "5 5\r35 35\r\x1B"}, {Circles, "20 20\r24 20\r\x1B"}, Element(24, 20), Holes, InLayer(0), MillContour, InLayer(0), SelectAll, CopyMenu,
      InLayer(0), MillContour, Output}, SunkHoleAndCopy, {1403, 1722}, {Parts, Parts}},
    {"centre lines across a plate", [] { Draw(PlateWithBore + CentreLines); }, {MillContour, Output}, PlateStays(PlateWithBore), {}, {Parts}},
    {"a plate and a disc, and lines as high as they are", [] { Draw(PlateAndDisc + Line(30, 20, 30, 70) + Line(92, 30, 92, 60)); },
     {MillContour, Output}, PlateStays(PlateAndDisc), {}, {Parts}},
    {"a plate with a mark between its holes, as high as they are", [] { Draw(PlateWithHoles + Line(50, 40, 50, 50)); }, {MillContour, Output},
     PlateStays(PlateWithHoles), {}, {Parts}},
    {"a slide control's slot, with a scale as long as it is", [] { Draw(SlideControl + ScaleBeside); }, {MillContour, Output},
     PlateStays(SlideControl), {}, {Parts}},
    {"centre lines within a plate", [] { Draw(PlateWithBore + Line(15, 45, 85, 45) + Line(50, 25, 50, 65)); }, {MillContour, Output},
     PlateStays(PlateWithBore), {}, {Parts}},
    {"centre lines within a plate without a bore", DrawInSquare(Line(25, 50, 75, 50) + Line(50, 25, 50, 75)), {MillContour, Output}, SquareStays(3)},
    {"centre lines across a plate, in dashes", [] { Draw(PlateWithBore + Dashed(Line(5, 45, 95, 45)) + Dashed(Line(50, 15, 50, 75))); },
     {MillContour, Output}, PlateStays(PlateWithBore), {}, {Parts}},
    {"centre lines across a plate, in a layer of their own", [] { Draw(PlateWithBore), WriteVectorFile(LayerFileName(1), CentreLines), CountAllLayers(); },
     {MillContour, Output}, PlateStays(PlateWithBore), {}, {Parts}},
    {"centre lines across a plate that is cut in passes",
     [] { DrawDeepSquare(), WriteVectorFile(LayerFileName(0), PlateWithBore + CentreLines), CountAllLayers(); },
     {MillContour, DepthPasses, DepthPasses, Output}, PlateStays(PlateWithBore, 8), {}, {Parts}},
    {"a logo of lines beside a bore, which lie in a layer of their own", [] {
        Draw(Rectangle(10, 20, 90, 70), FlatEngraver), StoreToolRecord(1, EndMill);
        const TVectorArray zigzag{{KindContour, 64, 35}, {KindPoint, 68, 55}, {KindPoint, 72, 35}, {KindPoint, 76, 55}, {KindPoint, 80, 35}};
        WriteVectorFile(LayerFileName(1), Circle(50, 45, 8) + zigzag), CountAllLayers();
    }, {InLayer(1), MillContour, InLayer(1), AsDrawn, InLayer(0), MillContour, Output},
     [](double x, double y) { return x > 62 && x < 82 && std::abs(y - 45) < 12 ? Any : PlateStays(PlateWithBore)(x, y); }},
    {"centre marks in holes", [] { Draw(PlateWithHoles + MarkAt(25, 45, 7) + MarkAt(75, 45, 7)); }, {MillContour, Output}, PlateStays(PlateWithHoles),
     {}, {Parts}},
    {"dimensions beside a plate", [] { Draw(PlateWithBore + WidthOfPlate); }, {MillContour, Output},
     PlateStays(PlateWithBore), {}, {Parts}},
    {"dimensions beside a plate, with arrow heads and figures that are lines by now", [] {
        Write("80", "G1500010.HZE", 50, 4), TurnTextIntoLines();
        Draw(Moved(ReadVectorFile(LayerFileName(0)), 0, 0, -27) + PlateWithBore + WidthOfPlate + HeadAt(10, 3) + HeadAt(90, -3));
     }, {MillContour, Output}, PlateStays(PlateWithBore), {}, {Parts}},
    {"dimensions beside a plate, with arrow heads and a text", [] { DrawMeasured(WidthOfPlate + HeadAt(10, 3) + HeadAt(90, -3), 13); }, {MillContour, Output},
     PlateStays(PlateWithBore), {}, {Parts}},
    {"dimensions beside a plate, with slashes", [] { DrawMeasured(WidthOfPlate + Line(8.5, 10.5, 11.5, 13.5) + Line(88.5, 10.5, 91.5, 13.5), 13); },
     {MillContour, Output}, PlateStays(PlateWithBore), {}, {Parts}},
    {"dimensions within a plate", [] { DrawMeasured(Moved(Line(10, 12, 90, 12) + HeadAt(10, 3) + HeadAt(90, -3), 0, 0, 16), 29); }, {MillContour, Output},
     PlateStays(PlateWithBore), {}, {Parts}},
    {"centre lines across a plate that is cut out by its property", [] { Draw(PlateWithBore + CentreLines); },
     {Element(10, 30), HoleProperty, InLayer(0), Element(55.6568f, 50.6568f), HoleProperty, Output}, Nothing, {1407, 1406}},
    {"a bore within an outline that lacks a side",
     [] { Draw(Circle(50, 45, 8) + TVectorArray{{KindContour, 10, 20}, {KindPoint, 90, 20}, {KindPoint, 90, 70}, {KindPoint, 10, 70}}); },
     {MillContour, Output}, Nothing},
    {"a part beside one that has its path, and closer than the cutter is wide", DrawSquareAway,
     {{Rectangles, "20 20\r49 80\r\x1B"}, MillContour, {Rectangles, "51 20\r80 80\r\x1B"}, MillContour, Output}, Nothing},
    {"a hole of a finished part is moved to a layer of its own", [] { Draw(Rectangle(20, 20, 80, 80) + Circle(35, 50, 6) + Circle(65, 50, 6)); },
     {MillContour, InLayer(0), Element(41, 50), {MoveToLayer, "1\r"}, InLayer(1), MillContour, InLayer(0), MillContour, Output},
     PlateStays(Rectangle(20, 20, 80, 80) + Circle(35, 50, 6) + Circle(65, 50, 6))},
    {"a corrected drawing is imported over a finished part", [] { Draw(Rectangle(20, 20, 80, 80) + Circle(30, 50, 3)); },
     {MillContour, SquareComesCorrected, InLayer(0), MillContour, Output}, SquareWithOpening},
    {"a sign is made larger, and a letter comes to lie where its hole was", [] {
         Draw(Rectangle(5, 5, 75, 35) + Circle(11, 20, 2) + Circle(69, 20, 2)), StoreToolRecord(1, FlatEngraver), ChangeToolsByMachine();
         auto line = DefaultTextLine();
         line.font = "LatoB.HZE", line.text = "Keller", line.x = 40, line.y = 15, line.height = 10;
         WriteTextLine(1, line), LoadTextStoreHeader();
     }, {MillContour, InLayer(0), MillContour, InLayer(0), SelectAll, {ScaleSelected, 1, "120\r"}, InLayer(0), MillContour, InLayer(0), MillContour, Output},
     LargerSign},
    {"a sign is made smaller, and its letters come to lie elsewhere", [] {
         Draw(Rectangle(10, 10, 80, 45)), StoreToolRecord(1, FlatEngraver), ChangeToolsByMachine();
         auto line = DefaultTextLine();
         line.font = "LatoB.HZE", line.text = "Meier", line.x = 45, line.y = 23.5f, line.height = 9;
         WriteTextLine(1, line), LoadTextStoreHeader();
     }, {MillContour, InLayer(0), MillContour, InLayer(0), SelectAll, {ScaleSelected, 1, "80\r"}, InLayer(0), MillContour, Output},
     [](double x, double y) { return std::abs(x - 38) < 20 && std::abs(y - 24) < 6 ? Any : PlateStays(Rectangle(10, 10, 66, 38))(x, y); }},
    {"the outline of a finished part comes once more, without its opening", [] { Draw(Rectangle(20, 20, 80, 80) + Circle(50, 50, 3)); },
     {MillContour, FileComes(Rectangle(20, 20, 80, 80)), InLayer(0), MillContour, Output}, SquareWithOpening},
    {"a customer's part that is drawn about its origin, and its corrected drawing", [] { Draw({}); },
     {FileComes(Rectangle(-30, -30, 30, 30) + Circle(-20, 0, 3)), InLayer(0), MillContour, FileComes(Rectangle(-30, -30, 30, 30) + Circle(0, 0, 3)),
      InLayer(0), MillContour, Output}, [](double x, double y) { return SquareWithOpening(x + 20, y + 20); }},
    {"the same, and the corrected drawing was made from that on the plate", [] { Draw({}); },
     {FileComes(Rectangle(-30, -30, 30, 30) + Circle(-20, 0, 3)), InLayer(0), MillContour, FileComes(Rectangle(0, 0, 60, 60) + Circle(30, 30, 3)),
      InLayer(0), MillContour, Output}, [](double x, double y) { return SquareWithOpening(x + 20, y + 20); }},
    {"a customer's part that lies far to the right, and its openings in a second file", [] { Draw({}); },
     {FileComes(Rectangle(1000, 30, 1060, 90)), FileComes(Circle(1030, 60, 3) + Circle(1050, 60, 3), 1), InLayer(0), MillContour, InLayer(1), MillContour,
      Output}, [](double x, double y) { return SquareWithOpening(x > 40 && x < 55 ? x : x + 20, y + 20); }},
    {"a corrected drawing has another size", [] { Draw(Rectangle(20, 20, 76, 80) + Circle(30, 50, 3)); },
     {MillContour, SquareComesCorrected, InLayer(0), MillContour, Output}, SquareWithOpening},
    {"a corrected drawing comes after the first part was moved", [] { Draw(Rectangle(45, 40, 95, 90) + Circle(70, 65, 3)); },
     {MillContour, SquareComesCorrected, InLayer(0), MillContour, Output}, SquareWithOpening},
    {"a corrected drawing is imported before the first one was milled", [] { Draw(Rectangle(20, 20, 80, 80) + Circle(30, 50, 3)); },
     {SquareComesCorrected, InLayer(0), MillContour, Output}, SquareWithOpening},
    {"the hole of a corrected drawing has another size and place", [] { Draw(Rectangle(20, 20, 80, 80) + Circle(35, 35, 8)); },
     {SquareComesCorrected, InLayer(0), MillContour, Output}, SquareWithOpening},
    {"a second file brings openings for the same plate in a layer of their own", [] { Draw(Rectangle(20, 20, 80, 80) + Circle(50, 50, 3)); },
     {FileComes(Rectangle(20, 20, 80, 80) + Circle(35, 35, 8), 1), InLayer(0), MillContour, InLayer(1), MillContour, Output},
     [](double x, double y) { return std::hypot(x - 35, y - 35) < 7.9 ? Any : SquareWithOpening(x, y); }},
    {"a file brings the logo for a plate", [] { Draw(Rectangle(20, 20, 80, 80) + Circle(50, 50, 3)), StoreToolRecord(1, FlatEngraver); },
     {FileComes(Rectangle(20, 20, 80, 80) + Moved(Arrow(), 0, -15, 15)), InLayer(0), MillContour, InLayer(0), MillContour, Output},
     [](double x, double y) { return std::abs(y - 65) < 12 && std::abs(x - 50) < 17 ? Any : SquareWithOpening(x, y); }},
    {"a logo in a frame comes onto a finished plate", [] { Draw(Rectangle(20, 20, 80, 80) + Circle(30, 74, 2)), StoreToolRecord(1, FlatEngraver); },
     {MillContour, FileComes(Rectangle(24, 24, 76, 70) + Circle(50, 50, 10), 1), InLayer(1), MillContour, Output},
     [](double x, double y) {
         const double frame = std::max(std::abs(x - 50) - 26, std::abs(y - 47) - 23);
         return std::hypot(x - 30, y - 74) < 1.6 ? 3 : std::hypot(x - 30, y - 74) < 2.3 || frame < 0.6 ? Any : SquareStays(3)(x, y);
     }},
    {"a corrected drawing of a finished part that has a copy", [] { Draw(Rectangle(5, 5, 35, 35) + Circle(12, 20, 3)); },
     {MillContour, InLayer(0), SelectAll, CopyMenu, InLayer(0), MillContour, FileComes(Rectangle(5, 5, 35, 35) + Circle(20, 20, 3)), InLayer(0), MillContour,
      Output}, SunkHoleAndCopy, {1722}, {Parts}},
    {"a corrected drawing of a finished part, beside one that lies across", [] {
         const auto plate = Rectangle(5, 5, 45, 35) + Circle(12, 20, 3);
         Draw(plate + Moved(plate, M_PI / 2, 90, 0));
     }, {MillContour, FileComes(Rectangle(5, 5, 45, 35) + Circle(36, 26, 4)), InLayer(0), MillContour, Output},
     PlateStays(Rectangle(5, 5, 45, 35) + Circle(36, 26, 4) + Rectangle(55, 5, 85, 45) + Circle(64, 36, 4)), {}, {Parts}},
    {"a corrected drawing of finished tags that have names of their own", [] {
         DrawNameTags();
         WriteVectorFile(LayerFileName(0), ReadVectorFile(LayerFileName(0)) + Circle(10, 12.5f, 2) + Circle(10, 37.5f, 2)), CountAllLayers();
     },
     {MillContour, FileComes(Rectangle(5, 5, 45, 20) + Circle(39, 12.5f, 2)), InLayer(0), MillContour, InLayer(0), MillContour, Output},
     [](double x, double y) {
         const double low = y > 25 ? y - 25 : y, outline = std::max(std::abs(x - 25) - 20, std::abs(low - 12.5) - 7.5), hole = std::hypot(x - 39, low - 12.5);
         return outline > 2.5 || std::abs(outline) < 0.3 || hole < 0.5 || std::abs(x - 25) < 11 ? Any : outline > 0 || hole < 2 ? 3 : 0;
     }},
    {"a finished plate is made larger, its hole lies in another layer", [] {
         Draw(Rectangle(20, 30, 60, 60)), WriteVectorFile(LayerFileName(1), Circle(30, 40, 3)), CountAllLayers();
     }, {InLayer(0), MillContour, InLayer(1), MillContour, InLayer(0), SelectAll, {ScaleSelected, 1, "150\r"}, InLayer(0), MillContour, InLayer(1), MillContour,
         Output}, [](double x, double y) {
         const double outline = std::max(std::abs(x - 50) - 30, std::abs(y - 52.5) - 22.5), hole = std::hypot(x - 35, y - 45);
         return outline > 2.5 || std::abs(outline) < 0.3 || hole < 1.8 ? Any : outline > 0 || hole < 4.5 ? 3 : 0;
     }},
    {"a finished disc is made smaller, its hole lies in another layer", [] {
         Draw(Circle(50, 50, 30)), WriteVectorFile(LayerFileName(1), Circle(50, 65, 4)), CountAllLayers();
     }, {InLayer(0), MillContour, InLayer(1), MillContour, InLayer(0), SelectAll, {ScaleSelected, 1, "90\r"}, InLayer(0), MillContour, InLayer(1), MillContour,
         Output}, [](double x, double y) {
         const double outline = std::hypot(x - 47, y - 47) - 27, hole = std::hypot(x - 47, y - 60.5);
         return outline > 2.5 || std::abs(outline) < 0.3 || hole < 1.8 ? Any : outline > 0 || hole < 3.6 ? 3 : 0;
     }},
    {"two finished panels of one size are moved, their holes lie in another layer", [] {
         Draw(Rectangle(5, 5, 45, 35) + Rectangle(5, 45, 45, 75));
         WriteVectorFile(LayerFileName(1), Circle(12, 12, 2.5) + Circle(38, 68, 2.5)), CountAllLayers();
     }, {InLayer(0), MillContour, InLayer(1), MillContour, InLayer(0), SelectAll, {MoveSelected, 2, "0 0\r30 14\r"}, InLayer(0), MillContour, Output},
     [](double x, double y) {
         const double outline = std::max(std::abs(x - 55) - 20, std::abs(std::abs(y - 54) - 20) - 15);
         const double hole = std::min(std::hypot(x - 42, y - 26), std::hypot(x - 68, y - 82));
         return outline > 2.5 || std::abs(outline) < 0.3 ? Any : outline > 0 || hole < 2.5 ? 3 : 0;
     }},
    {"a panel is copied before it has a path, its hole lies in another layer", DrawPanelAndHoleApart,
     {SelectAll, CopyMenu, InLayer(0), MillContour, InLayer(1), MillContour, Output},
     [](double x, double y) { return x < 49.5 ? PanelWithHole(5, 12)(x, y) : PanelWithHole(54, 61)(x, y); }, {1722}},
    {"a panel is mirrored at its right edge before it has a path, its hole lies in another layer", DrawPanelAndHoleApart,
     {SelectAll, {MirrorSelected, 3, "\r"}, InLayer(0), MillContour, InLayer(1), MillContour, Output}, PanelWithHole(45, 78)},
    {"a finished panel is mirrored at its right edge, its hole lies in another layer", DrawPanelAndHoleApart,
     {InLayer(0), MillContour, InLayer(1), MillContour, InLayer(0), SelectAll, {MirrorSelected, 3, "\r"}, InLayer(0), MillContour, Output},
     PanelWithHole(45, 78)},
    {"a finished bracket is mirrored on the spot, its hole lies in another layer", [] {
         TVectorArray bracket;
         AddContour(bracket, {{20, 20}, {80, 20}, {80, 40}, {40, 40}, {40, 70}, {20, 70}});
         Draw(bracket), WriteVectorFile(LayerFileName(1), Circle(30, 60, 3)), CountAllLayers();
     }, {InLayer(0), MillContour, InLayer(1), MillContour, InLayer(0), SelectAll, {MirrorSelected, 2, "\r"}, InLayer(0), MillContour, Output},
     [](double x, double y) {
         const double outline = std::min(std::max(std::abs(x - 50) - 30, std::abs(y - 30) - 10), std::max(std::abs(x - 70) - 10, std::abs(y - 45) - 25));
         return outline > 2.5 || std::abs(outline) < 0.3 ? Any : outline > 0 || std::hypot(x - 70, y - 60) < 3 ? 3 : 0;
     }},
    {"two of three layers of a finished panel are mirrored, one by one", [] {
         Draw(Rectangle(10, 20, 90, 80) + Circle(28, 50, 6));
         WriteVectorFile(LayerFileName(1), Circle(16, 26, 2) + Circle(84, 26, 2) + Circle(16, 74, 2) + Circle(84, 74, 2) + Circle(30, 34, 4));
         WriteVectorFile(LayerFileName(2), Circle(40, 62, 3)), CountAllLayers();
     }, {InLayer(0), MillContour, InLayer(1), MillContour, InLayer(2), MillContour, InLayer(0), SelectAll, {MirrorSelected, 2, "\r"},
         InLayer(1), SelectAll, {MirrorSelected, 2, "\r"}, InLayer(0), MillContour, InLayer(1), MillContour, InLayer(2), MillContour, Output},
     PlateStays(Rectangle(10, 20, 90, 80) + Circle(72, 50, 6) + Circle(16, 26, 2) + Circle(84, 26, 2) + Circle(16, 74, 2) + Circle(84, 74, 2) +
                Circle(70, 34, 4) + Circle(60, 62, 3))},
    {"a finished tray and its pocket in another layer are made smaller, one by one", [] {
         Draw(Rectangle(10, 10, 80, 60)), StoreToolRecord(1, BlindMill), WriteVectorFile(LayerFileName(1), Rectangle(18, 18, 72, 52)), CountAllLayers();
     }, {InLayer(1), MillContour, InLayer(0), MillContour, InLayer(0), SelectAll, {ScaleSelected, 1, "90\r"}, InLayer(1), SelectAll, {ScaleSelected, 1, "90\r"},
         InLayer(1), MillContour, InLayer(0), MillContour, InLayer(1), MillContour, Output}, [](double x, double y) {
         const double pocket = std::max(std::abs(x - 41.5) - 24.3, std::abs(y - 32.5) - 15.3);
         return std::abs(pocket) < 0.6 ? Any : pocket < 0 ? +BlindMill.FEt : PlateStays(Rectangle(10, 10, 73, 55))(x, y);
     }},
    {"a finished panel and its row of holes in another layer are moved, one by one, as far as these lie apart", [] {
         Draw(Rectangle(10, 10, 70, 45)), WriteVectorFile(LayerFileName(1), Circle(20, 27, 3) + Circle(40, 27, 3) + Circle(60, 27, 3)), CountAllLayers();
     }, {InLayer(1), MillContour, InLayer(0), MillContour, InLayer(0), SelectAll, {MoveSelected, 2, "0 0\r20 0\r"}, InLayer(1), SelectAll,
         {MoveSelected, 2, "0 0\r20 0\r"}, InLayer(1), MillContour, InLayer(0), MillContour, Output},
     PlateStays(Rectangle(30, 10, 90, 45) + Circle(40, 27, 3) + Circle(60, 27, 3) + Circle(80, 27, 3))},
    {"the holes of a finished panel are put right in their layer, then the panel is moved", DrawPanelAndTwoHoles,
     {InLayer(1), MillContour, InLayer(0), MillContour, InLayer(1), SelectAll, {MoveSelected, 2, "0 0\r0 8\r"}, InLayer(0), SelectAll,
         {MoveSelected, 2, "0 0\r0 10\r"}, InLayer(0), MillContour, InLayer(1), MillContour, Output},
     PlateStays(Rectangle(10, 20, 70, 55) + Circle(20, 38, 3) + Circle(60, 38, 3))},
    {"the holes of a finished panel are put right in their layer, then the panel is made larger", DrawPanelAndTwoHoles,
     {InLayer(1), MillContour, InLayer(0), MillContour, InLayer(1), SelectAll, {MoveSelected, 2, "0 0\r0 8\r"}, InLayer(0), SelectAll,
         {ScaleSelected, 1, "120\r"}, InLayer(0), MillContour, InLayer(1), MillContour, Output},
     PlateStays(Rectangle(10, 10, 82, 52) + Circle(22, 31.6f, 3.6f) + Circle(70, 31.6f, 3.6f))},
    {"the holes of a finished panel are moved, then the panel", DrawPanelAndTwoHoles,
     {InLayer(1), MillContour, InLayer(0), MillContour, InLayer(1), SelectAll, {MoveSelected, 2, "0 0\r12 0\r"}, InLayer(0), SelectAll,
         {MoveSelected, 2, "0 0\r12 0\r"}, InLayer(0), MillContour, InLayer(1), MillContour, Output},
     PlateStays(Rectangle(22, 10, 82, 45) + Circle(32, 20, 3) + Circle(72, 20, 3))},
    {"the holes of a finished panel are made larger, then the panel", DrawPanelAndTwoHoles,
     {InLayer(1), MillContour, InLayer(0), MillContour, InLayer(1), SelectAll, {ScaleSelected, 1, "120\r"}, InLayer(0), SelectAll,
         {ScaleSelected, 1, "120\r"}, InLayer(0), MillContour, InLayer(1), MillContour, Output},
     PlateStays(Rectangle(10, 10, 82, 52) + Circle(22, 22, 3.6f) + Circle(70, 22, 3.6f))},
    {"the hole of a finished panel is made so small that it needs another cutter", [] {
         WriteVectorFile(LayerFileName(0), Rectangle(10, 10, 90, 60)), WriteVectorFile(LayerFileName(1), Circle(50, 35, 2)), CountAllLayers();
     }, {InLayer(0), MillContour, InLayer(1), MillContour, InLayer(1), SelectAll, {ScaleSelected, 1, "80\r"}, InLayer(1), MillContour, Output},
     [](double x, double y) {
         const double outline = std::max(std::abs(x - 50) - 40, std::abs(y - 35) - 25), hole = std::hypot(x - 49.6, y - 34.6) - 1.6;
         return outline > -0.2 || std::abs(hole) < 0.3 ? Any : hole < 0 ? 2 : 0;
     }, {}, {Parts}},
    {"a finished panel is moved, and then its holes, which are put right there", DrawPanelAndTwoHoles,
     {InLayer(1), MillContour, InLayer(0), MillContour, InLayer(0), SelectAll, {MoveSelected, 2, "0 0\r20 10\r"}, InLayer(1), SelectAll,
         {MoveSelected, 2, "0 0\r20 15\r"}, InLayer(1), MillContour, InLayer(0), MillContour, Output},
     PlateStays(Rectangle(30, 20, 90, 55) + Circle(40, 35, 3) + Circle(80, 35, 3))},
    {"a finished panel gets the width of another one, its holes lie in another layer", [] {
         Draw(Rectangle(10, 10, 80, 45)), WriteVectorFile(LayerFileName(1), Circle(17, 27.5f, 3.5f) + Circle(73, 27.5f, 3.5f)), CountAllLayers();
     }, {InLayer(1), MillContour, InLayer(0), MillContour, InLayer(0), SelectAll, {ScaleSelected, 4, "50\r"}, InLayer(0), MillContour, InLayer(1), MillContour,
         Output}, PlateStays(Rectangle(10, 10, 60, 35) + Circle(15, 22.5f, 2.5f) + Circle(55, 22.5f, 2.5f))},
    {"a finished panel gets another start point, its hole lies in another layer", DrawPanelAndHoleApart,
     {InLayer(0), MillContour, InLayer(1), MillContour, InLayer(0), StartPoint, Element(45, 35), "\x1B", InLayer(0), MillContour, Output},
     PanelWithHole(5, 12)},
    {"a finished panel is drawn anew elsewhere, from its upper left corner", DrawPanelAndHoleApart,
     {InLayer(0), MillContour, InLayer(1), MillContour, InLayer(0), SelectAll, Delete, {Rectangles, "50 45\r90 15\r\x1B"}, InLayer(0), MillContour, Output},
     [](double x, double y) { return PanelWithHole(50, 57)(x, y - 10); }},
    {"the next panel is a larger one with the same ratio of its sides", DrawPanelAndHoleApart,
     {InLayer(0), MillContour, InLayer(1), MillContour, InLayer(0), SelectAll, Delete, {Rectangles, "5 5\r60 46.25\r\x1B"}, InLayer(0), MillContour, Output},
     PanelWithHole(5, 12, 1.375)},
    {"a panel is moved without its drill points, before anything was milled", [] {
         Draw(Rectangle(5, 5, 45, 35)), StoreToolRecord(1, Drill);
         WriteVectorFile(LayerFileName(1), TVectorArray{{KindContour, 12, 12}, {KindPoint, 12, 12}}), CountAllLayers();
     }, {InLayer(0), SelectAll, {MoveSelected, 2, "0 0\r45 40\r"}, InLayer(0), MillContour, Output}, Nothing},
    {"a rebate is drawn over the edge of its plate, and milled before it", [] {
         DrawForPocket(), Draw({}), WriteVectorFile(LayerFileName(0), Rectangle(10, 20, 90, 80)), CountAllLayers();
     }, {InLayer(1), {Rectangles, "80 10\r100 90\r\x1B"}, Holes, InLayer(0), MillContour, Output}, [](double x, double y) {
         const double outline = std::max(std::abs(x - 50) - 40, std::abs(y - 50) - 30);
         return outline > 0 || std::abs(x - 80) < 0.3 ? Any : x > 80 ? 1 : 0;
     }, {1408}},
    {"openings of a part in another layer, beside a part with a hole", [] {
         Draw(Circle(25, 50, 4) + Rectangle(55, 20, 90, 80) + Circle(72, 50, 4));
         WriteVectorFile(LayerFileName(1), Rectangle(10, 20, 45, 80)), CountAllLayers();
     }, {InLayer(0), MillContour, InLayer(1), MillContour, Output, InLayer(0), MillContour, Output}, [](double x, double y) {
         const double outline = std::max(std::abs(std::abs(x - 50) - 22.5) - 17.5, std::abs(y - 50) - 30), hole = std::hypot(std::abs(x - 48.5) - 23.5, y - 50);
         return outline > 2.5 || std::abs(outline) < 0.3 || hole < 1.5 ? Any : outline > 0 || hole < 4 ? 3 : 0;
     }},
    {"a display beside a switch", [] { Draw(PanelWithDisplay); }, {MillContour, Output}, PlateStays(PanelWithDisplay)},
    {"a window beside a hole with its centre lines, before there are any tools", [] {
         WriteVectorFile(LayerFileName(0), PanelWithCross + Line(23, 35, 37, 35) + Line(30, 28, 30, 42)), CountAllLayers();
     }, {MillContour, MillContour, Output}, PlateStays(PanelWithCross, 2)},
    {"the centre lines of a hole in another layer, before there are any tools", [] {
         WriteVectorFile(LayerFileName(0), Rectangle(10, 10, 90, 60) + Line(23, 35, 37, 35) + Line(30, 28, 30, 42));
         WriteVectorFile(LayerFileName(1), Circle(30, 35, 5)), CountAllLayers();
     }, {MillContour, InLayer(1), MillContour, Output}, PlateStays(Rectangle(10, 10, 90, 60) + Circle(30, 35, 5), 2)},
    {"a bracket in the layer of an engraver", [] { Draw(BracketWithWindows, FlatEngraver), StoreToolRecord(1, EndMill); }, {MillContour, Output},
     PlateStays(BracketWithWindows)},
    {"a panel in the layer of an engraver goes straight to the output", [] { Draw(PanelWithDisplay, FlatEngraver), StoreToolRecord(1, EndMill); },
     {Output}, PlateStays(PanelWithDisplay)},
    {"a hole in the layer of an engraver", [] {
         Draw(Rectangle(10, 10, 90, 60)), StoreToolRecord(1, FlatEngraver), WriteVectorFile(LayerFileName(1), Circle(50, 35, 15)), CountAllLayers();
     }, {MillContour, InLayer(1), MillContour, Output}, PlateStays(Rectangle(10, 10, 90, 60) + Circle(50, 35, 15))},
    {"a part beside one that has its path, with room for the cutter", DrawSquareAway,
     {{Rectangles, "20 20\r48 80\r\x1B"}, MillContour, {Rectangles, "51 20\r80 80\r\x1B"}, MillContour, Output},
     [](double x, double y) { return x > 48 && x < 51 && std::abs(y - 50) < 30 ? +EndMill.FEt : SquareStays(3)(x, y); }, {}, {Parts, Parts}},
};

template <size_t... Rows>
std::tuple<std::integral_constant<size_t, Rows>...> NumbersOf(std::index_sequence<Rows...>);
using TRows = decltype(NumbersOf(std::make_index_sequence<std::size(FirstJobs)>()));

}  // namespace

// A case each, as every job has a process and a new installation of its own.
TEST_CASE_TEMPLATE_DEFINE("whoever accepts what is proposed gets a right part, or is asked", TRow, FirstJobRows)
{
    const auto& job = FirstJobs[TRow::value];
    TNewcomer user;
    ChangeToolsByMachine();                   // else the marked answer ends many a job before its plate can be judged
    user.answerOf = [&, asked = 0](std::string_view question) mutable {
        return question.starts_with(GetProgramText(7100)) && asked < int(job.answers.size()) ? job.answers[size_t(asked++)] : nullptr;
    };
    job.draws();
    user.work(job.steps, job.picks);
    std::string program;
    for (const auto& file : Programs()) program += ReadWholeFile(file);
    const bool isTold = !user.told.empty() && job.answers.empty();         // whoever has said what he wants gets it
    const auto fault = !program.empty() ? FaultOf(program, job.wanted) : !isTold ? "there is no program, and nobody said why" : "";
    std::string told;
    for (const auto& text : user.told) told += "\n  " + text;
    INFO(std::string(job.name), ": ", fault, told);
    CHECK(fault.empty());
}
TEST_CASE_TEMPLATE_APPLY(FirstJobRows, TRows);

TEST_CASE("a slot that was drawn across the edge of its part is open there")
{
    const auto slot = Rectangle(45.2, 60, 50.2, 90);
    TNewcomer user;
    user.answerOf = [](std::string_view question) { return question.starts_with(GetProgramText(7770)) ? "A" : nullptr; };
    Draw(Comb + slot);
    user.work({MillContour, Output}, {});
    REQUIRE(Programs().size() == 1);
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), StaysWithout(Comb, Rectangle(45.2, 60, 50.2, 80))) == "");
}

static void BurnTag(int command)
{
    constexpr int laserCutter = 3115, inPart = 7490;
    TNewcomer user;
    PutParam(ExportSettingsBlock, TExportSettings{.Exports = {laserCutter}});
    WriteInFrame();
    user.work({command}, {});
    CHECK(std::ranges::any_of(user.told, [](const auto& text) { return text.find(GetProgramText(inPart)) != text.npos; }));
    CHECK(FindEntries("JOB*").empty());
}
TEST_CASE("a laser doesn't cut the name out of its tag unasked") { BurnTag(3184); }
TEST_CASE("a laser with commands of its own doesn't, either") { BurnTag(OutputAgain); }

TEST_CASE("a tab holds on to what is left between two parts")
{
    TNewcomer user;
    Draw(Rectangle(35, 20, 65, 45) + Rectangle(35, 4, 65, 12));
    user.work({MillContour, HoldingTabs, Output}, {});
    REQUIRE(Programs().size() == 1);
    CHECK(TPlate(ReadWholeFile(Programs()[0])).at(53.5, 18.5) == doctest::Approx(EndMill.FEt - 1));
}

TEST_CASE("a changed name keeps the depth that its path had got alone")
{
    TNewcomer user;
    DrawSign(), ChangeToolsByMachine();
    auto deep = Engraver;
    deep.FEt = 2;
    StoreToolRecord(0, deep);
    user.work({AsDrawn, InLayer(1), MillContour, InLayer(16), {PathTools, "\r\r\r\r\r0.5\r"}, InLayer(0), {Texts, "\bE\x1B"}, BackToDrawing, AsDrawn,
               Output}, {});
    REQUIRE(Programs().size() == 1);
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), SignIsEngraved) == "");
}

TEST_CASE("an allowance as a second thought takes the place of the exact path, and is kept for its part")
{
    const auto stays = [](double x, double y) { return BesideSquare(x, y) < 0.4 ? 0 : BesideSquare(x, y) < 0.6 ? Any : SquareStays(EndMill.FEt)(x, y); };
    const auto showAllRows = [] {
        auto params = GetParam(MillingBlock);
        params.DialogForm = 2, params.Allowance = 0;
        PutParam(MillingBlock, params);
        return std::vector{InLayer(0)};
    };
    TNewcomer user;
    DrawSquare();
    user.work({MillContour, Then(showAllRows), {MillContour, "\r\r0.5\r"}, Then(showAllRows), MillContour, Output}, {});
    REQUIRE(Programs().size() == 1);
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), stays) == "");
}

static const char* RaiseFirst(std::string_view question)    // what is asked about
{
    static const auto raised = GetProgramText(1549);
    static int asked = 0;
    return question.starts_with(GetProgramText(7100)) && asked++ == 0 ? raised.c_str() : nullptr;
}

TEST_CASE("letters are raised within their outline")
{
    TNewcomer user;
    user.answerOf = RaiseFirst;
    Write("L", "LatoB.HZE", 50), StoreToolRecord(0, BlindMill);
    WriteVectorFile(LayerFileName(0), Rectangle(30, 30, 75, 70)), CountAllLayers();
    user.work({MillContour, Output}, {});
    REQUIRE(Programs().size() == 1);
    const TPlate plate(ReadWholeFile(Programs()[0]));
    const auto stem = VectorArrayExtents(Letters()).min;
    CHECK(plate.at(stem.x + 1, stem.y + 10) == doctest::Approx(0));
    CHECK(plate.at(70, 60) == doctest::Approx(BlindMill.FEt));
    CHECK(plate.at(20, 50) == doctest::Approx(0));
}

TEST_CASE("a word stays in the pocket that is milled around it")
{
    TNewcomer user;
    Write("L", "LatoB.HZE", 50), StoreToolRecord(0, Engraver);
    user.work({{Rectangles, "20 30\r80 70\r\x1B"}, Holes, Output}, {1408});
    REQUIRE(Programs().size() == 1);
    const TPlate plate(ReadWholeFile(Programs()[0]));
    const auto stem = VectorArrayExtents(Letters()).min;
    CHECK(plate.at(stem.x + 1, stem.y + 10) == doctest::Approx(0));
    CHECK(plate.at(70, 60) == doctest::Approx(Engraver.FEt));
}

TEST_CASE("raised letters stay when an outline is drawn around them, and a cut that ends on their ground is told")
{
    TNewcomer user;
    user.answerOf = RaiseFirst;
    Write("L", "LatoB.HZE", 50), StoreToolRecord(0, BlindMill);
    user.work({MillContour, {Rectangles, "30 30\r75 70\r\x1B"}, MillContour, Output}, {});
    CHECK(Programs().empty());
    REQUIRE(!user.told.empty());
    CHECK(user.told.back().find(GetProgramText(7490)) != std::string::npos);
}

TEST_CASE("the head of a screw that is drawn around its hole doesn't hold the job up")
{
    const auto circle = [](double radius) { return Moved(AroundCentre(48, [=](double) { return radius; }), 0, 50, 50); };
    TNewcomer user;
    Draw(Rectangle(20, 20, 80, 80) + circle(2.5) + circle(5)), StoreToolRecord(0, BlindMill);
    user.work({MillContour, Output}, {});
    REQUIRE(Programs().size() == 1);
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), SquareWithScrewHole) == "");
}

TEST_CASE("a neck that the pocket for an inlay with a shoulder leaves out is told at the output, too")
{
    TNewcomer user;
    constexpr TVectorRecord2D dumbbell[] = {{KindPoint, 40, 10}, {KindPoint, 40, 23}, {KindPoint, 60, 23}, {KindPoint, 60, 10}, {KindPoint, 90, 10},
                                            {KindPoint, 90, 40}, {KindPoint, 60, 40}, {KindPoint, 60, 25.5f}, {KindPoint, 40, 25.5f}, {KindPoint, 40, 40},
                                            {KindPoint, 10, 40}, {KindPoint, 10, 10}};
    TVectorArray drawn{{KindContour, 10, 10}};
    for (const auto& p : dumbbell) drawn.push_back({p.kind, p.x, p.y});
    Draw(drawn);
    user.work({Inlays, Inlays, Output}, {2953, 2953});
    CHECK(Programs().empty());
    REQUIRE(!user.told.empty());
    CHECK(user.told.back().find(GetProgramText(5203)) != std::string::npos);
}

TEST_CASE("letters that stayed when their part was cut out wait for the same command once more")
{
    TNewcomer user;
    Write("L", "LatoB.HZE", 50), StoreToolRecord(0, {}), LoadStartToolLibrary(), StoreToolRecord(0, EndMill);
    WriteVectorFile(LayerFileName(0), Rectangle(30, 30, 75, 70)), CountAllLayers();
    size_t withoutThem = 0;
    const auto look = [&] { return withoutThem = Programs().size(), std::vector{InLayer(0)}; };
    user.work({MillContour, Output, Then(look), MillContour, Output}, {});
    CHECK(std::ranges::any_of(user.told, [](const std::string& told) { return told.find(GetProgramText(8220)) != told.npos; }));
    CHECK(withoutThem == 0);
    CHECK(Programs().size() == 2);             // one for each tool
}

TEST_CASE("a hole that a finished plate gets together with a further plate waits for the same command once more")
{
    TNewcomer user;
    user.answerOf = [](std::string_view question) { return question.starts_with(GetProgramText(7100)) ? Parts : nullptr; };
    Draw(Rectangle(20, 10, 80, 40));
    size_t withoutHole = 0;
    const auto look = [&] { return withoutHole = Programs().size(), std::vector{InLayer(0)}; };
    user.work({MillContour, {Circles, "28 25\r31 25\r\x1B"}, {Rectangles, "20 55\r80 85\r\x1B"}, InLayer(0), MillContour, Output, Then(look), MillContour,
               Output}, {});
    CHECK(withoutHole == 0);
    REQUIRE(Programs().size() == 1);
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), [](double x, double y) {
        return PlateStays(y > 48 ? Rectangle(20, 55, 80, 85) : Rectangle(20, 10, 80, 40) + Circle(28, 25, 3))(x, y);
    }) == "");
}

static double SquareWithSetHole(double x, double y)          // of 4 mm
{
    const double away = std::hypot(x - 50, y - 50);
    return away < 1.8 ? +EndMill.FEt : away < 2.2 ? Any : SquareStays(EndMill.FEt)(x, y);
}
static void SetHoleAndChangePart(const TVectorArray& part, const char* place, const std::vector<TStep>& thought, TToolRecord tool = EndMill)
{
    TNewcomer user;
    Draw(part, tool), PutParam(CutOutBlock, TCutOutParams{.HoleDiameter = 4});
    std::vector<TStep> steps{{HolePatterns, 1, place}, InLayer(0), MillContour};
    steps.insert(steps.end(), thought.begin(), thought.end());
    steps.insert(steps.end(), {InLayer(0), MillContour, Output});
    user.work(steps, {});
    REQUIRE(Programs().size() == 1);
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), SquareWithSetHole) == "");
}
TEST_CASE("a hole that was set in a part goes with it")
{
    SetHoleAndChangePart(Rectangle(5, 5, 65, 65), "35 35\r", {SelectAll, {MoveSelected, 2, "5 5\r15 15\r"}});
}
TEST_CASE("a hole that was set in a part stays in a larger one")
{
    SetHoleAndChangePart(Rectangle(20, 20, 75, 80), "50 50\r", {SelectAll, Delete, {Rectangles, "20 20\r80 80\r\x1B"}});
}
TEST_CASE("a hole that was set in a part goes through a thicker plate, too")
{
    auto flat = EndMill;
    flat.FEt = 2;
    SetHoleAndChangePart(Rectangle(20, 20, 80, 80), "50 50\r", {{LayerTool, "\r\r\r\r\r3\r"}}, flat);
}
TEST_CASE("a hole that was set in a part is milled by its next cutter, too")
{
    SetHoleAndChangePart(Rectangle(20, 20, 80, 80), "50 50\r", {{LayerTool, "\r1.7\r1.7\r\r\r3\r"}});
}

TEST_CASE("tabs hold the plate whose opening lies in another layer")
{
    TNewcomer user;
    Draw(Rectangle(40, 40, 60, 60)), StoreToolRecord(1, EndMill);
    WriteVectorFile(LayerFileName(1), Rectangle(20, 20, 80, 80)), CountAllLayers();
    auto settings = GetParam(GeneralBlock);
    settings.TabMode = TabsEverywhere;
    PutParam(GeneralBlock, settings);
    user.work({InLayer(0), MillLayer, InLayer(1), MillLayer, HoldingTabs}, {});
    const auto hasTabs = [](int layer) { return std::ranges::any_of(MadePathsIn(ReadVectorFile(LayerFileName(layer))), &TMadePath::hasTabs); };
    CHECK(!hasTabs(16));
    CHECK(hasTabs(17));
}

TEST_CASE("the old carving of a name that was moved and made smaller can be left out")
{
    static const auto unmarkedOnly = GetProgramText(7261);
    TNewcomer user;
    user.answerOf = [](std::string_view question) { return question.find(GetProgramText(7260)) != question.npos ? unmarkedOnly.c_str() : nullptr; };
    Write("L", "LatoB.HZE"), SinkStamps();
    const auto makeSmaller = [] {
        auto line = DefaultTextLine();
        line.font = "LatoB.HZE", line.text = "L", line.x = 70, line.y = 10, line.height = 18;
        WriteTextLine(1, line);
        LoadTextStoreHeader();
        return std::vector<TStep>();
    };
    user.work({Stamps, MillStamp, PathsToLayer, BackToDrawing, Then(makeSmaller), Stamps, MillStamp, PathsToLayer, BackToDrawing, Output}, {});
    REQUIRE(Programs().size() == 1);
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), [](double x, double) { return x < 60 ? 0 : Any; }) == "");
}

TEST_CASE("several threads of a part take one file for their core holes")
{
    TNewcomer user;
    DrawSquare();
    StoreToolRecord(1, ThreadMill);
    user.work({{Circles, "40 50\r41.65 50\r60 50\r61.65 50\r\x1B"}, InLayer(0), MillContour, Element(41.65f, 50), Holes, Element(61.65f, 50), Holes, Output},
              {4167, 4167});
    CHECK(Programs().size() == 3);
}

TEST_CASE("nobody is asked about shapes that lie within all that is joined")
{
    const auto roundEnd = Circle(60, 40, 4);
    for (const auto& drawing : {Tag + HoleOfTag, Comb + Rectangle(56, 40, 64, 80) + roundEnd, Comb + Turned(Rectangle(56, 40, 64, 80)) + roundEnd}) {
        TNewcomer user;
        bool isAsked = false;
        user.answerOf = [&](std::string_view question) { return isAsked |= question.starts_with(GetProgramText(7770)), nullptr; };
        Draw(drawing);
        user.work({MillContour}, {});
        CHECK(!isAsked);
    }
}

TEST_CASE("the output tells that the next sign lacks its path, and not its name alone")
{
    constexpr int cutOnLine = 6975;
    TNewcomer user;
    const auto drawSign = [](float bottom) {
        return Then([=] {
            auto name = DefaultTextLine();
            name.font = "LatoB.HZE", name.text = "Ida", name.x = 40, name.y = bottom + 11, name.height = 10;
            const auto letters = LettersOfLine(ReadTextStoreHeader(), name);
            for (const auto& [layer, lines] : {std::pair(0, Rectangle(10, bottom, 70, bottom + 30)), {1, letters}})
                WriteVectorFile(LayerFileName(layer), ReadVectorFile(LayerFileName(layer)) + lines);
            CountAllLayers();
            return std::vector<TStep>();
        });
    };
    user.work({drawSign(10), InLayer(0), MillContour, InLayer(1), MillContour, drawSign(60), Output}, {});
    for (const char* layer : {"Layer 0: ", "Layer 1: "}) CHECK(user.told.back().find(layer + GetProgramText(cutOnLine)) != std::string::npos);
}

TEST_CASE("letters that no tool of the list fits into are told, and all else goes out")
{
    constexpr int tooNarrow = 5203, goOn = 1493;
    TNewcomer user;
    user.answerOf = [go = GetProgramText(goOn)](std::string_view question) {
        return question.find(GetProgramText(tooNarrow)) != question.npos ? go.c_str() : nullptr;
    };
    Draw(Rectangle(20, 20, 80, 80) + Ells);
    user.work({MillContour, MillContour, Output}, {});
    REQUIRE(Programs().size() == 1);
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), SquareStays(EndMill.FEt)) == "");
}

TEST_CASE("a groove around a hole in the layer of its board is engraved without a question, before there are any tools")
{
    const auto groove = Rectangle(24, 24, 76, 76), board = Rectangle(20, 20, 80, 80) + Circle(35, 50, 4);
    TNewcomer user;
    Draw(board + groove, {}), ChangeToolsByMachine();
    user.work({MillContour, MillContour, Output}, {});
    REQUIRE(Programs().size() == 1);
    const auto stays = PlateStays(board, 2);
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), [&](double x, double y) {
        const double away = DistanceTo(groove, x, y);
        return away < 0.05 ? 0.2 : away < 0.5 ? Any : stays(x, y);
    }) == "");
}

TEST_CASE("the dot of an i is no hole that a thin end mill may leave blind")
{
    TNewcomer user;
    Write("i", "LatoB.HZE"), StoreToolRecord(1, Engraver), WriteVectorFile(LayerFileName(0), Rectangle(10, 30, 95, 70)), CountAllLayers();
    ChangeToolsByMachine();
    user.work({MillContour, MillContour, Output}, {});
    REQUIRE(Programs().size() == 1);
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), [](double x, double y) {
        return DistanceTo(Letters(), x, y) < 0.6 ? Any : Winding(Letters(), x, y) != 0 ? +Engraver.FEt : NameIsEngraved(x, y);
    }) == "");
}

TEST_CASE("holes that wait for the drill of their layer aren't too narrow")
{
    constexpr int tooNarrow = 5203, onceMore = 8220;
    TNewcomer user;
    DrawHolesForDrill();
    user.work({MillContour, Output}, {});
    CHECK(user.told.back().find(GetProgramText(onceMore)) != std::string::npos);
    CHECK(user.told.back().find(GetProgramText(tooNarrow)) == std::string::npos);
}

TEST_CASE("who calls the shapes of a layer holes keeps the picture among them, until its part is there")
{
    TNewcomer user;
    user.answerOf = [asked = false](std::string_view question) mutable {
        return question.starts_with(GetProgramText(7100)) && !std::exchange(asked, true) ? "L" : nullptr;
    };
    DrawHouseAndHoleApart();
    user.work({InLayer(1), MillContour, InLayer(0), MillContour, InLayer(1), MillContour, Output}, {});
    std::string program;
    for (const auto& file : Programs()) program += ReadWholeFile(file);
    REQUIRE(!program.empty());
    const auto wanted = [](double x, double y) {
        const double away = std::hypot(x - 30, y - 30);
        return away < 2.2 ? +EndMill.FEt : away < 2.8 ? Any : SquareWithEngraved(House())(x, y);
    };
    CHECK(FaultOf(program, wanted) == "");
}

TEST_CASE("whoever calls shapes holes gets the common cutter that fits into them, whatever else is too small for all")
{
    const auto hole = Circle(30, 30, 1.6), mark = Circle(70, 70, 0.2);
    TNewcomer user;
    user.answerOf = [](std::string_view question) { return question.starts_with(GetProgramText(7100)) ? "L" : nullptr; };
    Draw(hole + mark, {});
    WriteVectorFile(LayerFileName(1), Rectangle(20, 20, 80, 80));
    CountAllLayers();
    user.work({MillContour}, {});
    const auto tools = CollectPathTools(ReadVectorFile(LayerFileName(16)));
    REQUIRE(tools.size() == 1);
    CHECK(float(tools[0].Tool.FrS) == 1.5f);
}

static void MillRing(const char* first)        // and then the part around it
{
    TNewcomer user;
    user.answerOf = [=, asked = false](std::string_view question) mutable {
        return question.starts_with(GetProgramText(7100)) && !std::exchange(asked, true) ? first : nullptr;
    };
    DrawPocketOfRing();
    user.work({MillContour, InLayer(1), {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, InLayer(0), MillContour, Output}, {});
    std::string told;
    for (const auto& text : user.told) told += "\n  " + text;
    CAPTURE(told);
    REQUIRE(Programs().size() == 1);
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), SquareWithRing) == "");
}
static void MillAroundPocket(std::vector<TStep> steps)
{
    TNewcomer user;
    DrawForPocket();
    steps.insert(steps.begin(), {{Circles, "50 50\r60 50\r\x1B"}, Holes, {Rectangles, "20 20\r80 80\r\x1B"}});
    steps.push_back(Output);
    user.work(steps, {1408});
    REQUIRE(Programs().size() == 1);
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), SquareWithFlatPocket) == "");
}
TEST_CASE("a finished pocket stays when all is selected") { MillAroundPocket({SelectAll, MillContour}); }
TEST_CASE("a finished pocket stays when its layer is milled") { MillAroundPocket({MillLayer}); }

static void MillPocketAnew(float toolDepth, const char* typed, float wanted)
{
    TNewcomer user;
    auto tool = EndMill;
    tool.FEt = toolDepth;
    Draw({}, tool);
    ChangeToolsByMachine();
    user.work({{Circles, "50 50\r60 50\r\x1B"}, Holes, InLayer(16), {PathTools, typed}, InLayer(0), Element(60, 50), Holes}, {1408, 1408});
    const auto layer = ReadVectorFile(LayerFileName(16));
    CHECK(CollectPathTools(layer).size() == 1);
    CHECK(CountPathsAndMaxDepth(layer).maxDepth == doctest::Approx(wanted));
}
TEST_CASE("a pocket that got a depth of its own keeps it when it is milled anew") { MillPocketAnew(3, "\r\r\r\r\r1\r", 1); }
TEST_CASE("a pocket whose passes stayed at another depth gets new ones") { MillPocketAnew(10, "\r\r\r\r\r5\r", 5); }

TEST_CASE("a ring that was sunk before its part was drawn stays one") { MillRing("G"); }
TEST_CASE("a ring that was taken for a part before its part was drawn is sunk") { MillRing("T"); }

static void MillBesideFinished(const char* first, const char* second, const TWanted& wanted)          // nullptr: as it is marked
{
    TNewcomer user;
    user.answerOf = [=, asked = 0](std::string_view question) mutable {
        return !question.starts_with(GetProgramText(7100)) ? nullptr : asked++ == 0 ? first : second;
    };
    DrawSquareAway();
    user.work({{Rectangles, "10 10\r40 40\r\x1B"}, MillContour, {Rectangles, "60 10\r90 40\r\x1B"}, InLayer(0), MillContour, Output}, {});
    std::string told;
    for (const auto& text : user.told) told += "\n  " + text;
    CAPTURE(told);
    REQUIRE(Programs().size() == 1);
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), wanted) == "");
}
TEST_CASE("a pocket stays one when a part is drawn beside it") { MillBesideFinished("Gravur", "Teile", PocketAndSquare); }
TEST_CASE("a hole stays one when a part is drawn beside it")
{
    MillBesideFinished("Loch", "Teile", [](double x, double y) { return x < 39 && x > 11 && y < 39 && y > 11 ? Any : PocketAndSquare(x, y); });
}
TEST_CASE("a raised shape isn't cleared away around the next one")
{
    MillBesideFinished("Erhaben", "Erhaben", [](double x, double y) { return std::max(std::abs(std::abs(x - 50) - 25), std::abs(y - 25)) < 15 ? 0 : Any; });
}

TEST_CASE("a pocket whose lines were deleted stays in its plate, once its user has let it go out so")
{
    TNewcomer user;
    user.answerOf = [](std::string_view question) { return question.find(GetProgramText(7260)) != question.npos ? "Ohne" : nullptr; };
    DrawForPocket(), Draw(Rectangle(20, 20, 80, 80)), WriteVectorFile(LayerFileName(1), Circle(50, 50, 12)), CountAllLayers();
    const auto forget = [] { return std::ranges::for_each(Programs(), DeleteFileIfThere), std::vector<TStep>{}; };
    user.work({InLayer(1), Holes, InLayer(0), MillContour, InLayer(1), SelectAll, Delete, Output, Then(forget),
               InLayer(0), {LayerTool, "\r\r\r\r\r2.6\r"}, InLayer(0), MillContour, Output}, {1408});
    REQUIRE(Programs().size() == 1);
    CHECK(TPlate(ReadWholeFile(Programs()[0])).at(50, 50) == doctest::Approx(1));
}

static void MillHoleAndPartAnew(const char* before, const char* now, const TStep& millHole)              // which the part got later
{
    TNewcomer user;
    DrawSquareAway();
    user.work({{LayerTool, before}, {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, {Circles, "50 50\r52.5 50\r\x1B"}, millHole, {LayerTool, now},
               InLayer(0), MillContour, Output}, {1432});
    std::string told;
    for (const auto& text : user.told) told += "\n  " + text;
    CAPTURE(told);
    REQUIRE(Programs().size() == 1);
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), SquareWithScrewHole) == "");
}
constexpr const char *Thinner = "\r1.25\r1.25\r\r\r2\r", *Thicker = "\r1.5\r1.5\r", *Flat = "\r\r\r\r\r1\r", *Deeper = "\r\r\r\r\r2\r";
TEST_CASE("a part and its later hole get another cutter") { MillHoleAndPartAnew(Thinner, Thicker, MillContour); }
TEST_CASE("a part and its later hole are cut out of a thicker plate") { MillHoleAndPartAnew(Flat, Deeper, MillContour); }
TEST_CASE("a part and its later hole, by whichever command, are cut out of a thicker plate") { MillHoleAndPartAnew(Flat, Deeper, Holes); }

TEST_CASE("drill points in the layer of an engraver get the cutter that the output proposes")
{
    TNewcomer user;
    user.answerOf = [](std::string_view question) { return question.find(GetProgramText(7840)) != question.npos ? "Werkzeug" : nullptr; };
    Draw(PointsInSquare + Rectangle(20, 20, 80, 80), FlatEngraver), StoreToolRecord(1, EndMill);
    user.work({MillContour, Output, Output}, {});
    REQUIRE(Programs().size() == 1);
    const TPlate plate(ReadWholeFile(Programs()[0]));
    CHECK(plate.at(30, 30) == doctest::Approx(EndMill.FEt));
    CHECK(plate.at(50, 50) == 0);
}

TEST_CASE("pockets that are as deep as their part get their depth together")
{
    TNewcomer user;
    user.answerOf = [](std::string_view question) -> const char* {
        if (question.find(GetProgramText(7490)) == question.npos) return nullptr;
        Script::PressKeys("\r\r\r\r\r1\r");
        return "Werkzeug";
    };
    DrawSquareAway();
    user.work({{Rectangles, "25 25\r45 75\r\x1B"}, Holes, {Rectangles, "55 25\r75 75\r\x1B"}, Holes, {Rectangles, "20 20\r80 80\r\x1B"}, MillContour,
               Output, Output}, {1408, 1408});
    REQUIRE(Programs().size() == 1);
    const auto isSunk = [](double x, double y) { return std::abs(std::abs(x - 50) - 15) < 10 && std::abs(y - 50) < 25; };
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), [&](double x, double y) { return isSunk(x, y) ? 1 : SquareStays(EndMill.FEt)(x, y); }) == "");
}

TEST_CASE("a copied path stays when its part gets one more hole like the first")
{
    size_t copied = 0;
    const auto paths = [] { return CollectPathTools(ReadVectorFile(LayerFileName(16))).size(); };
    TNewcomer user;
    DrawSquareAway();
    user.work({{Rectangles, "10 10\r30 30\r\x1B"}, {Circles, "15 15\r17 15\r\x1B"}, InLayer(0), MillContour, InLayer(16), SelectAll, CopyMenu, InLayer(0),
               Then([&] { return copied = paths(), std::vector<TStep>(); }), {Circles, "25 25\r27 25\r\x1B"}, InLayer(0), MillContour}, {1722});
    CHECK(copied > 1);
    CHECK(paths() == copied + 1);              // that of the hole
}

TEST_CASE("nobody is asked about the letters of stamps that went out")
{
    constexpr int linesOfPaths = 6420, wentOut = 7910;
    TNewcomer user;
    Write("L", "LatoB.HZE"), WriteVectorFile(LayerFileName(1), Arrow()), StoreToolRecord(1, EndMill);
    user.work({Stamps, MillStamp, StampOutput, BackToDrawing, InLayer(1), Stamps, MillStamp, StampOutput, BackToDrawing, Output}, {});
    CHECK(std::ranges::none_of(user.told, [](const std::string& told) { return told.starts_with(GetProgramText(linesOfPaths)); }));
    REQUIRE(!user.told.empty());
    CHECK(user.told.back().starts_with(GetProgramText(wentOut)));
}

TEST_CASE("a disc in a round opening may be engraving until its user says that it goes through")
{
    TNewcomer user;
    user.answerOf = [asked = 0](std::string_view question) mutable { return question.starts_with(GetProgramText(7100)) && asked++ == 1 ? "L" : nullptr; };
    DrawInSquare(Circle(20) + Circle(15))();
    ChangeToolsByMachine();
    user.work({MillContour, MillContour, Output}, {});
    REQUIRE(Programs().size() == 1);
    const TPlate plate(ReadWholeFile(Programs()[0]));
    CHECK(plate.at(50, 50) == 0);
    for (const double inOpening : {65.5, 69.5}) CHECK(plate.at(inOpening, 50) == doctest::Approx(EndMill.FEt));
}

TEST_CASE("grooves and engravings in a part go out without a warning")
{
    constexpr int groove = 1, name = 2, ring = 3;
    auto shallow = EndMillBeside, engraver = FlatEngraver;
    shallow.FEt = 1, engraver.WSt = 3;
    TNewcomer user;
    ChangeToolsByMachine();
    StoreToolRecord(groove, shallow), StoreToolRecord(name, engraver), StoreToolRecord(ring, engraver);
    WriteVectorFile(LayerFileName(groove), Rectangle(40, 15, 85, 55));
    WriteVectorFile(LayerFileName(name), Rectangle(45, 20, 50, 25));
    WriteVectorFile(LayerFileName(ring), Circle(65, 35, 10));    // as large as the disc beside the part
    Draw(Rectangle(35, 10, 90, 60) + Circle(20, 20, 10));
    user.work({MillContour, InLayer(name), AsDrawn, InLayer(groove), {AsDrawn, "1\r\x01"}, Output}, {});
    CHECK(Programs().size() == 1);
}

TEST_CASE("a line goes through its part without a warning if its user has picked the cutter")
{
    TNewcomer user;
    Draw({}), StoreToolRecord(1, FlatEngraver);
    user.work({InLayer(1), {Polylines, "40 50\r60 50\r\x1B\x1B"}, {AsDrawn, "0\r"}, InLayer(0), {Rectangles, "20 20\r80 80\r\x1B"}, MillContour, Output}, {});
    REQUIRE(Programs().size() == 1);
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), SquareWithLineThrough) == "");
}

TEST_CASE("what was answered for a job holds when it goes out again")
{
    constexpr int nothingStops = 4762, notAllReversed = 76, mirror = 2;
    TNewcomer user;
    DrawSquare(), StoreToolRecord(1, BlindMill);
    user.work({InLayer(1), {Polylines, "40 40\r50 60\r60 40\r\x1B\x1B"}, AsDrawn, {ChangeLayout, mirror, "\x01\x1B"}, InLayer(0), MillContour, Output,
               OutputAgain}, {});
    const auto timesTold = [&](int text) {
        return std::ranges::count_if(user.told, [&](const std::string& told) { return told.starts_with(GetProgramText(text)); });
    };
    CHECK(Programs().size() == 2);
    CHECK(timesTold(nothingStops) == 1);
    CHECK(timesTold(notAllReversed) == 0);
}

TEST_CASE("a ring around a push button is engraved with its label")
{
    TNewcomer user;
    Write("START", "G1500010.HZE", 50, 4), TurnTextIntoLines(), ChangeToolsByMachine();
    Draw(ReadVectorFile(LayerFileName(0)) + Rectangle(20, 20, 80, 80) + Circle(50, 62, 6) + Circle(50, 62, 9), {});
    user.work({MillContour, Output}, {});
    REQUIRE(Programs().size() == 1);
    const TPlate plate(ReadWholeFile(Programs()[0]));
    for (const double ring : {41., 59.}) CHECK(plate.at(ring, 62) == doctest::Approx(0.2));
    CHECK(plate.at(50, 62) == doctest::Approx(2));
}

TEST_CASE("a finger notch is drawn as a circle on the edge of its part")
{
    TNewcomer user;
    user.answerOf = [](std::string_view question) { return question.starts_with(GetProgramText(7770)) ? "A" : nullptr; };
    Draw(Rectangle(20, 20, 80, 80) + Circle(50, 80, 8));
    user.work({MillContour, Output}, {});
    REQUIRE(Programs().size() == 1);
    const TPlate plate(ReadWholeFile(Programs()[0]));
    CHECK(plate.at(50, 73.5) == doctest::Approx(EndMill.FEt));
    CHECK(plate.at(50, 71) == 0);
}

TEST_CASE("whoever has the marked shapes cut out keeps the name beside them for engraving")
{
    TNewcomer user;
    user.answerOf = [asked = false](std::string_view question) mutable {
        return question.starts_with(GetProgramText(7100)) && !std::exchange(asked, true) ? "M" : nullptr;          // "Markierte Löcher"
    };
    DrawNamePlateOfLines("Ola");
    const auto openings = Moved(AroundCentre(3, [](double) { return 5; }), 0, 18, 50) + Moved(AroundCentre(3, [](double) { return 5; }), 0, 87, 50);
    WriteVectorFile(LayerFileName(0), ReadVectorFile(LayerFileName(0)) + openings);
    user.work({MillContour, MillContour, Output}, {});
    REQUIRE(Programs().size() == 1);
    CHECK(FaultOf(ReadWholeFile(Programs()[0]), [&](double x, double y) {
        return DistanceTo(openings, x, y) < 1 ? Any : Winding(openings, x, y) != 0 ? +EndMill.FEt : NameIsEngraved(x, y);
    }) == "");
}
