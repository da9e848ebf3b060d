#include "machining/other_contours.h"

#include <algorithm>
#include <optional>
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

static std::optional<TVectorArray> SelectedMeanwhile;

TPathAnew::TPathAnew(const TVectorArray& selected) { SelectedMeanwhile = selected; }
TPathAnew::~TPathAnew() { SelectedMeanwhile.reset(); }

std::vector<TVectorArray> OtherContours()
{
    const bool areOfPath = SelectedMeanwhile.has_value();
    const auto machined = SelectionActive && !areOfPath ? TKnownContours{} : ContoursIn(ReadVectorFile(SelectionFile));
    std::vector<TVectorArray> others;
    const auto goesOut = GetParam(OutputLayersBlock);
    const auto add = [&](int layer, const TVectorArray& records) {
        for (auto& contour : SplitContours(records))
            if ((layer != CurrentLayer && !areOfPath) || !IsAmong(machined, ContoursIn(contour).front())) others.push_back(std::move(contour));
    };
    for (int layer = 0; layer <= HighestLayer; layer++) {
        if (!LayerActive[layer] || (layer != CurrentLayer && !(goesOut[layer] & IsMilled))) continue;
        const auto records = LayerRecordCounts[layer] > 0 ? WithoutReliefObjects(ReadVectorFile(LayerFileName(layer))) : TVectorArray{};
        add(layer, DrawingTexts.vectors(layer));
        for (const auto& [first, last] : StretchesWithoutTool(records)) add(layer, {records.begin() + first, records.begin() + last});
    }
    if (areOfPath && SelectionActive) add(CurrentLayer, *SelectedMeanwhile);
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
