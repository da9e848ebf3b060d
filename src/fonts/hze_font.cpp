#include "fonts/hze_font.h"

#include <algorithm>
#include <array>
#include <vector>

#include "platform/character_set.h"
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
    const int row = ClassOfCharacter[first], column = ClassOfCharacter[second];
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
    GlyphData = ReadBytes(in, header.glyphs[EndOfGlyphs - FirstCharacter].offset);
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

// Older fonts hold eleven signs twice. The second one would be engraved in place of the letter that has its code today.
void DropDoubledGlyphs()
{
    for (int c = FirstCharacter; c < EndOfGlyphs; c++) {
        if (!WasSecondCode(char(c)) || !GlyphDefined(c) || GlyphProgram(c) != GlyphProgram(uint8_t(ExchangedCode(char(c))))) continue;
        SetGlyphProgram(c, {});
        EntryOf(c).width = 0;
    }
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
    DropDoubledGlyphs();
    LoadedFontName = file;
    return true;
}

// The letter that has the same sides. An accent makes an i wider, so that has none.
int LetterWithoutAccent(int character)
{
    static const std::string accented = TextFromUtf8("ÀÁÂÃÅÇÈÉÊËÐÑÒÓÔÕØÙÚÛÝŸŠŽàáâãåæçèéêëðñòóôõøœùúûýÿþšž");
    constexpr std::string_view plain = "AAAAACEEEEDNOOOOOUUUYYSZaaaaaoceeeeonoooooouuuyypsz";
    const size_t found = character < 128 ? std::string::npos : accented.find(char(character));
    return found == std::string::npos ? character : plain[found];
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
    ResetFontHeader();
    return false;
}

std::string_view FontForNewText(std::string_view name) { return LoadTextFont(name) ? name : DefaultFontFile; }

bool LoadTextFont(std::string_view name) { return LoadHzeFont(name) && FontHeader.glyphs[EndOfGlyphs - FirstCharacter].offset > 0; }

void FreeFontCache()
{
    LoadedFontName.clear();
    ReportedFonts.clear();
    GlyphData = {};
}

void ReportDamagedFont() { ReportDamage(LoadedFontName); }

const std::string& GetLoadedFontName() { return LoadedFontName; }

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
    if (FileThere(file) && !AskYesNo(file + "\r\n" + GetProgramText(2244) + "\r\n" + GetProgramText(QuestionOverwrite))) return {};
    return file;
}

bool SaveFont(std::string_view file)
{
    const auto bytes = [](const auto& record) { return BytesOf(record); };
    std::string whole(bytes(FontHeader));
    whole += GlyphData;
    if (ClassTableUsed) whole += bytes(ClassTable);
    if (!WriteWholeFile(file, whole)) return false;
    LoadedFontName = file;
    return true;
}

bool GlyphDefined(int character) { return !GlyphProgram(character).empty(); }

float GlyphWidth(int character) { return IsCharacter(character) ? float(EntryOf(character).width) / 100 : 0; }

std::string_view GlyphProgram(int character)
{
    if (!IsCharacter(character)) return {};
    const size_t begin = EntryOf(character).offset, end = EntryOf(character + 1).offset;
    if (begin >= end || end > GlyphData.size()) return {};       // the latter while an importer fills in FontHeader
    return std::string_view(GlyphData).substr(begin, end - begin);
}

void SetGlyphProgram(int character, std::string_view program)
{
    if (!IsCharacter(character)) return;
    const size_t begin = EntryOf(character).offset, end = EntryOf(character + 1).offset;
    const std::string own(program);           // it may come out of GlyphData
    GlyphData.replace(begin, end - begin, own);
    for (int c = character + 1; c <= EndOfGlyphs; c++) EntryOf(c).offset += int32_t(own.size()) - int32_t(end - begin);
}

TCapital UpperCaseCharCode(int character)
{
    const char32_t code = UnicodeOfChar(char(character));
    const bool regular = (code >= 'a' && code <= 'z') || (code >= U'à' && code <= U'þ' && code != U'÷');
    const char32_t capital = regular ? code - 32 : code == U'ÿ' ? U'Ÿ' : code == U'œ' || code == U'š' || code == U'ž' ? code - 1 : 0;
    return capital ? TCapital{uint8_t(CharFromUnicode(capital)), true} : TCapital{character, false};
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
    return ClassTableUsed ? ClassTable[index] : FontHeader.pairKerning[index];
}

int KerningInText(int first, int second)
{
    constexpr int closest = -15;              // the plain letter may slip under its neighbour, where the accent would meet it
    const int plainFirst = LetterWithoutAccent(first), plainSecond = LetterWithoutAccent(second), kerning = KerningOf(plainFirst, plainSecond);
    return plainFirst == first && plainSecond == second ? kerning : std::max(kerning, closest);
}

void SetKerning(int first, int second, int value)
{
    if (!ClassTableUsed) return SetBuiltinKerning(first, second, value);
    const int index = ClassTableIndex(first, second);
    if (index >= 0) ClassTable[index] = int8_t(std::clamp(value, -127, 127));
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
