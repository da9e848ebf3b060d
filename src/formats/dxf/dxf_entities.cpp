#include "formats/dxf/dxf_entities.h"

#include <algorithm>
#include <span>

#include "formats/dxf/dxf_line_types.h"
#include "formats/dxf/dxf_texts.h"
#include "services/program_texts.h"
#include "store/text_store.h"

namespace {

constexpr int MessageSpatialEntities = 807, MessageTooManyTexts = 3849;

struct TInsertion {                           // what the inserts around an entity do to it
    TPlacement placement;
    double turnDegrees = 0;
    std::string lineType = {};                // of entities on the first layer that name none
};

struct TVertex { TPenPoint point; double z = 0, bulge = 0; };

struct TPlotter {
    const TDxfDrawing& drawing;
    TInsertion insertion;
    std::vector<const TDxfBlock*> openBlocks = {};
    size_t entityCount = 0;
    int layer = -1;
    std::string lineType = {};
    TDashes dashes = {};
    TPen pen = {};
    TImported result = {};
};

void DrawEntities(TPlotter& out, std::span<const TDxfItem> entities);

// --- lines and arcs, in the coordinates of their block --------------------------------------------

void LineTo(TPlotter& out, TPenPoint to, uint8_t kind = KindPoint, double z = 0) { out.dashes.draw(out.pen, out.insertion.placement(to), kind, z); }

// As many points as the arc needs at the size at which it is shown. Mirrored or stretched, they are still the right ones.
void ArcTo(TPlotter& out, TPenPoint from, TPenPoint to, const TArc& arc)
{
    const auto& placement = out.insertion.placement;
    const double scale = std::max(Length({placement.a, placement.b}), Length({placement.c, placement.d}));
    TVectorArray points;
    ArcToPoints(points, {}, {arc.radius * scale, arc.start, arc.sweep});
    points.pop_back();
    for (const auto& point : points) LineTo(out, from + PlaceOf(point) * (1 / scale));
    LineTo(out, to);
}

// The bulge is the tangent of a quarter of the sweep.
void SegmentTo(TPlotter& out, const TVertex& from, const TVertex& to, bool spatial)
{
    const double chord = Length(to.point - from.point), sweep = 4 * std::atan(from.bulge);
    if (std::abs(from.bulge) * chord / 2 < SamePointDistance) return LineTo(out, to.point, spatial ? KindLine : KindPoint, to.z);
    const double radius = chord / 2 / std::abs(std::sin(sweep / 2));
    const double start = Direction(to.point - from.point) - sweep / 2 - std::copysign(Pi / 2, sweep);
    ArcTo(out, from.point, to.point, {radius, start, sweep});
}

void DrawVertices(TPlotter& out, std::span<const TVertex> vertices, bool closed)
{
    if (vertices.size() < 2) return;
    const bool spatial = std::ranges::any_of(vertices, [](const TVertex& vertex) { return vertex.z != 0; });
    const auto start = out.insertion.placement(vertices.front().point);
    if (closed || spatial) out.pen.moveTo(start);
    else out.pen.continueAt(start);
    if (spatial) out.pen.draw(start, KindLine, vertices.front().z);
    for (size_t i = 1; i < vertices.size(); i++) SegmentTo(out, vertices[i - 1], vertices[i], spatial);
    if (!closed) return;
    if (!SamePlace(vertices.back().point, vertices.front().point)) SegmentTo(out, vertices.back(), vertices.front(), spatial);
    out.pen.moveTo(start);                    // nothing else goes on with this contour
}

// --- the entities ---------------------------------------------------------------------------------

double HeightOf(const TDxfItem& entity, int index = 0) { return entity.number(DxfZ + index, entity.number(DxfThickness, entity.number(DxfElevation))); }

void DrawPoint(TPlotter& out, const TDxfItem& point) { out.pen.dot(out.insertion.placement(point.point())); }

void DrawLine(TPlotter& out, const TDxfItem& line)
{
    const TVertex ends[] = {{line.point(0), HeightOf(line, 0)}, {line.point(1), HeightOf(line, 1)}};
    DrawVertices(out, ends, false);
}

void DrawSolid(TPlotter& out, const TDxfItem& solid)       // its corners run in a zigzag
{
    const TVertex corners[] = {{solid.point(0)}, {solid.point(1)}, {solid.point(solid.has(DxfX + 3) ? 3 : 2)}, {solid.point(2)}};
    DrawVertices(out, corners, true);
}

void DrawCircle(TPlotter& out, const TDxfItem& circle)
{
    const double radius = circle.number(DxfSize);
    const auto start = circle.point() + TPenPoint{radius, 0};
    out.pen.moveTo(out.insertion.placement(start));
    ArcTo(out, start, start, {radius, 0, -2 * Pi});
    out.pen.moveTo(out.pen.at());
}

void DrawArc(TPlotter& out, const TDxfItem& entity)
{
    double degrees = entity.number(DxfSecondAngle) - entity.number(DxfAngle);
    if (std::abs(degrees) > 360) degrees = std::fmod(degrees, 360);
    const TArc arc{entity.number(DxfSize), entity.number(DxfAngle) * Degree, (degrees < 0 ? degrees + 360 : degrees) * Degree};
    const auto start = entity.point() + Polar(arc.radius, arc.start);
    out.pen.continueAt(out.insertion.placement(start));
    ArcTo(out, start, EndOfArc(start, arc), arc);
}

void DrawPolyline(TPlotter& out, const TDxfItem& polyline)
{
    constexpr int closed = 1, splineFrame = 16, meshPoint = 64, meshPointOrFace = 128;
    const int flags = polyline.whole(DxfFlags);
    const TVertex offset = flags == 0 ? TVertex{polyline.point(), polyline.number(DxfZ)} : TVertex{};
    std::vector<TVertex> vertices;
    for (const auto& vertex : polyline.vertices) {
        const int kind = vertex.whole(DxfFlags);
        const bool onTheLine = !(kind & splineFrame) && (kind & (meshPoint | meshPointOrFace)) != meshPointOrFace;
        if (onTheLine) vertices.push_back({vertex.point() + offset.point, HeightOf(vertex) + offset.z, vertex.number(DxfBulge)});
    }
    DrawVertices(out, vertices, flags & closed);
}

void DrawText(TPlotter& out, const TDxfItem& text)
{
    auto line = DxfTextLine(out.drawing, text, out.insertion.placement, out.insertion.turnDegrees);
    line.layer = int16_t(out.layer);
    if (TextLineHasText(line)) out.result.texts.push_back(line);
}

void DrawInsert(TPlotter& out, const TDxfItem& insert)
{
    constexpr size_t deepest = 100;
    const auto found = out.drawing.blocks.find(insert.key(DxfName));
    if (found == out.drawing.blocks.end()) return;
    const auto& block = found->second;
    const bool insertsItself = std::ranges::find(out.openBlocks, &block) != out.openBlocks.end();
    if (insertsItself || out.openBlocks.size() >= deepest) return;

    const auto outer = out.insertion;
    const double degrees = insert.number(DxfAngle);
    const auto scaled = Moved(block.base * -1).then(Scaled(insert.number(DxfScaleX, 1), insert.number(DxfScaleY, 1)));
    const auto placement = scaled.then(Turned(degrees * Degree)).then(Moved(insert.point())).then(outer.placement);
    out.insertion = {placement, outer.turnDegrees + degrees, out.lineType};
    out.openBlocks.push_back(&block);
    DrawEntities(out, block.entities);
    out.openBlocks.pop_back();
    out.insertion = outer;
}

struct TEntityKind { std::string_view type; void (*draw)(TPlotter&, const TDxfItem&); bool spatial = false; };
constexpr TEntityKind EntityKinds[] = {
    {"3DLINE", DrawLine, true},
    {"ARC", DrawArc},
    {"CIRCLE", DrawCircle},
    {"INSERT", DrawInsert},
    {"LINE", DrawLine},
    {"POINT", DrawPoint},
    {"POLYLINE", DrawPolyline},
    {"SOLID", DrawSolid, true},
    {"TEXT", DrawText},
    {"TRACE", DrawSolid, true},
};

// --- layers and line types ------------------------------------------------------------------------

void ChooseLineType(TPlotter& out, const std::string& name)
{
    if (name == out.lineType) return;
    const auto found = out.drawing.lineTypes.find(name);
    out.lineType = name;
    out.dashes = found == out.drawing.lineTypes.end() ? TDashes() : TDashes(found->second, out.drawing.lineTypeScale);
}

void ChooseLayerAndLineType(TPlotter& out, const TDxfItem& entity)
{
    const auto& named = entity.has(DxfLayer) || entity.vertices.empty() ? entity : entity.vertices.front();
    const auto found = out.drawing.layers.find(named.key(DxfLayer));
    const auto layer = found == out.drawing.layers.end() ? TDxfLayer{0, "", ""} : found->second;
    if (layer.number != out.layer) out.pen.markLayer(layer.number);
    out.layer = layer.number;

    const auto own = entity.key(DxfLineType);
    if (!own.empty() && own != "BYLAYER") ChooseLineType(out, own);
    else ChooseLineType(out, layer.number == 0 && !out.openBlocks.empty() ? out.insertion.lineType : layer.lineType);
}

// Blocks in blocks multiply: a small file can hold more than any drawing.
bool HasTooMuch(const TPlotter& out) { return out.pen.isFull() || out.entityCount > MostImportedRecords || out.result.texts.size() > MaxTextLines; }

void DrawEntities(TPlotter& out, std::span<const TDxfItem> entities)
{
    for (const auto& entity : entities) {
        out.entityCount++;
        if (HasTooMuch(out)) return;
        const auto* kind = std::ranges::find(EntityKinds, entity.type, &TEntityKind::type);
        if (kind == std::end(EntityKinds) || entity.whole(DxfPaperSpace) != 0) continue;
        if (kind->spatial) out.result.remark = GetProgramText(MessageSpatialEntities);
        ChooseLayerAndLineType(out, entity);
        kind->draw(out, entity);
    }
}

}  // namespace

TImported DrawDxf(const TDxfDrawing& drawing, TPenPoint shift)
{
    TPlotter out{drawing, {Moved(shift)}};
    DrawEntities(out, drawing.entities);
    if (HasTooMuch(out)) return Refused(out.result.texts.size() > MaxTextLines ? int(MessageTooManyTexts) : MessageTooMuchData);
    out.result.records = out.pen.finish();
    out.result.markersChooseLayers = true;
    return std::move(out.result);
}
