// Paths that clear the whole plate, or a circle on it, whatever is drawn there. They go into the current layer.
#pragma once
void ClearingStrategyCommand();               // 855
