#include "paths/contours.h"

#include <algorithm>

#include "shell/services/program_texts.h"
#include "store/content_tests.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"

std::vector<TVectorArray> SplitContours(const TVectorArray& records)
{
    std::vector<TVectorArray> contours;
    for (const auto& r : records) {
        const bool starts = r.kind == KindContour || r.kind == KindContour28 || r.kind == KindPenUp || StartsGroupShape(r);
        if (!starts && r.kind != KindPoint && r.kind != KindLine) continue;
        if (starts || contours.empty()) contours.emplace_back();
        contours.back().push_back(r);
        if (contours.back().size() == 1 && r.kind != KindContour && !StartsGroupShape(r)) contours.back()[0] = {KindContour, r.x, r.y, 0};
    }
    return contours;
}

TVectorArray JoinContours(const std::vector<TVectorArray>& contours)
{
    TVectorArray records;
    for (const auto& contour : contours) records.insert(records.end(), contour.begin(), contour.end());
    return records;
}

TVectorRecord StartAsPoint(const TVectorArray& contour)
{
    const auto& start = contour[0];
    if (contour.size() < 2 || contour[1].kind != KindLine) return {KindPoint, start.x, start.y, 0};
    return {KindLine, start.x, start.y, contour[1].z};
}

bool CanClose(const TVectorArray& contour)
{
    return std::ranges::any_of(contour, [&](const auto& r) { return !SamePoint(r, contour.front()) && !SamePoint(r, contour.back()); });
}

TVectorArray StartingAt(const TVectorArray& contour, size_t point)
{
    if (point == 0 || point + 1 >= contour.size()) return contour;
    TVectorArray turned{contour.begin() + ptrdiff_t(point), contour.end()};    // the last point is the old start
    turned.insert(turned.end(), contour.begin() + 1, contour.begin() + ptrdiff_t(point) + 1);
    turned.front() = {contour[0].kind, turned[0].x, turned[0].y, contour[0].z};
    return turned;
}

bool MayBecomeContours(std::string_view file)
{
    if (!FileContentFlags(file, ContentPaths)) return true;
    ErrorBoxText(GetProgramText(1632) + "\r\n" + GetProgramText(58));
    return false;
}

std::string ContoursToEdit()
{
    constexpr int colorSelected = 12;
    const auto file = EditSourceFileName();
    if (file.empty()) return {};
    const int colour = file == CurrentLayerFile() ? CurrentLayerColor() : colorSelected;
    return ConfirmVectorFileEdit(file, colour, EditAsksPaths | EditAsksLines | EditClearsMarkers) && MayBecomeContours(file) ? file : "";
}
