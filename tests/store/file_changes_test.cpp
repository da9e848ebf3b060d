#include "store/file_changes.h"

#include <csignal>
#include <sys/fsuid.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/files.h"
#include "services/file_handles.h"
#include "services/vector_arrays.h"
#include "store/vectors.h"

// Runs the change in a process that is killed after a while, from at once to after its end.
template <class F>
static bool KilledAfter(int microseconds, F change)
{
    const pid_t child = fork();
    if (child == 0) {
        ualarm(useconds_t(microseconds), 0);
        change();
        _exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    return WIFSIGNALED(status);
}

TEST_CASE("a move that is killed at any moment neither loses nor doubles a record")
{
    const TVectorArray staying(2000, P(1, 1)), moving(1000, P(2, 2)), there(500, P(3, 3));
    auto all = staying;
    all.insert(all.begin() + 700, moving.begin(), moving.end());
    int killed = 0;
    for (int wait = 1; wait < 2000; wait += 20) {
        WriteVectorFile("Layer0.TMP", all);
        WriteVectorFile("VekAR1.TMP", there);
        killed += KilledAfter(wait, [&] { MoveRecords("Layer0.TMP", staying, "VekAR1.TMP", moving); });
        FinishInterruptedChanges();
        const bool moved = VectorRecordCount("Layer0.TMP") == 2000;
        CHECK(VectorRecordCount("Layer0.TMP") == (moved ? 2000 : 3000));
        CHECK(VectorRecordCount("VekAR1.TMP") == (moved ? 1500 : 500));
    }
    CHECK(killed > 10);
}

TEST_CASE("files that change together are all old or all new after a kill")
{
    const std::vector<TFileContent> before{{"A.TMP", "a"}, {"B.TMP", "b"}, {"C.TMP", "c"}}, after{{"A.TMP", "A"}, {"B.TMP", "B"}, {"C.TMP", ""}};
    int killed = 0;
    for (int wait = 1; wait < 2000; wait += 20) {
        CHECK(ReplaceFiles(before));
        killed += KilledAfter(wait, [&] { ReplaceFiles(after); });
        FinishInterruptedChanges();
        const auto all = ReadWholeFile("A.TMP") + ReadWholeFile("B.TMP") + ReadWholeFile("C.TMP");
        CHECK((all == "abc" || all == "AB"));
    }
    CHECK(killed > 10);
}

// No file may grow beyond this, as on a disk that is full.
struct TFullDisk {
    rlimit before;
    explicit TFullDisk(size_t bytes)
    {
        signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before);
        const rlimit small{bytes, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
    }
    ~TFullDisk() { setrlimit(RLIMIT_FSIZE, &before); }
};

TEST_CASE("a full disk leaves all files as they were")
{
    const TVectorArray staying(2000, P(1, 1)), moving(1000, P(2, 2)), there(500, P(3, 3));
    auto all = staying;
    all.insert(all.end(), moving.begin(), moving.end());
    for (const int records : {600, 1700}) {   // enough for a part of the target, then for all of it
        WriteVectorFile("Layer0.TMP", all);
        WriteVectorFile("VekAR1.TMP", there);
        {
            const TFullDisk full(size_t(records) * sizeof(TVectorRecord));
            CHECK_FALSE(MoveRecords("Layer0.TMP", staying, "VekAR1.TMP", moving));
            CHECK_FALSE(ReplaceFiles({{"VekAR1.TMP", "x"}, {"Layer0.TMP", std::string(30000, 'x')}}));
        }
        CHECK(VectorRecordCount("Layer0.TMP") == 3000);
        CHECK(VectorRecordCount("VekAR1.TMP") == 500);
        CHECK(FindEntries("Vek*.*").size() == 1);
    }
}

// From some moment on the folder takes no change any more, as on a stick that was pulled out.
struct TDroppedDisk {
    explicit TDroppedDisk(int microseconds)
    {
        signal(SIGALRM, [](int) {
            (void)!chmod(".", 0555);
            setfsuid(65534);                   // the administrator may write anywhere
        });
        ualarm(useconds_t(microseconds), 0);
    }
    ~TDroppedDisk()
    {
        ualarm(0, 0);
        setfsuid(geteuid());
        (void)!chmod(".", 0755);
    }
};

TEST_CASE("files are as they were as soon as a disk that dropped out in between is there again")
{
    std::vector<TFileContent> before, after;
    for (char c = 'a'; c <= 'z'; c++) {
        before.push_back({std::string(1, c) + ".TMP", std::string(1, c)});
        after.push_back({before.back().name, "x"});
    }
    int waited = 0;
    for (int tries = 0, moment = 1000; tries < 500 && waited < 3; tries++) {
        REQUIRE(ReplaceFiles(before));
        bool done = false, waits = false;
        {
            const TDroppedDisk disk(moment);
            done = ReplaceFiles(after);
            waits = !TakeBackHalfDone();
        }
        CHECK(TakeBackHalfDone());
        for (const auto& file : done ? after : before) CHECK(ReadWholeFile(file.name) == file.bytes);
        waited += waits;
        if (!waits) moment = done ? moment * 9 / 10 : moment * 11 / 10;           // too late or too early
    }
    CHECK(waited == 3);
}

TEST_CASE("what can't be written leaves both files as they were")
{
    WriteVectorFile("Layer0.TMP", TVectorArray{Start(0, 0), P(1, 1), Start(5, 5), P(6, 6)});
    CHECK_FALSE(MoveRecords("Layer0.TMP", {Start(0, 0), P(1, 1)}, "NoFolder/VekAR1.TMP", {Start(5, 5), P(6, 6)}));
    CHECK_FALSE(ReplaceFiles({{"Layer0.TMP", ""}, {"NoFolder/B.TMP", ""}}));
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == "11(0 0) 10(1 1) 11(5 5) 10(6 6)");
    CHECK(FindEntries(".~new*").empty());
}

TEST_CASE("one file that can't change keeps the others as they were")
{
    WriteWholeFile("A.TMP", "a");
    WriteWholeFile("B.TMP", "b");
    ForceFolders("Folder\\Sub\\");
    CHECK_FALSE(ReplaceFiles({{"A.TMP", "A"}, {"New.TMP", "N"}}, {"B.TMP", "Folder"}));
    CHECK(ReadWholeFile("A.TMP") + ReadWholeFile("B.TMP") == "ab");
    CHECK_FALSE(FileThere("New.TMP"));
    CHECK(DirectoryThere("Folder\\Sub"));
    CHECK(FindEntries(".~new*").empty());
    CHECK_FALSE(FileThere("VekNeu.DAT"));
}

TEST_CASE("an interrupted change is finished in a copy of the folder, and touches no other one")
{
    const auto inside = SystemPath(ExpandPath("")), outside = inside + "Other/";
    ForceFolders("Other\\");
    for (const char* name : {"A.TMP", "B.TMP", "C.TMP", "Other\\A.TMP"}) WriteWholeFile(name, "old");
    WriteWholeFile(".~new-next0", "new");
    WriteWholeFile(".~new-next4", "new");
    ChangeFolder("Other");
    WriteWholeFile("B.TMP", "old");
    WriteWholeFile(".~new-next0", "new");
    WriteWholeFile("VekNeu.DAT", "+A.TMP\n-" + inside + "A.TMP\n-../B.TMP\n-" + outside + "B.TMP\n+" + inside + "C.TMP\n");
    FinishInterruptedChanges();
    CHECK(ReadWholeFile("A.TMP") == "new");
    CHECK_FALSE(FileThere("B.TMP"));
    ChangeFolder("..");
    for (const char* name : {"A.TMP", "B.TMP", "C.TMP"}) CHECK(ReadWholeFile(name) == "old");
}
