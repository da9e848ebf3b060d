#include "store/element_homes.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <string>
#include <utility>

#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/whole_files.h"
#include "store/elements.h"

namespace {

constexpr std::string_view NoHome = "-";      // an empty note may be what a power cut has left of one

std::vector<size_t> ChecksumsOf(const TVectorArray& elements)
{
    std::vector<size_t> checksums;
    for (size_t first = 0, end; first < elements.size(); first = end) {
        end = ElementEnd(elements, first);
        const std::string_view bytes(reinterpret_cast<const char*>(&elements[first]), (end - first) * sizeof(TVectorRecord));
        checksums.push_back(std::hash<std::string_view>()(bytes));
    }
    return checksums;
}

// What an element was split into, or what became of several, has the same neighbours; others are new.
void PlaceBetweenNeighbours(TPlaces& places, const std::vector<size_t>& changed, const std::vector<size_t>& cameFrom, const std::vector<bool>& back,
                            const THome& home)
{
    for (size_t i = 0, next; i < changed.size(); i = next) {
        for (next = i + 1; next < changed.size() && changed[next] == changed[next - 1] + 1;) next++;
        const size_t first = changed[i], behind = changed[next - 1] + 1;
        const size_t from = first > 0 ? cameFrom[first - 1] + 1 : 0, to = behind < places.size() ? cameFrom[behind] : back.size();
        TPlaces left;
        for (size_t gone = from; gone < to; gone++)
            if (!back[gone]) left.push_back(home.places[gone]);
        for (size_t k = first; k < behind && !left.empty(); k++) places[k] = left[std::min(k - first, left.size() - 1)];
    }
}

// Pieces of one element share its place.
void SortPlaces(TPlaces& places)
{
    std::ranges::sort(places);
    places.erase(std::ranges::unique(places).begin(), places.end());
}

}  // namespace

THome HomeOf(int layer, const TVectorArray& elements, const TPlaces& places) { return {layer, places, ChecksumsOf(elements)}; }

TPlaces PlacesOf(const TVectorArray& elements, const THome& home)
{
    const auto checksums = ChecksumsOf(elements);
    std::map<size_t, std::vector<size_t>> known;           // the last one first
    for (size_t i = home.checksums.size(); i-- > 0;) known[home.checksums[i]].push_back(i);
    std::vector<bool> back(home.checksums.size());
    TPlaces places(checksums.size(), NoPlace);
    std::vector<size_t> changed, cameFrom(checksums.size());
    for (size_t i = 0; i < checksums.size(); i++) {
        const auto found = known.find(checksums[i]);
        if (found == known.end() || found->second.empty()) {
            changed.push_back(i);
            continue;
        }
        places[i] = home.places[found->second.back()];
        cameFrom[i] = found->second.back();
        back[found->second.back()] = true;
        found->second.pop_back();
    }
    if (checksums.size() != home.checksums.size()) {
        PlaceBetweenNeighbours(places, changed, cameFrom, back, home);
        return places;
    }
    auto next = changed.begin();                           // none came or went: these were changed one by one
    for (size_t i = 0; i < back.size(); i++)
        if (!back[i]) places[*next++] = home.places[i];
    return places;
}

std::string HomeNoteName(std::string_view file) { return ReplaceExtension(file, ".LAY"); }

std::optional<THome> ReadHome(std::string_view file)
{
    if (FileByteSize(HomeNoteName(file)) == 0) return {};
    const auto text = ReadWholeFile(HomeNoteName(file));
    if (text == NoHome) return {};
    const char *next = text.data(), *const end = next + text.size();
    const auto read = [&]<class T>(T number) {
        while (next < end && *next == ' ') next++;
        const auto result = std::from_chars(next, end, number);
        next = result.ec == std::errc() ? result.ptr : end;
        return number;
    };
    THome home{std::clamp(read(0), 0, LayerCount - 1)};
    while (next < end) {
        home.places.push_back(read(NoPlace));
        home.checksums.push_back(read(size_t(0)));
    }
    return home;
}

TFileContent HomeNote(std::string_view file, const std::optional<THome>& home)
{
    if (!home) return {HomeNoteName(file), std::string(NoHome)};
    TFileContent note{HomeNoteName(file), home ? std::to_string(home->layer) : ""};
    for (size_t i = 0; home && i < home->places.size(); i++)
        note.bytes += ' ' + std::to_string(home->places[i]) + ' ' + std::to_string(home->checksums[i]);
    return note;
}

TVectorArray WithElementsBack(const TVectorArray& layer, const TVectorArray& elements, const TPlaces& places, TPlaces away)
{
    struct TReturning { int place; size_t first, end; };
    std::vector<TReturning> returning;
    for (size_t first = 0, end; first < elements.size(); first = end) {
        end = ElementEnd(elements, first);
        returning.push_back({places.size() > returning.size() ? places[returning.size()] : NoPlace, first, end});
    }
    std::ranges::sort(returning, {}, [](const TReturning& r) { return std::pair(r.place, r.first); });
    SortPlaces(away);

    TVectorArray whole;
    whole.reserve(layer.size() + elements.size());
    const auto append = [&](const TVectorArray& from, size_t first, size_t end) {
        whole.insert(whole.end(), from.begin() + ptrdiff_t(first), from.begin() + ptrdiff_t(end));
    };
    size_t taken = 0;
    auto gap = away.begin();
    auto next = returning.begin();
    for (int place = 0; taken < layer.size() && next != returning.end() && next->place != NoPlace; place++) {
        if (next->place <= place) {
            append(elements, next->first, next->end);
            const int filled = next->place;
            if (++next != returning.end() && next->place == filled) place--;
        } else if (gap != away.end() && *gap <= place) {
            ++gap;
        } else {
            const size_t end = ElementEnd(layer, taken);
            append(layer, std::exchange(taken, end), end);
        }
    }
    append(layer, taken, layer.size());
    for (; next != returning.end(); ++next) append(elements, next->first, next->end);
    return whole;
}

TPlaces NumbersOf(const TVectorArray& elements)
{
    TPlaces numbers;
    for (size_t first = 0; first < elements.size(); first = ElementEnd(elements, first)) numbers.push_back(int(numbers.size()));
    return numbers;
}

TPlaces PlacesInLayer(const TPlaces& numbers, TPlaces away)
{
    SortPlaces(away);
    TPlaces places;
    auto gap = away.begin();
    for (const int number : numbers) {                     // they rise
        while (gap != away.end() && *gap != NoPlace && *gap <= number + int(gap - away.begin())) ++gap;
        places.push_back(number + int(gap - away.begin()));
    }
    return places;
}
