#include "platform/form.h"

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QImage>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMenuBar>
#include <QPageSetupDialog>
#include <QPainter>
#include <QPlainTextEdit>
#include <QPrintDialog>
#include <QPrinter>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QTextBlock>
#include <QTimer>

#include "platform/clipboard.h"
#include "platform/text.h"
#include "platform/window_inside.h"

namespace {

QStringList toQtLines(const std::vector<std::string>& lines)
{
    QStringList out;
    for (const std::string& line : lines) out += ToQt(line);
    return out;
}

class TPaintBox : public QWidget {
public:
    TPaintBox() { setMouseTracking(true); }
    TForm::PaintProc paint;
    TForm::MouseProc mouse;

protected:
    void paintEvent(QPaintEvent*) override
    {
        TCanvas canvas(width(), height());
        if (paint) paint(canvas);
        QPainter(this).drawImage(0, 0, ImageOver(canvas));
    }
    void tell(const InputEvent& event) { if (mouse) mouse(event); }
    void mousePressEvent(QMouseEvent* event) override { tell(EventOf(*event)); }
    void mouseReleaseEvent(QMouseEvent* event) override { tell(EventOf(*event)); }
    void mouseMoveEvent(QMouseEvent* event) override { tell(EventOf(*event)); }
    void leaveEvent(QEvent*) override { tell({.x = -1, .y = -1}); }
    void wheelEvent(QWheelEvent* event) override
    {
        const QPoint at = event->position().toPoint();
        tell({.kind = InputEvent::Kind::Wheel, .x = at.x(), .y = at.y(), .wheel = event->angleDelta().y()});
        event->ignore();                       // a scrolled box around it scrolls
    }
};

class TFormWindow : public QDialog {
public:
    using QDialog::QDialog;
    std::function<bool(const InputEvent&)> key;
    std::function<void(int, int)> resized;
    std::function<bool()> mayClose;
    QMenuBar* menus = nullptr;

    int menuHeight() const { return menus ? menus->height() : 0; }
    void done(int result) override
    {
        if (!mayClose || mayClose()) QDialog::done(result);
    }

protected:
    void resizeEvent(QResizeEvent*) override
    {
        if (menus) menus->setGeometry(0, 0, width(), menus->sizeHint().height());
        if (resized) resized(width(), height() - menuHeight());
    }
    bool eventFilter(QObject* object, QEvent* event) override
    {
        if (event->type() != QEvent::KeyPress || !key) return QDialog::eventFilter(object, event);
        return key(EventOf(*static_cast<QKeyEvent*>(event)));
    }
};

}  // namespace

struct TForm::Inside {
    TFormWindow window;
    std::vector<QWidget*> controls;
    std::vector<QMenu*> menus;
    std::vector<QTimer*> timers;
    bool placed = false;

    Inside() : window(TopForm()) {}

    int Add(QWidget* control, TRect box)
    {
        control->setParent(&window);
        control->installEventFilter(&window);
        controls.push_back(control);
        Place(control, box);
        return int(controls.size()) - 1;
    }
    void Place(QWidget* control, TRect box) { control->setGeometry(box.left, box.top + window.menuHeight(), box.Width(), box.Height()); }
    template <class T> T* As(int control) const
    {
        return control >= 0 && control < int(controls.size()) ? dynamic_cast<T*>(controls[control]) : nullptr;
    }
};

TForm::TForm(int width, int height, std::string_view title, bool sizable) : inside(std::make_unique<Inside>())
{
    inside->window.setWindowTitle(ToQt(title));
    inside->window.resize(width, height);
    if (!sizable) inside->window.setFixedSize(width, height);
    inside->window.installEventFilter(&inside->window);
}

TForm::~TForm() = default;

// --- controls ------------------------------------------------------------------------------------

int TForm::Label(TRect box, std::string_view text) { return inside->Add(new QLabel(ToQt(text)), box); }

int TForm::Edit(TRect box, std::string_view text, Callback changed)
{
    auto* edit = new QLineEdit(ToQt(text));
    if (changed) QObject::connect(edit, &QLineEdit::textEdited, edit, [changed] { changed(); });
    return inside->Add(edit, box);
}

int TForm::Memo(TRect box, std::string_view text, bool readOnly, Callback changed)
{
    auto* memo = new QPlainTextEdit(ToQt(text));
    QFont font(QStringList{"Liberation Mono", "DejaVu Sans Mono"});
    font.setPixelSize(13);
    memo->setFont(font);
    memo->setLineWrapMode(QPlainTextEdit::NoWrap);
    memo->setReadOnly(readOnly);
    if (changed) {
        QObject::connect(memo, &QPlainTextEdit::textChanged, memo, changed);
        QObject::connect(memo, &QPlainTextEdit::selectionChanged, memo, changed);
    }
    return inside->Add(memo, box);
}

int TForm::List(TRect box, const std::vector<std::string>& lines, Callback changed, Callback doubleClicked)
{
    auto* list = new QListWidget;
    list->addItems(toQtLines(lines));
    if (changed) QObject::connect(list, &QListWidget::itemSelectionChanged, list, [changed] { changed(); });
    if (doubleClicked) QObject::connect(list, &QListWidget::itemDoubleClicked, list, [doubleClicked] { doubleClicked(); });
    return inside->Add(list, box);
}

int TForm::Choice(TRect box, const std::vector<std::string>& lines, int selected, Callback changed)
{
    auto* choice = new QComboBox;
    choice->addItems(toQtLines(lines));
    choice->setCurrentIndex(selected);
    if (changed) QObject::connect(choice, &QComboBox::currentIndexChanged, choice, [changed] { changed(); });
    return inside->Add(choice, box);
}

int TForm::Check(TRect box, std::string_view text, bool checked, Callback changed)
{
    auto* check = new QCheckBox(ToQt(text));
    check->setChecked(checked);
    if (changed) QObject::connect(check, &QCheckBox::toggled, check, [changed] { changed(); });
    return inside->Add(check, box);
}

int TForm::Button(TRect box, std::string_view text, Callback clicked, bool isDefault)
{
    auto* button = new QPushButton(ToQt(text));
    button->setAutoDefault(false);
    button->setDefault(isDefault);
    if (clicked) QObject::connect(button, &QPushButton::clicked, button, [clicked] { clicked(); });
    return inside->Add(button, box);
}

int TForm::PaintBox(TRect box, PaintProc paint, MouseProc mouse)
{
    auto* widget = new TPaintBox;
    widget->paint = std::move(paint);
    widget->mouse = std::move(mouse);
    return inside->Add(widget, box);
}

int TForm::ScrolledPaintBox(TRect box, int height, PaintProc paint, MouseProc mouse)
{
    auto* area = new QScrollArea;
    auto* widget = new TPaintBox;
    widget->paint = std::move(paint);
    widget->mouse = std::move(mouse);
    widget->resize(box.Width() - (height > box.Height() ? area->verticalScrollBar()->sizeHint().width() : 0), height);
    area->setFrameShape(QFrame::NoFrame);
    area->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    area->setWidget(widget);
    return inside->Add(area, box);
}

// --- menus ---------------------------------------------------------------------------------------

int TForm::Menu(std::string_view text)
{
    TFormWindow& window = inside->window;
    if (!window.menus) {
        window.menus = new QMenuBar(&window);
        window.menus->addMenu("x");            // so that its height is known
        const int height = window.menus->sizeHint().height();
        window.menus->clear();
        const bool fixed = window.minimumHeight() == window.maximumHeight();
        if (fixed) window.setFixedSize(window.width(), window.height() + height);
        else window.resize(window.width(), window.height() + height);
        window.menus->setGeometry(0, 0, window.width(), height);
        for (QWidget* control : inside->controls) control->move(control->x(), control->y() + height);
    }
    inside->menus.push_back(window.menus->addMenu(ToQt(text)));
    return int(inside->menus.size()) - 1;
}

int TForm::MenuItem(int menu, std::string_view text, std::string_view shortcut, Callback chosen)
{
    QAction* action = inside->menus[menu]->addAction(ToQt(text));
    action->setShortcut(QKeySequence(ToQt(shortcut)));
    if (chosen) QObject::connect(action, &QAction::triggered, action, [chosen] { chosen(); });
    auto* proxy = new QWidget;                 // carries the item's number: enabling it enables the item
    proxy->addAction(action);
    const int number = inside->Add(proxy, {});
    proxy->hide();
    return number;
}

void TForm::MenuLine(int menu) { inside->menus[menu]->addSeparator(); }

// --- what they hold ------------------------------------------------------------------------------

std::string TForm::Text(int control) const
{
    if (auto* edit = inside->As<QLineEdit>(control)) return FromQt(edit->text());
    if (auto* memo = inside->As<QPlainTextEdit>(control)) return FromQt(memo->toPlainText());
    if (auto* label = inside->As<QLabel>(control)) return FromQt(label->text());
    if (auto* choice = inside->As<QComboBox>(control)) return FromQt(choice->currentText());
    if (auto* list = inside->As<QListWidget>(control)) return list->currentItem() ? FromQt(list->currentItem()->text()) : std::string();
    if (auto* button = inside->As<QAbstractButton>(control)) return FromQt(button->text());
    return {};
}

void TForm::SetText(int control, std::string_view text)
{
    if (auto* edit = inside->As<QLineEdit>(control)) edit->setText(ToQt(text));
    if (auto* memo = inside->As<QPlainTextEdit>(control)) memo->setPlainText(ToQt(text));
    if (auto* label = inside->As<QLabel>(control)) label->setText(ToQt(text));
    if (auto* button = inside->As<QAbstractButton>(control)) button->setText(ToQt(text));
}

int TForm::Selected(int control) const
{
    if (auto* list = inside->As<QListWidget>(control))        // the focus alone makes a line current, but doesn't select it
        return list->selectedItems().isEmpty() ? -1 : list->row(list->selectedItems().front());
    if (auto* choice = inside->As<QComboBox>(control)) return choice->currentIndex();
    return -1;
}

void TForm::Select(int control, int line)
{
    if (auto* list = inside->As<QListWidget>(control)) list->setCurrentRow(line);
    if (auto* choice = inside->As<QComboBox>(control)) choice->setCurrentIndex(line);
}

void TForm::SetLines(int control, const std::vector<std::string>& lines)
{
    if (auto* list = inside->As<QListWidget>(control)) {
        list->clear();
        list->addItems(toQtLines(lines));
        list->scrollToTop();
    }
    if (auto* choice = inside->As<QComboBox>(control)) {
        choice->clear();
        choice->addItems(toQtLines(lines));
    }
}

bool TForm::Checked(int control) const
{
    auto* check = inside->As<QCheckBox>(control);
    return check && check->isChecked();
}

void TForm::SetChecked(int control, bool checked)
{
    if (auto* check = inside->As<QCheckBox>(control)) check->setChecked(checked);
    else if (auto* item = inside->As<QWidget>(control))
        for (QAction* action : item->actions()) {
            action->setCheckable(true);
            action->setChecked(checked);
        }
}

void TForm::Enable(int control, bool on)
{
    auto* widget = inside->As<QWidget>(control);
    if (!widget) return;
    widget->setEnabled(on);
    for (QAction* action : widget->actions()) action->setEnabled(on);
}

void TForm::Show(int control, bool on) { if (auto* widget = inside->As<QWidget>(control)) widget->setVisible(on); }
void TForm::Move(int control, TRect box) { if (auto* widget = inside->As<QWidget>(control)) inside->Place(widget, box); }
void TForm::Focus(int control) { if (auto* widget = inside->As<QWidget>(control)) widget->setFocus(); }

void TForm::Repaint(int control)
{
    if (auto* area = inside->As<QScrollArea>(control)) area->widget()->update();
    else if (auto* widget = inside->As<QWidget>(control)) widget->update();
}

void TForm::SetTextColor(int control, uint32_t color)
{
    auto* widget = inside->As<QWidget>(control);
    if (!widget) return;
    QPalette palette = widget->palette();
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) palette.setColor(role, QColor(QRgb(color)));
    widget->setPalette(palette);
}

// --- edits and memos -----------------------------------------------------------------------------

bool TForm::Modified(int control) const
{
    if (auto* memo = inside->As<QPlainTextEdit>(control)) return memo->document()->isModified();
    auto* edit = inside->As<QLineEdit>(control);
    return edit && edit->isModified();
}

void TForm::SetModified(int control, bool modified)
{
    if (auto* memo = inside->As<QPlainTextEdit>(control)) memo->document()->setModified(modified);
    if (auto* edit = inside->As<QLineEdit>(control)) edit->setModified(modified);
}

TTextSelection TForm::Selection(int control) const
{
    if (auto* memo = inside->As<QPlainTextEdit>(control)) {
        const QTextCursor cursor = memo->textCursor();
        return {cursor.selectionStart(), cursor.selectionEnd() - cursor.selectionStart()};
    }
    auto* edit = inside->As<QLineEdit>(control);
    if (!edit) return {};
    return edit->hasSelectedText() ? TTextSelection{edit->selectionStart(), edit->selectionLength()} : TTextSelection{edit->cursorPosition(), 0};
}

void TForm::SelectText(int control, TTextSelection selection)
{
    if (auto* memo = inside->As<QPlainTextEdit>(control)) {
        QTextCursor cursor = memo->textCursor();
        const int end = memo->document()->characterCount() - 1;
        cursor.setPosition(std::clamp(selection.start, 0, end));
        cursor.setPosition(std::clamp(selection.start + selection.length, 0, end), QTextCursor::KeepAnchor);
        memo->setTextCursor(cursor);
        memo->ensureCursorVisible();
    }
    if (auto* edit = inside->As<QLineEdit>(control)) edit->setSelection(selection.start, selection.length);
}

void TForm::ReplaceSelection(int control, std::string_view text)
{
    if (auto* memo = inside->As<QPlainTextEdit>(control)) memo->insertPlainText(ToQt(text));
    if (auto* edit = inside->As<QLineEdit>(control)) edit->insert(ToQt(text));
}

void TForm::Do(int control, TEditCommand command)
{
    const auto run = [&](auto* edit) {
        if (!edit) return;
        switch (command) {
        case TEditCommand::Undo: return edit->undo();
        case TEditCommand::Cut: return edit->cut();
        case TEditCommand::Copy: return edit->copy();
        case TEditCommand::Paste: return edit->paste();
        case TEditCommand::Delete: return ReplaceSelection(control, {});
        case TEditCommand::SelectAll: return edit->selectAll();
        }
    };
    run(inside->As<QPlainTextEdit>(control));
    run(inside->As<QLineEdit>(control));
}

bool TForm::CanDo(int control, TEditCommand command) const
{
    auto* memo = inside->As<QPlainTextEdit>(control);
    auto* edit = inside->As<QLineEdit>(control);
    switch (command) {
    case TEditCommand::Undo: return memo ? memo->document()->isUndoAvailable() : edit && edit->isUndoAvailable();
    case TEditCommand::Paste: return !ClipboardText().empty();
    case TEditCommand::SelectAll: return !Text(control).empty();
    default: return Selection(control).length > 0;
    }
}

std::string TForm::FileText(int control) const
{
    auto* memo = inside->As<QPlainTextEdit>(control);
    if (!memo) return {};
    QString text = memo->document()->toRawText();          // the plain text has blanks for no-break spaces
    return text.replace(QChar::ParagraphSeparator, "\r\n").replace(QChar::LineSeparator, "\r\n").toStdString();
}

void TForm::SetFileText(int control, std::string_view text)
{
    if (auto* memo = inside->As<QPlainTextEdit>(control)) memo->setPlainText(QString::fromStdString(std::string(text)).replace("\r\n", "\n"));
}

// --- the form itself -----------------------------------------------------------------------------

void TForm::OnKey(std::function<bool(const InputEvent&)> key) { inside->window.key = std::move(key); }
void TForm::OnResize(std::function<void(int, int)> resized) { inside->window.resized = std::move(resized); }
void TForm::OnClose(std::function<bool()> mayClose) { inside->window.mayClose = std::move(mayClose); }
void TForm::SetTitle(std::string_view title) { inside->window.setWindowTitle(ToQt(title)); }

void TForm::Every(int milliseconds, Callback tick)
{
    auto* timer = new QTimer(&inside->window);
    timer->setInterval(milliseconds);
    QObject::connect(timer, &QTimer::timeout, timer, tick);
    inside->timers.push_back(timer);
}

void TForm::SetUpPrinter() { QPageSetupDialog(&KeptPrinter(), &inside->window).exec(); }

void TForm::Print(int control, std::string_view title)
{
    auto* memo = inside->As<QPlainTextEdit>(control);
    if (!memo || QPrintDialog(&KeptPrinter(), &inside->window).exec() != QDialog::Accepted) return;
    KeptPrinter().setDocName(ToQt(title));
    memo->print(&KeptPrinter());
}

TRect TForm::Place() const
{
    const QRect place = inside->window.geometry();
    return {place.x(), place.y(), place.x() + place.width(), place.y() + place.height()};
}

void TForm::SetPlace(TRect place)
{
    const QPoint corner(place.left, place.top);            // in the program's window
    inside->window.setGeometry({MainWidget() ? MainWidget()->mapToGlobal(corner) : corner, QSize(place.Width(), place.Height())});
    inside->placed = true;
}

int TForm::Run()
{
    TFormWindow& window = inside->window;
    if (const QWidget* owner = MainWidget(); owner && !inside->placed)
        window.move(owner->pos() + QPoint((owner->width() - window.width()) / 2, (owner->height() - window.height()) / 2));
    for (QTimer* timer : inside->timers) timer->start();
    QWidget* const before = QApplication::activeWindow();
    const int result = window.exec();
    if (before) before->activateWindow();      // after a question on the way out some window managers leave none active
    for (QTimer* timer : inside->timers) timer->stop();
    return result;
}

void TForm::Close(int result) { inside->window.done(result); }
