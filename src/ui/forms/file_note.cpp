#include "ui/forms/file_note.h"

#include <algorithm>
#include <array>
#include <vector>

#include "platform/dialogs.h"
#include "platform/form.h"
#include "services/byte_reader.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/system.h"
#include "services/text_records.h"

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

namespace {

struct TNoteInFile { std::string_view extension; int64_t skipped; };
constexpr TNoteInFile NotesInFiles[] = {{".SLD", offsetof(TTextStoreHeader, note)}, {".WZB", 0}, {".AKV", 0}};

std::string ReadProjectNote(std::string_view bytes)        // one text in place of four
{
    constexpr uint16_t withNote = 2;
    constexpr size_t titleLength = 78, noteLength = 200;
    TByteReader in{bytes};
    const bool noted = Read<uint16_t>(in) == withNote;
    ReadBytes(in, titleLength);
    std::string text;
    for (const char character : ReadBytes(in, noteLength))
        if (character != '\r') text += character;
    return noted ? JoinedLines(LinesOf(TrimTrailingBlanks(TextFromAnsi(text)))) : std::string();
}

}  // namespace

std::string ReadFileNote(std::string_view file)
{
    char start[sizeof(TTextStoreHeader)];                  // no note lies further inside
    size_t count = 0;
    TDiskFile in;
    if (OpenFile(in, file, TFileAccess::Read) != StatusDone || ReadFile(in, start, count) != StatusDone) return {};
    const std::string_view bytes(start, count);
    const std::string extension = UpperCaseGerman(SplitFileName(file).extension);
    if (extension == ".PRO") return ReadProjectNote(bytes);

    const auto* place = std::ranges::find(NotesInFiles, extension, &TNoteInFile::extension);
    if (place == std::end(NotesInFiles)) return {};
    TByteReader reader{bytes};
    ReadBytes(reader, place->skipped);
    auto note = Read<std::array<TNoteLine, FileNoteLines>>(reader);
    if (reader.failed || std::ranges::any_of(note, [](const TNoteLine& line) { return line.length > FileNoteLength; })) return {};
    constexpr size_t versionAt = offsetof(TTextStoreHeader, version);
    if (extension == ".SLD" && bytes[versionAt] < 9)       // older drawings have the program's own characters
        for (TNoteLine& line : note) line = TextToAnsi(line);
    return TextOfNote(note);
}

bool RunNoteEditor(std::string& text)
{
    TForm form(460, 178, GetProgramText(3305));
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
            confirmed = ShowMessageBox(GetProgramText(1170), GetProgramText(3306), TBoxIcon::Question, TBoxButtons::YesNo) == TBoxAnswer::Yes;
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
