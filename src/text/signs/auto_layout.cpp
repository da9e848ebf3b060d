#include "text/signs/auto_layout.h"

#include <algorithm>

#include "screen/menus.h"
#include "services/current_command.h"
#include "services/error_reporter.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "store/redraw.h"
#include "store/undo.h"
#include "text/missing_fonts.h"
#include "text/sign_editor.h"
#include "text/signs/layout_editors.h"
#include "text/signs/layout_files.h"
#include "text/signs/layout_previews.h"
#include "text/signs/plate_matrix.h"
#include "text/text_layout.h"
#include "text/text_lists.h"
#include "text/text_options.h"
#include "ui/forms/file_dialog.h"
#include "ui/forms/text_editor.h"
#include "ui/help_texts.h"
#include "ui/main_window.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"
#include "ui/work_area.h"

namespace {

constexpr int CommandSignLayout = 1319;

// --- settings ------------------------------------------------------------------------------------

void MakeSignThePlate(const TSignSize& size)
{
    PlateMargins = {-size.SignMarginLeft, -size.SignMarginBottom, -size.SignMarginRight, -size.SignMarginTop};
    SetPlate(SignBox(size.SignWidth, size.SignHeight));
    RedrawToExtentsInMode(PlateExtents, ModeDrawing);
}

bool RunSignSizeDialog()
{
    constexpr int noRoomForText = 6955;
    struct T : TSignSize { bool showsMargins; };
    auto layout = CurrentSignLayout();
    T size{layout.Size, (PlateDisplayFlags & PlateShowsMargins) != 0};
    for (;;) {
        const bool accepted = EditSettings(size, 3875, {
            {2740, &T::SignWidth, Row::Number(1, 10000)},
            {2741, &T::SignHeight, Row::Number(1, 10000)},
            {3800, &T::SignMarginLeft, Row::Number(0, 1000)},
            {3801, &T::SignMarginBottom, Row::Number(0, 1000)},
            {3802, &T::SignMarginRight, Row::Number(0, 1000)},
            {3803, &T::SignMarginTop, Row::Number(0, 1000)},
            {2089, &T::showsMargins},
        });
        if (!accepted) return false;
        layout.Size = size;
        if (InnerSignWidth(layout) > 0 && InnerSignHeight(layout) > 0) break;
        ErrorBox(noRoomForText);
    }
    layout.SignSizeSet = layout.LinesFresh = layout.ColumnsFresh = true;
    StoreSignLayout(layout);
    TakeUndoSnapshot(UndoPlate);
    PlateDisplayFlags = uint8_t((PlateDisplayFlags & ~PlateShowsMargins) | (size.showsMargins ? PlateShowsMargins : 0));
    MakeSignThePlate(layout.Size);
    return true;
}

bool RunSignLayoutOptions()
{
    using T = TSignLayout;
    auto layout = CurrentSignLayout();
    const bool accepted = EditSettings(layout, 1456, {
        {3804, &T::NumberedEditing, Row::YesNo()},
        {3805, &T::WidthFitMode, Row::Choice({3806, 3807, 3808}, 12)},
        {3809, &T::WidthFitPerSign, Row::Choice({3810, 3811}, 12)},
        {3812, &T::PlateArrangement, Row::Choice({3813, 3814, 3815}, 12)},
    });
    if (accepted) StoreSignLayout(layout);
    return accepted;
}

// --- texts ---------------------------------------------------------------------------------------

void ApplyWidthFit()
{
    const auto layout = CurrentSignLayout();
    auto store = ReadTextStore();
    FitLineWidths(store, TWidthFit(layout.WidthFitMode), InnerSignWidth(layout), layout.WidthFitPerSign == 1 ? LayoutBoxes(layout).size() : 0);
    WriteTextStore(store);
    NoteFittedTexts();
    LoadTextStoreHeader();
    RedrawInMode(ModeDrawing);
}

void EditSignTexts()
{
    DrawTextLineBoxes();
    TakeUndoSnapshot(UndoTexts);
    EditTextStoreTexts(CurrentSignLayout().NumberedEditing == 1);
    ApplyWidthFit();
}

bool AskLineRange(TLineRange& range, int count)
{
    range.First = std::clamp(+range.First, 1, count);
    range.Last = std::clamp(+range.Last, +range.First, count);
    const bool accepted = EditSettings(range, GetProgramText(3797) + " 1.." + IntToText(count), {
        {3798, &TLineRange::First, Row::Whole(1, count)},
        {3799, &TLineRange::Last, Row::Whole(1, count)},
    });
    range.Last = std::max(+range.First, +range.Last);
    return accepted;
}

void EditTextLineRange(TLineRange TSignLayoutSettings::* kept)
{
    constexpr int width = 75, mostLines = 100;
    constexpr std::string_view listFile = "HS05.TMP";
    auto layout = CurrentSignLayout();
    auto& range = layout.*kept;
    const bool numbered = layout.NumberedEditing == 1;
    DrawTextLineBoxes();
    const int count = ExportTextsToList(TextStoreFile, numbered);
    if (count == 0 || !AskLineRange(range, count)) return RedrawInMode(ModeDrawing);
    StoreSignLayout(layout);

    const auto all = ReadListLines(listFile);
    if (int(all.size()) < range.Last) return RedrawInMode(ModeDrawing);
    const auto lines = std::span(all).subspan(range.First - 1, range.Last - range.First + 1);
    const int behindNumber = numbered ? int(lines.front().find(':')) + 1 : 0;
    if (WriteListLines(listFile, lines) && EditTextFile(listFile, width, std::min(int(lines.size()) + 6, mostLines), behindNumber)) {
        TakeUndoSnapshot(UndoTexts);
        ImportTextsFromList(TextStoreFile, false, numbered, range.First, range.Last);
    }
    ApplyWidthFit();
}

void TypeOnThePlate()
{
    const int page = SideMenuPage;
    TakeUndoSnapshot(UndoTexts);
    RunSignTextEditor(EditSign);
    RestoreMainScreen(page);
    ApplyWidthFit();
}

// --- the menus -----------------------------------------------------------------------------------

class TSignLayoutMenu {
public:
    void Run();

private:
    enum TMade { MadeLines = 1, MadeColumns = 2, MadeSign = MadeLines | MadeColumns, MadePlate = 4 };
    struct TEntry { int text; const char* icon; int needs; void (*run)(TSignLayoutMenu&); bool ofOneSign = false; };
    static const TEntry Entries[11];

    bool IsAvailable(const TEntry& entry) const { return (entry.needs == 0 || (made & entry.needs)) && !(entry.ofOneSign && (made & MadePlate)); }
    void EditLayout(bool (*editor)(), TMade kind);
    void MakePlate();
    void RunFileMenu();
    void Open();
    static void Save(TMade what);

    int made = 0;
};

const TSignLayoutMenu::TEntry TSignLayoutMenu::Entries[11] = {
    {3875, "GRENZEN", 0, [](TSignLayoutMenu& m) { if (RunSignSizeDialog()) m.made = 0; }},
    {3810, "_AUTOSCHILDAUSW", 0, [](TSignLayoutMenu& m) { m.EditLayout(RunLineLayoutEditor, MadeLines); }},
    {3838, "_SCHILDKOLONNEN", 0, [](TSignLayoutMenu& m) { m.EditLayout(RunColumnLayoutEditor, MadeColumns); }},
    {3854, "_SCHILDMATRIX", MadeSign, [](TSignLayoutMenu& m) { m.MakePlate(); }},
    {4755, "TEXT", MadeSign, [](TSignLayoutMenu&) { TypeOnThePlate(); }},
    {1204, "TEXEDIT", MadeSign, [](TSignLayoutMenu&) { EditSignTexts(); }},
    {3872, "TEXEDIT", MadeSign, [](TSignLayoutMenu&) { EditTextLineRange(&TSignLayoutSettings::SignRange); }, true},
    {3873, "TEXEDIT", MadePlate, [](TSignLayoutMenu&) { EditTextLineRange(&TSignLayoutSettings::PlateRange); }},
    {3874, "OEFFNEN", 0, [](TSignLayoutMenu& m) { m.RunFileMenu(); }},
    {1456, "PARAMETER", 0, [](TSignLayoutMenu& m) { if (RunSignLayoutOptions() && m.made) ApplyWidthFit(); }},
    {1154, "HilfeText", 0, [](TSignLayoutMenu&) { ShowHelpTopic(CommandSignLayout); }},
};

void TSignLayoutMenu::EditLayout(bool (*editor)(), TMade kind)
{
    {
        const TOneUndoStep withSize;
        if (!SignLayoutTables.SignSizeSet && !RunSignSizeDialog()) return;
        if (!editor()) return;
    }
    made = kind;
    MakeSignThePlate(CurrentSignLayout().Size);
    EditSignTexts();
}

void TSignLayoutMenu::MakePlate()
{
    if (!RunPlateMatrixMenu()) return;
    made = MadePlate | (SignLayoutTables.Kind == ColumnLayout ? MadeColumns : MadeLines);
    EditSignTexts();
}

void TSignLayoutMenu::Open()
{
    constexpr int unreadable = 2042;
    const auto file = ChooseFileInKeptFolder(LayoutFolderBlock, ".SLA", 0, OpenExisting);
    if (file.empty()) return;
    auto loaded = SignLayoutOfBytes(ReadWholeFile(file), CurrentSignLayout());
    if (ErrorCode > 0) return;
    if (!loaded) return ErrorBox(unreadable);
    TTextSlot sample;
    sample.line.font = loaded->layout.LayoutFont.str();
    if (ReplaceMissingFonts({&sample, 1})) loaded->layout.LayoutFont = sample.line.font.str();
    if (!loaded->withPlate && !WriteLayoutToTextStore(loaded->layout)) return;
    StoreSignLayout(loaded->layout);
    made = loaded->layout.Kind == ColumnLayout ? MadeColumns : MadeLines;
    if (loaded->withPlate) return MakePlate();
    MakeSignThePlate(loaded->layout.Size);
    ApplyWidthFit();
    DrawLayoutPreview(loaded->layout);
}

void TSignLayoutMenu::Save(TMade what)
{
    const auto file = ChooseFileInKeptFolder(LayoutFolderBlock, ".SLA", 0, SaveAs);
    if (!file.empty()) WriteWholeFile(file, SignLayoutBytes(CurrentSignLayout(), what == MadePlate));
}

void TSignLayoutMenu::RunFileMenu()
{
    constexpr int title = 3816, open = 3817;
    constexpr struct { int text; TMade what; } saved[] = {{3818, MadeLines}, {3819, MadeColumns}, {3820, MadePlate}};
    TPopupMenuRecord menu{.X = ScreenMaxX, .Y = MouseY - 48, .Title = GetProgramText(title), .Entries = {{GetProgramText(open), "OEFFNEN"}}};
    for (const auto& entry : saved) menu.Entries.push_back({GetProgramText(entry.text), "SpeichUnter", made & entry.what ? EntryBlack : MenuUnavailable});
    const int chosen = ShowPopupMenu(menu);
    if (chosen == 1) Open();
    if (chosen > 1) Save(saved[chosen - 2].what);
}

void TSignLayoutMenu::Run()
{
    constexpr int title = 3871;
    const THelpAbout help(CommandSignLayout);
    TPopupMenuRecord menu{.X = ScreenMaxX, .Y = MouseY - 48, .Title = GetProgramText(title),
                          .HintLines = {GetProgramText(3868), GetProgramText(3869), GetProgramText(3870)}, .DimBackground = false};
    TextFramesShown = true;                   // all that shows of a layout without texts
    while (!CloseRequested) {
        ButtonBarMode = ViewButtons;
        menu.Entries.clear();
        for (const auto& entry : Entries) menu.Entries.push_back({GetProgramText(entry.text), entry.icon, IsAvailable(entry) ? EntryBlack : MenuUnavailable});
        const int chosen = ShowPopupMenu(menu);
        if (chosen <= 0) return;
        Entries[chosen - 1].run(*this);
        ReportCamError();
        ErrorCode = 0;
    }
}

}  // namespace

void RunAutomaticSignDialog() { TSignLayoutMenu().Run(); }
