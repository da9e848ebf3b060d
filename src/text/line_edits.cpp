#include "text/line_edits.h"

#include <algorithm>

#include "fonts/hze_font.h"
#include "services/program_texts.h"
#include "store/text_store.h"
#include "store/undo.h"
#include "text/text_blocks.h"
#include "text/text_layout.h"
#include "ui/main_window.h"

namespace {

constexpr size_t LongestText = 100;

TTextLineRecord& At(TTextStore& store, int number) { return store.lines[number - 1].line; }
bool Exists(const TTextStore& store, int number) { return number >= 1 && number <= int(store.lines.size()); }

void PutBelow(TTextStore& store, int number)              // the line above it
{
    const auto place = NextLinePosition(At(store, number - 1), At(store, number));
    At(store, number).x = place.x;
    At(store, number).y = place.y;
}

bool Store(TTextStore& store, int first, int last)        // lines whose frames are to be found again
{
    for (int n = first; n <= last; n++) store.lines[n - 1].frame = LayoutTextLine(store.header, At(store, n));
    TakeUndoSnapshot(UndoTexts);
    if (!WriteTextStore(store)) return false;
    CurrentTextStoreHeader.lineCount = int16_t(store.lines.size());
    return true;
}

bool RoomForOneMore(const TTextStore& store)
{
    if (store.lines.size() < MaxTextLines) return true;
    ErrorBox(MessageTooManyLines);
    return false;
}

// The text goes to the line above, and the rest of the block moves up.
TTextPlace Join(TTextStore& store, int number, int last)
{
    auto& above = At(store, number - 1);
    const std::string_view text = At(store, number).text;
    const int place = int(above.text.size());
    if (above.text.size() + text.size() > LongestText) {
        SignalBeep();
        return {};
    }
    above.text = above.text.str() + std::string(text);
    store.lines.erase(store.lines.begin() + number - 1);
    for (int n = number; n < last; n++) PutBelow(store, n);
    return Store(store, number - 1, std::max(last - 1, number - 1)) ? TTextPlace{number - 1, place} : TTextPlace{};
}

}  // namespace

TTextPlace SplitTextLine(TTextPlace at)
{
    auto store = ReadTextStore();
    if (!Exists(store, at.line) || !RoomForOneMore(store)) return {};
    const auto block = FindTextBlock(at.line, true);
    const auto text = At(store, at.line).text.str();
    const auto split = std::min(size_t(at.character), text.size());

    auto added = store.lines[at.line - 1];
    At(store, at.line).text = text.substr(0, split);
    added.line.text = text.substr(split);
    store.lines.insert(store.lines.begin() + at.line, added);
    for (int n = at.line + 1; n <= block.last + 1; n++) PutBelow(store, n);
    return Store(store, at.line, block.last + 1) ? TTextPlace{at.line + 1, 0} : TTextPlace{};
}

TTextPlace JoinWithPreviousTextLine(int number)
{
    auto store = ReadTextStore();
    if (number < 2 || !Exists(store, number)) return {};
    auto block = FindTextBlock(number, true);
    const bool begins = block.first == number;
    if (TextLineHasText(At(store, number)) && (!TextBlockMode || begins)) return {};
    return Join(store, number, begins ? number : block.last);
}

TTextPlace JoinWithNextTextLine(int number)
{
    auto store = ReadTextStore();
    const auto block = FindTextBlock(number, true);
    if (number < 2 || number >= block.last) return {};
    return Join(store, number + 1, block.last);
}

TTextPlace AddTextLine(int like)
{
    auto store = ReadTextStore();
    if (!RoomForOneMore(store)) return {};
    const bool hasModel = Exists(store, like);
    const auto model = hasModel ? store.lines[like - 1] : TTextSlot{DefaultTextLine(), {}};
    store.lines.push_back(model);
    const int number = int(store.lines.size());
    auto& added = At(store, number);
    added.text = "";
    added.font = std::string(FontForNewText(added.font));
    const auto place = NextLinePosition(model.line, added);
    if (hasModel) added.x = place.x, added.y = place.y;
    return Store(store, number, number) ? TTextPlace{number, 0} : TTextPlace{};
}

TTextPlace DeleteTextLine(int number)
{
    auto store = ReadTextStore();
    if (!Exists(store, number)) return {};
    store.lines.erase(store.lines.begin() + number - 1);
    return Store(store, 1, 0) ? TTextPlace{std::max(number - 1, 1), 0} : TTextPlace{};
}
