#include "formats/dxf/dxf_entities.h"

#include <algorithm>
#include <span>
#include <utility>

#include "formats/dxf/dxf_line_types.h"
#include "formats/dxf/dxf_texts.h"
#include "formats/format_text.h"
#include "formats/reading_progress.h"
#include "services/program_texts.h"
#include "store/text_store.h"
#include "ui/drawing.h"

namespace {

constexpr int MessageLayersFromNames = 6875, MessageSpatialEntities = 807;
constexpr int NoticeMissingBlocks = 6377, NoticeTextSizes = 6379, NoticeMeshes = 6380;

struct TInsertion {                           // what the inserts around an entity do to it
    TPlaneMap placement;
    double turnDegrees = 0;
    std::string lineType = {};                // of entities on the first layer that name none
};

struct TVertex { TPlanePoint point; double z = 0, bulge = 0; };

struct TDxfPlace {
    TInsertion insertion;
    TDxfDrawing drawing = {};
    std::vector<const TDxfBlock*> openBlocks = {};
    size_t insertedCount = 0;
    bool stopped = false, spatial = false;
    int line = 0;                             // of the entity that is being drawn
    std::optional<std::string_view> layerName = {};
    const TDxfLayer* layer = nullptr;
    bool layersAreNumbers = false, namesChooseLayers = false;
    std::string lineType = {};
    TDashes dashes = {};
    TPen pen = {};
    TDxfImport result = {};
};

void DrawEntity(TDxfPlace& out, const TDxfItem& entity);

// The sum of an entity's numbers tells whether all can be read: one that is none spoils it.
bool IsReadable(TDxfPlace& out, double sum)
{
    if (std::isnan(sum)) out.result.notices.add(NoticeNumberLeftOut, out.line);
    return !std::isnan(sum);
}

double ScaleOf(const TPlaneMap& placement) { return std::max(Length({placement.xx, placement.yx}), Length({placement.xy, placement.yy})); }

// --- lines and arcs, in the coordinates of their block --------------------------------------------

void LineTo(TDxfPlace& out, TPlanePoint to, uint8_t kind = KindPoint, double z = 0) { out.dashes.draw(out.pen, out.insertion.placement(to), kind, z); }

struct TDxfUnit { std::string_view name; double millimetres = 1; };
constexpr TDxfUnit Units[] = {{""}, {"inch", 25.4}, {"ft", 304.8}, {"mile", 1609344}, {""}, {"cm", 10}, {"m", 1000}, {"km", 1000000}};
double MillimetresOf(size_t unit) { return unit < std::size(Units) ? Units[unit].millimetres : 1; }
double TrueScale(const TDxfPlace& out) { return ScaleOf(out.insertion.placement) * MillimetresOf(out.drawing.unit); }

// As many points as the arc needs at its true size, to which a drawing in inches is brought afterwards.
// Mirrored or stretched, they are still the right ones.
void ArcTo(TDxfPlace& out, TPlanePoint from, TPlanePoint to, const TArc& arc, uint8_t kind = KindPoint, double fromZ = 0, double toZ = 0)
{
    const double scale = TrueScale(out);
    TVectorArray points;
    ArcToPoints(points, {}, {arc.radius * scale, arc.start, arc.sweep});
    for (size_t i = 1; i < points.size(); i++)
        LineTo(out, from + PlaceOf(points[i - 1]) * (1 / scale), kind, std::lerp(fromZ, toZ, double(i) / double(points.size())));
    LineTo(out, to, kind, toZ);
}

// The bulge is the tangent of a quarter of the sweep.
void SegmentTo(TDxfPlace& out, const TVertex& from, const TVertex& to, bool spatial)
{
    const uint8_t kind = spatial ? KindLine : KindPoint;
    const double chord = from.bulge == 0 ? 0 : Length(to.point - from.point), fromZ = spatial ? from.z : 0, toZ = spatial ? to.z : 0;
    if (chord == 0 || std::abs(from.bulge) * chord / 2 * TrueScale(out) < SamePointDistance) return LineTo(out, to.point, kind, toZ);
    const double sweep = 4 * std::atan(from.bulge), radius = chord / 2 / std::abs(std::sin(sweep / 2));
    const double start = Direction(to.point - from.point) - sweep / 2 - std::copysign(Pi / 2, sweep);
    ArcTo(out, from.point, to.point, {radius, start, sweep}, kind, fromZ, toZ);
}

void DrawVertices(TDxfPlace& out, std::span<const TVertex> vertices, bool closed)
{
    double sum = 0;
    for (const auto& vertex : vertices) sum += vertex.point.x + vertex.point.y + vertex.z + vertex.bulge;
    if (vertices.size() < 2 || !IsReadable(out, sum)) return;
    const double rounding = SamePointDistance / MillimetresOf(out.drawing.unit);
    const bool spatial = std::ranges::any_of(vertices, [&](const TVertex& vertex) { return std::abs(vertex.z) >= rounding; });
    const auto repeats = [=, scale = TrueScale(out)](const TVertex& a, const TVertex& b) {
        const auto way = (b.point - a.point) * scale;      // its square, as Length would take a tenth of the whole import
        return std::abs(a.z - b.z) < rounding && Dot(way, way) < SamePointDistance * SamePointDistance;
    };
    const bool isDot = std::ranges::all_of(vertices, [&](const TVertex& vertex) { return repeats(vertex, vertices.front()); });
    if (isDot && out.drawing.version > 0) return;          // a left-over of the CAD program; our own files tell no version
    const auto start = out.insertion.placement(vertices.front().point);
    out.pen.moveTo(start);
    if (spatial) out.pen.draw(start, KindLine, vertices.front().z);
    for (size_t i = 1; i < vertices.size(); i++)
        if (isDot || !repeats(vertices[i - 1], vertices[i])) SegmentTo(out, vertices[i - 1], vertices[i], spatial);
    if (closed && !repeats(vertices.back(), vertices.front())) SegmentTo(out, vertices.back(), vertices.front(), spatial);
}

// Drawings carry left-overs without a size, which would be drilled as dots.
void DrawArcAbout(TDxfPlace& out, TPlanePoint centre, const TArc& arc)
{
    if (!IsReadable(out, centre.x + centre.y + arc.radius + arc.start + arc.sweep)) return;
    if (std::abs(arc.radius) * TrueScale(out) < SamePointDistance || arc.sweep == 0) return;
    const auto start = centre + Polar(arc.radius, arc.start);
    out.pen.moveTo(out.insertion.placement(start));
    ArcTo(out, start, std::abs(arc.sweep) == 2 * Pi ? start : EndOfArc(start, arc), arc);
}

// --- the entities ---------------------------------------------------------------------------------

double HeightOf(const TDxfItem& entity, int index = 0) { return entity.number(DxfZ + index, entity.number(DxfThickness, entity.number(DxfElevation))); }

void DrawPoint(TDxfPlace& out, const TDxfItem& point)
{
    const auto place = out.insertion.placement(point.point());
    if (!IsReadable(out, place.x + place.y + HeightOf(point))) return;
    out.pen.moveTo(place);
    out.pen.draw(place, KindPoint, HeightOf(point));
}

void DrawLine(TDxfPlace& out, const TDxfItem& line)
{
    const TVertex ends[] = {{line.point(0), HeightOf(line, 0)}, {line.point(1), HeightOf(line, 1)}};
    DrawVertices(out, ends, false);
}

void DrawSolid(TDxfPlace& out, const TDxfItem& solid)       // its corners run in a zigzag
{
    const TVertex corners[] = {{solid.point(0)}, {solid.point(1)}, {solid.point(solid.has(DxfX + 3) ? 3 : 2)}, {solid.point(2)}};
    DrawVertices(out, corners, true);
}

void DrawCircle(TDxfPlace& out, const TDxfItem& circle) { DrawArcAbout(out, circle.point(), {circle.number(DxfSize), 0, -2 * Pi}); }

void DrawArc(TDxfPlace& out, const TDxfItem& entity)
{
    const double first = entity.number(DxfAngle), turn = entity.number(DxfSecondAngle) - first, rest = std::fmod(turn, 360);
    const double degrees = turn != 0 && rest <= 0 ? rest + 360 : rest;       // from 180 to -180 it is a whole circle
    DrawArcAbout(out, entity.point(), {entity.number(DxfSize), first * Degree, degrees * Degree});
}

void DrawPolyline(TDxfPlace& out, const TDxfItem& polyline)
{
    constexpr int closed = 1, splineFrame = 16, meshPoint = 64, meshPointOrFace = 128, meshes = 16 | 64;
    const int flags = polyline.whole(DxfFlags);
    if (flags & meshes) out.result.notices.add(NoticeMeshes);
    const TVertex offset = flags == 0 ? TVertex{polyline.point(), polyline.number(DxfZ)} : TVertex{};
    std::vector<TVertex> vertices;
    for (const auto& vertex : polyline.vertices) {
        const int kind = vertex.whole(DxfFlags);
        const bool onTheLine = !(kind & splineFrame) && (kind & (meshPoint | meshPointOrFace)) != meshPointOrFace;
        const double height = HeightOf(vertex);            // most files repeat that of the polyline here
        if (onTheLine) vertices.push_back({vertex.point() + offset.point, height == 0 ? offset.z : height, vertex.number(DxfBulge)});
    }
    DrawVertices(out, vertices, flags & closed);
}

void DrawText(TDxfPlace& out, const TDxfItem& text)
{
    auto line = DxfTextLine(out.drawing, text, out.insertion.placement, out.insertion.turnDegrees);
    line.layer = int16_t(out.layer->number);
    if (!TextLineHasText(line) || !IsReadable(out, line.x + line.y + line.height)) return;
    if (std::abs(ScaleOf(out.insertion.placement) - 1) > SamePointDistance) out.result.notices.add(NoticeTextSizes);
    out.result.imported.texts.push_back(line);
}

// Blocks in blocks multiply: a small file can hold more than any drawing.
bool HasTooManyTexts(const TDxfPlace& out) { return out.result.imported.texts.size() > MaxTextLines; }
bool HasTooMuch(const TDxfPlace& out) { return out.pen.isFull() || out.insertedCount > MostImportedRecords || HasTooManyTexts(out); }

void DrawBlock(TDxfPlace& out, const TDxfBlock& block, const TInsertion& insertion)
{
    const auto outer = std::exchange(out.insertion, insertion);
    out.openBlocks.push_back(&block);
    for (const auto& entity : block.entities) {
        out.stopped = out.stopped || !ReadingGoesOn(out.insertedCount++);
        if (out.stopped || HasTooMuch(out)) break;
        DrawEntity(out, entity);
    }
    out.openBlocks.pop_back();
    out.insertion = outer;
}

void DrawInsert(TDxfPlace& out, const TDxfItem& insert)
{
    constexpr size_t deepest = 100;
    const auto found = out.drawing.blocks.find(insert.key(DxfName));
    if (found == out.drawing.blocks.end()) return out.result.notices.add(NoticeMissingBlocks, insert.text(DxfName));
    const auto& block = found->second;
    const bool insertsItself = std::ranges::find(out.openBlocks, &block) != out.openBlocks.end();
    if (insertsItself || out.openBlocks.size() >= deepest) return;

    const auto& outer = out.insertion;
    const double degrees = insert.number(DxfAngle);
    const auto scaled = Moved(block.base * -1).then(Scaled(insert.number(DxfScaleX, 1), insert.number(DxfScaleY, 1)));
    const TInsertion insertion{Turned(degrees * Degree).then(Moved(insert.point())).then(outer.placement), outer.turnDegrees + degrees, out.lineType};
    const TPlanePoint apart{insert.number(DxfColumnsApart), insert.number(DxfRowsApart)};
    const auto columns = size_t(std::max(insert.whole(DxfColumns), 1)), rows = size_t(std::max(insert.whole(DxfRows), 1));
    for (size_t i = 0; i < columns * rows && !out.stopped && !HasTooMuch(out); i++) {
        const auto placement = scaled.then(Moved({double(i % columns) * apart.x, double(i / columns) * apart.y})).then(insertion.placement);
        if (!IsReadable(out, placement.xx + placement.yy + placement.to.x + placement.to.y) || ScaleOf(placement) == 0) return;
        out.insertedCount++;
        DrawBlock(out, block, {placement, insertion.turnDegrees, insertion.lineType});
    }
}

enum TEntityTraits { Spatial = 1, InOwnPlane = 2 };        // the coordinates of the second kind turn with the entity's normal
struct TEntityKind { std::string_view type; void (*draw)(TDxfPlace&, const TDxfItem&); int traits = 0; };
constexpr TEntityKind EntityKinds[] = {
    {"LINE", DrawLine},
    {"3DLINE", DrawLine, Spatial},
    {"ARC", DrawArc, InOwnPlane},
    {"CIRCLE", DrawCircle, InOwnPlane},
    {"INSERT", DrawInsert, InOwnPlane},
    {"POINT", DrawPoint},
    {"POLYLINE", DrawPolyline, InOwnPlane},
    {"SOLID", DrawSolid, Spatial | InOwnPlane},
    {"TEXT", DrawText, InOwnPlane},
    {"TRACE", DrawSolid, Spatial | InOwnPlane},
    {"SEQEND", nullptr}, {"ATTDEF", nullptr}, {"VIEWPORT", nullptr},       // nobody misses them
};

bool IsTilted(const TDxfItem& entity)
{
    constexpr double upright = 1e-6;
    return Length({entity.number(DxfNormalX), entity.number(DxfNormalY)}) > upright;
}

// --- layers and line types ------------------------------------------------------------------------

void ChooseLineType(TDxfPlace& out, const std::string& name)
{
    if (name == out.lineType) return;
    const auto found = out.drawing.lineTypes.find(name);
    out.lineType = name;
    out.dashes = found == out.drawing.lineTypes.end() ? TDashes() : TDashes(found->second, out.drawing.lineTypeScale);
}

// Small files have no table of layers. This program names them by their numbers there.
const TDxfLayer& LayerNamed(TDxfPlace& out, std::string_view name)
{
    auto& layers = out.drawing.layers;
    if (layers.empty()) out.layersAreNumbers = true;
    const auto key = Capitals(name);
    if (const auto found = layers.find(key); found != layers.end()) return found->second;
    const int first = out.drawing.layersAreTools ? 1 : 0;
    const int number = out.layersAreNumbers ? RoundedWithin(NumberOf(name).value_or(0) - first, 0, LayerCount - 1) : 0;
    out.namesChooseLayers = out.namesChooseLayers || (number > 0 && !out.drawing.layersAreTools);
    return layers.insert({key, {number, "", ""}}).first->second;
}

void ChooseLayer(TDxfPlace& out, std::string_view name)
{
    if (std::exchange(out.layerName, name) == name) return;
    const auto& layer = LayerNamed(out, name);
    if (!out.layer || out.layer->number != layer.number) out.pen.markLayer(layer.number);
    out.layer = &layer;
    const bool named = !layer.name.empty() && layer.name != "0";       // every file has a layer 0
    if (named && !out.result.layerNames.contains(layer.number)) out.result.layerNames[layer.number] = DecodeDxfText(out.drawing, layer.name);
}

void ChooseLayerAndLineType(TDxfPlace& out, const TDxfItem& entity)
{
    ChooseLayer(out, (entity.vertices.empty() || entity.has(DxfLayer) ? entity : entity.vertices.front()).text(DxfLayer));
    const auto own = entity.has(DxfLineType) ? entity.key(DxfLineType) : "";
    if (!own.empty() && own != "BYLAYER") ChooseLineType(out, own);
    else ChooseLineType(out, out.layer->number == 0 && !out.openBlocks.empty() ? out.insertion.lineType : out.layer->lineType);
}

void DrawEntity(TDxfPlace& out, const TDxfItem& entity)
{
    if (out.stopped || HasTooMuch(out) || entity.whole(DxfPaperSpace) != 0) return;
    const auto* kind = std::ranges::find(EntityKinds, entity.type, &TEntityKind::type);
    if (kind == std::end(EntityKinds)) return out.result.notices.add(NoticeElements, entity.type);
    if (!kind->draw) return;
    const bool isSeenFromBelow = (kind->traits & InOwnPlane) && entity.number(DxfNormalZ, 1) < 0;          // its x runs to the left
    if ((kind->traits & InOwnPlane) && (IsTilted(entity) || (isSeenFromBelow && kind->draw == DrawText))) out.result.notices.add(NoticePlane, entity.type);
    out.spatial = out.spatial || (kind->traits & Spatial);
    out.line = entity.line;
    ChooseLayerAndLineType(out, entity);
    const auto placement = out.insertion.placement;
    if (isSeenFromBelow) out.insertion.placement = Scaled(-1, 1).then(placement);
    kind->draw(out, entity);
    out.insertion.placement = placement;
}

void NoteUnit(TDxfImport& dxf, size_t unit)
{
    if (unit < std::size(Units)) dxf.imported.unit = {std::string(Units[unit].name), Units[unit].millimetres};
    else dxf.notices.add(NoticeNotMillimetres, "$INSUNITS " + std::to_string(unit));
}

}  // namespace

TDxfImport ReadDxf(std::string_view text, TPlanePoint shift)
{
    constexpr size_t bytesOfPoint = 30;
    TDxfPlace out{{Moved(shift)}};
    out.pen.expect(text.size() / bytesOfPoint);
    ParseDxf(text, out.drawing, [&](const TDxfItem& entity) { DrawEntity(out, entity); });
    if (out.drawing.badLine > 0) return {Refused(MessageUnreadable, out.drawing.badLine), {}, {}};
    if (HasTooMuch(out)) return {Refused(HasTooManyTexts(out) ? int(MessageTooManyLines) : MessageTooMuchData), {}, {}};
    NoteUnit(out.result, out.drawing.unit);

    auto& imported = out.result.imported;
    imported.records = out.pen.finish();
    imported.markersChooseLayers = true;
    imported.warning = out.result.notices.text();
    if (out.drawing.cutOffLine > 0) imported.fault = FaultAt(MessageIncomplete, out.drawing.cutOffLine);
    if (out.namesChooseLayers) imported.remark = GetProgramText(MessageLayersFromNames);       // in old files of tool paths they are their tools
    if (out.spatial) imported.remark = GetProgramText(MessageSpatialEntities), imported.remarkColor = ColorRed;
    return std::move(out.result);
}
