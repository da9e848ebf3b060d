#include "formats/program_pen.h"

#include <algorithm>
#include <utility>

#include "store/path_moves.h"

void TProgramPen::changeTool(float operation)
{
    startPath(tool, operation);
    across = down = {};
    pathHasCut = contourHasCut = false;
    lineFeed = -1;
}

void TProgramPen::fly(double height)
{
    flight = pathHasCut ? std::max(flight, height) : height;         // the way from the tool changer may lie far above
    across.toldByContour = down.toldByContour = contourHasCut = false;
    lineFeed = -1;
}

void TProgramPen::takeFeed(TMoveFeed& feed, bool inWork)
{
    const bool isNews = inWork && !feed.toldByContour;     // it may change within a contour, as in corners
    if (feed.known && !isNews) return;
    if (feed.known && feed.value != tool.VXY) splitPath();
    feed = {tool.VXY, feed.known || inWork, inWork};
}

void TProgramPen::cutAcross(bool inWork, bool downRamp)
{
    if (!downRamp) takeFeed(across, inWork);
    else if (!across.known) across.value = tool.VXY;       // until a level move tells it
    const double feed = downRamp && tool.VXY > 0 ? +tool.VXY : across.value;
    if (std::exchange(lineFeed, feed) != feed) cutAt(feed);
}

void TProgramPen::cut(TPlanePoint to, double fromHeight, double toHeight)
{
    constexpr double highest = 1000;
    if (!pathTool()) return;
    if (!std::exchange(pathHasCut, true)) {                // feed and speed mostly follow the T word
        *pathTool() = tool;
        across.value = down.value = tool.VXY;
    } else if (!contourHasCut && pathTool()->Spd != tool.Spd) {
        splitPath();
        pathTool()->Spd = tool.Spd;
    }
    contourHasCut = true;
    const bool inWork = toHeight < surface, descends = DescendsSteeply(RecordAt(at(), KindLine, -fromHeight), RecordAt(to, KindLine, -toHeight));
    if (descends) takeFeed(down, inWork);
    else if (!SamePlace(to, at())) cutAcross(inWork, inWork && toHeight < fromHeight);
    auto& cutter = *pathTool();
    cutter.VXY = across.value, cutter.EVZ = down.value;
    cutter.Off = std::max(+cutter.Off, float(std::min(std::exchange(flight, 0), highest)));
}
