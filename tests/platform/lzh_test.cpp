#include <doctest/doctest.h>

#include <random>
#include <utility>
#include <vector>

#include "platform/lzh.h"
#include "platform/text.h"

namespace {

std::vector<TPackedFile> Unpack(std::string_view archive, bool& whole)
{
    std::vector<TPackedFile> files;
    whole = UnpackLzh(archive, [&](const TPackedFile& file) { files.push_back(file); return true; });
    return files;
}

std::string RandomBytes(size_t count, int kinds)
{
    std::mt19937 random(1);
    std::string bytes;
    while (bytes.size() < count) bytes += char(random() % unsigned(kinds));
    return bytes;
}

// The head of an old archive (form 0), as packers under DOS wrote it, with one stored byte.
std::string OldArchive(const std::string& name)
{
    std::string head = std::string("-lh0-\x01\0\0\0\x01\0\0\0\0\0\0\0\x20\0", 19) + char(name.size()) + name + std::string("\xC1\xC0", 2);
    uint8_t sum = 0;
    for (const char c : head) sum = uint8_t(sum + uint8_t(c));
    return char(head.size()) + std::string(1, char(sum)) + head + '\x01' + '\0';
}

}  // namespace

TEST_CASE("what is packed comes back, byte for byte")
{
    std::string rareBytes;                                 // numbers of Fibonacci: the longest codes there can be
    for (unsigned i = 0, a = 1, b = 1; i < 22; i++, b += std::exchange(a, b)) rareBytes += std::string(a, char(i));
    const TPackedFile files[] = {
        {"Empty.TMP", ""},
        {"One.TMP", "a"},
        {std::string("Bärbel.SLD"_t), std::string(100000, '\0'), 1700000000},
        {"Text.PLI", RandomBytes(200000, 3)},
        {"Noise.HRL", RandomBytes(70000, 256)},
        {"Rare.HRL", rareBytes},
    };
    std::string archive;
    for (const auto& file : files) archive += PackForLzh(file);
    bool whole = false;
    const auto read = Unpack(archive + std::string(LzhEnd), whole);
    CHECK(whole);
    REQUIRE(read.size() == std::size(files));
    for (size_t i = 0; i < read.size(); i++) {
        CAPTURE(files[i].name);
        CHECK(read[i].name == files[i].name);
        CHECK(read[i].changed == files[i].changed);
        CHECK((read[i].bytes == files[i].bytes));
    }
}

TEST_CASE("names of old and new archives are read, and none leads out of the folder")
{
    const struct { std::string inside; std::string_view name; } cases[] = {
        {"H\x94he.SLD", "Höhe.SLD"_t},                      // code page 850
        {"H\xF6he.SLD", "Höhe.SLD"_t},                      // Windows-1252
        {"..\\Voxa.PAR", {}}, {"../Voxa.PAR", {}}, {"/etc/passwd", {}}, {"C:\\a.txt", {}}, {"sub/a.txt", {}}, {"..", {}},
    };
    for (const auto& c : cases) {
        CAPTURE(c.inside);
        bool whole = false;
        const auto read = Unpack(OldArchive(c.inside), whole);
        CHECK(whole == !c.name.empty());
        CHECK(read.size() == (c.name.empty() ? 0 : 1));
        if (!read.empty()) CHECK(read[0].name == c.name);
    }
}

TEST_CASE("an archive that is cut or changed anywhere is known to be damaged")
{
    const auto archive = PackForLzh({"A.PLI", RandomBytes(300, 3)}) + PackForLzh({"B.PLI", RandomBytes(40, 256)}) + std::string(LzhEnd);
    bool whole = true;
    for (size_t length = 0; length < archive.size(); length++) {
        CAPTURE(length);
        Unpack(archive.substr(0, length), whole);
        REQUIRE_FALSE(whole);
    }
    for (size_t at = 60; at < 130; at++) {                 // the packed bytes of the first file
        CAPTURE(at);
        auto changed = archive;
        changed[at] ^= 0x10;
        Unpack(changed, whole);
        REQUIRE_FALSE(whole);
    }
}

TEST_CASE("an archive states its size without being unpacked, and unpacking can be stopped")
{
    const auto archive = PackForLzh({"A", std::string(300000, 'a')}) + PackForLzh({"B", "b"}) + std::string(LzhEnd);
    CHECK(StatedSizeOfLzh(archive) == 300001);
    CHECK(StatedSizeOfLzh(archive.substr(0, archive.size() - 1)) == -1);
    int64_t unpacked = 0;
    CHECK_FALSE(UnpackLzh(archive, [](const TPackedFile&) { return true; }, [&](int64_t more) { return unpacked += more, false; }));
    CHECK(unpacked < 300000);
}
