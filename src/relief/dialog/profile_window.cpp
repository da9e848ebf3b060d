// The window of section_profiles.h in which a profile is chosen, with the values that go with it.
#include "relief/dialog/panel.h"
#include "services/drawing_state.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "store/correction_parameters.h"
#include "store/tool_table.h"
#include "ui/drawing.h"
#include "ui/screen_regions.h"
#include "ui/widgets/operation_menu.h"
#include "vectorops/profiles/project_profiles.h"
#include "vectorops/profiles/section_profiles.h"

namespace {

constexpr int TextProfile = 1440, TextStep = 4445, TextValues = 4446;

std::string LastProfiles[2];                  // of each mode; proposed again while the program runs

void EditStampValues(TCorrectionParams& params)
{
    constexpr int methodBits = 3, withoutTiling = 4;
    struct T { int Method; float Value, Width; bool Tiled; };
    T values{(params.ProfileMethod & methodBits) + 1, params.ProfileValue, params.ProfileWidth, !(params.ProfileMethod & withoutTiling)};
    if (!EditSettings(values, TextValues, {
        {4447, &T::Method, Row::Choice({TextProfile, "H2R", 1946, 1799}, 18)},
        {TextStep, &T::Value, Row::Number(0.01f, 10)},
        {2740, &T::Width, Row::Number(0.01f, 100)},
        {4448, &T::Tiled},
    })) return;
    params.ProfileMethod = (params.ProfileMethod & ~(methodBits | withoutTiling)) | (values.Method - 1) | (values.Tiled ? 0 : withoutTiling);
    params.ProfileValue = values.Value;
    params.ProfileWidth = values.Width;
}

// Each of the layers 1 to 3 has a mode and a percentage.
void EditDepthValues(TCorrectionParams& params)
{
    std::vector<TParamDialogItem> items{{.Caption = GetProgramText(TextStep), .Value = params.ProfileValue, .Min = 0.01f, .Max = 10}};
    for (size_t i = 0; i < std::size(params.Steps); i++) {
        const bool percent = i % 2 == 1;
        const auto caption = "Layer " + std::to_string(i / 2 + 1) + (percent ? " (%):" : " " + GetProgramText(4447));
        items.push_back({.Caption = caption, .Kind = 'I', .Value = float(params.Steps[i]), .Min = 0, .Max = percent ? 100.0f : 3.0f, .Decimals = 0});
    }
    if (!RunParamDialog(GetProgramText(TextValues), items)) return;
    params.ProfileValue = items[0].Value;
    for (size_t i = 0; i < std::size(params.Steps); i++) params.Steps[i] = uint8_t(items[i + 1].Value);
}

}  // namespace

bool ProfileParameterWindow(TProfileWindowMode mode)
{
    constexpr int menuBelowTop = 160, textChooseProfile = 2693, textNoProfile = 5288;
    auto params = GetParam(CorrectionBlock);
    const auto tool = ReadToolRecord(CurrentLayer);
    if (!ValidateTool(tool, NeedsEverything & ~NeedsDepth)) return false;      // the profile has its own depth
    TPopupWindowRecord window;
    OpenRightPanelWindow(2, window);
    const TScreenRegion box{true, window.X1, window.Y1, window.X2, window.Y2};
    const int type = mode == ProfileOfDepths ? ProfileMirror : ProfileLine;      // depths rise from 0 at the outline
    auto profile = LastProfiles[mode];
    for (bool accepted = false; !accepted;) {
        const bool shown = !profile.empty() && ShowProfilePreview(ResolveProjectFile(profile), box);
        if (!shown) {
            DrawWindowBoxStd(box.x1, box.y1, box.x2, box.y2, GetProgramText(TextProfile));
            SetPenColor(ColorBlack);
            DrawTextDialogFont(box.x1 + 10, (box.y1 + box.y2) / 2, GetProgramText(textNoProfile));
        }
        auto menu = UndimmedMenu(TextProfile, {ScreenMaxX, WorkTop + menuBelowTop});
        menu.HintLines = {'T' + std::to_string(tool.WSt) + ' ' + TrimTrailingBlanks(tool.FrText)};
        if (RunOperationMenu(menu, {
            {GetProgramText(TextProfile) + ":" + FileBaseName(profile), "SpiegelFl", [&] { profile = ChooseProjectFileByType(profile, box, type); }},
            {TextValues, "Parameter", [&] { mode == ProfileOfStamp ? EditStampValues(params) : EditDepthValues(params); }},
            {787, "OK", [&] { shown ? void(accepted = true) : ErrorBox(textChooseProfile); }, EntryChosen},
        }) < 1) return false;
    }
    if (!CopyFileBytes("SPVERL.TMP", ChosenProfileFile)) return false;
    LastProfiles[mode] = profile;
    PutParam(CorrectionBlock, params);
    return true;
}
