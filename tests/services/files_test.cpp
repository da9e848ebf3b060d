#include <doctest/doctest.h>

#include <filesystem>

#include "services/file_handles.h"
#include "services/vector_arrays.h"
#include "support/limits.h"

namespace {

int FilesHere() { return int(std::distance(std::filesystem::directory_iterator("."), {})); }

TVectorArray Points(int count)
{
    TVectorArray records;
    for (int i = 0; i < count; i++) records.push_back({KindPoint, float(i), 0, 0});
    return records;
}

}  // namespace

TEST_CASE("a full disk is a failure, and the old file stays")
{
    REQUIRE(WriteWholeFile("PLATE.NC", "the old program"));
    REQUIRE(WriteVectorFile("Layer0.TMP", Points(10)));
    const std::string program(200'000, 'G');
    {
        const TFullDisk full(100'000);
        CHECK_FALSE(WriteWholeFile("PLATE.NC", program));
        CHECK(ErrorCode == ErrorBlockRead);

        auto out = WriteNewFile("PLATE.NC");
        for (int line = 0; line < 20'000; line++) PutLine(out, "G1 X10.5 Y3");
        CHECK_FALSE(FinishFile(out));

        CHECK_FALSE(WriteVectorFile("Layer0.TMP", Points(10'000)));
        CHECK_FALSE(AppendVectorFile("Layer0.TMP", Points(10'000)));
    }
    CHECK(ReadWholeFile("PLATE.NC") == "the old program");
    CHECK(VectorRecordCount("Layer0.TMP") == 10);
    CHECK(FilesHere() == 3);                                   // and the log: nothing half-written is left
}

TEST_CASE("a folder without rights is reported")
{
    REQUIRE(WriteWholeFile("PLATE.NC", "the old program"));
    const TReadOnlyFolder locked;
    CHECK_FALSE(WriteWholeFile("PLATE.NC", "new"));
    CHECK(ErrorCode > 0);
    CHECK_FALSE(CreateEmptyFile("Layer1.TMP"));
    CHECK(ReadWholeFile("PLATE.NC") == "the old program");
}

TEST_CASE("a missing file leaves its code and two lines in the log")
{
    TRecordFile file{"Layer9.TMP"};
    CHECK_FALSE(ResetLogged(file, 13, ModeRead));
    CHECK(ErrorCode == ErrorReset);
    CHECK(ReadWholeFile("MENUREC.TXT") == "#0000 : IOResult 2\r\n#0000 : \" -> Reset() \"Layer9.TMP\"\r\n");
    CHECK(ReadVectorFile("Layer9.TMP").empty());
}

TEST_CASE("vector files are read whole and in blocks, and appended to behind their last whole record")
{
    REQUIRE(WriteVectorFile("Layer0.TMP", Points(7000)));
    REQUIRE(AppendToFile("Layer0.TMP", "cut"));
    REQUIRE(AppendVectorFile("Layer0.TMP", Points(3001)));
    const auto records = ReadVectorFile("LAYER0.TMP");
    REQUIRE(records.size() == 10'001);
    CHECK(+records[7000].x == 0);
    CHECK(+records.back().x == 3000);

    auto in = OpenVectorFile("Layer0.TMP");
    std::vector<size_t> blocks;
    for (auto block = NextBlock(in); !block.empty(); block = NextBlock(in)) blocks.push_back(block.size());
    CHECK(blocks == std::vector<size_t>{5000, 5000, 1});
}

TEST_CASE("renaming replaces the target, and a missing source leaves it alone")
{
    WriteWholeFile("A.TMP", "a");
    WriteWholeFile("B.TMP", "b");
    CHECK(RenameFileLogged("A.TMP", "B.TMP"));
    CHECK(ReadWholeFile("B.TMP") == "a");
    CHECK_FALSE(RenameFileLogged("A.TMP", "B.TMP"));
    CHECK(ErrorCode == ErrorRename);
    CHECK(ReadWholeFile("B.TMP") == "a");

    IoErrorCode = 1011;
    WriteWholeFile("A.TMP", "new");
    RenameReplacingQuiet("A.TMP", "B.TMP");                    // something failed before: nothing is renamed
    CHECK(ReadWholeFile("B.TMP") == "a");
}

TEST_CASE("file names come apart behind their last separator only")
{
    const struct { const char* name; const char* folder; const char* base; const char* extension; } cases[] = {
        {"C:\\DATA\\PLATE.A.LG1", "C:\\DATA\\", "PLATE.A", ".LG1"},
        {"Layer0.TMP", "", "Layer0", ".TMP"},
        {"job.lg1/README", "job.lg1/", "README", ""},
        {".LG1", "", ".LG1", ".LG1"},
    };
    for (const auto& c : cases) {
        const auto parts = SplitFileName(c.name);
        CAPTURE(c.name);
        CHECK(parts.folder == c.folder);
        CHECK(parts.base == c.base);
        CHECK(parts.extension == c.extension);
    }
    CHECK(BackupFileName("C:\\DATA\\PLATE.A.LG1") == "C:\\DATA\\PLATE.A.BAK");
    CHECK(FileTypeOfName("job.lg1\\plate.tmr") == KindReliefCells);
    CHECK(FileTypeOfName("plate.tmp.bak") == KindVectors);
    CHECK(FileTypeOfName("plate.tmp.h2r") == KindVectors2D);
}

TEST_CASE("lines end with LF or CR LF, and the rest of a long one is dropped")
{
    TTextFile file{"", "one\r\ntwo\n" + std::string(300, 'x') + "\r\nlast"};
    std::vector<std::string> lines;
    while (!EndOfText(file)) lines.push_back(ReadLnLogged(file, 4));
    CHECK(lines == std::vector<std::string>{"one", "two", "xxxx", "last"});
}
