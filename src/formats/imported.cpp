#include "formats/imported.h"

#include <algorithm>
#include <cmath>

#include "documents/incoming_drawing.h"
#include "formats/format_text.h"
#include "formats/pen.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/whole_files.h"
#include "store/file_contents.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "ui/forms/file_dialog.h"
#include "ui/widgets/status_message.h"

namespace {

constexpr int MessageUnknownCommands = 284, MessageCannotOpen = 2042, MessageLine = 849, MessageImpossibleNumbers = 4702;

bool IsDrawn(const TVectorRecord& r) { return r.kind == KindPoint || r.kind == KindLine; }

bool IsPossibleRecord(const TVectorRecord& r)
{
    const bool holdsOtherThanFloats = r.kind == KindBoxMin || r.kind == KindPathIndex || (r.kind > KindToolShape && r.kind <= KindToolShape + 3);
    return holdsOtherThanFloats || IsPossiblePoint(r);
}

TIncomingDrawing IncomingOf(const TImported& imported)
{
    TIncomingDrawing drawing;
    int layer = CurrentLayer;
    for (const auto& r : imported.records) {
        if (r.kind == KindLayer && imported.markersChooseLayers) layer = WrappedLayer(int(r.x));
        else AddRecord(drawing, layer, r);
    }
    for (auto line : imported.texts) {
        line.layer = int16_t(WrappedLayer(line.layer));
        RepairTextLine(line);
        drawing.texts.push_back({line, {}});
    }
    return drawing;
}

}  // namespace

TImported Refused(int message, int line) { return Refused(GetProgramText(message), line); }

TImported Refused(std::string_view problem, int line)
{
    return {.problem = std::string(problem) + (line > 0 ? "\r\n" + GetProgramText(MessageLine) + ' ' + std::to_string(line) : "")};
}

void NoteUnknown(std::string& remark, std::string_view command)
{
    constexpr size_t longestRemark = 120, longestCommand = 10;
    if (remark.empty()) remark = GetProgramText(MessageUnknownCommands) + ' ';
    const auto entry = ' ' + std::string(command.substr(0, longestCommand)) + ' ';
    if (remark.size() < longestRemark && remark.find(entry) == std::string::npos) remark += entry.substr(1);
}

int WrappedLayer(int number) { return std::max(number, 0) % (HighestLayer + 1); }

std::map<int, TVectorArray> SplitAtLayerMarkers(const TVectorArray& records, int firstLayer)
{
    std::map<int, TVectorArray> layers;
    int layer = firstLayer;
    for (const auto& r : records) {
        if (r.kind == KindLayer) layer = int(r.x);
        else layers[layer].push_back(r);
    }
    return layers;
}

std::optional<TImportFile> ReadImportFile(std::string_view name)
{
    ErrorCode = 0;
    auto bytes = ReadWholeFile(name);
    if (ErrorCode == 0) return TImportFile{std::string(name), std::move(bytes)};
    ErrorBox(MessageCannotOpen);
    ErrorCode = ErrorAborted;
    return std::nullopt;
}

std::string AskImportFileName(std::string_view extension, int dialogKind)
{
    return AskFileToOpen(ImportFolderBlock, extension, dialogKind);
}

std::optional<TImportFile> AskImportFile(std::string_view extension, int dialogKind)
{
    const auto name = AskImportFileName(extension, dialogKind);
    return name.empty() ? std::nullopt : ReadImportFile(name);
}

std::string ImportProblem(const TImported& imported)
{
    const auto textIsPossible = [](const TTextLineRecord& line) { return IsPossiblePoint({KindPoint, line.x, line.y, line.height}); };
    if (!imported.problem.empty()) return imported.problem;
    if (imported.records.size() > MostImportedRecords) return GetProgramText(MessageTooMuchData);
    if (!std::ranges::all_of(imported.records, IsPossibleRecord) || !std::ranges::all_of(imported.texts, textIsPossible))
        return GetProgramText(MessageImpossibleNumbers);
    if (imported.texts.empty() && std::ranges::none_of(imported.records, IsDrawn)) return GetProgramText(MessageNothingThere);
    return {};
}

bool AcceptImport(const TImported& imported)
{
    const auto problem = ImportProblem(imported);
    if (problem.empty()) return true;
    ErrorBoxText(imported.warning.empty() ? problem : problem + "\r\n\r\n" + imported.warning);      // which may be the reason
    return Fail(ErrorAborted);
}

bool AddImportToDrawing(const TImported& imported)
{
    if (!AcceptImport(imported)) return false;
    if (!AddToDrawing(IncomingOf(imported))) return Fail(ErrorAborted);
    ZoomToDataSet("", ModeDrawing);
    if (!imported.warning.empty()) InfoBox(imported.warning);
    if (!imported.remark.empty()) ShowStatusMessage(imported.remark);
    return true;
}

void ImportFile(std::string_view extension, int dialogKind, TImported (*read)(std::string_view bytes))
{
    if (const auto file = AskImportFile(extension, dialogKind)) AddImportToDrawing(read(file->bytes));
}
