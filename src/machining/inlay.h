// Pockets and the pieces that fit into them. Both get the same corners: each as round as the tool makes it in the other one.
#pragma once

void InlayMenuCommand();                      // 709
void InlayClearingCommand();                  // 713
