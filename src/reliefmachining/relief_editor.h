// The module in which the current relief and its objects are built, changed, machined and exchanged. The selection of the
// drawing waits in it as the vectors that objects are made of, and what is left of them is selected again afterwards.
#pragma once

void RunReliefEditor(int page);               // of the side menu: 44, 45 or 48. Until the user leaves it or ends the program
