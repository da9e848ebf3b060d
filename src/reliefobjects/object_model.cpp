#include "reliefobjects/object_model.h"

#include <algorithm>
#include <cmath>

#include "reliefobjects/kernels/cell_fill.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_storing.h"
#include "screen/menus.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "vectorops/depth_gradients.h"
#include "vectorops/profiles/project_profiles.h"

namespace {

constexpr float SeparatorDepth = -10001;      // of the record that begins the second part
constexpr int TextAccept = 787, TextFile = 1704, TextNotFound = 1809, TextCreate = 1950, TextNoProfile = 2693;

void AppendAsShapes(TVectorArray& element, const TVectorArray& contours, float firstDepth, float laterDepth = PenUpDepth)
{
    for (const auto& r : contours)
        element.push_back(r.kind != KindContour ? r : TVectorRecord{KindPoint, r.x, r.y,
            &r == &contours.front() ? firstDepth : laterDepth});
}

bool KeepsSizes(const TPlaneMap& map)
{
    constexpr double rounding = 1e-5;
    const auto isOne = [](double length) { return std::abs(length - 1) < rounding; };
    return isOne(std::hypot(map.xx, map.yx)) && isOne(std::hypot(map.xy, map.yy)) && std::abs(map.xx * map.xy + map.yx * map.yy) < rounding;
}

}  // namespace

TObjectRow TObjectRow::onlyIf(bool available) &&
{
    if (!available) {
        entry.State |= MenuUnavailable;
        profile = nullptr;
    }
    return std::move(*this);
}

TObjectRow TObjectRow::then(std::function<void()> step) &&
{
    choose = [first = std::move(choose), second = std::move(step)] {
        first();
        second();
    };
    return std::move(*this);
}

TObjectRow TObjectRow::leaving() &&
{
    leaves = true;
    return std::move(*this);
}

std::string TReliefObject::Title() const { return ObjectKindTitle(kind); }
int TReliefObject::AcceptText() const { return number > 0 ? TextAccept : TextCreate; }
std::string TReliefObject::MenuText() const { return MenuTextOfCommand(FindReliefObjectKind(kind)->command); }

bool TReliefObject::Store() { return StoreReliefObject(*this); }

bool TReliefObject::Refuse(std::string_view why)
{
    problem = why;
    return false;
}

std::optional<TProfileTable> TReliefObject::Profile(std::string_view name, float xFactor, float heightFactor)
{
    const auto file = ObjectFile(name);
    if (file.empty()) {
        Refuse(name.empty() ? GetProgramText(TextNoProfile) : FileMissingText(name));
        return {};
    }
    return LoadProfileTable(file, xFactor, heightFactor);
}

std::string ObjectFile(std::string_view name)
{
    if (FileBaseName(name).empty()) return {};
    const auto file = name.starts_with('#') ? ResolveBuiltinProfile(name, CurveDivisions) : ResolveProjectFile(name);
    return !file.empty() && FileByteSize(file) > 1 ? file : "";
}

std::string FileMissingText(std::string_view name) { return GetProgramText(TextFile) + ' ' + std::string(name) + ' ' + GetProgramText(TextNotFound); }

std::string PropertyLineOf(TReliefObject& object)
{
    TPropertyValues line;
    object.Values(line);
    return std::string(FindPropertyKind(object.kind)->code) + ' ' + line.Written();
}

std::string ListNumbers(std::initializer_list<float> values)
{
    std::string text;
    for (const float value : values) text += ' ' + RealToText(0, 3, std::abs(value) < 0.001f ? 0 : value) + ' ';
    return text;
}

void DropHeights(TVectorArray& contours)
{
    for (auto& r : contours)
        if (r.kind == KindLine) r = {KindPoint, r.x, r.y, 0};
}

TVectorArray WithHeights(const TVectorArray& contours, float start, float end)
{
    TVectorArray paths;
    for (auto path : SplitIntoPolylines(contours)) {
        const TVectorArray atPoint{path[0], {KindLine, path[0].x, path[0].y, std::max(start, end)}};
        const bool plain = std::ranges::none_of(path, [](const TVectorRecord& r) { return r.kind == KindLine; });
        if (plain) path = RampedAlongPath(path, start, end).value_or(atPoint);
        Append(paths, path);
    }
    return paths;
}

int ClassesOfContours(const TVectorArray& contours)
{
    int classes = 0;
    for (const auto& points : SplitIntoPolylines(contours)) {
        const auto atStart = [&](const TVectorRecord& r) { return SamePoint(r, points.front()); };
        classes |= std::ranges::all_of(points, atStart) ? SinglePoints : atStart(points.back()) ? ClosedContours : OpenPaths;
    }
    return classes;
}

TVectorArray PlainContours(std::span<const TVectorRecord> records)
{
    TVectorArray contours;
    for (const auto& r : records) {
        const bool continues = ContinuesElement(r.kind);
        if (BeginsContour(r) || (continues && contours.empty())) contours.push_back({KindContour, r.x, r.y, 0});
        else if (continues) contours.push_back(r);
    }
    return contours;
}

TVectorArray StoredElement(const TReliefObject& object)
{
    if (object.contours.empty()) return {};
    TVectorArray element;
    AppendAsShapes(element, object.contours, PenUpDepth);
    const bool eachIsAPart = object.kind == ObjectGuideCurves;     // in drawings the middle curve has a separator of its own
    AppendAsShapes(element, object.secondPart, SeparatorDepth, eachIsAPart ? SeparatorDepth : PenUpDepth);
    element.front().kind = KindContour;
    element.front().z = ObjectNumberInZ(0, object.number);
    return element;
}

void TakeStoredElement(TReliefObject& object, std::span<const TVectorRecord> element)
{
    const auto separator = std::ranges::find_if(element, [](const TVectorRecord& r) { return r.kind == KindPoint && r.z == SeparatorDepth; });
    object.contours = PlainContours({element.begin(), separator});
    object.secondPart = PlainContours({separator, element.end()});
}

std::unique_ptr<TReliefObject> LoadReliefObject(std::span<const TVectorRecord> element, std::string_view line)
{
    auto object = NewReliefObject(KindOfPropertyLine(line));
    if (!object || element.empty()) return {};
    object->number = ObjectNumberOfZ(element.front().z);
    TakeStoredElement(*object, element);
    const auto stored = ValuesOfLine(line, FindPropertyKind(object->kind)->code);
    if (TPropertyValues values(stored); !stored.empty()) object->Values(values);
    return object;
}

TMovedProperties MovedPropertyLine(std::string_view line, std::span<const TVectorRecord> element, const TPlaneMap& map)
{
    const auto object = LoadReliefObject(element, line);
    if (!object) return {std::string(line)};
    const auto before = PropertyLineOf(*object);
    for (auto* part : {&object->contours, &object->secondPart})
        for (auto& r : *part) map.apply(r);
    const bool follows = !KeepsSizes(map) || !object->IsActive() || object->Follows(map);
    object->Moved(map);
    const bool changed = PropertyLineOf(*object) != before, fits = !changed || ShortenLine(*object);
    return {changed && fits ? PropertyLineOf(*object) : std::string(line), follows && fits ? "" : object->Title()};
}

bool TurnsByRightAngles(const TPlaneMap& map) { return (map.xy == 0 && map.yx == 0) || (map.xx == 0 && map.yy == 0); }
