#include "platform/dialogs.h"

#include <algorithm>
#include <cstdio>

#include <QCheckBox>
#include <QFileDialog>
#include <QFileIconProvider>
#include <QFileInfo>
#include <QGuiApplication>
#include <QGridLayout>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QMessageBox>
#include <QPainter>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QSplitter>
#include <QTimer>
#include <QTreeView>

#include "platform/files.h"
#include "platform/signs.h"
#include "platform/window_inside.h"

// --- message boxes -------------------------------------------------------------------------------

TBoxAnswer ShowMessageBox(std::string_view caption, std::string_view text, TBoxIcon icon, TBoxButtons buttons, bool enterSaysNo)
{
    constexpr QMessageBox::Icon icons[] = {QMessageBox::NoIcon, QMessageBox::Information, QMessageBox::Question, QMessageBox::Warning, QMessageBox::Critical};
    const QMessageBox::StandardButtons sets[] = {
        QMessageBox::Ok, QMessageBox::Ok | QMessageBox::Cancel, QMessageBox::Yes | QMessageBox::No, QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel,
    };
    const bool unseen = QGuiApplication::platformName() == "offscreen" && !DrivenByScript();
    if (!MainWidget() || unseen) {                     // nobody could answer
        std::fprintf(stderr, "%.*s: %.*s\n", int(caption.size()), caption.data(), int(text.size()), text.data());
        return buttons == TBoxButtons::Ok || buttons == TBoxButtons::OkCancel ? TBoxAnswer::Ok : TBoxAnswer::No;
    }
    Present();
    QMessageBox box(icons[int(icon)], ToQt(caption), ToQt(text).replace("\r\n", "\n").replace('\r', '\n'), sets[int(buttons)], TopForm());
    box.setTextFormat(Qt::PlainText);
    if (enterSaysNo) box.setDefaultButton(QMessageBox::No);
    switch (box.exec()) {
    case QMessageBox::Ok: return TBoxAnswer::Ok;
    case QMessageBox::Yes: return TBoxAnswer::Yes;
    case QMessageBox::No: return TBoxAnswer::No;
    default: return buttons == TBoxButtons::YesNo ? TBoxAnswer::No : TBoxAnswer::Cancel;
    }
}

// --- files ---------------------------------------------------------------------------------------

namespace {

constexpr int PreviewWidth = 220, PreviewHeight = 150;

QString qtPath(std::string_view name) { return QString::fromStdString(SystemPath(name)); }
std::string nameOf(const QString& path) { return NameOfPath(path.toStdString()); }

// The picture is made between two events: that may take a while, or ask the user something.
class TPreview : public QWidget {
public:
    std::function<void(TCanvas&)> paint;

    TPreview()
    {
        setFixedHeight(PreviewHeight);
        soon.setSingleShot(true);
        connect(&soon, &QTimer::timeout, this, [this] {
            canvas = TCanvas(width(), height());
            if (paint) paint(canvas);
            update();
        });
    }
    void paintAnew() { soon.start(0); }

protected:
    void resizeEvent(QResizeEvent*) override { paintAnew(); }
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        painter.fillRect(rect(), Qt::white);
        if (!canvas.Empty()) painter.drawImage(0, 0, ImageOver(canvas));
        painter.setPen(palette().color(QPalette::Mid));
        painter.drawRect(0, 0, width() - 1, height() - 1);
    }

private:
    QTimer soon;
    TCanvas canvas;
};

class TFileIcons : public QFileIconProvider {
public:
    QIcon icon(IconType type) const override
    {
        switch (type) {
        case Computer: return SignOf(QStyle::SP_ComputerIcon);
        case Drive: return SignOf(QStyle::SP_DriveHDIcon);
        case File: return SignOf(QStyle::SP_FileIcon);
        default: return SignOf(QStyle::SP_DirIcon);
        }
    }
    QIcon icon(const QFileInfo& info) const override { return info.isRoot() ? icon(Drive) : icon(info.isDir() ? Folder : File); }
};

class TFileWindow : public QFileDialog {
public:
    explicit TFileWindow(TFileDialogRequest& asked) : QFileDialog(MainWidget(), ToQt(asked.title)), request(asked)
    {
        setOption(DontUseNativeDialog);
        setOption(DontUseCustomDirectoryIcons);
        setOption(DontConfirmOverwrite);
        setOption(HideNameFilterDetails);
        setAcceptMode(request.save ? AcceptSave : AcceptOpen);
        setFileMode(request.save ? AnyFile : ExistingFile);
        setIconProvider(&icons);
        setWords();
        setFilters();
        setStart();
        if (request.panel) addPanel(*request.panel);
        arrangeFiles();
        resize(QSize(860, request.panel ? 620 : 480).boundedTo(MainWidget()->size() - QSize(8, 8)));
        move(MainWidget()->pos() + QPoint((MainWidget()->width() - width()) / 2, (MainWidget()->height() - height()) / 2));
    }

    std::string selected() const
    {
        const QStringList files = selectedFiles();
        return files.isEmpty() ? std::string() : nameOf(files.first());
    }

    void accept() override
    {
        auto* name = findChild<QLineEdit*>("fileNameEdit");
        if (name->text().contains('/')) findChild<QTreeView*>("treeView")->clearSelection();        // the folders that were typed on the way
        completeName();
        QString path = selectedFiles().value(0);
        if (const QFileInfo there(qtPath(nameOf(path))); there.filePath() != path && there.isFile()) {            // typed in other letters
            path = there.filePath();
            name->setText(directory().relativeFilePath(path));
        }
        const bool folder = path.isEmpty() || QFileInfo(path).isDir();
        if (folder || !request.mayChoose || request.mayChoose(nameOf(path))) QFileDialog::accept();
    }

private:
    void arrangeFiles()                        // names get the room; what type a file is its extension tells
    {
        auto* files = findChild<QTreeView*>("treeView");
        auto* places = findChild<QListView*>("sidebar");
        auto* divided = findChild<QSplitter*>("splitter");
        if (!files || !places || !divided) return;
        constexpr int type = 2, rowHeight = 20, placesWidth = 130;
        files->setIconSize({rowHeight, rowHeight});
        files->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
        files->header()->setSectionResizeMode(0, QHeaderView::Stretch);
        files->hideColumn(type);
        places->setIconSize({rowHeight, rowHeight});
        divided->setSizes({placesWidth, width() - placesWidth});
        layout()->setContentsMargins(16, 14, 16, 14);
    }

    void setWords()
    {
        const std::pair<DialogLabel, const std::string&> words[] = {
            {Accept, request.acceptText}, {Reject, request.cancelText}, {FileType, request.typesText},
            {FileName, request.nameText}, {LookIn, request.folderText},
        };
        for (const auto& [label, text] : words)
            if (!text.empty()) setLabelText(label, ToQt(text));
    }

    void setFilters()
    {
        QStringList names;
        for (const TFileDialogFilter& filter : request.filters)
            names += ToQt(filter.name).replace('(', '[').replace(')', ']') + " (" + patternsOf(filter).join(' ') + ')';
        if (names.isEmpty()) return;
        setNameFilters(names);
        request.filter = std::clamp(request.filter, 0, int(names.size()) - 1);
        selectNameFilter(names[request.filter]);
        connect(this, &QFileDialog::filterSelected, this, [this, names](const QString& chosen) {
            request.filter = std::max(0, int(names.indexOf(chosen)));
            if (request.save) changeTypedSuffix();
        });
    }

    static QStringList patternsOf(const TFileDialogFilter& filter)
    {
        return ToQt(filter.patterns).replace("*.*", "*").split(';');            // names without a point too
    }

    // A point may belong to the name, as in "part 2.5". What is to be opened may be any of the kinds that are shown.
    void completeName()
    {
        const QFileInfo file(selectedFiles().value(0));
        if (request.filters.empty() || file.fileName().isEmpty() || file.isDir() || (!request.save && file.isFile())) return;
        const QStringList endings = patternsOf(request.filters[request.filter]).replaceInStrings("*.", ".");
        const auto isOfKind = [&](const TFileDialogFilter& filter) { return QDir::match(patternsOf(filter), file.fileName()); };
        const auto isThere = [&](const QString& ending) { return QFileInfo(qtPath(nameOf(file.filePath() + ending))).isFile(); };
        const bool complete = request.save && std::ranges::any_of(request.filters, isOfKind);
        const auto ending = request.save ? endings.begin() : std::ranges::find_if(endings, isThere);
        auto* name = findChild<QLineEdit*>("fileNameEdit");
        if (!complete && ending != endings.end()) name->setText(name->text() + *ending);
    }

    QString suffix() const                     // of the chosen filter, empty for any
    {
        const QString ending = patternsOf(request.filters[request.filter]).first().section('.', -1);
        return ending.contains('*') ? QString() : ending;
    }

    void changeTypedSuffix()
    {
        auto* name = findChild<QLineEdit*>("fileNameEdit");
        if (!name || name->text().isEmpty() || suffix().isEmpty()) return;
        const qsizetype dot = name->text().lastIndexOf('.');
        name->setText((dot < 0 ? name->text() : name->text().left(dot)) + '.' + suffix());
    }

    void setStart()
    {
        const QFileInfo start(qtPath(request.file));
        if (request.file.ends_with('\\') || start.isDir()) return setDirectory(start.filePath());
        setDirectory(start.path());
        if (!start.fileName().contains('*')) selectFile(start.fileName());
    }

    // The dialog is a grid: the panel is one more row of it.
    void addPanel(TFileDialogPanel& panel)
    {
        auto* grid = qobject_cast<QGridLayout*>(layout());
        if (!grid) return;
        auto* row = new QGridLayout;
        auto* note = new QPlainTextEdit(ToQt(panel.note));
        note->setReadOnly(!panel.noteEditable);
        note->setFixedHeight(PreviewHeight - 32);          // the buttons stand below it, beside the picture
        auto* preview = new TPreview;
        auto* previewOn = new QCheckBox(ToQt(panel.previewCaption));
        previewOn->setChecked(panel.previewOn && panel.previewPossible);
        auto* caption = new QLabel(ToQt(panel.noteCaption));
        if (!panel.noteShown) caption->hide(), note->hide();
        if (!panel.previewPossible) previewOn->hide(), preview->hide();
        row->addWidget(caption, 0, 0);
        row->addWidget(note, 1, 0);
        if (panel.noteShown) preview->setFixedWidth(PreviewWidth);         // without a note beside it, it gets all the room
        row->addWidget(previewOn, 0, panel.noteShown);
        row->addWidget(preview, 1, panel.noteShown, panel.noteShown ? 2 : 1, 1);
        auto* buttons = new QHBoxLayout;
        for (int i = 0; i < int(panel.buttons.size()); i++) addButton(*buttons, panel, i, *note);
        buttons->addStretch();
        row->addLayout(buttons, 2, 0);
        grid->addLayout(row, grid->rowCount(), 0, 1, grid->columnCount());
        grid->setRowStretch(1, 1);                 // the files

        preview->paint = [this, &panel, previewOn](TCanvas& canvas) {
            if (previewOn->isChecked() && panel.preview && !current.empty()) panel.preview(canvas, current);
        };
        connect(previewOn, &QCheckBox::toggled, preview, [&panel, preview](bool on) {
            panel.previewOn = on;
            preview->paintAnew();
        });
        connect(note, &QPlainTextEdit::textChanged, note, [&panel, note] { panel.note = FromQt(note->toPlainText()); });
        const auto follow = [this, &panel, preview, note](const QString& path) {
            const std::string file = QFileInfo(path).isFile() ? nameOf(path) : std::string();
            if (file == current) return;
            current = file;
            if (!panel.noteEditable) note->setPlainText(ToQt(panel.noteOf && !current.empty() ? panel.noteOf(current) : std::string()));
            preview->paintAnew();
        };
        connect(this, &QFileDialog::currentChanged, preview, follow);
        if (auto* name = findChild<QLineEdit*>("fileNameEdit"))
            connect(name, &QLineEdit::textChanged, preview, [this, follow](const QString& typed) { follow(directory().filePath(typed)); });
    }

    void addButton(QHBoxLayout& row, TFileDialogPanel& panel, int number, QPlainTextEdit& note)
    {
        const auto& [text, enabled] = panel.buttons[number];
        auto* button = new QPushButton(ToQt(text));
        if (!enabled) button->hide();
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, button, [this, &panel, &note, number] {
            std::string edited = panel.note;
            const bool closes = panel.pressed && panel.pressed(number, edited, selected());
            if (edited != panel.note) note.setPlainText(ToQt(edited));
            if (!closes) return;
            request.closedBy = number;
            request.file = selected();
            if (request.file.empty()) request.file = nameOf(directory().path()) + '\\';
            reject();
        });
        row.addWidget(button);
    }

    TFileDialogRequest& request;
    TFileIcons icons;
    std::string current;                       // the selected file, when there is one
};

}  // namespace

std::optional<std::string> ChooseFile(TFileDialogRequest& request)
{
    request.closedBy = -1;
    if (!MainWidget()) return std::nullopt;
    Present();
    TFileWindow window(request);
    if (window.exec() != QDialog::Accepted) return std::nullopt;
    return window.selected();
}
