// The menus of the formats in which reliefs come in and go out.
#pragma once

void ReliefImportMenu();                      // 3308
void ReliefImportMenuShort();                 // 3309: solids and pictures
void ReliefExportMenu();                      // 3310
void ReliefExportMenuShort();                 // 3311
