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

    int label(Rect box, std::string_view text);
    int edit(Rect box, std::string_view text = {});
    int memo(Rect box, std::string_view text = {}, bool readOnly = false);
    int list(Rect box, const std::vector<std::string>& lines = {}, Callback changed = {});
    int choice(Rect box, const std::vector<std::string>& lines, int selected = 0, Callback changed = {});
    int check(Rect box, std::string_view text, bool checked = false, Callback changed = {});
    int button(Rect box, std::string_view text, Callback clicked);
    int paintBox(Rect box, PaintProc paint, std::function<void(const InputEvent&)> mouse = {});

    std::string text(int control) const;
    void setText(int control, std::string_view text);
    int selected(int control) const;                       // line of a list or choice, -1 for none
    void select(int control, int line);
    void setLines(int control, const std::vector<std::string>& lines);
    bool checked(int control) const;
    void setChecked(int control, bool checked);
    void enable(int control, bool on);
    void show(int control, bool on);
    void move(int control, Rect box);
    void focus(int control);
    void repaint(int control);

    void onKey(std::function<bool(const InputEvent&)> key);        // before the controls see it; true uses it up
    void onResize(std::function<void(int width, int height)> resized);
    void every(int milliseconds, Callback tick);                   // while the form runs
    void setTitle(std::string_view title);

    int run();                                             // until close(); the window's own close button gives 0
    void close(int result);

private:
    struct Inside;
    std::unique_ptr<Inside> inside;
};
