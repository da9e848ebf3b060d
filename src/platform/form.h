// A window form: controls at fixed places, known by the number that creating them returned.
// Texts are in the program's own set. Forms live in one .cpp; its header offers a plain function.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/canvas.h"
#include "platform/window.h"

enum class TEditCommand { Undo, Cut, Copy, Paste, Delete, SelectAll };
struct TTextSelection { int start = 0, length = 0; };

class TForm {
public:
    using Callback = std::function<void()>;
    using PaintProc = std::function<void(TCanvas&)>;        // gets a white canvas of the control's size
    using MouseProc = std::function<void(const InputEvent&)>;

    TForm(int width, int height, std::string_view title, bool sizable = false);
    ~TForm();

    int Label(TRect box, std::string_view text);
    int Edit(TRect box, std::string_view text = {}, Callback changed = {});
    int Memo(TRect box, std::string_view text = {}, bool readOnly = false, Callback changed = {});  // fixed pitch, lines end with "\n"
    int List(TRect box, const std::vector<std::string>& lines = {}, Callback changed = {}, Callback doubleClicked = {});
    int Choice(TRect box, const std::vector<std::string>& lines, int selected = 0, Callback changed = {});
    int Check(TRect box, std::string_view text, bool checked = false, Callback changed = {});
    int Button(TRect box, std::string_view text, Callback clicked, bool isDefault = false);
    int PaintBox(TRect box, PaintProc paint, MouseProc mouse = {});     // a move to -1, -1 says that the mouse left
    int ScrolledPaintBox(TRect box, int height, PaintProc paint, MouseProc mouse = {});     // a taller picture seen through the box

    int Menu(std::string_view text);                       // "&File"; a form with menus is as much higher
    int MenuItem(int menu, std::string_view text, std::string_view shortcut, Callback chosen);     // "Ctrl+S"
    void MenuLine(int menu);

    std::string Text(int control) const;
    void SetText(int control, std::string_view text);
    int Selected(int control) const;                       // line of a list or choice, -1 for none
    void Select(int control, int line);
    void SetLines(int control, const std::vector<std::string>& lines);
    bool Checked(int control) const;
    void SetChecked(int control, bool checked);            // of menu items too
    void Enable(int control, bool on);
    void Show(int control, bool on);
    void Move(int control, TRect box);
    void Focus(int control);
    void Repaint(int control);
    void SetTextColor(int control, uint32_t color);

    // A memo's text for files: UTF-8 with CR LF. It may have characters that the program's own set lacks.
    std::string FileText(int memo) const;
    void SetFileText(int memo, std::string_view text);

    // Whether the user has changed an edit or a memo.
    bool Modified(int control) const;
    void SetModified(int control, bool modified);
    TTextSelection Selection(int control) const;
    void SelectText(int control, TTextSelection selection);         // and scrolls there
    void ReplaceSelection(int control, std::string_view text);
    void Do(int control, TEditCommand command);
    bool CanDo(int control, TEditCommand command) const;

    void OnKey(std::function<bool(const InputEvent&)> key);        // before the controls see it; true uses it up
    void OnResize(std::function<void(int width, int height)> resized);
    void OnClose(std::function<bool()> mayClose);                  // false keeps the form open
    void Every(int milliseconds, Callback tick);                   // while the form runs
    void SetTitle(std::string_view title);
    void SetUpPrinter();
    void Print(int memo, std::string_view title);                  // asks for the printer
    TRect Place() const;                                            // on the screen, without the frame
    void SetPlace(TRect place);                                     // in the program's window; else it opens over its middle

    int Run();                                             // until Close(); the window's own close button and Esc give 0
    void Close(int result);

private:
    struct Inside;
    std::unique_ptr<Inside> inside;
};
