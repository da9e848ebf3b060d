// The lines that the dialogs of the machining commands share, for any record with fields of these names.
//
//     using Rows = TMillingRows<TContourMillingParams>;
//     EditSettings(params, MachiningTitle(1476), {Rows::tool(), Rows::targetLayer(), Rows::allowance(full)});
#pragma once
#include "ui/widgets/parameter_dialog.h"

// The lines that a short form shows: a value that differs from the factory's counts all the same, whoever has left it there.
template <class T>
auto LinesToShow(const T& settings, bool full)
{
    return [&settings, full](auto field) { return full || FieldOf(settings, field) != FieldOf(T{}, field); };
}

template <class T>
struct TMillingRows {
    using TRow = TSettingsRow<T>;
    static TRow tool(int caption, auto field) { return {caption, field, Row::Tool(), {"CAM_Werkzeug", 200, 120}}; }
    static TRow layer(int caption, auto field) { return {caption, field, Row::Layer(), {"CAM_LayerauswKl", 203, 120}}; }
    static TRow tool() { return tool(2155, &T::ToolNumber); }
    static TRow targetLayer() { return layer(1423, &T::TargetLayer); }
    static TRow allowance(bool shown) { return {1478, &T::Allowance, Row::Number(-99.999f, 99.999f), {"CAM_KontOffs", 159, 142}, shown}; }
    static TRow method(bool shown) { return {1479, &T::CorrectionMethod, Row::Choice({"2D", "2D+3D", "3D"}), {"CAM_KorrVerfahren", 200, 62}, shown}; }
    static TRow side() { return {1480, &T::MachiningSide, Row::Choice({1549, 1550}), {"CAM_erh-vert", 200, 92}}; }
    static TRow direction(bool shown) { return {1481, &T::MillingDirection, Row::Choice({1472, 1473}), {"CAM_MitlGegenl", 200, 93}, shown}; }
    static TRow roundingAngle(bool shown) { return {1482, &T::RoundingAngle, Row::Number(5, 180), {"CAM_AbrundWink", 200, 141}, shown}; }
    static TRow clearing() { return {2896, &T::ClearingMethod, Row::Choice({529, 2897, 530, 531}), {"CAM_Abraeumverf", 200, 142}}; }
    static TRow overlap(bool shown) { return {2898, &T::Overlap, Row::Number(0, 90), {"CAM_Ueberlapp", 200, 141}, shown}; }
    static TRow hatchAngle(bool shown) { return {141, &T::HatchAngle, Row::Number(-180, 180), {"CAM_SchraffWink", 200, 142}, shown}; }
    static TRow deleteOriginals(bool shown = true) { return {2092, &T::DeleteOriginals, Row::YesNo(), {"CAM_OrgLoesch", 158, 142}, shown}; }
    static TRow storeWithTool(bool shown = true) { return {2314, &T::StoreWithTool, Row::YesNo(), {"CAM_SpeichMitWZ", 200, 107}, shown}; }
};
