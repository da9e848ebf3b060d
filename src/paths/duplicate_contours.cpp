#include "paths/duplicate_contours.h"

#include <algorithm>
#include <bit>
#include <numeric>
#include <span>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "paths/orientation.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/redraw.h"

namespace {

using TElement = std::span<const TVectorRecord>;

// From one contour start to the next. A start without a point behind it is no element.
std::vector<TElement> ElementsOf(std::span<const TVectorRecord> records)
{
    std::vector<TElement> elements;
    size_t first = records.size();
    bool hasPoints = false;
    for (size_t i = 0; i <= records.size(); i++) {
        const int kind = i < records.size() ? records[i].kind : int(KindContour);
        if (kind == KindContour) {
            if (hasPoints) elements.push_back(records.subspan(first, i - first));
            first = i;
            hasPoints = false;
        } else if (first < i && (kind == KindPoint || kind == KindLine)) hasPoints = true;
    }
    return elements;
}

float DepthOf(const TVectorRecord& record) { return record.kind == KindLine ? +record.z : -1; }

uint64_t SignatureOf(TElement element)
{
    uint64_t signature = element.size();
    for (const auto& r : element)
        for (const float value : {+r.x, +r.y, DepthOf(r)})    // equal numbers have equal bits once -0 is 0
            signature = (signature ^ std::bit_cast<uint32_t>(value + 0.0f)) * 0x9E3779B97F4A7C15u + (signature >> 29);
    return signature;
}

// At other depths it is another pass.
bool SamePlaces(TElement a, TElement b)
{
    const auto same = [](const auto& p, const auto& q) { return p.x == q.x && p.y == q.y && DepthOf(p) == DepthOf(q); };
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), same);
}

std::vector<int> TimesDrawn(TVectorArray& records, bool eitherWay)
{
    TVectorArray kept;
    kept.reserve(records.size());
    std::vector<int> times;
    std::unordered_multimap<uint64_t, std::pair<TElement, size_t>> seen;
    const auto placeOf = [&](TElement element) {
        const auto [from, to] = seen.equal_range(SignatureOf(element));
        const auto same = std::find_if(from, to, [&](const auto& other) { return SamePlaces(element, other.second.first); });
        return same == to ? times.size() : same->second.second;
    };
    for (const auto element : ElementsOf(records)) {
        auto place = placeOf(element);
        if (place == times.size() && eitherWay) place = placeOf(ReversedContours({element.begin(), element.end()}));
        if (place < times.size()) {
            times[place]++;
            continue;
        }
        seen.emplace(SignatureOf(element), std::pair(element, place));
        times.push_back(1);
        Append(kept, element);
    }
    if (!times.empty()) records = std::move(kept);
    return times;
}

}  // namespace

int RemoveDuplicates(TVectorArray& records)
{
    const auto times = TimesDrawn(records, false);
    return std::accumulate(times.begin(), times.end(), 0) - int(times.size());
}

std::vector<int> RemoveRepeatedLines(TVectorArray& records)
{
    auto times = TimesDrawn(records, true);
    if (times.empty()) records.clear();       // starts without a line
    return times;
}

void RemoveDuplicateContours(std::string_view file)
{
    ErrorCode = 0;
    auto records = ReadVectorFile(file);
    if (ErrorCode > 0 || records.empty()) return;
    const int removed = RemoveDuplicates(records);
    if (!WriteVectorFile(file, records)) return;
    RedrawCurrentGraphic();
    if (removed > 0) InfoBox(GetProgramText(5202) + ' ' + std::to_string(removed));
}
