// The values of a tool, as its dialog shows and copies them.
#pragma once
#include <cstddef>
#include <string_view>
#include <vector>

#include "services/tool_record.h"

enum TValueKind { ValueName, ValueReal, ValueWhole, ValueStation, ValueSwitch };

struct TToolField {
    int row;                                   // of the dialog
    int caption;
    std::string_view icon;
    size_t offset;                             // in the record; of a switch the number of its infeed
    float min = 0, max = 999.999f;
    int name = 0;                              // in the menu that copies fields; 0: it isn't copied alone
    int diameterCaption = 0;                   // of radii, which the dialog can show doubled
    TValueKind kind = ValueReal;
};
constexpr int DepthField = 5;
constexpr size_t InfeedOffset(int infeed) { return offsetof(TToolRecord, Zu) + sizeof(float) * size_t(infeed); }

std::vector<TToolField> FieldsOf(int page);   // of the dialog, from top to bottom
float ValueOf(TToolRecord tool, const TToolField& field);
void SetValue(TToolRecord& tool, const TToolField& field, float value);
void CopyToolField(const TToolField* field, const TToolRecord& from, TToolRecord& to);     // no field: all but the colour
