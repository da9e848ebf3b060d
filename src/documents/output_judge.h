// What would spoil the part, looked for in a whole job just before it goes out. Drawings, reliefs, photographs and stamps all pass here,
// to files and to machines. What is found stands in one box, and Enter does no harm there.
#pragma once
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "services/tool_record.h"
#include "services/vector_records.h"
#include "store/line_grid.h"

struct TMilledHole { float reach, tip, edge; };            // of its way from the middle, and of the tool beyond it: at the bottom and on top

// Drawn lines that have a tool path among those that go out: cut too, they would take the cutter's radius off the part.
class TMilledLines {
public:
    explicit TMilledLines(std::span<const TVectorArray> layers);
    bool hold(std::span<const TVectorRecord> drawn) const;
    TVectorArray without(const TVectorArray& layer) const;           // what is left of it to be milled

private:
    void addContours(TVectorArray contours);  // that a path was made from
    bool reach(double x, double y, double acrossX, double acrossY) const;
    bool becameHoles(std::span<const TVectorRecord> shape) const;    // a point, or a line to set them along it
    bool isEdgeOfHole(std::span<const TVectorRecord> shape) const;   // a sunk one, too, which is cut at many depths

    std::vector<TPlaneLine> lines;            // the ways of all paths, and the contours that these were made from
    std::vector<float> radii;                 // of the cutter on each
    float widest = 0;
    std::vector<TPlaneLine> middles;          // of the holes
    std::vector<TMilledHole> holes;
    std::unique_ptr<TLineGrid> grid, gridOfHoles;
};

struct TJobFindings {
    std::vector<std::string> lines;           // for the user
    struct TToolOfLayer { int layer, station; };
    std::optional<TToolOfLayer> toolToChange;
};
TJobFindings JudgeJob(const TVectorArray& job, const TVectorArray& cutBefore = {});       // by programs for other tools

bool MarksRunTogether(TVectorArray lines, const TToolRecord& tool);           // short lines, such as those of a scale, under a thick cutter

enum class TJobAnswer { Cancel, GoOn, MillAll, ChangeTool };
TJobAnswer AskAboutJob(const TJobFindings& found, bool linesHavePaths);       // GoOn at once when there is nothing to ask

bool MayGoOut(std::string_view file, std::string_view cutBefore = "");       // paths alone, as reliefs, photographs and stamps have them
