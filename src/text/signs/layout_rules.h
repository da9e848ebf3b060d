// How the room on a sign is shared out among lines or columns when one of its values changes.
// False: the value was cut, or nothing was left for the others.
#pragma once
#include "text/signs/sign_settings.h"

// Lines count from 0. Their heights fill the text's share of the free height, their gaps the rest.
void ResetLineTable(TSignLayout& layout);
void DistributeByFactors(TSignLayout& layout);
void ScaleToTextShare(TSignLayout& layout);
bool SetLineSizeFactor(TSignLayout& layout, int line, float factor);
bool SetLineHeight(TSignLayout& layout, int line, float height);
bool SetLineGap(TSignLayout& layout, int line, float gap);

void ResetColumnTable(TSignLayout& layout);
void RowsFromShare(TSignLayout& layout);
bool ShareFromRowHeight(TSignLayout& layout);
bool SetColumnWidth(TSignLayout& layout, int column, float width);
bool SetColumnGap(TSignLayout& layout, int column, float gap);        // the last one has none
