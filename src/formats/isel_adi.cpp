#include "formats/isel_adi.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "formats/exported.h"
#include "formats/format_text.h"
#include "services/program_texts.h"

namespace {

enum TAdiCommand { AdiClose = 2, AdiMove = 3, AdiLine = 4, AdiTool = 5, AdiOpen = 3072 };

void AddCommand(std::string& text, TAdiCommand command, int first = 0, int second = 0)
{
    AddLine(text, std::to_string(command) + ',' + std::to_string(first) + ',' + std::to_string(second));
}

constexpr int Farthest = 200'000;

int Hundredths(float length) { return RoundedWithin(length * 100, -Farthest, Farthest); }

bool LiesBeyond(const TVectorRecord& r)
{
    return (r.kind == KindContour || IsLineTo(r)) && std::max(std::abs(r.x), std::abs(r.y)) * 100 > Farthest;
}

}  // namespace

std::string WriteIselAdi(const TVectorArray& records)
{
    std::string text;
    int tool = -1;
    const auto select = [&](int number) {
        if (std::exchange(tool, number) != number) AddCommand(text, AdiTool, number);
    };
    AddCommand(text, AdiOpen);
    for (const auto& r : records) {
        if (const auto chosen = ToolChosenBy(r)) select(*chosen);
        if (r.kind != KindContour && !IsLineTo(r)) continue;
        if (tool < 0) select(1);
        AddCommand(text, IsLineTo(r) ? AdiLine : AdiMove, Hundredths(r.x), Hundredths(r.y));
    }
    AddCommand(text, AdiClose);
    return text;
}

void ExportIselAdi(std::string_view file)
{
    constexpr int farAway = 4764, movedNearer = 4765;
    const auto job = BeginExport(file, ".OUT");
    if (!job || !WriteExportFile(job->name, WriteIselAdi(job->records))) return;
    if (std::ranges::any_of(job->records, LiesBeyond)) InfoBox(TextLines({farAway, movedNearer}));
}
