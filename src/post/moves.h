// Moves of a path: only axes whose printed value changes are written. What a function takes for a
// point comes back rounded where it says so, and CurrentPos follows every word that is made.
#pragma once
#include <string>

#include "post/writer.h"

std::string LinearMoveWords(TNcBlockWriter& nc, const TVectorRecord& point);
std::string RotaryAngleWords(TNcBlockWriter& nc, const TVectorRecord& angles);   // dialects 39 and 108
void WriteNcMove(TNcBlockWriter& nc, const TVectorRecord& point, const TVectorRecord& angles, float feed);

void RetractToClearance(TNcBlockWriter& nc);
void ApproachAndPlunge(TNcBlockWriter& nc, float z);     // what is pending of approach and plunge

void AddCutLength(TNcBlockWriter& nc, const TVectorRecord& point);
void CheckToolLife(TNcBlockWriter& nc);                  // takes the sister tool when this one is worn
float ApplyDialect5ZOffset(const TNcBlockWriter& nc, float z);
