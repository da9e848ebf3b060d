#include "ui/widgets/size_in_proportion.h"

#include <algorithm>

#include "ui/widgets/parameter_dialog.h"

bool AskSizeInProportion(float& width, float& height)
{
    constexpr float least = 0.1f, most = 10000;
    struct T { bool proportional; float width, height; } size{true, width, height};
    TParamDialogResult result;
    do {
        const auto before = size;
        result = EditSettings(size, 1748, {
            {1063, &T::proportional},
            {1742, &T::width,  Row::Number(least, most)},
            {1743, &T::height, Row::Number(least, most)},
        }, {.EndsWhenFirstChanges = 3});
        if (!result) return false;
        if (size.proportional && size.width != before.width) size.height = std::clamp(before.height * size.width / before.width, least, most);
        else if (size.proportional && size.height != before.height) size.width = std::clamp(before.width * size.height / before.height, least, most);
    } while (result.Code == LeaveF3);
    width = size.width;
    height = size.height;
    return true;
}
