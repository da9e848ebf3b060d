#include "shell/language.h"

#include "shell/services/not_built.h"

void ChooseLanguage() { NotBuilt("ChooseLanguage"); }
void ChooseMenuVariant() { NotBuilt("ChooseMenuVariant"); }
