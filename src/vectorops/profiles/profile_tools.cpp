#include "vectorops/profiles/profile_tools.h"

#include <algorithm>
#include <functional>

#include "edit/arc_dialog.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/folders.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/layer_files.h"
#include "store/possible_points.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "ui/drawing.h"
#include "ui/forms/file_dialog.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/popup_window.h"
#include "ui/work_area.h"
#include "ui/world_view.h"
#include "vectorops/profiles/profile_curves.h"
#include "vectorops/profiles/section_profiles.h"
#include "vectorops/save_selection.h"

namespace {

using T = TProfileToolParams;

constexpr int ProfileFileKind = 5;
constexpr int PictureWidth = 80, PictureHeight = 48;

struct TProfileTool { const char* picture; TProfileKind kind; int title; };
constexpr TProfileTool Tools[] = {
    {"PolyDiagonal", ProfileSlope, 1945},
    {"PolyRadius", ProfileCircle, 1946},
    {"PolyRadiusE", ProfileCircleEnd, 1946},
    {"PolyRadiusSW", ProfileCircleSegment, 0},
    {"PolyParabel", ProfileParabola, 1947},
    {"PolyBezier", ProfileBezier, 1948},
};

// --- the values of a profile ---------------------------------------------------------------------

void KeepControlsInside(T& profile)
{
    const auto across = [&](float x) { return std::clamp(x, 0.0f, +profile.width); };
    const auto upwards = [&](float y) { return std::clamp(y, 0.0f, +profile.height); };
    profile.parabolaX = across(profile.parabolaX), profile.parabolaY = upwards(profile.parabolaY);
    profile.bezierX1 = across(profile.bezierX1), profile.bezierY1 = upwards(profile.bezierY1);
    profile.bezierX2 = across(profile.bezierX2), profile.bezierY2 = upwards(profile.bezierY2);
}

bool EditCircleSegment(T& profile)
{
    float radius = profile.segment[0], height = profile.segment[1], scale = profile.segment[2];
    if (!RunRadiusPictureDialog(radius, height, scale)) return false;
    profile.segment[0] = radius, profile.segment[1] = height, profile.segment[2] = scale;
    profile.flatStart = 0;
    profile.inverted = 0;
    return true;
}

bool EditProfile(T& profile, const TProfileTool& tool)
{
    if (tool.kind == ProfileCircleSegment) return EditCircleSegment(profile);
    const bool parabola = tool.kind == ProfileParabola, bezier = tool.kind == ProfileBezier, bent = parabola || bezier;
    const auto length = Row::Number(0, 9999.99f);
    if (bent) KeepControlsInside(profile);
    if (!EditSettings(profile, tool.title, {
        {1615, &T::height, Row::Number(0.01f, 9999.99f)},
        {1937, &T::flatStart, length},
        {1938, &T::angle, Row::Number(0, 89.99f), {}, !bent},
        {1939, &T::width, length, {}, bent},
        {1940, &T::parabolaX, length, {}, parabola},
        {1941, &T::parabolaY, length, {}, parabola},
        {1940, &T::bezierX1, length, {}, bezier},
        {1941, &T::bezierY1, length, {}, bezier},
        {1942, &T::bezierX2, length, {}, bezier},
        {1943, &T::bezierY2, length, {}, bezier},
        {1944, &T::inverted, Row::YesNo()},
    }, {.Picture = {tool.picture, PictureWidth, PictureHeight}})) return false;
    if (bent) KeepControlsInside(profile);
    if (tool.kind == ProfileSlope && profile.flatStart < 0.001f && profile.angle < 0.01f) {
        profile.flatStart = 0.01f;            // a wall alone has no width
        InfoBox(GetProgramText(1610));
    }
    return true;
}

// --- saving --------------------------------------------------------------------------------------

std::string SaveWithPreview(const TVectorArray& profile)
{
    TPopupWindowRecord window(ScreenMaxX - 232, ScreenMaxX, 64, 207);
    const auto draw = [&] {
        DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(702, -19));
        FillRectRGB(window.X1 + 4, window.Y1 + 28, window.X2 - 4, window.Y2 - 4, 0xFFFFFF);
        DrawProfile(profile, {true, window.X1 + 4, window.Y1 + 28, window.X2 - 4, window.Y2 - 4});
    };
    OpenPopupWindowSlot(draw, window);
    draw();
    const auto name = RunFileDialog(ProjectFolder(), "", ProfileFileKind, SaveAs);
    return !name.empty() && CopyVectorFile(DrawnProfileFile, name, CopyAnew | CopyWithoutPathHeads) ? name : "";
}

void RunTool(T& profile, const TProfileTool& tool)
{
    auto edited = profile;
    if (!EditProfile(edited, tool)) return;
    edited.kind = tool.kind;
    edited.flatEnd = 0;
    const auto points = EmitProfilePoints(edited, CurveDivisions);
    if (!WriteVectorFile(DrawnProfileFile, points)) return;
    const auto name = SaveWithPreview(points);
    if (name.empty()) edited.kind = ProfileNone;
    edited.fileName = name;
    profile = edited;
}

// --- the window with the tools -------------------------------------------------------------------

class TToolWindow {
public:
    const TProfileTool* Choose()              // nothing: closed
    {
        const TModalScreen modal(false);
        OpenPopupWindowSlot([this] { Draw(); }, window);
        Draw();
        WaitMouseRelease();
        while (true) {
            TrackCursorQuiet();
            if (MouseState() == MouseRight || UiInterrupt == InterruptLeaves) return nullptr;
            if (MouseState() != MouseLeft) continue;
            if (closeButton.Contains(CursorX, CursorY)) return nullptr;
            for (const auto& tool : Tools)
                if (PlaceOf(tool).Contains(CursorX, CursorY)) return Press(tool);
            if (DragPopupWindow(window)) Draw();
        }
    }

private:
    TScreenRegion PlaceOf(const TProfileTool& tool) const
    {
        const int x = window.X1 + 28, y = window.Y1 + 30 + 60 * int(&tool - Tools);
        return {true, x, y, x + PictureWidth + 8, y + PictureHeight + 8};
    }
    void DrawTool(const TProfileTool& tool, bool pressed) const
    {
        const auto place = PlaceOf(tool);
        DrawButton("", "", place, 0, ColorBlack, pressed ? ButtonSunken : ButtonRaised);
        DrawDialogPicture(tool.picture, place.x1 + 4, place.y1 + 4, PictureWidth, PictureHeight);
    }
    const TProfileTool* Press(const TProfileTool& tool) const
    {
        DrawTool(tool, true);
        WaitMouseRelease();
        return &tool;
    }
    void Draw()
    {
        DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(1936, -16));
        MakeCancelButton(window.X2 - 26, window.Y1 + 4, closeButton);
        for (const auto& tool : Tools) DrawTool(tool, false);
    }

    TPopupWindowRecord window{ScreenMaxX - 144, ScreenMaxX, std::max(ScreenMaxY - 442, 0), std::max(ScreenMaxY - 442, 0) + 394};
    TScreenRegion closeButton;
};

}  // namespace

void RunPolygonDrawMenu()
{
    CreateEmptyFile(DrawnProfileFile);
    auto profile = GetParam(ProfileToolBlock);
    profile.kind = ProfileNone;
    if (const auto* tool = TToolWindow().Choose()) RunTool(profile, *tool);
    PutParam(ProfileToolBlock, profile);
}

// --- profile files -------------------------------------------------------------------------------

bool CopyProfileToVectorFile(std::string_view source, std::string_view target)
{
    constexpr size_t mostPoints = 2000;
    if (UpperCaseGerman(ExtractFilePart(target, 'E')) != ".TMP") {
        InfoBox(GetProgramText(5651));
        return false;
    }
    auto profile = ReadVectors(source);
    if (!profile) return false;
    const auto isOther = [](const TVectorRecord& r) { return IsProfileSkipType(r.kind); };
    std::erase_if(*profile, std::not_fn(IsPossiblePoint));
    if (profile->size() > mostPoints) profile->resize(mostPoints);
    if (FileTypeOfName(source) == KindVectors2D) {
        std::erase_if(*profile, isOther);
        for (auto& r : *profile)
            if (r.kind == KindApex) r.kind = KindPoint;
    } else {
        profile->erase(profile->begin(), std::ranges::find_if_not(*profile, isOther));
    }
    return WriteVectorFile(target, *profile);
}

std::string ChooseProjectProfile(std::string_view target)
{
    const auto name = RunFileDialog(ProjectFolder(), "", ProfileFileKind, OpenExisting);
    if (name.empty() || RecordCount(name) == 0 || !CopyProfileToVectorFile(name, target)) return {};       // the target holds another one
    CheckProfileFile(target);
    return name;
}

void ChooseImportOrExportGraphic()
{
    enum { import = 1, save = 2 };
    auto menu = MenuAtCursor(1618);
    menu.Entries = {{GetProgramText(1620), "IMPORT"}, {GetProgramText(1621), "EXPGRAFI"}};
    const int chosen = ShowPopupMenu(menu);
    if (chosen == save) return SaveSelectionAsProfile();
    if (chosen != import || !ReturnSelectionToLayer()) return;
    if (ChooseProjectProfile(DrawnProfileFile).empty()) return;
    const auto profile = ReadVectorFile(DrawnProfileFile);
    if (profile.size() < 2) return;
    TakeUndoSnapshot();
    WriteVectorFile(SelectionFile, profile);
    SetSelectionActive(true);
    RedrawToExtentsInMode(PlateExtents, ModeDrawing);
}
