#include "store/text_store.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <map>
#include <optional>
#include <set>

#include "platform/character_set.h"
#include "services/byte_reader.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/session_log.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/plane_geometry.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/work_area.h"

TTextStoreHeader CurrentTextStoreHeader;
TTextLineRecord CurrentTextLine;
TTextFrame CurrentTextFrame;
int CurrentTextLineNumber = 1;
constinit TTextBlock TextLinesInWork{0, 0};

namespace {

constexpr int MessageNoSuchLine = 5772;
constexpr float LargestLength = 10000;

static_assert(sizeof(TTextSlot) == 219);

int SlotOffset(int number) { return int(sizeof(TTextStoreHeader) + sizeof(TTextSlot) * size_t(number - 1)); }

// The header may count more lines than the file holds.
int LineCountOf(const TTextStoreHeader& header, size_t fileSize)
{
    const size_t slots = fileSize < sizeof(header) ? 0 : (fileSize - sizeof(header)) / sizeof(TTextSlot);
    return int(std::min<size_t>({slots, size_t(std::max<int>(header.lineCount, 0)), MaxTextLines}));
}

// A line's slot, or none where the store ends.
std::vector<TTextSlot> ReadSlot(int number)
{
    const auto header = ReadTextStoreHeader();
    if (number < 1 || number > LineCountOf(header, FileByteSize(TextStoreFile))) return {};
    TRecordFile file;
    AssignLogged(file, TextStoreFile);
    if (!ResetLogged(file, 1, ModeRead)) return {};
    std::vector<TTextSlot> slot(1);
    SeekLogged(file, SlotOffset(number));
    if (BlockReadLogged(file, slot.data(), sizeof(TTextSlot)) != sizeof(TTextSlot)) slot.clear();
    CloseLogged(file);
    return slot;
}

bool WriteAt(int offset, const void* bytes, size_t size)
{
    TRecordFile file;
    AssignLogged(file, TextStoreFile);
    if (!ResetLogged(file, 1, ModeReadWrite)) return false;
    const bool written = SeekLogged(file, offset) && BlockWriteLogged(file, bytes, int(size)) == int(size);
    return CloseLogged(file) && written;
}

template <class Change>
void ChangeAllLines(Change change)
{
    auto store = ReadTextStore();
    for (auto& slot : store.lines) change(slot.line);
    WriteTextStore(store);
}

void TakeFirstLine()
{
    CurrentTextLineNumber = 1;
    LoadTextStoreHeader();
    CurrentTextLine = ReadTextLine(1);
    CurrentTextFrame = ReadTextFrame(1);
}

// Puts a value that is out of range, or no number, back to a sound one and counts it.
struct TRepair {
    int count = 0;

    float Range(float value, float least, float most, float otherwise)
    {
        if (value >= least && value <= most) return value;
        count++;
        return otherwise;
    }
    float Size(float value, float least, float otherwise)          // of either sign
    {
        if (std::abs(value) >= least && std::abs(value) <= LargestLength) return value;
        count++;
        return otherwise;
    }
    char Letter(char value, std::string_view allowed, char otherwise)
    {
        if (allowed.find(value) != std::string_view::npos) return value;
        count++;
        return otherwise;
    }
};

}  // namespace

// --- header --------------------------------------------------------------------------------------

TTextStoreHeader ReadTextStoreHeader()
{
    TTextStoreHeader header;
    TRecordFile file;
    AssignLogged(file, TextStoreFile);
    const bool whole = FileByteSize(TextStoreFile) >= int64_t(sizeof(header)) && ResetLogged(file, 1, ModeRead);
    if (whole) {
        BlockReadLogged(file, &header, sizeof(header));
        CloseLogged(file);
    } else {
        InitTextStoreHeader(header);
        WriteTextStore({header, {}});
    }
    return header;
}

void LoadTextStoreHeader() { CurrentTextStoreHeader = ReadTextStoreHeader(); }

bool WriteTextStoreHeader(const TTextStoreHeader& header)
{
    EnsureFile(TextStoreFile);
    return WriteAt(0, &header, sizeof(header));
}

void InitTextStoreHeader(TTextStoreHeader& header)
{
    header = {};
    header.plate = PlateExtents;
    header.marginLeft = PlateMargins.left;
    header.marginTop = PlateMargins.top;
    header.marginRight = PlateMargins.right;
    header.marginBottom = PlateMargins.bottom;
}

void ClearHeaderEntriesAndWrite()
{
    LoadTextStoreHeader();
    for (auto& line : CurrentTextStoreHeader.note) line = {};
    WriteTextStoreHeader(CurrentTextStoreHeader);
}

void ResetTextStore()
{
    auto store = TTextStore{ReadTextStoreHeader(), {}};
    TTextStoreHeader fresh;
    InitTextStoreHeader(fresh);
    store.header.plate = fresh.plate;
    store.header.marginLeft = fresh.marginLeft;
    store.header.marginTop = fresh.marginTop;
    store.header.marginRight = fresh.marginRight;
    store.header.marginBottom = fresh.marginBottom;
    WriteTextStore(store);
    CreateEmptyFile(ShownPathsFile);
    TakeFirstLine();
}

int RepairTextStoreHeader(TTextStoreHeader& header)
{
    TRepair repair;
    const auto length = [&](float value) { return repair.Size(value, 0, 0); };
    const auto section = [&](int32_t value) { return int32_t(value >= 0 ? value : (repair.count++, 9999999)); };
    header.plate.min.x = length(header.plate.min.x);
    header.plate.min.y = length(header.plate.min.y);
    header.plate.max.x = length(header.plate.max.x);
    header.plate.max.y = length(header.plate.max.y);
    header.marginLeft = length(header.marginLeft);
    header.marginTop = length(header.marginTop);
    header.marginRight = length(header.marginRight);
    header.marginBottom = length(header.marginBottom);
    header.lineCount = int16_t(repair.Range(header.lineCount, 0, MaxTextLines, header.lineCount < 0 ? 0 : MaxTextLines));
    for (const auto& [field, least, most, otherwise] : TextSettingRanges)
        SetFieldOf(header, field, repair.Range(FieldOf(header, field), least, most, otherwise));
    header.unusedPercentage = repair.Range(header.unusedPercentage, 1, 1000, 100);
    header.layerSection = section(header.layerSection);
    header.guideSection = section(header.guideSection);
    header.toolSection = section(header.toolSection);
    header.frameSection = section(header.frameSection);
    const int32_t serialStart = header.serialStart;
    ValidateSerialNumberOffset(header);
    return repair.count + (header.serialStart != serialStart);
}

void ValidateSerialNumberOffset(TTextStoreHeader& header)
{
    if (header.serialStart == 0 || header.serialStart > LargestSerialStep || header.serialStart < -LargestSerialStep) header.serialStart = 1;
}

TTextStoreHeader OwnTextSettings()
{
    const auto kept = FileThere(OwnTextSettingsFile) ? ReadWholeFile(OwnTextSettingsFile) : "";
    TByteReader in{kept};
    const auto header = Read<TTextStoreHeader>(in);
    return in.failed ? ReadTextStoreHeader() : header;
}

void KeepAsOwn(const TTextStoreHeader& before, const TTextStoreHeader& now)
{
    if (!FileThere(OwnTextSettingsFile)) return;
    auto own = OwnTextSettings();
    for (const auto& range : TextSettingRanges)
        if (FieldOf(now, range.field) != FieldOf(before, range.field)) SetFieldOf(own, range.field, FieldOf(now, range.field));
    if (now.serialStart != before.serialStart) own.serialStart = now.serialStart;
    WriteTextStore({own, {}}, OwnTextSettingsFile);
}

void ReturnToOwnTextSettings()
{
    if (!FileThere(OwnTextSettingsFile)) return;
    const auto own = OwnTextSettings();
    auto header = ReadTextStoreHeader();
    for (const auto& range : TextSettingRanges) SetFieldOf(header, range.field, FieldOf(own, range.field));
    header.serialStart = own.serialStart;
    header.objectGap = own.objectGap;
    if (WriteTextStoreHeader(header)) DeleteFileIfThere(OwnTextSettingsFile);
}

void LogTextSettings()
{
    const auto& h = CurrentTextStoreHeader;
    const auto number = [](double value) { return RealToText(0, 3, value); };
    const std::string sizes = "SPar Gr=" + number(h.enlarged) + " Kl=" + number(h.reduced) + " Ho=" + number(h.raised) +
                              " Ti=" + number(h.lowered) + " Ve=" + number(h.widened);
    const std::string rest = "SPar Ne=" + number(h.extraSlant) + " Sp=" + number(h.spread) + " Sv=" + number(h.shear) +
                             " Wa=" + number(h.wordSpace * 100) + " Nr=" + number(h.serialStart);
    LogError(9805, sizes.substr(0, 80));
    LogError(9806, rest.substr(0, 80));
}

// --- lines ---------------------------------------------------------------------------------------

TTextLineRecord ReadTextLine(int number)
{
    auto slot = ReadSlot(number);
    if (slot.empty()) return DefaultTextLine();
    RepairTextLine(slot[0].line);
    return slot[0].line;
}

TTextFrame ReadTextFrame(int number)
{
    const auto slot = ReadSlot(number);
    return slot.empty() ? TTextFrame() : slot[0].frame;
}

bool WriteTextLine(int number, const TTextLineRecord& line) { return WriteTextLine(number, line, ReadTextFrame(number)); }

bool WriteTextLine(int number, const TTextLineRecord& line, const TTextFrame& frame)
{
    auto header = ReadTextStoreHeader();
    const int count = LineCountOf(header, FileByteSize(TextStoreFile));
    if (number > MaxTextLines) {
        ErrorBox(MessageTooManyLines);
        return Fail(ErrorAborted);
    }
    if (number < 1 || number > count + 1) {
        InfoBox(GetProgramText(MessageNoSuchLine) + std::to_string(number) + "!");
        LogError(0, "Fehler: TextZeile #" + std::to_string(number) + "!");
        return Fail(ErrorAborted);
    }
    TTextSlot slot{line, frame};
    RepairTextLine(slot.line);
    if (!WriteAt(SlotOffset(number), &slot, sizeof(slot))) return false;
    if (number > count || header.lineCount != count) {
        header.lineCount = int16_t(std::max(number, count));
        CurrentTextStoreHeader.lineCount = header.lineCount;
        return WriteTextStoreHeader(header);
    }
    return true;
}

bool WriteTextSlots(int first, std::span<const TTextSlot> slots)
{
    std::vector<TTextSlot> repaired(slots.begin(), slots.end());
    for (auto& slot : repaired) RepairTextLine(slot.line);
    return WriteAt(SlotOffset(first), repaired.data(), repaired.size() * sizeof(TTextSlot));
}

struct TSerialNumber { size_t first, digits, end; int64_t value; };     // first: its sign, if it has one

static std::optional<TSerialNumber> FindSerialNumber(std::string_view text)
{
    constexpr char numberFollows = 8;
    const auto mark = text.find(numberFollows);
    if (mark == std::string::npos) return {};
    TSerialNumber number{mark + 1, mark + 1, 0, 0};
    if (number.first < text.size() && (text[number.first] == '-' || text[number.first] == '+')) number.digits++;
    number.end = std::min(text.find_first_not_of("0123456789", number.digits), text.size());
    if (number.end == number.digits) return {};
    if (std::from_chars(text.data() + number.digits, text.data() + number.end, number.value).ec != std::errc{}) return {};
    if (text[number.first] == '-') number.value = -number.value;
    return number;
}

void AdvanceSerialNumber(TTextLineRecord& line, int64_t step)
{
    const std::string text(line.text);
    const auto old = FindSerialNumber(text);
    if (!old) return;
    const int64_t number = old->value + step;
    auto digits = std::to_string(std::abs(number));
    digits.insert(0, std::max(old->end - old->digits, digits.size()) - digits.size(), '0');
    line.text = text.substr(0, old->first) + (number < 0 ? "-" : text[old->first] == '+' ? "+" : "") + digits + text.substr(old->end);
}

void AdvanceSerialNumbers(std::span<TTextLineRecord* const> lines, int step)
{
    if (step == 0) return;
    std::map<std::string, std::set<int64_t>> used;         // by the text around them
    const auto around = [](std::string_view text, const TSerialNumber& number) {
        return std::string(text.substr(0, number.first)) + '\n' + std::string(text.substr(number.end));
    };
    for (const auto* line : lines)
        if (const auto number = FindSerialNumber(line->text)) used[around(line->text, *number)].insert(number->value);
    for (auto* line : lines) {
        const auto number = FindSerialNumber(line->text);
        if (!number) continue;
        const auto& numbers = used[around(line->text, *number)];
        const int64_t gap = std::abs(step) * int64_t(numbers.size());              // signs that were taken out; a wider one parts two rows
        auto first = numbers.find(number->value), last = first;
        while (first != numbers.begin() && *first - *std::prev(first) <= gap) --first;
        while (std::next(last) != numbers.end() && *std::next(last) - *last <= gap) ++last;
        const int64_t length = *last - *first;
        AdvanceSerialNumber(*line, step > 0 ? length + step : step - length);
    }
}

bool TextLineHasText(const TTextLineRecord& line) { return !line.text.empty(); }

bool TextLineImplausible(const TTextLineRecord& line)
{
    const auto within = [](float value, float least, float most) { return std::abs(value) >= least && std::abs(value) <= most; };
    const bool sound = line.text.length <= 100 && within(line.x, 0, LargestLength) && within(line.y, 0, LargestLength) &&
                       within(line.angle, 0, 360) && line.height >= 0.01f && line.height <= LargestLength &&
                       within(line.widthFactor, 0.01f, LargestLength) && within(line.lineWidth, 0.001f, LargestLength) &&
                       std::string_view("BTV").find(line.widthKind) != std::string_view::npos && within(line.slant, 0, 50) &&
                       within(line.letterSpacing, 0, LargestLength) && (line.radius == 0 || within(line.radius, 1, LargestLength));
    return !sound;
}

bool TextLineIsInvalid(const TTextLineRecord& line) { return TextLineHasText(line) && TextLineImplausible(line); }

int RepairTextLine(TTextLineRecord& line)
{
    TRepair repair;
    if (line.text.length > 100) line.text = {}, repair.count++;
    if (line.font.length > 12) line.font.length = 12, repair.count++;
    line.x = repair.Size(line.x, 0, 0);
    line.y = repair.Size(line.y, 0, 0);
    line.angle = repair.Range(line.angle, -360, 360, 0);
    line.caseMode = repair.Letter(line.caseMode, "GK", 'K');
    line.height = repair.Range(line.height, 0.005f, 9999.99f, 10);
    line.widthFactor = repair.Size(line.widthFactor, 0.001f, 1);
    line.lineWidth = repair.Size(line.lineWidth, 0.001f, 1);
    line.widthKind = repair.Letter(line.widthKind, "BTV", 'V');
    line.slant = repair.Range(line.slant, -50, 50, 0);
    line.letterSpacing = repair.Size(line.letterSpacing, 0, 2.5f);
    line.alignment = uint8_t(repair.Letter(char(line.alignment), "\x4C\x52\x5A\x8C\x92\x9A\xCC\xD2\xDA", 'Z'));
    if (line.radius != 0) line.radius = repair.Size(line.radius, 1, 0);
    line.side = repair.Letter(line.side, "NP", 'P');
    line.lineSpacing = repair.Size(line.lineSpacing, 0, 15);
    if (line.layer < 0 || line.layer >= LayerCount) line.layer = 0, repair.count++;
    return repair.count;
}

void UpdateCharacterCodes(TTextLineRecord& line, const TTextStoreHeader& writtenWith)
{
    if (writtenWith.characterSet == TTextStoreHeader().characterSet) return;
    for (char& character : std::span(line.text.characters, line.text.size()))
        if (WasSecondCode(character)) character = ExchangedCode(character);
}

void ResetTextDefaults() { PutParam(TextDefaultsBlock, TTextLineRecord{}); }

static TTextLineRecord SoundTextDefaults()
{
    if (TextLineImplausible(GetParam(TextDefaultsBlock))) ResetTextDefaults();
    return GetParam(TextDefaultsBlock);
}

TTextLineRecord DefaultTextLine()
{
    auto line = SoundTextDefaults();
    line.x = (PlateExtents.min.x + PlateExtents.max.x) / 2;
    line.y = PlateExtents.max.y - PlateMarginsOf().top - 10;
    line.text = {};
    line.layer = int16_t(CurrentLayer);
    return line;
}

void LoadTextDefaults() { CurrentTextLine = SoundTextDefaults(); }

static std::optional<TTextLineRecord> FittedLine;

void NoteFittedTexts() { FittedLine = ReadTextLine(1); }

void StraightenTextDefaults()
{
    FittedLine.reset();
    auto line = SoundTextDefaults();
    line.widthFactor = std::abs(line.widthFactor);
    line.lineWidth = std::abs(line.lineWidth);
    line.radius = line.angle = 0;
    line.side = TTextLineRecord().side;
    PutParam(TextDefaultsBlock, line);
    LoadTextDefaults();
}

void StoreFirstLineAsTextDefaults(bool withFittedSizes)
{
    auto line = ReadTextLine(1);
    line.x = line.y = 0;
    line.text = {};
    if (TextLineImplausible(line)) return;
    if (line.widthKind == 'T') line.widthKind = 'V';
    const auto before = SoundTextDefaults();
    if (withFittedSizes) FittedLine.reset();
    using L = TTextLineRecord;
    for (const auto size : {&L::height, &L::widthFactor, &L::lineSpacing}) {
        if (!FittedLine) break;
        if (FieldOf(line, size) == FieldOf(*FittedLine, size)) SetFieldOf(line, size, FieldOf(before, size));
        else SetFieldOf(*FittedLine, size, NAN);          // it was typed since, and whatever follows is, too
    }
    if (line.widthKind == 'B') {              // fitted into a box or a gap, which the next text isn't
        line.widthKind = before.widthKind;
        line.widthFactor = before.widthFactor;
        line.lineWidth = before.lineWidth;
        line.height = before.height;
        line.alignment = before.alignment;
    }
    PutParam(TextDefaultsBlock, line);
}

// --- the whole store -----------------------------------------------------------------------------

TTextStore ReadTextStore(std::string_view file)
{
    TTextStore store;
    const std::string bytes = FileThere(file) ? ReadWholeFile(file) : "";
    TByteReader in{bytes};
    if (bytes.size() < sizeof(store.header)) {
        InitTextStoreHeader(store.header);
        return store;
    }
    store.header = Read<TTextStoreHeader>(in);
    store.lines.resize(LineCountOf(store.header, bytes.size()));
    for (auto& slot : store.lines) {
        slot = Read<TTextSlot>(in);
        RepairTextLine(slot.line);
    }
    return store;
}

std::string TextStoreBytes(const TTextStore& store)
{
    auto header = store.header;
    header.lineCount = int16_t(std::min<size_t>(store.lines.size(), MaxTextLines));
    std::string bytes(BytesOf(header));
    return bytes.append(reinterpret_cast<const char*>(store.lines.data()), size_t(header.lineCount) * sizeof(TTextSlot));
}

bool WriteTextStore(const TTextStore& store, std::string_view file) { return WriteWholeFile(file, TextStoreBytes(store)); }

bool TextStorePresent() { return FileByteSize(TextStoreFile) > int64_t(sizeof(TTextStoreHeader)); }

int CountTextLines(int layer)
{
    const auto store = ReadTextStore();
    return int(std::count_if(store.lines.begin(), store.lines.end(),
                             [=](const TTextSlot& slot) { return TextLineHasText(slot.line) && (layer == -1 || slot.line.layer == layer); }));
}

std::vector<TLayerTexts> CountTextPerLayer()
{
    std::vector<TLayerTexts> layers(LayerCount);
    for (const auto& slot : ReadTextStore().lines) {
        if (!TextLineHasText(slot.line)) continue;
        auto& layer = layers[slot.line.layer];
        const std::string_view text = slot.line.text;
        layer.lines++;
        layer.characters += int(std::count_if(text.begin(), text.end(), [](char c) { return uint8_t(c) > 32; }));
    }
    return layers;
}

void BlankAllTextLines()
{
    ChangeAllLines([](TTextLineRecord& line) { line.text = " "; });
}

void ClearTextOfLayer(int layer)
{
    ChangeAllLines([=](TTextLineRecord& line) {
        if (line.layer == layer) line.text = {};
    });
}

bool DeleteTextLinesOfLayer(int layer)
{
    ClearTextOfLayer(layer);
    return CompactTextStoreFile();
}

bool CompactTextStoreFile()
{
    auto store = ReadTextStore();
    const bool dropped = std::erase_if(store.lines, [](const TTextSlot& slot) { return !TextLineHasText(slot.line); }) > 0;
    if (dropped && !WriteTextStore(store)) return false;
    TakeFirstLine();
    return dropped;
}

std::vector<int> ReadLineLayers()
{
    std::vector<int> layers;
    for (const auto& slot : ReadTextStore().lines) layers.push_back(TextLineHasText(slot.line) ? slot.line.layer : -1);
    return layers;
}

int CheckTextStoreHeader()
{
    auto header = ReadTextStoreHeader();
    const int headerRepairs = RepairTextStoreHeader(header);
    if (headerRepairs > 0) WriteTextStoreHeader(header);

    const std::string bytes = ReadWholeFile(TextStoreFile);
    TByteReader in{bytes, std::min(sizeof(header), bytes.size())};
    int lineRepairs = 0;
    for (int i = LineCountOf(header, bytes.size()); i > 0; i--) {
        auto slot = Read<TTextSlot>(in);
        lineRepairs += RepairTextLine(slot.line);
    }
    if (lineRepairs > 0 || header.characterSet != TTextStoreHeader().characterSet) {
        auto store = ReadTextStore();         // which repairs them
        for (auto& slot : store.lines) UpdateCharacterCodes(slot.line, header);
        store.header.characterSet = TTextStoreHeader().characterSet;
        WriteTextStore(store);
    }
    return headerRepairs + lineRepairs;
}

// --- blocks --------------------------------------------------------------------------------------

TLinePosition NextLinePosition(const TTextLineRecord& line, const TTextLineRecord& next)
{
    float height = next.height;
    if (line.height > height) height += 0.3f * (line.height - height);
    const float drop = next.lineSpacing >= 0 ? height * next.lineSpacing / 10 : height - next.lineSpacing;
    const auto turned = RotatePointAround({KindPoint, line.x, line.y - drop, 0}, {KindPoint, line.x, line.y, 0}, Radians(line.angle));
    return {turned.x, turned.y};
}

bool LineFollows(const TTextLineRecord& line, const TTextLineRecord& next)
{
    constexpr float near = 0.002f;
    if (line.radius != 0 || next.radius != 0 || line.alignment != next.alignment || line.side != next.side) return false;
    const auto expected = NextLinePosition(line, next);
    return std::abs(next.x - expected.x) <= near && std::abs(next.y - expected.y) <= near;
}

TTextBlock FindTextBlock(int number, bool whole)
{
    TTextBlock block{number, number};
    const auto lines = whole ? ReadTextStore().lines : std::vector<TTextSlot>();
    const auto line = [&](int n) -> const TTextLineRecord& { return lines[n - 1].line; };
    if (number < 1 || number > int(lines.size())) return block;
    while (block.first > 1 && LineFollows(line(block.first - 1), line(block.first))) block.first--;
    while (block.last < int(lines.size()) && LineFollows(line(block.last), line(block.last + 1))) block.last++;
    return block;
}
