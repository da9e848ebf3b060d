// The current relief becomes the paths of up to three tools: roughing in relief path layer 2, the intermediate pass in 1,
// finishing in 0. Parked contours limit the area. A job that fails or is stopped leaves no paths, a cancelled one the old
// ones; ErrorCode is set then.
#pragma once

void MachineReliefThreeTools();               // 1757
void MachineReliefFinishing();                // 1787
void MachineReliefRoughing();                 // 1788
