#include "pictures/photo/photo_page.h"

#include "pictures/photo/photo_paths.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/tool_table.h"
#include "tools/tool_dialog.h"
#include "ui/drawing.h"
#include "ui/help_texts.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/spin_box.h"

namespace {

using T = TPhotoCutParams;
constexpr int PanelLine = 16, PanelMargin = 8, FirstPanelLine = 32;

std::string Caption(int text, std::string_view unit)
{
    auto caption = GetProgramText(text);
    if (caption.ends_with(':')) caption.pop_back();
    return unit.empty() ? caption : caption + " " + std::string(unit);
}

// The title has little room.
std::string TitleOfNumberBox(int caption)
{
    constexpr std::pair<int, int> shorter[] = {{3223, 3947}, {3508, 2902}, {3509, 2904}};
    const auto* found = std::ranges::find(shorter, caption, &std::pair<int, int>::first);
    return Caption(found == std::end(shorter) ? caption : found->second, "");
}

std::string NumberText(double value, int decimals) { return decimals > 0 ? RealToText(decimals, decimals, value) : IntToText(int64_t(value)); }

void DrawPanel(const TPopupWindowRecord& panel, std::string_view title, const std::vector<TInfoPair>& facts, const std::vector<int>& notes)
{
    DrawWindowBoxStd(panel.X1, panel.Y1, panel.X2, panel.Y2, title);
    int y = panel.Y1 + FirstPanelLine;
    SetPenColor(ColorBlack);
    for (const auto& [label, value] : facts) {
        DrawTextDialogFont(panel.X1 + PanelMargin, y, label);
        DrawTextDialogFont(panel.X2 - PanelMargin - TextWidthDialogFont(value), y, value);
        y += PanelLine;
    }
    SetPenTextRGB(AccentColor);
    for (y += PanelMargin; const int note : notes) {
        DrawTextDialogFont(panel.X1 + PanelMargin, y, GetProgramText(note));
        y += PanelLine;
    }
}

std::vector<TPopupMenuEntry> EntriesOf(const std::vector<TPhotoLine>& lines)
{
    constexpr int textHelp = 1154, textStart = 2040, plain = 1, quiet = 2, emphasised = 33;
    std::vector<TPopupMenuEntry> entries;
    for (const auto& line : lines) entries.push_back({line.caption + ":  " + line.value, line.icon, line.available ? plain : plain | MenuUnavailable});
    entries.push_back({GetProgramText(textHelp), "HILFE_W", quiet});
    entries.push_back({GetProgramText(textStart), "OK", emphasised});
    return entries;
}

}  // namespace

bool RunPhotoPage(const TPhotoPage& page, const std::function<TPhotoPageContents()>& contents)
{
    constexpr int lineHeight = 21, fontKind = 2;
    TPopupMenuRecord menu{.X = WorkRight, .Y = WorkTop + page.belowTop, .Title = page.title, .DimBackground = false};
    if (!page.picture.Name.empty()) SetPopupPicture(page.picture.Name, page.picture.Width, page.picture.Height, menu);
    for (;;) {
        const auto [lines, facts, notes] = contents();
        TPopupWindowRecord panel(ScreenMaxX - page.panelWidth, ScreenMaxX, 0, FirstPanelLine + int(facts.size() + notes.size() + 1) * PanelLine);
        if (!facts.empty()) {
            OpenPopupWindow(panel);
            DrawPanel(panel, page.title, facts, notes);
        }
        menu.Entries = EntriesOf(lines);
        const int chosen = ShowPopupMenuEx(menu, lineHeight, MenuClosesOnInterrupt, fontKind, 0), help = int(lines.size()) + 1;
        ErrorCode = 0;                        // an Esc that only closed a number's box would stop the machining
        if (chosen < 1 || chosen > help) return chosen > help;
        if (chosen == help) {
            ShowHelpTopic(page.helpTopic);
            continue;
        }
        const auto& line = lines[chosen - 1];
        if (line.notes.empty()) ClosePopupWindow(panel);
        else DrawPanel(panel, page.title, facts, line.notes);
        line.change();
    }
}

TPhotoLine NumberLine(int caption, std::string_view unit, std::string_view icon, float value, TPhotoRange range, std::function<void(float)> set)
{
    constexpr int inputRow = 7;
    return {Caption(caption, unit), NumberText(value, range.decimals), std::string(icon), [=] {
        float asked = value;
        if (AskRealValue(TitleOfNumberBox(caption), inputRow, asked, range.min, range.max, range.step) != LeaveCancel) set(asked);
    }};
}

TPhotoLine NumberLine(int caption, std::string_view unit, std::string_view icon, T& params, float T::* field, TPhotoRange range)
{
    return NumberLine(caption, unit, icon, FieldOf(params, field), range, [&params, field](float value) { SetFieldOf(params, field, value); });
}

TPhotoLine SwitchLine(int caption, std::string_view icon, T& params, uint8_t T::* field)
{
    return {Caption(caption, ""), YesNoLetterText(params.*field ? 'J' : 'N'), std::string(icon), [&params, field] { params.*field = !(params.*field); }};
}

TPhotoLine ToolLine(T& params)
{
    return {Caption(501, ""), IntToText(params.ToolNumber), "Werkzeug", [&params] {
        int number = params.ToolNumber;
        if (!SelectToolFromLibrary(number, ToolCount - 1, ToolPagePlain)) return;
        params.ToolNumber = int16_t(number);
        CheckPhotoTool(ReadToolRecord(number));
    }};
}

TPhotoLine AngleLine(T& params) { return NumberLine(2904, "[-90..+90°]"_t, "DreheWagger", params, &T::Angle, {-90, 90, 5, 2}); }
TPhotoLine PassDepthLine(T& params) { return NumberLine(3223, "[mm]", "RelLLevel", params, &T::PassDepth, {0.1f, 10, 0.2f}); }
TPhotoLine GreyCurveLine(T& params) { return NumberLine(1041, "[-0,5..+0,5]", "RelDZGraf", params, &T::GreyCurve, {-0.5f, 0.5f, 0.05f, 2}); }
TPhotoLine InvertLine(T& params) { return SwitchLine(3929, "_GRAFINVERS", params, &T::Invert); }

int ChooseBesidePage(std::vector<TPopupMenuEntry> entries, int belowTop)
{
    constexpr int lineHeight = 22, fontKind = 4;
    TPopupMenuRecord menu{.X = WorkRight, .Y = WorkTop + belowTop, .Entries = std::move(entries), .FrameKind = BoxGreyPanel, .DimBackground = false};
    return ShowPopupMenuEx(menu, lineHeight, MenuClosesOnAnyClick, fontKind, 0) - 1;
}

TInfoPair PhotoFact(int caption, std::string_view unit, double value, int decimals) { return {Caption(caption, unit) + ":", NumberText(value, decimals)}; }

std::vector<TInfoPair> PhotoFacts(const TReliefHeader& photo, float depth)
{
    return {PhotoFact(3486, "X [mm]", PhotoWidth(photo)), PhotoFact(3486, "Y [mm]", PhotoHeight(photo)), PhotoFact(2722, "", depth)};
}
