#include "shell/pattern_browser.h"

#include <algorithm>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "documents/drawing_file.h"
#include "platform/download.h"
#include "platform/font.h"
#include "platform/form.h"
#include "platform/picture.h"
#include "relief/picture_to_relief.h"
#include "reliefmachining/relief_wizard.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "shell/main_loop.h"
#include "shell/pattern_list.h"
#include "store/selection.h"
#include "ui/drawing.h"
#include "ui/help_texts.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/web_server.h"
#include "ui/widgets/popup_window.h"

namespace {

constexpr std::string_view ListFile = "MusterListe_de.txt";
constexpr int64_t LargestList = 8 << 20, LargestPicture = 4 << 20, LargestPattern = 1 << 30;

std::string PatternFolder() { return ProgramFolder + "Muster\\"; }
std::string PatternFile(std::string_view name) { return PatternFolder() + std::string(name); }
std::string PictureName(const TPattern& pattern) { return FileBaseName(pattern.name) + ".jpg"; }
std::string SizeText(int64_t bytes) { return bytes < 0 ? "" : RealToText(0, 1, double(bytes) / 1000) + "kB"; }

std::unique_ptr<TDownload> Fetch(std::string_view name, int64_t most)
{
    return std::make_unique<TDownload>(ServerAddress() + "/Muster/" + AddressPart(name), PatternFile(name), TDownloadLimits{.bytes = most});
}

bool IsWhole(const TPattern& pattern)                  // an interrupted download of an older version may lie there
{
    return FileThere(PatternFile(pattern.name)) && (pattern.size < 0 || FileByteSize(PatternFile(pattern.name)) == pattern.size);
}

// --- opening one ---------------------------------------------------------------------------------

void OpenPatternDrawing(const std::string& file)
{
    if (!OfferSaveDrawing() || !LoadDrawingFile(file)) return;
    SetCurrentDrawingName("");                         // to save it, the user is asked for a name
}

void OpenPatternRelief(const std::string& file)
{
    constexpr int reliefWizard = 6005;
    if (WizardLoadRelief(file)) RunCommand(reliefWizard);
}

void OpenPatternPicture(const std::string& file)
{
    constexpr int photoMachining = 9923;
    const bool forRasters = UpperCaseGerman(FileBaseName(file)).starts_with("RAS");
    if (!forRasters) return OpenPatternRelief(file);
    if (!SelectionParked) CreateEmptyFile(ParkedFile);
    if (ImportPictureAsRelief(file, ImportShallow)) RunCommand(photoMachining);
}

constexpr struct { std::string_view extension; void (*open)(const std::string& file); } Kinds[] = {
    {".SLD", OpenPatternDrawing}, {".LG1", OpenPatternDrawing}, {".H2R", OpenPatternDrawing},
    {".HRP", OpenPatternRelief}, {".HRL", OpenPatternRelief},
    {".PCX", OpenPatternPicture}, {".BMP", OpenPatternPicture}, {".GIF", OpenPatternPicture}, {".JPG", OpenPatternPicture}, {".JPEG", OpenPatternPicture},
};

void OpenPattern(const std::string& name)
{
    const auto kind = std::ranges::find(Kinds, UpperCaseGerman(ExtractFilePart(name, 'E')), [](const auto& k) { return k.extension; });
    if (kind != std::end(Kinds)) kind->open(PatternFile(name));
    else ErrorBox(1091);
}

// --- the window ----------------------------------------------------------------------------------

constexpr int Columns = 3, Rows = 2, Shown = Columns * Rows, Cell = 201, Step = 207, BarWidth = 14, Margin = 8;
constexpr int GridWidth = Columns * Step + BarWidth, GridHeight = Rows * Step, FormWidth = GridWidth + 2 * Margin, FormHeight = GridHeight + Margin + 44;
constexpr uint32_t Ink = 0x202830, Quiet = 0x5A6570, Line = 0xD5DBE1, Ground = 0xF2F5F8, Accent = SwapRedBlue(AccentColor), AccentGround = 0xDCEBF9;

class TPatternWindow {
public:
    TPatternWindow();
    std::string Run() { return form.Run() == 1 ? patterns[selected].name : std::string(); }

private:
    int Count() const { return int(patterns.size()); }
    int LastTop() const { return std::max((Count() + Columns - 1) / Columns - Rows, 0); }

    void FetchList();
    void TakeList();
    void FetchPictures();
    void Start();
    void TakePattern();
    void Tick();
    void ClearFolder();

    void Paint(TCanvas& canvas);
    void PaintCell(TCanvas& canvas, int index, TRect cell);
    void PaintNotice(TCanvas& canvas) const;
    void TakeMouse(const InputEvent& event);
    bool TakeKey(const InputEvent& event);
    void Select(int index);
    void ScrollTo(int row);

    std::vector<TPattern> patterns;
    int top = 0, selected = -1;
    std::string notice;
    std::unique_ptr<TDownload> list, pattern;
    std::map<std::string, std::unique_ptr<TDownload>> fetched;         // pictures, by name; those that failed stay
    std::map<std::string, TCanvas> pictures;
    TForm form{FormWidth, FormHeight, GetProgramText(4084)};
    int grid, startButton, clearButton;
};

TPatternWindow::TPatternWindow()
{
    grid = form.PaintBox({Margin, Margin, Margin + GridWidth, Margin + GridHeight}, [this](TCanvas& canvas) { Paint(canvas); },
                         [this](const InputEvent& event) { TakeMouse(event); });
    const auto place = [](int left, int right) { return TRect{left, FormHeight - 36, right, FormHeight - 10}; };
    clearButton = form.Button(place(Margin, 160), GetProgramText(4095, -20), [this] { ClearFolder(); });
    form.Button(place(168, 268), GetProgramText(1154), [] { ShowHelpTopic(6006); });
    startButton = form.Button(place(FormWidth - 216, FormWidth - 116), "Start", [this] { Start(); }, true);
    form.Button(place(FormWidth - Margin - 100, FormWidth - Margin), GetProgramText(609, -16), [this] { form.Close(0); });
    form.Enable(startButton, false);
    form.OnKey([this](const InputEvent& event) { return TakeKey(event); });
    form.Every(40, [this] { Tick(); });
    form.Focus(grid);
    ForceFolders(PatternFolder());
    FetchList();
}

// --- what comes from the server ------------------------------------------------------------------

constexpr int PictureWidth = Cell - 20, PictureHeight = 124;

TCanvas SmallPicture(const std::string& file)           // as large as it fits; empty when it can't be read
{
    const auto picture = LoadPreviewPicture(file).canvas;
    if (picture.Empty()) return {};
    const double scale = std::min(double(PictureWidth) / picture.Width(), double(PictureHeight) / picture.Height());
    TCanvas small(std::max(int(picture.Width() * scale), 1), std::max(int(picture.Height() * scale), 1));
    small.Stretch(picture, {0, 0, picture.Width(), picture.Height()}, {0, 0, small.Width(), small.Height()});
    return small;
}

void TPatternWindow::FetchList()
{
    notice = GetProgramText(4089);
    form.Enable(clearButton, false);
    list = Fetch(ListFile, LargestList);
}

void TPatternWindow::TakeList()
{
    const bool arrived = list->State() == TDownload::Whole;
    list.reset();
    patterns = FileThere(PatternFile(ListFile)) ? ReadPatternList(ReadWholeFile(PatternFile(ListFile))) : std::vector<TPattern>();
    notice = arrived || Count() > 0 ? "" : GetProgramText(4338);       // without a server, the list of the last time still serves
    top = 0;
    selected = -1;
    form.Enable(clearButton, arrived);
}

void TPatternWindow::FetchPictures()                   // those of the patterns on the page
{
    for (int i = top * Columns; i < std::min(top * Columns + Shown, Count()); i++) {
        const auto name = PictureName(patterns[i]);
        if (pictures.contains(name)) continue;
        auto& download = fetched[name];
        if (!download && !FileThere(PatternFile(name))) download = Fetch(name, LargestPicture);
        if (download && download->State() == TDownload::Running) continue;
        pictures[name] = FileThere(PatternFile(name)) ? SmallPicture(PatternFile(name)) : TCanvas();
        form.Repaint(grid);
    }
}

void TPatternWindow::Start()
{
    if (selected < 0 || pattern || list) return;
    const auto& wanted = patterns[selected];
    if (IsWhole(wanted)) return form.Close(1);
    notice = GetProgramText(4094);
    pattern = Fetch(wanted.name, wanted.size >= 0 ? wanted.size : LargestPattern);
    form.Enable(startButton, false);
}

void TPatternWindow::TakePattern()
{
    pattern.reset();
    notice.clear();
    form.Enable(startButton, true);
    form.Repaint(grid);
    if (IsWhole(patterns[selected])) return form.Close(1);
    DeleteFileIfThere(PatternFile(patterns[selected].name));
    ErrorBoxText(GetProgramText(4337));
}

void TPatternWindow::Tick()
{
    if (list && list->State() != TDownload::Running) {
        TakeList();
        form.Repaint(grid);
    }
    if (pattern) form.Repaint(grid);                   // the bar moves on
    if (pattern && pattern->State() != TDownload::Running) return TakePattern();
    if (!list) FetchPictures();
}

void TPatternWindow::ClearFolder()
{
    if (!AskYesNoText(4092)) return;
    fetched.clear();
    pictures.clear();
    for (const auto& entry : FindEntries(PatternFolder() + "*.*", AnyAttribute & ~AttributeFolder)) EraseLogged(PatternFile(entry.name));
    FetchList();
    form.Repaint(grid);
}

// --- painting ------------------------------------------------------------------------------------

void WriteShortened(TCanvas& canvas, const TFont& font, int x, int y, std::string text, int width, uint32_t color)
{
    while (!text.empty() && font.TextWidth(text) > width) text.pop_back();
    canvas.Text(font, x, y, text, color);
}

void TPatternWindow::PaintCell(TCanvas& canvas, int index, TRect cell)
{
    const bool marked = index == selected;
    canvas.Fill(cell, marked ? Accent : Line);
    canvas.Fill({cell.left + 1 + marked, cell.top + 1 + marked, cell.right - 1 - marked, cell.bottom - 1 - marked}, marked ? AccentGround : 0xFFFFFF);
    const auto& shown = patterns[index];
    const int left = cell.left + 10, centreX = left + PictureWidth / 2, centreY = cell.top + 8 + PictureHeight / 2;
    const auto picture = pictures.find(PictureName(shown));
    if (picture == pictures.end() || picture->second.Empty()) DrawNamedBitmap(centreX - 24, centreY - 24, 48, 48, "_MUSTERDATEN", 60);
    else canvas.Copy(picture->second, {0, 0, PictureWidth, PictureHeight}, centreX - picture->second.Width() / 2, centreY - picture->second.Height() / 2);
    WriteShortened(canvas, FontOf(TFontFace::SansBold, 15), left, cell.top + 138, shown.name, PictureWidth, Ink);
    WriteShortened(canvas, FontOf(TFontFace::Sans, 15), left, cell.top + 157, shown.description, PictureWidth, Ink);
    WriteShortened(canvas, FontOf(TFontFace::Sans, 15), left, cell.top + 176, SizeText(shown.size), PictureWidth, Quiet);
}

void TPatternWindow::PaintNotice(TCanvas& canvas) const
{
    const TRect box{GridWidth / 2 - 150, GridHeight / 2 - 45, GridWidth / 2 + 150, GridHeight / 2 + 45};
    canvas.Fill(box, Accent);
    canvas.Fill({box.left + 1, box.top + 1, box.right - 1, box.bottom - 1}, 0xFFFFFF);
    canvas.Text(FontOf(TFontFace::SansBold, 16), box.left + 16, box.top + 14, notice, Ink);
    if (!pattern) return;
    const auto& wanted = patterns[selected];
    WriteShortened(canvas, FontOf(TFontFace::Sans, 15), box.left + 16, box.top + 36, wanted.name + "  " + SizeText(wanted.size), 268, Quiet);
    const TRect bar{box.left + 16, box.bottom - 24, box.right - 16, box.bottom - 14};
    canvas.Fill(bar, Line);
    const double done = wanted.size > 0 ? std::min(double(pattern->Received()) / double(wanted.size), 1.0) : 0;
    canvas.Fill({bar.left, bar.top, bar.left + int(bar.Width() * done), bar.bottom}, Accent);
}

void TPatternWindow::Paint(TCanvas& canvas)
{
    const TDrawOn here(canvas);
    canvas.Fill({0, 0, canvas.Width(), canvas.Height()}, Ground);
    for (int i = 0; i < Shown && top * Columns + i < Count(); i++) {
        const int x = i % Columns * Step, y = i / Columns * Step;
        PaintCell(canvas, top * Columns + i, {x, y, x + Cell, y + Cell});
    }
    if (LastTop() > 0) {
        const int size = std::max(GridHeight * Rows / (LastTop() + Rows), 24), y = (GridHeight - size) * top / LastTop();
        canvas.Fill({GridWidth - BarWidth, 0, GridWidth, GridHeight}, 0xE4E9EE);
        canvas.Fill({GridWidth - BarWidth + 3, y + 2, GridWidth - 3, y + size - 2}, 0xA0A9B2);
    }
    if (!notice.empty()) PaintNotice(canvas);
}

// --- what the user does --------------------------------------------------------------------------

void TPatternWindow::ScrollTo(int row)
{
    top = std::clamp(row, 0, LastTop());
    form.Repaint(grid);
}

void TPatternWindow::Select(int index)
{
    if (pattern || list || index < 0 || index >= Count()) return;
    selected = index;
    if (const int row = index / Columns; row < top || row >= top + Rows) ScrollTo(row < top ? row : row - Rows + 1);
    form.Enable(startButton, true);
    form.Repaint(grid);
}

void TPatternWindow::TakeMouse(const InputEvent& event)
{
    using Kind = InputEvent::Kind;
    const bool held = (event.buttons & uint8_t(MouseButton::Left)) != 0, onBar = event.x >= GridWidth - BarWidth;
    if (event.kind == Kind::Wheel) ScrollTo(top - (event.wheel > 0 ? 1 : -1));
    else if (held && onBar) ScrollTo(event.y * (LastTop() + 1) / GridHeight);
    else if (event.kind == Kind::MouseDown && !onBar) Select((top + event.y / Step) * Columns + event.x / Step);
}

bool TPatternWindow::TakeKey(const InputEvent& event)
{
    const std::pair<Key, int> steps[] = {{Key::Left, -1}, {Key::Right, 1}, {Key::Up, -Columns}, {Key::Down, Columns},
                                         {Key::PageUp, -Shown}, {Key::PageDown, Shown}, {Key::Home, -Count()}, {Key::End, Count()}};
    const auto* step = std::ranges::find(steps, event.key, [](const auto& s) { return s.first; });
    if (step == std::end(steps)) return false;
    Select(selected < 0 ? 0 : std::clamp(selected + step->second, 0, Count() - 1));
    return true;
}

std::string ChoosePattern()
{
    const TModalScreen modal;
    return TPatternWindow().Run();
}

}  // namespace

void RunPatternBrowser()
{
    if (!RequireServer() || !AskGoOn({4087, 4088})) return;
    const auto name = ChoosePattern();
    ClearKeyBuffer();
    if (!name.empty()) OpenPattern(name);
}
