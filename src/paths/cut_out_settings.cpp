#include "paths/cut_out_settings.h"

#include "services/parameter_store.h"
#include "services/value_limits.h"

TPropertyCuts GetPropertyCuts()
{
    const auto settings = GetParam(CutOutBlock);
    return {settings.RampFromVertical, settings.TabCount, settings.TabAngle, settings.TabWidth, settings.TabHeight};
}

void PutPropertyCuts(const TPropertyCuts& cuts)
{
    if (!AllWithin({{cuts.rampFromVertical, 0, 85}, {float(cuts.tabCount), 0, 4}, {cuts.tabAngle, -180, 360},
                    {cuts.tabWidth, 0, 100}, {cuts.tabHeight, 0, 10}})) return;
    auto settings = GetParam(CutOutBlock);
    settings.RampFromVertical = cuts.rampFromVertical;
    settings.TabCount = cuts.tabCount, settings.TabAngle = cuts.tabAngle;
    settings.TabWidth = cuts.tabWidth, settings.TabHeight = cuts.tabHeight;
    PutParam(CutOutBlock, settings);
}
