#include "text/text_objects.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <utility>

#include "fonts/hze_font.h"
#include "services/drawing_state.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
#include "store/text_store.h"
#include "text/missing_fonts.h"
#include "text/text_layout.h"
#include "text/text_tool_settings.h"
#include "ui/forms/file_dialog.h"
#include "ui/thumbnails.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/fields.h"

namespace {

bool IsOn(const TTextLineRecord& line, int layer) { return TextLineHasText(line) && (layer < 0 || line.layer == layer); }

TVectorArray VectorsOfLayer(int layer, std::optional<bool> outlined = {})
{
    const auto store = ReadTextStore();
    std::vector<TTextSlot> texts;
    const auto isWanted = [=](const TTextSlot& slot) { return IsOn(slot.line, layer) && (!outlined || HasOutlinedLetters(slot.line) == outlined); };
    std::ranges::copy_if(store.lines, std::back_inserter(texts), isWanted);
    if (!RequireFonts(texts)) return {};
    TVectorArray records;
    for (auto& slot : texts) {
        if (EscPressed()) return {};           // part of the letters would pass for all of them
        slot.frame = LayoutTextLine(store.header, slot.line);
        WriteTextLineVectors(store.header, slot.line, slot.frame, records);
    }
    return records;
}

TExtents3D LettersExtents(const TTextStoreHeader& settings, const TTextSlot& slot)
{
    return VectorArrayExtents3D(LettersOrFrame(settings, slot.line, slot.frame));
}

// Coarse letters, and no more of them than a small picture can wait for: further lines show as their frames.
TVectorArray VectorsForThumbnail(const TTextStoreHeader& settings, std::span<TTextLineRecord> lines)
{
    constexpr size_t mostRecords = 500'000;
    const int divisions = std::exchange(CurveDivisions, 3);
    const std::string font = GetLoadedFontName();
    const int errorBefore = ErrorCode;
    TVectorArray records;
    for (auto& line : lines) {
        if (!TextLineHasText(line) || TextLineImplausible(line)) continue;
        UpdateCharacterCodes(line, settings);
        const auto frame = LayoutTextLine(settings, line);
        std::ranges::copy(records.size() < mostRecords ? LettersOrFrame(settings, line, frame) : TextFrameOutline(frame), std::back_inserter(records));
    }
    CurveDivisions = divisions;
    if (!font.empty()) LoadHzeFont(font);
    ErrorCode = errorBefore;
    return records;
}

}  // namespace

void ScaleTextLine(TTextLineRecord& line, float factor)
{
    constexpr float smallestRadius = 1;
    line.height *= factor;
    line.lineWidth *= factor;
    if (line.lineSpacing < 0) line.lineSpacing *= factor;     // millimetres, else a share of the height
    if (line.radius != 0) line.radius = std::copysign(std::max(std::abs(line.radius * factor), smallestRadius), line.radius);
}

TExtentsRecord TextObjectsExtents(int layer)
{
    const auto store = ReadTextStore();
    TExtents3D box;
    for (auto slot : store.lines) {
        if (!IsOn(slot.line, layer)) continue;
        slot.frame = LayoutTextLine(store.header, slot.line);
        const auto letters = LettersExtents(store.header, slot);       // tails and dots reach over the frame
        if (letters.min.x <= letters.max.x) box = UnionExtents3D(box, letters);
        else for (const auto& corner : slot.frame.corners) WidenExtentsXY(box, {KindPoint, corner.x, corner.y, 0});      // blanks
    }
    return FlatExtents(box);
}

TExtentsRecord ExtentsOfTexts(std::span<const int> numbers)
{
    const auto store = ReadTextStore();
    TExtents3D box;
    for (const int number : numbers) {
        auto slot = store.lines[number - 1];
        slot.frame = LayoutTextLine(store.header, slot.line);
        box = UnionExtents3D(box, LettersExtents(store.header, slot));
    }
    return FlatExtents(box);
}

bool TransformTextObjects(int layer, const TPointTransform& transform)
{
    auto store = ReadTextStore();
    for (auto& slot : store.lines) {
        if (!IsOn(slot.line, layer)) continue;
        TVectorRecord place{KindPoint, slot.line.x, slot.line.y, 0};
        TransformPoint(transform, place);
        slot.line.x = place.x;
        slot.line.y = place.y;
        if (transform.mode == ScalePoints) ScaleTextLine(slot.line, transform.a);
        slot.frame = LayoutTextLine(store.header, slot.line);
    }
    return WriteTextStore(store);
}

bool AskTextInGraphic(int layer)
{
    constexpr int toVectors = 1, asTheyAre = 2, cancel = 3;
    const int answer = ShowChoiceBox(GetProgramText(2885), GetProgramText(512) + "\r\n(" + GetProgramText(348) + ")?",
                                     {{GetProgramText(2035), "TextInGrafik"}, {GetProgramText(1493), "OK"}, {GetProgramText(TextCancel), "Abbruch"}},
                                     asTheyAre, cancel);
    return answer == toVectors ? ConvertTextStoreToVectors(layer) : answer == asTheyAre;
}

void ConnectDrawingTexts()
{
    FileNoteProc = [] { return std::span<TText<50>>(CurrentTextStoreHeader.note); };
    ThumbnailSources.texts = VectorsForThumbnail;
    DrawingTexts.draw = DrawTextStore;
    DrawingTexts.drawLegible = DrawLegibleTexts;
    DrawingTexts.vectors = [](int layer) { return VectorsOfLayer(layer); };
    DrawingTexts.letters = [](int layer, bool outlined) { return VectorsOfLayer(layer, outlined); };
    DrawingTexts.extents = TextObjectsExtents;
    DrawingTexts.any = [] { return CountTextLines(-1) > 0; };
    DrawingTexts.readAgain = [] { LoadTextStoreHeader(); LoadTextDefaults(); };
    DrawingTexts.reset = [] { ReturnToOwnTextSettings(); ClearHeaderEntriesAndWrite(); ResetTextStore(); };
    DrawingTexts.remove = DeleteTextLinesOfLayer;
    DrawingTexts.lastRecord = [] { return int(GetParam(TextToolSettingsBlock).LastRecord); };
    DrawingTexts.returnToRecord = [](int number) {
        auto settings = GetParam(TextToolSettingsBlock);
        settings.LastRecord = number;
        PutParam(TextToolSettingsBlock, settings);
    };
}
