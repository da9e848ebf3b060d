#include "fonts/hze_font.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "services/byte_reader.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/whole_files.h"

THzeFontHeader FontHeader;

namespace {

constexpr int FirstCharacter = 32, EndOfGlyphs = 256;
constexpr int ClassesPerRow = 80;
using TClassTable = std::array<int8_t, 6401>;

std::string LoadedFontName;
std::string GlyphData;
TClassTable ClassTable;
bool ClassTableUsed = false;
std::vector<std::string> ReportedFonts;       // a redraw loads a font often; its damage is told once

struct TKerningRow { uint8_t first; int base; std::string_view partners; };
constexpr TKerningRow BuiltinPairs[] = {
    {'A', -1, "'TVWYvwy"},
    {'F', 7, ",.A"},
    {'L', 10, "'TVWYy"},
    {'O', 16, "T"},
    {'P', 17, ",.A"},
    {'R', 20, "TVWY"},
    {'T', 24, ",-.:;AOacejorsuwy"},
    {'V', 41, ",-.:;Aaejoruy"},
    {'W', 54, ",-.Aaejoruy"},
    {'Y', 65, ",-.:;Aaejopquv"},
    {'f', 79, "'"},
    {'r', 80, "',-."},
    {'v', 84, ",."},
    {'w', 86, ",."},
    {'y', 88, ",."},
    {'\'', 90, "s"},
};

// Characters with a place in the class table, from class 1 on.
constexpr std::string_view KernedCharacters = "!,./0123456789:;=?ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz\x81\x84\x8E\x94\x99\x9A\xE1";
static_assert(KernedCharacters.size() == 77);

constexpr auto ClassOfCharacter = [] {
    std::array<uint8_t, 257> classes{};
    for (size_t i = 0; i < KernedCharacters.size(); i++) classes[uint8_t(KernedCharacters[i])] = uint8_t(i + 1);
    return classes;
}();

bool IsCharacter(int character) { return character >= FirstCharacter && character < EndOfGlyphs; }

TGlyphEntry& EntryOf(int character) { return FontHeader.glyphs[character - FirstCharacter]; }

int ClassTableIndex(int first, int second)
{
    if (!IsCharacter(first) || !IsCharacter(second)) return -1;
    const int row = ClassOfCharacter[size_t(first)], column = ClassOfCharacter[size_t(second)];
    return row == 0 || column == 0 ? -1 : (row - 1) * ClassesPerRow + column;
}

void EmptyFont()
{
    FontHeader = {};
    GlyphData.clear();
    ClassTable = {};
    ClassTableUsed = false;
}

bool OffsetsInOrder(const THzeFontHeader& header, size_t dataSize)
{
    int32_t last = 0;
    for (const TGlyphEntry entry : header.glyphs) {
        if (entry.offset < last) return false;
        last = entry.offset;
    }
    return size_t(last) <= dataSize;
}

bool TakeFont(std::string_view file)
{
    TByteReader in{file};
    const auto header = Read<THzeFontHeader>(in);
    if (in.failed || !OffsetsInOrder(header, Remaining(in))) return false;
    FontHeader = header;
    GlyphData = ReadBytes(in, size_t(header.glyphs[EndOfGlyphs - FirstCharacter].offset));
    ClassTableUsed = Remaining(in) >= sizeof(TClassTable);
    ClassTable = ClassTableUsed ? Read<TClassTable>(in) : TClassTable{};
    return true;
}

void ReportDamage(const std::string& file)
{
    if (std::find(ReportedFonts.begin(), ReportedFonts.end(), file) != ReportedFonts.end()) return;
    ReportedFonts.push_back(file);
    InfoBox(file + "\r\n" + GetProgramText(1234));
}

bool LoadFontFile(const std::string& file)
{
    EmptyFont();
    LoadedFontName.clear();                   // nothing is written back to a file that wasn't read whole
    const std::string bytes = ReadWholeFile(file);
    if (!TakeFont(bytes)) {
        ReportDamage(file);
        return false;
    }
    LoadedFontName = file;
    return true;
}

}  // namespace

std::string FontFileName(std::string_view name)
{
    std::string base = FileBaseName(name);
    base.resize(std::min({base.size(), base.find('.'), size_t(LongestFontName)}));
    return base.empty() ? std::string(DefaultFontFile) : base + ".HZE";
}

bool LoadHzeFont(std::string_view name)
{
    const std::string file = FontFileName(name);
    if (file == LoadedFontName) return true;
    if (FileThere(file)) return LoadFontFile(file);
    EmptyFont();
    return SaveFont(file);
}

void ReloadFontHeader()
{
    if (!LoadedFontName.empty()) LoadFontFile(std::string(LoadedFontName));
}

void FreeFontCache()
{
    LoadedFontName.clear();
    ReportedFonts.clear();
    GlyphData = {};
}

void ReportDamagedFont() { ReportDamage(LoadedFontName); }

const std::string& GetLoadedFontName() { return LoadedFontName; }

void SetLoadedFontName(std::string_view path)
{
    const TFileName parts = SplitFileName(path);
    LoadedFontName = !path.empty() && FileThere(path) ? (parts.base + parts.extension).substr(0, 16) : "";
}

void SetDefaultFontHeader() { FontHeader = {}; }

void ResetFontHeader()
{
    LoadedFontName.clear();
    EmptyFont();
}

std::string AskFontTargetName(std::string_view name)
{
    if (name.empty()) return {};
    const std::string file = FontFileName(name);
    if (FileThere(file) && !AskYesNo(file + "\r\n" + GetProgramText(2244) + "\r\n" + GetProgramText(122))) return {};
    return file;
}

bool SaveFont(std::string_view file)
{
    const auto bytes = [](const auto& record) { return std::string_view(reinterpret_cast<const char*>(&record), sizeof(record)); };
    std::string whole(bytes(FontHeader));
    whole += GlyphData;
    if (ClassTableUsed) whole += bytes(ClassTable);
    if (!WriteWholeFile(file, whole)) return false;
    LoadedFontName = file;
    return true;
}

bool GlyphDefined(int character) { return !GlyphProgram(character).empty(); }

float GlyphWidth(int character) { return IsCharacter(character) ? float(EntryOf(character).width) / 100 : 0; }

void SetGlyphWidth(int character, float width)
{
    if (!IsCharacter(character) || LoadedFontName.empty()) return;
    EntryOf(character).width = uint16_t(std::clamp(std::lround(width * 100), 0L, 65535L));
    SaveFont(std::string(LoadedFontName));
}

std::string_view GlyphProgram(int character)
{
    if (!IsCharacter(character)) return {};
    const size_t begin = size_t(EntryOf(character).offset), end = size_t(EntryOf(character + 1).offset);
    if (begin >= end || end > GlyphData.size()) return {};       // the latter while an importer fills in FontHeader
    return std::string_view(GlyphData).substr(begin, end - begin);
}

void SetGlyphProgram(int character, std::string_view program)
{
    if (!IsCharacter(character)) return;
    const size_t begin = size_t(EntryOf(character).offset), end = size_t(EntryOf(character + 1).offset);
    const std::string own(program);           // it may come out of GlyphData
    GlyphData.replace(begin, end - begin, own);
    for (int c = character + 1; c <= EndOfGlyphs; c++) EntryOf(c).offset += int32_t(own.size()) - int32_t(end - begin);
}

TCapital UpperCaseCharCode(int character)
{
    constexpr auto capitals = [] {
        std::array<uint8_t, 256> table{};
        for (int c = 'a'; c <= 'z'; c++) table[size_t(c)] = uint8_t(c - 32);
        for (int c = 224; c <= 254; c++) table[size_t(c)] = uint8_t(c - 32);     // accented letters
        for (const int other : {225, 227, 228, 241, 246, 247, 248, 252, 253}) table[size_t(other)] = 0;
        constexpr struct { int small, capital; } rest[] = {{129, 154}, {132, 142}, {148, 153}, {156, 140}, {255, 159}};
        for (const auto& pair : rest) table[size_t(pair.small)] = uint8_t(pair.capital);
        return table;
    }();
    const int capital = character >= 0 && character < 256 ? capitals[size_t(character)] : 0;
    return capital ? TCapital{capital, true} : TCapital{character, false};
}

int BuiltinKerningPairIndex(int first, int second)
{
    const auto row = std::find_if(std::begin(BuiltinPairs), std::end(BuiltinPairs), [=](const TKerningRow& r) { return r.first == first; });
    if (row == std::end(BuiltinPairs) || second < FirstCharacter || second > 127) return -1;
    const size_t place = row->partners.find(char(second));
    return place == std::string_view::npos ? -1 : row->base + int(place) + 1;
}

int KerningPairIndex(bool classes, int first, int second)
{
    if (!classes) return BuiltinKerningPairIndex(first, second);
    constexpr std::string_view neverFirst = "!,./:;=?";
    const bool unkerned = IsCharacter(first) && neverFirst.find(char(first)) != std::string_view::npos;
    return unkerned ? -1 : ClassTableIndex(first, second);
}

int KerningOf(int first, int second)
{
    const int index = ClassTableUsed ? ClassTableIndex(first, second) : BuiltinKerningPairIndex(first, second);
    if (index < 0) return 0;
    return ClassTableUsed ? ClassTable[size_t(index)] : FontHeader.pairKerning[index];
}

void SetKerning(int first, int second, int value)
{
    if (!ClassTableUsed) return SetBuiltinKerning(first, second, value);
    const int index = ClassTableIndex(first, second);
    if (index >= 0) ClassTable[size_t(index)] = int8_t(std::clamp(value, -127, 127));
}

void SetBuiltinKerning(int first, int second, int value)
{
    const int index = BuiltinKerningPairIndex(first, second);
    if (index >= 0) FontHeader.pairKerning[index] = int8_t(std::clamp(value, -127, 127));
}

void CreateKerningClassTable()
{
    ClassTable = {};
    ClassTableUsed = true;
}

void SaveKerningClassTable()
{
    if (ClassTableUsed && !LoadedFontName.empty()) SaveFont(std::string(LoadedFontName));
}
