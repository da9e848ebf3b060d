#include "reliefobjects/object_kinds.h"

#include <algorithm>

#include "reliefobjects/object_model.h"
#include "services/program_texts.h"

namespace {

constexpr TReliefObjectKind Kinds[] = {
    {ObjectSlope, NewSlopeObject,
     1949, 1721, ClosedContours, KindRecomputes, "1_VTRSCHRAEG32", "PSchraege"},
    {ObjectMirrorSurface, NewMirrorSurfaceObject,
     1371, 1722, ClosedContours, KindRecomputes, "1_VTRSPIEGEL32", "PStuetzpkt"},
    {ObjectBorderPlane, NewBorderPlaneObject,
     1955, 1723, ClosedContours, KindRecomputes, "1_RANDPLAN32", "RelRand"},
    {ObjectLine, NewLineObject,
     1958, 1724, AnyVectors, KindRecomputes, "1_STRECKEZYL32", "RelStrecke"},
    {ObjectLineBalance, NewLineBalanceObject,
     1952, 1725, ClosedContours, KindRecomputes | KindStays, "1_LINIENAUSGL32", "RelLinAusgl"},
    {ObjectReliefInsert, NewReliefInsertObject,
     1964, 1769, OwnVectors, KindRecomputes | KindStays, "1_RELIEFEINF32", "ReliefImport"},
    {ObjectEllipse, NewEllipseObject,
     1279, 1727, OwnVectors, KindRecomputes, "1_VTRELLIPSE32", "PEllipse"},
    {ObjectGradient, NewGradientObject,
     6002, 1728, ClosedContours, KindRecomputes, "VerlBezStrecke", "VerlBezStrecke"},
    {ObjectCylinderInContour, NewCylinderInContourObject,
     698, 1729, ClosedContours, KindRecomputes | KindStays, "1_ZYLINDKONT32", "RelKontZyl"},
    {ObjectLineGradient, NewLineGradientObject,
     700, 1717, OpenPaths, KindRecomputes, "1_LINIENVERL32", "RelLinienVerl"},
    {ObjectMirrorSection, NewMirrorSectionObject,
     702, 1735, ClosedContours, KindRecomputes, "1_SPIEGELSCHN32", "RelSpiegSchn"},
    {ObjectGrid, NewGridObject,
     710, 1825, ClosedContours, 0, "1_VTRGITTER32", "RelGitter"},
    {ObjectLineEngraving, NewLineEngravingObject,
     4450, 1743, OwnVectors, KindRecomputes, "1_EINGABE32", "Eingabe"},
    {ObjectMirrorApex, NewMirrorApexObject,
     3106, 1770, ClosedContours, KindRecomputes, "1_SPIEGSCHEIT32", "SelSurfScheitK"},
    {ObjectWall, NewWallObject,
     137, 1824, ClosedContours, 0, "1_VTRMAUER32", "RelMauerWerk"},
    {ObjectSurface, NewSurfaceObject,
     1027, 1726, ClosedContours, KindRecomputes, "1_VTRSURFACE32", "SurfSpline"},
    {ObjectSand, NewSandObject,
     2125, 1823, ClosedContours, 0, "1_VTRSAND32", "RelSand"},
    {ObjectOrnamentPoint, NewOrnamentPointObject,
     2141, 0, OwnVectors, 0, "1_MUSTPUNKT32", "ZeBohrung"},
    {ObjectCharacterProjection, NewCharacterProjectionObject,
     2220, 1800, AnyVectors, KindRecomputes, "1_CHARPROJEK32", "FuellenJA"},
    {ObjectScaleAndSmooth, NewScaleAndSmoothObject,
     2725, 1773, AnyVectors, KindRecomputes, "1_SKALGLATT32", "BAHNGLAE"},
    {ObjectContourGradient, NewContourGradientObject,
     2264, 1803, ClosedContours, KindRecomputes, "1_KONTVERL32", "RelKont"},
    {ObjectLayerInsert, NewLayerInsertObject,
     2279, 1804, OwnVectors, KindRecomputes | KindStays, "RelLayerEinf", "RelLayerEinf"},
    {ObjectSurface3D, NewSurface3DObject,
     6017, 1805, AnyVectors, KindRecomputes, "1_VEZ3DANS32", "Effekt3D"},
    {ObjectPolyradius, NewPolyradiusObject,
     2395, 1807, OpenPaths, KindRecomputes, "1_POLYRADIUS32", "PPolyRad"},
    {ObjectDirectionSurface, NewDirectionSurfaceObject,
     2563, 1808, ClosedContours, KindRecomputes | KindStays, "1_RICHTFLAECH32", "RichtFlaech"},
    {ObjectPolylineBalance, NewPolylineBalanceObject,
     2566, 1809, ClosedContours, KindRecomputes | KindStays, "RelPolyAusgl", "RelPolyAusgl"},
    {ObjectCord, NewCordObject,
     2573, 1810, AnyVectors, 0, "1_VTRKORDEL32", "RelKordel"},
    {ObjectBallSurface, NewBallSurfaceObject,
     3108, 1811, ClosedContours, KindRecomputes, "1_BALLFLAECH32", "_BallFlaeche1"},
    {ObjectLine3D, NewLine3DObject,
     3110, 1812, AnyVectors, KindRecomputes, "1_VEZ3DLINIE32", "_RELLIN3D"},
    {ObjectChain, NewChainObject,
     3321, 1815, AnyVectors, 0, "1_VTRKETTE32", "_RELKETTE"},
    {ObjectPatternInContour, NewPatternInContourObject,
     3446, 1816, ClosedContours, 0, "1_VTRMUSTER32", "_RELMUSTERFL"},
    {ObjectWeave, NewWeaveObject,
     3424, 1817, AnyVectors, 0, "1_VTRWEAVEN32", "_RELWEAVE"},
    {ObjectSpiral, NewSpiralObject,
     3368, 0, OwnVectors, 0, "1_MUSTSPIR32", "AbrSpirale"},
    {ObjectHammerEffect, NewHammerEffectObject,
     3401, 1814, ClosedContours, 0, "1_VTRHAMMER32", "_RELHAMMER"},
    {ObjectWeaveAlongLine, NewWeaveAlongLineObject,
     3410, 1818, AnyVectors, 0, "1_VTRWAVE132", "_RWEAVES1"},
    {ObjectPatternAlongLine, NewPatternAlongLineObject,
     3465, 1819, AnyVectors, 0, "1_MUSTERLIN32", "_RMUSTERLINE"},
    {ObjectGuideCurves, NewGuideCurvesObject,
     4245, 1820, OwnVectors, 0, "1_VTRLEITKURV32", "_LEITKURVE"},
    {ObjectSculpting, NewSculptingObject,
     4451, 1821, AnyVectors, 0, "_SCULPING", "_SCULPING"},
    {ObjectRotationBand, NewRotationBandObject,
     4253, 1826, ClosedContours | OpenPaths, 0, "1_VTRGEDRBAND32", "RelKordel"},
};
static_assert(std::size(Kinds) == ObjectRotationBand - ObjectSlope + 1);

}  // namespace

std::span<const TReliefObjectKind> ReliefObjectKinds() { return Kinds; }

const TReliefObjectKind* FindReliefObjectKind(int kind)
{
    const auto* found = std::ranges::find(Kinds, kind, [](const auto& row) { return int(row.kind); });
    return found == std::end(Kinds) ? nullptr : found;
}

std::unique_ptr<TReliefObject> NewReliefObject(int kind)
{
    const auto* row = FindReliefObjectKind(kind);
    return row ? row->make() : nullptr;
}

std::string ObjectKindTitle(int kind)
{
    const auto* row = FindReliefObjectKind(kind);
    return row ? GetProgramText(row->title) : "n.u.";
}
