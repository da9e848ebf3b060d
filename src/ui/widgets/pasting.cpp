#include "ui/widgets/pasting.h"

#include <algorithm>

#include "platform/character_set.h"
#include "platform/clipboard.h"
#include "platform/text.h"
#include "services/program_texts.h"

std::string ClipboardLine()
{
    constexpr int foreignCharacters = 5751, questionMarks = 5752;
    auto utf8 = ClipboardUtf8();
    utf8.resize(std::min(utf8.find_first_of("\r\n"), utf8.size()));
    auto text = TextFromUtf8(utf8);
    std::erase_if(text, [](char c) { return uint8_t(c) < 32; });
    if (!FitsCharacterSet(utf8)) InfoBox(TextLines({foreignCharacters, questionMarks}) + "\r\n" + text);
    return text;
}
