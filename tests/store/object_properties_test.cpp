#include "store/object_properties.h"

#include <set>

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

namespace {

TVectorArray Element(int number) { return {{KindContour, 5, 5, ObjectNumberInZ(0, number)}, {KindPoint, 5, 5, 0}}; }
int NumberOf(const TVectorArray& element) { return ObjectNumberOfZ(element[0].z); }
std::string LineOf(const TVectorArray& element) { return ReadObjectProperties(NumberOf(element)); }

}  // namespace

TEST_CASE("elements that are copied or go elsewhere keep their properties and nobody else's change")
{
    WriteObjectProperties({{1, "BOHRUN 12"}, {2, "RELIEF 2"}, {3, "TASCHE "}});
    const auto holeSection = PropertiesOfElements(Element(1)), reliefSection = PropertiesOfElements(Element(2));
    CHECK(holeSection == "#000001\r\nBOHRUN 12\r\n");

    const struct { const char* what; int number; const char* lineHere; bool elementHere; bool keepsNumber; } cases[] = {
        {"a hole cut and pasted", 1, "BOHRUN 12", false, true},
        {"a copied hole says all in its line", 1, "BOHRUN 12", true, true},
        {"a copied relief object is one of its own", 2, "RELIEF 2", true, false},
        {"a relief object cut and pasted", 2, "RELIEF 2", false, true},
        {"into another drawing", 1, "BOHRUN 4", true, false},
        {"the number is taken, though it has no line", 1, "", false, false},
        {"into an empty drawing", 2, nullptr, false, true},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        DeleteFileIfThere("EIGENSCH.TMP");
        if (c.lineHere) WriteObjectProperties(c.number, c.lineHere);
        WriteVectorFile("Layer0.TMP", c.elementHere ? Element(c.number) : TVectorArray());
        auto copied = Element(c.number);
        CHECK(AdoptElements(copied, c.number == 1 ? holeSection : reliefSection));
        CHECK(LineOf(copied) == (c.number == 1 ? "BOHRUN 12" : "RELIEF 2"));
        CHECK((NumberOf(copied) == c.number) == c.keepsNumber);
        if (c.lineHere) CHECK(ReadObjectProperties(c.number) == c.lineHere);
    }
    auto bare = Element(7);                    // from a file that held no lines
    CHECK(AdoptElements(bare, ""));
    CHECK(+bare[0].z == 0);
}

TEST_CASE("of many copies each relief object gets a number, and holes of one size share theirs")
{
    WriteObjectProperties({{1, "BOHRUN 12"}, {2, "RELIEF 2"}, {9, "RELIEF 9"}});
    auto both = Element(1);
    const auto relief = Element(2);
    both.insert(both.end(), relief.begin(), relief.end());
    WriteVectorFile("Layer0.TMP", both);
    std::set<int> reliefs;
    const auto copies = MergeObjectProperties(PropertiesOfElements(both), 3).value();
    for (const auto& numbers : copies) {
        CHECK(numbers.at(1) == 1);
        CHECK(ReadObjectProperties(numbers.at(2)) == "RELIEF 2");
        reliefs.insert(numbers.at(2));
    }
    CHECK(reliefs == std::set{10, 11, 12});
}

TEST_CASE("a hole that comes when the numbers run out isn't lost with those of deleted ones")
{
    WriteObjectProperties({{7, "BOHRUN 12"}, {HighestObjectNumber, "TASCHE "}});
    WriteVectorFile("Layer0.TMP", TVectorArray());         // both are deleted
    auto hole = Element(3);
    CHECK(AdoptElements(hole, "#000003\r\nBOHRUN 12\r\n"));
    CHECK(LineOf(hole) == "BOHRUN 12");
}

TEST_CASE("a group is asked about when its shapes have different properties")
{
    WriteObjectProperties({{1, "BOHRUN 4"}, {2, "BOHRUN 4"}, {3, "BOHRUN 6"}});
    const auto all = [](std::initializer_list<float> starts) {
        TVectorArray elements;
        for (const float z : starts) elements.insert(elements.end(), {{KindContour, 0, 0, z}, {KindPoint, 1, 0, 0}});
        return elements;
    };
    CHECK(HaveOneProperty(all({-2, -2})));
    CHECK(HaveOneProperty(all({0, -3})));      // drawn in another way, no more
    CHECK(HaveOneProperty(all({-1001, -1002})));
    CHECK_FALSE(HaveOneProperty(all({-2, 0})));
    CHECK_FALSE(HaveOneProperty(all({-1001, -1003})));
}
