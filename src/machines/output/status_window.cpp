#include "machines/output/status_window.h"

#include <algorithm>

#include "platform/clock.h"
#include "services/current_command.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/fields.h"

namespace {

constexpr int Height = 372, LineHeight = 18, RefreshEvery = 100;

struct TValueLine { std::string icon, label, value; };
struct TSection { int heading; std::vector<TValueLine> lines; };

std::string OneOf(int number, int count) { return IntToText(number) + " / " + IntToText(count); }

std::vector<TSection> SectionsOf(const TRunStatus& s, int elapsed)
{
    const auto shareOf = [](double cut, double length) { return length > 0 ? std::min(cut / length, 1.0) : 0; };
    const double share = shareOf(s.LengthCut, s.TotalLength);
    const int total = std::max(EstimatedSeconds(elapsed, shareOf(s.RunCut, s.RunLength)), elapsed);
    const auto whole = [](double value) { return RealToText(0, 0, value); };
    return {
        {828, {{"SchErzeug", "", OneOf(s.Copy, s.Copies)}}},
        {830, {{"PaintObjekt", "", OneOf(s.Contour, s.Contours)}}},
        {829, {{"Prozent", "", whole(share * 100) + " %"}, {"Millimeter", "", whole(s.LengthCut) + " mm"}, {"Summe", "", whole(s.TotalLength) + " mm"}}},
        {2471, {{"ZeitVerstrichen", "", ClockTextOfSeconds(elapsed)}, {"ZeitBenoetigt", "", ClockTextOfSeconds(total - elapsed)},
                {"Summe", "", ClockTextOfSeconds(total)}}},
        {2472, {{"", "xy", RealToText(3, 3, s.FeedXY)}, {"", "z", RealToText(3, 3, s.FeedZ)}}},
        {834, {{"Werkzeug", "", whole(s.SpindleSpeed)}}},
    };
}

bool StopKeyTyped()
{
    if (!KeyWaiting()) return false;
    const int key = ReadKeyCode();
    if (key == 0) ReadKeyCode();              // an extended key is two bytes
    return key == KeyEscape || key == 'n' || key == 'N';
}

}  // namespace

TRunStatusWindow::TRunStatusWindow(const TRunStatus& shown)
    : status(shown), started(TickCount()), refreshed(started), window(SidePanelX, ScreenMaxX, TopBarHeight + 2, TopBarHeight + 2 + Height)
{
    OpenPopupWindowSlot([this] { Draw(); }, window);
    Draw();
}

TRunStatusWindow::~TRunStatusWindow()
{
    constexpr int lastLook = 500;
    DrawValues();
    Delay(lastLook);
}

void TRunStatusWindow::Draw()
{
    constexpr int title = 827;
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(title));
    DrawValues();
}

void TRunStatusWindow::DrawValues()
{
    constexpr int escStops = 371;
    const int left = window.X1 + 10, right = window.X2 - 12;
    int y = window.Y1 + 34;
    HideSoftCursor();
    FillRectRGB(window.X1 + 4, window.Y1 + 28, window.X2 - 4, window.Y2 - 4, ColorScheme.Window2);
    for (const auto& [heading, lines] : SectionsOf(status, int((TickCount() - started) / 1000))) {
        SetPenTextRGB(AccentColor);
        DrawTextDialogFont(left, y, GetProgramText(heading));
        SetPenColor(ColorBlack);
        for (const auto& line : lines) {
            y += LineHeight;
            DrawNamedBitmap(left, y - 4, 16, 16, line.icon);
            DrawTextDialogFont(left, y, line.label);
            DrawTextDialogFont(right - TextWidthDialogFont(line.value), y, line.value);
        }
        y += LineHeight + 2;
    }
    SetPenColor(ColorRed);
    DrawTextDialogFont(left, y + 2, GetProgramText(escStops));
}

bool TRunStatusWindow::UserStops()
{
    if (ErrorCode == ErrorAborted || CloseRequested || (StopKeyTyped() && ConfirmEscAbort())) return true;     // the first: Esc at a busy port
    if (TickCount() - refreshed < RefreshEvery) return false;
    refreshed = TickCount();
    DrawValues();                             // first: asking for the mouse would sleep if nothing had been drawn
    const int button = PollMouse();
    const bool inWindow = MouseX >= window.X1 && MouseY >= window.Y1 && MouseY <= window.Y2;
    return (button == MouseRight || (button == MouseLeft && inWindow)) && ConfirmEscAbort();
}

int EstimatedSeconds(int elapsedSeconds, double share)
{
    constexpr double tooEarly = 0.001, settled = 0.55;        // the first part is slow with tools and approaches
    if (share <= tooEarly) return 0;
    const double early = std::max(settled - share, 0.0) / settled;
    return int(elapsedSeconds / (share * (1 + early * early)) + 0.5);
}

void ShowMachineSummary(const TMachineRecord& machine, const TOutputJob& job)
{
    constexpr int yes = 100, no = 101, firstLengthMode = 1579;
    if (IsOneOf(machine, {TypeVhf, TypeGravograph, TypeRoland3D})) return;
    double length = 0;
    for (const auto& tool : job.Tools) length += tool.Weg;
    const float depth = std::ranges::max(job.Paths, {}, &TJobPathEntry::Depth).Depth;
    const auto profiles = std::ranges::count_if(job.Paths, [](const auto& path) { return path.Number >= FirstProfileNumber; });
    ShowInfoPairs({
        {GetProgramText(2466), IntToText(std::ssize(job.Paths))},
        profiles > 0 ? TInfoPair{GetProgramText(2467), IntToText(profiles)} : TInfoPair{},
        {GetProgramText(2721), RealToText(0, 3, length)},
        {GetProgramText(2722), RealToText(0, 3, depth)},
        {GetProgramText(2468), SpindleToolText(machine)},
        {GetProgramText(2469), GetProgramText(firstLengthMode + std::clamp(machine.ToolLengthMode - 1, 0, 2))},
        {GetProgramText(2470), GetProgramText(machine.ToolMagazine == 'J' ? yes : no)},
    });
}
