// The welcome dialog: news, and what to begin with.
#pragma once

void RunStartDialog();
