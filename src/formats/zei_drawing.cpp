#include "formats/zei_drawing.h"

#include <algorithm>

#include "fonts/editor/glyph_view.h"
#include "fonts/zei_font.h"
#include "formats/exported.h"
#include "services/file_handles.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "store/file_changes.h"
#include "store/path_header.h"
#include "store/raw_curves.h"
#include "ui/forms/file_dialog.h"
#include "ui/widgets/status_message.h"

namespace {

constexpr std::string_view Extension = ".ZEI", LettersOfProject = "SA5432167890BCDEFGHIJKLMNOPQRTUVWXYZ";
constexpr size_t LongestStem = 6;

std::string NumberedFile(const std::string& stem, size_t number) { return stem + ZeroPaddedLongText(int64_t(number), 2) + std::string(Extension); }

std::string StemOf(std::string_view name, size_t length)
{
    const auto parts = SplitFileName(name);
    return parts.folder + parts.base.substr(0, length);
}

char LetterOfPath(int index)
{
    constexpr std::string_view letters = "1234567890ASBCDEFGHIJKLMNOPQRTUVWXY";
    return size_t(index) < letters.size() ? letters[index] : 'Z';
}

// Files that a longer drawing left behind the new ones go: a machine would go on with them.
bool WriteRowsOfFiles(const std::map<std::string, TVectorArray>& recordsOfStems)
{
    std::vector<TFileContent> files;
    std::vector<std::string> stale;
    for (const auto& [stem, records] : recordsOfStems) {
        const auto row = BuildZeiFromVectors(records);
        if (!row) {
            ErrorBox(MessageTooMuchData);
            return Fail(ErrorAborted);
        }
        size_t number = 1;
        for (const auto& bytes : *row) files.push_back({NumberedFile(stem, number++), bytes});
        while (FileThere(NumberedFile(stem, number))) stale.push_back(NumberedFile(stem, number++));
    }
    const auto existing = std::ranges::find_if(files, [](const auto& file) { return FileThere(file.name); });
    if (files.empty() || (existing != files.end() && !AskYesNoTwoLines(existing->name, GetProgramText(QuestionOverwrite)))) return Fail(ErrorAborted);
    if (!std::ranges::all_of(files, [](const auto& file) { return WriteExportFile(file.name, file.bytes); })) return false;
    std::ranges::for_each(stale, DeleteFileIfThere);
    ShowStatusMessage(files.back().name);
    return true;
}

TVectorArray LinesOf(const TImportedGlyph& glyph) { return ResolveRawRecords(glyph.records, 0.001f, RawStartsStay); }

// False: one of its files is damaged. One may hold nothing, as of a hole that the tool couldn't mill.
bool AppendPath(TVectorArray& records, const std::string& stem, int& paths)
{
    TVectorArray points;
    for (size_t number = 1; FileThere(NumberedFile(stem, number)); number++) {
        const auto table = LoadZeiTable(ReadWholeFile(NumberedFile(stem, number)));
        if (table.damaged) return false;
        const auto lines = LinesOf(table.glyphs[ZeiDrawingCharacter]);
        Append(points, lines);
    }
    if (points.empty()) return true;
    const int index = paths++;
    TToolRecord tool{.FEt = 0, .Off = 0, .FrS = 0, .FWi = 0, .SnR = 2, .VXY = 2, .EVZ = 1, .Spd = 0, .WSt = uint16_t(index + 1), .ToolColor = uint8_t(index)};
    tool.FrText = "ZEI Projekt";
    const bool hasFlatLines = std::ranges::find(points, KindPoint, &TVectorRecord::kind) != points.end();       // which tell nothing of their depth
    if (!hasFlatLines)
        for (const auto& r : points) tool.FEt = std::max(+tool.FEt, +r.z);
    const size_t start = StartPathHeader(records, index, tool, 0);
    Append(records, points);
    FinishPathHeader(records, start);
    return true;
}

}  // namespace

bool WriteZeiDrawing(const TVectorArray& records, std::string_view name) { return WriteRowsOfFiles({{StemOf(name, LongestStem), records}}); }

// Paths with the same letter follow each other in its files.
bool WriteZeiProject(const TVectorArray& records, std::string_view name)
{
    std::map<std::string, TVectorArray> paths;
    int index = 0;
    for (const auto& r : records) {
        if (r.kind == KindPathIndex) index = std::min(WholeOfFloat(r.z) & 0xFFFF, HighestLayer);
        if (r.kind > KindPathEnd && r.kind != KindLayer) paths[StemOf(name, LongestStem - 1) + LetterOfPath(index)].push_back(r);
    }
    return WriteRowsOfFiles(paths);
}

TImported ReadZeiProject(std::string_view anyOfItsFiles)
{
    constexpr int messageNoProject = 3;
    const auto [folder, base, extension] = SplitFileName(anyOfItsFiles);
    const size_t letterAt = base.size() - 3;
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    if (base.size() < 3 || LettersOfProject.find(UpperCaseGerman(base)[letterAt]) == std::string_view::npos ||
        !std::ranges::all_of(base.substr(letterAt + 1), isDigit))
        return Refused(messageNoProject);
    TImported project{.depthsFromSafeHeight = true, .depthsGoOnFromFlat = true};
    int paths = 0;
    for (const char letter : LettersOfProject) {
        const auto stem = folder + base.substr(0, letterAt) + letter;
        if (FileThere(NumberedFile(stem, 1)) && !AppendPath(project.records, stem, paths)) return Refused(MessageIncomplete);
    }
    return project;
}

void ExportZei(std::string_view file)
{
    const auto job = BeginExport(file, Extension, LayersWithDepth);
    if (!job) return;
    const bool flat = std::ranges::none_of(job->records, [](const auto& r) { return r.kind == KindLine; });
    if (const auto records = flat ? WithFittedArcs(job->records) : job->records) WriteZeiDrawing(*records, job->name);
}

void ExportZeiProject(std::string_view file)
{
    if (const auto job = BeginExport(file, Extension, LayersWithDepth)) WriteZeiProject(job->records, job->name);
}

void ImportZeiCharacter()
{
    const auto name = AskFileToOpen(ImportFolderBlock, Extension, 0);
    const auto file = name.empty() ? std::nullopt : ReadImportFile(name);
    if (!file) return;
    const auto table = LoadZeiTable(file->bytes);
    if (!HasGlyphs(table)) return ErrorBox(MessageNothingThere);
    const auto chosen = ChooseCharacter(SplitFileName(name).base, ZeiDrawingCharacter, [&](int character) {
        const auto& glyph = table.glyphs[character];
        return TShownGlyph{LinesOf(glyph), glyph.width};
    });
    if (chosen) AddImportToDrawing({.records = LinesOf(table.glyphs[*chosen]), .warning = table.damaged ? GetProgramText(MessageIncomplete) : "",
                                    .depthsFromSafeHeight = true, .depthsGoOnFromFlat = true});
}

void ImportZeiProject()
{
    if (const auto name = AskFileToOpen(ImportFolderBlock, Extension, 0); !name.empty()) AddImportToDrawing(ReadZeiProject(name));
}
