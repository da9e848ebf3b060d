// The menu of what one tool does to the selection in depth passes: cut-outs, pockets, holes, threads and countersinks.
#pragma once

void MachiningMenuCommand();                  // 857 and 861
