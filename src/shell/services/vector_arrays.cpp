#include "shell/services/vector_arrays.h"

#include "shell/services/not_built.h"

TVectorArray ReadVectorFile(std::string_view) { NotBuilt("ReadVectorFile"); return {}; }
bool WriteVectorFile(std::string_view, std::span<const TVectorRecord>) { NotBuilt("WriteVectorFile"); return {}; }
bool AppendVectorFile(std::string_view, std::span<const TVectorRecord>) { NotBuilt("AppendVectorFile"); return {}; }
int VectorRecordCount(std::string_view) { NotBuilt("VectorRecordCount"); return {}; }
TVectorReader OpenVectorFile(std::string_view) { NotBuilt("OpenVectorFile"); return {}; }
std::span<const TVectorRecord> NextBlock(TVectorReader&) { NotBuilt("NextBlock"); return {}; }
bool PointsOutsideBox(std::string_view, const TExtentsRecord&) { NotBuilt("PointsOutsideBox"); return {}; }
void DeletePLayersFrom(int) { NotBuilt("DeletePLayersFrom"); }
