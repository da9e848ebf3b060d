// Drawing by hand. Each command from 90 to 399 runs one tool, which asks for its points and writes at the end of the
// current layer, where the next tool goes on. After the right button or Esc the contour just drawn is selected.
#pragma once

void DispatchConstructCommand(int command);
