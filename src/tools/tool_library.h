// Tools in files of their own: the whole table, or the ten of a group.
#pragma once

void SaveToolLibrary();
void LoadToolLibrary();
void SaveToolGroup(int first);                 // from 50 to 190
void LoadToolGroup(int first);
