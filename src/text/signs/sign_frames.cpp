#include "text/signs/sign_frames.h"

#include <algorithm>
#include <utility>

#include "services/drawing_state.h"
#include "services/program_texts.h"
#include "services/work_file_names.h"
#include "store/file_changes.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/undo.h"
#include "ui/main_window.h"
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
    TPopupMenuRecord menu{.X = MouseX, .Y = MouseY - 32, .Title = GetProgramText(title)};
    for (const auto& frame : std::span(FrameKinds).first(size_t(last) + 1)) menu.Entries.push_back({GetProgramText(frame.entry), frame.icon});
    const int chosen = ShowPopupMenu(menu);
    return chosen > 0 ? chosen - 1 : kind;
}

bool StoreSigns(const TTextStore& texts, const TVectorArray& frames, int frameLayer)
{
    frameLayer = std::clamp(frameLayer, 0, HighestLayer);
    const int current = std::exchange(CurrentLayer, frameLayer);
    TakeUndoSnapshot(UndoTexts | (frames.empty() ? 0 : UndoCurrentLayer));
    CurrentLayer = current;

    std::vector<TFileContent> files{{std::string(TextStoreFile), TextStoreBytes(texts)}};
    if (!frames.empty()) files.push_back({LayerFileName(frameLayer), {reinterpret_cast<const char*>(frames.data()), frames.size() * sizeof(TVectorRecord)}});
    const bool stored = ReplaceFiles(files);
    UpdateLayerCount(frameLayer);
    LoadTextStoreHeader();
    CurrentTextLineNumber = 1;
    return stored;
}
