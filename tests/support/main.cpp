// Every test case runs in a process and an empty data folder of its own, which is also the current folder, and
// begins on 24 December 2025 at 13:05:09 with factory settings and no error set. Texts and menus come from the
// program folder of the build.
// Without arguments all cases run, in shuffled order; "2/3" runs the second of three shares of them. With doctest's arguments
// (-tc="undo*") they run in this process.
#define DOCTEST_CONFIG_IMPLEMENT
#include <doctest/doctest.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fontconfig/fontconfig.h>
#include <random>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

#include "platform/clock.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "shell/parameter_defaults.h"
#include "ui/icons.h"

extern "C" {                                  // of the leak check, where there is one
[[gnu::weak]] void __lsan_disable();
[[gnu::weak]] void __lsan_enable();
}

namespace {

namespace fs = std::filesystem;

struct TQuietReporter : doctest::IReporter {
    void report_query(const doctest::QueryData&) override {}
    void test_run_start() override {}
    void test_run_end(const doctest::TestRunStats&) override {}
    void test_case_start(const doctest::TestCaseData&) override {}
    void test_case_reenter(const doctest::TestCaseData&) override {}
    void test_case_end(const doctest::CurrentTestCaseStats&) override {}
    void test_case_exception(const doctest::TestCaseException&) override {}
    void subcase_start(const doctest::SubcaseSignature&) override {}
    void subcase_end() override {}
    void log_assert(const doctest::AssertData&) override {}
    void log_message(const doctest::MessageData&) override {}
    void test_case_skipped(const doctest::TestCaseData&) override {}
};

struct TEmptyDataFolder : TQuietReporter {
    fs::path before = fs::current_path(), folder;

    explicit TEmptyDataFolder(const doctest::ContextOptions&)
    {
        setenv("TZ", "UTC0", 1);
        setenv("CUPS_SERVER", "127.0.0.1:1", 1);      // no test prints on a real printer
        std::signal(SIGXFSZ, SIG_IGN);                // tests fill the disk by a limit
        ProgramFolder = ExpandPath(NameOfPath(PROGRAM_FOLDER)) + '\\';
        LoadProgramTexts(ProgramFolder + "Voxa.TX0");
        HasNamedBitmap("");                           // reads the icons once, before a test has a program folder of its own
    }

    void test_case_start(const doctest::TestCaseData&) override
    {
        std::string pattern = fs::temp_directory_path() / "voxa-test-XXXXXX";
        if (!mkdtemp(pattern.data())) std::abort();
        folder = pattern;
        fs::current_path(folder);
        DataFolder = ExpandPath("");
        ErrorCode = IoErrorCode = 0;
        SetAllParamDefaults();
        StopClock(1'766'581'509);
    }
    void test_case_reenter(const doctest::TestCaseData& data) override
    {
        test_case_end({});
        test_case_start(data);
    }
    void test_case_end(const doctest::CurrentTestCaseStats&) override
    {
        fs::current_path(before);
        std::error_code ignored;
        fs::remove_all(folder, ignored);
    }
};

REGISTER_LISTENER("data-folder", 1, TEmptyDataFolder);

// doctest only tells reporters how many cases there are.
int CaseCount = 0;
struct TCaseCounter : TQuietReporter {
    explicit TCaseCounter(const doctest::ContextOptions&) {}
    void report_query(const doctest::QueryData& query) override { CaseCount = int(query.num_data); }
};
REGISTER_REPORTER("count", 1, TCaseCounter);

int CountCases()
{
    const char* arguments[] = {"", "--list-test-cases", "--reporters=count"};
    doctest::Context(std::size(arguments), arguments).run();
    return CaseCount;
}

// Fontconfig loses some bytes as it starts. When it does so here, no case spends a fifth of its time on finding out whose they are.
void StartFontconfig()
{
    if (__lsan_disable) __lsan_disable();
    FcInit();
    if (__lsan_enable) __lsan_enable();
}

bool RunCaseAlone(int number)
{
    std::fflush(nullptr);
    const pid_t child = fork();
    if (child == 0) {
        doctest::Context context;
        context.setOption("first", number);
        context.setOption("last", number);
        context.setOption("minimal", true);
        std::exit(context.run());
    }
    int status = 0;
    return child > 0 && waitpid(child, &status, 0) == child && WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

}  // namespace

int main(int argc, char** argv)
{
    setenv("QT_QPA_PLATFORM", "offscreen", 1);
    int share = 1, shares = 1;
    if (argc > 1 && std::sscanf(argv[1], "%d/%d", &share, &shares) < 2) return doctest::Context(argc, argv).run();

    StartFontconfig();
    std::vector<int> order;
    for (int number = share, count = CountCases(); number <= count; number += shares) order.push_back(number);
    std::shuffle(order.begin(), order.end(), std::mt19937(std::random_device()()));
    const auto passed = std::count_if(order.begin(), order.end(), RunCaseAlone);
    const auto failed = int(order.size()) - int(passed);
    std::printf("%d passed, %d failed\n", int(passed), failed);
    return failed == 0 ? 0 : 1;
}
