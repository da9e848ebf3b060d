// The scanned picture in Scan0.TMP and its settings.
#pragma once

void LoadScanSettings();
