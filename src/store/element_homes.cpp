#include "store/element_homes.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <set>
#include <span>
#include <string>
#include <utility>

#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/whole_files.h"
#include "store/elements.h"
#include "store/file_contents.h"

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

// Each takes the last place of its share, whether they are fewer now or more: a part comes loose with its last contour.
void Distribute(TPlaces& places, std::span<const size_t> changed, TPlaces left)
{
    if (left.size() != changed.size()) std::ranges::sort(left);          // else they were changed one by one
    for (size_t i = 0; i < changed.size() && !left.empty(); i++) places[changed[i]] = left[((i + 1) * left.size() - 1) / changed.size()];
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
        Distribute(places, std::span(changed).subspan(i, next - i), left);
    }
}

void PlaceInOrder(TPlaces& places, const std::vector<size_t>& changed, const std::vector<bool>& back, const THome& home)
{
    TPlaces left;
    for (size_t i = 0; i < back.size(); i++)
        if (!back[i]) left.push_back(home.places[i]);
    Distribute(places, changed, left);
}

// Pieces of one element share its place.
void SortPlaces(TPlaces& places)
{
    std::ranges::sort(places);
    places.erase(std::ranges::unique(places).begin(), places.end());
}

// The places of those that are gone count no longer.
void CloseGaps(TPlaces& places, const THome& home)
{
    const std::set<int> kept(places.begin(), places.end());
    auto gone = home.places;
    std::erase_if(gone, [&](int place) { return place >= EndOfLayer || kept.contains(place); });
    SortPlaces(gone);
    for (int& place : places)
        if (place < EndOfLayer) place -= int(std::ranges::lower_bound(gone, place) - gone.begin());
}

// Nothing comes between the records that tell a path's tool.
bool SplitsHead(const TVectorArray& layer, size_t at)
{
    const auto isHead = [](const TVectorRecord& r) { return IsPathHeadKind(r.kind) && r.kind != KindPathEnd; };
    return at > 0 && isHead(layer[at - 1]) && isHead(layer[at]);
}

}  // namespace

THome HomeOf(int layer, const TVectorArray& elements, const TPlaces& places) { return {layer, places, ChecksumsOf(elements)}; }

TPlaces PlacesOf(const TVectorArray& elements, const THome& home, TOrigin origin)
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
    const bool changedOneByOne = checksums.size() == home.checksums.size();
    if (changedOneByOne || origin == AllMadeOfThem) PlaceInOrder(places, changed, back, home);
    else PlaceBetweenNeighbours(places, changed, cameFrom, back, home);
    CloseGaps(places, home);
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
    if (next < end && *next == '+') next++, home.paths = read(0);
    while (next < end) {
        home.places.push_back(read(NoPlace));
        home.checksums.push_back(read(size_t(0)));
    }
    return home;
}

TFileContent HomeNote(std::string_view file, const std::optional<THome>& home)
{
    if (!home) return {HomeNoteName(file), std::string(NoHome)};
    TFileContent note{HomeNoteName(file), std::to_string(home->layer)};
    if (home->paths > 0) note.bytes += '+' + std::to_string(home->paths);
    for (size_t i = 0; i < home->places.size(); i++) note.bytes += ' ' + std::to_string(home->places[i]) + ' ' + std::to_string(home->checksums[i]);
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
        whole.insert(whole.end(), from.begin() + first, from.begin() + end);
    };
    size_t taken = 0;
    auto gap = away.begin();
    auto next = returning.begin();
    for (int place = 0; taken < layer.size() && next != returning.end() && next->place != NoPlace; place++) {
        if (next->place <= place && !SplitsHead(layer, taken)) {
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

TPlaces PlacesInLayer(TPlaces numbers, TPlaces away)
{
    SortPlaces(away);
    for (size_t i = 0; i < away.size(); i++) away[i] -= int(i);          // the first number that it pushes back
    for (int& number : numbers)
        if (number < EndOfLayer) number += int(std::ranges::upper_bound(away, number) - away.begin());
    return numbers;
}
