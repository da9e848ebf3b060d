// The end of an NC program: stops, retract, park move and the controller's last words.
#pragma once
#include "post/writer.h"

void WriteProgramEnd(TNcBlockWriter& nc);
