#include "ui/forms/text_editor.h"

#include <algorithm>

#include "platform/character_set.h"
#include "platform/dialogs.h"
#include "platform/form.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/system.h"
#include "services/whole_files.h"
#include "ui/drawing.h"
#include "ui/main_window.h"

namespace {

class TTextEditor {
public:
    TTextEditor(std::string_view name, int width, int height);
    bool Run(int cursor);                              // true when the text was changed

private:
    void BuildMenus();
    void BuildSearchBar();
    void Arrange(int width, int height);
    void UpdateMenuStates();
    bool MayClose();

    bool Load(const std::string& name);
    bool Save(const std::string& name);
    void Open();
    void SaveUnder();

    void ShowSearch(bool shown, bool withReplacement);
    std::vector<int> HitsFrom(int start) const;
    bool SearchNext();
    void ReplaceNext();
    void ReplaceAll();

    std::string file;
    bool isUtf8 = false;                               // the file came so, and stays so
    TForm form;
    int text = 0;
    struct { int undo, cut, copy, paste, remove, selectAll; } items{};
    struct { int word, next, matchCase, replacement, replace, replaceAll; } search{};
    bool searching = false, replacing = false;
    struct { int width, height; } size{};
};

std::string Word(int number) { return GetProgramText(number, -20); }

void ShowFileError(int number, const std::string& name)
{
    ShowMessageBox(Word(3382), Word(3382) + ":\r" + Word(number) + "\r" + ShownPath(name), TBoxIcon::Warning);
}

TTextEditor::TTextEditor(std::string_view name, int width, int height)
    : file(name), form(width, height, GetProgramText(1651, -16) + " - [" + ShownPath(file) + "]", true)
{
    text = form.Memo({0, 0, width, height}, {}, false, [this] { UpdateMenuStates(); });
    BuildSearchBar();
    BuildMenus();
    const int left = std::max(SidePanelX - 1 - width, 0), top = WorkTop + 4;
    form.SetPlace({left, top, left + width, top + height});        // the menus have made it higher
    form.OnResize([this](int w, int h) { Arrange(w, h); });
    form.OnClose([this] { return MayClose(); });
    Load(file);
    form.SetModified(text, false);
    Arrange(width, height);
    UpdateMenuStates();
    form.Focus(text);
}

bool TTextEditor::Run(int cursor)
{
    if (cursor > 0) form.SelectText(text, {cursor, 0});
    form.Run();
    return form.Modified(text);
}

void TTextEditor::BuildMenus()
{
    const auto edit = [this](TEditCommand command) { return [this, command] { form.Do(text, command), UpdateMenuStates(); }; };
    const int files = form.Menu(GetProgramText(692, -19));
    form.MenuItem(files, GetProgramText(747, -8), "Ctrl+N", [this] { form.SetText(text, {}), form.SetModified(text, true); });
    form.MenuItem(files, GetProgramText(598, -29), "Ctrl+O", [this] { Open(); });
    form.MenuItem(files, GetProgramText(597, -29), "Ctrl+S", [this] { SaveUnder(); });
    form.MenuLine(files);
    form.MenuItem(files, GetProgramText(3601), {}, [this] { form.SetUpPrinter(); });
    form.MenuItem(files, GetProgramText(756), "Ctrl+P", [this] { form.Print(text, file); });
    form.MenuLine(files);
    form.MenuItem(files, Word(3369), {}, [this] { form.Close(0); });

    const int edits = form.Menu(Word(3370));
    items.undo = form.MenuItem(edits, Word(3371), "Ctrl+Z", edit(TEditCommand::Undo));
    form.MenuLine(edits);
    items.cut = form.MenuItem(edits, Word(3372), "Ctrl+X", edit(TEditCommand::Cut));
    items.copy = form.MenuItem(edits, Word(3373), "Ctrl+C", edit(TEditCommand::Copy));
    items.paste = form.MenuItem(edits, Word(3374), "Ctrl+V", edit(TEditCommand::Paste));
    items.remove = form.MenuItem(edits, Word(3375), "Ctrl+Del", edit(TEditCommand::Delete));
    form.MenuLine(edits);
    form.MenuItem(edits, Word(3376), "Ctrl+F", [this] { ShowSearch(true, false); });
    form.MenuItem(edits, Word(3377), "F3", [this] { form.Text(search.word).empty() ? ShowSearch(true, false) : (void)SearchNext(); });
    form.MenuItem(edits, Word(3378), "Ctrl+R", [this] { ShowSearch(true, true); });
    form.MenuLine(edits);
    items.selectAll = form.MenuItem(edits, Word(3379), "Ctrl+A", edit(TEditCommand::SelectAll));
}

void TTextEditor::UpdateMenuStates()
{
    const std::pair<int, TEditCommand> states[] = {
        {items.undo, TEditCommand::Undo}, {items.cut, TEditCommand::Cut}, {items.copy, TEditCommand::Copy}, {items.paste, TEditCommand::Paste},
        {items.remove, TEditCommand::Delete}, {items.selectAll, TEditCommand::SelectAll},
    };
    for (const auto& [item, command] : states) form.Enable(item, form.CanDo(text, command));
}

// --- files ---------------------------------------------------------------------------------------

bool TTextEditor::MayClose()
{
    if (!form.Modified(text)) return true;
    switch (ShowMessageBox(Word(3380), GetProgramText(3381), TBoxIcon::Question, TBoxButtons::YesNoCancel)) {
    case TBoxAnswer::Yes: return Save(file);
    case TBoxAnswer::No: return true;
    default: return false;
    }
}

bool TTextEditor::Load(const std::string& name)
{
    std::string bytes;
    const bool read = ReadAll(name, bytes) == StatusDone;
    if (name == file) isUtf8 = IsUtf8File(bytes);
    if (read) form.SetFileText(text, Utf8OfFile(bytes));
    else ShowFileError(3383, name);
    return read;
}

bool TTextEditor::Save(const std::string& name)
{
    const int errorBefore = ErrorCode;                 // the user is told here
    const bool written = WriteWholeFile(name, isUtf8 ? form.FileText(text) : FileOfUtf8(form.FileText(text)));
    if (!written) ShowFileError(3384, name);
    ErrorCode = errorBefore;
    return written;
}

TFileDialogRequest TextFileRequest(std::string_view near)
{
    return {.file = ExtractFileFolder(ExpandPath(near)), .filters = {{Word(3385) + " (*.txt)", "*.txt"}, {Word(3386), "*.*"}},
            .cancelText = GetProgramText(668, -12)};
}

void TTextEditor::Open()                               // the text comes into this file when the user keeps it at the end
{
    TFileDialogRequest request = TextFileRequest(file);
    request.title = request.acceptText = GetProgramText(598, -29);
    const auto chosen = ChooseFile(request);
    if (chosen && Load(*chosen)) form.SetModified(text, true);
}

void TTextEditor::SaveUnder()
{
    TFileDialogRequest request = TextFileRequest(file);
    request.save = true;
    request.title = GetProgramText(597, -29);
    request.acceptText = GetProgramText(739, -12);
    const auto withExtension = [](const std::string& name) { return SplitFileName(name).extension.empty() ? name + ".txt" : name; };
    request.mayChoose = [&](const std::string& name) {
        const TFileName parts = SplitFileName(withExtension(name));
        return !FileExistsPlain(withExtension(name)) || AskYesNoTwoLines(parts.base + parts.extension, GetProgramText(QuestionOverwrite));
    };
    if (const auto chosen = ChooseFile(request)) Save(withExtension(*chosen));
}

// --- searching: a bar below the text -------------------------------------------------------------

void TTextEditor::BuildSearchBar()
{
    search.word = form.Edit({});
    search.next = form.Button({}, Word(3377), [this] { SearchNext(); }, true);
    search.matchCase = form.Check({}, GetProgramText(3602));
    search.replacement = form.Edit({});
    search.replace = form.Button({}, GetProgramText(3603), [this] { ReplaceNext(); });
    search.replaceAll = form.Button({}, GetProgramText(3604), [this] { ReplaceAll(); });
    form.OnKey([this](const InputEvent& event) {       // Esc leaves the search first, then the editor
        const bool leaves = searching && event.character == KeyEscape;
        if (leaves) ShowSearch(false, false);
        return leaves;
    });
}

void TTextEditor::Arrange(int width, int height)
{
    constexpr int margin = 8, row = 28, button = 110, check = 175;
    size = {width, height};
    const int bar = searching ? (replacing ? 2 : 1) * (row + margin) + margin : 0, top = height - bar + margin;
    form.Move(text, {0, 0, width, height - bar});
    const int buttons = width - check - button - 2 * margin;
    const auto place = [&](int control, bool shown, int left, int y, int right) {
        form.Show(control, shown);
        form.Move(control, {left, y, right, y + row - 2});
    };
    place(search.word, searching, margin, top, buttons - margin);
    place(search.next, searching, buttons, top, buttons + button);
    place(search.matchCase, searching, buttons + button + margin, top, width - margin);
    const int below = top + row + margin;
    place(search.replacement, searching && replacing, margin, below, buttons - margin);
    place(search.replace, searching && replacing, buttons, below, buttons + button);
    place(search.replaceAll, searching && replacing, buttons + button + margin, below, buttons + 2 * button + margin);
}

void TTextEditor::ShowSearch(bool shown, bool withReplacement)
{
    searching = shown;
    replacing = withReplacement;
    Arrange(size.width, size.height);
    form.Focus(shown ? search.word : text);
}

std::vector<int> TTextEditor::HitsFrom(int start) const
{
    const bool exact = form.Checked(search.matchCase);
    const auto compared = [&](int control) { return exact ? form.Text(control) : UpperCaseGerman(form.Text(control)); };
    const std::string all = compared(text), word = compared(search.word);
    std::vector<int> hits;
    if (word.empty()) return hits;
    for (size_t at = all.find(word, start); at != all.npos; at = all.find(word, at + word.size())) hits.push_back(int(at));
    return hits;
}

bool TTextEditor::SearchNext()
{
    const auto selected = form.Selection(text);
    const auto hits = HitsFrom(selected.length > 0 ? selected.start + selected.length : 0);
    if (hits.empty()) SystemBeep(BeepInformation);
    else form.SelectText(text, {hits[0], int(form.Text(search.word).size())});
    return !hits.empty();
}

void TTextEditor::ReplaceNext()
{
    if (!SearchNext()) return;
    const int start = form.Selection(text).start;
    const std::string replacement = form.Text(search.replacement);
    form.ReplaceSelection(text, replacement);
    form.SelectText(text, {start, int(replacement.size())});
}

void TTextEditor::ReplaceAll()
{
    const auto hits = HitsFrom(0);
    const int length = int(form.Text(search.word).size());
    for (auto hit = hits.rbegin(); hit != hits.rend(); ++hit) {    // from the end, so that the places before it stay
        form.SelectText(text, {*hit, length});
        form.ReplaceSelection(text, form.Text(search.replacement));
    }
}

}  // namespace

bool EditTextFile(std::string_view file, int width, int lines, int cursor)
{
    constexpr int characterWidth = 8, lineHeight = 16;
    const int room = WorkBottom - WorkTop - 8;
    DimScreen(80);
    const bool changed = TTextEditor(file, std::min(ScreenMaxX, characterWidth * width), lines > 0 ? std::min(lineHeight * lines, room) : room).Run(cursor);
    UndimScreen();
    UpdateMouseState();
    return changed;
}

// --- lines in parts ------------------------------------------------------------------------------

std::vector<std::string> SplitAtChar(std::string_view text, char separator)
{
    constexpr size_t most = 41;
    std::vector<std::string> parts;
    while (!text.empty() && parts.size() < most) {
        const size_t end = std::min(text.find(separator), text.size());
        parts.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return parts;
}
