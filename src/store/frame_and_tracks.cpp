#include "store/frame_and_tracks.h"

#include "shell/services/not_built.h"

bool TrackAsPointMarks = false;

std::string FrameFileName()
{
    NotBuilt("FrameFileName");
    return {};
}
bool TextStoreHasText()
{
    NotBuilt("TextStoreHasText");
    return {};
}
bool AskTextInGraphic()
{
    NotBuilt("AskTextInGraphic");
    return {};
}
TExtentsRecord TextObjectsExtents(int)
{
    NotBuilt("TextObjectsExtents");
    return {};
}
void MoveTextObjects(int, float, float) { NotBuilt("MoveTextObjects"); }
void ScaleTextObjects(int, float, float, float, float) { NotBuilt("ScaleTextObjects"); }
void FillRectByLines(int, int, int, int) { NotBuilt("FillRectByLines"); }
void XorWorldBox(const TExtentsRecord&, int) { NotBuilt("XorWorldBox"); }
void DrawToolTrack(std::string_view, int, bool, float) { NotBuilt("DrawToolTrack"); }
void DrawVectorArrayWithTool(const TVectorArray&, int, int, TToolRecord, int) { NotBuilt("DrawVectorArrayWithTool"); }
void DrawFileWithStyle(std::string_view, int, int, const TToolRecord&) { NotBuilt("DrawFileWithStyle"); }
void DrawMillingTrack(std::string_view, int, int) { NotBuilt("DrawMillingTrack"); }
TToolRecord LoadCurrentToolRecord()
{
    NotBuilt("LoadCurrentToolRecord");
    return {};
}
