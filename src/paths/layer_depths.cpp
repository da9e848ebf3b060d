#include "paths/layer_depths.h"

#include <algorithm>
#include <array>
#include <string>
#include <vector>

#include "paths/depth_passes.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/tool_table.h"
#include "tools/tool_sketch.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/text_line.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"

namespace {

constexpr int Layers = 11;
constexpr int MessageHasPasses = 526;

struct TRow {
    bool used = false;                        // there is a path, and it has no depth passes yet
    int passes = 1;
    bool equalSections = false;
    float plungeAngle = 45;
    TToolRecord tool;
};
struct TRows {
    std::array<TRow, Layers> layers;
    float extraDepth = 0;
};

// False: one of them has depth passes already.
bool ReadRows(TRows& rows)
{
    const auto stored = GetParam(LayerDepthBlock);
    rows.extraDepth = stored.ExtraDepth;
    for (size_t i = 0; i < Layers; i++) {
        auto& row = rows.layers[i];
        row = {.passes = stored.Passes[i], .equalSections = stored.Division[i] == 'V', .plungeAngle = stored.PlungeAngle[i]};
        if (VectorRecordCount(WLayerFileName(int(i))) <= PathHeaderLength) continue;       // also when there is no such file
        const auto records = ReadVectorFile(WLayerFileName(int(i)));
        if (records.size() <= PathHeaderLength || records[RecordsBeforeTool].kind != KindToolShape) continue;
        row.tool = ToolFromHeaderRecords(std::span(records).subspan(RecordsBeforeTool));
        if (row.tool.DepthPassMark > 0) return ErrorBox(MessageHasPasses), false;
        row.used = true;
    }
    return true;
}

void StoreRows(const TRows& rows)
{
    TLayerCutDepths stored;
    stored.ExtraDepth = rows.extraDepth;
    for (size_t i = 0; i < Layers; i++) {
        stored.Passes[i] = int16_t(rows.layers[i].passes);
        stored.Division[i] = rows.layers[i].equalSections ? 'V' : 'L';
        stored.PlungeAngle[i] = rows.layers[i].plungeAngle;
    }
    PutParam(LayerDepthBlock, stored);
}

// False: stopped by the user.
bool CutLayer(int layer, const TRow& row, float extraDepth)
{
    const auto file = WLayerFileName(layer);
    const auto records = ReadVectorFile(file);
    TVectorArray output{records.begin(), records.begin() + PathHeaderLength};
    auto& mark = output[9];
    if (mark.kind != KindToolPlunge) return ErrorBox(MessageImpossible), true;
    mark.y = 1;
    const TVectorArray path{records.begin() + PathHeaderLength, records.end()};
    float depth = row.tool.FEt;
    for (const auto& r : path)
        if (r.kind == KindLine) depth = std::max(depth, +r.z);
    const TPassSeries passes{.depth = depth, .extraDepth = extraDepth, .count = row.passes, .equalSections = row.equalSections, .plungeAngle = row.plungeAngle};
    if (!AppendRampedPasses(output, path, passes, row.tool)) return false;
    if (path.back().kind == KindPathEnd) output.push_back(path.back());
    UpdatePathBoxes(output);
    WriteVectorFile(file, output);
    return true;
}

// --- the window: a line a layer, with its tool beside it -------------------------------------------

class TDepthWindow {
public:
    explicit TDepthWindow(TRows& edited) : rows(edited)
    {
        for (int layer = 0; layer < Layers; layer++)
            if (rows.layers[layer].used)
                for (const int column : {Passes, Division, Angle}) fields.push_back({layer, column});
        fields.push_back({Layers, ExtraDepth});
        const auto centre = ScreenCentreCell();
        window.X1 = centre.x - Width / 2, window.X2 = window.X1 + Width;
        window.Y1 = centre.y - Rows / 2 * 16, window.Y2 = window.Y1 + Rows * 16;
        window.Rows = Rows;
        window.CellAligned = true;
    }
    bool run()
    {
        OpenPopupWindowSlot([this] { draw(); }, window);
        draw();
        for (;;) {
            const int code = handleClick(edit());
            if (code == LeaveCancel || code == LeaveAccept) return WaitMouseRelease(), code == LeaveAccept;
            move(code);
            drawSketch();
        }
    }

private:
    enum TColumn { Passes, Division, Angle, ExtraDepth };
    struct TField { int layer, column; };
    static constexpr int Width = 424, Rows = 17, FieldWidth = 8, FirstRow = 3;

    TRow& rowOf(const TField& field) { return rows.layers[std::min(field.layer, Layers - 1)]; }
    int lineOf(int layer) const { return window.Y1 / 16 + FirstRow + layer + (layer == Layers); }
    int columnOf(int column) const { return window.X1 / 8 + (column == ExtraDepth ? 25 : 7 + 9 * column); }
    TFieldPlace placeOf(const TField& field) const { return {columnOf(field.column), lineOf(field.layer), FieldWidth, true}; }

    std::string textOf(const TField& field)
    {
        const auto& row = rowOf(field);
        switch (field.column) {
        case Passes: return IntToText(row.passes);
        case Division: return GetProgramText(row.equalSections ? 1734 : 1733);
        case Angle: return RealToText(FieldWidth, 3, row.plungeAngle);
        default: return RealToText(FieldWidth, 3, rows.extraDepth);
        }
    }

    void draw()
    {
        DrawOkCancelFrame(window, GetProgramText(742), false, ok, cancel);
        FillRectRGB(window.X1 + 5, window.Y1 + 28, window.X2 - 5, window.Y2 - 5, ColorScheme.Window2);
        constexpr std::string_view headings[] = {"SpanTiefen", "SpanAufteil", "SpanEintWi"};
        for (int column = 0; column < 3; column++) DrawNamedBitmap(columnOf(column) * 8 + 24, lineOf(-1) * 16 - 2, 16, 16, headings[column]);
        for (int layer = 0; layer < Layers; layer++) drawHeadOfLine(layer);
        DrawNamedBitmap(window.X1 + 10, lineOf(Layers) * 16 + 2, 31, 16, "Spiegeltiefe");
        SetPenColor(ColorBlack);
        DrawTextDialogFont(window.X1 + 48, lineOf(Layers) * 16 + TextInRow, GetProgramText(1879));
        for (const auto& field : fields) DrawFieldText(placeOf(field), textOf(field));
        drawSketch();
    }
    void drawHeadOfLine(int layer)
    {
        constexpr int largestTool = 6;
        const auto picture = layer == Layers - 1 ? "AbraeumVerf" : "WerkzeugF" + std::to_string(std::min(layer, largestTool));
        DrawNamedBitmap(window.X1 + 8, lineOf(layer) * 16 + 2, 16, 16, picture);
        const auto colors = rows.layers[layer].used ? FieldIdle : TFieldColors{ColorScheme.Window2, 0x808080};
        DrawFieldText({window.X1 / 8 + 4, lineOf(layer), 2, true}, IntToText(layer), colors);
    }
    void drawSketch()
    {
        const int left = window.X1 + 34 * 8, top = lineOf(0) * 16 + 2;
        const auto& field = fields[current];
        FillRectRGB(left, top, window.X2 - 14, top + 160, 0xFFFFFF);
        if (field.layer < Layers) DrawToolSketch(left, top, window.X2 - 14, top + 160, rowOf(field).tool);
    }

    int edit()
    {
        const auto& field = fields[current];
        const auto place = placeOf(field);
        auto& row = rowOf(field);
        if (field.column == Passes) return EditIntField(row.passes, 99, 1, FieldWidth, place.Column, place.Row);
        if (field.column == Angle) return EditRealField(row.plungeAngle, place.Column, place.Row, 90, 5, 3);
        if (field.column == ExtraDepth) return EditRealField(rows.extraDepth, place.Column, place.Row, 10000, 0, 3);
        TChoiceListRecord list{place.Column, place.Row, FieldWidth, row.equalSections ? 2 : 1, {GetProgramText(1733), GetProgramText(1734)}};
        const int code = RunChoiceList(list, true);
        if (code != LeaveCancel) row.equalSections = list.Selected == 2;
        DrawFieldText(place, textOf(field));
        return code == LeavePicked ? int(LeaveNext) : code;
    }
    int handleClick(int code)                  // after a field was left with the left button still down
    {
        if (MouseState() != MouseLeft) return code;
        if (ok.Contains(MouseX, MouseY)) return LeaveAccept;
        if (cancel.Contains(MouseX, MouseY)) return LeaveCancel;
        if (DragPopupWindow(window)) return draw(), LeaveNone;
        for (size_t i = 0; i < fields.size(); i++) {
            const auto place = placeOf(fields[i]);
            if (MouseY / 16 == place.Row && MouseX / 8 >= place.Column && MouseX / 8 < place.Column + place.Width) current = i;
        }
        return LeaveNone;
    }
    void move(int code)
    {
        const size_t last = fields.size() - 1, line = fields[current].column == ExtraDepth ? 1 : 3;
        if (code == LeaveNext || code == LeaveDown) current = std::min(current + 1, last);
        if (code == LeaveUp) current -= current > 0;
        if (code == LeavePageDown) current = std::min(current + line, last);
        if (code == LeavePageUp) current -= std::min(current, size_t(3));
    }

    const TModalScreen modal;                  // ends after the window, which puts a dimmed background back
    TRows& rows;
    std::vector<TField> fields;                // those that can be edited, in their order
    size_t current = 0;
    TPopupWindowRecord window;
    TScreenRegion ok, cancel;
};

}  // namespace

void CutLayerDepths(bool withDialog)
{
    if (!AnyLayerFileUsed(PathLayers3D)) return ErrorBox(MessageNothingThere);
    TRows rows;
    if (!ReadRows(rows)) return;
    if (withDialog) {
        if (!TDepthWindow(rows).run()) return;
        StoreRows(rows);
    }
    for (int layer = 0; layer < Layers; layer++) {
        const auto& row = rows.layers[layer];
        const bool cut = row.passes > 1 || row.plungeAngle < 90 || rows.extraDepth > 0;
        if (row.used && cut && !CutLayer(layer, row, rows.extraDepth)) return;
    }
}
