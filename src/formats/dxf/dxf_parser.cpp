#include "formats/dxf/dxf_parser.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "formats/format_text.h"
#include "services/number_input.h"

bool TDxfItem::has(int code) const { return std::ranges::find(groups, code, &TDxfGroup::code) != groups.end(); }

std::string_view TDxfItem::text(int code) const
{
    const auto group = std::ranges::find(groups, code, &TDxfGroup::code);
    return group == groups.end() ? std::string_view() : group->value;
}

std::string TDxfItem::key(int code) const { return Capitals(text(code)); }

double TDxfItem::number(int code, double otherwise) const
{
    return has(code) ? NumberOf(text(code)).value_or(std::numeric_limits<double>::quiet_NaN()) : otherwise;
}

int TDxfItem::whole(int code) const { return RoundedWithin(number(code), 0, UINT16_MAX); }

namespace {

void TakeHeader(TDxfDrawing& drawing, const TDxfItem& section)
{
    std::string_view variable;
    for (auto [code, value] : section.groups) {
        if (code == DxfVariable) variable = value;
        else if (variable == "$ACADVER") drawing.version = RoundedWithin(NextNumber(value, Digits).value_or(0), 0, UINT16_MAX);
        else if (variable == "$DWGCODEPAGE") drawing.codePage = Capitals(value);
        else if (variable == "$LTSCALE") drawing.lineTypeScale = NumberOf(value).value_or(1);
    }
}

std::vector<double> DashesOf(const TDxfItem& lineType)
{
    constexpr size_t mostDashes = 12;
    std::vector<double> dashes;
    for (const auto& [code, value] : lineType.groups)
        if (code == DxfDash && dashes.size() < mostDashes) dashes.push_back(NumberOf(value).value_or(0));
    return dashes;
}

// Puts each item where it belongs, by its type and the section in which it stands.
class TSorter {
public:
    explicit TSorter(TDxfDrawing& into) : drawing(into) {}
    void take(TDxfItem item);
    bool amongEntities() const { return entities == &drawing.entities; }

private:
    void startSection(const TDxfItem& section);
    void startBlock(const TDxfItem& head);
    void takeEntity(TDxfItem entity);
    void takeTableEntry(const TDxfItem& entry);

    TDxfDrawing& drawing;
    std::vector<TDxfItem>* entities = nullptr;             // of the drawing or of a block; none among the tables
};

void TSorter::take(TDxfItem item)
{
    if (item.type == "SECTION") startSection(item);
    else if (item.type == "BLOCK") startBlock(item);
    else if (item.type == "ENDSEC" || item.type == "ENDBLK") entities = nullptr;
    else if (entities) takeEntity(std::move(item));
    else if (item.has(DxfName)) takeTableEntry(item);
}

void TSorter::startSection(const TDxfItem& section)
{
    entities = section.text(DxfName) == "ENTITIES" ? &drawing.entities : nullptr;
    TakeHeader(drawing, section);
}

void TSorter::startBlock(const TDxfItem& head)
{
    auto& block = drawing.blocks[head.key(DxfName)] = {head.point(), {}};
    entities = &block.entities;
}

void TSorter::takeEntity(TDxfItem entity)
{
    const bool isVertex = entity.type == "VERTEX" && !entities->empty() && entities->back().type == "POLYLINE";
    (isVertex ? entities->back().vertices : *entities).push_back(std::move(entity));
}

void TSorter::takeTableEntry(const TDxfItem& entry)
{
    const auto name = entry.key(DxfName);
    if (entry.type == "LAYER") drawing.layers.insert({name, {int(drawing.layers.size()), entry.text(DxfName), entry.key(DxfLineType)}});
    else if (entry.type == "LTYPE") drawing.lineTypes.insert({name, DashesOf(entry)});
    else if (entry.type == "STYLE") drawing.styles.push_back(name);
}

}  // namespace

TDxfDrawing ParseDxf(std::string_view text)
{
    TDxfDrawing drawing;
    TSorter sorter(drawing);
    TLineReader lines(text);
    TDxfItem item;                            // whole only when the next one begins
    while (item.type != "EOF") {
        const auto codeLine = lines.next(), valueLine = lines.next();
        if (!valueLine) break;
        const auto code = TextToInt(Trimmed(*codeLine));
        if (code.error != 0) {
            drawing.badLine = lines.number() - 1;
            break;
        }
        if (code.value == DxfType) sorter.take(std::exchange(item, {Trimmed(*valueLine)}));
        else item.groups.push_back({code.value, Trimmed(*valueLine)});
    }
    drawing.cutOff = sorter.amongEntities() && item.type != "EOF" && item.type != "ENDSEC";
    return drawing;
}
