#include "screen/language.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "platform/window.h"
#include "screen/menus.h"
#include "screen/screen_layout.h"
#include "services/current_command.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "ui/help_texts.h"
#include "ui/main_caption.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"

namespace {

struct TLanguage {
    std::string_view code;                             // in the names of its files
    int number;
    int text;                                          // its name
    std::string_view icon, systemWords, second = {};   // a second set of texts in the language
};
constexpr TLanguage Languages[] = {
    {"DE", 0, 2819, "NatDeutsch", "de"},
    {"D1", 1, 2819, "NatDeutsch", "de", " 1"},
    {"EN", 2, 2820, "NatEnglisch", "en"},
    {"E1", 3, 2820, "NatEnglisch", "en", " 1"},
    {"IT", 4, 2823, "NatItalien", "it"},
    {"FR", 5, 2821, "NatFrankr", "fr"},
    {"NL", 6, 2822, "NatNetherland", "nl"},
    {"TY", 7, 4324, "NatTurkey", "tr"},
    {"RU", 8, 4325, "_NatRussland", "ru"},
    {"PL", 9, 4326, "_NatPoland", "pl"},
    {"Pt", 10, 4327, "_NATPORTUGAL", "pt"},
    {"ES", 11, 4072, "_NATSPANIEN", "es"},
    {"00", 0, 4328, "NEUGRAF", "de"},              // more of the German files, put over them
};

struct TVariant {
    char letter;
    int mode;                                          // the caption names it
    int text;
    std::string_view icon;
    bool eitherForm;                                   // of its file's name; else only the one with "_" counts
};
constexpr TVariant Variants[] = {
    {'S', 1, 3532, "_NeuSchild", true},
    {'E', 2, 3533, "_NeuSchild", true},
    {'M', 3, 3534, "SchErzeug", true},
    {'F', 4, 3535, "AUTOSATZ", false},
    {'2', 5, 3536, "SCHRAUSS", true},
    {'3', 6, 3537, "Stempel", false},
    {'R', 7, 3538, "Relief", false},
};

std::string MenuFile(std::string_view suffix) { return ProgramFolder + "Voxa7_" + std::string(suffix) + ".TXT"; }
std::string MessageFile(std::string_view code) { return ProgramFolder + "Voxa_" + std::string(code) + ".TX0"; }
std::string HelpFile(std::string_view code) { return ProgramFolder + "Q7HELP" + std::string(code) + ".TXT"; }
bool Present(std::string_view file) { return FileByteSize(file) > 10; }

bool IsAvailable(const TLanguage& language)
{
    return Present(MenuFile(language.code)) || Present(MessageFile(language.code)) || Present(HelpFile(language.code));
}

// A file that the language lacks stays as it is.
bool Install(const std::string& source, std::string_view name) { return !Present(source) || CopyFileBytes(source, ProgramFolder + std::string(name)); }

void ShowNewTexts(bool otherMenus)
{
    LoadMenuTexts(ProgramFolder + "Voxa.TXT");
    LoadProgramTexts(ProgramFolder + "Voxa.TX0");
    UiInterrupt = otherMenus && ActiveModule == ModuleMain ? uint8_t(InterruptNewMenus) : 0;
    RefreshWorkData();
    UiInterrupt = 0;
    WaitMouseRelease();
}

void InstallLanguage(const TLanguage& language)
{
    const auto install = [](std::string_view code) {
        return Install(MenuFile(code), "Voxa.TXT") && Install(MessageFile(code), "Voxa.TX0") && Install(HelpFile(code), "Q7HELP.TXT");
    };
    const bool installed = (language.code != "00" || install("DE")) && install(language.code);
    if (installed) {
        SetWorkMode(0);
        StoreLanguageNumber(language.number);
    }
    ShowNewTexts(false);
}

const TLanguage& CurrentLanguage()
{
    const int number = GetParam(GeneralBlock).LanguageNumber;
    const auto found = std::ranges::find(Languages, number, &TLanguage::number);
    return found == std::end(Languages) ? Languages[0] : *found;
}

std::string StandardMenus()
{
    const auto own = MenuFile(CurrentLanguage().code);
    return Present(own) ? own : MenuFile("DE");
}

std::string MenusOf(const TVariant& variant)           // empty: there are none
{
    if (const auto own = MenuFile(std::string(CurrentLanguage().code) + '_' + variant.letter); Present(own)) return own;
    const auto first = MenuFile(std::string("-") + variant.letter), second = MenuFile(std::string("_") + variant.letter);
    if (!Present(second) && !variant.eitherForm) return {};
    return Present(first) ? first : Present(second) ? second : std::string();
}

void InstallMenus(const std::string& source, int mode)
{
    if (Install(source, "Voxa.TXT")) SetWorkMode(mode);
    ShowNewTexts(true);
}

}  // namespace

void ApplyLanguageNumber() { SetSystemWords(CurrentLanguage().systemWords); }

void StoreLanguageNumber(int number)
{
    auto settings = GetParam(GeneralBlock);
    settings.LanguageNumber = int16_t(number);
    PutParam(GeneralBlock, settings);
    ApplyLanguageNumber();
}

void TakeInstalledLanguage()
{
    const auto isInstalled = [](const TLanguage& language) {
        const auto file = MessageFile(language.code), installed = ProgramFolder + "Voxa.TX0";
        return Present(file) && Present(installed) && ReadWholeFile(file) == ReadWholeFile(installed);
    };
    if (!Present(MessageFile(CurrentLanguage().code)) || isInstalled(CurrentLanguage())) return;
    if (const auto found = std::ranges::find_if(Languages, isInstalled); found != std::end(Languages)) StoreLanguageNumber(found->number);
}

void SetWorkMode(int mode)
{
    auto view = GetParam(ViewBlock);
    view.WorkMode = int16_t(mode);
    PutParam(ViewBlock, view);
    UpdateMainCaption();
}

void ChooseLanguage()
{
    auto menu = MenuAtCursor(GetProgramText(1716, -20));
    menu.HintLines = {GetProgramText(2188, -20), GetProgramText(3185, -20), GetProgramText(3186, -20)};
    std::vector<const TLanguage*> offered;
    for (const auto& language : Languages) {
        if (!IsAvailable(language)) continue;
        menu.Entries.push_back({GetProgramText(language.text, -20) + std::string(language.second), std::string(language.icon)});
        offered.push_back(&language);
    }
    if (offered.empty()) return;
    if (const int chosen = ShowPopupMenu(menu); chosen > 0) InstallLanguage(*offered[chosen - 1]);
}

void ChooseMenuVariant()
{
    constexpr int help = 7913;
    struct TOffer { std::string file; int mode; };
    std::vector<TOffer> offers;
    TPopupMenuRecord menu{.X = CursorX, .Y = CursorY - 48, .Title = GetProgramText(3530), .FrameKind = 2,
                          .HintLines = {GetProgramText(3539, -29), GetProgramText(3540, -29), GetProgramText(3541, -29)}};
    const auto offer = [&](const std::string& file, int mode, int text, std::string_view icon) {
        if (file.empty()) return;
        menu.Entries.push_back({GetProgramText(text, -29), std::string(icon)});
        offers.push_back({file, mode});
    };
    if (std::ranges::all_of(Variants, [](const auto& variant) { return MenusOf(variant).empty(); })) return InfoBox(GetProgramText(3542));
    if (Present(StandardMenus())) offer(StandardMenus(), 0, 3531, CurrentLanguage().icon);
    for (const auto& variant : Variants) offer(MenusOf(variant), variant.mode, variant.text, variant.icon);
    menu.Entries.push_back({GetProgramText(1154, -29), "HILFE_W"});

    const int chosen = ShowPopupMenu(menu);
    if (chosen > int(offers.size())) ShowHelpTopic(help);
    else if (chosen > 0) InstallMenus(offers[chosen - 1].file, offers[chosen - 1].mode);
}
