#include "reliefmachining/exchange/dxf_faces.h"

#include <algorithm>
#include <array>
#include <utility>

#include "documents/incoming_drawing.h"
#include "formats/dxf/dxf_parser.h"
#include "formats/format_text.h"
#include "formats/imported.h"
#include "platform/text.h"
#include "reliefmachining/exchange/solid_dialog.h"
#include "reliefmachining/exchange/stl_import.h"
#include "services/number_input.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

namespace {

void AddFace(TVectorArray& corners, const TDxfItem& face)
{
    std::array<TVectorRecord, 4> at;
    for (int i = 0; i < 4; i++) {
        const int given = i == 3 && !face.has(DxfX + 3) ? 2 : i;
        const auto number = [&](int code) { return float(std::clamp(face.number(code + given), -1e30, 1e30)); };
        at[i] = {KindLine, number(DxfX), number(DxfY), number(DxfZ)};
    }
    if (!std::ranges::all_of(at, IsPossiblePoint)) return;
    const bool triangle = PointDistance3D(at[2], at[3]) == 0;
    const bool diagonalLiesOutside = !triangle && TurnsLeft(at[0], at[1], at[2]) != TurnsLeft(at[0], at[2], at[3]);
    if (diagonalLiesOutside) std::ranges::rotate(at, at.begin() + 1);
    corners.insert(corners.end(), {at[0], at[1], at[2]});
    if (!triangle) corners.insert(corners.end(), {at[0], at[2], at[3]});
}

// Empty lines may be values: they are skipped only where a code is due.
std::optional<TDxfGroup> NextGroup(TLineReader& lines)
{
    auto code = lines.next();
    while (code && code->empty()) code = lines.next();
    const auto value = lines.next();
    if (!value) return std::nullopt;
    const auto number = TextToInt(Trimmed(*code));
    return TDxfGroup{number.error == 0 ? number.value : -1, Trimmed(*value)};
}

void ShowFaces(const TSolid& solid)
{
    ZoomToExtents(FlatExtents(solid.box));
    DrawFacetOutlines(solid.corners);
}

}  // namespace

TSolid ReadDxf3DFaces(std::string_view text)
{
    constexpr int comment = 999;
    TSolid solid;
    TLineReader lines(text);
    TDxfItem entity;
    while (const auto group = entity.type == "EOF" ? std::nullopt : NextGroup(lines)) {
        if (group->code == comment) solid.text = TextFromAnsi(group->value);
        if (entity.type == "3DFACE") entity.groups.push_back(*group);
        if (entity.type == "3DFACE" && (group->code == DxfType || group->code == DxfZ + 3)) AddFace(solid.corners, std::exchange(entity, {}));
        if (group->code == DxfType) entity = {group->value};
    }
    solid.box = BoxOfCorners(solid.corners);
    return solid;
}

bool ImportDxf3DFaceAsRelief(std::string_view name)
{
    constexpr int messageNoFaces = 3876;
    const auto file = name.empty() ? AskImportFile(".DXF") : ReadImportFile(name);
    if (!file) return false;
    auto solid = ReadDxf3DFaces(file->bytes);
    if (!HasArea(solid.box)) {
        InfoBox(GetProgramText(messageNoFaces));
        return false;
    }
    BringWithinLimits(solid);
    ShowFaces(solid);
    if (!solid.text.empty()) PrintStatusLine(-1, solid.text);
    solid.box.min.z = std::min(+solid.box.min.z, 0.0f);   // faces stand on the ground that their drawing has
    solid.box.max.z = std::max(+solid.box.max.z, 0.0f);
    MoveToZero(solid, solid.box);
    return BuildReliefFromFacets(solid.corners, solid.box, "");
}
