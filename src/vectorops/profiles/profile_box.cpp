#include <algorithm>
#include <array>
#include <cstddef>
#include <cstring>
#include <optional>
#include <string>

#include "services/file_handles.h"
#include "services/folders.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "ui/drawing.h"
#include "ui/forms/file_dialog.h"
#include "ui/help_texts.h"
#include "ui/main_window.h"
#include "ui/text_line.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/spin_box.h"
#include "vectorops/profiles/profile_tools.h"
#include "vectorops/profiles/project_profiles.h"
#include "vectorops/profiles/section_profiles.h"

namespace {

constexpr int ProfileFileKind = 5, HelpTopic = 7806;

std::string FullName(std::string_view name) { return ExtractFileFolder(name).empty() ? ResolveProjectFile(name) : std::string(name); }

int SectionOf(int type) { return type == ProfileMirror ? SectionMirror : SectionLine; }

// --- profile files: the values that made a curve stand before its points ---------------------------

constexpr float HeaderVersion = 7;
enum THeaderKind : uint8_t { HeaderMark = KindProfileHead, HeaderSize, HeaderStart, HeaderStartOfLine, HeaderEndAngle };
float TypeMark(int type) { return type == ProfileMirror || type == ProfileLineOfAnyFile ? 1 : 2; }

struct TProfileHeader { bool there = false, valid = true; TSectionValues values; };

TProfileHeader ReadHeader(std::string_view file, int type, const TSectionValues& otherwise)
{
    TProfileHeader header{.values = otherwise};
    const auto records = FileThere(file) ? ReadVectors(file).value_or(TVectorArray()) : TVectorArray();
    for (size_t i = 0; i < std::min<size_t>(records.size(), 4); i++) {
        const auto& r = records[i];
        if (r.kind == HeaderMark) {
            header.there = header.valid = r.x >= HeaderVersion && r.y == TypeMark(type);
            if (r.x >= HeaderVersion && !header.valid) InfoBox(GetProgramText(5565));
            if (!header.valid) return header;
        }
        if (r.kind == HeaderSize) header.values.height = r.x, header.values.width = r.y;
        if (r.kind == HeaderStart || r.kind == HeaderStartOfLine) header.values.step = r.x, header.values.startAngle = r.y;
        if (r.kind == HeaderEndAngle) header.values.endAngle = r.x;
    }
    return header;
}

bool WriteProfile(std::string_view file, int type, const TSectionValues& v)
{
    constexpr std::string_view scratch = "VekAR3.TMP";
    const auto profile = BuildArcProfile(SectionOf(type), v);
    if (profile.points.size() < 3) return false;
    TVectorArray records{
        {HeaderMark, HeaderVersion, TypeMark(type), 0},
        {HeaderSize, v.height, v.width, 0},
        {type == ProfileLine ? HeaderStartOfLine : HeaderStart, v.step, v.startAngle, 0},
        {HeaderEndAngle, v.endAngle, 0, 0},
    };
    Append(records, profile.points);
    return WriteVectorFile(scratch, records) && CopyVectorFile(scratch, file, CopyAnew);
}

// --- the box -------------------------------------------------------------------------------------

struct TValueRow { int label, title; float TSectionValues::* value; float min, max, lineMin, lineMax, step; };
constexpr TValueRow Rows[] = {
    {2169, 2165, &TSectionValues::height, 0.01f, 1000, 0.01f, 1000, 0.05f},
    {2170, 2166, &TSectionValues::step, 0, 1000, 0, 1000, 0.05f},
    {2171, 2167, &TSectionValues::width, 0.01f, 1000, 0.01f, 1000, 0.05f},
    {2172, 568, &TSectionValues::startAngle, 0, 90, -90, 0, 1},
    {2173, 569, &TSectionValues::endAngle, -90, 90, 0, 90, 1},
};

class TProfileBox {
public:
    TProfileBox(std::string_view file, int profileType, const TSectionValues& stored) : type(profileType), values(stored) { Load(file); }
    std::optional<std::string> Run();
    const TSectionValues& Values() const { return values; }

private:
    static constexpr int Width = 328, Height = 352, FieldWidth = 8, FirstRow = 14;      // rows of 16 pixels

    int type;
    std::string name;
    TSectionValues values, loaded;
    bool generated = false;                   // the file holds a curve of this box, not one that was drawn
    size_t row = 0;
    std::optional<std::string> result;
    bool running = true;

    TPopupWindowRecord window;
    TScreenRegion help{.Used = true}, open{.Used = true}, saveAs{.Used = true}, ok{.Used = true}, cancel{.Used = true}, draw{.Used = true};

    void Load(std::string_view file);
    TVectorArray DrawnCurve() const;
    void Draw();
    void DrawPreview() const;
    void EditRow();
    void StepValue();
    void Click();
    int FieldColumn() const { return window.X2 / 8 - FieldWidth - 2; }
    int FieldRow(size_t i) const { return window.Y1 / 16 + FirstRow + int(i); }
    TScreenRegion RowRegion(size_t i) const { return {true, window.X1 + 8, FieldRow(i) * 16, window.X2 - 8, FieldRow(i) * 16 + 15}; }
    float Min() const { return SectionOf(type) == SectionLine ? Rows[row].lineMin : Rows[row].min; }
    float Max() const { return SectionOf(type) == SectionLine ? Rows[row].lineMax : Rows[row].max; }

    void Accept();
    void SaveAsNew();
    void OpenOther();
    void DrawOwn();
};

void TProfileBox::Load(std::string_view file)
{
    name = file;
    const auto header = ReadHeader(FullName(file), type, values);
    values = header.values;
    generated = header.there;
    if (const auto curve = DrawnCurve(); !curve.empty()) {        // whoever changes its height means this curve, not the last one
        const auto [min, max] = VectorArrayExtents(curve);
        values.width = std::clamp(max.x - min.x, 0.01f, 1000.0f);
        values.height = std::clamp(max.y - min.y, 0.01f, 1000.0f);
    }
    loaded = values;
}

TVectorArray TProfileBox::DrawnCurve() const  // nothing: this box made it
{
    constexpr std::string_view scratch = "SPVERL.TMP";
    const auto file = FullName(name);
    return !generated && FileThere(file) && CopyProfileToVectorFile(file, scratch) ? ReadVectorFile(scratch) : TVectorArray();
}

void TProfileBox::DrawPreview() const         // of what OK takes
{
    const auto curve = values == loaded ? DrawnCurve() : TVectorArray();
    const bool drawn = !curve.empty();
    const auto profile = drawn ? curve : BuildArcProfile(SectionOf(type), values).points;
    const auto box = VectorArrayExtents(profile);
    const float width = drawn ? box.max.x - box.min.x : values.width, height = drawn ? box.max.y - box.min.y : values.height;
    const TScreenRegion area{true, window.X1 + 8, window.Y1 + 52, window.X2 - 8, window.Y1 + 204};
    SetFillStyle(1, ColorWhite);
    DrawRect(area.x1, area.y1, area.x2, area.y2);
    DrawInsetFrame(area.x1, area.y1, area.x2, area.y2);
    DrawProfile(profile, {true, area.x1 + 2, area.y1 + 14, area.x2 - 2, area.y2 - 2});
    const auto size = RealToText(0, 3, width) + " mm x " + RealToText(0, 3, height) + " mm";
    SetPenColor(ColorBlack);
    DrawTextDialogFont(area.x2 - TextWidthDialogFont(size) - 6, area.y1 + 4, size);
}

void TProfileBox::Draw()
{
    DrawFiveButtonFrame(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(2168), BoxGradient, help, open, saveAs, ok, cancel);
    SetPenColor(ColorBlack);
    DrawTextDialogFont(window.X1 + 10, window.Y1 + 34, ProjectRelativeName(name));
    DrawPreview();
    for (size_t i = 0; i < std::size(Rows); i++) {
        SetPenColor(ColorBlack);
        DrawTextDialogFont(window.X1 + 12, FieldRow(i) * 16 + TextInRow, GetProgramText(Rows[i].label));
        DrawFieldText({FieldColumn(), FieldRow(i), FieldWidth, true}, TrimLeadingBlanks(RealToText(8, 3, values.*Rows[i].value)));
    }
    draw = {true, window.X1 + 8, window.Y2 - 32, window.X2 - 8, window.Y2 - 8};
    DrawButton(GetProgramText(1936), "", draw, 0, ColorBlack, ButtonRaised);
}

void TProfileBox::EditRow()
{
    auto& value = values.*Rows[row].value;
    const int code = EditRealField(value, FieldColumn(), FieldRow(row), Max(), Min(), 3, FieldWidth);
    DrawFieldText({FieldColumn(), FieldRow(row), FieldWidth, true}, TrimLeadingBlanks(RealToText(8, 3, value)));
    DrawPreview();
    if (MouseState() == MouseLeft) return Click();
    switch (code) {
    case LeaveCancel: running = false; break;
    case LeaveAccept: Accept(); break;
    case LeaveMiddle: StepValue(); break;
    case LeaveUp: case LeavePageUp: row -= row > 0; break;
    case LeaveNext: case LeaveDown: case LeavePageDown: row += row + 1 < std::size(Rows); break;
    }
}

void TProfileBox::StepValue()                 // the curve follows every step
{
    auto& value = values.*Rows[row].value;
    const float before = value;
    TSpinFieldRecord spin{.Value = value, .Min = Min(), .Max = Max(), .Step = Rows[row].step};
    TPopupWindowRecord box;
    OpenTitledSpinBox(ScreenMaxX / 8, FieldRow(row) - 2, GetProgramText(Rows[row].title), spin, box);
    WaitMouseRelease();
    while (SpinControlStep(spin, true) == LeaveNone) {
        if (value == spin.Value) continue;
        value = spin.Value;
        DrawPreview();
    }
    value = spin.Result == LeaveCancel ? before : spin.Value;
    ClosePopupWindowSlot(box);
    Draw();
    WaitMouseRelease();
}

void TProfileBox::Click()
{
    const TPixel at{MouseX, MouseY};
    const struct { const TScreenRegion& region; void (TProfileBox::*run)(); } buttons[] = {
        {ok, &TProfileBox::Accept}, {saveAs, &TProfileBox::SaveAsNew}, {open, &TProfileBox::OpenOther}, {draw, &TProfileBox::DrawOwn},
    };
    for (size_t i = 0; i < std::size(Rows); i++)
        if (RowRegion(i).Contains(at.x, at.y)) row = i;
    if (DragPopupWindow(window)) Draw();
    WaitMouseRelease();
    if (cancel.Contains(at.x, at.y)) running = false;
    if (help.Contains(at.x, at.y)) ShowHelpTopic(HelpTopic);
    for (const auto& button : buttons)
        if (button.region.Contains(at.x, at.y)) return (this->*button.run)();
}

// A drawn profile is somebody's work: a curve of this box never takes its place.
void TProfileBox::Accept()
{
    auto file = FullName(name);
    if (!FileThere(file) || values != loaded) {
        if (FileThere(file) && !generated) file = NextFreeProjectName("", SectionOf(type));
        if (!WriteProfile(file, type, values)) return;
    }
    result = file;
    running = false;
}

void TProfileBox::SaveAsNew()
{
    const auto file = RunFileDialog(ProjectFolder(), "", ProfileFileKind, SaveAs);
    if (!file.empty() && WriteProfile(file, type, values)) Load(file);
    Draw();
}

void TProfileBox::OpenOther()
{
    const auto file = ChooseProjectProfile(DrawnProfileFile);
    if (file.empty() || VectorRecordCount(DrawnProfileFile) < 2) return Draw();
    auto tools = GetParam(ProfileToolBlock);
    tools.fileName = file;
    tools.kind = ProfileFromFile;
    PutParam(ProfileToolBlock, tools);
    Load(file);
    result = file;
    running = false;
}

void TProfileBox::DrawOwn()
{
    RunPolygonDrawMenu();
    const auto tools = GetParam(ProfileToolBlock);
    if (tools.kind != ProfileNone && VectorRecordCount(DrawnProfileFile) > 1) Load(tools.fileName);
    Draw();
}

std::optional<std::string> TProfileBox::Run()
{
    const TModalScreen modal(false);
    const int top = (WorkTop + 15 + 15) / 16 * 16;
    window.X1 = ScreenMaxX - Width, window.X2 = ScreenMaxX, window.Y1 = top, window.Y2 = top + Height;
    window.CellAligned = true;
    OpenPopupWindowSlot([this] { Draw(); }, window);
    Draw();
    WaitMouseRelease();
    while (running) EditRow();
    ClosePopupWindowSlot(window);
    return result;
}

// --- what it remembers for each type --------------------------------------------------------------

static_assert(offsetof(TProfileToolParams, projectBox) == 332 && sizeof(TSectionValues) == 20);
size_t PlaceOf(int type) { return type == ProfileMirror ? 0 : type == ProfileLineOfAnyFile ? 20 : 40; }

TSectionValues StoredValues(int type)
{
    const auto tools = GetParam(ProfileToolBlock);
    std::array<float, 5> v;
    std::memcpy(v.data(), tools.projectBox + PlaceOf(type), sizeof v);
    return {v[0], v[1], v[2], v[3], v[4]};
}

void StoreValues(int type, const TSectionValues& v)
{
    auto tools = GetParam(ProfileToolBlock);
    std::memcpy(tools.projectBox + PlaceOf(type), &v, sizeof v);
    PutParam(ProfileToolBlock, tools);
}

}  // namespace

std::string ChooseProjectFileByType(std::string_view name, const TScreenRegion& box, int type)
{
    const auto proposed = NextFreeProjectName(name, type == ProfileMirror ? ProfileMirror : ProfileLine);
    TProfileBox chooser(proposed, type, StoredValues(type));
    const auto chosen = chooser.Run();
    if (chosen) StoreValues(type, chooser.Values());
    const auto result = chosen.value_or(std::string(name));
    if (box.x1 < box.x2 && !result.empty()) ShowProfilePreview(FullName(result), box);
    return result;
}
