// The plate's size, origin and margins, and how the drawing lies on it.
#pragma once

void RunPlateDialog();                        // 20
