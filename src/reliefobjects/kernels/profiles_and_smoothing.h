// The profiles of the transition types, and kernels that rework heights which are there. False: stopped by the user.
#pragma once
#include "relief/relief_grid.h"
#include "vectorops/profiles/profile_curves.h"

// Of a TTransitionType, from 0, 0 to 1, 1 and then level for the extension; the factors scale all of that.
TProfileTable BuildSectionProfile(int type, float extension = 0, float widthFactor = 1, float heightFactor = 1);

void ScaleGridToHighest(TReliefGrid& grid, float height);  // a grid whose top is 0 stays

struct TSmoothing {
    int transition = 5;                       // a TTransitionType: how the weight of neighbours falls with their distance
    float radius = 1;                         // millimetres
    float factor = 1;                         // of the result
};
bool SmoothGridByProfile(TReliefGrid& grid, const TSmoothing& how);        // among its cells that are set; the others stay empty
// Each set cell of the mask becomes the relief's mean around it, within the radius times the mask's height in millimetres.
// The mask has the relief's z factor afterwards.
bool SmoothReliefByMask(const TReliefGrid& relief, TReliefGrid& mask, const TSmoothing& how);
