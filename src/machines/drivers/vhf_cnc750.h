// vhf cnc750: its controller is set up with the owner's file "VHF.DEV", once after the program has started.
#pragma once

void RequestVhfInit();                        // once more, at the next open
void ShowVhfHints();
