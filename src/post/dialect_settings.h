// The dialog with the controller and its options.
#pragma once

int RunDinIsoSettingsDialog();                 // the chosen dialect, -1: cancelled
