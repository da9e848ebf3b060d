#include "formats/page_paths.h"

#include <algorithm>
#include <utility>

#include "store/elements.h"
#include "store/extents.h"

bool TPagePaths::run(std::string_view name, std::span<const double> operands)
{
    struct TOperands {
        const double* numbers;
        const TPlacement& placement;
        TPenPoint pair(int index) const { return {numbers[2 * index], numbers[2 * index + 1]}; }
        TPenPoint operator[](int index) const { return placement(pair(index)); }
    };
    struct TOperator { std::string_view name; size_t operands; void (*run)(TPagePaths&, const TOperands&); };
    static constexpr TOperator operators[] = {
        {"m", 2, [](TPagePaths& p, const TOperands& o) { p.moveTo(o[0]); }},
        {"l", 2, [](TPagePaths& p, const TOperands& o) { p.path.push_back({TPiece::Line, o[0]}); }},
        {"c", 6, [](TPagePaths& p, const TOperands& o) { p.path.push_back({TPiece::Curve, o[2], o[0], o[1]}); }},
        {"v", 4, [](TPagePaths& p, const TOperands& o) { p.path.push_back({TPiece::Curve, o[1], p.at(), o[0]}); }},
        {"y", 4, [](TPagePaths& p, const TOperands& o) { p.path.push_back({TPiece::Curve, o[1], o[0], o[1]}); }},
        {"re", 4, [](TPagePaths& p, const TOperands& o) { p.rectangle(o.pair(0), o.pair(1)); }},
        {"h", 0, [](TPagePaths& p, const TOperands&) { p.close(); }},
        {"q", 0, [](TPagePaths& p, const TOperands&) { p.saved.push_back(p.state); }},
        {"Q", 0, [](TPagePaths& p, const TOperands&) { p.restore(); }},
        {"cm", 6, [](TPagePaths& p, const TOperands& o) {
            const double* n = o.numbers;
            p.state.placement = TPlacement{n[0], n[1], n[2], n[3], n[4], n[5]}.then(p.state.placement);
        }},
        {"W", 0, [](TPagePaths& p, const TOperands&) { p.state.clip = std::make_shared<TPath>(p.path); }},
        {"W*", 0, [](TPagePaths& p, const TOperands&) { p.state.clip = std::make_shared<TPath>(p.path); }},
        {"sh", 0, [](TPagePaths& p, const TOperands&) { p.fillClip(); }},
        {"g", 1, [](TPagePaths& p, const TOperands& o) { p.state.fillsWhite = o.numbers[0] == 1; }},
        {"rg", 3, [](TPagePaths& p, const TOperands& o) { p.state.fillsWhite = std::ranges::min(std::span(o.numbers, 3)) == 1; }},
        {"k", 4, [](TPagePaths& p, const TOperands& o) { p.state.fillsWhite = std::ranges::max(std::span(o.numbers, 4)) == 0; }},
    };
    const auto* found = std::ranges::find(operators, name, &TOperator::name);
    if (found == std::end(operators)) return true;
    if (operands.size() < found->operands) return false;
    found->run(*this, {operands.last(found->operands).data(), state.placement});
    return true;
}

void TPagePaths::moveTo(TPenPoint to)
{
    start = to;
    path.push_back({TPiece::Move, to});
}

void TPagePaths::close()
{
    if (path.empty()) return;
    if (SamePlace(at(), start)) path.back().end = start;
    else path.push_back({TPiece::Line, start});
}

void TPagePaths::closeShape()                              // a line alone has nothing inside, and would be cut there and back
{
    const bool isLine = path.size() >= 2 && path.back().kind == TPiece::Line && path[path.size() - 2].kind == TPiece::Move;
    if (!isLine) close();
}

void TPagePaths::rectangle(TPenPoint corner, TPenPoint size)
{
    const auto& placement = state.placement;
    moveTo(placement(corner));
    for (const TPenPoint step : {{size.x, 0}, size, {0, size.y}, {}}) path.push_back({TPiece::Line, placement(corner + step)});
}

void TPagePaths::restore()
{
    if (saved.empty()) return;
    state = saved.back();
    saved.pop_back();
}

void TPagePaths::leaveSpecksOut()
{
    std::vector<TPiece> seen;
    for (auto piece = path.begin(); piece != path.end();) {
        const auto next = std::find_if(piece + 1, path.end(), [](const TPiece& p) { return p.kind == TPiece::Move; });
        const auto isThere = [&](const TPiece& p) { return p.kind != TPiece::Curve && SamePlace(p.end, piece->end); };
        if (next - piece == 1 || !std::all_of(piece, next, isThere)) seen.insert(seen.end(), piece, next);
        piece = next;
    }
    if (!seen.empty()) path = std::move(seen);
}

void TPagePaths::closeAll()
{
    leaveSpecksOut();
    const auto pieces = std::move(path);
    path.clear();
    for (const auto& piece : pieces) {
        if (piece.kind != TPiece::Move) {
            path.push_back(piece);
            continue;
        }
        closeShape();
        moveTo(piece.end);
    }
    closeShape();
}

void TPagePaths::fill()
{
    closeAll();
    const auto isSpeck = [&](const TPiece& p) { return p.kind != TPiece::Curve && SamePlace(p.end, path.front().end); };
    if (std::ranges::all_of(path, isSpeck)) discard();     // some programs fill each contour of a letter by itself
    const bool isRectangle = path.size() == 5 && std::all_of(path.begin() + 1, path.end(), [](const TPiece& p) { return p.kind == TPiece::Line; });
    hasPage = hasPage || (isBlank && state.fillsWhite && isRectangle);
}

void TPagePaths::fillClip()
{
    if (const auto clip = std::exchange(state.clip, nullptr)) path = *clip;
    fill();
    keep();
}

void TPagePaths::keep()
{
    isBlank = isBlank && path.empty();
    for (const auto& piece : path) {
        if (drawn.isFull()) break;
        if (piece.kind == TPiece::Move) drawn.moveTo(piece.end);
        else if (piece.kind == TPiece::Line) drawn.lineTo(piece.end);
        else drawn.curveTo(piece.first, piece.second, piece.end, curveSteps);
    }
    discard();
}

void TPagePaths::discard() { path.clear(); }

TVectorArray TPagePaths::finish() { return hasPage ? WithoutPage(drawn.finish()) : drawn.finish(); }

TVectorArray WithoutPage(TVectorArray records)
{
    const auto elements = ElementsOf(records);
    if (elements.size() < 2) return records;
    const auto begin = records.begin(), end = begin + elements[0].last;
    const auto page = VectorArrayExtents({begin, end}), drawing = VectorArrayExtents({end, records.end()});
    const bool holdsAll = page.min.x <= drawing.min.x && page.min.y <= drawing.min.y && page.max.x >= drawing.max.x && page.max.y >= drawing.max.y;
    if (holdsAll) records.erase(begin + elements[0].first, end);
    return records;
}
