// The rows that the dialogs of relief objects are made of. Each refers to a member of its object and edits that in place.
// Captions are numbers of program texts, or texts.
#pragma once
#include "edit/guide_lines.h"
#include "relief/dialog/panel.h"
#include "relief/dialog/point_markers.h"
#include "reliefobjects/object_model.h"
#include "ui/widgets/parameter_dialog.h"
#include "vectorops/profiles/project_profiles.h"

struct TValueRange { float min = 0, max = 0, step = 1; };
struct TRowChoice {
    int value;
    TDialogText name;
    std::string_view icon = {};               // none: the row's
    int state = 257;                          // its colours in a menu
};

namespace ObjectRow {

TObjectRow Action(const TDialogText& caption, std::string_view icon, std::function<void()> choose);
TObjectRow Value(const TDialogText& caption, std::string_view shown, std::string_view icon, std::function<void()> choose);

TObjectRow Number(const TDialogText& caption, std::string_view icon, float& value, TValueRange range);
TObjectRow LiveNumber(const TDialogText& caption, std::string_view icon, float& value, TValueRange range);     // the marks follow each step
TObjectRow Whole(const TDialogText& caption, std::string_view icon, int& value, int min, int max);
TObjectRow Height(const TDialogText& caption, std::string_view icon, float& value);        // within the height limit, or picked on the relief
TObjectRow AnyHeight(const TDialogText& caption, std::string_view icon, float& value);     // the same without that limit
// Its x and y, clicked or typed.
TObjectRow Point(const TDialogText& caption, TVectorRecord& point, int marker = 0, int snapSource = SnapSelection, const TOutlineAt& outlineAt = {});

TObjectRow Switch(const TDialogText& caption, std::string_view icon, int& value);          // 1 and 0
TObjectRow Count(const TDialogText& caption, std::string_view icon, int& value, int first, int last);          // a click counts on
TObjectRow Cycle(const TDialogText& caption, std::string_view icon, int& value, const std::vector<TRowChoice>& choices);
TObjectRow Menu(const TDialogText& caption, std::string_view icon, int& value, const std::vector<TRowChoice>& choices);

TObjectRow Profile(std::string& file, TProfileType type, const TDialogText& caption = 1951);
TObjectRow ReliefFile(std::string& file);
TObjectRow Transition(int& type);
TObjectRow RoundEnds(int& round);             // 1 and 0
TObjectRow Surround(int& around);             // the area around the contours in place of that inside
TObjectRow Interpolation(int& columnStep, int highest);
TObjectRow Smoothing(int& passes);
TObjectRow TargetHeight(float& height);
TObjectRow BaseHeight(float& height);
TObjectRow CombineMode(int& mode, int offers = 0);         // TCombineOffers

}  // namespace ObjectRow

// A spin box behind which the view is drawn anew at each step, after changed. False: cancelled, the value is as before.
bool AskLiveValue(std::string_view title, float& value, TValueRange range, const std::function<void()>& changed = [] {});
std::optional<int> ChooseFromPanel(std::string_view title, int value, const std::vector<TRowChoice>& choices);     // the value is marked
// A panel of its own for a few values, with a last row that accepts them. After false the caller puts them back.
bool RunRowsUntilAccepted(const TDialogText& title, const std::function<TObjectRows()>& makeRows);
