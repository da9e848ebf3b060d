#include "machines/output/start_window.h"

#include <cmath>

#include "machines/button_pad.h"
#include "machines/output/placement.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

namespace {

constexpr int Height = 476, Margin = 10, RowHeight = 34, ChoiceTop = 184, ChoiceHeight = 46, FirstStep = 9;
constexpr int Readout = 20;                   // shows where the cursor is while a point is picked
constexpr int ColorDone = 13, ColorMark = ColorRed, DoubleSquare = 1;

enum TGroup { GroupStep, GroupLength, GroupPoint, GroupContour, GroupCount };     // which the keys + and - work on
constexpr TStartStep StepsOfGroups[] = {StepByLength, StepByPoint, StepByContour};
constexpr int ContourText = 5941;

std::string OneOf(int number, int64_t count) { return IntToText(number) + '/' + IntToText(count); }

class TStartWindow : TButtonPad {
public:
    TStartWindow(const TMachineRecord& settings, const TOutputJob& shown);
    std::optional<TOutputStart> Ask();

private:
    struct TChoice { int text; const char* icon; char key; std::string value; bool available; void (TStartWindow::*choose)(); };
    std::vector<TChoice> Choices() const;
    std::vector<TPadButton> Buttons() override;
    void DrawContents() override;
    void HandleKey() override;

    static int InnerWidth() { return ScreenMaxX - SidePanelX - 2 * Margin; }
    static TScreenRegion GroupPlace(int group) { return PadPlace(Margin, 38 + group * RowHeight, InnerWidth(), 28); }
    static TScreenRegion Gauge() { return PadPlace(Margin + 30, 38, InnerWidth() - 60, 28); }
    int Passes() const { return int(DepthPassesOf(job, start.Path).size()); }

    void DrawStretch(int from, int to, int color) const;
    void ToggleMark() const;
    void MoveStart(int path, int record);
    void Step(int stepped, int by);
    void ChooseCopy();
    void ChoosePathAndPass();
    void Pick(int prompt, bool startOfContour);
    void PickContour() { Pick(45, true); }
    void PickPosition() { Pick(32, false); }
    void TypeLength();

    const TMachineRecord& machine;
    const TOutputJob& job;
    TOutputStart start;
    int step = FirstStep, group = GroupLength;
    float typedLength = 0;
};

TStartWindow::TStartWindow(const TMachineRecord& settings, const TOutputJob& shown)
    : TButtonPad(GetProgramText(854), ScreenMaxX - SidePanelX, Height, Readout), machine(settings), job(shown), start(shown.SavedStart)
{
    start.Record = FirstRecordOf(job, start);
    start.Pass = std::min(start.Pass, Passes() - 1);
    start.Column = std::min(start.Column, int(machine.ArrayColumns));
    start.Row = std::min(start.Row, int(machine.ArrayRows));
}

// --- the job on the screen ---

void TStartWindow::DrawStretch(int from, int to, int color) const
{
    SetDrawMode(CopyMode, color);
    bool placed = false;
    for (int i = from; i <= to && i < int(job.Records.size()); i++) {
        const auto& r = job.Records[i];
        if (IsCutRecord(r) && placed) WorldLineToPoint(r.x, r.y);
        else if (IsCutRecord(r) || IsMoveRecord(r)) WorldMoveTo(r.x, r.y);
        placed = placed || IsCutRecord(r) || IsMoveRecord(r);
    }
}

void TStartWindow::ToggleMark() const
{
    if (start.Record >= int(job.Records.size())) return;
    SetDrawMode(XorMode, ColorMark);
    DrawPointMarker(DoubleSquare, job.Records[start.Record].x, job.Records[start.Record].y);
    SetCopyMode();
}

void TStartWindow::MoveStart(int path, int record)
{
    HideSoftCursor();
    ToggleMark();
    if (record > start.Record) DrawStretch(start.Record, record, ColorDone);
    else DrawStretch(record, start.Record, ColorBlack);
    start.Path = path;
    start.Record = record;
    start.Pass = std::min(start.Pass, Passes() - 1);
    ToggleMark();
}

// --- choices ---

void TStartWindow::Step(int stepped, int by)
{
    group = stepped;
    if (group == GroupStep) step = std::clamp(step + by, 0, LargestStep);
    else MoveStart(start.Path, StepStartRecord(job, start, StepsOfGroups[group - GroupLength], by > 0, JogStepSize(step)));
}

void TStartWindow::ChooseCopy()
{
    const auto heading = GetProgramText(847) + " (" + IntToText(machine.ArrayColumns) + " x " + IntToText(machine.ArrayRows) + ')';
    EditSettings(start, heading, {
        {848, &TOutputStart::Column, Row::Whole(1, machine.ArrayColumns)},
        {849, &TOutputStart::Row, Row::Whole(1, machine.ArrayRows)},
    });
}

void TStartWindow::ChoosePathAndPass()
{
    const int paths = int(job.Paths.size());
    struct TAnswer { int path, pass; } answer{start.Path + 1, start.Pass + 1};
    const auto heading = GetProgramText(850) + " (" + IntToText(paths) + ") " + GetProgramText(851) + " (" + IntToText(Passes()) + ')';
    if (!EditSettings(answer, heading, {{852, &TAnswer::path, Row::Whole(1, paths)}, {853, &TAnswer::pass, Row::Whole(1, Passes())}})) return;
    const bool onlyPassChanged = answer.path == start.Path + 1 && answer.pass != start.Pass + 1;
    start.Pass = answer.pass - 1;
    if (!onlyPassChanged) MoveStart(answer.path - 1, job.Paths[answer.path - 1].First);
}

void TStartWindow::Pick(int prompt, bool startOfContour)
{
    const auto point = AskPoint(GetProgramText(prompt));
    RestoreButtonBar();
    WaitMouseRelease();
    if (point.kind == KindPoint) MoveStart(start.Path, NearestPathRecord(job, start.Path, {KindPoint, point.x, point.y}, startOfContour));
}

void TStartWindow::TypeLength()
{
    constexpr float longest = 1e8f;
    const auto heading = GetProgramText(4648) + " [" + RealToText(0, 0, typedLength) + " / " + RealToText(0, 0, job.Tools[start.Path].Weg) + ']';
    struct TAnswer { float length; } answer{typedLength};
    if (!EditSettings(answer, heading, {{4649, &TAnswer::length, Row::Number(0, longest, 1, 11)}})) return;
    const auto found = StartFromCutLength(job, typedLength = answer.length);
    MoveStart(found.Path, found.Record);
}

std::vector<TStartWindow::TChoice> TStartWindow::Choices() const
{
    const auto& path = job.Paths[start.Path];
    const auto records = RecordsOfPath(job, start.Path);
    const int contour = std::max(CountContours(records.first(std::min(size_t(start.Record - path.First) + 2, records.size()))), 1);
    const bool array = OutputsArray(machine), layered = job.Paths.size() > 1 || Passes() > 1;
    const auto copy = array ? OneOf(start.Column, machine.ArrayColumns) + " x " + OneOf(start.Row, machine.ArrayRows) : "1/1";
    return {
        {842, "SchErzeug", 'F', copy, array && machine.ArrayColumns * machine.ArrayRows > 1, &TStartWindow::ChooseCopy},
        {843, "Werkzeug", 'W', OneOf(start.Path + 1, std::ssize(job.Paths)), layered, &TStartWindow::ChoosePathAndPass},
        {844, "SpanTiefen", 'T', OneOf(start.Pass + 1, Passes()), layered, &TStartWindow::ChoosePathAndPass},
        {845, "PaintObjekt", 'K', OneOf(contour, path.Contours), path.Contours > 1, &TStartWindow::PickContour},
        {846, "AbPosition", 'V', "", true, &TStartWindow::PickPosition},
        {4605, "AbStartweg", 'X', "", true, &TStartWindow::TypeLength},
    };
}

// --- the window ---

std::vector<TPadButton> TStartWindow::Buttons()
{
    const int half = InnerWidth() / 2 - 1, right = Margin + half + 2;
    std::vector<TPadButton> buttons{
        {PadPlace(Margin, Height - 38, half, 28), "Esc", "Abbruch", [this] { Cancel(); }},
        {PadPlace(right, Height - 38, half, 28), "OK", "OK", [this] { Accept(); }},
    };
    AddStepButtons(buttons, Gauge(), [this](int by) { Step(GroupStep, by); });
    for (const int stepped : {GroupLength, GroupPoint, GroupContour}) {
        const std::string name = stepped == GroupLength ? "mm" : stepped == GroupPoint ? "Pos" : GetProgramText(ContourText);
        buttons.push_back({PadPlace(Margin, GroupPlace(stepped).y1, half, 28), "- " + name, "", [this, stepped] { Step(stepped, -1); }, true});
        buttons.push_back({PadPlace(right, GroupPlace(stepped).y1, half, 28), "+ " + name, "", [this, stepped] { Step(stepped, 1); }, true});
    }
    for (int y = ChoiceTop; const auto& choice : Choices()) {
        buttons.push_back({PadPlace(Margin, y, InnerWidth(), 26, choice.available), GetProgramText(choice.text), choice.icon,
                           [this, choose = choice.choose] { (this->*choose)(); }});
        y += choice.value.empty() ? 30 : ChoiceHeight;
    }
    return buttons;
}

void TStartWindow::DrawContents()
{
    DrawStepGauge(Gauge(), step, LargestStep);
    DrawFocus(GroupPlace(group));
    auto place = OnScreen(PadPlace(Margin, ChoiceTop + 30, InnerWidth(), 0));
    for (const auto& choice : Choices()) {
        SetPenColor(choice.available ? ColorBlack : ColorGrey);
        DrawTextDialogFont((place.x1 + place.x2 - TextWidthDialogFont(choice.value)) / 2, place.y1, choice.value);
        place.y1 += ChoiceHeight;
    }
}

void TStartWindow::HandleKey()
{
    const char key = ExtendedKeyFlag ? LastKey == KeyF1 ? 'E' : 0 : LastKey == '\r' ? 'E' : char(LastKey);
    if (LastKey == NoKey || (ExtendedKeyFlag && LastKey != KeyF1)) return;
    const size_t named = std::string_view("SMPB").find(key);
    if (key == 'E') Accept();
    else if (key == '\t') group = (group + 1) % GroupCount;
    else if (key == '+' || key == '-') Step(group, key == '+' ? 1 : -1);
    else if (named != std::string_view::npos) group = int(named);
    for (const auto& choice : Choices())
        if (choice.key == key && choice.available) (this->*choice.choose)();
    Draw();
}

std::optional<TOutputStart> TStartWindow::Ask()
{
    constexpr float margin = 0.03f;           // for the mark at its edge
    auto box = FlatExtents(job.Extents);
    const float room = margin * std::max(box.max.x - box.min.x, box.max.y - box.min.y);
    box = {{KindBoxMin, box.min.x - room, box.min.y - room}, {KindBoxMax, box.max.x + room, box.max.y + room}};
    ZoomToExtents(box);
    DrawStretch(start.Record, int(job.Records.size()), ColorBlack);
    DrawStretch(0, start.Record, ColorDone);
    ToggleMark();
    return Run() ? std::optional(start) : std::nullopt;
}

}  // namespace

std::optional<TOutputStart> RunStartWindow(const TMachineRecord& machine, TOutputJob& job)
{
    const auto start = TStartWindow(machine, job).Ask();
    if (start) job.SavedStart = *start;
    return start;
}

int StepStartRecord(const TOutputJob& job, const TOutputStart& start, TStartStep step, bool forwards, float length)
{
    const auto& path = job.Paths[start.Path];
    int reached = FirstRecordOf(job, start);
    const int from = reached, by = forwards ? 1 : -1;
    double way = 0;
    for (int i = from + by; i >= path.First && i < path.End; i += by) {
        const auto& record = job.Records[i];
        if (!IsMoveRecord(record) && !IsCutRecord(record)) continue;
        if (IsCutRecord(job.Records[std::max(i, reached)])) way += PointDistance(job.Records[reached], record);
        reached = i;
        if (step == StepByPoint || (step == StepByContour ? IsMoveRecord(record) : way >= length)) return i;
    }
    return forwards ? from : reached;
}

int NearestPathRecord(const TOutputJob& job, int path, const TVectorRecord& point, bool startOfContour)
{
    const auto& entry = job.Paths[path];
    int nearest = entry.First, contour = entry.First, previous = entry.First;
    float least = INFINITY;
    for (int i = entry.First; i < entry.End; i++) {
        const auto& record = job.Records[i];
        if (IsMoveRecord(record)) contour = previous = i;
        if (!IsCutRecord(record)) continue;
        const auto& from = job.Records[previous];
        const float distance = SegmentDistance(from, record, point);
        if (distance < least) {
            least = distance;
            nearest = startOfContour ? contour : PointDistance(from, point) < PointDistance(record, point) ? previous : i;
        }
        previous = i;
    }
    return nearest;
}

TOutputStart StartFromCutLength(const TOutputJob& job, double length)
{
    TOutputStart start;
    TCutMeter meter;
    for (int path = 0; path < int(job.Paths.size()); path++) {
        meter.FlatDepth = job.Tools[path].FEt;
        for (int i = job.Paths[path].First; i < job.Paths[path].End; i++) {
            const auto& record = job.Records[i];
            AddToMeter(meter, record);
            if (!IsCutRecord(record)) continue;
            start = {path, i};
            if (meter.Length >= length) return start;
        }
    }
    return start;
}
