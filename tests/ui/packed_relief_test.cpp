#include <doctest/doctest.h>

#include "screen.h"
#include "services/whole_files.h"
#include "ui/packed_relief.h"

namespace {

using TCells = std::vector<int16_t>;

std::string ReliefBytes(int columns, const TCells& cells)
{
    TReliefHeader header{.Rows = uint16_t(cells.size() / size_t(columns)), .Columns = uint16_t(columns), .RawMin = -100, .RawMax = 300, .SpacingX = 0.5f,
                         .SpacingY = 0.25f,
                         .ZFactor = 0.01f, .OriginX = -12, .Name = "L\x94we"};
    std::string bytes(reinterpret_cast<const char*>(&header), sizeof header);
    return bytes.append(reinterpret_cast<const char*>(cells.data()), cells.size() * 2);
}

std::string PackedRows(int columns, const TCells& cells)           // without the header
{
    WriteWholeFile("A.HRL", ReliefBytes(columns, cells));
    REQUIRE(WritePackedRelief("A.HRL", "A.HRP"));
    const auto packed = ReadWholeFile("A.HRP");
    return packed.substr(BeginPackedRows(packed).in.position);
}

}  // namespace

TEST_CASE("rows of a relief are packed the way other versions read them")
{
    StartScreen();
    const struct { int columns; TCells cells; std::string packed; } cases[] = {
        {7, {10, 10, 10, 12, 13, 13, 13}, {0, 10, 0, '\x81', 0x41, 2, 1, '\x81'}},
        {100, TCells(300, 5), {0, 5, 0, '\xBF', '\xA2', 11, 11}},          // equal rows take a byte
        {10, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9}, {0, 0, 0, 0x48, 1, 1, 1, 1, 1, 1, 1, 1, 1}},
        {5, {0, 5, 5, 5, 5}, {0, 0, 0, 0x40, 5, '\x82'}},
        {2, {0, 200}, {10, 0, 0, '\xC8', 0}},                              // shorter as it is
        {6, {1, 1, 1, 1, 1, 201}, {0, 1, 0, '\x83', 63, '\xC9', 0}},
        {4, {-30000, 30000, -30000, 30000}, {10, '\xD0', '\x8A', 0x30, 0x75, '\xD0', '\x8A', 0x30, 0x75}},
    };
    for (const auto& c : cases) {
        CAPTURE(c.columns);
        CHECK(PackedRows(c.columns, c.cells) == c.packed);
        REQUIRE(ReadHrpRelief("A.HRP", "B.HRL"));
        CHECK(ReadWholeFile("B.HRL") == ReliefBytes(c.columns, c.cells));
    }
}

TEST_CASE("a damaged packed relief is filled up or refused, and the user is told")
{
    StartScreen();
    const TCells cells = {1, 1, 1, 1, 50, 60, 70, 80, 5, 5, 5, 5};
    PackedRows(4, cells);
    const auto packed = ReadWholeFile("A.HRP");
    WriteWholeFile("B.HRL", "old");
    for (size_t length = 0; length < packed.size(); length++) {
        CAPTURE(length);
        WriteWholeFile("A.HRP", packed.substr(0, length));
        Script::PressButton("OK");
        const bool filled = ReadHrpRelief("A.HRP", "B.HRL");
        CHECK(Script::Done());
        const auto relief = ReadWholeFile("B.HRL");
        if (filled) {
            CHECK(relief.size() == ReliefBytes(4, cells).size());
            CHECK(relief.substr(0, 136) == ReliefBytes(4, cells).substr(0, 136));
            CHECK(relief.ends_with("\x01\x80"));                           // an empty cell
        }
        else CHECK(relief == "old");
    }
}

TEST_CASE("the range of heights is found while unpacking when the file doesn't know it")
{
    StartScreen();
    PackedRows(2, {7, -9, 40, -32767});                                // the last one is empty
    auto packed = ReadWholeFile("A.HRP");
    packed.insert(0, std::string{2, '\xFF', 0});
    WriteWholeFile("A.HRP", packed);
    REQUIRE(ReadHrpRelief("A.HRP", "B.HRL"));
    TReliefHeader header;
    std::memcpy(static_cast<void*>(&header), ReadWholeFile("B.HRL").data(), sizeof header);
    CHECK(header.CellKind == CellsInt16);
    CHECK(header.RawMin == -9);
    CHECK(header.RawMax == 40);
}

TEST_CASE("a few bytes that claim gigabytes write nothing, and a raw row may be cut short")
{
    using namespace std::string_literals;
    StartScreen();
    for (const auto& bytes : {"\3\xFF\xFF\4\xFF\xFF<"s + std::string(70000, '\x0B'), "\3\x30\x75\4\x30\x75<\x0B"s, "\3\2\0\4\2\0<\x0A\1"s}) {
        WriteWholeFile("A.HRP", bytes);
        WriteWholeFile("B.HRL", "old");
        Script::PressButton("OK");
        CHECK_FALSE(ReadHrpRelief("A.HRP", "B.HRL"));
        CHECK(ReadWholeFile("B.HRL") == "old");
    }
}
