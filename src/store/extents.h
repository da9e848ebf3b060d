// Boxes of vector files, and the repair of damaged ones.
#pragma once
#include <optional>
#include <string_view>

#include "services/vector_records.h"

// A file may begin with its box, which is believed unless a scan is forced. A file without points has the
// empty box, a file without records one of zeros.
TExtents3D ReadExtents3D(std::string_view name, bool forceScan);
TExtentsRecord ReadExtentsRecord(std::string_view name, bool forceScan);
TExtentsRecord ScanExtentsXY(std::string_view name);                 // rapid moves count, curve points don't
TExtents3D VectorArrayExtents3D(const TVectorArray& records);
TExtentsRecord VectorArrayExtents(const TVectorArray& records);
TExtentsRecord UnionExtents(const TExtentsRecord& a, const TExtentsRecord& b);
TExtents3D UnionExtents3D(const TExtents3D& a, const TExtents3D& b);
TExtentsRecord FlatExtents(const TExtents3D& box);
void WidenExtents(TExtents3D& box, const TVectorRecord& point);
void WidenExtentsXY(TExtents3D& box, const TVectorRecord& point);
bool IsEmptyExtents(const TExtentsRecord& box);
std::optional<TExtents3D> BoxAtHead(const TVectorArray& records);    // a tool path's own box isn't the file's

int CountLayerDamage();                       // numbers that no drawing can hold; changes nothing
int RepairVectorFile(std::string_view name);  // sets them right and counts them; -1: the file couldn't be written
int RepairLayerFiles();
