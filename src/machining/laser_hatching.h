// Contours, or the plate around them, filled with lines in up to six directions for a laser.
#pragma once

void LaserHatchCommand();                     // 710
