// The text mode: many lines are marked, and then edited, moved, aligned or turned into vectors together.
#pragma once

// One line is marked at first, or none with 0. Afterwards the first marked line is the current one.
void RunTextMode(int line);
