// The upper edge of raised contours, bevelled by a tool's flank or rounded in passes of a ball.
#pragma once

void BevelAndRoundingCommand();               // 714
