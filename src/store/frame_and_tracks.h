// The work frame, and tool tracks drawn as wide as they are cut.
#pragma once
#include <string>
#include <string_view>

#include "services/tool_record.h"
#include "services/vector_records.h"

std::string FrameFileName();                  // empty: no frame is shown
void XorWorldBox(const TExtentsRecord& box, int color);       // a second time brings back what was there

// Draws what a tool leaves on its way. Radii are pixels.
class TToolTrack {
public:
    explicit TToolTrack(bool inWorkArea = true);
    ~TToolTrack();
    void moveTo(const TVectorRecord& point);
    void lineTo(const TVectorRecord& point, float startRadius, float endRadius);
private:
    void circle(double radius) const;
    void band(double x, double y, double startRadius, double endRadius) const;

    bool inWorkArea, lifted = true;
    int height;
    TExtentsRecord window;
    TVectorRecord last;
    double pixelX = 0, pixelY = 0;
};

enum TTrackFlags {
    TrackPlainWidth = 3,                      // either bit: the tip's width at every depth
    TrackDeepLinesFlat = 1,                   // alone: lines at the path's depth take its width
    TrackInColor12 = 8,
    TrackWithLayerTool = 16,
    TrackIgnoresPathHeads = 32,
};
extern bool TrackAsPointMarks;                // small squares in place of the tool's width
void DrawToolTrack(const TVectorArray& records, int color, bool workArea, float radius);
void DrawVectorArrayWithTool(const TVectorArray& records, int flags, int rasterOperation, TToolRecord tool, int color);
void DrawMillingTrack(std::string_view name, int flags, int color);
