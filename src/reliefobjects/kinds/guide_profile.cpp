#include "reliefobjects/kinds/guide_profile.h"

#include <algorithm>
#include <array>
#include <optional>
#include <utility>

#include "relief/relief_file.h"
#include "services/current_command.h"
#include "services/file_handles.h"
#include "services/folders.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/layer_files.h"
#include "store/possible_points.h"
#include "ui/drawing.h"
#include "ui/forms/file_dialog.h"
#include "ui/help_texts.h"
#include "ui/main_window.h"
#include "ui/text_line.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/spin_box.h"
#include "vectorops/profiles/profile_curves.h"
#include "vectorops/profiles/profile_tools.h"
#include "vectorops/profiles/project_profiles.h"
#include "vectorops/profiles/section_profiles.h"

// --- the profile and its file ----------------------------------------------------------------------

namespace {

constexpr float HalfWidth = 3, HeaderVersion = 7, GuideProfileMark = 3;
enum THeaderKind : uint8_t { HeaderMark = KindProfileHead, HeaderApex, HeaderLeft, HeaderRight, HeaderApexAngles };

std::array<TSectionProfile, 2> HalvesOf(const TGuideProfileParams& v)
{
    auto right = BuildArcProfile(SectionFalling, {v.apexHeight, v.rightHeight, HalfWidth, v.apexAngleRight, v.rightAngle});
    for (auto& point : right.points) point.x += HalfWidth;
    for (auto& point : right.curve) point.x += HalfWidth;
    return {BuildArcProfile(SectionMirror, {v.apexHeight, v.leftHeight, HalfWidth, v.leftAngle, v.apexAngleLeft}), right};
}

}  // namespace

TVectorArray BuildGuideProfile(const TGuideProfileParams& values)
{
    const auto [left, right] = HalvesOf(values);
    auto points = left.points;
    points.back().kind = KindApex;
    points.insert(points.end(), right.points.begin() + 1, right.points.end());
    return points;
}

bool WriteGuideProfileFile(const TGuideProfileParams& v, std::string_view file)
{
    std::vector<TVectorRecord2D> records{
        {HeaderMark, HeaderVersion, GuideProfileMark},
        {HeaderApex, v.apexHeight, 2 * HalfWidth},
        {HeaderLeft, v.leftHeight, v.leftAngle},
        {HeaderRight, v.rightHeight, v.rightAngle},
        {HeaderApexAngles, v.apexAngleLeft, v.apexAngleRight},
    };
    for (const auto& point : BuildGuideProfile(v)) records.push_back({point.kind, point.x, point.y});
    return WriteWholeFile(file, BytesOf(records));
}

bool ReadGuideProfileParameters(TGuideProfileParams& v, std::string_view file)
{
    constexpr size_t headerRecords = 5;
    const auto records = FileThere(file) ? ReadVectors(file).value_or(TVectorArray()) : TVectorArray();
    if (records.size() < headerRecords || records[0].kind != HeaderMark || !(records[0].x >= HeaderVersion)) return false;
    if (records[0].y != GuideProfileMark) {
        InfoBox(GetProgramText(5811));
        return false;
    }
    const auto take = [](const TVectorRecord& r, float& x, float& y) {
        x = r.x;
        y = r.y;
    };
    for (const auto& r : std::span(records).first(headerRecords)) {
        if (!IsPossiblePoint(r)) continue;
        if (r.kind == HeaderApex) v.apexHeight = r.x;
        if (r.kind == HeaderLeft) take(r, v.leftHeight, v.leftAngle);
        if (r.kind == HeaderRight) take(r, v.rightHeight, v.rightAngle);
        if (r.kind == HeaderApexAngles) take(r, v.apexAngleLeft, v.apexAngleRight);
    }
    return true;
}

// --- the editor ------------------------------------------------------------------------------------

namespace {

constexpr int TextTitle = 4902, HelpTopic = 7807, ProfileFileKind = 5;

using T = TGuideProfileParams;
constexpr struct { int caption; const char* shortName; float T::* value; float min, max, step; } Fields[] = {
    {4903, "HL",  &T::leftHeight,     0,     1000, 0.05f},
    {4904, "EWL", &T::leftAngle,      0,     90,   1},
    {4905, "HS",  &T::apexHeight,     0.01f, 1000, 0.05f},
    {4906, "SWL", &T::apexAngleLeft,  -90,   90,   1},
    {4907, "SWR", &T::apexAngleRight, -90,   90,   1},
    {4908, "HR",  &T::rightHeight,    0,     1000, 0.05f},
    {4909, "EWR", &T::rightAngle,     0,     90,   1},
};

void DrawProfileWithHandles(const TGuideProfileParams& values, const TScreenRegion& area)
{
    constexpr int colorApex = 7, colorHandles = 13, colorProfile = 1, mark = 2;
    const auto halves = HalvesOf(values);
    float bottom = 0, top = 0.01f;
    for (const auto& half : halves)
        for (const auto& control : half.curve) {
            bottom = std::min(bottom, +control.y);
            top = std::max(top, +control.y);
        }
    const float scale = std::min(float(area.x2 - area.x1) / (2 * HalfWidth), float(area.y2 - area.y1) / (top - bottom));
    const auto place = [&](const TVectorRecord& r) {
        return TPixel{(area.x1 + area.x2) / 2 + NearestWithin((r.x - HalfWidth) * scale, -999, 999), area.y2 - NearestWithin((r.y - bottom) * scale, 0, 999)};
    };
    const auto handle = [&](const TVectorRecord& end, const TVectorRecord& control) {
        const TPixel from = place(end), to = place(control);
        DrawLine(from.x, from.y, to.x, to.y);
        DrawRectOutline(to.x - mark, to.y - mark, to.x + mark, to.y + mark);
    };

    SetDrawMode(CopyMode, colorApex);
    DrawLine((area.x1 + area.x2) / 2, area.y1, (area.x1 + area.x2) / 2, area.y2);
    SetPenColor(colorHandles);
    for (const auto& half : halves) {
        handle(half.curve[0], half.curve[1]);
        handle(half.curve[3], half.curve[2]);
    }
    SetPenColor(colorProfile);
    for (const auto& end : {halves[0].curve[0], halves[1].curve[3]}) handle(end, end);
    std::vector<TPixel> points;
    std::ranges::transform(BuildGuideProfile(values), std::back_inserter(points), place);
    ScreenPolyline(points);
}

class TGuideProfileEditor {
public:
    explicit TGuideProfileEditor(std::string_view name) : file(name), generated(ReadGuideProfileParameters(values, file)), stored(values) {}
    std::optional<std::string> Run();

private:
    static constexpr int Width = 472, Height = 336, FieldWidth = 8, FirstRow = 13;     // rows of 16 pixels

    std::string file;
    TGuideProfileParams values;
    bool generated;                           // the file holds a curve of this editor
    TGuideProfileParams stored;
    size_t field = 0;
    bool running = true, accepted = false;
    TPopupWindowRecord window;
    TScreenRegion help{.Used = true}, open{.Used = true}, saveAs{.Used = true}, ok{.Used = true}, cancel{.Used = true};

    int FieldColumn() const { return window.X2 / 8 - FieldWidth - 2; }
    int FieldRow(size_t i) const { return window.Y1 / 16 + FirstRow + int(i); }
    void Draw();
    void DrawPreview() const;
    void EditField();
    void SpinField();
    void Click();
    void Accept();
    void SaveAsNew();
    void OpenOther();
};

void TGuideProfileEditor::DrawPreview() const
{
    constexpr int margin = 8;
    const TScreenRegion area{true, window.X1 + 8, window.Y1 + 52, window.X2 - 8, window.Y1 + 198};
    SetFillStyle(1, ColorWhite);
    DrawRect(area.x1, area.y1, area.x2, area.y2);
    DrawInsetFrame(area.x1, area.y1, area.x2, area.y2);
    DrawProfileWithHandles(values, {true, area.x1 + margin, area.y1 + margin, area.x2 - margin, area.y2 - margin});
}

void TGuideProfileEditor::Draw()
{
    DrawFiveButtonFrame(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(TextTitle), BoxGradient, help, open, saveAs, ok, cancel);
    SetPenColor(ColorBlack);
    DrawTextDialogFont(window.X1 + 10, window.Y1 + 34, ProjectRelativeName(file));
    DrawPreview();
    for (size_t i = 0; i < std::size(Fields); i++) {
        SetPenColor(ColorBlack);
        DrawTextDialogFont(window.X1 + 16, FieldRow(i) * 16 + TextInRow, GetProgramText(Fields[i].caption));
        DrawFieldText({FieldColumn(), FieldRow(i), FieldWidth, true}, TrimLeadingBlanks(RealToText(8, 3, values.*Fields[i].value)));
    }
}

void TGuideProfileEditor::SpinField()
{
    const auto& f = Fields[field];
    float& value = values.*f.value;
    const float before = value;
    TSpinFieldRecord spin{.Value = value, .Min = f.min, .Max = f.max, .Step = f.step};
    TPopupWindowRecord box;
    OpenTitledSpinBox(ScreenMaxX / 8, FieldRow(field) + 1, f.shortName, spin, box);
    WaitMouseRelease();
    while (SpinControlStep(spin, true) == LeaveNone)
        if (std::exchange(value, spin.Value) != spin.Value) DrawPreview();
    value = spin.Result == LeaveCancel ? before : spin.Value;
    ClosePopupWindowSlot(box);
}

void TGuideProfileEditor::EditField()
{
    const auto& f = Fields[field];
    const int code = EditRealField(values.*f.value, FieldColumn(), FieldRow(field), f.max, f.min, 3, FieldWidth);
    if (MouseState() == MouseLeft) return Click();
    switch (code) {
    case LeaveCancel: running = false; break;
    case LeaveAccept: Accept(); break;
    case LeaveMiddle: SpinField(); break;
    case LeaveUp: case LeavePageUp: field -= field > 0; break;
    case LeaveNext: case LeaveDown: case LeavePageDown: field += field + 1 < std::size(Fields); break;
    }
}

void TGuideProfileEditor::Click()
{
    const int x = MouseX, y = MouseY;
    for (size_t i = 0; i < std::size(Fields); i++)
        if (x > window.X1 && y / 16 == FieldRow(i)) field = i;
    WaitMouseRelease();
    if (cancel.Contains(x, y)) running = false;
    if (ok.Contains(x, y)) Accept();
    if (saveAs.Contains(x, y)) SaveAsNew();
    if (open.Contains(x, y)) OpenOther();
    if (help.Contains(x, y)) ShowHelpTopic(HelpTopic);
}

// Another profile is somebody's work: a curve of this editor never takes its place.
void TGuideProfileEditor::Accept()
{
    const bool changed = values != stored || !FileThere(file);
    if (changed && FileThere(file) && !generated) file = FreeProjectName("LEITK", ".PLI");
    accepted = !changed || WriteGuideProfileFile(values, file);
    running = !accepted;
    if (!accepted) ErrorBox(MessageShortWrite);
}

void TGuideProfileEditor::SaveAsNew()
{
    const auto chosen = RunFileDialog(ProjectFolder(), "", ProfileFileKind, SaveAs);
    if (chosen.empty()) return;
    if (!WriteGuideProfileFile(values, chosen)) return ErrorBox(MessageShortWrite);
    file = chosen;
    stored = values;
    generated = true;
}

void TGuideProfileEditor::OpenOther()
{
    const auto chosen = ChooseProjectProfile(DrawnProfileFile);
    if (chosen.empty() || ReadProfileFile(chosen).size() < 2) return;
    file = chosen;
    accepted = true;
    running = false;
}

std::optional<std::string> TGuideProfileEditor::Run()
{
    const TModalScreen modal(false);
    window.X1 = ScreenMaxX - Width;
    window.X2 = ScreenMaxX;
    window.Y1 = (WorkTop + 30) / 16 * 16;
    window.Y2 = window.Y1 + Height;
    window.CellAligned = true;
    OpenPopupWindowSlot([this] { Draw(); }, window);
    WaitMouseRelease();
    while (running && !CloseRequested) {
        Draw();
        EditField();
    }
    ClosePopupWindowSlot(window);
    return accepted ? std::optional(file) : std::nullopt;
}

}  // namespace

std::string EditGuideCurveProfile(std::string_view name)
{
    const bool nameless = FileBaseName(name).empty() || name == "Standard.LG1" || ExtractFilePart(name, 'E') == ".000";
    const auto file = nameless ? "" : ResolveProjectFile(name);
    return TGuideProfileEditor(file.empty() ? FreeProjectName("LEITK", ".PLI") : file).Run().value_or(std::string(name));
}
