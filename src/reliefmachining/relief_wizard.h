// A relief machined in five steps: load, filter, mirror, machine, put out. A navigator leads through them.
#pragma once
#include <functional>
#include <string_view>

#include "ui/widgets/popup_menu.h"

// The menu has an entry for each step; only the current one can be chosen, and running it tells which comes next.
enum TWizardStep { StepLoad, StepFilter, StepMirror, StepMachine, StepOutput };
void RunNavigator(TPopupMenuRecord menu, int command, const std::function<TWizardStep(TWizardStep)>& runStep, int endText = 601);

void RunReliefWizard();                       // 9915: a module with its own screen and loop, and three tools
void RunStlMillingWizard();                   // 6005: the navigator alone, with one tool

// A picture, a solid or a relief file, by its extension. False: the relief and its paths are as they were.
bool WizardLoadRelief(std::string_view file);
