#include "documents/collected_drawing.h"

#include "documents/vector_import.h"
#include "services/logged_files.h"
#include "store/elements.h"
#include "store/path_header.h"
#include "text/missing_fonts.h"
#include "text/text_layout.h"
#include "text/text_options.h"
#include "ui/widgets/fields.h"

std::vector<size_t> TextsOfLayer(const TTextStore& texts, int layer)
{
    std::vector<size_t> found;
    for (size_t i = 0; i < texts.lines.size(); i++)
        if (texts.lines[i].line.layer == layer && TextLineHasText(texts.lines[i].line)) found.push_back(i);
    return found;
}

bool AppendTexts(TCollection& out, const std::vector<size_t>& texts)
{
    std::vector<TTextSlot> slots;
    for (const size_t text : texts) slots.push_back(out.texts.lines[text]);
    if (!RequireFonts(slots)) return false;
    WarnOfMissingGlyphs(slots);
    for (auto& [line, frame] : slots) {
        if (EscPressed()) return Fail(ErrorAborted);
        frame = LayoutTextLine(out.texts.header, line);
        if (!WriteTextLineVectors(out.texts.header, line, frame, out.records)) return false;
    }
    Append(out.textsInIt, texts);
    return true;
}

void AppendRecords(TCollection& out, std::span<const TVectorRecord> layer)
{
    for (auto record : layer) {
        if (record.kind == KindNoOutput) continue;
        if (StartsGroupShape(record)) record = {KindContour, record.x, record.y, 0};
        out.records.push_back(record);
    }
}

void KeepNumber(TCollection& out, size_t start, int layer)
{
    for (auto& r : std::span(out.records).subspan(start))
        if (r.kind == KindPathHead) r.z = ZOfLayer(layer);
}

static bool CollectLayer(TCollection& out, const TVectorArray& layer, int number, int position)
{
    const auto texts = TextsOfLayer(out.texts, number);
    if (layer.empty() && texts.empty()) return true;
    const size_t start = out.records.size();
    if (!BeginsWithToolPath(layer)) out.records.push_back({KindLayer, float(position), 0, ZOfLayer(number)});
    AppendRecords(out, layer);
    KeepNumber(out, start, number);
    return AppendTexts(out, texts);
}

bool CollectDrawing(TCollection& out, const std::vector<TVectorArray>& drawing, std::span<const int> layers)
{
    for (size_t i = 0; i < layers.size(); i++)
        if (!CollectLayer(out, drawing.at(layers[i]), layers[i], int(i))) return false;
    return true;
}
