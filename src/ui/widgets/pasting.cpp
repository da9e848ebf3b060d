#include "ui/widgets/pasting.h"

#include <algorithm>

#include "platform/character_set.h"
#include "platform/clipboard.h"
#include "platform/text.h"
#include "services/program_texts.h"

std::vector<std::string> ClipboardLines(size_t most)
{
    constexpr int foreignCharacters = 5751, questionMarks = 5752;
    const auto utf8 = ClipboardUtf8();
    std::string_view rest = utf8;
    std::vector<std::string> lines;
    std::string foreign;                      // the first line that has some
    do {
        const auto line = rest.substr(0, rest.find_first_of("\r\n"));
        rest.remove_prefix(line.size());
        rest.remove_prefix(rest.starts_with("\r\n") ? 2 : std::min<size_t>(rest.size(), 1));
        auto& text = lines.emplace_back(TextFromUtf8(line));
        std::erase_if(text, [](char c) { return uint8_t(c) < 32; });
        if (foreign.empty() && !FitsCharacterSet(line)) foreign = text;
    } while (!rest.empty() && lines.size() < most);
    if (!foreign.empty()) InfoBox(TextLines({foreignCharacters, questionMarks}) + "\r\n" + foreign);
    return lines;
}
