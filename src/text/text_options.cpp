#include "text/text_options.h"

#include "shell/services/not_built.h"

int ChooseAlignment(std::string_view, int alignment) { NotBuilt("ChooseAlignment"); return alignment; }
