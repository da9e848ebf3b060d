// The work frame, texts in operations on the whole drawing, and tool tracks drawn as wide as they are cut.
#pragma once
#include <string>
#include <string_view>

#include "shell/services/tool_record.h"
#include "shell/services/vector_records.h"

std::string FrameFileName();                  // empty: no frame is shown

// Texts, for operations on the whole drawing. Layer -1 means all.
bool TextStoreHasText();
bool AskTextInGraphic();                      // offers to turn them into vectors first; false: cancelled
TExtentsRecord TextObjectsExtents(int layer);
void MoveTextObjects(int layer, float dx, float dy);
void ScaleTextObjects(int layer, float centreX, float centreY, float factorX, float factorY);

void FillRectByLines(int x1, int y1, int x2, int y2);
void XorWorldBox(const TExtentsRecord& box, int colour);

enum TTrackFlags {
    TrackPlainWidth = 3,                      // either bit: the tip's width at every depth
    TrackDeepLinesFlat = 1,                   // alone: lines at the path's depth take its width
    TrackInColour12 = 8,
    TrackWithLayerTool = 16,
    TrackIgnoresPathHeads = 32,
};
extern bool TrackAsPointMarks;                // small squares in place of the tool's width
void DrawToolTrack(std::string_view name, int colour, bool workArea, float radius);
void DrawVectorArrayWithTool(const TVectorArray& records, int flags, int rasterOperation, TToolRecord tool, int colour);
void DrawFileWithStyle(std::string_view name, int flags, int colour, const TToolRecord& tool);
void DrawMillingTrack(std::string_view name, int flags, int colour);
TToolRecord LoadToolRecord(int number);       // of the tool table; a layer has the tool of its number
TToolRecord LoadCurrentToolRecord();
