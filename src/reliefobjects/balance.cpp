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

std::string_view BalanceTransitionIcon(int transition)
{
    return transition == BalanceLinear ? "RelLLin" : transition == BalanceParabola ? "RelLParab" : "RelLCUBIC";
}

TObjectRow BalanceTransitionRow(int& transition)
{
    constexpr int textLinear = 2570;
    const int now = std::clamp<int>(transition, BalanceLinear, BalanceCubic), next = now == BalanceCubic ? BalanceLinear : now + 1;
    return ObjectRow::Action(textLinear + now, BalanceTransitionIcon(now), [next, &transition] { transition = next; });
}

bool FillInsideInSteps(TReliefGrid& grid, std::span<const TVectorRecord> contours, const THeightAt& heightAt, int columnStep)
{
    if (!FillInside(grid, contours, heightAt, columnStep)) return false;
    if (columnStep > 1) FillReliefGridGaps(grid, columnStep);
    return true;
}
