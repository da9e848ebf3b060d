#include "platform/lzh.h"

#include <archive.h>
#include <archive_entry.h>
#include <clocale>

#include <algorithm>
#include <array>
#include <bit>
#include <limits>
#include <memory>
#include <utility>
#include <vector>

#include "platform/text.h"

namespace {

// --- -lh5-: runs of bytes that came before become references, and all of it Huffman codes, block by block ---

constexpr int WindowSize = 8192, LongestMatch = 256, ShortestMatch = 3;
constexpr int LongestCode = 16;
constexpr size_t SymbolsPerBlock = 30000;
constexpr size_t LargestFile = std::numeric_limits<int32_t>::max();

struct TSymbol {                              // a byte, or from 256 on a match: its length, and how far back it begins
    uint16_t code = 0, distance = 0;
};

class TMatchFinder {
public:
    explicit TMatchFinder(std::string_view text) : bytes(text), newest(HashSize, -1), older(WindowSize, -1) {}

    struct TMatch { int length = 0, distance = 0; };
    TMatch longestAt(int at) const
    {
        TMatch best;
        const int most = std::min(LongestMatch, int(bytes.size()) - at);
        if (most < ShortestMatch) return best;
        int tries = 100;
        for (int from = newest[hash(at)]; from >= 0 && at - from <= WindowSize - 1 && tries > 0; from = older[from % WindowSize], tries--) {
            int length = 0;
            while (length < most && bytes[from + length] == bytes[at + length]) length++;
            if (length > best.length) best = {length, at - from};
            if (length == most) break;
        }
        return best;
    }
    void pass(int at)
    {
        if (at + ShortestMatch > int(bytes.size())) return;
        older[at % WindowSize] = std::exchange(newest[hash(at)], at);
    }

private:
    static constexpr size_t HashSize = 1 << 15;
    size_t hash(int at) const
    {
        const auto byte = [&](int i) { return uint32_t(uint8_t(bytes[at + i])); };
        return (byte(0) << 16 | byte(1) << 8 | byte(2)) * 2654435761u >> 17;
    }
    std::string_view bytes;
    std::vector<int> newest, older;           // older: the place before it with the same hash
};

std::vector<TSymbol> FindSymbols(std::string_view bytes)
{
    std::vector<TSymbol> symbols;
    TMatchFinder finder(bytes);
    const int size = int(bytes.size());
    for (int at = 0; at < size;) {
        const auto match = finder.longestAt(at);
        const bool used = match.length >= ShortestMatch;
        symbols.push_back(used ? TSymbol{uint16_t(256 + match.length - ShortestMatch), uint16_t(match.distance - 1)} : TSymbol{uint8_t(bytes[at])});
        for (const int end = at + (used ? match.length : 1); at < end; at++) finder.pass(at);
    }
    return symbols;
}

class TBitWriter {
public:
    std::string bytes;
    void put(int count, uint32_t value)
    {
        waiting = waiting << count | value;
        for (bits += count; bits >= 8; bits -= 8) bytes += char(waiting >> (bits - 8));
    }
    void finish() { if (bits > 0) put(8 - bits, 0); }
private:
    uint64_t waiting = 0;
    int bits = 0;
};

struct TCodeTable {
    std::vector<uint8_t> lengths;
    std::vector<uint16_t> codes;
    int only = -1;                            // the one symbol that occurs: it needs no bits

    void put(TBitWriter& out, int symbol) const { if (only < 0) out.put(lengths[symbol], codes[symbol]); }
    int used() const { return int(lengths.size() - size_t(std::find_if(lengths.rbegin(), lengths.rend(), std::identity{}) - lengths.rbegin())); }
};

std::vector<uint8_t> HuffmanLengths(const std::vector<uint32_t>& counts)
{
    struct TNode { uint64_t count; int parent = -1; };
    std::vector<TNode> nodes;
    std::vector<std::pair<uint64_t, int>> open;           // a heap, the rarest on top
    for (const auto count : counts) {
        if (count) open.emplace_back(count, int(nodes.size()));
        nodes.push_back({count});
    }
    const auto rarest = [&] {
        std::pop_heap(open.begin(), open.end(), std::greater{});
        const auto node = open.back();
        open.pop_back();
        return node;
    };
    std::make_heap(open.begin(), open.end(), std::greater{});
    while (open.size() > 1) {
        const auto a = rarest(), b = rarest();
        const int parent = int(nodes.size());
        nodes[a.second].parent = nodes[b.second].parent = parent;
        nodes.push_back({a.first + b.first});
        open.emplace_back(a.first + b.first, parent);
        std::push_heap(open.begin(), open.end(), std::greater{});
    }
    std::vector<uint8_t> depths(nodes.size());
    for (size_t i = nodes.size(); i-- > 0;)
        if (nodes[i].parent >= 0) depths[i] = uint8_t(depths[nodes[i].parent] + 1);
    depths.resize(counts.size());
    return depths;
}

TCodeTable MakeCodes(std::vector<uint32_t> counts)
{
    TCodeTable table;
    table.lengths.resize(counts.size());
    table.codes.resize(counts.size());
    const auto occurring = std::count_if(counts.begin(), counts.end(), std::identity{});
    if (occurring <= 1) {
        table.only = int(std::find_if(counts.begin(), counts.end(), std::identity{}) - counts.begin()) % int(counts.size());
        return table;
    }
    for (table.lengths = HuffmanLengths(counts); std::ranges::max(table.lengths) > LongestCode; table.lengths = HuffmanLengths(counts))
        for (auto& count : counts) count = (count + 1) / 2;            // evens out the rarest ones until their codes are short enough
    uint32_t code = 0;
    for (int length = 1; length <= LongestCode; length++, code <<= 1)
        for (size_t symbol = 0; symbol < counts.size(); symbol++)
            if (table.lengths[symbol] == length) table.codes[symbol] = uint16_t(code++);
    return table;
}

// Lengths of a small table. Behind the third one of the table of lengths stands how many zeros follow.
void PutLengths(TBitWriter& out, const TCodeTable& table, int countBits, int zerosBehind)
{
    if (table.only >= 0) {
        out.put(countBits, 0);
        out.put(countBits, uint32_t(table.only));
        return;
    }
    const int used = table.used();
    out.put(countBits, uint32_t(used));
    for (int i = 0; i < used;) {
        const int length = table.lengths[i++];
        if (length <= 6) out.put(3, uint32_t(length));
        else out.put(length - 3, (1u << (length - 3)) - 2);
        if (i != zerosBehind) continue;
        while (i < 6 && table.lengths[i] == 0) i++;
        out.put(2, uint32_t(i - 3));
    }
}

// Lengths of the large table as symbols of their own: 0 to 2 are zeros (one, 3 to 18, 20 and more), the others a length + 2.
struct TLengthSymbol { int symbol = 0, bits = 0, value = 0; };
std::vector<TLengthSymbol> LengthSymbols(const TCodeTable& table)
{
    std::vector<TLengthSymbol> symbols;
    const int used = table.used();
    for (int i = 0; i < used;) {
        if (const int length = table.lengths[i]) {
            symbols.push_back({length + 2});
            i++;
            continue;
        }
        int zeros = 0;
        while (table.lengths[i] == 0) i++, zeros++;
        for (; zeros > 0 && (zeros < 3 || zeros == 19); zeros--) symbols.push_back({0});
        if (zeros >= 20) symbols.push_back({2, 9, zeros - 20});
        else if (zeros >= 3) symbols.push_back({1, 4, zeros - 3});
    }
    return symbols;
}

void PutBlock(TBitWriter& out, const TSymbol* symbols, size_t count)
{
    constexpr int codeCount = 256 + LongestMatch - ShortestMatch + 1, distanceCount = 14, lengthCount = 19;
    std::vector<uint32_t> codeUse(codeCount), distanceUse(distanceCount), lengthUse(lengthCount);
    for (size_t i = 0; i < count; i++) {
        codeUse[symbols[i].code]++;
        if (symbols[i].code >= 256) distanceUse[std::bit_width(symbols[i].distance)]++;
    }
    const auto codes = MakeCodes(codeUse), distances = MakeCodes(distanceUse);

    out.put(16, uint32_t(count));
    if (codes.only >= 0) {
        for (const int value : {0, 0}) out.put(5, uint32_t(value));
        for (const int value : {0, codes.only}) out.put(9, uint32_t(value));
    } else {
        const auto lengthSymbols = LengthSymbols(codes);
        for (const auto& s : lengthSymbols) lengthUse[s.symbol]++;
        const auto lengths = MakeCodes(lengthUse);
        PutLengths(out, lengths, 5, 3);
        out.put(9, uint32_t(codes.used()));
        for (const auto& s : lengthSymbols) {
            lengths.put(out, s.symbol);
            if (s.bits) out.put(s.bits, uint32_t(s.value));
        }
    }
    PutLengths(out, distances, 4, -1);

    for (size_t i = 0; i < count; i++) {
        codes.put(out, symbols[i].code);
        if (symbols[i].code < 256) continue;
        const int width = std::bit_width(symbols[i].distance);
        distances.put(out, width);
        if (width > 1) out.put(width - 1, symbols[i].distance & ((1u << (width - 1)) - 1));
    }
}

std::string Compress(std::string_view bytes)
{
    const auto symbols = FindSymbols(bytes);
    TBitWriter out;
    for (size_t at = 0; at < symbols.size(); at += SymbolsPerBlock) PutBlock(out, &symbols[at], std::min(SymbolsPerBlock, symbols.size() - at));
    out.finish();
    return out.bytes;
}

// --- the head of a file in the archive ---

uint16_t Crc16(std::string_view bytes)
{
    static constexpr auto table = [] {
        std::array<uint16_t, 256> values{};
        for (int i = 0; i < 256; i++) {
            int value = i;
            for (int bit = 0; bit < 8; bit++) value = value & 1 ? value >> 1 ^ 0xA001 : value >> 1;
            values[i] = uint16_t(value);
        }
        return values;
    }();
    uint16_t crc = 0;
    for (const char c : bytes) crc = uint16_t(crc >> 8 ^ table[uint8_t(crc ^ c)]);
    return crc;
}

template <class T>
std::string Bytes(T value) { return {reinterpret_cast<const char*>(&value), sizeof value}; }

std::string Header(const TPackedFile& file, std::string_view method, size_t packedSize)
{
    const auto name = TextToAnsi(file.name);
    std::string rest = std::string(method) + Bytes(uint32_t(packedSize)) + Bytes(uint32_t(file.bytes.size())) + Bytes(uint32_t(file.changed));
    rest += '\x20';
    rest += '\x02';                                        // the form of this head
    rest += Bytes(Crc16(file.bytes)) + 'w';                // made under Windows: names are Windows-1252
    rest += Bytes(uint16_t(3 + name.size())) + '\x01' + name;
    rest += Bytes(uint16_t(5)) + '\0';
    const size_t crcAt = rest.size() + 2;
    rest += Bytes(uint16_t(0)) + Bytes(uint16_t(0));
    if ((rest.size() + 2) % 256 == 0) rest += '\0';        // a first byte of 0 would end the archive
    auto header = Bytes(uint16_t(rest.size() + 2)) + rest;
    const auto crc = Bytes(Crc16(header));
    return header.replace(crcAt, 2, crc);
}

// --- reading ---

// The library gives up on names that the user's locale can't show. Here each of their bytes is one code.
class TAnyNameLocale {
public:
    TAnyNameLocale() : names(newlocale(LC_CTYPE_MASK, "C.UTF-8", locale_t{})), before(uselocale(names)) {}
    ~TAnyNameLocale()
    {
        uselocale(before);
        if (names) freelocale(names);
    }
    TAnyNameLocale(const TAnyNameLocale&) = delete;
private:
    locale_t names, before;
};

// Old archives hold code page 850, whose umlauts are the program's own, newer ones Windows-1252.
std::string NameFromArchive(const wchar_t* codes)
{
    constexpr std::string_view umlautsOf850 = "\x81\x84\x8E\x94\x99\x9A\xE1";
    std::string name;
    for (; codes && *codes; codes++) {
        const char byte = char(*codes), character = *codes > 255 ? CharFromUnicode(char32_t(*codes)) : TextFromAnsi({&byte, 1})[0];
        name += character == 0 || umlautsOf850.find(byte) != umlautsOf850.npos ? byte : character;
    }
    return name;
}

bool IsPlainName(std::string_view name)
{
    return !name.empty() && name != "." && name != ".." && std::none_of(name.begin(), name.end(), [](char c) {
        return uint8_t(c) < ' ' || c == '/' || c == '\\' || c == ':';
    });
}

bool ReadData(archive* in, size_t stated, std::string& bytes, const TUnpackGoesOn& goesOn)
{
    std::array<char, 1 << 16> block;
    la_ssize_t count;
    while ((count = archive_read_data(in, block.data(), block.size())) > 0) {
        if (bytes.size() + size_t(count) > stated || (goesOn && !goesOn(count))) return false;
        bytes.append(block.data(), count);
    }
    return count == 0;
}

bool ForEachEntry(std::string_view bytes, const std::function<bool(archive* in, archive_entry* entry)>& visit)
{
    const TAnyNameLocale locale;
    const std::unique_ptr<archive, int (*)(archive*)> in(archive_read_new(), archive_read_free);
    archive_read_support_format_lha(in.get());
    archive_read_set_options(in.get(), "hdrcharset=ISO-8859-1");
    if (archive_read_open_memory(in.get(), bytes.data(), bytes.size()) != ARCHIVE_OK) return false;

    archive_entry* entry = nullptr;
    int status;
    while ((status = archive_read_next_header(in.get(), &entry)) == ARCHIVE_OK)
        if (archive_entry_size(entry) < 0 || size_t(archive_entry_size(entry)) > LargestFile || !visit(in.get(), entry)) return false;
    const auto end = size_t(archive_read_header_position(in.get()));
    return status == ARCHIVE_EOF && bytes.substr(std::min(end, bytes.size())).starts_with(LzhEnd);     // else it is cut between two files
}

}  // namespace

std::string PackForLzh(const TPackedFile& file)
{
    if (file.bytes.size() > LargestFile) return {};
    const auto packed = Compress(file.bytes);
    if (packed.size() < file.bytes.size()) return Header(file, "-lh5-", packed.size()) + packed;
    return Header(file, "-lh0-", file.bytes.size()) + file.bytes;
}

int64_t StatedSizeOfLzh(std::string_view bytes)
{
    int64_t size = 0;
    return ForEachEntry(bytes, [&](archive*, archive_entry* entry) { return size += archive_entry_size(entry), true; }) ? size : -1;
}

bool UnpackLzh(std::string_view bytes, const std::function<bool(const TPackedFile& file)>& take, const TUnpackGoesOn& goesOn)
{
    return ForEachEntry(bytes, [&](archive* in, archive_entry* entry) {
        TPackedFile file{NameFromArchive(archive_entry_pathname_w(entry)), {}, archive_entry_mtime(entry)};
        return archive_entry_filetype(entry) == AE_IFREG && IsPlainName(file.name) &&
               ReadData(in, archive_entry_size(entry), file.bytes, goesOn) && take(file);
    });
}
