#include "reliefobjects/object_storing.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "reliefobjects/object_grids.h"
#include "reliefobjects/recompute.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "store/redraw.h"
#include "vectorops/profiles/project_profiles.h"

namespace {

constexpr size_t LongestLine = 255;
constexpr int TextLineTooLong = 4453, TextNoNumberLeft = 4454, TextBeside = 6714;

bool FitIntoLine(TReliefObject& object)
{
    if (ShortenLine(object)) return true;
    if (ErrorCode == 0) ErrorBox(TextLineTooLong);
    return false;
}

bool SameBytes(std::span<const TVectorRecord> a, std::span<const TVectorRecord> b)
{
    return a.size() == b.size() && std::memcmp(a.data(), b.data(), a.size_bytes()) == 0;
}

bool Replace(TReliefObject& object)
{
    const auto layer = ReadObjectLayer();
    if (object.place >= layer.objects.size() || layer.objects[object.place].number != object.number) return false;
    const auto element = StoredElement(object);
    const auto line = PropertyLineOf(object);
    const auto now = layer.lines.find(object.number);
    const bool changed = now == layer.lines.end() || now->second != line || !SameBytes(element, layer.element(object.place));
    if (!object.goesLast || !changed) return ChangeObjects({WithElement(layer, object.place, element), {{object.number, line}}, object.poolRecords});
    auto records = WithElement(layer, object.place, {});
    Append(records, element);
    object.place = layer.objects.size() - 1;
    return ChangeObjects({std::move(records), {{object.number, line}}, object.poolRecords});
}

bool Append(TReliefObject& object)
{
    auto layer = ReadObjectLayer();
    object.number = NextObjectNumber();
    object.place = layer.objects.size();
    const auto element = StoredElement(object);
    Append(layer.records, element);
    if (object.number == NoObject) ErrorBox(TextNoNumberLeft);
    else if (ChangeObjects({std::move(layer.records), {{object.number, PropertyLineOf(object)}}, object.poolRecords})) return true;
    object.number = 0;
    return false;
}

bool Add(TReliefObject& object)
{
    if (!object.IsActive()) return Append(object);
    auto relief = ReliefToShape(ReliefFileName);
    const auto grid = GridOfObject(object, relief, KeepAsPreview);
    TellObjectProblem(object);
    if (!grid || !Append(object)) return false;
    KeepReliefObjectBackup(object.number);
    CombineGrids(relief, *grid, object.combineMode);
    StoreShapedRelief(relief, false);
    RefreshView();
    if (std::ranges::all_of(grid->cells, [](int16_t cell) { return IsEmptyCell(cell); })) InfoBox(GetProgramText(TextBeside));
    return true;
}

}  // namespace

// A long path would push the values behind it out of the line. In the project folder the bare name is enough.
bool ShortenLine(TReliefObject& object)
{
    TPropertyValues line;
    object.Values(line);
    for (auto* name : line.Files()) {
        if (PropertyLineOf(object).size() <= LongestLine) return true;
        const auto copy = TakeIntoProject(*name);
        if (copy.empty()) return false;
        *name = copy;
    }
    return PropertyLineOf(object).size() <= LongestLine;
}

bool StoreReliefObject(TReliefObject& object)
{
    ErrorCode = 0;
    if (object.contours.empty() || !FitIntoLine(object) || !(object.number > 0 ? Replace(object) : Add(object))) return false;
    object.poolRecords = 0;
    return true;
}

bool StoreObjectValues(TReliefObject& object) { return FitIntoLine(object) && WriteObjectProperties(object.number, PropertyLineOf(object)); }

void TellObjectProblem(const TReliefObject& object)
{
    if (!object.problem.empty()) InfoBox(object.problem);
}
