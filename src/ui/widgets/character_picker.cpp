#include "ui/widgets/character_picker.h"

#include "shell/services/not_built.h"

int CharacterChooser(std::string_view) { NotBuilt("CharacterChooser"); return {}; }
