// The port that a machine hangs on.
#pragma once

void CloseComPort();
