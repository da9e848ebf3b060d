// A straight line among an object's values, from which its heights are measured. Both ends in one place make it a point.
#pragma once
#include "reliefobjects/relief_properties.h"
#include "services/vector_records.h"
#include "store/layer_files.h"

struct TObjectAxis {
    TVectorRecord start{KindContour}, end{KindPoint};
    bool entered = false;

    void Values(TPropertyValues& line);       // x and y of both ends
    double DistanceTo(double x, double y) const;
    void Move(const TPlaneMap& map) { map.apply(start), map.apply(end); }
    void Draw() const;
    bool Input();                             // a cancel at the second end gives a point. False: it is as before
    bool PickFromPool();                      // the line nearest to a click
};
