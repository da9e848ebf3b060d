// Every test case runs in an empty data folder of its own, which is also the current folder, and begins on
// 24 December 2025 at 13:05:09 with factory settings and no error set. Texts and menus come from the program folder of the build. An operation that isn't built yet fails the test that calls it.
#define DOCTEST_CONFIG_IMPLEMENT_WITH_MAIN
#include <doctest/doctest.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <unistd.h>

#include "platform/clock.h"
#include "shell/services/not_built.h"
#include "shell/services/parameter_defaults.h"
#include "shell/services/program_texts.h"
#include "shell/services/quiet_files.h"
#include "ui/icons.h"

namespace {

namespace fs = std::filesystem;

struct TEmptyDataFolder : doctest::IReporter {
    fs::path before = fs::current_path(), folder;

    explicit TEmptyDataFolder(const doctest::ContextOptions&)
    {
        setenv("TZ", "UTC0", 1);
        setenv("CUPS_SERVER", "127.0.0.1:1", 1);      // no test prints on a real printer
        std::signal(SIGXFSZ, SIG_IGN);                // tests fill the disk by a limit
        ProgramFolder = ExpandPath(NameOfPath(PROGRAM_FOLDER)) + '\\';
        LoadProgramTexts(ProgramFolder + "Voxa.TX0");
        HasNamedBitmap("");                           // reads the icons once, before a test has a program folder of its own
        NotBuiltProc = [](std::string_view operation) { FAIL_CHECK(std::string(operation), " isn't built yet"); };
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

    void report_query(const doctest::QueryData&) override {}
    void test_run_start() override {}
    void test_run_end(const doctest::TestRunStats&) override {}
    void test_case_exception(const doctest::TestCaseException&) override {}
    void subcase_start(const doctest::SubcaseSignature&) override {}
    void subcase_end() override {}
    void log_assert(const doctest::AssertData&) override {}
    void log_message(const doctest::MessageData&) override {}
    void test_case_skipped(const doctest::TestCaseData&) override {}
};

REGISTER_LISTENER("data-folder", 1, TEmptyDataFolder);

}  // namespace
