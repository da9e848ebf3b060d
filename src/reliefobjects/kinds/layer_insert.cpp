// The layer insert: what the objects of another layer make of a blank relief, as one object. Its rectangle only stands for it.
#include "reliefobjects/object_commands.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "reliefobjects/recompute.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/layer_window.h"
#include "store/tool_table.h"
#include "ui/work_area.h"

namespace {

constexpr int TextLayer = 1511, TextOwnLayer = 2275, TextNoObjects = 2277, TextGoToLayer = 4020, TextNested = 4901, TextNotAllowed = 4919;

constinit std::optional<int> LayerBeingInserted;

std::string WhyNotInserted(int layer)         // empty: it can be
{
    const auto twoLines = [](int text) { return GetProgramText(text) + "\r\n" + GetProgramText(text + 1); };
    if (layer == ReliefObjectLayer) return twoLines(TextOwnLayer);
    return layer < 0 || layer > HighestLayer || ReadObjectLayer(layer).objects.empty() ? twoLines(TextNoObjects) : "";
}

bool CheckInsertLayer(int layer)
{
    const auto why = WhyNotInserted(layer);
    if (!why.empty()) InfoBox(why);
    return why.empty();
}

struct TLayerInsertObject : TReliefObject {
    TLayerInsertObject() : TReliefObject(ObjectLayerInsert) {}

    int layer = ReliefObjectLayer > 0 ? ReliefObjectLayer - 1 : 1;

    void Values(TPropertyValues& line) override
    {
        line.Whole(layer);
        line.Byte(combineMode);
    }

    bool Begin() override
    {
        const auto low = PlateExtents.min, high = PlateExtents.max;
        contours = {{KindContour, low.x, low.y}, {KindPoint, high.x, low.y}, {KindPoint, high.x, high.y},
                    {KindPoint, low.x, high.y}, {KindPoint, low.x, low.y}};
        return true;
    }

    int ExistingLayer() const { return std::clamp<int>(layer, 0, HighestLayer); }

    void ChooseInsertLayer()
    {
        if (const auto chosen = ChooseLayer(ExistingLayer(), ChooseSourceLayer); chosen && CheckInsertLayer(*chosen)) layer = *chosen;
    }

    TObjectRow SecondRow()
    {
        if (number > 0) return ObjectRow::Action(TextGoToLayer, "KopAusLayer", [this] { SwitchReliefObjectLayer(ExistingLayer()); }).leaving();
        const std::string name(std::string_view(ReadToolRecord(ExistingLayer()).FrText));
        return ObjectRow::Action(name.empty() ? "\"none\"" : name, "Parameter", [this] { ChooseInsertLayer(); });
    }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::Value(TextLayer, IntToText(layer), "LayerNummer", [this] { ChooseInsertLayer(); }),
            SecondRow(),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        if (LayerBeingInserted) {
            const auto which = "Layer#" + IntToText(layer) + " > Layer#" + IntToText(*LayerBeingInserted);
            return Refuse(which + "\r\n" + GetProgramText(TextNested) + ' ' + GetProgramText(TextNotAllowed));
        }
        if (const auto why = WhyNotInserted(layer); !why.empty()) return Refuse(why);

        std::ranges::fill(grid.cells, 0);
        const auto objects = ReadObjectLayer(layer);
        std::vector<std::string> failures;
        LayerBeingInserted = layer;
        const bool whole = CombineObjects(objects, objects.objects.size(), grid, failures);
        LayerBeingInserted.reset();
        if (whole && !failures.empty()) problem = GetProgramText(TextLayer) + IntToText(layer) + "  " + failures.front();
        if (whole && failures.size() > 1) problem += "\r\n...";
        return whole;
    }

    bool Check() override { return CheckInsertLayer(layer); }
    bool HasPreview() const override { return false; }
    TDependence Dependence() const override { return OnOtherFiles; }       // the other layer's objects keep their own grids
    TObjectSummary Summary() override { return {'#' + IntToText(layer)}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewLayerInsertObject() { return std::make_unique<TLayerInsertObject>(); }
