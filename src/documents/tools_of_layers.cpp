#include "documents/tools_of_layers.h"

#include <algorithm>
#include <string>
#include <vector>

#include "documents/drawn_in_parts.h"
#include "documents/followed_lines.h"
#include "documents/known_contours.h"
#include "documents/path_sources.h"
#include "documents/property_cuts.h"
#include "paths/cut_out_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/tool_table.h"
#include "tools/path_file_tools.h"
#include "tools/required_tools.h"
#include "ui/widgets/choice_box.h"

namespace {

enum class TToolAnswer { Cancel, GoOn, Choose };

TToolAnswer AskAboutTool(const std::string& message)
{
    enum { Cancel = 1, GoOn = 2, Choose = 3 };
    const int answer = ShowChoiceBox(GetProgramText(1495), message,
                                     {{GetProgramText(609), "Abbruch"}, {GetProgramText(1493), "OK"}, {GetProgramText(1494), "Werkzeug"}},
                                     Choose, Choose);
    return answer == GoOn ? TToolAnswer::GoOn : answer == Choose ? TToolAnswer::Choose : TToolAnswer::Cancel;
}

bool ChooseToolFor(const TVectorArray& drawn, int layer, bool hasTexts = false)
{
    const bool isCut = HasPropertyCuts(drawn), areHoles = !drawn.empty() && !hasTexts && HoldsOnlyPoints(drawn);
    const float room = areHoles && !isCut ? +GetParam(CutOutBlock).HoleDiameter : RoomOfPropertyCuts(drawn);
    if (areHoles && isCut) return ChooseToolForHoles(GetProgramText(1509), layer, room);
    const auto lines = Divide(drawn, LettersOfStrokes(ContoursIn(drawn))).others;
    const auto use = areHoles ? ToolForDrilling : HoldsOutline(lines) || isCut ? ToolForParts : ToolForLines;
    return ChooseToolOfLayer(GetProgramText(1509), layer, use, room);
}

}  // namespace

bool PrepareTool(TCollection& out, int layer, const TVectorArray& drawn, bool hasTexts)
{
    constexpr int incomplete = 508;
    const auto fault = [&](const TToolRecord& tool) { return tool.WSt == 0 ? incomplete : FaultOfToolForHoles(tool, drawn); };
    while (out.needsTools && fault(out.tools[layer]) != 0) {
        const auto answer = AskAboutTool("Layer: " + std::to_string(layer) + "  " + GetProgramText(fault(out.tools[layer])));
        if (answer != TToolAnswer::Choose) return answer == TToolAnswer::GoOn;
        if (ChooseToolFor(drawn, layer, hasTexts)) out.tools = GetParam(ToolTableBlock);
    }
    return true;
}

void ChangeWrongTool(const TJobFindings::TToolOfLayer& wanted)
{
    const auto records = ReadVectorFile(LayerFileName(wanted.layer));
    const auto paths = CollectPathTools(records);
    std::vector<int> marked;
    for (int i = 0; i < std::ssize(paths); i++) {
        const auto source = SourceOfPath(records, size_t(paths[i].Record));
        const bool isMeant = wanted.operations.empty() ? marked.empty() : source && std::ranges::count(wanted.operations, source->operation) > 0;
        if (isMeant && paths[i].Tool.WSt == wanted.station) marked.push_back(i);
    }
    if (wanted.isForHoles) ChooseToolFor(LinesOf(records), wanted.layer);
    else if (marked.empty()) ChooseToolOfLayer(GetProgramText(1509), wanted.layer, ToolForLines);
    else EditPathFileTools(LayerFileName(wanted.layer), marked);
    InfoBox(TextLines({1498, 1499}));
}
