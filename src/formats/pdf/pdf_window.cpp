#include "formats/pdf/pdf_window.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "formats/format_text.h"
#include "formats/pdf/pdf_content.h"
#include "platform/form.h"
#include "platform/pdf_picture.h"
#include "services/drawing_state.h"
#include "services/logged_files.h"
#include "services/number_input.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/system.h"
#include "store/extents.h"
#include "ui/forms/info_window.h"
#include "ui/help_texts.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"

namespace {

constexpr int PdfFiles = 29, HelpTopic = 3007, TextHelp = 1154;
constexpr int FirstWidth = 900, FirstHeight = 640, BarHeight = 40, ViewTop = 62, Margin = 8;
constexpr uint32_t Desk = 0xA0A0A4, Paper = 0xFFFFFF, Navy = 0x000080, Red = 0xC00000;

struct TOpenPdf {
    std::string name;
    std::unique_ptr<TPdfFile> file;
};

std::optional<TOpenPdf> AskPdf()
{
    auto chosen = AskImportFile("", PdfFiles);
    if (!chosen) return std::nullopt;
    TOpenPdf pdf{chosen->name, std::make_unique<TPdfFile>(std::move(chosen->bytes))};
    if (pdf.file->PageCount() > 0) return pdf;
    ErrorBox(MessageUnreadable);
    return std::nullopt;
}

// The paper, and whatever lies beside it, as large as the canvas allows.
void DrawVectors(TCanvas& canvas, const TPdfPage& page)
{
    const auto& records = page.imported.records;
    const auto box = records.empty() ? page.paper : UnionExtents(page.paper, VectorArrayExtents(records));
    const double width = double(box.max.x) - box.min.x, height = double(box.max.y) - box.min.y;
    const double scale = std::min((canvas.Width() - 2 * Margin) / width, (canvas.Height() - 2 * Margin) / height);
    if (!std::isfinite(scale) || scale <= 0) return;
    const auto pixel = [&](double x, double y) {
        return TPixel{RoundedWithin(canvas.Width() / 2.0 + (x - box.min.x - width / 2) * scale, 0, canvas.Width()),
                     RoundedWithin(canvas.Height() / 2.0 - (y - box.min.y - height / 2) * scale, 0, canvas.Height())};
    };

    const TPixel upperLeft = pixel(page.paper.min.x, page.paper.max.y), lowerRight = pixel(page.paper.max.x, page.paper.min.y);
    canvas.Fill({upperLeft.x, upperLeft.y, lowerRight.x, lowerRight.y}, Paper);
    canvas.SetPen(Navy);
    for (const auto& r : records) {
        const TPixel to = pixel(r.x, r.y);
        if (r.kind == KindContour) canvas.MoveTo(to.x, to.y);
        else canvas.LineTo(to.x, to.y);
    }
}

class TPdfWindow {
public:
    explicit TPdfWindow(TOpenPdf first);
    std::optional<TImported> Run();           // nothing: left with Esc

private:
    void AddMenus();
    void LayOut();
    void Show(TOpenPdf opened);
    void ReadPage();
    void TakeTypedPage();
    void TurnTo(int wanted);
    void SwitchPreview();
    void ShowLog() const;
    void PaintPicture(TCanvas& canvas);

    TOpenPdf pdf;
    int number = 1;
    TPdfPage page;
    TCanvas picture;
    TPixel pictureRoom;                        // for which it was drawn
    bool previewOn = true;
    bool reading = false;                     // the window's commands rest meanwhile
    bool left = false;
    int width = FirstWidth, height = FirstHeight;

    TForm form{FirstWidth, FirstHeight, "pdfImport", true};
    const int pageLabel = form.Label({}, "Page");
    const int pageField = form.Edit({}, "1", [this] { TakeTypedPage(); });
    const int countLabel = form.Label({}, "");
    const int backButton = form.Button({}, "<", [this] { TurnTo(number - 1); });
    const int onButton = form.Button({}, ">", [this] { TurnTo(number + 1); });
    const int notice = form.Label({}, "");
    const int takeButton = form.Button({}, "Import", [this] { form.Close(1); }, true);
    const int pictureLabel = form.Label({}, "Preview"), vectorLabel = form.Label({}, "Import");
    const int pictureBox = form.PaintBox({}, [this](TCanvas& canvas) { PaintPicture(canvas); });
    const int vectorBox = form.PaintBox({}, [this](TCanvas& canvas) {
        canvas.Fill({0, 0, canvas.Width(), canvas.Height()}, Desk);
        DrawVectors(canvas, page);
    });
    int previewItem = 0;
};

TPdfWindow::TPdfWindow(TOpenPdf first)
{
    AddMenus();
    form.SetTextColor(notice, Red);
    for (const int label : {pictureLabel, vectorLabel}) form.SetTextColor(label, Navy);
    form.OnKey([this](const InputEvent& event) {
        constexpr char escape = 27;
        if (event.character != escape) return false;
        left = !reading;
        if (left) form.Close(0);
        else PushKey(escape);                 // whoever reads looks for it there
        return true;
    });
    form.OnClose([this] { return !reading; });
    form.OnResize([this](int newWidth, int newHeight) {
        width = newWidth;
        height = newHeight;
        LayOut();
    });
    LayOut();
    Show(std::move(first));
}

std::optional<TImported> TPdfWindow::Run()
{
    form.Focus(takeButton);
    form.Run();
    return left ? std::nullopt : std::optional(std::move(page.imported));
}

void TPdfWindow::AddMenus()
{
    const int files = form.Menu("&Files"), view = form.Menu("&View"), extra = form.Menu("&Extra");
    form.MenuItem(files, "Open", "Ctrl+O", [this] {
        if (reading) return;
        if (auto opened = AskPdf()) Show(std::move(*opened));
    });
    form.MenuItem(files, "take + exit", "", [this] { form.Close(1); });
    previewItem = form.MenuItem(view, "pdf Preview", "", [this] { SwitchPreview(); });
    form.SetChecked(previewItem, previewOn);
    form.MenuItem(view, "Rebuild", "F5", [this] {          // the file may have been saved again meanwhile
        if (reading) return;
        if (auto again = ReadImportFile(pdf.name)) Show({again->name, std::make_unique<TPdfFile>(std::move(again->bytes))});
    });
    form.MenuItem(extra, "Info", "", [] { ShowInfoWindow("Info", {"!pdfImport", ProductName(), VersionText()}); });
    form.MenuItem(extra, "pdf LogInfo", "", [this] { ShowLog(); });
    form.MenuItem(extra, GetProgramText(TextHelp), "F9", [] { ShowHelpTopic(HelpTopic); });
}

void TPdfWindow::LayOut()
{
    constexpr int buttonWidth = 110;
    int x = Margin;
    const auto placeNext = [&](int control, int controlWidth) {
        form.Move(control, {x, 6, x + controlWidth, BarHeight - 6});
        x += controlWidth + 4;
    };
    placeNext(pageLabel, 40);
    placeNext(pageField, 48);
    placeNext(countLabel, 48);
    placeNext(backButton, 32);
    placeNext(onButton, 32);
    x += 2 * Margin;
    placeNext(notice, std::max(width - x - buttonWidth - Margin - 4, 0));
    placeNext(takeButton, buttonWidth);

    const int middle = previewOn ? width / 2 : 0;
    form.Show(pictureBox, previewOn);
    form.Show(pictureLabel, previewOn);
    form.Move(pictureLabel, {Margin, BarHeight, middle, ViewTop});
    form.Move(pictureBox, {0, ViewTop, middle, height});
    form.Move(vectorLabel, {middle + Margin, BarHeight, width, ViewTop});
    form.Move(vectorBox, {middle, ViewTop, width, height});
}

void TPdfWindow::Show(TOpenPdf opened)
{
    if (opened.name != pdf.name || number > opened.file->PageCount()) number = 1;
    pdf = std::move(opened);
    form.SetTitle("pdfImport : " + pdf.name);
    form.SetText(countLabel, '/' + std::to_string(pdf.file->PageCount()));
    form.Enable(pageField, pdf.file->PageCount() > 1);
    form.SetText(pageField, std::to_string(number));
    ReadPage();
}

void TPdfWindow::ReadPage()
{
    constexpr int messageReading = 6408;
    reading = true;
    form.SetText(notice, GetProgramText(messageReading));
    const bool whole = ReadWatched({}, [this] { page = ReadPdfPage(*pdf.file, number, CurveDivisions); });
    reading = false;
    if (!whole) NoteEsc(page.imported);
    const auto problem = ImportProblem(page.imported);
    const auto trouble = problem.empty() ? page.imported.fault : problem;
    form.SetText(notice, trouble.empty() ? page.imported.remark : trouble + ' ' + page.imported.remark);
    form.Enable(backButton, number > 1);
    form.Enable(onButton, number < pdf.file->PageCount());
    pictureRoom = {};
    form.Repaint(pictureBox);
    form.Repaint(vectorBox);
    TakeTypedPage();                          // more digits may have come meanwhile
}

void TPdfWindow::TakeTypedPage()
{
    const auto typed = form.Text(pageField);
    if (!typed.empty()) TurnTo(TextToInt(typed).value);    // an empty field waits for the next digit
}

void TPdfWindow::TurnTo(int wanted)
{
    if (reading) return;
    wanted = std::clamp(wanted, 1, std::max(pdf.file->PageCount(), 1));
    const bool other = std::exchange(number, wanted) != wanted;
    if (form.Text(pageField) != std::to_string(number)) form.SetText(pageField, std::to_string(number));
    if (other) ReadPage();
}

void TPdfWindow::SwitchPreview()
{
    previewOn = !previewOn;
    form.SetChecked(previewItem, previewOn);
    LayOut();
}

void TPdfWindow::ShowLog() const
{
    const auto log = PdfLogText(*pdf.file, page, CurveDivisions) + "Directory: " + ExtractFileFolder(pdf.name);
    TInfoLines lines;
    for (TLineReader reader(log); const auto line = reader.next();) lines.emplace_back(*line);
    ShowInfoWindow("pdf LogInfo", lines);
}

void TPdfWindow::PaintPicture(TCanvas& canvas)
{
    const TPixel room{canvas.Width() - 2 * Margin, canvas.Height() - 2 * Margin};
    // A page that can't be read may keep the renderer busy for ever, and one that was stopped takes long there, too.
    if (!reading && std::exchange(pictureRoom, room) != room)
        picture = page.imported.problem.empty() && page.imported.fault.empty() ? PdfPagePicture(pdf.file->Bytes(), number, room.x, room.y) : TCanvas();
    canvas.Fill({0, 0, canvas.Width(), canvas.Height()}, Desk);
    canvas.Copy(picture, {0, 0, picture.Width(), picture.Height()}, (canvas.Width() - picture.Width()) / 2, (canvas.Height() - picture.Height()) / 2);
}

}  // namespace

void RunPdfImportWindow()
{
    auto pdf = AskPdf();
    if (!pdf) return;
    HideSoftCursor();
    const auto imported = TPdfWindow(std::move(*pdf)).Run();
    ClearKeyBuffer();
    ErrorCode = 0;
    if (imported) AddImportToDrawing(*imported);
}
