#include "text/missing_fonts.h"

#include <algorithm>
#include <map>
#include <set>

#include "fonts/font_list.h"
#include "fonts/hze_font.h"
#include "services/current_command.h"
#include "services/logged_files.h"
#include "services/program_texts.h"
#include "store/redraw.h"
#include "text/text_layout.h"
#include "text/text_options.h"
#include "ui/main_window.h"
#include "ui/widgets/status_line.h"

static bool FontThere(std::string_view name) { return !name.empty() && LoadTextFont(name); }

bool RequireFonts(std::span<const TTextSlot> texts)
{
    std::set<std::string> missing;
    for (const auto& [line, frame] : texts)
        if (TextHasStrokes(line) && !LoadTextFont(std::string_view(line.font))) missing.insert(FontFileName(std::string_view(line.font)));
    if (missing.empty()) return true;
    std::string names;
    for (const auto& name : missing) names += name + "\r\n";
    InfoBox(names + TextLines({6640, 6641, 6642}));
    return Fail(ErrorAborted);
}

bool ReplaceMissingFonts(std::span<TTextSlot> texts)
{
    constexpr int notFound = 1809, cancel = 29;
    std::map<std::string, std::string> chosen;
    for (auto& [line, frame] : texts) {
        const auto missing = line.font.str();
        if (FontThere(missing)) continue;
        while (!FontThere(chosen[missing])) {
            ReadFontList();                   // made anew now, its words in the status line don't take the place of these
            PrintStatusLine(0, line.text);
            PrintStatusLine(1, "Font \"" + missing + "\" " + GetProgramText(notFound));
            AlertSound();
            chosen[missing] = FontNameForText(ChooseFont(missing, line.text));
            if (chosen[missing].empty() && (CloseRequested || AskYesNoText(cancel))) return RefreshStatusLine(), false;
        }
        line.font = chosen[missing];
    }
    if (!chosen.empty()) RefreshStatusLine();
    return true;
}

void ReplaceMissingFontsOfDrawing()
{
    auto store = ReadTextStore();
    if (std::ranges::all_of(store.lines, [](const TTextSlot& slot) { return FontThere(slot.line.font); }) || !ReplaceMissingFonts(store.lines)) return;
    WriteTextStore(store);
    WarnOfMissingGlyphs(store.lines);
    RedrawInMode(ModeDrawing);
}
