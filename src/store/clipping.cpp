#include "store/clipping.h"

#include <algorithm>

#include "shell/services/byte_reader.h"
#include "shell/services/logged_files.h"
#include "shell/services/vector_arrays.h"
#include "store/content_tests.h"
#include "store/layer_files.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"

namespace {

enum TSide { LeftOf = 1, RightOf = 2, Below = 4, Above = 8 };
int SidesOf(const TClipPoint& p, const TExtentsRecord& box)
{
    return (p.x < box.min.x ? LeftOf : p.x > box.max.x ? RightOf : 0) | (p.y < box.min.y ? Below : p.y > box.max.y ? Above : 0);
}

TVectorRecord RecordAt(int kind, const TClipPoint& p, double z) { return {uint8_t(kind), float(p.x), float(p.y), float(z)}; }

bool IsGeometry(int kind) { return kind == KindPoint || kind == KindContour || kind == KindLine; }

}  // namespace

bool ClipToBox(TClipPoint& from, TClipPoint& to, const TExtentsRecord& box)
{
    const auto start = from, end = to;
    for (int fromSides, toSides; (fromSides = SidesOf(from, box)) | (toSides = SidesOf(to, box));) {
        if (fromSides & toSides) return false;
        const int side = fromSides ? fromSides : toSides;
        auto& moved = fromSides ? from : to;
        const bool upright = side & (LeftOf | RightOf);
        const double border = side & LeftOf ? box.min.x : side & RightOf ? box.max.x : side & Below ? box.min.y : box.max.y;
        const double share = upright ? (border - start.x) / (end.x - start.x) : (border - start.y) / (end.y - start.y);
        moved = {upright ? border : start.x + share * (end.x - start.x), upright ? start.y + share * (end.y - start.y) : border,
                 start.z + share * (end.z - start.z)};
    }
    return true;
}

TVectorArray ClipVectors(const TVectorArray& records, const TExtentsRecord& box, float shiftX, float shiftY)
{
    TVectorArray clipped;
    TClipPoint last{0, 0, 0};
    bool atStart = true;
    for (const auto& r : records) {
        if (IsPathHeadKind(r.kind)) {
            clipped.push_back(r);
        } else if (r.kind == KindContour || r.kind == KindPenUp || StartsGroupShape(r)) {
            last = {r.x, r.y, 0};
            atStart = true;
        } else if (r.kind == KindPoint || r.kind == KindLine) {
            auto from = last, to = last = {r.x, r.y, r.z};
            const bool entering = SidesOf(from, box) != 0;
            if (!ClipToBox(from, to, box)) continue;
            if (atStart || entering) {
                clipped.push_back(RecordAt(KindContour, from, 0));
                if (r.kind == KindLine) clipped.push_back(RecordAt(KindLine, from, from.z));
            }
            atStart = false;
            clipped.push_back(RecordAt(r.kind, to, to.z));
        }
    }
    DropEmptyPaths(clipped);
    for (auto& r : clipped)
        if (IsGeometry(r.kind)) r.x -= shiftX, r.y -= shiftY;
    return clipped;
}

void DropEmptyPaths(TVectorArray& records)
{
    size_t kept = 0, pathStart = 0;
    bool hasPoints = false;
    for (const auto& r : records) {
        if (r.kind == KindBoxMin) pathStart = kept, hasPoints = false;
        hasPoints = hasPoints || IsGeometry(r.kind);
        records[kept++] = r;
        if (r.kind != KindPathEnd) continue;
        if (!hasPoints) kept = pathStart;
        pathStart = kept;
    }
    records.resize(kept);
}

bool ClipVectorFileToRect(std::string_view source, std::string_view target, bool draw, const TExtentsRecord& box, float shiftX, float shiftY)
{
    const auto records = ReadVectors(source);
    if (!records) return false;
    auto clipped = ClipVectors(*records, box, shiftX, shiftY);
    if (draw) {
        SetDrawMode(CopyMode, 12);
        for (auto r : clipped) {
            r.x += shiftX, r.y += shiftY;
            if (IsGeometry(r.kind)) DrawVectorRecordPlain(r);
        }
    }
    return WriteVectorFile(target, clipped);
}

int TextFileLineEnds(std::string_view name)
{
    TRecordFile file;
    AssignLogged(file, name);
    if (!ResetLogged(file, 1, ModeRead)) return 0;
    char bytes[255];
    const std::string_view text(bytes, size_t(BlockReadLogged(file, bytes, sizeof bytes)));
    return (text.find('\r') != text.npos ? 1 : 0) | (text.find('\n') != text.npos ? 2 : 0);
}
