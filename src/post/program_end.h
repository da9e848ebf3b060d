// The end of an NC program: stops, retract, park move and the controller's last words.
#pragma once
#include <string>

#include "post/writer.h"

void WriteProgramEnd(TNcBlockWriter& nc);
bool HasParkMove(int dialect);                 // the end position counts

// For the words of the block patterns.
std::string WordsUp(TNcBlockWriter& nc);       // axis words to the safe height
void RetractAtEnd(TNcBlockWriter& nc);
void Park(TNcBlockWriter& nc);
