#include "reliefobjects/kernels/shape_symbols.h"

#include <cmath>
#include <numbers>

#include "reliefobjects/kernels/placement_shapes.h"

namespace {

struct TCorner { float x, y; };
using TStroke = std::vector<TCorner>;
struct TShapeSymbol {
    float parts;                              // of the box's width, in which the strokes are counted
    std::vector<TStroke> strokes;
    float circle = 0;                         // its radius, in the same parts
};

TStroke Dot(float x, float y) { return {{x, y}, {x, y}}; }

std::vector<TShapeSymbol> MakeShapeSymbols()
{
    constexpr float d = std::numbers::sqrt2_v<float> / 2, r = 3 * 0.707f;
    const TStroke level{{1, 0}, {-1, 0}}, upright{{0, 1}, {0, -1}}, rising{{d, d}, {-d, -d}}, falling{{-d, d}, {d, -d}};
    const TStroke square{{-1, 1}, {1, 1}, {1, -1}, {-1, -1}, {-1, 1}}, diamond{{0, 1}, {1, 0}, {0, -1}, {-1, 0}, {0, 1}};
    const TStroke roof{{-1, 1}, {1, 1}}, dot = Dot(0, 0);
    return {
        {2, {level}},
        {2, {upright}},
        {2, {rising}},
        {2, {falling}},
        {2, {level, upright}},                                                                     // 5
        {2, {rising, falling}},
        {2, {level, upright, rising, falling}},
        {12, {{{-3, -5}, {-3, -1}}, {{1, -3}, {5, -3}}, {{-5, 3}, {-1, 3}}, {{3, 1}, {3, 5}}}},
        {8, {{{-3, -3}, {-3, -1}}, {{-1, -3}, {-1, -1}}, {{1, -3}, {3, -3}}, {{1, -1}, {3, -1}},
             {{-3, 1}, {-1, 1}}, {{-3, 3}, {-1, 3}}, {{1, 1}, {1, 3}}, {{3, 1}, {3, 3}}}},
        {12, {{{-5, -5}, {-5, -1}}, {{-3, -5}, {-3, -1}}, {{-1, -5}, {-1, -1}},                    // 10
              {{1, -5}, {5, -5}}, {{1, -3}, {5, -3}}, {{1, -1}, {5, -1}},
              {{-5, 1}, {-1, 1}}, {{-5, 3}, {-1, 3}}, {{-5, 5}, {-1, 5}},
              {{1, 1}, {1, 5}}, {{3, 1}, {3, 5}}, {{5, 1}, {5, 5}}}},
        {3, {roof, upright}},
        {3, {roof, upright, {{-1, -1}, {1, -1}}}},
        {3, {{{-1, 1}, {1, 1}, {-1, -1}, {1, -1}}}},
        {3, {{{-1, 1}, {1, 1}, {-1, -1}, {1, -1}, {-1, 1}}}},
        {8, {{{-3, 1}, {3, 1}}, {{-3, -1}, {3, -1}}, {{-1, 3}, {-1, -3}}, {{1, 3}, {1, -3}}}},     // 15
        {3, {{{-1, -1}, {-1, 1}, {1, -1}, {1, 1}}}},
        {3, {{{-1, -1}, {-1, 1}, {1, -1}, {1, 1}, {-1, -1}}}},
        {3, {square}},
        {3, {diamond}},
        {3, {square, dot}},                                                                        // 20
        {3, {diamond, dot}},
        {3, {{{-1, 1}, {0, 0}, {1, 1}}, {{0, 0}, {0, -1}}}},
        {3, {{{0, 1}, {1, -1}, {-1, -1}, {0, 1}}}},
        {45, {{{-10, 18}, {10, 18}, {20, 0}, {10, -18}, {-10, -18}, {-20, 0}, {-10, 18}}}},
        {1, {}, 0.707f},                                                                           // 25
        {1, {}, 0.5f},
        {1, {}, 0.3f},
        {1, {dot}, 0.707f},
        {1, {dot}, 0.5f},
        {1, {dot}, 0.3f},                                                                          // 30
        {10, {Dot(0, 3), Dot(r, r), Dot(3, 0), Dot(r, -r), Dot(0, -3), Dot(-r, -r), Dot(-3, 0), Dot(-r, r)}},
        {6, {{{-1, 2}, {1, 0}, {-1, -2}}}},
        {3, {{{-1, 1}, {0, 0}, {-1, -1}}, {{0, 1}, {1, 0}, {0, -1}}}},
        {24, {{{-9, 8}, {-3, 0}, {-9, -8}}, {{-3, 8}, {3, 0}, {-3, -8}}, {{3, 8}, {9, 0}, {3, -8}}}},
    };
}

const TShapeSymbol& FindShapeSymbol(int shape)
{
    static const auto symbols = MakeShapeSymbols();
    static const TShapeSymbol none{1, {}};
    return shape >= 1 && shape <= std::ssize(symbols) ? symbols[shape - 1] : none;
}

}  // namespace

TVectorArray BuildShapeSymbol(int shape)
{
    constexpr int sidesOfCircle = 64;
    const auto& symbol = FindShapeSymbol(shape);
    const float unit = 2 / symbol.parts, radius = symbol.circle * unit;
    auto records = radius > 0 ? BuildRegularPolygon(sidesOfCircle, {0, 0, radius, radius}) : TVectorArray();
    for (const auto& stroke : symbol.strokes)
        for (const auto& corner : stroke)
            records.push_back({&corner == &stroke.front() ? KindContour : KindPoint, corner.x * unit, corner.y * unit, 0});
    return records;
}

bool ShapeSymbolLeavesItsBox(int shape)
{
    const auto& symbol = FindShapeSymbol(shape);
    return symbol.circle > symbol.parts / 2;
}
