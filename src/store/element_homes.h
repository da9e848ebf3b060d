// Which layer an element belongs to while it lies in none: selected, parked or cut, it is in a file of its own. A note
// beside that file keeps the layer, and the place that each element has among all of it, selected or not. So it goes back
// to where it was: the order in a layer is that in which parts are cut, and in which objects shape the relief.
#pragma once
#include <limits>
#include <optional>
#include <string_view>
#include <vector>

#include "services/vector_records.h"
#include "store/file_changes.h"

constexpr int NoPlace = std::numeric_limits<int>::max();  // a new element: it goes to the layer's end
constexpr int EndOfLayer = NoPlace - 1;        // there, too, but it has been in the drawing before
using TPlaces = std::vector<int>;             // one for each element, and for each record between elements

struct THome {
    int layer = 0;
    TPlaces places;
    std::vector<size_t> checksums;            // of the elements, as some may be gone or changed by the time they go back
    int paths = 0;                            // in the layer, when elements were cut or copied there: with others the places no longer count
};
THome HomeOf(int layer, const TVectorArray& elements, const TPlaces& places);
enum TOrigin { SomeAreNew, AllMadeOfThem };   // of elements that weren't there before
TPlaces PlacesOf(const TVectorArray& elements, const THome& home, TOrigin origin = SomeAreNew);          // of all that are left

std::string HomeNoteName(std::string_view file);
std::optional<THome> ReadHome(std::string_view file);      // nothing: no elements of the drawing are in there
TFileContent HomeNote(std::string_view file, const std::optional<THome>& home);

// The layer with the elements in their places. Others that belong there, too, are still away.
TVectorArray WithElementsBack(const TVectorArray& layer, const TVectorArray& elements, const TPlaces& places, TPlaces away = {});
TPlaces NumbersOf(const TVectorArray& elements);           // 0, 1, 2 and so on
// From numbers among the others to places among all, with those that are away, too.
TPlaces PlacesInLayer(TPlaces numbers, TPlaces away);
