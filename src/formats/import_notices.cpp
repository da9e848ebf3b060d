#include "formats/import_notices.h"

#include <algorithm>

#include "formats/format_text.h"
#include "services/program_texts.h"

void TImportNotices::add(int message, std::string_view item)
{
    constexpr size_t mostItems = 12, longestItem = 31;
    auto notice = std::ranges::find(notices, message, &TNotice::message);
    if (notice == notices.end()) notice = notices.insert(notice, {message});
    item = item.substr(0, longestItem);
    if (item.empty() || std::ranges::find(notice->items, item) != notice->items.end()) return;
    if (notice->items.size() < mostItems) notice->items.emplace_back(item);
    else notice->more = true;
}

std::string TImportNotices::text() const
{
    constexpr int messagePleaseCheck = 6352;
    std::string text;
    for (const auto& notice : notices) {
        std::string list;
        for (const auto& item : notice.items) list += (list.empty() ? " " : ", ") + Printable(item);
        AddLine(text, GetProgramText(notice.message) + list + (notice.more ? ", ..." : ""));
    }
    return text.empty() ? text : text + GetProgramText(messagePleaseCheck);
}
