#include "text/signs/sign_frames.h"

#include <algorithm>
#include <utility>

#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "store/file_changes.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/undo.h"
#include "text/text_layout.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"

namespace {

constexpr struct { int label, entry; const char* icon; } FrameKinds[] = {
    {3318, 1172, "RandKein"}, {1858, 1173, "RandRahmen"}, {3346, 1174, "RandEcke"}, {3347, 1175, "RandPunkt"}, {3436, 3436, "_SCHILDMATRIX"},
};

void AppendSignFrame(TVectorArray& records, int kind, const TExtentsRecord& box)
{
    constexpr float longestArm = 5;
    const float left = box.min.x, bottom = box.min.y, right = box.max.x, top = box.max.y;
    const float arm = std::min(0.45f * std::min(right - left, top - bottom), longestArm);
    const struct { float x, y, inX, inY; } corners[] = {{left, bottom, arm, arm}, {right, bottom, -arm, arm}, {right, top, -arm, -arm}, {left, top, arm, -arm}};
    for (const auto& c : corners) {
        const TVectorRecord start{KindContour, c.x, c.y}, corner{KindPoint, c.x, c.y};
        if (kind == FrameOutline) records.push_back(&c == corners ? start : corner);
        if (kind == FrameCorners) records.insert(records.end(), {{KindContour, c.x + c.inX, c.y}, corner, {KindPoint, c.x, c.y + c.inY}});
        if (kind == FramePoints) records.insert(records.end(), {start, corner});
    }
    if (kind == FrameOutline) records.push_back({KindPoint, left, bottom});
}

// From the top down, or from right to left.
void AppendCutLines(TVectorArray& records, std::span<const TExtentsRecord> boxes, bool upright)
{
    struct TEdge { float at, from, to; };
    std::vector<TEdge> edges;
    for (const auto& box : boxes)
        for (const auto& corner : {box.min, box.max}) edges.push_back(upright ? TEdge{corner.x, box.min.y, box.max.y} : TEdge{corner.y, box.min.x, box.max.x});
    std::ranges::sort(edges, std::greater(), &TEdge::at);
    for (auto edge = edges.begin(); edge != edges.end();) {
        auto line = *edge;
        for (; edge != edges.end() && edge->at >= line.at - SamePointDistance; ++edge)
            line = {line.at, std::min(line.from, edge->from), std::max(line.to, edge->to)};
        records.push_back({KindContour, upright ? line.at : line.from, upright ? line.from : line.at});
        records.push_back({KindPoint, upright ? line.at : line.to, upright ? line.to : line.at});
    }
}

}  // namespace

TVectorArray SignFrames(int kind, std::span<const TExtentsRecord> boxes)
{
    TVectorArray records;
    if (kind == FrameCutLines)
        for (const bool upright : {false, true}) AppendCutLines(records, boxes, upright);
    else
        for (const auto& box : boxes) AppendSignFrame(records, kind, box);
    return records;
}

std::string SignFrameKindText(int kind) { return GetProgramText(FrameKinds[std::clamp<int>(kind, FrameNone, FrameCutLines)].label); }

int PickSignFrameKind(int kind, TSignFrameKind last)
{
    constexpr int title = 1171;
    auto menu = MenuAtCursor(title);
    for (const auto& frame : std::span(FrameKinds).first(size_t(last) + 1)) menu.Entries.push_back({GetProgramText(frame.entry), frame.icon});
    const int chosen = ShowPopupMenu(menu);
    return chosen > 0 ? chosen - 1 : kind;
}

// --- what the run before left --------------------------------------------------------------------

namespace {

constexpr int NoLayer = -1;

struct TSignText {
    float x, y;
    std::string letters;
};
struct TSignRun {
    std::vector<TSignText> texts;
    int frameLayer = NoLayer;
    std::string frames;
} LastRun;

std::string ContentOf(int layer) { return FileThere(LayerFileName(layer)) ? ReadWholeFile(LayerFileName(layer)) : ""; }

// The layer as it is without the last run's frames, which stand at its beginning.
std::string WithoutLastFrames(int layer)
{
    auto content = ContentOf(layer);
    if (layer == LastRun.frameLayer && content.starts_with(LastRun.frames)) content.erase(0, LastRun.frames.size());
    return content;
}

// After a restart those of the same signs are known by their shape.
void FindFramesOfLastStart(const std::string& frames)
{
    for (int layer = 0; layer <= HighestLayer && LastRun.frameLayer == NoLayer && !frames.empty(); layer++)
        if (ContentOf(layer).starts_with(frames)) LastRun = {LastRun.texts, layer, frames};
}

// What was corrected in a text of the last run gets lost like any other, unless the next texts take it along.
int CountOtherTexts(const TTextStore& next)
{
    const auto isOther = [&](const TTextSlot& slot) {
        const std::string_view letters = slot.line.text;
        const auto isKept = [&] { return std::ranges::any_of(next.lines, [=](const TTextSlot& s) { return letters == std::string_view(s.line.text); }); };
        const auto own = std::ranges::find_if(LastRun.texts, [&](const TSignText& text) { return text.x == slot.line.x && text.y == slot.line.y; });
        return TextHasStrokes(slot.line) && (own == LastRun.texts.end() || (own->letters != letters && !isKept()));
    };
    return int(std::ranges::count_if(ReadTextStore().lines, isOther));
}

bool MayChange(int texts, int layer)
{
    constexpr int changedOrDeleted = 6643, textsCaption = 2885;
    auto what = GetProgramText(changedOrDeleted);
    if (texts > 0) what += "\r\n" + GetProgramText(textsCaption) + ": " + std::to_string(texts);
    if (layer != NoLayer) what += "\r\nLayer " + std::to_string(layer);
    return (texts == 0 && layer == NoLayer) || AskGoOn(what);
}

}  // namespace

bool MayChangeTexts(const TTextStore& next) { return MayChange(CountOtherTexts(next), NoLayer); }

void NoteTextsOfSigns(const TTextStore& texts)
{
    LastRun.texts.clear();
    for (const auto& slot : texts.lines) LastRun.texts.push_back({slot.line.x, slot.line.y, slot.line.text.str()});
}

bool StoreSigns(const TTextStore& texts, const TVectorArray& frames, int frameLayer)
{
    constexpr int oldFrames = 6717;
    const std::string records(BytesOf(frames));
    FindFramesOfLastStart(records);
    frameLayer = frames.empty() ? NoLayer : std::clamp(frameLayer, 0, LayerCount - 1);
    if (!MayChange(CountOtherTexts(texts), frameLayer != NoLayer && !WithoutLastFrames(frameLayer).empty() ? frameLayer : NoLayer)) return false;
    int highest = frameLayer;
    for (const auto& slot : texts.lines) highest = std::max<int>(highest, slot.line.layer);
    RaiseLayerCount(highest);

    TakeUndoSnapshot(UndoTexts);
    std::vector<TFileContent> files{{std::string(TextStoreFile), TextStoreBytes(texts)}};
    const int before = LastRun.frameLayer != frameLayer ? LastRun.frameLayer : NoLayer;
    const auto kept = before != NoLayer ? WithoutLastFrames(before) : "";
    const bool wereChanged = !kept.empty() && kept == ContentOf(before);  // so nobody knows which they are
    if (before != NoLayer) files.push_back({LayerFileName(before), kept});
    if (frameLayer != NoLayer) files.push_back({LayerFileName(frameLayer), records});
    const bool stored = ReplaceFiles(files);
    if (stored) {
        LastRun = {{}, frameLayer, records};
        NoteTextsOfSigns(texts);
        if (wereChanged) InfoBox(GetProgramText(oldFrames) + ' ' + std::to_string(before) + '!');
    }
    CountAllLayers();
    LoadTextStoreHeader();
    CurrentTextLineNumber = 1;
    return stored;
}
