#include "screen/language.h"

#include "platform/dialogs.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "support/limits.h"
#include "support/main_screen.h"
#include "support/menus.h"
#include "ui/soft_cursor.h"

namespace {

struct TLanguages : TMainScreen {                      // a program folder of this test's own
    std::string before = ProgramFolder;
    TLanguages()
    {
        for (const char* name : {"Voxa7_DE.TXT", "Voxa_DE.TX0", "Q7HELPDE.TXT", "Voxa7_EN.TXT", "Voxa_EN.TX0", "Q7HELPEN.TXT"})
            CopyFileBytes(before + name, name);
        for (const char* name : {"Voxa.TXT", "Voxa.TX0", "Q7HELP.TXT"}) CopyFileBytes(before + name, name);
        ProgramFolder = DataFolder;
        LoadProgramTexts("Voxa.TX0");
    }
    ~TLanguages()
    {
        ProgramFolder = before;
        LoadProgramTexts(ProgramFolder + "Voxa.TX0");
        LoadMenuTexts(ProgramFolder + "Voxa.TXT");
        SetSystemWords("de");
    }
    static void choose(void (*menu)(), int entry)
    {
        CursorX = 300, CursorY = 300;
        ChooseEntry(entry);
        menu();
        CHECK(Script::Done());
    }
    static int LanguageNumber() { return GetParam(GeneralBlock).LanguageNumber; }
};

}  // namespace

TEST_CASE_FIXTURE(TLanguages, "menus, messages, help and the system's words change with the language, and back")
{
    const auto german = ReadWholeFile("Q7HELP.TXT");
    choose(ChooseLanguage, 2);
    CHECK(LanguageNumber() == 2);
    CHECK(GetProgramText(13) == "Width");
    CHECK(ReadMenuPage(0)[0].text == "File");
    CHECK(ReadWholeFile("Q7HELP.TXT") == ReadWholeFile("Q7HELPEN.TXT"));
    Script::PressButton("Yes");
    CHECK(AskYesNo("?"));

    choose(ChooseLanguage, 1);
    CHECK(LanguageNumber() == 0);
    CHECK(GetProgramText(13) == "Breite");
    CHECK(ReadMenuPage(0)[0].text == "Datei");
    CHECK(ReadWholeFile("Q7HELP.TXT") == german);
    Script::PressButton("Ja");
    CHECK(AskYesNo("?"));
}

TEST_CASE_FIXTURE(TLanguages, "a language that only has some files leaves the others, and a full disk leaves all")
{
    const auto menus = ReadWholeFile("Voxa.TXT");
    WriteWholeFile("Voxa_EN.TX0", "too short");
    DeleteFileIfThere("Voxa7_EN.TXT");
    choose(ChooseLanguage, 2);
    CHECK(LanguageNumber() == 2);
    CHECK(GetProgramText(13) == "Breite");
    CHECK(ReadWholeFile("Voxa.TXT") == menus);
    {
        const TFullDisk full(1000);
        choose(ChooseLanguage, 1);
    }
    CHECK(LanguageNumber() == 2);
    CHECK(GetProgramText(13) == "Breite");
    ErrorCode = 0;
}

TEST_CASE_FIXTURE(TLanguages, "shorter menus come and go, in the chosen language")
{
    choose(ChooseLanguage, 2);
    const auto standard = ReadWholeFile("Voxa.TXT");
    const auto menusOf = [](std::string_view first) { return std::string(first) + std::string(2000 - first.size(), ' '); };
    for (const char* name : {"Voxa7_-S.TXT", "Voxa7__S.TXT", "Voxa7_-F.TXT"}) WriteWholeFile(name, menusOf(name));        // F counts with "_" only
    choose(ChooseMenuVariant, 2);
    CHECK(ReadWholeFile("Voxa.TXT") == menusOf("Voxa7_-S.TXT"));
    CHECK(WorkModeSuffix() == " (label)");
    choose(ChooseMenuVariant, 1);
    CHECK(ReadWholeFile("Voxa.TXT") == standard);
    CHECK(WorkModeSuffix() == "");
}
