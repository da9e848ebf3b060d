#include "reliefobjects/balance.h"

#include "relief/gap_filling.h"
#include "reliefobjects/object_rows.h"

double BalanceWeight(int transition, double toContour, double toRidge)
{
    if (toContour <= 0) return 0;
    const double share = toContour / (toContour + toRidge);
    if (transition == BalanceLinear) return share;
    if (transition == BalanceParabola) return share * (2 - share);
    return share * share * (3 - 2 * share);
}

TObjectRow BalanceTransitionRow(int& transition)
{
    constexpr struct { int text; const char* icon; } shown[] = {{2570, "RelLLin"}, {2571, "RelLParab"}, {2572, "RelLCUBIC"}};
    const int now = std::clamp<int>(transition, BalanceLinear, BalanceCubic);
    return ObjectRow::Action(shown[now].text, shown[now].icon, [now, &transition] { transition = now == BalanceCubic ? BalanceLinear : now + 1; });
}

bool FillInsideInSteps(TReliefGrid& grid, std::span<const TVectorRecord> contours, const THeightAt& heightAt, int columnStep)
{
    if (!FillInside(grid, contours, heightAt, columnStep)) return false;
    if (columnStep > 1) FillReliefGridGaps(grid, columnStep);
    return true;
}
