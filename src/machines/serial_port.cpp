#include "machines/serial_port.h"

#include "shell/services/not_built.h"

void CloseComPort() { NotBuilt("CloseComPort"); }
