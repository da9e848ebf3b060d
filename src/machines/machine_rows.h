// What the dialogs over the machine record share: lines that show for some types only, lengths in the user's unit,
// and the button that drives the machine to a position in place of typing it.
#pragma once
#include "machines/jogging.h"
#include "ui/widgets/parameter_dialog.h"

using TMachineRow = TSettingsRow<TMachineRecord>;
using TMachineRows = std::vector<TMachineRow>;
constexpr float LongestLength = 9999.999f;

TMachineRow LengthRow(const TMachineRecord& machine, int caption, float TMachineRecord::* field, TRowKind kind = Row::Number(0, LongestLength));
// For a value deeper in the record; the function finds it.
TMachineRow NestedRow(const TDialogText& caption, TRowKind kind, std::function<float(const TMachineRecord&)> show,
                      std::function<void(TMachineRecord&, float)> take);

struct TMachineTypes { std::vector<TMachineType> types; bool haveIt = false; };
inline TMachineTypes On(std::vector<TMachineType> types) { return {std::move(types), true}; }
inline TMachineTypes NotOn(std::vector<TMachineType> types) { return {std::move(types), false}; }
struct TRowOfTypes { TMachineRow row; TMachineTypes types = {}; };             // as it stands, all have it
TMachineRows RowsOfType(const TMachineRecord& machine, std::vector<TRowOfTypes> rows);

// Stores the record unless the dialog was cancelled.
TParamDialogResult EditMachine(TMachineRecord& machine, const TDialogText& title, const TMachineRows& rows, const TParamDialogOptions& options = {});

bool CanTeachSettings(const TMachineRecord& machine);
TDialogButton TeachButton(std::function<void(int line)> press = {});      // the middle mouse button does the same
std::vector<TDialogButton> TeachButtonIfAble(const TMachineRecord& machine);
TDialogButton PageButton(int by, std::function<void(int by)> turn);       // so do the page keys
TDialogButton JumpButton(int by, std::function<void(int by)> turn);       // named by its number
int AskBeforeCancel();                        // in place of a cancel, where much may be lost

void RunMachinePanel(int title, const std::vector<int>& captions, const std::function<void(int tab)>& runTab);       // begins with tab 0
