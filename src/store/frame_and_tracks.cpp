#include "store/frame_and_tracks.h"

#include <array>

#include "shell/services/drawing_state.h"
#include "shell/services/not_built.h"
#include "shell/services/parameter_store.h"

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
TToolRecord LoadToolRecord(int number)
{
    std::array<TToolRecord, 200> table;
    GetParam(15, table.data(), sizeof table);
    return number >= 0 && number < int(table.size()) ? table[size_t(number)] : TToolRecord{};
}
TToolRecord LoadCurrentToolRecord() { return LoadToolRecord(CurrentLayer); }
