// The pages on which the tools and strategies of a relief machining job are chosen. After a cancel (false) the settings
// may be half edited: hand in a copy.
#pragma once
#include "reliefmachining/machining_settings.h"
#include "reliefmachining/tool_page.h"

struct TPageFacts {
    float depth = 0;                          // that the passes divide
    bool withContours = false;                // the strategies are those that keep inside them
};

bool OneToolMachiningPage(TReliefMachiningParams& params, TReliefPass pass, const TPageFacts& facts);
bool ThreeToolMachiningPage(TReliefMachiningParams& params, const TPageFacts& facts);

// One that the page offers in place of a stored one.
char NormaliseStrategyLetter(char strategy, bool withContours, bool finishesAlone);
// Roughing alone, finishing alone, both or all three; none wider than the one before it.
bool ValidateToolSequence(const TReliefMachiningParams& params);
