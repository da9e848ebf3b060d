// The dialog that all relief objects share: a row for each value at the right edge, then preview and accept.
// Whatever ends it otherwise leaves relief, objects, pool and profiles as they were.
#pragma once
#include "reliefobjects/object_model.h"

// From vectors of the pool, which the user picks. True: it is stored and has shaped the relief.
bool CreateReliefObject(int kind);
bool CreateReliefObject(TReliefObject& object);            // with values that the command has set
bool OpenReliefObjectDialog(size_t index);    // of a stored one. True: it was accepted; the relief follows with the next pass

TVectorArray PickMoreVectors(int promptText); // for Begin: from the pool too, which they leave with the others
bool RequireSuitableVectors(const TReliefObject& object);  // for its kind; false: the user has been told
bool TakeVectors(TReliefObject& object, std::span<const TVectorRecord> vectors);   // as its contours, with the same test
