// What forms, dialogs and the test driver need of the window. Only for this folder's own sources.
#pragma once
#include <QString>
#include <string>
#include <string_view>

#include "platform/window.h"

class QImage;
class QPrinter;
class QWidget;
class QKeyEvent;
class QMouseEvent;

QWidget* MainWidget();                     // null before StartWindow
QWidget* TopForm();                        // where a box belongs: the form or dialog on top, else the main window
QPrinter& KeptPrinter();                   // as the user set it up last
QImage ImageOver(const TCanvas& canvas);    // the same pixels, no copy
QString ToQt(std::string_view text);
std::string FromQt(const QString& text);
InputEvent EventOf(const QKeyEvent& event);
InputEvent EventOf(const QMouseEvent& event);

// The test driver's: runs one step, false when none is left. Unset outside tests.
extern bool (*ScriptStep)();
