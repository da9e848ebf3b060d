#include "reliefobjects/object_order.h"

#include <algorithm>

#include "relief/dialog/panel.h"
#include "reliefobjects/object_list.h"
#include "services/logged_files.h"
#include "services/program_texts.h"
#include "store/redraw.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/spin_box.h"

namespace {

enum TOrderChoice { ToNumber = 1, ToFront, ToEnd, OneUp, OneDown, Reversed, Accepted };

struct TOrder {
    std::vector<size_t> objects;
    size_t current = 0;

    size_t last() const { return objects.size() - 1; }
    void moveTo(size_t place)
    {
        const size_t object = objects[current];
        objects.erase(objects.begin() + current);
        current = std::min(place, objects.size());
        objects.insert(objects.begin() + current, object);
    }
};

int AskWhatToDo(const TObjectLayer& layer, const TOrder& order)
{
    RefreshView();
    DrawReliefObject(layer, order.objects[order.current], ColorOfPickedObject);
    DrawObjectNumbers(layer, order.objects);
    TPopupWindowRecord list(ScreenMaxX - ObjectListWidth, ScreenMaxX, ReadoutTop + 17, ReadoutTop + 17 + 32 + ObjectListHeight);
    OpenPopupWindow(list);
    DrawWindowBox(list.X1, list.Y1, list.X2, list.Y2, GetProgramText(TextObjectList), BoxGreyPanel);
    DrawObjectListRows({true, list.X1 + 4, list.Y1 + 28, list.X2 - 4, list.Y2 - 4}, layer, order.objects, order.current);

    TPopupMenuRecord menu{.X = ScreenMaxX, .Y = list.Y2 + 1, .Title = GetProgramText(1443), .DimBackground = false};
    menu.Entries = {
        {GetProgramText(2117), "Nummer"}, {GetProgramText(1491), "KopAusLayer"}, {GetProgramText(1492), "LayVersc"},
        {GetProgramText(1500), "Sort1Vor"}, {GetProgramText(1501), "Sort1Hinten"}, {GetProgramText(1502), "SortUmkehr"},
        {GetProgramText(787), "OK", std::ranges::is_sorted(order.objects) ? MenuUnavailable : 1},
    };
    return ShowPanelPopup(menu);
}

bool AskNumber(TOrder& order)
{
    auto number = int32_t(order.current + 1);
    if (AskIntegerValue(GetProgramText(845), 12, number, 1, 999999, 1) == LeaveCancel) return false;
    order.moveTo(number - 1);
    return true;
}

bool Rearrange(const TObjectLayer& layer, TOrder& order)           // false: cancelled
{
    for (;;) {
        switch (AskWhatToDo(layer, order)) {
        case ToNumber:
            if (AskNumber(order)) return true;
            break;
        case ToFront: order.moveTo(0); break;
        case ToEnd: order.moveTo(order.last()); break;
        case OneUp: order.moveTo(std::max<size_t>(order.current, 1) - 1); break;
        case OneDown: order.moveTo(order.current + 1); break;
        case Reversed:
            std::ranges::reverse(order.objects);
            order.current = order.last() - order.current;
            break;
        case Accepted: return true;
        default: return false;
        }
    }
}

}  // namespace

std::optional<size_t> ObjectOrderWindow(size_t index)
{
    const auto layer = ReadObjectLayer();
    if (layer.objects.size() < 2) return {};
    TOrder order{OrderAsStored(layer), index};
    const bool wanted = Rearrange(layer, order) && !std::ranges::is_sorted(order.objects);
    ErrorCode = 0;
    const bool changed = wanted && ChangeObjects({WithElements(layer, [&](size_t i) { return layer.element(order.objects[i]); })});
    RefreshView();
    return changed ? std::optional(order.current) : std::nullopt;
}
