// The end of an NC program: stops, retract, park move and the controller's last words.
#pragma once
#include "post/writer.h"

void WriteProgramEnd(TNcBlockWriter& nc);

// For the words of the block patterns.
void RetractAtEnd(TNcBlockWriter& nc);
void Park(TNcBlockWriter& nc);
