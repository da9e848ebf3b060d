#include "tools/tool_sketch.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <ranges>
#include <vector>

#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/text_line.h"
#include "ui/widgets/choice_field.h"
#include "ui/widgets/popup_window.h"

namespace {

constexpr TColor WorkColor = RgbColor(233, 211, 176), WorkEdge = RgbColor(190, 160, 115), PeckColor = RgbColor(27, 110, 194);
constexpr int Margin = 8, TextRow = 16;

// The right half of a cutter seen from the side, in millimetres from its tip upwards, without the shank.
struct TProfile {
    struct TPoint { double x, y; };
    std::vector<TPoint> points;
    double radius = 0, height = 0;             // of what is to be seen
};

TProfile ProfileOf(const TToolRecord& tool, double radiusAtDepth)
{
    constexpr double degree = std::numbers::pi / 180, arcStep = 0.1;
    const double radius = std::max<double>(tool.FWi > 0 || tool.FrK > 0 ? tool.SnR : radiusAtDepth, 0.01);
    const double tip = std::min<double>(tool.FrS, tool.SnR), ball = tool.FrK, slope = tool.FWi * degree;
    TProfile profile{{{0, 0}, {tip, 0}}, radius};
    if (ball > 0) {
        const double arc = std::min(std::numbers::pi / 2 - slope, std::asin(std::clamp((radius - tip) / ball, 0.0, 1.0)));
        const int steps = arc > 0 ? int(std::ceil(arc / arcStep)) : 0;
        for (int i = 1; i <= steps; i++) profile.points.push_back({tip + ball * std::sin(arc * i / steps), ball * (1 - std::cos(arc * i / steps))});
    }
    const auto last = profile.points.back();
    const double seen = std::max<double>(5 * radius, tool.FEt);
    const double flank = (radius - last.x) / std::max(std::tan(slope), 0.0001);
    const double part = std::min(1.0, seen / std::max(last.y + flank, 0.0001));      // a slim flank goes on above the picture
    profile.points.push_back({last.x + (radius - last.x) * part, last.y + flank * part});
    profile.height = part < 1 ? seen : std::max(2 * radius + last.y + flank, seen);
    return profile;
}

struct TValue { std::string_view name; float value; };

std::vector<TValue> ValuesOf(const TToolRecord& tool, int kind, float radiusAtDepth)
{
    std::vector<TValue> values{{"FrS", tool.FrS}, {"FWi", tool.FWi}, {"FrK", tool.FrK}, {"FEt", tool.FEt}};
    if (kind == SketchShape) return values;
    if (kind == SketchWithFeed) values.push_back({"VXY", tool.VXY});
    values.insert(values.end(), {{"Off", tool.Off}, {"Res", radiusAtDepth}});
    if (kind == SketchWithInfeed) values.push_back({"STi", tool.STi});
    if (kind == SketchDrilling) values.insert(values.end(), {{"", 0}, {"STi", tool.STi}, {"BrZ", tool.BrZ}, {"Sof", tool.Sof}});
    return values;
}

// The values stand at the left, the cutter beside them in the room that is left.
class TSketch {
public:
    TSketch(int x1_, int y1_, int x2_, int y2_, const TToolRecord& shown, int sketchKind)
        : x1(x1_), y1(y1_), x2(x2_), y2(y2_), kind(sketchKind), tool(shown), radiusAtDepth(CuttingWidthAtDepth(tool)) {}
    void Draw();

private:
    int x1, y1, x2, y2, kind;
    TToolRecord tool;
    float radiusAtDepth;
    double scale = 1;                          // pixels for a millimetre
    int axis = 0, tip = 0, top = 0;

    int NameY() const { return y1 + 2 + TextAbove; }
    int NumbersX() const { return x1 + 6 + TextWidthDialogFont("VXY:") + 2; }
    void Place(const TProfile& profile);
    void DrawValues() const;
    void DrawWork() const;
    std::string OutlineOf(const TProfile& profile, double width, double shift) const;
    void DrawCutter(const TProfile& profile) const;
    void DrawAxis() const;
};

void TSketch::Draw()
{
    DrawSunkenBox(x1, y1, x2, y2);
    if (!(tool.SnR > 0)) return;
    const auto viewport = CurrentViewport();
    IntersectClip(x1 + 2, y1 + 2, x2 - 1, y2 - 1);
    const auto profile = ProfileOf(tool, radiusAtDepth);
    Place(profile);
    DrawWork();
    DrawCutter(profile);
    DrawAxis();
    DrawValues();
    SetViewport(viewport);
}

void TSketch::Place(const TProfile& profile)
{
    top = y1 + Margin + TextRow;
    tip = y2 - Margin;
    int numbers = 0;
    for (const auto& [name, value] : ValuesOf(tool, kind, radiusAtDepth)) numbers = std::max(numbers, TextWidthDialogFont(RealToText(0, 3, value)));
    const int left = NumbersX() + numbers + 4, right = x2 - Margin;
    scale = std::min((tip - top) / profile.height, std::max(right - left, 20) / 2.0 / profile.radius);
    axis = std::min((left + right) / 2, right - int(std::lround(profile.radius * scale)));
}

void TSketch::DrawValues() const
{
    SetPenTextRGB(0);
    DrawTextDialogFont(x1 + 6, NameY(), FitTextToWidth(TrimTrailingBlanks(tool.FrText), x2 - x1 - 10));
    int y = NameY();
    for (const auto& [name, value] : ValuesOf(tool, kind, radiusAtDepth)) {
        y += TextRow;
        if (name.empty()) continue;
        DrawTextDialogFont(x1 + 6, y, std::string(name) + ':');
        DrawTextDialogFont(NumbersX(), y, RealToText(0, 3, value));
    }
}

void TSketch::DrawWork() const
{
    const auto depth = [this](float millimetres) { return int(std::lround(std::min(millimetres * scale, 30000.0))); };
    const int surface = std::max(top, tip - depth(tool.FEt));
    FillRectRGB(x1 + 2, surface, x2 - 2, y2 - 2, WorkColor);
    SetPenRGB(WorkEdge);
    DrawLine(x1 + 2, surface, x2 - 1, surface);
    if (kind != SketchDrilling || depth(tool.STi) < 1) return;
    SetPenRGB(PeckColor);
    for (float left = tool.FEt - tool.STi; left > 0; left -= tool.STi)
        if (const int y = tip - depth(left); y > surface) DrawLine(x1 + 2, y, x2 - 1, y);
}

std::string TSketch::OutlineOf(const TProfile& profile, double width, double shift) const
{
    std::string path;
    const auto add = [&](double x, double y) {
        path += path.empty() ? 'M' : 'L';
        path += RealToText(0, 4, axis - x1 + 0.5 + (x * width - shift * profile.radius) * scale) + ' ' + RealToText(0, 4, tip - y1 - y * scale);
    };
    const double shank = profile.points.back().x, end = std::max((tip - top) / scale, profile.points.back().y);
    for (const auto& point : profile.points) add(point.x, point.y);
    add(shank, end);
    add(-shank, end);
    for (const auto& point : std::views::reverse(profile.points)) add(-point.x, point.y);
    return path + 'Z';
}

// Round, by ever slimmer and brighter layers.
void TSketch::DrawCutter(const TProfile& profile) const
{
    constexpr int layers = 10;
    std::vector<TOutlineShape> shapes{{.path = OutlineOf(profile, 1, 0), .line = 0xFF5B8FC4, .fill = 0xFF9CC3E8}};
    for (int i = 1; i < layers; i++) {
        const double width = 1 - double(i) / layers;
        shapes.push_back({.path = OutlineOf(profile, width, 0.25 * (1 - width)), .fill = 0x26FFFFFF});
    }
    DrawSmoothShapes(x1, y1, x2 - x1, y2 - y1, shapes);
}

void TSketch::DrawAxis() const
{
    SetPenColor(12);
    SetLineStyle(4, DashDotLine, 1);
    DrawLine(axis, y2, axis, y1 + TextRow + 4);
    SetLineStyle(0, SolidLine, 1);
}

}  // namespace

void DrawToolSketch(int x1, int y1, int x2, int y2, const TToolRecord& tool, int kind) { TSketch(x1, y1, x2, y2, tool, kind).Draw(); }

void DrawToolOfIndex(int x1, int y1, int x2, int y2, int index)
{
    if (index < 0) DrawInputField(x1, y1, x2, y2);
    else DrawToolSketch(x1, y1, x2, y2, ReadToolRecord(index));
}

std::string ToolLabel(const TToolRecord& tool)
{
    return "T" + std::to_string(tool.WSt) + " FrS=" + RealToText(5, 3, tool.FrS) + (tool.FrK > 0 ? " FrK=" + RealToText(0, 3, tool.FrK) : "") +
           " FWi=" + RealToText(5, 3, tool.FWi) + " SnR=" + RealToText(5, 3, tool.SnR) + " FEt=" + RealToText(6, 3, tool.FEt) + "  " +
           TrimTrailingBlanks(tool.FrText);
}

TToolPanel::TToolPanel(const TToolRecord& shown, int x, int y, int sketchKind)
    : tool(shown), kind(sketchKind), window(x, x + 150, y, y + (kind == SketchDrilling ? 247 : 215))
{
    OpenPopupWindowSlot([this] { Draw(); }, window);
    Draw();
}

void TToolPanel::Draw() const
{
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(1782));
    DrawToolSketch(window.X1 + 8, window.Y1 + 32, window.X2 - 8, window.Y2 - 8, tool, kind);
}
