#include "ui/widgets/choice_box.h"

#include "shell/services/not_built.h"

int ShowChoiceBox(std::string_view, std::string_view, std::initializer_list<TChoiceButton>, int, int) { NotBuilt("ShowChoiceBox"); return {}; }
void ShowInfoPairs(std::initializer_list<TInfoPair>) { NotBuilt("ShowInfoPairs"); }
void SetPopupPicture(std::string_view, int, int, TPopupMenuRecord&) { NotBuilt("SetPopupPicture"); }
