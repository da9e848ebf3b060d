#include "store/object_properties.h"

#include <doctest/doctest.h>

#include "platform/text.h"
#include "services/file_handles.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "support/limits.h"

TEST_CASE("object numbers in the starts of elements")
{
    const struct { float z; int number; } cases[] = {
        {-1001, 1}, {-1012, 12}, {-32999, 31999}, {-33000, NoObject}, {-1000, NoObject}, {-1000.3f, NoObject}, {0, NoObject}, {-2, NoObject}, {-10000, 9000},
    };
    for (const auto& c : cases) {
        CHECK(ObjectNumberOfZ(c.z) == c.number);
        if (c.number > 0) CHECK(ObjectNumberInZ(0, c.number) == c.z);
    }
    CHECK(ObjectNumberInZ(-2, 0) == -2);
}

TEST_CASE("an object keeps its place and its line, whatever happens to others")
{
    CHECK(NextObjectNumber() == 1);
    REQUIRE(WriteObjectProperties(1, "SCHRÄG 1 2"_t));
    WriteObjectProperties(12, "STRECK 5");
    WriteObjectProperties(3, "");
    CHECK(ReadWholeFile("EIGENSCH.TMP") == "#000001\r\nSCHR\xC4G 1 2\r\n#000012\r\nSTRECK 5\r\n#000003\r\n");
    CHECK(KindOfPropertyLine(ReadObjectProperties(1)) == ObjectSlope);
    CHECK(KindOfPropertyLine(ReadObjectProperties(3)) == ObjectNone);
    CHECK(NextObjectNumber() == 13);

    WriteObjectProperties(1, "RELIEF 7");
    CHECK(ReadObjectProperties(1) == "RELIEF 7");
    CHECK(ReadWholeFile("EIGENSCH.BAK").starts_with("#000001\r\nSCHR"));
}

TEST_CASE("a store that can't be read or written loses nothing")
{
    WriteObjectProperties(1, "RELIEF 1");
    const auto before = ReadWholeFile("EIGENSCH.TMP");
    {
        const TFullDisk full(12);
        CHECK_FALSE(WriteObjectProperties(2, "RELIEF 2"));
    }
    CHECK(ReadWholeFile("EIGENSCH.TMP") == before);
}

TEST_CASE("when the numbers run out, those of deleted elements come back")
{
    WriteObjectProperties({{1, "TASCHE "}, {2, "TASCHE "}, {HighestObjectNumber, "TASCHE "}});
    WriteVectorFile("Layer3.TMP", TVectorArray{{KindContour, 0, 0, -1002}, {KindPoint, 0, 0, 0}});
    CHECK(FreeObjectNumbers(3) == std::vector{1, 3, 4});
    CHECK(ReadObjectProperties(2) == "TASCHE ");
    CHECK(ReadObjectProperties(HighestObjectNumber).empty());
}

TEST_CASE("values are read one after the other, and what is missing has its default")
{
    std::string_view values = " 2.5 1,5 -7 300 \"\" \"two words\" N";
    CHECK(ParseNumber(values) == 2.5f);
    CHECK(ParseNumber(values, 4) == 4);        // no number: consumed
    CHECK(ParseSmallInt(values) == -7);
    CHECK(ParseNumber(values, 9) == 300);
    CHECK(ParseToken(values).empty());
    CHECK(ParseToken(values) == "two words");
    CHECK(ParseToken(values) == "N");
    CHECK(ParseNumber(values, 3) == 3);
    CHECK(PropertyValues("STRECK 1 2", "STRECK") == " 1 2");
    CHECK(PropertyValues("STRECK 1 2", "RELIEF").empty());
}

TEST_CASE("merged objects keep their properties beside those that are there")
{
    TObjectNumbers objects;
    for (const float z : {-1007.0f, -2.0f, -1002.0f, -1007.0f}) RegisterSldObject(z, objects);
    WriteObjectProperties({{2, "RELIEF 2"}, {7, "RELIEF 7"}, {9, "RELIEF 9"}});
    const auto section = SldProperties(objects);
    CHECK(section == "#000007\r\nRELIEF 7\r\n#000002\r\nRELIEF 2\r\n");

    WriteWholeFile("EIGENSCH.TMP", "#000007\r\n#000008\r\nMINE 8\r\n");       // number 7 is taken, though it has no line
    const auto renumbered = MergeObjectProperties(section + "#000010\r\nRELIEF 10\r\n");
    REQUIRE(renumbered.size() == 1);
    CHECK(renumbered[0].old == 7);
    CHECK(renumbered[0].now == 11);
    CHECK(ReadObjectProperties(7).empty());
    CHECK(ReadObjectProperties(11) == "RELIEF 7");
    CHECK(ReadObjectProperties(2) == "RELIEF 2");
    CHECK(ReadObjectProperties(10) == "RELIEF 10");
}

TEST_CASE("elements that are copied or go elsewhere keep their properties and nobody else's change")
{
    const auto hole = [](int number) { return TVectorArray{{KindContour, 5, 5, ObjectNumberInZ(0, number)}, {KindPoint, 5, 5, 0}}; };
    const auto lineOf = [](const TVectorArray& element) { return ReadObjectProperties(ObjectNumberOfZ(element[0].z)); };
    WriteObjectProperties({{1, "BOHRUN 12"}, {2, "TASCHE "}});
    auto copied = hole(1);
    const auto section = PropertiesOfElements(copied);

    const struct { const char* what; const char* lineHere; bool elementHere; bool keepsNumber; } cases[] = {
        {"cut and pasted", "BOHRUN 12", false, true},
        {"copied", "BOHRUN 12", true, false},
        {"into another drawing", "BOHRUN 4", true, false},
        {"into an empty one", nullptr, false, true},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        DeleteFileIfThere("EIGENSCH.TMP");
        if (c.lineHere) WriteObjectProperties(1, c.lineHere);
        WriteVectorFile("Layer0.TMP", c.elementHere ? hole(1) : TVectorArray());
        copied = hole(1);
        CHECK(AdoptElements(copied, section));
        CHECK(lineOf(copied) == "BOHRUN 12");
        CHECK((ObjectNumberOfZ(copied[0].z) == 1) == c.keepsNumber);
        if (c.lineHere) CHECK(ReadObjectProperties(1) == c.lineHere);
    }
    auto bare = hole(7);                       // from a file that held no lines
    CHECK_FALSE(AdoptElements(bare, ""));
    CHECK(+bare[0].z == 0);
}
