#include "formats/imported.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "documents/incoming_drawing.h"
#include "formats/format_text.h"
#include "formats/pen.h"
#include "formats/reading_progress.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "text/text_objects.h"
#include "ui/forms/file_dialog.h"
#include "ui/main_window.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/status_message.h"

namespace {

constexpr int MessageUnknownCommands = 284, MessageCannotOpen = 2042, MessageImpossibleNumbers = 4702;
constexpr int MessageLine = 6350, MessageReadUpToThere = 6351, MessageStopped = 6374, MessageTrueSize = 6406;
constexpr int MessageDepthsFromSafeHeight = 6407, MessageNoDepth = 6409;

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

std::string AtLine(int message, int line) { return GetProgramText(message) + (line > 0 ? "\r\n" + LineText(line) : ""); }

std::string Paragraphs(std::initializer_list<std::string_view> parts)
{
    std::string text;
    for (const auto part : parts)
        if (!part.empty()) text.append(text.empty() ? "" : "\r\n\r\n").append(part);
    return text;
}

bool HasFlatPathWithoutDepth(const TVectorArray& records)
{
    bool lacksDepth = false;
    return std::ranges::any_of(records, [&](const TVectorRecord& r) {
        if (r.kind == KindToolDepths) lacksDepth = r.y <= 0;
        if (r.kind == KindPathEnd) lacksDepth = false;
        return lacksDepth && r.kind == KindPoint;
    });
}

std::string SizesText(const TVectorArray& records, double scale)     // before and after; plans may lie farther out than a box of ours reaches
{
    TPlanePoint min{INFINITY, INFINITY}, max{-INFINITY, -INFINITY};
    for (const auto& r : records) {
        if (r.kind != KindContour && !IsLineTo(r)) continue;
        min = {std::min<double>(min.x, r.x), std::min<double>(min.y, r.y)};
        max = {std::max<double>(max.x, r.x), std::max<double>(max.y, r.y)};
    }
    const auto sizeText = [size = max - min](double by) { return ShortNumber(size.x * by, 1) + " x " + ShortNumber(size.y * by, 1) + " mm"; };
    return min.x <= max.x ? sizeText(1) + " -> " + sizeText(scale) + "\r\n" : "";
}

float LeastDepthOfContours(const TVectorArray& records)    // of those with depths the shallowest, measured where it is deepest; 0: there is none
{
    float least = INFINITY, deepest = 0;
    const auto endContour = [&] {
        if (const float depth = std::exchange(deepest, 0.0f); depth > 0) least = std::min(least, depth);
    };
    for (const auto& r : records) {
        if (r.kind == KindContour) endContour();
        if (r.kind == KindLine) deepest = std::max(deepest, +r.z);
    }
    endContour();
    return std::isfinite(least) ? least : 0;
}

// All feeds of a program count the same. Where none is above 30, they may be slow ones for steel, or count metres or seconds.
bool AskFeedUnit(TImported& imported)                      // false: cancelled
{
    constexpr double slowInMillimetres = 30;
    constexpr struct { const char* name; float millimetresAMinute; } units[] = {{"mm/min", 1}, {"mm/s", 60}, {"m/min", 1000}};
    constexpr int title = 6872, highest = 6873, whichUnit = 6874;
    const auto hasFeed = [](const TVectorRecord& r) { return r.kind == KindToolDepths && r.x > 0; };
    const double feed = std::exchange(imported.highestFeed, 0);
    if (feed <= 0 || feed > slowInMillimetres || std::ranges::none_of(imported.records, hasFeed)) return true;
    std::vector<TChoiceButton> buttons;
    for (const auto& unit : units) buttons.push_back({unit.name});
    const int answer = ShowChoiceBox(GetProgramText(title), GetProgramText(highest) + ShortNumber(feed) + "\r\n" + GetProgramText(whichUnit), buttons);
    if (answer == 0) return false;
    for (auto& r : imported.records) {
        if (r.kind == KindToolDepths) r.x *= units[answer - 1].millimetresAMinute;
        if (r.kind == KindToolPlunge) r.z *= units[answer - 1].millimetresAMinute;
    }
    return true;
}

// What such a file doesn't say about its tools is taken from the layer's. Its safe height can't be right where a contour would lie above the work.
bool AskSafeHeight(TImported& imported)                    // false: cancelled
{
    constexpr int safeHeight = 548;
    if (!imported.depthsFromSafeHeight) return true;
    const auto tool = ReadToolRecord(CurrentLayer);
    const float depth = LeastDepthOfContours(imported.records);
    struct TAnswer { float height; } answer{depth > tool.Off ? +tool.Off : 0};
    if (depth > 0 && !EditSettings(answer, MessageDepthsFromSafeHeight, {{safeHeight, &TAnswer::height, Row::Number(0, 1000)}})) return false;
    const float height = answer.height;
    float flatDepth = tool.FEt, surface = height;
    for (auto& r : imported.records) {
        if (r.kind == KindContour) surface = height;
        if (r.kind == KindPoint && imported.depthsGoOnFromFlat) surface = -flatDepth;
        if (r.kind == KindLine) r.z -= surface;
        if (r.kind != KindToolDepths) continue;
        r = {r.kind, r.x, r.y > 0 ? std::max(r.y - height, 0.0f) : +tool.FEt, height > 0 ? height : +tool.Off};
        flatDepth = r.y;
    }
    return true;
}

}  // namespace

TImported Refused(int message, int line) { return {.problem = AtLine(message, line)}; }

std::string LineText(int line) { return GetProgramText(MessageLine) + ' ' + std::to_string(line); }

std::string FaultAt(int message, int line, std::string_view spot) { return AtLine(message, line) + (spot.empty() ? "" : ": " + Printable(spot)); }

void NoteUnknown(std::string& remark, std::string_view command)
{
    constexpr size_t longestRemark = 120, longestCommand = 10;
    if (remark.empty()) remark = GetProgramText(MessageUnknownCommands) + ' ';
    const auto entry = ' ' + Printable(command.substr(0, longestCommand)) + ' ';
    if (remark.size() < longestRemark && remark.find(entry) == std::string::npos) remark += entry.substr(1);
}

int WrappedLayer(int number) { return std::max(number, 0) % (HighestLayer + 1); }
int LayerBelowHighest(int number) { return number <= HighestLayer ? std::max(number, 0) : number % std::max(HighestLayer, 1); }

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
    if (!imported.texts.empty() || std::ranges::any_of(imported.records, IsLineTo)) return {};
    return imported.fault.empty() ? GetProgramText(MessageNothingThere) : imported.fault;
}

bool AcceptImport(const TImported& imported)
{
    const auto problem = ImportProblem(imported);
    if (problem.empty()) return true;
    ErrorBoxText(Paragraphs({problem, imported.warning}));      // which may be the reason
    return Fail(ErrorAborted);
}

void ScaleImport(TImported& imported, double scale)
{
    for (auto& r : imported.records)
        if (r.kind >= KindPoint && r.kind <= KindLine) r = {r.kind, float(r.x * scale), float(r.y * scale), float(r.z * scale)};
    for (auto& line : imported.texts) {
        line.x *= float(scale);
        line.y *= float(scale);
        ScaleTextLine(line, float(scale));
    }
}

double OfferTrueSize(TImported& imported)
{
    const auto [unit, scale] = std::exchange(imported.unit, {});
    if (scale == 1 || !imported.problem.empty()) return 1;
    const auto reason = unit.empty() ? "" : GetProgramText(scale > 1 ? NoticeNotMillimetres : NoticeNotInches) + ' ' + unit + "\r\n";
    if (!AskYesNo(reason + SizesText(imported.records, scale) + GetProgramText(MessageTrueSize))) return 1;
    ScaleImport(imported, scale);
    return scale;
}

void TellAboutImport(const TImported& imported)
{
    const bool lacksFeed = std::ranges::any_of(imported.records, [](const TVectorRecord& r) { return r.kind == KindToolDepths && r.x <= 0; });
    const auto fault = imported.fault.empty() ? "" : imported.fault + "\r\n" + GetProgramText(MessageReadUpToThere);
    const auto text = Paragraphs({fault, lacksFeed ? GetProgramText(NoticeNoFeed) : "",
                                  HasFlatPathWithoutDepth(imported.records) ? GetProgramText(MessageNoDepth) : "", imported.warning});
    if (!imported.remark.empty()) ShowStatusMessage(imported.remark, imported.remarkColor);
    if (text.empty()) return;
    AlertSound();
    if (fault.empty()) InfoBox(text);
    else ErrorBoxText(text);
}

bool AddImportToDrawing(TImported imported)
{
    if (!AcceptImport(imported)) return false;
    OfferTrueSize(imported);
    if (!AskFeedUnit(imported) || !AskSafeHeight(imported)) return Fail(ErrorAborted);
    if (!AddToDrawing(IncomingOf(imported))) return Fail(ErrorAborted);
    if (imported.zooms) ZoomToDataSet("", ModeDrawing);
    else RedrawInMode(ModeDrawing);
    TellAboutImport(imported);
    return true;
}

bool ReadWatched(std::string_view bytes, const std::function<void()>& read)
{
    const TReadingProgress progress(bytes);
    read();
    return !progress.stopped();
}

void NoteEsc(TImported& imported)
{
    ErrorCode = 0;
    imported.fault = GetProgramText(MessageStopped);
}

void ImportFile(std::string_view extension, int dialogKind, TImported (*read)(std::string_view bytes), TAfterEsc afterEsc)
{
    const auto file = AskImportFile(extension, dialogKind);
    if (!file) return;
    TImported imported;
    if (!ReadWatched(file->bytes, [&] { imported = read(file->bytes); })) {
        if (afterEsc == EscKeepsNothing) return;
        NoteEsc(imported);
    }
    AddImportToDrawing(std::move(imported));
}
