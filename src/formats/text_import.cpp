#include "formats/text_import.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "documents/save_or_discard.h"
#include "services/file_handles.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/number_input.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
#include "store/redraw.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "text/text_layout.h"
#include "text/text_lists.h"
#include "text/text_options.h"
#include "ui/drawing.h"
#include "ui/forms/text_editor.h"
#include "ui/main_window.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/spin_box.h"
#include "ui/widgets/status_line.h"

static TTextToolSettings ReadSettings() { return GetParam(TextToolSettingsBlock); }

// --- records of a spreadsheet --------------------------------------------------------------------

namespace {

constexpr std::string_view RecordFile = "ExcelText.TXT";      // "0001: ", then the fields with tabs between
constexpr std::string_view BehindNumber = ": ";

using TTable = std::vector<std::vector<std::string>>;         // every record has as many fields as the longest

void ShowSpreadsheetRecord(const TTable& records, int number)
{
    std::string text;
    for (const auto& field : records[number - 1]) text += field + "   ";
    PrintStatusLine(0, ZeroPaddedLongText(number, 4) + ':');
    PrintStatusLine(1, text);
}

std::optional<int> ChooseSpreadsheetRecord(std::string_view title, std::string_view text, const TTable& records)
{
    constexpr int number = 4000, top = 86, bottom = 204, narrowest = 230;
    const int count = int(records.size());
    int chosen = std::clamp(ReadSettings().LastRecord + 1, 1, count);
    const TModalScreen modal(false);
    TSpinFieldRecord spin{.Value = float(chosen), .Min = 1, .Max = float(count), .Decimals = 0};
    TPopupWindowRecord window(std::min(SidePanelX, ScreenMaxX - narrowest), ScreenMaxX, ReadoutTop + top, ReadoutTop + bottom);
    const auto draw = [&] {
        DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, title);
        SetPenColor(ColorBlack);
        DrawTextDialogFont(window.X1 + 8, window.Y1 + 32, text);
        PlaceSpinControl(window.X1 / 8 + 1, window.Y1 / 16 + 4, GetProgramText(number) + " 1.." + IntToText(count), spin);
        spin.Editable = false;
        spin.CancelRegion.Used = spin.OkRegion.Used = true;
        MakeCancelButton(window.X2 - 26, window.Y1 + 4, spin.CancelRegion);
        MakeOkButton(window.X2 - 48, window.Y1 + 4, spin.OkRegion);
        ShowSpreadsheetRecord(records, chosen);
    };
    OpenPopupWindowSlot(draw, window);
    draw();
    WaitMouseRelease();
    do {
        SpinControlStep(spin, true);
        if (const int value = int(std::lround(spin.Value)); value != chosen) ShowSpreadsheetRecord(records, chosen = value);
    } while (spin.Result == LeaveNone);
    WaitMouseRelease();
    return spin.Result == LeaveCancel ? std::nullopt : std::optional(chosen);
}

// None: the user was told.
TTable ReadRecords()
{
    constexpr int noRecords = 3996, loadFirst = 3997;
    TTable records;
    size_t fields = 1;
    for (const std::string_view line : FileThere(RecordFile) ? ReadListLines(RecordFile) : std::vector<std::string>()) {
        const size_t colon = line.find(BehindNumber);
        records.push_back(CellsOfRow(line.substr(colon == line.npos ? 0 : colon + BehindNumber.size())));
        fields = std::max(fields, records.back().size());
    }
    for (auto& record : records) record.resize(fields);
    auto settings = ReadSettings();
    settings.RecordCount = int32_t(records.size());
    PutParam(TextToolSettingsBlock, settings);
    if (records.empty()) InfoBox(TextLines({noRecords, loadFirst}));
    return records;
}

bool TakeRecords(const TTable& records, int first, int count)
{
    const int last = std::min(first + count - 1, int(records.size()));
    std::vector<std::string> texts;
    for (int number = first; number <= last; number++)
        for (const auto& field : records[number - 1])      // an empty line would let the others move up
            texts.push_back(field.empty() ? " " : TrimTrailingBlanks(field));
    texts.resize(size_t(count) * records[0].size(), " ");     // the places of a plate that isn't full
    if (!WriteListLines("HS05.TMP", texts)) return false;
    TakeUndoSnapshot(UndoTexts | UndoLastRecord);
    DrawingTexts.returnToRecord(last);
    ImportTextsFromList(TextStoreFile, true, false);
    LoadTextStoreHeader();
    RedrawInMode(ModeDrawing);
    return true;
}

bool CorrectAndNumberRecords(std::string_view source, std::vector<std::string> lines)
{
    constexpr size_t narrowest = 40;
    const auto longest = std::ranges::max(lines, {}, &std::string::size).size();
    const auto bytes = ReadWholeFile(source);
    if (ErrorCode > 0 || !WriteWholeFile(RecordFile, bytes)) return false;
    EditTextFile(RecordFile, int(std::max(longest, narrowest)));
    lines = ReadListLines(RecordFile, ListToEngrave);
    for (size_t i = 0; i < lines.size(); i++) lines[i].insert(0, ZeroPaddedLongText(int64_t(i + 1), 4) + std::string(BehindNumber));
    return WriteListLines(RecordFile, lines);
}

}  // namespace

bool LoadSpreadsheetText()
{
    constexpr int notAllTaken = 4001, tableIsReplaced = 4002, noTabs = 4003, anyFile = 10;
    auto settings = ReadSettings();
    const auto question = TextLines({notAllTaken, tableIsReplaced, MessageGoOn});
    if (settings.LastRecord < settings.RecordCount && !AskYesNo(question)) return false;
    const auto file = ChooseListFile(".TXT", anyFile);
    if (file.empty()) return false;
    const auto lines = ReadListLines(file);
    if (ErrorCode > 0) return false;
    if (std::ranges::none_of(lines, [](const auto& line) { return line.find('\t') != std::string::npos; })) {
        InfoBox(GetProgramText(noTabs));
        return false;
    }
    if (!CorrectAndNumberRecords(file, lines)) return false;
    settings.LastRecord = 0;
    PutParam(TextToolSettingsBlock, settings);
    return ImportSpreadsheetTextRecord();
}

bool ImportSpreadsheetTextRecord()
{
    constexpr int title = 3998, chooseOne = 3999;
    const auto records = ReadRecords();
    if (records.empty()) return false;
    const auto chosen = ChooseSpreadsheetRecord(GetProgramText(title), GetProgramText(chooseOne), records);
    return chosen && TakeRecords(records, *chosen, 1);
}

bool ImportSpreadsheetRecords()
{
    constexpr int linesDontFit = 4010, title = 4011, recordsPerSign = 4012;
    const auto records = ReadRecords();
    if (records.empty()) return false;
    const size_t fields = records[0].size(), textLines = ReadTextStore().lines.size();
    if (textLines % fields != 0) InfoBox(GetProgramText(linesDontFit));
    const int count = std::max(int(textLines / fields), 1);
    const auto chosen = ChooseSpreadsheetRecord(GetProgramText(title), IntToText(count) + ' ' + GetProgramText(recordsPerSign), records);
    return chosen && TakeRecords(records, *chosen, count);
}

// --- a distance scale on a cylinder --------------------------------------------------------------

namespace {

constexpr std::string_view Infinity = "unendlich";
constexpr int LabelledKind = 4;

struct TScaleFont { std::string_view file, infinity, firstTick, otherTick; };
constexpr TScaleFont LensFont{"LG1052.HZE", "\x85", "\x97", "\x96"}, PlainFont{"G1500010.HZE", "oo", "--", "-"};     // where the first isn't installed

struct TListEntry {
    std::string label, secondLabel;
    float angle = 0;
    int kind = 0, tickKind = 0;
};

// 5'6" becomes feet in large letters and inches in small ones.
void SplitLabel(TListEntry& entry)
{
    const auto marks = std::ranges::count(entry.label, '\x1B') + 2 * std::ranges::count(entry.label, '"');
    if (marks == 1) entry.label.pop_back();
    if (marks < 2) return;
    const size_t apostrophe = entry.label.find('\''), feet = apostrophe == std::string::npos ? 0 : apostrophe + 1;
    entry.secondLabel = entry.label.substr(feet);
    entry.label.resize(feet);
}

TListEntry EntryOfLine(std::string_view line)
{
    constexpr size_t longestLabel = 10;
    auto fields = SplitAtChar(line, '\t');
    fields.resize(5);
    std::ranges::replace(fields[1], ',', '.');
    const auto orZero = [](auto read) { return read.error == 0 ? read.value : 0; };
    TListEntry entry{fields[0].substr(0, longestLabel), "", float(orZero(TextToReal(fields[1]))), orZero(TextToInt(fields[3])), orZero(TextToInt(fields[4]))};
    SplitLabel(entry);
    return entry;
}

std::vector<TListEntry> EntriesOfList(std::span<const std::string> list, const TScaleFont& font)
{
    constexpr size_t mostEntries = 101;
    std::vector<TListEntry> entries;
    for (const auto& line : list)
        if (!line.empty() && entries.size() < mostEntries && (!entries.empty() || line.starts_with(Infinity))) entries.push_back(EntryOfLine(line));
    if (!entries.empty() && entries[0].label == Infinity) entries[0].label = font.infinity;
    return entries;
}

// Millimetres along the cylinder, degrees around it.
struct TScaleSide { char side; float direction, unitX, unitAngle, tickX, labelX, zeroAngle; };
constexpr TScaleSide ScaleSides[] = {{'P', 1, -7.1f, 15, -14, -10, 0}, {'N', -1, -21.9f, 200, -15, -19, 180}};

// A hyphen doesn't lie in the middle of the letters' height.
void PutStrokesAt(float y, TTextLineRecord& line)
{
    const auto frame = LayoutTextLine({}, line);
    const auto strokes = LettersOrFrame({}, line, frame);
    const auto box = VectorArrayExtents(strokes);
    if (!strokes.empty()) line.y += y - (box.min.y + box.max.y) / 2;
}

bool AskLetteringSizes(TTextToolSettings& settings)
{
    using T = TTextToolSettings;
    return EditSettings(settings, 1456, {
        {5764, &T::LargeLettering, Row::Number(1, 10)},
        {5765, &T::SmallLettering, Row::Number(1, 10)},
        {5766, &T::RoundDiameter, Row::Number(10, 1000)},
    });
}

}  // namespace

std::vector<TTextSlot> CylinderScaleLines(std::span<const std::string> list, const TTextToolSettings& sizes)
{
    constexpr uint8_t centred = 'Z', middleLeft = 140, topLeft = 204;
    constexpr int16_t tickLayer = 0, labelLayer = 1, smallLayer = 2;
    const auto& font = FileThere(LensFont.file) ? LensFont : PlainFont;
    const auto entries = EntriesOfList(list, font);
    const float large = sizes.LargeLettering, small = sizes.SmallLettering;
    const auto around = [&](float degrees) { return float(degrees * Pi * sizes.RoundDiameter / 360); };

    std::vector<TTextSlot> lines;
    for (const auto& side : ScaleSides) {
        const auto add = [&](std::string_view text, float x, float y, float height, uint8_t alignment, int16_t layer) {
            const TTextLineRecord line{.x = x, .y = y, .font = font.file, .height = height, .alignment = alignment,
                                       .side = side.side, .text = text, .layer = layer};
            lines.push_back({line, {}});
            return line;
        };
        add("ft", side.unitX, around(side.unitAngle), large, centred, labelLayer);
        for (const auto& entry : entries) {
            const float y = around(side.zeroAngle - entry.angle), top = y + side.direction * large / 2;
            add(entry.tickKind == 1 ? font.firstTick : font.otherTick, side.tickX, y, large, middleLeft, tickLayer);
            PutStrokesAt(y, lines.back().line);
            if (entry.kind != LabelledKind) continue;
            auto label = add(entry.label, side.labelX, top, large, topLeft, labelLayer);
            if (entry.secondLabel.empty()) continue;
            const float width = MeasureTextLine({}, label) + label.letterSpacing * small / 10;
            add(entry.secondLabel, side.labelX + side.direction * width, top, small, topLeft, smallLayer);
        }
    }
    return lines;
}

static bool HoldsScale(std::span<const std::string> list)
{
    return std::ranges::any_of(list, [](const auto& line) { return line.starts_with(Infinity); });
}

void ImportTextList()
{
    constexpr int noLineBeginsWith = 7621;
    const auto file = ChooseListFile(".TXT", 0);
    if (file.empty()) return;
    const auto list = ReadListLines(file, ListToEngrave);
    if (ErrorCode > 0) return;
    if (!HoldsScale(list)) return ErrorBoxText(GetProgramText(noLineBeginsWith) + " \"" + std::string(Infinity) + "\"!");
    auto settings = ReadSettings();
    if (!AskLetteringSizes(settings)) return;
    PutParam(TextToolSettingsBlock, settings);

    const auto tools = GetParam(ToolTableBlock);
    if (QuerySaveOrDiscard(DiscardAllButRelief, QueryOpensPlate) == QueryCancelled) return;
    PutParam(ToolTableBlock, tools);

    TTextStore store{{}, CylinderScaleLines(list, settings)};
    InitTextStoreHeader(store.header);
    TakeUndoSnapshot(UndoTexts);
    WriteTextStore(store);
    LoadTextStoreHeader();
    ZoomToDataSetInMode(ModeDrawing);                   // it lies left of the origin, where there may be no plate
}
