#include "formats/dxf/dxf_parser.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <utility>

#include "formats/format_text.h"

bool TDxfItem::has(int code) const { return std::ranges::find(groups, code, &TDxfGroup::code) != groups.end(); }

std::string_view TDxfItem::text(int code) const
{
    const auto group = std::ranges::find(groups, code, &TDxfGroup::code);
    return group == groups.end() ? std::string_view() : group->value;
}

std::string TDxfItem::key(int code) const { return Capitals(text(code)); }

double TDxfItem::number(int code, double otherwise) const
{
    const auto group = std::ranges::find(groups, code, &TDxfGroup::code);
    if (group == groups.end() || (group->value.empty() && code >= DxfZ && code <= DxfThickness)) return otherwise;
    return NumberOf(group->value).value_or(std::numeric_limits<double>::quiet_NaN());
}

int TDxfItem::whole(int code) const { return has(code) ? RoundedWithin(number(code), 0, UINT16_MAX) : 0; }

namespace {

int VersionOf(std::string_view value) { return RoundedWithin(NextNumber(value, Digits).value_or(0), 0, UINT16_MAX); }

void TakeHeader(TDxfDrawing& drawing, const TDxfItem& section)
{
    std::string_view variable;
    for (auto [code, value] : section.groups) {
        if (code == DxfVariable) variable = value;
        else if (variable == "$ACADVER") drawing.version = VersionOf(value);
        else if (variable == "$INSUNITS") drawing.unit = RoundedWithin(NumberOf(value).value_or(0), 0, UINT16_MAX);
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
    TSorter(TDxfDrawing& into, const std::function<void(const TDxfItem&)>& taker) : drawing(into), handOver(taker) {}
    void take(const TDxfItem& item);
    void endPolyline();
    bool amongEntities = false;

private:
    void takeEntity(const TDxfItem& entity);
    void takeTableEntry(const TDxfItem& entry);

    TDxfDrawing& drawing;
    const std::function<void(const TDxfItem&)>& handOver;
    TDxfBlock* block = nullptr;
    std::optional<TDxfItem> polyline;         // whose vertices are coming
};

void TSorter::take(const TDxfItem& item)
{
    if (polyline && item.type == "VERTEX") return polyline->vertices.push_back(item);
    endPolyline();
    if (item.type == "SECTION" || item.type == "ENDSEC" || item.type == "ENDBLK") {
        block = nullptr;
        amongEntities = item.type == "SECTION" && item.text(DxfName) == "ENTITIES";
        TakeHeader(drawing, item);
    } else if (item.type == "BLOCK") {
        block = &(drawing.blocks[item.key(DxfName)] = {item.point(), {}});
    } else if (!block && !amongEntities) {
        if (item.has(DxfName)) takeTableEntry(item);
    } else if (item.type == "POLYLINE") {
        polyline = item;
    } else {
        takeEntity(item);
    }
}

void TSorter::endPolyline()
{
    if (polyline) takeEntity(*std::exchange(polyline, std::nullopt));
}

void TSorter::takeEntity(const TDxfItem& entity)
{
    if (block) block->entities.push_back(entity);
    else handOver(entity);
}

void TSorter::takeTableEntry(const TDxfItem& entry)
{
    const auto name = entry.key(DxfName);
    if (entry.type == "LAYER") drawing.layers.insert({name, {int(drawing.layers.size()), entry.text(DxfName), entry.key(DxfLineType)}});
    else if (entry.type == "LTYPE") drawing.lineTypes.insert({name, DashesOf(entry)});
    else if (entry.type == "STYLE") drawing.styles.push_back(name);
}

}  // namespace

void ParseDxf(std::string_view text, TDxfDrawing& drawing, const std::function<void(const TDxfItem&)>& take)
{
    drawing.layersAreTools = text.ends_with(DxfToolPathsMark);
    TSorter sorter(drawing, take);
    TLineReader lines(text);
    TDxfItem item;                            // whole only when the next one begins
    while (const auto codeLine = lines.next()) {
        const auto valueLine = lines.next();
        if (!valueLine) break;
        const auto digits = Trimmed(*codeLine), value = Trimmed(*valueLine);
        int code = 0;
        if (const auto read = std::from_chars(digits.begin(), digits.end(), code); read.ec != std::errc() || read.ptr != digits.end()) {
            drawing.badLine = lines.number() - 1;
            return;
        }
        if (code != DxfType) {
            item.groups.push_back({code, value});
            continue;
        }
        sorter.take(item);
        item.type = value, item.line = lines.number();
        item.groups.clear();
        if (value == "EOF") break;
    }
    if (item.type == "EOF" || item.type == "ENDSEC" || item.type == "SEQEND") sorter.endPolyline();
    if (sorter.amongEntities && item.type != "EOF" && item.type != "ENDSEC") drawing.cutOffLine = lines.number();
}

int DxfVersion(std::string_view text)
{
    constexpr int searchedLines = 51;
    for (TLineReader lines(text); lines.number() < searchedLines;) {
        const auto line = lines.next();
        if (!line) break;
        if (Trimmed(*line) == "$ACADVER" && Trimmed(lines.next().value_or("")) == "1") return VersionOf(lines.next().value_or(""));
    }
    return 0;
}
