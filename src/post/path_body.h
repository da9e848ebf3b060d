// The paths of an NC program: walks the records of the path file between the program's head and end.
#pragma once
#include "post/writer.h"

void WritePathBody(TNcBlockWriter& nc);
