// A form whose values depend on each other, or show in the drawing while they are entered. Its owner describes the fields
// as they are now, and is asked again after every change. A table that scrolls may follow them.
// The owner keeps what it needs to take a cancel back.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "ui/widgets/parameter_dialog.h"

struct TLiveField {
    std::string Caption, Text;
    std::function<int(const TFieldPlace&, bool& changed)> Type = {};      // returns the leaving code
    std::function<void(const TFieldPlace&)> Pick = {};                    // after a click or the space bar; beside Type, the middle button
    TFieldColors Colors = FieldIdle;
    bool StartsGroup = false;
    std::string Icon = {};                                                // a picture of the value, in front of it
    std::vector<std::string> Icons = {};      // of buttons in place of the text
    int Pressed = 0;

    TLiveField Dimmed(bool dimmed = true) &&;                             // it has no effect at present
    TLiveField InNewGroup() &&;
    TLiveField WithIcon(std::string_view icon) &&;
};

// Take is called with a value that differs from the one shown.
namespace Live {
TLiveField Shown(const TDialogText& caption, std::string text);
TLiveField Number(const TDialogText& caption, float value, float min, float max, std::function<void(float)> take);
TLiveField Whole(const TDialogText& caption, int value, int min, int max, std::function<void(int)> take);
TLiveField Layer(const TDialogText& caption, int layer, std::function<void(int)> take);
TLiveField Choice(const TDialogText& caption, const std::vector<TDialogText>& choices, int chosen, std::function<void(int)> take);     // from 0
TLiveField Buttons(const TDialogText& caption, std::vector<std::string> icons, int chosen, std::function<void(int)> take);   // from 0
TLiveField Switch(const TDialogText& caption, bool on, std::function<void(bool)> take);
TLiveField Picked(const TDialogText& caption, std::string text, std::function<void()> pick);
}

struct TLiveTable {
    struct TColumn { TDialogText Caption; int Width; };                   // characters
    std::vector<TColumn> Columns = {};
    int VisibleRows = 0;
    std::function<int()> RowCount = [] { return 0; };
    std::function<std::vector<TLiveField>(int row)> Row = {};             // a field for each column
    std::function<void(int row)> Entered = [](int) {};
};

struct TLiveForm {
    std::string Title;
    bool AtRightEdge = true;                  // of the screen, else at the left one of the work area
    std::function<std::vector<TLiveField>()> Fields = {};                 // always as many
    int First = 0;                            // the field to begin with
    TLiveTable Table = {};
    std::function<void()> Redraw = {};        // what lies behind the form, after a change
    std::function<bool()> MayAccept = [] { return true; };
    std::string ButtonIcon = {};              // of a third button in the title bar
    std::function<void()> Button = {};
    int ValueCells = 14;                      // the width of the fields, in characters
};

// The view in which a box shows whole beside a form at the right edge.
TExtentsRecord ViewBesideLiveForm(TExtentsRecord box);

constexpr int LiveFormWidth = 336;            // pixels
bool RunLiveForm(const TLiveForm& form);      // false: cancelled

// For as long as this lives, what lies behind the topmost window can be drawn anew.
class TWindowTakenAway {
public:
    explicit TWindowTakenAway(TPopupWindowRecord& open);
    ~TWindowTakenAway();
    TWindowTakenAway(const TWindowTakenAway&) = delete;
private:
    TPopupWindowRecord& window;
};
