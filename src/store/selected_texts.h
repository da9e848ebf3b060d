// Texts aren't picked in the drawing, but after "Select all" those of the layer go along: what happens to the selection happens
// to them. Copies that are selected in place of their originals have copies of their texts with them.
#pragma once
#include <vector>

#include "store/text_store.h"

std::vector<TTextSlot> SelectedTexts();
int UndoOfSelection();                        // for TakeUndoSnapshot
bool DeleteSelectedTexts();
int AddTexts(std::vector<TTextSlot> texts, int layer);     // the first one's line, for SelectTextsFrom; 0: there are none, or no room
