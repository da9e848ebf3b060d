// Asks how large a picture becomes, in millimetres. Whichever side is typed, the other one follows, unless the user switches that off.
#pragma once

bool AskSizeInProportion(float& width, float& height);       // false: cancelled
