#include "relief/parallel_rows.h"

#include <algorithm>
#include <atomic>
#include <thread>
#include <vector>

#include "ui/progress.h"
#include "ui/widgets/fields.h"

// This thread takes rows like its helpers, and between two of them asks whether to go on.
static bool ShareRows(int rows, const std::function<void(int)>& compute, const std::function<bool(int)>& goesOn)
{
    constexpr int rowsWorthAThread = 32;
    std::atomic<int> next = 0;
    std::vector<std::jthread> helpers;
    for (int i = 1; i < std::min(int(std::thread::hardware_concurrency()), rows / rowsWorthAThread); i++)
        helpers.emplace_back([&](std::stop_token stop) {
            for (int row; !stop.stop_requested() && (row = next++) < rows;) compute(row);
        });
    for (int row; (row = next++) < rows;) {
        compute(row);
        if (!goesOn(row)) return false;
    }
    for (auto& helper : helpers) helper.join();
    return true;
}

void ForEachRow(int rows, const std::function<void(int)>& compute)
{
    ShareRows(rows, compute, [](int) { return true; });
}

bool ForEachRowWithProgress(int rows, const std::function<void(int)>& compute)
{
    ProgressStartIfOn(rows);
    const bool done = ShareRows(rows, compute, [](int row) {
        ProgressUpdate(row + 1);
        return !EscPressed();
    });
    if (ProgressDisplayOn) ClearProgressBox();
    return done;
}
