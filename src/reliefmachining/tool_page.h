// The window in which a relief machining job is set up: a column of fields for each tool, the sketch of the current
// column's tool, and values that follow from the fields. The fields work on the caller's copy of the settings.
#pragma once
#include <functional>
#include <optional>

#include "services/tool_record.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/parameter_dialog.h"

enum TFieldState { FieldInUse, FieldWithoutEffect, FieldClosed };      // the last two are grey; a closed one can't be edited

struct TPageField {
    int caption = 0;                          // a program text
    std::function<std::string()> text;
    std::function<int(const TFieldPlace&)> edit = {};     // returns the leaving code; without it the field only shows
    std::function<TFieldState()> state = [] { return FieldInUse; };
    TDialogPicture picture = {};              // beside the window while it is edited
    int pictureCaption = 0;                   // where it isn't the field's
    std::function<void()> choose = {};        // the middle button
    std::function<void(int by)> count = {};   // the page keys, where there are no other columns to go to

    TPageField with(std::function<TFieldState()> itsState, TDialogPicture itsPicture = {}, int itsCaption = 0) const;
};

struct TPageColumn {
    std::string title = {}, icon = {};
    std::vector<TPageField> fields;           // with the same captions in all columns; a click on the sketch is the first one's choose
    std::function<std::optional<TToolRecord>()> tool;
    std::function<std::vector<TInfoPair>()> values = [] { return std::vector<TInfoPair>{}; };
};

struct TMachiningPage {
    int title = 0;
    TDialogPicture picture = {};
    std::vector<TPageColumn> columns;
    int firstColumn = 0;
    std::function<void()> furtherSettings = {};           // behind a button
    std::function<bool()> accepts = [] { return true; };  // else it stays open
};

bool RunMachiningPage(const TMachiningPage& page);        // with the relief's info window beside it; false: cancelled

// --- fields ---

struct TPageValue {                           // a number in a record, which may be packed
    std::function<float()> get;
    std::function<void(float)> set;

    template <class TRecord, class T>
    TPageValue(TRecord& record, T TRecord::* field)
        : get([&record, field] { return float(FieldOf(record, field)); }), set([&record, field](float value) { SetFieldOf(record, field, T(value)); })
    {
    }
};

TPageField NumberField(int caption, const TPageValue& value, float min, float max, int decimals = 0);
TPageField ToolField(int caption, const TPageValue& index, bool mayBeEmpty);
TPageField ToolNameField(const TPageValue& index);
TPageField YesNoField(int caption, std::function<bool()> get, std::function<void(bool)> set, int question = 0);     // asked on a middle click
TPageField YesNoField(int caption, char& letter, int question = 0);
TPageField PickedField(int caption, std::function<std::string()> text, std::function<void(int x, int y)> pick);   // in a menu at that pixel

int ChooseFromList(int title, const std::vector<std::string>& entries);      // at the cursor; from 1, 0 for none
std::optional<TToolRecord> ToolOfIndex(int index);        // nothing outside the tool table
TInfoPair PageValue(int caption, float value);
