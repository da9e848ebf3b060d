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

class Form {
public:
    using Callback = std::function<void()>;
    using PaintProc = std::function<void(Canvas&)>;        // gets a white canvas of the control's size

    Form(int width, int height, std::string_view title, bool sizable = false);
    ~Form();

    int Label(Rect box, std::string_view text);
    int Edit(Rect box, std::string_view text = {});
    int Memo(Rect box, std::string_view text = {}, bool readOnly = false);
    int List(Rect box, const std::vector<std::string>& lines = {}, Callback changed = {});
    int Choice(Rect box, const std::vector<std::string>& lines, int selected = 0, Callback changed = {});
    int Check(Rect box, std::string_view text, bool checked = false, Callback changed = {});
    int Button(Rect box, std::string_view text, Callback clicked);
    int PaintBox(Rect box, PaintProc paint, std::function<void(const InputEvent&)> mouse = {});

    std::string Text(int control) const;
    void SetText(int control, std::string_view text);
    int Selected(int control) const;                       // line of a list or choice, -1 for none
    void Select(int control, int line);
    void SetLines(int control, const std::vector<std::string>& lines);
    bool Checked(int control) const;
    void SetChecked(int control, bool checked);
    void Enable(int control, bool on);
    void Show(int control, bool on);
    void Move(int control, Rect box);
    void Focus(int control);
    void Repaint(int control);

    void OnKey(std::function<bool(const InputEvent&)> key);        // before the controls see it; true uses it up
    void OnResize(std::function<void(int width, int height)> resized);
    void Every(int milliseconds, Callback tick);                   // while the form runs
    void SetTitle(std::string_view title);

    int Run();                                             // until Close(); the window's own close button gives 0
    void Close(int result);

private:
    struct Inside;
    std::unique_ptr<Inside> inside;
};
