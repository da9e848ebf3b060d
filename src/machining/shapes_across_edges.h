// Shapes that are drawn across the edge of their part: slots that end there, or ears of it.
#pragma once

bool SettleEdges();                           // of those in VekAR1.TMP, and in the drawing. False: the user doesn't go on
