#include "formats/page_paths.h"

#include <algorithm>

bool TPagePaths::run(std::string_view name, std::span<const double> operands)
{
    struct TOperands {
        const double* numbers;
        const TPlaneMap& placement;
        TPlanePoint pair(int index) const { return {numbers[2 * index], numbers[2 * index + 1]}; }
        TPlanePoint operator[](int index) const { return placement(pair(index)); }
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
        {"q", 0, [](TPagePaths& p, const TOperands&) { p.saved.push_back(p.placement); }},
        {"Q", 0, [](TPagePaths& p, const TOperands&) { p.restore(); }},
        {"cm", 6, [](TPagePaths& p, const TOperands& o) {
            const double* n = o.numbers;
            p.placement = TPlaneMap{n[0], n[2], n[1], n[3], {n[4], n[5]}}.then(p.placement);
        }},
    };
    const auto* found = std::ranges::find(operators, name, &TOperator::name);
    if (found == std::end(operators)) return true;
    if (operands.size() < found->operands) return false;
    found->run(*this, {operands.last(found->operands).data(), placement});
    return true;
}

void TPagePaths::moveTo(TPlanePoint to)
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

// A line alone has nothing inside, and would be cut there and back; a contour without any extent, as fonts have them, would be drilled.
void TPagePaths::closeShape(bool hasLines)
{
    const auto isHere = [&](const TPiece& piece) { return piece.kind != TPiece::Curve && SamePlace(piece.end, start); };
    while (!hasLines && !path.empty() && path.back().kind != TPiece::Move && isHere(path.back())) path.pop_back();
    const bool isLine = path.size() >= 2 && path.back().kind == TPiece::Line && path[path.size() - 2].kind == TPiece::Move;
    if (!isLine) close();
}

void TPagePaths::rectangle(TPlanePoint corner, TPlanePoint size)
{
    moveTo(placement(corner));
    for (const TPlanePoint step : {{size.x, 0}, size, {0, size.y}, {}}) path.push_back({TPiece::Line, placement(corner + step)});
}

void TPagePaths::restore()
{
    if (saved.empty()) return;
    placement = saved.back();
    saved.pop_back();
}

void TPagePaths::closeAll(bool hasLines)
{
    const auto pieces = std::move(path);
    path.clear();
    for (const auto& piece : pieces) {
        if (piece.kind != TPiece::Move) {
            path.push_back(piece);
            continue;
        }
        closeShape(hasLines);
        moveTo(piece.end);
    }
    closeShape(hasLines);
}

void TPagePaths::keep()
{
    for (const auto& piece : path) {
        if (drawn.isFull()) break;
        if (piece.kind == TPiece::Move) drawn.moveTo(piece.end);
        else if (piece.kind == TPiece::Line) drawn.lineTo(piece.end);
        else drawn.curveTo(piece.first, piece.second, piece.end, curveSteps);
    }
    discard();
}

void TPagePaths::discard() { path.clear(); }
