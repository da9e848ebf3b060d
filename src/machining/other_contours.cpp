#include "machining/other_contours.h"

#include <algorithm>
#include <set>
#include <utility>

#include "documents/contours_within.h"
#include "documents/known_contours.h"
#include "documents/unmilled_lines.h"
#include "paths/contour_machining.h"
#include "paths/contours.h"
#include "paths/path_connection.h"
#include "services/drawing_state.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "tools/path_file_tools.h"

std::vector<TVectorArray> OtherContours()
{
    const auto startOf = [](const TVectorArray& contour) { return std::pair(+contour[0].x, +contour[0].y); };
    std::set<std::pair<float, float>> machined;
    if (!SelectionActive)
        for (const auto& contour : SplitContours(ReadVectorFile(SelectionFile))) machined.insert(startOf(contour));
    std::vector<TVectorArray> others;
    const auto goesOut = GetParam(OutputLayersBlock);
    const auto add = [&](int layer, const TVectorArray& records) {
        for (auto& contour : SplitContours(records))
            if (layer != CurrentLayer || !machined.contains(startOf(contour))) others.push_back(std::move(contour));
    };
    for (int layer = 0; layer <= HighestLayer; layer++) {
        if (!LayerActive[layer] || (layer != CurrentLayer && !(goesOut[layer] & IsMilled))) continue;
        const auto records = LayerRecordCounts[layer] > 0 ? WithoutReliefObjects(ReadVectorFile(LayerFileName(layer))) : TVectorArray{};
        add(layer, DrawingTexts.vectors(layer));
        for (const auto& [first, last] : StretchesWithoutTool(records)) add(layer, {records.begin() + first, records.begin() + last});
    }
    return others;
}

std::vector<TVectorArray> ClosedOnes(std::vector<TVectorArray> contours)
{
    contours = SplitContours(ChainPathEnds(JoinContours(contours), {}).records);
    std::erase_if(contours, [](const auto& contour) { return !RoundOf(contour); });
    return contours;
}

bool LieAt(TPlace place, const std::vector<TVectorArray>& contours, const TVectorArray& shapes)
{
    const auto outlines = ContoursIn(shapes);
    const TPartsWithin parts(outlines);
    return std::ranges::any_of(contours, [&](const TVectorArray& contour) { return parts.hold(ContoursIn(contour).front()) == (place == Within); });
}

bool LieInOutline(const TVectorArray& shapes)
{
    return LieAt(Within, SplitContours(shapes), WithoutHelpLines(JoinContours(ClosedOnes(OtherContours()))));
}
