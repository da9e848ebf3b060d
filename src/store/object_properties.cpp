#include "store/object_properties.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "platform/files.h"
#include "platform/text.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/number_input.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/layer_files.h"

namespace {

constexpr std::string_view StoreFile = "EIGENSCH.TMP", BackupFile = "EIGENSCH.BAK", NewBackupOfRelief = "ROSICH.TMR", LineEnd = "\r\n";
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
    const auto status = ReadAll(StoreFile, store);
    if (status == StatusFileNotFound) return "";
    if (!CheckIOResult(status, ErrorResetText, " -> Reset()", StoreFile)) return {};
    return store;
}

bool WriteStore(std::string_view before, std::string_view now) { return WriteWholeFile(BackupFile, before) && WriteWholeFile(StoreFile, now); }

// --- numbers ---

using TNumberSet = std::bitset<HighestObjectNumber + 1>;

void AddNumbersOfFile(std::string_view name, TNumberSet& used)
{
    if (!FileThere(name)) return;
    auto in = OpenVectorFile(name);
    for (auto block = NextBlock(in); !block.empty(); block = NextBlock(in))
        for (const auto& r : block)
            if (const int number = r.kind == KindContour ? ObjectNumberOfZ(r.z) : NoObject; number != NoObject) used.set(size_t(number));
}

TNumberSet NumbersInDrawing()
{
    TNumberSet used;
    for (int layer = 0; layer < LayerCount; layer++) AddNumbersOfFile(LayerFileName(layer), used);
    for (const std::string_view besideLayers : {SelectionFile, std::string_view("VekArZw.TMP")}) AddNumbersOfFile(besideLayers, used);   // selected, parked
    return used;
}

bool IsObjectNumber(int number) { return number >= 1 && number <= HighestObjectNumber; }

TNumberSet NumbersInStore(std::string_view store)
{
    TNumberSet numbers;
    for (const auto& block : BlocksOf(store))
        if (IsObjectNumber(block.number)) numbers.set(size_t(block.number));
    return numbers;
}

void DropUnusedObjects(std::string_view store, const TNumberSet& used)
{
    std::string kept;
    for (const auto& block : BlocksOf(store))
        if (!IsObjectNumber(block.number) || used[size_t(block.number)]) kept += block.text;
    WriteStore(store, kept);
}

// Behind the highest number as long as there is room, so that a deleted element may come back with its properties.
std::vector<int> NewNumbers(std::string_view store, int wanted, const TNumberSet& avoided)
{
    auto taken = NumbersInStore(store) | avoided;
    int first = HighestObjectNumber + 1;
    while (first > 1 && !taken[size_t(first - 1)]) first--;
    if (first + wanted > HighestObjectNumber + 1) {
        auto used = NumbersInDrawing() | avoided;
        AddNumbersOfFile("VekArZwC.TMP", used);            // what was cut may come back
        if (ErrorCode > 0) return {};
        DropUnusedObjects(store, used);
        taken = used;
        first = 1;
    }
    std::vector<int> numbers;
    for (int number = first; number <= HighestObjectNumber && int(numbers.size()) < wanted; number++)
        if (!taken[size_t(number)]) numbers.push_back(number);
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

bool WriteObjectProperties(const std::vector<TObjectProperties>& objects)
{
    const auto before = ReadStore();
    if (!before) return false;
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
    return WriteStore(*before, store);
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
    {ObjectBorder, "RANDFL"},
    {ObjectLine, "STRECK"},
    {ObjectLineBalance, "LINIEA"},
    {ObjectRelief, "RELIEF"},
    {ObjectEllipse, "ELLIPS"},
    {ObjectCourse, "VERLAU"},
    {ObjectCylinderInContour, "KOZYLI"},
    {ObjectLineCourse, "LINVER"},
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
    {ObjectContourCourse, "KONTUR"},
    {ObjectLayerInsert, "EINFÜG"_t},
    {ObjectSurface3D, "FLAE3D"},
    {ObjectPolyRadius, "POLYRA"},
    {ObjectDirectionSurface, "SURFAR"},
    {ObjectPolyBalance, "POLYLA"},
    {ObjectCord, "KORDEL"},
    {ObjectCambered, "BALLFL"},
    {ObjectLine3D, "LINE3D"},
    {ObjectChain, "RKETTE"},
    {ObjectPatternInContour, "MUSTFL"},
    {ObjectWeave, "RWEAVE"},
    {ObjectSpiral, "RSCHNE"},
    {ObjectHammer, "HAMMER"},
    {ObjectWeaveAlongLine, "RWEAS1"},
    {ObjectPatternAlongLine, "MUSTLI"},
    {ObjectGuideCurves, "LEITKU"},
    {ObjectSculpting, "SCULPT"},
    {ObjectTwistedBand, "DREHBA"},
};
static_assert(ObjectTwistedBand == -957 && std::size(PropertyKinds) == 43);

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

// --- drawing files ---

void RegisterSldObject(float z, TObjectNumbers& objects)
{
    const int number = ObjectNumberOfZ(z);
    if (number == NoObject || objects.known[size_t(number)]) return;
    objects.known.set(size_t(number));
    objects.numbers.push_back(number);
}

std::string SldProperties(const TObjectNumbers& objects)
{
    const auto store = ReadStore().value_or("");
    std::map<int, std::string_view> lines;
    for (const auto& block : BlocksOf(store)) lines.try_emplace(block.number, block.properties());
    std::string section;
    for (const int number : objects.numbers) section += BlockText(number, lines[number]);
    return section;
}

std::vector<TRenumberedObject> MergeObjectProperties(std::string_view section)
{
    const auto store = ReadStore();
    if (!store) return {};
    const auto taken = NumbersInStore(*store), incoming = NumbersInStore(section);
    const auto newNumbers = NewNumbers(*store, int((taken & incoming).count()), incoming);
    std::vector<TRenumberedObject> renumbered;
    std::vector<TObjectProperties> added;
    for (const auto& block : BlocksOf(section)) {
        if (!IsObjectNumber(block.number)) continue;
        int number = block.number;
        if (taken[size_t(number)]) {
            if (renumbered.size() == newNumbers.size()) continue;
            number = newNumbers[renumbered.size()];
            renumbered.push_back({block.number, number});
        }
        added.push_back({number, TextFromAnsi(block.properties())});
    }
    WriteObjectProperties(added);
    return renumbered;
}

// --- elements on their way ---

std::string PropertiesOfElements(const TVectorArray& elements)
{
    TObjectNumbers objects;
    for (const auto& r : elements)
        if (r.kind == KindContour) RegisterSldObject(r.z, objects);
    return objects.numbers.empty() ? "" : SldProperties(objects);
}

static bool Renumber(TVectorArray& elements, const std::map<int, int>& now)        // false: some had none
{
    bool all = true;
    for (auto& r : elements) {
        const int number = r.kind == KindContour ? ObjectNumberOfZ(r.z) : NoObject;
        if (number == NoObject) continue;
        const auto found = now.find(number);
        r.z = ObjectNumberInZ(0, found == now.end() ? NoObject : found->second);
        all &= r.z != 0;
    }
    return all;
}

static TObjectLines LinesOf(std::string_view section)
{
    TObjectLines lines;
    for (const auto& block : BlocksOf(section))
        if (!block.properties().empty()) lines.try_emplace(block.number, TextFromAnsi(block.properties().substr(0, LongestLine)));
    return lines;
}

bool AdoptElements(TVectorArray& elements, std::string_view section)
{
    const auto lines = LinesOf(section), here = ReadAllObjectProperties();
    const auto used = NumbersInDrawing();
    const auto store = ReadStore();
    if (!store) return false;

    std::vector<int> taken;
    TNumberSet incoming;
    for (const auto& [number, line] : lines) {
        if (!IsObjectNumber(number)) continue;
        incoming.set(size_t(number));
        const auto other = here.find(number);
        if (used[size_t(number)] || (other != here.end() && other->second != line)) taken.push_back(number);
    }
    const auto newNumbers = NewNumbers(*store, int(taken.size()), incoming);
    std::map<int, int> now;
    std::vector<TObjectProperties> added;
    for (const auto& [number, line] : lines) {
        const auto place = size_t(std::ranges::find(taken, number) - taken.begin());
        now[number] = place == taken.size() ? number : place < newNumbers.size() ? newNumbers[place] : NoObject;
        if (now[number] != NoObject) added.push_back({now[number], line});
    }
    if (!added.empty() && !WriteObjectProperties(added)) return false;
    return Renumber(elements, now);
}
