// Slots, cut-outs and pockets at the tool's full depth in one pass, on loops and spirals that spare the tool.
#pragma once

void TrochoidalMenuCommand();                 // 862
