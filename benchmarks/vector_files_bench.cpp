// Vector files against plain reads and writes of the same bytes.
#include <benchmark/benchmark.h>

#include <fcntl.h>
#include <fstream>
#include <unistd.h>

#include "services/vector_arrays.h"

namespace {

constexpr const char* Name = "/tmp/voxa-bench.tmp";

TVectorArray Records(int64_t count) { return TVectorArray(size_t(count), {KindPoint, 1, 2, 3}); }

void Report(benchmark::State& state)
{
    state.SetBytesProcessed(state.iterations() * state.range(0) * int64_t(sizeof(TVectorRecord)));
    ::unlink(Name);
}

void PlainWrite(benchmark::State& state)
{
    const auto records = Records(state.range(0));
    for (auto _ : state) {
        const int file = ::open(Name, O_WRONLY | O_CREAT | O_TRUNC, 0666);
        benchmark::DoNotOptimize(::write(file, records.data(), records.size() * sizeof(TVectorRecord)));
        ::close(file);
    }
    Report(state);
}

void WriteWhole(benchmark::State& state)
{
    const auto records = Records(state.range(0));
    for (auto _ : state) WriteVectorFile(Name, records);
    Report(state);
}

void WriteSingly(benchmark::State& state)
{
    const auto records = Records(state.range(0));
    for (auto _ : state) {
        auto out = WriteNewFile(Name);
        for (const auto& record : records) Put(out, record);
        FinishFile(out, false);
    }
    Report(state);
}

void PlainRead(benchmark::State& state)
{
    WriteVectorFile(Name, Records(state.range(0)));
    for (auto _ : state) {
        std::vector<char> bytes(size_t(state.range(0)) * sizeof(TVectorRecord));
        const int file = ::open(Name, O_RDONLY);
        benchmark::DoNotOptimize(::read(file, bytes.data(), bytes.size()));
        ::close(file);
    }
    Report(state);
}

void ReadWhole(benchmark::State& state)
{
    WriteVectorFile(Name, Records(state.range(0)));
    for (auto _ : state) benchmark::DoNotOptimize(ReadVectorFile(Name));
    Report(state);
}

void ReadBlocks(benchmark::State& state)
{
    WriteVectorFile(Name, Records(state.range(0)));
    for (auto _ : state) {
        auto in = OpenVectorFile(Name);
        size_t count = 0;
        for (auto block = NextBlock(in); !block.empty(); block = NextBlock(in)) count += block.size();
        benchmark::DoNotOptimize(count);
    }
    Report(state);
}

}  // namespace

BENCHMARK(PlainWrite)->Arg(100)->Arg(5000)->Arg(1'000'000);
BENCHMARK(WriteWhole)->Arg(100)->Arg(5000)->Arg(1'000'000);
BENCHMARK(WriteSingly)->Arg(100)->Arg(5000)->Arg(1'000'000);
BENCHMARK(PlainRead)->Arg(100)->Arg(5000)->Arg(1'000'000);
BENCHMARK(ReadWhole)->Arg(100)->Arg(5000)->Arg(1'000'000);
BENCHMARK(ReadBlocks)->Arg(100)->Arg(5000)->Arg(1'000'000);
