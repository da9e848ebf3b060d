// The surface object: inside its contours a free-form surface through a net of control points, which is its second part.
#include <random>

#include "edit/point_input.h"
#include "relief/gap_filling.h"
#include "relief/heights_and_boxes.h"
#include "reliefobjects/kinds/surface_points.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "reliefobjects/point_tools.h"
#include "services/drawing_state.h"
#include "services/program_texts.h"
#include "store/extents.h"

namespace {

constexpr int LeastControlPoints = 3;
constexpr float Overhang = 0.05f;             // of the contours' box, on each side

enum THeightSource { HeightsZero = 1, HeightsOfRelief, HeightsRandom };
struct TNewNet {
    float spacingX, spacingY;
    int mostX = 4, mostY = 4;
    int source = HeightsOfRelief;
    float amplitude = 1;
};

void SurfaceGridDialog(TNewNet& net)
{
    const auto length = Row::Number(0.001f, 1000), count = Row::Whole(LeastControlPoints, MostControlPoints);
    EditSettings(net, 262, {
        {1022, &TNewNet::spacingX, length},
        {1023, &TNewNet::mostX, count},
        {1024, &TNewNet::spacingY, length},
        {1025, &TNewNet::mostY, count},
        {1026, &TNewNet::source, Row::Choice({GetProgramText(101), GetProgramText(6007), "Random"})},
        {GetProgramText(1016) + " (Random)", &TNewNet::amplitude, length},
    });
}

std::function<float(float x, float y)> FirstHeights(const TNewNet& net)
{
    if (net.source == HeightsZero) return [](float, float) { return 0.0f; };
    if (net.source == HeightsRandom)
        return [amplitude = net.amplitude, random = std::mt19937(std::random_device()())](float, float) mutable {
            return std::uniform_real_distribution<float>(0, amplitude)(random);
        };
    auto relief = LoadReliefGridAsWork(ReliefFileName);
    const float coarser = std::max({net.spacingX * relief.header.SpacingX, net.spacingY * relief.header.SpacingY, 0.05f});
    if (coarser < 1 && !relief.empty()) ResampleRelief(relief, coarser);
    return [relief = std::move(relief)](float x, float y) { return relief.empty() ? 0 : GridHeightAt(relief, x, y) - relief.header.ZOffset; };
}

TControlRows AskNewNet(const TExtentsRecord& box)
{
    const float marginX = Overhang * (box.max.x - box.min.x), marginY = Overhang * (box.max.y - box.min.y);
    const float width = box.max.x - box.min.x + 2 * marginX, height = box.max.y - box.min.y + 2 * marginY;
    const float proposed = std::clamp(width / 4, 0.001f, 1000.0f);
    TNewNet net{proposed, proposed};
    SurfaceGridDialog(net);

    const int across = NearestWithin(width / net.spacingX, LeastControlPoints, net.mostX);
    const int up = NearestWithin(height / net.spacingY, LeastControlPoints, net.mostY);
    const auto heightAt = FirstHeights(net);
    TControlRows rows(static_cast<size_t>(up));
    for (int row = 0; row < up; row++)
        for (int column = 0; column < across; column++) {
            const float x = box.min.x - marginX + width * float(column) / float(across - 1);
            const float y = box.min.y - marginY + height * float(row) / float(up - 1);
            rows[row].push_back({KindLine, x, y, heightAt(x, y)});
        }
    return rows;
}

struct TSurfaceObject : TReliefObject {
    TSurfaceObject() : TReliefObject(ObjectSurface) {}

    float baseHeight = 0;
    int spline = 1;
    TScreenRegion wireFrameBox;

    void Values(TPropertyValues& line) override
    {
        const auto rows = ControlRowsOf(secondPart);       // the records count, whatever the line claims
        int across = rows.empty() ? 1 : int(rows[0].size()), up = std::max(int(rows.size()), 1);
        line.Number(baseHeight);
        line.Whole(across);
        line.Whole(up);
        line.Byte(spline);
        line.Byte(combineMode);
    }

    bool Begin() override
    {
        secondPart = RecordsOfControlRows(AskNewNet(VectorArrayExtents(contours)));
        return true;
    }

    bool Reopen() override
    {
        secondPart = RecordsOfControlRows(ControlRowsOf(secondPart));      // all of one length
        return true;
    }

    TEditedPoints Edited() { return {.records = secondPart, .drawn = [this] { DrawBox(wireFrameBox); }, .onlyNear = true}; }

    void MovePoints()
    {
        MoveHeightPoints(Edited(), [this](const TVectorArray& moved, size_t index) { return BandBetween(secondPart[index], moved[index]); });
    }

    void WheelHeights()
    {
        WheelPointHeights(Edited(), {.drawMore = [this](size_t index) {
            const auto rows = ControlRowsOf(secondPart);
            DrawRowProfile(rows, index / (rows[0].size() + 1), spline != 0);
        }});
    }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::Action(1028, "1_VTRSURFWINK32", EditSurfaceViewAngles),
            ObjectRow::Action(spline ? "Spline" : "Linear", spline ? "1_LINCUBIC32" : "1_LINLINEAR32", [this] { spline = !spline; }),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::Action(665, "1_POSVERSCH32", [this] { MovePoints(); }),
            ObjectRow::Action(2137, "1_PSCROLLZ32", [this] { WheelHeights(); }),
            ObjectRow::Action(2138, "1_PSCHIEBZ32", [this] { TypePointHeights(Edited()); }),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Follows(const TPlaneMap& map) const override { return TurnsByRightAngles(map); }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        return RasteriseSurface(grid, contours, ControlRowsOf(secondPart), spline != 0, baseHeight);
    }

    bool MayCancel() override { return AskYesNo(GetProgramText(816) + ' ' + GetProgramText(QuestionStop)); }
    void DrawMarks() const override { DrawControlPointMarks(ControlRowsOf(secondPart)); }
    bool HasBox() const override { return true; }

    void DrawBox(const TScreenRegion& box) override
    {
        wireFrameBox = box;
        DrawSurfacePreview3D(ControlRowsOf(secondPart), box);
    }

    TObjectSummary Summary() override
    {
        const auto rows = ControlRowsOf(secondPart);
        return {std::to_string(rows.empty() ? 0 : rows[0].size()) + 'x' + std::to_string(rows.size())};
    }
};

}  // namespace

std::unique_ptr<TReliefObject> NewSurfaceObject() { return std::make_unique<TSurfaceObject>(); }
