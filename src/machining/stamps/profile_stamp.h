// A stamp whose sides follow a drawn profile: x is the distance from the contours, y the depth. The path goes into the 3-D path layer 11.
#pragma once

void RunProfileStamp();                       // 2011
// With the profile in ChosenProfileFile and the method of the correction settings. False with ErrorCode, and the layer is as it was.
bool MillProfileStamp();
