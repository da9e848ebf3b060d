#include "paths/hatch_clearing.h"

#include "shell/services/not_built.h"

int (*HatchContourFileProc)(std::string_view source, std::string_view target, int pen, THatchParams& params) = nullptr;

bool HatchContourArea(std::string_view, const THatchClearing&) { NotBuilt("HatchContourArea"); return false; }
bool HatchContourAreaTo(std::string_view, std::string_view, const THatchClearing&) { NotBuilt("HatchContourAreaTo"); return false; }
int HatchBlockwise(std::string_view, std::string_view, int, int, THatchParams) { NotBuilt("HatchBlockwise"); return 0; }
bool Convert2DTo3DRecords(std::string_view, std::string_view, bool) { NotBuilt("Convert2DTo3DRecords"); return false; }
bool Convert3DTo2DRecords(std::string_view, std::string_view, bool) { NotBuilt("Convert3DTo2DRecords"); return false; }
TExtentsRecord Convert3DTo2DWithExtents(std::string_view, std::string_view) { NotBuilt("Convert3DTo2DWithExtents"); return {}; }
