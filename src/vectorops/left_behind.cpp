#include "vectorops/left_behind.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "paths/contours.h"
#include "paths/path_check.h"
#include "screen/menus.h"
#include "services/current_command.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/contour_reversal.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/object_properties.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "text/text_layout.h"
#include "text/text_objects.h"
#include "tools/path_file_tools.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/choice_box.h"
#include "vectorops/layout_files.h"

static bool LiesWithin(const TExtentsRecord& outer, const TExtentsRecord& box)
{
    return outer.min.x < box.min.x && outer.min.y < box.min.y && outer.max.x > box.max.x && outer.max.y > box.max.y;
}

static bool HasPathAround(const TVectorArray& layer, const std::vector<TExtentsRecord>& parts)
{
    return std::ranges::any_of(CollectPathTools(layer), [&](const TPathTool& path) {
        const auto start = size_t(path.Record);
        const auto box = VectorArrayExtents({layer.begin() + start, layer.begin() + EndOfPath(layer, start)});
        return std::ranges::any_of(parts, [&](const TExtentsRecord& part) { return LiesWithin(box, part); });
    });
}

TLeftBehind AskAboutLeftBehind(const TVectorArray& selection)
{
    constexpr int moreBelongs = 6903, hereToo = 8281, yes = 100, no = 101;
    std::vector<TExtentsRecord> parts;
    if (ActiveModule != ModuleMain || std::ranges::any_of(selection, IsPathRecord)) return {};
    for (const auto& outline : SplitContours(ClassifyContours(selection).closed)) parts.push_back(VectorArrayExtents(outline));
    const auto isInPart = [&](const TVectorArray& lines) {
        const auto box = VectorArrayExtents(lines);
        return std::ranges::any_of(parts, [&](const TExtentsRecord& part) { return LiesWithin(part, box); });
    };
    const auto goesOut = GetParam(OutputLayersBlock);
    const auto store = ReadTextStore();
    TLeftBehind found;
    TVectorArray marked;
    std::string layers;
    for (int layer = 0; layer <= HighestLayer && !parts.empty(); layer++) {
        if (layer == LayerOfSelection() || !(goesOut[layer] & IsMilled)) continue;
        const auto before = marked.size();
        const auto add = [&](const TVectorArray& lines) {
            if (isInPart(lines)) marked.insert(marked.end(), lines.begin(), lines.end());
            return isInPart(lines);
        };
        const auto records = LayerRecordCounts[layer] > 0 ? ReadVectorFile(LayerFileName(layer)) : TVectorArray{};
        if (HasPathAround(records, parts)) return {};
        for (const auto& [start, end] : StretchesWithoutTool(records))
            for (const auto& [first, last] : ElementsOf({records.begin() + start, records.begin() + end}))
                if (add({records.begin() + start + first, records.begin() + start + last})) found.lines[layer].push_back({start + first, start + last});
        for (size_t i = 0; i < store.lines.size(); i++) {
            const auto& line = store.lines[i].line;
            if (line.layer == layer && TextLineHasText(line) && add(LettersOfLine(store.header, line))) found.texts.push_back(i);
        }
        if (marked.size() > before) layers += ' ' + std::to_string(layer);
    }
    if (marked.empty()) return {};
    HideSoftCursor();
    DrawVectors(marked, ColorSelected);
    const auto question = GetProgramText(moreBelongs) + layers + "\r\n" + GetProgramText(hereToo);
    const bool goAlong = ShowChoiceBox(MenuTextOfCommand(CurrentCommand), question, {{GetProgramText(yes)}, {GetProgramText(no)}}, 1) == 1;
    return goAlong ? found : TLeftBehind{};
}

static void TransformTextOfPart(TTextLineRecord& line, const TPointTransform& step, const TTextStoreHeader& header)
{
    if (!Mirrors({&step, 1})) return TransformTextLine(line, step);
    const auto middle = CentreOf(VectorArrayExtents(LettersOfLine(header, line)));         // it stays legible
    TVectorRecord there{KindPoint, middle.x, middle.y};
    TransformPoint(step, there);
    TransformTextLine(line, {MovePoints, there.x - middle.x, there.y - middle.y});
    if (step.mode == ScalePoints) TransformTextLine(line, {ScalePoints, std::abs(step.a), std::abs(step.b), there.x, there.y});
}

void TransformLeftBehind(const TLeftBehind& all, std::span<const TPointTransform> steps)
{
    for (const auto& [layer, elements] : all.lines) {
        const auto records = ReadVectorFile(LayerFileName(layer));
        TVectorArray changed;
        size_t done = 0;
        for (const auto& [first, last] : elements) {
            TVectorArray element(records.begin() + first, records.begin() + last);
            for (const auto& step : steps) TransformElements(step, element);
            if (Mirrors(steps)) ReverseMirroredContours(element);         // it may have a record more then
            changed.insert(changed.end(), records.begin() + done, records.begin() + first);
            changed.insert(changed.end(), element.begin(), element.end());
            done = last;
        }
        changed.insert(changed.end(), records.begin() + done, records.end());
        if (WriteVectorFile(LayerFileName(layer), changed)) UpdateLayerCount(layer);
    }
    if (all.texts.empty()) return;
    auto store = ReadTextStore();
    for (const size_t text : all.texts) {
        auto& [line, frame] = store.lines[text];
        for (const auto& step : steps) TransformTextOfPart(line, step, store.header);
        frame = LayoutTextLine(store.header, line);
    }
    WriteTextStore(store);
    LoadTextStoreHeader();
}

void CopyLinesLeftBehind(const TLeftBehind& all, std::span<const TPointTransform> places)
{
    for (const auto& [layer, elements] : all.lines) {
        auto records = ReadVectorFile(LayerFileName(layer));
        TVectorArray originals, copies;
        for (const auto& [first, last] : elements) originals.insert(originals.end(), records.begin() + first, records.begin() + last);
        const auto numbers = MergeObjectProperties(PropertiesOfElements(originals), places.size() - 1);
        for (size_t i = 1; i < places.size(); i++) {
            auto copy = originals;
            RenumberElements(copy, numbers[i - 1]);
            TransformElements(places[i], copy);
            copies.insert(copies.end(), copy.begin(), copy.end());
        }
        records.insert(records.begin(), copies.begin(), copies.end());         // before any paths, whose tools would cut them
        if (WriteVectorFile(LayerFileName(layer), records)) UpdateLayerCount(layer);
    }
}
