#include "pictures/picture_to_relief.h"

#include "shell/services/not_built.h"

bool PictureToRelief(std::string_view, std::string_view) { NotBuilt("PictureToRelief"); return false; }
