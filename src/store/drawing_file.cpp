#include "store/drawing_file.h"

#include "shell/services/not_built.h"

bool WriteSldFile(std::string_view, TSldContents, std::string_view) { NotBuilt("WriteSldFile"); return false; }
bool ReadSldFile(std::string_view, bool) { NotBuilt("ReadSldFile"); return false; }
bool LoadDrawingFile(std::string_view) { NotBuilt("LoadDrawingFile"); return false; }
void OpenDrawing(bool) { NotBuilt("OpenDrawing"); }
void OpenDrawingCommand() { NotBuilt("OpenDrawingCommand"); }
void RecentDrawingsMenu() { NotBuilt("RecentDrawingsMenu"); }
bool SaveDrawing(bool) { NotBuilt("SaveDrawing"); return false; }
bool DrawingHasContent() { NotBuilt("DrawingHasContent"); return false; }
bool OfferSaveDrawing() { NotBuilt("OfferSaveDrawing"); return false; }
std::string CurrentDrawingName() { NotBuilt("CurrentDrawingName"); return {}; }
void SetCurrentDrawingName(std::string_view) { NotBuilt("SetCurrentDrawingName"); }
void EditFileNote() { NotBuilt("EditFileNote"); }
void ExportVectorFileAsSld(std::string_view, TSldContents) { NotBuilt("ExportVectorFileAsSld"); }
