#include "store/selected_texts.h"

#include <algorithm>
#include <utility>

#include "services/program_texts.h"
#include "store/selection.h"
#include "store/undo.h"

static std::vector<TTextSlot*> SelectedIn(TTextStore& store)
{
    std::vector<TTextSlot*> texts;
    const int layer = LayerOfSelection();
    for (size_t i = size_t(FirstSelectedText()); i > 0 && i <= store.lines.size(); i++)
        if (auto& slot = store.lines[i - 1]; slot.line.layer == layer && TextLineHasText(slot.line)) texts.push_back(&slot);
    return texts;
}

std::vector<TTextSlot> SelectedTexts()
{
    auto store = ReadTextStore();
    std::vector<TTextSlot> texts;
    for (const auto* slot : SelectedIn(store)) texts.push_back(*slot);
    return texts;
}

int UndoOfSelection() { return SelectedTexts().empty() ? 0 : UndoTexts; }

bool DeleteSelectedTexts()
{
    auto store = ReadTextStore();
    const auto texts = SelectedIn(store);
    for (auto* slot : texts) slot->line.text = {};
    return texts.empty() || (WriteTextStore(store) && CompactTextStoreFile());
}

int AddTexts(std::vector<TTextSlot> texts, int layer)
{
    constexpr int tooManyTexts = 1920;
    if (texts.empty()) return 0;
    auto store = ReadTextStore();
    std::erase_if(store.lines, [](const TTextSlot& slot) { return !TextLineHasText(slot.line); });
    if (store.lines.size() + texts.size() > MaxTextLines) {
        InfoBox(GetProgramText(tooManyTexts));
        return 0;
    }
    const int first = int(store.lines.size()) + 1;
    for (auto& slot : texts) slot.line.layer = int16_t(layer);
    store.lines.insert(store.lines.end(), texts.begin(), texts.end());
    if (!WriteTextStore(store)) return 0;
    LoadTextStoreHeader();
    return first;
}
