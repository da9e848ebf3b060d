// What lies around and within the parts that are cut out.
#pragma once
#include <map>
#include <optional>
#include <span>
#include <vector>

#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "services/vector_records.h"

// Paths go round what all these lie in: milled behind this layer, they find a loose part.
std::optional<int> LayerThatCutsOut(const TVectorArray& contours);
float DepthOfPartsIn(int layer);              // that are cut out there: what is drilled goes deeper
float DepthOfPartAround(const TVectorArray& contours);     // cut out already, or as it is drawn; 0: there is none
std::optional<int> LayerCutOutWithin(int operation);       // before the part that this one cuts out was drawn around it: nobody wants that
std::map<int, int> ScaledSince();             // operations whose contours were, and wait for a new path, with the layers where these lie
std::vector<int> LayersOnPartsOf(int layer);  // that mill nothing but what lies in the parts that are cut out there
void LetSeatsGoOut(int layer);                // in the parts that are cut out there, in place of the pieces for them: these have a plate of their own
std::optional<int> LastLayerWithin(const TVectorArray& contours);          // that mills something there: cut out before it, they would be loose

// What was milled as a part before the one around it was drawn, as deep as that one, and doesn't lie in an opening. Nobody wants it to fall out.
TKnownContours CutOutOfPart(const TMadePath& path, const TMadePath& around, std::span<const TMadePath> all);
bool IsCutOutOfPart(const TMadePath& path, std::span<const TMadePath> all);
bool GoesThroughPart(const TMadePath& path, std::span<const TMadePath> all);          // in which it lies
bool IsOpeningOfPart(const TMadePath& path, std::span<const TMadePath> all);          // as deep as it, with a path of its own
