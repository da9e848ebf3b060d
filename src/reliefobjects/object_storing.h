// An accepted relief object goes into the drawing: its line into the property store, its vectors into the object layer.
#pragma once

struct TReliefObject;

// A new one gets a number, comes last and shapes the relief at once. A stored one keeps its place; the relief follows
// with the next pass. False: nothing has changed, and the user has been told or has stopped it.
bool StoreReliefObject(TReliefObject& object);
bool StoreObjectValues(TReliefObject& object);             // only the line of a stored one, and no step of undo
bool ShortenLine(TReliefObject& object);                   // named files are copied into the project folder. False: it is too long still
void TellObjectProblem(const TReliefObject& object);       // after a computation that gave nothing
