#include "text/signs/serial_signs.h"

#include "shell/services/not_built.h"

void RunSerialSignMenu() { NotBuilt("RunSerialSignMenu"); }
