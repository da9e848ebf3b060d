// The relief as its objects make it: from nothing, one after the other, each by its combine mode.
// A relief that came about in another way (opened, retouched) goes to the relief's undo before it is replaced.
#pragma once
#include <string>
#include <vector>

#include "relief/relief_grid.h"
#include "reliefobjects/object_layer.h"

bool RecomputeReliefObjects();                // asks for a relief when there is none. False: cancelled or stopped
void AutoRecomputeReliefObjects();            // when the settings want it
void AutoRecomputeUnlessReworked();           // the same, but a relief that they didn't make stays, and the status line says so
bool ObjectsCanRebuildRelief();               // it is blank, or what they have made last
void RecomputeReliefObjectsStepwise();        // shows the relief grow

// The first so many objects of a layer on top of a work grid. False: stopped by the user, or ErrorCode says why.
// Those that give nothing are passed over. They are named in failures, and so are those that lack a piece.
bool CombineObjects(const TObjectLayer& layer, size_t count, TReliefGrid& relief, std::vector<std::string>& failures);

TReliefGrid BlankRelief();                    // a work grid of the current relief's shape, every cell 0
TReliefGrid ReliefToShape(std::string_view file);         // the same with its heights; both have room for what objects add
bool StoreShapedRelief(TReliefGrid& relief, bool fromNothing);             // as the current relief; else it was changed by one more object
void WarnOfHeightsCutOff();                   // once for all that was stored since the last call
