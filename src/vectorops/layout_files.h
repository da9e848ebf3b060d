// The layers and texts of a drawing as one thing that commands change: all of it, or nothing.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "services/vector_records.h"
#include "store/layer_files.h"

enum TLayoutScope { ScopeCurrentLayer = 0, ScopeAllLayers = 1, ScopeSelection = 2 };
extern bool LayoutAllLayers;                  // the user's choice in the plate dialog and the layout menu
TLayoutScope LayoutScope();                   // the same

std::vector<std::string> FilesOfScope(TLayoutScope scope);     // layers without records are left out
int TextLayerOfScope(TLayoutScope scope);                      // as text/text_objects.h counts them
TExtentsRecord LayersBox(TLayoutScope scope);
TExtentsRecord LayoutBox(TLayoutScope scope);                  // with the texts; an empty drawing has the plate's
inline float WidthOf(const TExtentsRecord& box) { return box.max.x - box.min.x; }
inline float HeightOf(const TExtentsRecord& box) { return box.max.y - box.min.y; }
bool HasSize(const TExtentsRecord& box);
TVectorRecord2D CentreOf(const TExtentsRecord& box);
constexpr int BoxPointCount = 9;
TVectorRecord2D ReferencePointOfBox(const TExtentsRecord& box, int code);      // 1 top left, 5 the centre, 9 bottom right

bool BeginLayoutChange(TLayoutScope scope, int undoFlags = 0); // the selection goes back to its layer, and undo knows the state
bool ChangeLayers(TLayoutScope scope, const std::function<void(TVectorArray&)>& change);
bool TransformLayers(TLayoutScope scope, const TPointTransform& transform);
bool TransformLayout(TLayoutScope scope, const TPointTransform& transform);      // texts too
bool TransformTextsOfScope(TLayoutScope scope, const TPointTransform& transform);
bool MayScaleTabs(TLayoutScope scope);         // before it: asks when there are holding tabs
void TellIfHolesKeepSizes(TLayoutScope scope);                 // after scaling: screws don't shrink
bool TextsMayStay(TLayoutScope scope);        // as they are, or as vectors: the user is asked when there are any
