// Every run has an empty folder of its own, as the program keeps its work files in the current one.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>

int main(int count, char** arguments)
{
    char folder[] = "/tmp/voxa-bench-XXXXXX";
    if (!mkdtemp(folder)) return 1;
    std::filesystem::current_path(folder);
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
    std::filesystem::current_path("/");
    std::filesystem::remove_all(folder);
}
