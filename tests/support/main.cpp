// Every test case runs in an empty data folder of its own, which is also the current folder.
// An operation that isn't built yet fails the test that calls it.
#define DOCTEST_CONFIG_IMPLEMENT_WITH_MAIN
#include <doctest/doctest.h>

#include <filesystem>
#include <unistd.h>

#include "shell/services/not_built.h"

namespace {

namespace fs = std::filesystem;

struct TEmptyDataFolder : doctest::IReporter {
    fs::path before = fs::current_path(), folder;

    explicit TEmptyDataFolder(const doctest::ContextOptions&)
    {
        NotBuiltProc = [](std::string_view operation) { FAIL_CHECK(std::string(operation), " isn't built yet"); };
    }

    void test_case_start(const doctest::TestCaseData&) override
    {
        std::string pattern = fs::temp_directory_path() / "voxa-test-XXXXXX";
        if (!mkdtemp(pattern.data())) std::abort();
        folder = pattern;
        fs::current_path(folder);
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
