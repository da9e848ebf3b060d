// The small job in all dialects, compared with the programs kept in programs/. Run with ACCEPT=1 to keep new
// ones; read the difference before they are committed.
#include <cstdlib>
#include <fstream>
#include <iterator>

#include "post/job.h"

namespace {

std::string KeptProgram(const std::string& path)
{
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

}  // namespace

TEST_CASE("every controller gets the small job word for word")
{
    TNcTest test;
    for (int dialect = 0; dialect < DialectCount; dialect++) {
        CAPTURE(dialect);
        const auto program = WriteJob(dialect);
        const auto path = std::string(TEST_DATA "/programs/") + std::to_string(1000 + dialect).substr(1) + ".nc";
        if (std::getenv("ACCEPT")) std::ofstream(path, std::ios::binary) << program;
        CHECK(program == KeptProgram(path));
    }
}
