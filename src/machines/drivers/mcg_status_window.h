// The small window at the lower right that shows what a LANG MCG has switched on, for as long as it is open.
#pragma once

enum TMcgFlag {
    McgChannelBits = 3,                       // the speed channel, each with a knob on the controller
    McgTransfer = 4, McgSpindle = 8, McgMainOutput = 16, McgFlap = 32, McgJoystick = 64, McgSpray = 128, McgSuction = 256,
    McgMeasuring = 512, McgWaiting = 1024,
};

void OpenMcgStatusWindow();
void UpdateMcgStatusWindow(int flags);
void CloseMcgStatusWindow();
