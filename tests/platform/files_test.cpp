#include "platform/files.h"

#include <doctest/doctest.h>

#include <chrono>
#include <filesystem>
#include <fstream>

#include "platform/text.h"

namespace fs = std::filesystem;

TEST_CASE("every path has a name of its own and comes back from it")
{
    CHECK(NameOfPath("/home/Müller/Höhe.LG1") == "\\home\\Müller\\Höhe.LG1"_t);
    for (const std::string path : {"Höhe ß°.lg1", "日本/語.tmp", "Žluťoučký", "u\u0308.tmp", "a\\b.tmp", "\xFF\xFE.tmp", "cut\xE4\xB8", "\u0090""41"}) {
        CAPTURE(path);
        CHECK(SystemPath(NameOfPath(path)) == path);
    }
    CHECK(NameOfPath("日") != NameOfPath("月"));
}

TEST_CASE("a file is found whatever the case of its name, and isn't made twice")
{
    fs::create_directories("Project/Höhen");
    std::ofstream("Project/Höhen/Plate.sld") << "drawing";
    CHECK(FileExistsPlain("PROJECT\\HÖHEN/plate.SLD"_t));
    CHECK_FALSE(FileExistsPlain("project\\höhen"_t));
    CHECK(DirectoryThere("project\\höhen\\"_t));

    TDiskFile file;
    REQUIRE(OpenFile(file, "project\\HÖHEN\\PLATE.SLD"_t, TFileAccess::Create) == StatusDone);
    CHECK(std::distance(fs::directory_iterator("Project/Höhen"), {}) == 1);
    CHECK(fs::file_size("Project/Höhen/Plate.sld") == 0);
}

TEST_CASE("a name from outside stays in its folder")
{
    const struct { const char* outside; const char* name; } cases[] = {
        {"Layer0.TMP", "DATA\\Layer0.TMP"},
        {"sub/./a.tmp", "DATA\\sub\\a.tmp"},
        {"..\\Voxa.PAR", ""}, {"a/../../b", ""}, {"/etc/passwd", ""}, {"\\\\server\\a", ""}, {"C:\\a.tmp", ""}, {"C:a.tmp", ""},
        {"", ""}, {".", ""}, {"a\nb", ""},
    };
    for (const auto& c : cases) {
        CAPTURE(c.outside);
        CHECK(NameInFolder("DATA", c.outside) == c.name);
    }
    CHECK(SystemPath("DATA\\\x90" "2E\x90" "2E\x90" "2Fx") != "DATA/../x");     // dots and separators in disguise
}

TEST_CASE("what a killed program left half written goes when something is written there again")
{
    using namespace std::chrono_literals;
    for (const char* name : {"sub/.~new17-3", "sub/.~new18-1", "sub/.~new-next0", "sub/note"}) {
        fs::create_directory("sub");
        std::ofstream{name} << "half";
        if (std::string_view(name) != "sub/.~new18-1") fs::last_write_time(name, fs::file_time_type::clock::now() - 48h);
    }
    TNewFile file;
    REQUIRE(StartNewFile(file, "sub\\new.txt") == StatusDone);
    REQUIRE(FinishNewFile(file, false) == StatusDone);
    CHECK_FALSE(fs::exists("sub/.~new17-3"));
    for (const char* name : {"sub/.~new18-1", "sub/.~new-next0", "sub/note", "sub/new.txt"}) CHECK(fs::exists(name));     // the first may be another computer's
}

TEST_CASE("patterns find what they find on the old disks")
{
    for (const char* name : {"Layer10.TMP", "layer2.tmp", "LAYER1.TMP", "Voxa", ".hidden"}) std::ofstream{name} << "12345";
    fs::create_directory("Project");
    const struct { const char* pattern; int attributes; const char* names; } cases[] = {
        {"Layer*.TMP", AnyAttribute, "LAYER1.TMP Layer10.TMP layer2.tmp "},
        {"LAYER?.*", AnyAttribute, "LAYER1.TMP layer2.tmp "},
        {"*.*", AttributeArchive, "LAYER1.TMP Layer10.TMP layer2.tmp Voxa "},
        {"VOXA.*", AnyAttribute, "Voxa "},
        {"project", AnyAttribute, "Project "},
        {"missing\\*.*", AnyAttribute, ""},
    };
    for (const auto& c : cases) {
        CAPTURE(c.pattern);
        std::string names;
        for (const auto& entry : FindEntries(c.pattern, c.attributes)) names += entry.name + ' ';
        CHECK(names == c.names);
    }
    CHECK(FindEntries("voxa").front().size == 5);
}
