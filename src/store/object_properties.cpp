#include "store/object_properties.h"

#include <algorithm>
#include <bitset>
#include <cmath>
#include <optional>
#include <set>
#include <utility>

#include "platform/files.h"
#include "platform/text.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/number_input.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/elements.h"
#include "store/layer_files.h"

namespace {

constexpr std::string_view BackupFile = "EIGENSCH.BAK", NewBackupOfRelief = "ROSICH.TMR", LineEnd = "\r\n";
constexpr size_t LongestLine = 255, HeaderLength = 7;

// --- the file: "#000012", the property line, and whatever else may follow until the next object ---

std::string_view FirstLine(std::string_view text)
{
    const auto line = text.substr(0, text.find('\n'));
    return line.substr(0, line.find_last_not_of('\r') + 1);
}

std::string_view WithoutFirstLine(std::string_view text) { return text.substr(std::min(text.find('\n'), text.size() - 1) + 1); }

int NumberOfHeader(std::string_view line)      // NoObject for any other line
{
    if (!line.starts_with('#')) return NoObject;
    const auto number = TextToInt(line.substr(1, HeaderLength - 1));
    return number.error == 0 ? number.value : NoObject;
}

struct TBlock {
    int number = NoObject;                     // none: lines before the first object
    std::string_view text;                     // header included
    std::string_view properties() const
    {
        const auto line = text.empty() ? text : FirstLine(WithoutFirstLine(text));
        return line.starts_with('#') ? std::string_view() : line;
    }
};

std::vector<TBlock> BlocksOf(std::string_view store)
{
    std::vector<TBlock> blocks;
    const auto* blockStart = store.data();
    for (auto rest = store; !rest.empty(); rest = WithoutFirstLine(rest)) {
        const int number = NumberOfHeader(FirstLine(rest));
        if (number != NoObject || blocks.empty()) {
            blocks.push_back({number, {}});
            blockStart = rest.data();
        }
        const auto* lineEnd = WithoutFirstLine(rest).data();
        blocks.back().text = {blockStart, size_t(lineEnd - blockStart)};
    }
    return blocks;
}

std::string BlockText(int number, std::string_view ansiLine)
{
    std::string text = "#" + ObjectNumberText(number) + std::string(LineEnd);
    return ansiLine.empty() ? text : text + std::string(ansiLine) + std::string(LineEnd);
}

std::optional<std::string> ReadStore()         // nothing when there is one that can't be read
{
    std::string store;
    const auto status = ReadAll(PropertyFile, store);
    if (status == StatusFileNotFound) return "";
    if (!CheckIOResult(status, ErrorResetText, " -> Reset()", PropertyFile)) return {};
    return store;
}

bool WriteStore(std::string_view before, std::string_view now) { return WriteWholeFile(BackupFile, before) && WriteWholeFile(PropertyFile, now); }

// --- numbers ---

using TNumberSet = std::bitset<HighestObjectNumber + 1>;

int NumberOfStart(const TVectorRecord& r) { return r.kind == KindContour ? ObjectNumberOfZ(r.z) : NoObject; }

void AddNumbersOfFile(std::string_view name, TNumberSet& used)
{
    if (!FileThere(name)) return;
    auto in = OpenVectorFile(name);
    for (auto block = NextBlock(in); !block.empty(); block = NextBlock(in))
        for (const auto& r : block)
            if (const int number = NumberOfStart(r); number != NoObject) used.set(number);
}

TNumberSet NumbersInDrawing()
{
    TNumberSet used;
    for (int layer = 0; layer < LayerCount; layer++) AddNumbersOfFile(LayerFileName(layer), used);
    for (const std::string_view besideLayers : {SelectionFile, ParkedFile}) AddNumbersOfFile(besideLayers, used);   // selected, parked
    return used;
}

bool IsObjectNumber(int number) { return number >= 1 && number <= HighestObjectNumber; }

TNumberSet NumbersInStore(std::string_view store)
{
    TNumberSet numbers;
    for (const auto& block : BlocksOf(store))
        if (IsObjectNumber(block.number)) numbers.set(block.number);
    return numbers;
}

void DropUnusedObjects(std::string_view store, const TNumberSet& used)
{
    std::string kept;
    for (const auto& block : BlocksOf(store))
        if (!IsObjectNumber(block.number) || used[block.number]) kept += block.text;
    WriteStore(store, kept);
}

// Behind the highest number as long as there is room, so that a deleted element may come back with its properties.
std::vector<int> NewNumbers(std::string_view store, int wanted, const TNumberSet& avoided)
{
    auto taken = NumbersInStore(store) | avoided;
    int first = HighestObjectNumber + 1;
    while (first > 1 && !taken[first - 1]) first--;
    if (first + wanted > HighestObjectNumber + 1) {
        auto used = NumbersInDrawing() | avoided;
        if (ErrorCode > 0) return {};
        DropUnusedObjects(store, used);
        taken = used;
        first = 1;
    }
    std::vector<int> numbers;
    for (int number = first; number <= HighestObjectNumber && int(numbers.size()) < wanted; number++)
        if (!taken[number]) numbers.push_back(number);
    return numbers;
}

}  // namespace

int ObjectNumberOfZ(float z)
{
    const float number = std::nearbyint(-(z + 1000));
    return number >= 1 && number <= HighestObjectNumber ? int(number) : NoObject;
}

float ObjectNumberInZ(float z, int number) { return number > 0 ? -float(number + 1000) : z; }

std::vector<int> FreeObjectNumbers(int wanted)
{
    const auto store = ReadStore();
    return store ? NewNumbers(*store, wanted, {}) : std::vector<int>();
}

int NextObjectNumber()
{
    const auto numbers = FreeObjectNumbers(1);
    return numbers.empty() ? NoObject : numbers.front();
}

std::string ObjectNumberText(int number) { return ZeroPaddedLongText(number, 6); }

// --- the properties of an object ---

TObjectLines ReadAllObjectProperties()
{
    TObjectLines lines;
    const auto store = ReadStore().value_or("");
    for (const auto& block : BlocksOf(store)) lines.try_emplace(block.number, TextFromAnsi(block.properties().substr(0, LongestLine)));
    return lines;
}

std::string ReadObjectProperties(int number)
{
    const auto store = ReadStore().value_or("");
    const auto blocks = BlocksOf(store);
    const auto block = std::ranges::find(blocks, number, &TBlock::number);
    return number < 1 || block == blocks.end() ? "" : TextFromAnsi(block->properties().substr(0, LongestLine));
}

std::vector<TFileContent> FilesWithProperties(const std::vector<TObjectProperties>& objects)
{
    const auto before = ReadStore();
    if (!before) return {};
    std::map<int, std::string> changed;
    for (const auto& object : objects) changed[object.number] = TextToAnsi(std::string_view(object.line).substr(0, LongestLine));

    std::string store;
    for (const auto& block : BlocksOf(*before)) {
        const auto found = changed.find(block.number);
        store += found == changed.end() ? std::string(block.text) : BlockText(block.number, found->second);
        if (found != changed.end()) changed.erase(found);
    }
    if (!store.empty() && !store.ends_with('\n')) store += LineEnd;
    for (const auto& [number, line] : changed) store += BlockText(number, line);
    return {{std::string(BackupFile), *before}, {std::string(PropertyFile), store}};
}

bool WriteObjectProperties(const std::vector<TObjectProperties>& objects)
{
    const auto files = FilesWithProperties(objects);
    return !files.empty() && ReplaceFiles(files);
}

bool WriteObjectProperties(int number, std::string_view line) { return WriteObjectProperties({{number, std::string(line)}}); }

// --- kinds ---

static constexpr TPropertyKind PropertyKinds[] = {
    {ObjectDrilling, "BOHRUN"},
    {ObjectSpiralDrilling, "SPIRBO"},
    {ObjectCountersink, "SENKUN"},
    {ObjectPocket, "TASCHE"},
    {ObjectSlope, "SCHRÄG"_t},
    {ObjectMirrorSurface, "SPIEGF"},
    {ObjectBorderPlane, "RANDFL"},
    {ObjectLine, "STRECK"},
    {ObjectLineBalance, "LINIEA"},
    {ObjectReliefInsert, "RELIEF"},
    {ObjectEllipse, "ELLIPS"},
    {ObjectGradient, "VERLAU"},
    {ObjectCylinderInContour, "KOZYLI"},
    {ObjectLineGradient, "LINVER"},
    {ObjectMirrorSection, "SURFA2"},
    {ObjectGrid, "GITTER"},
    {ObjectLineEngraving, "LINGRA"},
    {ObjectMirrorApex, "SURFA3"},
    {ObjectWall, "RMAUER"},
    {ObjectSurface, "SURFAS"},
    {ObjectSand, "SAND__"},
    {ObjectOrnamentPoint, "ORNPKT"},
    {ObjectCharacterProjection, "STREKA"},
    {ObjectScaleAndSmooth, "RSSKAL"},
    {ObjectContourGradient, "KONTUR"},
    {ObjectLayerInsert, "EINFÜG"_t},
    {ObjectSurface3D, "FLAE3D"},
    {ObjectPolyradius, "POLYRA"},
    {ObjectDirectionSurface, "SURFAR"},
    {ObjectPolylineBalance, "POLYLA"},
    {ObjectCord, "KORDEL"},
    {ObjectBallSurface, "BALLFL"},
    {ObjectLine3D, "LINE3D"},
    {ObjectChain, "RKETTE"},
    {ObjectPatternInContour, "MUSTFL"},
    {ObjectWeave, "RWEAVE"},
    {ObjectSpiral, "RSCHNE"},
    {ObjectHammerEffect, "HAMMER"},
    {ObjectWeaveAlongLine, "RWEAS1"},
    {ObjectPatternAlongLine, "MUSTLI"},
    {ObjectGuideCurves, "LEITKU"},
    {ObjectSculpting, "SCULPT"},
    {ObjectRotationBand, "DREHBA"},
};
static_assert(ObjectRotationBand == -957 && std::size(PropertyKinds) == 43);

const TPropertyKind* FindPropertyKind(int kind)
{
    const auto* found = std::ranges::find(PropertyKinds, kind, [](const auto& k) { return int(k.kind); });
    return found == std::end(PropertyKinds) ? nullptr : found;
}

int KindOfPropertyLine(std::string_view line)
{
    const auto* found = std::ranges::find(PropertyKinds, line.substr(0, 6), &TPropertyKind::code);
    return found == std::end(PropertyKinds) ? ObjectNone : found->kind;
}

// --- property lines ---

std::string PropertyLine(std::string_view code, std::string_view values)
{
    return (std::string(code) + " " + std::string(values)).substr(0, LongestLine);
}

std::string_view PropertyValues(std::string_view line, std::string_view code)
{
    return line.starts_with(code) ? line.substr(code.size()) : std::string_view();
}

float ParseNumber(std::string_view& values, float missing)
{
    constexpr std::string_view numberCharacters = "0123456789+,-.";
    const auto start = values.find_first_of(numberCharacters);
    if (start == std::string_view::npos) return missing;
    values.remove_prefix(start);
    const auto text = values.substr(0, values.find_first_not_of(numberCharacters));
    values.remove_prefix(text.size());
    const auto number = TextToReal(text);
    return number.error == 0 ? float(number.value) : missing;
}

int ParseSmallInt(std::string_view& values)
{
    const float number = std::nearbyint(ParseNumber(values));
    return std::abs(number) < 32767 ? int(number) : 0;
}

std::string_view ParseToken(std::string_view& values)
{
    values.remove_prefix(std::min(values.find_first_not_of(' '), values.size()));
    const bool quoted = values.starts_with('"');
    if (quoted) values.remove_prefix(1);
    const auto token = values.substr(0, values.find(quoted ? '"' : ' '));
    values.remove_prefix(std::min(token.size() + 1, values.size()));
    return token;
}

std::string QuoteText(std::string_view text) { return '"' + std::string(text) + '"'; }

// --- relief objects ---

std::string ReliefObjectBackupName(int number) { return DataFolder + "RO" + ObjectNumberText(number) + ".TMR"; }

void KeepReliefObjectBackup(int number)
{
    if (number <= 0) return;
    if (FileThere(NewBackupOfRelief)) RenameIfThere(NewBackupOfRelief, ReliefObjectBackupName(number));
    else DeleteFileIfThere(ReliefObjectBackupName(number));
}

// --- elements on their way ---

std::string PropertiesOfElements(std::span<const TVectorRecord> elements)
{
    std::vector<int> numbers;                 // in the order in which their elements are met
    TNumberSet known;
    for (const auto& r : elements) {
        const int number = NumberOfStart(r);
        if (number == NoObject || known[number]) continue;
        known.set(number);
        numbers.push_back(number);
    }
    if (numbers.empty()) return {};
    const auto store = ReadStore().value_or("");
    std::map<int, std::string_view> lines;
    for (const auto& block : BlocksOf(store)) lines.try_emplace(block.number, block.properties());
    std::string section;
    for (const int number : numbers) section += BlockText(number, lines[number]);
    return section;
}

static TObjectLines LinesOf(std::string_view section)
{
    TObjectLines lines;
    for (const auto& block : BlocksOf(section))
        if (IsObjectNumber(block.number) && !block.properties().empty())
            lines.try_emplace(block.number, TextFromAnsi(block.properties().substr(0, LongestLine)));
    return lines;
}

TNumberChanges NumbersOfSection(std::string_view section)
{
    TNumberChanges numbers;
    for (const auto& [number, line] : LinesOf(section)) numbers[number] = number;
    return numbers;
}

static bool MayShareNumber(std::string_view line)          // it says all that there is to say about the element
{
    const int kind = KindOfPropertyLine(line);
    return kind != ObjectNone && kind <= ObjectPocket;
}

std::optional<std::vector<TNumberChanges>> MergeObjectProperties(std::string_view section, size_t copies)
{
    std::vector<TNumberChanges> changes(copies);
    const auto lines = LinesOf(section);
    if (lines.empty()) return changes;
    const auto store = ReadStore();
    if (!store) return ErrorBox(MessageShortWrite), std::nullopt;
    size_t wanted = 0;
    TNumberSet incoming;
    for (const auto& [number, line] : lines) {
        wanted += MayShareNumber(line) ? 1 : copies;
        incoming.set(number);
    }
    const auto newNumbers = NewNumbers(*store, int(wanted), incoming);
    auto next = newNumbers.begin();

    auto here = ReadAllObjectProperties();                 // only now: those of deleted elements may have gone
    auto used = NumbersInDrawing();
    std::map<std::string, int> shared;
    for (const auto& [number, line] : here)
        if (MayShareNumber(line)) shared.try_emplace(line, number);
    std::vector<TObjectProperties> added;
    for (auto& change : changes)
        for (const auto& [number, line] : lines) {
            if (const auto found = shared.find(line); found != shared.end()) {
                change[number] = found->second;
                continue;
            }
            const auto other = here.find(number);
            const bool stays = !used[number] && (other == here.end() || other->second == line);
            if (!stays && next == newNumbers.end()) continue;
            const int now = change[number] = stays ? number : *next++;
            used.set(now);
            if (MayShareNumber(line)) shared[line] = now;
            added.push_back({now, line});
        }
    if (!added.empty() && !WriteObjectProperties(added)) return ErrorBox(MessageShortWrite), std::nullopt;
    return changes;
}

bool RenumberElements(std::span<TVectorRecord> elements, const TNumberChanges& changes)
{
    bool all = true;
    for (auto& r : elements) {
        const int number = NumberOfStart(r);
        if (number == NoObject) continue;
        const auto found = changes.find(number);
        r.z = ObjectNumberInZ(0, found == changes.end() ? NoObject : found->second);
        all &= found != changes.end();
    }
    return all;
}

bool AdoptElements(TVectorArray& elements, std::string_view section)
{
    const auto changes = MergeObjectProperties(section);
    if (changes) RenumberElements(elements, changes->front());
    return changes.has_value();
}

bool HaveOneProperty(std::span<const TVectorRecord> elements)
{
    const auto lines = ReadAllObjectProperties();
    std::set<std::string> properties;
    for (const auto& r : elements) {
        if (r.kind != KindContour) continue;
        const auto line = lines.find(NumberOfStart(r));
        const float mark = std::nearbyint(r.z);
        properties.insert(line != lines.end() ? line->second : mark == -1 || mark == -2 || mark == -4 ? std::to_string(int(mark)) : "");
    }
    return properties.size() <= 1;
}

void DropObjects(TVectorArray& elements)
{
    if (!RenumberElements(elements, {})) TellDroppedObjects();
}

void TellDroppedObjects()
{
    constexpr int firstLine = 6586;
    InfoBox(TextLines({firstLine, firstLine + 1, firstLine + 2}));
}

// --- elements that are moved ---

constinit decltype(MovedPropertiesProc) MovedPropertiesProc = nullptr;

static std::set<std::string> LeftBehind;       // not told yet

static void MoveObjects(const TPlaneMap& map, const TVectorArray& records, TObjectLines& lines, std::set<std::string>& leftBehind)
{
    std::map<int, TVectorArray> objects;
    for (const auto& [first, last] : ElementsOf(records)) {
        const int number = MovedPropertiesProc && records[first].kind == KindContour ? ObjectNumberOfZ(records[first].z) : NoObject;
        if (number != NoObject) objects[number].insert(objects[number].end(), records.begin() + first, records.begin() + last);
    }
    for (const auto& [number, element] : objects) {
        const auto line = lines.find(number);
        if (line == lines.end()) continue;
        auto moved = MovedPropertiesProc(line->second, element, map);
        line->second = std::move(moved.line);
        if (!moved.leftBehind.empty()) leftBehind.insert(std::move(moved.leftBehind));
    }
}

std::set<std::string> MoveElements(std::span<const TPointTransform> way, TVectorArray& records, TObjectLines& lines)
{
    std::set<std::string> leftBehind;
    for (const auto& step : way) {
        MoveObjects(MapOf(step), records, lines, leftBehind);
        TransformRecords(step, records);
    }
    return leftBehind;
}

void TransformElements(const TPointTransform& change, TVectorArray& records)
{
    const bool hasObjects = std::ranges::any_of(records, [](const TVectorRecord& r) { return NumberOfStart(r) != NoObject; });
    const auto before = hasObjects ? ReadAllObjectProperties() : TObjectLines();
    auto lines = before;
    LeftBehind.merge(MoveElements({&change, 1}, records, lines));
    if (const auto changed = ChangedProperties(before, lines); !changed.empty()) WriteObjectProperties(changed);
}

std::vector<TObjectProperties> ChangedProperties(const TObjectLines& before, const TObjectLines& now)
{
    std::vector<TObjectProperties> changed;
    for (const auto& [number, line] : now)
        if (const auto was = before.find(number); was == before.end() || was->second != line) changed.push_back({number, line});
    return changed;
}

std::string TextOfObjectsLeftBehind(const std::set<std::string>& titles)
{
    std::string text = TextLines({6764, 6765});
    for (const auto& title : titles) text += "\r\n" + title;
    return text;
}

void TellObjectsLeftBehind()
{
    if (const auto titles = std::exchange(LeftBehind, {}); !titles.empty()) InfoBox(TextOfObjectsLeftBehind(titles));
}
