#include "store/relief_work_files.h"

#include "shell/services/not_built.h"

bool ClearFirstRecordZ() { NotBuilt("ClearFirstRecordZ"); return false; }
bool AppendWithSeparator(std::string_view, std::string_view) { NotBuilt("AppendWithSeparator"); return false; }
bool SplitAtSeparator(std::string_view, std::string_view) { NotBuilt("SplitAtSeparator"); return false; }
float MeasureDistance() { NotBuilt("MeasureDistance"); return 0; }
void DrawLabelAtCell(int, int, std::string_view, int, int) { NotBuilt("DrawLabelAtCell"); }
void DrawTextSmall(int, int, std::string_view) { NotBuilt("DrawTextSmall"); }
void DrawTextRightAligned(int, int, std::string_view) { NotBuilt("DrawTextRightAligned"); }
void DrawInfoPanel(int, int, int, std::string_view, int) { NotBuilt("DrawInfoPanel"); }
void ShowFileMessage(std::string_view) { NotBuilt("ShowFileMessage"); }
std::string BooleanText(int) { NotBuilt("BooleanText"); return {}; }
std::string FormatThousands(int32_t) { NotBuilt("FormatThousands"); return {}; }
void AddOutlineFrame(TVectorArray&, const TExtentsRecord&, float) { NotBuilt("AddOutlineFrame"); }
void FillBetweenCrossings(const TCellRow&, std::vector<float>, int16_t) { NotBuilt("FillBetweenCrossings"); }
void FillRowSpan(const TCellRow&, float, float, int16_t) { NotBuilt("FillRowSpan"); }
