// The relief objects of a layer, in the order in which they shape the relief. The layer may hold plain vectors too;
// they stay where they are. Each change is one step of undo, with the relief that it reshapes,
// and all of it happens or nothing.
#pragma once
#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "services/drawing_state.h"
#include "services/vector_records.h"
#include "store/object_properties.h"

struct TReliefObject;

struct TObjectPlace {
    int number = 0;
    size_t first = 0, end = 0;                // records; elements with one number that follow each other are one object
};
struct TObjectLayer {
    TVectorArray records;
    std::vector<TObjectPlace> objects;
    TObjectLines lines;

    std::span<const TVectorRecord> element(size_t index) const;
    std::unique_ptr<TReliefObject> load(size_t index) const;       // none: its line is missing or of no relief object
};
std::vector<TObjectPlace> FindObjects(const TVectorArray& records);
TObjectLayer ReadObjectLayer(int layer = ReliefObjectLayer);

// The layer's records with other elements in the places of its objects, one for each; an empty one deletes.
TVectorArray WithElements(const TObjectLayer& layer, const std::function<std::span<const TVectorRecord>(size_t index)>& elementAt);
TVectorArray WithElement(const TObjectLayer& layer, size_t index, std::span<const TVectorRecord> element);

struct TObjectChange {
    TVectorArray layer;                       // as it is to be
    std::vector<TObjectProperties> lines = {};
    size_t takenFromPool = 0;                 // records at its end
    TVectorArray givenToPool = {};
};
bool ChangeObjects(const TObjectChange& change);           // false: the user has been told
