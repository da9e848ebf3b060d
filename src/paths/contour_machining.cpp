#include "paths/contour_machining.h"

#include <algorithm>
#include <utility>

#include "paths/contour_paths.h"
#include "paths/cut_out_paths.h"
#include "paths/end_feed.h"
#include "paths/hole_properties.h"
#include "paths/holes.h"
#include "paths/spirals.h"
#include "services/error_reporter.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/object_properties.h"
#include "store/plane_geometry.h"
#include "tools/milling_params.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/status_message.h"
#include "ui/world_view.h"

namespace {

constexpr float HighestObjectMark = -999;
constexpr float NarrowestTool = 0.01f;
constexpr int ColorFailed = ColorRed, MessageUnknownProperty = 1394;

struct TMachining {
    TToolRecord tool;
    float width = 0;                          // the radius it cuts; 0: no tool
    int layer = 0;
    TVectorArray& out;
    TObjectLines objects;
    bool infeedReplaced = false, unknownTold = false;
    double holePoints = 0;
};

void CheckInfeed(TMachining& m, float least)
{
    if (m.tool.STi >= least) return;
    m.tool.STi = m.tool.FEt;                               // all at once
    const auto warning = GetProgramText(TextWarning) + ' ' + GetProgramText(1782) + " #" + std::to_string(m.layer) + ' ' + GetProgramText(2032);
    if (!m.infeedReplaced) ShowStatusMessage(warning);
    m.infeedReplaced = true;
}

void MarkFailedContour(const TVectorArray& contour)
{
    DrawVectors(contour, ColorFailed);
    const auto box = VectorArrayExtents(contour);
    WorldMoveTo(box.min.x, box.min.y), WorldLineTo(box.max.x, box.max.y);
    WorldMoveTo(box.min.x, box.max.y), WorldLineTo(box.max.x, box.min.y);
}

TCutOutJob CutOutJob(const TMachining& m)
{
    TCutOutJob job{GetParam(CutOutBlock), m.tool, m.width, LayerColor(m.layer)};
    job.settings.Direction = ClimbMilling;
    job.startsAtTop = true;
    return job;
}

void AppendOrMark(TMachining& m, const TVectorArray& path, const TVectorArray& contour)
{
    Append(m.out, path);
    if (ErrorCode <= 0 || ErrorCode == ErrorAborted) return;
    ReportMachiningError();
    ErrorCode = 0;
    MarkFailedContour(contour);
}

void MachineOnLine(TMachining& m, const TVectorArray& contour)
{
    CheckInfeed(m, NarrowestTool);
    AppendDepthPasses(m.out, contour, {}, PassesOf(m.tool, GetParam(CutOutBlock)));
}

void MachineBeside(TMachining& m, const TVectorArray& contour, bool inside)
{
    CheckInfeed(m, NarrowestTool);
    AppendOrMark(m, CutOutPath(contour, inside, CutOutJob(m)).path, contour);
}

void MachinePocket(TMachining& m, const TVectorArray& contour)
{
    CheckInfeed(m, 0.1f);
    AppendOrMark(m, PocketPath(contour, CutOutJob(m)).path, contour);
}

// The other paths alone would look like the whole job.
void RefuseHole(const TMachining& m, const TVectorRecord& at)
{
    constexpr int messageHoleOutOfRange = 5253;
    const auto place = "Layer " + std::to_string(m.layer) + ", X " + RealToText(0, 3, at.x) + ", Y " + RealToText(0, 3, at.y);
    InfoBox(GetProgramText(messageHoleOutOfRange) + "\r\n" + place);
    ErrorCode = ErrorAborted;
}

void MachineHole(TMachining& m, const THoleOperation& operation, const TVectorRecord& centre)
{
    if (!HoleWithinLimits(operation)) return RefuseHole(m, centre);
    const auto& v = operation.Values;
    TVectorArray hole;
    const bool made = operation.Kind == ObjectDrilling         ? AppendHoleAtPoint(hole, centre, m.tool, v[0], m.width)
                      : operation.Kind == ObjectSpiralDrilling ? AppendSpiralDrillAtPoint(hole, centre, m.tool, v[0], v[1], m.width)
                                                               : AppendCountersinkAtPoint(hole, centre, m.tool, {v[0], v[1], v[2], v[3]});
    if (!RoomForPoints(m.holePoints += double(hole.size())) || ErrorCode == ErrorPathTooLong) RefuseHole(m, centre);
    else if (!made) ErrorCode = ErrorAborted;              // the user was told
    else Append(m.out, hole);
}

bool CutsBeside(const TMachining& m, const TVectorArray& contour) { return SamePoint(contour.front(), contour.back()) && m.width > NarrowestTool; }

void MachineObject(TMachining& m, const TVectorArray& contour)
{
    const auto operation = HoleOperationOfElement(contour[0].z, m.objects);
    const bool hole = operation.Kind == ObjectDrilling || operation.Kind == ObjectSpiralDrilling || operation.Kind == ObjectCountersink;
    if (operation.Kind == ObjectPocket && !CutsBeside(m, contour)) return;
    if (operation.Kind == ObjectPocket && contour.size() >= 4) MachinePocket(m, contour);
    else if (hole && contour.size() == 2) MachineHole(m, operation, contour[0]);
    else if (!std::exchange(m.unknownTold, true)) ErrorBox(MessageUnknownProperty);
}

void MachineContour(TMachining& m, const TVectorArray& drawn)
{
    auto contour = drawn;
    const auto feeds = TakeFeeds(contour);
    if (contour.size() < 2) return;
    const float mark = contour[0].z;
    const bool beside = CutsBeside(m, contour), object = mark < HighestObjectMark;
    const size_t before = m.out.size();
    const bool stays = mark != float(MarkAsPath) && !(beside && (object || mark == float(MarkOutside) || mark == float(MarkInside)));
    if (stays) Append(m.out, drawn);
    if (mark == float(MarkAsPath)) MachineOnLine(m, contour);
    else if (object) MachineObject(m, contour);
    else if (!stays) MachineBeside(m, contour, mark == float(MarkInside));
    if (!stays) SlowRamps(m.out, m.tool, before);
    if (!stays && !feeds.empty()) m.out.push_back(feeds.back().feed);     // it holds for what follows, too
}

}  // namespace

bool AppendMachinedContours(const TVectorArray& layer, int number, TToolRecord tool, TVectorArray& out)
{
    TMachining m{.tool = tool, .width = tool.WSt == 0 ? 0 : CuttingRadius(tool), .layer = number, .out = out, .objects = ReadAllObjectProperties()};
    TVectorArray contour;
    const auto finish = [&] {
        MachineContour(m, contour);
        contour.clear();
    };
    auto shapes = layer;                                   // of a group each is cut by itself
    PenUpPointsToStarts(shapes);
    for (const auto& r : shapes) {
        switch (r.kind) {
        case KindContour: case KindPenUp:
            finish();
            contour.push_back({KindContour, r.x, r.y, r.kind == KindContour ? +r.z : 0});
            break;
        case KindPoint: contour.push_back({KindPoint, r.x, r.y, 0}); break;
        case KindLine: contour.push_back(r); break;
        case KindToolDepths:                               // it may slow the feed; the depths are those of the layer's tool
            (contour.empty() ? out : contour).push_back({r.kind, r.x > 0 ? std::min(+r.x, +tool.VXY) : +tool.VXY, tool.FEt, tool.Off});
            break;
        case KindTurn: case KindMachineOutput:
            finish();
            out.push_back(r);
            break;
        }
        if (ErrorCode == ErrorAborted || (r.kind == KindContour && EscPressed())) return Fail(ErrorAborted);
    }
    finish();
    return ErrorCode != ErrorAborted;
}

TVectorArray WithoutReliefObjects(const TVectorArray& layer)
{
    const auto objects = ReadAllObjectProperties();
    const auto shapesRelief = [&](const TVectorRecord& start) {
        const auto line = objects.find(start.kind == KindContour ? ObjectNumberOfZ(start.z) : NoObject);
        return line != objects.end() && KindOfPropertyLine(line->second) > ObjectPocket && KindOfPropertyLine(line->second) != ObjectNone;
    };
    TVectorArray others;
    for (size_t first = 0; first < layer.size();) {
        const size_t end = ElementEnd(layer, first);
        if (!shapesRelief(layer[first])) others.insert(others.end(), layer.begin() + first, layer.begin() + end);
        first = end;
    }
    return others;
}
