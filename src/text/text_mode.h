// The text mode: many lines are marked, and then edited, moved, aligned or turned into vectors together.
#pragma once

void RunTextMode(int line);                   // that one is marked at first; 0: none
