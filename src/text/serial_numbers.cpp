#include "text/serial_numbers.h"

#include <map>
#include <string>

#include "store/text_store.h"
#include "store/undo.h"
#include "text/text_layout.h"

void CountSerialNumbersOn(const std::vector<size_t>& texts)
{
    if (texts.empty()) return;
    auto store = ReadTextStore();
    std::vector<TTextLineRecord*> lines;
    for (const size_t text : texts) lines.push_back(&store.lines.at(text).line);
    const auto before = store.lines;
    AdvanceSerialNumbers(lines, store.header.serialStart);
    std::map<std::string, std::string> counted;
    for (const size_t text : texts) store.lines[text].frame = LayoutTextLine(store.header, store.lines[text].line);
    for (size_t i = 0; i < before.size(); i++) {
        const auto was = before[i].line.text.str(), is = store.lines[i].line.text.str();
        was == is ? void(counted.emplace(was, is)) : void(counted[was] = is);
    }
    if (WriteTextStore(store)) ChangeTextsInHistory(counted);
}
