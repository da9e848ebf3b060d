#include "ui/widgets/fields.h"

#include "shell/services/not_built.h"

int EditField(int, int, int, int, std::string&, int&, int, int) { NotBuilt("EditField"); return {}; }
int EditTextField(int, int, int, int, std::string&, int, int) { NotBuilt("EditTextField"); return {}; }
int EditRealField(float&, int, int, float, float, int) { NotBuilt("EditRealField"); return {}; }
int EditThreeDecimalField(float&, int, int, float, float) { NotBuilt("EditThreeDecimalField"); return {}; }
int EditRealFieldWidth(float&, int, int, float, float, int, int) { NotBuilt("EditRealFieldWidth"); return {}; }
int EditRealFieldClamped(float&, int, int, float, float, int) { NotBuilt("EditRealFieldClamped"); return {}; }
int EditLongIntField(int32_t&, int32_t, int32_t, int, int) { NotBuilt("EditLongIntField"); return {}; }
int EditIntField(int&, int, int, int, int, int) { NotBuilt("EditIntField"); return {}; }
int EditCharField(char&, std::string_view, int, int) { NotBuilt("EditCharField"); return {}; }
void MakeCancelButton(int, int, TScreenRegion&) { NotBuilt("MakeCancelButton"); }
void MakeOkButton(int, int, TScreenRegion&) { NotBuilt("MakeOkButton"); }
void OpenOkCancelBox(TPopupWindowRecord&, int, int, int, std::string_view, TScreenRegion&, TScreenRegion&) { NotBuilt("OpenOkCancelBox"); }
void OpenOkCancelBoxAt(int, int, int, int, std::string_view, TScreenRegion&, TScreenRegion&) { NotBuilt("OpenOkCancelBoxAt"); }
void DrawOkCancelFrame(const TPopupWindowRecord&, std::string_view, bool, TScreenRegion&, TScreenRegion&) { NotBuilt("DrawOkCancelFrame"); }
void DrawFiveButtonFrame(int, int, int, int, std::string_view, int, TScreenRegion&, TScreenRegion&, TScreenRegion&, TScreenRegion&, TScreenRegion&) { NotBuilt("DrawFiveButtonFrame"); }
void HitTestDialogBox(int, int, int, int, int, int, const TScreenRegion&, const TScreenRegion&, int&, int&) { NotBuilt("HitTestDialogBox"); }
bool EscPressed() { NotBuilt("EscPressed"); return {}; }
bool EscPressedUnclipped() { NotBuilt("EscPressedUnclipped"); return {}; }
bool ConfirmEscAbort() { NotBuilt("ConfirmEscAbort"); return {}; }
