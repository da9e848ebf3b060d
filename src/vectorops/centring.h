// The selection centred on another contour.
#pragma once

void CentreOnPickedContour();                 // 703; there is a selection
