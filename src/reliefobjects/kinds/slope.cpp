#include "reliefobjects/kinds/slope.h"

#include <algorithm>
#include <array>

#include "relief/dialog/point_markers.h"
#include "relief/heights_and_boxes.h"
#include "reliefobjects/kernels/cell_fill.h"
#include "reliefobjects/object_dialog.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "ui/drawing.h"

namespace {

constexpr float UnknownHeight = -9999;        // and below: that of the relief there
constexpr int TextNoPlane = 302, ColorOfPoints = ColorRed, ColorOfAskedPoint = 13;

using TCorners = std::array<TVectorRecord, 4>;             // top left, top right, bottom left, bottom right

std::optional<THeightAt> PlaneThrough(const TCorners& p)
{
    const double ux = p[1].x - p[0].x, uy = p[1].y - p[0].y, uz = p[1].z - p[0].z;
    const double vx = p[2].x - p[0].x, vy = p[2].y - p[0].y, vz = p[2].z - p[0].z;
    const double area = ux * vy - uy * vx;
    if (std::abs(area) <= 0.001 * std::max(std::hypot(ux, uy), std::hypot(vx, vy))) return {};
    const double riseX = (uz * vy - vz * uy) / area, riseY = (vz * ux - uz * vx) / area;
    return [=, first = p[0]](double x, double y) { return first.z + riseX * (x - first.x) + riseY * (y - first.y); };
}

// Along a row the height runs straight between the places where the row meets the lines of the four edges.
std::optional<double> RuledHeight(const TCorners& p, double x, double y)
{
    struct TMeeting { double x, z; } met[4];
    int count = 0;
    for (const auto& [from, to] : {std::pair{0, 1}, {1, 3}, {2, 3}, {0, 2}}) {
        const auto &a = p[from], &b = p[to];
        if (a.y == b.y) continue;
        const double t = (y - a.y) / (b.y - a.y);
        const TMeeting meeting{a.x + t * (b.x - a.x), a.z + t * (b.z - a.z)};
        int place = count++;
        for (; place > 0 && met[place - 1].x > meeting.x; place--) met[place] = met[place - 1];
        met[place] = meeting;
    }
    if (count < 2) return {};
    int right = 1;
    while (right < count - 1 && met[right].x < x) right++;
    const auto &a = met[right - 1], &b = met[right];
    return b.x - a.x < 1e-9 ? a.z : a.z + (x - a.x) / (b.x - a.x) * (b.z - a.z);
}

std::optional<THeightAt> RuledSurface(const TCorners& p)
{
    const bool crossed = p[0].x >= p[1].x && p[2].x < p[3].x && p[3].y < p[0].y;
    if (crossed || !RuledHeight(p, p[0].x, p[0].y)) return {};
    return [p](double x, double y) { return RuledHeight(p, x, y); };
}

struct TSlopeObject : TReliefObject {
    explicit TSlopeObject(bool four) : TReliefObject(ObjectSlope), fourPoints(four) {}

    TCorners points;                          // where they are, however the line holds them
    int fourPoints;
    int relative = 1;                         // the line counts from the centre of the contours, so that the points move with them

    size_t PointCount() const { return fourPoints ? 4 : 3; }

    void Shift(TCorners& shifted, float dx, float dy) const
    {
        for (size_t i = 0; i < PointCount() && relative; i++) {
            shifted[i].x += dx;
            shifted[i].y += dy;
        }
    }

    static void PointValues(TPropertyValues& line, TVectorRecord& point)
    {
        float values[] = {point.x, point.y, point.z};
        for (float& value : values) line.Number(value);
        point = {KindPoint, values[0], values[1], values[2]};
    }

    void Values(TPropertyValues& line) override
    {
        const auto box = VectorArrayExtents(contours);
        const float centreX = (box.min.x + box.max.x) / 2, centreY = (box.min.y + box.max.y) / 2;
        auto stored = points;
        Shift(stored, -centreX, -centreY);
        auto& fourth = stored[3];
        const bool atZero = std::max({std::abs(fourth.x), std::abs(fourth.y), std::abs(fourth.z)}) < 0.001f;
        if (!fourPoints) fourth = {};
        else if (atZero) fourth.x = 0.001f;   // zeros would say that there is none
        char letter = relative && !line.Reading() ? 'r' : 'a';

        for (size_t i = 0; i < 3; i++) PointValues(line, stored[i]);
        line.Byte(combineMode);
        line.Letter(letter);
        PointValues(line, fourth);
        if (!line.Reading()) return;

        relative = letter == 'r';
        fourPoints = fourth.x != 0 || fourth.y != 0 || fourth.z != 0;
        points = stored;
        if (!fourPoints) points[3] = {KindPoint, box.max.x, box.min.y, 0};
        Shift(points, centreX, centreY);
    }

    bool Begin() override
    {
        const auto box = VectorArrayExtents(contours);
        points = {{{KindPoint, box.min.x, box.max.y}, {KindPoint, box.max.x, box.max.y},
                   {KindPoint, box.min.x, box.min.y}, {KindPoint, box.max.x, box.min.y}}};
        return true;
    }

    std::string Title() const override { return TReliefObject::Title() + (fourPoints ? " 4Pt." : " 3Pt."); }

    static TObjectRow HeightRow(int marker, TVectorRecord& point)
    {
        const auto caption = "Z" + std::to_string(marker + 1);
        return ObjectRow::Value(caption, point.z <= UnknownHeight ? "?" : RealToText(0, 3, point.z), "1_VTRPEINZ32", [=, &point] {
            DrawNumberedMarker(point, ColorOfAskedPoint, marker, point.z);
            float z = point.z <= UnknownHeight ? 0 : point.z;
            if (InputZHeight(6, GetProgramText(1954) + ' ' + caption, z)) point.z = z;
        });
    }

    TObjectRows Rows() override
    {
        TObjectRows rows;
        for (size_t i = 0; i < points.size(); i++) {
            rows.push_back(ObjectRow::Point("P" + std::to_string(i + 1), points[i], int(i)).onlyIf(i < PointCount()));
            rows.push_back(HeightRow(int(i), points[i]).onlyIf(i < PointCount()));
        }
        rows.push_back(ObjectRow::Cycle(4457, "1_SCHIEBEXY32", relative, {{0, 336}, {1, 337}}));
        rows.push_back(ObjectRow::Cycle(1949, "1_VTRSCHRAEG32", fourPoints, {{0, "3Pt."}, {1, "4Pt."}}));
        rows.push_back(ObjectRow::CombineMode(combineMode, OfferScale));
        return rows;
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid& below) override
    {
        auto corners = points;
        for (auto& corner : corners)
            if (corner.z <= UnknownHeight) corner.z = GridHeightAt(below, corner.x, corner.y) - below.header.ZOffset;
        const auto surface = fourPoints ? RuledSurface(corners) : PlaneThrough(corners);
        return surface ? FillInside(grid, contours, *surface) : Refuse(GetProgramText(TextNoPlane));
    }

    TDependence Dependence() const override
    {
        const auto unknown = [](const TVectorRecord& point) { return point.z <= UnknownHeight; };
        return std::ranges::any_of(std::span(points).first(PointCount()), unknown) ? OnReliefBelow : OnItself;
    }

    void Moved(const TPlaneMap& map) override
    {
        for (auto& point : std::span(points).first(PointCount())) map.apply(point);
    }

    void DrawMarks() const override
    {
        for (size_t i = 0; i < PointCount(); i++) DrawNumberedMarker(points[i], ColorOfPoints, int(i), points[i].z);
    }

    TObjectSummary Summary() override { return {(fourPoints ? "4P " : "3P ") + MenuText()}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewSlopeObject() { return std::make_unique<TSlopeObject>(false); }

void CreateFourPointSlope()
{
    TSlopeObject slope(true);
    CreateReliefObject(slope);
}
