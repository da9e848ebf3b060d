#include "edit/arc_dialog.h"

#include <algorithm>
#include <cmath>

#include "ui/widgets/parameter_dialog.h"

namespace {

enum TGivenPair { RadiusAndHeight = 1, RadiusAndWidth, HeightAndWidth };

struct TArcDimensions {
    int given = RadiusAndHeight;
    float radius = 1, height = 0.5f, width = 1;
    bool raised = false;
    float extra = -1;
};

constexpr float Smallest = 0.0001f;

// The third of them follows from the two that are given. An arc is never higher than half its circle.
void Complete(TArcDimensions& arc)
{
    arc.height = std::max(arc.height, Smallest);
    if (arc.given == HeightAndWidth) arc.radius = (arc.width * arc.width / 4 + arc.height * arc.height) / (2 * arc.height);
    if (arc.given == RadiusAndWidth) {
        arc.radius = std::max(arc.radius, arc.width / 2 + Smallest);
        arc.height = arc.radius - std::sqrt(arc.radius * arc.radius - arc.width * arc.width / 4);
    }
    arc.radius = std::max(arc.radius, arc.height + Smallest);
    const float rest = arc.radius - arc.height;
    arc.width = 2 * std::sqrt(arc.radius * arc.radius - rest * rest);
}

std::vector<TSettingsRow<TArcDimensions>> RowsOf(TArcDimensions& arc)
{
    using T = TArcDimensions;
    Complete(arc);
    const TDialogPicture picture{arc.raised ? "RadBildE" : "RadBildV", 100, 60};
    const auto size = [&](TGivenPair computedWith) {
        auto kind = Row::Number(Smallest, 9999.999f);
        kind.Item.Computed = arc.given == computedWith;
        return kind;
    };
    return {
        {2436, &T::given, Row::Choice({"R + H", "R + W", "H + W"}), picture},
        {994, &T::radius, size(HeightAndWidth), picture},
        {995, &T::height, size(RadiusAndWidth), picture},
        {996, &T::width, size(RadiusAndHeight), picture},
        {997, &T::raised, Row::YesNo(), picture},
        {998, &T::extra, Row::Number(0, 9999.999f), picture, arc.extra >= 0},
    };
}

}  // namespace

bool RunRadiusPictureDialog(float& radius, float& height, float& extra)
{
    TArcDimensions arc{.radius = radius, .height = std::min(std::abs(height), radius - Smallest), .raised = height < 0, .extra = extra};
    if (!EditLinkedSettings<TArcDimensions>(arc, 252, RowsOf, {.Position = DialogRight, .SecondPicture = {"RadBildVerz", 40, 60}})) return false;
    radius = arc.radius;
    height = arc.raised ? -arc.height : arc.height;
    extra = arc.extra;
    return true;
}
