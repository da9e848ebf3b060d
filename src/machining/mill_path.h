// The selection becomes a tool path: as it is drawn, or lines beside it.
#pragma once

void MillPathCommand();                       // 700
