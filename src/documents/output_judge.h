// What would spoil the part, looked for in a whole job just before it goes out. Drawings, reliefs, photographs and stamps all pass here,
// to files and to machines. What is found stands in one box, and Enter does no harm there.
#pragma once
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "services/vector_records.h"
#include "store/line_grid.h"

// Drawn lines that have a tool path among those that go out: cut too, they would take the cutter's radius off the part.
class TMilledLines {
public:
    explicit TMilledLines(std::span<const TVectorArray> layers);
    bool hold(std::span<const TVectorRecord> drawn) const;
    TVectorArray without(const TVectorArray& layer) const;           // what is left of it to be milled

private:
    bool reach(double x, double y, double acrossX, double acrossY) const;

    std::vector<TPlaneLine> lines;            // the ways of all paths
    std::vector<float> radii;                 // of the cutter on each
    float widest = 0;
    std::unique_ptr<TLineGrid> grid;
    std::vector<std::string> machined;        // the contours that paths were made from, wherever these lie by now; sorted
};

struct TJobFindings {
    std::vector<std::string> lines;           // for the user
    struct TToolOfLayer { int layer, station; };
    std::optional<TToolOfLayer> toolToChange;
};
TJobFindings JudgeJob(const TVectorArray& job, const TVectorArray& cutBefore = {});       // by programs for other tools

enum class TJobAnswer { Cancel, GoOn, MillAll, ChangeTool };
TJobAnswer AskAboutJob(const TJobFindings& found, bool linesHavePaths);       // GoOn at once when there is nothing to ask

bool MayGoOut(std::string_view file);         // paths alone, as reliefs, photographs and stamps have them
