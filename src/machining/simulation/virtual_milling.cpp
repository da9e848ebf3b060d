#include "machining/simulation/virtual_milling.h"

#include "shell/services/not_built.h"

void RunVirtualMilling(std::string_view, const TVirtualMilling&) { NotBuilt("RunVirtualMilling"); }
