// Which of the 3-D path layers are shown, as what, and in which order.
#pragma once

bool ChooseStampLayers();                     // false: cancelled
