// What the program and the computer are, in a window and in the session log.
#pragma once

void LogSystemFacts();
