#include "shell/welcome.h"

#include <algorithm>

#include "documents/drawing_file.h"
#include "documents/new_drawing.h"
#include "documents/save_or_discard.h"
#include "platform/font.h"
#include "platform/form.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/system.h"
#include "shell/pattern_browser.h"
#include "ui/drawing.h"
#include "ui/forms/news.h"
#include "ui/help_texts.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/widgets/popup_window.h"
#include "vectorops/plate_dialog.h"

namespace {

// --- what the choices do -------------------------------------------------------------------------

void BeginNewDrawing()
{
    const auto answer = QuerySaveOrDiscard(DiscardAtExit, QueryShortForm);
    if (answer == QueryCancelled) return;
    if (answer == QueryDiscarded) ResetWorkFiles(WorkEverything);
    RunPlateDialog();
}

void StopShowing()
{
    auto settings = GetParam(GeneralBlock);
    settings.StartOptions &= ~StartDialogOn;
    PutParam(GeneralBlock, settings);
}

struct TStartChoice { int text; std::string_view icon; void (*run)(); };
constexpr TStartChoice Choices[] = {
    {1148, "NEUGRAFMARKF2", BeginNewDrawing},
    {1149, "Oeffnen", OpenDrawingCommand},
    {1150, "TEXEDIT", [] {}},                       // the work files still hold it
    {4084, "_MUSTERDATEN", RunPatternBrowser},
    {2396, "_HELP_ANLEIT", OpenEditionHelp},
    {1152, "", StopShowing},
};
constexpr int ChoiceCount = int(std::size(Choices)), NoChoice = -1;

// --- the window ----------------------------------------------------------------------------------

constexpr int Width = 500, HeadHeight = 92, RowHeight = 52, LastRowHeight = 40, Margin = 12;

class TStartWindow {
public:
    TStartWindow();
    int Run() { return form.Run() - 1; }               // NoChoice when the user closed it

private:
    static TRect RowOf(int choice);
    static int RowAt(int x, int y);
    void Paint(TCanvas& canvas) const;
    void TakeMouse(const InputEvent& event);
    bool TakeKey(const InputEvent& event);
    void Mark(int choice);

    int marked = NoChoice;
    TForm form{Width, RowOf(ChoiceCount - 1).bottom + Margin, GetProgramText(1153) + ' ' + ProductName()};
    int box;
};

TStartWindow::TStartWindow()
{
    box = form.PaintBox({0, 0, Width, RowOf(ChoiceCount - 1).bottom + Margin}, [this](TCanvas& canvas) { Paint(canvas); },
                        [this](const InputEvent& event) { TakeMouse(event); });
    form.OnKey([this](const InputEvent& event) { return TakeKey(event); });
    form.Focus(box);
}

TRect TStartWindow::RowOf(int choice)
{
    const bool last = choice == ChoiceCount - 1;       // stands apart from the work
    const int top = HeadHeight + Margin + choice * RowHeight + (last ? Margin : 0);
    return {Margin, top, Width - Margin, top + (last ? LastRowHeight : RowHeight)};
}

int TStartWindow::RowAt(int x, int y)
{
    for (int choice = 0; choice < ChoiceCount; choice++)
        if (RowOf(choice).Contains(x, y)) return choice;
    return NoChoice;
}

void TStartWindow::Paint(TCanvas& canvas) const
{
    constexpr uint32_t ink = 0x202830, quiet = 0x5A6570, headGround = 0xF2F5F8, line = 0xD5DBE1, markGround = 0xDCEBF9;
    const TDrawOn here(canvas);
    canvas.Fill({0, 0, Width, HeadHeight}, headGround);
    canvas.Fill({0, HeadHeight - 1, Width, HeadHeight}, line);
    DrawNamedBitmap(Margin + 8, 16, 97, 60, "Logo");
    canvas.Text(FontOf(TFontFace::SansBold, 38), 136, 14, ProductName(), ink);
    canvas.Text(FontOf(TFontFace::Sans, 16), 138, 56, VersionText(), quiet);

    for (int choice = 0; choice < ChoiceCount; choice++) {
        const auto& [text, icon, run] = Choices[choice];
        const TRect row = RowOf(choice);
        const bool plain = icon.empty();
        if (plain) canvas.Fill({row.left, row.top - Margin / 2, row.right, row.top - Margin / 2 + 1}, line);
        if (choice == marked) canvas.Fill(row, markGround);
        DrawNamedBitmap(row.left + 16, row.top + 10, 32, 32, icon);
        const TFont& font = FontOf(TFontFace::Sans, plain ? 17 : 21);
        canvas.Text(font, row.left + (plain ? 16 : 68), (row.top + row.bottom - font.height) / 2, GetProgramText(text),
            plain ? quiet : ink);
    }
}

void TStartWindow::Mark(int choice)
{
    if (choice == marked) return;
    marked = choice;
    form.Repaint(box);
}

void TStartWindow::TakeMouse(const InputEvent& event)
{
    Mark(RowAt(event.x, event.y));
    if (event.kind == InputEvent::Kind::MouseUp && event.button == MouseButton::Left && marked != NoChoice) form.Close(marked + 1);
}

bool TStartWindow::TakeKey(const InputEvent& event)
{
    if (event.key == Key::Down) Mark((marked + 1) % ChoiceCount);
    else if (event.key == Key::Up) Mark((std::max(marked, 0) + ChoiceCount - 1) % ChoiceCount);
    else if (event.character == '\r' && marked != NoChoice) form.Close(marked + 1);
    else return false;
    return true;
}

int ChooseStart()
{
    const TModalScreen modal;
    return TStartWindow().Run();
}

}  // namespace

void RunStartDialog()
{
    ShowNewsWindow();
    if (!(GetParam(GeneralBlock).StartOptions & StartDialogOn)) return;
    const int choice = ChooseStart();
    ClearKeyBuffer();
    if (choice != NoChoice) Choices[choice].run();
}
