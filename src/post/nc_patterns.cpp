#include "post/nc_patterns.h"

namespace {

constexpr std::string_view Bar = " | ";

void WritePatternBlock(TNcBlockWriter& nc, std::string_view pattern)
{
    std::string block;
    bool raw = false, line = false;
    while (!pattern.empty()) {
        const auto open = std::min(pattern.find('<'), pattern.size());
        block += pattern.substr(0, open);
        if (open == pattern.size()) break;
        const auto close = pattern.find('>', open);
        auto name = pattern.substr(open + 1, close - open - 1);
        pattern.remove_prefix(close + 1);

        if (name == "raw") raw = true;
        else if (name == "line") line = true;
        else if (name.starts_with("if ")) {
            if (!FindByName(NcConditions, name.substr(3))->holds(nc)) return;
        } else if (name.starts_with("unless ")) {
            if (FindByName(NcConditions, name.substr(7))->holds(nc)) return;
        } else {
            const auto* word = FindByName(NcWords, name);
            if (word->text) block += word->text(nc);
            else word->action(nc);
        }
    }
    if (line) block += "\r\n";
    if (raw || line) AppendNcText(nc, block);
    else WriteNcBlock(nc, block);
}

}  // namespace

void WriteNcBlocks(TNcBlockWriter& nc, const TNcPattern& pattern)
{
    for (auto rest = pattern.text;;) {
        const auto end = rest.find(Bar);
        WritePatternBlock(nc, rest.substr(0, end));
        if (end == rest.npos) return;
        rest.remove_prefix(end + Bar.size());
    }
}

void WriteNcBlocks(TNcBlockWriter& nc, std::initializer_list<TBlockTable> tables)
{
    for (const auto table : tables)
        if (const auto blocks = table(nc.Dialect); !blocks.text.empty()) return WriteNcBlocks(nc, blocks);
}
