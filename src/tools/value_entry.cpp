#include "tools/value_entry.h"

#include "shell/services/not_built.h"

int EnterSliderValue(int, int, int, float&, float, const TSliderRange&, std::string_view, int) { NotBuilt("EnterSliderValue"); return LeaveCancel; }
void EnterToolValue(int, std::string_view, float&, float, float) { NotBuilt("EnterToolValue"); }
void EnterCoarseValue(int, std::string_view, float&, float, float) { NotBuilt("EnterCoarseValue"); }
int EnterValueInRange(int, std::string_view, float&, const TSliderRange&) { NotBuilt("EnterValueInRange"); return LeaveCancel; }
int EnterTextPopup(const TTextEntry&, std::string&) { NotBuilt("EnterTextPopup"); return LeaveCancel; }
std::optional<TToolNumbers> ParseToolNumbers(std::string_view) { NotBuilt("ParseToolNumbers"); return {}; }
std::optional<TToolNumbers> EnterToolNumberList(std::string_view, std::string_view, int, int) { NotBuilt("EnterToolNumberList"); return {}; }
