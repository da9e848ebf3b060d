#include "platform/window.h"

#include <clocale>
#include <csignal>
#include <cstdlib>
#include <deque>
#include <sys/eventfd.h>
#include <unistd.h>

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QBasicTimer>
#include <QBitmap>
#include <QDeadlineTimer>
#include <QDialog>
#include <QElapsedTimer>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QLibraryInfo>
#include <QMouseEvent>
#include <QPainter>
#include <QProxyStyle>
#include <QScreen>
#include <QSocketNotifier>
#include <QTimer>
#include <QTranslator>
#include <QWidget>

#include "platform/character_set.h"
#include "platform/font.h"
#include "platform/signs.h"
#include "platform/text.h"
#include "platform/window_inside.h"

void (*InputDroppedProc)() = nullptr;
bool (*ScriptStep)() = nullptr;

namespace {

constexpr int FrameTime = 16;                  // milliseconds between two pictures
constexpr int WheelNotch = 120;

TCanvas Screen;
std::string TypedText(const QString& text) { return FitsCharacterSet(text.toStdString()) ? FromQt(text) : std::string(1, ForeignKey); }

std::deque<InputEvent> Events;
std::function<void()> CloseRequested, Resized;
bool SizeChanged = false;
volatile std::sig_atomic_t CloseAsked = false;
int WheelRest = 0;                             // touch pads turn by less than a notch

QElapsedTimer SinceShown;

class TScreenWidget : public QWidget {
public:
    TScreenWidget()
    {
        setAttribute(Qt::WA_OpaquePaintEvent);
        setAttribute(Qt::WA_InputMethodEnabled);       // accents typed as two keys
        setMouseTracking(true);
        setFocusPolicy(Qt::StrongFocus);
        setMinimumSize(640, 480);
    }

    // Nothing tells where the pointer went while the window wasn't there, or lay behind a form.
    void FindPointer()
    {
        if (QGuiApplication::platformName() == "offscreen") return;
        const QPoint found = mapFromGlobal(QCursor::pos()), at = rect().contains(found) ? found : rect().center();
        Events.push_back({.kind = InputEvent::Kind::MouseMove, .buttons = pressed.buttons, .x = at.x(), .y = at.y()});
    }

protected:
    void paintEvent(QPaintEvent* event) override
    {
        const QImage image = ImageOver(Screen);
        QPainter painter(this);
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        for (const QRect& part : event->region()) painter.drawImage(part, image, part);
    }

    void resizeEvent(QResizeEvent*) override
    {
        if (width() == Screen.Width() && height() == Screen.Height()) return;
        Screen.Resize(width(), height());
        SizeChanged = true;
    }

    void closeEvent(QCloseEvent* event) override
    {
        event->ignore();
        CloseAsked = true;
    }

    // A button that went down here may have come up in a form that opened meanwhile: it isn't held for ever.
    bool event(QEvent* event) override
    {
        if (event->type() == QEvent::WindowUnblocked && pressed.buttons != 0 && QGuiApplication::mouseButtons() == Qt::NoButton) {
            pressed.kind = InputEvent::Kind::MouseUp;
            pressed.buttons = 0;
            Events.push_back(pressed);
        }
        if (event->type() == QEvent::WindowUnblocked) FindPointer();
        return QWidget::event(event);
    }

    bool focusNextPrevChild(bool) override { return false; }       // Tab is a key like any other
    void keyPressEvent(QKeyEvent* event) override { Events.push_back(EventOf(*event)); }
    void keyReleaseEvent(QKeyEvent* event) override { Events.push_back(EventOf(*event)); }
    void mousePressEvent(QMouseEvent* event) override { Events.push_back(pressed = EventOf(*event)); }
    void mouseReleaseEvent(QMouseEvent* event) override { Events.push_back(pressed = EventOf(*event)); }
    void mouseDoubleClickEvent(QMouseEvent* event) override { Events.push_back(pressed = EventOf(*event)); }

    void mouseMoveEvent(QMouseEvent* event) override
    {
        const InputEvent moved = EventOf(*event);
        if (!Events.empty() && Events.back().kind == InputEvent::Kind::MouseMove) Events.back() = moved;
        else Events.push_back(moved);
    }

    void wheelEvent(QWheelEvent* event) override
    {
        WheelRest += event->angleDelta().y();
        for (; std::abs(WheelRest) >= WheelNotch; WheelRest -= WheelRest > 0 ? WheelNotch : -WheelNotch) {
            Events.push_back({.kind = InputEvent::Kind::Wheel, .shift = event->modifiers().testFlag(Qt::ShiftModifier),
                              .control = event->modifiers().testFlag(Qt::ControlModifier), .wheel = WheelRest > 0 ? WheelNotch : -WheelNotch});
        }
        event->accept();
    }

    void inputMethodEvent(QInputMethodEvent* event) override
    {
        for (const char character : TypedText(event->commitString()))
            Events.push_back({.kind = InputEvent::Kind::KeyDown, .key = Key::Character, .character = character});
        event->accept();
    }

private:
    InputEvent pressed;                       // the last button that went down or came up
};

TScreenWidget* Widget = nullptr;

// The toolkit's own look, with flat signs and the program's blue.
class TLook : public QProxyStyle {
public:
    TLook() : QProxyStyle("Fusion") {}

    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget, QStyleHintReturn* data) const override
    {
        return hint == SH_DialogButtonBox_ButtonsHaveIcons ? 0 : QProxyStyle::styleHint(hint, option, widget, data);
    }

    QIcon standardIcon(StandardPixmap sign, const QStyleOption* option, const QWidget* widget) const override
    {
        switch (sign) {
        case SP_MessageBoxInformation: return Sign(Accent, "i");
        case SP_MessageBoxQuestion: return Sign(Accent, "?");
        case SP_MessageBoxWarning: return Sign(QColor(0xE0, 0x8A, 0x00), "!");
        case SP_MessageBoxCritical: return Sign(QColor(0xC4, 0x2B, 0x1C), "!");
        default: break;
        }
        const QIcon own = SignOf(sign);
        return own.isNull() ? QProxyStyle::standardIcon(sign, option, widget) : own;
    }

    static constexpr QColor Accent = QColor(0x00, 0x5F, 0xB8);

private:
    static QIcon Sign(QColor color, const char* letter)
    {
        constexpr int size = 40;
        QPixmap picture(size, size);
        picture.fill(Qt::transparent);
        QPainter painter(&picture);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(Qt::NoPen);
        painter.setBrush(color);
        painter.drawEllipse(2, 2, size - 4, size - 4);
        QFont font = QApplication::font();
        font.setPixelSize(24);
        font.setBold(true);
        painter.setFont(font);
        painter.setPen(Qt::white);
        painter.drawText(picture.rect(), Qt::AlignCenter, letter);
        return picture;
    }
};

void LoadLook()
{
    QApplication::setStyle(new TLook);
    QPalette palette = QApplication::palette();
    palette.setColor(QPalette::Highlight, TLook::Accent);
    palette.setColor(QPalette::Window, QColor(0xF3, 0xF3, 0xF3));
    palette.setColor(QPalette::Button, QColor(0xFB, 0xFB, 0xFB));
    QApplication::setPalette(palette);
    QFont font("DejaVu Sans");
    font.setPixelSize(12);
    font.setStretch(QFont::SemiCondensed);     // as wide as the program's own texts
    font.setHintingPreference(QFont::PreferFullHinting);   // else the dots of capital umlauts fade away
    QApplication::setFont(font);
    SetSystemWords("de");
}

// The size that it has before is the one it comes back to. Without a window manager nobody maximises it.
void ShowMaximised()
{
    const QRect screen = QGuiApplication::primaryScreen()->availableGeometry();
    Widget->setGeometry(screen.marginsRemoved({screen.width() / 10, screen.height() / 10, screen.width() / 10, screen.height() / 10}));
    const QSize normal = Widget->size();
    Widget->showMaximized();
    for (const QDeadlineTimer patience(1000); Widget->size() == normal && !patience.hasExpired(); ::usleep(2000)) QCoreApplication::processEvents();
    if (Widget->size() == normal) Widget->setGeometry(screen);
}

// --- the end, asked for from outside -------------------------------------------------------------

int EndAsked = -1;                             // readable from then on

void CancelDialogs()                           // the one on top, again and again: another may follow
{
    if (auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget())) dialog->reject();
}

// The system goes down, the terminal closes, Ctrl+C: as if the user cancelled what is open and closed the window.
void ListenForEnd()
{
    EndAsked = ::eventfd(0, EFD_CLOEXEC);
    for (const int signal : {SIGTERM, SIGINT, SIGHUP})
        std::signal(signal, [](int received) {
            CloseAsked = true;
            (void)!::eventfd_write(EndAsked, 1);
            std::signal(received, received == SIGHUP ? SIG_IGN : SIG_DFL);     // who asks twice doesn't wait; terminals always do
        });
    auto* const notifier = new QSocketNotifier(EndAsked, QSocketNotifier::Read, qApp);
    QObject::connect(notifier, &QSocketNotifier::activated, [notifier] {
        notifier->setEnabled(false);
        auto* const repeated = new QTimer(qApp);
        QObject::connect(repeated, &QTimer::timeout, CancelDialogs);
        repeated->start(100);
    });
}

}  // namespace

QWidget* MainWidget() { return Widget; }
QWidget* TopForm() { return QApplication::activeModalWidget() ? QApplication::activeModalWidget() : Widget; }
QString ToQt(std::string_view text) { return QString::fromStdString(TextToUtf8(text)); }
std::string FromQt(const QString& text) { return TextFromUtf8(text.toStdString()); }

QImage ImageOver(const TCanvas& canvas)
{
    return {reinterpret_cast<const uchar*>(canvas.Row(0)), canvas.Width(), canvas.Height(), canvas.Width() * 4, QImage::Format_RGB32};
}

InputEvent EventOf(const QKeyEvent& event)
{
    static constexpr struct { int code; Key key; } named[] = {
        {Qt::Key_Control, Key::Control}, {Qt::Key_Shift, Key::Shift}, {Qt::Key_Home, Key::Home}, {Qt::Key_End, Key::End},
        {Qt::Key_Up, Key::Up}, {Qt::Key_Down, Key::Down}, {Qt::Key_Left, Key::Left}, {Qt::Key_Right, Key::Right},
        {Qt::Key_PageUp, Key::PageUp}, {Qt::Key_PageDown, Key::PageDown}, {Qt::Key_Delete, Key::Delete}, {Qt::Key_Insert, Key::Insert},
    };
    InputEvent out{.kind = event.type() == QEvent::KeyRelease ? InputEvent::Kind::KeyUp : InputEvent::Kind::KeyDown, .repeated = event.isAutoRepeat()};
    out.shift = event.modifiers().testFlag(Qt::ShiftModifier);
    out.control = event.modifiers().testFlag(Qt::ControlModifier);
    out.alt = event.modifiers().testFlag(Qt::AltModifier);
    for (const auto& known : named)
        if (event.key() == known.code) out.key = known.key;
    if (event.key() >= Qt::Key_F1 && event.key() <= Qt::Key_F12) out.key = Key(int(Key::F1) + event.key() - Qt::Key_F1);
    if (out.key != Key::None) return out;
    const std::string text = event.key() == Qt::Key_Backtab ? "\t" : TypedText(event.text());
    if (text.empty()) return out;
    out.key = Key::Character;
    out.character = text[0];
    return out;
}

InputEvent EventOf(const QMouseEvent& event)
{
    static constexpr struct { Qt::MouseButton button; MouseButton ours; } known[] = {
        {Qt::LeftButton, MouseButton::Left}, {Qt::RightButton, MouseButton::Right}, {Qt::MiddleButton, MouseButton::Middle},
    };
    using Kind = InputEvent::Kind;
    InputEvent out{.kind = event.type() == QEvent::MouseMove ? Kind::MouseMove
        : event.type() == QEvent::MouseButtonRelease ? Kind::MouseUp : Kind::MouseDown};
    out.shift = event.modifiers().testFlag(Qt::ShiftModifier);
    out.control = event.modifiers().testFlag(Qt::ControlModifier);
    out.alt = event.modifiers().testFlag(Qt::AltModifier);
    for (const auto& button : known) {
        if (event.button() == button.button) out.button = button.ours;
        if (event.buttons().testFlag(button.button)) out.buttons |= uint8_t(button.ours);
    }
    out.x = event.position().toPoint().x();
    out.y = event.position().toPoint().y();
    return out;
}

// --- the window ----------------------------------------------------------------------------------

void StartWindow(int& argc, char** argv, std::string_view title)
{
    if (Widget) return;
    qputenv("QT_ENABLE_HIGHDPI_SCALING", "0");         // a pixel is a pixel
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM") && !qEnvironmentVariableIsEmpty("DISPLAY"))
        qputenv("QT_QPA_PLATFORM", "xcb");             // only there may a program move the pointer
    new QApplication(argc, argv);                      // lives as long as the process
    std::setlocale(LC_NUMERIC, "C");                   // it took the user's, in which 1.5 reads as 1
    ListenForEnd();
    LoadLook();
    Widget = new TScreenWidget;
    Widget->setWindowTitle(ToQt(title));
    SinceShown.start();
    if (QGuiApplication::platformName() == "offscreen") {
        Widget->resize(1280, 1024);
        Widget->show();
    } else {
        ShowMaximised();
    }
    QCoreApplication::processEvents();
    Widget->FindPointer();
    SizeChanged = false;
}

void EndWindow()
{
    delete Widget;
    Widget = nullptr;
    Events.clear();
}

TCanvas& ScreenCanvas() { return Screen; }

void Present()
{
    if (!Widget || !Screen.Changed()) return;
    QRegion region;
    for (const TRect& part : Screen.TakeChanges()) region += QRect(part.left, part.top, part.Width(), part.Height());
    Widget->repaint(region);
    SinceShown.start();
}

bool DrivenByScript() { return ScriptStep != nullptr; }
void SetCaption(std::string_view text) { if (Widget) Widget->setWindowTitle(ToQt(text)); }

void SetWindowIcon(const TCanvas& icon)
{
    if (Widget) QApplication::setWindowIcon(QIcon(QPixmap::fromImage(ImageOver(icon).copy())));      // else it keeps the caller's pixels
}

void SetSystemWords(std::string_view language)
{
    static QTranslator words;
    QCoreApplication::removeTranslator(&words);            // without a file for the language it is English
    if (words.load("qtbase_" + ToQt(language), QLibraryInfo::path(QLibraryInfo::TranslationsPath))) QCoreApplication::installTranslator(&words);
}

void OnClose(std::function<void()> close) { CloseRequested = std::move(close); }
void OnResize(std::function<void()> resized) { Resized = std::move(resized); }
void Beep() { if (Widget) QApplication::beep(); }

void MovePointer(int x, int y)
{
    if (!Widget) return;
    QCoreApplication::processEvents();                 // what happened at the old place comes in before the jump
    QCursor::setPos(Widget->mapToGlobal(QPoint(x, y)));
}

void SetPointer(TPointer pointer)
{
    static constexpr Qt::CursorShape shapes[] = {Qt::ArrowCursor, Qt::BlankCursor, Qt::WaitCursor, Qt::CrossCursor,
                                                 Qt::PointingHandCursor, Qt::WhatsThisCursor};
    if (Widget && Widget->cursor().shape() != shapes[int(pointer)]) Widget->setCursor(shapes[int(pointer)]);
}

// --- events --------------------------------------------------------------------------------------

namespace {

// What the user's window manager asked for is done here, between two steps of the program, never within one.
void AnswerWindow()
{
    if (std::exchange(SizeChanged, false) && Resized) Resized();
    if (!CloseAsked) return;
    CloseAsked = false;
    if (CloseRequested) CloseRequested();
}

}  // namespace

void PumpWindow()
{
    if (!Widget) return;
    static QElapsedTimer sincePumped;
    if (sincePumped.isValid() && sincePumped.nsecsElapsed() < 500'000) return;     // loops ask far more often than anything happens
    QCoreApplication::processEvents();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    if (SinceShown.elapsed() >= FrameTime || ScriptStep) Present();        // a script waits for the picture, too
    AnswerWindow();
    sincePumped.start();
}

std::optional<InputEvent> NextInput()
{
    if (Events.empty()) return std::nullopt;
    const InputEvent event = Events.front();
    Events.pop_front();
    return event;
}

void SendInput(const InputEvent& event) { Events.push_back(event); }

void DropInput()
{
    Events.clear();
    if (InputDroppedProc) InputDroppedProc();
}

bool WaitInput(int milliseconds)
{
    if (!Events.empty()) return true;
    if (!Widget) return false;
    Present();
    if (ScriptStep) {
        ScriptStep();
        QCoreApplication::processEvents();
    } else {
        static QObject* const owner = new QObject;         // a timer that nobody listens to still ends the wait
        const int timer = owner->startTimer(milliseconds, Qt::PreciseTimer);
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        owner->killTimer(timer);
    }
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    AnswerWindow();
    return !Events.empty();
}
