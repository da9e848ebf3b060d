#include "reliefmachining/exchange/dxf_faces.h"

#include <algorithm>
#include <array>

#include "documents/incoming_drawing.h"
#include "formats/dxf/dxf_parser.h"
#include "formats/imported.h"
#include "reliefmachining/exchange/stl_import.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"

namespace {

void AddFace(TVectorArray& corners, const TDxfItem& face)
{
    std::array<TVectorRecord, 4> at;
    for (int i = 0; i < 4; i++) {
        const int given = i == 3 && !face.has(DxfX + 3) ? 2 : i;
        const auto number = [&](int code) { return float(std::clamp(face.number(code + given), -1e30, 1e30)); };
        at[size_t(i)] = {KindLine, number(DxfX), number(DxfY), number(DxfZ)};
    }
    if (!std::ranges::all_of(at, IsPossiblePoint)) return;
    const bool triangle = PointDistance3D(at[2], at[3]) == 0;
    if (!triangle && TurnsLeft(at[0], at[1], at[2]) != TurnsLeft(at[0], at[2], at[3])) std::ranges::rotate(at, at.begin() + 1);      // the diagonal that lies inside
    corners.insert(corners.end(), {at[0], at[1], at[2]});
    if (!triangle) corners.insert(corners.end(), {at[0], at[2], at[3]});
}

}  // namespace

TSolid ReadDxf3DFaces(std::string_view text)
{
    TSolid solid;
    const auto addFaces = [&](const std::vector<TDxfItem>& entities) {
        for (const auto& entity : entities)
            if (entity.type == "3DFACE") AddFace(solid.corners, entity);
    };
    const auto drawing = ParseDxf(text);
    addFaces(drawing.entities);
    for (const auto& [name, block] : drawing.blocks) addFaces(block.entities);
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
    solid.box.min.z = std::min(+solid.box.min.z, 0.0f);   // faces stand on the ground that their drawing has
    solid.box.max.z = std::max(+solid.box.max.z, 0.0f);
    return BuildReliefFromFacets(solid.corners, solid.box, "");
}
