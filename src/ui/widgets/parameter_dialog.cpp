#include "ui/widgets/parameter_dialog.h"

#include "shell/services/not_built.h"

TParamDialogResult RunParamDialog(std::string_view, std::vector<TParamDialogItem>&, const TParamDialogOptions&) { NotBuilt("RunParamDialog"); return {}; }
TParamDialogResult RunPlainParamDialog(std::string_view, std::vector<TParamDialogItem>&) { NotBuilt("RunPlainParamDialog"); return {}; }
TParamDialogResult RunPictureParamDialog(std::string_view, std::vector<TParamDialogItem>&, std::string_view, int, int) { NotBuilt("RunPictureParamDialog"); return {}; }
TParamDialogResult RunParamDialogWithPicture(std::string_view, std::vector<TParamDialogItem>&, std::string_view, int, int, TDialogPosition) { NotBuilt("RunParamDialogWithPicture"); return {}; }
TParamDialogResult RunUndimmedParamDialog(std::string_view, std::vector<TParamDialogItem>&, std::string_view, int, int, TDialogPosition) { NotBuilt("RunUndimmedParamDialog"); return {}; }
TParamDialogResult AskFourReals(std::string_view, std::initializer_list<TRealLine>) { NotBuilt("AskFourReals"); return {}; }
void ShowPictureWindow(int, int, std::string_view, int, int, std::string_view, std::string_view, TPopupWindowRecord&) { NotBuilt("ShowPictureWindow"); }
TRowKind Row::Number(float, float, int, int) { NotBuilt("Number"); return {}; }
TRowKind Row::Whole(int, int, int) { NotBuilt("Whole"); return {}; }
TRowKind Row::YesNo() { NotBuilt("YesNo"); return {}; }
TRowKind Row::Choice(std::vector<TDialogText>, int) { NotBuilt("Choice"); return {}; }
TRowKind Row::Layer() { NotBuilt("Layer"); return {}; }
TRowKind Row::Tool(int) { NotBuilt("Tool"); return {}; }
TRowKind Row::Text(int) { NotBuilt("Text"); return {}; }
TDialogText::TDialogText(int) { NotBuilt("TDialogText"); }
constinit int (*ToolChooserHook)(int, int) = nullptr;
