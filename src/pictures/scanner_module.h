// The workplace for a scanned picture: it is loaded, scanned or pasted, cleaned up, and at last traced into the current layer.
#pragma once

void RunScannerModule();                      // 9917, until the user leaves it or the picture was traced
