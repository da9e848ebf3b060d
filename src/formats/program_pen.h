// The pen of programs that say word by word which tool, feed and speed hold from there on. A path has one feed across the work, one down
// into it and one speed: a contour that is cut otherwise than those before it gets a path of its own. Ramps into the work keep their own feed.
#pragma once
#include "formats/pen.h"

class TProgramPen : public TPen {
public:
    TToolRecord tool;                         // as the words have left it; its VXY is the feed that holds now
    double surface = 0;                       // moves that end no lower tell no feed of the work

    void changeTool(float operation);         // a path with this tool begins
    void fly(double height);                  // before each rapid move
    void cut(TPlanePoint to, double fromHeight, double toHeight);      // before each other one

private:
    struct TMoveFeed { float value = 0; bool known = false, toldByContour = false; };
    void takeFeed(TMoveFeed& feed, bool inWork);
    void cutAcross(bool inWork, bool downRamp);

    TMoveFeed across, down;
    bool pathHasCut = false, contourHasCut = false;
    double lineFeed = -1;                     // of the last line of this contour
    double flight = 0;                        // height of the rapid moves since the last cut
};
