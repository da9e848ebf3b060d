#include "store/cam_sort.h"

#include <algorithm>
#include <cmath>

#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/vector_painter.h"

constinit int CamSortMarkerMode = 1;

namespace {

constexpr std::string_view CamSortFile = "CAMSortDat.LG1";
constexpr size_t HeadLength = 7, StepOverUnknown = 8, MostObjects = 4000;

// Over the twelve bytes of x, y and z of three records.
std::string NameOf(const TVectorRecord* r)
{
    std::string name;
    for (int i = 0; i < 3; i++) {
        if (r[i].kind != 95 - i) return {};
        name.append(reinterpret_cast<const char*>(&r[i]) + 1, sizeof *r - 1);
    }
    return name.substr(0, name.find('\0'));
}

void DrawLabel(const TCamSortEntry& entry, const std::string& text)
{
    const TVectorRecord centre{KindPoint, (entry.x1 + entry.x2) / 2, (entry.y1 + entry.y2) / 2, 0};
    const struct { float x, y; } markers[] = {{entry.x1, entry.y1}, {centre.x, centre.y}, {entry.referenceX, entry.referenceY}};
    if (CamSortMarkerMode >= 1 && CamSortMarkerMode <= 3) {
        SetDrawMode(CopyMode, 10);
        DrawPointMarker(3, markers[CamSortMarkerMode - 1].x, markers[CamSortMarkerMode - 1].y);
    }
    TExtents3D box;
    for (const float x : {entry.x1, entry.x2})
        for (const float y : {entry.y1, entry.y2}) WidenExtentsXY(box, RotatePointAround({KindPoint, x, y, 0}, centre, entry.angle));
    DrawPointLabel(text, 13, box.min.x, box.min.y);
}

}  // namespace

std::vector<TCamSortEntry> ReadCamSortObjects(std::string_view file)
{
    const auto records = ReadVectorFile(file);
    std::vector<TCamSortEntry> objects;
    for (size_t at = 0; at + HeadLength <= records.size() && objects.size() < MostObjects;) {
        const auto* r = &records[at];
        if (r->kind != 97) {
            at += StepOverUnknown;
            continue;
        }
        const int32_t geometry = WholeOfFloat(r[2].x);
        if (geometry < 0 || size_t(geometry) > records.size() - at - HeadLength) break;    // a damaged file
        const size_t count = HeadLength + size_t(geometry);
        objects.push_back({at, count, r[0].x, r[0].y, r[1].x, r[1].y, r[2].z, NameOf(r + 3), r[6].x, r[6].y});
        at += count;
    }
    return objects;
}

void ShowCamSortOrder(int mode)
{
    if (!FileThere(CamSortFile)) return;
    UiInterrupt = 0;
    RedrawView(CamSortFile, mode);
    ShowCamSortFile(CamSortFile, false);
}

void ShowCamSortFile(std::string_view file, bool withNames)
{
    int place = 0;
    for (const auto& entry : ReadCamSortObjects(file)) {
        place++;
        DrawLabel(entry, withNames && !entry.name.empty() ? entry.name : ZeroPaddedLongText(place, 3));
    }
}
