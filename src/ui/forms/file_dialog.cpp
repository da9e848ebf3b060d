#include "ui/forms/file_dialog.h"

#include <algorithm>
#include <vector>

#include "platform/dialogs.h"
#include "services/current_command.h"
#include "services/file_handles.h"
#include "services/folders.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "ui/drawing.h"
#include "ui/file_browser.h"
#include "ui/forms/file_note.h"
#include "ui/main_window.h"
#include "ui/thumbnails.h"

constinit bool FileDialogOpen = false;
constinit TFileAnswer LastFileAnswer = FileNotAsked;
std::string LastChosenFile;
std::span<TText<50>> (*FileNoteProc)() = [] { return std::span<TText<50>>(); };

namespace {

// --- kinds of files ------------------------------------------------------------------------------

struct TDialogKind {
    int kind;
    bool preview = false;
    struct { std::string_view name, patterns; int text = 0; } filters[12] = {};       // a text where the name has words
};

constexpr TDialogKind Kinds[] = {
    { 1, true, {{"Merowa-Data LG1, H2R", "*.lg1;*.h2r"}, {"LG1", "*.lg1"}, {"H2R", "*.h2r"}}},
    { 2, true, {{"LG1", "*.lg1"}}},
    { 3, true, {{"H2R", "*.h2r"}}},
    { 4, true, {{"Merowa-Data SLD, LG1, H2R", "*.sld;*.lg1;*.h2r"}, {"SLD", "*.sld"}, {"LG1", "*.lg1"}, {"H2R", "*.h2r"}}},
    { 5, true, {{"PLI", "*.pli"}}},
    { 6, true, {{"HRL", "*.hrl"}}},
    { 7, true, {{"PCX", "*.pcx"}}},
    { 8, true, {{"PCX, TIF, BMP", "*.pcx;*.tif;*.bmp"}, {"PCX", "*.pcx"}, {"TIF", "*.tif"}, {"BMP", "*.bmp"}}},
    { 9, false, {{"Postscript Vector EPS, AI", "*.eps;*.ai"}, {"EPS", "*.eps"}, {"AI ", "*.ai"}}},
    {11, false, {{"WZB", "*.wzb"}}},
    {12, false, {{"PFB", "*.pfb"}}},
    {13, true, {{"Merowa Relief HRP(packed), HRL(unpacked)", "*.hrp;*.hrl"}, {"HRP", "*.hrp"}, {"HRl", "*.hrl"}}},
    {14, true, {{"Merowa Project PRO, SLD, LG1, H2R", "*.pro;*.sld;*.lg1;*.h2r"}, {"PRO", "*.pro"}, {"SLD", "*.sld"}, {"LG1", "*.lg1"},
            {"H2R", "*.h2r"}}},
    {15, true, {{"PCX, BMP, GIF, JPG, JPEG, TIF, TIFF", "*.pcx;*.bmp;*.gif;*.jpg;*.jpeg;*.tif;*.tiff"}, {"PCX", "*.pcx"}, {"BMP", "*.bmp"},
            {"GIF", "*.gif"}, {"JPG", "*.jpg;*.jpeg"}, {"TIF", "*.tif;*.tiff"}}},
    {16, true, {{"HRL, HRP, PCX, BMP, GIF, JPG, JPEG", "*.hrl;*.hrp;*.pcx;*.bmp;*.gif;*.jpg;*.jpeg"}, {"HRL", "*.hrl"}, {"HRP", "*.hrp"},
            {"PCX", "*.pcx"}, {"BMP", "*.bmp"}, {"GIF", "*.gif"}, {"JPG", "*.jpg;*.jpeg"}}},
    {17, false, {{"AKV", "*.akv"}}},
    {18, true, {{"Relief HRL, HRP, HRS, RLF", "*.hrl;*.hrp;*.hrs;*.rlf"}, {"HRL", "*.hrl"}, {"HRP", "*.hrp"}, {"HRS", "*.hrs"}, {"RLF", "*.rlf"}}},
    {19, false, {{"HPGL PLT, HPG", "*.plt;*.hpg"}, {"PLT", "*.plt"}, {"HPG", "*.hpg"}}},
    {20, true, {{"Prograv SOR", "*.sor"}}},
    {21, false, {{"BMP, GIF, JPG", "*.bmp;*.gif;*.jpg"}, {"BMP", "*.bmp"}, {"GIF", "*.gif"}, {"JPG", "*.jpg"}}},
    {22, true, {
            {"BMP, GIF, JPG, JPEG, TIF, TIFF, PCX, STL, DXF, HRL, HRP, RLF", "*.bmp;*.gif;*.jpg;*.jpeg;*.tif;*.tiff;*.pcx;*.stl;*.dxf;*.hrl;*.hrp;*.hrs;*.rlf"},
            {"BMP - Windows Bitmap", "*.bmp"}, {"GIF - CompuServ Bitmap", "*.gif"}, {"JPG - JPEG Bitmap", "*.jpg;*.jpeg"},
            {"TIF - TIFF Bitmap", "*.tif;*.tiff"}, {"PCX - Paintbrush Bitmap", "*.pcx"}, {"", "*.stl", 6320},
            {"DXF - AutoCAD 3D-Face", "*.dxf"}, {"", "*.hrl", 6321}, {"", "*.hrp", 6322},
            {"RLF - LANG Relief", "*.rlf"}}},
    {23, false, {{"CNC, MES", "*.cnc;*.mes"}, {"", "*.cnc", 6323}, {"", "*.mes", 6324}}},
    {24, false, {{"NC, DXF", "*.nc;*.dxf"}, {"", "*.nc", 6325}, {"", "*.dxf", 6326}}},
    {25, false, {{"ASC, DXF, IBL, MF", "*.asc;*.dxf;*.ibl;*.mf"}, {"", "*.asc", 6327}, {"", "*.dxf", 6328},
            {"", "*.ibl", 6329}, {"MF  - Scantech Meta", "*.mf"}}},
    {26, false, {{"JPG, JPEG, AVI, mpg, MOV, mp4", "*.jpg;*.jpeg;*.avi;*.mpg;*.mov;*.mp4"}, {"JPG - JPEG Bitmap", "*.jpg;*.jpeg"},
            {"AVI - AVI-Movie", "*.avi"}, {"mpg - mgg-Movie", "*.mpg"}, {"MOV - MOV-Movie", "*.MOV"}, {"mp4 - mp4-Movie", "*.mp4"}}},
    {27, true, {{"BMP, GIF, JPG, JPEG, PCX, TIF, TIFF, HRL, HRP, RLF", "*.bmp;*.gif;*.jpg;*.jpeg;*.tif;*.tiff;*.pcx;*.hrl;*.hrp;*.hrs;*.rlf"},
            {"BMP - Windows Bitmap", "*.bmp"}, {"GIF - CompuServ Bitmap", "*.gif"}, {"JPG - JPEG Bitmap", "*.jpg;*.jpeg"},
            {"TIF - TIFF Bitmap", "*.tif;*.tiff"}, {"PCX - Paintbrush Bitmap", "*.pcx"}, {"", "*.hrl", 6321},
            {"", "*.hrp", 6322}, {"RLF - LANG Relief", "*.rlf"}}},
    {28, false, {{"SLD, LG1, H2R, AI, EPS, PLT, DXF, WMF", "*.sld;*.lg1;*.h2r;*.ai;*.eps;*.plt;*.dxf;*.wmf"}, {"SLD - Merowa", "*.sld"},
            {"LG1 - LANG", "*.lg1"}, {"H2R - Merowa", "*.h2r"}, {"AI  - Adobe Illustrator", "*.ai"}, {"EPS - Adobe Illustrator", "*.eps"},
            {"PLT - HP-GL", "*.plt"}, {"DXF - AutoCAD", "*.dxf"}, {"WMF - Windows", "*.wmf"}}},
    {29, false, {{"", "*.pdf;*.ai", 6330}, {"Adobe Illustrator", "*.ai"}, {"pdf", "*.pdf"}}},
    {30, false, {{"STL, DXF", "*.stl;*.dxf"}, {"", "*.stl", 6320}, {"DXF - AutoCAD 3D-Face", "*.dxf"}}},
    {31, false, {{"DOC, ASC, FIA", "*.doc;*.asc;*.fia"}, {"DOC", "*.doc"}, {"ASC", "*.asc"}, {"FIA", "*.fia"}}},
};

// --- what one call offers ------------------------------------------------------------------------

struct TFileChoice {
    std::vector<TFileDialogFilter> filters;
    bool preview = false;
};

TFileChoice ChoiceOf(int kind, std::string_view defaultExtension)
{
    TFileChoice choice;
    if (const auto* known = std::ranges::find(Kinds, kind, &TDialogKind::kind); known != std::end(Kinds)) {
        choice.preview = known->preview;
        for (const auto& filter : known->filters)
            if (!filter.patterns.empty())
                choice.filters.push_back({filter.text ? GetProgramText(filter.text) : std::string(filter.name), std::string(filter.patterns)});
        return choice;
    }
    const std::string extension = kind == 0 || kind == 10 ? TrimTrailingBlanks(defaultExtension) : "";
    if (extension.empty() || extension == ".*") choice.filters = {{"*.*", "*.*"}};
    else choice.filters = {{extension.substr(1, 3), "*" + extension}};
    choice.preview = kind == 0 && HasThumbnail(extension);
    return choice;
}

bool Lists(const TFileChoice& choice, std::string_view extension)
{
    const std::string pattern = '*' + std::string(extension) + ';';
    const auto hasIt = [&](const TFileDialogFilter& filter) { return (UpperCaseGerman(filter.patterns) + ';').find(pattern) != std::string::npos; };
    return std::ranges::any_of(choice.filters, hasIt);
}
bool Accepts(const TFileChoice& choice, std::string_view extension) { return Lists(choice, ".*") || Lists(choice, ".???") || Lists(choice, extension); }

// Callers compare extensions in capitals. On the disk a file keeps its own letters.
std::string WithCapitalExtension(std::string_view file)
{
    const TFileName name = SplitFileName(file);
    return name.folder + name.base + UpperCaseGerman(name.extension);
}

bool MayReplace(const TFileChoice& choice, std::string_view file)
{
    const TFileName name = SplitFileName(WithCapitalExtension(file));
    return !Accepts(choice, name.extension) || !FileExistsPlain(file) || AskYesNoTwoLines(name.base + name.extension, GetProgramText(QuestionOverwrite));
}

// --- the panel below the files -------------------------------------------------------------------

enum TPanelButton { EditButton, ProjectButton, LibraryButton };


bool MayHaveNote(const TFileChoice& choice)        // drawings, tool libraries and parameter sets
{
    return Lists(choice, ".SLD") || Lists(choice, ".WZB") || Lists(choice, ".AKV");
}

std::span<TText<50>> NoteToStore(const TFileChoice& choice)
{
    return choice.filters.size() == 1 && MayHaveNote(choice) ? FileNoteProc() : std::span<TText<50>>();
}

TFileDialogPanel PanelFor(const TFileChoice& choice, std::span<const TText<50>> note, bool save)
{
    return {
        .noteShown = save ? !note.empty() : MayHaveNote(choice),
        .noteCaption = GetProgramText(2824, -29),
        .note = TextOfNote(note),
        .noteEditable = !note.empty(),
        .noteOf = save ? nullptr : ReadFileNote,
        .previewCaption = GetProgramText(3297, -12),
        .previewOn = true,
        .previewPossible = choice.preview && !save,
        .preview = [](TCanvas& canvas, const std::string& file) { DrawThumbnail(canvas, file); },
        .buttons = {{GetProgramText(3298, -12), !note.empty()}, {GetProgramText(3299, -12), DirectoryThere(ProjectFolder())}, {GetProgramText(2044, -20)}},
        .pressed = [](int button, std::string& text, const std::string&) { return button != EditButton || (RunNoteEditor(text), false); },
    };
}

// --- the dialog, again and again until there is a file or the user gives up --------------------------

std::string FolderOf(const std::string& file) { return DirectoryThere(file) && !file.ends_with('\\') ? file + '\\' : ExtractFileFolder(file); }

std::string AskForFile(TFileDialogRequest& request)
{
    for (;;) {
        if (const auto file = ChooseFile(request)) return *file;
        if (request.closedBy < 0) return {};
        if (request.closedBy == ProjectButton) {
            request.file = ProjectFolder();
            continue;
        }
        request.file = FolderOf(request.file);
        if (!request.save) request.panel->note.clear();    // it was the chosen file's
        const std::string file = BrowseLibrary(request.file, request.filters[request.filter].patterns);
        if (CloseRequested) return {};
        if (!file.empty() && (!request.save || request.mayChoose(file))) return file;
    }
}

std::string TitleOf(TFileDialogMode mode)
{
    switch (mode) {
    case SaveAs: return GetProgramText(739, -12);
    case OpenToDelete: return GetProgramText(3375, -20);
    case OpenToCopy: return GetProgramText(3373, -20);
    default: return GetProgramText(598, -29);
    }
}

TFileDialogRequest RequestFor(const TFileChoice& choice, std::string_view initialName, TFileDialogMode mode)
{
    const bool save = mode == SaveAs;
    return {
        .save = save,
        .title = TitleOf(mode),
        .file = initialName.empty() ? DataFolder : std::string(initialName),
        .filters = choice.filters,
        .acceptText = save ? GetProgramText(739, -12) : GetProgramText(598, -29),
        .cancelText = GetProgramText(668, -12),
        .typesText = GetProgramText(3295, -12),
        .nameText = GetProgramText(3296, -12),
        .folderText = save ? GetProgramText(739, -12) : GetProgramText(3304, -12),
        .mayChoose = save ? [choice](const std::string& file) { return MayReplace(choice, file); } : std::function<bool(const std::string&)>(),
    };
}

}  // namespace

std::string RunFileDialog(std::string_view initialName, std::string_view defaultExtension, int kind, TFileDialogMode mode)
{
    const TFileChoice choice = ChoiceOf(kind, defaultExtension);
    const auto note = mode == SaveAs ? NoteToStore(choice) : std::span<TText<50>>();
    TFileDialogRequest request = RequestFor(choice, initialName, mode);
    request.panel = PanelFor(choice, note, mode == SaveAs);

    if (MouseState() != MouseNone) WaitMouseRelease();     // the dialog would get that event, and the button would seem to stay down
    FileDialogOpen = true;
    DimScreen(80);
    const std::string file = WithCapitalExtension(AskForFile(request));
    UndimScreen();
    FileDialogOpen = false;
    WaitMouseRelease();
    ClearKeyBuffer();

    LastFileAnswer = FileRefused;
    if (file.empty()) return {};
    if (!Accepts(choice, SplitFileName(file).extension)) {
        constexpr int messageExpected = 7640, renameDrillFiles = 7720;
        auto text = GetProgramText(1091, -29) + "\r\n" + GetProgramText(messageExpected) + ' ' + UpperCaseGerman(choice.filters.front().patterns);
        if (defaultExtension == ".NCD") text += "\r\n" + GetProgramText(renameDrillFiles);         // they have many endings
        InfoBox(text);
        return {};
    }
    if (!note.empty()) SetNote(note, request.panel->note);
    LastFileAnswer = FileChosen;
    LastChosenFile = file;
    return file;
}

std::string ChooseFileInKeptFolder(int folderBlock, std::string_view defaultExtension, int kind, TFileDialogMode mode)
{
    const auto kept = GetParamPart<TText<255>>(folderBlock).str();
    const auto name = RunFileDialog(FolderThere(kept) ? kept : ExpandPath(""), defaultExtension, kind, mode);
    if (!name.empty()) PutParamPart(folderBlock, TText<255>(ExtractFileFolder(name)));
    return name;
}

std::string AskFileToOpen(int folderBlock, std::string_view defaultExtension, int kind)
{
    return ChooseFileInKeptFolder(folderBlock, defaultExtension, kind, OpenExisting);
}
