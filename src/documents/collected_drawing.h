// What the chosen layers send out, collected: a drawing as it is. A job (collected_job.h) is made of the same pieces.
// False: nothing goes out, and the user knows why.
#pragma once
#include <span>
#include <vector>

#include "services/vector_records.h"
#include "store/text_store.h"
#include "store/tool_table.h"

struct TCollection {
    TTextStore texts;                         // of the whole drawing
    TToolTable tools;
    TVectorArray records = {};                // that go out
    std::vector<size_t> textsInIt = {};       // by their places in the store
};
bool CollectDrawing(TCollection& out, const std::vector<TVectorArray>& drawing, std::span<const int> layers);

std::vector<size_t> TextsOfLayer(const TTextStore& texts, int layer);
bool AppendTexts(TCollection& out, const std::vector<size_t>& texts);
void AppendRecords(TCollection& out, std::span<const TVectorRecord> layer);
void KeepNumber(TCollection& out, size_t start, int layer);          // in the heads of the paths from there on
