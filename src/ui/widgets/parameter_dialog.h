// The program's standard form: up to twenty lines with numbers, switches, choices, texts, layers and tools.
//
// Nearly every dialog edits a record of settings. It is a table then, one row for each line:
//
//     bool EditHatch(THatchSettings& settings)
//     {
//         using T = THatchSettings;
//         return EditSettings(settings, 2311, {
//             {2312, &T::Distance, Row::Number(0.01f, 100)},
//             {2313, &T::Angle,    Row::Number(-360, 360, 1), {"SchrWinkel", 125, 64}},
//             {2314, &T::Pattern,  Row::Choice({2320, 2321, 2322})},         // 1, 2 or 3
//             {2315, &T::Layer,    Row::Layer()},
//             {2316, &T::Crossed},                                           // bool or the letters J and N
//         });
//     }
//
// Captions and choices are numbers of program texts, or texts. Fields of packed records are fine. After a cancel
// the settings are as they were. Dialogs whose lines depend on each other use EditLinkedSettings.
#pragma once
#include <cmath>
#include <concepts>
#include <cstring>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "platform/text.h"
#include "ui/widgets/fields.h"

struct TDialogPicture {                        // shown while its line is the current one
    std::string Name = {};                     // a file, or a named picture
    int Width = 0, Height = 0;
};

struct TParamDialogItem {
    std::string Caption;                       // a unit in brackets stands at the right; what follows a ":" is left out
    char Kind = 'S';                           // I whole number, S and R real, B C c D yes or no, A choice, L layer, W tool, T text, P picked,
    float Value = 0;                           // Z real that warns unless 0, G real that is greyed out. Yes is 1; choices count from 1
    float Min = -9999.999f, Max = 9999.999f;   // both allowed
    int Width = 8, Decimals = 3;
    std::string Text = {};                     // of kind T
    std::vector<std::string> Choices = {};     // of kind A
    TDialogPicture Picture = {};
    std::function<std::string(int)> Name = {}; // of kind P: what the line shows for its value
    std::function<int(int)> Pick = {};         // asks for another one in a dialog of its own
    int ToolPage = -1;                         // from 0: the dialog shows this tool's sketch, and the tool library opens with that page
    std::string SketchCaption = {};            // of tools whose sketches stand side by side, all the time
    bool PickGoesOn = false;                   // of kind P: to the next line
    bool Greyed = false;                       // it has no effect at present
    std::string Keys = {};                     // of kind P: the capitals for the values Min to Max, in one round or more; Enter then goes on
    bool Computed = false;                     // follows from other lines: shown in another colour, and passed over
};

enum TDialogPosition {                         // within the work area; only DialogFixed can't be dragged
    DialogFixed, DialogTopLeft, DialogTop, DialogTopRight, DialogLeft, DialogCentre, DialogRight, DialogBottomLeft, DialogBottom, DialogBottomRight,
};
enum TDialogPage { DialogHasNoPages, DialogFirstPage, DialogSecondPage };      // a button in the title bar leaves with LeaveF3

// Below the lines, three in a row. Without Press it ends the dialog with its code.
struct TDialogButton {
    std::string Caption, Icon;
    int Code = LeaveNone;                      // a leaving code that presses it too, such as LeavePageDown
    std::function<void(int line)> Press = {};  // gets the current line, from 1; may change the items, but not their number
};

struct TParamDialogOptions {
    TDialogPosition Position = DialogCentre;
    TDialogPicture Picture = {};               // for all lines that have none
    TDialogPage Page = DialogHasNoPages;
    bool Dimmed = true;                        // the screen behind it
    bool ClosesOnClickOutside = false;         // and the caller sees that click
    int EndsWhenFirstChanges = 0;              // with LeaveF3, once one of the first so many lines has another value and was left
    std::function<void()> ChangeOfFirst = {};  // where the first line chooses what the others show: may change the items
    std::vector<TDialogButton> Buttons = {};
    std::vector<TPixel> PictureButtons = {};    // corners of small squares on the picture; a click gives the first line their index
    std::function<int()> InPlaceOfCancel = {}; // gives LeaveCancel, LeaveAccept, or LeaveNone to stay
    int FirstLine = 1;                         // that is edited
    TDialogPicture SecondPicture = {};         // always beside the other one

    // Set by EditLinkedSettings and EditSettings alone; they are called at first, and after any line has got another value.
    std::function<void(std::vector<TParamDialogItem>&)> Change = {};
    std::function<std::string(const std::vector<TParamDialogItem>&)> Note = {};
};

struct TParamDialogResult {
    int Code = LeaveCancel;                    // LeaveNext after the last line, LeaveAccept, LeaveMiddle, LeaveF3 or LeaveCancel
    int Item = 0;                              // the line that was current, from 1; one past the end after Enter on the last
    bool Changed = false;
    operator bool() const { return Code != LeaveCancel; }
};

TParamDialogResult RunParamDialog(std::string_view title, std::vector<TParamDialogItem>& items, const TParamDialogOptions& options = {});
TParamDialogResult RunPlainParamDialog(std::string_view title, std::vector<TParamDialogItem>& items);

struct TRealLine { std::string Caption; float& Value; };
TParamDialogResult AskFourReals(std::string_view title, std::initializer_list<TRealLine> lines);       // one to four, within +-9999.999

// A box with a picture beside a dialog. The caller closes it.
void ShowPictureWindow(int x, int y, std::string_view picture, int width, int height, std::string_view top, std::string_view bottom,
                       TPopupWindowRecord& window);

// What the dialog needs from the folders above; they set it at start. The choosers return the number they got when nothing was chosen.
extern int (*ToolChooserHook)(int tool, int page);
extern void (*ToolSketchHook)(int x1, int y1, int x2, int y2, int tool);
extern int (*LayerChooserHook)(int layer);

// --- settings records as dialogs ---
class TDialogText {                            // a text, or the number of a program text
public:
    TDialogText(int number);
    TDialogText(std::string_view text) : shown(text) {}
    TDialogText(const std::string& text) : shown(text) {}
    TDialogText(const char* text) : shown(text) {}
    const std::string& str() const { return shown; }
private:
    std::string shown;
};
std::string MachiningTitle(const TDialogText& title);        // with the hint at the help key

struct TRowKind { TParamDialogItem Item; };
namespace Row {
TRowKind Number(float min, float max, int decimals = 3, int width = 8);
TRowKind Whole(int min, int max, int width = 8);
TRowKind YesNo();                              // for switches kept in a number: 1 and 0
TRowKind Choice(std::vector<TDialogText> choices, int width = 8);
TRowKind Layer();
TRowKind Tool(int page = 0);                   // with its sketch beside the picture
TRowKind Text(int width);
TRowKind Picked(std::function<std::string(int)> name, std::function<int(int)> pick, int width = 8);    // Enter or a click asks
}

// A field of a packed record may lie at an odd address: it is copied as bytes, never referred to.
template <class TSettings, class T>
T FieldOf(const TSettings& settings, T TSettings::* field)
{
    if constexpr (!std::is_trivially_copyable_v<T>) return settings.*field;
    else {
        T value;
        std::memcpy(&value, reinterpret_cast<const char*>(&(settings.*field)), sizeof value);
        return value;
    }
}
template <class TSettings, class T>
void SetFieldOf(TSettings& settings, T TSettings::* field, const T& value)
{
    if constexpr (!std::is_trivially_copyable_v<T>) settings.*field = value;
    else std::memcpy(reinterpret_cast<char*>(&(settings.*field)), &value, sizeof value);
}

template <class TSettings>
struct TSettingsRow {
    TParamDialogItem Item;
    std::function<void(const TSettings&, TParamDialogItem&)> Show;     // from the settings into the line
    std::function<void(TSettings&, const TParamDialogItem&)> Take;     // and back
    bool Shown = true;

    template <class T, class TOwner>
        requires std::derived_from<TSettings, TOwner>
    TSettingsRow(const TDialogText& caption, T TOwner::* field, TRowKind kind, TDialogPicture picture = {}, bool shown = true)
        : Item(std::move(kind.Item)), Shown(shown)
    {
        Item.Caption = caption.str();
        Item.Picture = std::move(picture);
        Show = [field](const TSettings& settings, TParamDialogItem& item) {
            const T value = FieldOf<TOwner, T>(settings, field);
            if constexpr (std::same_as<T, char>) item.Value = value == 'J' ? 1.0f : 0.0f;
            else if constexpr (std::is_arithmetic_v<T>) item.Value = float(value);
            else item.Text = std::string_view(value);
        };
        Take = [field](TSettings& settings, const TParamDialogItem& item) {
            T value{};
            if constexpr (std::same_as<T, char>) value = item.Value == 1 ? 'J' : 'N';
            else if constexpr (std::integral<T>) value = T(std::nearbyint(item.Value));
            else if constexpr (std::floating_point<T>) value = T(item.Value);
            else value = T(item.Text);
            SetFieldOf<TOwner, T>(settings, field, value);
        };
    }
    template <class T, class TOwner>
        requires std::same_as<T, bool> || std::same_as<T, char>
    TSettingsRow(const TDialogText& caption, T TOwner::* field) : TSettingsRow(caption, field, Row::YesNo()) {}
};

// noteOf gives a last line of notes (window_note.h) about the settings, as they stand in the dialog at that moment.
template <class TSettings>
TParamDialogResult EditSettings(TSettings& settings, const TDialogText& title, const std::vector<TSettingsRow<std::type_identity_t<TSettings>>>& rows,
                                TParamDialogOptions options = {}, const std::function<std::string(const std::type_identity_t<TSettings>&)>& noteOf = {})
{
    std::vector<TParamDialogItem> items;
    for (const auto& row : rows)
        if (row.Shown) row.Show(settings, items.emplace_back(row.Item));
    const auto taken = [&](const std::vector<TParamDialogItem>& lines) {
        auto edited = settings;
        size_t line = 0;
        for (const auto& row : rows)
            if (row.Shown) row.Take(edited, lines[line++]);
        return edited;
    };
    if (noteOf) options.Note = [&](const auto& lines) { return noteOf(taken(lines)); };
    const auto result = RunParamDialog(title.str(), items, options);
    if (result) settings = taken(items);
    return result;
}

// As TParamDialogResult::Item counts them. 0: it isn't shown.
template <class TSettings>
int LineOf(const std::vector<TSettingsRow<TSettings>>& rows, const TDialogText& caption)
{
    int line = 0;
    for (const auto& row : rows)
        if (row.Shown && ++line && row.Item.Caption == caption.str()) return line;
    return 0;
}

// For lines that follow from each other. After every change, rowsOf may set the settings right and tells the rows for them;
// always as many are shown.
template <class TSettings>
TParamDialogResult EditLinkedSettings(TSettings& settings, const TDialogText& title,
                                      const std::function<std::vector<TSettingsRow<TSettings>>(TSettings&)>& rowsOf, TParamDialogOptions options = {})
{
    auto edited = settings;
    std::vector<TSettingsRow<TSettings>> rows;
    options.Change = [&](std::vector<TParamDialogItem>& items) {
        for (size_t i = 0; i < rows.size(); i++) rows[i].Take(edited, items[i]);
        rows = rowsOf(edited);
        std::erase_if(rows, [](const auto& row) { return !row.Shown; });
        items.resize(rows.size());
        for (size_t i = 0; i < rows.size(); i++) rows[i].Show(edited, items[i] = rows[i].Item);
    };
    std::vector<TParamDialogItem> items;
    options.Change(items);
    const auto result = RunParamDialog(title.str(), items, options);
    for (size_t i = 0; i < rows.size(); i++) rows[i].Take(edited, items[i]);           // texts change no value
    if (result) settings = edited;
    return result;
}

bool AskNumber(const TDialogText& title, const TDialogText& caption, float& value, TRowKind limits);       // false: cancelled
