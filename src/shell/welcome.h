// The first thing a user sees: news, when a server for them is set, and what to begin with.
#pragma once

void RunStartDialog();
