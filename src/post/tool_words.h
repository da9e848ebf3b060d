// The words that name a tool, a spindle speed and a feed.
#pragma once
#include <string>

#include "post/writer.h"

std::string NcToolCallWord(TNcBlockWriter& nc);          // of CurrentTool; starts a new tool life
std::string NcNextToolWord(TNcBlockWriter& nc);          // dialect 61 fetches the next other tool early
std::string NcSpindleWord(TNcBlockWriter& nc);           // of CurrentSpindleSpeed, which it may limit
std::string NcFeedWord(const TNcBlockWriter& nc);        // of CurrentFeed
std::string_view NcSpeedName(int dialect);      // what stands before the number: "S", " E", " P2000="; may be empty
double NcFeedUnit(int dialect);                 // metres a minute that its F1 stands for
