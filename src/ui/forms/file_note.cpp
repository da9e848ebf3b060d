#include "ui/forms/file_note.h"

#include <algorithm>
#include <vector>

#include "platform/dialogs.h"
#include "platform/form.h"
#include "shell/services/program_texts.h"
#include "shell/services/quiet_files.h"
#include "shell/services/system.h"
#include "shell/services/text_records.h"

using TNoteLine = TText<FileNoteLength>;

namespace {

std::vector<std::string> LinesOf(std::string_view text)            // the empty ones at the end don't count
{
    std::vector<std::string> lines;
    for (size_t at = 0; at <= text.size();) {
        const size_t end = std::min(text.find('\n', at), text.size());
        lines.emplace_back(text.substr(at, end - at));
        at = end + 1;
    }
    while (!lines.empty() && TrimTrailingBlanks(lines.back()).empty()) lines.pop_back();
    return lines;
}

std::string JoinedLines(const std::vector<std::string>& lines)
{
    std::string text;
    for (size_t i = 0; i < lines.size(); i++) text += (i ? "\n" : "") + lines[i];
    return text;
}

}  // namespace

std::string TextOfNote(std::span<const TNoteLine> note)
{
    std::string text;
    for (const TNoteLine& line : note) text += TextFromAnsi(line) + '\n';
    return JoinedLines(LinesOf(text));
}

void SetNote(std::span<TNoteLine> note, std::string_view text)
{
    auto lines = LinesOf(text);
    lines.resize(note.size());
    for (size_t i = 0; i < note.size(); i++) note[i] = TextToAnsi(lines[i]);
}

std::string ReadFileNote(std::string_view file)
{
    const std::string extension = UpperCaseGerman(SplitFileName(file).extension);
    const bool drawing = extension == ".SLD";
    if (!drawing && extension != ".WZB" && extension != ".AKV") return {};

    TRecordFile in{std::string(file)};
    TTextStoreHeader header;
    const int skipped = drawing ? 0 : int(offsetof(TTextStoreHeader, note));       // the others begin with the note
    const int wanted = int(sizeof header) - skipped;
    int count = wanted;
    if (OpenRecordFile(in, 1, ModeRead) != StatusDone || ReadRecordBlock(in, reinterpret_cast<char*>(&header) + skipped, count) != StatusDone) return {};
    const bool whole = count == wanted && std::ranges::all_of(header.note, [](const TNoteLine& line) { return line.length <= FileNoteLength; });
    if (!whole) return {};
    if (drawing && header.version < 9)                                             // older drawings have the program's own characters
        for (TNoteLine& line : header.note) line = TextToAnsi(line);
    return TextOfNote(header.note);
}

bool RunNoteEditor(std::string& text)
{
    Form form(460, 178, GetProgramText(3305));
    const int memo = form.Memo({12, 12, 448, 126}, text);
    bool confirmed = false;
    const auto leave = [&](bool confirm) {
        confirmed = confirm;
        form.Close(confirm);
    };
    form.Button({256, 140, 348, 168}, GetProgramText(192, -8), [&] { leave(true); }, true);
    form.Button({356, 140, 448, 168}, GetProgramText(668, -12), [&] { leave(false); });
    form.OnClose([&] {
        if (!confirmed) return true;
        auto lines = LinesOf(form.Text(memo));
        const bool tooLong = lines.size() > FileNoteLines || std::ranges::any_of(lines, [](const std::string& line) { return line.size() > FileNoteLength; });
        if (tooLong) {
            SystemBeep(BeepQuestion);
            confirmed = ShowMessageBox(GetProgramText(1170), GetProgramText(3306), BoxIcon::Question, BoxButtons::YesNo) == BoxAnswer::Yes;
            if (!confirmed) return false;
            lines.resize(std::min(lines.size(), size_t(FileNoteLines)));
            for (auto& line : lines) line.resize(std::min(line.size(), size_t(FileNoteLength)));
        }
        text = JoinedLines(lines);
        return true;
    });
    form.Focus(memo);
    return form.Run();
}
