// The main window's title: program, drawing, plate and tool, in the relief editor the relief.
#pragma once

void UpdateMainCaption(float version = 8204);  // after whatever changes one of these
