// The current relief machined in level layers, as relief path layer 0 and the only one. A job that fails or is stopped
// leaves no paths, a cancelled one the old ones.
#pragma once

void LayerMachiningCommand();                 // 1760: each layer is cleared
void LayerContourCommand();                   // 1761: only its outlines
void LayerHatchCommand();                     // 1785: hatched by a laser
