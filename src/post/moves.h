// Moves of a path: only axes whose printed value changes are written. Points are rounded to what the
// controller gets, and CurrentPos follows every word that is made, so make words only when they go out.
#pragma once
#include <string>

#include "post/writer.h"

std::string LinearMoveWords(TNcBlockWriter& nc, TVectorRecord& point);
std::string RotaryAngleWords(TNcBlockWriter& nc, const TVectorRecord& angles);   // dialects 39 and 108
void WriteNcMove(TNcBlockWriter& nc, TVectorRecord& point, const TVectorRecord& angles, float feed);

void SwitchToolOn(TNcBlockWriter& nc);                   // what a plunge does for head, torch and glue, for paths that have none
void StopFlow(TNcBlockWriter& nc);                       // dialects 121 and 122
void RapidToTarget(TNcBlockWriter& nc);
void RetractToClearance(TNcBlockWriter& nc);             // behind a tool change no lower than the safe height
void ApproachAndPlunge(TNcBlockWriter& nc, float z);     // what is pending of approach and plunge

void AddCutLength(TNcBlockWriter& nc, const TVectorRecord& point);
void CheckToolLife(TNcBlockWriter& nc);                  // takes the sister tool when this one is worn
float ApplyDialect5ZOffset(const TNcBlockWriter& nc, float z);
