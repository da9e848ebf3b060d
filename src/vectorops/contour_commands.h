// The commands that change the order of the current layer's contours, and merge them.
#pragma once

void RunSortMenu();                           // 645
void MergeContours();                         // 84
