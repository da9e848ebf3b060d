#include "shell/help_menu.h"

#include <string>

#include "screen/language.h"
#include "screen/screen_layout.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "store/layer_files.h"
#include "ui/about.h"
#include "ui/help_texts.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/web_server.h"
#include "ui/widgets/popup_menu.h"

namespace {

bool GreetsAtStart() { return GetParam(GeneralBlock).StartOptions & StartDialogOn; }

void ToggleStartDialog()
{
    auto settings = GetParam(GeneralBlock);
    settings.StartOptions ^= StartDialogOn;
    PutParam(GeneralBlock, settings);
}

void ResetAllSettings()
{
    constexpr int allSettings = 2635, toolsToo = 6970, sure = 1019;
    if (!AskYesNoTwoLines(GetProgramText(allSettings) + "\r\n" + GetProgramText(toolsToo), GetProgramText(sure))) return;
    const int language = GetParam(GeneralBlock).LanguageNumber;         // the texts and menus stay, too
    const int workMode = GetParam(ViewBlock).WorkMode;
    if (SaveParamFile()) CopyFileBytes(DataFolder + "Voxa.PAR", DataFolder + "VoxaAlt.PAR");      // the way back, with today's tools
    for (const char* name : {"Voxa.PAR", "HS07.TMP"}) CreateEmptyFile(DataFolder + name);
    OpenParameterStore();
    for (int layer = 0; layer <= HighestLayer; layer++) EnsureFile(LayerFileName(layer));
    CountAllLayers();
    StoreLanguageNumber(language);
    SetWorkMode(workMode);
    LoadColorScheme();
    RefreshWorkData();
}

void ViewSessionLog()
{
    constexpr int sessionLog = 5;
    LogWithDateTime("Edit: ");
    EditTextFileByKind(sessionLog);
    WaitMouseRelease();
}

struct THelpEntry {
    int text;
    std::string_view icon;
    void (*run)();
    bool web = false;                                  // leaves for the browser, and needs a server
};
constexpr THelpEntry Entries[] = {
    {1155, "AUSWAHL", ToggleStartDialog},
    {2636, "Parameter", ResetAllSettings},
    {2837, "HILFE_W", [] { ShowHelpTopic(7905); }},
    {1008, "MenueRec", ViewSessionLog},
    {4330, "VoxaInfo", ShowPerformanceInfo},
    {1716, "FlaggeDeut", ChooseLanguage},
    {3530, "ListeLayer", ChooseMenuVariant},
    {4024, "_INTERNET", [] { OpenServerPage("/MerowaStart.HTM"); }, true},
    {4329, "_INTERNET", [] { OpenServerPage("/ANGEBOTE.HTM"); }, true},
};

std::vector<TPopupMenuEntry> EntriesNow()
{
    constexpr int plain = 1, greyed = 3;
    std::vector<TPopupMenuEntry> entries;
    for (const auto& entry : Entries)
        entries.push_back({GetProgramText(entry.text), std::string(entry.icon), entry.web && ServerAddress().empty() ? greyed : plain});
    entries[0].Text += ' ' + GetProgramText(GreetsAtStart() ? 363 : 364, -8);
    if (!GreetsAtStart()) entries[0].Icon = "NOTAUSW";
    return entries;
}

}  // namespace

void ProgramHelpMenu()
{
    TPopupMenuRecord menu{.X = CursorX, .Y = CursorY - 32, .PictureName = "ProgrammHilfe1", .PictureWidth = 60, .PictureHeight = 40};
    for (bool stays = true; stays;) {
        menu.Title = GetProgramText(1251, -29);        // the language may be another one by now
        menu.HintLines = {GetProgramText(2188, -20), GetProgramText(2189, -20)};
        menu.Entries = EntriesNow();
        const int chosen = ShowPopupMenu(menu);
        if (chosen <= 0) break;
        const auto& entry = Entries[chosen - 1];
        if (!entry.web || RequireServer()) entry.run();
        UiInterrupt = 0;
        stays = !entry.web;
    }
}
