#include "tools/tool_fields.h"

#include <algorithm>
#include <cstring>
#include <span>

#include "tools/tool_dialog.h"

namespace {

using R = TToolRecord;

constexpr TToolField ToolFields[] = {
    {10, 542, "WerkzNam", offsetof(R, FrText), 0, 0, 542, 0, ValueName},
    {11, 543, "WERKZSNR", offsetof(R, SnR), 0.1f, 99.999f, 2901, 4172},
    {12, 544, "WerkzFrS", offsetof(R, FrS), 0, 99.999f, 2902, 4173},
    {13, 545, "WerkzFWi", offsetof(R, FWi), 0, 89.999f, 2904},
    {14, 546, "WerkzFrK", offsetof(R, FrK), 0, 99.999f, 2903, 4174},
    {16, 547, "WerkzFEt", offsetof(R, FEt), 0, 999.999f, 2906},
    {17, 548, "WerkzOff", offsetof(R, Off), 0, 999.999f, 2905},
    {18, 549, "WerkzVXY", offsetof(R, VXY), 0, 99.999f, 2907},
    {19, 550, "WerkzEVZ", offsetof(R, EVZ), 0, 99.999f, 2908},
    {20, 551, "WerkzSpd", offsetof(R, Spd), 0, 99999, 2909, 0, ValueWhole},
    {21, 552, "WerkzStZ", offsetof(R, StZ), 0, 99999, 2910, 0, ValueWhole},
    {22, 553, "WerkzWSt", offsetof(R, WSt), 0, 9999, 1608, 0, ValueStation},
};
constexpr TToolField InfeedFields[] = {
    {24, 800, "WerkzSMX", InfeedOffset(0), 0.01f}, {24, 0, "", 0, 0, 1, 0, 0, ValueSwitch},
    {25, 801, "WerkzSMX", InfeedOffset(1)}, {25, 0, "", 1, 0, 1, 0, 0, ValueSwitch},
    {26, 802, "WerkzSMX", InfeedOffset(2)}, {26, 0, "", 2, 0, 1, 0, 0, ValueSwitch},
    {27, 803, "WerkzSMX", InfeedOffset(3)}, {27, 0, "", 3, 0, 1, 0, 0, ValueSwitch},
    {28, 804, "WerkzSMX", InfeedOffset(4)}, {28, 0, "", 4, 0, 1, 0, 0, ValueSwitch},
};
constexpr TToolField DrillingFields[] = {
    {24, 1286, "WerkzSMX", offsetof(R, STi), 0, 999.999f, 3630},
    {25, 1287, "WerkzSbh", offsetof(R, BrZ), 0, 999.999f, 3631},
    {26, 1288, "WerkzSof", offsetof(R, Sof), 0, 99, 3632},
};
constexpr TToolField DepthPassFields[] = {
    {24, 1286, "WerkzSMX", offsetof(R, STi), 0, 999.999f, 3630},
    {25, 3529, "SpanEintWi", offsetof(R, SpanEintWi), 0, 90, 2854},
};

struct TPage { int page; std::span<const TToolField> extra; };
constexpr TPage Pages[] = {{ToolPageInfeeds, InfeedFields}, {ToolPageDrilling, DrillingFields}, {ToolPageDepthPasses, DepthPassFields}};

char* BytesOf(TToolRecord& tool, size_t offset) { return reinterpret_cast<char*>(&tool) + offset; }

}  // namespace

std::vector<TToolField> FieldsOf(int page)
{
    std::vector<TToolField> fields(std::begin(ToolFields), std::end(ToolFields));
    for (const auto& [number, extra] : Pages)
        if (number == page) fields.insert(fields.end(), extra.begin(), extra.end());
    return fields;
}

float ValueOf(TToolRecord tool, const TToolField& field)
{
    if (field.kind == ValueStation) return tool.WSt;
    if (field.kind == ValueSwitch) return float(tool.ZuFlags >> field.offset & 1);
    float value;
    std::memcpy(&value, BytesOf(tool, field.offset), sizeof value);
    return value;
}

void SetValue(TToolRecord& tool, const TToolField& field, float value)
{
    if (field.kind == ValueStation) tool.WSt = uint16_t(value);
    else if (field.kind == ValueSwitch) tool.ZuFlags = uint8_t((tool.ZuFlags & ~(1 << field.offset)) | int(value) << field.offset);
    else std::memcpy(BytesOf(tool, field.offset), &value, sizeof value);
    if (field.offset == offsetof(R, FEt)) tool.DepthOrigin = DepthTyped;
    if (field.diameterCaption) tool.FrS = std::min(+tool.FrS, +tool.SnR);      // no tip is wider than its shank,
    if (field.offset == offsetof(R, FrK)) tool.FrS = std::clamp(tool.SnR - tool.FrK, 0.0f, +tool.FrS);       // nor with the ball around it
}

void CopyToolField(const TToolField* field, const TToolRecord& from, TToolRecord& to)
{
    if (!field) {
        const auto color = to.ToolColor;
        to = from;
        to.ToolColor = color;
    } else if (field->kind == ValueName) to.FrText = from.FrText;
    else SetValue(to, *field, ValueOf(from, *field));
}
