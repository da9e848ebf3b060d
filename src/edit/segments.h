// New lines made from lines of the drawing: parallels, corners, contours. They become the selection.
#pragma once

void RunVectorBandMenu();                     // 698
