// An arc by two of its radius, its height over the chord and the chord's width.
#pragma once

// A negative height is a raised arc. The extra value is shown when it isn't negative. False: cancelled, nothing changed.
bool RunRadiusPictureDialog(float& radius, float& height, float& extra);
