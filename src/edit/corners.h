// Corners rounded, rounded inwards or chamfered, one click after the other.
#pragma once

void RoundCorner();                           // 630
