// A deep stamp cut in passes by one tool, each pass so much farther out that the side gets the angle that is asked for.
// All passes go into the 3-D path layer 0, each a path of its own.
#pragma once

void RunSpecialStamp();                       // 2023
