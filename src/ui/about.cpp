#include "ui/about.h"

#include <algorithm>
#include <functional>
#include <iomanip>
#include <sstream>
#include <string>
#include <vector>

#include "platform/files.h"
#include "platform/system.h"
#include "services/folders.h"
#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/session_log.h"
#include "services/sounds.h"
#include "services/system.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/widgets/popup_window.h"

namespace {

// In the middle of the screen until a key or a click.
void ShowUntilInput(int width, int height, const std::function<void(const TPopupWindowRecord&)>& draw)
{
    const TModalScreen modal;
    const int x = (ScreenMaxX - width) / 2, y = (ScreenMaxY - height) / 2;
    TPopupWindowRecord window(x, x + width, y, y + height);
    OpenPopupWindowSlot([&] { draw(window); }, window);
    draw(window);
    WaitMouseRelease();
    WaitForInput();
    WaitMouseRelease();
}

std::string FormatHms(int seconds)
{
    std::ostringstream text;
    text << seconds / 3600 << std::setfill('0') << "h : " << std::setw(2) << seconds / 60 % 60 << "min : " << std::setw(2) << seconds % 60 << "sec";
    return text.str();
}

// --- the program ---------------------------------------------------------------------------------

void DrawAbout(const TPopupWindowRecord& window)
{
    constexpr TColor ink = RgbColor(32, 40, 48), quiet = RgbColor(90, 101, 112), line = RgbColor(213, 219, 225);
    const int x = window.X1 + 32, y = window.Y1;
    const auto write = [x](int top, std::string_view text, int width, int height, TColor color) {
        SetPenTextRGB(color);
        DrawTextSized(x, top, text, width, height);
    };
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, "");
    FillRectRGB(window.X1 + 4, window.Y1 + 4, window.X2 - 4, window.Y2 - 4, RgbColor(255, 255, 255));
    DrawNamedBitmap(window.X1 + 26, y + 24, 194, 120, "Logo");
    write(y + 160, ProductName(), 18, 38, ink);
    write(y + 206, GetProgramText(4335), 8, 18, ink);
    write(y + 230, VersionText(), 7, 16, quiet);
    FillRectRGB(x, y + 262, window.X2 - 32, y + 262, line);

    const auto general = GetParam(GeneralBlock);
    const int sinceExit = general.WorkMilliseconds / 1000;
    write(y + 276, GetProgramText(3019) + ": " + FormatHms(sinceExit), 7, 16, quiet);
    write(y + 298, GetProgramText(3020) + ": " + FormatHms(sinceExit + general.WorkSeconds), 7, 16, quiet);
}

// --- the computer --------------------------------------------------------------------------------

std::string Joined(const std::vector<std::string>& words)          // without those that are missing
{
    std::string text;
    for (const auto& word : words)
        if (!word.empty()) text += (text.empty() ? "" : " ") + word;
    return text;
}

std::string Gigabytes(int64_t bytes) { return RealToText(0, 1, double(bytes) / (1 << 30)) + " GB"; }
std::string FreeGigabytes(int64_t bytes) { return Gigabytes(bytes) + ' ' + GetProgramText(4336); }

struct TFact { int caption; std::string value; };
std::vector<TFact> FactsOfComputer()
{
    const auto facts = ComputerFacts();
    return {
        {4322, Joined({ComputerName(), facts.maker, facts.product, facts.version})},
        {4323, SystemName()},
        {4331, facts.processor + " x " + std::to_string(facts.cores)},
        {4332, Gigabytes(facts.memoryBytes) + ", " + FreeGigabytes(FreeMemoryBytes())},
        {4333, Joined({facts.graphics, std::to_string(ScreenMaxX + 1) + " x " + std::to_string(ScreenMaxY + 1)})},
        {4334, Gigabytes(FreeDiskBytes(DataFolder))},
    };
}

}  // namespace

void ShowAboutWindow()
{
    if (!PlaySoundEvent(SoundAbout) && SoundsAllowed()) SystemBeep(BeepInformation);
    ShowUntilInput(440, 340, DrawAbout);
    PlaySoundEvent(SoundStop);
}

void ShowPerformanceInfo()
{
    constexpr int captionWidth = 150, lineHeight = 24, margin = 16, titleHeight = 28;
    const auto facts = FactsOfComputer();
    int valueWidth = 200;
    for (const auto& fact : facts) valueWidth = std::max(valueWidth, TextWidthDialogFont(fact.value));
    ShowUntilInput(captionWidth + valueWidth + 2 * margin, titleHeight + int(facts.size()) * lineHeight + 2 * margin, [&](const TPopupWindowRecord& window) {
        DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(4330));
        int y = window.Y1 + titleHeight + margin + 4;
        for (const auto& fact : facts) {
            SetPenTextRGB(RgbColor(90, 101, 112));
            DrawTextDialogFont(window.X1 + margin, y, GetProgramText(fact.caption));
            SetPenColor(ColorBlack);
            DrawTextDialogFont(window.X1 + margin + captionWidth, y, fact.value);
            y += lineHeight;
        }
    });
}

void LogSystemFacts()
{
    constexpr int command = 1090;
    const auto facts = ComputerFacts();
    LogError(command, Joined({facts.maker, facts.product, facts.version}));
    LogError(command, facts.processor + "  RAM: " + Gigabytes(FreeMemoryBytes()) + " / " + Gigabytes(facts.memoryBytes) + "  Grafik: " + facts.graphics);
    LogError(command, SystemName());
}
