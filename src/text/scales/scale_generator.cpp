#include "text/scales/scale_generator.h"

#include <algorithm>
#include <span>
#include <utility>

#include "edit/overlay.h"
#include "screen/menus.h"
#include "services/current_command.h"
#include "services/error_reporter.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/undo.h"
#include "text/line_values.h"
#include "text/missing_fonts.h"
#include "text/scales/scale_files.h"
#include "text/scales/scale_labels.h"
#include "text/text_layout.h"
#include "ui/drawing.h"
#include "ui/forms/file_dialog.h"
#include "ui/main_window.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/live_form.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/spin_box.h"
#include "ui/work_area.h"
#include "ui/world_view.h"
#include "vectorops/cursor_preview.h"

namespace {

using T = TScaleSettings;

constexpr int PreviewColor = 13;
constexpr int CommandDivision = 1516, CommandFirstLevel = 1517, LevelCount = 5;

struct TValue { int command; float T::* field; float min, max, step; };       // step 0: that of the finest level
constexpr TValue Values[] = {
    {1511, &T::Length, 1, 9999.999f, 0}, {1512, &T::Angle, -360, 360, 1}, {1513, &T::TextDistance, -100, 100, 0.5f},
    {1531, &T::Radius, 0, 9999.999f, 1}, {1532, &T::StartAngle, -360, 360, 0}, {1533, &T::EndAngle, -360, 360, 0},
};

struct TLetter { char letter; int text; const char *icon, *iconAsValue = icon; };
constexpr TLetter StraightSides[] = {{'O', 360, "StrichOben"}, {'Z', 338, "StrichZentr"}, {'U', 362, "StrichUnten"}},
                  CircularSides[] = {{'I', 571, "StrichInnen"}, {'Z', 338, "StrichKZentr"}, {'A', 572, "StrichAussen"}},
                  Placements[] = {{'H', 591, "TextHor"}, {'V', 593, "TextVer"}, {'K', 592, "TextKrs"}, {'Z', 338, "TextZentr"}, {'S', 2630, "TextStrahlenf"}},
                  Directions[] = {{'P', 356, "TestGKNeg", "TextRichtNeg"}, {'N', 357, "TestGK", "TextRichtPos"}};
struct TLetterField { int command, title; char T::* field; std::span<const TLetter> letters; size_t otherwise = 0; };      // any other letter shows as that one
constexpr TLetterField LetterFields[] = {
    {1514, 2627, &T::StraightTickSide, StraightSides}, {1534, 2627, &T::CircularTickSide, CircularSides, 2},
    {1515, 2628, &T::TextPlacement, Placements}, {1528, 2629, &T::TextDirection, Directions},
};

constexpr struct { int text; const char* icon; } TickStyles[] = {
    {1276, "StrKein"}, {1277, "StrAkt"}, {1278, "StrRechtE"}, {1279, "StrEllipse"}, {1280, "StrDreiELi"}, {1281, "StrDreiESt"},
};

// By its number from 0; -1: none.
int ChooseAtPointer(int title, const auto& entries)
{
    auto menu = UndimmedMenu(title);
    for (const auto& entry : entries) menu.Entries.push_back({GetProgramText(entry.text), entry.icon});
    return std::max(ShowPopupMenu(menu), 0) - 1;
}

void DrawScale(const TScale& scale, const TVectorArray& ticks)
{
    constexpr int largeCross = 3;
    SetDrawMode(CopyMode, PreviewColor);
    for (const auto& record : ticks) record.kind == KindContour ? WorldMoveTo(record.x, record.y) : WorldLineTo(record.x, record.y);
    for (size_t i = 0; i < scale.labelCount; i++) {
        const auto [line, frame] = LayoutScaleLabel(scale, i);
        const float x = scale.labels[i].x, y = scale.labels[i].y;
        if (TextLineHasText(line)) DrawTextLineVectors(scale.textSettings, line, frame);
        else DrawWorldRect({{KindBoxMin, x - 1, y - 1}, {KindBoxMax, x + 1, y + 1}});       // where it will be
    }
    if (scale.settings.ScaleKind == CircularScale) DrawPointMarker(largeCross, scale.settings.OriginX, scale.settings.OriginY);
}

std::vector<TTextSlot> LabelSlots(const TScale& scale)
{
    std::vector<TTextSlot> slots;
    for (const auto& line : std::span(scale.labels).first(scale.labelCount)) slots.push_back({line, {}});
    return slots;
}

class TScaleGenerator {
public:
    void Run(TScaleKind kind);

private:
    void ShowPage(int kind);
    void BeginCircle();
    void ShowValues() const;
    void RedrawScale();
    float FinestStep() const;
    void EditValue(const TValue& value);
    void PickLetter(const TLetterField& choice);
    void EditLevel(TScaleLevel& level);
    void ChooseDivision();
    void Place();
    void Open();
    void Save() const;
    bool Make();
    void RunCommand(int command);

    TScale scale = ReadScaleWorkFile();
    TScaleSettings& settings = scale.settings;
    std::optional<TVectorArray> ticks;
};

void TScaleGenerator::ShowPage(int kind)
{
    settings.ScaleKind = uint8_t(kind);
    RestoreMainScreenPicture(kind == StraightScale ? StraightScalePage : CircularScalePage, "M2-Skala.gif");
}

void TScaleGenerator::BeginCircle()            // in the plate's corner, where it comes, most of it would lie beside the plate
{
    const auto [low, high] = PlateExtents;
    if (settings.OriginX <= low.x && settings.OriginY <= low.y) {
        settings.OriginX = (low.x + high.x) / 2;
        settings.OriginY = (low.y + high.y) / 2;
        settings.Radius = std::min(+settings.Radius, std::max(std::min(high.x - low.x, high.y - low.y) / 2 - 2 * settings.TextDistance, 1.0f));
    }
    ShowPage(CircularScale);
}

void TScaleGenerator::ShowValues() const
{
    constexpr int iconSize = 16;
    for (const auto& value : Values) SetSideMenuValue(SideMenuEntryOf(value.command), RealToText(3, 3, FieldOf(settings, value.field)));
    for (const auto& choice : LetterFields) {
        const auto letter = std::ranges::find(choice.letters, settings.*choice.field, &TLetter::letter);
        const auto& shown = letter == choice.letters.end() ? choice.letters[choice.otherwise] : *letter;
        SetSideMenuBitmap(SideMenuEntryOf(choice.command), shown.iconAsValue, iconSize, iconSize);
    }
    for (int i = 0; i < LevelCount; i++) {
        const float step = settings.Levels[i].Step;
        SetSideMenuValue(SideMenuEntryOf(CommandFirstLevel + i), step > 0 ? RealToText(3, 3, step) : "");
    }
    SetSideMenuValue(SideMenuEntryOf(CommandDivision), settings.Division == DivisionArcSine ? "ASin(x)" : "linear");
}

void TScaleGenerator::RedrawScale()
{
    ticks = ScaleTicks(scale);
    RedrawInMode(ModeDrawing);
}

float TScaleGenerator::FinestStep() const
{
    float step = 1;
    for (const auto& level : settings.Levels)
        if (level.Step > 0) step = level.Step;
    return step;
}

void TScaleGenerator::EditValue(const TValue& value)
{
    const auto before = settings;
    const auto step = [&](float) { return value.step > 0 ? value.step : FinestStep(); };
    const auto apply = [&](float changed) {
        SetFieldOf(settings, value.field, changed);
        RedrawScale();
    };
    if (!RunSideMenuSpin({value.command, FieldOf(settings, value.field), value.min, value.max, step, apply, {}, true})) settings = before;
}

void TScaleGenerator::PickLetter(const TLetterField& choice)
{
    if (const int chosen = ChooseAtPointer(choice.title, choice.letters); chosen >= 0) settings.*choice.field = choice.letters[chosen].letter;
}

void TScaleGenerator::EditLevel(TScaleLevel& level)
{
    constexpr int title = 559, styleTitle = 1275;
    const auto before = level;
    const auto pickStyle = [&] {
        if (const int chosen = ChooseAtPointer(styleTitle, TickStyles); chosen >= 0) level.TickStyle = uint8_t(chosen);
    };
    const auto fields = [&] {
        const auto& style = TickStyles[level.TickStyle < std::size(TickStyles) ? level.TickStyle : 0];
        return std::vector{
            Live::Number(560, level.Step, 0, 180.999f, [&](float step) { level.Step = step; }),
            Live::Picked(561, GetProgramText(style.text), pickStyle).WithIcon(style.icon),
            Live::Number(562, level.TickLength, 0, 99.999f, [&](float length) { level.TickLength = length; }),
            Live::Number(563, level.TickWidth, 0, 9.999f, [&](float width) { level.TickWidth = width; }).Dimmed(level.TickStyle <= TickLine),
            Live::Switch(588, IsLabelled(level), [&](bool on) { level.Labelled = on ? 'J' : 'N'; }),
        };
    };
    if (!RunLiveForm({.Title = GetProgramText(title), .Fields = fields, .Redraw = [this] { RedrawScale(); }})) level = before;
}

void TScaleGenerator::ChooseDivision()
{
    constexpr int title = 2060, linear = 1733, countTitle = 2061, plain = 1, inUse = 33;
    const bool arcSine = settings.Division == DivisionArcSine;
    auto menu = MenuAtCursor(title);
    menu.Entries = {{GetProgramText(linear), "StrichOben", arcSine ? plain : inUse},
                    {"Wx = ASin(x/as)", "StrichSonder", arcSine ? inUse : plain}};
    const int chosen = ShowPopupMenu(menu);
    if (chosen == 1) settings.Division = DivisionLinear;
    int32_t count = std::max<int32_t>(+settings.AsinCount, 1);
    if (chosen != 2 || AskIntegerValue(GetProgramText(countTitle), SideMenuEntryOf(CommandDivision), count, 1, 9999, 1) == LeaveCancel) return;
    settings.Division = DivisionArcSine;
    settings.AsinCount = int16_t(count);
}

void TScaleGenerator::Place()
{
    const auto shape = PreviewOf(ticks.value_or(TVectorArray()));
    const auto onPlate = [](const TVectorRecord2D& point) {
        const auto [low, high] = PlateExtents;
        return TVectorRecord2D{KindPoint, std::clamp(+point.x, +low.x, +high.x), std::clamp(+point.y, +low.y, +high.y)};
    };
    const auto movedTo = [&](const TVectorRecord2D& cursor) {
        auto moved = shape;
        TransformRecords({MovePoints, onPlate(cursor).x - settings.OriginX, onPlate(cursor).y - settings.OriginY}, moved);
        return moved;
    };
    const auto place = AskPlace(GetProgramText(PromptPoint), {.lines = movedTo});
    if (!place) return;
    settings.OriginX = onPlate(*place).x;
    settings.OriginY = onPlate(*place).y;
}

void TScaleGenerator::Open()
{
    constexpr int unreadable = 2042;
    const auto file = ChooseFileInKeptFolder(OutputFolderBlock, ".SKA", 0, OpenExisting);
    if (file.empty()) return;
    const auto loaded = ScaleOfFileBytes(ReadWholeFile(file));
    if (ErrorCode > 0) return;
    if (!loaded) return ErrorBox(unreadable);
    scale = *loaded;
    auto labels = LabelSlots(scale);
    if (ReplaceMissingFonts(labels)) std::ranges::transform(labels, scale.labels.begin(), &TTextSlot::line);
    ShowPage(settings.ScaleKind);
}

void TScaleGenerator::Save() const
{
    const auto file = ChooseFileInKeptFolder(OutputFolderBlock, ".SKA", 0, SaveAs);
    if (!file.empty()) WriteWholeFile(file, ScaleFileBytes(scale));
}

bool TScaleGenerator::Make()
{
    constexpr int tooManyPoints = 1097;
    auto records = ticks.value_or(TVectorArray());
    if (!RequireFonts(LabelSlots(scale)) || !AppendScaleLabels(scale, records)) return false;
    if (records.empty()) {
        ErrorBox(ticks ? MessageNothingThere : tooManyPoints);
        return false;
    }
    TakeUndoSnapshot();
    const bool made = AppendVectorFile(CurrentLayerFile(), records);
    UpdateCurrentLayerCount();
    return made;
}

void TScaleGenerator::RunCommand(int command)
{
    const auto* value = std::ranges::find(Values, command, &TValue::command);
    const auto* letters = std::ranges::find(LetterFields, command, &TLetterField::command);
    if (value != std::end(Values)) EditValue(*value);
    else if (letters != std::end(LetterFields)) PickLetter(*letters);
    else if (command >= CommandFirstLevel && command < CommandFirstLevel + LevelCount) EditLevel(settings.Levels[command - CommandFirstLevel]);
    else switch (command) {
    case 1510: Place(); break;
    case CommandDivision: ChooseDivision(); break;
    case 1525: Open(); break;
    case 1526: Save(); break;
    case 1527: ChooseFileInKeptFolder(OutputFolderBlock, ".SKA", 0, OpenToDelete); break;
    case 9912: ShowPage(StraightScale); break;
    case 9913: BeginCircle(); break;
    case 9914:
        RunScaleLabelPage(scale);
        ShowPage(settings.ScaleKind);
        break;
    default: return;
    }
    RedrawScale();
}

void TScaleGenerator::Run(TScaleKind kind)
{
    constexpr int commandMake = 1529;
    TOverlay preview;
    preview.Add([this] { if (ticks) DrawScale(scale, *ticks); });
    kind == CircularScale ? BeginCircle() : ShowPage(kind);
    RedrawScale();
    ReportAndForgetError();
    RunScalePage([this] { ShowValues(); }, [this](int command) {
        if (command != commandMake) RunCommand(command);
        else if (Make()) CurrentCommand = CommandLeaveModule;
    });
    WriteScaleWorkFile(scale);
}

}  // namespace

void RunScaleGenerator(TScaleKind kind)
{
    constexpr int scaleFunction = 98;
    const int before = std::exchange(MainFunction, scaleFunction);
    ButtonBarMode = ViewButtons;
    TScaleGenerator().Run(kind);
    ButtonBarMode = MainButtons;
    MainFunction = before;
}
