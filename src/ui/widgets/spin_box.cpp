#include "ui/widgets/spin_box.h"

#include "shell/services/not_built.h"

int RunSpinBox(std::string_view, int, int, bool, float&, float, float, float, int) { NotBuilt("RunSpinBox"); return {}; }
int AskRealValue(std::string_view, int, float&, float, float, float) { NotBuilt("AskRealValue"); return {}; }
int AskIntegerValue(std::string_view, int, int32_t&, int32_t, int32_t, int32_t) { NotBuilt("AskIntegerValue"); return {}; }
int RunSidePanelSpinBox(std::string_view, std::string_view, std::string_view, int, float&, float, float, float) { NotBuilt("RunSidePanelSpinBox"); return {}; }
float SpinStepFor(float) { NotBuilt("SpinStepFor"); return {}; }
void PlaceSpinControl(int, int, std::string_view, TSpinFieldRecord&) { NotBuilt("PlaceSpinControl"); }
void OpenSpinBox(int, int, bool, std::string_view, bool, TSpinFieldRecord&, TPopupWindowRecord&) { NotBuilt("OpenSpinBox"); }
void OpenTitledSpinBox(int, int, std::string_view, TSpinFieldRecord&, TPopupWindowRecord&) { NotBuilt("OpenTitledSpinBox"); }
int SpinControlStep(TSpinFieldRecord&, bool) { NotBuilt("SpinControlStep"); return {}; }
void DrawSpinValue(const TSpinFieldRecord&) { NotBuilt("DrawSpinValue"); }
void ClearWheelStep() { NotBuilt("ClearWheelStep"); }
bool ApplyWheelStep(float&, float) { NotBuilt("ApplyWheelStep"); return {}; }
void LayOutMultiSpinWindow(int, int, int, std::vector<TMultiSpinEntry>&, TPopupWindowRecord&, std::string_view) { NotBuilt("LayOutMultiSpinWindow"); }
void DrawMultiSpinWindow(std::vector<TMultiSpinEntry>&, TPopupWindowRecord&, std::string_view) { NotBuilt("DrawMultiSpinWindow"); }
int RunMultiSpinWindow(std::vector<TMultiSpinEntry>&) { NotBuilt("RunMultiSpinWindow"); return {}; }
