#include "platform/script.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <string>

#include <QAbstractButton>
#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QDir>
#include <QFileDialog>
#include <QMessageBox>
#include <QPainter>
#include <QTimer>
#include <QWindow>

#include "platform/clock.h"
#include "platform/files.h"
#include "platform/window_inside.h"

// The two ways by which the toolkit's own tests put events in; events sent past them move no focus.
Q_GUI_EXPORT void qt_handleKeyEvent(QWindow*, QEvent::Type, int key, Qt::KeyboardModifiers, const QString& text, bool repeated, ushort count);
Q_GUI_EXPORT void qt_handleMouseEvent(QWindow*, const QPointF& local, const QPointF& global, Qt::MouseButtons, Qt::MouseButton,
                                      QEvent::Type, Qt::KeyboardModifiers, int time);

namespace Script {

namespace {

using Clock = std::chrono::steady_clock;
constexpr auto Patience = std::chrono::seconds(5);     // the machine may be busy
constexpr int TurnsOfPatience = 250;                   // and the program may have worked most of that time

struct TStep {
    std::function<void()> run;
    bool inBox = false;                                // waits until there is a form or box
};
std::deque<TStep> Steps;
Clock::time_point LastStep;
bool StepPosted = false;
std::vector<std::string>* UnplannedBoxes = nullptr;
std::string FileToName;                                // empty: boxes are left, not accepted
int TurnsWithoutStep = 0, TurnsWaited = 0;

QMessageBox* TopBox();
QFileDialog* TopFileDialog();
void LeaveBox();
void AcceptBox();

bool RunStep()
{
    if (UnplannedBoxes && (TopBox() || (!FileToName.empty() && TopFileDialog()))) Steps.push_front({FileToName.empty() ? LeaveBox : AcceptBox});
    if (UnplannedBoxes && Steps.empty() && ++TurnsWithoutStep > 50) {
        UnplannedBoxes->push_back("Esc");
        PressKeys("\x1B");
    }
    if (Steps.empty() || (Steps.front().inBox && !QApplication::activeModalWidget())) {
        Sleep(10);                                     // lets a stopped clock run on
        if (++TurnsWaited < TurnsOfPatience || Clock::now() - LastStep < Patience) return false;
        std::fputs(Steps.empty() ? "The script is over, but the program still waits for the user.\n" : "No box came to press a button in.\n", stderr);
        std::abort();
    }
    const auto step = std::move(Steps.front().run);
    Steps.pop_front();
    step();
    TurnsWithoutStep = TurnsWaited = 0;
    LastStep = Clock::now();
    return true;
}

// Forms and boxes wait inside the toolkit: the next step comes when it has nothing else to do.
void StepWhenIdle()
{
    if (StepPosted || !QApplication::activeModalWidget()) return;
    StepPosted = true;
    QTimer::singleShot(Steps.empty() ? 10 : 0, [] {
        StepPosted = false;
        QWidget* const top = QApplication::activeModalWidget();
        if (!top) return;
        if (top->isActiveWindow() || QApplication::activePopupWidget()) RunStep();
        else top->activateWindow();            // a window that has just opened has no focus yet
    });
}

QWidget* TopWidget() { return QApplication::activePopupWidget() ? QApplication::activePopupWidget() : TopForm(); }

void SendKey(int key, Qt::KeyboardModifiers modifiers, const QString& text)
{
    QWindow* const window = TopWidget()->windowHandle();
    qt_handleKeyEvent(window, QEvent::KeyPress, key, modifiers, text, false, 1);
    qt_handleKeyEvent(window, QEvent::KeyRelease, key, modifiers, text, false, 1);
}

void SendMouse(QWidget* widget, QPoint at, Qt::MouseButtons held, Qt::MouseButton button, QEvent::Type type)
{
    static int time = 0;                               // far enough apart not to make a double click
    qt_handleMouseEvent(widget->windowHandle(), at, widget->mapToGlobal(at), held, button, type, Qt::NoModifier, time += 1000);
}

Qt::MouseButton ButtonOf(MouseButton button)
{
    return button == MouseButton::Right ? Qt::RightButton : button == MouseButton::Middle ? Qt::MiddleButton : Qt::LeftButton;
}

void SendClick(QWidget* widget, QPoint at, Qt::MouseButton button)
{
    SendMouse(widget, at, Qt::NoButton, Qt::NoButton, QEvent::MouseMove);
    SendMouse(widget, at, button, button, QEvent::MouseButtonPress);
    SendMouse(widget, at, Qt::NoButton, button, QEvent::MouseButtonRelease);
}

void PressNow(const std::string& caption)
{
    std::string there;
    for (QAbstractButton* button : TopWidget()->findChildren<QAbstractButton*>()) {
        const std::string text = FromQt(button->text().remove('&'));
        if (text == caption && button->isVisible() && button->isEnabled())
            return SendClick(button->window(), button->mapTo(button->window(), button->rect().center()), Qt::LeftButton);
        if (button->isVisible() && !text.empty()) there += " \"" + text + '"';
    }
    std::fprintf(stderr, "No button \"%s\" to press. There are:%s\n", caption.c_str(), there.c_str());
    std::abort();
}

QMessageBox* TopBox() { return qobject_cast<QMessageBox*>(QApplication::activeModalWidget()); }

void LeaveBox()
{
    UnplannedBoxes->push_back(FromQt(TopBox()->text()));
    const auto* no = TopBox()->button(QMessageBox::No);
    PressNow(no ? FromQt(no->text().remove('&')) : "OK");
}

QFileDialog* TopFileDialog() { return qobject_cast<QFileDialog*>(QApplication::activeModalWidget()); }

QString NameOfFile()                                   // that is there, with its extension, when one is opened
{
    const auto name = QString::fromStdString(FileToName);
    const auto there = TopFileDialog()->directory().entryList({name + ".*"});
    return TopFileDialog()->acceptMode() == QFileDialog::AcceptOpen && !there.empty() ? there.front() : name;
}

void AcceptBox()
{
    if (TopBox()) UnplannedBoxes->push_back(FromQt(TopBox()->text()));
    else
        for (const QChar letter : NameOfFile()) SendKey(letter.unicode(), Qt::NoModifier, letter);
    SendKey(Qt::Key_Return, Qt::NoModifier, "\r");
}

void PrintWarning(QtMsgType, const QMessageLogContext&, const QString& text)
{
    for (const char* usual : {"This plugin does not support", "XDG_RUNTIME_DIR"})      // without a display
        if (text.contains(usual)) return;
    std::fprintf(stderr, "%s\n", qPrintable(text));
}

void SaveScreen(const std::string& file)
{
    QImage picture(MainWidget()->size(), QImage::Format_RGB32);
    MainWidget()->render(&picture);
    QPainter painter(&picture);
    for (QWidget* widget : QApplication::topLevelWidgets())
        if (widget != MainWidget() && widget->isVisible()) painter.drawPixmap(widget->pos() - MainWidget()->pos(), widget->grab());
    painter.end();
    picture.save(QString::fromStdString(SystemPath(file)), "PNG");
}

}  // namespace

void Start(int width, int height)
{
    static char name[] = "voxa", *arguments[] = {name, nullptr};
    static int count = 1;
    static bool first = true;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qInstallMessageHandler(PrintWarning);
    StartWindow(count, arguments, "Voxa");
    if (std::exchange(first, false)) QObject::connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, StepWhenIdle);
    MainWidget()->resize(width, height);
    QCoreApplication::processEvents();
    DropInput();
    Steps.clear();
    UnplannedBoxes = nullptr;
    FileToName.clear();
    ScriptStep = RunStep;
    LastStep = Clock::now();
    TurnsWaited = 0;
}

void Call(std::function<void()> step) { Steps.push_back({std::move(step)}); }
bool Done() { return Steps.empty(); }

void PressKeys(std::string_view characters)
{
    for (const char character : characters)
        Call([character] {
            const QString text = ToQt({&character, 1});
            const int key = character == '\r' ? int(Qt::Key_Return) : character == '\x1B' ? int(Qt::Key_Escape)
                : character == '\t' ? int(Qt::Key_Tab)
                : character == '\b' ? int(Qt::Key_Backspace) : text[0].toUpper().unicode();
            const bool capital = text[0].isUpper();
            SendKey(key, capital ? Qt::ShiftModifier : Qt::NoModifier, text);
        });
}

void PressKey(Key key, bool control, bool shift, bool alt)
{
    static constexpr int codes[] = {
        0, 0, Qt::Key_Control, Qt::Key_Shift, Qt::Key_Home, Qt::Key_Up, Qt::Key_PageUp, Qt::Key_Left, Qt::Key_Right, Qt::Key_End, Qt::Key_Down,
        Qt::Key_PageDown, Qt::Key_Delete, Qt::Key_Insert,
    };
    const int code = key >= Key::F1 ? Qt::Key_F1 + int(key) - int(Key::F1) : codes[int(key)];
    Qt::KeyboardModifiers modifiers;
    modifiers.setFlag(Qt::ControlModifier, control).setFlag(Qt::ShiftModifier, shift).setFlag(Qt::AltModifier, alt);
    Call([code, modifiers] { SendKey(code, modifiers, {}); });
}

void MoveMouse(int x, int y)
{
    Call([=] { SendMouse(TopWidget(), {x, y}, Qt::NoButton, Qt::NoButton, QEvent::MouseMove); });
}

void Click(int x, int y, MouseButton button)
{
    Call([=] { SendClick(TopWidget(), {x, y}, ButtonOf(button)); });
}

void Drag(int x1, int y1, int x2, int y2)
{
    Call([=] {
        SendMouse(TopWidget(), {x1, y1}, Qt::NoButton, Qt::NoButton, QEvent::MouseMove);
        SendMouse(TopWidget(), {x1, y1}, Qt::LeftButton, Qt::LeftButton, QEvent::MouseButtonPress);
    });
    Call([=] { SendMouse(TopWidget(), {x2, y2}, Qt::LeftButton, Qt::NoButton, QEvent::MouseMove); });
    Call([=] { SendMouse(TopWidget(), {x2, y2}, Qt::NoButton, Qt::LeftButton, QEvent::MouseButtonRelease); });
}

void TurnWheel(int delta)
{
    Call([=] { SendInput({.kind = InputEvent::Kind::Wheel, .wheel = delta}); });
}

void LeaveAllBoxes(std::vector<std::string>& texts) { UnplannedBoxes = &texts; }
void AcceptAllBoxes(std::vector<std::string>& texts, std::string_view file) { UnplannedBoxes = &texts, FileToName = file; }

void PressButton(std::string_view caption)
{
    Steps.push_back({[text = std::string(caption)] { PressNow(text); }, true});
}

void TakePicture(std::string_view file)
{
    Call([name = std::string(file)] { SaveScreen(name); });
}

}  // namespace Script
