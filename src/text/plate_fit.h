// All texts of the drawing, sized and placed so that they fill the plate inside its margins.
#pragma once
#include "store/text_store.h"
#include "text/text_tool_settings.h"

bool FitTextsToPlate(int y, int alignment);   // asks how, in the side panel at that height; true: the texts have changed

enum TFitOutcome { FitDone = 0, FitNoText = 42, FitNotStraight = 333, FitTooHigh = 334 };    // messages but for the first
struct TFreeArea { float left, bottom, right, top; };
TFitOutcome FitLines(TTextStore& store, const TTextToolSettings& settings, const TFreeArea& area);    // unchanged unless done
