#include "tools/contact_lines.h"

#include <algorithm>
#include <string_view>

#include "services/parameter_store.h"

TContactLines ReadContactLines()
{
    const auto block = GetParam(ContactLinesBlock);
    std::string_view text(block.begin(), std::ranges::find(block, '\0'));
    const auto nextLine = [&] {
        text.remove_prefix(std::min(text.find_first_not_of("\r\n"), text.size()));
        const auto line = text.substr(0, text.find_first_of("\r\n"));
        text.remove_prefix(line.size());
        return std::string(line);
    };
    if (text.starts_with('I') || text.starts_with('i')) nextLine();        // a heading
    TContactLines lines;
    std::ranges::generate(lines, nextLine);
    return lines;
}
