// Signs that lay themselves out.
#pragma once

void RunAutomaticSignDialog();                // 1319
