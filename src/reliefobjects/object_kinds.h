// The kinds of relief objects: what the menus, the list and the frame know of each before there is one.
#pragma once
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "store/object_properties.h"
#include "tools/element_classes.h"

struct TReliefObject;

enum TObjectVectors {                         // what a kind is made of; the others are sums of TElementClass
    OwnVectors = 0,                           // nothing is picked: Begin makes them
    AnyVectors = ClosedContours | SinglePoints | OpenPaths,
};
enum TObjectFlags {
    KindRecomputes = 1,                       // its command is followed by the automatic pass over all objects
    KindStays = 2,                            // it can't be moved by its vectors
};

struct TReliefObjectKind {
    TObjectKind kind;
    std::unique_ptr<TReliefObject> (*make)();
    int title;                                // a program text
    int command;                              // that creates one, and its help topic
    int takes;                                // TObjectVectors
    int flags;
    std::string_view icon, listIcon;
};
std::span<const TReliefObjectKind> ReliefObjectKinds();
const TReliefObjectKind* FindReliefObjectKind(int kind);   // none for the properties of holes
std::unique_ptr<TReliefObject> NewReliefObject(int kind);
std::string ObjectKindTitle(int kind);

// Each in its file of kinds/.
std::unique_ptr<TReliefObject> NewBallSurfaceObject(), NewBorderPlaneObject(), NewChainObject(), NewCharacterProjectionObject(),
    NewContourGradientObject(), NewCordObject(), NewCylinderInContourObject(), NewDirectionSurfaceObject(), NewEllipseObject(), NewGradientObject(),
    NewGridObject(), NewGuideCurvesObject(), NewHammerEffectObject(), NewLayerInsertObject(), NewLine3DObject(), NewLineBalanceObject(),
    NewLineEngravingObject(), NewLineGradientObject(), NewLineObject(), NewMirrorApexObject(), NewMirrorSectionObject(), NewMirrorSurfaceObject(),
    NewOrnamentPointObject(), NewPatternAlongLineObject(), NewPatternInContourObject(), NewPolylineBalanceObject(), NewPolyradiusObject(),
    NewReliefInsertObject(), NewRotationBandObject(), NewSandObject(), NewScaleAndSmoothObject(), NewSculptingObject(), NewSlopeObject(),
    NewSpiralObject(), NewSurface3DObject(), NewSurfaceObject(), NewWallObject(), NewWeaveAlongLineObject(), NewWeaveObject();
